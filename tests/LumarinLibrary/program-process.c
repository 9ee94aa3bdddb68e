/* Runs: what they refuse, what becomes of report handles, cancelling, files that change, and many in a row. */
#include "tests/LumarinLibrary/host.h"
#include "tests/FileLimit.h"

#include <sys/resource.h>

/* Use replaces this for each test. It need not be the current configuration: TestConfigurations
   works with a copy for a while. */
static NLM_ConfigHandle config = NULL;
static const NLM_PageSelection kAll = {.size = sizeof kAll, .kind = NLM_PAGES_ALL};

/* Changes config, whichever configuration is the current one, and returns the result because
   OnProgress expects a refusal. */
static int32_t SetFile(int32_t setting, const char *name) {
  const NLM_FilePath path = Path(InFolder(name));
  return NLM_SetFilePathToSetting(&config, setting, &path);
}

/* Closes the old configuration first, so no setting of an earlier test lives on. Null gives a
   configuration without profile or action list. */
static void Use(const char *mutator) {
  if (config) EXPECT(NLM_OK, NLM_CloseConfiguration(&config));
  EXPECT(NLM_OK, NLM_CreateConfiguration(&config));
  if (mutator) EXPECT(NLM_OK, SetFile(NLM_SETTING_ADD_MUTATOR, mutator));
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&config));
}

static NLM_PdfHandle Open(const char *name) {
  NLM_PdfHandle pdf = NULL;
  EXPECT(NLM_OK, OpenPdf(InFolder(name), NULL, &pdf));
  return pdf;
}

/* The report may be null when nobody wants one. Otherwise it is the address of the caller's
   variable, whose old report is replaced by the new one. */
static int32_t Process(NLM_PdfHandle pdf, NLM_ReportHandle *report, const NLM_PageSelection *pages) {
  const NLM_ProcessBlock block = {sizeof block, &pdf, report, pages, NULL};
  return NLM_Process(&block);
}

static int32_t Save(NLM_PdfHandle pdf, const char *name) {
  const NLM_FilePath path = Path(InFolder(name));
  const NLM_SavePdfBlock block = {.size = sizeof block, .pdf = &pdf, .path = &path};
  return NLM_SavePdf(&block);
}

/* "3204 3608 " */
static const char *Problems(void) {
  static char text[100];
  int32_t codes[11], i;
  NLM_CheckConfigurationBlock block = {sizeof block, &config, 0, NULL};
  /* Without room for codes the call just counts. The second call then finds the number of places
     in block.count. */
  EXPECT(NLM_OK, NLM_CheckConfiguration(&block));
  block.codes = codes;
  EXPECT(NLM_OK, NLM_CheckConfiguration(&block));
  for (text[0] = '\0', i = 0; i < block.count; ++i) sprintf(text + strlen(text), "%d ", (int)codes[i]);
  /* Compares the full count and then lowers it, so the call offers one place too few: for two
     codes it says 1. With no codes there is nothing to cut short and the call is left out. */
  if (block.count-- > 0) EXPECT(NLM_E_BUFFER_TOO_SMALL, NLM_CheckConfiguration(&block));
  return text;
}

/* Returns 0 for a real change, so nothing is altered. It is enough that such a function is
   registered. */
static int32_t KeepOPI(NLM_OPIChange *change) { return change == NULL; }

