/*
 * Counts the distinct spot colorants of a document and compares the count with number_ once the
 * document ends. CheckColorSpace gathers normalized names in the set names_, OnFailure notes that
 * something went wrong on the way, and CheckEndVisitDocument weighs both, reports and empties the
 * set for the next document.
 */
#include "PDFObjectActions/checks/spots/GOVCheckNumSpotColors.h"

#include "PDFObjectActions/support/colour/GOSpotColorList.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

GOVCheckNumSpotColors::GOVCheckNumSpotColors(std::int32_t number, bool ignoreSuffixes)
    : GOVClass({.id = 1145,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = (GOVKinds::kAllContents | GOVKinds::kColorSpaceResource) - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares}),
      number_(number),
      ignoreSuffixes_(ignoreSuffixes) {
  Ready();
}

void GOVCheckNumSpotColors::Fields(GOVFields& f) {
  f("NumOfSpotColors", 1, number_);
  f("IgnoreSuffixes", 2, ignoreSuffixes_, 2, false);
}

void GOVCheckNumSpotColors::CheckColorSpace(GOColorSpaceResource& space) {
  constexpr bool kIgnoreCase = true;
  for (const GBuffer& name : GOColorantNames::GetAll(space)) {
    // Names that normalize alike take one place in the set, so a space met again adds nothing.
    if (GOColorantKind(name) == kGOSpotColorant)
      names_->insert(GOSpotColorEntry::NormalizeName(name, ignoreSuffixes_, kIgnoreCase));
  }
}

void GOVCheckNumSpotColors::OnFailure() {
  GOVDefaultCheck::OnFailure();
  *hasFailed_ = true;
}

void GOVCheckNumSpotColors::CheckEndVisitDocument(GODocument&) {
  const auto count = static_cast<std::int32_t>(names_->size());
  names_.Reset();
  // After a failure the count may be too low, so only a surplus is certain: with number_ 2, a
  // count of 1 is then passed over, while 3 is reported.
  if (*hasFailed_ ? count > number_ : count != number_) Finding().Value("ActualNumberOfSpotColors", count);
}

void GOVCheckNumSpotColors::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kNumberTag = 16, kFoundTag = 17;
  entry.Put(kReadout.Format(entry.GetInteger(kFoundTag, 0), entry.GetInteger(kNumberTag, 0)));
}

const GOVRegistration<GOVCheckNumSpotColors> kRegisterCheckNumSpotColors;
