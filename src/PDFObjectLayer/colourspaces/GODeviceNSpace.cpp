/*
 * Reads a DeviceN space from its PDF array and makes colour values that fit it. The names array
 * decides the component count, which is cached until the names change, and AdoptValue and
 * CreateDefaultValue go by that count. Colorant spaces come from the attributes, where whatever is
 * absent or unreadable counts as missing.
 */
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"

#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/objects/GAObjectUtilities.h"

void GODeviceNSpace::Accept(GOVisitor& visitor) {
  const GOContextGuard guard = GOContextGuard::GOContextGuardDeviceN(*this);
  GOSpecialColorSpace::Accept(visitor);
}

// Works on a copy of the names, so a replacement may change the space meanwhile. Colorants without
// a Separation space are passed over.
void GODeviceNSpace::VisitParts(GOVisitor& visitor) {
  for (const GBuffer& name : GetColorantNames()) {
    if (const GOColorSpaceRef colorant = GetColorantSpace(name)) {
      visitor.GetProcessingStrategy().ReplaceObject(colorant.Get(), visitor);
    }
  }
}

std::int32_t GODeviceNSpace::GetComponentCount() const {
  if (count_ == 0) {
    count_ = GOFailingAs(GOCode::kGetComponentCount, [&] { return GetArray().GetArrayAt(kNamesAt).GetCount(); });
  }
  return count_;
}

// Gives null for no value or a wrong count. With three names, a three-component value of another
// kind is rebuilt as a GOColorNValue, and one with four is refused.
std::unique_ptr<GOColorValue> GODeviceNSpace::AdoptValue(std::unique_ptr<GOColorValue> value) const {
  if (!value || value->GetComponentCount() != GetComponentCount()) return nullptr;
  return value->GetKind() == GOColorValue::kN ? std::move(value) : std::make_unique<GOColorNValue>(value->View());
}

std::unique_ptr<GOColorValue> GODeviceNSpace::CreateDefaultValue() const {
  GTable<double> tints;
  for (std::int32_t i = 0; i < GetComponentCount(); ++i) tints.Append(1);
  return std::make_unique<GOColorNValue>(std::move(tints));
}

GTable<GBuffer> GODeviceNSpace::GetColorantNames() const {
  return GOFailingAs(GOCode::kGetColorantNames, [&] {
    const GAArray array = GetArray().GetArrayAt(kNamesAt);
    GTable<GBuffer> names;
    for (std::int32_t i = 0; i < array.GetCount(); ++i) names.Append(array.GetNameAt(i).GetName().GetText());
    return names;
  });
}

void GODeviceNSpace::SetColorantNames(const GTable<GBuffer>& names) {
  count_ = 0;
  GOFailingAs(GOCode::kSetColorantNames, [&] {
    const GADoc doc = GetObject().GetDoc();
    // Fills a new array instead of changing the old one, which may also serve as the printing
    // order.
    const GAArray array(doc, GOMemberKind(GetObject()));
    for (const GBuffer& name : names) array.Append(GAName(doc, name, GOMemberKind(array)));
    GetArray().SetAt(kNamesAt, array);
  });
}

// Null if the entry is missing, is no array or describes a space of another family than
// Separation.
GOColorSpaceRef GODeviceNSpace::GetColorantSpace(const GBuffer& name) const {
  const GAObject colorants = GetColorants();
  if (!colorants.Is(kGADict)) return {};
  const GAObject entry = GADict::FromObject(colorants).Get(GInternedName(name));
  const GOColorSpaceRef space = entry.Is(kGAArray) ? GOObjectFactory::GetInstance()->CreateColorSpace(entry) : nullptr;
  return space && space->GetFamily() == kSeparation ? space : nullptr;
}

GAObject GODeviceNSpace::GetAttribute(const GInternedName& key) const {
  try {
    const GAArray array = GetArray();
    // A longer or shorter array has no attributes here, even if a dictionary stands in it.
    if (array.GetCount() == kAttributesAt + 1) return array.GetDictAt(kAttributesAt).Get(key);
  } catch (const GAException&) {
    // The space paints without its attributes.
  }
  return GANull();
}

bool GODeviceNSpace::IsNChannel() const { return GAIsName(GetAttribute("Subtype"_name), "NChannel"_name); }
