/*
 * Implements four checks on DeviceN and NChannel colour spaces. Two leave the decision to a
 * selector: one looks for a chosen attribute, the other for colorants without a definition. The
 * other two walk through the spaces an element paints with, look for a DeviceN space beneath each,
 * and judge its process colours themselves. The check against the output intent keeps that
 * intent's colour space between elements, so BeginRun must come before the first of them.
 */
#include "PDFObjectActions/checks/spots/GOVCheckDeviceN.h"

#include "PDFObjectLayer/core/GOContextStack.h"

namespace {

const GText kDeviceNAttrName{433235, "Check DeviceN attributes"};
const GText kDeviceNAttrDescription{433236, "Check if %1 has %2"};
const GText kDeviceNAttrFound{4310330, "Object has %DeviceNType% color space with %Attribute%"};
const GText kDeviceNWord{494309, "DeviceN"}, kNChannelWord{494310, "NChannel"};
const GText kDeviceNFound{4310331, "DeviceN"}, kNChannelFound{4310332, "NChannel"};

// Pairs an attribute with its wording in the check's description and in its findings. An attribute
// without a row is not refused, but shows as empty text.
struct AttributeWording {
  GOVCheckDeviceNAttr::Attribute attribute;
  GText description, finding;
};
const AttributeWording kAttributeWordings[] = {
    {GOVSelectDeviceNWithAttr::kColorants, {494317, "spot color definitions"}, {4310334, "spot color definitions"}},
    {GOVSelectDeviceNWithAttr::kProcess, {494318, "process color mapping"}, {4310335, "process color mapping"}},
    {GOVSelectDeviceNWithAttr::kMixingHints, {494319, "mixing hints"}, {4310336, "mixing hints"}},
    {GOVSelectDeviceNWithAttr::kSolidities, {494320, "solidities"}, {4310337, "solidities"}},
    {GOVSelectDeviceNWithAttr::kPrintingOrder, {494321, "printing order"}, {4310338, "printing order"}},
    {GOVSelectDeviceNWithAttr::kDotGain, {494322, "dot gain"}, {4310339, "dot gain"}},
};

const AttributeWording* FindWording(GOVCheckDeviceNAttr::Attribute attribute) {
  const auto found = std::ranges::find(kAttributeWordings, attribute, &AttributeWording::attribute);
  // Callers must be ready for null; GetDescription and CreateMessages both put an empty string in
  // its place.
  return found == std::end(kAttributeWordings) ? nullptr : found;
}

}  // namespace

GOVCheckDeviceNAttr::GOVCheckDeviceNAttr(Type type, Attribute attribute)
    : GOVClass({.id = 4400,
                .name = kDeviceNAttrName,
                .finding = kDeviceNAttrFound,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares}),
      attribute_(attribute),
      type_(type) {
  Ready();
}

void GOVCheckDeviceNAttr::Fields(GOVFields& f) {
  f("Attribute", 1, attribute_);
  f("DeviceNType", 2, type_);
}

void GOVCheckDeviceNAttr::FieldsChanged() {
  // Fields exchanges the type without naming a range for it, so any value but these two is
  // replaced with kNoSpaces before it reaches the selector.
  const bool isKnown = type_ == GOVSelectDeviceNWithAttr::kDeviceN || type_ == GOVSelectDeviceNWithAttr::kNChannel;
  SetSelector(std::make_unique<GOVSelectDeviceNWithAttr>(
      kGOVBothSides, isKnown ? type_ : GOVSelectDeviceNWithAttr::kNoSpaces, attribute_));
}

GString GOVCheckDeviceNAttr::GetDescription() const {
  const AttributeWording* const wording = FindWording(attribute_);
  // A type that is not NChannel is worded as DeviceN, here and in CreateMessages, even one that
  // FieldsChanged replaces with kNoSpaces.
  return kDeviceNAttrDescription.Format(type_ == GOVSelectDeviceNWithAttr::kNChannel ? kNChannelWord : kDeviceNWord,
                                        wording ? wording->description.ToString() : GString());
}

void GOVCheckDeviceNAttr::CreateMessages() {
  Constant("DeviceNType", type_ == GOVSelectDeviceNWithAttr::kNChannel ? kNChannelFound : kDeviceNFound);
  if (const AttributeWording* const wording = FindWording(attribute_)) {
    Constant("Attribute", wording->finding);
  } else {
    Constant("Attribute", GString());
  }
}

GOVCheckDeviceNColorants::GOVCheckDeviceNColorants()
    : GOVClass({.id = 4370,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares}) {
  // This check has no settings, so its selector can be fixed here and needs no FieldsChanged.
  SetSelector(std::make_unique<GOVSelectDeviceNColorants>());
}

GOVCheckDeviceNProcessCS::GOVCheckDeviceNProcessCS()
    : GOVClass({.id = 4371,
                .name = kName,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckDeviceNProcessCS::CreateMessages() {
  // The constructor names no finding, since the text depends on the fault; the three that
  // CheckElement can file are announced here instead.
  for (const GText* text : {&kMismatch, &kInvalid, &kMissing}) Message(*text);
}

void GOVCheckDeviceNProcessCS::CheckElement(GOElement& element) {
  // Looked up at the first element after BeginRun and then kept, since the output intent belongs
  // to the document and not to the element.
  if (!*outputSpace_) {
    *outputSpace_ =
        GOPDFXSupport::GetOutputIntentColorSpace(*GOContextStack::GetCurrentDocument(), GOPDFXSupport::kPDFX1a2001);
  }
  // Without an output colour space there is nothing to compare process colours with, so the
  // element passes, even if its DeviceN space is invalid.
  if (*outputSpace_ == GOPDFXSupport::kNoOutput) return;
  GOVPaints(element).ForEachSpace([&](GOColorSpaceResource& space) {
    const GSharedObject<GODeviceNSpace> deviceN = GODeviceNBeneath(space);
    if (!deviceN) return;
    // A space has one fault at most, so it leads to one finding or none; an element that paints
    // with two faulty spaces gets here twice.
    switch (GOFindProcessFault(*deviceN, **outputSpace_)) {
      case GOProcessFault::kMismatch:
        Finding(kMismatch);
        break;
      case GOProcessFault::kInvalid:
        Finding(kInvalid);
        break;
      case GOProcessFault::kMissing:
        Finding(kMissing);
        break;
      case GOProcessFault::kNone:
        break;
    }
  });
}

GOVCheckNChannel::GOVCheckNChannel()
    : GOVClass({.id = 4337,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckNChannel::CheckElement(GOElement& element) {
  GOVPaints(element).ForEachSpace([&](GOColorSpaceResource& space) {
    // Shading patterns are ruled out before looking beneath, so a DeviceN space inside one is not
    // reported here. GOVCheckDeviceNProcessCS makes no such exception.
    const GSharedObject<GODeviceNSpace> deviceN =
        space.GetFamily() == GOColorSpaceResource::kShadingPattern ? nullptr : GODeviceNBeneath(space);
    if (deviceN && deviceN->HasNonTrivialProcess()) SeparateFinding();
  });
}

const GOVRegistration<GOVCheckDeviceNAttr> kRegisterCheckDeviceNAttr;
const GOVRegistration<GOVCheckDeviceNColorants> kRegisterCheckDeviceNColorants;
const GOVRegistration<GOVCheckDeviceNProcessCS> kRegisterCheckDeviceNProcessCS;
const GOVRegistration<GOVCheckNChannel> kRegisterCheckNChannel;
