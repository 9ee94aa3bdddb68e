#pragma once

#include "PDFObjectLayer/page/GOPage.h"

// Viewers let a page box that shows nothing of the page give way to the crop box, and that to the media box. What
// judges boxes themselves asks the page.
bool GOVHasShownBox(const GOPage& page, GOPage::PageBoxType type);
GOPage::PageBoxType GOVFindShownBox(const GOPage& page, GOPage::PageBoxType type);
GRect GOVGetShownBox(const GOPage& page, GOPage::PageBoxType type, bool clip,
                     GOPage::BoxMode mode = GOPage::kUserSpace);
// Whether a page box there would show nothing of the sheet, which need not begin at 0: those of pages that were split
// don't.
bool GOVIsBesideSheet(const GOPage& page, const GRect& box);
