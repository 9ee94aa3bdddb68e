/*
 * Selects elements painted in a colorant whose name has another suffix than the chosen one.
 * SelectElement asks FindOtherSuffixes about the element's spaces, and one name found in one space
 * is enough. Callers that need the names themselves can use that static method without a selector.
 */
#include "PDFObjectActions/selectors/spots/GOVSelectSpotSuffix.h"

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"

GOVSelectSpotSuffix::GOVSelectSpotSuffix(GOVSpotSuffix suffix)
    : GOVClass(
          {.id = 4723, .name = kName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares, .version = 2}),
      suffix_(suffix) {
  Ready();
}

GTable<GBuffer> GOVSelectSpotSuffix::FindOtherSuffixes(const GOColorSpaceResource& space, GOVSpotSuffix suffix) {
  GTable<GBuffer> found;
  const bool isCell = space.GetFamily() == GOColorSpaceResource::kTilingPattern;
  // A tiling pattern is treated like a space without a base: both give an empty table, which means
  // no match.
  const GOColorSpaceRef base = isCell ? nullptr : space.GetUltimateBaseSpace();
  if (!base) return found;
  for (const GBuffer& name : GOColorantNames::GetAll(*base)) {
    if (GOVHasOtherSpotSuffix(name, suffix)) found.Append(name);
  }
  return found;
}

bool GOVSelectSpotSuffix::SelectElement(GOElement& element) {
  return GOVPaints(element).AnySpace(
      [&](GOColorSpaceResource& space) { return !FindOtherSuffixes(space, suffix_).IsEmpty(); });
}

const GOVRegistration<GOVSelectSpotSuffix> kRegisterSelectSpotSuffix;
