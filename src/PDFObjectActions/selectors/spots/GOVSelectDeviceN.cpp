/*
 * Checks DeviceN colour spaces for colorants that nothing describes, for a process space that
 * doesn't fit the output intent, and for chosen attributes. GOVDeviceNSelect::SelectElement walks
 * the spaces of an element, finds the DeviceN space beneath each and passes it to the Judge of the
 * selector. The answers and the output space are kept in work_, so a space used by many elements
 * is judged once. The free functions hold the rules and need no selector.
 */
#include "PDFObjectActions/selectors/spots/GOVSelectDeviceN.h"

#include <algorithm>

#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/core/GOContextStack.h"

namespace {

using GOPDFXSupport::OutputColorSpace;

// Gives a default object if there is no dictionary, so callers can test the type of the result
// straight away.
GAObject GetDictEntry(const GAObject& dict, const GInternedName& key) {
  return dict.Is(kGADict) ? GADict::FromObject(dict).Get(key) : GAObject();
}

GTable<GBuffer> GetProcessColorants(OutputColorSpace space) {
  switch (space) {
    case GOPDFXSupport::kRGBOutput:
      return {GBuffer("Red"), GBuffer("Green"), GBuffer("Blue")};
    case GOPDFXSupport::kGrayOutput:
      return {GBuffer("Gray")};
    case GOPDFXSupport::kCMYKOutput:
    // Without an output intent the process colorants are those of CMYK output.
    case GOPDFXSupport::kNoOutput: {
      GTable<GBuffer> names;
      for (const std::string_view name : GOColorantNames::kProcess) names.Append(GBuffer(name));
      return names;
    }
    // Any other output space has no process colorants, so each colorant needs a description of its
    // own.
    default:
      return {};
  }
}

bool HasKey(const GAObject& dict, const GBuffer& key) {
  return dict.Is(kGADict) && GADict::FromObject(dict).Contains(GInternedName(key));
}

}  // namespace

GSharedObject<GODeviceNSpace> GODeviceNBeneath(GOColorSpaceResource& space) {
  // Asked before the base space, so that a tiling pattern never counts as DeviceN here.
  if (space.GetFamily() == GOColorSpaceResource::kTilingPattern) return {};
  return GOSpaceAs<GODeviceNSpace>(space.GetUltimateBaseSpace());
}

GAObject GOMixingHint(const GODeviceNSpace& space, const GInternedName& key) {
  return GetDictEntry(space.GetMixingHints(), key);
}

// Returns the colorants that are neither None, nor process colorants, nor described in the
// Colorants dictionary, in the order of the space. For RGB output and a space without Process or
// Colorants, the names Red and Orange give just Orange.
GTable<GBuffer> GOFindUndescribedColorants(const GODeviceNSpace& space, OutputColorSpace intent) {
  GTable<GBuffer> known, missing;
  const GAObject components = GetDictEntry(space.GetProcess(), "Components"_name);
  // Components listed by the space replace those of the output intent, they don't add to them. If
  // the list holds only Cyan, then Red needs an entry in Colorants even for RGB output.
  if (components.Is(kGAArray)) {
    GAArrayIterator names(GAArray::FromObject(components));
    for (GAObject name; names.Next(name);) {
      if (name.Is(kGAName)) known.Append(GAName::FromObject(name).GetName().GetText());
    }
  } else {
    known = GetProcessColorants(intent);
  }
  for (const GBuffer& name : space.GetColorantNames()) {
    const bool isKnown = GOColorantKind(name) == kGONoneColorant || std::ranges::count(known, name) > 0 ||
                         HasKey(space.GetColorants(), name);
    if (!isKnown) missing.Append(name);
  }
  return missing;
}

// Judges the declared process space if there is a Process dictionary, and otherwise whether one is
// needed.
GOProcessFault GOFindProcessFault(const GODeviceNSpace& space, OutputColorSpace intent) {
  const GAObject process = space.GetProcess();
  if (process.Is(kGADict)) {
    const GAObject declared = GetDictEntry(process, "ColorSpace"_name);
    // An array is a mismatch for any intent, since only the plain device names are compared below.
    if (declared.Is(kGAArray)) return GOProcessFault::kMismatch;
    if (!declared.Is(kGAName)) return GOProcessFault::kInvalid;
    const GInternedName& name = GAName::FromObject(declared).GetName();
    // DeviceRGB is a mismatch for CMYK output. For an intent outside these three, any name passes.
    const bool differs = (intent == GOPDFXSupport::kCMYKOutput && name != "DeviceCMYK"_name) ||
                         (intent == GOPDFXSupport::kRGBOutput && name != "DeviceRGB"_name) ||
                         (intent == GOPDFXSupport::kGrayOutput && name != "DeviceGray"_name);
    return differs ? GOProcessFault::kMismatch : GOProcessFault::kNone;
  }
  // What is all spot colours needs none.
  const bool isMissing = space.IsNChannel() && std::ranges::any_of(space.GetColorantNames(), [&](const GBuffer& name) {
                           return !HasKey(space.GetColorants(), name);
                         });
  return isMissing ? GOProcessFault::kMissing : GOProcessFault::kNone;
}

