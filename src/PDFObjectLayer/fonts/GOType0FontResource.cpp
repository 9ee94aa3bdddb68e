// What a composite font answers; its changes are in GOType0FontChanges.cpp.

#include "PDFObjectLayer/fonts/GOType0FontResource.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "FontLayer/cmaps/GFCMapCIDIterator.h"
#include "FontLayer/encodings/GFCompositeSetup.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOCIDMetrics.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOFontStateStack.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// DW2 holds the vertical origin at index 0 and the displacement at index 1. Each has its own
// fallback, so an element that isn't a number doesn't spoil the other.
double GetVerticalDefault(const GAObject& descendant, std::int32_t index, double fallback) {
  const GAObject defaults = GOGetFontEntry(descendant, "DW2"_name);
  return defaults.Is(kGAArray) ? GOAsFontNumber(GAArray::FromObject(defaults).GetAt(index)).value_or(fallback)
                               : fallback;
}

}  // namespace

void GOType0FontResource::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitType0Font(*this); });
}

// These caches derive from the dictionaries and the program, so code that changes either has to
// call this or, like ApplyCompositeEncoding, replace the caches concerned.
void GOType0FontResource::ResetCaches() {
  cmap_ = GFCMapCID();
  encoding_.Reset();
  widths_.reset();
  verticalMetrics_.reset();
  cidSet_.reset();
  GOFontResource::ResetCaches();
}

// The original has to be a composite font too, since the cast isn't checked. Both fonts then hold
// the same metrics, and a reset in one drops just its own handle.
void GOType0FontResource::ShareCaches(const GOFontResource& original) {
  const auto& other = static_cast<const GOType0FontResource&>(original);
  cmap_ = other.cmap_;
  encoding_ = other.encoding_;
  widths_ = other.widths_;
  verticalMetrics_ = other.verticalMetrics_;
  cidSet_ = other.cidSet_;
  GOFontResource::ShareCaches(original);
}

// The descendant.

GADict GOType0FontResource::GetDescendantFont() const {
  return GetDictionary().GetArray("DescendantFonts"_name).GetDictAt(0);
}

// The forgiving counterpart of GetDescendantFont: where the array is missing or its first element
// is no dictionary, the result is the null object, and metrics read through it use their defaults.
GAObject GOType0FontResource::FindDescendantFont() const {
  const GAObject descendants = GetDictionary().Get("DescendantFonts"_name);
  const GAObject first = descendants.Is(kGAArray) ? GAArray::FromObject(descendants).GetAt(0) : GAObject();
  return first.Is(kGADict) ? first : GANull();
}

GAObject GOType0FontResource::GetFontDescriptor() const {
  const GAObject descriptor = GOGetFontEntry(FindDescendantFont(), "FontDescriptor"_name);
  return descriptor.IsValid() ? descriptor : GANull();
}

// A missing or unknown subtype gives kOtherCIDFont, for which no program is looked up, embedded or
// installed.
GOType0FontResource::CIDFontType GOType0FontResource::GetCIDFontType() const {
  const GAObject subtype = GOGetFontEntry(FindDescendantFont(), "Subtype"_name);
  if (GAIsName(subtype, "CIDFontType0"_name)) return kCIDFontType0;
  return GAIsName(subtype, "CIDFontType2"_name) ? kCIDFontType2 : kOtherCIDFont;
}

GBuffer GOType0FontResource::GetDescendantBaseFont(bool stripSubsetPrefix) const {
  GBuffer name = GetDescendantFont().GetName("BaseFont"_name).GetName().GetText();
  if (stripSubsetPrefix) GOStripSubsetPrefix(name);
  return name;
}

GString GOType0FontResource::GetDescendantBaseFontText(bool stripSubsetPrefix) const {
  return GString::FromBytesDetectEncoding(GetDescendantBaseFont(stripSubsetPrefix));
}

GString GOType0FontResource::GetDisplayName() const { return GODecodeFontName(GetDescendantBaseFont(true)); }

