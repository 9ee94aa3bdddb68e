/*
 * Joins a content object, which has a place in the content and can be visited, with the operands
 * of a marked-content operator. The operands are a private base, so that outside code can read
 * them but has to change them through the setters declared here, which also mark the content as
 * modified.
 */
#pragma once

#include "PDFObjectLayer/content/GOContentObject.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"

// Marked content that encloses nothing, and so needs an object of its own.
class GOMark final : public GOContentObject, private GOMarkOperands {
 public:
  static constexpr GOObjectTypeSet kTypes = GOContentObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kMark);

  enum Kind : std::int32_t {
    kPoint = 0,          // MP, DP
    kEmptySequence = 1,  // BMC or BDC, and at once EMC
  };

  GOMark(const GInternedName& tag, Kind kind) : GOMarkOperands(tag), kind_(kind) {}
  GOMark(const GInternedName& tag, const GSharedObject<GOPropertiesResource>& resource, Kind kind);
  GOMark(const GInternedName& tag, const GAObject& properties, Kind kind);
  GOMark(const GOMark& source, GOCloneStrategy& strategy);

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;

  Kind GetKind() const { return kind_; }
  // Const, so it opens no way round the setters.
  const GOMarkOperands& GetOperands() const { return *this; }
  using GOMarkOperands::GetProperties;
  using GOMarkOperands::GetPropertiesResource;
  using GOMarkOperands::GetTag;
  using GOMarkOperands::HasProperties;
  void SetProperties(const GAObject& properties);
  void SetPropertiesResource(const GSharedObject<GOPropertiesResource>& resource);

 private:
  // Set by the constructors alone; a mark keeps its kind for life.
  Kind kind_;
};
