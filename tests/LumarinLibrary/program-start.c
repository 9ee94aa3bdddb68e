/* Starting and stopping the library, in one process and in several, and what it tells of itself. */
#include "tests/LumarinLibrary/host.h"

/* Starts and stops the library again and again, in this process and in forked children, and checks
   the result codes and what is left on disk. The order of the tests matters: the calls without a
   start come before any start, TestRounds writes the a.pdf that later tests open, and TestFolders
   makes the work folder whose file mine TestEnds looks for. stopsLate is set in one child only and
   makes StopLate stop the library during exit. */
static int stopsLate;

/* Runs whenever this process or a child leaves by exit, but acts only if stopsLate is set. _exit
   replaces the exit status with the result of the stop, which the parent can then read. */
static void StopLate(void) {
  if (stopsLate) _exit(NLM_Finalize());
}

/* Starts from -1, so that having no child to wait for does not look like success. Zero means that
   the child exited with 0 and was not ended by a signal. */
static int WaitForChild(void) {
  int status = -1;
  wait(&status);
  return status;
}

static void TestCallsWithoutStart(void) {
  char text[64];
  NLM_Text buffer = {sizeof buffer, text, sizeof text};
  NLM_LibraryInfo info = {.size = sizeof info, .encoding = NLM_ENCODING_ASCII, .productName = &buffer};
  const NLM_LibraryInfoBlock block = {.size = offsetof(NLM_LibraryInfoBlock, reportForm), .info = &info};
  const NLM_LastErrorBlock lastError = {sizeof lastError, NULL, NULL, NLM_ENCODING_UTF8};
  NLM_PdfHandle pdf = NULL;
  int32_t count = 0;
  EXPECT(NLM_E_NOT_INITIALIZED, NLM_Finalize());
  EXPECT(NLM_E_NOT_INITIALIZED, NLM_CollectGarbage());
  EXPECT(NLM_E_NOT_INITIALIZED, NLM_GetLanguageCount(&count));
  /* count was 0 before: the refused call still writes its result, as -1. */
  EXPECT(-1, count);
  EXPECT(NLM_E_NOT_INITIALIZED, NLM_GetLastErrorDescription(&lastError));
  EXPECT(NLM_E_NOT_INITIALIZED, OpenPdf(InFolder("a.pdf"), NULL, &pdf));
  EXPECT(NLM_OK, NLM_GetLibraryInfo(&block));
  EXPECT_TEXT("Norvane Lumarin Library", text);
  EXPECT(12, info.majorVersion);
  EXPECT(300, info.minorVersion);
  EXPECT(NLM_BUILD_FINAL, info.buildType);
  EXPECT(9999, info.year);
}

static void TestRounds(void) {
  NLM_PdfHandle pdf = NULL, kept;
  NLM_PageCountBlock withoutSize = {.pdf = &pdf}; /* as hosts of the first version call it */
  int i;
  WritePdf("a.pdf", "");
  for (i = 0; i < 20; ++i) {
    EXPECT(NLM_W_NO_FLATTENING, NLM_Initialize(NULL));
    EXPECT(NLM_OK, OpenPdf(InFolder("a.pdf"), NULL, &pdf));
    /* A second start does not nest: one stop is enough, since the next round's start reports
       missing flattening again and not a library already started. The open document stays usable
       as well. */
    EXPECT(NLM_W_ALREADY_INITIALIZED, NLM_Initialize(NULL));
    EXPECT(2, CountPages(pdf));
    EXPECT(NLM_OK, NLM_GetPageCount(&withoutSize));
    EXPECT(2, withoutSize.count);
    EXPECT(NLM_OK, NLM_CollectGarbage());
    kept = pdf;
    /* Even rounds stop the library with the document still open. The last round, 19, deletes it
       first, and its old handle in kept is the one tried after the loop. */
    if (i % 2) EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
    EXPECT(NLM_OK, NLM_Finalize());
  }
  NLM_Initialize(NULL);
  EXPECT(-NLM_E_ARGUMENT, CountPages(kept)); /* of an earlier round */
  NLM_Finalize();
}

