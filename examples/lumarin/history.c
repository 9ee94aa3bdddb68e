/*
 * Prints the sessions and edits recorded in a PDF, and offers other commands two operations on
 * reports: opening the embedded one if it matches a given run, and signing off its errors. Texts
 * of unknown length are read in two ways. The history shares one Texts, whose room grows until a
 * call succeeds; the items of a report are asked for their length first. Items are read between a
 * Begin and an End call for their report. History handles one session after another, each followed
 * by its edits, and stops at the first that can't be read.
 */
#include "lumarin.h"

/* PrintSession uses all of them: 11 for the operator, 4 for the profile and 1 for the comment. */
enum { kTextCount = 16 };

/* Texts that are read at once. */
typedef struct Texts {
  NLM_Text blocks[kTextCount];
  /* One allocation cut into equal parts, freed at the end of History. */
  char *room;
  int32_t length; /* of the room for each */
} Texts;

/* Before each call that reads them. */
static void ClearTexts(Texts *texts) {
  /* A call may leave its own lengths in the blocks, and MakeRoom moves the room, so both are set
     afresh. With a length of 4096 the third block starts at byte 8192. */
  int i;
  for (i = 0; i < kTextCount; ++i) {
    texts->blocks[i] = (NLM_Text){sizeof texts->blocks[i], texts->room + (size_t)i * texts->length, texts->length};
  }
}

static int MakeRoom(Texts *texts, int32_t length) {
  /* The old texts are not copied, since the caller repeats the call. Until ClearTexts runs, the
     blocks still point to the freed room. */
  free(texts->room);
  texts->room = malloc((size_t)length * kTextCount);
  texts->length = length;
  return texts->room != NULL;
}

/* Whether the call has to be repeated, since a text was longer than its room. */
static int NeedsMoreRoom(Texts *texts, int32_t result) {
  /* From 4096 the length grows fourfold up to 1 << 26, after seven steps. At that limit, or when
     memory runs out, the answer is no and the caller's Check reports the result as it is. */
  return result == NLM_E_BUFFER_TOO_SMALL && texts->length < 1 << 26 && MakeRoom(texts, texts->length * 4);
}

/* Certified runs. */

typedef int32_t (*GetItem)(const NLM_ItemBlock *);

/* Null after a failure. */
static char *ReadItem(NLM_ReportHandle report, GetItem get, int32_t index) {
  /* The caller frees the text. The first call finds the length, the second fills the buffer, whose
     spare zero byte lets strcmp work on it. */
  NLM_Text text = {sizeof text, NULL, 0}; /* without a buffer the library tells how long the text is */
  NLM_Item item = {.size = sizeof item, .text = &text, .encoding = NLM_ENCODING_UTF8};
  const NLM_ItemBlock block = {sizeof block, &report, index, &item};
  if (!Check(get(&block)) || !(text.text = calloc((size_t)text.length + 1, 1))) return NULL;
  if (Check(get(&block))) return text.text;
  free(text.text);
  return NULL;
}

static int HaveSameItems(NLM_ReportHandle one, NLM_ReportHandle other, GetItem get, int32_t count, int32_t otherCount) {
  int32_t i;
  /* Compares the lists in order and ends at the first difference. An item that can't be read
     counts as one, so a failure never passes for a match. */
  int same = count == otherCount;
  for (i = 0; same && i < count; ++i) {
    char *text = ReadItem(one, get, i), *otherText = ReadItem(other, get, i);
    same = text && otherText && strcmp(text, otherText) == 0;
    free(text);
    free(otherText);
  }
  return same;
}

