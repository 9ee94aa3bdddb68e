/*
 * Finds extended graphics states during a walk and passes their dictionaries to the function. A
 * "Resources" key sets a flag, and the next dictionary visited takes it and clears it.
 */
#include "pdf-core/visitors/GAVDetectUsedExtGState.h"

#include <utility>

#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

bool IsShadingPattern(const GADict& dict) {
  if (!dict.Contains("Shading"_name)) return false;
  const GAObject value = dict.Get("PatternType"_name);
  if (!value.Is(kGANumber)) return false;
  const GANumber type = GANumber::FromObject(value);
  return type.IsInteger() && type.GetInteger() == 2;
}

}  // namespace

GExtGStateFunction::~GExtGStateFunction() = default;

void GAVDetectUsedExtGState::ApplyIfDict(const GAObject& state) {
  if (state.Is(kGADict)) function_.Apply(GADict::FromObject(state));
}

void GAVDetectUsedExtGState::VisitDict(const GADict& dict) {
  // The flag is cleared here whatever the dictionary holds, so that dictionaries nested in the
  // resources are not taken for resources too.
  if (std::exchange(isInResources_, false)) {
    const GAObject listed = dict.Get("ExtGState"_name);
    if (listed.Is(kGADict)) {
      GADictIterator states(GADict::FromObject(listed));
      for (GAObject state; states.NextValue(state);) ApplyIfDict(state);
    }
  } else if (GAIsName(dict.Get("Type"_name), "ExtGState"_name)) {
    function_.Apply(dict);
    return;
  }
  if (IsShadingPattern(dict)) ApplyIfDict(dict.Get("ExtGState"_name));
}
