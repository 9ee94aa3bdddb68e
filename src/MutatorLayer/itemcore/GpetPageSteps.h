#pragma once

#include "MutatorLayer/itemcore/GpetList.h"
#include "PDFObjectActions/fixes/pages/GOVChangePageBox.h"
#include "PDFObjectActions/fixes/pages/GOVChangePageOrientation.h"
#include "PDFObjectActions/selectors/pages/GOVSelectPages.h"
#include "PDFObjectLayer/page/GOPage.h"

// What items of pages and annotations share with the settings of old profiles, as functions of plain values.

// The size of one box of each page, which must not be empty, and how far it may be missed. The check and the fix see
// the same pages.
struct GpetPageSizeRule {
  GOPage::PageBoxType box;
  double width, height, tolerance;

  void AppendCheck(GpetList& list) const;
  void AppendFix(GpetList& list, GOVChangeTransformPage::Operation transform) const;
};
// In documents whose pages are not all of one size, however they are turned: gives them that one, or that of the
// largest or the smallest page.
void GpetSetCommonPageSize(GpetList& list, GOPage::PageBoxType box, const GSize& size,
                           GOVChangeTransformPage::Operation transform);
void GpetSetCommonPageSize(GpetList& list, GOPage::PageBoxType box, GOVChangePageBox::Job extreme,
                           GOVChangeTransformPage::Operation transform);
// In documents with upright pages beside others: turns them all one way, and leaves no rotation behind.
void GpetSetPageOrientation(GpetList& list, GOVChangePageOrientation::Wanted wanted);
// For documents whose number of pages meets the condition: up to `pages`, or to the next multiple of it.
void GpetAddPages(GpetList& list, GOVSelectPages::Condition condition, std::int32_t number, bool toMultiple,
                  std::int32_t pages);

namespace GpetAnnotationKinds {
extern const std::uint32_t kComments, kMultimedia, kAllButTrapNets;
}  // namespace GpetAnnotationKinds

void GpetRemoveExternalLinks(GpetList& list);
// Takes form fields that print out of the selection: what was filled in would be missing in print.
void GpetLeavePrintedFields(GpetList& list);
void GpetCheckAnnotationsInPrintableArea(GpetList& list);
// Moves them out of the area, or removes them; but not form fields that print.
void GpetFixAnnotationsInPrintableArea(GpetList& list, bool remove);