/* An earlier run may have left its report there, with as many findings. Their texts also name the pages. */
static int IsOfRun(NLM_ReportHandle kept, NLM_ReportHandle run) {
  NLM_ReportStatsBlock ofKept = {.size = sizeof ofKept, .report = &kept},
                       ofRun = {.size = sizeof ofRun, .report = &run};
  const NLM_BeginReadoutBlock readKept = {.size = sizeof readKept, .report = &kept};
  const NLM_BeginReadoutBlock readRun = {.size = sizeof readRun, .report = &run};
  /* The statistics come first, as their counts bound the loops; the items can be read only after
     both Begin calls. */
  const int same =
      Check(NLM_GetReportStatsForReport(&ofKept)) && Check(NLM_GetReportStatsForReport(&ofRun)) &&
      Check(NLM_BeginGetErrorsWarningsAndFixesFromReport(&readKept)) &&
      Check(NLM_BeginGetErrorsWarningsAndFixesFromReport(&readRun)) &&
      HaveSameItems(kept, run, NLM_GetFailure, ofKept.failures, ofRun.failures) &&
      HaveSameItems(kept, run, NLM_GetError, ofKept.errors, ofRun.errors) &&
      HaveSameItems(kept, run, NLM_GetNonCriticalFailure, ofKept.nonCriticalFailures, ofRun.nonCriticalFailures) &&
      HaveSameItems(kept, run, NLM_GetWarning, ofKept.warnings, ofRun.warnings) &&
      HaveSameItems(kept, run, NLM_GetFix, ofKept.fixes, ofRun.fixes) &&
      HaveSameItems(kept, run, NLM_GetSignOff, ofKept.signOffs, ofRun.signOffs);
  /* same stands last, so that a difference doesn't keep the readouts from being ended. */
  return Check(NLM_EndGetErrorsWarningsAndFixes(&kept)) && Check(NLM_EndGetErrorsWarningsAndFixes(&run)) && same;
}

int OpenEmbeddedReport(NLM_PdfHandle pdf, int hasProfile, NLM_ReportHandle run, NLM_ReportHandle *report) {
  const NLM_EmbeddedReportBlock block = {sizeof block, &pdf, 0, report};
  /* Without a profile the library isn't asked, and the case is handled as if the document had no
     report. */
  const int32_t result = hasProfile ? NLM_CreateHandleForVpdfData(&block) : NLM_E_EMBEDDED_REPORT;
  /* Other errors have their own message from Check; a missing report and one of another run share
     the text below. */
  if (result != NLM_E_EMBEDDED_REPORT && !Check(result)) return 0;
  if (result != NLM_E_EMBEDDED_REPORT && IsOfRun(*report, run)) return 1;
  fputs(
      "lumarin: the document's history has the changes of this run, but no result: it has no profile, leaves out "
      "pages, or has a list with checks\n",
      stderr);
  return 0;
}

/* For each error of the list whether it may be signed off; null when that can't be read. */
static char *ReadSignable(NLM_ReportHandle report, int32_t *count) {
  /* The caller frees the array, which goes by the positions in the list at this moment. */
  NLM_ReportStatsBlock stats = {.size = sizeof stats, .report = &report};
  const NLM_BeginReadoutBlock begin = {.size = sizeof begin, .report = &report};
  char *signable;
  int32_t i;
  int good = 1;
  if (!Check(NLM_GetReportStatsForReport(&stats)) || !Check(NLM_BeginGetErrorsWarningsAndFixesFromReport(&begin))) {
    return NULL;
  }
  /* One byte more, so that a list without errors doesn't ask for 0 bytes, for which calloc may
     return null, the sign of failure here. */
  signable = calloc((size_t)stats.errors + 1, 1);
  for (i = 0; signable && good && i < stats.errors; ++i) {
    NLM_Text text = {sizeof text, NULL, 0};
    NLM_Item item = {.size = sizeof item, .text = &text, .encoding = NLM_ENCODING_UTF8};
    const NLM_ItemBlock ask = {sizeof ask, &report, i, &item};
    good = Check(NLM_GetError(&ask));
    signable[i] = item.signOff != 0;
  }
  *count = stats.errors;
  /* The End call comes first, so that the readout is closed even after an item failed. */
  if (Check(NLM_EndGetErrorsWarningsAndFixes(&report)) && good) return signable;
  free(signable);
  return NULL;
}

