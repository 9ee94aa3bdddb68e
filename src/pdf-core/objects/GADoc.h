#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GAObject.h"

class GADocSaveParams;
class GAObjectFactory;
class GAPDFFile;
class GASecuritySettings;
class GDateTime;
struct GFileTypeRecord;

// The operations of a document; see GADoc. The file-backed implementation is GADocNativeImp.
class GADocImp {
 public:
  virtual ~GADocImp();

  virtual std::int32_t Save(const GADocSaveParams& params) = 0;
  virtual const GPathName& GetPathName() const = 0;
  virtual GAPDFFile* GetPDFFile() = 0;
  virtual void Open() = 0;
  virtual void Close() = 0;
  virtual void Unload() = 0;

  virtual bool GetHeaderVersion(std::int32_t& major, std::int32_t& minor) = 0;
  virtual void GetPDFVersion(std::int32_t& major, std::int32_t& minor) = 0;
  virtual void SetPDFVersion(std::int32_t major, std::int32_t minor) = 0;

  virtual GADict GetRoot() = 0;
  virtual GADict GetInfo() = 0;
  virtual bool HasInfo() = 0;
  virtual GADict GetOrCreateInfo() = 0;
  virtual GADict GetTrailer() = 0;
  virtual GAObject GetObject(std::uint32_t number) = 0;

  virtual bool IsModified() const = 0;
  virtual void SetModified(bool modified) = 0;
  virtual void BeginKeepModified() = 0;
  virtual void EndKeepModified() = 0;

  virtual void GetFileID(GBuffer& first, GBuffer& second) = 0;
  virtual void SetFileID(const GBuffer& first, const GBuffer& second) = 0;
  virtual GAObjectImp* AsObjectImp() = 0;
  virtual const GFileTypeRecord* GetFileType() = 0;
  virtual bool SetFileType(const GFileTypeRecord* type) = 0;
  virtual bool WasRepaired() const = 0;
  virtual bool IsLinearized() = 0;

  virtual bool IsEncrypted() = 0;
  virtual std::int32_t GetEncryptionKind() = 0;
  virtual bool GetSecurityFilterName(GBuffer& name) = 0;
  virtual std::uint32_t GetPermissions() = 0;
  virtual void SetPassword(const GBuffer& password) = 0;
  virtual const GBuffer& GetPassword() const = 0;
  virtual void EncryptString(GBuffer& bytes, std::uint32_t number, std::uint32_t generation) = 0;
  virtual void DecryptString(GBuffer& bytes, std::uint32_t number, std::uint32_t generation) = 0;

  virtual std::uint64_t GetByteOffset(std::uint32_t number, std::uint16_t generation) = 0;
  virtual void GetRevisionOffsets(std::vector<std::uint64_t>& ends) = 0;
  virtual std::uint64_t GetByteOffsetInRevision(std::uint32_t number, std::uint16_t generation,
                                                std::int32_t revision) = 0;

  virtual std::int32_t GetIntSetting() const = 0;
  virtual void SetIntSetting(std::int32_t value) = 0;

  // For the next save.
  virtual void SetNewUserPassword(const GBuffer& password) = 0;
  virtual void SetNewOwnerPassword(const GBuffer& password) = 0;
  virtual void SetSecuritySettings(const GASecuritySettings& settings) = 0;
  virtual void SetRemoveSecurity(bool remove) = 0;

  // Throws 1000102 while the document is unloaded.
  virtual GAObjectFactory& GetObjectFactory() = 0;
  // Null then; it loads nothing and never throws.
  virtual GAObjectFactory* FindObjectFactory() = 0;

  // The permission word from a handler's values: 1 print, 2 high quality, 4 modify, 8 annotate, 16 fill in forms, 32
  // assemble, 64 extract for accessibility, 128 copy, 256 full access; all bits when nothing restricts.
  static std::uint32_t ComputePermissions(std::int32_t revision, bool print, bool modify, bool copy, bool annotate,
                                          bool fillForms, bool extractForAccessibility, bool assemble,
                                          bool printHighQuality, bool fullAccess);
  static bool ReadHeaderVersion(GInStream& in, std::int32_t& position, std::int32_t& length, std::int32_t& major,
                                std::int32_t& minor);
  static bool ParseVersion(const char* text, std::int32_t& major, std::int32_t& minor, std::int32_t& length);
  static void FormatVersion(std::int32_t major, std::int32_t minor, std::int32_t width, GBuffer& out);
};

// Handle on a document, which is an object too. Opening from a path counts as one Open; each further Open needs its own
// Close. The last Close releases everything that was loaded; objects that are still held stay readable as far as they
// are in memory, everything else of theirs throws 1000102.
class GADoc : public GAObject {
 public:
  GADoc() = default;
  explicit GADoc(const GPathName& path) : GADoc(path, GBuffer()) {}
  GADoc(const GPathName& path, const GBuffer& password, bool openForUpdate = true);
  explicit GADoc(GADocImp* imp) : GAObject(imp ? imp->AsObjectImp() : nullptr) {}
  static GADoc FromObject(const GAObject& object);
  GADocImp& Imp() const;

