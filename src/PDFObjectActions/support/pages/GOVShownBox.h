#pragma once

#include "PDFObjectLayer/page/GOPage.h"

// Viewers let a page box that shows nothing of the page give way to the crop box, and that to the media box. What
// judges boxes themselves asks the page.
bool GOVHasShownBox(const GOPage& page, GOPage::PageBoxType type);
GOPage::PageBoxType GOVFindShownBox(const GOPage& page, GOPage::PageBoxType type);
GRect GOVGetShownBox(const GOPage& page, GOPage::PageBoxType type, bool clip,
                     GOPage::BoxMode mode = GOPage::kUserSpace);
