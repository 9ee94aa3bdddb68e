/*
 * Runs a change on a placed image once and hands the XObject it made to later placements with an
 * equal key. Change builds the key, looks among the entries kept under the old image, for
 * kConversion then tries an image of equal content, and calls the change itself when neither
 * helps. An old image is listed by its stored length in converted_ only together with an entry in
 * entries_, and the search for a twin relies on that.
 */
#include "PDFObjectActions/support/images/GOVImageMemo.h"

#include <algorithm>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "pdf-core/graph/GAClone.h"

namespace {

// A missing function becomes a null handle, which the comparison of keys takes as like another
// null one only.
GAObject ObjectOfStateFunction(const GSharedObject<GOFunction>& function) {
  return function ? function->GetObject() : GAObject();
}

// IsEqual is reached with two spaces only; a missing one equals nothing but another missing one.
bool AreEqualOrAbsent(const GOColorSpaceRef& a, const GOColorSpaceRef& b) { return a && b ? a->IsEqual(*b) : a == b; }

GOImageConversionKey KeyOfPlacement(const GOImage& placement, GOVImageMemo::Scope scope) {
  // Intent, stencil colour and functions keep their defaults here, so placements that differ only
  // in these share one result.
  if (scope != GOVImageMemo::kSamples) return GOImageConversionKey(placement);
  GOImageConversionKey key;
  key.image = placement.GetImageResource().GetObject();
  key.defaultSpace = placement.GetColorSpaceOverride();
  return key;
}

// Damaged images may tell none.
std::int64_t GetStoredLength(const GOImage& placement) {
  // The length only narrows the search for twins. Images without a usable one all meet under 0,
  // and their contents still decide.
  const GAObject length = placement.GetImageResource().GetDictionary().Get("Length"_name);
  return length.Is(kGANumber) ? GANumber::FromObject(length).GetInt64() : 0;
}

// The result of a conversion, made from the old image, for another that is like the old one and keeps its own soft mask
// and whatever else it refers to. Empty when the conversion made more than samples.
GAObject CopyResultFor(const GAObject& image, const GAObject& old, const GAObject& result) {
  const GADict ofImage = GAStream::FromObject(image).GetDict(), ofOld = GAStream::FromObject(old).GetDict();
  const GADoc doc = image.GetDoc();
  std::vector<GInternedName> taken;
  GADictIterator entries(GAStream::FromObject(result).GetDict());
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    // Only containers can tie the result to the old image; names and numbers come along with the
    // copy.
    if (!value.Is(kGAArray | kGADict | kGAStream)) continue;
    // What equals the old image's value under the same key was not made by the conversion, so the
    // other image's own value replaces it below. A new container is accepted under the three keys
    // named next; under another, such as a new SMask, the caller has to convert for itself.
    if (value.IsEquivalent(ofOld.Get(key))) {
      taken.push_back(key);
    } else if (key != "ColorSpace"_name && key != "Filter"_name && key != "DecodeParms"_name) {
      return {};
    }
  }
  GAShallowCloneStrategy strategy;
  GAObject copy = result;
  copy.ReplaceWithCopy(strategy, doc);
  for (const GInternedName& name : taken) {
    GAObject own = ofImage.Get(name);
    strategy.ResetFirstMapping();
    // A direct value goes in as a copy, while an indirect one is put in as it is, so that the new
    // stream refers to the same object as its own old image.
    if (own.GetKind() == kGADirect) own.ReplaceWithCopy(strategy, doc);
    GAStream::FromObject(copy).GetDict().Put(name, own);
  }
  return copy;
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
  // Both forms of the state get the same length: a single function F becomes F, F, F, F, and none
  // becomes four null handles. Black generation and undercolour removal thus keep their places at
  // the end.
  stateObjects.resize(GOTransparencyState::kTransferFunctionCount, rest);
  stateObjects.push_back(ObjectOfStateFunction(placement.GetBlackGeneration()));
  stateObjects.push_back(ObjectOfStateFunction(placement.GetUndercolorRemoval()));
}

bool GOImageConversionKey::operator==(const GOImageConversionKey& other) const {
  // Each page may have a graphics state of its own with the same functions.
  const auto alike = [](const GAObject& a, const GAObject& b) {
    return a.IsNull() || b.IsNull() ? a.IsNull() == b.IsNull() : a == b || a.IsEquivalent(b);
  };
  // The image goes by its handle, so another one with equal contents doesn't match here.
  // TakeResultOfTwin therefore puts the old image into its copy of the key before it compares.
  return image == other.image && intent == other.intent && stencilColor.Equals(other.stencilColor) &&
         AreEqualOrAbsent(defaultSpace, other.defaultSpace) &&
         std::ranges::equal(stateObjects, other.stateObjects, alike);
}

