/*
 * Rebuilds the manager's list of sessions from what the document holds: the entries in its
 * dictionary, the sessions of the record in its metadata and the ends of its file revisions.
 * ReloadSessions drives this: CreateSessions aligns the three sources through
 * GvwSessionListMerger, CheckHistorySignature and NoteLostEntries adjust the result, and the
 * session in progress is appended after them. The steps share sessions_, history1_, pending_ and
 * unknownEdits_, so their order matters: the signature check expects the newest stored session at
 * the end of the list.
 */
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "VeltracePDFCoreLayer/Texts.h"
#include "VeltracePDFCoreLayer/editlog/GvwEditLog.h"
#include "VeltracePDFCoreLayer/format/Root.h"
#include "VeltracePDFCoreLayer/manager/GvwFileTraces.h"
#include "VeltracePDFCoreLayer/manager/GvwSessionListMerger.h"
#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"
#include "VeltracePDFCoreLayer/sessions/GvwHistorySession.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionUnknown.h"
#include "pdf-core/file/GAPDFFile.h"

// The list of sessions: how the manager makes it from what the document says, and what it thinks of them.

namespace {

// An unknown date becomes a default Time, so the merger can test for it before it compares.
VT2::Time TimeOf(bool known, const GDateTime& date) { return known ? VT2::Time(date.ToTime()) : VT2::Time(); }

// The place in the list of the first session, with a revision, behind the last one that this generation knows; -1 when
// there is none. The first `leading` triples and one more are a single session there.
std::int32_t FindVersionGap(const std::vector<GvwSessionTriple>& triples, std::int32_t GvwSessionTriple::*part,
                            std::int32_t leading) {
  // Counts places in the list, not triples. With `leading` 1, triples 0 and 1 share place 0, so
  // triple 4 has place 3. A known triple found later resets the gap, so it lies in the tail after
  // the last known one.
  std::int32_t gap = -1;
  bool seen = false;
  for (std::int32_t i = std::max(leading, 0); i < static_cast<std::int32_t>(triples.size()); ++i) {
    if (triples[i].*part >= 0) {
      seen = true;
      gap = -1;
    } else if (seen && gap < 0 && triples[i].revision >= 0) {
      gap = i - std::max(leading, 0);
    }
  }
  return gap;
}

}  // namespace

void GvwSessionManager::ReloadSessions() {
  // Clears active_ as well, so IsVeltraceDocument below judges by what is stored and not by the
  // old session in progress.
  DeleteSessions();
  pending_ = -1;
  verified_ = false;
  GetMetadata();
  if (IsVeltraceDocument()) {
    traces_->ReadSignature();
    CreateSessions(true);
    CheckHistorySignature(*traces_);
    NoteLostEntries();
  } else if (GAPDFFile* file = doc_.GetPDFFile(); file && file->GetLength() > 0) {
    sessions_.Append(std::make_unique<GvwSessionUnknown>(*this, GvwTexts::kOriginalDocument.ToString(),
                                                         file->GetLength(), GvwSessionState::kOriginal));
  }
  // Needs the finished list, since pending_, unknownEdits_ and the latest second-generation part
  // decide how the new session begins. TakeOutTraces comes after it because it suspends that
  // session's edit log.
  StartActiveSession(true);
  TakeOutTraces();
}

