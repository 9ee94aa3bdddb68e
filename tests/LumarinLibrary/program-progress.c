/* Progress: when functions are called, how they cancel a call, and wrong registrations. */
#include "tests/LumarinLibrary/host.h"

#include <time.h>

/* Reaches Note as the user data of a registration. It must start zeroed, because Note appends to
   the text and counts on from what it finds. */
typedef struct Record {
  char calls[512]; /* the fractions in hundredths */
  int count;
  int32_t operation;
  int cancelAt; /* the call that answers `answer`, from 1 */
  int32_t answer;
  uint32_t removes; /* a function that this one removes when it is called; 0 for none */
} Record;

/* Appends the fraction as a whole number, so 0.2 adds "20 ". Once the text is full, snprintf has
   one byte left and writes just the terminator, so `count` goes on rising while `calls` stays as
   it is. */
static int32_t Note(double fraction, const NLM_Progress *progress) {
  Record *record = progress->userData;
  const size_t length = strlen(record->calls);
  snprintf(record->calls + length, sizeof record->calls - length, "%.0f ", fraction * 100);
  record->operation = progress->operation;
  if (record->removes) NLM_RemoveProgressCallback(record->removes);
  /* The count starts at 0 and is raised before it is compared, so a `cancelAt` of 0 matches no
     call. The answer is given at that one call, and 0 at the others. */
  return ++record->count == record->cancelAt ? record->answer : 0;
}

/* The record is passed on by address, so it must live until the id is removed. The 77 is there to
   be overwritten by the registration. */
static uint32_t Register(Record *record, double priority, double step, int32_t interval) {
  NLM_ProgressBlock block = {sizeof block, Note, priority, step, interval, record, 77};
  EXPECT(NLM_OK, NLM_RegisterProgressCallback(&block));
  return block.id;
}

static void TestSteps(void) {
  static const struct {
    /* The step is counted from the last fraction that was heard. With 0.25, 20 is too near the
       start, 30 is heard, then 70 and 100, which lie 40 and 30 further on. With 0.6, 70 is heard
       but 100 is not, being just 30 on. */
    double step;
    int32_t count;
    int cancelAt;
    /* Of the answers tried here only 1 cancels; after 2 and -1 the work goes on. */
    int32_t answer;
    int32_t result;
    const char *calls;
  } kRuns[] = {
      {0.05, 10, 0, 0, NLM_OK, "20 30 70 100 "},
      {0.25, 10, 0, 0, NLM_OK, "30 70 100 "},
      {0.6, 0, 0, 0, NLM_OK, "70 "},
      {0, 10, 0, 0, NLM_OK, ""},
      {-1, -10, 0, 0, NLM_OK, ""},
      {0.05, 1000, 1, 1, NLM_E_ABORTED, "20 "},
      {0.05, 10, 1, 2, NLM_OK, "20 30 70 100 "},
      {0.05, 10, 1, -1, NLM_OK, "20 30 70 100 "},
      {0.05, 10, 4, 1, NLM_OK, "20 30 70 100 "}, /* all was done */
  };
  size_t i;
  for (i = 0; i < sizeof kRuns / sizeof kRuns[0]; ++i) {
    Record record = {.cancelAt = kRuns[i].cancelAt, .answer = kRuns[i].answer};
    const uint32_t id = Register(&record, 0, kRuns[i].step, 0);
    EXPECT(kRuns[i].result, NLM_TestProgress(kRuns[i].count));
    EXPECT_TEXT(kRuns[i].calls, record.calls);
    EXPECT(NLM_OK, NLM_RemoveProgressCallback(id));
    /* Removing an id that is already gone is no error. Note needs this in TestOrder, where the
       same id is removed at each of four calls. */
    EXPECT(NLM_OK, NLM_RemoveProgressCallback(id));
    EXPECT(NLM_OK, NLM_TestProgress(10));
    EXPECT_TEXT(kRuns[i].calls, record.calls);
  }
}

