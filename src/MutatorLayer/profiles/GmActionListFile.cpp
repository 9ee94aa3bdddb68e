#include "MutatorLayer/profiles/GmActionListFile.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

constexpr std::int32_t kNewestPDFMinorOfLists = 4;

bool HasExtensionOf(const GPathName& path, std::int32_t fileType) {
  const GFileTypeRecord* type = GFileTypeRegistry::FindByID(fileType);
  return type && GString::EqualsIgnoreCase(path.GetExtension(), type->GetExtension());
}

}  // namespace

GmActionListFile::GmActionListFile(const GPathName& path, bool create) : GfmFile(path) {
  GTry([&] { create ? Create() : Open(); });
}

GmActionListFile::~GmActionListFile() = default;

void GmActionListFile::Create() {
  document_ = GODocument::GODocumentNew();
  const GADoc doc = document_->GetGADocRef();
  const GADict own(doc, kGAIndirect), database(doc, kGAIndirect);
  doc.GetRoot().Put("NVRL:Norvane"_name, own);
  own.Put("Lumarin"_name, database);
  database.Put("NextIDWithinDatabase"_name, GANumber(doc, 1));
  database.Put("ActionListDatabase"_name, GAArray(doc));
  repository_ = std::make_unique<GSettingsRepository>(*document_);
  list_ = std::make_unique<GmActionList>(doc, *repository_);
  if (list_->IsValid()) database.GetArray("ActionListDatabase"_name).Append(list_->GetDictionary());
}

void GmActionListFile::Open() {
  if (!GFileSystem::FileExistsNoThrow(GetPath())) return;
  document_ = GODocument::GODocumentFromPath(GetPath());
  Load();
}

void GmActionListFile::Load() {
  const GADict own = document_->GetGADocRef().GetRoot().GetDict("NVRL:Norvane"_name);
  const GAArray lists = own.GetDict("Lumarin"_name).GetArray("ActionListDatabase"_name);
  if (lists.GetCount() != 1) return;
  const GADict stored = lists.GetDictAt(0);
  if (!repository_) repository_ = std::make_unique<GSettingsRepository>(*document_);
  list_ = std::make_unique<GmActionList>(stored, *repository_);
}

bool GmActionListFile::IsWritable() const {
  return list_ && list_->IsValid() &&
         (HasExtensionOf(GetPath(), kGmActionListFileType) || HasExtensionOf(GetPath(), kGmTemporaryFileType) ||
          !list_->GetGlobalChangeInfo());
}

bool GmActionListFile::Save() {
  if (!IsWritable() || !list_->IsModified()) return true;
  if (list_->IsLocked() && !list_->StoreProtectedPayload()) return false;
  return Write();
}

bool GmActionListFile::Write() {
  list_->PrepareForSave();
  list_.reset();
  try {
    const GProgressScope progress(0);
    std::int32_t major = 0, minor = 0;
    document_->GetPDFVersion(major, minor);
    if (major > 1 || minor > kNewestPDFMinorOfLists) {
      document_->SetPDFVersion(major = 1, minor = kNewestPDFMinorOfLists);
    }
    document_->Save(GADocSaveParams(0, GetPath(), major, minor));
  } catch (const GException&) {
    Load();
    list_->SetModified();
    return false;
  }
  repository_.reset();
  document_.reset();
  Open();
  return true;
}
