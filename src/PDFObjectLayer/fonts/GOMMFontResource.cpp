/*
 * Handles fonts whose name carries the design of an instance. The name is split into a family and
 * axis values; the family alone is shown to users, and both together are used to find an installed
 * font.
 */
#include "PDFObjectLayer/fonts/GOMMFontResource.h"

#include <charconv>

#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "pdf-core/objects/GADoc.h"

void GOMMFontResource::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitMMFont(*this); });
}

// "Family_367_400_" gives the family "Family", "Weight" 367 and "Width" 400. The last underscore
// ends the name, so the other two axes get no entry at all. A name without underscores is all
// family.
void GOMMFontResource::ParseInstanceName(GBuffer& family, GOFontDesign& design) const {
  GBuffer bytes;
  GetRawFontName(bytes, true);
  const std::string_view name = bytes.View();
  std::size_t at = name.find('_');
  family = GBuffer(name.substr(0, at));
  design.values.clear();
  for (const char* axis : {"Weight", "Width", "Optical-Size", "Style"}) {
    if (at == name.npos || at + 1 == name.size()) break;
    // A plus sign is skipped because from_chars accepts only a minus; it stops by itself at the
    // next underscore.
    const std::string_view number = name.substr(at + (name[at + 1] == '+' ? 2 : 1));
    std::from_chars(number.data(), number.data() + number.size(), design.values[axis]);  // stays 0 without digits
    at = name.find('_', at + 1);
  }
}

GString GOMMFontResource::GetDisplayName() const {
  GBuffer family;
  GOFontDesign design;
  ParseInstanceName(family, design);
  return GODecodeFontName(family);
}

bool GOMMFontResource::FindInstalledFont(GFFont& font) const {
  GBuffer family;
  GOFontDesign design;
  ParseInstanceName(family, design);
  return GOObjectFactory::GetInstance()->FindFontByName(GODecodeFontName(family), GOFontResourceKind::kMultipleMaster,
                                                        font, kGOUseAny, &design);
}

GOFontResource::Finish GOMMFontResource::PrepareForProgram(const GFFont&, Origin) {
  // The change is handed back as a step to run later; the lambda holds its own dictionary handle
  // for that.
  return [font = GetDictionary()] { font.Put("Subtype"_name, GAName(font.GetDoc(), "Type1"_name)); };
}
