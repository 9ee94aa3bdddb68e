/*
 * Turns the encoding objects of the font layer into PDF objects and puts them into font
 * dictionaries. Simple fonts get a name or a dictionary of differences, composite ones a CMap's
 * name or stream, and both take their ToUnicode stream from one helper. GOFitSimpleFont first lets
 * RenameForProgram call the glyphs by names that the program knows, and then writes through
 * GOWriteSimpleEncoding. The writers build the ToUnicode stream before they touch the dictionary,
 * since reading a CMap's text can throw.
 */
#include "PDFObjectLayer/fonts/GOFontEncodingWriter.h"

#include <optional>
#include <string_view>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/encodings/GFEncodingComposite.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "FontLayer/encodings/GFToUnicodeWriter.h"
#include "FontLayer/fonts/GFGlyphFinder.h"
#include "PDFObjectLayer/fonts/GOFontDescriptor.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// An encoding without such a CMap gives an empty stream, for which GOSetFontEntry takes the old
// entry away.
GAStream CreateToUnicodeStream(const GADoc& doc, const GFEncoding& encoding) {
  GFCMapUnicode cmap;
  if (!encoding.QueryToUnicodeCMap(cmap)) return GAStream();
  GBuffer text;
  GInStreamReadAll(*cmap.GetStream(), text);
  text = GFSpellLigatures(text);
  GMemoryInStream spelled(text);
  return GOCreateFontStream(doc, spelled);
}

// A vertical CMap has its code space from the horizontal one that it builds on. Some readers take all codes for two
// bytes long there, and lose the digits and letters of one byte.
GBuffer GetTextWithCodeSpace(const GFCMap& cmap) {
  GBuffer text;
  GInStreamReadAll(*cmap.GetStream(), text);
  constexpr std::string_view kUse = " usecmap";
  const std::size_t use = text.View().find(kUse);
  // The text stays as it is when it builds on no other CMap or states a code space itself.
  if (use == std::string_view::npos || text.View().find("begincodespacerange") != std::string_view::npos) return text;
  // The ranges go right behind the operator: "/H usecmap" is followed by a line break, the code
  // space that the CMap reports, and then the rest of the text as it was.
  const std::size_t end = use + kUse.size();
  GTable<GCharCodeRange> ranges;
  cmap.GetCodeSpaceRanges(ranges);
  GBuffer whole(text.View().substr(0, end));
  whole.AppendByte('\n');
  GFAppendCodeSpace(ranges, whole);
  whole.AppendView(text.View().substr(end));
  return whole;
}

GAArray CreateDifferencesArray(const GADoc& doc, const GFEncodingSimple::Differences& differences) {
  const GAArray array(doc, kGAIndirect);
  // A number is written just where a run of codes starts, and the names after it count up from
  // there. Codes 65, 66 and 70 give 65 /A /B 70 /F. Since next starts at -1, a run that begins at
  // code 0 gets its number too.
  for (std::int32_t code = 0, next = -1; code < 256; ++code) {
    const GBuffer* name = differences.Find(static_cast<std::uint8_t>(code));
    if (!name) continue;
    if (code != next) array.Append(GANumber(doc, code));
    array.Append(GAName(doc, *name));
    next = code + 1;
  }
  return array;
}

