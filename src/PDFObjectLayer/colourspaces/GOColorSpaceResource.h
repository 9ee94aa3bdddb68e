#pragma once

#include "PDFObjectLayer/resources/GOResource.h"

// Base of all colour spaces, patterns included. The parameters are read from the PDF object when they are asked for.
class GOColorSpaceResource : public GOResource {
 public:
  static constexpr GOObjectTypeSet kTypes = GOResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kColorSpaceResource);
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  GSharedObject<GOResource> CreateFromObject(const GAObject& object) const override;

  bool IsNonPattern() const { return !IsKind(GOObjectKind::kPatternResource); }

 protected:
  explicit GOColorSpaceResource(const GAObject& object)
      : GOResource(object, kGAName | kGAArray | kGADict | kGAStream) {}
};
