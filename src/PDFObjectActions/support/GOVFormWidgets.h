#pragma once

#include <functional>

#include "pdf-core/objects/GADoc.h"

// Whether `test` holds for a widget on any page, one after the other.
bool GOVAnyWidget(const GADoc& doc, const std::function<bool(const GADict&)>& test);