// Searches by the descendant's name without its subset prefix, so ABCDEF+Sample looks for Sample.
// The kind chosen for a kOtherCIDFont doesn't matter, as the type is tested before the search.
bool GOType0FontResource::FindInstalledFont(GFFont& font) const {
  const CIDFontType type = GetCIDFontType();
  const auto kind = type == kCIDFontType0 ? GOFontResourceKind::kCIDFontType0 : GOFontResourceKind::kCIDFontType2;
  return type != kOtherCIDFont && GOObjectFactory::GetInstance()->FindFontByName(GetDisplayName(), kind, font);
}

// FontFile3 comes first for both subtypes; only a CIDFontType2 goes on to FontFile2, which holds
// TrueType programs.
GAStream GOType0FontResource::FindFontFile(const GADict& descriptor) const {
  const CIDFontType type = GetCIDFontType();
  if (type == kOtherCIDFont) return {};
  const GAStream file = GOGetFontStream(descriptor, "FontFile3"_name);
  return file.IsValid() || type == kCIDFontType0 ? file : GOGetFontStream(descriptor, "FontFile2"_name);
}

// The Identity collection doesn't say which characters its CIDs stand for, so such a font needs a
// ToUnicode CMap.
bool GOType0FontResource::TellsCharacters() const {
  const GSharedObject<GFEncodingComposite> encoding = GetCompositeEncoding();
  return encoding->HasToUnicodeCMap() || !encoding->IsIdentityCollection();
}

// Metrics.

const GOCIDMetrics& GOType0FontResource::LoadWidths() const {
  // W lists one number for a CID, hence the 1. GetDefaultWidth reads DW directly and doesn't come
  // back here, so there is no recursion.
  if (!widths_) {
    widths_ = std::make_shared<GOCIDMetrics>(GOGetFontEntry(FindDescendantFont(), "W"_name), 1,
                                             GOCIDMetrics::Values{GetDefaultWidth()});
    TouchCache();
  }
  return *widths_;
}

const GOCIDMetrics& GOType0FontResource::LoadVerticalMetrics() const {
  if (!verticalMetrics_) {
    // In the order of W2: the displacement, then x and y of the origin. The 0 only fills its
    // place, as GetCIDVerticalMetrics uses half the width for a CID that isn't listed.
    const GOCIDMetrics::Values defaults{GetDefaultVerticalDisplacement(), 0, GetDefaultVerticalOrigin()};
    verticalMetrics_ = std::make_shared<GOCIDMetrics>(GOGetFontEntry(FindDescendantFont(), "W2"_name), 3, defaults);
    TouchCache();
  }
  return *verticalMetrics_;
}

double GOType0FontResource::GetDefaultWidth() const {
  return GOAsFontNumber(GOGetFontEntry(FindDescendantFont(), "DW"_name)).value_or(GOCIDMetrics::kDefaultWidth);
}

double GOType0FontResource::GetDefaultVerticalOrigin() const {
  return GetVerticalDefault(FindDescendantFont(), 0, GOCIDMetrics::kDefaultVerticalOrigin);
}

double GOType0FontResource::GetDefaultVerticalDisplacement() const {
  return GetVerticalDefault(FindDescendantFont(), 1, GOCIDMetrics::kDefaultVerticalDisplacement);
}

double GOType0FontResource::GetCIDWidth(std::int32_t cid) const {
  const GOCIDMetrics& widths = LoadWidths();
  const GOCIDMetrics::Values* listed = widths.Find(cid);
  return (listed ? *listed : widths.GetDefaults())[0];
}

// A CID that W2 doesn't list is centred on the vertical line: with a width of 600 and defaults of
// -1000 and 880, the displacement is -1000 and the position (300, 880). A listed one takes all
// three values from W2.
void GOType0FontResource::GetCIDVerticalMetrics(std::int32_t cid, double& displacement, GPoint& position) const {
  const GOCIDMetrics& metrics = LoadVerticalMetrics();
  const GOCIDMetrics::Values* listed = metrics.Find(cid);
  const GOCIDMetrics::Values values = listed ? *listed : metrics.GetDefaults();
  displacement = values[0];
  position = {listed ? values[1] : GetCIDWidth(cid) / 2, values[2]};
}

