/*
 * Declares the pair of functions that bring certification up and down, and the two objects that
 * answer for it in between. Callers reach the objects through their interfaces, hand in the
 * document that a question is about and name a certificate in it by the bytes of its instance.
 * What belongs to a document is therefore not among the fields: the workflow object holds the
 * number of the current application, the observers with the types they listen to, and a count of
 * busy callers. The shared editing object has no fields at all.
 */
#pragma once

#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"
#include "VisitorFrameworkLayer/certification/GvwSharedEditingInterface.h"

class GvwActiveSession;
class GvwtCertificateTool;
class GvwtVeltraceDocumentTool;

// Starts and stops certification, counted. Only in between do the interfaces have instances.
void StartCertifyWorkflowModule();
void StopCertifyWorkflowModule();

// Hands every question on to the tool of its document.
class GvwtCertifyWorkflowCoreImp final : public GvwCertifyWorkflowInterface {
 public:
  GvwtCertifyWorkflowCoreImp();
  ~GvwtCertifyWorkflowCoreImp() override;

  std::int32_t RegisterApplication(const GvwApplicationRecord& record) override;
  bool UnregisterApplication(std::int32_t application) override;
  std::int32_t GetCurrentApplicationID() const override { return application_; }
  bool SetApplicationUser(const GvwApplicationUser& user, std::int32_t application) override;
  // The handler comes in by value as a unique_ptr, so the caller has given it up once the call is
  // made, whatever number comes back. Keep no second owner of it.
  std::int32_t RegisterCertificateType(std::unique_ptr<GvwClientInterface> handler, std::int32_t application) override;
  bool UnregisterCertificateType(std::int32_t index) override;
  std::int32_t IndexOfCertificateType(const GBuffer& type) const override;
  GvwClientInterface* GetCertificateTypeHandler(const GBuffer& type) const override;
  void AddObserver(GvwClientObserver& observer, const GBuffer& type) override;
  void RemoveObserver(GvwClientObserver& observer, const GBuffer& type) override;
  void NotifyObservers(const GBuffer& type, const GvwClientMessage& message) override;
  void NotifyAllObservers(const GvwClientMessage& message) override;
  void StartWorkflow(const GADoc& doc) override;
  bool IsVeltraceDocument(const GADoc& doc) override;
  // Both questions have one answer here, so a change to IsVeltraceDocument() changes this one with
  // it.
  bool IsInWorkflow(const GADoc& doc) override { return IsVeltraceDocument(doc); }
  void RemoveAllCertificates(const GADoc& doc) override;
  bool IsHistorySignature(const GOSignatureField& field) const override;
  void SaveDocument(const GADoc& doc, const GString& comment, std::int32_t options, const GPathName& path) override;
  std::int32_t GetSessionCount(const GADoc& doc) override;
  GvwSessionState GetSessionStatus(const GADoc& doc, std::int32_t index) override;
  // The instance is not const here, so the name of the certificate can come back through it; the
  // calls below take that name as const input to find the certificate again.
  bool AddCertificate(const GADoc& doc, std::int32_t typeIndex, GBuffer& instance) override;
  void GetCertificateIDs(const GADoc& doc, GTable<GBuffer>& instances) override;
  void RemoveCertificate(const GADoc& doc, const GBuffer& instance) override;
  bool GetCurrentCertificateID(const GADoc& doc, GBuffer& instance) override;
  void SetCertificateTypeInfo(const GADoc& doc, const GBuffer& instance, const GvwCertificateID& id) override;
  void GetCertificateTypeInfo(const GADoc& doc, const GBuffer& instance, GvwCertificateID& id) override;
  void SetCertificateStatement(const GADoc& doc, const GBuffer& instance, const GString& text) override;
  void GetCertificateStatement(const GADoc& doc, const GBuffer& instance, GString& text) override;
  void SetCertificateZones(const GADoc& doc, const GBuffer& instance, std::uint32_t zones) override;
  void GetCertificateZones(const GADoc& doc, const GBuffer& instance, std::uint32_t& zones) override;
  void SetCertificateResult(const GADoc& doc, const GBuffer& instance, GvwCertificateResult result) override;
  void GetCertificateStatus(const GADoc& doc, const GBuffer& instance, GvwSessionState& session, bool& invalidated,
                            GvwCertificateResult& result) override;
  void SetCertificateStateDescription(const GADoc& doc, const GBuffer& instance, const GString& text) override;
  void GetCertificateStateDescription(const GADoc& doc, const GBuffer& instance, GString& text) override;
  void SetCertificateData(const GADoc& doc, const GBuffer& instance, const GInternedName& name, const GBuffer& bytes,
                          GvwDataStorage storage) override;
  bool HasCertificateData(const GADoc& doc, const GBuffer& instance, const GInternedName& name) override;
  void GetCertificateData(const GADoc& doc, const GBuffer& instance, const GInternedName& name, GBuffer& bytes,
                          GvwDataStorage& storage) override;
  void RemoveCertificateData(const GADoc& doc, const GBuffer& instance, const GInternedName& name) override;
  void SetCertificateDataDescription(const GADoc& doc, const GBuffer& instance, const GString& text,
                                     const GBuffer& fingerprint) override;
  void GetCertificateDataDescription(const GADoc& doc, const GBuffer& instance, GString& text,
                                     GBuffer& fingerprint) override;
  void SetPrivateDataFilters(const GADoc& doc, const GAObject& filters) override;
  bool SuspendEditLogging(const GADoc& doc) override;
  bool ResumeEditLogging(const GADoc& doc) override;
  bool AddEditLogRecord(const GADoc& doc, const GvwEditLogRecord& record, std::int32_t& number,
                        std::int32_t application) override;
  bool RemoveEditLogRecord(const GADoc& doc, std::int32_t number, std::int32_t application) override;
  void MergeHistory(const GADoc& source, const GADoc& target, bool dropLast) override;
  void AppendCachedSession(const GADoc& doc, const GString& comment) override;
  void CheckSessionChange(const GADoc& doc, std::uint32_t categories) override;
  // True ends a busy stretch and false begins one, and stretches may nest: false, false, true
  // leaves the count at 1, so the object is still busy. Each begin needs exactly one end.
  void SetBusy(bool end) override { busy_ += end ? -1 : 1; }
  // Tests for zero exactly, so an end without its begin, which takes the count to -1, does not
  // read as idle either.
  bool IsIdle() const override { return busy_ == 0; }

 private:
  // One observer may stand in the table several times under different types, so the pair of both
  // identifies an entry. The observer is a plain pointer that owns nothing: it has to stay alive
  // for as long as its entry is in the table.
  struct Subscription {
    GvwClientObserver* observer;
    GBuffer type;
    // Compares the address of the observer, not its content, together with the type.
    bool operator==(const Subscription&) const = default;
  };

  // Has no initializer, unlike busy_, so the constructor must set it before
  // GetCurrentApplicationID() can read it.
  std::int32_t application_;
  GTable<Subscription> subscriptions_;
  std::int32_t busy_ = 0;
};

// Without fields of its own, it has to draw its answers from the document passed in or from state
// held elsewhere.
class GvwtSharedEditingCoreImp final : public GvwSharedEditingInterface {
 public:
  bool GetPDFVersion(const GADoc& doc, std::int32_t& major, std::int32_t& minor) override;
  bool SetPDFVersion(const GADoc& doc, std::int32_t major, std::int32_t minor) override;
  void KeepPDFVersion(const GADoc& doc) override;
};
