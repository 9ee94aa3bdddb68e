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

  GADict GetDictionary() const { return GADict::FromObject(GetObject()); }
  // That of a copy of the dictionary in the target document.
  GSharedObject<GOPropertiesResource> Clone(GACloneStrategy& strategy, const GADoc& target) const;
};