static void TestConfigurations(void) {
  struct rlimit usual, none;
  NLM_CallbackBlock opi = {.size = sizeof opi, .kind = NLM_CHANGE_OPI, .callback = {.changeOPI = KeepOPI}};
  NLM_PdfHandle pdf = Open("2.pdf");
  NLM_ReportHandle report = NULL;
  NLM_ConfigHandle copy = NULL;
  NLM_ActionsBlock actions = {.size = sizeof actions};
  /* Has to come before the first Use, while there is no current configuration. The refusal leaves
     the report null. */
  EXPECT(NLM_E_NO_CONFIGURATION, Process(pdf, &report, &kAll));
  EXPECT(1, report == NULL);
  Use(NULL);
  EXPECT_TEXT("3605 ", Problems());
  EXPECT(NLM_OK, NLM_RegisterCallback(&opi));
  /* The function that may change OPI gives the empty configuration something to do, and the
     complaint goes away. */
  EXPECT_TEXT("", Problems());
  EXPECT(NLM_OK, NLM_RemoveCallback(opi.id));

  /* Files are read again, also within a second, and by a copy of the configuration. */
  Write("profile p.lpp \"$GENERAL$(pages_item 1)\"; mkdir fonts");
  EXPECT(NLM_OK, SetFile(NLM_SETTING_ADD_MUTATOR, "p.lpp"));
  EXPECT(NLM_OK, SetFile(NLM_SETTING_ADD_FONT_FOLDER, "fonts"));
  EXPECT(NLM_OK, Process(pdf, &report, &kAll));
  EXPECT_TEXT("Number of pages is not equal to 1 |", ListItems(report, NLM_GetError));
  /* Just a digit differs from the first profile, so the size of the file or a date in whole
     seconds may not show the change. */
  Write("profile p.lpp \"$GENERAL$(pages_item 3)\"");
  EXPECT(NLM_OK, NLM_CloneConfiguration(&config, &copy));
  /* From here Process runs with the copy, while Problems and SetFile still look at config. Both
     name the same files. */
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&copy));
  EXPECT(NLM_OK, Process(pdf, &report, &kAll));
  EXPECT_TEXT("Number of pages is not equal to 3 |", ListItems(report, NLM_GetError));
  EXPECT(NLM_OK, NLM_CheckForActionsAndChecks(&config, &actions));
  /* A profile counts as neither here. The action list further down counts as both. */
  EXPECT(0, actions.hasActions || actions.hasChecks);

  Write("rm -r p.lpp fonts");
  EXPECT_TEXT("3204 3608 ", Problems());
  /* The result names one problem, but the report lists both, so a host can show everything at
     once. */
  EXPECT(NLM_E_PROFILE, Process(pdf, &report, &kAll));
  EXPECT_TEXT("Not a correct Preflight Profile. |A specified font path could not be found. |",
              ListItems(report, NLM_GetFailure));

  Write("actions one.nal \"$ONE_PAGE\"; actions odd.nal '<</100000 999999>>'");
  Use("one.nal");
  EXPECT(NLM_OK, NLM_CheckForActionsAndChecks(&config, &actions));
  EXPECT(1, actions.hasActions && actions.hasChecks && !actions.removesVeltraceInfo);
  /* Without its action list the configuration is as empty as after Use(NULL), and the same code
     returns. */
  EXPECT(NLM_OK, NLM_SetLongToSetting(&config, NLM_SETTING_REMOVE_MUTATORS, NLM_KIND_ACTION_LIST));
  EXPECT_TEXT("3605 ", Problems());

  Write("profile v.lpp \"$GENERAL$(pages_item 1 \"$(bound 6042 N)\")\"; variables v.nvs M add 1");
  Use("v.lpp");
  EXPECT(NLM_OK, SetFile(NLM_SETTING_ADD_MUTATOR, "odd.nal"));
  EXPECT_TEXT("3201 3502 ", Problems());
  Use("v.lpp");
  /* The set defines M while the profile asks for N. A set that lacks a variable gives another code
     than no set at all. */
  EXPECT(NLM_OK, SetFile(NLM_SETTING_VARIABLE_SET, "v.nvs"));
  EXPECT_TEXT("3503 ", Problems());
  Write("variables v.nvs N whitespace.trim 5");
  /* The set was written anew but not set again, and still the new value counts: 5 is not the
     number of pages, 2 in the next run is. */
  EXPECT(NLM_OK, Process(pdf, &report, &kAll));
  EXPECT_TEXT("Number of pages is not equal to 5 |", ListItems(report, NLM_GetError));
  Write("variables v.nvs N whitespace.trim 2");
  EXPECT(NLM_OK, Process(pdf, &report, &kAll));
  EXPECT_TEXT("", ListItems(report, NLM_GetError));

  /* A host with too many files open can run it again when there are fewer. */
  getrlimit(RLIMIT_NOFILE, &usual);
  none = usual;
  /* Nothing more can be opened now, while files already open stay so. Only the soft limit is
     lowered, as a process may raise that again up to the hard one. */
  none.rlim_cur = 0;
  EXPECT(NLM_OK, SetFile(NLM_SETTING_VARIABLE_SET, "v.nvs"));
  if (CanDoWithoutFiles()) {
    setrlimit(RLIMIT_NOFILE, &none);
    EXPECT(1, Process(pdf, &report, &kAll) >= NLM_FIRST_ERROR);
    setrlimit(RLIMIT_NOFILE, &usual);
  }
  EXPECT(NLM_OK, Process(pdf, &report, &kAll));

  /* A variable that fails keeps the fixes before it from running. */
  Write("variables v.nvs N variable N");
  EXPECT(NLM_OK, SetFile(NLM_SETTING_ADD_MUTATOR, "caps.nal"));
  EXPECT(NLM_E_VARIABLE_VALUE, Process(pdf, &report, &kAll));
  EXPECT(NLM_OK, Save(pdf, "same.pdf"));
  /* The operator "1 J" sets round line caps and --qdf unpacks the pages so that grep can find it.
     The pipeline ends with 1 when it is not there, so the fix has not touched the document. */
  EXPECT(1, Run("qpdf --qdf same.pdf - | grep -aq '1 J'"));
  NLM_DeleteReportHandle(&report);
  NLM_DeletePdfHandle(&pdf);
}

