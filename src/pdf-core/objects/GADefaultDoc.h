#pragma once

#include "pdf-core/objects/GADoc.h"

// A document for objects that belong to no file. It lives between the first of these calls and the last.
void GAAcquireDefaultDoc();
void GAReleaseDefaultDoc();
// An empty handle while there is none.
GADoc GAGetDefaultDoc();
