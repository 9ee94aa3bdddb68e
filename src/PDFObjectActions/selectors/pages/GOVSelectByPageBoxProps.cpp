/*
 * Tests one property of a page's boxes, chosen by option_. For kDefined and kTooLarge, box_ is a
 * box type, but for kDefinedAndDifferent it is a value of Pair; kBleedDistance leaves it aside and
 * uses secondBox_, points_ and compare_. Whether the objects on the page are selected too is a
 * separate matter, settled by pageObjectOnly_.
 */
#include "PDFObjectActions/selectors/pages/GOVSelectByPageBoxProps.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectByPageBoxProps::GOVSelectByPageBoxProps(bool pageObjectOnly, Option option, std::int32_t box,
                                                 std::int32_t secondBox, double points, std::int32_t compare,
                                                 bool ifNotDefined)
    : GOVClass({.id = 3118, .name = kName, .certify = GOVCertify::kPageBoxes, .barrier = GOVBarrier::kShares}),
      pageObjectOnly_(pageObjectOnly),
      option_(option),
      box_(box),
      secondBox_(secondBox),
      points_(points),
      compare_(compare),
      ifNotDefined_(ifNotDefined) {
  Ready();
}

void GOVSelectByPageBoxProps::Fields(GOVFields& f) {
  f(1, box_);
  f("SelectIfBoxNotDefined", 2, ifNotDefined_);
  f("SelectOption", 3, option_);
  // Editors keep a box for each option.
  const auto boxOf = [&](const char* key, Option option, std::int32_t unused) {
    // Only the key of the current option carries box_; the others get a fixed value. This is why
    // option_ must be handled before the three calls below.
    f(key, option == option_ ? box_ : unused);
  };
  boxOf("DefinedStatusPageBox", kDefined, GOPage::kCropBox);
  boxOf("DefinedAndDifferentPageBox", kDefinedAndDifferent, kTrimAndCropBox);
  boxOf("TooLargePageBox", kTooLarge, GOPage::kCropBox);
  f("PageBox2", 4, secondBox_);
  f("CompareOperation", 5, compare_);
  f("Points", 6, points_);
  // Reading starts from false, although the constructor's default is true.
  if (f.IsReading()) pageObjectOnly_ = false;
  f("SelectPageObjOnly", 7, pageObjectOnly_);
}

GComparatorBase::Operator GOVSelectByPageBoxProps::ToOperator(std::int32_t compare) {
  // A number outside the range from Less to Greater is taken as Less.
  const bool isKnown = compare >= GComparatorBase::Less && compare <= GComparatorBase::Greater;
  return isKnown ? static_cast<GComparatorBase::Operator>(compare) : GComparatorBase::Less;
}

bool GOVSelectByPageBoxProps::Judge(GOPage& page) {
  constexpr double kTolerance = 0.5;
  const auto box = static_cast<GOPage::PageBoxType>(box_);
  switch (option_) {
    case kDefined:
      return page.HasBox(box) != ifNotDefined_;
    case kDefinedAndDifferent: {
      const GOPage::PageBoxType other = box_ == kTrimAndCropBox ? GOPage::kCropBox : GOPage::kArtBox;
      // A box_ that is no Pair gives false, whatever was put in `other`. The page must also have
      // both boxes itself before their coordinates are compared, so a page that lacks one is not
      // selected.
      return (box_ == kTrimAndCropBox || box_ == kTrimAndArtBox) && page.HasBox(GOPage::kTrimBox) &&
             page.HasBox(other) &&
             !GOVBoxTests::AreEqual(page.GetBox(GOPage::kTrimBox, true), page.GetBox(other, true),
                                    GOVBoxTests::Coordinates(GComparatorBase::Equal, kTolerance));
    }
    case kTooLarge:
      return !GOVBoxTests::IsInsideByRule(page.GetBox(box), page.GetBox(GOPage::kMediaBox), kTolerance);
    case kBleedDistance: {
      const GRect bleed = page.GetBox(GOPage::kBleedBox, true, GOPage::kDisplaySpace);
      const GRect inner = page.GetBox(static_cast<GOPage::PageBoxType>(secondBox_), true, GOPage::kDisplaySpace);
      // Each margin tells how far the bleed box reaches beyond the inner one, and is negative
      // where it falls short. A bleed box from 10 to 110 around an inner box from 13 to 107 has
      // margins of 3. The four are then compared, as a rectangle, with one made of points_.
      const GRect margins{inner.x0 - bleed.x0, inner.y0 - bleed.y0, bleed.x1 - inner.x1, bleed.y1 - inner.y1};
      return GOVBoxTests::AreEqual(margins, {points_, points_, points_, points_},
                                   GOVBoxTests::Coordinates(ToOperator(compare_), kTolerance));
    }
  }
  // An option outside the enum selects nothing.
  return false;
}

const GOVRegistration<GOVSelectByPageBoxProps> kRegisterSelectByPageBoxProps;
