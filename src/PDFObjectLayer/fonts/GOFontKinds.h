#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"

// Kinds of font dictionaries, by which fonts are looked for and made.
enum class GOFontResourceKind : std::int32_t {
  kUndecided,
  kMultipleMaster,
  kType3,
  kType1,  // also in compact form
  kTrueType,
  kCIDFontType0,  // Type 0 over PostScript outlines
  kCIDFontType2   // Type 0 over TrueType outlines
};

// What becomes of the program of a font that is written.
enum class GOEmbeddingMode : std::int32_t {
  kPlanOnly,  // encoded as for embedding, but no program is written
  kNotEmbedded,
  kEmbedded,  // of an OpenType file with PostScript outlines only the CFF table
  kEmbeddedWhole
};

// What a font's licence is asked for; see GFFont::IsEmbeddingAllowed.
enum GOEmbeddingUse : std::int32_t {
  kGOUseAny,
  kGOUseForViewing,
  kGOUseForEditing,
  kGOUseSubsetForViewing,
  kGOUseSubsetForEditing
};

// The coordinates of an instance of a multiple-master font, by the names of the axes.
struct GOFontDesign {
  std::map<std::string, std::int32_t> values;
};

// What a new font dictionary is wanted for.
struct GOFontRequest {
  GOEmbeddingMode mode = GOEmbeddingMode::kEmbedded;
  GString text = {};                                  // what it has to show; may be empty
  std::vector<GOFontResourceKind> allowedKinds = {};  // empty: all
  bool isStrict = false;                              // no font that can't show all of the text
  std::int32_t writingMode = 0;                       // 1 vertical
};
