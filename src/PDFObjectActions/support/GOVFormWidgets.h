#pragma once

#include <functional>

#include "pdf-core/objects/GADoc.h"

// Whether `test` holds for a widget on any page, one after the other.
bool GOVAnyWidget(const GADoc& doc, const std::function<bool(const GADict&)>& test);

// An entry of a field, or of one that it belongs to; null when none has it.
GAObject GOVFindFieldEntry(const GADict& field, const GInternedName& key);
GAObject GOVFindFieldEntry(const GADict& field, const std::function<GAObject(const GADict&)>& read);
bool GOVIsButtonField(const GADict& field);
