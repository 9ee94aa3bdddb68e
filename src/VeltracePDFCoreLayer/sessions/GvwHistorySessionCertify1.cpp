/*
 * Reads a stored session from the PDF file that its history entry holds as a stream. The first
 * question unpacks that stream to a temporary file, opens it and caches the plain values in
 * content_; the methods that return them go through Load. Larger data is fetched again through
 * GetPrivateData, which reopens the file if it was closed meanwhile. OpenFiles, shared by all
 * sessions, limits how many are open. The state also depends on the manager's verification, and
 * the stamp is read from the outer document, if need be from its earlier revisions.
 */
#include "VeltracePDFCoreLayer/sessions/GvwHistorySessionCertify1.h"

#include <algorithm>
#include <list>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "MutatorLayer/profiles/GfmFile.h"
#include "VeltracePDFCoreLayer/manager/GvwDamage.h"
#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"
#include "VeltracePDFCoreLayer/sessions/GvwJobInfo.h"
#include "VeltracePDFCoreLayer/stamps/GvwFileValue.h"
#include "VeltracePDFCoreLayer/stamps/GvwStamp.h"
#include "pdf-core/file/GAPDFFile.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

// The date is expected as PDF date text in a name, not in a string. A missing value or another
// type gives GvwNoDate, which GetStartDate and GetEndDate report as false.
GDateTime ReadSessionDate(const GADict& dict, const GInternedName& key) {
  const GAObject value = dict.Get(key);
  GDateTime date = GvwNoDate();
  if (value.Is(kGAName)) date.FromPDFString(GAName::FromObject(value).GetName().GetText());
  return date;
}

}  // namespace

struct GvwHistorySessionCertify1::Content {
  GvwDocumentState state = GvwDocumentState::kCorrupt;
  GString comment, application;
  GDateTime start = GvwNoDate(), end = GvwNoDate();
  GvwUserInfo user;
  std::unique_ptr<GvwOperatorInfo> job;
  std::vector<GInternedName> keys;  // of all that there is

  void Read(const GADict& dict) {
    GInternedName key;
    // The keys are collected first, so MayHaveData can later answer from memory without opening
    // the file.
    for (GADictIterator i(dict); i.NextKey(key);) keys.push_back(key);
    if (dict.Get("Comment"_name).Is(kGAString)) comment = dict.GetString("Comment"_name).GetText();
    if (dict.Get("SessionEnv"_name).Is(kGAName)) {
      application = GString::FromUTF8(dict.GetName("SessionEnv"_name).GetName().View());
    }
    start = ReadSessionDate(dict, "StartTime"_name);
    end = ReadSessionDate(dict, "EndTime"_name);
    GvwUserInfo::FromDict(user, dict.Get("UserID"_name));
    job = GvwReadJobInfo(dict.Get("JobInfo"_name));
    // Unless both entries are numbers, the state stays at its initial kCorrupt, while the texts
    // and dates read above are kept.
    if (dict.Get("Version"_name).Is(kGANumber) && dict.Get("DocState"_name).Is(kGANumber)) {
      state = static_cast<GvwDocumentState>(dict.GetNumber("DocState"_name).GetInteger());
    }
  }
};

// The sessions whose files are open, the last one that was asked for in front. A long history has more sessions than a
// process may have open files.
class GvwHistorySessionCertify1::OpenFiles {
 public:
  // Moves the session to the front, without a duplicate. With 16 open, a seventeenth makes the
  // size 17, and the one at the back, unused for longest, is closed. Dictionaries taken from that
  // one's file are then no longer usable.
  static void Use(const GvwHistorySessionCertify1& session) {
    TheSessions().remove(&session);
    TheSessions().push_front(&session);
    constexpr std::size_t kMostOpen = 16;
    if (TheSessions().size() > kMostOpen) Close(*TheSessions().back());
  }
  static void Close(const GvwHistorySessionCertify1& session) {
    TheSessions().remove(&session);
    // The session's handle is emptied before the file closes, so the next GetPrivateData sees that
    // it must reopen. The temporary file stays, and needs no second unpacking.
    const GADoc doc = std::exchange(session.snapshot_, GADoc());
    if (doc.IsValid()) doc.Close();
  }

 private:
  static std::list<const GvwHistorySessionCertify1*>& TheSessions() {
    // Never destroyed, so a session whose destructor runs during program exit still finds the
    // list.
    static auto& sessions = *new std::list<const GvwHistorySessionCertify1*>;
    return sessions;
  }
};

