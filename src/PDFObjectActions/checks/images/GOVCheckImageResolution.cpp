/*
 * Reports images whose resolution meets a condition made of image kind, relation and one or two
 * limits. The condition decides both which images are admitted and which message applies, so
 * Fields, VariantID and CreateMessages all read it. Several preset variants are registered at the
 * end.
 */
#include "PDFObjectActions/checks/images/GOVCheckImageResolution.h"

#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckImageResolution::GOVCheckImageResolution(Condition::ImageKind kind, Condition::Relation relation,
                                                 std::int32_t limit, std::int32_t upperLimit)
    : GOVClass({.id = kGeneralID,
                .name = kName,
                .finding = kCompared,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}),
      condition_{kind, relation, limit, upperLimit} {
  GetProcessingStrategy().SetGoesBySize();
  Ready();
}

// The first version tells the kind and the relation by the ID alone.
void GOVCheckImageResolution::Fields(GOVFields& f) {
  // Relations from kEqual on are tied to version 3 of the stored fields.
  f.Since(3, condition_.relation >= Condition::kEqual);
  f.Choice("ImageType", 4, condition_.kind, Condition::kAnyImage, Condition::kOneBit, 2, condition_.kind);
  f.Choice("Comparator", 3, condition_.relation, Condition::kLess, Condition::kNotEqual, 2, condition_.relation);
  f("Resolution1", 1, condition_.limit);
  f("Resolution2", condition_.upperLimit);
  // Kind and relation must be handled before this line, because VariantID reads them.
  if (f.Since(2, VariantID() == kGeneralID)) {
    f(2, condition_.upperLimit);
  } else if (f.IsReading()) {
    // Data without an upper limit gets the default, so no earlier value stays behind.
    condition_.upperLimit = kUpperLimit;
  }
}

std::int32_t GOVCheckImageResolution::VariantID() const {
  // Both tables are indexed by image kind: kMore with kind 2 gives 1149. Relations other than
  // kLess and kMore share the general ID.
  constexpr std::int32_t kLessIDs[] = {1133, 1150, 1148}, kMoreIDs[] = {1134, 1151, 1149};
  if (condition_.relation == Condition::kLess) return kLessIDs[condition_.kind];
  return condition_.relation == Condition::kMore ? kMoreIDs[condition_.kind] : kGeneralID;
}

void GOVCheckImageResolution::CreateMessages() {
  // The constants set here must match the placeholders of the finding that FieldsChanged picks by
  // the same IsRange test.
  if (condition_.IsRange()) {
    Constant("Comparator", condition_.relation == Condition::kBetween ? kBetween : kStrictlyBetween);
    Constant("ReferenceResolutionLow", condition_.limit);
    Constant("ReferenceResolutionHigh", condition_.upperLimit);
  } else {
    Constant("Comparator", GOVValue::Comparator(condition_.GetOperator()));
    Constant("ReferenceResolution", condition_.limit);
  }
  Constant("ImageType", kKinds[condition_.kind]);
}

void GOVCheckImageResolution::CheckImageInterface(GOImageInterface& image) {
  if (!condition_.Admits(image)) return;
  const std::optional<GOImageResolution> resolution = GOVGetTellingResolution(image);
  // An image for which no resolution can be told is passed over without a finding.
  if (!resolution || !condition_.HoldsFor(*resolution)) return;
  GOVFinding finding = Finding();
  finding.Value("ActualXResolution", resolution->horizontal).Value("ActualYResolution", resolution->vertical);
  // A range has no single value to show, so only the two axis values are given there.
  if (!condition_.IsRange()) finding.Value("ActualResolution", condition_.Pick(*resolution));
}

const GOVRegistration<GOVCheckImageResolution> kRegisterCheckImageResolution([](auto add) {
  using enum GOVResolutionCondition::ImageKind;
  using enum GOVResolutionCondition::Relation;
  // Three kinds with two relations make six variants, each with an ID of its own; the range below
  // is the seventh and uses kGeneralID, with 300 as its upper limit by default.
  for (const auto kind : {kAnyImage, kColorOrGray, kOneBit}) {
    for (const auto relation : {kLess, kMore}) add(kind, relation, 72);
  }
  add(kAnyImage, kStrictlyBetween, 72);
});