  // On an empty handle: makes a new document.
  void Open();
  void Close() const { Imp().Close(); }
  // Stamps the modification date unless told not to.
  std::int32_t Save(const GADocSaveParams& params);
  void SetKeepModDate(bool keep) { keepModDate_ = keep; }

  const GPathName& GetPathName() const { return Imp().GetPathName(); }
  GAPDFFile* GetPDFFile() const { return Imp().GetPDFFile(); }
  GADict GetRoot() const { return Imp().GetRoot(); }
  GADict GetInfo() const { return Imp().GetInfo(); }
  bool HasInfo() const { return Imp().HasInfo(); }
  GADict GetOrCreateInfo() const { return Imp().GetOrCreateInfo(); }
  GADict GetTrailer() const { return Imp().GetTrailer(); }
  GAObject GetObject(std::uint32_t number) const { return Imp().GetObject(number); }
  bool GetHeaderVersion(std::int32_t& major, std::int32_t& minor) const { return Imp().GetHeaderVersion(major, minor); }
  void GetPDFVersion(std::int32_t& major, std::int32_t& minor) const { Imp().GetPDFVersion(major, minor); }
  void SetPDFVersion(std::int32_t major, std::int32_t minor) const { Imp().SetPDFVersion(major, minor); }
  bool IsModified() const { return Imp().IsModified(); }
  void SetModified(bool modified) const { Imp().SetModified(modified); }
  void BeginKeepModified() const { Imp().BeginKeepModified(); }
  void EndKeepModified() const { Imp().EndKeepModified(); }
  void GetFileID(GBuffer& first, GBuffer& second) const { Imp().GetFileID(first, second); }
  const GFileTypeRecord* GetFileType() const { return Imp().GetFileType(); }
  bool SetFileType(const GFileTypeRecord* type) const { return Imp().SetFileType(type); }
  bool WasRepaired() const { return Imp().WasRepaired(); }
  bool IsLinearized() const { return Imp().IsLinearized(); }
  bool IsEncrypted() const { return Imp().IsEncrypted(); }
  // 1 none, 2 another handler, 4 unknown form, 8 RC4 of 40 bits, 16 longer RC4, 32 RC4 as crypt filter, 64 AES.
  std::int32_t GetEncryptionKind() const { return Imp().GetEncryptionKind(); }
  bool GetSecurityFilterName(GBuffer& name) const { return Imp().GetSecurityFilterName(name); }
  // See GADocImp::ComputePermissions.
  std::uint32_t GetPermissions() const { return Imp().GetPermissions(); }
  void SetPassword(const GBuffer& password) const { Imp().SetPassword(password); }
  // The one that opens the document's file.
  const GBuffer& GetPassword() const { return Imp().GetPassword(); }
  // In place, as strings of that object; nothing happens in a document without encryption.
  void EncryptString(GBuffer& bytes, std::uint32_t number, std::uint32_t generation) const {
    Imp().EncryptString(bytes, number, generation);
  }
  void DecryptString(GBuffer& bytes, std::uint32_t number, std::uint32_t generation) const {
    Imp().DecryptString(bytes, number, generation);
  }
  std::int32_t GetIntSetting() const { return Imp().GetIntSetting(); }
  void SetIntSetting(std::int32_t value) const { Imp().SetIntSetting(value); }
  GAObjectFactory& GetObjectFactory() const { return Imp().GetObjectFactory(); }

  void SetCreationDate(const GDateTime& date) const;
  void SetModDate(const GDateTime& date) const;
  bool GetCreationDate(GDateTime& date) const;

  // File position of an indirect object, 0 for others; 1000107 for one that is not in the file yet.
  std::uint64_t GetByteOffset(const GAObject& object) const;
  std::uint64_t GetByteOffset(std::uint32_t number, std::uint16_t generation) const {
    return Imp().GetByteOffset(number, generation);
  }
  // Ends of the file's revisions, ascending; empty when they can't be read.
  void GetRevisionOffsets(std::vector<std::uint64_t>& ends) const;
  std::uint64_t GetByteOffsetInRevision(std::uint32_t number, std::uint16_t generation, std::int32_t revision) const {
    return Imp().GetByteOffsetInRevision(number, generation, revision);
  }
  // The revision that ends within 6 bytes of the position, or -1.
  std::int32_t FindRevision(std::uint64_t position) const;

 private:
  bool keepModDate_ = false;
};

// Changes made while it lives leave the document's modified flag alone: for reads that cache.
class GAKeepModifiedScope {
 public:
  explicit GAKeepModifiedScope(const GADoc& doc) : doc_(doc) { doc_.BeginKeepModified(); }
  GAKeepModifiedScope(const GAKeepModifiedScope&) = delete;
  GAKeepModifiedScope& operator=(const GAKeepModifiedScope&) = delete;
  ~GAKeepModifiedScope() { doc_.EndKeepModified(); }

 private:
  GADoc doc_;
};
