// The object factory's part in fonts: telling their kinds, finding and parsing programs and CMaps, making new fonts.

#include <algorithm>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "FontLayer/GFException.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontCaches.h"
#include "PDFObjectLayer/fonts/GOFontDictWriter.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOFontStateStack.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOMMFontResource.h"
#include "PDFObjectLayer/fonts/GOTrueTypeFontResource.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "PDFObjectLayer/fonts/GOType1FontResource.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

using FontDictKind = GOFontResourceKind;

// The creator for font dictionaries. Both CID kinds lead to the Type 0 resource, because the
// object is the composite font's dictionary and the kind only tells which outlines its descendant
// has. Type 1 shares the default branch with whatever has no case of its own. The object must be a
// dictionary, which is not tested here.
GSharedObject<GOResource> CreateFontOfDictionary(const GAObject& object) {
  switch (GOObjectFactory::GetInstance()->ClassifyFont(GADict::FromObject(object))) {
    case FontDictKind::kMultipleMaster:
      return GMakeShared<GOMMFontResource>(object);
    case FontDictKind::kType3:
      return GMakeShared<GOType3FontResource>(object);
    case FontDictKind::kTrueType:
      return GMakeShared<GOTrueTypeFontResource>(object);
    case FontDictKind::kCIDFontType0:
    case FontDictKind::kCIDFontType2:
      return GMakeShared<GOType0FontResource>(object);
    default:
      return GMakeShared<GOType1FontResource>(object);
  }
}

// The name under which a font can be looked up: the subset prefix goes first, so ABCDEF+Name is
// sought as Name, and the rest is decoded. A BaseFont that is missing or not a name gives an empty
// string, which callers test before searching.
GString GetUntaggedBaseFont(const GADict& font) {
  const GAObject stored = font.Get("BaseFont"_name);
  if (!stored.Is(kGAName)) return {};
  GBuffer name = GAName::FromObject(stored).GetName().GetText();
  return GODecodeFontName(GOStripSubsetPrefix(name));
}

// FontFile2 and FontFile settle the kind by their presence alone, but FontFile3 can hold several
// formats, so its stream's Subtype has to tell. kUndecided is no failure: ClassifyFont then goes
// on to the font's name.
FontDictKind ClassifyByFontFile(const GADict& descriptor) {
  if (descriptor.Contains("FontFile2"_name)) return FontDictKind::kTrueType;
  if (descriptor.Contains("FontFile"_name)) return FontDictKind::kType1;
  if (!descriptor.Contains("FontFile3"_name)) return FontDictKind::kUndecided;
  const GADict file = descriptor.GetStream("FontFile3"_name).GetDict();
  if (!file.Contains("Subtype"_name)) return FontDictKind::kUndecided;
  const GAName subtype = file.GetName("Subtype"_name);
  if (subtype.Equals("Type1C"_name)) return FontDictKind::kType1;
  return subtype.Equals("CIDFontType0C"_name) ? FontDictKind::kCIDFontType0 : FontDictKind::kUndecided;
}

// Searches the installed fonts in one format family and fills the font on success. The design
// matters to multiple master fonts alone; the other kinds ignore it. For kType1, OpenType fonts
// with CFF outlines are tried before plain Type 1 programs.
bool GOFindFontOfKind(const std::string& name, FontDictKind kind, GFFont& font, const GOFontDesign* design) {
  GFParsedStreamManager& fonts = *GOGetFontModuleState()->Top();
  switch (kind) {
    case FontDictKind::kMultipleMaster: {
      GFFontMMType1 masters;
      if (!fonts.FindMMFont(name, masters)) return false;
      // Without a design this stays empty, and the instance is made with no axis values stated.
      GDict<GBuffer, double> values;
      if (design) {
        for (const auto& [axis, value] : design->values) values.Put(GBuffer::FromStdString(axis), value);
      }
      font = masters.CreateInstance(values);
      return true;
    }
    case FontDictKind::kType1:
      return fonts.FindFont(name, "FontOTFCFF"_name, font, false) ||
             fonts.FindFont(name, "FontType1"_name, font, false);
    case FontDictKind::kTrueType:
    case FontDictKind::kCIDFontType2:
      return fonts.FindFont(name, "FontTrueType"_name, font, true);
    case FontDictKind::kCIDFontType0:
      return fonts.FindFont(name, "FontOTFCFF"_name, font, true);
    default:
      return false;
  }
}

