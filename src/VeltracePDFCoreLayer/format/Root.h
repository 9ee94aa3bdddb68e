#pragma once

#include <memory>
#include <vector>

#include "PDFObjectLayer/metadata/TXMPMeta.h"
#include "VeltracePDFCoreLayer/format/Session.h"

namespace VT2 {

// A document's certification: its sessions, oldest first, with their users and certificates. Only the last session can
// be active, and only an active one takes certificates. The record keeps the metadata that it was read from and is
// written to (Store.h).
class Root final : public GNonCopyable {
 public:
  explicit Root(std::unique_ptr<PrivateDataReaderWriter> readerWriter = nullptr);
  ~Root();

  TXMPMeta& GetXMPMeta() { return *xmp_; }
  PrivateDataReaderWriter& GetPrivateDataReaderWriter() { return *readerWriter_; }
  // The user stays, and the metadata.
  void Clear();

  std::vector<Session*> GetSessions() const;
  Session* GetActiveSession() const { return isActive_ ? sessions_.back().get() : nullptr; }
  Session* FindSession(std::int32_t id) const;
  // By the current user and this application; with the pending certificate when `adoptPending` says so.
  Session& StartSession(bool adoptPending);
  // Throws when the active session lacks something that it needs.
  void EndSession();
  void ValidateActiveSession() const;
  // With all the earlier ones when `andEarlier` says so.
  void RemoveSession(Session& session, bool andEarlier);
  // Notes changes of the active session, which take their state from its own certificates and invalidate earlier ones.
  // Whether there were any.
  bool RegisterChanges(const Zones& zones);

  // Of the active session, too, and of those to come. May be a user of an earlier session, or null.
  void SetCurrentUser(GSharedObject<User> user);
  User* GetCurrentUser() const { return user_.Get(); }
  // Each once, in the order of their sessions.
  std::vector<User*> GetUsers() const;

  // In the document's order, which is the user's to choose.
  std::vector<Certificate*> GetCertificates();
  // Into the active session.
  void InsertCertificate(std::size_t index, GSharedObject<Certificate> certificate);
  void AddCertificate(GSharedObject<Certificate> certificate);
  void RemoveCertificate(Certificate& certificate);
  // Takes all of them, each once.
  void SortCertificates(const std::vector<Certificate*>& order);
  // One that waits for the next session.
  bool HasPendingCertificate() const { return pending_ != nullptr; }
  void SetPendingCertificate(GSharedObject<Certificate> certificate) { pending_ = std::move(certificate); }
  // The newest one that still holds, or null.
  PreflightCertificate* GetLatestProofOfPreflight();

  // Of all private data that sessions and certificates refer to.
  std::set<std::string> GetReferencedKeys();

 private:
  friend class Store;
  void Synchronize();

  std::unique_ptr<PrivateDataReaderWriter> readerWriter_;
  std::unique_ptr<TXMPMeta> xmp_;
  GSharedObject<User> user_;
  std::vector<std::unique_ptr<Session>> sessions_;
  bool isActive_ = false;
  GSharedObject<Certificate> pending_;
  std::vector<GSharedObject<Certificate>> certificates_;  // follows the sessions' ones when it is asked for
};

}  // namespace VT2
