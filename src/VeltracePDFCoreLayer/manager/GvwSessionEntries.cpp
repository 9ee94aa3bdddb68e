/*
 * Checks the stored entries of a document's sessions against stamps and digests, and writes
 * entries for sessions that have none yet. Two lists run side by side: `sessions_`, with the
 * active session at its end, and `history1_`, which points to the entry parts of stored sessions.
 * `pending_` is the place of the first session that still lacks an entry, or negative; conversion
 * and copying start from there. When a new file is begun from an earlier one, the record of
 * earlier sessions takes over their digests, by which they can be checked later without their
 * files.
 */
#include "VeltracePDFCoreLayer/Texts.h"
#include "VeltracePDFCoreLayer/format/Root.h"
#include "VeltracePDFCoreLayer/manager/GvwPrivateDataReaderWriter.h"
#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"
#include "VeltracePDFCoreLayer/sessions/GvwHistorySession.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionUnknown.h"
#include "VeltracePDFCoreLayer/stamps/GvwHistoryCheckSumVerifier.h"
#include "pdf-core/file/GAPDFFile.h"
#include "pdf-core/graph/GAClone.h"

// The entries of the history's first generation: whether they hold, and those that are still missing.

namespace {

// The first 12 bytes of a stamp that was taken while the document had no file.
constexpr std::string_view kEmptyFileStamp("\x31\xD6\xCF\xE0\xD1\x6A\xE9\x31\xB7\x3C\x59\xD7", 12);

GAString MakeHexString(const GADoc& doc, const GBuffer& bytes) {
  const GAString string(doc, bytes);
  string.SetHex(true);
  return string;
}

std::int64_t GetSessionLength(const GvwSession& session) {
  if (const auto* stored = session.As<GvwHistorySession>()) return stored->GetRevisionEnd();
  const auto* unknown = session.As<GvwSessionUnknown>();
  return unknown ? unknown->GetLength() : GvwSessionUnknown::kNoLength;
}

// What a record of earlier sessions says of one that holds.
GADict DescribeSession(const GADoc& doc, const GvwHistorySessionCertify1& session) {
  const GADict dict(doc);
  dict.Put("Valid"_name, GABool(doc, true));
  dict.Put("Dromal"_name, GABool(doc, session.HasDromalRecord()));
  GBuffer stamp, digest;
  session.GetStamp(stamp);
  // The digest covers the entry itself, not the file. VerifyHistory computes it again for entries
  // that lie before a record.
  GvwDigestStream(session.GetEntryStream(), digest);
  dict.Put("OldStamp"_name, MakeHexString(doc, stamp));
  dict.Put("SessionStamp"_name, MakeHexString(doc, digest));
  return dict;
}

}  // namespace

void GvwSessionManager::EnsureVerified() {
  if (verified_) return;
  VerifyHistory();
  // Set only after the check, so that an exception leaves the next call to try again.
  verified_ = true;
}