GMemoryInStream ReadWholeStream(const GAStream& stream) {
  GBuffer data;
  stream.GetDecodedData(data);
  return GMemoryInStream(std::move(data));
}

bool IsSimpleFontKind(FontDictKind kind) { return kind == FontDictKind::kType1 || kind == FontDictKind::kTrueType; }

// The composite kind for the outlines of a simple one, and the reverse.
FontDictKind GetOtherFontKind(FontDictKind kind) {
  if (kind == FontDictKind::kType1) return FontDictKind::kCIDFontType0;
  if (kind == FontDictKind::kTrueType) return FontDictKind::kCIDFontType2;
  // kCIDFontType2 becomes kTrueType here, and so does any kind not tested above, such as kType3.
  // Pass only the two simple and the two CID kinds.
  return kind == FontDictKind::kCIDFontType0 ? FontDictKind::kType1 : FontDictKind::kTrueType;
}

bool AllowsFontKind(const GOFontRequest& request, FontDictKind kind) {
  const std::vector<FontDictKind>& kinds = request.allowedKinds;
  // An empty list sets no limit; it does not mean that nothing is allowed.
  return kinds.empty() || std::find(kinds.begin(), kinds.end(), kind) != kinds.end();
}

bool WillEmbed(const GOFontRequest& request) { return request.mode != GOEmbeddingMode::kNotEmbedded; }

// Whether a reader on this machine would come to this font by its name.
bool IsFoundAgainByName(GOObjectFactory& factory, const GFFont& font, FontDictKind kind) {
  std::string name;
  font.GetPostScriptName(name);
  GFFont found;
  // A font without a path did not come from a file, so no search is made for it. Finding some font
  // by the PostScript name is not enough, as another file may bear the same name; the paths must
  // agree.
  return !font.GetPathName().IsEmpty() && factory.FindFontByName(GString::FromUTF8(name), kind, found) &&
         found.GetPathName().GetNative() == font.GetPathName().GetNative();
}

GSharedObject<GOFontResource> GetResourceOfNewFont(GOObjectFactory& factory, const GADict& dict,
                                                   const GFFont& program) {
  if (!dict.IsValid()) return {};
  const GSharedObject<GOFontResource> font = factory.GetFontResource(dict);
  // Ties the new stream to the program that is already parsed, so that GetEmbeddedFont need not
  // read it again. Subsets are left out, because their stream holds less than the whole program
  // does.
  if (GAStream file; !font->IsSubset() && font->GetFontFile(file)) factory.RegisterEmbeddedFont(file, program);
  return font;
}

}  // namespace

void GOFontResource::Register() { GOObjectFactory::GetCreators().font = CreateFontOfDictionary; }

// Kinds.

GOFontResourceKind GOObjectFactory::ClassifyFont(const GADict& font) {
  // Evidence is weighed from the strongest to the weakest: the stated Subtype, then entries that
  // belong to one kind only, then the embedded program, and last a search by name. The result is
  // never kUndecided.
  const GAObject subtype = font.Get("Subtype"_name);
  if (GAIsName(subtype, "Type0"_name)) return ClassifyType0Font(font);
  if (GAIsName(subtype, "Type1"_name)) return FontDictKind::kType1;
  if (GAIsName(subtype, "MMType1"_name)) return FontDictKind::kMultipleMaster;
  if (GAIsName(subtype, "TrueType"_name)) return FontDictKind::kTrueType;
  // CharProcs marks a Type 3 font even where the Subtype is missing or unknown.
  if (GAIsName(subtype, "Type3"_name) || font.Contains("CharProcs"_name)) return FontDictKind::kType3;
  if (font.Contains("DescendantFonts"_name)) return ClassifyType0Font(font);
  if (font.Contains("FontDescriptor"_name)) {
    const FontDictKind kind = ClassifyByFontFile(font.GetDict("FontDescriptor"_name));
    if (kind != FontDictKind::kUndecided) return kind;
  }
  const GString name = GetUntaggedBaseFont(font);
  // Standard fonts are settled without a search, so the answer for them does not depend on what is
  // installed.
  if (name.IsEmpty() || GOIsStandardFontName(name)) return FontDictKind::kType1;
  GFFont found;
  // The first kind that is found wins, so the order counts: a name installed both as Type 1 and as
  // TrueType is classified as kType1. The font found is dropped; only its kind is of use.
  for (const FontDictKind kind :
       {FontDictKind::kType1, FontDictKind::kCIDFontType0, FontDictKind::kMultipleMaster, FontDictKind::kTrueType}) {
    if (FindFontByName(name, kind, found)) return kind;
  }
  return FontDictKind::kType1;
}

