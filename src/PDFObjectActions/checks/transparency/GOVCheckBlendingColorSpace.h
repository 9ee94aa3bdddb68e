#pragma once

#include "PDFObjectActions/support/state/GOColorSpaceFamilySet.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports pages, forms, appearances and luminosity masks whose blending colour space is not accepted; at first any is,
// but not the lack of one.
class GOVCheckBlendingColorSpace final : public GOVClass<GOVCheckBlendingColorSpace, GOVDefaultCheck> {
 public:
  GOVCheckBlendingColorSpace();
  bool CheckSettings(GString& message) const override;
  void CheckBeginPage(GOPage& page) override;
  void CheckBeginForm(GOForm& form) override;
  void CheckTransparencyGroup(GOTransparencyGroup& group) override;
  void CheckElement(GOElement& element) override;

 private:
  struct Texts;
  static const Texts kOfPage, kOfForm, kOfMask;

  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;
  void Judge(const GOColorSpaceRef& space, const GOColorSpaceFamilySet& accepted, const Texts& texts);

  GOColorSpaceFamilySet groups_, masks_;
};
