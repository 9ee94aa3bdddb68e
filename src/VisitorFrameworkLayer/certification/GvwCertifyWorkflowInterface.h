#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "VisitorFrameworkLayer/certification/GvwCertificateID.h"

class GADoc;
class GAObject;
class GInternedName;
class GPathName;
class GvwClientInterface;
class GvwClientMessage;
class GvwClientObserver;
class GvwEditLogRecord;
class GOSignatureField;
template <class T>
class GTable;

// An application as the history names it.
struct GvwApplicationRecord {
  GString longName, shortName, codedName;
  GString version;      // "12.1"
  GString versionText;  // shown in its place where there is one

  const GString& GetShownVersion() const { return versionText.IsEmpty() ? version : versionText; }
  // "Lumarin Toolkit 12.1"
  GString GetFullName() const;
};

// Who works with an application.
struct GvwApplicationUser {
  GString application, userName, company;
};

// How the rest of the system reaches the certification of documents, which lies above it and sets the instance while it
// runs. A document has one active session, whose certificates go by instance identifiers; these change with every save.
// For a document that is being closed the answer is "no", 0 or nothing; a certificate that is not there is a
// GvwCertificateIDException. An application -1 is the current one.
class GvwCertifyWorkflowInterface {
 public:
  static constexpr std::int32_t kCurrentApplication = -1;

  static GvwCertifyWorkflowInterface* Instance();  // null while there is no certification
  static void SetInstance(std::unique_ptr<GvwCertifyWorkflowInterface> instance);

  virtual ~GvwCertifyWorkflowInterface() = default;

  virtual std::int32_t RegisterApplication(const GvwApplicationRecord& record) = 0;
  virtual bool UnregisterApplication(std::int32_t application) = 0;
  virtual std::int32_t GetCurrentApplicationID() const = 0;
  virtual bool SetApplicationUser(const GvwApplicationUser& user, std::int32_t application) = 0;

  // The index of the type, -1 when the handler names none. A type that is there already is replaced.
  virtual std::int32_t RegisterCertificateType(std::unique_ptr<GvwClientInterface> handler,
                                               std::int32_t application) = 0;
  virtual bool UnregisterCertificateType(std::int32_t index) = 0;
  virtual std::int32_t IndexOfCertificateType(const GBuffer& type) const = 0;
  virtual GvwClientInterface* GetCertificateTypeHandler(const GBuffer& type) const = 0;

  // Observers may come and go while they are told something.
  virtual void AddObserver(GvwClientObserver& observer, const GBuffer& type) = 0;
  virtual void RemoveObserver(GvwClientObserver& observer, const GBuffer& type) = 0;
  virtual void NotifyObservers(const GBuffer& type, const GvwClientMessage& message) = 0;
  virtual void NotifyAllObservers(const GvwClientMessage& message) = 0;

  // Puts the document under the workflow: from now on it has a history. Nothing happens when it has one.
  virtual void StartWorkflow(const GADoc& doc) = 0;
  virtual bool IsVeltraceDocument(const GADoc& doc) = 0;
  virtual bool IsInWorkflow(const GADoc& doc) = 0;  // the same test
  // With them goes the document's history.
  virtual void RemoveAllCertificates(const GADoc& doc) = 0;
  // Whether it is the one that protects a history, which every save renews.
  virtual bool IsHistorySignature(const GOSignatureField& field) const = 0;

  // Bits of the options; without them the save is incremental and merges equal objects.
  static constexpr std::int32_t kSaveInFull = 1;
  static constexpr std::int32_t kSaveUnmerged = 2;
  // An empty path is the document's own file.
  virtual void SaveDocument(const GADoc& doc, const GString& comment, std::int32_t options, const GPathName& path) = 0;

  // Sessions from the oldest to the one in progress.
  virtual std::int32_t GetSessionCount(const GADoc& doc) = 0;
  virtual GvwSessionState GetSessionStatus(const GADoc& doc, std::int32_t index) = 0;

  virtual bool AddCertificate(const GADoc& doc, std::int32_t typeIndex, GBuffer& instance) = 0;
  virtual void GetCertificateIDs(const GADoc& doc, GTable<GBuffer>& instances) = 0;
  virtual void RemoveCertificate(const GADoc& doc, const GBuffer& instance) = 0;
  // The one that proves preflight.
  virtual bool GetCurrentCertificateID(const GADoc& doc, GBuffer& instance) = 0;

