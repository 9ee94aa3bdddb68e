/* The history of a document through the interface: sessions, the edit log, stubs and merges, and what is refused. */
#include "tests/LumarinLibrary/host.h"

/* Configure fills this handle and makes it the current configuration. SetUserName writes to it, so
   Configure has to run first. TestFailures closes it and calls Configure again, since the tests
   after it save documents too. */
static NLM_ConfigHandle config = NULL;

static NLM_PdfHandle Open(const char *name) {
  NLM_PdfHandle pdf = NULL;
  EXPECT(NLM_OK, OpenPdf(InFolder(name), NULL, &pdf));
  return pdf;
}

/* Hands the result back instead of expecting NLM_OK, because TestFailures needs saves that are
   refused. */
static int32_t Save(NLM_PdfHandle pdf, const char *name) {
  const NLM_FilePath path = Path(InFolder(name));
  const NLM_SavePdfBlock block = {.size = sizeof block, .pdf = &pdf, .path = &path};
  return NLM_SavePdf(&block);
}

/* Negative for a failure. */
static int32_t CountSessions(NLM_PdfHandle pdf) {
  NLM_SessionCountBlock block = {.size = sizeof block, .pdf = &pdf};
  const int32_t result = NLM_Tallyview_GetNumSessions(&block);
  /* The sign keeps counts and errors apart in one number: 2 means two sessions, -NLM_E_NO_VELTRACE
     a document without a history. */
  return result == NLM_OK ? block.count : -result;
}

/* This is what gives a document its history here: TestEditLog gets NLM_E_NO_VELTRACE before the
   call and two sessions after it. It asks for no report. */
static void Process(NLM_PdfHandle pdf) {
  const NLM_PageSelection all = {.size = sizeof all, .kind = NLM_PAGES_ALL};
  const NLM_ProcessBlock block = {sizeof block, &pdf, NULL, &all, NULL};
  EXPECT(NLM_OK, NLM_Process(&block));
}

/* Changes the configuration in place, also when it is already the current one. Sessions saved
   earlier keep their name: after the change to Bob, session 0 still says Zoë. */
static void SetUserName(const char *name) {
  const NLM_String value = {sizeof value, name, NLM_ENCODING_UTF8};
  EXPECT(NLM_OK, NLM_SetStringToSetting(&config, NLM_SETTING_USER_NAME, &value));
}

static void Configure(void) {
  const NLM_FilePath profile = Path(InFolder("p.lpp"));
  Write("profile p.lpp \"$GENERAL$(pages_item 2)\"");
  EXPECT(NLM_OK, NLM_CreateConfiguration(&config));
  EXPECT(NLM_OK, NLM_SetFilePathToSetting(&config, NLM_SETTING_ADD_MUTATOR, &profile));
  EXPECT(NLM_OK, NLM_SetLongToSetting(&config, NLM_SETTING_WORKFLOW, NLM_WORKFLOW_START));
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&config));
  /* The letter outside ASCII shows that the name keeps its encoding through a save and a new
     opening. */
  SetUserName("Zoë");
}

static int32_t AddEntry(NLM_PdfHandle pdf, const char *language, int32_t mode) {
  /* The French text is fixed and comes first, so the caller's language decides whether the entry
     has an English description: "enUS" will do, "enGB" is refused. */
  const NLM_EditLogDescription texts[] = {{sizeof texts[0], NLM_ENCODING_UTF8, "retouché", "frFR"},
                                          {sizeof texts[0], NLM_ENCODING_UTF8, "Retouched", language}};
  /* The first number of each rectangle is its size field, not a coordinate, so the corners are 1 2
     3 4.5 and 5 6 7 8. The 4.5 shows that fractions are kept. */
  const NLM_Rect areas[] = {{0, 1, 2, 3, 4.5}, {0, 5, 6, 7, 8}};
  const NLM_EditLogEntryBlock block = {.size = sizeof block,
                                       .pdf = &pdf,
                                       .encoding = NLM_ENCODING_UTF8,
                                       .descriptions = texts,
                                       .descriptionCount = 2,
                                       .page = 1,
                                       .rectangles = areas,
                                       .rectangleCount = 2,
                                       .mode = mode};
  return NLM_AddEditLogEntry(&block);
}