/* Counts the questions of one run. TestOPI sets it to 0 before each run. */
static int opiQuestions = 0;

static int32_t MissOPI(const NLM_OPIQuestion *question) {
  ++opiQuestions;
  EXPECT_TEXT("high.tif", question->opi13->file);
  /* Zero answers that the file is missing, which is what the report then says. */
  return 0;
}

static int32_t RenameOPI(NLM_OPIChange *change) {
  /* A string literal outlives the call, so the library can still read the name after the return.
     The 1 says that there is a change. */
  change->new13 = "new.tif";
  return 1;
}

/* The host is asked about the files of images, and what it answers stands in the report once, whoever else asks. */
static void TestOPI(void) {
  /* The same message is a warning when nothing but the function asks, and an error when the
     profile itself has a check for it, as opi.lpp does. It must not stand in both lists. */
  static const struct {
    const char *mutator, *errors, *warnings;
  } kRuns[] = {{"caps.nal", "", "OPI path of the high resolution image (high.tif) is missing (1x on page 1)|"},
               {"one.lpp", "", "OPI path of the high resolution image (high.tif) is missing (1x on page 1)|"},
               {"opi.lpp", "OPI path of the high resolution image (high.tif) is missing (1x on page 1)|", ""}};
  NLM_CallbackBlock check = {.size = sizeof check, .kind = NLM_CHECK_OPI, .callback = {.checkOPI = MissOPI}};
  NLM_CallbackBlock change = {.size = sizeof change, .kind = NLM_CHANGE_OPI, .callback = {.changeOPI = RenameOPI}};
  NLM_PdfHandle pdf;
  NLM_ReportHandle report = NULL;
  size_t i;
  /* Builds a page that draws a form with an OPI entry. "/X Do" is padded with blanks to the 15
     characters of the line it replaces, so the stream keeps its length. The form's own "0 0 9 9
     re" has the 10 that its Length says. */
  Write(
      "pdf plain.pdf 1 '' $'<</Type/XObject/Subtype/Form/BBox[0 0 9 9]/Length 10/OPI<</1.3<</Type/OPI/Version 1.3"
      "/F(high.tif)>>>>>>\nstream\n0 0 9 9 re\nendstream'; "
      "sed -e 's:/Resources<<>>:/Resources<</XObject<</X 3 0 R>>>>:' -e 's:^0 0 m 90 90 l S:/X Do          :' "
      "plain.pdf > opi.pdf; profile one.lpp \"$GENERAL$(pages_item 1)\"; profile opi.lpp "
      "\"$GENERAL/109<</On(1)/Items[<</100000 115/100004 1>>]>>\"");
  EXPECT(NLM_OK, NLM_RegisterCallback(&check));
  for (i = 0; i < sizeof kRuns / sizeof kRuns[0]; ++i) {
    Use(kRuns[i].mutator);
    pdf = Open("opi.pdf");
    opiQuestions = 0;
    EXPECT(NLM_OK, Process(pdf, &report, &kAll));
    /* One question for one file, also when both the profile and the function want to know. */
    EXPECT(1, opiQuestions);
    EXPECT_TEXT(kRuns[i].errors, ListItems(report, NLM_GetError));
    EXPECT_TEXT(kRuns[i].warnings, ListItems(report, NLM_GetWarning));
    NLM_DeleteReportHandle(&report);
    NLM_DeletePdfHandle(&pdf);
  }
  /* Removed before the other is registered, so the last run has just the function that changes
     names. */
  EXPECT(NLM_OK, NLM_RemoveCallback(check.id));
  EXPECT(NLM_OK, NLM_RegisterCallback(&change));
  /* No profile and no action list: the registered function alone makes this a valid run with a fix
     in its report. */
  Use(NULL);
  pdf = Open("opi.pdf");
  EXPECT(NLM_OK, Process(pdf, &report, &kAll));
  EXPECT_TEXT("Changed OPI (1x on page 1)|", ListItems(report, NLM_GetFix));
  NLM_DeleteReportHandle(&report);
  NLM_DeletePdfHandle(&pdf);
  EXPECT(NLM_OK, NLM_RemoveCallback(change.id));
}

