/*
 * Checks PDF files with a profile and action lists, prints the findings and writes the reports and
 * documents that were asked for. Preflight makes room for the options, ReadOptions fills them and
 * refuses bad targets before the library starts, Configure sets up what all documents share, and
 * Run hands one file after the other to CheckDocument. There each step needs the one before: open,
 * process, print, then write. The annotated report needs a configuration of its own, so Run sets
 * the first one again before the next file.
 */
#include "lumarin.h"

#include <ctype.h>
#include <sys/stat.h>
#include <unistd.h>

#ifndef LUMARIN_DATA
#define LUMARIN_DATA "../share/lumarin" /* from where the program is installed */
#endif

/* What a run can write, in this order. The annotated report shows the document as it was saved, so it comes last. */
enum { kXML, kOutput, kReport, kAnnotated, kTargetCount };

/* The strings are borrowed from the command line or from ReadSecret. Preflight owns the three
   arrays, the page ranges and standardXML, and releases them at its end. */
typedef struct Options {
  char **mutators;
  int mutatorCount;
  char **fontFolders;
  int fontFolderCount;
  char *password;
  char *variables;
  char *job;
  char *externalData;
  char *targets[kTargetCount]; /* files, or folders */
  FILE *standardXML;           /* for "--xml -" */
  int certify;                 /* the next three go with it */
  char *operatorName;
  char *comment;
  char *signOff;
  int progress;
  NLM_PageRanges pages; /* none: all */
  const char **files;
} Options;

/* The files that a run with one document writes; an empty name is none. */
typedef struct Targets {
  char paths[kTargetCount][PATH_MAX];
} Targets;

/* The command line. */

/* Turns a page's number into its index. */
static int ReadPage(char **text, int32_t *index) {
  /* The test for a digit keeps out the blanks and signs that strtol would accept. strtol also
     moves the text behind the number. */
  const long number = isdigit((unsigned char)**text) ? strtol(*text, text, 10) : 0;
  /* Pages count from 1, so "0" is refused. A number too large for long comes back as LONG_MAX and
     is refused here as well. */
  if (number < 1 || number >= INT32_MAX) return 0;
  *index = (int32_t)(number - 1);
  return 1;
}

/* "1-3,7,9-" */
static int ReadPages(char *text, NLM_PageRanges *pages) {
  /* Each range takes at least one character, so there can't be more ranges than the text is long. */
  pages->ranges = calloc(strlen(text) + 1, sizeof *pages->ranges);
  if (!pages->ranges) return 0;
  do {
    int32_t first, last;
    if (!ReadPage(&text, &first)) return 0;
    last = first;
    if (*text == '-') {
      /* An open end is kept as -1: "1-3,7,9-" becomes 0 to 2, 6 to 6 and 8 to -1. */
      last = -1;
      /* A range that runs backwards, such as "5-3", is refused; "4-4" is one page. */
      if (isdigit((unsigned char)*++text) && (!ReadPage(&text, &last) || last < first)) return 0;
    }
    pages->ranges[pages->length++] = (NLM_PageRange){sizeof(NLM_PageRange), first, last};
  } while (*text++ == ',');
  /* The loop has stepped over the character that stopped it. Only the end of the text may be
     there, so "1-3x" fails here, while "1," fails earlier for want of a number. */
  return text[-1] == '\0';
}

/* The answer points into the given path and lives as long as that. A path that ends with a slash
   has an empty name. */
static const char *GetName(const char *file) {
  const char *slash = strrchr(file, '/');
  return slash ? slash + 1 : file;
}

static int IsFolder(const char *path) {
  struct stat about;
  /* The slash at the end counts even when nothing is there yet, so that MakeFolder can make the
     folder. The path must not be empty; FindTargets sees to that. */
  return path[strlen(path) - 1] == '/' || (stat(path, &about) == 0 && S_ISDIR(about.st_mode));
}

