#pragma once

#include "PDFObjectLayer/page/GOPage.h"

// A page box as viewers go by it: one that shows nothing of the page gives way to the crop box, and that to the media
// box. What judges boxes themselves asks the page.
GRect GOVGetShownBox(const GOPage& page, GOPage::PageBoxType type, bool clip,
                     GOPage::BoxMode mode = GOPage::kUserSpace);