static void TestPagesAndReports(void) {
  NLM_PdfHandle pdf = Open("50.pdf"), other = Open("2.pdf");
  NLM_ReportHandle report = NULL, before;
  /* Pages count from 0 here and from 1 in reports. So 2 is page 3, and 50 lies just behind the
     last page of 50.pdf. */
  const int32_t third = 2, beyond = 50, negative = -2;
  /* An end of -1 means the last page: 48 to -1 is pages 49-50. The second range starts behind the
     end. The third entry is null, for the case of a missing range. */
  const NLM_PageRange tail = {sizeof tail, 48, -1}, late = {sizeof late, 50, -1}, *ranges[] = {&tail, &late, NULL};
  /* Two sorts of refusal: what is wrong in itself comes before the report is touched, what does
     not fit this document comes after and makes a new report. */
  const struct {
    NLM_PageSelection pages;
    int32_t result;
    const char *fixes; /* null: refused before the report is touched */
  } kCases[] = {
      {{sizeof kAll, NLM_PAGES_ONE, {.page = &third}}, NLM_OK, "Changed line cap (1x on page 3)|"},
      {{sizeof kAll, NLM_PAGES_RANGE, {.range = ranges}}, NLM_OK, "Changed line cap (2x on pages 49-50)|"},
      {{sizeof kAll, NLM_PAGES_RANGE, {.range = ranges + 1}}, NLM_E_PAGES, ""},
      {{sizeof kAll, NLM_PAGES_ONE, {.page = &beyond}}, NLM_E_PAGES, ""},
      {{sizeof kAll, NLM_PAGES_ONE, {.page = &negative}}, NLM_E_PAGE_RANGE, NULL},
      {{sizeof kAll, NLM_PAGES_RANGE, {.range = ranges + 2}}, NLM_E_PAGE_RANGE, NULL},
      {{sizeof kAll, NLM_PAGES_RANGES, {NULL}}, NLM_E_PAGE_RANGE, NULL},
      {{sizeof kAll, 7, {NULL}}, NLM_E_ENUM_VALUE, NULL},
  };
  const NLM_FilePath nowhere = Path("/a.pdf");
  /* A report that belongs to no open document, so a run has to refuse it instead of replacing it. */
  const NLM_SingleLineReportBlock line = {sizeof line, NLM_E_OPEN, &nowhere, &report, NLM_LINE_ERROR};
  size_t i;
  Use("caps.nal");
  EXPECT(NLM_OK, NLM_CreateSingleLineReport(&line));
  EXPECT(NLM_E_DOCUMENT_TYPE, Process(pdf, &report, &kAll));
  EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
  for (i = 0; i < sizeof kCases / sizeof kCases[0]; ++i) {
    before = report;
    EXPECT(kCases[i].result, Process(pdf, &report, &kCases[i].pages));
    /* The handle stays the same exactly where the table has null, which shows at what point the
       run was refused. */
    EXPECT(kCases[i].fixes == NULL, report == before);
    if (!kCases[i].fixes) continue;
    EXPECT_TEXT(kCases[i].fixes, ListItems(report, NLM_GetFix));
    /* Replacing a report also closes the old one, so its handle has to be dead by now. */
    EXPECT(NLM_E_ARGUMENT, NLM_DeleteReportHandle(&before));
  }
  EXPECT(NLM_E_REPORT_OF_OTHER_DOCUMENT, Process(other, &report, &kAll));
  /* The refused run has left the report as it was, with the failure of the case with page 50, the
     last one that made a new report. */
  EXPECT_TEXT("Provided page range is incorrect for the document. |", ListItems(report, NLM_GetFailure));

  /* The fixes outlive a save that fails; a report outlives its document. */
  EXPECT(NLM_OK, Process(other, NULL, &kAll));
  /* The name lies below a file, so it can't be created. The next save must still find the fixes. */
  EXPECT(1, Save(other, "2.pdf/in-a-file.pdf") >= NLM_FIRST_ERROR);
  EXPECT(NLM_OK, Save(other, "fixed.pdf"));
  /* Once for each of the two pages: the fix was neither lost nor applied twice. */
  EXPECT(0, Run("test $(qpdf --qdf fixed.pdf - | grep -ac '1 J') = 2"));
  NLM_DeletePdfHandle(&other);
  NLM_DeletePdfHandle(&pdf);
  /* Empty because that last report holds a failure and no fixes. What counts is that it can be
     read after its document was closed. */
  EXPECT_TEXT("", ListItems(report, NLM_GetFix));
  NLM_DeleteReportHandle(&report);
}

static struct {
  NLM_PdfHandle pdf;
  /* cancelAt is the page at which to stop, with 0 for not at all. lastPage is the highest page
     heard of so far. */
  int32_t cancelAt, lastPage;
  double fraction, widestStep;
} watch;

