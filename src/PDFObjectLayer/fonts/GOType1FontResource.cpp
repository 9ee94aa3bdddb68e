/*
 * Does what is particular to a Type 1 font: it finds an installed or standard font by name, lets a
 * standard font keep its codes, and reads and writes the descriptor's list of glyph names. The
 * list is parsed once and cached; a missing one is cached as null and not sought again. Subsetting
 * writes the list anew and drops the cached one.
 */
#include "PDFObjectLayer/fonts/GOType1FontResource.h"

#include "FontLayer/fonts/GFFontNames.h"
#include "FontLayer/subsetting/GFSubsetter.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"

void GOType1FontResource::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitType1Font(*this); });
}

bool GOType1FontResource::FindInstalledFont(GFFont& font) const {
  return GOObjectFactory::GetInstance()->FindFontByName(GetFontName(true), GOFontResourceKind::kType1, font);
}

bool GOType1FontResource::IsStandardFont() const { return GOIsStandardFontName(FindFontName()); }

void GOType1FontResource::ReadSimpleEncoding(GFEncodingSimple& encoding) const {
  GOSimpleFontResource::ReadSimpleEncoding(encoding);
  // Comes after the base class has filled the encoding, since it works on that result.
  if (IsStandardFont()) KeepStandardCodes(encoding);
}

void GOType1FontResource::ResetCaches() {
  charSet_.reset();
  GOSimpleFontResource::ResetCaches();
}

void GOType1FontResource::ShareCaches(const GOFontResource& original) {
  charSet_ = static_cast<const GOType1FontResource&>(original).charSet_;
  GOSimpleFontResource::ShareCaches(original);
}

// No string gives null, an empty one an empty set, and "/A /B" gives A and B. After the last name
// the end is npos, which ends the loop.
std::shared_ptr<const GOType1FontResource::CharSet> GOType1FontResource::GetCharSet() const {
  if (charSet_) return *charSet_;
  std::shared_ptr<CharSet> names;
  if (const GAObject stored = GOGetFontEntry(GetFontDescriptor(), "CharSet"_name); stored.Is(kGAString)) {
    names = std::make_shared<CharSet>();
    const std::string_view text = GAString::FromObject(stored).GetBytes().View();
    constexpr std::string_view kSeparators = "/ \t\r\n\f";  // long lists come in lines
    for (std::size_t start = 0; (start = text.find_first_not_of(kSeparators, start)) != text.npos;) {
      const std::size_t end = text.find_first_of(kSeparators, start);
      names->emplace(text.substr(start, end - start));
      start = end;
    }
  }
  charSet_ = names;
  TouchCache();
  return names;
}

void GOType1FontResource::OnSubset(const GFSubsetterBase& subsetter) {
  const GFFont& font = subsetter.GetFont();
  const std::int32_t mode = GetSimpleEncoding()->GetGlyphLookupMode();
  CharSet names;
  GBuffer name, text;
  for (std::int32_t gid = 0; gid < font.GetGlyphCount(); ++gid) {
    // ISO 32000-1, table 122: ".notdef" is not listed.
    if (subsetter.IsGlyphKept(gid) && font.GetGlyphNameForGID(gid, mode, name) && name != ".notdef") names.insert(name);
  }
  // The set is sorted and free of duplicates, so the same glyphs give the same text and an
  // unchanged entry is left alone.
  for (const GBuffer& kept : names) {
    text.AppendByte('/');
    text.AppendBuffer(kept);
  }
  GetFontDescriptorDict().PutStringIfChanged("CharSet"_name, text);
  charSet_.reset();
}