/* With those above it. Where that is impossible, writing into it fails. */
static void MakeFolder(const char *path) {
  char part[PATH_MAX];
  size_t i;
  /* For "out/a" this makes "out" at 3 and "out/a" at 5. Beginning at 1 passes over the slash of an
     absolute path. */
  for (i = 1; i < sizeof part && path[i - 1]; ++i) {
    if (path[i] && path[i] != '/') continue;
    memcpy(part, path, i);
    part[i] = '\0';
    /* The result is ignored, since most often the folder is there already. */
    mkdir(part, 0777);
  }
}

static int IsSameFile(const char *one, const char *other) {
  struct stat a, b;
  char folders[2][PATH_MAX];
  /* The files may not exist yet, so their folders are compared instead. The added dot makes
     "out.pdf" give "." and "a/out.pdf" give "a/.", which stat can look up. */
  snprintf(folders[0], PATH_MAX, "%.*s.", (int)(GetName(one) - one), one);
  snprintf(folders[1], PATH_MAX, "%.*s.", (int)(GetName(other) - other), other);
  return strcmp(GetName(one), GetName(other)) == 0 && stat(folders[0], &a) == 0 && stat(folders[1], &b) == 0 &&
         a.st_dev == b.st_dev && a.st_ino == b.st_ino;
}

/* In a folder, each document gives its own name to what is written. */
static int FindTargets(const Options *options, const char *file, Targets *targets) {
  int i, j;
  /* This runs twice for each document: CheckTargets wants the complaints before any work begins,
     CheckDocument the paths. */
  for (i = 0; i < kTargetCount; ++i) {
    const char *given = options->targets[i];
    char *path = targets->paths[i];
    path[0] = '\0';
    /* The path stays empty, and CheckDocument then writes nothing for this target. The XML for
       standard output has no path either. */
    if (!given || (i == kXML && options->standardXML)) continue;
    if (!given[0]) return Refuse("\"\"", "no name of a file");
    if (options->files[1] || IsFolder(given)) {
      MakeFolder(given);
      /* With "--xml out" and "--output out", the document in/a.pdf gives out/a.pdf.xml and
         out/a.pdf, so these two can share a folder. */
      j = snprintf(path, PATH_MAX, "%s/%s%s", given, GetName(file), i == kXML ? ".xml" : "");
    } else {
      j = snprintf(path, PATH_MAX, "%s", given);
    }
    /* snprintf answers the length that the whole path would have, so this finds one that was cut. */
    if (j >= PATH_MAX) return Refuse(given, "too long a name");
    if (!CheckOutput(path, file)) return 0;
    /* Only earlier targets have their paths by now. An empty one among them never matches, as its
       name is empty. */
    for (j = 0; j < i; ++j) {
      if (IsSameFile(path, targets->paths[j])) return Refuse(path, "would be written twice");
    }
  }
  return 1;
}

static int CompareNames(const void *one, const void *other) {
  /* qsort passes pointers to the elements, which are themselves pointers to the names. */
  return strcmp(GetName(*(const char *const *)one), GetName(*(const char *const *)other));
}

static int CheckTargets(const Options *options) {
  Targets targets;
  const char *twice = NULL, **sorted;
  size_t count = 0, i;
  int isWritten = 0;
  for (; options->files[count]; ++count) {
    /* The paths are thrown away; what counts is that a bad target is refused before the first
       document is processed. */
    if (!FindTargets(options, options->files[count], &targets)) return 0;
  }
  for (i = 0; i < kTargetCount; ++i) isWritten |= options->targets[i] != NULL;
  sorted = malloc(count * sizeof *sorted);
  /* When nothing is written, files of the same name from different folders do no harm. */
  if (!isWritten || !sorted) return free(sorted), 1;
  memcpy(sorted, options->files, count * sizeof *sorted);
  qsort(sorted, count, sizeof *sorted, CompareNames);
  /* Sorting has put equal names side by side, so neighbours are enough. a/x.pdf and b/x.pdf would
     both become out/x.pdf and are refused. */
  for (i = 1; i < count; ++i) {
    if (CompareNames(sorted + i - 1, sorted + i) == 0) twice = sorted[i];
  }
  free(sorted);
  return !twice || Refuse(twice, "another file has this name, and what is written for them would be one file");
}