static int32_t OnProgress(double fraction, const NLM_Progress *progress) {
  /* The forbidden calls are tried once for each new page and not at every step, of which there are
     many more. */
  if (progress->page > watch.lastPage) {
    watch.lastPage = progress->page;
    EXPECT(NLM_E_PROCESSING, Process(watch.pdf, NULL, &kAll));
    EXPECT(NLM_E_PROCESSING, NLM_DeletePdfHandle(&watch.pdf));
    EXPECT(NLM_E_CONFIGURATION_LOCKED, SetFile(NLM_SETTING_ADD_MUTATOR, "caps.nal"));
  }
  /* Progress must not go back. The small margin allows for rounding. TestCancelling therefore has
     to reset the fraction between two runs. */
  EXPECT(1, fraction > watch.fraction - 1e-9);
  if (fraction - watch.fraction > watch.widestStep) watch.widestStep = fraction - watch.fraction;
  watch.fraction = fraction;
  return watch.cancelAt && watch.lastPage >= watch.cancelAt;
}

static int32_t CountCall(double fraction, const NLM_Progress *progress) {
  EXPECT(1, fraction <= 1);
  /* The pointer given at registration comes back in each call, so this counter needs no global
     variable. */
  ++*(int *)progress->userData;
  return 0;
}

/* A step of a tenth means ten calls, however many pages there are. */
static void TestSteps(void) {
  int calls = 0;
  NLM_ProgressBlock progress = {.size = sizeof progress, .callback = CountCall, .step = 0.1, .userData = &calls};
  NLM_ReportHandle report = NULL;
  const NLM_FilePath path = Path(InFolder("steps.pdf"));
  const NLM_SaveReportBlock save = {.size = sizeof save, .report = &report, .path = &path};
  NLM_PdfHandle pdf = Open("50.pdf");
  Use("caps.nal");
  EXPECT(NLM_OK, NLM_RegisterProgressCallback(&progress));
  EXPECT(NLM_OK, Process(pdf, &report, &kAll));
  /* Ten is what the step asks for. The margin allows for a few calls more or less, but not for one
     per page, which would be 50. */
  EXPECT(1, calls > 5 && calls < 14);
  /* The function is still registered, so its check that the fraction stays within 1 holds for
     saving a report as well. */
  EXPECT(NLM_OK, NLM_SaveReport(&save));
  EXPECT(NLM_OK, NLM_RemoveProgressCallback(progress.id));
  NLM_DeleteReportHandle(&report);
  NLM_DeletePdfHandle(&pdf);
}

static void TestCancelling(void) {
  NLM_ProgressBlock progress = {.size = sizeof progress, .callback = OnProgress, .step = 0.001};
  NLM_ReportHandle report = NULL, second = NULL;
  Use("caps.nal");
  watch.pdf = Open("50.pdf");
  /* Stops in the middle of 50 pages. That lastPage is then exactly 2 shows that no further page
     was begun. */
  watch.cancelAt = 2;
  EXPECT(NLM_OK, NLM_RegisterProgressCallback(&progress));
  EXPECT(NLM_E_ABORTED, Process(watch.pdf, &report, &kAll));
  EXPECT(2, watch.lastPage);
  /* The same document runs again in full after it was cancelled. Both values go back to 0, or
     OnProgress would cancel again at once. */
  watch.cancelAt = watch.lastPage = 0;
  watch.fraction = watch.widestStep = 0;
  EXPECT(NLM_OK, Process(watch.pdf, &second, &kAll));
  EXPECT(50, watch.lastPage);
  /* The run reaches its end, and no single step is much wider than a tenth, so a progress bar
     would not jump. */
  EXPECT(1, watch.fraction > 0.99 && watch.widestStep < 0.11);
  NLM_RemoveProgressCallback(progress.id);
  /* The cancelled run has a report too, which names the reason. */
  EXPECT_TEXT("User interruption. |", ListItems(report, NLM_GetFailure));
  EXPECT_TEXT("", ListItems(second, NLM_GetFailure));
}

/* A report keeps nobody from writing a file under the name that its closed document had. */
static void TestClosedDocuments(void) {
  NLM_ReportHandle reports[2] = {NULL, NULL};
  const NLM_FilePath path = Path(InFolder("result.pdf"));
  const NLM_SaveReportBlock save = {.size = sizeof save, .report = &reports[1], .path = &path};
  const NLM_ExportXMLBlock export = {.size = sizeof export, .report = &reports[1], .path = &path};
  int i;
  Use("caps.nal");
  /* The second round saves under a name that the first has used, while the report of the first is
     still open. That is what must not be refused. */
  for (i = 0; i < 2; ++i) {
    NLM_PdfHandle pdf = Open("2.pdf");
    EXPECT(NLM_OK, Process(pdf, &reports[i], &kAll));
    EXPECT(NLM_OK, Save(pdf, "result.pdf"));
    EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
  }
  EXPECT(NLM_E_STILL_OPEN, NLM_SaveReport(&save)); /* but the report itself does not take its place */
  EXPECT(NLM_E_STILL_OPEN, NLM_ExportXMLReport(&export));
  for (i = 0; i < 2; ++i) {
    /* The refused save and export have harmed neither report. */
    EXPECT_TEXT("Changed line cap (2x on pages 1-2)|", ListItems(reports[i], NLM_GetFix));
    EXPECT(NLM_OK, NLM_DeleteReportHandle(&reports[i]));
  }
}