// A PostScript program that is embedded shows only glyphs that are called by its own names, and its own encoding where
// the font names no other. This calls what the encoding has found by character, or by another encoding, so that it is
// found again, and keeps the texts that the old names told. None where nothing has to change.
std::optional<GFEncodingSimple> RenameForProgram(const GFEncodingSimple& encoding) {
  constexpr std::int32_t kByAnyMap = 2;
  const GFFont& program = encoding.GetFont();
  if (GFFontTrueType::CanHold(program)) return std::nullopt;
  std::int32_t own[256];
  // The && stops before the call for another base, and own is then not filled. So goesByProgram
  // has to be tested before own is read.
  const bool goesByProgram = encoding.GetBaseEncodingName() == "StandardEncoding" &&  // which is never written
                             program.GetBuiltInEncodingGlyphs(own);
  std::optional<GFEncodingSimple> renamed;
  bool losesTexts = false;
  for (int i = 0; i <= UINT8_MAX; ++i) {
    const auto code = static_cast<std::uint8_t>(i);
    GBuffer name, ownName, text;
    std::int32_t gid;
    if (!encoding.GetGlyphID(GCharCode(code), gid) || !encoding.MapCodeToGlyphName(GCharCode(code), name)) continue;
    // A code has moved when the written font would leave it to the program's own encoding and that
    // leads to another glyph. A code with a difference is named outright, so it is not left to the
    // program.
    const bool isMoved = goesByProgram && own[i] != gid && !encoding.GetDifferences().Contains(code);
    // Two cases need no new name: the program has the old one and it still leads to the glyph, or
    // the program has no name for the glyph that could be written instead.
    if ((program.HasGlyphName(name) && !isMoved) || !program.GetGlyphNameForGID(gid, kByAnyMap, ownName)) continue;
    // The copy is made at the first change, so an empty result tells the caller that the encoding
    // can stay. As losesTexts is set only after this, renamed can be used below without a test.
    if (!renamed) renamed.emplace(encoding);
    renamed->SetDifference(code, ownName);
    GCharCode character;
    if (encoding.CodeToUnicode(GCharCode(code), text)) character.AssignUTF16Buffer(text);
    // Say code 65 was called A and the program calls the glyph g36: if g36 doesn't tell the
    // character A, the text of the font would change. A code that told no character before has
    // nothing to lose.
    losesTexts |= !character.IsEmpty() && GFGetCharactersOfName(ownName.View()) != character;
  }
  // The CMap is made from a copy that still has the old names, because the new ones no longer tell
  // the texts. It isn't needed where the encoding brings a ToUnicode CMap of its own.
  if (GFEncodingSimple texts(encoding); losesTexts && !encoding.HasToUnicodeCMap() && GFCreateToUnicodeCMap(texts)) {
    GFCMapUnicode cmap;
    texts.QueryToUnicodeCMap(cmap);
    renamed->SetToUnicodeCMap(cmap);
  }
  return renamed;
}

// Of a CMap or an encoding.
template <class Owner>
GADict CreateCollectionDict(const GADoc& doc, const Owner& owner, std::int32_t kind) {
  std::string registry, ordering;
  owner.GetRegistry(registry);
  owner.GetOrdering(ordering);
  const GADict collection(doc, kind);
  collection.Put("Registry"_name, GAString(doc, GBuffer::FromStdString(registry)));
  collection.Put("Ordering"_name, GAString(doc, GBuffer::FromStdString(ordering)));
  collection.Put("Supplement"_name, GANumber(doc, owner.GetSupplement()));
  return collection;
}

}  // namespace

void GOWriteSimpleEncoding(const GADict& font, const GFEncodingSimple& encoding) {
  const GADoc doc = font.GetDoc();
  const GAStream toUnicode = CreateToUnicodeStream(doc, encoding);
  const GBuffer& base = encoding.GetBaseEncodingName();
  GAObject entry;
  // Another base, such as StandardEncoding, leaves the entry empty. Without differences "Encoding"
  // is then removed, and with them their dictionary has no "BaseEncoding".
  if (base == "MacRomanEncoding" || base == "MacExpertEncoding" || base == "WinAnsiEncoding") entry = GAName(doc, base);
  if (encoding.HasDifferences()) {
    const GADict dict(doc);
    GOSetFontEntry(dict, "BaseEncoding"_name, entry);
    dict.Put("Differences"_name, CreateDifferencesArray(doc, encoding.GetDifferences()));
    entry = dict;
  }
  GOSyncSymbolicFlags(font, encoding);
  GOSetFontEntry(font, "Encoding"_name, entry);
  GOSetFontEntry(font, "ToUnicode"_name, toUnicode);
}

