#pragma once

#include "PDFObjectLayer/content/GOContentObject.h"

// Stands where a content has an operator that the parser does not know.
class GOUnknownObject final : public GOContentObject {
 public:
  static constexpr GOObjectTypeSet kTypes = GOContentObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kUnknownObject);

  GOUnknownObject() = default;
  GOUnknownObject(const GOUnknownObject& source, GOCloneStrategy& strategy) : GOContentObject(source, strategy) {}

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;
};
