/*
 * Replaces a reference to an external output profile by the embedded profile itself. The
 * reference's check sum is compared with the profiles that colour management has for the same
 * colour family. When one matches, its stream goes into the output intent and the reference is
 * removed.
 */
#include "PDFObjectActions/fixes/standards/GOVChangePDFX4pOutpIntToX4.h"

#include "PDFObjectActions/support/standards/GOVOutputProfile.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOOutputIntent.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/standards/GOOutputIntentRules.h"
#include "colour/GCColorManipulation.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

GCICCProfileRef FindProfileByMD5(std::int32_t family, const GBuffer& md5) {
  GTable<GCICCProfileRef> profiles;
  // Without a known family or without colour management the table stays empty, and the result is a
  // null profile.
  if (family != 0 && GCColorManipulation::Instance())
    GCColorManipulation::Instance()->GetProfilesForFamily(family, profiles);
  for (const GCICCProfileRef& profile : profiles) {
    if (profile->GetMD5() == md5) return profile;
  }
  return {};
}

}  // namespace

GOVChangePDFX4pOutpIntToX4::GOVChangePDFX4pOutpIntToX4()
    : GOVClass({.id = 4414,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata | GOVCertify::kColor,
                .kinds = GOVKinds::kDocument}) {}

GOVEdit::Result GOVChangePDFX4pOutpIntToX4::ChangeDocument(GODocument& document) {
  GOPDFXSupport::OutputIntentStatus status;
  GOOutputIntent* intent = FindOutputIntent(document, GOPDFXSupport::kPDFX4p, status);
  const GAObject reference = intent ? intent->GetDestOutputProfileRef() : GAObject();
  GBuffer checkSum;
  // Without a reference or its check sum there is nothing to look for, so this is no failure.
  if (!reference.Is(kGADict) || !GADictGetBytes(GADict::FromObject(reference), "CheckSum"_name, checkSum))
    return kUnchanged;
  const GCICCProfileRef profile = FindProfileByMD5(GOPDFXSupport::GetProfileRefFamily(reference), checkSum);
  const GOColorSpaceRef space = profile ? GOCreateICCBasedColorSpace(profile) : GOColorSpaceRef();
  if (!space) {
    // Tells apart a profile that was not found from one that was found but gave no colour space.
    // Both leave the reference in place.
    Failure(profile ? kNotSet : kNotFound);
    return kUnchanged;
  }
  intent->SetDestOutputProfile(GOVGetOutputProfileStream(document, *space));
  intent->RemoveDestOutputProfileRef();
  return Changed();
}

const GOVRegistration<GOVChangePDFX4pOutpIntToX4> kRegisterChangePDFX4pOutpIntToX4;
