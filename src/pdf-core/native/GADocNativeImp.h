#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "pdf-core/file/GAXRef.h"
#include "pdf-core/native/GAObjectNativeImp.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GADocMessages.h"
#include "pdf-core/security/GADocSaveParams.h"

class GADocRepairScanner;
class GANativePDFFile;

// A document in a file. Loading reads the cross-reference and the trailer; objects come on demand. The file is never
// touched before a save.
class GADocNativeImp final : public GADocImp, public GAObjectNativeImp {
 public:
  // Reads nothing. A new document gets its `temporaryFile` open; `path` is the name that this file no longer has.
  GADocNativeImp(const GPathName& path, const GBuffer& password, bool openForUpdate, GSharedFile temporaryFile);
  ~GADocNativeImp() override;

  std::int32_t Save(const GADocSaveParams& params) override;
  const GPathName& GetPathName() const override { return path_; }
  GAPDFFile* GetPDFFile() override;
  void Open() override;
  void Close() override;
  void Unload() override;
  bool GetHeaderVersion(std::int32_t& major, std::int32_t& minor) override;
  void GetPDFVersion(std::int32_t& major, std::int32_t& minor) override;
  void SetPDFVersion(std::int32_t major, std::int32_t minor) override;
  // Somebody has set a version that knows no object streams.
  bool IsVersionSetBelow15() const { return isVersionChanged_ && majorVersion_ == 1 && minorVersion_ < 5; }
  GADict GetRoot() override;
  GADict GetInfo() override;
  bool HasInfo() override;
  GADict GetOrCreateInfo() override;
  GADict GetTrailer() override;
  GAObject GetObject(std::uint32_t number) override;
  bool IsModified() const override { return modified_; }
  void SetModified(bool modified) override { modified_ = modified; }
  void BeginKeepModified() override;
  void EndKeepModified() override;
  void GetFileID(GBuffer& first, GBuffer& second) override;
  void SetFileID(const GBuffer& first, const GBuffer& second) override;
  GAObjectImp* AsObjectImp() override { return this; }
  const GFileTypeRecord* GetFileType() override;
  bool SetFileType(const GFileTypeRecord* type) override;
  bool WasRepaired() const override;
  bool IsLinearized() override;
  bool IsEncrypted() override;
  std::int32_t GetEncryptionKind() override;
  bool GetSecurityFilterName(GBuffer& name) override;
  std::uint32_t GetPermissions() override;
  void SetPassword(const GBuffer& password) override;
  const GBuffer& GetPassword() const override { return password_; }
  void EncryptString(GBuffer& bytes, std::uint32_t number, std::uint32_t generation) override;
  void DecryptString(GBuffer& bytes, std::uint32_t number, std::uint32_t generation) override;
  std::uint64_t GetByteOffset(std::uint32_t number, std::uint16_t generation) override;
  void GetRevisionOffsets(std::vector<std::uint64_t>& ends) override;
  std::uint64_t GetByteOffsetInRevision(std::uint32_t number, std::uint16_t generation, std::int32_t revision) override;
  std::int32_t GetIntSetting() const override { return intSetting_; }
  void SetIntSetting(std::int32_t value) override { intSetting_ = value; }
  void SetNewUserPassword(const GBuffer& password) override { newUserPassword_ = GBuffer(password.View()); }
  void SetNewOwnerPassword(const GBuffer& password) override { newOwnerPassword_ = GBuffer(password.View()); }
  void SetSecuritySettings(const GASecuritySettings& settings) override { newSecurity_ = settings; }
  void SetRemoveSecurity(bool remove) override { removeSecurity_ = remove; }
  GAObjectFactory& GetObjectFactory() override;
  GAObjectFactory* FindObjectFactory() override;

