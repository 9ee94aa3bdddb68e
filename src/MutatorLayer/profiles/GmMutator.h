#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/presets/GfmFileProperties.h"
#include "pdf-core/objects/GAContainers.h"

class GPathName;

// What checks or changes documents: a profile or an action list, over its dictionary in a document that somebody else
// owns. To stamp is to set the date of the last change to now and to mark it modified. The lock only changes how it is
// written: in memory a locked one has all its content.
class GmMutator : public GfmFileProperties {
 public:
  enum Kind : std::int32_t { kActionList = 1, kProfile = 2 };
  virtual Kind GetMutatorKind() const = 0;
  const GADict& GetDictionary() const { return root_; }

  bool IsValid() const final { return valid_; }
  bool IsModified() const final { return valid_ && modified_; }
  void SetModified() { modified_ = true; }
  void ClearModified() { modified_ = false; }
  // Stamps.
  void Touch();
  virtual void SetLastChanged(const GDateTime& date) = 0;
  bool GetLastChanged(GDateTime& date) const final;

  GString GetName() const final;
  void SetName(const GString& name) final;
  GString GetAuthor() const final;
  void SetAuthor(const GString& author);
  GString GetCompany() const final;
  void SetCompany(const GString& company);
  GString GetDescription() const final;
  void SetDescription(const GString& description) final;

  // Both -1 when it is not valid.
  virtual void GetVersion(std::int32_t& major, std::int32_t& minor) const = 0;
  void SetVersion(std::int32_t major, std::int32_t minor);
  std::int32_t GetMajorVersion() const;
  std::int32_t GetMinorVersion() const;

  bool IsLocked() const { return lockState_ != 0; }
  std::int32_t GetLockState() const { return lockState_; }
  void SetLockState(std::int32_t state);
  // An empty one takes a profile's password away, and leaves that of an action list.
  void SetPassword(const GBuffer& password);
  // True for any password while it is not locked.
  bool CheckPassword(const GBuffer& password) const;

  bool HasProtectedPayload() const;
  // For the file, before it writes: the content gives way to its encrypted copy. After a failure nothing has changed.
  bool StoreProtectedPayload();

 protected:
  explicit GmMutator(GADict root) : root_(std::move(root)) {}

  virtual double EncodeVersion(std::int32_t major, std::int32_t minor) const = 0;
  virtual const GInternedName& GetDescriptionKey() const;
  // Writes all of it, unlocked, as a file of its kind; becomes a copy of what such a file holds.
  virtual bool WriteUnlockedCopy(const GPathName& path) = 0;
  virtual bool ReadUnlockedCopy(const GPathName& path) = 0;
  virtual void RemoveContent() = 0;

  // Steps of making and loading.
  void WriteCommonHeader(const GInternedName& type, std::int32_t major, std::int32_t minor);
  bool HasCommonHeader(const GInternedName& type) const;
  bool GetInfoDate(const GInternedName& key, GDateTime& date) const;
  static GBuffer FormatDate(const GDateTime& date);
  void RemoveProtectedPayload();
  // Takes the lock from the payload or from its old form. False when the payload is damaged.
  bool LoadLock();
  void FinishLoading(const GDateTime& lastChanged);
  void CopyEntriesFrom(const GmMutator& other);

  GADict root_;
  GADict info_;  // empty until it was loaded
  bool valid_ = false;
  bool modified_ = false;
  std::int32_t lockState_ = 0;
  GBuffer verifier_;

 private:
  GString GetInfoText(const GInternedName& key) const;
  void SetInfoText(const GInternedName& key, const GString& text);
  bool LoadProtectedPayload();
  void MigrateOldPassword();
};