double GOType0FontResource::GetCIDVerticalDisplacement(std::int32_t cid) const {
  double displacement;
  GPoint position;
  GetCIDVerticalMetrics(cid, displacement, position);
  return displacement;
}

GPoint GOType0FontResource::GetCIDPositionVector(std::int32_t cid) const {
  double displacement;
  GPoint position;
  GetCIDVerticalMetrics(cid, displacement, position);
  return position;
}

GPoint GOType0FontResource::GetDisplacement(const GCharCode& code) const {
  std::int32_t cid;
  if (!GetCMap().GetCIDForCode(code, cid)) cid = 0;
  return IsVertical() ? GetCIDPositionVector(cid) : GPoint{GetCIDWidth(cid), 0};
}

std::optional<GRect> GOType0FontResource::GetGlyphBoundsForCID(std::int32_t cid) const {
  GFGlyphRef glyph;
  // A failure here leaves the glyph invalid, which leads to the font's box just as a missing glyph
  // does.
  GOTryFontStep([&] { FindGlyphForCID(cid, glyph); });
  if (glyph.IsValid()) return glyph.GetBBox();
  const std::optional<GRect> box = GetFontBBox();
  if (!box) return std::nullopt;
  double displacement;
  GPoint position;
  GetCIDVerticalMetrics(cid, displacement, position);
  return GRect{box->x0, position.y + displacement, GetCIDWidth(cid), box->y1};
}

// The encoding.

GFCMapCID GOType0FontResource::GetCMap() const {
  if (!cmap_.IsEmpty()) return cmap_;
  const auto context = NameInFailures();
  GFCMap found;
  bool isFound = false;
  GOTryFontStep(
      [&] { isFound = GOObjectFactory::GetInstance()->GetCMap(GetDictionary().Get("Encoding"_name), found); });
  // Where no CMap can be had from the entry, that of a fresh composite encoding takes its place.
  cmap_ = isFound ? GFCMapCID(found) : GFEncodingComposite().GetCMap();
  TouchCache();
  return cmap_;
}

// Gathers CMap, program, collection, glyph table, ToUnicode and widths. The collection and the
// table are read in separate steps, so a fault in one doesn't cost the other. The result is cached
// only when complete. Callers get the cached object itself, so those that try out changes, such as
// OnSubset, copy it first.
GSharedObject<GFEncodingComposite> GOType0FontResource::GetCompositeEncoding() const {
  if (encoding_) return encoding_;
  const auto context = NameInFailures();
  const auto encoding = GMakeShared<GFEncodingComposite>();
  encoding->SetCMap(GetCMap());
  if (GFFont font; GetFont(font)) encoding->SetFont(font);
  GOTryFontStep([&] {
    const GADict collection = GetDescendantFont().GetDict("CIDSystemInfo"_name);
    const auto text = [&](const GInternedName& key) {
      return collection.GetString(key).GetText().ToStdString(GEncoding::GetDefault());
    };
    GFAttachCharacterCollection(GOGetFontModuleState()->Top(), text("Registry"_name), text("Ordering"_name),
                                collection.GetNumber("Supplement"_name).GetInteger(), GetCMap().GetWMode(), *encoding);
  });
  GOTryFontStep([&] {
    // The table refers to glyph numbers of the embedded program, so it says nothing about an
    // installed one.
    if (GetCIDFontType() != kCIDFontType2 || !IsEmbedded()) return;
    const GAStream table = GOGetFontStream(GetDescendantFont(), "CIDToGIDMap"_name);
    const std::unique_ptr<GInStream> data = table.IsValid() ? table.GetInStream(true) : nullptr;
    encoding->SetCIDToGIDMap(data ? std::make_unique<GFCIDToGIDMap>(*data) : std::make_unique<GFCIDToGIDMap>());
  });
  encoding->SetToUnicodeCMap(GOReadToUnicode(GetDictionary()));
  encoding->SetForeignProgram(!IsEmbedded());
  // Has to come before the lambda, which would otherwise copy an empty widths_. That copy keeps
  // the metrics alive after ResetCaches. With a DW of 1000, a listed 500 is passed on, while a
  // listed 1000 counts as not listed.
  LoadWidths();
  encoding->SetListedWidths([widths = widths_](std::int32_t cid) {
    const GOCIDMetrics::Values* const listed = widths->Find(cid);
    // Some producers list that of all others for glyphs that they don't use.
    return listed && *listed != widths->GetDefaults() ? std::optional((*listed)[0]) : std::nullopt;
  });
  encoding_ = encoding;
  TouchCache();
  return encoding;
}