/* For "--xml -": standard output is the XML's alone, and what else is said goes to standard error. */
static int ReserveStandardOutput(Options *options) {
  int i, copy;
  for (i = 0; i < kTargetCount; ++i) {
    if (!options->targets[i] || strcmp(options->targets[i], "-") != 0) continue;
    /* Several documents would run together into something that is no XML. */
    if (i != kXML || options->files[1]) return Refuse("-", "only the XML of one file goes to standard output");
    /* The copy must be made before dup2 points the old descriptor at standard error, or the way to
       the real output would be lost. From then on each printf of the program goes to standard
       error. */
    copy = dup(STDOUT_FILENO);
    options->standardXML = copy < 0 ? NULL : fdopen(copy, "wb");
    if (!options->standardXML || dup2(STDERR_FILENO, STDOUT_FILENO) < 0) return Refuse("-", "can't be written to");
  }
  return 1;
}

static int ReadOptions(char **arguments, Options *options) {
  static const char *const kFiles[] = {"FILE...", NULL};
  char *pages = NULL;
  /* The options with a count pass their array itself, the others the address of one pointer. When
     one of the latter is given twice, the last value stays. */
  const Option known[] = {{"--profile", .value = options->mutators, .count = &options->mutatorCount},
                          {"--fonts", .value = options->fontFolders, .count = &options->fontFolderCount},
                          {"--password", .value = &options->password, .isSecret = 1},
                          {"--pages", .value = &pages},
                          {"--variables", .value = &options->variables},
                          {"--job", .value = &options->job},
                          {"--external-data", .value = &options->externalData},
                          {"--xml", .value = &options->targets[kXML]},
                          {"--report", .value = &options->targets[kReport]},
                          {"--annotated", .value = &options->targets[kAnnotated]},
                          {"--output", .value = &options->targets[kOutput]},
                          {"--certify", .flag = &options->certify},
                          {"--operator", .value = &options->operatorName},
                          {"--comment", .value = &options->comment},
                          {"--sign-off", .value = &options->signOff},
                          {"--progress", .flag = &options->progress},
                          {0}};
  if (!ReadArguments("preflight", arguments, known, kFiles, options->files)) return 0;
  if (pages && !ReadPages(pages, &options->pages)) return Refuse("--pages", "wants pages like 1-3,7,9-");
  if (options->certify && !options->targets[kOutput]) return Refuse("--certify", "needs --output");
  if (!options->certify && (options->operatorName || options->comment || options->signOff)) {
    /* Names one option that was given without --certify, the first found in this order. */
    return Refuse(options->signOff ? "--sign-off" : options->comment ? "--comment" : "--operator", "needs --certify");
  }
  /* Standard output comes first: it sets standardXML, without which FindTargets would take "-" for
     the name of a file. */
  return ReserveStandardOutput(options) && CheckTargets(options);
}

/* The configuration. */

static int SetPath(NLM_ConfigHandle config, int32_t setting, const char *file) {
  Path path;
  return Check(NLM_SetFilePathToSetting(&config, setting, MakePath(&path, file)));
}

/* Of a file that lies beside the program, or where it is installed in the folder of data. */
static int SetPathBesideProgram(NLM_ConfigHandle config, int32_t setting, const char *name, const char *option) {
  /* readlink does not end what it writes. The array is zeroed and longer than PATH_MAX, which ends
     the text and leaves room for the name. */
  char file[PATH_MAX + 200] = "", *end;
  /* Where there is no such link, the complaint names the option that the user could not leave out
     or can't use. */
  if (readlink("/proc/self/exe", file, PATH_MAX) <= 0) return Refuse(option, "is not possible here");
  end = strrchr(file, '/');
  /* The name begins with a slash and replaces that of the program: /opt/bin/lumarin gives
     /opt/bin/fonts, and if that is missing, /opt/bin/../share/lumarin/fonts. */
  strcpy(end, name);
  if (access(file, F_OK) != 0) strcat(strcpy(end, "/" LUMARIN_DATA), name);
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
  /* The result is not needed here, because kind begins as 0, which callers take for a failure. */
  Check(NLM_GetMutatorInfo(&ask));
  NLM_DeleteMutatorHandle(&mutator);
  return info.kind;
}

