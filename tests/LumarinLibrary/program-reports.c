/* Reports of one line, and what the calls on reports refuse. */
#include "tests/LumarinLibrary/host.h"

/* Takes the handle by value and passes the address of its own copy, so a NULL handle can be tried
   too. The result goes back unchecked, for callers that expect a refusal. */
static int32_t Export(NLM_ReportHandle report, const char *file, int32_t version) {
  const NLM_FilePath path = Path(file);
  const NLM_ExportXMLBlock block = {sizeof block, &report, &path, version, -1, -1, NULL};
  return NLM_ExportXMLReport(&block);
}

/* The file need not exist, since the report just states the error it is given. That error is where
   the text checked in TestLines comes from. */
static NLM_ReportHandle MakeLine(int32_t kind) {
  NLM_ReportHandle report = NULL;
  const NLM_FilePath path = Path("/nowhere/a.pdf");
  const NLM_SingleLineReportBlock block = {sizeof block, NLM_E_FILE_NOT_FOUND, &path, &report, kind};
  EXPECT(NLM_OK, NLM_CreateSingleLineReport(&block));
  return report;
}

static void TestLines(void) {
  /* Pairs each kind of line with the kind of item it reads back as and the call that reads it. An
     anticipated failure comes back as a plain failure, and the unknown kind 77 as an error. */
  static const struct {
    int32_t line, item;
    int32_t (*get)(const NLM_ItemBlock *);
  } kKinds[] = {{NLM_LINE_ERROR, NLM_ITEM_ERROR, NLM_GetError},
                {NLM_LINE_WARNING, NLM_ITEM_WARNING, NLM_GetWarning},
                {NLM_LINE_FIX, NLM_ITEM_FIX, NLM_GetFix},
                {NLM_LINE_FAILURE, NLM_ITEM_FAILURE, NLM_GetFailure},
                {NLM_LINE_ANTICIPATED_FAILURE, NLM_ITEM_FAILURE, NLM_GetFailure},
                {NLM_LINE_SIGN_OFF, NLM_ITEM_SIGN_OFF, NLM_GetSignOff},
                {77, NLM_ITEM_ERROR, NLM_GetError}};
  size_t i;
  for (i = 0; i < sizeof kKinds / sizeof kKinds[0]; ++i) {
    NLM_ReportHandle report = MakeLine(kKinds[i].line);
    char buffer[64] = "";
    /* Three bytes are too few for the message, so the first read must fail. `get` reaches this
       block through `item`, so raising the length later is enough for the second read. */
    NLM_Text text = {sizeof text, buffer, 3};
    NLM_Item item = {.size = sizeof item, .text = &text, .encoding = NLM_ENCODING_UTF8};
    NLM_Rect box = {.size = sizeof box};
    NLM_Object object = {.size = sizeof object, .text = &text, .encoding = NLM_ENCODING_UTF8, .box = &box};
    NLM_ReportStatsBlock sums = {.size = sizeof sums, .report = &report};
    const NLM_BeginReadoutBlock begin = {sizeof begin, &report, NULL, 0, 0};
    const NLM_ItemBlock get = {sizeof get, &report, 0, &item};
    const NLM_ObjectBlock locate = {sizeof locate, &report, 0, &object};
    EXPECT(NLM_OK, NLM_GetReportStatsForReport(&sums));
    /* One line must be counted exactly once, under whichever heading. */
    EXPECT(1, sums.errors + sums.warnings + sums.fixes + sums.failures + sums.nonCriticalFailures + sums.signOffs);
    EXPECT(NLM_OK, NLM_BeginGetErrorsWarningsAndFixesFromReport(&begin));
    EXPECT(NLM_E_BUFFER_TOO_SMALL, kKinds[i].get(&get));
    EXPECT(0, item.objectCount);
    text.length = sizeof buffer;
    EXPECT(NLM_OK, kKinds[i].get(&get));
    EXPECT(kKinds[i].item, item.kind);
    EXPECT_TEXT("The file does not exist. ", buffer);
    /* The object shares the text buffer with the item, so the message has to be compared before
       this call. */
    EXPECT(NLM_OK, NLM_GetObject(&locate));
    EXPECT(-1, object.page);
    EXPECT(NLM_E_NO_SUCH_NON_CRITICAL_FAILURE, NLM_GetNonCriticalFailure(&get));
    /* Goes through the versions 0, 1 and 2 in turn; the seven kinds get 0, 1, 2, 0, 1, 2, 0. */
    EXPECT(NLM_OK, Export(report, InFolder("line.xml"), (int32_t)i % 3));
    EXPECT(0, Run("xmllint --valid --noout line.xml"));
    /* The two conditions give every mix of ending the readout and deleting the report: 0 does
       neither, 1 both, 2 just deletes, 3 just ends. What stays open is left to NLM_Finalize. */
    if (i % 2) EXPECT(NLM_OK, NLM_EndGetErrorsWarningsAndFixes(&report));
    if (i % 3) EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
  }
}

