#pragma once

#include "PDFObjectLayer/page/GOPage.h"

// Makes the box of a page's content, in the page's user space, hold what `shown` shows of fields and printed comments:
// who measures the content alone cuts them off. Notes and attached files show an icon only, and don't count; nor do
// buttons that aren't printed. A page without content has no box, and gets none.
void GOVAddPrintedAnnotations(GOPage& page, const GRect& shown, bool selectedOnly, GRect& box);
