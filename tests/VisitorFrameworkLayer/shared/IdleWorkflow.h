/*
 * Supplies a certification workflow whose overrides have no effect: they store nothing and answer
 * with a fixed false, 0, null or kOriginal, or just return. No call changes what a later one
 * answers, so the order of calls does not matter and a set value cannot be read back. Where a
 * result travels through a reference parameter, that parameter is left as the caller had it. A
 * test derives from the class and replaces just the methods whose answers or arguments matter to
 * it.
 */
#pragma once

#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"
#include "VisitorFrameworkLayer/certification/GvwClientMessage.h"

// A certification that knows no document. Tests override what they look at.
class IdleWorkflow : public GvwCertifyWorkflowInterface {
 public:
  // Returns 0 for each registration, the same number that GetCurrentApplicationID gives, so two
  // applications cannot be told apart here.
  std::int32_t RegisterApplication(const GvwApplicationRecord&) override { return 0; }
  bool UnregisterApplication(std::int32_t) override { return false; }
  std::int32_t GetCurrentApplicationID() const override { return 0; }
  bool SetApplicationUser(const GvwApplicationUser&, std::int32_t) override { return false; }
  // The handler arrives by value in a unique_ptr and is not kept, so it is destroyed when the call
  // is over. A test must not hold on to a raw pointer to it.
  std::int32_t RegisterCertificateType(std::unique_ptr<GvwClientInterface>, std::int32_t) override { return 0; }
  bool UnregisterCertificateType(std::int32_t) override { return false; }
  std::int32_t IndexOfCertificateType(const GBuffer&) const override { return 0; }
  // Null even for a type that was registered before, since registration stores nothing.
  GvwClientInterface* GetCertificateTypeHandler(const GBuffer&) const override { return nullptr; }
  // The observer is not remembered, so neither of the notify methods below reaches it.
  void AddObserver(GvwClientObserver&, const GBuffer&) override {}
  void RemoveObserver(GvwClientObserver&, const GBuffer&) override {}
  void NotifyObservers(const GBuffer&, const GvwClientMessage&) override {}
  void NotifyAllObservers(const GvwClientMessage&) override {}
  void StartWorkflow(const GADoc&) override {}
  bool IsVeltraceDocument(const GADoc&) override { return false; }
  bool IsInWorkflow(const GADoc&) override { return false; }
  void RemoveAllCertificates(const GADoc&) override {}
  bool IsHistorySignature(const GOSignatureField&) const override { return false; }
  void SaveDocument(const GADoc&, const GString&, std::int32_t, const GPathName&) override {}
  std::int32_t GetSessionCount(const GADoc&) override { return 0; }
  // Answers kOriginal for any index, although GetSessionCount reports no sessions at all.
  GvwSessionState GetSessionStatus(const GADoc&, std::int32_t) override { return GvwSessionState::kOriginal; }
  bool AddCertificate(const GADoc&, std::int32_t, GBuffer&) override { return false; }
  // Adds nothing to the table and does not empty it either; entries that the caller left in it
  // stay.
  void GetCertificateIDs(const GADoc&, GTable<GBuffer>&) override {}
  void RemoveCertificate(const GADoc&, const GBuffer&) override {}
  bool GetCurrentCertificateID(const GADoc&, GBuffer&) override { return false; }
  void SetCertificateTypeInfo(const GADoc&, const GBuffer&, const GvwCertificateID&) override {}
  void GetCertificateTypeInfo(const GADoc&, const GBuffer&, GvwCertificateID&) override {}
  void SetCertificateStatement(const GADoc&, const GBuffer&, const GString&) override {}
  void GetCertificateStatement(const GADoc&, const GBuffer&, GString&) override {}
  void SetCertificateZones(const GADoc&, const GBuffer&, std::uint32_t) override {}
  void GetCertificateZones(const GADoc&, const GBuffer&, std::uint32_t&) override {}
  void SetCertificateResult(const GADoc&, const GBuffer&, GvwCertificateResult) override {}
  // None of the three results is written, so a caller has to initialize them before it asks.
  void GetCertificateStatus(const GADoc&, const GBuffer&, GvwSessionState&, bool&, GvwCertificateResult&) override {}
  void SetCertificateStateDescription(const GADoc&, const GBuffer&, const GString&) override {}
  void GetCertificateStateDescription(const GADoc&, const GBuffer&, GString&) override {}
  void SetCertificateData(const GADoc&, const GBuffer&, const GInternedName&, const GBuffer&, GvwDataStorage) override {
  }
  bool HasCertificateData(const GADoc&, const GBuffer&, const GInternedName&) override { return false; }
  // Agrees with HasCertificateData: there is no data, and the buffer and the storage kind keep
  // their former values.
  void GetCertificateData(const GADoc&, const GBuffer&, const GInternedName&, GBuffer&, GvwDataStorage&) override {}
  void RemoveCertificateData(const GADoc&, const GBuffer&, const GInternedName&) override {}
  void SetCertificateDataDescription(const GADoc&, const GBuffer&, const GString&, const GBuffer&) override {}
  void GetCertificateDataDescription(const GADoc&, const GBuffer&, GString&, GBuffer&) override {}
  void SetPrivateDataFilters(const GADoc&, const GAObject&) override {}
  bool SuspendEditLogging(const GADoc&) override { return false; }
  bool ResumeEditLogging(const GADoc&) override { return false; }
  // On this false the record's number, the third parameter, is not set.
  bool AddEditLogRecord(const GADoc&, const GvwEditLogRecord&, std::int32_t&, std::int32_t) override { return false; }
  bool RemoveEditLogRecord(const GADoc&, std::int32_t, std::int32_t) override { return false; }
  void MergeHistory(const GADoc&, const GADoc&, bool) override {}
  void AppendCachedSession(const GADoc&, const GString&) override {}
  void CheckSessionChange(const GADoc&, std::uint32_t) override {}
  void SetBusy(bool) override {}
  // False whatever SetBusy was told. A test that needs an idle workflow must override this one.
  bool IsIdle() const override { return false; }
};
