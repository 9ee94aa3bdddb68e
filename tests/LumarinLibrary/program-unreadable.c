/* A host on whose disks one call fails, and the next succeeds: each by which the library opens or reads a file. */
#define _GNU_SOURCE
#include "tests/LumarinLibrary/host.h"

#include <errno.h>
#include <fcntl.h>
#include <stdarg.h>
#include <sys/syscall.h>

static int callsLeft = -1; /* until the one that fails; below 0 none does */
static int lasts = 0;      /* whether all behind it fail, too */
static int hasFailed = 0;

/* Counts one open or pread against callsLeft and tells whether it has to fail. With callsLeft at 2
   two calls pass (2, 1, 0) and the third fails. callsLeft then drops to -1, so that a second
   attempt gets through, unless `lasts` is set: it stays at 0 and all later calls fail as well. */
static int Fails(int error) {
  if (callsLeft < 0) return 0;
  if (callsLeft > 0) return --callsLeft, 0;
  if (!lasts) callsLeft = -1;
  hasFailed = 1;
  errno = error;
  return 1;
}
/* Clears hasFailed, so that the value a run returns tells of this call number alone. `lasts` stays
   as it is; SaveAndMerge sets it before it calls this. */
static void FailFrom(int call) {
  callsLeft = call;
  hasFailed = 0;
}

/* The library calls these, as it would those of any program that has its own. */
int open(const char *path, int flags, ...) {
  va_list more;
  int mode;
  va_start(more, flags);
  mode = va_arg(more, int);
  va_end(more);
  /* The kernel is asked by number, since a call of open from here would end up in this very
     function. The failure is decided first, so a call that fails has opened nothing. */
  return Fails(EMFILE) ? -1 : (int)syscall(SYS_openat, AT_FDCWD, path, flags, mode);
}
ssize_t pread(int file, void *out, size_t count, off_t position) {
  return Fails(EIO) ? -1 : syscall(SYS_pread64, file, out, count, position);
}

static NLM_ConfigHandle config = NULL;

/* N is 5 while WriteSoundPdf makes two pages, so a run that reads everything reports exactly the
   error that Preflight looks for. */
static void Configure(void) {
  const NLM_FilePath profile = Path(InFolder("p.lpp"));
  Write("profile p.lpp \"$GENERAL$(pages_item 1 \"$(bound 6042 N)\")\"; variables v.nvs N whitespace.trim 5");
  EXPECT(NLM_OK, NLM_CreateConfiguration(&config));
  EXPECT(NLM_OK, NLM_SetFilePathToSetting(&config, NLM_SETTING_ADD_MUTATOR, &profile));
  EXPECT(NLM_OK, NLM_SetLongToSetting(&config, NLM_SETTING_WORKFLOW, NLM_WORKFLOW_START));
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&config));
}

/* With two pages. Who reads the file without its cross-reference takes the last page tree, which has one. */
static void WriteSoundPdf(const char *name) {
  static const char *const kObjects[] = {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Count 2/Kids[3 0 R 4 0 R]>>",
                                         "<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 100]/Resources<<>>>>",
                                         "<</Type/Page/Parent 2 0 R/MediaBox[0 0 100 200]/Resources<<>>>>"};
  long places[4], table;
  int i;
  FILE *file = fopen(InFolder(name), "wb");
  if (!file) abort();
  fprintf(file, "%%PDF-1.6\n");
  for (i = 0; i < 4; ++i) {
    /* Offsets are taken as the objects are written, and object 2 is noted here only in its first
       form. The second form, written after the loop, stays out of the table. */
    places[i] = ftell(file);
    fprintf(file, "%d 0 obj\n%s\nendobj\n", i + 1, kObjects[i]);
  }
  fprintf(file, "2 0 obj\n<</Type/Pages/Count 1/Kids[3 0 R]>>\nendobj\n");
  table = ftell(file);
  fprintf(file, "xref\n0 5\n0000000000 65535 f \n");
  /* An entry has to be 20 bytes long, with the space before the line break, because readers
     compute where the n-th one is. */
  for (i = 0; i < 4; ++i) fprintf(file, "%010ld 00000 n \n", places[i]);
  fprintf(file, "trailer\n<</Root 1 0 R/Size 5>>\nstartxref\n%ld\n%%%%EOF\n", table);
  fclose(file);
}

static int32_t Process(NLM_PdfHandle pdf, NLM_ReportHandle *report) {
  const NLM_PageSelection all = {.size = sizeof all, .kind = NLM_PAGES_ALL};
  const NLM_ProcessBlock block = {sizeof block, &pdf, report, &all, NULL};
  return NLM_Process(&block);
}

static int32_t CountSessions(NLM_PdfHandle pdf) {
  NLM_SessionCountBlock block = {.size = sizeof block, .pdf = &pdf};
  EXPECT(NLM_OK, NLM_Tallyview_GetNumSessions(&block));
  return block.count;
}

/* These three return whether no call failed. */

