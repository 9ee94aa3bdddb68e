/*
 * Reads and writes the history that a document carries: its sessions, their edit logs and their
 * preflight results. The reading functions reach the sessions through GetTool, which throws when
 * the document has no history, and check indices before use. For the preflight result of a
 * session, the open document is used where it still shows that session, then the session's stored
 * data, then a snapshot written to a temporary file, and last the bare certificate. The writing
 * functions choose what becomes of source files before they merge or save.
 */
#include "LibraryCommon/history/GPrHistory.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrConfigurationManager.h"
#include "LibraryCommon/run/GPrUnpurchasedFonts.h"
#include "LumarinLibrary/include/NLM.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VeltracePDFCoreLayer/certificates/GvwCertificateLegacyPreflight.h"
#include "VeltracePDFCoreLayer/editlog/GvwEditLog.h"
#include "VeltracePDFCoreLayer/format/Root.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"
#include "VeltracePDFCoreLayer/sessions/GvwActiveSession.h"
#include "VeltracePDFCoreLayer/sessions/GvwHistorySession.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionUnknown.h"
#include "VeltracePDFCoreLayer/tools/GvwtDocumentSessions.h"
#include "VeltracePDFCoreLayer/tools/GvwtVeltraceDocumentTool.h"
#include "VisitorFrameworkLayer/certification/GvwEditLogRecord.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

constexpr std::uint32_t kOnlyHistoryLeft = 10100000;

GvwCertifyWorkflowInterface& Workflow() { return *GvwCertifyWorkflowInterface::Instance(); }

void DemandHistory(GODocument& document) {
  if (!Workflow().IsVeltraceDocument(document.GetGADocRef())) throw GDCException(NLM_E_NO_VELTRACE);
}

// Tells apart a document without history, which DemandHistory refuses, and one whose history
// cannot be opened as a tool.
GvwtVeltraceDocumentTool& GetTool(GODocument& document) {
  DemandHistory(document);
  GvwtVeltraceDocumentTool* tool = GvwtVeltraceDocumentToolManager::Instance().GetDocumentTool(document.GetGADocRef());
  if (!tool) throw GDCException(NLM_E_VELTRACE);
  return *tool;
}

// Checks the index for the callers, which then use it without a check of their own. They get the
// whole list because the place of a session among the others matters too.
std::vector<GvwtSessionReference> GetSessions(GODocument& document, std::int32_t index) {
  std::vector<GvwtSessionReference> sessions = GvwtDocumentSessions(GetTool(document)).GetSessions();
  if (index < 0 || index >= std::ssize(sessions)) throw GDCException(NLM_E_SESSION_INDEX);
  return sessions;
}

const GvwEditLogItem& GetRecord(GODocument& document, std::int32_t session, std::int32_t record,
                                const GvwApplicationRecord** application = nullptr) {
  const GvwEditLog* log = GetSessions(document, session)[session].GetSession().GetEditLog();
  // The session index was checked by GetSessions. A session without a log is treated like one with
  // an empty log: every record number is refused.
  if (!log || record < 0 || record >= log->GetCount()) throw GDCException(NLM_E_EDIT_LOG_INDEX);
  if (application) *application = log->GetApplication(record);
  return log->GetAt(record);
}

void ReadProfile(GmProfile& profile, const std::vector<GpetSessionProfile>& profiles, GPrSessionInfo& info) {
  info.hasProfile = true;
  info.profileName = profile.GetName();
  info.profileAuthor = profile.GetAuthor();
  info.profileCompany = profile.GetCompany();
  info.profileDescription = profile.GetDescription();
  // Throws away the entries that GPrGetSessionInfo put there in advance, one for each profile,
  // before the real results are added.
  info.comparisons.clear();
  for (const GpetSessionProfileStatus& found : GpetComputeSessionProfileStatuses(profiles, &profile)) {
    info.comparisons.push_back(found.status);
  }
}

// What the preflight data of the document say, in the session's file or now.
void ReadPreflight(const GADoc& doc, const std::vector<GpetSessionProfile>& profiles, GPrSessionInfo& info) {
  GvpPreflightData& data = GvpPreflightData::Get(doc);
  info.preflight = data.GetPreflightState();
  // Without a profile only the state is set; the names stay empty and the comparisons keep what
  // they were filled with.
  if (const std::shared_ptr<GmProfile> profile = data.GetProfile()) ReadProfile(*profile, profiles, info);
}