static int SetText(NLM_ConfigHandle config, int32_t setting, const char *text) {
  const NLM_String value = {sizeof value, text, NLM_ENCODING_UTF8};
  /* No text counts as success and leaves the setting alone, so that SetUpHistory can chain
     optional ones. */
  return !text || Check(NLM_SetStringToSetting(&config, setting, &value));
}

/* Without any list it has "Print check". */
static int HasProfile(const Options *options) {
  int i = 0;
  while (i < options->mutatorCount && GetMutatorKind(options->mutators[i]) != NLM_KIND_PROFILE) ++i;
  /* The search stopped at the first profile; when it ran to the end, there are only action lists. */
  return options->mutatorCount == 0 || i < options->mutatorCount;
}

/* A run of action lists alone leaves the history its profile, and with it what was signed off. */
static int SetUpHistory(NLM_ConfigHandle config, const Options *options) {
  /* Without --certify nothing is set, and that is a success. */
  return !options->certify || (Check(NLM_SetLongToSetting(&config, NLM_SETTING_WORKFLOW, NLM_WORKFLOW_START)) &&
                               Check(NLM_SetBoolToSetting(&config, NLM_SETTING_WORKFLOW_FLAG, HasProfile(options))) &&
                               SetText(config, NLM_SETTING_USER_NAME, options->operatorName) &&
                               SetText(config, NLM_SETTING_WORKFLOW_TEXT, options->comment));
}

/* A stranger's file must not take others along, so nothing is read until somebody names a folder. */
static int AllowExternalData(const char *folder) {
  char kSection[] = "ExternalData", kKey[] = "Folder";
  /* The lengths leave out the zero at the end: "Folder" has 6. */
  const NLM_Text section = {sizeof section, kSection, sizeof kSection - 1}, key = {sizeof key, kKey, sizeof kKey - 1};
  Path path;
  const NLM_String value = {sizeof value, MakePath(&path, folder)->path, NLM_ENCODING_UTF8};
  const NLM_PreferenceBlock block = {sizeof block, &section, &key, &value};
  return Check(NLM_SetSystemPreference(&block));
}

/* The configuration `annotated` is for writing annotated reports only. */
static int Configure(const Options *options, NLM_ConfigHandle *current, NLM_ConfigHandle *annotated) {
  static const char kTemplate[] = "/Resources/ReportTemplates/Lumarin Library/Default/LibraryAnnotatedReport.prefs";
  NLM_ConfigHandle config = NULL;
  int i, profiles = 0;
  /* This is a preference of the whole library, not a setting of the configuration made below. */
  if (options->externalData && !AllowExternalData(options->externalData)) return kFailure;
  if (!Check(NLM_CreateConfiguration(&config)) || !Check(NLM_FontAddDefaultSystemFontFolders())) return kFailure;
  for (i = 0; i < options->mutatorCount; ++i) {
    const int32_t kind = GetMutatorKind(options->mutators[i]);
    /* The second profile is a mistake in the command line, so the answer is kWrongUse and main
       points to the help. Action lists may be as many as one likes. */
    if (kind == NLM_KIND_PROFILE && ++profiles > 1) { /* it would take the place of the first */
      Refuse(options->mutators[i], "one profile too many");
      return kWrongUse;
    }
    /* A kind of 0 has already been complained about. The lists are added in the order given, which
       is the order in which they run. */
    if (!kind || !SetPath(config, NLM_SETTING_ADD_MUTATOR, options->mutators[i])) return kFailure;
  }
  if (options->mutatorCount == 0 && !SetPathBesideProgram(config, NLM_SETTING_ADD_MUTATOR, "/profiles/print-check.lpp",
                                                          "preflight without --profile")) {
    return kFailure;
  }
  /* The fonts that come with the program are used only when no --fonts was given; those of the
     system are there in both cases. */
  if (options->fontFolderCount == 0 && !SetPathBesideProgram(config, NLM_SETTING_ADD_FONT_FOLDER, "/fonts", "--fonts")) {
    return kFailure;
  }
  for (i = 0; i < options->fontFolderCount; ++i) {
    if (!SetPath(config, NLM_SETTING_ADD_FONT_FOLDER, options->fontFolders[i])) return kFailure;
  }
  if (!SetUpHistory(config, options)) return kFailure;
  if (options->variables && !SetPath(config, NLM_SETTING_VARIABLE_SET, options->variables)) return kFailure;
  /* The second configuration is made only when needed, and stays null otherwise. Run takes that as
     the sign that there is nothing to switch back. */
  if (options->targets[kAnnotated] &&
      (!Check(NLM_CreateConfiguration(annotated)) ||
       !SetPathBesideProgram(*annotated, NLM_SETTING_REPORT_TEMPLATE, kTemplate, "--annotated"))) {
    return kFailure;
  }
  *current = config;
  /* It becomes current only now that all its settings are made. */
  return Check(NLM_SetAsCurrentConfiguration(&config)) ? kSuccess : kFailure;
}

