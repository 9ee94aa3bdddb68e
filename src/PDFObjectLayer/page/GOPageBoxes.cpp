/*
 * Reads and writes the page's boxes, rotation and user unit, and derives the matrices and
 * orientation of the displayed page. ReadBox follows fallbacks_ down to the media box; GetBox adds
 * the clip and the display matrix. SetBox and RemoveBox write through imp_, then signal the
 * change. While an alternate crop box is set, the view-mode dictionary holds the page's own one
 * and crop box reads go there, so SetBox, RemoveBox and TransformBoxes first put the own one back.
 */
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/geometry/GCrumbs.h"
#include "BasicFrameworkCoreLayer/geometry/GPlacement.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/factory/GOObjectImpFactory.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Fallbacks can be set in a ring.
constexpr std::int32_t kMaxFallbacks = 5;

bool IsInside(const GRect& box, const GRect& outer) {
  return box.x0 >= outer.x0 && box.x1 <= outer.x1 && box.y0 >= outer.y0 && box.y1 <= outer.y1;
}
// Strict, so boxes that only touch do not overlap. FitBoxesToMediaBox thus removes a box that
// touches the media box from outside instead of cutting it to no width.
bool Overlap(const GRect& a, const GRect& b) { return a.x0 < b.x1 && b.x0 < a.x1 && a.y0 < b.y1 && b.y0 < a.y1; }
// Also where they only share an edge.
GRect Common(const GRect& a, const GRect& b) {
  const GRect both{std::max(a.x0, b.x0), std::max(a.y0, b.y0), std::min(a.x1, b.x1), std::min(a.y1, b.y1)};
  return both.x0 > both.x1 || both.y0 > both.y1 ? GRect() : both;
}

}  // namespace

const GInternedName& GOPage::GetBoxKey(PageBoxType type) {
  switch (type) {
    case kCropBox:
      return "CropBox"_name;
    case kArtBox:
      return "ArtBox"_name;
    case kTrimBox:
      return "TrimBox"_name;
    case kBleedBox:
      return "BleedBox"_name;
    default:
      return "MediaBox"_name;
  }
}

GOPage::PageBoxType GOPage::BoxFallbacks::Get(PageBoxType type) const {
  switch (type) {
    case kCropBox:
      return crop_;
    case kArtBox:
      return art_;
    case kTrimBox:
      return trim_;
    case kBleedBox:
      return bleed_;
    default:
      return kMediaBox;
  }
}

void GOPage::BoxFallbacks::Set(PageBoxType type, PageBoxType fallback) {
  switch (type) {
    case kCropBox:
      crop_ = fallback;
      break;
    case kArtBox:
      art_ = fallback;
      break;
    case kTrimBox:
      trim_ = fallback;
      break;
    case kBleedBox:
      bleed_ = fallback;
      break;
    default:
      break;
  }
}

// Reading.

// The array of the box; null when there is none or it can't be read.
GAObject GOPage::GetBoxEntry(PageBoxType type) const {
  try {
    const GInternedName& key = GetBoxKey(type);
    // The media box and the crop box may be inherited through the page tree; the other three count
    // only on the page itself.
    if (type != kArtBox && type != kTrimBox && type != kBleedBox) {
      return GOPageTree::GetInheritedEntry(dict_, key, kGAArray);
    }
    const GAObject value = dict_.Get(key);
    return value.Is(kGAArray) ? value : GANull();
  } catch (const GAException&) {
    return GANull();
  }
}

bool GOPage::HasAlternateCropBox() const {
  const GADict view = GetViewModeSupport();
  return view.IsValid() && view.Contains("UsingAltCropBox"_name);
}

bool GOPage::HasBox(PageBoxType type) const {
  if (type == kCropBox && HasAlternateCropBox()) return GetViewModeSupport().Contains("CropBox"_name);
  return !GetBoxEntry(type).IsNull();
}

GRect GOPage::ReadBox(PageBoxType type) const {
  for (std::int32_t step = 0;; ++step) {
    if (type == kCropBox && HasAlternateCropBox()) {
      const GADict view = GetViewModeSupport();
      if (!view.Contains("CropBox"_name)) return ReadBox(kMediaBox);
      GRect box;
      GAReadRectFromArray(view.GetArray("CropBox"_name), box);
      return box;
    }
    // An entry that is found ends the search even when its numbers can't be read; only a null one
    // leads to the fallback.
    if (const GAObject entry = GetBoxEntry(type); !entry.IsNull()) {
      GRect box;
      try {
        GAReadRectFromArray(GAArray::FromObject(entry), box);
      } catch (const GAException&) {  // as far as it goes
      }
      return box;
    }
    if (type == kMediaBox) return {};
    // With crop and art falling back to each other, steps 0 to 4 go round the ring, step 5 turns
    // to the media box and step 6 returns it, or a default rectangle.
    type = step < kMaxFallbacks ? fallbacks_.Get(type) : kMediaBox;
  }
}

