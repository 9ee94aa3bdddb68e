/*
 * Writes a document as it stood at the end of one of its sessions. A PDF that is saved
 * incrementally grows at its end, so the usual way is to copy the beginning of the file and put
 * back the version in its header. If a later session has a Dromal record, the state is sought in
 * an earlier file instead, where the same steps run again for the matching session, and the result
 * is kept if its stamp agrees. One set of visited files is shared along the way, which ends chains
 * that lead back to themselves.
 */
#include <set>

#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "VeltracePDFCoreLayer/manager/GvwEarlierFiles.h"
#include "VeltracePDFCoreLayer/manager/GvwHeaderVersion.h"
#include "VeltracePDFCoreLayer/sessions/GvwHistorySession.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionUnknown.h"
#include "VeltracePDFCoreLayer/stamps/GvwFileDigest.h"
#include "VeltracePDFCoreLayer/tools/GvwtDocumentSessions.h"
#include "VeltracePDFCoreLayer/tools/GvwtVeltraceDocumentTool.h"
#include "pdf-core/file/GAPDFFile.h"

using Snapshot = GvwtSessionReference::Snapshot;

namespace {

// Sessions of unknown kind in front of the history.
std::int32_t CountLeadingUnknown(GvwSessionManager& manager) {
  // Stops at the first session of another kind, so unknown ones further back do not count:
  // unknown, unknown, stored, unknown gives 2.
  std::int32_t count = 0;
  for (const auto& session : manager.GetSessions()) {
    if (!session->As<GvwSessionUnknown>()) break;
    ++count;
  }
  return count;
}

Snapshot CopyFilePrefix(const GADoc& doc, std::int64_t length, const GPathName& target) {
  if (length <= 0 || !doc.GetPDFFile()) return Snapshot::kNone;
  const std::unique_ptr<GInStream> in = doc.GetPDFFile()->OpenStreamAt(0);
  GFileOutStream out(target, true);
  GBuffer block;
  constexpr std::int64_t kBlock = 1 << 20;
  // Counts down by what was really read, so short reads do no harm. A length of 2500000 goes in
  // blocks of 1048576, 1048576 and 402848 bytes; the limit also keeps the cast to 32 bits in
  // range.
  for (std::int64_t left = length; left > 0; left -= block.GetLength()) {
    if (in->Read(block, static_cast<std::int32_t>(std::min(left, kBlock))) <= 0) break;
    out.Write(block);
  }
  // Closed before returning because RestoreHeaderVersion() opens the same path again for writing.
  out.Close();
  return Snapshot::kWritten;
}

// A later session may have changed the version in the header of the file.
void RestoreHeaderVersion(GvwSessionManager& manager, std::int32_t index, const GPathName& target) {
  const GAArray entries = manager.GetWorkflowDict().GetSessionsArray();
  if (!entries.IsValid()) return;
  // The array has no entries for the leading unknown sessions. With two of them, session 3 is
  // entry 1 and the search begins at entry 2; session 0 would be -2 and is raised to -1, so that
  // the search begins at entry 0.
  const std::int32_t entry = std::max(index - CountLeadingUnknown(manager), -1);
  for (std::int32_t i = entry + 1; i < entries.GetCount(); ++i) {
    if (!entries.GetAt(i).Is(kGAStream)) continue;
    const GAArray changes = GvwWorkflowDict::GetStampChanges(entries.GetStreamAt(i).GetDict());
    for (std::int32_t j = 0; changes.IsValid() && j < changes.GetCount(); ++j) {
      if (!changes.GetAt(j).Is(kGADict)) continue;
      const GADict change = changes.GetDictAt(j);
      const GAObject type = change.Get("Type"_name), old = change.Get("OldMinor"_name);
      // The types are checked before the conversions below, as the entries come from the document
      // and may hold something else.
      if (!type.Is(kGAName) || !GAName::FromObject(type).Equals("Version"_name) || !old.Is(kGANumber)) continue;
      const std::int32_t minor = GANumber::FromObject(old).GetInteger();
      // The version in the header has one digit for the minor number. Another value is passed over
      // and the search goes on.
      if (minor < 0 || minor > 9) continue;
      GFileBase file(target, GFileBase::kRead | GFileBase::kWrite);
      GvwPatchHeaderVersion(file, minor);
      file.Close();
      // The first change after the session decides, since its old value is what the session left
      // behind. After changes from 4 to 6 and from 6 to 7, the 4 is wanted.
      return;
    }
  }
}

}  // namespace

