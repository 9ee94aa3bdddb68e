#pragma once

#include "PDFObjectLayer/page/GOPage.h"

// What shows of the selected elements of a page, a selected form as one of them. What a clip or a form hides does not
// count, nor what has no paint, as the text behind a scan, nor blanks alone.
struct GOVSelectedArea {
  // Elements without end count as far as they show of `endless`.
  explicit GOVSelectedArea(GOPage& page, const GRect& endless = {});

  GRect box;               // in the page's user space; empty when nothing shows
  std::int32_t first = 0;  // the place of the first of them, or of its form, on the page itself
};
