/*
 * Gives TrueType fonts their own rules for finding a program, embedded or installed, and for the
 * descriptor's symbolic flags; the rest is left to the base class.
 */
#include "PDFObjectLayer/fonts/GOTrueTypeFontResource.h"

#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "pdf-core/objects/GAObjectUtilities.h"

void GOTrueTypeFontResource::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitTrueTypeFont(*this); });
}

bool GOTrueTypeFontResource::IsEveryGlyphEncoded() const {
  return !HasFlags(kSymbolic) && GOSimpleFontResource::IsEveryGlyphEncoded();
}

bool GOTrueTypeFontResource::FindInstalledFont(GFFont& font) const {
  return GOObjectFactory::GetInstance()->FindFontByName(GetFontName(true), GOFontResourceKind::kTrueType, font);
}

GAStream GOTrueTypeFontResource::FindFontFile(const GADict& descriptor) const {
  const GAStream file = GOGetFontStream(descriptor, "FontFile3"_name);
  // FontFile3 counts only with the subtype OpenType; with another, such as Type1C, the search goes
  // on to FontFile2.
  if (file.IsValid() && GAIsName(file.GetDict().Get("Subtype"_name), "OpenType"_name)) return file;
  return GOGetFontStream(descriptor, "FontFile2"_name);
}

void GOTrueTypeFontResource::SetSymbolic(bool symbolic) {
  if (HasFlags(kSymbolic) == symbolic) return;
  const auto flags = static_cast<std::uint32_t>(GetFontDescriptorDict().GetNumber("Flags"_name).GetInt64());
  SetFlags((flags & ~(kSymbolic | kNonsymbolic)) | (symbolic ? kSymbolic : kNonsymbolic));
  // Comes after the flags are written, since what was cached under the old ones may no longer
  // hold.
  ResetCaches();
}
