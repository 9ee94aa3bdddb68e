/*
 * Answers questions about a font from its dictionaries and its program, and leaves what depends on
 * the kind of font to methods that can be overridden. LoadFont looks for the program once, and cap
 * height, source and the handles that are given out build on it. Results stay in optional members
 * until ResetCaches drops them, and TouchCache lists the font among those read recently. A failure
 * inside GOTryFontStep becomes a missing answer, while other methods throw with a code of their
 * own.
 */
#include "PDFObjectLayer/fonts/GOFontResource.h"

#include <algorithm>
#include <limits>

#include "FontLayer/fonts/GFFontNames.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontCaches.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOFontStateStack.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// The height of the "M" that the encoding or the program has; 0 when there is none.
double MeasureCapitalM(const GFEncoding& encoding, const GCharCode& code, const GFFont& font) {
  // An unbounded box gives infinity, so that it counts as a height and not as a missing "M".
  const auto height = [](const GRect& box) {
    return box.IsUnbounded() ? std::numeric_limits<double>::infinity() : box.GetHeight();
  };
  // The encoding goes first, since its glyph is the one that the code shows. The program's own "M"
  // is looked up by name where there is no code or its glyph is not known to be present.
  if (!code.IsEmpty() && encoding.CheckGlyph(code) == GFEncoding::kGlyphPresent)
    return height(encoding.GetGlyph(code).GetBBox());
  constexpr std::int32_t kByAnyMap = 2;
  std::int32_t gid;
  if (!font.GetGlyphIDByName(GBuffer("M"), kByAnyMap, gid)) return 0;
  const GRect box = font.GetGlyph(gid).GetBBox();
  // A box without width counts as no "M", so that the caller goes on to its next source.
  return box.GetWidth() > 0 ? height(box) : 0;
}

}  // namespace

GOFontResource::~GOFontResource() {
  // The list still refers to this font, so it has to leave before it is gone.
  if (recentList_) recentList_->Remove(*this);
}

void GOFontResource::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitFont(*this); });
}

GSharedObject<GOResource> GOFontResource::CreateFromObject(const GAObject& object) const {
  return GOObjectFactory::GetInstance()->GetFontResource(GADict::FromObject(object));
}

// Caches are shared just with a copy that is another object, has read nothing yet and is of the
// same kind. ShareCaches ends its being new, so a copy that is handed out a second time is not
// overwritten.
GSharedObject<GOResource> GOFontResource::Clone(GOCloneStrategy& strategy) const {
  const GSharedObject<GOResource> copy = GOResource::Clone(strategy);
  GOFontResource& font = static_cast<GOFontResource&>(*copy);
  // A strategy that met this font before hands out its earlier copy, which may have changed since.
  if (&font != this && font.isNew_ && font.GetFontKind() == GetFontKind()) font.ShareCaches(*this);
  return copy;
}

void GOFontResource::ShareCaches(const GOFontResource& original) {
  isNew_ = false;
  isMarked_ = original.isMarked_;
  font_ = original.font_;
  source_ = original.source_;
  isInstalled_ = original.isInstalled_;
  capHeight_ = original.capHeight_;
  // The copy holds caches now, so where the original is listed it has to be listed too, or its
  // caches would not be dropped in their turn.
  if (original.recentList_) TouchCache();
  // A subsetter knows its font by the handle, which has to be the same when the copy loads it again.
  GOTryFontStep([&] {
    GAStream file;
    if (font_ && !font_->IsEmpty() && GetFontFile(file))
      GOObjectFactory::GetInstance()->RegisterEmbeddedFont(file, *font_);
  });
}

// Const methods call this after they have filled the mutable caches, hence the const_cast. Without
// a factory there is no list, and the font just stops being new.
void GOFontResource::TouchCache() const {
  isNew_ = false;
  if (GOObjectFactory* factory = GOObjectFactory::GetInstance()) {
    factory->GetFontCaches().recent.Touch(const_cast<GOFontResource&>(*this));
  }
}

void GOFontResource::ResetCaches() {
  font_.reset();
  source_.reset();
  isInstalled_.reset();
  capHeight_.reset();
  // A font that was reset is not new: its dictionaries may have changed, so Clone must not fill it
  // again from an original. The mark and the revision stay as they are.
  isNew_ = false;
}

GOExceptionContextGOFontResource GOFontResource::NameInFailures() const {
  // The name is looked up when the context calls this function, through FindFontName, which gives
  // an empty name where GetFontName would throw. The function holds a pointer to the font, so the
  // context must not outlive it.
  return GOExceptionContextGOFontResource([this] {
    const GString name = FindFontName();
    return name.IsEmpty() ? GLngMessage(GOCode::kNoFontName).ToString() : name;
  });
}

// Names, flags and metrics.

GString GOFontResource::FindFontName() const {
  GString name;
  GOTryFontStep([&] { name = GetFontName(true); });
  return name;
}

bool GOFontResource::GetRawFontName(GBuffer& name, bool stripSubsetPrefix) const {
  return GOGetFontDictName(GetDictionary(), name, stripSubsetPrefix);
}

