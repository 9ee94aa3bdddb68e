/*
 * Checks one page box for its size or its rectangle, as checkSize_ tells. A selector built from
 * the settings picks the pages; CheckBeginPage then measures the box again to fill in the finding
 * and, for sizes, to tell which dimension fails. Box and form together make up the ID, so the
 * registration adds an instance for each pair, and InterpretRecord can take both from the instance
 * instead of the entry.
 */
#include "PDFObjectActions/checks/pages/GOVCheckPageBox.h"

#include "BasicFrameworkCoreLayer/text/GUnits.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/pages/GOVOldPagePlace.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {
namespace BoxCheck {

const GText kName{410540, "Check page size"};
const GText kNoRectangle{410542, "Line %1: No valid rectangle"};
const GText kWidth{4309711, "%BoxType% width is %Width%, should be %WidthComparator% %RequiredWidth%"};
const GText kHeight{4309710, "%BoxType% height is %Height%, should be %HeightComparator% %RequiredHeight%"};
const GText kBoth{4309712,
                  "%BoxType% width is %Width%, should be %WidthComparator% %RequiredWidth%, %BoxType% height is "
                  "%Height%, should be %HeightComparator% %RequiredHeight%"};
const GText kRectangle{4301030, "%BoxType% rectangle %ActualDimensions% is not equal to %ReferenceDimensions%"};
// Indexed by Relation, so the order must follow that enum.
const GText kRelations[] = {{494080, "not equal to"}, {494081, "equal to"},
                            {494082, "smaller than"}, {494083, "smaller than or equal to"},
                            {494084, "larger than"},  {494085, "larger than or equal to"}};
// The order is that of the box types, not of the message numbers: art, with 301029, stands before
// trim, with 301027.
const GOVBoxTexts::Five kSizeReadouts = {{301025, "Page size %1 of page %2 is not equal to %3"},
                                         {301026, "Crop box size %1 of page %2 is not equal to %3"},
                                         {301029, "Art box size %1 of page %2 is not equal to %3"},
                                         {301027, "Trim box size %1 of page %2 is not equal to %3"},
                                         {301028, "Bleed box size %1 of page %2 is not equal to %3"}};
const GOVBoxTexts::Five kRectReadouts = {{301030, "Media box rectangle %1 of page %2 is not equal to %3"},
                                         {301031, "Crop box rectangle %1 of page %2 is not equal to %3"},
                                         {301034, "Art box rectangle %1 of page %2 is not equal to %3"},
                                         {301032, "Trim box rectangle %1 of page %2 is not equal to %3"},
                                         {301033, "Bleed box rectangle %1 of page %2 is not equal to %3"}};
// The media box has 1192 for its size and 1193 for its rectangle; the next box type has 1194 and
// 1195.
constexpr std::int32_t kMediaSizeID = 1192;  // then that for its rectangle, and so on for each box
constexpr std::int32_t kOldPageSizeKind = 100;
constexpr std::int32_t kOldRequiredTag = 16, kOldMeasuredTag = 17, kOldPageTag = 20;

// A relation out of range reads as "equal to" instead of indexing past the array.
const GText& WordFor(GOVCheckPageBox::Relation relation) {
  const bool isKnown = relation >= GOVSelectByPageBox::kNotEqual && relation <= GOVSelectByPageBox::kAtLeast;
  return kRelations[isKnown ? relation : GOVSelectByPageBox::kEqual];
}

// A size becomes a rectangle from the origin, so that both forms fit one type: 200 by 100 gives 0,
// 0, 200, 100, and the upper right corner is the size again.
GRect ReadOldBox(const GString& text, bool isSize) {
  GRect rect;
  GSize size;
  GRectFromText(rect, text);
  GSizeFromText(size, text);
  return isSize ? GRect{0, 0, size.width, size.height} : rect;
}

}  // namespace BoxCheck
}  // namespace

GOVCheckPageBox::GOVCheckPageBox(GOPage::PageBoxType box, const GRect& rect, bool checkSize, double precision)
    : GOVClass({.name = BoxCheck::kName,
                .certify = GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kPage,
                .barrier = GOVBarrier::kShares}),
      box_(box),
      rect_(rect),
      size_(GOVBoxTests::GetSize(rect)),
      checkSize_(checkSize),
      precision_(precision) {
  Ready();
}

void GOVCheckPageBox::SetRelations(Relation width, Relation height) {
  // Ready comes after both assignments, since selector and messages depend on the relations.
  width_ = width;
  height_ = height;
  Ready();
}

void GOVCheckPageBox::Fields(GOVFields& f) {
  f("PageBoxType", 1, box_);
  f("CheckSize", 2, checkSize_);
  // The old kind 100 becomes a size check of the media box. This must follow the reading of field
  // 2, whose value it overrides.
  if (f.IsReading() && box_ == BoxCheck::kOldPageSizeKind) box_ = GOPage::kMediaBox, checkSize_ = true;
  // Field 3 is written from an ordered copy, while rect_ keeps its edges as given. With x0 300 and
  // x1 100, the copy runs from 100 to 300.
  GRect ordered = GRect(rect_).Normalize();
  f(3, f.IsReading() ? rect_ : ordered);
  f(4, size_);
  f("PageBoxRectTop", rect_.y1);
  f("PageBoxRectBottom", rect_.y0);
  f("PageBoxRectLeft", rect_.x0);
  f("PageBoxRectRight", rect_.x1);
  f("PageBoxSizeWidth", size_.width);
  f("PageBoxSizeHeight", size_.height);
  f("Precision", 5, precision_, 2, GOVSelectByPageBox::kUsualPrecision);
  f.Since(3, checkSize_);
  f("SelectTypeWidth", 6, width_, 3, GOVSelectByPageBox::kEqual);
  f("SelectTypeHeight", 7, height_, 3, GOVSelectByPageBox::kEqual);
  // For writing, the raw edges matter only if the rectangle is inverted, because field 3 has lost
  // that by ordering them. Any other rectangle is already complete there.
  if (!f.Since(4, IsRectInverted())) return;
  f(8, rect_.y1);
  f(9, rect_.y0);
  f(10, rect_.x0);
  f(11, rect_.x1);
}