  // Only version and description can change.
  virtual void SetCertificateTypeInfo(const GADoc& doc, const GBuffer& instance, const GvwCertificateID& id) = 0;
  virtual void GetCertificateTypeInfo(const GADoc& doc, const GBuffer& instance, GvwCertificateID& id) = 0;
  virtual void SetCertificateStatement(const GADoc& doc, const GBuffer& instance, const GString& text) = 0;
  virtual void GetCertificateStatement(const GADoc& doc, const GBuffer& instance, GString& text) = 0;
  // What of the document the certificate vouches for: a mask of GOVCertify.
  virtual void SetCertificateZones(const GADoc& doc, const GBuffer& instance, std::uint32_t zones) = 0;
  virtual void GetCertificateZones(const GADoc& doc, const GBuffer& instance, std::uint32_t& zones) = 0;
  virtual void SetCertificateResult(const GADoc& doc, const GBuffer& instance, GvwCertificateResult result) = 0;
  virtual void GetCertificateStatus(const GADoc& doc, const GBuffer& instance, GvwSessionState& session,
                                    bool& invalidated, GvwCertificateResult& result) = 0;
  virtual void SetCertificateStateDescription(const GADoc& doc, const GBuffer& instance, const GString& text) = 0;
  virtual void GetCertificateStateDescription(const GADoc& doc, const GBuffer& instance, GString& text) = 0;

  virtual void SetCertificateData(const GADoc& doc, const GBuffer& instance, const GInternedName& name,
                                  const GBuffer& bytes, GvwDataStorage storage) = 0;
  virtual bool HasCertificateData(const GADoc& doc, const GBuffer& instance, const GInternedName& name) = 0;
  // Without such an item the bytes are empty and the storage stays.
  virtual void GetCertificateData(const GADoc& doc, const GBuffer& instance, const GInternedName& name, GBuffer& bytes,
                                  GvwDataStorage& storage) = 0;
  virtual void RemoveCertificateData(const GADoc& doc, const GBuffer& instance, const GInternedName& name) = 0;
  virtual void SetCertificateDataDescription(const GADoc& doc, const GBuffer& instance, const GString& text,
                                             const GBuffer& fingerprint) = 0;
  virtual void GetCertificateDataDescription(const GADoc& doc, const GBuffer& instance, GString& text,
                                             GBuffer& fingerprint) = 0;
  // The filters, as a stream's "Filter" names them, for data that is stored from now on.
  virtual void SetPrivateDataFilters(const GADoc& doc, const GAObject& filters) = 0;

  // While the edit log is suspended, changes are not logged, and what records say is held back until the last resume.
  virtual bool SuspendEditLogging(const GADoc& doc) = 0;
  virtual bool ResumeEditLogging(const GADoc& doc) = 0;
  virtual bool AddEditLogRecord(const GADoc& doc, const GvwEditLogRecord& record, std::int32_t& number,
                                std::int32_t application) = 0;
  virtual bool RemoveEditLogRecord(const GADoc& doc, std::int32_t number, std::int32_t application) = 0;

  // Gives the target the history of the source; `dropLast` leaves out its last stored session.
  virtual void MergeHistory(const GADoc& source, const GADoc& target, bool dropLast) = 0;
  // Makes the file as it lies there now a session of its own.
  virtual void AppendCachedSession(const GADoc& doc, const GString& comment) = 0;
  // Something of these categories changed: certificates that vouch for it no longer hold.
  virtual void CheckSessionChange(const GADoc& doc, std::uint32_t categories) = 0;

  virtual void SetBusy(bool end) = 0;
  virtual bool IsIdle() const = 0;
  static void BeginBusy();
  static void EndBusy();
};

// Holds the edit log of a document back while it lives.
class GvwSuspendedEditLog {
 public:
  explicit GvwSuspendedEditLog(const GADoc& doc);
  GvwSuspendedEditLog(const GvwSuspendedEditLog&) = delete;
  GvwSuspendedEditLog& operator=(const GvwSuspendedEditLog&) = delete;
  ~GvwSuspendedEditLog();

 private:
  std::unique_ptr<GADoc> doc_;  // null when there was nothing to suspend
};
