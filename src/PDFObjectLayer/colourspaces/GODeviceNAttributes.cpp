/*
 * Edits the names and attributes of a DeviceN space in place. A colorant's name can stand in the
 * names array, the printing order, its Separation array and the keys of several dictionaries, so
 * RenameColorants changes them together; ReplaceColorants and RenameProcessComponents build a
 * rename table and hand it over. RemoveNChannelInfo starts with RemoveProcessInfo and goes no
 * further if that finds process colours that are not CMYK.
 */
#include <algorithm>
#include <utility>
#include <vector>

#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

constexpr std::int32_t kProcessColorantCount = std::size(GOColorantNames::kProcess);

// The null object where there is no dictionary.
GAObject GetEntryOf(const GAObject& dict, const GInternedName& key) {
  return dict.Is(kGADict) ? GADict::FromObject(dict).Get(key) : GANull();
}

void SetNameAt(const GAArray& array, std::int32_t index, const GBuffer& name) {
  array.SetAt(index, GAName(array.GetDoc(), name, GOMemberKind(array)));
}

// Looks up each entry once by its old name, so a swap works: with A to B and B to A, [A, B]
// becomes [B, A]. A match counts as a change even if both names are equal.
bool RenameInList(const GAArray& names, const GOColorantRenames& renames) {
  bool changed = false;
  for (std::int32_t i = 0; i < names.GetCount(); ++i) {
    const GBuffer* name = renames.Find(names.GetNameAt(i).GetName().GetText());
    if (name) SetNameAt(names, i, *name);
    changed |= name != nullptr;
  }
  return changed;
}

bool RemoveEntry(const GADict& dict, const GInternedName& key) {
  if (!dict.Contains(key)) return false;
  dict.Remove(key);
  return true;
}

}  // namespace

// Takes out all the entries first and puts them back under their new keys afterwards. Done one by
// one, a swap of A and B would put A's value on B before B's own was read.
bool GODeviceNSpace::MoveDictKeys(const GADict& dict, const GOColorantRenames& renames) {
  std::vector<std::pair<GInternedName, GAObject>> moved;
  for (const auto& rename : renames) {
    const GInternedName key(rename.key);
    GAObject value = dict.Get(key);
    if (value.IsNull()) continue;
    // A direct object can't go into a second place, so a copy moves.
    value.CopyIntoDoc(dict.GetDoc(), dict.IsInline());
    dict.Remove(key);
    moved.emplace_back(GInternedName(rename.value), value);
  }
  for (const auto& [key, value] : moved) dict.Put(key, value);
  return !moved.empty();
}

bool GODeviceNSpace::RenameColorants(const GOColorantRenames& renames) {
  count_ = 0;
  return GOFailingAs(GOCode::kSetColorantNames, [&] {
    const GAObject colorants = GetColorants(), hints = GetMixingHints();
    // Finds the Separation arrays by their old names, so it must run before the names array and
    // the keys of "Colorants" change.
    for (const GBuffer& old : GetColorantNames()) {
      const GBuffer* name = renames.Find(old);
      const GAObject separation = GetEntryOf(colorants, GInternedName(old));
      if (name && !separation.IsNull()) SetNameAt(GAArray::FromObject(separation), kNamesAt, *name);
    }
    // One object may serve as the names and as the printing order.
    const GAArray names = GetArray().GetArrayAt(kNamesAt);
    bool changed = RenameInList(names, renames);
    // A second pass over a shared list would undo a swap: [A, B] becomes [B, A], then [A, B]
    // again.
    if (const GAObject order = GetEntryOf(hints, "PrintingOrder"_name); !order.IsNull() && order != names) {
      changed |= RenameInList(GAArray::FromObject(order), renames);
    }
    if (colorants.Is(kGADict)) changed |= MoveDictKeys(GADict::FromObject(colorants), renames);
    for (const GInternedName& key : {"Solidities"_name, "DotGain"_name}) {
      if (const GAObject values = GetEntryOf(hints, key); !values.IsNull()) {
        changed |= MoveDictKeys(GADict::FromObject(values), renames);
      }
    }
    return changed;
  });
}

void GODeviceNSpace::ReplaceColorants(const GDict<GBuffer, GSharedObject<GOSeparationSpace>>& replacements) {
  GOColorantRenames renames;
  for (const auto& entry : replacements) {
    if (entry.value) renames.Put(entry.key, entry.value->GetColorantName());
  }
  // The rename comes first because it moves the old description along with the name. In the other
  // order, replacing A by B would store B's new description and then overwrite it with the one
  // moved from A.
  RenameColorants(renames);
  for (const auto& entry : replacements) {
    if (entry.value) AddColorant(*entry.value);
  }
}

