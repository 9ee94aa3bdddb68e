#include "lumarin.h"

#include <ctype.h>
#include <sys/stat.h>
#include <unistd.h>

typedef struct Options {
  char **mutators;
  int mutatorCount;
  char **fontFolders;
  int fontFolderCount;
  char *password;
  char *variables;
  char *job;
  char *externalData;
  char *xml;
  char *report;
  char *annotated;
  char *output;
  int certify; /* the next three go with it */
  char *operatorName;
  char *comment;
  char *signOff;
  int progress;
  NLM_PageRanges pages; /* none: all */
  const char *file;
} Options;

/* The command line. */

/* Turns a page's number into its index. */
static int ReadPage(char **text, int32_t *index) {
  const long number = isdigit((unsigned char)**text) ? strtol(*text, text, 10) : 0;
  if (number < 1 || number >= INT32_MAX) return 0;
  *index = (int32_t)(number - 1);
  return 1;
}

/* "1-3,7,9-" */
static int ReadPages(char *text, NLM_PageRanges *pages) {
  pages->ranges = calloc(strlen(text) + 1, sizeof *pages->ranges);
  if (!pages->ranges) return 0;
  do {
    int32_t first, last;
    if (!ReadPage(&text, &first)) return 0;
    last = first;
    if (*text == '-') {
      last = -1;
      if (isdigit((unsigned char)*++text) && (!ReadPage(&text, &last) || last < first)) return 0;
    }
    pages->ranges[pages->length++] = (NLM_PageRange){sizeof(NLM_PageRange), first, last};
  } while (*text++ == ',');
  return text[-1] == '\0';
}

static int CheckOutput(const char *output, const char *file) {
  struct stat a, b;
  if (!output) return 1;
  if (!output[0]) return Refuse("\"\"", "no name of a file");
  return stat(output, &a) != 0 || stat(file, &b) != 0 || a.st_dev != b.st_dev || a.st_ino != b.st_ino ||
         Refuse(output, "is FILE itself");
}

static int ReadOptions(char **arguments, Options *options) {
  static const char *const kFiles[] = {"FILE", NULL};
  char *pages = NULL;
  const Option known[] = {{"--profile", .value = options->mutators, .count = &options->mutatorCount},
                          {"--fonts", .value = options->fontFolders, .count = &options->fontFolderCount},
                          {"--password", .value = &options->password},
                          {"--pages", .value = &pages},
                          {"--variables", .value = &options->variables},
                          {"--job", .value = &options->job},
                          {"--external-data", .value = &options->externalData},
                          {"--xml", .value = &options->xml},
                          {"--report", .value = &options->report},
                          {"--annotated", .value = &options->annotated},
                          {"--output", .value = &options->output},
                          {"--certify", .flag = &options->certify},
                          {"--operator", .value = &options->operatorName},
                          {"--comment", .value = &options->comment},
                          {"--sign-off", .value = &options->signOff},
                          {"--progress", .flag = &options->progress},
                          {0}};
  if (!ReadArguments("preflight", arguments, known, kFiles, &options->file)) return 0;
  if (pages && !ReadPages(pages, &options->pages)) return Refuse("--pages", "wants pages like 1-3,7,9-");
  if (options->certify && !options->output) return Refuse("--certify", "needs --output");
  if (!options->certify && (options->operatorName || options->comment || options->signOff)) {
    return Refuse(options->signOff ? "--sign-off" : options->comment ? "--comment" : "--operator", "needs --certify");
  }
  return CheckOutput(options->xml, options->file) && CheckOutput(options->report, options->file) &&
         CheckOutput(options->annotated, options->file) && CheckOutput(options->output, options->file);
}

/* The configuration. */

static int SetPath(NLM_ConfigHandle config, int32_t setting, const char *file) {
  Path path;
  return Check(NLM_SetFilePathToSetting(&config, setting, MakePath(&path, file)));
}