// Entries from the newest record on are checked by their own stamps, those before it by the
// digests that the record noted. With five entries and records at 1 and 3, `base` is 3: entries 3
// and 4 go through VerifySession, 0 to 2 through the digests. Without a record `base` is -1, all
// entries go through VerifySession, and the workflow's stamp is checked as well.
void GvwSessionManager::VerifyHistory() {
  const std::int32_t count = history1_.GetCount();
  if (count == 0) return;
  // The newest record of earlier sessions stands for them: their files are gone.
  std::int32_t base = count - 1;
  while (base >= 0 && !history1_[base]->HasDromalRecord()) --base;

  std::vector<GAObject> entries;
  for (const GvwHistorySessionCertify1* part : history1_) entries.push_back(part->GetEntryStream());
  GvwHistoryCheckSumVerifier verifier(
      doc_, entries, active_ ? active_->GetCertify1().GetRemovedSignatures() : std::vector<GAObject>());

  GBuffer workflowStamp;
  const bool isOriginal = base < 0 && dict_.GetWorkflowStamp(workflowStamp) && verifier.VerifyChecksum(workflowStamp);
  for (std::int32_t i = std::max(base, 0); i < count; ++i) {
    GvwHistorySessionCertify1& part = *history1_[i];
    GBuffer stamp;
    const bool isSigned = part.GetRecordedState() != GvwDocumentState::kEditedOutside;
    // What is verified already, such as a part from AppendEntry, isn't checked again.
    part.SetVerified(part.IsVerified() || (part.GetStamp(stamp) && verifier.VerifySession(stamp, i, isSigned)));
  }
  // Must follow the loop above: if the entry at `base` fails, its notes prove nothing and all
  // entries before it fail too.
  for (std::int32_t i = 0; i < base; ++i) {
    GBuffer noted, digest;
    history1_[i]->SetVerified(history1_[base]->IsVerified() && !history1_[base]->IsDromalEntryInvalid(i) &&
                              history1_[base]->GetDromalSessionStamp(i, noted) &&
                              GvwDigestStream(history1_[i]->GetEntryStream(), digest) && noted == digest);
  }

  // From here on it is only about unknown sessions at the front of a history whose original state
  // couldn't be confirmed.
  if (isOriginal || sessions_.IsEmpty() || !sessions_[0]->As<GvwSessionUnknown>()) return;
  if (workflowStamp.View().starts_with(kEmptyFileStamp) && sessions_.GetCount() > 1) {
    verified_ = true;  // the answer is known by now
    const auto* first = sessions_[1]->As<GvwHistorySession>();
    if (first && first->GetState() != GvwSessionState::kCorrupt) return;
  }
  for (const auto& session : sessions_) {
    auto* unknown = session->As<GvwSessionUnknown>();
    // Only the unbroken run at the front is marked; unknown sessions behind another kind keep
    // their state.
    if (!unknown) break;
    unknown->SetUnverified();
  }
}

// `session` may be null, as for a state of the file that has no session object yet. `length`
// counts in the file of `doc`, which need not be this manager's document.
GAStream GvwSessionManager::WriteSessionEntry(const GvwSession* session, const GString& comment, const GADoc& doc,
                                              std::int64_t length) {
  const auto* stored = session ? session->As<GvwHistorySession>() : nullptr;
  GvwActiveSessionCertify1 writer(*this, stored ? stored->GetCertify2() : nullptr, comment, doc, length);
  return writer.SaveSession(privateData_->GetPrivateDataFilter());
}

// The caller must keep the part alive, since `history1_` holds a bare pointer to it. The index is
// taken after the entry has been appended, so it is that of the new entry. The part counts as
// verified because it was written just now.
std::unique_ptr<GvwHistorySessionCertify1> GvwSessionManager::AppendEntry(const GAStream& entry) {
  const GAArray entries = dict_.GetOrCreateSessionsArray();
  entries.Append(entry);
  auto part = std::make_unique<GvwHistorySessionCertify1>(*this, entries.GetCount() - 1,
                                                          history1_.IsEmpty() ? nullptr : history1_.GetLast());
  part->SetVerified(true);
  history1_.Append(part.get());
  return part;
}

void GvwSessionManager::ConvertSessionsToVersion1() {
  const std::int32_t last = sessions_.GetCount() - 1;  // the active one
  // With five sessions and `pending_` at 2, sessions 2 and 3 get entries, while 4, the active one,
  // is left out. A negative `pending_` skips the loop.
  for (; pending_ >= 1 && pending_ < last; ++pending_) {
    GvwSession& session = *sessions_[pending_];
    const std::int64_t length = GetSessionLength(session);
    // Without a length no entry can be written, so the session stays as it is.
    if (length < 0) continue;
    GString comment;
    session.GetComment(comment);
    std::unique_ptr<GvwHistorySessionCertify1> part = AppendEntry(WriteSessionEntry(&session, comment, doc_, length));
    if (auto* stored = session.As<GvwHistorySession>()) {
      stored->SetCertify1(std::move(part));
    } else {
      // This destroys what `session` refers to, so its comment and length had to be read before.
      sessions_[pending_] = std::make_unique<GvwHistorySession>(std::move(part), nullptr, length);
    }
  }
  pending_ = -1;
}