// Letters that were merged have a copy of their logo each.
bool GOVImageMemo::TakeResultOfTwin(GOImage& placement, const GOImageConversionKey& key,
                                    std::string_view variant) const {
  const auto candidates = converted_.find(GetStoredLength(placement));
  if (candidates == converted_.end()) return false;
  GOImageConversionKey asked = key;
  for (const GAObject& old : candidates->second) {
    asked.image = old;
    const std::vector<Entry>& entries = entries_.at(old);
    const auto known = std::ranges::find_if(
        entries, [&](const Entry& entry) { return entry.variant == variant && entry.key == asked; });
    // Comparing whole images comes last, after the cheaper tests have thrown out what can't fit.
    if (known == entries.end() || known->defaultSpace || !key.image.IsEquivalent(old)) continue;
    const auto& result = static_cast<const GOXObjectResource&>(*known->result);
    const GAObject copy = CopyResultFor(key.image, old, result.GetObject());
    if (!copy.IsValid()) continue;
    placement.SetXObjectResource(
        GSharedObject<GOXObjectResource>(static_cast<GOXObjectResource*>(result.CreateFromObject(copy).Get())));
    // Entries with a Default space were passed over above, so an empty override is the state in
    // which the first placement ended.
    placement.SetColorSpaceOverride({});
    if (known->lostTransfers) placement.SetTransferFunctions({});
    return true;
  }
  return false;
}

bool GOVImageMemo::Change(GOImageInterface& image, const std::function<bool()>& change, Scope scope,
                          std::string_view variant) {
  const GADoc& doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
  const auto succeeds = [&] {
    {
      const GAKeepModifiedScope unmodified(doc);  // a failure may leave objects that nobody refers to
      if (!change()) return false;
    }
    // This stands outside the inner block, so that the scope has ended before the flag is set.
    doc.SetModified(true);
    return true;
  };
  auto* const placement = dynamic_cast<GOImage*>(&image.AsElement());
  if (!placement) return succeeds();
  // The key has to be taken before the change, which may give the placement another resource.
  GOImageConversionKey key = KeyOfPlacement(*placement, scope);
  if (const auto known = entries_.find(key.image); known != entries_.end()) {
    for (const Entry& entry : known->second) {
      if (entry.variant != variant || entry.key != key) continue;
      placement->SetXObjectResource(GSharedObject(static_cast<GOXObjectResource*>(entry.result.Get())));
      placement->SetColorSpaceOverride(entry.defaultSpace);
      // Entries of kSamples, and of images that are no stencils, hold an empty colour, and the
      // placement then keeps its own.
      if (entry.stencilColor.HasColorSpace()) placement->SetMaskColor(entry.stencilColor);
      if (entry.lostTransfers) placement->SetTransferFunctions({});
      return true;
    }
  }

  // Asked beforehand, since afterwards an empty list could not tell lost functions from ones that
  // never were there.
  const bool hadTransfers = !placement->GetTransferFunctions().IsEmpty();
  const bool isSharing = scope == kConversion && !placement->IsImageMask();
  const std::int64_t length = isSharing ? GetStoredLength(*placement) : 0;
  const bool hasTwin = isSharing && TakeResultOfTwin(*placement, key, variant);
  // A twin's result takes the place of the change but still goes on to be stored, so further
  // placements of this image find it in the first lookup.
  if (!hasTwin && !succeeds()) return false;
  const GSharedObject<GOXObjectResource>& result = placement->GetXObjectResource();
  // The colour of a stencil is no work worth keeping, and one stencil may be painted in thousands.
  if (result->GetObject() == key.image) return true;
  if (isSharing && !hasTwin) {
    constexpr std::size_t kMostOfALength = 8;
    std::vector<GAObject>& alike = converted_[length];
    // A ninth image of one length is converted and gets its entry as usual, but is not offered to
    // others as a twin.
    if (alike.size() < kMostOfALength) alike.push_back(key.image);
  }
  const bool withColors = scope != kSamples;
  // The entries are looked up in a statement of their own, because the next one moves the key
  // away.
  std::vector<Entry>& entries = entries_[key.image];
  entries.push_back({std::move(key), std::string(variant), result, placement->GetColorSpaceOverride(),
                     withColors && placement->IsImageMask() ? placement->GetMaskColor() : GOColor(),
                     withColors && hadTransfers && placement->GetTransferFunctions().IsEmpty()});
  return true;
}