/*
 * What is signed off leaves the list. It takes along what other items of the profile say of the same objects, and lets
 * in what the list had no room for: then an index names another error than it did, or none, and the list is read again.
 */
int SignOffErrors(NLM_PdfHandle pdf, NLM_ReportHandle report, const char *reason) {
  const NLM_String comment = {sizeof comment, reason, NLM_ENCODING_UTF8};
  int accepted, isRecorded = 0, good = 1;
  /* Goes on until a pass over a freshly read list has nothing accepted. */
  do {
    NLM_SignOffBlock signOff = {sizeof signOff, &pdf, &report, 0, -1, &comment};
    int32_t i, count = 0;
    char *signable = ReadSignable(report, &count);
    if (!signable) return 0;
    accepted = 0;
    /* Take errors A, B and C, of which B and C may be signed off. A is passed over and index moves
       on. B is signed off and leaves the list, so C takes its place and index must stay. If B took
       C along, the library answers that there is no such error, which is no failure: the next pass
       sees the new list. */
    for (i = 0; good && i < count; ++i) {
      const int32_t result = signable[i] ? NLM_SignOff(&signOff) : NLM_E_SIGN_OFF;
      accepted |= result == NLM_OK;
      signOff.index += result == NLM_E_SIGN_OFF;
      /* Check is reached only for other results, so the two expected refusals print nothing. */
      good = result == NLM_E_SIGN_OFF || result == NLM_E_NO_SUCH_ERROR || Check(result);
    }
    free(signable);
    isRecorded |= accepted;
  } while (good && accepted);
  /* Only a hint; the function still succeeds. */
  if (good && !isRecorded) {
    fputs("lumarin: there was nothing to sign off, so the reason is not recorded; a --comment is\n", stderr);
  }
  return good;
}

/* The command. */

static const char *GetStatusText(int32_t status) {
  switch (status) {
    case NLM_PREFLIGHT_BEFORE_HISTORY:
      return "before the history";
    case NLM_PREFLIGHT_NONE:
      return "no preflight";
    case NLM_PREFLIGHT_NOT_PREFLIGHTED:
      return "not preflighted, or changed since";
    case NLM_PREFLIGHT_ERRORS:
      return "preflighted with errors";
    case NLM_PREFLIGHT_WARNINGS:
      return "preflighted with warnings";
    case NLM_PREFLIGHT_SUCCESS:
      return "preflighted successfully";
    case NLM_PREFLIGHT_EDITED_OUTSIDE:
      return "edited by another program";
    case NLM_PREFLIGHT_CORRUPT:
      return "not as it was saved";
    default:
      return "unknown";
  }
}

static void PrintTime(const char *label, const NLM_DateTime *time) {
  if (time->year == 0) return;
  printf("  %s: %04d-%02d-%02d %02d:%02d:%02d %c%02d:%02d\n", label, (int)time->year, (int)time->month, (int)time->day,
         (int)time->hour, (int)time->minute, (int)time->second, time->zoneSign < 0 ? '-' : '+', (int)time->zoneHours,
         (int)time->zoneMinutes);
}

static int PrintEditLog(NLM_PdfHandle pdf, int32_t session, int32_t count, Texts *texts) {
  /* Uses the first blocks of the shared texts again, so the session's own texts must have been
     printed before. */
  NLM_EditLogInfoBlock record = {.size = sizeof record, .pdf = &pdf, .session = session, .encoding = NLM_ENCODING_UTF8};
  NLM_PageRanges pages = {.size = sizeof pages};
  int32_t result;
  record.application = &texts->blocks[0];
  record.applicationName = &texts->blocks[1];
  record.description = &texts->blocks[2];
  record.pages = &pages;
  for (; record.index < count; ++record.index) {
    /* Repeats the same record with more room; the index moves on only after it was read. */
    do {
      ClearTexts(texts);
      result = NLM_Tallyview_GetEditLogInfo(&record);
    } while (NeedsMoreRoom(texts, result));
    if (!Check(result)) return 0;
    PrintText("  edit", record.description);
  }
  return 1;
}