GOFontResourceKind GOObjectFactory::ClassifyType0Font(const GADict& font) {
  if (const GAObject descendants = font.Get("DescendantFonts"_name); descendants.Is(kGAArray)) {
    // Only the first descendant is looked at. If its Subtype is neither CID kind, the name decides
    // below.
    const GAObject subtype = GOGetFontEntry(GAArray::FromObject(descendants).GetAt(0), "Subtype"_name);
    if (GAIsName(subtype, "CIDFontType0"_name)) return FontDictKind::kCIDFontType0;
    if (GAIsName(subtype, "CIDFontType2"_name)) return FontDictKind::kCIDFontType2;
  }
  const GString name = GetUntaggedBaseFont(font);
  GFFont found;
  // TrueType outlines are assumed only if the name is found as such and not as a CFF font. If it
  // is found as both, as neither, or is empty, the answer is kCIDFontType0.
  const bool isTrueType = !name.IsEmpty() && !FindFontByName(name, FontDictKind::kCIDFontType0, found) &&
                          FindFontByName(name, FontDictKind::kCIDFontType2, found);
  return isTrueType ? FontDictKind::kCIDFontType2 : FontDictKind::kCIDFontType0;
}

// Programs and CMaps.

bool GOObjectFactory::FindFontByName(const GString& name, GOFontResourceKind kind, GFFont& font,
                                     std::int32_t embeddingUse, const GOFontDesign* design) {
  // Candidates are tried in this order: the name itself, the same name with the other simple kind
  // of outlines, then the aliases of a standard font. The names are computed once, as every try
  // uses them.
  const std::string own = name.ToUTF8();
  const std::vector<std::string> aliases = GOGetStandardFontAliasesUTF8(own);
  const auto find = [&](const std::string& candidate) { return GOFindFontOfKind(candidate, kind, font, design); };
  // Whoever gave a font a simple font's name wants that font, whatever its outlines.
  const auto findAliased = [&] {
    // For kinds other than the simple ones this value means nothing; the test of IsSimpleFontKind
    // below keeps it from being used.
    const FontDictKind other = kind == FontDictKind::kType1 ? FontDictKind::kTrueType : FontDictKind::kType1;
    return IsSimpleFontKind(kind) && !GOGetFontModuleState()->Top()->FindAliasedName(own).empty() &&
           GOFindFontOfKind(own, other, font, design);
  };
  // The search stops at the first font found, and only then is its embedding permission checked. A
  // font that refuses the use therefore makes the whole call fail, even if a later alias would
  // have allowed it.
  if ((find(own) || findAliased() || std::any_of(aliases.begin(), aliases.end(), find)) &&
      font.IsEmbeddingAllowed(embeddingUse))
    return true;
  // On failure the caller gets an empty font, not the one that was found and refused.
  font = GFFont();
  return false;
}

bool GOObjectFactory::IsOwnFontProgram(const GAStream& program) {
  // Only the number 1 marks a program as our own; a missing entry, another type or another number
  // does not. The answer is handed to the parser in GetEmbeddedFont.
  const GAObject origin = program.GetDict().Get("NVRL:Origin"_name);
  return origin.Is(kGANumber) && GANumber::FromObject(origin).GetInteger() == 1;
}