bool GOType0FontResource::FindGlyphForCID(std::int32_t cid, GFGlyphRef& glyph) const {
  return GetCompositeEncoding()->FindGlyphForCID(cid, glyph);
}

// Goes back from the CID to a code, as CheckGlyph takes codes. A CID that no code reaches counts
// as missing even if the program has its glyph.
std::int32_t GOType0FontResource::CheckGlyphForCID(std::int32_t cid) const {
  GCharCode code;
  return GetCMap().GetCodeForCID(cid, code) ? CheckGlyph(code) : GFEncoding::kGlyphMissing;
}

// Without a program the answer is true even for an empty string; with one, a single code whose
// glyph isn't present is enough.
bool GOType0FontResource::HasUnavailableGlyphs(const GBuffer& bytes) const {
  const GSharedObject<GFEncodingComposite> encoding = GetCompositeEncoding();
  if (!encoding->HasFont()) return true;
  GTable<GCharCode> codes;
  encoding->SplitCodes(bytes, codes);
  return std::any_of(codes.begin(), codes.end(),
                     [&](const GCharCode& code) { return encoding->CheckGlyph(code) != GFEncoding::kGlyphPresent; });
}

bool GOType0FontResource::IsEveryGlyphEncoded() const {
  // Where glyphs are numbered by CID, one without a code counts as not there.
  if (GetCIDFontType() == kCIDFontType0) return true;
  const GSharedObject<GFEncodingComposite> encoding = GetCompositeEncoding();
  if (encoding->IsIdentityCollection()) return true;
  // One mark for each glyph, set through the CIDs that the CMap yields. Glyph 0 isn't exempt.
  // Numbers past the program's glyph count are skipped, as they would fall outside the vector.
  std::vector<bool> isEncoded(static_cast<std::size_t>(GetFontRef().GetGlyphCount()));
  for (GFCMapCIDIterator i(encoding->GetCMap()); i.Next();) {
    if (std::int32_t gid; encoding->GetGlyphIDForCID(i.GetCID(), gid) && gid < std::ssize(isEncoded))
      isEncoded[gid] = true;
  }
  return std::find(isEncoded.begin(), isEncoded.end(), false) == isEncoded.end();
}

// The base class is asked first, and its reason stands if it refuses.
bool GOType0FontResource::CanEmbed(EmbedRefusal& reason) const {
  if (!GOFontResource::CanEmbed(reason)) return false;
  if (!GetCompositeEncoding()->UsesEmptyFallbackCMap()) return true;
  reason = kCMapMissing;
  return false;
}

// An unset cidSet_ means not read yet; one that holds a null pointer means read, with no CIDSet
// found, so the stream isn't looked up again.
void GOType0FontResource::LoadCIDSet() const {
  if (cidSet_) return;
  std::shared_ptr<CIDSet> cids;
  if (const GAStream stream = GOGetFontStream(GetFontDescriptor(), "CIDSet"_name); stream.IsValid()) {
    GBuffer bits;
    stream.GetDecodedData(bits);
    cids = std::make_shared<CIDSet>();
    // The same layout that OnSubset writes: the bytes 0x80 0x20 give CIDs 0 and 10. CIDs come in
    // rising order, which makes the end the right hint for insert.
    for (std::int32_t cid = 0; cid <= GOCIDMetrics::kMaxCID && cid / 8 < bits.GetLength(); ++cid) {
      if (bits[cid / 8] & 0x80 >> cid % 8) cids->insert(cids->end(), cid);
    }
  }
  cidSet_ = std::move(cids);
  TouchCache();
}

// Null without a CIDSet stream, unlike the empty set that a stream with no bits gives.
std::shared_ptr<const GOType0FontResource::CIDSet> GOType0FontResource::GetCIDSet() const {
  LoadCIDSet();
  return *cidSet_;
}
