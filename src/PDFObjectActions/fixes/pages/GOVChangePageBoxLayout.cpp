/*
 * Rewrites the boxes of a page that fails the check of its layout, by one of three routines for
 * screen, press or PDF/X. Content that new boxes would bring back into view is hidden first, while
 * the old boxes still tell what was cropped. Screen and press build on a reference box, the first
 * in the configured order that shows something; PDF/X builds on the trim or art box. All writes go
 * through one small writer, whose flag decides whether a change is reported.
 */
#include "PDFObjectActions/fixes/pages/GOVChangePageBoxLayout.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/pages/GOVPageFrame.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {
namespace LayoutFix {

const GText kName{405420, "Change page box layout"};
const GText kFinding{4308484, "Changed page box layout conform the %BoxLayoutType% specifications"};
const GText kScreenReadout{308484, "Changed page box layout to conform with the screen viewing specifications"};
const GText kPressReadout{308485, "Changed page box layout to conform with the press layout specifications"};
const GText kPDFXReadout{309314, "Changed page box layout to conform with the PDF/X specifications"};
constexpr std::int32_t kOldPurposeTag = 16, kFirstOrderTag = 5, kStoredOrderCount = 5;

// Writes only what differs, and knows whether it did.
struct Boxes {
  GOPage& page;
  bool changed = false;

