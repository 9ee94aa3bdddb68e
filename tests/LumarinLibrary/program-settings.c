/* Configurations, their settings by key, colour management and preferences. */
#include "tests/LumarinLibrary/host.h"

/* Runs the library's configuration calls against tables of input and expected result. The shared
   handle config is made in main and passes through the tests in turn, so what one leaves set is
   what the next finds: TestCopies clones workflow values that TestSettings put there, and
   TestLanguages closes the handle and makes a new one for TestColors. SetText and SetPath write to
   that handle and return the result code for EXPECT. DescribeFailure fails on purpose to learn in
   which language errors are described. */
static NLM_ConfigHandle config = NULL;

static int32_t SetText(int32_t key, const char *text) {
  const NLM_String value = {sizeof value, text, NLM_ENCODING_UTF8};
  return NLM_SetStringToSetting(&config, key, &value);
}

static int32_t SetPath(int32_t key, const char *path) {
  const NLM_FilePath value = Path(path);
  return NLM_SetFilePathToSetting(&config, key, &value);
}

/* Sends the rows to the shared configuration in table order. Accepted rows stay in force, and
   TestCopies later expects the start workflow set here. */
static void TestSettings(void) {
  static const struct {
    int32_t key;
    int32_t value;
    /* Two kinds of refusal are told apart: unit 6 is a bad argument, but an unknown workflow, or a
       key this call does not take, such as 0, is a bad enum value. */
    int32_t result;
  } kNumbers[] = {
      {NLM_SETTING_UNIT, 0, NLM_E_ARGUMENT},
      {NLM_SETTING_UNIT, 6, NLM_E_ARGUMENT},
      {NLM_SETTING_UNIT, NLM_UNIT_MILLIMETRE, NLM_OK},
      {NLM_SETTING_WORKFLOW, 4000032, NLM_E_ENUM_VALUE},
      {NLM_SETTING_WORKFLOW, NLM_WORKFLOW_START, NLM_OK},
      {NLM_SETTING_WORKFLOW_SWITCH, 1, NLM_E_ENUM_VALUE},
      {NLM_SETTING_WORKFLOW_SWITCH, NLM_WORKFLOW_ON, NLM_OK},
      {NLM_SETTING_STATUS_PORT, -5, NLM_OK},
      {NLM_SETTING_STATUS_TIMEOUT, 0, NLM_OK},
      {NLM_SETTING_REPORT_ITEMS, -1, NLM_OK},
      {NLM_SETTING_REMOVE_MUTATORS, NLM_KIND_PROFILE, NLM_OK},
      {NLM_SETTING_REMOVE_MUTATORS, NLM_KIND_MUTATOR, NLM_E_ENUM_VALUE},
      {NLM_SETTING_REMOVE_VARIABLE_SET, 0, NLM_OK},
      {NLM_SETTING_REMOVE_VARIABLE_SET, 1, NLM_E_ARGUMENT},
      {NLM_SETTING_FONT_SERVICE_TOKEN, 1, NLM_E_ENUM_VALUE},
      {0, 1, NLM_E_ENUM_VALUE},
  };
  static const struct {
    int32_t key;
    const char *path;
    /* The same path fares differently by key: "/missing" is refused as a font folder to add, yet
       passes as a system font folder and as a folder to remove. */
    int32_t result;
  } kPaths[] = {
      {NLM_SETTING_ADD_FONT_FOLDER, "fonts", NLM_E_NO_FOLDER},
      {NLM_SETTING_ADD_FONT_FOLDER, "/missing", NLM_E_NO_FOLDER},
      {NLM_SETTING_ADD_FONT_FOLDER, "/tmp", NLM_OK},
      {NLM_SETTING_REMOVE_FONT_FOLDER, "/missing", NLM_OK},
      {NLM_SETTING_ADD_SYSTEM_FONT_FOLDER, "fonts", NLM_E_NO_FOLDER},
      {NLM_SETTING_ADD_SYSTEM_FONT_FOLDER, "", NLM_E_NO_FOLDER},
      {NLM_SETTING_ADD_SYSTEM_FONT_FOLDER, "/missing", NLM_OK},
      {NLM_SETTING_REPORT_TEMPLATE, "/tmp", NLM_E_NO_FILE},
      {NLM_SETTING_REPORT_TEMPLATE, "", NLM_E_NO_FILE},
      {NLM_SETTING_REPORT_TEMPLATE, "/etc/passwd", NLM_OK},
      {NLM_SETTING_ADD_MUTATOR, "/tmp", NLM_E_NO_FILE},
      {NLM_SETTING_ADD_MUTATOR, "/etc/passwd", NLM_E_ARGUMENT},
      {NLM_SETTING_VARIABLE_SET, "a.nvs", NLM_E_NO_FILE},
      {NLM_SETTING_UNIT, "/tmp", NLM_E_ENUM_VALUE},
  };
  /* Each is wrong in one way only, so the result must name that fault: four bytes too many, or the
     right size with an encoding that must be refused. */
  const NLM_String wrongSize = {sizeof wrongSize + 4, "a", NLM_ENCODING_UTF8},
                   wrongEncoding = {sizeof wrongSize, "a", 7};
  size_t i;
  for (i = 0; i < sizeof kNumbers / sizeof kNumbers[0]; ++i) {
    EXPECT(kNumbers[i].result, NLM_SetLongToSetting(&config, kNumbers[i].key, kNumbers[i].value));
  }
  for (i = 0; i < sizeof kPaths / sizeof kPaths[0]; ++i)
    EXPECT(kPaths[i].result, SetPath(kPaths[i].key, kPaths[i].path));
  /* Works only while the keys from logon name to message are consecutive numbers that all take
     text. */
  for (i = NLM_SETTING_LOGON_NAME; i <= NLM_SETTING_MESSAGE; ++i) EXPECT(NLM_OK, SetText((int32_t)i, "text"));
  EXPECT(NLM_OK, SetText(NLM_SETTING_HELP_LINK, NULL));
  EXPECT(NLM_E_ENUM_VALUE, SetText(NLM_SETTING_UNIT, "mm"));
  EXPECT(NLM_E_NO_LANGUAGE_FILE, SetText(NLM_SETTING_LANGUAGE, "xxXX"));
  EXPECT(NLM_E_ARGUMENT, NLM_SetStringToSetting(&config, NLM_SETTING_CITY, NULL));
  EXPECT(NLM_E_BLOCK_SIZE, NLM_SetStringToSetting(&config, NLM_SETTING_CITY, &wrongSize));
  EXPECT(NLM_E_ENCODING, NLM_SetStringToSetting(&config, NLM_SETTING_CITY, &wrongEncoding));
  EXPECT(NLM_OK, NLM_FontRemoveAllCustomFolders(&config));
  EXPECT(NLM_E_HANDLE, NLM_FontRemoveAllCustomFolders(NULL));
  EXPECT(NLM_OK, NLM_FontAddDefaultSystemFontFolders());
  EXPECT(NLM_OK, NLM_FontRemoveDefaultSystemFolders());
}

