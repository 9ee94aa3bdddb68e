/* Every function with what no program should give it, before the start, while the library runs and after the stop. */
#include "tests/LumarinLibrary/host.h"

/* Null before the first start, and after a stop still the handle that was valid until then. The
   four functions below pass it on, so it must be alive when the library runs, or their refusals
   would be about the handle and not the block. */
static NLM_ConfigHandle config;

/* Function, its block, and the result for a block that is all zero but for its size. */
#define BLOCK_FUNCTIONS(F)                                                     \
  F(NLM_GetSupportedLanguages, NLM_LanguagesBlock, NLM_E_ARGUMENT)             \
  F(NLM_GetLastErrorDescription, NLM_LastErrorBlock, NLM_OK)                   \
  F(NLM_SetAssertCallback, NLM_AssertBlock, NLM_E_NO_CALLBACK)                 \
  F(NLM_CreatePdfHandle, NLM_CreatePdfBlock, NLM_E_ARGUMENT)                   \
  F(NLM_GetDocumentInfo, NLM_DocumentInfoBlock, NLM_E_ARGUMENT)                \
  F(NLM_SavePdf, NLM_SavePdfBlock, NLM_E_HANDLE)                               \
  F(NLM_CreateReportHandle, NLM_CreateReportBlock, NLM_E_ARGUMENT)             \
  F(NLM_GetReportTemplateInfo, NLM_ReportTemplateBlock, NLM_E_ARGUMENT)        \
  F(NLM_RegisterProgressCallback, NLM_ProgressBlock, NLM_E_NO_CALLBACK)        \
  F(NLM_RegisterCallback, NLM_CallbackBlock, NLM_E_NO_CALLBACK)                \
  F(NLM_CreateIterator, NLM_CreateIteratorBlock, NLM_E_ENUM_VALUE)             \
  F(NLM_StartIteratorFolder, NLM_StartFolderBlock, NLM_E_ARGUMENT)             \
  F(NLM_StartIteratorDatabase, NLM_StartDatabaseBlock, NLM_E_ENUM_VALUE)       \
  F(NLM_StartIteratorMutator, NLM_StartDatabaseBlock, NLM_E_ENUM_VALUE)        \
  F(NLM_QueryType, NLM_QueryTypeBlock, NLM_E_HANDLE)                           \
  F(NLM_GetIteratorPath, NLM_IteratorPathBlock, NLM_E_HANDLE)                  \
  F(NLM_CreateDocumentHandleFromIterator, NLM_OpenCurrentBlock, NLM_E_HANDLE)  \
  F(NLM_GetAvailableCMMs, NLM_ColorEnginesBlock, NLM_OK)                       \
  F(NLM_SetSystemPreference, NLM_PreferenceBlock, NLM_E_ARGUMENT)              \
  F(NLM_SetSystemPreferencesFilePath, NLM_PreferenceFileBlock, NLM_E_ARGUMENT) \
  F(GetWorkflow, NLM_WorkflowBlock, NLM_E_ENCODING)                            \
  F(ConfigureColors, NLM_ColorManagementBlock, NLM_OK)                         \
  F(SetString, NLM_String, NLM_E_ENCODING)                                     \
  F(SetPath, NLM_FilePath, NLM_E_NO_FOLDER)

/* These four take a handle before the block. Wrapped like this they have the shape of the others
   and fit in the same table. */
static int32_t GetWorkflow(NLM_WorkflowBlock *block) { return NLM_GetVeltraceWFParams(&config, block); }
static int32_t ConfigureColors(NLM_ColorManagementBlock *block) { return NLM_ConfigureColorManagement(&config, block); }
static int32_t SetString(NLM_String *block) { return NLM_SetStringToSetting(&config, NLM_SETTING_CITY, block); }
static int32_t SetPath(NLM_FilePath *block) {
  return NLM_SetFilePathToSetting(&config, NLM_SETTING_ADD_FONT_FOLDER, block);
}

/* Makes a function for each row that takes a void pointer. Calling the library through a function
   pointer of another type would be undefined in C, so the conversion happens inside a real call. */
#define CALLER(function, Block, result) \
  static int32_t Call##function(void *block) { return function(block); }
BLOCK_FUNCTIONS(CALLER)

static const struct {
  /* The rows come from the same list as the callers, so a new function needs just one new line
     there. The size is taken from the type and follows the header when a block grows. */
  const char *name;
  int32_t (*call)(void *block);
  int32_t size;
  int32_t result;
} kFunctions[] = {
#define ROW(function, Block, result) {#function, Call##function, sizeof(Block), result},
    BLOCK_FUNCTIONS(ROW)};

/* Expect reads this to know which results to hope for. Start and Stop keep it in step with the
   library. */
static int isStarted = 0;