/* A font that the host gives after a run counts in the next one, also for a document that stays open. */
static void TestNewFonts(void) {
  NLM_ReportHandle report = NULL;
  NLM_PdfHandle pdf;
  /* Puts a font that is not embedded on each page. The new line of text has 17 characters instead
     of 15, so the Length is changed with it. */
  Write(
      "sed -e 's:/Resources<<>>:/Resources<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Times-Italic>>>>>>:' "
      "-e 's:Length 15:Length 17:' -e 's:^0 0 m 90 90 l S:BT/F 9 Tf(a)Tj ET:' 2.pdf > text.pdf; "
      "mkdir -p fonts; profile fonts.lpp \"/115<</Items[<</100000 141/2000 true>>]>>/106<</On(1)/Items"
      "[<</100000 95/100004 1/18016 true/18017 0>>]>>\"");
  Use("fonts.lpp");
  pdf = Open("text.pdf");
  EXPECT(NLM_OK, Process(pdf, &report, &kAll));
  EXPECT_TEXT("Font Times-Italic is not embedded (2x on pages 1-2)|", ListItems(report, NLM_GetError));
  /* The alias gives the missing font a substitute. The file is written after the first run, and
     the folder is set only after that. */
  EXPECT(0, Run("echo 'Times-Italic = NimbusRoman-Italic' > fonts/fonts.alias"));
  EXPECT(NLM_OK, SetFile(NLM_SETTING_ADD_FONT_FOLDER, "fonts"));
  /* The same handle as before: what the first run found out about fonts must not be kept for this
     one. */
  EXPECT(NLM_OK, Process(pdf, &report, &kAll));
  EXPECT_TEXT("", ListItems(report, NLM_GetError));

  EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));

  /* So does what becomes of a folder that is known. */
  EXPECT(0, Run("rm fonts/fonts.alias"));
  pdf = Open("text.pdf");
  /* The folder is still set but has lost its alias file, so the error is back. */
  EXPECT(NLM_OK, Process(pdf, &report, &kAll));
  EXPECT_TEXT("Font Times-Italic is not embedded (2x on pages 1-2)|", ListItems(report, NLM_GetError));
  /* A folder inside the known one counts as well, and without setting anything again. */
  EXPECT(0, Run("mkdir fonts/more; echo 'Times-Italic = NimbusRoman-Italic' > fonts/more/fonts.alias"));
  EXPECT(NLM_OK, Process(pdf, &report, &kAll));
  EXPECT_TEXT("", ListItems(report, NLM_GetError));
  EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
}

/* An annotated report marks the document that was checked, never another one that has its name now. */
static void TestReplacedDocuments(void) {
  const NLM_FilePath path = Path(InFolder("marked.pdf"));
  NLM_ReportHandle report = NULL;
  const NLM_SaveReportBlock save = {.size = sizeof save, .report = &report, .path = &path};
  NLM_PdfHandle pdf;
  /* Besides a copy to play with, this writes a profile that finds an error and a template that
     asks for an annotated report, which needs the pages of the document itself. */
  Write(
      "cp 2.pdf checked.pdf; profile one.lpp \"$GENERAL$(pages_item 1)\"; printf '#BEGINPREFS\n\"LumarinReport\"\n"
      "#BEGINDICT\n\"ReportLayoutVersion\" \"2\"\n\"ReportLayoutType\" \"AnnotatedReport\"\n#ENDDICT\n"
      "#ENDPREFS\n' > marks.prefs");
  Use("one.lpp");
  EXPECT(NLM_OK, SetFile(NLM_SETTING_REPORT_TEMPLATE, "marks.prefs"));
  pdf = Open("checked.pdf");
  EXPECT(NLM_OK, Process(pdf, &report, &kAll));
  /* Works while the document is unchanged, so the refusal below can only come from the exchange. */
  EXPECT(NLM_OK, NLM_SaveReport(&save));
  /* mv puts another file under the name, while the one that is open lives on without a name.
     Writing into the file, as cat does further down, changes the open one itself. */
  EXPECT(0, Run("rm marked.pdf; cp 50.pdf new.pdf; mv new.pdf checked.pdf"));
  EXPECT(NLM_E_FILE_IN_USE, NLM_SaveReport(&save));
  /* The refusal comes without leaving a half-written report behind. */
  EXPECT(0, Run("test ! -e marked.pdf"));
  EXPECT(NLM_OK, Process(pdf, &report, &kAll)); /* its own file is still there, without a name */
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));

  /* What one half of a file says and the other half of another is no result. The same bytes with another date are. */
  pdf = Open("checked.pdf");
  EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
  /* The file already has the content of 50.pdf since the exchange, so just its date changes.
     Tomorrow can't be mistaken for the date it had. */
  EXPECT(0, Run("cat 50.pdf > checked.pdf; touch -d tomorrow checked.pdf"));
  EXPECT(NLM_OK, Process(pdf, &report, &kAll));
  EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
  /* "9 9 m" is as long as "0 0 m", so the size stays and the content alone gives the change away. */
  EXPECT(0, Run("sed 's/0 0 m/9 9 m/' 50.pdf > checked.pdf"));
  EXPECT(NLM_E_FILE_IN_USE, Process(pdf, &report, &kAll));
  EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
  /* Now the size differs as well, and the report has to name the reason. */
  EXPECT(0, Run("cat 2.pdf > checked.pdf"));
  EXPECT(NLM_E_FILE_IN_USE, Process(pdf, &report, &kAll));
  EXPECT_TEXT("Trying to modify the file while this file is in use in another application. |",
              ListItems(report, NLM_GetFailure));
  EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));

  /* Also where the file is now too short for what the report tells of it. A sound one is read as far as needed. */
  pdf = Open("50.pdf");
  /* Makes checked.pdf a whole file again, written by the library, before it is emptied while open. */
  EXPECT(NLM_OK, Save(pdf, "checked.pdf"));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
  pdf = Open("checked.pdf");
  EXPECT(0, Run(": > checked.pdf"));
  EXPECT(NLM_E_FILE_IN_USE, Process(pdf, &report, &kAll));
  EXPECT_TEXT("Trying to modify the file while this file is in use in another application. |",
              ListItems(report, NLM_GetFailure));
  EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
}

