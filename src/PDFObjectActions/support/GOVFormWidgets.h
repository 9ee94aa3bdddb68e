#pragma once

#include <cstdint>
#include <functional>
#include <unordered_set>

#include "pdf-core/objects/GADoc.h"

// Whether `test` holds for a widget on any page, one after the other.
bool GOVAnyWidget(const GADoc& doc, const std::function<bool(const GADict&)>& test);
bool GOVAnyWidgetOfPage(const GADict& page, const std::function<bool(const GADict&)>& test);

// Takes fields out of the document's form that leave their page. One above them goes with the last of its widgets.
void GOVTakeOutOfForm(const GADoc& doc, std::unordered_set<GAObject> fields);
// The form itself goes with the last widget that a page has. Whether it did.
bool GOVRemoveEmptyForm(const GADoc& doc);

// An entry of a field, or of one that it belongs to; null when none has it.
GAObject GOVFindFieldEntry(const GADict& field, const GInternedName& key);
GAObject GOVFindFieldEntry(const GADict& field, const std::function<GAObject(const GADict&)>& read);
// The same for what says how its text is written, which may also stand in the form, for all fields.
GAObject GOVFindTextEntry(const GADict& field, const GInternedName& key);
std::int32_t GOVFindFieldNumber(const GADict& field, const GInternedName& key);  // 0 when none has it
bool GOVIsButtonField(const GADict& field);
bool GOVIsRadioButton(const GADict& field);
bool GOVIsPushButton(const GADict& field);  // such as one that prints or clears a form, which has no value