/* "Zoë|Retouched|pages 1-1|1 2 3 4.5|5 6 7 8|" of the record that has this description. */
static const char *FindEntry(NLM_PdfHandle pdf, int32_t session) {
  /* The result stays in this one buffer, so the next call overwrites it. */
  static char line[500];
  /* Slot 0 takes the user's name, slot 11 the comment of the session and slot 13 the description
     of an entry. The capacity given is 99 of 100 bytes, which leaves a place for the closing zero. */
  char room[14][100] = {""};
  NLM_Text texts[14];
  NLM_Operator user = {sizeof user, NLM_ENCODING_UTF8, texts,     texts + 1, texts + 2, texts + 3, texts + 4,
                       texts + 5,   texts + 6,         texts + 7, texts + 8, texts + 9, texts + 10};
  NLM_ProfileComparisons none = {.size = sizeof none};
  NLM_SessionInfoBlock info = {.size = sizeof info,
                               .pdf = &pdf,
                               .index = session,
                               .user = &user,
                               .comparisons = &none,
                               .encoding = NLM_ENCODING_UTF8,
                               .comment = texts + 11};
  int i;
  for (i = 0; i < 14; ++i) texts[i] = (NLM_Text){sizeof texts[i], room[i], 99};
  EXPECT(NLM_OK, NLM_Tallyview_GetSessionInfo(&info));
  snprintf(line, sizeof line, "%s|", room[0]);
  for (i = 0; i < info.editLogCount; ++i) {
    NLM_PageRange page = {.size = sizeof page};
    NLM_PageRanges pages = {sizeof pages, &page, 1};
    /* Without a buffer the application and its name are not copied out. Only the description is
       wanted. */
    NLM_Text application = {sizeof application, NULL, 0}, name = application, text = {sizeof text, room[13], 99};
    const NLM_EditLogInfoBlock entry = {sizeof entry, &pdf,  session, i,     NLM_ENCODING_UTF8,
                                        &application, &name, &text,   &pages};
    /* Room for three where AddEntry gave two, so the loop below depends on the library setting
       marked.count to what it filled in. */
    NLM_Rect areas[3] = {{.size = sizeof areas[0]}, {.size = sizeof areas[0]}, {.size = sizeof areas[0]}};
    NLM_Rects marked = {sizeof marked, areas, 3};
    const NLM_EditLogDetailsBlock details = {sizeof details, &pdf, session, i, 1, &marked};
    int32_t area;
    EXPECT(NLM_OK, NLM_Tallyview_GetEditLogInfo(&entry));
    /* A session can hold other entries, which are passed over. The match also shows that the
       English description is returned, although the French one was given first. */
    if (strncmp(room[13], "Retouched", 9) != 0) continue;
    EXPECT(NLM_OK, NLM_Tallyview_GetEditLogDetails(&details));
    sprintf(line + strlen(line), "%.9s|pages %d-%d|", room[13], (int)page.first, (int)page.last);
    for (area = 0; area < marked.count; ++area) {
      const NLM_Rect r = areas[area];
      sprintf(line + strlen(line), "%g %g %g %g|", r.x1, r.y1, r.x2, r.y2);
    }
    /* The details block points at marked, so this changes the next call: room for one rectangle
       where there are two has to be refused. */
    marked.count = 1;
    EXPECT(NLM_E_TOO_FEW_ITEMS, NLM_Tallyview_GetEditLogDetails(&details));
  }
  info.index = 99;
  EXPECT(NLM_E_SESSION_INDEX, NLM_Tallyview_GetSessionInfo(&info));
  return line;
}

/* The block wants the target before the source, the other way round than the arguments here. The
   sessions of the source are added to the target. */