static struct {
  /* CloseView tries to close these while they are in use. The blocks in TestClosingWhileReading
     point at the same variables. */
  NLM_PdfHandle pdf;
  NLM_ReportHandle report;
  int calls;
} view;

static int32_t CloseView(double fraction, const NLM_Progress *progress) {
  ++view.calls;
  EXPECT(NLM_E_PROCESSING, NLM_EndGetErrorsWarningsAndFixes(&view.report));
  EXPECT(NLM_E_PROCESSING, NLM_DeleteReportHandle(&view.report));
  EXPECT(NLM_E_PROCESSING, NLM_DeletePdfHandle(&view.pdf));
  /* Zero for a fraction that is not negative, so the reading goes on and can be judged by its
     result. */
  return fraction < 0 && progress;
}

/* Must not be called at a time when nothing reads the configuration, or it would really close it. */
static int32_t CloseConfiguration(double fraction, const NLM_Progress *progress) {
  ++view.calls;
  EXPECT(NLM_E_PROCESSING, NLM_CloseConfiguration(&config));
  return fraction < 0 && progress;
}

static NLM_MutatorHandle mutator = NULL;

static int32_t CloseMutator(double fraction, const NLM_Progress *progress) {
  const NLM_FilePath nowhere = Path("/a.pdf");
  int i;
  /* One try is enough, and 50 new reports at each call would be far too many. Later calls just let
     the work go on. */
  if (view.calls++ > 0) return 0;
  EXPECT(NLM_E_PROCESSING, NLM_DeleteMutatorHandle(&mutator));
  for (i = 0; i < 50; ++i) { /* more handles than there was room for */
    /* The variable is gone after each round, so these reports stay open until the library stops. */
    NLM_ReportHandle report = NULL;
    const NLM_SingleLineReportBlock line = {sizeof line, NLM_E_OPEN, &nowhere, &report, NLM_LINE_ERROR};
    EXPECT(NLM_OK, NLM_CreateSingleLineReport(&line));
  }
  return fraction < 0 && progress;
}

