/*
 * print-shop REPORT-TEMPLATE ANNOTATED-TEMPLATE: one process that takes job after job, as a server at a printer's does.
 *
 * A line on standard input is a job: PROFILE, FILE, OUT and CANCEL with tabs between. The profile or action list is run
 * over the file; OUT.xml, OUT.pdf, OUT-report.pdf and OUT-annotated.pdf are written; nothing for "-". CANCEL is the
 * call for progress that cancels, or 0. What comes back, with tabs between: "item KIND ID TEXT" for each finding,
 * "failed STEP CODE REASON" when a step fails, which ends the job, and "done PROGRESS-CALLS HEAP-KIB RESIDENT-KIB".
 */
#define _GNU_SOURCE

#include <NLM.h>

#include <malloc.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <unistd.h>

/* Both are set anew for each job in main, before RunJob starts. */
static long progressCalls, cancelAt;

static int32_t OnProgress(double fraction, const NLM_Progress *progress) {
  (void)fraction, (void)progress;
  /* Counts first, then compares, so the count is at least 1 and a cancelAt of 0 never matches.
     With 3, the first two calls return 0 and the third returns 1. */
  return ++progressCalls == cancelAt;
}

/* Keeps the pointer, not a copy: the characters must outlive the result, and a buffer may be
   filled after this call but before the path is used. */
static NLM_FilePath Path(const char *path) {
  return (NLM_FilePath){sizeof(NLM_FilePath), path, NLM_ENCODING_UTF8, NLM_PATH_NATIVE, NULL};
}

/* Tabs and line ends would be taken for those of the answer. */
static void PrintLine(const char *text, int32_t length) {
  /* The cast matters where char is signed: bytes of UTF-8 from 0x80 up would be negative there and
     turn into blanks. */
  for (int32_t i = 0; i < length; ++i) putchar((unsigned char)text[i] < ' ' ? ' ' : text[i]);
  putchar('\n');
}

/* Returns 1 for success, so steps can be chained with && and the first failure stops the rest.
   Results below NLM_FIRST_ERROR count as success. The buffer starts as zeros and its last byte is
   withheld from the library, so strlen finds an end. */
static int Check(const char *step, int32_t result) {
  char reason[1000] = "";
  NLM_Text text = {sizeof text, reason, sizeof reason - 1};
  const NLM_LastErrorBlock block = {sizeof block, &text, NULL, NLM_ENCODING_UTF8};
  if (result < NLM_FIRST_ERROR) return 1;
  NLM_GetLastErrorDescription(&block);
  printf("failed\t%s\t%d\t", step, (int)result);
  PrintLine(reason, (int32_t)strlen(reason));
  return 0;
}

static void PrintItems(NLM_ReportHandle report, const char *kind, int32_t (*get)(const NLM_ItemBlock *)) {
  char buffer[1000];
  NLM_Text text = {sizeof text, buffer, sizeof buffer};
  NLM_Item item = {.size = sizeof item, .text = &text, .encoding = NLM_ENCODING_UTF8};
  NLM_ItemBlock block = {sizeof block, &report, 0, &item};
  int32_t result;
  /* A text that is too long still counts as an item: its beginning is printed and the loop goes
     on. Any other result ends the list. */
  for (; (result = get(&block)) == NLM_OK || result == NLM_E_BUFFER_TOO_SMALL; ++block.index) {
    printf("item\t%s\t%d\t", kind, (int)item.actionID);
    /* The length can exceed the buffer when the text didn't fit, so it is capped: of 1500 bytes,
       1000 are printed. */
    PrintLine(buffer, text.length < (int32_t)sizeof buffer ? text.length : (int32_t)sizeof buffer);
    /* The field gives the room on the way in and the length on the way out; without this reset, a
       short text would shrink the room for the next. */
    text.length = sizeof buffer;
  }
}

/* Sets the template in the shared configuration just before saving, so two calls in a row can give
   two different looks. The file's ending also serves as the step name if saving fails. */
static int SaveReport(NLM_ConfigHandle config, NLM_ReportHandle report, const char *template, const char *out,
                      const char *end) {
  char name[4096];
  const NLM_FilePath look = Path(template), path = Path(name);
  const NLM_SaveReportBlock save = {.size = sizeof save, .report = &report, .path = &path};
  snprintf(name, sizeof name, "%s%s", out, end);
  return Check("template", NLM_SetFilePathToSetting(&config, NLM_SETTING_REPORT_TEMPLATE, &look)) &&
         Check(end, NLM_SaveReport(&save));
}