static void Expect(const char *name, const char *with, int32_t expected, int32_t result) {
  /* Whatever is wrong with the arguments, a library that is not running must say so first. This
     lets TestAll run unchanged before the start and after the stop. */
  if (!isStarted) expected = NLM_E_NOT_INITIALIZED;
  if (result == expected) return;
  printf("%s with %s is %d, not %d\n", name, with, (int)result, (int)expected);
  ++failures;
}

/* In no more memory than the size says, or than the size field takes. */
static int32_t CallWithSize(int32_t (*call)(void *block), int32_t size) {
  /* A function that reads past the size it was told leaves this memory, which a memory checker can
     see. The size field alone takes 4 bytes, so a size of 0 or below gets those. */
  int32_t *block = calloc(size > 4 ? (size_t)size : 4, 1), result;
  *block = size;
  result = call(block);
  free(block);
  return result;
}

static void TestBlocks(void) {
  size_t i, k;
  for (i = 0; i < sizeof kFunctions / sizeof kFunctions[0]; ++i) {
    /* For a block of 24 bytes these are -24, 0, 4, 23 and 28. A size has to fit exactly: one that
       is too large is refused as well. */
    const int32_t size = kFunctions[i].size, wrong[] = {-size, 0, 4, size - 1, size + 4};
    Expect(kFunctions[i].name, "null", NLM_E_ARGUMENT, kFunctions[i].call(NULL));
    /* The size is right here, so the result tells which member the function misses first, or that
       it can do with zeros. */
    Expect(kFunctions[i].name, "zeros", kFunctions[i].result, CallWithSize(kFunctions[i].call, size));
    for (k = 0; k < sizeof wrong / sizeof wrong[0]; ++k) {
      Expect(kFunctions[i].name, "a wrong size", NLM_E_BLOCK_SIZE, CallWithSize(kFunctions[i].call, wrong[k]));
    }
  }
}

/* Each function that takes a handle, with the address of a variable that holds none of its kind. */
#define EXPECT_REFUSAL(expected, call) Expect(#call, with, expected, call)

/* EXPECT_REFUSAL takes the word "with" from the function it stands in, so each function that uses
   it needs a parameter of that name. The variable must not hold a living document or report, as
   the last two calls would close it. */
static void TestDocumentHandle(const char *with, void *variable) {
  NLM_PageCountBlock pages = {sizeof pages, variable, 0};
  NLM_DocumentInfoBlock info = {.size = sizeof info, .pdf = variable, .encoding = NLM_ENCODING_UTF8};
  const NLM_FilePath path = Path("");
  const NLM_SavePdfBlock save = {.size = sizeof save, .pdf = variable, .path = &path};
  EXPECT_REFUSAL(NLM_E_ARGUMENT, NLM_GetPageCount(&pages));
  EXPECT_REFUSAL(NLM_E_ARGUMENT, NLM_GetDocumentInfo(&info));
  /* Saving is the one call here that tells a missing variable from a variable with a wrong handle. */
  EXPECT_REFUSAL(variable ? NLM_E_ARGUMENT : NLM_E_HANDLE, NLM_SavePdf(&save));
  EXPECT_REFUSAL(NLM_E_ARGUMENT, NLM_DeletePdfHandle(variable));
  EXPECT_REFUSAL(NLM_E_ARGUMENT, NLM_DeleteReportHandle(variable));
}

/* The result depends on the variable: NLM_E_HANDLE for none or a dead handle, NLM_E_ARGUMENT for a
   living one of another kind. */
static void TestConfigHandle(const char *with, void *variable, int32_t result) {
  NLM_ConfigHandle copy = NULL;
  const NLM_FilePath path = Path(folder);
  const NLM_String text = {sizeof text, "a", NLM_ENCODING_UTF8};
  const NLM_ColorManagementBlock colors = {.size = sizeof colors};
  EXPECT_REFUSAL(result, NLM_CloneConfiguration(variable, &copy));
  EXPECT_REFUSAL(result, NLM_SetAsCurrentConfiguration(variable));
  EXPECT_REFUSAL(result, NLM_SetLongToSetting(variable, NLM_SETTING_UNIT, 1));
  EXPECT_REFUSAL(result, NLM_SetBoolToSetting(variable, NLM_SETTING_WORKFLOW_FLAG, 1));
  EXPECT_REFUSAL(result, NLM_SetStringToSetting(variable, NLM_SETTING_CITY, &text));
  EXPECT_REFUSAL(result, NLM_SetFilePathToSetting(variable, NLM_SETTING_ADD_SYSTEM_FONT_FOLDER, &path));
  EXPECT_REFUSAL(result, NLM_FontRemoveAllCustomFolders(variable));
  /* The block is missing too, yet a dead handle has to give NLM_E_HANDLE: the handle is looked at
     first. */
  EXPECT_REFUSAL(result, NLM_GetVeltraceWFParams(variable, NULL));
  EXPECT_REFUSAL(result, NLM_StopVeltraceWF(variable));
  EXPECT_REFUSAL(result, NLM_SetVeltraceWFDefaultParams(variable));
  EXPECT_REFUSAL(result, NLM_ConfigureColorManagement(variable, &colors));
  EXPECT_REFUSAL(result, NLM_CloseConfiguration(variable));
}