static void TestRefusals(void) {
  NLM_ReportHandle report = MakeLine(NLM_LINE_ERROR);
  const NLM_FilePath path = Path(InFolder("a.pdf"));
  const NLM_SingleLineReportBlock nowhere = {sizeof nowhere, NLM_E_SAVE, &path, NULL, NLM_LINE_ERROR};
  const NLM_Text section = Bytes("Debug"), key = Bytes("TestHook");
  const NLM_String on = {sizeof on, "true", NLM_ENCODING_ASCII};
  const NLM_PreferenceBlock hook = {sizeof hook, &section, &key, &on};
  EXPECT(NLM_E_ARGUMENT, NLM_CreateSingleLineReport(&nowhere));
  /* 3 is the first version past those that TestLines exports. */
  EXPECT(NLM_E_ENUM_VALUE, Export(report, InFolder("a.xml"), 3));
  /* A path that is not absolute is refused. */
  EXPECT(NLM_E_ARGUMENT, Export(report, "a.xml", 1));
  EXPECT(NLM_E_ARGUMENT, Export(NULL, InFolder("a.xml"), 1));
  /* Ending a readout that was not begun is no error. */
  EXPECT(NLM_OK, NLM_EndGetErrorsWarningsAndFixes(&report));
  EXPECT(NLM_OK, Export(report, InFolder("NorvaneSaveReportTestError3015.xml"), 1));
  /* The same export to the same name works before this preference is set and is refused after it.
     It is not set back, so the tests that follow run with it. */
  EXPECT(NLM_OK, NLM_SetSystemPreference(&hook));
  EXPECT(NLM_E_NO_WRITE_PERMISSION, Export(report, InFolder("NorvaneSaveReportTestError3015.xml"), 1));
}

static void TestOldReport(void) {
  NLM_ReportHandle report = NULL;
  const NLM_FilePath path = Path(InFolder("old.pdf")), copy = Path(InFolder("copy.pdf"));
  const NLM_CreateReportBlock open = {sizeof open, &path, &report};
  NLM_SaveReportBlock save = {sizeof save, &report, &copy, &path, NULL};
  /* The report entry is there but empty: enough for a handle, too little for an export. */
  WritePdf("old.pdf", "/NVRL:Norvane<</ReportDatabase<<>>>>");
  EXPECT(NLM_OK, NLM_CreateReportHandle(&open));
  EXPECT(NLM_E_REPORT_VERSION, Export(report, InFolder("a.xml"), 1));
  EXPECT(NLM_E_REPORT_VERSION, NLM_SaveReport(&save));
  /* Ends the block just before `documentPath`, so the field no longer counts. Without it the old
     report can be saved, and its entry must turn up in the copy. */
  save.size = offsetof(NLM_SaveReportBlock, documentPath);
  EXPECT(NLM_OK, NLM_SaveReport(&save));
  EXPECT(0, Run("qpdf --check copy.pdf > /dev/null && grep -q ReportDatabase copy.pdf"));
}

/* A layout with a slip in it is used as far as it goes, and the host hears which it is. */
static void TestDamagedLayout(void) {
  NLM_ConfigHandle config = NULL;
  NLM_ReportHandle report = MakeLine(NLM_LINE_ERROR);
  const NLM_FilePath layout = Path(InFolder("house.prefs")), path = Path(InFolder("house.pdf"));
  const NLM_SaveReportBlock save = {.size = sizeof save, .report = &report, .path = &path};
  char description[200] = "";
  /* One byte is held back, so the zeroed array still ends in a terminator when strstr reads it. */
  NLM_Text text = {sizeof text, description, sizeof description - 1};
  const NLM_LastErrorBlock last = {sizeof last, &text, NULL, NLM_ENCODING_UTF8};
  /* The font size stands without the quotes that the version entry has. The copy is there to show
     afterwards that the layout was not rewritten. */
  EXPECT(0, Run("printf '#BEGINPREFS\n\"LumarinReport\"\n#BEGINDICT\n\"ReportLayoutVersion\" \"1\"\n#ENDDICT\n"
                "\"LumarinReportBody\"\n#BEGINDICT\nFontSize 12\n#ENDDICT\n#ENDPREFS\n' > house.prefs; "
                "cp house.prefs before"));
  EXPECT(NLM_OK, NLM_CreateConfiguration(&config));
  EXPECT(NLM_OK, NLM_SetFilePathToSetting(&config, NLM_SETTING_REPORT_TEMPLATE, &layout));
  /* The layout counts for a save only through the current configuration, so this has to come
     before NLM_SaveReport. */
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&config));
  /* This is a warning and not a failure: the PDF is written all the same and has to pass the check
     below. */
  EXPECT(NLM_W_LAYOUT_NOT_READ, NLM_SaveReport(&save));
  EXPECT(NLM_OK, NLM_GetLastErrorDescription(&last));
  EXPECT(1, strstr(description, "house.prefs") != NULL);
  EXPECT(0, Run("qpdf --check house.pdf > /dev/null && cmp house.prefs before && test ! -e house.prefs.old"));
}

/* TestDamagedLayout comes last because its configuration stays current. NLM_Finalize must succeed
   although reports and that configuration are still open. */
int main(void) {
  MakeFolder();
  EXPECT(1, NLM_Initialize(NULL) < NLM_FIRST_ERROR);
  TestLines();
  TestRefusals();
  TestOldReport();
  TestDamagedLayout();
  EXPECT(NLM_OK, NLM_Finalize());
  return Finish();
}
