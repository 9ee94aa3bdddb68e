/*
 * Chooses the CMap with which a composite font writes its strings, and sets up the encoding for
 * it. A font that names its character collection gets a CMap of that collection; for other
 * TrueType fonts the candidates compete on a sample of characters, and the remaining fonts take
 * Identity. The encoding then receives the CMap, the font and the maps between CIDs and Unicode.
 * Candidates are base names without a writing mode, and the CMaps are loaded through the manager.
 */
#include "FontLayer/encodings/GFCompositeSetup.h"

#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/GFException.h"
#include "FontLayer/encodings/GFToUnicodeWriter.h"
#include "FontLayer/files/GFParsedStreamManager.h"

namespace {

constexpr const char* kIdentity = "Identity";

struct UnicodeCMapName {
  std::string_view ordering;
  const char* name;
};
constexpr UnicodeCMapName kUnicodeCMaps[] = {{"GB1", "UniGB-UTF16"},
                                             {"Japan1", "UniJIS-UTF16"},
                                             {"Japan2", "UniHojo-UTF16"},
                                             {"CNS1", "UniCNS-UTF16"},
                                             {"Korea1", "UniKS-UTF16"}};

// Only mode 1 is vertical: "UniGB-UTF16" becomes "UniGB-UTF16-V" for it and "UniGB-UTF16-H" for
// any other number.
std::string GetFullName(const std::string& name, std::int32_t writingMode) {
  return name + (writingMode == 1 ? "-V" : "-H");
}

// The form in which Unicode-based CMaps read their strings.
GBuffer ToBigEndian(const GBuffer& units) {
  GCharCode code;
  code.AssignUTF16Buffer(units);
  GBuffer bytes;
  code.ToBuffer(bytes);
  return bytes;
}

// Stops at the first CID without a code. An empty list passes.
bool HasCodes(const GFCMapCID& cmap, const GTable<std::int32_t>& cids) {
  GCharCode code;
  for (const std::int32_t cid : cids) {
    if (!cmap.GetCodeForCID(cid, code)) return false;
  }
  return true;
}

// How much of the sample a CMap can write; -1 when that cannot be told.
std::int32_t GetScore(GFParsedStreamManager* manager, const GFCMapCID& cmap, const GBuffer& sample, bool& isComplete) {
  GTable<std::int32_t> cids;
  isComplete = false;
  // Such a CMap reads the sample directly, and only here can isComplete become true.
  if (cmap.IsUnicodeBased()) {
    isComplete = cmap.GetCIDsForString(sample, cids);
    return cids.GetCount();
  }
  // Otherwise the sample takes a detour: the collection's map turns the characters into CIDs, and
  // those for which the CMap has a code are counted.
  GFCMapUnicode cidToUnicode;
  GFCMapCID unicodeToCID;
  GFLoadCollectionCMapsForCMap(manager, cmap, cidToUnicode, unicodeToCID);
  if (unicodeToCID.IsEmpty()) return -1;
  unicodeToCID.GetCIDsForString(sample, cids);
  std::int32_t score = 0;
  GCharCode code;
  for (const std::int32_t cid : cids) {
    if (cmap.GetCodeForCID(cid, code)) ++score;
  }
  return score;
}

// Leaves the three values alone when the font is empty or of a type that has no collection.
// GFConfigureCompositeEncoding counts on that: it fills them from the CMap first and ignores the
// result.
bool GetFontCollection(const GFFont& font, std::string& registry, std::string& ordering, std::int32_t& supplement) {
  if (font.IsEmpty()) return false;
  if (GFFontType1::CanHold(font)) return GFFontType1(font).GetCIDSystemInfo(registry, ordering, supplement);
  return GFFontCFF::CanHold(font) && GFFontCFF(font).GetCIDSystemInfo(registry, ordering, supplement);
}

}  // namespace

