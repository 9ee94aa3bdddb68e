#pragma once

#include "PDFObjectLayer/images/GOOpiInfo.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports images and forms whose file of high resolution is missing, as the host says, or else as the disk does.
class GOVCheckCallbackOPI final : public GOVClass<GOVCheckCallbackOPI, GOVDefaultCheck> {
 public:
  GOVCheckCallbackOPI();
  void CheckImage(GOImage& image) override;
  void CheckBeginForm(GOForm& form) override;

 private:
  void CheckOPIDictionary(const GAObject& opi);
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{400455, "Check OPI path"};
  static inline const GText kFinding{4301140, "OPI path of the high resolution image (%OPIPath%) is missing"};
  static inline const GText kReadout{301140, "OPI path of the high resolution image (%1) is missing"};
};

// Reports images and forms whose OPI information, or that of a form around them, is not of the wanted version. Both
// versions as what is wanted means either.
class GOVCheckOPIType final : public GOVClass<GOVCheckOPIType, GOVDefaultCheck>,
                              public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckOPIType(GOOpiInfo::Kind wanted = GOOpiInfo::kVersion13);
  void CheckImage(GOImage& image) override;
  void CheckBeginForm(GOForm& form) override;

 private:
  void Fields(GOVFields& f) override { f("OPIType", 1, wanted_); }
  void FieldsChanged() override { SetFinding(wanted_ == GOOpiInfo::kNone ? kUsed : kOther); }
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;
  void CheckVersion(GAObject opi);

  static inline const GText kName{410490, "Check OPI type"};
  static inline const GText kUsed{4308507, "OPI is used"}, kOther{4301122, "OPI is not %ReferenceOPIType%"};
  static inline const GText kUsedReadout{308507, "OPI is used"}, kOtherReadout{301122, "OPI is not %1"};
  static inline const GText kKinds[] = {
      {4300518, "No OPI"}, {4300519, "OPI 1.3"}, {4300520, "OPI 2.0"}, {4300521, "OPI 1.3/2.0"}};
  static inline const GText kReadoutKinds[] = {
      {300518, "No OPI"}, {300519, "OPI 1.3"}, {300520, "OPI 2.0"}, {300521, "OPI 1.3/2.0"}};

  GOOpiInfo::Kind wanted_;
};
