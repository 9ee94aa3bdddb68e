/*
 * Goes through the pages in order and stops at the first that has a BleedBox.
 */
#include "PDFObjectActions/support/standards/GOVAreaPreferences.h"

#include "PDFObjectLayer/document/GODocument.h"

bool GOVHasAnyBleedBox(GODocument& document) {
  for (std::int32_t i = 0; i < document.GetPageCount(); ++i) {
    if (document.GetPage(i)->HasBox(GOPage::kBleedBox)) return true;
  }
  return false;
}
