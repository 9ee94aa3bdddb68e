#include "VeltracePDFCoreLayer/sessions/GvwProfileBytes.h"

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "MutatorLayer/profiles/GmProfileFile.h"

namespace {

void CopyProfile(const GmProfile& source, GmProfile& target) {
  target.CopyFrom(source);
  GDateTime date;
  target.SetLastChanged(source.GetLastChanged(date) ? date : GDateTime::Now());
}

}  // namespace

GBuffer GvwExtractProfile(const GADict& profile) {
  const GfmTemporaryFile temporary("CertProf_XXXXX.lpp");
  GmProfileFile file(temporary.GetPath(), true);
  if (!file.IsWritable()) return {};
  CopyProfile(GmProfile(profile), *file.GetProfile());
  file.GetProfile()->SetModified();
  return file.Save() ? GfmReadFile(temporary.GetPath()) : GBuffer();
}

GADict GvwEmbedProfile(const GBuffer& bytes, const GADoc& target) {
  const GfmTemporaryFile temporary("CertProf_XXXXX.lpp");
  temporary.Write(bytes);
  const GmProfileFile file(temporary.GetPath(), false);
  if (!file.IsWritable()) return {};
  GmProfile profile(target);
  CopyProfile(*file.GetProfile(), profile);
  return profile.GetDictionary();
}