// Whether any certificate is of another type than the library's own preflight certificate. One is
// enough.
bool HasForeignCertificate(GvwSessionManager& manager) {
  const std::string own = GvwCertificateLegacyPreflight::GetPreflightCertificateID().type.ToStdString();
  const std::vector<VT2::Certificate*> all = manager.GetRecord().GetCertificates();
  return std::any_of(all.begin(), all.end(), [&own](const auto* certificate) { return certificate->typeID != own; });
}

// The session's own data say the same as the document of that time, which may be large, or gone. False where they can't
// tell.
bool ReadStoredPreflight(GvwSessionManager& manager, const GvwSession& session,
                         const std::vector<GpetSessionProfile>& profiles, GPrSessionInfo& info) {
  const auto* stored = session.As<GvwHistorySession>();
  const GvwSessionCertify1* part = stored ? stored->GetCertify1() : nullptr;
  // Only a stored session with a certification part has data of its own; the caller has to try a
  // snapshot for the rest.
  if (!part) return false;
  const GvwSessionCertify1* data = part->GetDataSession();
  for (const auto& writer : manager.GetSessions()) {
    const auto* candidate = writer->As<GvwHistorySession>();
    // The part may take its data from another session. If that one is no longer valid, its data
    // can't speak for this session either.
    if (data && candidate && candidate->GetCertify1() == data && !candidate->IsValid()) return false;
  }
  const GvwDocumentState state = part->GetState();
  bool isKnown = false;
  // An exception in here leaves isKnown false, so the caller falls back on the snapshot. For that
  // reason isKnown is set only after the profile has been read.
  GTry([&] {
    const GADict dictionary = part->GetProfile();
    if (dictionary.IsValid()) {
      GmProfile profile(dictionary);
      // A dictionary that makes no valid profile tells nothing, and isKnown stays false.
      if (!profile.IsValid()) return;
      ReadProfile(profile, profiles, info);
      isKnown = true;
    } else {
      // Without a profile there should be no result. If the state claims one, or another kind of
      // certificate is present, the stored data are not enough and the document of that time has
      // to be looked at.
      const bool hasResult = state == GvwDocumentState::kErrors || state == GvwDocumentState::kSuccess;
      isKnown = !hasResult && !HasForeignCertificate(manager);
    }
  });
  if (!isKnown) return false;
  // Errors and success are taken over as they are. In any other state the profile decides: with
  // one the document could have been checked but was not, without one it could not be.
  info.preflight = state == GvwDocumentState::kErrors    ? GvpPreflightState::kErrors
                   : state == GvwDocumentState::kSuccess ? GvpPreflightState::kSuccess
                   : info.hasProfile                     ? GvpPreflightState::kNotPreflighted
                                                         : GvpPreflightState::kNotPreflightable;
  return true;
}

// What is left to say where the document of that time is gone.
void ReadCertificate(const GvwSession& session, GPrSessionInfo& info) {
  const auto* stored = session.As<GvwHistorySession>();
  const GvwSessionCertify1* part = stored ? stored->GetCertify1() : nullptr;
  if (!part) return;
  // The name is read even when the state is already known, as for a corrupt session.
  part->GetProfileName(info.profileName);
  // A state that a caller has set, such as kCorrupt, is not overwritten by what the certificate
  // says.
  if (info.preflight) return;
  switch (part->GetState()) {
    case GvwDocumentState::kNotPreflighted:
      info.preflight = GvpPreflightState::kNotPreflighted;
      break;
    case GvwDocumentState::kErrors:
      info.preflight = GvpPreflightState::kErrors;
      break;
    case GvwDocumentState::kSuccess:
      info.preflight = GvpPreflightState::kSuccess;
      break;
    // Other states leave the result empty.
    default:
      break;
  }
}

// Opens the document as it was at the end of an older session. False when there is nothing to read.
bool ReadSnapshot(const GADoc& doc, const GvwtSessionReference& session,
                  const std::vector<GpetSessionProfile>& profiles, GPrSessionInfo& info) {
  // Declared outside the lambda below, so the file outlives the document that is opened from it.
  const GfmTemporaryFile file("SessionDoc_XXXXXX.pdf");
  switch (session.CreateSnapshotNoUserInteraction(file.GetPath())) {
    case GvwtSessionReference::Snapshot::kNone:
      return false;
    case GvwtSessionReference::Snapshot::kDiffers:
      // Returns false although the state is set, so that the caller goes on to ReadCertificate,
      // which adds the profile's name and keeps this state.
      info.preflight = GvpPreflightState::kCorrupt;
      return false;
    case GvwtSessionReference::Snapshot::kWritten:
      break;
  }
  return GTry([&] {
    // The snapshot is opened with the password of the document that it comes from.
    const GADoc snapshot(file.GetPath(), doc.GetPassword(), false);
    // Holds no memory, only the duty to close: the deleter calls Close when the lambda is left, by
    // an exception too, and before the snapshot itself is destroyed.
    const std::unique_ptr<const GADoc, void (*)(const GADoc*)> open(&snapshot,
                                                                    [](const GADoc* held) { held->Close(); });
    ReadPreflight(snapshot, profiles, info);
  });
}