/* 0 when it can't be read, else NLM_PreflightStatus. */
static int32_t PrintSession(NLM_PdfHandle pdf, int32_t index, Texts *texts) {
  NLM_Text *text = texts->blocks;
  /* The operator takes blocks 0 to 10, the names of the profile 11 to 14 and the comment 15, so no
     two fields share room. */
  NLM_Operator user = {sizeof user, NLM_ENCODING_UTF8, text,     text + 1, text + 2, text + 3, text + 4,
                       text + 5,    text + 6,          text + 7, text + 8, text + 9, text + 10};
  NLM_DateTime start = {.size = sizeof start}, end = {.size = sizeof end};
  NLM_ProfileComparisons none = {.size = sizeof none};
  NLM_Text *names = text + 11, *comment = text + 15;
  NLM_SessionProfile profile = {sizeof profile, NLM_ENCODING_UTF8, 0, names, names + 1, names + 2, names + 3};
  NLM_SessionInfoBlock block = {.size = sizeof block,
                                .pdf = &pdf,
                                .index = index,
                                .user = &user,
                                .start = &start,
                                .end = &end,
                                .profile = &profile,
                                .comparisons = &none,
                                .encoding = NLM_ENCODING_UTF8,
                                .comment = comment};
  int32_t result;
  do {
    ClearTexts(texts);
    result = NLM_Tallyview_GetSessionInfo(&block);
  } while (NeedsMoreRoom(texts, result));
  if (!Check(result)) return 0;
  /* The active session is not printed, but its status still counts for the caller. */
  if (block.kind == NLM_SESSION_ACTIVE) return block.preflight;
  printf("Session %d: %s\n", (int)index + 1, GetStatusText(block.preflight));
  PrintText("  operator", user.userName);
  PrintTime("from", &start);
  PrintTime("to", &end);
  PrintText("  profile", profile.name);
  PrintText("  comment", comment);
  /* A log that can't be read makes the whole session count as unreadable. */
  return PrintEditLog(pdf, index, block.editLogCount, texts) ? block.preflight : 0;
}

int History(char **arguments) {
  static const char *const kFiles[] = {"FILE", NULL};
  Texts texts = {.room = NULL};
  const char *file = NULL;
  char *password = NULL;
  const Option known[] = {{"--password", .value = &password, .isSecret = 1}, {0}};
  NLM_PdfHandle pdf = NULL;
  NLM_SessionCountBlock sessions = {.size = sizeof sessions, .pdf = &pdf};
  int status = kSuccess;
  int32_t i;
  if (!ReadArguments("history", arguments, known, kFiles, &file)) return kWrongUse;
  /* Each step needs the one before it. The room starts at 4096 bytes for each text, 64 KiB
     together. */
  if (!StartLibrary(0) || !OpenPdf(file, password, &pdf) || !Check(NLM_Tallyview_GetNumSessions(&sessions)) ||
      !MakeRoom(&texts, 4096)) {
    return kFailure;
  }
  /* A session that is corrupt or was edited outside sets kNotPassed, and the rest are still
     printed. A good one later doesn't take that back; only a failure replaces it, and ends the
     loop. */
  for (i = 0; i < sessions.count && status != kFailure; ++i) {
    const int32_t preflight = PrintSession(pdf, i, &texts);
    if (preflight == 0) status = kFailure;
    if (preflight == NLM_PREFLIGHT_CORRUPT || preflight == NLM_PREFLIGHT_EDITED_OUTSIDE) status = kNotPassed;
  }
  free(texts.room);
  return status;
}