/* What the host names and is not there gives a warning; what is nowhere ends the start, and nothing is deleted. */
static void TestFolders(void) {
  const NLM_FilePath temporary = Path(InFolder("work")), missing = Path(InFolder("missing")), here = Path(folder);
  const NLM_FilePath file = Path(InFolder("a.pdf"));
  /* Each command adds one thing to the resource folder and result names the next lack, so the rows
     work only in this order. After the last one nothing is lacking, and the sRGB file under the
     XYZ profile's name is refused for its colours. */
  static const struct {
    const char *command;
    int32_t result;
  } kLacks[] = {{"mkdir ICC && cp /usr/share/color/icc/sRGB.icc 'ICC/Norvane XYZ Profile.icc'", NLM_E_NO_CMAP_FOLDER},
                {"mkdir CMap", NLM_E_NO_FONT_METRICS},
                {"mkdir FontMetrics", NLM_E_NO_XML_FOLDER},
                {"mkdir xml", NLM_E_ICC_COLOR_TYPE}};
  static const struct {
    size_t offset;
    int32_t result;
  } kMissing[] = {{offsetof(NLM_ResourceBlock, resourceFolder), NLM_W_RESOURCE_FOLDER},
                  {offsetof(NLM_ResourceBlock, cmapFolder), NLM_W_CMAP_FOLDER},
                  {offsetof(NLM_ResourceBlock, fontMetricsFolder), NLM_W_FONT_METRICS_FOLDER},
                  {offsetof(NLM_ResourceBlock, languageFolder), NLM_W_LANGUAGE_FOLDER},
                  {offsetof(NLM_ResourceBlock, xyzProfile), NLM_W_XYZ_PROFILE},
                  {offsetof(NLM_ResourceBlock, reportLayout), NLM_W_REPORT_LAYOUT},
                  {offsetof(NLM_ResourceBlock, xmlFolder), NLM_W_XML_FOLDER}};
  size_t i;
  NLM_ResourceBlock resources = {.size = sizeof resources, .fontMetricsFolder = &missing};
  NLM_InitializeBlock block = {.size = sizeof block, .temporaryFolder = &temporary, .resources = &resources};
  EXPECT(0, Run("mkdir work && touch work/mine"));
  EXPECT(NLM_W_FONT_METRICS_FOLDER, NLM_Initialize(&block));
  EXPECT(0, Run("test -d work/LumarinLibraryTempFolder_* && test $(stat -c %a work/Lumarin*) = 700"));
  EXPECT(NLM_OK, NLM_Finalize());
  EXPECT(0, Run("test \"$(ls work)\" = mine"));

  for (i = 0; i < sizeof kMissing / sizeof kMissing[0]; ++i) {
    NLM_ResourceBlock one = {.size = sizeof one};
    const NLM_InitializeBlock start = {.size = sizeof start, .resources = &one};
    /* offset counts bytes, hence the char pointer, and the compound literal gives the pointer to
       missing an address to copy from. As one is new in each round, a single field is set and its
       own warning must come back. */
    memcpy((char *)&one + kMissing[i].offset, &(const NLM_FilePath *){&missing}, sizeof(const NLM_FilePath *));
    EXPECT(kMissing[i].result, NLM_Initialize(&start));
    EXPECT(NLM_OK, NLM_Finalize());
  }

  resources.resourceFolder = &here; /* without a "lng", a "CMap" and so on */
  EXPECT(NLM_E_NO_XYZ_PROFILE, NLM_Initialize(&block));
  for (i = 0; i < sizeof kLacks / sizeof kLacks[0]; ++i) {
    EXPECT(0, Run(kLacks[i].command));
    EXPECT(kLacks[i].result, NLM_Initialize(&block));
  }
  resources.resourceFolder = NULL;
  resources.xyzProfile = &file;
  EXPECT(NLM_E_NO_ICC_PROFILE, NLM_Initialize(&block));
  /* A failed start leaves the library unstarted, so no stop is due, and its temporary folder must
     be gone already. */
  EXPECT(NLM_E_NOT_INITIALIZED, NLM_CollectGarbage());
  EXPECT(0, Run("test \"$(ls work)\" = mine"));
  resources.xyzProfile = NULL;

  resources.size = offsetof(NLM_ResourceBlock, reportFonts) + 4;
  EXPECT(NLM_E_BLOCK_SIZE, NLM_Initialize(&block));
  block.size += 4;
  EXPECT(NLM_E_BLOCK_SIZE, NLM_Initialize(&block));
  /* A block that ends before networkFramework is accepted. resources is dropped because its size
     is still the wrong one and would end the start. */
  block.size = offsetof(NLM_InitializeBlock, networkFramework);
  block.resources = NULL;
  block.temporaryFolder = &file; /* no folder */
  EXPECT(NLM_W_TEMP_FOLDER, NLM_Initialize(&block));
  EXPECT(NLM_OK, NLM_Finalize());
}

