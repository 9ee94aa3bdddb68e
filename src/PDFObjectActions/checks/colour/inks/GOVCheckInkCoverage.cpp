/*
 * Renders each page as plates and looks for areas whose total ink meets the limit. CheckBeginPage
 * first searches with coarse pixels if the window is large enough, and IsConfirmed then looks
 * again at fine resolution where that leaves doubt; small windows are searched finely at once.
 * ReportAreas turns the areas into user space, builds the overlay and files one finding. The
 * searches run inside CatchFailure, which decides by the failure mode whether an error is dropped,
 * reported or passed on. While the finding is filed, areas_ carries its rectangles to
 * MakeObjectID.
 */
#include "PDFObjectActions/checks/colour/inks/GOVCheckInkCoverage.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/text/GUUID.h"
#include "PDFObjectActions/checks/colour/inks/GOVCheckInkCoverageHighlighting.h"
#include "PDFObjectActions/support/GOVRasterSetup.h"
#include "PDFObjectActions/support/bounds/GOVMergeRect.h"
#include "PDFObjectActions/support/bounds/GOVRectGrid.h"
#include "PDFObjectActions/support/inks/GOVInkBound.h"
#include "PDFObjectActions/support/inks/GOVInkWindow.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "ReportDatabaseLayer/records/GrObjectID.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "renderer/GprException.h"
#include "renderer/output/GprRenderedImage.h"

namespace {
namespace PageInk {

using Rects = std::vector<GIntRect>;

constexpr double kFineResolution = 72;  // a pixel is a point
constexpr double kLeastCoarseSide = 4;
constexpr double kMostOverlayPixels = 1e7;
constexpr double kResolutionSlack = 0.1;

std::unique_ptr<GprRenderedImage> RenderPlates(GOPage& page, const GRect& rect, double resolution) {
  auto rendering = std::make_unique<GprRenderedImage>(GSharedObject<GOPage>(&page), rect, resolution, false);
  rendering->MeasureInk();
  return rendering;
}

// False at a rectangle that holds a whole window, and so needs no closer look.
bool FlattenAreas(const GOVImageInkAreaFinder::Regions& regions, Rects& rects) {
  for (const GOVImageInkAreaFinder::Region& region : regions) {
    for (const GIntRect& rect : region) {
      // The regions come from a search with pixels of half the side, so two by two of them hold a
      // window: at a side of 10 points a pixel is 5 points wide.
      if (rect.GetWidth() > 1 && rect.GetHeight() > 1) return false;
      rects.push_back(rect);
    }
  }
  return true;
}

// A full coarse pixel can belong to a window that reaches one pixel further on either side, so {4,
// 4, 5, 5} becomes {3, 3, 6, 6}. Merging spares rendering shared ground twice.
Rects GrowAndMergeRects(const Rects& rects) {
  Rects merged;
  for (const GIntRect& rect : rects) GOVMergeRect({rect.x0 - 1, rect.y0 - 1, rect.x1 + 1, rect.y1 + 1}, merged);
  return merged;
}

// Covered is what one listed rectangle overlaps by half of its width and half of its height.
void AddAreaUnlessCovered(const GIntRect& rect, Rects& rects, GOVRectGrid& grid) {
  const auto covers = [&](std::int32_t other) {
    const GIntRect common = rect.Intersect(rects[other]);
    // At 10 pixels wide, 5 in common are enough and 4 are not; the height must pass the same test
    // against the same rectangle.
    return rect.GetWidth() <= 2 * common.GetWidth() && rect.GetHeight() <= 2 * common.GetHeight();
  };
  if (grid.AnyNear(rect.ToRect(), covers)) return;
  // The number given to the grid is the index the rectangle gets in the next line, and covers
  // looks it up by that; the two lines must keep step.
  grid.Add(static_cast<std::int32_t>(rects.size()), rect.ToRect());
  rects.push_back(rect);
}

}  // namespace PageInk

const GOVRegistration<GOVCheckInkCoverage> kRegisterCheckInkCoverage;

}  // namespace

