/*
 * lumarin: checks, corrects and saves PDF files with the Lumarin library. An example to begin from: each command has a
 * file of its own, and this is what they share.
 */
#ifndef LUMARIN_H
#define LUMARIN_H

#define _XOPEN_SOURCE 700

#include <NLM.h>

#include <limits.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

enum { kSuccess = 0, kFailure = 1, kWrongUse = 2, kNotPassed = 3 };

/* The commands get the arguments behind their name, ended by null, and answer how the program ends. */
int Preflight(char **arguments);
int Info(char **arguments);
int Save(char **arguments);
int Upgrade(char **arguments);
int Codes(char **arguments);
int History(char **arguments);

/* For a run that goes into the document's history: history.c. */

/* The report that the document carries of this run. False when the run was not recorded. */
int OpenEmbeddedReport(NLM_PdfHandle pdf, int hasProfile, NLM_ReportHandle run, NLM_ReportHandle *report);
/* Those that the profile lets somebody sign off. */
int SignOffErrors(NLM_PdfHandle pdf, NLM_ReportHandle report, const char *reason);

/* The command line: options.c. */

/* A list of options ends with one that has no name. */
typedef struct Option {
  const char *name;
  int *flag;    /* of one without a value */
  char **value; /* of one with a value */
  int *count;   /* of one that may be repeated: `value` is then an array with room for all arguments */
  int isSecret; /* its value may also be the first line of a file, which NAME-file names, or "-" for standard input */
} Option;

/* `fileNames` says what the files are called in the usage, and ends with null; "..." behind the last one's name lets it
 * be several. False after a complaint. */
int ReadArguments(const char *command, char **arguments, const Option *options, const char *const *fileNames,
                  const char **files);
/* Complains, and answers false. */
int Refuse(const char *argument, const char *reason);
/* What is read must not be written over. */
int CheckOutput(const char *output, const char *file);

/* The library: library.c. Functions that answer false have told why. */

/* Tells of a failure or a warning. True when the call did its work. */
int Check(int32_t result);
/* The program stops it at its end. From now on Ctrl-C and the like cancel the call that is under way. */
int StartLibrary(int showProgress);
int IsCancelled(void);
/* Ends the program as the signal would have that cancelled it, so that a loop in a shell ends too. */
void EndBySignal(void);
/* A file in a new folder, under its own name. False after a complaint. */
int MakeTemporaryFile(const char *name, char path[PATH_MAX]);
/* With its folder. */
void RemoveTemporaryFile(char *path);

/* The library wants absolute paths. */
typedef struct Path {
  NLM_FilePath block;
  char room[PATH_MAX];
} Path;
const NLM_FilePath *MakePath(Path *path, const char *file);

/* PDF readers take passwords in PDFDocEncoding. Recodes one from UTF-8 where it stands; what is no UTF-8 stays as it
 * is. False for one with letters that PDFDocEncoding lacks: hardly any reader would open the file. */
int RecodePassword(char *password);
/* The password may be null. */
int OpenPdf(const char *file, const char *password, NLM_PdfHandle *pdf);
/* One line, whatever the text holds; none for an empty text. */
void PrintText(const char *name, const NLM_Text *text);

#endif