GFFont GOObjectFactory::GetEmbeddedFont(const GAStream& program) {
  // Each program is parsed once and then served from the cache under its stream. Registering comes
  // after parsing, so an exception thrown by the parser leaves no entry behind.
  if (GFParsedStream known; fonts_->programs.Lookup(program, known)) return GFFont(known);
  GMemoryInStream data = ReadWholeStream(program);
  const GFFont font = GFFont::GFFontFromData(data, IsOwnFontProgram(program));
  RegisterEmbeddedFont(program, font);
  return font;
}

void GOObjectFactory::RegisterEmbeddedFont(const GAStream& program, const GFFont& font) {
  fonts_->programs.Insert(program, font);
}

bool GOObjectFactory::LoadNamedCMap(const GString& name, GFCMap& cmap) {
  return GOGetFontModuleState()->Top()->FindCMap(name.ToStdString(GEncoding::GetDefault()), cmap);
}

// Resolves a CMap given as a name or a stream, along with the CMaps it builds on. The result is
// emptied first, so a false return from the stream branch or for another type of object leaves it
// empty.
bool GOObjectFactory::GetCMap(const GAObject& object, GFCMap& cmap) {
  constexpr std::size_t kLongestChain = 50;
  cmap = GFCMap();
  // Those that are found by name are kept where they are found.
  if (object.Is(kGAName)) return LoadNamedCMap(GODecodeFontName(GAName::FromObject(object).GetName().GetText()), cmap);
  if (!object.Is(kGAStream)) return false;
  if (GFParsedStream known; fonts_->cmaps.Lookup(object, known)) {
    // An empty entry records an earlier reading that failed, so the answer is false at once,
    // without another parse.
    if (!known.IsEmpty()) cmap.AssignFrom(known);
    return !cmap.IsEmpty();
  }
  std::vector<GAObject>& chain = fonts_->cmapsBeingRead;
  // Stops endless recursion through UseCMap. If A uses B and B uses A, reading A enters A, then B,
  // and the second request for A finds it in the chain and fails; B is then incomplete, and so is
  // A. The length limit bounds the stack for long chains without a loop: with 50 streams open, the
  // next is refused.
  if (chain.size() >= kLongestChain || std::find(chain.begin(), chain.end(), object) != chain.end()) return false;
  // Takes the object off the chain on every way out, exceptions included. An entry left behind
  // would make later requests for this stream look like a loop.
  struct Reading {
    Reading(std::vector<GAObject>& chain, const GAObject& object) : chain(chain) { chain.push_back(object); }
    ~Reading() { chain.pop_back(); }
    std::vector<GAObject>& chain;
  } reading(chain, object);

  const GAStream stream = GAStream::FromObject(object);
  GMemoryInStream data = ReadWholeStream(stream);
  GFCMapCID parsed(data);
  GFCMap parent;
  bool isComplete = true;
  // The dictionary's UseCMap goes before the name given inside the CMap data, which is consulted
  // only if the dictionary has none. With neither, there is no parent and the CMap is complete by
  // itself.
  if (const GAObject stated = stream.GetDict().Get("UseCMap"_name); !stated.IsNull()) {
    isComplete = GetCMap(stated, parent);
  } else if (std::string name; parsed.GetUseCMapName(name)) {
    isComplete = GOGetFontModuleState()->Top()->FindCMap(name, parent);
  }
  if (!parent.IsEmpty()) parsed.SetUseCMap(parent);
  // A CMap whose parent cannot be had is not handed out in part: the result stays empty.
  if (isComplete) cmap = parsed;
  // Stored in either case; an empty CMap makes the failure known to the lookup above.
  fonts_->cmaps.Insert(object, cmap);
  return isComplete;
}

// New fonts.

GSharedObject<GOFontResource> GOObjectFactory::CreateFontResourceOfKind(const GFFont& font, const GADoc& doc,
                                                                        const GOFontRequest& request,
                                                                        const GString& name, GOFontResourceKind kind) {
  // Callers that have already chosen a kind keep it; only kUndecided is worked out from the font,
  // the text and the writing mode. Any kind but kType1 and kTrueType then makes a composite
  // dictionary.
  if (kind == FontDictKind::kUndecided)
    kind = GOGetCreatedFontKind(font, WillEmbed(request), request.text, request.writingMode);
  return GetResourceOfNewFont(*this, GOCreateFontDict(font, doc, !IsSimpleFontKind(kind), request, name), font);
}