void GvwSessionManager::CreateSessions(bool withRevisions) {
  const std::vector<std::int64_t> revisions = withRevisions ? GetRevisionEnds() : std::vector<std::int64_t>();
  const GAArray entries = dict_.GetSessionsArray();
  std::vector<std::unique_ptr<GvwHistorySessionCertify1>> parts1;
  std::unordered_set<std::uint32_t> known;
  // Each part is given the one before it, null for the first. An indirect entry whose object
  // number came up earlier in the array is marked as repeated; direct ones have no number to
  // compare.
  for (std::int32_t i = 0, count = entries.IsValid() ? entries.GetCount() : 0; i < count; ++i) {
    parts1.push_back(
        std::make_unique<GvwHistorySessionCertify1>(*this, i, parts1.empty() ? nullptr : parts1.back().get()));
    const GAObject entry = entries.GetAt(i);
    if (entry.IsIndirect() && !known.insert(entry.GetObjectNumber()).second) parts1.back()->SetRepeated();
  }
  std::vector<std::unique_ptr<GvwHistorySessionCertify2>> parts2;
  for (VT2::Session* session : record_->GetSessions()) {
    parts2.push_back(std::make_unique<GvwHistorySessionCertify2>(doc_, *session));
  }

  std::vector<GvwSessionListMerger::Part1> known1;
  for (const auto& part : parts1) {
    GvwSessionListMerger::Part1 known{part->GetRecordedLength(), {}, {}};
    GDateTime date;
    if (!parts2.empty()) {  // nobody else has dates to compare
      known.start = TimeOf(part->GetStartDate(date), date);
      known.end = TimeOf(part->GetEndDate(date), date);
    }
    known1.push_back(known);
  }
  std::vector<GvwSessionListMerger::Part2> known2;
  for (const auto& part : parts2) {
    const VT2::Session& session = part->GetSession();
    known2.push_back({session.startByte, session.startTime, session.GetEndTime()});
  }
  const std::vector<GvwSessionTriple> triples = GvwSessionListMerger(revisions, known1, known2).Build();
  const auto endOf = [&revisions](const GvwSessionTriple& triple) {
    return triple.revision < 0 ? GvwHistorySession::kNoRevision : revisions[triple.revision];
  };

  // What was there before the first session counts as one.
  std::int32_t leading = -1;
  // A triple without either part is a bare revision. With revisions ending at 1000, 2000 and 3000
  // and one entry of length 3000, the first two have no part, so `leading` becomes 1 and a single
  // original session ends at 2000.
  const auto count = static_cast<std::int32_t>(triples.size());
  while (leading + 1 < count && triples[leading + 1].part1 < 0 && triples[leading + 1].part2 < 0) ++leading;
  if (leading >= 0) {
    sessions_.Append(std::make_unique<GvwSessionUnknown>(*this, GvwTexts::kOriginalDocument.ToString(),
                                                         endOf(triples[leading]), GvwSessionState::kOriginal));
  }
  // Both gaps are places in sessions_, which holds only if the list was empty when this method
  // began.
  pending_ = FindVersionGap(triples, &GvwSessionTriple::part1, leading);
  const std::int32_t gap2 = FindVersionGap(triples, &GvwSessionTriple::part2, leading);

  // Has to happen before the loop moves the parts out, which leaves null pointers in parts1. The
  // sessions own the parts from then on, and history1_ just points to them in the order of their
  // entries.
  for (const auto& part : parts1) history1_.Append(part.get());
  for (std::int32_t i = leading + 1; i < count; ++i) {
    const GvwSessionTriple& triple = triples[i];
    std::unique_ptr<GvwHistorySessionCertify1> part1 = triple.part1 < 0 ? nullptr : std::move(parts1[triple.part1]);
    std::unique_ptr<GvwHistorySessionCertify2> part2 = triple.part2 < 0 ? nullptr : std::move(parts2[triple.part2]);
    // The count is the place the next session will get. From gap2 on, a revision without a
    // second-generation part gets a new one, so later programs' changes show up in that
    // generation, too. It starts where the triple before ended, but never below 0.
    if (!part2 && triple.revision >= 0 && gap2 >= 0 && sessions_.GetCount() >= gap2) {
      const std::int64_t start = i > 0 ? std::max(endOf(triples[i - 1]), std::int64_t{0}) : 0;
      part2 = std::make_unique<GvwHistorySessionCertify2>(doc_, *record_, start, i == count - 1, part1.get());
    }
    if (part1 || part2) {
      sessions_.Append(std::make_unique<GvwHistorySession>(std::move(part1), std::move(part2), endOf(triple)));
    } else {
      sessions_.Append(std::make_unique<GvwSessionUnknown>(*this, GvwTexts::kForeignSession.ToString(), endOf(triple),
                                                           GvwSessionState::kEditedOutside));
    }
  }

  // Where a session knows of files from before it, this file does not begin with the original document.
  if (leading < 0 ||
      !std::any_of(history1_.begin(), history1_.end(), [](const auto* part) { return part->HasDromalRecord(); })) {
    return;
  }
  // Each removal moves the remaining sessions down by one place, so pending_ has to follow: 3
  // becomes 2.
  while (!sessions_.IsEmpty() && sessions_[0]->As<GvwSessionUnknown>()) {
    sessions_.RemoveAt(0);
    if (pending_ >= 0) --pending_;
  }
}

// An original without a log, an intact session with 3 records and one edited outside without a log
// give 0 + 3 + 1 = 4.
std::optional<std::int32_t> GvwSessionManager::CountEdits() {
  std::int32_t count = 0;
  for (const auto& session : GetSessions()) {
    const GvwSessionState state = session->GetState();
    const GvwEditLog* log = session->GetEditLog();
    // An intact session without a log, or a full log, may hide edits, so no number would be right.
    if ((!log && state == GvwSessionState::kIntact) || (log && log->IsFull())) return {};
    if (log) count += log->GetCount();
    if (state != GvwSessionState::kIntact && state != GvwSessionState::kOriginal) ++count;
  }
  return count;
}

