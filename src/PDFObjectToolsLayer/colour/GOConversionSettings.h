#pragma once

#include <cstdint>

#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "PDFObjectLayer/state/GOTransparencyState.h"

class GOElement;
class GOImageInterface;

// What a colour belongs to. Colour management has one set of settings for images and one for all the others.
enum class GOColorUse : std::int32_t { kPath = 1, kText = 2, kImage = 3, kStencil = 4, kOther = 5, kShading = 6 };

// All that a conversion needs beyond the two colour spaces. Where an operation of the colour tools speaks of an object
// kind, two flags, an intent and three kinds of functions, it takes one of these.
struct GOConversionSettings {
  // With the engine where colour management is on for that use, and without functions.
  static GOConversionSettings For(GOColorUse use, bool isFill = true, GORenderingIntent intent = kGONoIntent);
  // The same with the element's functions and its intent, unless colour management sets one for all.
  static GOConversionSettings ForElement(const GOElement& element, GOColorUse use, bool isFill = true);
  // For its samples, or for the colour of a stencil mask.
  static GOConversionSettings ForImage(const GOImageInterface& image);

  GOColorUse use = GOColorUse::kPath;
  bool isFill = true;      // only the host's converter asks
  bool useEngine = false;  // through profiles, which must be there; else by the formulas of PDF
  GORenderingIntent intent = kGONoIntent;
  // They are worked into the result, so the caller takes them off the element afterwards.
  GOTransferFunctions transfers = {};
  // For the formula from RGB to CMYK.
  GSharedObject<GOFunction> undercolorRemoval = {};
  GSharedObject<GOFunction> blackGeneration = {};
};