// One snapshot, which may lead from file to earlier file.
class GvwtSnapshotMaker {
 public:
  // Files that were looked into: they may name each other.
  using Visited = std::set<std::pair<std::uint64_t, std::uint64_t>>;

  GvwtSnapshotMaker(const GPathName& target, GvwtCreateSnapshotUserInteraction& interaction, Visited& visited)
      : target_(target), interaction_(interaction), visited_(visited) {}

  // Device and inode identify the file, so two paths to the same file count as one. False means
  // that it was visited before.
  static bool Visit(const GADoc& doc, Visited& visited) {
    const GFileIdentity file = GFileIdentity::OfPath(doc.GetPathName());
    return visited.insert({file.device, file.inode}).second;
  }

  // The order of the cases matters. A later Dromal record is looked for before the session's own
  // state, so a session that is corrupt here can still be sought in an earlier file. An active
  // session has no finished state to write and gives kNone.
  Snapshot Make(const GvwtSessionReference& reference) {
    const GvwSession& session = reference.GetSession();
    if (const auto* unknown = session.As<GvwSessionUnknown>()) return MakeUnknown(reference, *unknown);
    const auto* stored = session.As<GvwHistorySession>();
    if (!stored) return Snapshot::kNone;
    if (const GvwSession* later = reference.FindLaterSessionWithDromalRecord()) {
      return MakeFromLater(reference, *stored, *later);
    }
    if (stored->GetState() == GvwSessionState::kCorrupt) return Snapshot::kNone;
    const GvwHistorySessionCertify1* part = stored->GetCertify1();
    return Cut(reference, part ? part->GetRecordedLength() : stored->GetRevisionEnd());
  }

 private:
  Snapshot Cut(const GvwtSessionReference& reference, std::int64_t length) const {
    const Snapshot result = CopyFilePrefix(reference.manager_->GetDoc(), length, target_);
    if (result == Snapshot::kWritten) RestoreHeaderVersion(*reference.manager_, reference.index_, target_);
    return result;
  }

  Snapshot MakeUnknown(const GvwtSessionReference& reference, const GvwSessionUnknown& session) {
    const auto& sessions = reference.manager_->GetSessions();
    const std::int32_t next = reference.index_ + 1, last = sessions.GetCount() - 1;
    // The end of an unknown session is taken as certain if the session behind it is the last one,
    // or a stored one that is not corrupt. Of four sessions, number 2 is bound by number 3
    // whatever its kind, number 1 needs a sound stored session 2, and number 3 has nothing behind
    // it, so the user is asked.
    const auto* bound = next < last ? sessions[next]->As<GvwHistorySession>() : nullptr;
    const bool isBound = next == last || (bound && bound->GetState() != GvwSessionState::kCorrupt);
    if (!isBound && !interaction_.ConfirmIncompleteSnapshot()) return Snapshot::kNone;
    return Cut(reference, session.GetLength());
  }

