#pragma once

#include "FontLayer/encodings/GFEncodingSimple.h"

// What makes the encoding of a simple font ready for use. The first three do it from what a font dictionary says: the
// name of its base encoding (or none), its differences, its ToUnicode CMap (or an empty one) and the two flags of its
// descriptor.
void GFConfigureSimpleEncoding(const GString& fontName, bool isTrueType, bool hasSymbolMapOnly, bool isSymbolic,
                               bool isNonsymbolic, bool isEmbedded, const GBuffer& baseName,
                               const GFEncodingSimple::Differences& differences, const GFCMapUnicode& toUnicode,
                               GFEncodingSimple& encoding);
// Without a font program.
void GFConfigureSimpleEncodingForName(const GString& fontName, bool isTrueType, bool isSymbolic, bool isNonsymbolic,
                                      bool isEmbedded, const GBuffer& baseName,
                                      const GFEncodingSimple::Differences& differences, const GFCMapUnicode& toUnicode,
                                      GFEncodingSimple& encoding);
void GFConfigureSimpleEncodingForFont(const GFFont& font, bool isSymbolic, bool isNonsymbolic, bool isEmbedded,
                                      const GBuffer& baseName, const GFEncodingSimple::Differences& differences,
                                      const GFCMapUnicode& toUnicode, GFEncodingSimple& encoding);

// Makes an encoding for writing a text with a font that no dictionary describes yet: as many of its glyphs as there are
// codes, those of the text first. `acceptBuiltIn` lets a TrueType font keep its own encoding, where it has one.
void GFBuildSimpleEncodingForFont(const GFFont& font, bool acceptBuiltIn, const GString& text,
                                  GFEncodingSimple& encoding);
// How many units of a sample an encoding, or the built-in encoding of a TrueType font, can write.
std::int32_t GFCountEncodableUnits(const GBuffer& sample, const GEncoding& encoding);
std::int32_t GFCountBuiltInEncodingGlyphs(const GBuffer& sample, const GFFont& font);
