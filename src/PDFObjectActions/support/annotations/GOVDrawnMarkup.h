#pragma once

#include <optional>

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "pdf-core/objects/GAStream.h"

// Draws a comment that has no appearance as viewers do: marked text, lines and shapes, ink, free texts, and
// signs for notes, insertions and attached files. Its rectangle grows where it doesn't hold all of that. An empty
// stream when there is nothing to see, and none at all for what viewers don't draw, or each in its own way.
std::optional<GAStream> GOVDrawMarkup(GOAnnotation& annotation);