// Picks the source for one session and tries the cheaper ones first. A source that can't tell
// returns false, and the next one gets its turn.
void ReadSessionPreflight(GODocument& document, const std::vector<GvwtSessionReference>& sessions, std::int32_t index,
                          const std::vector<GpetSessionProfile>& profiles, GPrSessionInfo& info) {
  const GADoc& doc = document.GetGADocRef();
  const GvwSession& session = sessions[index].GetSession();
  if (session.GetState() == GvwSessionState::kOriginal) return;  // nobody had looked at it
  const auto last = static_cast<std::int32_t>(std::ssize(sessions)) - 1;
  // What was done since, and is not saved, belongs to the session in progress.
  const bool isAsSaved = !doc.IsModified() && sessions[last].GetSession().As<GvwActiveSession>();
  if (session.GetState() == GvwSessionState::kCorrupt) {
    // Set before ReadCertificate, which then adds only the name. The document's own data are not
    // read for a corrupt session, even if it is the last one.
    info.preflight = GvpPreflightState::kCorrupt;
    ReadCertificate(session, info);
  } else if (index == last || (index == last - 1 && isAsSaved)) {
    // With four sessions, the last one in progress and nothing unsaved, indices 3 and 2 are both
    // answered by the open document, and 0 and 1 by their stored data. Once the document is
    // modified, only index 3 is read from it.
    ReadPreflight(doc, profiles, info);
  } else if (!ReadStoredPreflight(GetTool(document).GetSessionManager(), session, profiles, info) &&
             !ReadSnapshot(doc, sessions[index], profiles, info)) {
    ReadCertificate(session, info);
  }
}

// What becomes of the file that the history came from. Without a configuration nobody wants copies to go.
void SetFileMapping(GODocument& document) {
  using FileMapping = GvwSessionManager::FileMapping;
  GvwtVeltraceDocumentTool* tool = GvwtVeltraceDocumentToolManager::Instance().GetDocumentTool(document.GetGADocRef());
  GPrConfig* configuration = GPrConfigurationManager::Instance()->GetCurrentConfiguration();
  // With a configuration, isOn alone decides: kPaths when it is on, kCopy when it is off.
  tool->GetSessionManager().SetFileMappingMode(!configuration ? FileMapping::kPathKeepCopies
                                               : configuration->GetVeltraceWFParams().isOn ? FileMapping::kPaths
                                                                                           : FileMapping::kCopy);
}

}  // namespace

void GPrSaveDocument(GODocument& document, const GADocSaveParams& params, GrReportDatabaseSet* databases) {
  if (Workflow().IsVeltraceDocument(document.GetGADocRef())) {
    GPrConfig* configuration = GPrConfigurationManager::Instance()->GetCurrentConfiguration();
    // A document with history can't be saved without a configuration, because the comment of its
    // session comes from there. Other documents are saved without one.
    if (!configuration) throw GDCException(NLM_E_NO_CONFIGURATION);
    GvwActiveSession* session = GetTool(document).GetSessionManager().GetActiveSession();
    // Comment and file mapping are set before the save below, so that the session is written with
    // them.
    if (session) session->SetComment(configuration->GetVeltraceWFParams().text);
    SetFileMapping(document);
  }
  GPrSaveWithPaidFonts(document, params, databases);
}

void GPrCreateHistoryStub(GODocument& document, const GPathName& path) {
  DemandHistory(document);
  GODocument stub;
  // One empty page of 500 by 500 units, so that the stub is not a document without pages.
  stub.InsertPage(0, GMakeShared<GOPage>(stub, GRect{0, 0, 500, 500}));
  const GADoc& doc = stub.GetGADocRef();
  // Comes before the merge, so that the merge already works with the chosen mapping.
  SetFileMapping(stub);
  Workflow().MergeHistory(document.GetGADocRef(), doc, false);
  // The call needs somewhere to put the number of the new record; it is not used here.
  std::int32_t number = 0;
  Workflow().AddEditLogRecord(doc, GvwEditLogRecord(kOnlyHistoryLeft), number,
                              GvwCertifyWorkflowInterface::kCurrentApplication);
  GPrSaveDocument(stub, GADocSaveParams(GADocSaveParams::kMerge, path));
}