/* Of a file that the build puts beside the program. */
static int SetPathBesideProgram(NLM_ConfigHandle config, int32_t setting, const char *name, const char *option) {
  char file[PATH_MAX + 100] = "";
  if (readlink("/proc/self/exe", file, PATH_MAX) <= 0) return Refuse(option, "is not possible here");
  strcpy(strrchr(file, '/'), name);
  return SetPath(config, setting, file);
}

/* NLM_KIND_PROFILE, NLM_KIND_ACTION_LIST, or 0 after a failure. */
static int32_t GetMutatorKind(const char *file) {
  Path path;
  NLM_MutatorHandle mutator = NULL;
  const NLM_CreateMutatorBlock create = {sizeof create, MakePath(&path, file), &mutator};
  NLM_MutatorInfo info = {.size = sizeof info, .encoding = NLM_ENCODING_UTF8, .quickOnly = 1};
  const NLM_MutatorInfoBlock ask = {sizeof ask, &mutator, &info};
  if (!Check(NLM_CreateMutatorHandle(&create))) return 0;
  Check(NLM_GetMutatorInfo(&ask));
  NLM_DeleteMutatorHandle(&mutator);
  return info.kind;
}

static int SetText(NLM_ConfigHandle config, int32_t setting, const char *text) {
  const NLM_String value = {sizeof value, text, NLM_ENCODING_UTF8};
  return !text || Check(NLM_SetStringToSetting(&config, setting, &value));
}

static int SetUpHistory(NLM_ConfigHandle config, const Options *options) {
  return !options->certify || (Check(NLM_SetLongToSetting(&config, NLM_SETTING_WORKFLOW, NLM_WORKFLOW_START)) &&
                               Check(NLM_SetBoolToSetting(&config, NLM_SETTING_WORKFLOW_FLAG, 1)) &&
                               SetText(config, NLM_SETTING_USER_NAME, options->operatorName) &&
                               SetText(config, NLM_SETTING_WORKFLOW_TEXT, options->comment));
}

/* A stranger's file must not take others along, so nothing is read until somebody names a folder. */
static int AllowExternalData(const char *folder) {
  char kSection[] = "ExternalData", kKey[] = "Folder";
  const NLM_Text section = {sizeof section, kSection, sizeof kSection - 1}, key = {sizeof key, kKey, sizeof kKey - 1};
  Path path;
  const NLM_String value = {sizeof value, MakePath(&path, folder)->path, NLM_ENCODING_UTF8};
  const NLM_PreferenceBlock block = {sizeof block, &section, &key, &value};
  return Check(NLM_SetSystemPreference(&block));
}

static int Configure(const Options *options) {
  NLM_ConfigHandle config = NULL;
  int i, profiles = 0;
  if (options->externalData && !AllowExternalData(options->externalData)) return kFailure;
  if (!Check(NLM_CreateConfiguration(&config)) || !Check(NLM_FontAddDefaultSystemFontFolders())) return kFailure;
  for (i = 0; i < options->mutatorCount; ++i) {
    const int32_t kind = GetMutatorKind(options->mutators[i]);
    if (kind == NLM_KIND_PROFILE && ++profiles > 1) { /* it would take the place of the first */
      Refuse(options->mutators[i], "one profile too many");
      return kWrongUse;
    }
    if (!kind || !SetPath(config, NLM_SETTING_ADD_MUTATOR, options->mutators[i])) return kFailure;
  }
  if (options->mutatorCount == 0 && !SetPathBesideProgram(config, NLM_SETTING_ADD_MUTATOR, "/profiles/print-check.lpp",
                                                          "preflight without --profile")) {
    return kFailure;
  }
  for (i = 0; i < options->fontFolderCount; ++i) {
    if (!SetPath(config, NLM_SETTING_ADD_FONT_FOLDER, options->fontFolders[i])) return kFailure;
  }
  if (!SetUpHistory(config, options)) return kFailure;
  if (options->variables && !SetPath(config, NLM_SETTING_VARIABLE_SET, options->variables)) return kFailure;
  return Check(NLM_SetAsCurrentConfiguration(&config)) ? kSuccess : kFailure;
}

