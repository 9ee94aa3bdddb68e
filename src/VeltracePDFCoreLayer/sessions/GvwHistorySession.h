/*
 * Holds a stored session as two owned parts, either of which may be null. The composite base
 * reaches them through GetPart1 and GetPart2 and chooses whose answer counts. Questions about the
 * stamp and the record of earlier sessions go to the first part alone, and are false without it.
 */
#pragma once

#include <memory>

#include "VeltracePDFCoreLayer/sessions/GvwHistorySessionCertify1.h"
#include "VeltracePDFCoreLayer/sessions/GvwHistorySessionCertify2.h"
#include "VeltracePDFCoreLayer/sessions/GvwSession.h"

// A stored session, with what each generation of the history says of it.
class GvwHistorySession final : public GvwSessionComposite {
 public:
  // As<T>() compares this name before its static_cast, so no other session class may answer to it.
  static const GInternedName& Kind() { return "GvwHistorySession"_name; }
  static constexpr std::int64_t kNoRevision = -1;

  GvwHistorySession(std::unique_ptr<GvwHistorySessionCertify1> part1, std::unique_ptr<GvwHistorySessionCertify2> part2,
                    std::int64_t revisionEnd)
      : part1_(std::move(part1)), part2_(std::move(part2)), revisionEnd_(revisionEnd) {}

  GvwSessionState GetState() const override;
  bool HasDromalRecord() const override { return part1_ && part1_->HasDromalRecord(); }
  bool GetDromalFileID(std::int32_t index, GInternedName& name) const override {
    return part1_ && part1_->GetDromalFileID(index, name);
  }
  bool IsKindOf(const GInternedName& name) const override { return name == Kind(); }

  GvwHistorySessionCertify1* GetCertify1() const { return part1_.get(); }  // or null, like the other one
  GvwHistorySessionCertify2* GetCertify2() const { return part2_.get(); }
  // Destroys the part held before, so a pointer taken earlier from GetCertify1 must not be used
  // afterwards.
  void SetCertify1(std::unique_ptr<GvwHistorySessionCertify1> part) { part1_ = std::move(part); }
  bool GetStamp(GBuffer& stamp) const { return part1_ && part1_->GetStamp(stamp); }
  // Length of the file after the session's save.
  std::int64_t GetRevisionEnd() const { return revisionEnd_; }

 private:
  GvwSessionCertify1* GetPart1() const override { return part1_.get(); }
  GvwSessionCertify2* GetPart2() const override { return part2_.get(); }

  std::unique_ptr<GvwHistorySessionCertify1> part1_;
  std::unique_ptr<GvwHistorySessionCertify2> part2_;
  const std::int64_t revisionEnd_;
};
