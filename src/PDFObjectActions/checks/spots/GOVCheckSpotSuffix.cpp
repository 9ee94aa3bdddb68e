/*
 * Looks through the colour spaces of an element for names that break the suffix rule and reports
 * them space by space. GOVSelectSpotSuffix finds the names; the check removes repeats and puts the
 * reference suffix into the message.
 */
#include "PDFObjectActions/checks/spots/GOVCheckSpotSuffix.h"

#include <algorithm>

#include "PDFObjectActions/selectors/spots/GOVSelectSpotSuffix.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

GOVCheckSpotSuffix::GOVCheckSpotSuffix(GOVSpotSuffix suffix)
    : GOVClass({.id = 3158,
                .name = kName,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares,
                .version = 3}),
      suffix_(suffix) {
  Ready();
}

void GOVCheckSpotSuffix::CreateMessages() {
  Constant("ReferenceSpotColorSuffix", GOVSpotNameText(GOVSpotSuffixText(suffix_)));
}

void GOVCheckSpotSuffix::CheckElement(GOElement& element) {
  GOVPaints(element).ForEachSpace([&](GOColorSpaceResource& space) {
    GTable<GString> names;
    for (const GBuffer& name : GOVSelectSpotSuffix::FindOtherSuffixes(space, suffix_)) {
      const GString text = GOVSpotNameText(name);
      // Compared as displayed text, so names whose bytes differ but which read the same are listed
      // once.
      if (std::ranges::count(names, text) == 0) names.Append(text);
    }
    // Several names in one space share a finding; a space without any gives none.
    if (!names.IsEmpty()) SeparateFinding().Value("SpotColorName", names);
  });
}

void GOVCheckSpotSuffix::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kSuffixTag = 16, kNameTag = 17;
  entry.PutAtObject(kReadout.Format(entry.GetSystemText(kNameTag), entry.GetSystemText(kSuffixTag)));
}

const GOVRegistration<GOVCheckSpotSuffix> kRegisterCheckSpotSuffix;
