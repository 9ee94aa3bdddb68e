/*
 * Reports pages by one of four tests on their page boxes. The option picks a row of a table, and
 * that row supplies the id, the selector's test and all texts. FieldsChanged turns the current
 * settings into a name, a finding and a selector, and CreateMessages supplies the values for the
 * finding's named placeholders. Entries in the old report form take another path: InterpretEntry
 * builds their text from the row's readout and the tags of the entry.
 */
#include "PDFObjectActions/checks/pages/GOVCheckPageBoxProps.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {
namespace BoxProps {

// The finding has named placeholders, which CreateMessages supplies, while the readout has
// numbered ones, which InterpretEntry fills by position.
struct Variant {
  std::int32_t id;
  GOVSelectByPageBoxProps::Option test;
  GText name, finding, readout;
};
// The rows must stand in the order of GOVCheckPageBoxProps::Option, because Of() finds them by
// position alone.
const Variant kVariants[] = {{3119,
                              GOVSelectByPageBoxProps::kDefined,
                              {405170, "Check if page box is defined"},
                              {4308412, "%BoxType% is not defined"},
                              {308412, "%1 is not defined"}},
                             {3120,
                              GOVSelectByPageBoxProps::kDefinedAndDifferent,
                              {405174, "Check page boxes consistency"},
                              {4308413, "%FirstBoxType% and %SecondBoxType% are defined but different"},
                              {308413, "%1 and %2 are defined but different"}},
                             {3121,
                              GOVSelectByPageBoxProps::kTooLarge,
                              {405175, "Check if page box is too large"},
                              {4308414, "%BoxType% does not lie completely inside the media box"},
                              {308414, "%1 does not lie completely inside the media box"}},
                             {3122,
                              GOVSelectByPageBoxProps::kBleedDistance,
                              {405176, "Check page bleed box"},
                              {4309589, "Bleed box is %Comparator% %NumberOfPoints% around %BoxType%"},
                              {308415, "Bleed box is not %1 than %2 pt around %3"}}};
// The points are read as text; the other three tags hold message numbers that must be looked up to
// get a word.
constexpr std::int32_t kOldPointsTag = 20, kOldFirstWordTag = 24, kOldSecondBoxTag = 26, kOldInnerBoxTag = 27;

// Needs an option from kNotDefined to kBleed, as the index is not checked here. For example,
// kTooLarge is 316, and 316 - 314 = 2 gives the row with id 3121.
const Variant& Of(GOVCheckPageBoxProps::Option option) { return kVariants[option - GOVCheckPageBoxProps::kNotDefined]; }

}  // namespace BoxProps
}  // namespace

// The option is clamped because it later indexes the table: a value of 400 would become kBleed
// (317).
GOVCheckPageBoxProps::GOVCheckPageBoxProps(Option option, std::int32_t box, std::int32_t secondBox, double points,
                                           std::int32_t compare)
    : GOVClass({.certify = GOVCertify::kPageBoxes, .kinds = GOVKinds::kPage, .barrier = GOVBarrier::kShares}),
      option_(std::clamp(option, kNotDefined, kBleed)),
      box_(box),
      secondBox_(secondBox),
      points_(points),
      compare_(compare) {
  Ready();
}

void GOVCheckPageBoxProps::Fields(GOVFields& f) {
  // Takes the same two ends as the clamp in the constructor, since option_ must stay a valid table
  // index.
  f.Choice("CheckOption", 1, option_, kNotDefined, kBleed);
  f("PageBox", 2, box_);
  f("PageBox2", 3, secondBox_);
  f("Points", 4, points_);
  f("CompareOperation", 5, compare_);
}

// Name and finding depend on the option, so they are set here and not in the constructor's card.
// The selector gets the values of the fields as arguments, so it is built anew from the current
// ones.
void GOVCheckPageBoxProps::FieldsChanged() {
  const BoxProps::Variant& variant = BoxProps::Of(option_);
  SetName(variant.name);
  SetFinding(variant.finding);
  SetSelector(std::make_unique<GOVSelectByPageBoxProps>(true, variant.test, box_, secondBox_, points_, compare_, true));
}

// One class answers for four ids, 3119 to 3122, depending on the option.
std::int32_t GOVCheckPageBoxProps::VariantID() const { return BoxProps::Of(option_).id; }

void GOVCheckPageBoxProps::CreateMessages() {
  const bool withArtBox = box_ == GOVSelectByPageBoxProps::kTrimAndArtBox;
  // The bleed text already names the bleed box, so its placeholder takes the box measured against,
  // which is secondBox_. The other texts name the tested box itself.
  Constant("BoxType", option_ == kBleed ? GOVBoxTexts::Word(secondBox_) : GOVBoxTexts::Name(box_));
  Constant("FirstBoxType", GOVBoxTexts::Name(GOPage::kTrimBox));
  // For the comparison of two boxes, box_ holds a code for the pair. The trim box is always first;
  // the second is the art box for kTrimAndArtBox and the crop box for any other value.
  Constant("SecondBoxType", GOVBoxTexts::Word(withArtBox ? GOPage::kArtBox : GOPage::kCropBox));
  Constant("Comparator", GOVValue::Comparator(GOVSelectByPageBoxProps::ToOperator(compare_)));
  Constant("NumberOfPoints", GOVValue::Length(points_));
}

void GOVCheckPageBoxProps::InterpretEntry(GOVOldEntry& entry) {
  const auto word = [&](std::int32_t tag) { return GString(LookupMessage(entry.GetInteger(tag, 0))); };
  // The second placeholder of the bleed text is a distance, so it comes from the points tag; the
  // other variants get a box name there. All three arguments are passed each time, although the
  // text for an undefined box uses just %1.
  const GString second = option_ == kBleed ? entry.GetText(BoxProps::kOldPointsTag) : word(BoxProps::kOldSecondBoxTag);
  entry.PutAtObject(
      BoxProps::Of(option_).readout.Format(word(BoxProps::kOldFirstWordTag), second, word(BoxProps::kOldInnerBoxTag)));
}

// Registers one preset for each option. Arguments left out take the constructor's defaults: media
// box as second box, 0 points and Equal.
const GOVRegistration<GOVCheckPageBoxProps> kRegisterCheckPageBoxProps([](auto add) {
  add(GOVCheckPageBoxProps::kNotDefined, GOPage::kCropBox);
  add(GOVCheckPageBoxProps::kDifferent, GOVSelectByPageBoxProps::kTrimAndCropBox);
  add(GOVCheckPageBoxProps::kTooLarge, GOPage::kCropBox);
  add(GOVCheckPageBoxProps::kBleed, GOPage::kBleedBox, GOPage::kCropBox, 0.0, GComparatorBase::Less);
});
