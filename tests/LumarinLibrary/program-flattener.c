/* The flattening library: found, started, told about, put to work, stopped. */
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
  /* Goes through the settings by number and gives each its own letter, from a for the logon name
     to n for the message, so the log shows which setting ended up where. */
  for (setting = NLM_SETTING_LOGON_NAME; setting <= NLM_SETTING_MESSAGE; ++setting) {
    const char text[] = {(char)('a' + setting - NLM_SETTING_LOGON_NAME), '\0'};
    EXPECT(NLM_OK, SetText(&config, setting, text));
  }
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&config));
  /* Setting the same configuration again is not passed on: the log below has no extra lines for
     it. */
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&config));
  /* Repeats only the call that carries this name, and an empty text arrives as none, "-" in the
     log. */
  EXPECT(NLM_OK, SetText(&config, NLM_SETTING_USER_NAME, ""));
  setenv("FLATTENER_FAILS", "NLMF_SetSystemInfo", 1);
  /* The flattening library's own error code comes back from the setting that caused the call. */
  EXPECT(5, SetText(&config, NLM_SETTING_LOGON_NAME, "ann"));
  /* The postal code comes last. */
  EXPECT(0, Run("printf 'SetPersonalInfo 96 d e f g h i k l m n j\\nSetSystemInfo 32 a b c\\n"
                "SetPersonalInfo 96 - e f g h i k l m n j\\nSetSystemInfo 32 ann b c\\n' | cmp - log && rm log"));
}

/* Flattening needs these colors in the current configuration. The profiles are read from the
   system's folder and must be installed there. */
static void ManageColors(const NLM_ConfigHandle *config) {
#define ICC "/usr/share/color/icc/"
  const NLM_FilePath gray = Path(ICC "Gray.icc"), rgb = Path(ICC "sRGB.icc"),
                     cmyk = Path(ICC "ghostscript/default_cmyk.icc"), lab = Path(ICC "LCMSLABI.ICM");
  const NLM_ICCProfiles profiles = {sizeof profiles, &gray, &rgb, &cmyk, &lab};
  const NLM_ColorManagementBlock colors = {sizeof colors,     NLM_COLOR_ALL,         1, &profiles, 1, NULL,
                                           NLM_INTENT_OBJECT, NLM_ENGINE_LITTLE_CMS, 0, 0,         1};
  EXPECT(NLM_OK, NLM_ConfigureColorManagement(config, &colors));
}

