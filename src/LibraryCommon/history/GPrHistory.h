#pragma once

#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "MutatorLayer/compile/GpetProfileComparison.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightState.h"
#include "VeltracePDFCoreLayer/sessions/GvwUserInfo.h"

class GADocSaveParams;
class GODocument;
class GrReportDatabaseSet;
struct GRect;
struct GvwEditLogDescription;

// A document's history, as the host asks for it: 5005 for a document that has none. Sessions and records of the edit
// log count from 0, the oldest first: 5003 and 5004 for others.

// Every save of the host's documents goes this way: a history takes the current configuration's text and says what
// becomes of the earlier file. 2215 when there is one, and no current configuration. The report of the last run, if
// any, hears of fonts that could not be paid for.
void GPrSaveDocument(GODocument& document, const GADocSaveParams& params, GrReportDatabaseSet* databases = nullptr);

// Writes a file with one empty page that has the document's history, with a session more. For sending a document
// through a program that would lose its history: see GPrMergeVeltraceHistory.
void GPrCreateHistoryStub(GODocument& document, const GPathName& path);
// Gives the target the history of the source without its last stored session, which a stub has more than its document.
// 2201 for one and the same document.
void GPrMergeVeltraceHistory(GODocument& source, GODocument& target);
// The page counts from 0, and is negative for none; without rectangles the record is about the whole page. A quiet
// record voids no preflight.
void GPrAddEditLogEntry(GODocument& document, const GTable<GvwEditLogDescription>& descriptions, std::int32_t page,
                        const GTable<GRect>& rectangles, bool isQuiet);

std::int32_t GPrGetNumSessions(GODocument& document);

struct GPrSessionInfo {
  enum Kind { kStored, kActive, kUnknown };
  Kind kind = kStored;
  GvwUserInfo user;
  std::optional<GDateTime> start, end;
  GString comment;
  std::int32_t editLogCount = 0;
  // How the document stood at the end of the session; absent when that can't be told.
  std::optional<GvpPreflightState> preflight;
  // Of the profile that the document was held to; with its data alone it has only a name.
  bool hasProfile = false;
  GString profileName, profileAuthor, profileCompany, profileDescription;
  std::vector<GpetProfileStatus> comparisons;  // one for each profile that was asked about
};
GPrSessionInfo GPrGetSessionInfo(GODocument& document, std::int32_t index,
                                 const std::vector<GpetSessionProfile>& profiles = {});

struct GPrEditLogInfo {
  GString application, applicationName;  // short, and in full
  GString description;
  GRangeSet pages;
};
GPrEditLogInfo GPrGetEditLogInfo(GODocument& document, std::int32_t session, std::int32_t record);
GTable<GRect> GPrGetEditLogDetails(GODocument& document, std::int32_t session, std::int32_t record, std::int32_t page);
