#include "PDFObjectActions/support/images/GOVImageMemo.h"

#include <algorithm>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/images/GOImage.h"

namespace {

GAObject ObjectOfStateFunction(const GSharedObject<GOFunction>& function) {
  return function ? function->GetObject() : GAObject();
}

bool AreEqualOrAbsent(const GOColorSpaceRef& a, const GOColorSpaceRef& b) { return a && b ? a->IsEqual(*b) : a == b; }

GOImageConversionKey KeyOfPlacement(const GOImage& placement, GOVImageMemo::Scope scope) {
  if (scope == GOVImageMemo::kColors) return GOImageConversionKey(placement);
  GOImageConversionKey key;
  key.image = placement.GetImageResource().GetObject();
  key.defaultSpace = placement.GetColorSpaceOverride();
  return key;
}

}  // namespace

GOImageConversionKey::GOImageConversionKey(const GOImage& placement)
    : image(placement.GetImageResource().GetObject()),
      defaultSpace(placement.GetColorSpaceOverride()),
      intent(placement.GetRenderingIntent()),
      stencilColor(placement.IsImageMask() ? placement.GetMaskColor() : GOColor()) {
  for (const auto& transfer : placement.GetTransferFunctions()) stateObjects.push_back(ObjectOfStateFunction(transfer));
  // One function serves all components, which the first of four does not.
  const GAObject rest = stateObjects.size() == 1 ? stateObjects[0] : GAObject();
  stateObjects.resize(GOTransparencyState::kTransferFunctionCount, rest);
  stateObjects.push_back(ObjectOfStateFunction(placement.GetBlackGeneration()));
  stateObjects.push_back(ObjectOfStateFunction(placement.GetUndercolorRemoval()));
}

bool GOImageConversionKey::operator==(const GOImageConversionKey& other) const {
  // Each page may have a graphics state of its own with the same functions.
  const auto alike = [](const GAObject& a, const GAObject& b) {
    return a.IsNull() || b.IsNull() ? a.IsNull() == b.IsNull() : a == b || a.IsEquivalent(b);
  };
  return image == other.image && intent == other.intent && stencilColor.Equals(other.stencilColor) &&
         AreEqualOrAbsent(defaultSpace, other.defaultSpace) &&
         std::ranges::equal(stateObjects, other.stateObjects, alike);
}

bool GOVImageMemo::Change(GOImageInterface& image, const std::function<bool()>& change, Scope scope,
                          std::string_view variant) {
  const GADoc& doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
  const auto succeeds = [&] {
    {
      const GAKeepModifiedScope unmodified(doc);  // a failure may leave objects that nobody refers to
      if (!change()) return false;
    }
    doc.SetModified(true);
    return true;
  };
  auto* const placement = dynamic_cast<GOImage*>(&image.AsElement());
  if (!placement) return succeeds();
  GOImageConversionKey key = KeyOfPlacement(*placement, scope);
  if (const auto known = entries_.find(key.image); known != entries_.end()) {
    for (const Entry& entry : known->second) {
      if (entry.variant != variant || entry.key != key) continue;
      placement->SetXObjectResource(GSharedObject(static_cast<GOXObjectResource*>(entry.result.Get())));
      placement->SetColorSpaceOverride(entry.defaultSpace);
      if (entry.stencilColor.HasColorSpace()) placement->SetMaskColor(entry.stencilColor);
      if (entry.lostTransfers) placement->SetTransferFunctions({});
      return true;
    }
  }

  const bool hadTransfers = !placement->GetTransferFunctions().IsEmpty();
  if (!succeeds()) return false;
  const GSharedObject<GOXObjectResource>& result = placement->GetXObjectResource();
  // The colour of a stencil is no work worth keeping, and one stencil may be painted in thousands.
  if (result->GetObject() == key.image) return true;
  const bool withColors = scope == kColors;
  std::vector<Entry>& entries = entries_[key.image];
  entries.push_back({std::move(key), std::string(variant), result, placement->GetColorSpaceOverride(),
                     withColors && placement->IsImageMask() ? placement->GetMaskColor() : GOColor(),
                     withColors && hadTransfers && placement->GetTransferFunctions().IsEmpty()});
  return true;
}
