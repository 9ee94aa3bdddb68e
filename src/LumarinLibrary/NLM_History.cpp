/*
 * Reads and changes the history kept in a PDF: sessions, edit log entries, sign-offs and the
 * preflight report embedded in it. Each exported function checks its block, turns the handle into
 * a shared document and hands the real work to a GPr function; the helpers translate between the
 * host's blocks and the library's types. Calls that change a document hold a WorkScope meanwhile,
 * while the session query and the report extraction hold a ReadScope. Both sign-off calls share
 * ChangeSignOff, which takes the changing step as a function.
 */
#include "BasicFrameworkCoreLayer/text/GXMLText.h"
#include "LibraryCommon/history/GPrHistory.h"
#include "LibraryCommon/history/GPrSignOff.h"
#include "LibraryCommon/history/GPrVeltraceRun.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLDocumentManager.h"
#include "LumarinLibrary/GVLRangeBlocks.h"
#include "LumarinLibrary/NLM_Frame.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"
#include "VisitorFrameworkLayer/certification/GvwEditLogRecord.h"

namespace {

GSharedObject<GVLDocumentPdf> Acquire(const NLM_PdfHandle* pdf) {
  return GVLGetDocumentManager()->AcquirePdf(GLCGetDocHandleKey(pdf));
}
GODocument& GetDocument(const NLM_PdfHandle* pdf) { return *Acquire(pdf)->GetModelDocument(); }

// Points at a text owned by the caller, so it is good only while that record lives; the lists
// below are used up within one call.
struct TextField {
  const GString* text;
  NLM_Text* target;
};
void WriteTexts(std::int32_t encoding, std::initializer_list<TextField> texts) {
  // Earlier versions stored whatever a host gave them.
  for (const TextField& field : texts) GLCStringToBlock(GMakeWhole(*field.text), encoding, field.target);
}

std::int32_t GetStatusCode(const std::optional<GvpPreflightState>& state) {
  // No state at all and a value outside the list both end as unknown.
  if (!state) return NLM_PREFLIGHT_UNKNOWN;
  switch (*state) {
    case GvpPreflightState::kNoHistory:
      return NLM_PREFLIGHT_BEFORE_HISTORY;
    case GvpPreflightState::kNotPreflightable:
      return NLM_PREFLIGHT_NONE;
    case GvpPreflightState::kNotPreflighted:
      return NLM_PREFLIGHT_NOT_PREFLIGHTED;
    case GvpPreflightState::kErrors:
      return NLM_PREFLIGHT_ERRORS;
    case GvpPreflightState::kWarnings:
      return NLM_PREFLIGHT_WARNINGS;
    case GvpPreflightState::kSuccess:
      return NLM_PREFLIGHT_SUCCESS;
    case GvpPreflightState::kEditedOutside:
      return NLM_PREFLIGHT_EDITED_OUTSIDE;
    case GvpPreflightState::kCorrupt:
      return NLM_PREFLIGHT_CORRUPT;
  }
  return NLM_PREFLIGHT_UNKNOWN;
}

// Keeps the order of the host's entries, because WriteComparisons later answers by position. A
// count of 0 gives an empty list.
std::vector<GpetSessionProfile> ReadComparisons(const NLM_ProfileComparisons* block) {
  GLCCheckBlock(block);
  std::vector<GpetSessionProfile> profiles;
  for (std::int32_t i = 0; i < block->count; ++i) {
    const NLM_ProfileComparison* entry = block->comparisons + i;
    GLCCheckBlock(entry);
    if (!entry->profile) GLCThrow(NLM_E_ARGUMENT);
    const std::int32_t comparison = entry->comparison;
    if (comparison < NLM_COMPARE_NOT || comparison > NLM_COMPARE_COVERAGE) GLCThrow(NLM_E_OPERATOR);
    // The exported numbers are shifted so that NLM_COMPARE_NOT becomes 0; both lists must keep the
    // same order for the cast to hold.
    profiles.push_back(
        {GLCFilePath::Read(entry->profile), static_cast<GpetSessionProfile::Comparison>(comparison - NLM_COMPARE_NOT)});
  }
  return profiles;
}

// The result at place i belongs to the host's entry at place i. The status itself is the index
// into kCodes, so a new GpetProfileStatus value needs a code at the matching place.
void WriteComparisons(const std::vector<GpetProfileStatus>& results, const NLM_ProfileComparisons* block) {
  // By GpetProfileStatus.
  constexpr std::int32_t kCodes[] = {NLM_COMPARED_IDENTICAL,
                                     NLM_COMPARED_DIFFERENT,
                                     NLM_COMPARED_COVERED,
                                     NLM_COMPARED_IDENTICAL_AMONG_OTHERS,
                                     NLM_COMPARED_COVERED_AMONG_OTHERS,
                                     NLM_COMPARED_NOT,
                                     NLM_COMPARED_NO_PROFILE};
  for (std::size_t i = 0; i < results.size(); ++i) {
    block->comparisons[i].result = kCodes[static_cast<std::size_t>(results[i])];
  }
}

void WriteOperator(const GvwUserInfo& user, const NLM_Operator* block) {
  // A null block means that the host does not want this part; the same holds for the machine and
  // the profile. A block that is given must pass its check.
  if (!block) return;
  GLCCheckBlock(block);
  WriteTexts(block->encoding, {{&user.userName, block->userName},
                               {&user.department, block->department},
                               {&user.street, block->street},
                               {&user.city, block->city},
                               {&user.state, block->state},
                               {&user.country, block->country},
                               {&user.phone, block->phone},
                               {&user.fax, block->fax},
                               {&user.email, block->email},
                               {&user.message, block->message},
                               {&user.postalCode, block->postalCode}});
}

void WriteMachine(const GvwUserInfo& user, const NLM_Machine* block) {
  if (!block) return;
  GLCCheckBlock(block);
  WriteTexts(block->encoding, {{&user.logonName, block->logonName},
                               {&user.networkName, block->computerName},
                               {&user.macAddress, block->networkAddress}});
}

void WriteProfile(const GPrSessionInfo& info, NLM_SessionProfile* block) {
  if (!block) return;
  GLCCheckBlock(block);
  block->isEmbedded = info.hasProfile;
  WriteTexts(block->encoding, {{&info.profileName, block->name},
                               {&info.profileAuthor, block->author},
                               {&info.profileCompany, block->company},
                               {&info.profileDescription, block->description}});
}

GTable<GRect> ReadRectangles(const NLM_EditLogEntryBlock& block) {
  // A null array is accepted as long as the count is not positive, which gives an entry without
  // rectangles; a null array with a count of 2 is refused.
  if (!block.rectangles && block.rectangleCount > 0) GLCThrow(NLM_E_ARGUMENT);
  GTable<GRect> rectangles;
  for (std::int32_t i = 0; i < block.rectangleCount; ++i) {
    const NLM_Rect rectangle = block.rectangles[i];
    rectangles.Append({rectangle.x1, rectangle.y1, rectangle.x2, rectangle.y2});
  }
  return rectangles;
}

GTable<GvwEditLogDescription> ReadDescriptions(const NLM_EditLogEntryBlock& block) {
  // The count is tested before the pointer, so an empty list reports the lacking English
  // description even when the pointer is null.
  if (block.descriptionCount <= 0) GLCThrow(NLM_E_NO_ENGLISH_DESCRIPTION);
  if (!block.descriptions) GLCThrow(NLM_E_ARGUMENT);
  GTable<GvwEditLogDescription> descriptions;
  bool isEnglish = false;
  for (std::int32_t i = 0; i < block.descriptionCount; ++i) {
    const NLM_EditLogDescription* entry = block.descriptions + i;
    GLCCheckBlock(entry);
    const GString text = GLCStringFromCharPtr(entry->text, entry->encoding);
    const GString language = GLCStringFromCharPtr(entry->language, entry->encoding);
    // One match anywhere in the list is enough: deDE followed by enUS passes, deDE alone is read
    // to the end and then refused.
    isEnglish |= language == GString("enUS");
    descriptions.Append({language, text});
  }
  if (!isEnglish) GLCThrow(NLM_E_NO_ENGLISH_DESCRIPTION);
  return descriptions;
}

// Two reports without a profile count as alike; one with and one without do not.
bool HaveSameProfile(const GVLDocumentReportV2& a, const GVLDocumentReportV2& b) {
  return a.GetProfile() && b.GetProfile() ? a.GetProfile()->HasContentOf(*b.GetProfile())
                                          : !a.GetProfile() && !b.GetProfile();
}

void RenewWorkflowInfo(GVLDocumentReportV2& report, const GrWorkflowReportInfo* ofRun, GVLDocumentPdf& pdf) {
  // Without information from a run the report keeps what it has.
  if (ofRun) report.SetWorkflowInfo(GPrRenewWorkflowInfo(*ofRun, pdf.GetLowLevelDocument()));
}

// Both calls check all of the block.
template <class Change>
std::int32_t ChangeSignOff(const NLM_SignOffBlock* block, Change change) {
  // Checks and handle lookups come before the scopes and the change, so a refused block changes
  // neither the document nor the report. The comment is read for both calls although only the
  // sign-off uses it.
  return NLM_Call([=] {
    GLCCheckBlock(block);
    GString comment;
    if (block->comment) {
      GLCCheckBlock(block->comment);
      comment = GLCStringFromCharPtr(block->comment->text, block->comment->encoding);
    }
    const std::uint32_t pdf = GLCGetDocHandleKey(block->pdf);
    const GSharedObject<GVLDocumentReport> report =
        GVLGetDocumentManager()->AcquireReport(GLCGetDocHandleKey(block->report));
    // A version 1 report gets its own error here, before the index is judged; a kind that is
    // neither version 1 nor 2 fails only after it. The cast to GVLDocumentReportV2 below depends
    // on these tests.
    if (report->GetClassCode() == kGLCReport1) GLCThrow(NLM_E_REPORT_VERSION);
    if (block->index < 0) GLCThrow(NLM_E_ARGUMENT);
    if (report->GetClassCode() != kGLCReport2) GLCThrow(NLM_E_DOCUMENT_TYPE);
    const GSharedObject<GVLDocumentPdf> document = GVLGetDocumentManager()->AcquirePdf(pdf);
    const GLCDocument::WorkScope work(*document), workOnReport(*report);
    // The host that reads the report counts as this call does.
    GVLGetDocumentManager()->RenewReportQueries(*report);
    GVLDocumentReportV2& changed = GVLDocumentReportV2::Cast(report.Get());
    change(changed.GetReportDatabase(), *document->GetModelDocument(), comment);
    // Comes after the change, since the information is renewed from the document as it stands now.
    RenewWorkflowInfo(changed, changed.GetWorkflowInfo(), *document);
  });
}

}  // namespace

