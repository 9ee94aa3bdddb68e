#pragma once

#include <cmath>
#include <optional>

#include "BasicFrameworkCoreLayer/platform/GTryReading.h"
#include "pdf-core/objects/GAStream.h"

class GFCMapUnicode;
class GInStream;

// What the units of this folder share.

// Runs a step that a font can do without; false when it failed. What passes GTryReading passes here.
template <class Step>
bool GOTryFontStep(Step&& step) {
  return GTryReading(step);
}

// The same, and tells why.
template <class Step>
bool GOTryFontStep(Step&& step, GString& reason) {
  return GOTryFontStep([&] {
    try {
      step();
    } catch (const GException& failure) {
      reason = failure.GetMessageText();
      throw;
    }
  });
}

// Empty handles where the object is no dictionary or has no such entry.
GAObject GOGetFontEntry(const GAObject& dictionary, const GInternedName& key);
GAStream GOGetFontStream(const GAObject& dictionary, const GInternedName& key);
// None where the object is no number.
std::optional<double> GOAsFontNumber(const GAObject& object);
// Empty when the font has none that can be read.
GFCMapUnicode GOReadToUnicode(const GADict& font);

// An empty handle removes the entry.
void GOSetFontEntry(const GADict& dictionary, const GInternedName& key, const GAObject& value);
// Metrics are written as whole numbers, halves away from zero.
inline GANumber GOCreateMetric(const GADoc& doc, double value) {
  return GANumber(doc, (value >= 0 ? std::floor(value + 0.5) : std::ceil(value - 0.5)) + 0.0);  // never -0
}
// With Flate; without a dictionary it gets an empty one.
GAStream GOCreateFontStream(const GADoc& doc, GInStream& data, const GADict& dictionary = GADict());
