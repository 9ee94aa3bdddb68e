/*
 * Compares the size of text with a reference, `pointSize_`, by an operator that the size has to
 * meet, `required_`. That operator is stored as an integer, and the texts about a failing size
 * need its opposite. The flavor goes with it: it decides under which ID the check is known, and
 * the plates add a number for one of the wordings.
 */
#pragma once

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "PDFObjectActions/support/fonts/GOVFontCheck.h"

// Reports texts whose size on the page is below a minimum, above a maximum, or fails another comparison.
class GOVCheckTextPointSize final : public GOVClass<GOVCheckTextPointSize, GOVFontCheck> {
 public:
  // The third only words the number of plates: the owner puts a selector of objects on so many in front.
  enum Flavor : std::int32_t { kMinimum = 1, kMaximum, kMinimumForPlates, kByOperator };
  // No count of plates is negative, so this can't be mistaken for one.
  static constexpr std::int32_t kNoPlates = -1;

  GOVCheckTextPointSize(double pointSize, Flavor flavor, std::int32_t plates = kNoPlates);
  // With what the size has to meet.
  GOVCheckTextPointSize(double pointSize, GComparatorBase::Operator required);
  GString GetDescription() const override;

 private:
  static Flavor FlavorOf(std::int32_t required);
  // What a reported text meets is the opposite of what was asked: a required Equal becomes "not
  // equal".
  GComparatorBase::Operator GetFailing() const {
    return GComparatorBase::NegateOperator(static_cast<GComparatorBase::Operator>(required_));
  }
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  // Flavors start at 1 and the array at 0, so kMaximum, 2, reads kIDs[1], 1122. The array has to
  // keep the order of the enumerators, and a flavor outside 1 to 4 would read beyond it.
  std::int32_t VariantID() const override { return kIDs[flavor_ - kMinimum]; }
  void CreateMessages() override;
  void CheckFontOfText(GOTextBase& text, GOFontResource&) override;
  void InterpretEntry(GOVOldEntry& entry) override;

  static constexpr std::int32_t kMinimumID = 1121, kMaximumID = 1122, kMinimumForPlatesID = 1147, kByOperatorID = 4720;
  static constexpr std::int32_t kIDs[] = {kMinimumID, kMaximumID, kMinimumForPlatesID, kByOperatorID};
  static inline const GText kName{410530, "Check text point size"};
  static inline const GText kDescription{410531, "Check %1 text point size"};
  static inline const GText kOperatorDescription{410532, "Check if text point size is %1 %2 pt"};
  static inline const GText kMinimumWord{472110, "Minimum"};
  static inline const GText kMaximumWord{472111, "Maximum"};
  static inline const GText kFinding{4301081,
                                     "Text of %[...]ActualPointSize% pt is %Comparator% %ReferencePointSize% pt"};
  static inline const GText kPlatesFinding{4301082,
                                           "Text of %[...]ActualPointSize% pt, colored with %ReferenceNumberOfPlates% "
                                           "or more separations, is %Comparator% %ReferencePointSize% pt"};
  static inline const GText kOldSmaller{301075, "Text of %1 pt is smaller than %2 pt"};
  static inline const GText kOldLarger{301128, "Text of %1 pt is larger than %2 pt"};
  // Takes the plates as %1, so the two sizes move on to %2 and %3, unlike in the two texts above.
  static inline const GText kOldPlates{301076,
                                       "Text of %2 pt, colored with %1 or more separations, is smaller than %3 pt"};

  double pointSize_;
  Flavor flavor_;
  std::int32_t plates_;
  std::int32_t required_ = GComparatorBase::Equal;
};