static int Preflight(int call) {
  const NLM_FilePath target = Path(InFolder("out.pdf")), variables = Path(InFolder("v.nvs"));
  NLM_PdfHandle pdf = NULL;
  NLM_ReportHandle report = NULL;
  NLM_SavePdfBlock save = {.size = sizeof save, .pdf = &pdf, .path = &target};
  /* The old content of the target lets a failed save be told from one that has damaged the file. */
  EXPECT(0, Run("echo old > out.pdf"));
  EXPECT(NLM_OK, NLM_SetFilePathToSetting(&config, NLM_SETTING_VARIABLE_SET, &variables)); /* it is read anew */
  FailFrom(call);
  /* At most one call fails in a run of this function, so each step that fails has to succeed when
     it is repeated. */
  if (OpenPdf(InFolder("in.pdf"), NULL, &pdf) != NLM_OK) EXPECT(NLM_OK, OpenPdf(InFolder("in.pdf"), NULL, &pdf));
  /* One page here would mean that a failed read made the library fall back to a scan for objects. */
  EXPECT(2, CountPages(pdf));
  /* A run that failed starts over with a document opened anew. The report may or may not exist by
     then, hence the test before it is deleted. */
  if (Process(pdf, &report) != NLM_OK) {
    EXPECT(1, hasFailed);
    if (report) NLM_DeleteReportHandle(&report);
    EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
    EXPECT(NLM_OK, OpenPdf(InFolder("in.pdf"), NULL, &pdf));
    EXPECT(NLM_OK, Process(pdf, &report));
  }
  if (NLM_SavePdf(&save) != NLM_OK) {
    EXPECT(0, Run("grep -qx old out.pdf"));
    EXPECT(NLM_OK, NLM_SavePdf(&save));
  }
  /* Counting ends before the results are read, or a late failure could hit the checks themselves. */
  callsLeft = -1;
  if (!*ListItems(report, NLM_GetFailure))
    EXPECT_TEXT("Number of pages is not equal to 5 |", ListItems(report, NLM_GetError));
  EXPECT(2, CountSessions(pdf));
  EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
  return !hasFailed;
}

/* Only a history whose signature holds has one that counts. */
static int ReadReport(int call) {
  NLM_PdfHandle pdf = NULL;
  NLM_ReportHandle report = NULL;
  const NLM_EmbeddedReportBlock block = {sizeof block, &pdf, 0, &report};
  /* out.pdf is what the last run of Preflight left, in which no call failed. It is opened before
     counting starts, so that only reading the report is put to the test. */
  EXPECT(NLM_OK, OpenPdf(InFolder("out.pdf"), NULL, &pdf));
  FailFrom(call);
  if (NLM_CreateHandleForVpdfData(&block) != NLM_OK) EXPECT(NLM_OK, NLM_CreateHandleForVpdfData(&block));
  callsLeft = -1;
  EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
  return !hasFailed;
}

/* A save during which all calls fail from one on, and what becomes of the history then. */
static int SaveAndMerge(int call) {
  const NLM_FilePath target = Path(InFolder("out.pdf"));
  NLM_PdfHandle pdf = NULL, other = NULL;
  const NLM_SavePdfBlock save = {.size = sizeof save, .pdf = &pdf, .path = &target, .linearize = 1};
  const NLM_MergeHistoryBlock merge = {sizeof merge, &other, &pdf, 0};
  char comment[100];
  NLM_Text text = {sizeof text, comment, sizeof comment};
  NLM_ProfileComparisons none = {.size = sizeof none};
  NLM_SessionInfoBlock info = {
      .size = sizeof info, .pdf = &pdf, .comparisons = &none, .encoding = NLM_ENCODING_UTF8, .comment = &text};
  int32_t result;
  EXPECT(NLM_OK, OpenPdf(InFolder("in.pdf"), NULL, &pdf));
  EXPECT(NLM_OK, Process(pdf, NULL));
  /* With `lasts` set, a second attempt inside the library fails too. Both variables are reset
     before the save is repeated, which has to work on the same handle. */
  lasts = 1;
  FailFrom(call);
  result = NLM_SavePdf(&save);
  callsLeft = -1;
  lasts = 0;
  if (result != NLM_OK) EXPECT(NLM_OK, NLM_SavePdf(&save));
  EXPECT(NLM_OK, OpenPdf(InFolder("other.pdf"), NULL, &other));
  EXPECT(NLM_OK, NLM_MergeVeltraceHistory(&merge));
  EXPECT(1, CountSessions(other));
  EXPECT(NLM_OK, NLM_Tallyview_GetSessionInfo(&info));
  EXPECT(2, info.editLogCount);
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&other));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
  return !hasFailed;
}

/* Raises the number of the failing call from 0 until a run gets by without a failure, which means
   that it made no more calls than that. The final number is thus how many calls there were, and it
   has to exceed `fewest`; otherwise the library hardly came through open and pread. */
static void Try(int (*run)(int), int fewest) {
  int call = 0;
  while (!run(call) && failures == 0) ++call;
  if (failures > 0) printf("when call %d fails\n", call);
  EXPECT(1, call > fewest);
}

int main(void) {
  MakeFolder();
  EXPECT(1, NLM_Initialize(NULL) < NLM_FIRST_ERROR);
  Configure();
  WriteSoundPdf("in.pdf");
  WriteSoundPdf("other.pdf");
  /* The order matters: ReadReport needs the out.pdf of Preflight, and SaveAndMerge overwrites it. */
  Try(Preflight, 50);
  Try(ReadReport, 20);
  Try(SaveAndMerge, 50);
  EXPECT(NLM_OK, NLM_Finalize());
  return Finish();
}