const GFCMapNames& GFGetPredefinedCMapBaseNames() {
  static const GFCMapNames names{kIdentity,       "UniJIS-UTF16", "UniGB-UTF16",
                                 "UniHojo-UTF16", "UniKS-UTF16",  "UniCNS-UTF16"};
  return names;
}

void GFLoadCollectionCMaps(GFParsedStreamManager* manager, const std::string& registry, const std::string& ordering,
                           std::int32_t, std::int32_t writingMode, GFCMapUnicode& cidToUnicode,
                           GFCMapCID& unicodeToCID) {
  // For Adobe, Japan1 and horizontal writing this loads "Adobe-Japan1-UCS2" and "UniJIS-UTF16-H".
  // The first is a help for reading text back, so its failure must not stop the second.
  try {
    GFLoadUnicodeCMap(manager, registry + "-" + ordering + "-UCS2", cidToUnicode);
  } catch (const GException&) {  // less is known about the characters then
  }
  // The table above lists orderings of Adobe only. For another registry unicodeToCID stays as the
  // caller passed it.
  if (registry != "Adobe") return;
  for (const UnicodeCMapName& cmap : kUnicodeCMaps) {
    if (cmap.ordering == ordering) GFLoadCIDCMap(manager, GetFullName(cmap.name, writingMode), unicodeToCID);
  }
}

void GFLoadCollectionCMapsForCMap(GFParsedStreamManager* manager, const GFCMapCID& cmap, GFCMapUnicode& cidToUnicode,
                                  GFCMapCID& unicodeToCID) {
  std::string registry, ordering;
  cmap.GetRegistry(registry);
  cmap.GetOrdering(ordering);
  GFLoadCollectionCMaps(manager, registry, ordering, cmap.GetSupplement(), cmap.GetWMode(), cidToUnicode, unicodeToCID);
  // A Unicode-based CMap is itself a way from characters to CIDs and takes the place of the
  // collection's. This must follow the loading, which would otherwise write over it.
  if (cmap.IsUnicodeBased()) unicodeToCID = cmap;
}

void GFAttachCharacterCollection(GFParsedStreamManager* manager, const std::string& registry,
                                 const std::string& ordering, std::int32_t supplement, std::int32_t writingMode,
                                 GFEncodingComposite& encoding) {
  GFCMapUnicode cidToUnicode;
  GFCMapCID unicodeToCID;
  GFLoadCollectionCMaps(manager, registry, ordering, supplement, writingMode, cidToUnicode, unicodeToCID);
  encoding.SetCharacterCollection(cidToUnicode, unicodeToCID, registry, ordering, supplement);
}

// Starts from a reset encoding, so nothing of an earlier font remains. What the font says about
// its collection overrides the CMap, since the CIDs have to select glyphs in that very font.
// Without a font the work ends after the collection.
void GFConfigureCompositeEncoding(GFParsedStreamManager* manager, const GFFont& font, bool embed, const GFCMapCID& cmap,
                                  GFEncodingComposite& encoding) {
  encoding.Reset();
  encoding.SetCMap(cmap);
  if (font.IsEmpty()) {
    encoding.ClearFont();
  } else {
    encoding.SetFont(font);
  }
  std::string registry, ordering;
  std::int32_t supplement = cmap.GetSupplement();
  cmap.GetRegistry(registry);
  cmap.GetOrdering(ordering);
  GetFontCollection(font, registry, ordering, supplement);
  GFAttachCharacterCollection(manager, registry, ordering, supplement, cmap.GetWMode(), encoding);
  if (font.IsEmpty()) return;
  if (embed && GFFontTrueType::CanHold(font)) encoding.BuildCIDToGIDMap();
  // With an identity collection and codes that are not Unicode, neither tells which characters are
  // meant, so a ToUnicode CMap has to.
  if (!cmap.IsUnicodeBased() && encoding.IsIdentityCollection()) GFCreateToUnicodeCMap(encoding);
}