static void TestFlattening(int hasLibrary) {
  NLM_ConfigHandle config = NULL;
  NLM_PdfHandle pdf = NULL;
  NLM_ReportHandle report = NULL;
  const NLM_FlattenImages images = {sizeof images, 1, 0, 0, 8, 0, 0};
  const NLM_FlattenBlock block = {sizeof block, &pdf, &report, 100, 1200, 300, 1, 0, 1, 0, 1, 0, NULL, NULL};
  /* The mistakes add up in this copy, so the results also show the order of the checks: a wrong
     color target is reported before the images, and a settingA of 100.5 before both. */
  NLM_FlattenBlock wrong = block;
  const NLM_PageSelection all = {.size = sizeof all, .kind = NLM_PAGES_ALL};
  const NLM_ProcessBlock process = {sizeof process, &pdf, &report, &all, NULL};
  NLM_FilePath path;
  const NLM_Text user = Bytes("user");
  const NLM_Passwords passwords = {sizeof passwords, &user, NULL};
  /* Keeps the address of `path`, so assigning a new value to that variable redirects the saves
     that follow. */
  const NLM_SavePdfBlock save = {.size = sizeof save, .pdf = &pdf, .path = &path, .passwords = &passwords};
  Write("pdf a.pdf 1; cp a.pdf before.pdf; pdf flat.pdf 3; actions caps.nal \"$ROUND_CAPS\"");
  EXPECT(NLM_OK, OpenPdf(InFolder("a.pdf"), NULL, &pdf));
  wrong.images = &images;
  EXPECT(NLM_E_ARGUMENT, NLM_Flatten(&wrong));
  wrong.colorTarget = 6;
  EXPECT(NLM_E_ENUM_VALUE, NLM_Flatten(&wrong));
  wrong.settingA = 100.5;
  EXPECT(NLM_E_ARGUMENT, NLM_Flatten(&wrong));
  /* The block is fine, but no current configuration has color management yet. */
  EXPECT(NLM_E_COLOR_CONFIGURATION, NLM_Flatten(&block));
  NLM_CreateConfiguration(&config);
  path = Path(InFolder("caps.nal"));
  NLM_SetFilePathToSetting(&config, NLM_SETTING_ADD_MUTATOR, &path);
  ManageColors(&config);
  EXPECT(NLM_OK, NLM_SetAsCurrentConfiguration(&config));
  if (!hasLibrary) {
    /* This is reached only with colors configured, as their absence is reported first. The
       document stays open, and main expects NLM_Finalize to answer NLM_OK all the same. */
    EXPECT(NLM_E_NO_FLATTENING_LIBRARY, NLM_Flatten(&block));
    return;
  }

  /* Drops the lines logged so far, so that the log begins with the calls that flattening makes. */
  Run("rm log");
  setenv("FLAT", InFolder("flat.pdf"), 1);
  setenv("FLATTENER_DOES", "cat \"$FLAT\" > \"$FILE\"", 1);
  EXPECT(NLM_OK, NLM_Flatten(&block));
  /* The flattener is told a path that ends in a.pdf, yet the host's a.pdf stays the same, so it
     works on a copy of that name. The colors have to be set before Flatten is called. */
  EXPECT(0, Run("cmp a.pdf before.pdf && test \"$(cut -d' ' -f1 log | xargs)\" = 'SetWorkingSpace SetWorkingSpace "
                "SetWorkingSpace ConfigureColorManagement SetMakeVeltraceInfo Flatten' && "
                "head -1 log | grep -q ' 3 .*Gray.icc' && grep -q 'a.pdf 100 1200 300 1010 1$' log"));
  EXPECT(3, CountPages(pdf));
  EXPECT_TEXT("Removed transparency by flattening |", ListItems(report, NLM_GetFix));
  EXPECT(NLM_OK, NLM_Process(&process));
  /* Processing with the same report adds to it and keeps the entry from flattening. */
  EXPECT_TEXT("Removed transparency by flattening |Changed line cap (3x on pages 1-3)|", ListItems(report, NLM_GetFix));
  NLM_DeleteReportHandle(&report);
  /* A document with changes that are not saved yet is refused; after the save below flattening is
     tried again. */
  EXPECT(NLM_E_NOT_SAVED, NLM_Flatten(&block));
  path = Path(InFolder("b.pdf"));
  EXPECT(NLM_OK, NLM_SavePdf(&save));
  EXPECT(0, Run("test $(qpdf --password=user --show-npages b.pdf) = 3"));

  /* It takes the password that the document has by now. */
  setenv("FLATTENER_FAILS", "NLMF_Flatten", 1); /* and says that it changed nothing */
  EXPECT(NLM_E_FLATTENING, NLM_Flatten(&block));
  /* The report is made for a failure too, and says what could not be done. */
  EXPECT_TEXT("Could not remove transparency by flattening |", ListItems(report, NLM_GetFix));
  unsetenv("FLATTENER_FAILS");
  NLM_DeleteReportHandle(&report);
  NLM_DeletePdfHandle(&pdf);

  /* Saved without a path it takes the place of the host's file, unless that has changed meanwhile. */
  path = Path(InFolder("c.pdf"));
  Write("cp before.pdf c.pdf");
  EXPECT(NLM_OK, OpenPdf(path.path, NULL, &pdf));
  EXPECT(NLM_OK, NLM_Flatten(&block));
  NLM_DeleteReportHandle(&report);
  path = Path("");
  /* The new file has the same bytes, but it is another file, and that alone makes the save fail. */
  Run("cp c.pdf new.pdf; mv new.pdf c.pdf");
  EXPECT(NLM_E_FILE_IN_USE, NLM_SavePdf(&save));
  EXPECT(0, Run("cmp c.pdf before.pdf && rm c.pdf"));
  /* With the name free again, the same save goes through. */
  EXPECT(NLM_OK, NLM_SavePdf(&save));
  NLM_DeletePdfHandle(&pdf);
  EXPECT(0, Run("test $(qpdf --password=user --show-npages c.pdf) = 3"));

  /* Another file that has the document's name by now is not flattened in its place. */
  EXPECT(NLM_OK, OpenPdf(InFolder("a.pdf"), NULL, &pdf));
  /* The three pages now stand under the document's name, while the open document must go on
     showing its one page. */
  Run("mv flat.pdf a.pdf");
  EXPECT(NLM_E_FILE_IN_USE, NLM_Flatten(&block));
  EXPECT(1, CountPages(pdf));
  NLM_DeletePdfHandle(&pdf);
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

  /* Warnings below this one are accepted; this one would mean that the flattening library is not
     in use. */
  EXPECT(1, NLM_Initialize(&block) < NLM_W_NO_FLATTENING);
  EXPECT(NLM_OK, NLM_GetLibraryInfo(&info));
  EXPECT(1, strstr(report, "Test Flattener 1.0") && strstr(report, TEST_FLATTENER));
  EXPECT(NLM_OK, NLM_Finalize());
  EXPECT(0, Run("printf 'Initialize 52 Press\\nFinalize\\n' | cmp - log && rm log"));

  EXPECT(1, NLM_Initialize(&block) < NLM_W_NO_FLATTENING);
  /* Removes the line about the start, which TestNames does not expect in its comparison. */
  Run("rm log");
  TestNames();
  /* TestNames leaves a failing function behind. */
  unsetenv("FLATTENER_FAILS");
  TestFlattening(1);
  EXPECT(NLM_OK, NLM_Finalize());

  setenv("FLATTENER_FAILS", "NLMF_Initialize", 1);
  EXPECT(NLM_W_NO_FLATTENING, NLM_Initialize(&block));
  EXPECT(NLM_OK, NLM_Finalize());
  /* The one line is from the run before: a library that failed to start is not told to stop. */
  EXPECT(0, Run("test $(grep -c Finalize log) = 1"));

  block.flatteningLibrary = &missing; /* then the usual place, where there is none */
  EXPECT(NLM_W_FLATTENING_LIBRARY, NLM_Initialize(&block));
  TestFlattening(0);
  EXPECT(NLM_OK, NLM_Finalize());
  return Finish();
}