/* A function that stays registered hears of each save in a row, and can cancel each. */
static void TestSavesInARow(void) {
  const NLM_FilePath path = Path(InFolder("a.pdf"));
  NLM_PdfHandle pdf = NULL;
  /* Holds the address of `pdf`, so the handle that OpenPdf writes later is the one that is saved. */
  const NLM_SavePdfBlock save = {.size = sizeof save, .pdf = &pdf, .path = &path};
  Record record = {.count = 0};
  const uint32_t id = Register(&record, 0, 0.01, 0);
  int i;
  WritePdf("a.pdf", "");
  EXPECT(NLM_OK, OpenPdf(path.path, NULL, &pdf));
  for (i = 0; i < 4; ++i) {
    /* Serves as `cancelAt` too: 1 stops the save at its first call, 0 matches no call. */
    const int cancels = i == 1 || i == 2;
    /* Reset in place, because the registration goes on pointing at this record. */
    record = (Record){.cancelAt = cancels, .answer = 1};
    EXPECT(cancels ? NLM_E_ABORTED : NLM_OK, NLM_SavePdf(&save));
    /* A step of 0.01 makes for about a hundred calls of at most four characters, so the closing
       "100 " still fits into the 512 bytes. */
    if (!cancels) EXPECT(1, strstr(record.calls, "100 ") != NULL);
  }
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
  EXPECT(NLM_OK, NLM_RemoveProgressCallback(id));
}

/* By processor time alone. */
static void TestIntervals(void) {
  Record often = {.count = 0}, never = {.count = 0};
  /* A step of 0 brings no calls by itself, as TestSteps shows, so what is heard here comes from
     the interval. */
  const uint32_t oftenID = Register(&often, 0, 0, 1), neverID = Register(&never, 0, 0, INT32_MAX);
  /* Ends the loop after a second of processor time if the three calls do not come. */
  const clock_t end = clock() + CLOCKS_PER_SEC;
  while (often.count < 3 && clock() < end) EXPECT(NLM_OK, NLM_TestProgress(1000));
  EXPECT(1, often.count >= 3);
  EXPECT(0, never.count);
  EXPECT(NLM_OK, NLM_RemoveProgressCallback(oftenID));
  EXPECT(NLM_OK, NLM_RemoveProgressCallback(neverID));
}

/* One that is removed by another before its turn is not called any more. */
static void TestOrder(void) {
  Record low = {.count = 0}, high = {.count = 0};
  /* The higher priority has its turn first: `high` removes `low` at 20, before `low` is called,
     and then hears the other three fractions. */
  uint32_t id = Register(&low, 1, 0.05, 0), highID = Register(&high, 5, 0.05, 0);
  EXPECT(1, id != 0);
  high.removes = id;
  EXPECT(NLM_OK, NLM_TestProgress(1));
  EXPECT(4, high.count);
  EXPECT(0, low.count);

  /* One that removes itself takes nobody's turn along. */
  id = Register(&low, 1, 0.05, 0);
  EXPECT(NLM_OK, NLM_RemoveProgressCallback(highID));
  /* Its own id this time. It hears 20 and is gone, which takes its count from 4 to 5, while `low`
     hears all four fractions, 20 included. */
  high.removes = Register(&high, 5, 0.05, 0);
  EXPECT(NLM_OK, NLM_TestProgress(1));
  EXPECT(5, high.count);
  EXPECT(4, low.count);
  EXPECT(NLM_OK, NLM_RemoveProgressCallback(id));
}