/* Reads the workflow back and compares every part of it. The on state is no parameter because it
   follows from the workflow: start must read as on, stop and keep as off. */
static void ExpectWorkflow(const NLM_ConfigHandle *configuration, int32_t workflow, int32_t flag,
                           const char *expected) {
  char text[16] = "";
  NLM_Text buffer = {sizeof buffer, text, sizeof text};
  NLM_WorkflowBlock block = {.size = sizeof block, .encoding = NLM_ENCODING_UTF8, .text = &buffer};
  EXPECT(NLM_OK, NLM_GetVeltraceWFParams(configuration, &block));
  EXPECT(workflow, block.workflow);
  EXPECT(flag, block.flag);
  EXPECT(workflow == NLM_WORKFLOW_START ? NLM_WORKFLOW_ON : NLM_WORKFLOW_OFF, block.isOn);
  EXPECT_TEXT(expected, text);
}

/* Follows the settings above. */
static void TestCopies(void) {
  NLM_ConfigHandle copy = NULL, closed, none = NULL;
  EXPECT(NLM_OK, NLM_SetBoolToSetting(&config, NLM_SETTING_WORKFLOW_FLAG, 1));
  EXPECT(NLM_E_ENUM_VALUE, NLM_SetBoolToSetting(&config, NLM_SETTING_UNIT, 1));
  EXPECT(NLM_OK, SetText(NLM_SETTING_WORKFLOW_TEXT, "job 7"));
  /* Taken while the workflow is start with flag 1 and "job 7". Stopping the original must then
     clear its own flag and text and leave those of the clone alone. */
  EXPECT(NLM_OK, NLM_CloneConfiguration(&config, &copy));
  EXPECT(NLM_OK, NLM_StopVeltraceWF(&config));
  ExpectWorkflow(&config, NLM_WORKFLOW_STOP, 0, "");
  ExpectWorkflow(&copy, NLM_WORKFLOW_START, 1, "job 7");
  EXPECT(NLM_OK, NLM_SetBoolToSetting(&copy, NLM_SETTING_WORKFLOW_FLAG, 2)); /* only 1 is on */
  ExpectWorkflow(&copy, NLM_WORKFLOW_START, 0, "job 7");
  EXPECT(NLM_OK, NLM_SetVeltraceWFDefaultParams(&copy));
  ExpectWorkflow(&copy, NLM_WORKFLOW_KEEP, 0, "");

  /* Closing sets the caller's variable to null, so the old value is saved first; otherwise the
     check below would pass a null handle and not a stale one. */
  closed = copy;
  EXPECT(NLM_OK, NLM_CloseConfiguration(&copy));
  EXPECT(1, copy == NULL);
  EXPECT(NLM_E_HANDLE, NLM_SetAsCurrentConfiguration(&closed));
  EXPECT(NLM_E_HANDLE, NLM_CloseConfiguration(&none));
  EXPECT(NLM_E_HANDLE, NLM_CloneConfiguration(NULL, &copy));
  EXPECT(NLM_E_ARGUMENT, NLM_CloneConfiguration(&config, NULL));
  EXPECT(NLM_E_ARGUMENT, NLM_CreateConfiguration(NULL));
}

