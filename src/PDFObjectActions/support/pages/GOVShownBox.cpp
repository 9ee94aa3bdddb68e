/*
 * Chooses by area which box of a page counts as shown, and tells whether a box misses the sheet.
 */
#include "PDFObjectActions/support/pages/GOVShownBox.h"

#include "PDFObjectActions/support/GOVBoxTests.h"

bool GOVHasShownBox(const GOPage& page, GOPage::PageBoxType type) {
  return page.HasBox(type) && GOVBoxTests::HasArea(page.GetBox(type, true));
}

GOPage::PageBoxType GOVFindShownBox(const GOPage& page, GOPage::PageBoxType type) {
  for (const GOPage::PageBoxType box : {type, GOPage::kCropBox}) {
    if (GOVBoxTests::HasArea(page.GetBox(box, true))) return box;
  }
  // Answered without a test of its area, so the result can still be empty.
  return GOPage::kMediaBox;
}

GRect GOVGetShownBox(const GOPage& page, GOPage::PageBoxType type, bool clip, GOPage::BoxMode mode) {
  return page.GetBox(GOVFindShownBox(page, type), clip, mode);
}

bool GOVIsBesideSheet(const GOPage& page, const GRect& box) {
  using namespace GOVBoxTests;
  const GRect sheet = page.GetBox(GOPage::kMediaBox);
  // A box from 0 to 100 only touches a sheet that begins at 100; shrinking it keeps rounding from
  // making this an overlap. A sheet without area answers false.
  return HasArea(sheet) && !HasArea(Grow(box, -kBoxRounding).Intersect(sheet));
}