std::int32_t NLM_CreateHistoryStub(const NLM_HistoryStubBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GSharedObject<GVLDocumentPdf> pdf = Acquire(block->pdf);
    const GPathName path = GLCFilePath::Normalize(GLCFilePath::Read(block->path));
    // Tested before the scope is taken, so that a refused path stops the call without claiming the
    // document.
    GVLGetDocumentManager()->CheckFileIsFree(path);
    const GLCDocument::WorkScope work(*pdf);
    GPrCreateHistoryStub(*pdf->GetModelDocument(), path);
  });
}

std::int32_t NLM_MergeVeltraceHistory(const NLM_MergeHistoryBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GSharedObject<GVLDocumentPdf> target = Acquire(block->target), source = Acquire(block->source);
    // Only the target takes the scope of the work; the source has to be idle, which is asked
    // before the target is claimed.
    source->CheckIdle();
    const GLCDocument::WorkScope work(*target);
    GPrMergeVeltraceHistory(*source->GetModelDocument(), *target->GetModelDocument());
  });
}

std::int32_t NLM_AddEditLogEntry(const NLM_EditLogEntryBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GSharedObject<GVLDocumentPdf> pdf = Acquire(block->pdf);
    const GLCDocument::WorkScope work(*pdf);
    // The reserved texts are converted and the results dropped: they have no effect on the entry,
    // but an error raised by the conversion still ends the call.
    for (const char* text : {block->reserved1, block->reserved2, block->reserved3, block->reserved4}) {
      GLCStringFromCharPtr(text, block->encoding);
    }
    const GTable<GRect> rectangles = ReadRectangles(*block);
    const GTable<GvwEditLogDescription> descriptions = ReadDescriptions(*block);
    // The last check before the entry is added, so a refused block adds nothing. NLM_EDIT_LOG_NOTE
    // is passed on as true, NLM_EDIT_LOG_CHANGE as false.
    if (block->mode != NLM_EDIT_LOG_CHANGE && block->mode != NLM_EDIT_LOG_NOTE) GLCThrow(NLM_E_ARGUMENT);
    GPrAddEditLogEntry(*pdf->GetModelDocument(), descriptions, block->page, rectangles,
                       block->mode == NLM_EDIT_LOG_NOTE);
  });
}