// Expects the full name with its writing mode, such as "UniJIS-UTF16-H". When the CMap is not
// found, the exception comes before the encoding is touched.
void GFConfigureCompositeEncodingByCMapName(GFParsedStreamManager* manager, const GFFont& font, bool embed,
                                            const std::string& cmapName, GFEncodingComposite& encoding) {
  GFCMapCID cmap;
  if (!GFLoadCIDCMap(manager, cmapName, cmap)) throw GFException(GFErrorCode::kCMapNotFound);
  GFConfigureCompositeEncoding(manager, font, embed, cmap, encoding);
}

void GFConfigureCompositeEncodingForFont(GFParsedStreamManager* manager, const GFFont& font, bool embed,
                                         const GString& text, std::int32_t writingMode, const GFCMapNames& names,
                                         GFEncodingComposite& encoding) {
  GFCMapCID cmap;
  GFSelectCMapForFont(manager, font, embed, text, writingMode, names, cmap);
  GFConfigureCompositeEncoding(manager, font, embed, cmap, encoding);
}

void GFConfigureCompositeEncodingForFontWithDefaults(GFParsedStreamManager* manager, const GFFont& font, bool embed,
                                                     const GString& text, std::int32_t writingMode,
                                                     GFEncodingComposite& encoding) {
  // An empty set of names stands for the predefined ones, which GFSelectCMapForFont puts in.
  GFConfigureCompositeEncodingForFont(manager, font, embed, text, writingMode, GFCMapNames(), encoding);
}

void GFSelectCMapForFont(GFParsedStreamManager* manager, const GFFont& font, bool embed, const GString& text,
                         std::int32_t writingMode, const GFCMapNames& names, GFCMapCID& cmap) {
  const GFCMapNames& candidates = names.empty() ? GFGetPredefinedCMapBaseNames() : names;
  // Emptied first, because the check at the end takes an empty CMap for failure. An empty font
  // fits none of the branches and so ends in the exception, too.
  cmap = GFCMapCID();
  std::string registry, ordering;
  std::int32_t supplement;
  if (GetFontCollection(font, registry, ordering, supplement)) {
    GFFindCMapForCollection(manager, text, registry, ordering, supplement, writingMode, candidates, cmap);
  } else if (!font.IsEmpty() && GFFontTrueType::CanHold(font)) {
    GFChooseCMapForTrueType(manager, font, embed, text, writingMode, candidates, cmap);
  } else if (!font.IsEmpty()) {
    GFLoadCIDCMap(manager, GetFullName(kIdentity, writingMode), cmap);
  }
  if (cmap.IsEmpty()) throw GFException(GFErrorCode::kCMapNotFound);
}

void GFFindCMapForCollection(GFParsedStreamManager* manager, const GString& text, const std::string& registry,
                             const std::string& ordering, std::int32_t, std::int32_t writingMode,
                             const GFCMapNames& names, GFCMapCID& cmap) {
  // Identity fits any collection and ends the search as soon as it is reached and loaded, so names
  // behind it are not tried. Among the others the first of the right collection that can write the
  // whole text wins; if none can, the first of that collection remains. That fallback needs a cmap
  // that is empty at the start.
  for (const std::string& name : names) {
    GFCMapCID candidate;
    if (!GFLoadCIDCMap(manager, GetFullName(name, writingMode), candidate)) continue;
    std::string ownRegistry, ownOrdering;
    candidate.GetRegistry(ownRegistry);
    candidate.GetOrdering(ownOrdering);
    const bool isIdentity = name == kIdentity;
    if (!isIdentity && (ownRegistry != registry || ownOrdering != ordering)) continue;
    if (isIdentity || GFCanCMapEncodeText(manager, candidate, text)) {
      cmap = candidate;
      return;
    }
    if (cmap.IsEmpty()) cmap = candidate;
  }
}

