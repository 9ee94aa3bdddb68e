#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "VeltracePDFCoreLayer/format/Certificate.h"

namespace VT2 {

// The person who worked in a session. Sessions and their record share it.
class User final : public GRefCount {
 public:
  const std::string& GetID() const { return id_; }  // empty until it is stored

  std::string name, company, street, postalCode, city, state, country, email, phone, fax;
  LangAlt message;

 private:
  friend class Store;
  std::string id_;
};

// One session of editing. Its record owns it.
class Session final : public GNonCopyable {
 public:
  Session() = default;
  ~Session();

  std::int32_t GetID() const { return id_; }
  User* GetUser() const { return user_.Get(); }
  // While it is open, now.
  Time GetEndTime() const { return isEnded_ ? endTime_ : Now(); }
  void SetEndTime(Time time) { endTime_ = time, isEnded_ = true; }
  void ClearEndTime() { isEnded_ = false; }  // it goes on
  const std::vector<GSharedObject<Certificate>>& GetCertificates() const { return certificates_; }
  // Throws for an identifier or start byte that was never set.
  void Validate() const;

  Zones zones;
  Time startTime;
  std::int64_t startByte = -1;  // where it begins in the document's file
  LangAlt comment;
  std::vector<LangAlt> changeDescs;
  Data data;
  std::string toolID, toolVersion;
  LangAlt toolDesc;
  std::string applID, applVersion;
  LangAlt applDesc;

 private:
  friend class Root;
  friend class Store;
  void AddCertificate(GSharedObject<Certificate> certificate);
  void RemoveCertificate(Certificate& certificate);

  std::int32_t id_ = -1;
  bool isStored_ = false;
  GSharedObject<User> user_;
  std::vector<GSharedObject<Certificate>> certificates_;
  Time endTime_;
  bool isEnded_ = false;
};

}  // namespace VT2