/* Provokes an argument error and returns its description in the language now in force. The text
   lives in one static buffer, so a result lasts only until the next call. The library is offered
   255 of the 256 bytes, which keeps the last one zero as terminator. */
static const char *DescribeFailure(void) {
  static char text[256];
  NLM_Text buffer = {sizeof buffer, text, sizeof text - 1};
  const NLM_LastErrorBlock block = {sizeof block, &buffer, NULL, NLM_ENCODING_UTF8};
  EXPECT(NLM_E_ARGUMENT, NLM_CreateConfiguration(NULL));
  EXPECT(NLM_OK, NLM_GetLastErrorDescription(&block));
  return text;
}

/* The current configuration alone decides. */
static void TestLanguages(void) {
  NLM_ConfigHandle english = NULL;
  EXPECT(NLM_OK, NLM_CreateConfiguration(&english));
  /* config is not the current configuration yet, so its language must not show in the description. */
  EXPECT(NLM_OK, SetText(NLM_SETTING_LANGUAGE, "frFR"));
  EXPECT(0, strcmp(DescribeFailure(), "Faux.") == 0);
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&config));
  EXPECT_TEXT("Faux.", DescribeFailure());
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&english));
  EXPECT(0, strcmp(DescribeFailure(), "Faux.") == 0);
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&config));
  /* config is current now, so a new language counts at once, without making it current again. */
  EXPECT(NLM_OK, SetText(NLM_SETTING_LANGUAGE, "enUS"));
  EXPECT(0, strcmp(DescribeFailure(), "Faux.") == 0);
  EXPECT(NLM_OK, SetText(NLM_SETTING_LANGUAGE, "frFR"));
  /* The language outlives its configuration: after the close, descriptions are still French. The
     close also leaves config null, hence the new one for the tests that follow. */
  EXPECT(NLM_OK, NLM_CloseConfiguration(&config));
  EXPECT_TEXT("Faux.", DescribeFailure());
  EXPECT(NLM_OK, NLM_CreateConfiguration(&config));
}