void GFChooseCMapForTrueType(GFParsedStreamManager* manager, const GFFont& font, bool embed, const GString& text,
                             std::int32_t writingMode, const GFCMapNames& names, GFCMapCID& cmap) {
  GBuffer units;
  GFBuildSampleText(text, font, units);
  const GBuffer sample = ToBigEndian(units);
  std::int32_t best = -1;
  for (const std::string& name : names) {
    const bool isIdentity = name == kIdentity;
    GFCMapCID candidate;
    // The codes of Identity mean something only together with the font itself, so it needs
    // embedding. It is also passed over once another CMap can write at least one character of the
    // sample; otherwise it counts as complete and ends the search.
    if (isIdentity && (!embed || best >= 1)) continue;
    if (!GFLoadCIDCMap(manager, GetFullName(name, writingMode), candidate)) continue;
    bool isComplete = isIdentity;
    const std::int32_t score = isIdentity ? 0 : GetScore(manager, candidate, sample, isComplete);
    if (isComplete) {
      cmap = candidate;
      return;
    }
    // A tie keeps the earlier candidate. A score of -1 never gets past the initial value, while 0
    // does, so a CMap that writes nothing of the sample is still better than none.
    if (score > best) {
      best = score;
      cmap = candidate;
    }
  }
}

bool GFCanCMapEncodeText(GFParsedStreamManager* manager, const GFCMapCID& cmap, const GString& text) {
  GTable<std::int32_t> cids;
  if (const auto* encoding = dynamic_cast<const GFEncodingComposite*>(text.GetEncoding())) {
    const GFCMapCID& own = encoding->GetCMap();
    if (cmap.IsSame(own)) return true;
    std::string registry, ordering, ownRegistry, ownOrdering;
    cmap.GetRegistry(registry);
    cmap.GetOrdering(ordering);
    own.GetRegistry(ownRegistry);
    own.GetOrdering(ownOrdering);
    // In the same collection equal CIDs mean equal characters, so the text's own CIDs can be
    // looked up in the other CMap without going through Unicode.
    if (registry == ownRegistry && ordering == ownOrdering) {
      return own.GetCIDsForString(text.GetBytes(), cids) && HasCodes(cmap, cids);
    }
  }
  GBuffer units;
  // A character without a Unicode value would be missing from the check below, so an incomplete
  // conversion already means no.
  if (text.ConvertTo(units, GUnicodeEncoding::GetInstance()) != GEncoding::kComplete) return false;
  const GBuffer bytes = ToBigEndian(units);
  if (cmap.IsUnicodeBased()) return cmap.GetCIDsForString(bytes, cids);
  GFCMapUnicode cidToUnicode;
  GFCMapCID unicodeToCID;
  GFLoadCollectionCMapsForCMap(manager, cmap, cidToUnicode, unicodeToCID);
  return !unicodeToCID.IsEmpty() && unicodeToCID.GetCIDsForString(bytes, cids) && HasCodes(cmap, cids);
}

// Fills up a short text with characters of glyphs spread evenly over the font. With 10 units of
// text and 2000 glyphs 40 are missing, so every 50th glyph is asked. The 50 units are only a goal:
// glyphs without a character are skipped, and rounding the step down can bring more, as with 99
// glyphs for 50 missing units, where the step is 1.
void GFBuildSampleText(const GString& text, const GFFont& font, GBuffer& units) {
  constexpr std::int32_t kWanted = 50;
  text.ConvertTo(units, GUnicodeEncoding::GetInstance());
  const std::int32_t missing = kWanted - units.GetUnitCount();
  if (missing <= 0) return;
  const std::int32_t count = font.GetGlyphCount();
  const std::int32_t step = missing < count ? count / missing : 1;
  GBuffer character;
  for (std::int32_t gid = 0; gid < count; gid += step) {
    GCharCode utf16;
    if (!font.GetUnicodeForGlyph(gid, 2, utf16)) continue;
    utf16.ToUTF16Buffer(character);
    units.AppendBuffer(character);
  }
}
