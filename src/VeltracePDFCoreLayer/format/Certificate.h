#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "VeltracePDFCoreLayer/format/DataValue.h"
#include "VeltracePDFCoreLayer/format/LangAlt.h"
#include "VeltracePDFCoreLayer/format/Time.h"

class TXMPMeta;

namespace VT2 {

class Root;
class Session;

enum class CertificateState { kErrors, kWarnings, kInfo, kSuccess, kUnknown };

// Paths of the kinds of change, such as "/All/PDF/Metadata".
using Zones = std::set<std::string>;
inline constexpr char kAllZones[] = "/All";
// Whether a path of one begins with a path of the other, byte by byte.
bool ZonesOverlap(const Zones& a, const Zones& b);

// What a tool said of a document in a session: about what, with which outcome, and on which parts of the document that
// rests. A change to one of those invalidates it. Its record and whoever works with it share it.
class Certificate : public GRefCount {
 public:
  Certificate() = default;
  // Belongs to no session, and has no state and implementation; made now.
  virtual GSharedObject<Certificate> Clone() const;

  const std::string& GetClassID() const { return classID_; }
  // Null outside of a record.
  Session* GetSession() const { return session_; }
  CertificateState GetState() const { return state_; }
  // Makes it valid again.
  void SetState(CertificateState state);
  bool IsInvalidated() const { return isInvalidated_; }
  // Whether that invalidated it now.
  bool InvalidateForZones(const Zones& changed);

  std::string classVersion = "1";
  std::string typeID, typeVersion;
  LangAlt typeDesc;
  std::string implID, implVersion;
  LangAlt implDesc;
  LangAlt statementDesc;
  LangAlt stateDesc;
  Zones zones{kAllZones};
  Data data;
  LangAlt dataDesc;
  std::string fingerprint;
  Time time = Now();

 protected:
  explicit Certificate(const std::string& classID) : classID_(classID) {}
  Certificate(const Certificate& other);

 private:
  friend class CertificateClass;
  friend class Session;
  friend class Store;

  std::string classID_;
  Session* session_ = nullptr;
  CertificateState state_ = CertificateState::kUnknown;
  bool isInvalidated_ = false;
  std::int32_t storedPosition_ = 0;  // in the document's list, from 1
};

class PreflightCertificate final : public Certificate {
 public:
  static constexpr char kClassID[] = "Preflight";
  PreflightCertificate() : Certificate(kClassID) {}
  GSharedObject<Certificate> Clone() const override;

  bool isProofOfPreflight = true;
};

// Makes, reads and writes the certificates of one class. This one serves those of no class and of unknown ones.
class CertificateClass {
 public:
  virtual ~CertificateClass() = default;
  virtual std::string GetClassID() const { return {}; }
  virtual GSharedObject<Certificate> CreateCertificate() const;
  // Throws for the first required property that is missing.
  void Validate(const Certificate& certificate) const;
  // `path` is that of the certificate in the metadata. The session is found in the record, which must hold it.
  virtual void Read(const TXMPMeta& xmp, const std::string& path, Root& record, Certificate& certificate) const;
  virtual void Write(TXMPMeta& xmp, const std::string& path, const Certificate& certificate) const;
};

// The classes by their identifiers.
class CertificateClassRegistry {
 public:
  CertificateClassRegistry();
  // In place of an earlier one.
  void Register(std::unique_ptr<CertificateClass> certificateClass);
  bool IsRegistered(const std::string& classID) const { return classes_.contains(classID); }
  // The class for all others when it is unknown.
  const CertificateClass& GetClass(const std::string& classID) const;

 private:
  std::map<std::string, std::unique_ptr<CertificateClass>> classes_;
};

}  // namespace VT2