GSharedObject<GOFontResource> GOObjectFactory::CreateFontResourceByName(const GString& name, const GADoc& doc,
                                                                        const GOFontRequest& request) {
  // Takes the first kind that is allowed, found and can be made into a dictionary. A kind that
  // fails at any of these steps just passes the turn to the next.
  for (const FontDictKind kind :
       {FontDictKind::kType1, FontDictKind::kCIDFontType0, FontDictKind::kCIDFontType2, FontDictKind::kTrueType}) {
    GFFont font;
    if (!AllowsFontKind(request, kind) ||
        !FindFontByName(name, kind, font, WillEmbed(request) ? kGOUseForViewing : kGOUseAny))
      continue;
    const bool fits = GOGetCreatedFontKind(font, WillEmbed(request), request.text, request.writingMode) == kind;
    // A kind that does not suit the request is passed over if its counterpart is allowed. Say a
    // font is found as kType1 but the text calls for kCIDFontType0: the next round takes it as
    // that. If the request allows only kType1, it is used nevertheless.
    if (!fits && AllowsFontKind(request, GetOtherFontKind(kind))) continue;
    if (GSharedObject<GOFontResource> made = CreateFontResourceOfKind(font, doc, request, name, kind)) return made;
  }
  return {};
}

GSharedObject<GOFontResource> GOObjectFactory::CreateFontResourceForFont(const GFFont& font, const GADoc& doc,
                                                                         const GOFontRequest& request) {
  if (WillEmbed(request) && !font.IsEmbeddingAllowed(kGOUseForViewing)) return {};
  FontDictKind kind = GOGetCreatedFontKind(font, WillEmbed(request), request.text, request.writingMode);
  if (!AllowsFontKind(request, kind)) {
    // The preferred kind is not allowed, so its counterpart with the same outlines is tried. With
    // only kCIDFontType2 allowed, a TrueType font that would have become kTrueType is made
    // composite instead.
    kind = GetOtherFontKind(kind);
    const bool canBeEither =
        GFFontTrueType::CanHold(font) || (GFFontCFF::CanHold(font) && !GFFontCFF(font).GetCharacterCollection());
    if (!canBeEither || !AllowsFontKind(request, kind)) return {};
  }
  // Without embedding, the document holds only the name, so that name must lead back to this very
  // file.
  if (!WillEmbed(request) && !IsFoundAgainByName(*this, font, kind)) return {};
  return CreateFontResourceOfKind(font, doc, request, GString(), kind);
}

GSharedObject<GOFontResource> GOObjectFactory::CreateFontResourceForEncoding(const GString& name,
                                                                             const GFEncoding& encoding,
                                                                             const GADoc& doc, GOEmbeddingMode mode) {
  GFFont font;
  // The encoding has to supply its font, and the mode has to lie between the first and the last
  // that are handled here, since the enum could carry any cast number.
  if (!encoding.QueryFont(font) || mode < GOEmbeddingMode::kNotEmbedded || mode > GOEmbeddingMode::kEmbeddedWhole)
    return {};
  FontDictKind kind = GFFontTrueType::CanHold(font) ? FontDictKind::kTrueType : FontDictKind::kType1;
  // A composite encoding needs the CID kind for the same outlines, so kTrueType becomes
  // kCIDFontType2. The kind serves only the search by name below; the dictionary is made from the
  // encoding itself.
  if (dynamic_cast<const GFEncodingComposite*>(&encoding)) kind = GetOtherFontKind(kind);
  if (mode == GOEmbeddingMode::kNotEmbedded && !IsFoundAgainByName(*this, font, kind)) return {};
  return GetResourceOfNewFont(*this, GOCreateFontDictForEncoding(encoding, doc, mode, name), font);
}

GSharedObject<GOFontResource> GOObjectFactory::CreateStandardFontResource(const GString& name,
                                                                          const GEncoding* encoding, const GADoc& doc) {
  const GADict font = GOCreateStandardFontDict(name, encoding, doc);
  // An invalid dictionary means that no such font could be made, and it must not reach
  // GetFontResource.
  return font.IsValid() ? GetFontResource(font) : GSharedObject<GOFontResource>();
}
