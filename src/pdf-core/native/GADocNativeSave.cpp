#include <cerrno>

#include "BasicFrameworkCoreLayer/codecs/GMD5.h"
#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"
#include "BasicFrameworkCoreLayer/platform/PUNIXSystemException.h"
#include "BasicFrameworkCoreLayer/streams/GInStreamDecorators.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/native/GANativePDFFile.h"
#include "pdf-core/native/GAXObjectIdentifiers.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectCache.h"
#include "pdf-core/objects/GASavedFile.h"

// A save writes a new file beside the target and puts it in the target's place when it is complete. Until then the
// document stays loaded with its changes, and nothing touches the old file.

namespace {

// A system's refusal is told as the layer's own; other failures, a full disk for one, say more themselves.
template <class F>
void TakeTarget(F&& step) {
  try {
    step();
  } catch (const PUNIXSystemException& failure) {
    for (const int refusal : {EACCES, EPERM, EROFS, EAGAIN, EBUSY, ETXTBSY, EISDIR}) {
      if (failure.GetErrorNumber() == refusal) throw GASimpleException(GACode::kNotWritable);
    }
    throw;
  }
}

class SavedFile final : public GASavedFile {
 public:
  // Offsets of the plan count from `headerOffset`.
  SavedFile(const std::shared_ptr<GFileBase>& file, std::int64_t headerOffset, const GASaveInfo& plan,
            GANativeObjectFactory& factory)
      : file_(file), headerOffset_(headerOffset), plan_(plan), factory_(factory) {}
  const std::shared_ptr<GFileBase>& GetFile() const override { return file_; }
  std::int64_t GetByteOffset(const GAObject& object) const override {
    const GASaveRecord* record = FindRecord(object);
    return record && record->offset > 0 ? record->offset + headerOffset_ : -1;
  }
  void EncryptString(GBuffer& bytes, const GAObject& object) const override {
    const GASaveRecord* record = FindRecord(object);
    const GAStandardSecurity* security =
        record && record->streamNumber == 0 ? factory_.GetWriteSecurity(*object.GetImp()->AsNative()) : nullptr;
    if (security) security->EncryptString(bytes, record->number, record->generation);
  }

 private:
  const GASaveRecord* FindRecord(const GAObject& object) const {
    const GAObjectNativeImp* native = object.GetImp()->AsNative();
    return native ? plan_.Find(native->GetRef()) : nullptr;
  }

  const std::shared_ptr<GFileBase> file_;
  const std::int64_t headerOffset_;
  const GASaveInfo& plan_;
  GANativeObjectFactory& factory_;
};

}  // namespace

std::int32_t GADocNativeImp::Save(const GADocSaveParams& wanted) {
  GADocSaveParams given = wanted;
  if ((intSetting_ & kGASaveAnew) != 0) given.SetIncremental(false);
  if (temporaryFile_ && given.GetPathName().IsEmpty()) return SaveInWorkFolder(given);
  const GProgressScope progress(1);
  EnsureLoaded();
  const GPathName target = given.GetPathName().IsEmpty() ? path_ : given.GetPathName();
  const bool hasTarget = GFileSystem::FileExistsNoThrow(target);
  const bool isOwnFile = hasTarget && !IsNew() && GFileSystem::IsSameItem(target, path_);
  if (given.IsIncremental() && !openForUpdate_ && isOwnFile) {
    throw GASimpleException(GACode::kIncrementalReadOnly);
  }
  if (hasTarget && !isOwnFile && (!GFileSystem::IsWritable(target) || GFileSystem::IsBusy(target))) {
    throw GASimpleException(GACode::kNotWritable);
  }
  CheckFileIsAsRead(target);
  if (modified_) GADropOldXObjectIdentifiers(*factory_);
  GADocSaveParams params = given;
  MergePendingSecurity(params);
  params.SetKeepBytes(given.KeepsBytes() && params.IsPlain() && !modified_);
  if (!params.KeepsBytes()) UpdateFileID();
  const GADoc self(this);
  try {
    GSignal<GADocWillSaveMessage>::For(kGAWillSave).Emit({self, &params});
    GSignal<GADoc>::For(kGAStateGoes).Emit(self);
    if (params.KeepsBytes() && (modified_ || params.GetFinisher())) {
      params.SetKeepBytes(false);
      UpdateFileID();
    }
    WriteFile(target, params);
  } catch (...) {
    factory_->DropNewSecurity();
    if (GAObjectCacheRegistry* caches = GAObjectCacheRegistry::GetInstance()) caches->SetDocumentEnabled(self, true);
    GSignal<GADocDidSaveMessage>::For(kGASaveFailed).Emit({self});
    throw;
  }
  Unload();
  path_ = target;
  temporaryFile_.reset();
  modified_ = false;
  intSetting_ &= ~kGASaveAnew;
  ClearPendingSecurity();
  majorVersion_ = minorVersion_ = 0;  // as the file now says
  isVersionChanged_ = false;
  try {
    Reload();
  } catch (const GException&) {
    // The file is saved. Whoever needs the document next loads it, and hears what is wrong.
  }
  GSignal<GADocDidSaveMessage>::For(kGADidSave).Emit({self});
  return 0;
}