/* The run. */

static int Process(const Options *options, NLM_PdfHandle pdf, NLM_ReportHandle *report) {
  /* It is declared out here because the block points into it until NLM_Process is done. */
  Path job;
  const NLM_PageRanges *ranges = &options->pages;
  /* An empty list of ranges means that --pages was not given, and selects all pages. */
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
  /* The block leads to the item and the item to the text, so each round changes only the index and
     the text. A count of 0 prints nothing and succeeds. */
  for (; good && block.index < count; ++block.index) {
    text = (NLM_Text){sizeof text, NULL, 0}; /* without a buffer the library tells how long the text is */
    if (!Check(get(&block))) return 0;
    text.text = malloc((size_t)text.length + 1);
    /* The second call fills the buffer that the first one measured. */
    good = text.text && Check(get(&block));
    if (good) PrintText(label, &text);
    free(text.text);
  }
  return good;
}

static void PrintSum(const char *before, int32_t count, const char *one, const char *many) {
  printf("%s%d %s", before, (int)count, count == 1 ? one : many);
}

static int PrintFindings(const char *file, NLM_ReportHandle report) {
  NLM_ReportStatsBlock stats = {.size = sizeof stats, .report = &report};
  const NLM_BeginReadoutBlock begin = {.size = sizeof begin, .report = &report};
  /* The counts must be there first, because they tell PrintItems where each list ends. The items
     are read between the calls that begin and end the readout. */
  if (!Check(NLM_GetReportStatsForReport(&stats)) || !Check(NLM_BeginGetErrorsWarningsAndFixesFromReport(&begin)) ||
      !PrintItems(report, "failure", NLM_GetFailure, stats.failures) ||
      !PrintItems(report, "error", NLM_GetError, stats.errors) ||
      !PrintItems(report, "non-critical failure", NLM_GetNonCriticalFailure, stats.nonCriticalFailures) ||
      !PrintItems(report, "warning", NLM_GetWarning, stats.warnings) ||
      !PrintItems(report, "fixed", NLM_GetFix, stats.fixes) ||
      !PrintItems(report, "signed off", NLM_GetSignOff, stats.signOffs) ||
      !Check(NLM_EndGetErrorsWarningsAndFixes(&report))) {
    return kFailure;
  }
  printf("%s", file);
  PrintSum(": ", stats.errors, "error", "errors");
  PrintSum(", ", stats.warnings, "warning", "warnings");
  if (stats.nonCriticalFailures) {
    PrintSum(", ", stats.nonCriticalFailures, "non-critical failure", "non-critical failures");
  }
  PrintSum(", ", stats.fixes, "fix", "fixes");
  PrintSum(", ", stats.failures, "failure", "failures");
  if (stats.signOffs) PrintSum(", ", stats.signOffs, "sign-off", "sign-offs");
  putchar('\n');
  /* Warnings, fixes and sign-offs alone still pass: 2 warnings and no error give kSuccess, a
     single non-critical failure gives kNotPassed. */
  return stats.errors || stats.failures || stats.nonCriticalFailures ? kNotPassed : kSuccess;
}

