#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

class GASavedFile;

// New security settings. Without an owner password that differs from the user's they restrict
// nothing but assembling.
class GASecuritySettings {
 public:
  enum Level : std::int32_t { kKeepLevel, kRC4With40Bits, kRC4With128Bits, kAES128 };
  enum Printing : std::int32_t { kKeepPrinting, kPrintNothing, kPrintLowResolution, kPrintAll };
  enum Changes : std::int32_t {
    kKeepChanges,
    kChangeNothing,
    kChangePages,        // not with 40 bits
    kChangeForms,        // not with 40 bits
    kChangeLayout,       // only with 40 bits
    kChangeAnnotations,  // and forms
    kChangeAll,
  };
  enum Copying : std::int32_t { kKeepCopying, kCopyNothing, kCopyAll, kCopyForAccessibility };
  enum Metadata : std::int32_t { kKeepMetadata, kEncryptMetadata, kClearMetadata };

  Level level = kKeepLevel;
  Printing printing = kKeepPrinting;
  Changes changes = kKeepChanges;
  Copying copying = kKeepCopying;
  Metadata metadata = kKeepMetadata;

  bool IsEmpty() const { return *this == GASecuritySettings(); }
  bool operator==(const GASecuritySettings&) const = default;
};

// Bits of GADoc::SetIntSetting: what a document asks of its next saves.
constexpr std::int32_t kGAWithoutObjectStreams = 1;
constexpr std::int32_t kGASaveAnew = 2;  // once, and no update

// In what a file that was saved falls short.
enum class GASaveWarning { kNotLinearized, kObjectsLost };

// What a save is to do. Listeners of the will-save message may change the document's copy of it.
class GADocSaveParams {
 public:
  static constexpr std::uint32_t kMerge = 1;
  static constexpr std::uint32_t kIncremental = 2;
  static constexpr std::uint32_t kLinearize = 4;

  explicit GADocSaveParams(std::uint32_t mode = 0) : mode_(mode) {}
  GADocSaveParams(std::uint32_t mode, const GPathName& path, std::int32_t major = 0, std::int32_t minor = 0)
      : path_(path), mode_(mode), major_(major), minor_(minor) {}

  // Empty: the document's own file.
  const GPathName& GetPathName() const { return path_; }
  void SetPathName(const GPathName& path) { path_ = path; }

  std::uint32_t GetMode() const { return mode_; }
  void SetMergeObjects(bool on) { SetBit(kMerge, on); }
  void SetIncremental(bool on) { SetBit(kIncremental, on); }
  void SetLinearize(bool on) { SetBit(kLinearize, on); }
  bool IsMergeObjects() const { return (mode_ & kMerge) != 0; }
  bool IsLinearize() const { return (mode_ & kLinearize) != 0; }
  // False whenever security changes: that takes a full save.
  bool IsIncremental() const {
    return (mode_ & kIncremental) != 0 && !ownerPassword_ && !userPassword_ && !removeSecurity_ &&
           (!settings_ || settings_->IsEmpty());
  }

  // Asks for nothing but a file of the document.
  bool IsPlain() const {
    return mode_ == 0 && !ownerPassword_ && !userPassword_ && !removeSecurity_ &&
           (!settings_ || settings_->IsEmpty()) && major_ == 0 && compressionMode_ == 0 && !finisher_;
  }
  // As long as the document has no changes, its new file is the old one byte for byte: signatures hold.
  void SetKeepBytes(bool on) { keepBytes_ = on; }
  bool KeepsBytes() const { return keepBytes_; }

  // A file that nobody misses after a power cut: the save doesn't wait for the disk.
  void SetTemporary(bool on) { isTemporary_ = on; }
  bool IsTemporary() const { return isTemporary_; }

  // 0.0 keeps the document's version.
  void GetPDFVersion(std::int32_t& major, std::int32_t& minor) const { major = major_, minor = minor_; }
  void SetPDFVersion(std::int32_t major, std::int32_t minor) { major_ = major, minor_ = minor; }

  // Null leaves it to the document.
  const GBuffer* GetOwnerPassword() const { return ownerPassword_ ? &*ownerPassword_ : nullptr; }
  const GBuffer* GetUserPassword() const { return userPassword_ ? &*userPassword_ : nullptr; }
  void SetOwnerPassword(const GBuffer& password) { ownerPassword_ = GBuffer(password.View()); }
  void SetUserPassword(const GBuffer& password) { userPassword_ = GBuffer(password.View()); }
  const GASecuritySettings* GetSecuritySettings() const { return settings_ ? &*settings_ : nullptr; }
  void SetSecuritySettings(const GASecuritySettings& settings) { settings_ = settings; }
  GADocSaveParams& SetRemoveSecurity(bool remove) {
    removeSecurity_ = remove;
    return *this;
  }
  bool GetRemoveSecurity() const { return removeSecurity_; }

  // 0 as the file had it, 3 objects in object streams (needs PDF 1.5); see GASaveInfo.
  std::int32_t GetCompressionMode() const { return compressionMode_; }
  void SetCompressionMode(std::int32_t mode) { compressionMode_ = mode; }

  // Gets the new file when all of it is written, before it takes the place of the old one; what it throws makes the
  // save fail. Who adds a finisher calls the one that is there at its end: signatures come last.
  using Finisher = std::function<void(const GASavedFile& saved)>;
  const Finisher& GetFinisher() const { return finisher_; }
  void SetFinisher(Finisher finisher) { finisher_ = std::move(finisher); }

  // Hears the warnings, the gravest last. They count only when the save succeeds.
  using Warner = std::function<void(GASaveWarning)>;
  void SetWarner(Warner warner) { warner_ = std::move(warner); }
  void Warn(GASaveWarning warning) const {
    if (warner_) warner_(warning);
  }

 private:
  void SetBit(std::uint32_t bit, bool on) { mode_ = on ? mode_ | bit : mode_ & ~bit; }

  GPathName path_;
  std::uint32_t mode_;
  std::int32_t major_ = 0, minor_ = 0;
  std::optional<GBuffer> ownerPassword_, userPassword_;
  std::optional<GASecuritySettings> settings_;
  bool removeSecurity_ = false, keepBytes_ = false, isTemporary_ = false;
  std::int32_t compressionMode_ = 0;
  Finisher finisher_;
  Warner warner_;
};
