#pragma once

#include <memory>
#include <vector>

#include "PDFObjectLayer/elements/GOText.h"

// A line whose letters the font itself joins, orders and places: in Hindi, Khmer and Thai, and where Hebrew, Arabic and
// others have marks above and below, they can't stand one after the other. It begins at the origin; what stands higher
// or lower is a text of its own. Empty for fonts that can't do it; else `advances` tells for each unit of the line how
// far it moves what follows. Letters that belong together do so at the first of them.
std::vector<std::unique_ptr<GOText>> GtxJoinLine(const GString& line, const GSharedObject<GOFontResource>& font,
                                                 double size, std::vector<double>* advances = nullptr);