/* The run. */

static int Process(const Options *options, NLM_PdfHandle pdf, NLM_ReportHandle *report) {
  Path job;
  const NLM_PageRanges *ranges = &options->pages;
  const NLM_PageSelection pages = {
      sizeof pages, ranges->length ? NLM_PAGES_RANGES : NLM_PAGES_ALL, {.ranges = &ranges}};
  const NLM_ProcessBlock block = {sizeof block, &pdf, report, &pages,
                                  options->job ? MakePath(&job, options->job) : NULL};
  return Check(NLM_Process(&block));
}

static int PrintItems(NLM_ReportHandle report, const char *label, int32_t (*get)(const NLM_ItemBlock *),
                      int32_t count) {
  NLM_Text text;
  NLM_Item item = {.size = sizeof item, .text = &text, .encoding = NLM_ENCODING_UTF8};
  NLM_ItemBlock block = {sizeof block, &report, 0, &item};
  int good = 1;
  for (; good && block.index < count; ++block.index) {
    text = (NLM_Text){sizeof text, NULL, 0}; /* without a buffer the library tells how long the text is */
    if (!Check(get(&block))) return 0;
    text.text = malloc((size_t)text.length + 1);
    good = text.text && Check(get(&block));
    if (good) PrintText(label, &text);
    free(text.text);
  }
  return good;
}

static void PrintSum(const char *before, int32_t count, const char *one, const char *many) {
  printf("%s%d %s", before, (int)count, count == 1 ? one : many);
}

static int PrintFindings(NLM_ReportHandle report) {
  NLM_ReportStatsBlock stats = {.size = sizeof stats, .report = &report};
  const NLM_BeginReadoutBlock begin = {.size = sizeof begin, .report = &report};
  if (!Check(NLM_GetReportStatsForReport(&stats)) || !Check(NLM_BeginGetErrorsWarningsAndFixesFromReport(&begin)) ||
      !PrintItems(report, "failure", NLM_GetFailure, stats.failures) ||
      !PrintItems(report, "error", NLM_GetError, stats.errors) ||
      !PrintItems(report, "warning", NLM_GetNonCriticalFailure, stats.nonCriticalFailures) ||
      !PrintItems(report, "warning", NLM_GetWarning, stats.warnings) ||
      !PrintItems(report, "fixed", NLM_GetFix, stats.fixes) ||
      !PrintItems(report, "signed off", NLM_GetSignOff, stats.signOffs) ||
      !Check(NLM_EndGetErrorsWarningsAndFixes(&report))) {
    return kFailure;
  }
  PrintSum("", stats.errors, "error", "errors");
  PrintSum(", ", stats.warnings + stats.nonCriticalFailures, "warning", "warnings");
  PrintSum(", ", stats.fixes, "fix", "fixes");
  PrintSum(", ", stats.failures, "failure", "failures");
  if (stats.signOffs) PrintSum(", ", stats.signOffs, "sign-off", "sign-offs");
  putchar('\n');
  return stats.errors || stats.failures ? kNotPassed : kSuccess;
}

static int WriteXML(NLM_ReportHandle report, const char *file) {
  enum { kNewestXML = 2, kNoLimit = -1 };
  Path path;
  const NLM_ExportXMLBlock block = {sizeof block, &report, MakePath(&path, file), kNewestXML, kNoLimit, kNoLimit, NULL};
  return Check(NLM_ExportXMLReport(&block));
}

static int WriteDocument(NLM_PdfHandle pdf, const char *file) {
  Path path;
  const NLM_SavePdfBlock block = {.size = sizeof block, .pdf = &pdf, .path = MakePath(&path, file)};
  return Check(NLM_SavePdf(&block));
}