void GOFitSimpleFont(const GADict& font, const GFEncodingSimple& encoding) {
  const std::optional<GFEncodingSimple> renamed = RenameForProgram(encoding);
  // An entry that did not count while viewers had the font themselves would count from now on.
  if (renamed || (GOIsSymbolicEncoding(encoding) && (encoding.HasDifferences() || font.Contains("Encoding"_name)))) {
    // The symbolic flag that goes with the encoding is kept in the descriptor, so there has to be
    // one first.
    GOEnsureFontDescriptor(font, encoding);
    GOWriteSimpleEncoding(font, renamed ? *renamed : encoding);
  }
  const bool isType1 = GAIsName(font.Get("Subtype"_name), "Type1"_name);
  if ((!isType1 && !GAIsName(font.Get("Subtype"_name), "TrueType"_name)) || encoding.GetDelegate()) return;
  const bool isTrueType = GFFontTrueType::CanHold(encoding.GetFont());
  // A symbolic encoding gets past this line just where a TrueType dictionary meets a program of
  // another kind; the class then has to become Type1.
  if (GOIsSymbolicEncoding(encoding) && (isTrueType || isType1)) return;
  font.Put("Subtype"_name, GAName(font.GetDoc(), isTrueType ? "TrueType"_name : "Type1"_name));
  if (!isTrueType) return GOSyncSymbolicFlags(font, encoding);
  // ISO 32000-1, 9.6.6.4: such a TrueType font is a nonsymbolic one, and has one of two base encodings.
  GFEncodingSimple fitting(encoding);
  const GBuffer& base = encoding.GetBaseEncodingName();
  // Codes whose names differ from those of WinAnsiEncoding become differences. Under
  // StandardEncoding code 39 is quoteright, but WinAnsiEncoding has quotesingle there, so it gets
  // one; code 65 is A in both and gets none. Starting from the given encoding loses no new names,
  // since RenameForProgram gives none for TrueType programs.
  if (base != "WinAnsiEncoding" && base != "MacRomanEncoding") {
    fitting.SetBaseEncodingName(GBuffer("WinAnsiEncoding"));
    GBuffer wanted, given;
    for (int i = 0; i <= UINT8_MAX; ++i) {
      const auto code = static_cast<std::uint8_t>(i);
      if (encoding.GetGlyphNameForByte(code, wanted) && !wanted.IsEmpty() &&
          (!fitting.GetGlyphNameForByte(code, given) || given != wanted))
        fitting.SetDifference(code, wanted);
    }
  }
  GOWriteSimpleEncoding(font, fitting);
}

void GOWriteCompositeEncoding(const GADict& font, const GFEncodingComposite& encoding, bool embedCMap) {
  const GADoc doc = font.GetDoc();
  const GAStream toUnicode = CreateToUnicodeStream(doc, encoding);
  std::string name;
  encoding.GetCMap().GetCMapName(name);
  if (embedCMap && !GOIsIdentityCMapName(name)) {
    font.Put("Encoding"_name, GOCreateCMapStream(doc, encoding.GetCMap()));
  } else {
    font.Put("Encoding"_name, GAName(doc, GBuffer::FromStdString(name)));
  }
  GOSetFontEntry(font, "ToUnicode"_name, toUnicode);
}

void GOWriteCIDSystemInfo(const GADict& cidFont, const GFEncodingComposite& encoding) {
  const GADoc doc = cidFont.GetDoc();
  // The dictionary for the comparison is direct, so that it leaves no object of its own in the
  // document.
  if (cidFont.Get("CIDSystemInfo"_name).IsEquivalent(CreateCollectionDict(doc, encoding, kGADirect))) return;
  cidFont.Put("CIDSystemInfo"_name, CreateCollectionDict(doc, encoding, kGAIndirect));
}

GAStream GOCreateCMapStream(const GADoc& doc, const GFCMap& cmap) {
  const GBuffer program = GetTextWithCodeSpace(cmap);
  std::string name;
  cmap.GetCMapName(name);
  const GADict dict(doc);
  dict.Put("Type"_name, GAName(doc, "CMap"_name));
  dict.Put("CMapName"_name, GAName(doc, GBuffer::FromStdString(name)));
  dict.Put("CIDSystemInfo"_name, CreateCollectionDict(doc, cmap, kGADirect));
  dict.Put("WMode"_name, GANumber(doc, cmap.GetWMode()));
  // Goes up the chain by calling itself, with one stream for each parent, and ends at a CMap that
  // builds on none.
  if (GFCMap parent; cmap.GetUseCMap(parent)) dict.Put("UseCMap"_name, GOCreateCMapStream(doc, GFCMapCID(parent)));
  GMemoryInStream text(program);
  return GOCreateFontStream(doc, text, dict);
}

GAObject GOCreateCIDToGIDMap(const GADoc& doc, const GFEncodingComposite& encoding) {
  const GFCIDToGIDMap* map = encoding.GetCIDToGIDMap();
  if (!map) return {};
  if (map->IsIdentity()) return GAName(doc, "Identity"_name);
  // What CreateStream returns lives until the end of this statement, so it has to be read within
  // it.
  return GOCreateFontStream(doc, *map->CreateStream());
}