GRect GOPage::GetBox(PageBoxType type, bool clip, BoxMode mode) const {
  GRect box = ReadBox(type);
  if (clip && type != kMediaBox) box = Common(box, ReadBox(kMediaBox));
  return mode == kDisplaySpace && !box.IsEmpty() ? box.Transform(GetDefaultMatrix()) : box;
}

// Writing.

void GOPage::PostBoxChange(PageBoxType type) {
  GSignal<GPair<GSharedObject<GOPage>, PageBoxType>>::For(kGODidChangePageBox)
      .Emit({GSharedObject<GOPage>(this), type});
}

void GOPage::SetBox(PageBoxType type, const GRect& box, bool adjust) {
  document_.CheckPermission(kGOMayModify);
  // Must come before the write: a later restore would otherwise replace the new box with the one
  // put aside.
  if (type == kCropBox) RestoreOriginalCropBox();
  imp_->SetBox(type, GWithoutCrumbs(box));
  PostBoxChange(type);
  if (!adjust) return;
  if (type == kMediaBox) return FitBoxesToMediaBox();
  const GRect written = GetBox(type);
  GRect media = GetBox(kMediaBox);
  // Takes in a box wholly off the media box, which GrowMediaBoxToBoxes would leave out: media from
  // 0 to 600 and a trim box from 700 to 800 give media from 0 to 800.
  if (!written.IsEmpty() && !IsInside(written, media)) SetBox(kMediaBox, media.AddRect(written), false);
  GrowMediaBoxToBoxes();
}

void GOPage::FitBoxesToMediaBox() {
  const GRect media = GetBox(kMediaBox);
  for (const PageBoxType type : {kCropBox, kBleedBox, kTrimBox, kArtBox}) {
    // Without an entry GetBox returns the box of a fallback, which must not be written or removed
    // as this one's own.
    if (!HasBox(type)) continue;
    const GRect box = GetBox(type);
    if (IsInside(box, media)) continue;
    if (Overlap(box, media)) {
      SetBox(type, Common(box, media), false);
    } else {
      RemoveBox(type);
    }
  }
}

// Boxes that lie off the page show nothing of it, and stay where they are.
void GOPage::GrowMediaBoxToBoxes() {
  const GRect media = GetBox(kMediaBox);
  GRect all = media;
  for (const PageBoxType type : {kCropBox, kBleedBox, kTrimBox, kArtBox}) {
    // Compared with the media box as it was, not with the growing `all`, so the order of the types
    // makes no difference.
    if (const GRect box = GetBox(type); Overlap(box, media)) all.AddRect(box);
  }
  if (!IsInside(all, media)) SetBox(kMediaBox, all, false);
}

void GOPage::RemoveBox(PageBoxType type) {
  document_.CheckPermission(kGOMayModify);
  if (type == kCropBox) RestoreOriginalCropBox();
  imp_->RemoveBox(type);
  PostBoxChange(type);
}

void GOPage::TransformBoxes(const GMatrix& matrix, bool inDisplayedCropBox) {
  document_.CheckPermission(kGOMayModify);
  RestoreOriginalCropBox();
  GMatrix transform = matrix;
  if (inDisplayedCropBox) {
    const GMatrix display = GetBoxOriginMatrix(kCropBox);
    // Into the space of the displayed crop box, through the caller's matrix and back. Worked out
    // before the loop, because the loop changes the crop box it depends on.
    transform = display.Then(matrix).Then(display.GetInverse());
  }
  for (const PageBoxType type : {kMediaBox, kCropBox, kArtBox, kTrimBox, kBleedBox}) {
    GRect box = GetBox(type);
    const bool hasArea = box.GetWidth() > 0 && box.GetHeight() > 0;  // a matrix would make a speck of a point
    // No adjusting between the steps: if a 600 wide page moves by 1000, the media box goes first,
    // and FitBoxesToMediaBox would remove the crop box before its turn.
    if (HasBox(type) && hasArea) SetBox(type, box.Transform(transform), false);
  }
}