GOVCheckInkCoverage::GOVCheckInkCoverage(std::int32_t reference, GComparatorBase::Operator op, double windowSide,
                                         GOPage::PageBoxType box)
    : GOVClass({.id = 4731,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageProperties | GOVCertify::kOptionalContent,  // it paints the page
                .barrier = GOVBarrier::kShares,
                .version = 2}),
      reference_(reference),
      operator_(op),
      windowSide_(windowSide),
      box_(box) {
  Ready();
}

void GOVCheckInkCoverage::Fields(GOVFields& f) {
  if (f.IsReading()) operator_ = GComparatorBase::Less, box_ = 0;  // what absent tags mean
  f("ReferenceCoverage", 1, reference_);
  f("CompareOperator", 2, operator_);
  GOVInkWindowField(f, "WindowSide", 3, windowSide_);
  f("PageBoxType", 4, box_);
}

// In the first version every failure was an error.
std::int32_t GOVCheckInkCoverage::WriteVersion(std::int32_t needed) const {
  return GetFailureMode() == GrWarningLevel::kEnforce ? 1 : needed;
}

void GOVCheckInkCoverage::CreateMessages() {
  Constant("Comparator", GOVValue::Comparator(operator_));
  Constant("ReferenceInkCoverage", reference_);
  Constant("SurfaceSide", GOVValue::Length(windowSide_));
  FailureMessage(kFailure);
}

std::unique_ptr<GrObjectID> GOVCheckInkCoverage::MakeObjectID() {
  if (areas_->rects.IsEmpty()) return GOVDefaultCheck::MakeObjectID();
  return std::make_unique<GrAreaID>(areas_->rects, areas_->number);
}

GOVInkLimit GOVCheckInkCoverage::GetLimit() const {
  const bool known = operator_ >= GComparatorBase::Less && operator_ <= GComparatorBase::Greater;
  return {known ? static_cast<GComparatorBase::Operator>(operator_) : GComparatorBase::Greater, reference_};
}

// One pixel less than the side: an area that is just large enough seldom lies on whole pixels.
std::int32_t GOVCheckInkCoverage::GetFineWindow() const { return GOVInkWindowPixels(windowSide_ - 1); }

template <class Measure>
void GOVCheckInkCoverage::CatchFailure(Measure measure) {
  // A dropped or reported error leaves the caller's result as it was before the throw, so the
  // searches then come back without areas. Aborts and lack of memory are passed on in every mode.
  try {
    measure();
  } catch (const GAbortException&) {
    throw;
  } catch (const GMemoryException&) {
    throw;
  } catch (const GException& exception) {
    if (GetFailureMode() == GrWarningLevel::kIgnore) return;
    if (GetFailureMode() != GrWarningLevel::kCaution) throw;
    const GString text = exception.GetText();
    Failure(kFailure).Value("Reason", text == exception.GetMessageText()
                                          ? GOVValue(text)
                                          : GOVValue(std::make_unique<GrValueStringID>(exception.GetCode())));
  }
}

GOVCheckInkCoverage::Measurement GOVCheckInkCoverage::RenderAndFindAreas(GOPage& page, const GRect& box,
                                                                         double resolution, std::int32_t window) {
  Measurement found;
  found.resolution = resolution;
  CatchFailure([&] {
    found.rendering = PageInk::RenderPlates(page, box, resolution);
    // This bound can rule a page out only when too much ink is sought. As the plates are rendered
    // first, errors in rendering reach CatchFailure even on pages it rules out.
    if (operator_ == GComparatorBase::Greater && !GOVMayExceedInk(page, reference_ / GOVInkLimit::kFullInk)) return;
    found.regions = GOVImageInkAreaFinder(*found.rendering).FindInkAreas({window, window}, GetLimit());
  });
  return found;
}

bool GOVCheckInkCoverage::HasAreaInRect(GOPage& page, const GRect& rect) {
  bool found = false;
  CatchFailure([&] {
    const auto rendering = PageInk::RenderPlates(page, rect, PageInk::kFineResolution);
    found = GOVImageInkAreaFinder(*rendering).HasInkArea({GetFineWindow(), GetFineWindow()}, GetLimit());
  });
  return found;
}