/* What is being read can't be closed by a function that hears of it. */
static void TestClosingWhileReading(void) {
  NLM_ProgressBlock progress = {.size = sizeof progress, .callback = CloseView, .step = 1e-9};
  /* No buffer: the texts are not wanted, just the box of the object. */
  NLM_Text text = {sizeof text, NULL, 0};
  NLM_Item item = {.size = sizeof item, .text = &text, .encoding = NLM_ENCODING_UTF8};
  NLM_Rect box = {.size = sizeof box};
  NLM_Object object = {.size = sizeof object, .text = &text, .encoding = NLM_ENCODING_UTF8, .box = &box};
  const NLM_BeginReadoutBlock begin = {.size = sizeof begin, .report = &view.report, .pdf = &view.pdf};
  const NLM_ItemBlock get = {sizeof get, &view.report, 0, &item};
  const NLM_ObjectBlock locate = {sizeof locate, &view.report, 0, &object};
  const NLM_FilePath list = Path(InFolder("caps.nal")), copy = Path(InFolder("copy.nal"));
  const NLM_CreateMutatorBlock create = {sizeof create, &list, &mutator};
  const NLM_SaveMutatorBlock save = {sizeof save, &mutator, &copy};
  Use("caps.nal");
  view.pdf = Open("2.pdf");
  EXPECT(NLM_OK, Process(view.pdf, &view.report, &kAll));
  EXPECT(NLM_OK, NLM_BeginGetErrorsWarningsAndFixesFromReport(&begin));
  EXPECT(NLM_OK, NLM_GetFix(&get));
  EXPECT(NLM_OK, NLM_RegisterProgressCallback(&progress));
  EXPECT(NLM_OK, NLM_GetObject(&locate));
  /* The function was called, and the box still came out with a width, so the refused calls did not
     disturb the reading. */
  EXPECT(1, view.calls > 0 && box.x2 > box.x1);
  EXPECT(NLM_OK, NLM_RemoveProgressCallback(progress.id));
  /* The same calls that were refused inside the function succeed now that nothing is being read. */
  EXPECT(NLM_OK, NLM_DeleteReportHandle(&view.report));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&view.pdf));

  view.calls = 0;
  progress.callback = CloseConfiguration;
  EXPECT(NLM_OK, NLM_RegisterProgressCallback(&progress));
  /* Adding an action list reads the file, and during that the configuration can't be closed. */
  EXPECT(NLM_OK, SetFile(NLM_SETTING_ADD_MUTATOR, "caps.nal"));
  EXPECT(1, view.calls > 0);
  EXPECT(NLM_OK, NLM_RemoveProgressCallback(progress.id));

  /* Created before the function is registered, so the calls counted below come from saving it. */
  EXPECT(NLM_OK, NLM_CreateMutatorHandle(&create));
  view.calls = 0;
  progress.callback = CloseMutator;
  EXPECT(NLM_OK, NLM_RegisterProgressCallback(&progress));
  EXPECT(NLM_OK, NLM_SaveMutator(&save));
  EXPECT(1, view.calls > 0);
  EXPECT(NLM_OK, NLM_RemoveProgressCallback(progress.id));
  EXPECT(NLM_OK, NLM_DeleteMutatorHandle(&mutator));
}

static void TestManyDocuments(void) {
  const NLM_FilePath path = Path(InFolder("many.xml"));
  char xml[256];
  size_t memory = 0;
  int i;
  /* A copy of its own, which the many later calls of InFolder can't change. */
  strcpy(xml, path.path);
  Use("caps.nal");
  for (i = 1; i <= 200; ++i) {
    const NLM_FilePath out = Path(xml);
    NLM_PdfHandle pdf = Open("2.pdf");
    NLM_ReportHandle report = NULL;
    const NLM_ExportXMLBlock export = {.size = sizeof export, .report = &report, .path = &out};
    EXPECT(NLM_OK, Process(pdf, &report, &kAll));
    EXPECT_TEXT("Changed line cap (2x on pages 1-2)|", ListItems(report, NLM_GetFix));
    /* In rounds 1, 11, 21 and so on, and over the same file each time. */
    if (i % 10 == 1) EXPECT(NLM_OK, NLM_ExportXMLReport(&export));
    /* Odd rounds close the document before its report, even rounds after it. Both orders must give
       everything back. The test below relies on closing to set pdf to null. */
    if (i % 2) NLM_DeletePdfHandle(&pdf);
    NLM_DeleteReportHandle(&report);
    if (pdf) NLM_DeletePdfHandle(&pdf);
    /* Measured after 20 rounds, when what is kept for good should be in place. The other 180 may
       not add to it. */
    if (i == 20) memory = GetAllocatedBytes();
  }
  EXPECT(0, HasMemoryGrown(memory));
}

int main(void) {
  MakeFolder();
  /* The files that nearly all tests open: documents with 2 and 50 pages, and an action list that
     makes line caps round. */
  Write("pdf 2.pdf 2; pdf 50.pdf 50; actions caps.nal \"$ROUND_CAPS\"");
  EXPECT(1, NLM_Initialize(NULL) < NLM_FIRST_ERROR);
  /* Goes first, since it expects that no configuration has been set yet. */
  TestConfigurations();
  TestPagesAndReports();
  TestOPI();
  TestSteps();
  TestClosedDocuments();
  TestReplacedDocuments();
  TestNewFonts();
  TestClosingWhileReading();
  TestManyDocuments();
  TestCancelling(); /* leaves its handles to the stop */
  EXPECT(NLM_OK, NLM_Finalize());
  return Finish();
}
