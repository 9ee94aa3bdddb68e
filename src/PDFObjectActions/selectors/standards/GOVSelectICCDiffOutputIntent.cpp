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
  output_.Reset();
  const GOPDFXSupport::OutputIntentInfo intent = GetOutputIntentInfo(document, standard_);
  if (intent.status != GOPDFXSupport::kIntentConforms) return false;
  if (intent.profile.Is(kGAStream)) {
    output_->profileID = GOPDFXSupport::ICCProfileInfo::FromStream(GAStream::FromObject(intent.profile)).profileID;
  } else if (intent.profile.Is(kGADict)) {
    GADictGetBytes(GADict::FromObject(intent.profile), "CheckSum"_name, output_->md5);
  }
  return false;
}

bool GOVSelectICCDiffOutputIntent::MatchesSpace(GOColorSpaceResource& space) {
  if (space.GetFamily() == GOColorSpaceResource::kTilingPattern) return false;
  const GOColorSpaceRef base = space.GetBaseSpace();
  if (!base || base->GetFamily() != GOColorSpaceResource::kICCBased) return false;
  if (!output_->md5.IsEmpty()) return GOICCBasedProfile(*base)->GetMD5() == output_->md5;
  return !output_->profileID.IsEmpty() && GOICCBasedProfile(*base)->GetProfileID(true) == output_->profileID;
}

const GOVRegistration<GOVSelectICCDiffOutputIntent> kRegisterSelectICCDiffOutputIntent;