/* Two processes side by side never touch each other's files. */
static void TestProcesses(void) {
  int i, status = 0, child;
  for (child = 0; child < 2; ++child) {
    if (fork() == 0) {
      failures = 0;
      for (i = 0; i < 10; ++i) {
        const NLM_FilePath temporary = Path(InFolder("work"));
        const NLM_InitializeBlock block = {.size = sizeof block, .temporaryFolder = &temporary};
        NLM_PdfHandle pdf = NULL;
        const NLM_FilePath path = Path(InFolder(child ? "child1.pdf" : "child0.pdf"));
        const NLM_SavePdfBlock save = {.size = sizeof save, .pdf = &pdf, .path = &path};
        EXPECT(NLM_W_NO_FLATTENING, NLM_Initialize(&block));
        EXPECT(NLM_OK, OpenPdf(InFolder("a.pdf"), NULL, &pdf));
        EXPECT(NLM_OK, NLM_SavePdf(&save));
        EXPECT(NLM_OK, NLM_Finalize());
      }
      /* _exit does not flush stdout, so that is done here. It reports a comparison and not the
         count because an exit status keeps eight bits: 256 failures would read as 0. */
      fflush(stdout);
      _exit(failures > 0);
    }
  }
  while (wait(&status) > 0) EXPECT(0, status);
}

/* Whoever ends without stopping the library leaves nothing behind, and takes nothing that another process made. */
static void TestEnds(void) {
  const NLM_FilePath temporary = Path(InFolder("work"));
  const NLM_InitializeBlock block = {.size = sizeof block, .temporaryFolder = &temporary};
  int stops;
  EXPECT(0, Run("test \"$(ls work)\" = mine"));
  /* Leaves by exit and not by _exit, so that exit handlers run; they are the only chance to clear
     the work folder when nobody calls the stop. */
  if (fork() == 0) exit(NLM_Initialize(&block) != NLM_W_NO_FLATTENING);
  EXPECT(0, WaitForChild());
  EXPECT(0, Run("test \"$(ls work)\" = mine"));

  EXPECT(NLM_W_NO_FLATTENING, NLM_Initialize(&block));
  for (stops = 0; stops < 2; ++stops) {
    /* These children inherit a started library. Neither a plain exit nor a stop in them may remove
       the folder that the parent still uses. */
    if (fork() == 0) exit(stops ? NLM_Finalize() : 0);
    EXPECT(0, WaitForChild());
    EXPECT(0, Run("test -d work/LumarinLibraryTempFolder_*"));
  }
  EXPECT(0, Run("rm -r work/Lumarin*")); /* some machines tidy up */
  EXPECT(NLM_OK, NLM_Finalize());

  if (fork() == 0) { /* "main" asked for the stop before the library made anything of its own */
    /* Set after the fork, so the parent keeps 0. Exit handlers run in reverse order of
       registration, so StopLate, registered first in main, runs after any that the start adds. */
    stopsLate = 1;
    exit(NLM_Initialize(&block) != NLM_W_NO_FLATTENING);
  }
  EXPECT(0, WaitForChild());
  EXPECT(0, Run("test \"$(ls work)\" = mine"));
}

int main(void) {
  atexit(StopLate);
  MakeFolder();
  TestCallsWithoutStart();
  TestRounds();
  TestFolders();
  TestProcesses();
  TestEnds();
  return Finish();
}
