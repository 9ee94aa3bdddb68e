/*
 * Sorts colour spaces into kinds, which tell device, calibrated and Lab spaces from those with an
 * ICC profile. One table gives each kind its stored name, its word for messages and the family to
 * compare. The functions match a space against a list of kinds, build such lists, put them into
 * words and declare them as check boxes.
 */
#include "PDFObjectActions/support/GOColorSpaceKinds.h"

#include <algorithm>

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"

namespace {

struct ColorSpaceKindRow {
  const char* name;
  GText word;
  GOColorSpaceResource::ColorSpaceType family;
};

// The kind is the index of its row, so the order has to follow the enumeration. Tagged rows hold
// the family of the alternate space, which is why families occur twice.
const ColorSpaceKindRow kColorSpaceKindRows[] = {
    {"DeviceCMYK", {4310891, "Device CMYK"}, GOColorSpaceResource::kDeviceCMYK},
    {"DeviceGray", {4310892, "Device gray"}, GOColorSpaceResource::kDeviceGray},
    {"DeviceRGB", {4310893, "Device RGB"}, GOColorSpaceResource::kDeviceRGB},
    {"ICCTaggedGray", {4310895, "ICC tagged gray"}, GOColorSpaceResource::kDeviceGray},
    {"ICCTaggedRGB", {4310896, "ICC tagged RGB"}, GOColorSpaceResource::kDeviceRGB},
    {"ICCTaggedCMYK", {4310897, "ICC tagged CMYK"}, GOColorSpaceResource::kDeviceCMYK},
    {"ICCTaggedLab", {4310898, "ICC tagged Lab"}, GOColorSpaceResource::kLab},
    {"CalibratedGray", {4310899, "Calibrated gray"}, GOColorSpaceResource::kCalGray},
    {"CalibratedRGB", {4310900, "Calibrated RGB"}, GOColorSpaceResource::kCalRGB},
    {"LabSpace", {4310901, "Lab"}, GOColorSpaceResource::kLab},
};
const GText kAllICCKindsWord{4310894, "ICC tagged"};

bool IsColorSpaceKind(std::int32_t kind) { return kind >= kGOKindDeviceCMYK && kind <= kGOKindLab; }
bool IsICCKind(std::int32_t kind) { return kind >= kGOKindICCGray && kind <= kGOKindICCLab; }

}  // namespace

bool GOColorSpaceMatchesKinds(const GOColorSpaceKinds& kinds, const GOColorSpaceResource& space) {
  const GOICCSpace* tagged = space.As<GOICCSpace>();
  return std::any_of(kinds.begin(), kinds.end(), [&](std::int32_t kind) {
    // Numbers outside the table are dropped before they can index it. As families are shared, the
    // profile decides first: a tagged space with a DeviceCMYK alternate matches ICCTaggedCMYK but
    // not DeviceCMYK.
    if (!IsColorSpaceKind(kind) || IsICCKind(kind) != (tagged != nullptr)) return false;
    if (!tagged) return space.GetFamily() == kColorSpaceKindRows[kind].family;
    // A tagged space without an alternate matches no kind.
    const GOColorSpaceRef alternate = tagged->GetAlternateSpace();
    return alternate && alternate->GetFamily() == kColorSpaceKindRows[kind].family;
  });
}

GOColorSpaceKinds GOListColorSpaceKinds(const GOColorSpaceKinds& excluded, bool withLab) {
  GOColorSpaceKinds kinds;
  for (const GOColorSpaceKind kind :
       {kGOKindDeviceCMYK, kGOKindDeviceGray, kGOKindDeviceRGB, kGOKindCalGray, kGOKindCalRGB, kGOKindLab,
        kGOKindICCGray, kGOKindICCRGB, kGOKindICCCMYK, kGOKindICCLab}) {
    // With nothing excluded and withLab false, eight of the ten kinds remain, as both Lab kinds
    // go.
    if (!excluded.Contains(kind) && (withLab || (kind != kGOKindLab && kind != kGOKindICCLab))) kinds.Append(kind);
  }
  return kinds;
}

GTable<GText> GOColorSpaceKindMessages(const GOColorSpaceKinds& kinds) {
  const auto wordsFor = [&](std::initializer_list<GOColorSpaceKind> order) {
    GTable<GText> words;
    for (const GOColorSpaceKind kind : order) {
      if (kinds.Contains(kind)) words.Append(kColorSpaceKindRows[kind].word);
    }
    return words;
  };
  constexpr std::int32_t kICCKindCount = kGOKindICCLab - kGOKindICCGray + 1;
  GTable<GText> words =
      wordsFor({kGOKindDeviceCMYK, kGOKindDeviceGray, kGOKindDeviceRGB, kGOKindCalRGB, kGOKindCalGray, kGOKindLab});
  const GTable<GText> tagged = wordsFor({kGOKindICCGray, kGOKindICCRGB, kGOKindICCCMYK, kGOKindICCLab});
  // All four tagged kinds shrink to the one word "ICC tagged"; three of them are still listed
  // singly.
  words.AppendTable(tagged.GetCount() == kICCKindCount ? GTable<GText>{kAllICCKindsWord} : tagged);
  return words;
}

std::string GOColorSpaceKindName(std::int32_t kind, std::string_view suffix) {
  // An unknown kind yields the suffix alone.
  return std::string(IsColorSpaceKind(kind) ? kColorSpaceKindRows[kind].name : "").append(suffix);
}

void GODeclareColorSpaceKinds(GOVFields& f, GOColorSpaceKinds& kinds, std::string_view suffix) {
  GOColorSpaceKinds ticked;
  bool changed = false;
  for (std::int32_t kind = kGOKindDeviceCMYK; kind <= kGOKindLab; ++kind) {
    bool on = kinds.Contains(kind);
    f(GOColorSpaceKindName(kind, suffix).c_str(), on);
    changed = changed || on != kinds.Contains(kind);
    if (on) ticked.Append(kind);
  }
  // The new list is in the order of the enumeration and has no duplicates or unknown numbers. It
  // replaces the old one only when a box has changed, so that an untouched list stays exactly as
  // it was.
  if (changed) kinds = ticked;
}