std::int32_t NLM_Tallyview_GetNumSessions(NLM_SessionCountBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    block->count = GPrGetNumSessions(GetDocument(block->pdf));
  });
}

std::int32_t NLM_Tallyview_GetSessionInfo(NLM_SessionInfoBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GSharedObject<GVLDocumentPdf> pdf = Acquire(block->pdf);
    const GLCDocument::ReadScope reading(*pdf);
    // The comparisons are read as an argument, so a faulty one ends the call before any result is
    // written into the block.
    const GPrSessionInfo info =
        GPrGetSessionInfo(*pdf->GetModelDocument(), block->index, ReadComparisons(block->comparisons));
    constexpr std::int32_t kKinds[] = {NLM_SESSION_STORED, NLM_SESSION_ACTIVE, NLM_SESSION_UNKNOWN};
    // The kind is the index, so the table follows its order: 0 is a stored session, 1 the active
    // one, 2 an unknown one.
    block->kind = kKinds[info.kind];
    WriteOperator(info.user, block->user);
    WriteMachine(info.user, block->machine);
    // A date is written only if the host gave a field and the session has the date; otherwise the
    // field keeps what the host put there.
    if (block->start && info.start) GLCDateTime::FromDateTime(*info.start).WriteBlock(block->start);
    if (block->end && info.end) GLCDateTime::FromDateTime(*info.end).WriteBlock(block->end);
    block->preflight = GetStatusCode(info.preflight);
    WriteComparisons(info.comparisons, block->comparisons);
    block->editLogCount = info.editLogCount;
    GLCStringToBlock(GMakeWhole(info.comment), block->encoding, block->comment);
    WriteProfile(info, block->profile);
  });
}

