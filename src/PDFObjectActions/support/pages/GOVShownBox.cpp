#include "PDFObjectActions/support/pages/GOVShownBox.h"

#include "PDFObjectActions/support/GOVBoxTests.h"

GRect GOVGetShownBox(const GOPage& page, GOPage::PageBoxType type, bool clip, GOPage::BoxMode mode) {
  for (const GOPage::PageBoxType box : {type, GOPage::kCropBox}) {
    if (GOVBoxTests::HasArea(page.GetBox(box, true))) return page.GetBox(box, clip, mode);
  }
  return page.GetBox(GOPage::kMediaBox, clip, mode);
}
