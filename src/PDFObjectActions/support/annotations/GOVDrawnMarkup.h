#pragma once

#include "PDFObjectLayer/annotations/GOAnnotation.h"

// Draws a comment that has no appearance as viewers do: marked text, lines and shapes, ink, free texts and stamps, and
// signs for notes, insertions and attached files. Its rectangle grows where it doesn't hold all of that. Empty for what
// viewers don't draw, or each in its own way.
GAStream GOVDrawMarkup(GOAnnotation& annotation);