void GOVCheckPageBox::FieldsChanged() {
  // A rectangle has a single relation, for which width_ is used; height_ counts only for sizes.
  // The rectangle is ordered first, as rect_ may be inverted.
  SetSelector(checkSize_
                  ? std::make_unique<GOVSelectByPageBox>(width_, height_, box_, size_, precision_, true)
                  : std::make_unique<GOVSelectByPageBox>(width_, box_, GRect(rect_).Normalize(), precision_, true));
}

std::int32_t GOVCheckPageBox::VariantID() const {
  // A box type outside the five would run into IDs that do not belong to this check, so the
  // present ID is kept.
  if (box_ < GOPage::kMediaBox || box_ > GOPage::kBleedBox) return GetVisitorID();
  return BoxCheck::kMediaSizeID + 2 * (box_ - GOPage::kMediaBox) + (checkSize_ ? 0 : 1);
}

bool GOVCheckPageBox::CheckSettings(GString& message) const {
  // Only the rectangle form is refused, since a size check compares size_ and not rect_. Equal
  // edges do not count as inverted.
  if (checkSize_ || !IsRectInverted()) return true;
  message = BoxCheck::kNoRectangle.ToString();
  return false;
}

void GOVCheckPageBox::CreateMessages() {
  if (!checkSize_) {
    Message(BoxCheck::kRectangle)
        .Constant("ReferenceDimensions", GOVValue::Length(GRect(rect_).Normalize()))
        .Constant("BoxType", GOVBoxTexts::Name(box_));
    return;
  }
  // Which dimension fails is known only for each page, so all three texts get the full set of
  // constants, even those a text does not show.
  for (const GText& text : {BoxCheck::kWidth, BoxCheck::kHeight, BoxCheck::kBoth}) {
    Message(text)
        .Constant("BoxType", GOVBoxTexts::Name(box_))
        .Constant("WidthComparator", BoxCheck::WordFor(width_))
        .Constant("RequiredWidth", GOVValue::Length(size_.width))
        .Constant("HeightComparator", BoxCheck::WordFor(height_))
        .Constant("RequiredHeight", GOVValue::Length(size_.height));
  }
}

void GOVCheckPageBox::CheckBeginPage(GOPage& page) {
  const GRect box = page.GetBox(box_, true, GOPage::kDisplaySpace);
  // The rectangle form makes no comparison here and relies on the selector having chosen the page.
  if (!checkSize_) {
    Finding(BoxCheck::kRectangle).Value("ActualDimensions", GOVValue::Length(box));
    return;
  }
  const GSize size = GOVBoxTests::GetSize(box);
  const bool widthPasses = GOVSelectByPageBox::Holds(width_, size.width, size_.width, precision_);
  const bool heightPasses = GOVSelectByPageBox::Holds(height_, size.height, size_.height, precision_);
  // Needed before the choice below, which takes a passing width to mean that the height fails. If
  // 200 by 100 is required with kEqual and a small precision, a box of 200 by 150 gets kHeight
  // alone.
  if (widthPasses && heightPasses) return;
  Finding(widthPasses    ? BoxCheck::kHeight
          : heightPasses ? BoxCheck::kWidth
                         : BoxCheck::kBoth)
      .Value("Width", GOVValue::Length(size.width))
      .Value("Height", GOVValue::Length(size.height));
}

bool GOVCheckPageBox::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldPageEntry(data, GetVisitorID(), [&](GOVOldEntry& entry, GODBKind kind) {
    // For a size the corner x1, y1 is width and height, because ReadOldBox starts such a rectangle
    // at 0, 0.
    const auto shown = [&](const GRect& box) {
      return checkSize_ ? GUnits::FormatPoint({box.x1, box.y1}, 2) : GUnits::FormatRect(box, 2);
    };
    GODBPlace place = GOVGetOldPagePlace(entry, BoxCheck::kOldPageTag, BoxCheck::kOldMeasuredTag);
    // Set anew because the measured text may be a size, which has to be turned into a rectangle
    // first.
    place.box = BoxCheck::ReadOldBox(entry.GetText(BoxCheck::kOldMeasuredTag), checkSize_);
    const GRect required = BoxCheck::ReadOldBox(entry.GetText(BoxCheck::kOldRequiredTag), checkSize_);
    const GText text = GOVBoxTexts::Pick(checkSize_ ? BoxCheck::kSizeReadouts : BoxCheck::kRectReadouts, box_);
    GODBInterpreter::Current()->PutPlacedMessage(kind, text.Format(shown(place.box), place.page, shown(required)),
                                                 place, GODBCountMode::kAddCount);
  });
}

// Each box is added in both forms, which gives ten instances with an ID each. The empty rectangle
// does not affect the ID.
const GOVRegistration<GOVCheckPageBox> kRegisterCheckPageBox([](auto add) {
  for (const auto box : {GOPage::kMediaBox, GOPage::kCropBox, GOPage::kArtBox, GOPage::kTrimBox, GOPage::kBleedBox}) {
    add(box, GRect(), false);
    add(box, GRect(), true);
  }
});