GvwHistorySessionCertify2* GvwSessionManager::GetLatestVersion2Part() {
  // Searches from the newest down and passes over sessions without a second-generation part. Uses
  // sessions_ directly, as it also runs while the list is being built.
  for (std::int32_t i = sessions_.GetCount() - 1; i >= 0; --i) {
    const auto* session = sessions_[i]->As<GvwHistorySession>();
    if (session && session->GetCertify2()) return session->GetCertify2();
  }
  return nullptr;
}

// What the signature says of the second generation.

void GvwSessionManager::CheckHistorySignature(const GvwFileTraces& traces) {
  // Runs before StartActiveSession, so the last session here is a stored one. Without a
  // second-generation part and without a pending certificate there is nothing to judge.
  const GvwHistorySessionCertify2* latest = GetLatestVersion2Part();
  if (!latest && !record_->HasPendingCertificate()) return;
  const std::optional<GOSignatureField::State>& signature = traces.GetSignatureState();
  if (!signature) {
    // A ticket alone was never signed, so there is no signature that edits could have broken.
    if (latest || !history1_.IsEmpty()) MarkUnknownEditsIfUnchecked();
    return;
  }
  switch (*signature) {
    case GOSignatureField::kValid:
      // It covers more than the newest session's stamp does.
      if (const auto* newest = sessions_.IsEmpty() ? nullptr : sessions_.GetLast()->As<GvwHistorySession>();
          newest && newest->GetCertify1() && newest->GetCertify2()) {
        // Only a session with both halves profits: the valid signature vouches for its
        // first-generation part without a check of its own.
        newest->GetCertify1()->SetVerified(true);
      }
      return;
    case GOSignatureField::kChangedSince:
      // Where the latest part already counts as edited outside, the change is known and needs no
      // further mark.
      if (latest && latest->GetState() != GvwRecordState::kEditedOutside) MarkUnknownEditsIfUnchecked();
      return;
    default:
      return MarkUnknownEdits();
  }
}

void GvwSessionManager::MarkUnknownEdits() {
  // Invalidates the second-generation parts of all stored sessions. The flag stays behind for
  // StartActiveSession, which then records changes in all zones, even if there was no part to
  // invalidate.
  for (const auto& session : sessions_) {
    const auto* stored = session->As<GvwHistorySession>();
    if (stored && stored->GetCertify2()) stored->GetCertify2()->SetInvalid();
  }
  unknownEdits_ = true;
}

// A program that wrote the file anew, and kept no more than the metadata, left nothing that tells of it later.
void GvwSessionManager::NoteLostEntries() {
  // Applies only if there are no first-generation entries and the newest session is a corrupt one.
  // The session added here spans the whole file, from 0 to its length.
  GAPDFFile* file = doc_.GetPDFFile();
  const auto* newest = sessions_.IsEmpty() ? nullptr : sessions_.GetLast()->As<GvwHistorySession>();
  if (!file || !history1_.IsEmpty() || !newest || newest->GetState() != GvwSessionState::kCorrupt) return;
  auto part2 = std::make_unique<GvwHistorySessionCertify2>(doc_, *record_, 0, true, nullptr);
  sessions_.Append(std::make_unique<GvwHistorySession>(nullptr, std::move(part2), file->GetLength()));
  // The corrupt session lies before the new one, so this place is at least 1, and
  // StartActiveSession will set the active session to kNotPreflighted.
  if (pending_ < 0) pending_ = sessions_.GetCount() - 1;
}

void GvwSessionManager::MarkUnknownEditsIfUnchecked() {
  // Spares the history if the newest session's first-generation part has one of these three
  // states. Any other state, or no such part, leads to MarkUnknownEdits.
  const auto* newest = sessions_.IsEmpty() ? nullptr : sessions_.GetLast()->As<GvwHistorySession>();
  if (newest && newest->GetCertify1()) {
    const GvwDocumentState state = newest->GetCertify1()->GetState();
    if (state == GvwDocumentState::kNotPreflighted || state == GvwDocumentState::kErrors ||
        state == GvwDocumentState::kSuccess) {
      return;
    }
  }
  MarkUnknownEdits();
}

void GvwSessionManager::CopyHistoryStateFrom(GvwSessionManager& source, bool skipLast) {
  // Matches entries by index, so both histories must have the same order. With 3 source entries
  // and `skipLast`, `known` is 2, and entry 2 counts as verified without a look at the source. The
  // test of `known` comes first and keeps the index within the source.
  const std::int32_t known = source.history1_.GetCount() - (skipLast ? 1 : 0);
  for (std::int32_t i = 0; i < history1_.GetCount(); ++i) {
    history1_[i]->SetVerified(i >= known || source.history1_[i]->GetState() == source.history1_[i]->GetRecordedState());
  }
  // The states were taken over from the source, so this stands in for a verification of these
  // entries.
  verified_ = true;
}