GString GOFontResource::GetFontName(bool stripSubsetPrefix) const {
  GBuffer name;
  GetRawFontName(name, stripSubsetPrefix);
  return GODecodeFontName(name);
}

void GOFontResource::SetFontName(const GString& name) {
  const GADict font = GetDictionary();
  // Tested before the change, so a dictionary whose "BaseFont" is missing or no name stays as it
  // was.
  if (!font.Get("BaseFont"_name).Is(kGAName)) throw GAExWrongObjectType();
  font.Put("BaseFont"_name, GAName(font.GetDoc(), GOEncodeFontName(name)));
}

std::uint32_t GOFontResource::GetFlags() const {
  const GAObject descriptor = GetFontDescriptor();
  if (!descriptor.Is(kGADict)) return GFIsNameOfSymbols(FindFontName().ToUTF8()) ? kSymbolic : kNonsymbolic;
  const GAObject stored = GOGetFontEntry(descriptor, "Flags"_name);
  if (!stored.Is(kGANumber)) return kNonsymbolic;
  const auto flags = static_cast<std::uint32_t>(GANumber::FromObject(stored).GetInt64());
  // One bit without the other is taken as it stands. With both or neither, embedding decides: 38,
  // which is 2 + 4 + 32, becomes 6 for an embedded font and 34 for another.
  if (((flags & kSymbolic) != 0) != ((flags & kNonsymbolic) != 0)) return flags;
  return (flags & ~(kSymbolic | kNonsymbolic)) | (IsEmbedded() ? kSymbolic : kNonsymbolic);
}

void GOFontResource::SetFlags(std::uint32_t flags) {
  const GADict descriptor = GetFontDescriptorDict();
  descriptor.Put("Flags"_name, GANumber(descriptor.GetDoc(), flags));
}

std::optional<GRect> GOFontResource::GetFontBBox() const {
  const GAObject stored = GOGetFontEntry(GetMeasuredDict(), "FontBBox"_name);
  if (!stored.Is(kGAArray)) return std::nullopt;
  const auto at = [&](std::int32_t index) {
    // An entry that is no number counts as 0.
    return GOAsFontNumber(GAArray::FromObject(stored).GetAt(index)).value_or(0);
  };
  const GRect box{at(0), at(1), at(2), at(3)};
  return box.x0 != box.x1 && box.y0 != box.y1 ? std::optional(box) : std::nullopt;
}

double GOFontResource::GetCapHeight() const {
  // The first height above 0 wins: that of the "M", then the larger part of the displacement of
  // its code, then the top of the font's box. An "M" 662 high gives 662; without a glyph to
  // measure, a code 889 wide gives 889; with no code either, the box 0 -200 1000 900 gives 900.
  // When GetEncoding throws, nothing is kept.
  if (capHeight_) return *capHeight_;
  const GSharedObject<GFEncoding> encoding = GetEncoding();
  GCharCode code;
  encoding->GetCodeForGlyphName(GBuffer("M"), code);
  GFFont font;
  double height = GetFont(font) ? MeasureCapitalM(*encoding, code, font) : 0;
  if (height <= 0 && !code.IsEmpty()) {
    const GPoint displacement = GetDisplacement(code);
    height = std::max(displacement.x, displacement.y);
  }
  return capHeight_.emplace(height > 0 ? height : GetFontBBox().value_or(GRect()).y1);
}

GPoint GOFontResource::GetDisplacement(const GCharCode&) const { return {}; }

// What a font of no kind knows about its codes.

GSharedObject<GFEncoding> GOFontResource::GetEncoding() const {
  // Held while the exception is thrown, so that the failure can tell the font's name.
  const auto context = NameInFailures();
  throw GOSimpleException(GOCode::kFontEncodingMissing);
}

void GOFontResource::SetEncoding(const GSharedObject<GFEncoding>&, bool) {
  throw GOSimpleException(GException::kGeneral);
}
std::int32_t GOFontResource::CheckGlyph(const GCharCode&) const { return GFEncoding::kGlyphUnknown; }
bool GOFontResource::HasUnavailableGlyphs(const GBuffer&) const { return true; }

// The program.

const GFFont& GOFontResource::LoadFont() const {
  // An empty handle is kept as well, so a font without a program is not searched for again until
  // the caches are reset. The reference points into the cache and ends with it, which is why
  // GetFont and GetFontRef give out handles.
  if (font_) return *font_;
  GFFont font;
  GOTryFontStep([&] {
    // The installed fonts are searched just when there is no stream. An embedded program that
    // can't be read leaves the handle empty and is not replaced by an installed one.
    if (GAStream file; GetFontFile(file)) {
      font = GOObjectFactory::GetInstance()->GetEmbeddedFont(file);
    } else if (FindInstalledFont(font)) {
      // Spares IsFontInstalled a search of its own.
      isInstalled_ = true;
    }
  });
  font_ = std::move(font);
  TouchCache();
  return *font_;
}

