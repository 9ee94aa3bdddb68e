#include "MutatorLayer/itemcore/GpetPageSteps.h"

#include "PDFObjectActions/checks/annotations/GOVCheckAnnotInArea.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotationType.h"
#include "PDFObjectActions/fixes/geometry/GOVMoveObjectsInOutBox.h"
#include "PDFObjectActions/removals/GOVDefaultRemove.h"
#include "PDFObjectActions/removals/annotations/GOVRemoveAnnot.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectExtLinkAnnot.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"

namespace {

constexpr double kPagePrecision = 0.25;
const GText kExternalLinkRemoved{4308230, "Removed external hyperlink"};

}  // namespace

const std::uint32_t GpetAnnotationKinds::kComments =
    GOAnnotation::kFreeText | GOAnnotation::kStamp | GOAnnotation::kLine | GOAnnotation::kSquare |
    GOAnnotation::kCircle | GOAnnotation::kStrikeOut | GOAnnotation::kHighlight | GOAnnotation::kUnderline |
    GOAnnotation::kInk | GOAnnotation::kPopup | GOAnnotation::kSquiggly | GOAnnotation::kPolygon |
    GOAnnotation::kPolyLine | GOAnnotation::kCaret;
const std::uint32_t GpetAnnotationKinds::kMultimedia = GOAnnotation::kMovie | GOAnnotation::kSound | GOAnnotation::k3D;
const std::uint32_t GpetAnnotationKinds::kAllButTrapNets = GOVCheckAnnotationType::kAllKinds & ~GOAnnotation::kTrapNet;

GOVChangePageBox& GpetSetPageSize(GpetList& list, GOPage::PageBoxType box, double width, double height,
                                  GOVChangeTransformPage::Operation transform, double precision) {
  return list.Fix<GOVChangePageBox>(box, GRect{0, 0, width, height}, transform, /*mirrorMargins=*/false, precision,
                                    /*addMissingBox=*/false, /*keepConsistent=*/true, /*ignoreUserUnit=*/false);
}

void GpetSetPageSizeOf(GpetList& list, GOVChangePageBox::Job extreme, GOPage::PageBoxType box,
                       GOVChangeTransformPage::Operation transform) {
  list.Fix<GOVChangePageBox>(extreme, box, transform, kPagePrecision, /*addMissingBox=*/false,
                             /*ignoreUserUnit=*/false, /*keepConsistent=*/true);
}

void GpetAddPages(GpetList& list, GOVSelectPages::Condition condition, std::int32_t number, bool toMultiple,
                  std::int32_t pages) {
  constexpr std::int32_t kAddPagesID = 3114, kUntilTotal = 1, kUntilMultiple = 2;
  list.All();
  list.And<GOVSelectPages>(condition, number);
  list.Fix(GpetMakeVisitor(kAddPagesID,
                           {{"CompareOperator", toMultiple ? kUntilMultiple : kUntilTotal}, {"NumOfPages", pages}}));
}

void GpetRemoveExternalLinks(GpetList& list) {
  list.Select<GOVSelectExtLinkAnnot>();
  list.InContext(kExternalLinkRemoved, [&] { list.Fix<GOVRemoveAnnot>(); });
}

void GpetCheckAnnotationsInPrintableArea(GpetList& list) {
  list.Select<GOVSelectAnnotation>(GpetAnnotationKinds::kAllButTrapNets);
  list.Check<GOVCheckAnnotInArea>(GOVCheckAnnotInArea::kPrintable);
}

void GpetFixAnnotationsInPrintableArea(GpetList& list, bool remove) {
  list.Select<GOVSelectAnnotation>(GpetAnnotationKinds::kAllButTrapNets);
  list.And<GOVSelectInRegion>(GOPage::kTrimBox, /*inside=*/true, /*lenient=*/true, /*handleAnnotations=*/true)
      .UseBleedArtOrTrimBox();
  if (remove) {
    list.Fix<GOVDefaultRemove>();
  } else {
    list.Fix<GOVMoveObjectsInOutBox>(GOPage::kTrimBox, /*into=*/false, /*handleAnnotations=*/true).SetUsePrintingArea();
  }
}
