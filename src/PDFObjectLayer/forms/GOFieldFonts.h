#pragma once

#include <functional>
#include <optional>
#include <set>
#include <string>

#include "pdf-core/objects/GAContainers.h"

// The fonts in the operators that begin a field's text, such as "/F1 12 Tf 0 g", by their names in the form's
// resources. What `visit` makes of a name is written there. The fields above it may name one, too.
void GOVisitFieldFonts(const GADict& field, const std::function<void(std::string& name)>& visit);

// All that the field and those above it name.
std::set<std::string> GOGetFieldFonts(const GADict& field);

// The fonts of a form, in a list that nobody else has: LibreOffice gives its pages the same one.
std::optional<GADict> GOGetOwnFonts(const GADict& form);