std::int32_t NLM_Tallyview_GetEditLogInfo(const NLM_EditLogInfoBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GPrEditLogInfo info = GPrGetEditLogInfo(GetDocument(block->pdf), block->session, block->index);
    WriteTexts(block->encoding, {{&info.application, block->application},
                                 {&info.applicationName, block->applicationName},
                                 {&info.description, block->description}});
    GVLRangeSetToBlock(info.pages, block->pages);
  });
}

std::int32_t NLM_Tallyview_GetEditLogDetails(const NLM_EditLogDetailsBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    GLCCheckBlock(block->rectangles);
    NLM_Rects& target = *block->rectangles;
    const GTable<GRect> found =
        GPrGetEditLogDetails(GetDocument(block->pdf), block->session, block->index, block->page);
    // The host can ask twice: first without an array to learn the count, then with one whose size
    // is in count. With 3 rectangles found, room for 2 throws and leaves count at 2, while room
    // for 5 fills three items and sets count to 3.
    if (target.rectangles && target.count < found.GetCount()) GLCThrow(NLM_E_TOO_FEW_ITEMS);
    target.count = found.GetCount();
    if (!target.rectangles) return;
    for (std::int32_t i = 0; i < found.GetCount(); ++i) GVLRectToBlock(found[i], target.rectangles + i);
  });
}

std::int32_t NLM_CreateHandleForVpdfData(const NLM_EmbeddedReportBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    GLCCheckHandleField(block->report);
    // Only bits of the report family may be set; 0 passes too.
    if ((block->kind & ~static_cast<std::int32_t>(kGLCReports)) != 0) GLCThrow(NLM_E_ARGUMENT);
    const GSharedObject<GVLDocumentPdf> pdf = Acquire(block->pdf);
    const GLCDocument::ReadScope reading(*pdf);
    GPrEmbeddedReport embedded = GPrExtractPreflightReport(pdf->GetLowLevelDocument());
    GVLDocumentManager& manager = *GVLGetDocumentManager();
    // The report comes either as a set of databases, which moves into the manager, or as a file in
    // the older format, which is opened like a report on disk.
    const std::uint32_t key = embedded.databases ? manager.AddReportFromDatabase(std::move(embedded.databases))
                                                 : manager.OpenReport(embedded.oldFile);
    const GSharedObject<GVLDocumentReport> report = manager.GetReport(key);
    report->SetSourceDocument(pdf);
    if (report->GetClassCode() == kGLCReport2) {
      GVLDocumentReportV2& recorded = GVLDocumentReportV2::Cast(report.Get());
      // Must precede HaveSameProfile, which compares this profile with that of the last report.
      recorded.SetProfile(GvpPreflightData::Get(pdf->GetLowLevelDocument()).GetProfile());
      if (pdf->GetLastReport()) {
        const GVLDocumentReportV2& last = GVLDocumentReportV2::Cast(pdf->GetLastReport().Get());
        // What a run with another profile found is not in this report.
        if (HaveSameProfile(last, recorded)) RenewWorkflowInfo(recorded, last.GetWorkflowInfo(), *pdf);
      }
    }
    GLCNewDocHandle(key, block->report);
  });
}

std::int32_t NLM_SignOff(const NLM_SignOffBlock* block) {
  return ChangeSignOff(
      block, [=](const std::shared_ptr<GrReportDatabaseSet>& report, GODocument& document, const GString& comment) {
        GPrSignOff(report, document, block->index, block->object, comment);
      });
}

std::int32_t NLM_UnSignOff(const NLM_SignOffBlock* block) {
  return ChangeSignOff(block, [=](const std::shared_ptr<GrReportDatabaseSet>& report, GODocument& document,
                                  const GString&) { GPrUnSignOff(report, document, block->index, block->object); });
}