void GODeviceNSpace::AddColorant(const GOSeparationSpace& colorant) {
  GOFailingAs(GOCode::kSetColorantSpace, [&] {
    const GInternedName name(colorant.GetColorantName());
    const GAArray array = GetArray();
    const GADoc doc = array.GetDoc();
    const std::int32_t kind = array.IsInline() ? kGAInline : kGAIndirect;
    if (array.GetCount() <= kAttributesAt) array.SetAt(kAttributesAt, GADict(doc, kind));
    const GADict attributes = array.GetDictAt(kAttributesAt);
    if (attributes.Get("Colorants"_name).IsNull()) attributes.Put("Colorants"_name, GADict(doc, kind));
    GAObject separation = colorant.GetObject();
    separation.CopyIntoDoc(doc, array.IsInline());
    attributes.GetDict("Colorants"_name).Put(name, separation);
  });
}

// The names array keeps the colorant, so the component count stays the same. Without a "Colorants"
// dictionary nothing happens.
void GODeviceNSpace::RemoveColorant(const GBuffer& name) {
  if (const GAObject colorants = GetColorants(); colorants.Is(kGADict)) {
    GADict::FromObject(colorants).Remove(GInternedName(name));
  }
}

bool GODeviceNSpace::HasNonTrivialProcess() const {
  const GAObject space = GetEntryOf(GetProcess(), "ColorSpace"_name);
  if (space.IsNull()) return false;
  const GAObject components = GetEntryOf(GetProcess(), "Components"_name);
  // Any process space other than the plain name DeviceCMYK counts, and so does DeviceCMYK without
  // an array of components. The order matters too: place i must hold kProcess[i].
  if (!GAIsName(space, "DeviceCMYK"_name) || !components.Is(kGAArray)) return true;
  for (std::int32_t i = 0; i < kProcessColorantCount; ++i) {
    if (!GAIsName(GAArray::FromObject(components).GetAt(i), GInternedName(GOColorantNames::kProcess[i]))) return true;
  }
  return false;
}

void GODeviceNSpace::ConvertNChannelToDeviceN() {
  GOFailingAs(GOCode::kSetNChannel, [&] {
    const GAArray array = GetArray();
    if (array.GetCount() != kAttributesAt + 1) return;
    const GADict attributes = array.GetDictAt(kAttributesAt);
    if (attributes.Contains("Subtype"_name) && attributes.GetName("Subtype"_name).Equals("NChannel"_name)) {
      attributes.Put("Subtype"_name, GAName(array.GetDoc(), "DeviceN"_name, GOMemberKind(attributes)));
    }
  });
}

GODeviceNSpace::Removal GODeviceNSpace::RemoveProcessInfo() {
  if (!IsNChannel()) return kNothingToRemove;
  const GAObject process = GetProcess();
  const GAObject object = GetEntryOf(process, "ColorSpace"_name);
  bool isCMYK = GAIsName(object, "DeviceCMYK"_name);
  if (!object.Is(kGAName)) {
    // A missing or malformed space gives kNothingToRemove. An array space passes as CMYK only if
    // it is ICC-based with DeviceCMYK as its alternate; others, like the name DeviceRGB, give
    // kNotCMYK.
    if (!object.Is(kGAArray) || !GAArray::FromObject(object).GetAt(0).Is(kGAName)) return kNothingToRemove;
    const GOColorSpaceRef space = GOObjectFactory::GetInstance()->CreateColorSpace(object);
    const GOICCSpace* icc = space ? space->As<GOICCSpace>() : nullptr;
    const GOColorSpaceRef alternate = icc ? icc->GetAlternateSpace() : nullptr;
    isCMYK = alternate && alternate->GetFamily() == kDeviceCMYK;
  }
  if (!isCMYK) return kNotCMYK;
  // Must precede the removal, since the old names are read from "Process" itself.
  RenameProcessComponents(GADict::FromObject(process));
  GetArray().GetDictAt(kAttributesAt).Remove("Process"_name);
  return kRemoved;
}

// Pairs the name at place i with kProcess[i]. The components array itself keeps the old names.
void GODeviceNSpace::RenameProcessComponents(const GADict& process) {
  const GAObject components = process.Get("Components"_name);
  if (!components.Is(kGAArray)) return;
  GOColorantRenames renames;
  for (std::int32_t i = 0; i < kProcessColorantCount; ++i) {
    renames.Put(GAArray::FromObject(components).GetNameAt(i).GetName().GetText(),
                GBuffer(GOColorantNames::kProcess[i]));
  }
  RenameColorants(renames);
}

GODeviceNSpace::Removal GODeviceNSpace::RemoveNChannelInfo() {
  const Removal process = RemoveProcessInfo();
  const GAObject entry = GetArray().GetAt(kAttributesAt);
  // After kNotCMYK the attributes stay untouched. After kNothingToRemove the work goes on, so a
  // space that is not NChannel still loses its process entry and mixing hints, without a renaming.
  if (process == kNotCMYK || !entry.Is(kGADict)) return process;
  const GADict attributes = GADict::FromObject(entry);
  bool removed = RemoveEntry(attributes, "Process"_name);
  removed |= RemoveEntry(attributes, "MixingHints"_name);
  if (GAIsName(attributes.Get("Subtype"_name), "NChannel"_name)) removed |= RemoveEntry(attributes, "Subtype"_name);
  return removed ? kRemoved : process;
}