bool GOVCheckInkCoverage::IsConfirmed(GOPage& page, const GRect& box, const Measurement& coarse) {
  PageInk::Rects rects;
  if (!PageInk::FlattenAreas(coarse.regions, rects)) return true;
  // Each rendering reads the whole page, and its pictures, anew.
  constexpr std::size_t kMostRenderings = 4;
  const PageInk::Rects candidates = PageInk::GrowAndMergeRects(rects);
  // Five candidates would cost five renderings, so from there on the whole box is rendered once.
  if (candidates.size() > kMostRenderings) return HasAreaInRect(page, box);
  const GMatrix toPage = GprGetDeviceToPageMatrix(*coarse.rendering);
  for (const GIntRect& candidate : candidates) {
    // Growing by a pixel can push a candidate over the edge of the box, hence the intersection.
    if (HasAreaInRect(page, candidate.ToRect().Transform(toPage).Intersect(box))) return true;
  }
  return false;
}

void GOVCheckInkCoverage::ReportAreas(GOPage& page, const GRect& box, Measurement& found) {
  PageInk::Rects rects;
  GOVRectGrid grid(GprMakeIntRect({}, GprGetBoundsSize(*found.rendering)).ToRect());
  for (const GOVImageInkAreaFinder::Region& region : found.regions) {
    for (const GIntRect& rect : region) PageInk::AddAreaUnlessCovered(rect, rects, grid);
  }
  // Must be taken before the rendering may be replaced below, as the rectangles are in pixels of
  // the one that was searched.
  const GMatrix toPage = GprGetDeviceToPageMatrix(*found.rendering).Then(page.GetDefaultMatrix().GetInverse());

  // A box of 20000 by 2000 points has 4e7 pixels at 72, so share is 0.25 and the resolution 36,
  // which gives 1e7 pixels.
  const double share = std::min(1.0, PageInk::kMostOverlayPixels / (box.GetWidth() * box.GetHeight()));
  const double resolution = PageInk::kFineResolution * std::sqrt(share);
  // A search for a side of 10 points ran at 14.4, far from the 72 wanted here, so the plates are
  // rendered again; one that ran at 72 is reused unless the page is very large.
  if (std::abs(resolution - found.resolution) > PageInk::kResolutionSlack * std::max(resolution, found.resolution)) {
    found.rendering = PageInk::RenderPlates(page, box, resolution);
  }
  auto overlay = std::make_unique<GrValueViewingMode>(GOVCheckInkCoverageHighlighting::CreateOverlay(
      *found.rendering, {static_cast<GComparatorBase::Operator>(operator_), reference_}, box, page,
      GrReportDatabase::Current()->GetWorkDocument()));

  // MakeObjectID reads areas_ for the finding, so they are filled before Finding and emptied after
  // it; with no rectangles it falls back to the default object.
  for (const GIntRect& rect : rects) areas_->rects.Append(rect.ToRect().Transform(toPage));
  areas_->number = GUniqueNumber().Get();
  Finding().Value("SeverityHighlighting", std::move(overlay));
  areas_.Reset();
}

void GOVCheckInkCoverage::CheckBeginPage(GOPage& page) {
  const GProgressScope progress(0);
  // Clears what stays behind if an exception cut the last report short before its own Reset.
  areas_.Reset();
  const GOVShownContent shown(page);
  const GRect box = GOVGetShownBox(page, static_cast<GOPage::PageBoxType>(box_), true, GOPage::kDisplaySpace);
  // With pixels of half the side, every area that is large enough fills one of them.
  const bool coarse = windowSide_ >= PageInk::kLeastCoarseSide;
  const GDamageWatch watch;
  // A side of 10 points gives pixels of 5 points, 14.4 to the inch, and a window of one pixel. A
  // side of 3 goes straight to 72 with the window from GetFineWindow, and its result needs no
  // confirming.
  Measurement found = coarse ? RenderAndFindAreas(page, box, PageInk::kFineResolution / (windowSide_ / 2), 1)
                             : RenderAndFindAreas(page, box, PageInk::kFineResolution, GetFineWindow());
  if (!found.regions.empty() && (!coarse || IsConfirmed(page, box, found))) ReportAreas(page, box, found);
  // A photo that did not arrive whole is measured, and would print, as far as it goes.
  if (watch.HasSeenDamage()) CatchFailure([] { throw GprSimpleException(GprCode::kDamagedContent); });
}