static void TestIteratorHandle(const char *with, void *variable, int32_t result) {
  const NLM_FilePath path = Path(folder);
  const NLM_StartFolderBlock start = {sizeof start, &path, NLM_KIND_PDF, variable};
  const NLM_StartDatabaseBlock database = {sizeof database, NLM_DATABASE_PROFILES, variable};
  NLM_QueryTypeBlock type = {sizeof type, variable, 0};
  /* There is no text here and no document in the next block. Neither may be noticed before the
     handle. */
  const NLM_IteratorPathBlock current = {sizeof current, variable, NLM_ENCODING_UTF8, NULL};
  NLM_OpenCurrentBlock open = {.size = sizeof open, .iterator = variable};
  EXPECT_REFUSAL(result, NLM_StartIteratorFolder(&start));
  EXPECT_REFUSAL(result, NLM_StartIteratorDatabase(&database));
  EXPECT_REFUSAL(result, NLM_StartIteratorMutator(&database));
  EXPECT_REFUSAL(result, NLM_NextIterator(variable));
  EXPECT_REFUSAL(result, NLM_QueryType(&type));
  EXPECT_REFUSAL(result, NLM_GetIteratorPath(&current));
  EXPECT_REFUSAL(result, NLM_CreateDocumentHandleFromIterator(&open));
  EXPECT_REFUSAL(result, NLM_EndIterator(variable));
}

/* For null, forged and outdated handles. The document functions have fixed results, so they need
   no third argument. */
static void TestDeadHandle(const char *with, void *variable) {
  TestDocumentHandle(with, variable);
  TestConfigHandle(with, variable, NLM_E_HANDLE);
  TestIteratorHandle(with, variable, NLM_E_HANDLE);
}

static void TestAll(void) {
  /* The forged handle is its own address: not null, and readable when followed, but nothing that
     the library gave out. */
  void *none = NULL, *forged = &forged;
  TestBlocks();
  TestDeadHandle("null", NULL);
  TestDeadHandle("a null handle", &none);
  TestDeadHandle("a forged handle", &forged);
  /* EXPECT and not Expect, as the answer is the same whether the library runs or not. */
  EXPECT(NLM_E_NOT_IMPLEMENTED, NLM_FlattenTransparency());
}

static void Start(void) {
  /* Set before anything else is expected, and left at 0 if the start fails. */
  isStarted = NLM_Initialize(NULL) < NLM_FIRST_ERROR;
  EXPECT(NLM_OK, NLM_CreateConfiguration(&config));
}

/* The configuration is left open, and config keeps its old value. main relies on that to have a
   handle from an earlier start. */
static void Stop(void) {
  EXPECT(NLM_OK, NLM_Finalize());
  isStarted = 0;
}

int main(void) {
  NLM_PdfHandle pdf = NULL;
  NLM_IteratorHandle iterator = NULL;
  NLM_ConfigHandle old;
  const NLM_CreateIteratorBlock create = {sizeof create, 1, &iterator};
  MakeFolder();
  WritePdf("a.pdf", "");
  TestAll();

  Start();
  TestAll();
  EXPECT(NLM_OK, OpenPdf(InFolder("a.pdf"), NULL, &pdf));
  EXPECT(NLM_OK, NLM_CreateIterator(&create));
  /* From here on living handles go to functions for another kind. None of these calls may close or
     change them, as later lines use them again. */
  TestDocumentHandle("a configuration", &config);
  TestDocumentHandle("an iterator", &iterator);
  TestConfigHandle("a document", &pdf, NLM_E_ARGUMENT);
  TestConfigHandle("an iterator", &iterator, NLM_E_ARGUMENT);
  TestIteratorHandle("a document", &pdf, NLM_E_ARGUMENT);
  TestIteratorHandle("a configuration", &config, NLM_E_ARGUMENT);
  /* The document has survived being taken for an iterator and a configuration. */
  EXPECT(2, CountPages(pdf));
  /* The second start overwrites config, so the old handle is kept aside. The variables pdf and
     iterator are not touched and hold theirs anyway. */
  old = config;
  Stop();
  TestAll();

  Start();
  /* The library runs again, so these calls get as far as looking at the handle. One from the last
     start must not pass for a new one. */
  TestDeadHandle("a document of the last start", &pdf);
  TestDeadHandle("an iterator of the last start", &iterator);
  TestDeadHandle("a configuration of the last start", &old);
  Stop();
  return Finish();
}
