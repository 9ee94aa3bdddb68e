#pragma once

#include <functional>

#include "pdf-core/objects/GAStream.h"

// Each placement of an XObject is changed by itself, on as many pages as draw it. This lets those that come out alike
// share one stream again: it answers the copy made of the source since the last save that has these entries, and this
// content where that is new. When there is none, `make` makes it. A copy without new content has the source's data.
GAStream GOShareXObjectCopy(const GAStream& source, const GADict& entries, const GBuffer* content,
                            const std::function<GAStream()>& make);
// The same for a dictionary with a number: that of a soft mask.
GADict GOShareDictCopy(const GADict& source, const GADict& entries);