// Writes the entries that the source still lacks into this document. The source is only read: its
// sessions stay as they are and its `pending_` doesn't move.
void GvwSessionManager::CopySessionsFrom(GvwSessionManager& source) {
  if (source.pending_ < 1) return;
  for (std::int32_t i = source.pending_; i < source.sessions_.GetCount() - 1; ++i) {
    const GvwSession& session = *source.sessions_[i];
    const std::int64_t length = GetSessionLength(session);
    if (length < 0) continue;
    GString comment;
    session.GetComment(comment);
    dict_.GetOrCreateSessionsArray().Append(WriteSessionEntry(&session, comment, source.doc_, length));
  }
}

void GvwSessionManager::AppendHistorySession(const GString& comment) {
  if (!active_ || !doc_.GetPDFFile()) return;
  const std::int64_t length = doc_.GetPDFFile()->GetLength();
  // The place of the active session: inserting there moves it back by one, so that it stays last.
  const std::int32_t place = sessions_.GetCount() - 1;
  // Without a record of earlier sessions the new session stays in memory, and its entry is left to
  // ConvertSessionsToVersion1. With a record the entry is written at once, since the record has to
  // describe it.
  if (!active_->HasDromalRecord()) {
    auto session = std::make_unique<GvwSessionUnknown>(*this, GvwTexts::kForeignSession.ToString(), length,
                                                       GvwSessionState::kEditedOutside);
    session->SetComment(comment);
    sessions_.InsertAt(place, std::move(session));
    // Only the first such place is kept, as later ones lie behind it.
    if (pending_ < 0) pending_ = place;
  } else {
    std::unique_ptr<GvwHistorySessionCertify1> part = AppendEntry(WriteSessionEntry(nullptr, comment, doc_, length));
    active_->GetCertify1().SetPreviousSession(part.get());
    const GADict record = active_->GetCertify1().GetOrCreateDromalRecord();
    record.GetArray("Sessions"_name).Append(DescribeSession(record.GetDoc(), *part));
    sessions_.InsertAt(place, std::make_unique<GvwHistorySession>(std::move(part), nullptr, length));
  }
  doc_.SetModified(true);
}

// The record of earlier sessions and the files that sessions started from.

void GvwSessionManager::WriteOriginalDocumentRecord(const GADoc& source, const GPathName& target) {
  const GInternedName key = AddFileMappingEntry(source, target);  // first: a record without it would pass for complete
  const GADict record = active_->GetCertify1().GetOrCreateDromalRecord();
  const GADoc doc = record.GetDoc();
  const GAArray described(doc, kGAIndirect);
  record.Put("Sessions"_name, described);

  std::int32_t latest = history1_.GetCount() - 1;
  while (latest >= 0 && !history1_[latest]->HasDromalRecord()) --latest;
  // Each entry gets an element, even an invalid one, so that an index in `described` is also the
  // index in `history1_`.
  for (std::int32_t i = 0; i < history1_.GetCount(); ++i) {
    const GvwDocumentState state = history1_[i]->GetState();
    if (state == GvwDocumentState::kNotVeltrace || state == GvwDocumentState::kCorrupt) {
      const GADict invalid(doc);
      invalid.Put("Valid"_name, GABool(doc, false));
      described.Append(invalid);
      continue;
    }
    const GADict session = DescribeSession(doc, *history1_[i]);
    GInternedName file = key;
    // Valid sessions from the newest record on get the new key; earlier ones keep the ID which
    // that record noted, or go without if it has none. With four entries and `latest` at 2,
    // entries 2 and 3 get the new key. With `latest` at -1 all of them do.
    if (i >= latest || history1_[latest]->GetDromalFileID(i, file)) session.Put("FileID"_name, GAName(doc, file));
    described.Append(session);
  }

  if (const GAObject workflow = dict_.GetVeltraceDict(); workflow.Is(kGADict)) {
    constexpr const char* kCopied[][2] = {
        {"OrigDocs", "OrigDocs"}, {"Stamp", "OrigDocStamp"}, {"StampChanges", "OrigDocStampChanges"}};
    // Deep copies, so that later changes to the workflow's own values don't reach the record. What
    // the workflow lacks is left out.
    for (const auto& [from, to] : kCopied) {
      GAObject value = GADict::FromObject(workflow).Get(GInternedName(from));
      if (value.IsNull()) continue;
      GADeepCloneStrategy strategy;
      value.ReplaceWithCopy(strategy, doc);
      record.Put(GInternedName(to), value);
    }
  }
  record.Put("OrigFileID"_name, GAName(doc, key));
}

