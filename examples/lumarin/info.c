/*
 * Prints the page count, the PDF version, the texts and the dates of one document. Info reads the
 * arguments, starts the library and opens the file; PrintInfo then asks for the information twice,
 * first for the lengths of the texts and again with buffers of that size. The handle stays open
 * here, and NLM_Finalize in main closes it.
 */
#include "lumarin.h"

static void PrintDate(const char *name, const NLM_DateTime *date) {
  /* PrintInfo sets all but the size to zero, so a date that was not filled in still has year 0 and
     gets no line. */
  if (date->year == 0) return;
  /* The sign is printed apart from the hours, since an offset of half an hour behind has zoneHours
     0 and would lose it: -00:30. */
  printf("%s: %04d-%02d-%02d %02d:%02d:%02d %c%02d:%02d\n", name, (int)date->year, (int)date->month, (int)date->day,
         (int)date->hour, (int)date->minute, (int)date->second, date->zoneSign < 0 ? '-' : '+', (int)date->zoneHours,
         (int)date->zoneMinutes);
}

/* These index both kNames and texts, so their order must match the names and is the order of the
   printed lines. */
enum { kTitle, kAuthor, kSubject, kKeywords, kCreator, kProducer, kTrapped, kTextCount };

static int PrintInfo(NLM_PdfHandle pdf) {
  static const char *const kNames[kTextCount] = {"title",   "author",   "subject", "keywords",
                                                 "creator", "producer", "trapped"};
  NLM_PageCountBlock pages = {sizeof pages, &pdf, 0};
  NLM_Text texts[kTextCount];
  NLM_DateTime created = {.size = sizeof created}, modified = {.size = sizeof modified};
  NLM_DocumentInfoBlock info = {sizeof info,
                                &pdf,
                                NLM_ENCODING_UTF8,
                                &texts[kTitle],
                                &texts[kAuthor],
                                &texts[kSubject],
                                &texts[kKeywords],
                                &texts[kCreator],
                                &texts[kProducer],
                                &created,
                                &modified,
                                &texts[kTrapped],
                                0,
                                0};
  int i, good;
  if (!Check(NLM_GetPageCount(&pages))) return kFailure;

  /* Without buffers the library tells how long the texts are. */
  for (i = 0; i < kTextCount; ++i) texts[i] = (NLM_Text){sizeof texts[i], NULL, 0};
  if (!Check(NLM_GetDocumentInfo(&info))) return kFailure;
  /* One byte more than the length gives an empty text a buffer as well. */
  for (i = 0; i < kTextCount; ++i) texts[i].text = calloc((size_t)texts[i].length + 1, 1);
  good = Check(NLM_GetDocumentInfo(&info));
  if (good) {
    printf("pages: %d\nversion: %d.%d\n", (int)pages.count, (int)info.majorVersion, (int)info.minorVersion);
    for (i = 0; i < kTextCount; ++i) PrintText(kNames[i], &texts[i]);
    PrintDate("created", &created);
    PrintDate("modified", &modified);
  }
  /* This runs after a failed second call too, so good keeps its result until the buffers are gone. */
  for (i = 0; i < kTextCount; ++i) free(texts[i].text);
  return good ? kSuccess : kFailure;
}

int Info(char **arguments) {
  static const char *const kFiles[] = {"FILE", NULL};
  const char *file = NULL;
  char *password = NULL;
  int progress = 0;
  const Option options[] = {{"--password", .value = &password, .isSecret = 1}, {"--progress", .flag = &progress}, {0}};
  NLM_PdfHandle pdf = NULL;
  if (!ReadArguments("info", arguments, options, kFiles, &file)) return kWrongUse;
  return StartLibrary(progress) && OpenPdf(file, password, &pdf) ? PrintInfo(pdf) : kFailure;
}
