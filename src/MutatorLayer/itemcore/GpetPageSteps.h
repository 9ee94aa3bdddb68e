#pragma once

#include "MutatorLayer/itemcore/GpetList.h"
#include "PDFObjectActions/fixes/pages/GOVChangePageBox.h"
#include "PDFObjectActions/selectors/pages/GOVSelectPages.h"
#include "PDFObjectLayer/page/GOPage.h"

// What items of pages and annotations share with the settings of old profiles, as functions of plain values.

// Gives the selected pages that size, which must not be empty.
GOVChangePageBox& GpetSetPageSize(GpetList& list, GOPage::PageBoxType box, double width, double height,
                                  GOVChangeTransformPage::Operation transform, double precision = 0.25);
// Or that of the largest or the smallest page.
void GpetSetPageSizeOf(GpetList& list, GOVChangePageBox::Job extreme, GOPage::PageBoxType box,
                       GOVChangeTransformPage::Operation transform);
// For documents whose number of pages meets the condition: up to `pages`, or to the next multiple of it.
void GpetAddPages(GpetList& list, GOVSelectPages::Condition condition, std::int32_t number, bool toMultiple,
                  std::int32_t pages);

namespace GpetAnnotationKinds {
extern const std::uint32_t kComments, kMultimedia, kAllButTrapNets;
}  // namespace GpetAnnotationKinds

void GpetRemoveExternalLinks(GpetList& list);
void GpetCheckAnnotationsInPrintableArea(GpetList& list);
// Moves them out of the area, or removes them.
void GpetFixAnnotationsInPrintableArea(GpetList& list, bool remove);