void GPrMergeVeltraceHistory(GODocument& source, GODocument& target) {
  // A history can't be merged into the document that it comes from.
  if (source.GetGADocRef() == target.GetGADocRef()) throw GDCException(NLM_E_ARGUMENT);
  // Only the source needs a history; the target may be without one.
  DemandHistory(source);
  SetFileMapping(target);
  Workflow().MergeHistory(source.GetGADocRef(), target.GetGADocRef(), true);
  // What was signed off may be another object by now.
  GvpPreflightData::Get(target.GetGADocRef()).SetSignOffDatabase(GPathName());
}

void GPrAddEditLogEntry(GODocument& document, const GTable<GvwEditLogDescription>& descriptions, std::int32_t page,
                        const GTable<GRect>& rectangles, bool isQuiet) {
  DemandHistory(document);
  GvwEditLogRecord record(descriptions);
  record.SetQuiet(isQuiet);
  // A negative page stands for a record that belongs to no page; the rectangles are then ignored.
  // A page without rectangles still gets its region.
  if (page >= 0) {
    GvwEditLogRegion region(page);
    region.GetRects() = rectangles;
    record.AppendEntry(region);
  }
  std::int32_t number = 0;
  Workflow().AddEditLogRecord(document.GetGADocRef(), record, number, GvwCertifyWorkflowInterface::kCurrentApplication);
}

std::int32_t GPrGetNumSessions(GODocument& document) {
  return GetTool(document).GetSessionManager().GetSessions().GetCount();
}

// Gathers what the session says about itself, then its preflight result. The order of the last
// steps matters, since later ones overwrite earlier ones.
GPrSessionInfo GPrGetSessionInfo(GODocument& document, std::int32_t index,
                                 const std::vector<GpetSessionProfile>& profiles) {
  const std::vector<GvwtSessionReference> sessions = GetSessions(document, index);
  const GvwSession& session = sessions[index].GetSession();
  GPrSessionInfo info;
  info.kind = session.As<GvwActiveSession>()    ? GPrSessionInfo::kActive
              : session.As<GvwHistorySession>() ? GPrSessionInfo::kStored
                                                : GPrSessionInfo::kUnknown;
  session.GetUserInfo(info.user);
  // Shared by both calls: a date is copied only when the session has it, so a missing one stays
  // empty in the result.
  GDateTime date;
  if (session.GetStartDate(date)) info.start = date;
  if (session.GetEndDate(date)) info.end = date;
  session.GetComment(info.comment);
  if (const GvwEditLog* log = session.GetEditLog()) info.editLogCount = log->GetCount();
  // Gives each profile an entry even if no profile is found in the session: three profiles start
  // as three times kNoValidProfile. It has to come before the reading, which replaces them.
  info.comparisons.assign(profiles.size(), GpetProfileStatus::kNoValidProfile);
  ReadSessionPreflight(document, sessions, index, profiles, info);
  // These two states go before anything that was read, so they are set last. For an original
  // session nothing was read; for one edited outside, the profile's names and comparisons stay.
  if (session.GetState() == GvwSessionState::kOriginal) info.preflight = GvpPreflightState::kNoHistory;
  if (session.GetState() == GvwSessionState::kEditedOutside) info.preflight = GvpPreflightState::kEditedOutside;
  return info;
}

GPrEditLogInfo GPrGetEditLogInfo(GODocument& document, std::int32_t session, std::int32_t record) {
  const GvwApplicationRecord* application = nullptr;
  const GvwEditLogRecord& found = GetRecord(document, session, record, &application).record;
  GPrEditLogInfo info;
  // A record may have no application, and then both names stay empty.
  if (application) info.application = application->shortName, info.applicationName = application->longName;
  GString language;
  // The description is asked for in the language that is current at the time of the call.
  GetCurrentLanguage(language);
  found.GetDescriptionText(language, info.description);
  found.CollectPages(info.pages);
  return info;
}

// Puts the rectangles of all regions on the page into one list. A page that the record does not
// mention gives an empty list, while a wrong session or record number throws.
GTable<GRect> GPrGetEditLogDetails(GODocument& document, std::int32_t session, std::int32_t record, std::int32_t page) {
  GTable<GRect> rectangles;
  for (const GvwEditLogRegion& region : GetRecord(document, session, record).record.GetEntries()) {
    if (region.GetPage() != page) continue;
    for (const GRect& rectangle : region.GetRects()) rectangles.Append(rectangle);
  }
  return rectangles;
}
