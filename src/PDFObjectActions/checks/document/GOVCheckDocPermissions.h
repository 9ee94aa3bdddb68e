#pragma once

#include "PDFObjectActions/selectors/document/GOVSelectByDocSecurity.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports a document whose security allows something, or does not allow it.
class GOVCheckDocPermissions final : public GOVClass<GOVCheckDocPermissions, GOVFindSelected<GOVAt::kDocument>> {
 public:
  using Permission = GOVSelectByDocPermissions::Permission;

  // With `required`, documents that do not allow it are reported, else those that do.
  explicit GOVCheckDocPermissions(Permission permission, bool required = false);
  GString GetDescription() const override;

 private:
  void Fields(GOVFields& f) override {
    f.Choice("PermissionFlag", 1, permission_, Permission::kPrint, Permission::kAssemble);
    f("State", 2, required_);
  }
  void FieldsChanged() override;
  std::int32_t VariantID() const override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  Permission permission_;
  bool required_;
};