  // The document as an object.
  using GAObjectNativeImp::GetByteOffset;
  GADocImp* AsDoc() override { return this; }
  GAObject Clone(GACloneStrategy&, const GADoc&) override { return GAObject(); }
  GAObject ConvertKind(std::int32_t, const GADoc&, GAConversionMap&) override { return GAObject(); }
  bool IsLoaded() const override { return openCount_ > 0; }
  std::uint32_t GetType() const override { return kGADocument; }
  std::uint32_t GetObjectNumber() const override { return 0; }
  std::uint32_t GetGeneration() const override { return 0; }
  GADoc GetDoc() const override { return GADoc(const_cast<GADocNativeImp*>(this)); }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy&) override { return 0; }
  void PushChildren(GATraversalStack& stack) override;
  void WriteBody(GANativeWriter&) override {}

  bool IsOpenForUpdate() const { return openForUpdate_; }
  // Whether it was never saved: only such a document gets a catalog made for it.
  bool IsNew() const { return temporaryFile_ != nullptr; }
  // Whether the cross-reference was made by reading all of the file, because its own can't be trusted.
  bool IsRebuilt() const { return isRebuilt_; }
  // From then on an object without a row is looked for in the file; before, what is missing tells how to open it.
  bool IsOpened() const { return isOpened_; }
  GANativePDFFile* GetNativeFile() { return file_.get(); }
  GANativeObjectFactory& GetNativeFactory();  // throws 1000102 while unloaded
  void MarkModified() { modified_ = true; }
  void SetKeptPassword(const GBuffer& password) { password_ = GBuffer(password.View()); }
  // Scans the file when there is no scanner yet and `create` is set.
  GADocRepairScanner* GetRepairScanner(bool create);
  // For a damaged file whose catalog led to no pages when it was opened; they may lie elsewhere in it.
  bool LacksPages() const { return lacksPages_; }
  // Whether the file's last change lacks its end. Older versions of what it changed may be there.
  bool IsCutOff();
  // For "Prev" of an update, counted from the header; 0 leaves it out, as a damaged section must be.
  std::int64_t GetLastXRefOffset();

 private:
  void Load();
  void LoadFactory(std::unique_ptr<GAXRefOriginal> table);
  std::unique_ptr<GAXRefOriginal> ReadTable();
  void CompleteRepair(bool keepsTable);
  void LookForPages();
  bool HasPages();
  std::int32_t CountLostPages();
  void EnsureLoaded();
  void Reload();
  void DetermineVersion();
  void WriteHeaderVersion(GFileBase& saved);
  void UpdateFileID();
  void MergePendingSecurity(GADocSaveParams& params) const;
  void ClearPendingSecurity();
  std::int32_t SaveInWorkFolder(GADocSaveParams params);
  void CheckFileIsAsRead(const GPathName& target) const;
  void WriteFile(const GPathName& target, const GADocSaveParams& params);

  GPathName path_;
  GBuffer password_;
  std::uint32_t openCount_ = 0;
  bool modified_ = false;
  bool savedModified_ = false;
  std::uint32_t keepModifiedDepth_ = 0;
  const bool openForUpdate_;
  GSharedFile temporaryFile_;
  bool isReloadDue_ = false;  // the file is saved, but could not be opened again yet
  bool isRebuilt_ = false;    // the table in use, or the last one, comes from the repair scanner
  std::int32_t majorVersion_ = 0, minorVersion_ = 0;  // 0.0: not asked for yet
  bool isVersionChanged_ = false;
  std::int32_t intSetting_ = 0;
  std::optional<GBuffer> newOwnerPassword_, newUserPassword_;
  std::optional<GASecuritySettings> newSecurity_;
  bool removeSecurity_ = false;
  std::unique_ptr<GANativePDFFile> file_;
  std::unique_ptr<GAXRef> xref_;
  std::unique_ptr<GADocRepairScanner> repairScanner_;
  bool lacksPages_ = false;
  bool isOpened_ = false;
  std::unique_ptr<GANativeObjectFactory> factory_;
};
