#pragma once

#include <memory>
#include <vector>

#include "VeltracePDFCoreLayer/certificates/GvwCertificateComposite.h"
#include "VeltracePDFCoreLayer/editlog/GvwEditLogger.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSessionCertify1.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSessionCertify2.h"
#include "VeltracePDFCoreLayer/sessions/GvwSession.h"

// The session in progress: what is done to a document until it is saved, and all its certificates. Preflight data of
// the first generation join their counterpart in the second and count as one certificate.
class GvwActiveSession final : public GvwSessionComposite {
 public:
  static const GInternedName& Kind() { return "GvwActiveSession"_name; }

  // `previous` is the last stored session's part, or null.
  GvwActiveSession(GvwSessionManager& manager, GvwSessionCertify1* previous);
  ~GvwActiveSession() override;

  GvwSessionState GetState() const override { return GvwSessionState::kIntact; }
  bool HasDromalRecord() const override { return part1_.HasDromalRecord(); }
  bool GetDromalFileID(std::int32_t index, GInternedName& name) const override {
    return part1_.GetDromalFileID(index, name);
  }
  bool IsKindOf(const GInternedName& name) const override { return name == Kind(); }

  GvwActiveSessionCertify1& GetCertify1() { return part1_; }
  const GvwActiveSessionCertify1& GetCertify1() const { return part1_; }
  GvwActiveSessionCertify2& GetCertify2() { return part2_; }
  const GvwActiveSessionCertify2& GetCertify2() const { return part2_; }
  GvwEditLogger& GetEditLogger() { return logger_; }
  void SetComment(const GString& text);
  void SetStartTime(const GDateTime& time);
  void SetEndTime(const GDateTime& time);

  std::int32_t GetCertificateCount() const { return part2_.GetCertificateCount(); }
  const std::vector<GvwCertificate*>& GetCertificates();
  void AddCertificate(std::unique_ptr<GvwCertificateInSession> certificate);
  void RemoveCertificate(std::int32_t index);
  std::int32_t MoveCertificate(std::int32_t index, std::int32_t distance);
  std::int32_t FindCertificate(const GvwCertificateID& id);  // the first one that matches, or -1
  // The newest proof of preflight that still holds, or null.
  GvwCertificate* GetCurrentCertificate();
  // Something of these categories changed; whether that concerns a certificate.
  bool InvalidateCertificates(std::uint32_t categories);

  // Before a save: a certificate that lacks a text which the record must have gets the name of its type.
  void CompleteCertificates();
  // Before a save, by what it writes: the preflight certificate takes over the first generation's preflight data, or
  // those become a certificate of the second generation alone. Whether that changed anything; then reset them.
  bool AttachLegacyCertificate();
  bool DetachLegacyCertificate();
  void ResetCertificates();

 private:
  GvwSessionCertify1* GetPart1() const override { return const_cast<GvwActiveSessionCertify1*>(&part1_); }
  GvwSessionCertify2* GetPart2() const override { return const_cast<GvwActiveSessionCertify2*>(&part2_); }

  void BuildCertificates();
  std::unique_ptr<GvwCertificateInSession> CreateLegacyCertificate();
  GvwCertificate* JoinLegacy(GvwCertificate& current);
  std::int32_t GetLegacyIndex() const;

  GvwSessionManager& manager_;
  GvwActiveSessionCertify1 part1_;
  GvwActiveSessionCertify2 part2_;
  GvwEditLogger logger_;
  bool built_ = false;
  std::unique_ptr<GvwCertificateComposite> legacy_;
  std::vector<GvwCertificate*> certificates_;  // the second part's, but for the legacy one
};