  void Set(GOPage::PageBoxType type, const GRect& box) {
    // A box the page lacks is written even when the one standing in for it is equal.
    if (page.HasBox(type) && GRect::IsEqual(page.GetBox(type), box)) return;
    page.SetBox(type, box, false);
    changed = true;
  }
  void Remove(GOPage::PageBoxType type) {
    if (!page.HasBox(type)) return;
    page.RemoveBox(type);
    changed = true;
  }
  // Needs the final media box, so it runs after that has been set. A box that sticks out is
  // replaced by its cut form, and dropped when the cut leaves no area.
  void CutToMediaBox(GOPage::PageBoxType type) {
    if (!page.HasBox(type) || GOVBoxTests::IsInside(page.GetBox(type), page.GetBox(GOPage::kMediaBox))) return;
    const GRect cut = page.GetBox(type, true);
    GOVBoxTests::HasArea(cut) ? Set(type, cut) : Remove(type);
  }
};

// Sides that miss the distance by no more than the slack stay.
GRect KeepAway(GRect outer, const GRect& inner, double distance, double slack) {
  // Moves sides outward only. With inner from 20 to 580, distance 10 and slack 0.5, the limits are
  // 10 and 590: a left side at 10.3 stays, one at 12 goes to 10, and one at 0 stays because it is
  // already farther out.
  const GRect least = GOVBoxTests::Grow(inner, distance);
  if (outer.x0 > least.x0 + slack) outer.x0 = least.x0;
  if (outer.y0 > least.y0 + slack) outer.y0 = least.y0;
  if (outer.x1 < least.x1 - slack) outer.x1 = least.x1;
  if (outer.y1 < least.y1 - slack) outer.y1 = least.y1;
  return outer;
}

void ForScreen(Boxes& boxes, const GRect& reference) {
  // The reference is a value worked out before any write, so it still holds when it came from a
  // trim or art box that is removed below.
  boxes.Set(GOPage::kMediaBox, reference);
  if (boxes.page.HasBox(GOPage::kCropBox)) boxes.Set(GOPage::kCropBox, reference);
  for (const auto type : {GOPage::kTrimBox, GOPage::kArtBox, GOPage::kBleedBox}) boxes.Remove(type);
}

void ForPress(Boxes& boxes, const GRect& reference, const GOVPageBoxLayout& layout) {
  const GOPage& page = boxes.page;
  // Boxes are in user space, so the layout's distances are divided by the user unit: an offset of
  // 6 on a page with unit 2 becomes 3.
  const double unit = page.GetUserUnit(), slack = GOVBoxTests::kBoxRounding / unit,
               bleedOffset = layout.minBleedOffset / unit;
  const GRect bleed = GOVHasShownBox(page, GOPage::kBleedBox)
                          ? KeepAway(page.GetBox(GOPage::kBleedBox, true), reference, bleedOffset, slack)
                          : GOVBoxTests::Grow(reference, bleedOffset);
  // Measured from the new bleed box, not the old one, so that the boxes nest. With a trim side at
  // 100, a bleed offset of 10 and a media offset of 20, the bleed side lies at 90 or lower and the
  // media side at 70 or lower, give or take the slack. Both boxes are computed before the first
  // write, since they derive from the old ones.
  const GRect media = KeepAway(page.GetBox(GOPage::kMediaBox), bleed, layout.minMediaOffset / unit, slack);
  boxes.Set(GOPage::kTrimBox, reference);
  boxes.Set(GOPage::kBleedBox, bleed);
  boxes.Set(GOPage::kMediaBox, media);
  if (layout.cropBoxRule == GOVPageBoxLayout::kCropIsTrimBox) boxes.Set(GOPage::kCropBox, reference);
  // The comparison allows for rounding, which Set does not, so a crop box that is as good as the
  // media box isn't rewritten.
  if (layout.cropBoxRule == GOVPageBoxLayout::kCropIsMediaBox && page.HasBox(GOPage::kCropBox) &&
      !GOVBoxTests::AreEqual(page.GetBox(GOPage::kCropBox, true), media, slack))
    boxes.Set(GOPage::kCropBox, media);
  boxes.Remove(GOPage::kArtBox);
  // Still needed after the boxes were nested: with a media offset of 0, KeepAway may leave a media
  // side inside the bleed box by up to the slack. A crop box that no rule has set is cut here as
  // well.
  for (const auto type : {GOPage::kCropBox, GOPage::kTrimBox, GOPage::kBleedBox}) boxes.CutToMediaBox(type);
}

void ForPDFX(Boxes& boxes, bool extended, const GOVChangePageBoxLayout::MissingTrimBox& trim) {
  const GOPage& page = boxes.page;
  const GRect media = page.GetBox(GOPage::kMediaBox);
  // Takes the cut crop box, or the media box when there is no crop box or it shows nothing.
  const auto getShown = [&](GOPage::BoxMode mode) {
    const GRect crop = page.GetBox(GOPage::kCropBox, true, mode);
    return page.HasBox(GOPage::kCropBox) && GOVBoxTests::HasArea(crop) ? crop
                                                                       : page.GetBox(GOPage::kMediaBox, false, mode);
  };
  // One that shows nothing of the page frames nothing, and makes room for another.
  const bool hasBoth = page.HasBox(GOPage::kTrimBox) && page.HasBox(GOPage::kArtBox);
  for (const auto type : {GOPage::kTrimBox, GOPage::kArtBox}) {
    if ((trim.set || hasBoth) && !GOVHasShownBox(page, type)) boxes.Remove(type);
  }
  const auto hasFrame = [&] { return page.HasBox(GOPage::kTrimBox) || page.HasBox(GOPage::kArtBox); };
  if (!hasFrame()) {
    const GRect shown = getShown(GOPage::kDisplaySpace);
    // The offsets count from the sides as displayed, so on a turned page "left" is what the reader
    // sees as left; the inverse matrix takes the result back to user space. Positive values go
    // outward: a shown width of 600 with left and right at -10 gives 580. If no area is left, no
    // trim box is made and the other boxes are not fitted.
    GRect box{shown.x0 - trim.left, shown.y0 - trim.bottom, shown.x1 + trim.right, shown.y1 + trim.top};
    if (!trim.set || !GOVBoxTests::HasArea(box)) return;
    boxes.Set(GOPage::kTrimBox, box.Transform(page.GetDefaultMatrix().GetInverse()));
  }
  // The two exclude each other here, and the trim box wins.
  if (page.HasBox(GOPage::kTrimBox)) boxes.Remove(GOPage::kArtBox);
  for (const auto type : {GOPage::kArtBox, GOPage::kTrimBox, GOPage::kBleedBox, GOPage::kCropBox})
    boxes.CutToMediaBox(type);
  // The cut may have dropped the frame. What the page shows then takes its place, this time
  // without offsets.
  if (!hasFrame() && trim.set) boxes.Set(GOPage::kTrimBox, getShown(GOPage::kUserSpace));
  const GRect frame = page.GetBox(page.HasBox(GOPage::kTrimBox) ? GOPage::kTrimBox : GOPage::kArtBox);
  const bool hasBleed = page.HasBox(GOPage::kBleedBox);
  // A bleed box that doesn't hold all of the frame is replaced by the frame, not widened around
  // it.
  if (hasBleed && !GOVBoxTests::IsInside(frame, page.GetBox(GOPage::kBleedBox))) boxes.Set(GOPage::kBleedBox, frame);
  if (!page.HasBox(GOPage::kCropBox)) return;
  const GRect crop = page.GetBox(GOPage::kCropBox);
  // A crop box that cuts into the frame, or under the extended rules into the bleed box, opens up
  // to the whole media box. This is why KeepCropped has to run earlier.
  if (!GOVBoxTests::IsInside(frame, crop) ||
      (extended && hasBleed && !GOVBoxTests::IsInside(page.GetBox(GOPage::kBleedBox), crop)))
    boxes.Set(GOPage::kCropBox, media);
}

}  // namespace LayoutFix
}  // namespace

