/* Which files are templates for reports. */
#include "tests/LumarinLibrary/host.h"

/* Writes small preference files and checks which of them the library takes for report templates,
   and with what type and name. WriteTemplate wraps the given entries in the fixed frame of such a
   file and aborts if it cannot be opened, since later results would mean nothing. TestBlocks reads
   the c.prefs that TestFiles leaves behind, so it has to run second. */
static void WriteTemplate(const char *name, const char *entries) {
  FILE *file = fopen(InFolder(name), "w");
  if (!file) abort();
  fprintf(file, "#BEGINPREFS\n\"LumarinReport\"\n#BEGINDICT\n%s#ENDDICT\n#ENDPREFS\n", entries);
  fclose(file);
}

/* The # operator quotes the argument, and neighbouring literals join, so VERSION(1) NAME is one
   string of two lines. */
#define VERSION(number) "\"ReportLayoutVersion\" \"" #number "\"\n"
#define TYPE(name) "\"ReportLayoutType\" \"" #name "\"\n"
#define NAME "\"ReportLayoutName\" \"House style\"\n"

static void TestFiles(void) {
  static const struct {
    const char *file;
    const char *entries; /* null: no file */
    /* Version 1 without a type counts as a PDF report, but version 2 must name its type, and an
       annotated report needs version 2. g.PREFS has the entries of a.prefs and fails by its ending
       alone. */
    int32_t type;        /* -1: no template */
    const char *name;
  } kFiles[] = {
      {"a.prefs", VERSION(1) NAME, NLM_TEMPLATE_PDF_REPORT, "House style"},
      {"b.prefs", VERSION(1) TYPE(PDFReport), NLM_TEMPLATE_PDF_REPORT, ""},
      {"c.prefs", VERSION(2) TYPE(AnnotatedReport) NAME, NLM_TEMPLATE_ANNOTATED_REPORT, "House style"},
      {"d.prefs", VERSION(2) NAME, -1, ""},
      {"e.prefs", VERSION(1) TYPE(AnnotatedReport) NAME, -1, ""},
      {"f.prefs", NAME, -1, ""},
      {"g.PREFS", VERSION(1) NAME, -1, ""},
      {"h.prefs", "\"torn", -1, ""},
      {"missing.prefs", NULL, -1, ""},
  };
  size_t i;
  for (i = 0; i < sizeof kFiles / sizeof kFiles[0]; ++i) {
    char name[32] = "";
    NLM_Text text = {sizeof text, name, sizeof name};
    const NLM_FilePath path = Path(InFolder(kFiles[i].file));
    /* 77 and -1 are marks that the call has to overwrite. */
    NLM_ReportTemplateBlock block = {sizeof block, &path, 77, NLM_ENCODING_UTF8, &text, "enUS", -1};
    if (kFiles[i].entries) WriteTemplate(kFiles[i].file, kFiles[i].entries);
    EXPECT(NLM_OK, NLM_GetReportTemplateInfo(&block));
    EXPECT(kFiles[i].type >= 0, block.isTemplate);
    EXPECT(kFiles[i].type, block.type);
    EXPECT_TEXT(kFiles[i].name, name);
  }
}

static void TestBlocks(void) {
  char name[16] = "";
  NLM_Text text = {sizeof text, name, 10};
  const NLM_FilePath path = Path(InFolder("c.prefs"));
  NLM_ReportTemplateBlock block = {sizeof block, &path, 0, NLM_ENCODING_UTF8, &text, "xxXX", -1};
  EXPECT(NLM_E_NO_LANGUAGE_FILE, NLM_GetReportTemplateInfo(&block));
  /* The block now ends before language, so "xxXX" is no longer read and the next fault shows: room
     for 10 bytes, while "House style" takes 11. */
  block.size = offsetof(NLM_ReportTemplateBlock, language);
  EXPECT(NLM_E_BUFFER_TOO_SMALL, NLM_GetReportTemplateInfo(&block));
  EXPECT_TEXT("", name);
  text.text = NULL;
  EXPECT(NLM_OK, NLM_GetReportTemplateInfo(&block));
  EXPECT(11, text.length);
  /* Ends before type, which therefore keeps its -1 although the file is a template. */
  block.size = offsetof(NLM_ReportTemplateBlock, type);
  block.language = NULL;
  block.name = NULL;
  EXPECT(NLM_OK, NLM_GetReportTemplateInfo(&block));
  EXPECT(1, block.isTemplate);
  EXPECT(-1, block.type);
}

int main(void) {
  MakeFolder();
  EXPECT(1, NLM_Initialize(NULL) < NLM_FIRST_ERROR);
  TestFiles();
  TestBlocks();
  EXPECT(NLM_OK, NLM_Finalize());
  return Finish();
}
