/*
 * Keeps one profile in the catalog of a PDF document, under a key that depends on its major
 * version. Creating builds a document with a blank page, opening looks the profile up, and saving
 * writes it back and opens the file anew. A profile pointer taken before the document is written
 * does not outlive that step, because the profile is made again after success and after failure.
 */
#include "MutatorLayer/profiles/GmProfileFile.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

const GInternedName& GetProfileKey(std::int32_t majorVersion) {
  return majorVersion == 1 ? "JobProfile"_name : majorVersion == 2 ? "JobProfile2"_name : "JobProfile3"_name;
}

}  // namespace

GmProfileFile::GmProfileFile(const GPathName& path, bool create) : GfmFile(path) {
  try {
    GTry([&] { create ? Create() : Open(); });
  } catch (...) {
    // The destructor does not run when a constructor throws, so the document is closed here.
    Close();
    throw;
  }
}

GmProfileFile::~GmProfileFile() { Close(); }

void GmProfileFile::Close() {
  // Goes first, since the profile holds handles into the document.
  profile_.reset();
  if (doc_.IsValid()) doc_.Close();
  doc_ = GADoc();
}

void GmProfileFile::Create() {
  doc_.Open();
  {
    GODocument document(doc_);
    document.EnsureCatalogStructure();
    document.InsertBlankPage(0, GSettingsRepository::kPageBox);
  }
  doc_.GetRoot().Put("NVRL:Norvane"_name, GADict(doc_));
  profile_ = std::make_unique<GmProfile>(doc_);
  if (profile_->IsValid()) StoreProfile();
}

void GmProfileFile::Open() {
  if (!GFileSystem::FileExistsNoThrow(GetPath())) return;
  doc_ = GADoc(GetPath());
  Load();
}

void GmProfileFile::Load() {
  const GADict own = doc_.GetRoot().GetDict("NVRL:Norvane"_name);
  for (const std::int32_t major : {3, 2, 1}) {
    if (!own.Contains(GetProfileKey(major))) continue;
    profile_ = std::make_unique<GmProfile>(own.GetDict(GetProfileKey(major)));
    return;
  }
}

void GmProfileFile::StoreProfile() {
  const GADict own = doc_.GetRoot().GetDict("NVRL:Norvane"_name);
  const GInternedName& key = GetProfileKey(profile_->GetMajorVersion());
  if (GAObject stored = profile_->GetDictionary(); own.Get(key) != stored) {
    stored.CopyIntoDoc(doc_);  // a direct one can't move
    own.Put(key, stored);
  }
  // After a change from version 3 to 2, a JobProfile3 left behind would win in Load, which looks
  // for the newest first.
  for (const std::int32_t major : {3, 2, 1}) {
    if (GetProfileKey(major) != key) own.Remove(GetProfileKey(major));
  }
}

bool GmProfileFile::Save() {
  if (!IsWritable() || !profile_->IsModified()) return true;
  if (profile_->IsLocked() && !profile_->StoreProtectedPayload()) return false;
  StoreProfile();
  profile_.reset();
  try {
    const GProgressScope progress(0);
    doc_.Save(GADocSaveParams(GADocSaveParams::kMerge, GetPath()));
  } catch (const GException&) {
    Load();
    // The mark went with the old profile; without it the next Save could return at once with
    // nothing written.
    profile_->SetModified();
    return false;
  }
  Close();
  Open();
  return true;
}
