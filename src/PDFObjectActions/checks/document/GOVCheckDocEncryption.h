#pragma once

#include "PDFObjectActions/selectors/document/GOVSelectByDocSecurity.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports a document whose encryption is not of the required type, or is of one that must not be.
class GOVCheckDocEncryption final : public GOVClass<GOVCheckDocEncryption, GOVFindSelected<GOVAt::kDocument>>,
                                    public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  using Type = GOVSelectByDocEncryption::Type;

  // The name is that of the other handler; an empty one stands for any.
  explicit GOVCheckDocEncryption(Type type = Type::kNone, const GBuffer& handler = {}, bool mustBe = true);
  GString GetDescription() const override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  std::int32_t WriteVersion(std::int32_t) const override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;
  void ReadNamedType(const GBuffer& name);

  Type type_;
  GBuffer handler_;
  bool mustBe_;
};
