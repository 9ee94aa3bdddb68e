#include "PDFObjectActions/checks/fonts/GOVCheckType0CMap.h"

#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

bool NamesIdentityCMap(const GAObject& object) {
  return GAIsName(object, "Identity-H"_name) || GAIsName(object, "Identity-V"_name);
}

bool HaveOneCollection(const GADict& cmap, const GADict& cidFont) {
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
    if ((mode_ == kEmbedding || mode_ == kEmbeddingAndConsistency) && !NamesIdentityCMap(encoding))
      faults.Append(kNotEmbedded);
  } else if (mode_ == kEmbeddingAndConsistency || mode_ == kConsistency) {
    const GADict cmap = GAStream::FromObject(encoding).GetDict();
    if (!NamesIdentityCMap(cmap.Get("UseCMap"_name)) && !HaveOneCollection(cmap, font.GetDescendantFont()))
      faults.Append(kOtherCollection);
    if (GOAsFontNumber(cmap.Get("WMode"_name)).value_or(0) != (font.IsVertical() ? 1 : 0))
      faults.Append(kOtherWritingMode);
  }
  return faults;
}

void GOVCheckType0CMap::CheckFontOfText(GOTextBase&, GOFontResource& font) {
  if (font.GetFontKind() != GOFontResource::kType0) return;
  for (const GText& fault : faults_->Get(font, [&] { return FindFaults(static_cast<GOType0FontResource&>(font)); }))
    Report(fault, font);
}

void GOVCheckType2CIDToGIDMap::CheckFontOfText(GOTextBase&, GOFontResource& font) {
  if (font.GetFontKind() != GOFontResource::kType0 || GOVGetBaseFontKind(font) != GOFontResource::kTrueType) return;
  const GAObject map = static_cast<GOType0FontResource&>(font).GetDescendantFont().Get("CIDToGIDMap"_name);
  if (!map.Is(kGAStream) && !GAIsName(map, "Identity"_name)) Report(font);
}

const GOVRegistration<GOVCheckType0CMap> kRegisterCheckType0CMap;
const GOVRegistration<GOVCheckType2CIDToGIDMap> kRegisterCheckType2CIDToGIDMap;
