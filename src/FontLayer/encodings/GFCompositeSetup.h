#pragma once

#include <string>
#include <vector>

#include "FontLayer/encodings/GFEncodingComposite.h"

class GFParsedStreamManager;

// What makes a composite encoding ready for use. All CMaps are found by name through the manager. `embed` says that the
// font program will go into the PDF; texts tell what is to be written. A list of CMap names holds them without the "-H"
// or "-V" at their end; an empty list means the predefined ones.
using GFCMapNames = std::vector<std::string>;

const GFCMapNames& GFGetPredefinedCMapBaseNames();

// The CMaps from a collection's CIDs to Unicode and back; what cannot be found stays as it was.
void GFLoadCollectionCMaps(GFParsedStreamManager* manager, const std::string& registry, const std::string& ordering,
                           std::int32_t supplement, std::int32_t writingMode, GFCMapUnicode& cidToUnicode,
                           GFCMapCID& unicodeToCID);
void GFLoadCollectionCMapsForCMap(GFParsedStreamManager* manager, const GFCMapCID& cmap, GFCMapUnicode& cidToUnicode,
                                  GFCMapCID& unicodeToCID);
void GFAttachCharacterCollection(GFParsedStreamManager* manager, const std::string& registry,
                                 const std::string& ordering, std::int32_t supplement, std::int32_t writingMode,
                                 GFEncodingComposite& encoding);

// Sets the encoding up anew. An empty font leaves it without one.
void GFConfigureCompositeEncoding(GFParsedStreamManager* manager, const GFFont& font, bool embed, const GFCMapCID& cmap,
                                  GFEncodingComposite& encoding);
// 700040 when there is no such CMap.
void GFConfigureCompositeEncodingByCMapName(GFParsedStreamManager* manager, const GFFont& font, bool embed,
                                            const std::string& cmapName, GFEncodingComposite& encoding);
void GFConfigureCompositeEncodingForFont(GFParsedStreamManager* manager, const GFFont& font, bool embed,
                                         const GString& text, std::int32_t writingMode, const GFCMapNames& names,
                                         GFEncodingComposite& encoding);
void GFConfigureCompositeEncodingForFontWithDefaults(GFParsedStreamManager* manager, const GFFont& font, bool embed,
                                                     const GString& text, std::int32_t writingMode,
                                                     GFEncodingComposite& encoding);

// The CMap that serves a font and a text best; 700040 when there is none.
void GFSelectCMapForFont(GFParsedStreamManager* manager, const GFFont& font, bool embed, const GString& text,
                         std::int32_t writingMode, const GFCMapNames& names, GFCMapCID& cmap);
void GFFindCMapForCollection(GFParsedStreamManager* manager, const GString& text, const std::string& registry,
                             const std::string& ordering, std::int32_t supplement, std::int32_t writingMode,
                             const GFCMapNames& names, GFCMapCID& cmap);
void GFChooseCMapForTrueType(GFParsedStreamManager* manager, const GFFont& font, bool embed, const GString& text,
                             std::int32_t writingMode, const GFCMapNames& names, GFCMapCID& cmap);
bool GFCanCMapEncodeText(GFParsedStreamManager* manager, const GFCMapCID& cmap, const GString& text);

// Units that stand for what a font will have to write: the text and, when that is short, characters from all over the
// font.
void GFBuildSampleText(const GString& text, const GFFont& font, GBuffer& units);
