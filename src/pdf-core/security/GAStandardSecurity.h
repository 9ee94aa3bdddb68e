#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/security/GADocSaveParams.h"

// How strings or streams are encrypted.
enum GACryptMethod : std::int32_t {
  kGACryptUnknown = 0,  // by a crypt filter that the file lacks, or that is not known here
  kGACryptIdentity = 1,
  kGACryptNone = 2,
  kGACryptRC4 = 4,
  kGACryptAES = 8,
};

// What an Encrypt dictionary says, or is to say.
struct GAEncryptParams {
  GBuffer filter;
  GBuffer ownerValue;  // O
  GBuffer userValue;   // U
  std::int32_t permissions = -1;
  std::int32_t revision = -1;
  std::int32_t keyLength = 5;  // bytes
  bool isKeyLengthAssumed = false;
  std::int32_t version = 0;
  bool encryptMetadata = true;
  GACryptMethod streamMethod = kGACryptIdentity;
  GACryptMethod stringMethod = kGACryptIdentity;
  GACryptMethod filterMethod = kGACryptUnknown;  // of the crypt filter "StdCF", which single streams may name

  bool UsesAES() const { return version == 4 && filterMethod == kGACryptAES; }
};

// The standard security handler: V 1, 2 and 4 with R 2 to 4, RC4 and AES-128. It transforms the bytes it is given; what
// is encrypted is the document's business. One that exists was opened with a password that fits.
class GAStandardSecurity {
 public:
  static void ReadEncryptDict(const GADict& dict, GAEncryptParams& params);
  // Throws 1000119, 1000121 to 1000124.
  GAStandardSecurity(const GAEncryptParams& params, const GBuffer& firstID, const GBuffer& password);
  // A new handler for a save: AES where the settings name no level, metadata encrypted unless they say otherwise. With
  // an owner password only what they allow is allowed.
  GAStandardSecurity(const GBuffer& userPassword, const GBuffer& ownerPassword, const GBuffer& firstID,
                     const GASecuritySettings& settings);
  // Absent passwords and settings stay as they are. Throws 1000126 unless the owner opened it.
  void ChangeSecurity(const GBuffer* userPassword, const GBuffer* ownerPassword, const GASecuritySettings* settings);

  const GAEncryptParams& GetParams() const { return params_; }
  // Null when the handler does not know it.
  const GBuffer* GetOwnerPassword() const { return ownerAccess_ ? &ownerPassword_ : nullptr; }
  const GBuffer* GetUserPassword() const { return userAccess_ ? &userPassword_ : nullptr; }

  void DecryptString(GBuffer& bytes, std::uint32_t number, std::uint32_t generation) const;
  void EncryptString(GBuffer& bytes, std::uint32_t number, std::uint32_t generation) const;
  // How the data of a stream are encrypted: as its own crypt filter says, or else as all are; kGACryptIdentity where
  // they are not.
  GACryptMethod GetStreamMethod(const GADict& streamDict) const;
  // The source itself when the method changes nothing. Both throw 1000119 for an unknown one.
  std::unique_ptr<GInStream> CreateDecryptStream(std::unique_ptr<GInStream> source, GACryptMethod method,
                                                 std::uint32_t number, std::uint32_t generation) const;
  std::unique_ptr<GInStream> CreateEncryptStream(std::unique_ptr<GInStream> source, GACryptMethod method,
                                                 std::uint32_t number, std::uint32_t generation) const;
  // Length of a stream's data after encryption.
  static std::int64_t GetEncryptedLength(std::int64_t plainLength, GACryptMethod method);

 private:
  GAEncryptParams params_;
  GBuffer ownerPassword_, userPassword_;
  bool userAccess_ = false, ownerAccess_ = false;
  GBuffer fileKey_;
  GBuffer firstID_;
};

// The crypt filter that a stream names for itself (ISO 32000-1, 7.4.10); empty for none.
GInternedName GAGetCryptFilter(const GADict& streamDict);