static void TestColors(void) {
  const NLM_FilePath none = Path(""), missing = Path("/missing.icc"), text = Path("/etc/passwd");
  const NLM_FilePath rgb = Path("/usr/share/color/icc/sRGB.icc");
  const int32_t size = sizeof(NLM_ICCProfiles);
  /* An empty path is accepted as no profile, whereas the null pointer in incomplete is an argument
     error. good has the RGB file in its second slot; wrongColors has it in the third and must be
     refused for its colours, even though its first path names no file. */
  const NLM_ICCProfiles good = {size, &none, &rgb, &none, &none}, wrongColors = {size, &missing, &none, &rgb, &none};
  const NLM_ICCProfiles noProfile = {size, &none, &text, &none, &none}, noFile = {size, &none, &none, &none, &missing};
  const NLM_ICCProfiles incomplete = {size, &none, &none, &none, NULL};
  /* first is the length of a shorter block that ends before engine. With it, engine 3 and the
     trailing 1 go unnoticed; with the full length, either one alone draws the warning about
     ignored parameters. */
  const int32_t all = sizeof(NLM_ColorManagementBlock), first = offsetof(NLM_ColorManagementBlock, engine);
  /* Not static, because the rows hold addresses of local profiles. Object number 7 passes while
     the third field is 0 and is refused once it is 1. The second set of profiles may be null if
     the fifth field is 1, but not if it is 0. An unknown intent or engine gives a warning, not an
     error. */
  const struct {
    NLM_ColorManagementBlock block;
    int32_t result;
  } kCalls[] = {
      {{.size = all, .objects = 7}, NLM_OK}, /* switched off */
      {{.size = all - 8, .objects = 3}, NLM_E_BLOCK_SIZE},
      {{all, 7, 1, &good, 1, NULL, NLM_INTENT_OBJECT, 0, 0, 0, 0}, NLM_E_ENUM_VALUE},
      {{all, 3, 1, &good, 1, NULL, NLM_INTENT_OBJECT, 0, 1, 1, 1}, NLM_OK},
      {{all, 3, 1, &good, 0, NULL, NLM_INTENT_OBJECT, 0, 0, 0, 0}, NLM_E_ARGUMENT},
      {{all, 3, 1, &good, 0, &good, 7, 0, 0, 0, 0}, NLM_W_RENDERING_INTENT},
      {{all, 1, 1, &good, 0, &good, NLM_INTENT_PERCEPTUAL, 6, 0, 0, 0}, NLM_W_COLOR_ENGINE},
      {{all, 2, 1, &good, 0, &good, NLM_INTENT_PERCEPTUAL, 3, 0, 0, 0}, NLM_W_PARAMETERS_IGNORED},
      {{all, 2, 1, &good, 0, &good, NLM_INTENT_PERCEPTUAL, 0, 0, 0, 1}, NLM_W_PARAMETERS_IGNORED},
      {{first, 2, 1, &good, 0, &good, NLM_INTENT_PERCEPTUAL, 3, 0, 0, 1}, NLM_OK},
      {{all, 3, 1, &wrongColors, 1, NULL, NLM_INTENT_OBJECT, 0, 0, 0, 0}, NLM_E_ICC_COLOR_TYPE},
      {{all, 3, 1, &noProfile, 1, NULL, NLM_INTENT_OBJECT, 0, 0, 0, 0}, NLM_E_NO_ICC_PROFILE},
      {{all, 3, 1, &good, 0, &noFile, NLM_INTENT_OBJECT, 0, 0, 0, 0}, NLM_E_NO_FILE},
      {{all, 3, 1, &incomplete, 1, NULL, NLM_INTENT_OBJECT, 0, 0, 0, 0}, NLM_E_ARGUMENT},
  };
  int32_t engines[8] = {77, 77};
  NLM_ColorEnginesBlock available = {sizeof available, 0, NULL};
  size_t i;
  for (i = 0; i < sizeof kCalls / sizeof kCalls[0]; ++i) {
    EXPECT(kCalls[i].result, NLM_ConfigureColorManagement(&config, &kCalls[i].block));
  }
  EXPECT(NLM_E_HANDLE, NLM_ConfigureColorManagement(NULL, &kCalls[0].block));

  /* Without an array the call only counts. Otherwise count is the room on entry and the number
     found on return: 2 is refused for three engines, with the 77 still in place, and 8 comes back
     as 3. */
  EXPECT(NLM_OK, NLM_GetAvailableCMMs(&available));
  EXPECT(3, available.count);
  available.engines = engines;
  available.count = 2;
  EXPECT(NLM_E_ARRAY_TOO_SMALL, NLM_GetAvailableCMMs(&available));
  EXPECT(77, engines[0]);
  available.count = 8;
  EXPECT(NLM_OK, NLM_GetAvailableCMMs(&available));
  EXPECT(3, available.count);
  EXPECT(NLM_ENGINE_BUILT_IN, engines[0]);
  EXPECT(NLM_ENGINE_LITTLE_CMS, engines[1]);
  EXPECT(NLM_ENGINE_SYSTEM, engines[2]);
}