/* Null for the document as it was saved last. */
static int WriteReport(NLM_ReportHandle report, const char *document, const char *file) {
  Path path, documentPath;
  const NLM_SaveReportBlock block = {.size = sizeof block,
                                     .report = &report,
                                     .path = MakePath(&path, file),
                                     .documentPath = document ? MakePath(&documentPath, document) : NULL};
  return Check(NLM_SaveReport(&block));
}

/* The document as it is now, under its own name in a new folder. */
static int WriteTemporaryDocument(NLM_PdfHandle pdf, const char *file, char *copy) {
  const char *folder = getenv("TMPDIR"), *name = strrchr(file, '/');
  snprintf(copy, PATH_MAX, "%s/lumarin-XXXXXX", folder && folder[0] == '/' ? folder : "/tmp");
  if (!mkdtemp(copy)) {
    copy[0] = '\0';
    return Refuse("--annotated", "needs a folder for temporary files");
  }
  name = name ? name + 1 : file;
  if (strlen(copy) + strlen(name) + 2 > PATH_MAX) return Refuse(file, "too long a name");
  strcat(strcat(copy, "/"), name);
  return WriteDocument(pdf, copy);
}

static void RemoveTemporaryDocument(char *copy) {
  unlink(copy);
  *strrchr(copy, '/') = '\0';
  rmdir(copy);
}

/* It shows the document itself, which must lie in a file as it is. */
static int WriteAnnotated(const Options *options, NLM_PdfHandle pdf, NLM_ReportHandle report) {
  static const char kTemplate[] = "/Resources/ReportTemplates/Lumarin Library/Default/LibraryAnnotatedReport.prefs";
  char copy[PATH_MAX] = "";
  NLM_ConfigHandle config = NULL;
  const int good = (options->output || WriteTemporaryDocument(pdf, options->file, copy)) &&
                   Check(NLM_CreateConfiguration(&config)) &&
                   SetPathBesideProgram(config, NLM_SETTING_REPORT_TEMPLATE, kTemplate, "--annotated") &&
                   Check(NLM_SetAsCurrentConfiguration(&config)) && WriteReport(report, NULL, options->annotated);
  if (copy[0]) RemoveTemporaryDocument(copy);
  return good;
}

static int Run(const Options *options) {
  NLM_PdfHandle pdf = NULL;
  NLM_ReportHandle report = NULL, recorded = NULL;
  int status = StartLibrary(options->progress) ? Configure(options) : kFailure;
  if (status != kSuccess) return status;
  if (!OpenPdf(options->file, options->password, &pdf)) return kFailure;
  CancelOnSignals();
  if (!Process(options, pdf, &report)) return kFailure;
  /* Only the recorded report takes sign-offs. */
  if (options->certify && OpenEmbeddedReport(pdf, options->signOff ? &report : &recorded) && options->signOff &&
      !SignOffErrors(pdf, report, options->signOff)) {
    return kFailure;
  }
  if ((status = PrintFindings(report)) == kFailure) return kFailure;
  /* The annotated one comes last: it shows the document as it was saved. */
  if ((options->xml && !WriteXML(report, options->xml)) || (options->output && !WriteDocument(pdf, options->output)) ||
      (options->report && !WriteReport(report, options->file, options->report)) ||
      (options->annotated && !WriteAnnotated(options, pdf, report))) {
    return kFailure;
  }
  return status;
}

int Preflight(char **arguments) {
  Options options = {.pages = {.size = sizeof options.pages}};
  size_t count = 0;
  int status = kFailure;
  while (arguments[count++]) {
  }
  options.mutators = calloc(count, sizeof(char *));
  options.fontFolders = calloc(count, sizeof(char *));
  if (options.mutators && options.fontFolders) status = ReadOptions(arguments, &options) ? Run(&options) : kWrongUse;
  free(options.mutators);
  free(options.fontFolders);
  free(options.pages.ranges);
  return status;
}
