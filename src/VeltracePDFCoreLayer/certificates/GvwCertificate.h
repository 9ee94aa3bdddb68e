#pragma once

#include <cstdint>

#include "VisitorFrameworkLayer/certification/GvwCertificateID.h"

class GADoc;
class GDateTime;
class GInternedName;
class GvwSession;

// The statement, kept in a document, that a check was made on it: by which type of check, with which result, when, and
// which parts of the document it vouches for.
class GvwCertificate {
 public:
  GvwCertificate() = default;
  GvwCertificate(const GvwCertificate&) = delete;
  GvwCertificate& operator=(const GvwCertificate&) = delete;
  virtual ~GvwCertificate() = default;

  // Names this object, not what is stored: it changes with every save.
  virtual const GBuffer& GetInstanceID() const = 0;
  virtual GADoc GetDocument() const = 0;
  virtual const GvwCertificateID& GetCertificateID() const = 0;
  virtual void SetTypeVersion(const GBuffer& version) = 0;
  virtual void SetTypeDescription(const GString& text) = 0;
  // The application that made it.
  virtual void GetImplementationDescription(GString& text) const = 0;
  // The session that wrote it, or null.
  virtual GvwSession* GetSession() const = 0;

  virtual void SetResult(GvwCertificateResult result) = 0;
  virtual GvwCertificateResult GetResult() const = 0;
  virtual void GetStateDescription(GString& text) const = 0;
  virtual void SetStateDescription(const GString& text) = 0;
  // Whether something that it vouches for changed since the result was set.
  virtual bool IsInvalidated() const = 0;

  virtual bool HasData(const GInternedName& name) const = 0;
  virtual void SetData(const GInternedName& name, const GBuffer& bytes, GvwDataStorage storage) = 0;
  // Without such an item the bytes are empty and the storage stays.
  virtual void GetData(const GInternedName& name, GBuffer& bytes, GvwDataStorage& storage) const = 0;
  virtual void RemoveData(const GInternedName& name) = 0;
  virtual void ClearData() = 0;
  virtual void SetDataDescription(const GString& text) = 0;
  virtual void GetDataDescription(GString& text) const = 0;
  // Of the content that it covers.
  virtual void SetFingerprint(const GBuffer& bytes) = 0;
  virtual void GetFingerprint(GBuffer& bytes) const = 0;
  virtual void CopyDataTo(GvwCertificate& target) const = 0;

  // What it vouches for: a mask of GOVCertify.
  virtual void SetZones(std::uint32_t zones) = 0;
  virtual void GetZones(std::uint32_t& zones) const = 0;
  virtual void GetStatementDescription(GString& text) const = 0;
  virtual void SetStatementDescription(const GString& text) = 0;
  // False when nobody noted it.
  virtual bool GetTime(GDateTime& time) const = 0;
};

// Whether the name is that of the profile, a report database or the sign-off database, which the first generation of
// histories keeps too.
bool IsPreflightDataName(const GInternedName& name);
