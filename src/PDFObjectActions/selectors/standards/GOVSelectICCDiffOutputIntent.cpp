/*
 * Selects what is painted in an ICCBased space whose profile is that of the document's output
 * intent. SelectDocument must run first: it stores the identity of the intent's profile in
 * output_, against which MatchesSpace then holds each space. Without a conforming intent the
 * identity stays empty and nothing matches.
 */
#include "PDFObjectActions/selectors/standards/GOVSelectICCDiffOutputIntent.h"

#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "PDFObjectToolsLayer/standards/GOOutputIntentRules.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GOVSelectICCDiffOutputIntent::GOVSelectICCDiffOutputIntent(bool fill, bool stroke)
    : GOVClass({.id = 4408,
                .name = kName,
                .certify = GOVCertify::kMetadata | GOVCertify::kColor,
                .barrier = GOVBarrier::kShares},
               fill, stroke) {
  Ready();
}

bool GOVSelectICCDiffOutputIntent::SelectDocument(GODocument& document) {
  // Drops the identity from the document before, which would otherwise still match if this one has
  // no usable intent.
  output_.Reset();
  const GOPDFXSupport::OutputIntentInfo intent = GetOutputIntentInfo(document, standard_);
  if (intent.status != GOPDFXSupport::kIntentConforms) return false;
  // A stream is the embedded profile itself, while a dictionary only refers to one and gives its
  // checksum.
  if (intent.profile.Is(kGAStream)) {
    const GAStream stream = GAStream::FromObject(intent.profile);
    output_->profileID = GOPDFXSupport::ICCProfileInfo::FromStream(stream).profileID;
    output_->profile = GOICC2GCICCSpaceMap::Instance().Lookup(stream);
  } else if (intent.profile.Is(kGADict)) {
    GADictGetBytes(GADict::FromObject(intent.profile), "CheckSum"_name, output_->md5);
  }
  // The document itself is never selected; the call only prepares for its spaces.
  return false;
}

bool GOVSelectICCDiffOutputIntent::MatchesSpace(GOColorSpaceResource& space) {
  if (space.GetFamily() == GOColorSpaceResource::kTilingPattern) return false;
  const GOColorSpaceRef base = space.GetBaseSpace();
  if (!base || base->GetFamily() != GOColorSpaceResource::kICCBased) return false;
  const GCICCProfileRef profile = GOICCBasedProfile(*base);
  // Set only for a profile that is referred to, and then it alone decides.
  if (!output_->md5.IsEmpty()) return profile->GetMD5() == output_->md5;
  // An empty ID must not be compared, or a profile without an ID would equal another without one.
  if (output_->profileID.IsEmpty()) return false;
  return profile->GetProfileID(true) == output_->profileID ||
         (output_->profile && profile->IsEditionOf(*output_->profile));
}

const GOVRegistration<GOVSelectICCDiffOutputIntent> kRegisterSelectICCDiffOutputIntent;