bool GOFontResource::GetFont(GFFont& font) const {
  // HasFont loads the program, so LoadFont then finds it in the cache. On false the caller's
  // handle is not touched.
  if (!HasFont()) return false;
  font = LoadFont();
  return true;
}

GFFont GOFontResource::GetFontRef() const {
  if (!HasFont()) throw GOSimpleException(GOCode::kFontMetricsMissing);
  return LoadFont();
}

GAStream GOFontResource::FindFontFile(const GADict&) const { return {}; }
bool GOFontResource::FindInstalledFont(GFFont&) const { return false; }

bool GOFontResource::GetFontFile(GAStream& stream) const {
  const auto context = NameInFailures();
  const GAObject descriptor = GetFontDescriptor();
  // Assigned in both cases, so that no earlier stream of the caller's is taken for this font's.
  stream = descriptor.Is(kGADict) ? FindFontFile(GADict::FromObject(descriptor)) : GAStream();
  return stream.IsValid();
}

// Asks for the stream and not for the program: a font whose program can't be read still counts as
// embedded, while HasFont says false.
bool GOFontResource::IsEmbedded() const {
  GAStream file;
  return GetFontFile(file);
}

bool GOFontResource::IsEmbeddedOpenType() const {
  try {
    const GAStream file = GOGetFontStream(GetFontDescriptor(), "FontFile3"_name);
    // The subtype has to be looked at because "FontFile3" can also hold bare CFF data.
    return file.IsValid() && GAIsName(file.GetDict().Get("Subtype"_name), "OpenType"_name);
  } catch (const GAException&) {
    const auto context = NameInFailures();
    throw GOSimpleException(GOCode::kFontEmbedStatus);
  }
}

bool GOFontResource::IsSubset() const {
  const auto context = NameInFailures();
  try {
    const GADict font = GetDictionary();
    if (!IsEmbedded() || font.GetName("Subtype"_name).Equals("Type3"_name)) return false;
    // A tag on one of the names is enough, and the later ones are then not read. The second name
    // differs from the first where a class keeps its descriptor in another dictionary.
    return GOHasSubsetTag(font.Get("BaseFont"_name)) || GOHasSubsetTag(GetDescribedFont().Get("BaseFont"_name)) ||
           GOHasSubsetTag(GOGetFontEntry(GetFontDescriptor(), "FontName"_name));
  } catch (const GAException& failure) {
    // An empty name keeps its own code; other failures of the dictionaries get the one for the
    // subset status.
    if (failure.GetCode() == GOCode::kFontHasNoName) throw;
    throw GOSimpleException(GOCode::kFontSubsetStatus);
  }
}

GOFontResource::EmbeddingState GOFontResource::GetEmbeddingState() const {
  const bool isSubset = IsSubset();
  if (!isSubset && !IsEmbedded()) return kNotEmbedded;
  // OpenType goes before the subset, so a subset in an OpenType file is reported as
  // kEmbeddedOpenType.
  if (IsEmbeddedOpenType()) return kEmbeddedOpenType;
  return isSubset ? kEmbeddedSubset : kEmbeddedWhole;
}

// An alias is a further name of the font that it means.
bool GOFontResource::GoesByName(const GFFont& font) const {
  std::vector<std::string> names;
  font.GetFontNames(names);
  for (std::string& name : names) name = GFNormalizeFontNameUTF8(name);
  const auto isOwn = [&](const std::string& name) {
    return std::find(names.begin(), names.end(), name) != names.end();
  };
  const std::string wanted = GetDisplayName().ToUTF8();
  // The alias is compared as it comes with names that are normalized. It counts just where the
  // codes tell characters, since the font that it means may number its glyphs otherwise.
  return isOwn(GFNormalizeFontNameUTF8(wanted)) ||
         (isOwn(GOGetFontModuleState()->Top()->FindAliasedName(wanted)) && TellsCharacters());
}

GOFontResource::FontSource GOFontResource::GetFontSourceKind() const {
  if (source_) return *source_;
  // A subset is embedded too, so it has to be tested first. A program that is found after both
  // tests is an installed one, and its names tell it from a substitute.
  if (IsSubset()) return source_.emplace(kSourceSubset);
  if (IsEmbedded()) return source_.emplace(kSourceEmbedded);
  GFFont font;
  if (!GetFont(font)) return source_.emplace(kSourceNone);
  return source_.emplace(GoesByName(font) ? kSourceInstalled : kSourceSubstitute);
}

GOFontResource::FontSource GOFontResource::GetFontSource(GString& name) const {
  const FontSource source = GetFontSourceKind();
  // Without a source the name is not read, so a font that lacks both doesn't throw at this point.
  name = source == kSourceNone ? GString() : GetFontName(false);
  return source;
}

bool GOFontResource::IsFontInstalled() const {
  if (isInstalled_) return *isInstalled_;
  GFFont font;
  // Searches for an embedded font too, and into a local handle, so that the program in use stays.
  // A search that fails counts as not installed.
  GOTryFontStep([&] { FindInstalledFont(font); });
  isInstalled_ = !font.IsEmpty();
  TouchCache();
  return *isInstalled_;
}