void GOPage::SetAlternateCropBox(const GRect& box) {
  const GADoc& doc = document_.GetGADocRefConst();
  const GAKeepModifiedScope keepModified(doc);
  const GADict view = GetOrCreateViewModeSupport();
  if (!view.Contains("UsingAltCropBox"_name)) {
    if (HasBox(kCropBox)) {
      const GAArray own(doc);
      GAWriteRectToArray(GetBox(kCropBox), own);
      view.Put("CropBox"_name, own);
    }
    // Set after the copy: once the key is there, HasBox and GetBox look for the crop box in this
    // dictionary, and the page's own one would not be found.
    view.Put("UsingAltCropBox"_name, GABool(doc, true));
  }
  // Straight to imp_, since SetBox would restore the page's own box first and signal a change.
  imp_->SetBox(kCropBox, box);
}

void GOPage::RestoreOriginalCropBox() {
  const GADict view = GetViewModeSupport();
  if (!view.IsValid()) return;
  const GAKeepModifiedScope keepModified(document_.GetGADocRefConst());
  if (view.Contains("UsingAltCropBox"_name)) {
    const bool hadOwn = view.Contains("CropBox"_name);
    // Read before the key goes, as GetBox would then return the alternate box from the page.
    const GRect own = hadOwn ? GetBox(kCropBox) : GRect();
    view.Remove("UsingAltCropBox"_name);
    if (hadOwn) {
      view.Remove("CropBox"_name);
      imp_->SetBox(kCropBox, own);
    } else {
      imp_->RemoveBox(kCropBox);
    }
  }
  DropViewModeSupportIfUnused();
}

// Rotation and unit.

std::int32_t GOPage::GetRotation() const {
  try {
    const GAObject value = GOPageTree::GetInheritedEntry(dict_, "Rotate"_name, kGANumber);
    const std::int32_t degrees = value.IsNull() ? 0 : GANumber::FromObject(value).GetInteger();
    return degrees % 90 == 0 ? degrees : 0;  // viewers show pages at other angles as they are stored
  } catch (const GAException&) {
    return 0;
  }
}

void GOPage::SetRotation(std::int32_t degrees) {
  document_.CheckPermission(kGOMayAssemble);
  imp_->SetRotation(degrees);
}

double GOPage::GetUserUnit() const {
  double unit;
  ReadUserUnit(unit);
  return unit;
}

// The unit is at least 1, while the result goes by the entry itself: 0.5 gives 1 and true, no
// entry gives 1 and false.
bool GOPage::ReadUserUnit(double& unit) const {
  const double entry = GAFind<double>(dict_, "UserUnit"_name).value_or(1);
  unit = std::max(entry, 1.0);
  return entry != 1;  // the default, which some programs write on every page
}

void GOPage::SetUserUnit(double unit) {
  document_.CheckPermission(kGOMayModify);
  dict_.Put("UserUnit"_name, GANumber(document_.GetGADocRefConst(), unit));
}

bool GOPage::RemoveUserUnit() {
  document_.CheckPermission(kGOMayModify);
  const bool present = dict_.Contains("UserUnit"_name);
  if (present) dict_.Remove("UserUnit"_name);
  return present;
}

// The page as displayed.

GMatrix GOPage::ComputeDefaultMatrix(std::int32_t rotation, double userUnit) const {
  GMatrix matrix;
  if (rotation % 360 != 0) {
    matrix = GMatrix::Rotation(-static_cast<double>(rotation));
    const GRect media = GetBox(kMediaBox);
    const GRect turned = GRect(media).Transform(matrix);
    // Brings the lower left corner back to where the media box has it: a 600 by 800 box at (0, 0)
    // turned by 90 becomes 800 by 600, again at (0, 0).
    matrix = matrix.Then(GMatrix::Translation(media.x0 - turned.x0, media.y0 - turned.y0));
  }
  return userUnit == 1.0 ? matrix : matrix.Then(GMatrix::Scaling(userUnit, userUnit));
}

GMatrix GOPage::GetBoxOriginMatrix(PageBoxType type) const {
  const std::int32_t rotation = GetRotation();
  const GPoint origin = GRectAnchorPoint(GetBox(type, true), GPositionSupport::kBottomLeft, rotation);
  return GMatrix::Translation(-origin.x, -origin.y).Then(GMatrix::Rotation(-static_cast<double>(rotation)));
}

GOPage::Orientation GOPage::GetOrientation(PageBoxType type) const {
  const GRect box = GetBox(type, true);
  if (box.IsUnbounded()) return kSquare;
  constexpr double kRounded = 0.1;  // the sides of a square differ by the decimals that its file left out
  const double width = box.GetWidth(), height = box.GetHeight();
  if (std::fabs(width - height) <= kRounded) return kSquare;
  const bool isUpright = GetRotation() % 180 == 0;
  // A quarter turn swaps the sides: 600 by 800 is portrait at 0 or 180 and landscape at 90 or 270.
  return (height > width) == isUpright ? kPortrait : kLandscape;
}