static int32_t Merge(NLM_PdfHandle source, NLM_PdfHandle target) {
  const NLM_MergeHistoryBlock block = {sizeof block, &target, &source, 0};
  return NLM_MergeVeltraceHistory(&block);
}

static void TestEditLog(void) {
  NLM_PdfHandle pdf = Open("2.pdf");
  EXPECT(-NLM_E_NO_VELTRACE, CountSessions(pdf));
  EXPECT(NLM_E_NO_VELTRACE, AddEntry(pdf, "enUS", NLM_EDIT_LOG_NOTE));
  Process(pdf);
  EXPECT(2, CountSessions(pdf)); /* the document as it came, and the session in progress */
  /* Neither of the two refused entries may end the session in progress, as the good entry after
     them still has to go in. */
  EXPECT(NLM_E_NO_ENGLISH_DESCRIPTION, AddEntry(pdf, "enGB", NLM_EDIT_LOG_NOTE));
  EXPECT(NLM_E_ARGUMENT, AddEntry(pdf, "enUS", 0));
  EXPECT(NLM_OK, AddEntry(pdf, "enUS", NLM_EDIT_LOG_NOTE));
  EXPECT(NLM_OK, Save(pdf, "history.pdf"));
  EXPECT(2, CountSessions(pdf));
  /* Closing and opening again makes sure that the entry is read from the file and not from what
     the handle remembers. */
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
  pdf = Open("history.pdf");
  EXPECT_TEXT("Zoë|Retouched|pages 1-1|1 2 3 4.5|5 6 7 8|", FindEntry(pdf, 0));
  SetUserName("Bob");
  EXPECT(NLM_OK, Save(pdf, "history.pdf"));
  EXPECT(3, CountSessions(pdf));
  /* The entry belongs to session 0. Bob's session has none with that description, so just his name
     comes back. */
  EXPECT_TEXT("Bob|", FindEntry(pdf, 1));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
}

/* Needs the history.pdf with three sessions that TestEditLog leaves, and a 2.pdf that was not
   processed under that name. */
static void TestStubs(void) {
  NLM_PdfHandle pdf = Open("history.pdf"), plain = Open("2.pdf"), stub;
  const NLM_FilePath path = Path(InFolder("stub.pdf"));
  const NLM_HistoryStubBlock block = {sizeof block, &pdf, &path}, none = {sizeof none, &plain, &path};
  EXPECT(NLM_E_NO_VELTRACE, NLM_CreateHistoryStub(&none));
  EXPECT(NLM_OK, NLM_CreateHistoryStub(&block));
  stub = Open("stub.pdf");
  EXPECT(1, CountPages(stub));
  /* The three sessions of history.pdf and one more for making the stub. The source itself still
     has three, as checked below. */
  EXPECT(4, CountSessions(stub));
  EXPECT(NLM_E_ARGUMENT, Merge(pdf, pdf));
  EXPECT(3, CountSessions(pdf));
  EXPECT(NLM_E_NO_VELTRACE, Merge(plain, pdf));
  /* The source must have a history, the target need not: plain had none until now. */
  EXPECT(NLM_OK, Merge(stub, plain));
  EXPECT(3, CountSessions(plain));
  EXPECT(NLM_OK, Save(plain, "merged.pdf"));
  /* qpdf checks the structure of the file and pdfsig the signature. With -nocert the certificate
     is not judged, so a test certificate will do. */
  EXPECT(0, Run("qpdf --check merged.pdf > /dev/null && pdfsig -nocert merged.pdf | grep -q 'Signature is Valid'"));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&plain));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&stub));
}