static void RunJob(char **templates, NLM_ConfigHandle config, const char *profile, const char *file, const char *out) {
  char saved[4096], exported[4096];
  const NLM_FilePath profilePath = Path(profile), path = Path(file), savedPath = Path(saved), xmlPath = Path(exported);
  NLM_PdfHandle pdf = NULL;
  NLM_ReportHandle report = NULL;
  /* The blocks hold the addresses of pdf, report and the path buffers, so they can be set up
     before those have their values. */
  const NLM_CreatePdfBlock create = {sizeof create, &path, &pdf, NULL};
  const NLM_PageSelection pages = {.size = sizeof pages, .kind = NLM_PAGES_ALL};
  const NLM_ProcessBlock process = {.size = sizeof process, .pdf = &pdf, .report = &report, .pages = &pages};
  const NLM_BeginReadoutBlock readout = {.size = sizeof readout, .report = &report};
  const NLM_ExportXMLBlock xml = {sizeof xml, &report, &xmlPath, 2, -1, -1, NULL};
  const NLM_SavePdfBlock save = {.size = sizeof save, .pdf = &pdf, .path = &savedPath};
  snprintf(saved, sizeof saved, "%s.pdf", out);
  snprintf(exported, sizeof exported, "%s.xml", out);

  /* The configuration lives on from job to job, so the profiles and action lists of the last job
     are removed first; otherwise they would still be there beside the new one. */
  if (Check("profile", NLM_SetLongToSetting(&config, NLM_SETTING_REMOVE_MUTATORS, NLM_KIND_PROFILE)) &&
      Check("action lists", NLM_SetLongToSetting(&config, NLM_SETTING_REMOVE_MUTATORS, NLM_KIND_ACTION_LIST)) &&
      Check("profile", NLM_SetFilePathToSetting(&config, NLM_SETTING_ADD_MUTATOR, &profilePath)) &&
      Check("open", NLM_CreatePdfHandle(&create)) && Check("process", NLM_Process(&process)) &&
      Check("readout", NLM_BeginGetErrorsWarningsAndFixesFromReport(&readout))) {
    PrintItems(report, "failure", NLM_GetFailure);
    PrintItems(report, "error", NLM_GetError);
    PrintItems(report, "warning", NLM_GetWarning);
    PrintItems(report, "warning", NLM_GetNonCriticalFailure);
    PrintItems(report, "fixed", NLM_GetFix);
    /* The readout is ended before the test for "-", so that happens for jobs without output too. */
    if (Check("end of readout", NLM_EndGetErrorsWarningsAndFixes(&report)) && strcmp(out, "-") != 0 &&
        Check("xml", NLM_ExportXMLReport(&xml)) && Check("save", NLM_SavePdf(&save)) &&
        SaveReport(config, report, templates[0], out, "-report.pdf")) {
      SaveReport(config, report, templates[1], out, "-annotated.pdf");
    }
  }
  /* Runs however far the chain got; a handle that was never made is still NULL and is skipped. The
     report goes before the document it came from. */
  if (report) Check("close report", NLM_DeleteReportHandle(&report));
  if (pdf) Check("close", NLM_DeletePdfHandle(&pdf));
}

static long GetResidentKiB(void) {
  long all = 0, resident = 0;
  FILE *file = fopen("/proc/self/statm", "r");
  if (file && fscanf(file, "%ld %ld", &all, &resident) != 2) resident = 0;
  if (file) fclose(file);
  /* statm counts in pages: with pages of 4096 bytes, 1000 resident pages give 4000 KiB. If the
     file can't be read, the answer is 0. */
  return resident * (sysconf(_SC_PAGESIZE) / 1024);
}

int main(int count, char **arguments) {
  NLM_ProgressBlock progress = {.size = sizeof progress, .callback = OnProgress, .step = 0.01, .interval = 50};
  NLM_ConfigHandle config = NULL;
  char *line = NULL;
  size_t room = 0;
  if (count != 3) return 2;
  if (!Check("start", NLM_Initialize(NULL)) || !Check("progress", NLM_RegisterProgressCallback(&progress)) ||
      !Check("configuration", NLM_CreateConfiguration(&config)) ||
      !Check("fonts", NLM_FontAddDefaultSystemFontFolders()) ||
      !Check("configuration", NLM_SetAsCurrentConfiguration(&config))) {
    return 1;
  }
  while (getline(&line, &room, stdin) > 0) {
    /* strtok cuts the line in place, so these pointers hold only until the next getline. It takes
       a run of tabs as one, so an empty field would shift the later ones; a line with fewer than
       four fields ends the program with 2. */
    const char *profile = strtok(line, "\t\n"), *file = strtok(NULL, "\t\n"), *out = strtok(NULL, "\t\n"),
               *cancel = strtok(NULL, "\t\n");
    if (!cancel) return 2;
    progressCalls = 0;
    cancelAt = atol(cancel);
    RunJob(arguments + 1, config, profile, file, out);
    printf("done\t%ld\t%zu\t%ld\n", progressCalls, mallinfo2().uordblks / 1024, GetResidentKiB());
    /* Output to a pipe is buffered in full, so a caller waiting for "done" before sending the next
       job would otherwise wait forever. */
    fflush(stdout);
  }
  free(line);
  return Check("stop", NLM_Finalize()) ? 0 : 1;
}
