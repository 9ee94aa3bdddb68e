/*
 * Keeps the allowed alternate spaces and hands their complement to a selector, so that what the
 * selector picks is what the check reports. Fields changes the set, and FieldsChanged must then
 * rebuild the selector from it; CreateMessages words the same set for the finding.
 */
#include "PDFObjectActions/checks/spots/GOVCheckSpotAltSpace.h"

#include <algorithm>

#include "PDFObjectActions/selectors/spots/GOVSelectSpotAltSpace.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

GOVCheckSpotAltSpace::GOVCheckSpotAltSpace(const GOColorSpaceKinds& allowed)
    : GOVClass({.id = 3157,
                .name = kName,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares}),
      allowed_(allowed) {
  Ready();
}

void GOVCheckSpotAltSpace::Fields(GOVFields& f) {
  const GOColorSpaceKinds usual = {kGOKindDeviceCMYK, kGOKindDeviceGray};
  GODeclareColorSpaceKinds(f, allowed_);
  // The usual pair does without the newer field, in whichever order it is listed; data that lacks
  // the field is read as CMYK and gray.
  if (f.Since(2, !std::ranges::is_permutation(allowed_, usual))) {
    if (f.IsReading()) allowed_.Clear();
    f(1, allowed_);
  } else if (f.IsReading()) {
    allowed_ = usual;
  }
}

void GOVCheckSpotAltSpace::FieldsChanged() {
  constexpr bool kWithLab = true;
  SetSelector(std::make_unique<GOVSelectSpotAltSpace>(GOListColorSpaceKinds(allowed_, kWithLab)));
}

void GOVCheckSpotAltSpace::CreateMessages() {
  constexpr bool kWithLab = true;
  // Twice the complement: in the order in which they are told.
  GTable<GText> words =
      GOColorSpaceKindMessages(GOListColorSpaceKinds(GOListColorSpaceKinds(allowed_, kWithLab), kWithLab));
  SetFinding(words.GetCount() < 2 ? kNotThis : kNoneOfThese);
  // The last kind goes into a placeholder of its own, behind the "or": of two kinds, one stays in
  // the list. A single kind stays there too and takes the shorter text.
  if (words.GetCount() >= 2) {
    Constant("LastRequiredColorSpace", words[words.GetCount() - 1]);
    words.RemoveAt(words.GetCount() - 1);
  }
  Constant("RequiredColorSpace", words);
}

void GOVCheckSpotAltSpace::InterpretEntry(GOVOldEntry& entry) { entry.PutAtObject(kReadout.Format(kReadoutKinds)); }

const GOVRegistration<GOVCheckSpotAltSpace> kRegisterCheckSpotAltSpace;