static void TestPreferences(void) {
  const NLM_Text section = Bytes("Section"), key = Bytes("Key"), wrong = {sizeof wrong, NULL, -1};
  const NLM_String value = {sizeof value, "value", NLM_ENCODING_UTF8}, wrongValue = {sizeof value, "value", 1};
  const int32_t size = sizeof(NLM_PreferenceBlock);
  /* The first row is complete; each of the others spoils one thing, so its result can be traced to
     that. */
  const struct {
    NLM_PreferenceBlock block;
    int32_t result;
  } kCalls[] = {{{size, &section, &key, &value}, NLM_OK},
                {{size - 4, &section, &key, &value}, NLM_E_BLOCK_SIZE},
                {{size, &section, NULL, &value}, NLM_E_ARGUMENT},
                {{size, &wrong, &key, &value}, NLM_E_ARGUMENT},
                {{size, &section, &key, &wrongValue}, NLM_E_ENCODING}};
  const NLM_FilePath missing = Path(InFolder("missing.prefs"));
  const NLM_PreferenceFileBlock file = {sizeof file, &missing};
  size_t i;
  for (i = 0; i < sizeof kCalls / sizeof kCalls[0]; ++i) {
    EXPECT(kCalls[i].result, NLM_SetSystemPreference(&kCalls[i].block));
  }
  EXPECT(NLM_E_NO_FILE, NLM_SetSystemPreferencesFilePath(&file));
}

int main(void) {
  const NLM_FilePath languages = Path(folder);
  const NLM_ResourceBlock resources = {.size = sizeof resources, .languageFolder = &languages};
  const NLM_InitializeBlock start = {.size = sizeof start, .resources = &resources};
  MakeFolder();
  /* The doubled backslashes leave \n for the shell's printf to turn into line breaks. French gets
     this one string, so "Faux." in a description shows that it was read from here. */
  Run("printf 'StringTable frFR UTF8Encoding\\nString 10002201, \"Faux.\"\\nEndStringTable\\n' > VL4000FRFR.lng");
  EXPECT(NLM_E_NOT_INITIALIZED, NLM_CreateConfiguration(&config));
  /* Warnings are let through: only codes from NLM_FIRST_ERROR on count as failures. */
  EXPECT(1, NLM_Initialize(&start) < NLM_FIRST_ERROR);
  EXPECT(NLM_OK, NLM_CreateConfiguration(&config));
  TestSettings();
  TestCopies();
  TestLanguages();
  TestColors();
  TestPreferences();
  /* Leaves French in force and config open across the stop, so that the description after the
     second start would show a language that had survived. */
  EXPECT(NLM_OK, SetText(NLM_SETTING_LANGUAGE, "frFR"));
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&config));
  EXPECT(NLM_OK, NLM_Finalize());
  EXPECT(1, NLM_Initialize(&start) < NLM_FIRST_ERROR); /* as if nothing had been */
  EXPECT(0, strcmp(DescribeFailure(), "Faux.") == 0);
  EXPECT(NLM_OK, NLM_Finalize());
  return Finish();
}
