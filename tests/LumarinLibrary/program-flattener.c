/* The flattening library: found, started, told about, stopped. */
#include "tests/LumarinLibrary/host.h"

static int32_t SetText(const NLM_ConfigHandle *config, int32_t setting, const char *text) {
  const NLM_String value = {sizeof value, text, NLM_ENCODING_UTF8};
  return NLM_SetStringToSetting(config, setting, &value);
}

/* It hears who works with the current configuration, at once when that changes. */
static void TestNames(void) {
  NLM_ConfigHandle config = NULL;
  int32_t setting;
  EXPECT(NLM_OK, NLM_CreateConfiguration(&config));
  for (setting = NLM_SETTING_LOGON_NAME; setting <= NLM_SETTING_MESSAGE; ++setting) {
    const char text[] = {(char)('a' + setting - NLM_SETTING_LOGON_NAME), '\0'};
    EXPECT(NLM_OK, SetText(&config, setting, text));
  }
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&config));
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&config));
  EXPECT(NLM_OK, SetText(&config, NLM_SETTING_USER_NAME, ""));
  setenv("FLATTENER_FAILS", "NLMF_SetSystemInfo", 1);
  EXPECT(5, SetText(&config, NLM_SETTING_LOGON_NAME, "ann"));
  /* The postal code comes last. */
  EXPECT(0, Run("printf 'SetPersonalInfo 96 d e f g h i k l m n j\\nSetSystemInfo 32 a b c\\n"
                "SetPersonalInfo 96 - e f g h i k l m n j\\nSetSystemInfo 32 ann b c\\n' | cmp - log && rm log"));
}

int main(void) {
  char report[20000];
  NLM_Text text = {sizeof text, report, sizeof report};
  const NLM_LibraryInfoBlock info = {sizeof info, NLM_ENCODING_UTF8, NULL, &text, 1};
  const NLM_FilePath library = Path(TEST_FLATTENER), missing = Path("/missing.so");
  const NLM_ProductBlock product = {.size = sizeof product, .encoding = NLM_ENCODING_UTF8, .name = "Press"};
  NLM_InitializeBlock block = {.size = sizeof block, .flatteningLibrary = &library, .product = &product};
  MakeFolder();
  setenv("FLATTENER_LOG", InFolder("log"), 1);

  EXPECT(1, NLM_Initialize(&block) < NLM_W_NO_FLATTENING);
  EXPECT(NLM_OK, NLM_GetLibraryInfo(&info));
  EXPECT(1, strstr(report, "Test Flattener 1.0") && strstr(report, TEST_FLATTENER));
  EXPECT(NLM_OK, NLM_Finalize());
  EXPECT(0, Run("printf 'Initialize 52 Press\\nFinalize\\n' | cmp - log && rm log"));

  EXPECT(1, NLM_Initialize(&block) < NLM_W_NO_FLATTENING);
  Run("rm log");
  TestNames();
  EXPECT(NLM_OK, NLM_Finalize());

  setenv("FLATTENER_FAILS", "NLMF_Initialize", 1);
  EXPECT(NLM_W_NO_FLATTENING, NLM_Initialize(&block));
  EXPECT(NLM_OK, NLM_Finalize());
  EXPECT(0, Run("test $(grep -c Finalize log) = 1"));

  block.flatteningLibrary = &missing; /* then the usual place, where there is none */
  EXPECT(NLM_W_NO_FLATTENING, NLM_Initialize(&block));
  EXPECT(NLM_OK, NLM_Finalize());
  return Finish();
}