GADict GvwSessionManager::MakeFileReference(const GPathName& source, const GPathName& target) const {
  const GADict reference(doc_, kGAIndirect);
  if (fileMapping_ == FileMapping::kCopy) {  // nobody needs the folders, and others may read them
    reference.Put("RelativeDIPath"_name, GAString(doc_, GPathName(source.GetLeafName()).GetColonPath()));
    return reference;
  }
  const GString full = source.GetColonPath();
  // A relative path can be derived only between two absolute ones. Otherwise both entries hold the
  // source path as it was given.
  const bool isNear = !source.IsRelative() && !target.IsRelative();
  const GString relative = isNear ? GPathName::MakeRelative(source, target.GetParent()).GetColonPath() : full;
  reference.Put("RelativeDIPath"_name, GAString(doc_, relative));
  reference.Put("DIPath"_name, GAString(doc_, full));
  return reference;
}

GInternedName GvwSessionManager::AddFileMappingEntry(const GADoc& source, const GPathName& target) {
  const GADict mapping = dict_.GetOrCreateFileMapping();
  // The lowest free number: beside FID0 and FID2 the new key is FID1.
  std::int32_t number = 0;
  while (mapping.Contains(GInternedName("FID" + std::to_string(number)))) ++number;
  const GInternedName key("FID" + std::to_string(number));

  const GADict reference = MakeFileReference(source.GetPathName(), target.IsEmpty() ? source.GetPathName() : target);
  GAObject copy;
  if (fileMapping_ == FileMapping::kCopy && source.GetPDFFile()) {
    // The open file: another one may lie at its path by now.
    copy = privateData_->GetPrivateDataFilter().MakeStream(doc_, *source.GetPDFFile()->OpenStreamAt(0));
    reference.Put("FileStream"_name, copy);
  }
  // The mapping keeps one copy at most: earlier entries that had one now share the new stream, or
  // lose theirs if none was made. Only kPathKeepCopies leaves them alone.
  if (fileMapping_ != FileMapping::kPathKeepCopies) {
    GAObject value;
    for (GADictIterator i(mapping); i.NextValue(value);) {
      if (!value.Is(kGADict) || !GADict::FromObject(value).Contains("FileStream"_name)) continue;
      const GADict earlier = GADict::FromObject(value);
      // The old stream is noted before the entry changes, as it couldn't be read from there
      // afterwards.
      if (stored_) stored_->fileCopies.push_back({earlier, earlier.Get("FileStream"_name)});
      if (copy.IsValid()) {
        earlier.Put("FileStream"_name, copy);
      } else {
        earlier.Remove("FileStream"_name);
      }
    }
  }
  // Only after the loop, which would otherwise treat the new reference as an earlier one.
  mapping.Put(key, reference);
  if (stored_) stored_->fileKey = key;
  return key;
}
