#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionCertify1.h"

class GvwtVeltraceDocumentTool;

// What a snapshot may have to ask. Nobody answers by default.
class GvwtCreateSnapshotUserInteraction {
 public:
  virtual ~GvwtCreateSnapshotUserInteraction() = default;
  // Whether to go on although nothing tells for sure where a session of another program ended.
  virtual bool ConfirmIncompleteSnapshot() { return false; }
  // For the file of an earlier state that is no longer where it was.
  virtual bool AskForEarlierFile(GPathName&) { return false; }
};

// One session of a document, as long as nothing changes the list of sessions.
class GvwtSessionReference {
 public:
  GvwtSessionReference(GvwSessionManager& manager, std::int32_t index) : manager_(&manager), index_(index) {}

  GvwSession& GetSession() const { return *manager_->GetSessions()[index_]; }
  bool IsNotLast() const { return index_ < manager_->GetSessions().GetCount() - 1; }
  // The last one behind it that knows of files from before it; or null.
  const GvwSession* FindLaterSessionWithDromalRecord() const;

  enum class Snapshot : std::int32_t {
    kNone,
    kDiffers,  // the earlier file is not the one that the session was saved in; nothing is left of it
    kWritten,
  };
  // Writes the document as it was at the end of the session: the beginning of its file, or an earlier file that it
  // holds or knows the path of. A cancel passes on, and so do failures of the disk.
  Snapshot CreateSnapshot(const GPathName& target, GvwtCreateSnapshotUserInteraction& interaction) const;
  Snapshot CreateSnapshotNoUserInteraction(const GPathName& target) const;

 private:
  friend class GvwtSnapshotMaker;
  GvwSessionManager* manager_;
  std::int32_t index_;
};

// The profile that a session's document was checked with. Nothing for sessions without one, and for those that nobody
// vouches for.
struct GvwSessionProfileInfo {
  GString name;
  bool isNew;  // in that session, and not before
  GvwDocumentState state;
};
std::optional<GvwSessionProfileInfo> GetSessionProfileInfo(const GvwSession& session);

// The sessions of a document by number, oldest first.
class GvwtDocumentSessions {
 public:
  explicit GvwtDocumentSessions(GvwtVeltraceDocumentTool& tool) : tool_(tool) {}
  std::vector<GvwtSessionReference> GetSessions() const;

 private:
  GvwtVeltraceDocumentTool& tool_;
};
