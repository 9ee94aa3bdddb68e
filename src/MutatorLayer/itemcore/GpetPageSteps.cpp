/*
 * Appends ready-made sequences of selectors, checks and fixes for page sizes, orientation, page
 * counts and annotations to a list. The order of the calls matters: a selection comes before the
 * check or fix that it narrows, and And and Not work on what was selected before them. Nothing is
 * kept between calls; the only shared state is a flag, made anew in each call, that links the two
 * fixes for orientation.
 */
#include "MutatorLayer/itemcore/GpetPageSteps.h"

#include "PDFObjectActions/additions/pages/GOVAddPages.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotInArea.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotationType.h"
#include "PDFObjectActions/checks/pages/GOVCheckPageBox.h"
#include "PDFObjectActions/fixes/geometry/GOVMoveObjectsInOutBox.h"
#include "PDFObjectActions/fixes/pages/GOVChangeApplyPageRotation.h"
#include "PDFObjectActions/removals/GOVDefaultRemove.h"
#include "PDFObjectActions/removals/annotations/GOVRemoveAnnot.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectExtLinkAnnot.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"

namespace {

constexpr double kPagePrecision = 0.5;  // two pages may then differ by as much as their check allows
const GText kExternalLinkRemoved{4308230, "Removed external hyperlink"};

}  // namespace

// Widgets are not in this mask, so form fields do not count as comments.
const std::uint32_t GpetAnnotationKinds::kComments =
    GOAnnotation::kFreeText | GOAnnotation::kStamp | GOAnnotation::kLine | GOAnnotation::kSquare |
    GOAnnotation::kCircle | GOAnnotation::kStrikeOut | GOAnnotation::kHighlight | GOAnnotation::kUnderline |
    GOAnnotation::kInk | GOAnnotation::kPopup | GOAnnotation::kSquiggly | GOAnnotation::kPolygon |
    GOAnnotation::kPolyLine | GOAnnotation::kCaret;
const std::uint32_t GpetAnnotationKinds::kMultimedia = GOAnnotation::kMovie | GOAnnotation::kSound | GOAnnotation::k3D;
// Clears one bit of the full mask, so a kind that is added to kAllKinds is covered without a
// change here.
const std::uint32_t GpetAnnotationKinds::kAllButTrapNets = GOVCheckAnnotationType::kAllKinds & ~GOAnnotation::kTrapNet;

void GpetPageSizeRule::AppendCheck(GpetList& list) const {
  // The rectangle starts at the origin because it only carries a size; checkSize here and
  // SetOnlySize in the fix go with that.
  list.Check<GOVCheckPageBox>(box, GRect{0, 0, width, height}, /*checkSize=*/true, tolerance);
}

void GpetPageSizeRule::AppendFix(GpetList& list, GOVChangeTransformPage::Operation transform) const {
  // Box, size and tolerance must stay those of AppendCheck, or the fix would pass over pages that
  // the check reports, or change pages that it accepts.
  list.Fix<GOVChangePageBox>(box, GRect{0, 0, width, height}, transform, /*mirrorMargins=*/false, tolerance,
                             /*addMissingBox=*/false, /*keepConsistent=*/true, /*ignoreUserUnit=*/false)
      .SetOnlySize();
}

void GpetSetCommonPageSize(GpetList& list, GOPage::PageBoxType box, const GSize& size,
                           GOVChangeTransformPage::Operation transform) {
  GOVChangePageBox& fix = list.Fix<GOVChangePageBox>(
      box, GRect{0, 0, size.width, size.height}, transform, /*mirrorMargins=*/false, kPagePrecision,
      /*addMissingBox=*/false, /*keepConsistent=*/true, /*ignoreUserUnit=*/false);
  fix.SetOnlySize();
  // A document whose pages already share one size is left alone, even when that is not the wanted
  // size: pages that are all A5 stay so when A4 is asked for.
  fix.SetOnlyIfPagesDiffer();
}

void GpetSetCommonPageSize(GpetList& list, GOPage::PageBoxType box, GOVChangePageBox::Job extreme,
                           GOVChangeTransformPage::Operation transform) {
  // This constructor takes ignoreUserUnit before keepConsistent, the other way round than the one
  // used above. Both are bools, so a mix-up would still compile.
  GOVChangePageBox& fix = list.Fix<GOVChangePageBox>(extreme, box, transform, kPagePrecision, /*addMissingBox=*/false,
                                                     /*ignoreUserUnit=*/false, /*keepConsistent=*/true);
  fix.SetOnlySize();
  fix.SetOnlyIfPagesDiffer();
}

void GpetSetPageOrientation(GpetList& list, GOVChangePageOrientation::Wanted wanted) {
  // Carries the outcome of the first fix to the second, so rotation is applied only where the flag
  // was set. Both hold the shared pointer, which keeps the flag alive after this function returns.
  const auto turned = std::make_shared<bool>(false);
  GOVChangePageOrientation& fix = list.Fix<GOVChangePageOrientation>(wanted, GOPage::kTrimBox);
  fix.SetOnlyIfPagesDiffer();
  fix.ShareFlag(turned);
  list.Fix<GOVChangeApplyPageRotation>().OnlyIf(turned);
}

void GpetAddPages(GpetList& list, GOVSelectPages::Condition condition, std::int32_t number, bool toMultiple,
                  std::int32_t pages) {
  list.All();
  list.And<GOVSelectPages>(condition, number);
  // With `pages` at 4, a document of 6 pages grows to 8 when a multiple is wanted, and already has
  // enough when it is not.
  list.Fix<GOVAddPages>(toMultiple ? GOVAddPages::kMultiple : GOVAddPages::kAtLeast, pages).SetTellsWhyNot();
}

void GpetRemoveExternalLinks(GpetList& list) {
  list.Select<GOVSelectExtLinkAnnot>();
  list.InContext(kExternalLinkRemoved, [&] { list.Fix<GOVRemoveAnnot>(); });
}

void GpetLeavePrintedFields(GpetList& list) {
  // Needs a selection on the list already. The widgets that print are built as a second one and
  // negated, and the bare And joins both: what was selected, except printing widgets. A comment
  // stays in, since it is no widget.
  list.Select<GOVSelectAnnotation>(GOAnnotation::kWidget);
  list.And<GOVSelectAnnotationByPrint>(true);
  list.Not();
  list.And();
}

void GpetCheckAnnotationsInPrintableArea(GpetList& list) {
  // Form fields that print are checked too, although the fix below spares them, so a finding about
  // one can remain after the fix.
  list.Select<GOVSelectAnnotation>(GpetAnnotationKinds::kAllButTrapNets);
  list.Check<GOVCheckAnnotInArea>(GOVCheckAnnotInArea::kPrintable);
}

void GpetFixAnnotationsInPrintableArea(GpetList& list, bool remove) {
  list.Select<GOVSelectAnnotation>(GpetAnnotationKinds::kAllButTrapNets);
  list.And<GOVSelectInRegion>(GOPage::kTrimBox, /*inside=*/true, /*lenient=*/true, /*handleAnnotations=*/true)
      .UseBleedArtOrTrimBox();
  // Has to stand between the region selector and the fixes, because it takes fields out of what is
  // selected so far.
  GpetLeavePrintedFields(list);
  if (remove) {
    list.Fix<GOVDefaultRemove>();
  } else {
    list.Fix<GOVMoveObjectsInOutBox>(GOPage::kTrimBox, /*into=*/false, /*handleAnnotations=*/true).SetUsePrintingArea();
  }
}