/* A save that is cancelled, wherever that is, leaves no file, and the document can be saved after it. */
static void TestSaving(void) {
  const NLM_FilePath path = Path(InFolder("out.pdf"));
  int form, cancelAt;
  WritePdf("a.pdf", "");
  for (form = 0; form < 3; ++form) {
    NLM_PdfHandle pdf = NULL;
    NLM_SavePdfBlock save = {
        .size = sizeof save, .pdf = &pdf, .path = &path, .merge = form == 1, .linearize = form == 2};
    int32_t result = NLM_E_ABORTED;
    EXPECT(NLM_OK, OpenPdf(InFolder("a.pdf"), NULL, &pdf));
    /* Each round cancels one call later, on the same open handle, until a save gets through. */
    for (cancelAt = 1; result == NLM_E_ABORTED && cancelAt < 100; ++cancelAt) {
      Record record = {.cancelAt = cancelAt, .answer = 1};
      /* With so small a step practically every advance is heard, so the cancelling reaches as many
         points of the save as it can. */
      const uint32_t id = Register(&record, 0, 1e-9, 0);
      result = NLM_SavePdf(&save);
      EXPECT(NLM_OPERATION_SAVE, record.operation);
      EXPECT(NLM_OK, NLM_RemoveProgressCallback(id));
      /* The listing must be a.pdf and nothing else, which also rules out leftover temporary files.
         No earlier test may leave another file in the folder. */
      if (result == NLM_E_ABORTED) EXPECT(0, Run("test \"$(ls)\" = a.pdf"));
    }
    EXPECT(NLM_OK, result);
    /* If the first save got through, the increment would leave 2 here. More than 2 means that at
       least one save was cancelled. */
    EXPECT(1, cancelAt > 2);
    /* out.pdf has to go, or the listing would fail for the next form. */
    EXPECT(0, Run("qpdf --check out.pdf > /dev/null && rm out.pdf"));
    EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
  }
}

/* CallBack and Nest set this around the operation they start. They hear of that one too, and
   without the mark each call would start another without end. */
static int isNested = 0; /* in a call that a function makes */

/* What a function calls itself is no result of the call that it hears of. */
static int32_t CallBack(double fraction, const NLM_Progress *progress) {
  NLM_PdfHandle *pdf = progress->userData;
  const NLM_FilePath path = Path("");
  const NLM_SavePdfBlock save = {.size = sizeof save, .pdf = pdf, .path = &path};
  NLM_PdfHandle none = NULL;
  NLM_ReportHandle report = NULL;
  const NLM_SingleLineReportBlock line = {sizeof line, NLM_E_OPEN, &path, &report, NLM_LINE_ERROR};
  /* Reading the document is allowed during its save. Finalizing, deleting the handle and saving
     again are refused as long as the save runs. */
  EXPECT(2, CountPages(*pdf));
  EXPECT(NLM_W_ALREADY_INITIALIZED, NLM_Initialize(NULL));
  EXPECT(NLM_E_PROCESSING, NLM_Finalize());
  EXPECT(NLM_E_PROCESSING, NLM_DeletePdfHandle(pdf));
  EXPECT(NLM_E_PROCESSING, NLM_SavePdf(&save));
  EXPECT(NLM_OK, NLM_CollectGarbage());
  /* Fails on purpose, so that there is an error which must not show up in the description that
     TestCallsFromFunctions reads after the save. */
  EXPECT(NLM_E_ARGUMENT, NLM_DeletePdfHandle(&none));
  if (!isNested) {
    EXPECT(NLM_OPERATION_SAVE, progress->operation);
    isNested = 1;
    EXPECT(NLM_OK, NLM_CreateSingleLineReport(&line)); /* another operation */
    EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
    isNested = 0;
  }
  /* Is 0 for every fraction from 0 up, so the save is not cancelled. */
  return fraction < 0;
}

/* Cancels what it does itself, and nothing else. */
static int32_t Nest(double fraction, const NLM_Progress *progress) {
  if (isNested) return 1;
  isNested = 1;
  /* Nest is called again for this inner run and answers 1 at its first call. The outer run goes
     on, and Note writes down the outer fractions alone. */
  EXPECT(NLM_E_ABORTED, NLM_TestProgress(10));
  isNested = 0;
  return Note(fraction, progress);
}

static void TestProgressInProgress(void) {
  Record record = {.count = 0};
  NLM_ProgressBlock block = {.size = sizeof block, .callback = Nest, .step = 0.05, .userData = &record};
  EXPECT(NLM_OK, NLM_RegisterProgressCallback(&block));
  EXPECT(NLM_OK, NLM_TestProgress(10));
  EXPECT_TEXT("20 30 70 100 ", record.calls);
  EXPECT(NLM_OK, NLM_RemoveProgressCallback(block.id));
}