static int WriteXML(NLM_ReportHandle report, const char *file) {
  enum { kNewestXML = 2, kNoLimit = -1 };
  Path path;
  const NLM_ExportXMLBlock block = {sizeof block, &report, MakePath(&path, file), kNewestXML, kNoLimit, kNoLimit, NULL};
  return Check(NLM_ExportXMLReport(&block));
}

/* It answers the library's own result rather than true or false, since CheckDocument must tell a
   warning about lost objects from plain success. */
static int32_t SaveDocument(NLM_PdfHandle pdf, const char *file) {
  Path path;
  const NLM_SavePdfBlock block = {.size = sizeof block, .pdf = &pdf, .path = MakePath(&path, file)};
  return NLM_SavePdf(&block);
}

/* Null for the document as it was saved last. */
static int WriteReport(NLM_ReportHandle report, const char *document, const char *file) {
  /* Both paths must live until the call is over, so they can't share one Path. */
  Path path, documentPath;
  const NLM_SaveReportBlock block = {.size = sizeof block,
                                     .report = &report,
                                     .path = MakePath(&path, file),
                                     .documentPath = document ? MakePath(&documentPath, document) : NULL};
  return Check(NLM_SaveReport(&block));
}

static int PrintXML(NLM_ReportHandle report, FILE *target) {
  char path[PATH_MAX], block[1 << 16];
  FILE *file;
  size_t length = 0;
  /* The library writes its XML to a path, so it goes through a temporary file. MakeTemporaryFile
     leaves the path empty when it fails, which decides below whether there is something to remove. */
  int good = MakeTemporaryFile("report.xml", path) && WriteXML(report, path);
  if (good && (file = fopen(path, "rb"))) {
    /* Copies up to 65536 bytes at a time. The loop ends with length 0 when all was read, but with
       more when a write fell short. */
    while ((length = fread(block, 1, sizeof block, file)) > 0 && fwrite(block, 1, length, target) == length) {
    }
    fclose(file);
    good = length == 0 && fflush(target) == 0;
    if (!good) perror("lumarin: standard output");
  }
  if (path[0]) RemoveTemporaryFile(path);
  return good;
}

/* It shows the document itself, which must lie in a file as it is. */
static int WriteAnnotated(const char *file, const Targets *targets, NLM_PdfHandle pdf, NLM_ReportHandle report) {
  /* It stays empty when --output has just saved the document, as that file then serves and must
     not be removed. */
  char copy[PATH_MAX] = "";
  const int good =
      (targets->paths[kOutput][0] || (MakeTemporaryFile(GetName(file), copy) && Check(SaveDocument(pdf, copy)))) &&
      WriteReport(report, NULL, targets->paths[kAnnotated]);
  /* The copy goes only now, because the report is made from the document as it was saved last. */
  if (copy[0]) RemoveTemporaryFile(copy);
  return good;
}