GvwHistorySessionCertify1::GvwHistorySessionCertify1(GvwSessionManager& manager, std::int32_t index,
                                                     GvwSessionCertify1* previous)
    : GvwSessionCertify1(&manager, previous), index_(index) {}

// Closes the document before the members go, among them the temporary file that it was opened
// from. For a session that was never opened this does nothing.
GvwHistorySessionCertify1::~GvwHistorySessionCertify1() { OpenFiles::Close(*this); }

GAStream GvwHistorySessionCertify1::GetEntryStream() const {
  const GAObject entry = GvwWorkflowDict(GetManager()->GetDoc()).GetHistoryEntry(index_);
  return entry.Is(kGAStream) && !isRepeated_ ? GAStream::FromObject(entry) : GAStream();
}

void GvwHistorySessionCertify1::Unpack() const {
  const GAStream stream = GetEntryStream();
  if (!stream.IsValid()) throw GAExWrongObjectType();
  auto file = std::make_unique<GfmTemporaryFile>("HistSes_XXXXX.pdf");
  const std::unique_ptr<GInStream> in = stream.GetInStream(true);
  GFileOutStream out(file->GetPath(), true);
  // The total is checked before each write, so exactly 1073741824 bytes pass and one more throws.
  constexpr std::int64_t kMostBytes = std::int64_t{1} << 30;  // a small stream can hold any number of zeros
  GBuffer block;
  while (in->Read(block, 1 << 20) > 0) {
    if (out.GetPosition() + block.GetLength() > kMostBytes) throw GSimpleException(GErrorCode::kInvalidData);
    out.Write(block);
  }
  out.Close();
  // Set only after everything is written and closed: a failed unpacking leaves file_ null, and no
  // partial file is taken for a whole one.
  file_ = std::move(file);
}

void GvwHistorySessionCertify1::GetPrivateData(GADict& dict) const {
  dict = GADict();
  // Load has finished without a file, so unpacking failed on damage; without this line each later
  // question would try it again.
  if (content_ && !file_) return;  // it can't be read
  try {
    if (!snapshot_.IsValid()) {
      if (!file_) Unpack();
      snapshot_ = GADoc(file_->GetPath());
    }
    OpenFiles::Use(*this);
    const GAObject value = snapshot_.GetRoot().Get("VeltraceWF"_name);
    if (value.Is(kGADict)) dict = GADict::FromObject(value);
  } catch (...) {
    // Damage leaves the dictionary invalid, which callers have to check. Other failures pass on to
    // the caller.
    if (!GvwIsDamageInHand()) throw;
  }
}

bool GvwHistorySessionCertify1::MayHaveData(const GInternedName& key) const {
  const std::vector<GInternedName>& keys = Load().keys;
  return std::find(keys.begin(), keys.end(), key) != keys.end();
}

// Reads once and keeps the result, also for a damaged session. An exception that is not damage
// leaves content_ unset, so a later question tries again.
const GvwHistorySessionCertify1::Content& GvwHistorySessionCertify1::Load() const {
  if (content_) return *content_;
  auto content = std::make_unique<Content>();
  try {
    GADict dict;
    GetPrivateData(dict);
    if (dict.IsValid()) content->Read(dict);
    const GAStream stream = GetEntryStream();
    // The entry's own dictionary needs a numeric version too, whatever state the unpacked file
    // recorded.
    if (!stream.IsValid() || !stream.GetDict().Get("Version"_name).Is(kGANumber)) {
      content->state = GvwDocumentState::kCorrupt;
    }
  } catch (...) {
    if (!GvwIsDamageInHand()) throw;
    content->state = GvwDocumentState::kCorrupt;
  }
  content_ = std::move(content);
  return *content_;
}

GvwDocumentState GvwHistorySessionCertify1::GetState() const {
  if (!verified_) GetManager()->EnsureVerified();
  // Only a verification that failed overrules the recorded state. If the manager set no result,
  // the recorded state stands, although IsVerified is false then.
  return verified_.value_or(true) ? GetRecordedState() : GvwDocumentState::kCorrupt;
}

GvwDocumentState GvwHistorySessionCertify1::GetRecordedState() const { return Load().state; }

void GvwHistorySessionCertify1::GetComment(GString& text) const { text = Load().comment; }
void GvwHistorySessionCertify1::GetApplication(GString& text) const { text = Load().application; }
void GvwHistorySessionCertify1::GetUserInfo(GvwUserInfo& info) const { info = Load().user; }

