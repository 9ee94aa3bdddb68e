/*
 * Reads and writes entries of font dictionaries so that absent, null or mistyped values end as
 * empty results instead of errors, and makes compressed streams for fonts. The stream lookup
 * builds on the entry lookup.
 */
#include "PDFObjectLayer/fonts/GOFontSupport.h"

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "FontLayer/cmaps/GFCMap.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GAObject GOGetFontEntry(const GAObject& dictionary, const GInternedName& key) {
  if (!dictionary.Is(kGADict)) return {};
  const GAObject value = GADict::FromObject(dictionary).Get(key);
  // A null value turns into an empty handle, so callers have one kind of absence to test for.
  return value.IsNull() ? GAObject() : value;
}

GAStream GOGetFontStream(const GAObject& dictionary, const GInternedName& key) {
  const GAObject value = GOGetFontEntry(dictionary, key);
  return value.Is(kGAStream) ? GAStream::FromObject(value) : GAStream();
}

std::optional<double> GOAsFontNumber(const GAObject& object) {
  if (!object.Is(kGANumber)) return std::nullopt;
  return GANumber::FromObject(object).GetDouble();
}

GFCMapUnicode GOReadToUnicode(const GADict& font) {
  GFCMapUnicode cmap;
  // The map is assigned only once it has been parsed whole, so a failure halfway leaves it empty,
  // not partly filled.
  GOTryFontStep([&] {
    GBuffer text;
    if (!GADictGetStreamData(font, "ToUnicode"_name, text)) return;
    GMemoryInStream data(std::move(text));
    cmap = GFCMapUnicode(data);
  });
  return cmap;
}

void GOSetFontEntry(const GADict& dictionary, const GInternedName& key, const GAObject& value) {
  if (value.IsValid()) {
    dictionary.Put(key, value);
  } else if (dictionary.Contains(key)) {
    // Reached only for an entry that exists; otherwise the dictionary stays untouched.
    dictionary.Remove(key);
  }
}

GAStream GOCreateFontStream(const GADoc& doc, GInStream& data, const GADict& dictionary) {
  return GAStream(doc, dictionary.IsValid() ? dictionary : GADict(doc), data, {GAFlateFilterImp::Create()});
}
