/*
 * Checks composite fonts for a usable CMap and, in the second class, for a stated CID to glyph
 * mapping. Both are called per text with its font and return early for fonts of other kinds. The
 * first class goes through a memo keyed by font, so FindFaults depends on nothing but the font and
 * the mode, and each text then reports the faults listed for its font.
 */
#include "PDFObjectActions/checks/fonts/GOVCheckType0CMap.h"

#include <string_view>

#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

bool NamesIdentityCMap(const GAObject& object) {
  return GAIsName(object, "Identity-H"_name) || GAIsName(object, "Identity-V"_name);
}

// By ISO 32000-1, table 118.
bool NamesStandardCMap(const GAObject& object) {
  // Each name stands between spaces and the search pads the wanted name in the same way, so only
  // whole names match: "H" is found as " H ", not inside "GBK-EUC-H". The spaces at both ends of
  // the list must stay.
  constexpr std::string_view kNames =
      " GB-EUC-H GB-EUC-V GBpc-EUC-H GBpc-EUC-V GBK-EUC-H GBK-EUC-V GBKp-EUC-H GBKp-EUC-V GBK2K-H GBK2K-V"
      " UniGB-UCS2-H UniGB-UCS2-V UniGB-UTF16-H UniGB-UTF16-V B5pc-H B5pc-V HKscs-B5-H HKscs-B5-V ETen-B5-H ETen-B5-V"
      " ETenms-B5-H ETenms-B5-V CNS-EUC-H CNS-EUC-V UniCNS-UCS2-H UniCNS-UCS2-V UniCNS-UTF16-H UniCNS-UTF16-V"
      " 83pv-RKSJ-H 90ms-RKSJ-H 90ms-RKSJ-V 90msp-RKSJ-H 90msp-RKSJ-V 90pv-RKSJ-H Add-RKSJ-H Add-RKSJ-V EUC-H EUC-V"
      " Ext-RKSJ-H Ext-RKSJ-V H V UniJIS-UCS2-H UniJIS-UCS2-V UniJIS-UCS2-HW-H UniJIS-UCS2-HW-V UniJIS-UTF16-H"
      " UniJIS-UTF16-V KSC-EUC-H KSC-EUC-V KSCms-UHC-H KSCms-UHC-V KSCms-UHC-HW-H KSCms-UHC-HW-V KSCpc-EUC-H"
      " UniKS-UCS2-H UniKS-UCS2-V UniKS-UTF16-H UniKS-UTF16-V ";
  return object.Is(kGAName) &&
         kNames.find(" " + GAName::FromObject(object).GetName().GetText().ToStdString() + " ") != kNames.npos;
}

bool HaveOneCollection(const GADict& cmap, const GADict& cidFont) {
  // Supplement is left out of the comparison, so a differing supplement number alone is no fault.
  const GADict a = cmap.GetDict("CIDSystemInfo"_name), b = cidFont.GetDict("CIDSystemInfo"_name);
  const auto agree = [&](const GInternedName& key) {
    return a.GetString(key).GetBytes() == b.GetString(key).GetBytes();
  };
  return agree("Registry"_name) && agree("Ordering"_name);
}

}  // namespace

GOVCheckType0CMap::GOVCheckType0CMap(Mode mode) : GOVClass({.id = 4601, .name = kName}), mode_(mode) { Ready(); }

GTable<GText> GOVCheckType0CMap::FindFaults(const GOType0FontResource& font) const {
  GTable<GText> faults;
  const GAObject encoding = font.GetDictionary().Get("Encoding"_name);
  if (!encoding.Is(kGAStream)) {
    // An Encoding that is no stream is faulted by mode; kConsistency never faults it. Identity
    // names pass in every mode.
    const bool mustBeEmbedded = mode_ == kEmbedding || mode_ == kEmbeddingAndConsistency ||
                                (mode_ == kStandardAndConsistency && !NamesStandardCMap(encoding));
    if (mustBeEmbedded && !NamesIdentityCMap(encoding)) faults.Append(kNotEmbedded);
  } else if (mode_ >= kEmbeddingAndConsistency && mode_ <= kStandardAndConsistency) {
    // A CMap built on an identity one through UseCMap skips the collection test but still has its
    // writing mode compared.
    const GADict cmap = GAStream::FromObject(encoding).GetDict();
    if (!NamesIdentityCMap(cmap.Get("UseCMap"_name)) && !HaveOneCollection(cmap, font.GetDescendantFont()))
      faults.Append(kOtherCollection);
    // A missing WMode counts as 0, which is horizontal.
    if (GOAsFontNumber(cmap.Get("WMode"_name)).value_or(0) != (font.IsVertical() ? 1 : 0))
      faults.Append(kOtherWritingMode);
  }
  return faults;
}

void GOVCheckType0CMap::CheckFontOfText(GOTextBase&, GOFontResource& font) {
  // This test must come before the static_cast below.
  if (font.GetFontKind() != GOFontResource::kType0) return;
  for (const GText& fault : faults_->Get(font, [&] { return FindFaults(static_cast<GOType0FontResource&>(font)); }))
    Report(fault, font);
}

void GOVCheckType2CIDToGIDMap::CheckFontOfText(GOTextBase&, GOFontResource& font) {
  if (font.GetFontKind() != GOFontResource::kType0 || GOVGetBaseFontKind(font) != GOFontResource::kTrueType) return;
  const GAObject map = static_cast<GOType0FontResource&>(font).GetDescendantFont().Get("CIDToGIDMap"_name);
  // A missing entry is reported, and so is any name but Identity.
  if (!map.Is(kGAStream) && !GAIsName(map, "Identity"_name)) Report(font);
}

const GOVRegistration<GOVCheckType0CMap> kRegisterCheckType0CMap;
const GOVRegistration<GOVCheckType2CIDToGIDMap> kRegisterCheckType2CIDToGIDMap;