static void TestCallsFromFunctions(void) {
  const NLM_FilePath path = Path(InFolder("out.pdf"));
  char text[64] = "";
  NLM_Text buffer = {sizeof buffer, text, sizeof text};
  const NLM_LastErrorBlock lastError = {sizeof lastError, &buffer, NULL, NLM_ENCODING_UTF8};
  NLM_PdfHandle pdf = NULL;
  const NLM_SavePdfBlock save = {.size = sizeof save, .pdf = &pdf, .path = &path};
  NLM_ProgressBlock block = {.size = sizeof block, .callback = CallBack, .step = 1e-9, .userData = &pdf};
  /* Uses the a.pdf that the saving tests left in the folder. */
  EXPECT(NLM_OK, OpenPdf(InFolder("a.pdf"), NULL, &pdf));
  EXPECT(NLM_OK, NLM_RegisterProgressCallback(&block));
  EXPECT(NLM_OK, NLM_SavePdf(&save));
  EXPECT(NLM_OK, NLM_GetLastErrorDescription(&lastError));
  EXPECT_TEXT("", text);
  EXPECT(NLM_OK, NLM_RemoveProgressCallback(block.id));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
}

static int32_t Agree(const NLM_FontQuestion *question) { return question != NULL; }

static void TestWrongCalls(void) {
  NLM_ProgressBlock progress = {.size = sizeof progress, .id = 77};
  const int32_t size = sizeof(NLM_CallbackBlock);
  /* The size is looked at first, then the kind and the function. A known kind without a function
     and an unknown kind with one get different errors. */
  const struct {
    NLM_CallbackBlock block;
    int32_t result;
  } kCalls[] = {
      {{.size = size + 4, .callback = {Agree}}, NLM_E_BLOCK_SIZE},
      {{.size = size, .kind = NLM_CHECK_FONTS}, NLM_E_NO_CALLBACK},
      {{.size = size, .kind = NLM_CHANGE_OPI}, NLM_E_NO_CALLBACK},
      {{.size = size, .kind = 3}, NLM_E_NOT_IMPLEMENTED},
      {{.size = size, .kind = 4, .callback = {Agree}}, NLM_E_CALLBACK_TYPE},
      {{.size = size, .kind = -1, .callback = {Agree}}, NLM_E_CALLBACK_TYPE},
      {{.size = size, .kind = NLM_CHECK_FONTS, .callback = {Agree}}, NLM_OK},
  };
  size_t i;
  EXPECT(NLM_E_ARGUMENT, NLM_RegisterProgressCallback(NULL));
  EXPECT(NLM_E_NO_CALLBACK, NLM_RegisterProgressCallback(&progress));
  /* The function is still missing, but the wrong size is what gets reported. */
  progress.size -= 4;
  EXPECT(NLM_E_BLOCK_SIZE, NLM_RegisterProgressCallback(&progress));
  EXPECT(77, progress.id);
  EXPECT(NLM_E_ARGUMENT, NLM_RegisterCallback(NULL));
  for (i = 0; i < sizeof kCalls / sizeof kCalls[0]; ++i) {
    NLM_CallbackBlock block = kCalls[i].block;
    /* A mark that shows whether the id was written: it must change on success and stay on refusal. */
    block.id = 77777;
    EXPECT(kCalls[i].result, NLM_RegisterCallback(&block));
    EXPECT(kCalls[i].result == NLM_OK, block.id != 77777);
    /* After a refusal this removes an id that was not given out by this call, which is accepted as
       well. */
    EXPECT(NLM_OK, NLM_RemoveCallback(block.id));
    EXPECT(NLM_OK, NLM_RemoveCallback(block.id));
  }
}

int main(void) {
  MakeFolder();
  EXPECT(NLM_E_NOT_INITIALIZED, NLM_TestProgress(1));
  EXPECT(1, NLM_Initialize(NULL) < NLM_FIRST_ERROR);
  TestSteps();
  TestIntervals();
  TestOrder();
  /* Comes before the other tests that write files, because it checks the whole listing of the
     folder. */
  TestSaving();
  TestSavesInARow();
  TestCallsFromFunctions();
  TestProgressInProgress();
  TestWrongCalls();
  EXPECT(NLM_OK, NLM_Finalize());
  return Finish();
}