OutputColorSpace GOVDeviceNSelect::GetOutputSpace() {
  // Worked out on the first call and then reused. The first call needs a current document, as its
  // pointer is dereferenced.
  if (!work_->outputSpace) {
    work_->outputSpace =
        GOPDFXSupport::GetOutputIntentColorSpace(*GOContextStack::GetCurrentDocument(), GOPDFXSupport::kPDFX1a2001);
  }
  return *work_->outputSpace;
}

bool GOVDeviceNSelect::SelectElement(GOElement& element) {
  const GOVPaints paints(element);
  // Fill and stroke sides make sense only for paths and texts. Other elements, such as images, are
  // asked for both, so that the side settings of the selector don't leave them out.
  const bool hasSides = paints.GetPath() || paints.GetText();
  return paints.AnySpace(
      [&](GOColorSpaceResource& space) {
        const auto known = work_->answers.find(GOColorSpaceRef(&space));
        if (known != work_->answers.end()) return known->second;
        const GSharedObject<GODeviceNSpace> deviceN = GODeviceNBeneath(space);
        // Spaces without DeviceN beneath are remembered as false too. Since answers are kept for a
        // space and not for an element, Judge must depend only on the space, the settings and the
        // output space.
        return work_->answers.emplace(GOColorSpaceRef(&space), deviceN && Judge(*deviceN)).first->second;
      },
      hasSides ? GetSides() : kGOVBothSides);
}

GOVSelectDeviceNColorants::GOVSelectDeviceNColorants()
    : GOVClass({.id = 4372,
                .name = kName,
                .description = kDescription,
                .certify = GOVCertify::kColor,
                .barrier = GOVBarrier::kShares}) {}

bool GOVSelectDeviceNColorants::Judge(const GODeviceNSpace& space) {
  // Works without an output intent too, because GOFindUndescribedColorants then assumes the CMYK
  // colorants.
  return !GOFindUndescribedColorants(space, GetOutputSpace()).IsEmpty();
}

GOVSelectDeviceNProcessCS::GOVSelectDeviceNProcessCS()
    : GOVClass({.id = 4373,
                .name = kName,
                .description = kDescription,
                .certify = GOVCertify::kColor,
                .barrier = GOVBarrier::kShares}) {}

bool GOVSelectDeviceNProcessCS::Judge(const GODeviceNSpace& space) {
  // Without an output intent nothing is selected, not even a space whose Process dictionary is
  // missing or invalid.
  return GetOutputSpace() != GOPDFXSupport::kNoOutput &&
         GOFindProcessFault(space, GetOutputSpace()) != GOProcessFault::kNone;
}

GOVSelectDeviceNWithAttr::GOVSelectDeviceNWithAttr(GOVSide sides, Type type, std::int32_t attributes)
    : GOVClass({.id = 4376, .name = kName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares}),
      attributes_(attributes),
      type_(type),
      fill_(sides & kGOVFill),
      stroke_(sides & kGOVStroke) {
  Ready();
}

void GOVSelectDeviceNWithAttr::Fields(GOVFields& f) {
  f("Attributes", 1, attributes_);
  f("DeviceNType", 2, type_);
  f("Fill", 3, fill_);
  f("Stroke", 4, stroke_);
}

bool GOVSelectDeviceNWithAttr::CheckSettings(GString& message) const {
  // With neither side chosen, no path or text could be selected. The message is written only in
  // this case.
  if (fill_ || stroke_) return true;
  message = kNoSide.ToString();
  return false;
}

// All chosen attributes must be there, each with the right type. Choosing kColorants and kDotGain
// asks for a Colorants dictionary and for a DotGain dictionary within the mixing hints.
bool GOVSelectDeviceNWithAttr::Judge(const GODeviceNSpace& space) {
  if (type_ != kBoth && type_ != (space.IsNChannel() ? kNChannel : kDeviceN)) return false;
  const auto has = [&](Attribute attribute, const GAObject& entry, std::uint32_t type) {
    // An attribute that wasn't chosen passes, whether the space has it or not.
    return !(attributes_ & attribute) || entry.Is(type);
  };
  constexpr std::int32_t kKnown = kColorants | kProcess | kMixingHints | kSolidities | kPrintingOrder | kDotGain;
  // Without this first test a setting with no known attribute would pass every check below and
  // select each space of the right type.
  return (attributes_ & kKnown) && has(kColorants, space.GetColorants(), kGADict) &&
         has(kProcess, space.GetProcess(), kGADict) && has(kMixingHints, space.GetMixingHints(), kGADict) &&
         has(kSolidities, GOMixingHint(space, "Solidities"_name), kGADict) &&
         has(kPrintingOrder, GOMixingHint(space, "PrintingOrder"_name), kGAArray) &&
         has(kDotGain, GOMixingHint(space, "DotGain"_name), kGADict);
}

const GOVRegistration<GOVSelectDeviceNColorants> kRegisterSelectDeviceNColorants;
const GOVRegistration<GOVSelectDeviceNProcessCS> kRegisterSelectDeviceNProcessCS;
const GOVRegistration<GOVSelectDeviceNWithAttr> kRegisterSelectDeviceNWithAttr;