// The name that a new document's file had may be somebody else's by now.
std::int32_t GADocNativeImp::SaveInWorkFolder(GADocSaveParams params) {
  GPathName target;
  GFileSystem::CreateUniqueFilePath(GPathName(path_.GetParent(), GPathName("Nrv_NewDoc_XXXXX")), target);
  params.SetPathName(target);
  try {
    return Save(params);
  } catch (...) {
    if (temporaryFile_) GFileSystem::DeleteFileNoThrow(target);
    throw;
  }
}

// Objects from a file that was written to meanwhile are a mixture of two documents. A file that only lost its name to
// a newer one still reads well, but must not take that one's place.
void GADocNativeImp::CheckFileIsAsRead(const GPathName& target) const {
  if (IsNew()) return;
  if (file_->WasOverwritten() ||
      (file_->WasReplaced() && GFileSystem::FileExistsNoThrow(target) && GFileSystem::IsSameItem(target, path_))) {
    throw GASimpleException(GACode::kFileChanged);
  }
}

void GADocNativeImp::WriteFile(const GPathName& target, const GADocSaveParams& given) {
  GADocSaveParams params = given;
  std::int32_t major, minor;
  params.GetPDFVersion(major, minor);
  if (major > 0) SetPDFVersion(major, minor);
  std::optional<GSafeReplace> save;
  TakeTarget([&] { save.emplace(target); });
  GFileOutStream& out = save->GetStream();
  std::int64_t start = 0;
  if (params.IsIncremental() || params.KeepsBytes()) {
    const GProgressScope progress(0.1);
    GPartialInStream old(file_->OpenStreamAt(0), 0, file_->GetLength());
    GInStreamCopyToOutStream(old, out);
    if (out.GetPosition() != file_->GetLength()) throw GSimpleException(GErrorCode::kReadFailed);  // it shrank
    start = file_->GetLength() - file_->GetHeaderOffset();
  }
  if (!params.KeepsBytes()) {
    const GProgressScope progress(0.9);
    const GASaveInfo plan = factory_->WriteDocument(out, start, params);
    if (params.IsIncremental()) WriteHeaderVersion(*out.GetFile());
    if (params.GetFinisher()) {
      const std::int64_t headerOffset = params.IsIncremental() ? file_->GetHeaderOffset() : 0;
      params.GetFinisher()(SavedFile(out.GetFile(), headerOffset, plan, *factory_));
    }
  }
  if (!params.IsTemporary())
    TakeTarget([&] { out.Sync(); });  // which can take seconds, in which others may save the file
  CheckFileIsAsRead(target);
  TakeTarget([&] { save->Commit(!params.IsTemporary()); });
  // From here on the old file is gone; the password of the new one must fit it.
  if (!params.IsIncremental()) factory_->CommitNewSecurity();
}

// An update can't say by the catalog that the version is below 1.4. This is the only change that it ever makes to the
// old bytes, and none that may cost a signature.
void GADocNativeImp::WriteHeaderVersion(GFileBase& saved) {
  if (majorVersion_ != 1 || minorVersion_ >= 4 || !isVersionChanged_) return;
  const GAObject form = GetRoot().Get("AcroForm"_name);
  const GAObject flags = form.Is(kGADict) ? GADict::FromObject(form).Get("SigFlags"_name) : GAObject();
  if (flags.Is(kGANumber) && (GANumber::FromObject(flags).GetInteger() & 1) != 0) return;
  std::int32_t position, length, major, minor;
  if (!ReadHeaderVersion(*file_->OpenStreamAt(0), position, length, major, minor)) {
    throw GASimpleException(GACode::kNoVersion);
  }
  GBuffer text;
  FormatVersion(majorVersion_, minorVersion_, length, text);
  saved.WriteAt(position, text.GetData(), text.GetLength());
}

// The second identifier is new with every save; the first stays for ever.
void GADocNativeImp::UpdateFileID() {
  GBuffer seed;
  GDateTime::Now().ToPDFString(seed);
  seed.AppendView(path_.GetNative());
  if (HasInfo()) {
    GADictIterator entries(GetInfo());
    for (GAObject value; entries.NextValue(value);) {
      if (value.Is(kGAString)) seed.AppendBuffer(GAString::FromObject(value).GetBytes());
    }
  }
  GBuffer digest;
  GMD5Digest(seed, digest);
  GBuffer first, second;
  GetFileID(first, second);
  // The key of an encrypted file was made with the identifier it had: none, where it had none.
  const bool isFixed = !first.IsEmpty() || GetNativeFactory().GetSecurity();
  SetFileID(isFixed ? first : digest, digest);
}

void GADocNativeImp::MergePendingSecurity(GADocSaveParams& params) const {
  if (params.GetRemoveSecurity()) return;
  if (removeSecurity_) {
    params.SetRemoveSecurity(true);
    return;
  }
  if (!params.GetSecuritySettings() && newSecurity_) params.SetSecuritySettings(*newSecurity_);
  if (!params.GetOwnerPassword() && newOwnerPassword_) params.SetOwnerPassword(*newOwnerPassword_);
  if (!params.GetUserPassword() && newUserPassword_) params.SetUserPassword(*newUserPassword_);
}

void GADocNativeImp::ClearPendingSecurity() {
  newSecurity_.reset();
  newOwnerPassword_.reset();
  newUserPassword_.reset();
  removeSecurity_ = false;
}
