/*
 * Declares a page check whose state is a factor and three flags. The flags are what is stored, and
 * the Reported value is derived from them whenever a text has to be picked. A change of fields
 * therefore leads through FromFlags to a new finding text.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports pages that have a scaling factor (UserUnit), have none, or have one that is or is not a given one.
class GOVCheckScalingFactor final : public GOVClass<GOVCheckScalingFactor, GOVDefaultCheck>,
                                    public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // The values index kFindings and kOldFindings, so all three must keep the same order.
  enum Reported { kUsed, kNotUsed, kEqual, kNotEqual };

  explicit GOVCheckScalingFactor(Reported reported = kUsed, std::int32_t factor = 1);
  // The two comparisons with a factor share kName, as both need the scaling factor to be used.
  GString GetDescription() const override { return (checkIsUsed_ ? kName : kNotUsedDescription).ToString(); }
  void CheckBeginPage(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override {
    f("Factor", 1, factor_);
    f("CheckEqual", 2, checkEqual_);
    f("CheckIsUsed", 3, checkIsUsed_);
    f("CheckFactor", 4, checkFactor_);
  }
  static Reported FromFlags(bool isUsed, bool factor, bool equal);
  void FieldsChanged() override { SetFinding(kFindings[FromFlags(checkIsUsed_, checkFactor_, checkEqual_)]); }
  // Fills the placeholder of the last two findings; the first two do not contain it.
  void CreateMessages() override { Constant("ReferenceScalingFactor", factor_); }
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{433050, "Check if page scaling factor is used"};
  static inline const GText kNotUsedDescription{433051, "Check if page scaling factor is not used"};
  static inline const GText kFindings[] = {
      {4309303, "Page scaling factor is used"},
      {4309310, "Page scaling factor is not used"},
      {4309300, "Page scaling factor is used and is %ReferenceScalingFactor%"},
      {4309301, "Page scaling factor is used and is not %ReferenceScalingFactor%"}};
  static inline const GText kOldFindings[] = {{309303, "Page scaling factor is used"},
                                              {309310, "Page scaling factor is not used"},
                                              {309300, "Page scaling factor is used and is %1"},
                                              {309301, "Page scaling factor is used and is not %1"}};

  // Compared exactly with the page's unit, which is a double, so 1.5 never equals any factor.
  std::int32_t factor_;
  bool checkEqual_, checkIsUsed_, checkFactor_;
};
