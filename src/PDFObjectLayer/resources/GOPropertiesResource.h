#pragma once

#include "PDFObjectLayer/resources/GOResource.h"
#include "pdf-core/objects/GAContainers.h"

// A property list that marked content names: the layer it belongs to, or what it means.
class GOPropertiesResource final : public GOResource {
 public:
  static constexpr GOObjectTypeSet kTypes = GOResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kPropertiesResource);

  // Lets the object factory make them.
  static void Register();
  explicit GOPropertiesResource(const GAObject& dictionary) : GOResource(dictionary, kGADict) {}

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;
  GSharedObject<GOResource> CreateFromObject(const GAObject& object) const override;

  GADict GetDictionary() const { return GADict::FromObject(GetObject()); }
};
