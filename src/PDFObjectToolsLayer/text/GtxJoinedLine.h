#pragma once

#include <memory>
#include <vector>

#include "PDFObjectLayer/elements/GOText.h"

// A line whose letters the font itself joins, orders and places: in Hindi, Khmer and Thai, and where Hebrew, Arabic and
// others have marks above and below, they can't stand one after the other. It begins at the origin; what stands higher
// or lower is a text of its own. Empty for lines without marks, and for fonts that can't do it; else `width` tells how
// far the next text is to stand from the origin.
std::vector<std::unique_ptr<GOText>> GtxJoinLine(const GString& line, const GSharedObject<GOFontResource>& font,
                                                 double size, double* width = nullptr);