GOVChangePageBoxLayout::GOVChangePageBoxLayout(const GOVPageBoxLayout& layout, const MissingTrimBox& trim,
                                               const BoxOrder* order)
    : GOVClass({.id = 3178,
                .name = LayoutFix::kName,
                .finding = LayoutFix::kFinding,
                .certify = GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kPage,
                .version = 3}),
      layout_(layout),
      trim_(trim),
      order_(
          order ? *order
                : BoxOrder{GOPage::kArtBox, GOPage::kTrimBox, GOPage::kCropBox, GOPage::kBleedBox, GOPage::kMediaBox}) {
  Ready();
}

void GOVChangePageBoxLayout::Fields(GOVFields& f) {
  layout_.Fields(f, 10);
  f("WantedBoxOrder", order_);
  while (f.IsReading() && order_.GetCount() < LayoutFix::kStoredOrderCount) order_.Append(GOPage::kMediaBox);
  // The order is also stored entry by entry under tags 5 to 9. A shorter order is filled up with
  // the media box on reading, which changes nothing, as GetReference ends there anyway.
  for (std::int32_t i = 0; i < LayoutFix::kStoredOrderCount && i < order_.GetCount(); ++i)
    f(LayoutFix::kFirstOrderTag + i, order_[i]);
  if (!f.Since(2, true)) return;
  f("SetMissingTrimBox", 11, trim_.set);
  f("TrimBoxOffsetLeft", 12, trim_.left);
  f("TrimBoxOffsetRight", 13, trim_.right);
  f("TrimBoxOffsetTop", 14, trim_.top);
  f("TrimBoxOffsetBottom", 15, trim_.bottom);
}

GRect GOVChangePageBoxLayout::GetReference(const GOPage& page) const {
  // Boxes that show nothing are passed over. An empty order, or one without a match, gives the
  // media box.
  for (const GOPage::PageBoxType type : order_) {
    if (GOVHasShownBox(page, type)) return page.GetBox(type, true);
  }
  return page.GetBox(GOPage::kMediaBox);
}

// What somebody cropped off would show again with a crop box that has all of the page in it. Beside a trim box that
// lies in the crop box, marks and bleed were only out of sight.
void GOVChangePageBoxLayout::KeepCropped(GOPage& page) const {
  const bool isPDFX = layout_.purpose == GOVPageBoxLayout::kPDFX;
  // This rule sets no crop box, it only cuts an existing one to the media box, so nothing cropped
  // comes back.
  if (layout_.purpose == GOVPageBoxLayout::kPress && layout_.cropBoxRule == GOVPageBoxLayout::kCropIsAny) return;
  const GOVPageFrame frame(page);
  const GOPage::PageBoxType finished = frame.trim ? GOPage::kTrimBox : GOPage::kArtBox;
  const bool isFinished = GOVHasShownBox(page, finished);
  const GRect whole = GOVGetShownBox(page, isFinished ? finished : GOPage::kBleedBox, true);
  // The finished page is the trim or art box; the bleed box is tested when neither shows. For
  // screen and press, an uncropped bleed box alone doesn't end the matter: the reference decides
  // below.
  if (!frame.IsCropped(whole) && (isPDFX || isFinished)) return;
  if (isPDFX || frame.IsCropped(GetReference(page))) frame.KeepHidden(page, GOPage::kCropBox);
}

GOVEdit::Result GOVChangePageBoxLayout::ChangeBeginPage(GOPage& page) {
  if (layout_.GetLayoutProblem(page) == GOVPageBoxLayout::kNoProblem) return kUnchanged;
  KeepCropped(page);
  LayoutFix::Boxes boxes{page};
  if (layout_.purpose == GOVPageBoxLayout::kScreen) LayoutFix::ForScreen(boxes, GetReference(page));
  if (layout_.purpose == GOVPageBoxLayout::kPress) LayoutFix::ForPress(boxes, GetReference(page), layout_);
  if (layout_.purpose == GOVPageBoxLayout::kPDFX) LayoutFix::ForPDFX(boxes, layout_.HasExtendedRules(), trim_);
  return Changed(boxes.changed);
}

bool GOVChangePageBoxLayout::InterpretRecord(GrReportDataV1& data) {
  GOVOldEntry entry(data);
  // Records of the older form keep the purpose under a tag of their own. An unknown purpose leaves
  // the text as it is.
  const std::int32_t purpose = entry.AsFixed().GetInteger(LayoutFix::kOldPurposeTag);
  if (purpose == GOVPageBoxLayout::kScreen) entry.Put(LayoutFix::kScreenReadout.ToString());
  if (purpose == GOVPageBoxLayout::kPress) entry.Put(LayoutFix::kPressReadout.ToString());
  if (purpose == GOVPageBoxLayout::kPDFX) entry.Put(LayoutFix::kPDFXReadout.ToString());
  return true;
}

const GOVRegistration<GOVChangePageBoxLayout> kRegisterChangePageBoxLayout;
