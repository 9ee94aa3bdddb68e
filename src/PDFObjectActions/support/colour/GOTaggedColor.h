#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

class GOColor;
class GOVFields;
class GSettingsRepository;
class GSettingsStore;

// Colours among the settings of a visitor. Each is kept as a painted square in the repository, and the store holds
// only the name of that, under one tag for each colour. `tag` counts them from GOVisitorBase::kDataTag on, and is
// advanced. Without a repository nothing at all happens. The names begin with the visitor's ID.

// For Fields: writes or reads, as the pass asks, and answers whether there is a colour. The parameter is a line of its
// own, `f("ColorSpec", color_)`.
bool GOVColorField(GOVFields& f, std::int32_t& tag, std::int32_t visitorID, GOColor& color);

// A colour without a space, and a side that is not to be written, lose their tag.
void GOWriteTaggedColorSpace(GSettingsStore& store, GSettingsRepository* repository, std::int32_t& tag,
                             std::int32_t visitorID, const GOColor& color);
void GOWriteTaggedColorAndSpace(GSettingsStore& store, GSettingsRepository* repository, std::int32_t& tag,
                                std::int32_t visitorID, const GOColor& fill, bool writeFill, const GOColor& stroke,
                                bool writeStroke);
// They tell whether the tags are there; a colour stays as it is when the repository has no such square.
bool GOReadTaggedColorSpace(const GSettingsStore& store, GSettingsRepository* repository, std::int32_t& tag,
                            GOColor& color);
void GOReadTaggedColorAndSpace(const GSettingsStore& store, GSettingsRepository* repository, std::int32_t& tag,
                               GOColor& fill, bool& hasFill, GOColor& stroke, bool& hasStroke);