/* The handles are closed by the caller. */
static int CheckDocument(const Options *options, const char *file, const NLM_ConfigHandle *annotated,
                         NLM_PdfHandle *pdf, NLM_ReportHandle *report, NLM_ReportHandle *recorded) {
  Targets targets;
  int status;
  /* Check lets warnings pass, so the result is kept to turn lost objects into kNotPassed at the
     end. */
  int32_t saved = NLM_OK;
  /* Nothing is opened when a target is refused. */
  if (!FindTargets(options, file, &targets) || !OpenPdf(file, options->password, pdf) ||
      !Process(options, *pdf, report)) {
    return kFailure;
  }
  /* Only the recorded report takes sign-offs, and shows them. */
  if (options->certify && OpenEmbeddedReport(*pdf, HasProfile(options), *report, recorded) && options->signOff) {
    /* The recorded report takes the place of the run's own. Clearing the other handle keeps Run
       from deleting the same report twice. */
    NLM_DeleteReportHandle(report);
    *report = *recorded;
    *recorded = NULL;
    /* This must come before PrintFindings, so that the printed counts include the sign-offs. */
    if (!SignOffErrors(*pdf, *report, options->signOff)) return kFailure;
  }
  if ((status = PrintFindings(file, *report)) == kFailure) return kFailure;
  /* Errors in the document don't keep anything from being written; only a failed step stops those
     behind it. The document is saved before the annotated report, which relies on it. */
  if ((options->standardXML && !PrintXML(*report, options->standardXML)) ||
      (targets.paths[kXML][0] && !WriteXML(*report, targets.paths[kXML])) ||
      (targets.paths[kOutput][0] && !Check(saved = SaveDocument(*pdf, targets.paths[kOutput]))) ||
      (targets.paths[kReport][0] && !WriteReport(*report, file, targets.paths[kReport])) ||
      (targets.paths[kAnnotated][0] &&
       (!Check(NLM_SetAsCurrentConfiguration(annotated)) || !WriteAnnotated(file, &targets, *pdf, *report)))) {
    return kFailure;
  }
  /* No check may have looked for what a damaged file has lost, such as half of a photo. */
  return saved == NLM_W_OBJECTS_LOST ? kNotPassed : status;
}

static int Run(const Options *options) {
  const char **file = options->files;
  NLM_ConfigHandle config = NULL, annotated = NULL;
  int worst = StartLibrary(options->progress) ? Configure(options, &config, &annotated) : kFailure;
  /* kWrongUse from Configure is passed on as it is. What was opened until then is left to
     NLM_Finalize. */
  if (worst != kSuccess) return worst;
  for (; *file && !IsCancelled(); ++file) {
    NLM_PdfHandle pdf = NULL;
    NLM_ReportHandle report = NULL, recorded = NULL;
    int status;
    if (options->files[1]) printf("%s:\n", *file);
    /* Complaints go to standard error, so the name is written out now to stand before them. */
    fflush(stdout);
    status = CheckDocument(options, *file, &annotated, &pdf, &report, &recorded);
    if (status == kFailure) printf("%s: %s\n", *file, IsCancelled() ? "cancelled" : "failed");
    /* A failure outranks kNotPassed although its number is smaller: 3, 1, 0 end as 1, and 0, 3, 0
       as 3. */
    if (status != kSuccess && worst != kFailure) worst = status;
    /* CheckDocument may stop at any step, so each handle that it got as far as filling is closed
       here, the document last. */
    if (recorded) NLM_DeleteReportHandle(&recorded);
    if (report) NLM_DeleteReportHandle(&report);
    if (pdf) NLM_DeletePdfHandle(&pdf);
    /* CheckDocument has switched to the other configuration. If that can't be undone, the next
       file would be processed with the wrong one, so the run ends. */
    if (annotated && !Check(NLM_SetAsCurrentConfiguration(&config))) return kFailure;
  }
  return worst;
}

int Preflight(char **arguments) {
  Options options = {.pages = {.size = sizeof options.pages}};
  size_t count = 0;
  int status = kFailure;
  /* The null at the end is counted too: 3 arguments give 4. Each array could thus hold them all
     and still end with null, which lets the others read files[1] to learn whether there are
     several. */
  while (arguments[count++]) {
  }
  options.mutators = calloc(count, sizeof(char *));
  options.fontFolders = calloc(count, sizeof(char *));
  options.files = calloc(count, sizeof(char *));
  if (options.mutators && options.fontFolders && options.files) {
    status = ReadOptions(arguments, &options) ? Run(&options) : kWrongUse;
  }
  free(options.mutators);
  free(options.fontFolders);
  free(options.files);
  free(options.pages.ranges);
  /* It is closed last, after Run has written the XML through it. */
  if (options.standardXML) fclose(options.standardXML);
  return status;
}