/* A history needs a configuration to be saved. What fails leaves the file and the history as they were. */
static void TestFailures(void) {
  NLM_PdfHandle pdf = Open("history.pdf");
  EXPECT(0, Run("cp history.pdf before.pdf"));
  EXPECT(3, CountSessions(pdf));
  /* A path below a file can't be created. The exact error is left open, hence the comparison with
     NLM_OK. */
  EXPECT(0, Save(pdf, "history.pdf/below.pdf") == NLM_OK);
  EXPECT(3, CountSessions(pdf));
  EXPECT(NLM_OK, NLM_CloseConfiguration(&config));
  EXPECT(NLM_E_NO_CONFIGURATION, Save(pdf, "history.pdf"));
  EXPECT(0, Run("cmp history.pdf before.pdf"));
  Configure();
  EXPECT(NLM_OK, Save(pdf, "history.pdf"));
  /* One session more than before, not three: the two failed saves have left nothing behind. */
  EXPECT(4, CountSessions(pdf));
  EXPECT(0, Run("pdfsig -nocert history.pdf | grep -q 'Signature is Valid'"));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
}

static struct {
  /* Interfere reaches the documents through these, so both must be open before it is registered. */
  NLM_PdfHandle pdf, other;
  int calls;
} work;

static int32_t Interfere(double fraction, const NLM_Progress *progress) {
  ++work.calls;
  EXPECT(NLM_E_PROCESSING, Merge(work.other, work.pdf));
  EXPECT(NLM_E_PROCESSING, AddEntry(work.pdf, "enUS", NLM_EDIT_LOG_NOTE));
  EXPECT(NLM_E_PROCESSING, NLM_DeletePdfHandle(&work.pdf));
  /* Zero for a fraction that is not negative, which lets the work go on. */
  return fraction < 0 && progress;
}

/* A function that hears of work on a document can neither change nor close it. */
static void TestCallsFromFunctions(void) {
  /* With so small a step nearly every bit of progress leads to a call. */
  NLM_ProgressBlock progress = {.size = sizeof progress, .callback = Interfere, .step = 1e-9};
  const NLM_FilePath path = Path(InFolder("stub.pdf")), own = Path(InFolder("history.pdf"));
  NLM_HistoryStubBlock stub = {sizeof stub, &work.pdf, &path};
  int i;
  work.pdf = Open("history.pdf");
  work.other = Open("merged.pdf");
  EXPECT(NLM_OK, NLM_RegisterProgressCallback(&progress));
  EXPECT(NLM_OK, Save(work.pdf, "history.pdf"));
  EXPECT(1, work.calls > 1);
  work.calls = 0;
  /* TestFailures left four sessions and the save above adds the fifth, so 0 to 4 exist. Reading
     them reports progress too. */
  for (i = 0; i < 5; ++i) FindEntry(work.pdf, i);
  EXPECT(1, work.calls > 0);
  work.calls = 0;
  EXPECT(NLM_OK, NLM_CreateHistoryStub(&stub));
  EXPECT(1, work.calls > 0);
  EXPECT(NLM_OK, NLM_RemoveProgressCallback(progress.id));
  /* The stub would now replace the document that is open, which is refused. The page count below
     shows that the document is unharmed. */
  stub.path = &own;
  EXPECT(NLM_E_STILL_OPEN, NLM_CreateHistoryStub(&stub));
  EXPECT(2, CountPages(work.pdf));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&work.pdf));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&work.other));
}

/* A host may end with its documents open, and without stopping the library. */
static void TestEnd(void) {
  /* Stays -1, and so fails the test, if fork or wait fails. */
  int status = -1;
  /* Otherwise the child would inherit the unwritten output and print it a second time when it
     exits. */
  fflush(stdout);
  if (fork() == 0) {
    Process(Open("history.pdf"));
    Process(Open("merged.pdf"));
    exit(failures > 0);
  }
  wait(&status);
  EXPECT(0, status);
}

/* The order counts: TestEditLog makes history.pdf and TestStubs makes stub.pdf and merged.pdf,
   which later tests open. */
int main(void) {
  MakeFolder();
  EXPECT(1, NLM_Initialize(NULL) < NLM_FIRST_ERROR);
  WritePdf("2.pdf", "");
  Configure();
  TestEditLog();
  TestStubs();
  TestFailures();
  TestCallsFromFunctions();
  TestEnd();
  EXPECT(NLM_OK, NLM_Finalize());
  return Finish();
}
