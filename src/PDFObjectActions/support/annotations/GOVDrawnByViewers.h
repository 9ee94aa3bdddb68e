#pragma once

#include "PDFObjectLayer/annotations/GOAnnotation.h"

// Whether only viewers show the annotation: there is no appearance of it in the file, so they make one up.
bool GOVIsDrawnByViewers(const GOAnnotation& annotation);