bool GvwHistorySessionCertify1::GetStartDate(GDateTime& date) const {
  date = Load().start;
  return !(date == GvwNoDate());
}

bool GvwHistorySessionCertify1::GetEndDate(GDateTime& date) const {
  date = Load().end;
  return !(date == GvwNoDate());
}

// Falls back along the chain of previous sessions to the nearest one with job information. The
// result belongs to the session that had it, and is null if none has any.
const GvwOperatorInfo* GvwHistorySessionCertify1::LoadJobInfo() const {
  if (Load().job) return Load().job.get();
  return GetPreviousSession() ? GetPreviousSession()->LoadJobInfo() : nullptr;
}

// Never null: a session that can't be read gets an empty log, which is cached like any other.
GvwEditLog* GvwHistorySessionCertify1::GetEditLog() const {
  if (editLog_) return editLog_.get();
  GADict dict;
  GetPrivateData(dict);
  auto log = std::make_unique<GvwEditLog>();
  if (dict.IsValid()) log->Read(dict.Get("EditLog"_name), dict.Get("Applications"_name));
  editLog_ = std::move(log);
  return editLog_.get();
}

// Leaves the stamp cleared whenever it returns false, because the candidate is kept in a local
// until it is accepted.
bool GvwHistorySessionCertify1::GetStamp(GBuffer& stamp) const {
  stamp.Clear();
  try {
    const GAStream entry = GetEntryStream();
    if (!entry.IsValid() || !entry.GetDict().Get("Stamp"_name).Is(kGAString)) return false;
    GBuffer found = entry.GetDict().GetString("Stamp"_name).GetBytes();
    if (found.GetLength() != GvwFileDigest::kStampLength) return false;

    // Who writes the entry anew from memory may write the empty stamp again: then an earlier one of the file counts.
    const GADoc& doc = GetManager()->GetDoc();
    GAPDFFile* file = doc.GetPDFFile();
    // The offset matters only for an empty stamp. A 0 ends the loop below at its first check.
    std::int64_t at = GvwStamp::IsEmpty(found) && entry.IsIndirect() ? doc.GetByteOffset(entry) : 0;
    while (GvwStamp::IsEmpty(found)) {
      if (at < 1 || !file) return false;
      const GvwFileReader read = GvwReadFrom(*file);
      const GvwFileValue value = GvwFindFileValue(read, at, "/Stamp");
      if (!value.IsFound() || !GvwReadFileString(read, value, found)) return false;
      // The bytes come straight from the file, so they still need the decryption that belongs to
      // the entry's object number and generation.
      doc.DecryptString(found, entry.GetObjectNumber(), entry.GetGeneration());
      if (found.GetLength() != GvwFileDigest::kStampLength) return false;
      if (!GvwStamp::IsEmpty(found)) break;
      const std::int32_t revision = doc.FindRevision(at);
      if (revision < 0) return false;
      const std::int64_t earlier = doc.GetByteOffsetInRevision(
          entry.GetObjectNumber(), static_cast<std::uint16_t>(entry.GetGeneration()), revision);
      // Each step has to go to a lower offset, for instance from 9000 to 4000; otherwise the loop
      // might never end.
      if (earlier >= at) return false;
      at = earlier;
    }
    stamp = std::move(found);
    return true;
  } catch (...) {
    if (!GvwIsDamageInHand()) throw;
    return false;
  }
}

std::int64_t GvwHistorySessionCertify1::GetRecordedLength() const {
  GBuffer stamp;
  return GetStamp(stamp) ? GvwStamp::GetCoveredLength(stamp, GetManager()->GetDoc()) : 0;
}

bool GvwHistorySessionCertify1::IsDromalEntryInvalid(std::int32_t index) const {
  const GADict session = GetDromalSession(index);
  // A missing session, a missing flag or a flag of another type counts as invalid, just like
  // false.
  return !session.IsValid() || !session.Get("Valid"_name).Is(kGABool) || !session.GetBool("Valid"_name).GetValue();
}

bool GvwHistorySessionCertify1::GetDromalSessionStamp(std::int32_t index, GBuffer& digest) const {
  digest.Clear();
  const GADict session = GetDromalSession(index);
  if (session.IsValid() && session.Get("SessionStamp"_name).Is(kGAString)) {
    digest = session.GetString("SessionStamp"_name).GetBytes();
  }
  // An empty string counts as no stamp.
  return !digest.IsEmpty();
}
