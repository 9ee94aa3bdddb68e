/*
 * Carries a profile between its embedded dictionary and the bytes of a profile file, in either
 * direction by way of a temporary file that lasts as long as the call. Both directions copy
 * through CopyProfile.
 */
#include "VeltracePDFCoreLayer/sessions/GvwProfileBytes.h"

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "MutatorLayer/profiles/GmProfileFile.h"

namespace {

void CopyProfile(const GmProfile& source, GmProfile& target) {
  target.CopyFrom(source);
  GDateTime date;
  // Set after the copy; a source without a date gets the current time.
  target.SetLastChanged(source.GetLastChanged(date) ? date : GDateTime::Now());
}

}  // namespace

GBuffer GvwExtractProfile(const GADict& profile) {
  const GfmTemporaryFile temporary("CertProf_XXXXX.lpp");
  GmProfileFile file(temporary.GetPath(), true);
  if (!file.IsWritable()) throw GSimpleException(GErrorCode::kWriteFailed);
  CopyProfile(GmProfile(profile), *file.GetProfile());
  file.GetProfile()->SetModified();
  // Asked before saving, because it decides what a failed save means: empty bytes for a locked
  // profile, an exception for any other.
  const bool isLocked = file.GetProfile()->IsLocked();
  if (file.Save()) return GfmReadFile(temporary.GetPath());
  if (!isLocked) throw GSimpleException(GErrorCode::kWriteFailed);
  return {};
}

GADict GvwEmbedProfile(const GBuffer& bytes, const GADoc& target) {
  const GfmTemporaryFile temporary("CertProf_XXXXX.lpp");
  temporary.Write(bytes);
  const GmProfileFile file(temporary.GetPath(), false);
  if (!file.IsWritable()) {
    GfmReadFile(temporary.GetPath());  // throws where the content is not to blame
    return {};
  }
  GmProfile profile(target);
  CopyProfile(*file.GetProfile(), profile);
  return profile.GetDictionary();
}
