#pragma once

#include "pdf-core/objects/GAStream.h"

// The structure tree of a tagged document names the forms that hold tagged content, and the XObjects that are tagged as
// a whole. This lets it name the stream that takes the place of another on the current page; without one, on any.
void GOMoveXObjectTags(const GAStream& from, const GAStream& to);