  // What lay in this file then is gone; the later session knows which file had it.
  Snapshot MakeFromLater(const GvwtSessionReference& reference, const GvwHistorySession& session,
                         const GvwSession& later) {
    if (later.GetState() == GvwSessionState::kCorrupt) return Snapshot::kNone;
    const GADoc& doc = reference.manager_->GetDoc();
    // The record counts stored sessions alone.
    const std::int32_t entry = reference.index_ - CountLeadingUnknown(*reference.manager_);
    GInternedName key;
    if (later.GetDromalFileID(entry, key)) {
      // The copy comes first, then the relative and the full path. kNone moves on to the next
      // source, but kDiffers ends the search at once, without a question to the user.
      for (const auto source : {GvwEarlierFiles::kCopy, GvwEarlierFiles::kRelativePath, GvwEarlierFiles::kFullPath}) {
        const GADoc earlier = reference.manager_->GetEarlierFiles().Open(key, source);
        const Snapshot result = MakeFromEarlier(reference, session, earlier);
        if (result != Snapshot::kNone) return result;
      }
    }
    GPathName path;
    if (!interaction_.AskForEarlierFile(path)) return Snapshot::kNone;
    const GADoc earlier = GvwEarlierFiles::OpenFile(path, doc);
    const Snapshot result = MakeFromEarlier(reference, session, earlier);
    // This file was opened here for the one attempt, so it is closed here, after the result is
    // complete.
    if (earlier.IsValid()) earlier.Close();
    return result;
  }

  Snapshot MakeFromEarlier(const GvwtSessionReference& reference, const GvwHistorySession& session,
                           const GADoc& earlier) {
    constexpr std::size_t kMostFiles = 100;
    // The starting document is in the set already, so up to 100 earlier files are opened for one
    // snapshot. The size is tested first, because Visit() would add the file.
    if (!earlier.IsValid() || visited_.size() > kMostFiles || !Visit(earlier, visited_)) return Snapshot::kNone;
    GvwtVeltraceDocumentTool* tool = GvwtVeltraceDocumentToolManager::Instance().GetDocumentTool(earlier);
    if (!tool) return Snapshot::kNone;
    GvwSessionManager& manager = tool->GetSessionManager();
    // Sessions match by their place behind the leading unknown ones, whose number may differ
    // between the files. Session 4 behind two of them here is session 3 in a file that has one: 1
    // + 4 - 2.
    const std::int32_t index =
        CountLeadingUnknown(manager) + reference.index_ - CountLeadingUnknown(*reference.manager_);
    // The last session of the earlier file is refused too: with four sessions, index 2 is the
    // highest accepted.
    if (index < 0 || index >= manager.GetSessions().GetCount() - 1) return Snapshot::kNone;
    const GvwtSessionReference same(manager, index);
    // The search inside an earlier file asks nothing, so a question can come up for the outermost
    // document alone.
    GvwtCreateSnapshotUserInteraction silent;
    const Snapshot result = GvwtSnapshotMaker(target_, silent, visited_).Make(same);
    if (result != Snapshot::kWritten) return result;

    GBuffer wanted, found;
    session.GetStamp(wanted);
    const auto* twin = same.GetSession().As<GvwHistorySession>();
    if (twin && twin->GetState() != GvwSessionState::kCorrupt) twin->GetStamp(found);
    // The header version is already restored at this point, so the digest covers the file in its
    // final form.
    if (found.IsEmpty()) {  // it was made up later, from the file as it lay there
      const GFileBase file(target_, GFileBase::kRead);
      found = GvwFileDigest(GvwReadFrom(file)).ComputeStamp(file.GetLength());
    }
    // An empty stamp proves nothing and counts as a mismatch.
    if (!wanted.IsEmpty() && wanted == found) return Snapshot::kWritten;
    GFileSystem::DeleteFile(target_);
    return Snapshot::kDiffers;
  }

  // The three references belong to the caller and must outlive the maker. Nested makers write to
  // the same target and share the visited set.
  const GPathName& target_;
  GvwtCreateSnapshotUserInteraction& interaction_;
  Visited& visited_;
};

Snapshot GvwtSessionReference::CreateSnapshot(const GPathName& target,
                                              GvwtCreateSnapshotUserInteraction& interaction) const {
  GvwtSnapshotMaker::Visited visited;
  // Entered first, so that an earlier file that names the starting document again is refused.
  GvwtSnapshotMaker::Visit(manager_->GetDoc(), visited);
  return GvwtSnapshotMaker(target, interaction, visited).Make(*this);
}

Snapshot GvwtSessionReference::CreateSnapshotNoUserInteraction(const GPathName& target) const {
  GvwtCreateSnapshotUserInteraction silent;
  return CreateSnapshot(target, silent);
}
