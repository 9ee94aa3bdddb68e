/*
 * Sorts elements into bits for paths, texts, images and shadings, and tells from these and the
 * element's kind whether a purpose covers it.
 */
#include "PDFObjectActions/support/state/GOVPurpose.h"

#include "PDFObjectLayer/elements/GOElement.h"

std::int32_t GOVElementBits::Of(const GOElement& element) {
  if (element.IsKind(GOObjectKind::kPath)) return kPaths;
  if (element.IsKind(GOObjectKind::kText)) return kTexts;
  if (element.IsKind(GOObjectKind::kImageInterface)) return kImages;
  return element.IsKind(GOObjectKind::kShading) ? kShadings : 0;
}

bool GOVServesPurpose(const GOElement& element, GOVPurpose purpose) {
  if (purpose == kGOVForTextOrLineArt)
    return GOVElementBits::Of(element) & (GOVElementBits::kPaths | GOVElementBits::kTexts);
  if (purpose == kGOVForImages) return GOVElementBits::Of(element) == GOVElementBits::kImages;
  return purpose == kGOVForAll && !element.IsKind(GOObjectKind::kForm);
}

bool GOVServesTransferPurpose(const GOElement& element, GOVPurpose purpose) {
  // This is narrower than the plain test: an element without a bit is refused, where the plain
  // test refuses only forms.
  if (purpose == kGOVForAll) return GOVElementBits::Of(element) != 0;
  // The plain test knows neither transfer purpose and would refuse them, so they are put to it as
  // kGOVForAll.
  const bool isForAllTransfers = purpose == kGOVForAllTransfers || purpose == kGOVForNonDefaultTransfers;
  return GOVServesPurpose(element, isForAllTransfers ? kGOVForAll : purpose);
}
