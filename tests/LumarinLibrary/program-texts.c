/* Result codes and their texts, languages, descriptions of failures, assertions, product names. */
#include "tests/LumarinLibrary/host.h"

/* Checks the texts the library gives out: for result codes, languages, the last failure and the
   library itself. TestErrorStrings asks for each code once and gets two texts, a fixed English one
   through a pointer and a message in the chosen language copied into the buffer; the two often
   differ in wording. TestLanguages runs twice, with the built-in English and again from
   TestTranslations with a French file added, so it reckons with the count it is given.
   TestTranslations starts the library itself and must come after the stop in main. */
static void TestErrorStrings(void) {
  static const struct {
    int32_t code;
    /* The \? in one row is an ordinary question mark, so that text begins with three of them. */
    const char *english;
    const char *message;
  } kTexts[] = {
      {0, "No Error", "No Error"},
      {1, "No description found for this error.", "No description found for this error"},
      {-1, "No description found for this error.", "No description found for this error"},
      {2018, "No valid path for the asked file or the file does not exist.",
       "No valid path for the asked file or the file does not exists."},
      {3019, "Document is a version 1 report document", "Document is a  Report (version 1)."},
      {3031, "No description found for this error.", "Document is a Color Library."},
      {6003, " The mutator is not ready to be edited.", "The mutator is not ready to be edited."},
      {8889, "?\?? contact Norvane Software to resolve this error.", "Contact Norvane to resolve this error."},
      {9999, "Call not implemented.", "Call not implemented."},
  };
  char text[128];
  NLM_Text buffer = {sizeof buffer, text, sizeof text};
  NLM_ErrorStringBlock block = {sizeof block, 0, NULL, &buffer, NLM_ENCODING_UTF8, "enUS"};
  size_t i;
  for (i = 0; i < sizeof kTexts / sizeof kTexts[0]; ++i) {
    buffer.length = sizeof text;
    block.code = kTexts[i].code;
    EXPECT(NLM_OK, NLM_GetErrorString(&block));
    EXPECT_TEXT(kTexts[i].english, block.english);
    EXPECT_TEXT(kTexts[i].message, text);
  }
  /* Only the message depends on the language: the call fails, yet english still holds the text for
     9999, the last code of the table. */
  block.language = "xxXX";
  EXPECT(NLM_E_NO_LANGUAGE_FILE, NLM_GetErrorString(&block));
  EXPECT_TEXT("Call not implemented.", block.english);
  block.size = 4;
  EXPECT(NLM_E_BLOCK_SIZE, NLM_GetErrorString(&block));
  EXPECT(NLM_E_NO_RESULT_MEMORY, NLM_GetErrorString(NULL));
}

static void TestLanguages(void) {
  char codes[64] = "", names[64] = "", unicode[128] = "";
  NLM_Text codeText = {sizeof codeText, codes, sizeof codes}, nameText = {sizeof nameText, names, sizeof names};
  NLM_Text unicodeText = {sizeof unicodeText, unicode, sizeof unicode};
  NLM_LanguagesBlock block = {sizeof block, &codeText, &nameText, &unicodeText};
  int32_t count = 0;
  EXPECT(NLM_OK, NLM_GetLanguageCount(&count));
  EXPECT(1, count >= 1);
  EXPECT(NLM_E_NO_RESULT_MEMORY, NLM_GetLanguageCount(NULL));
  EXPECT(NLM_OK, NLM_GetSupportedLanguages(&block));
  EXPECT_TEXT("enUS", codes);
  EXPECT_TEXT("English", names);
  EXPECT('E', unicode[0]);
  EXPECT(sizeof codes, codeText.length); /* only a call without a buffer tells the length */
  codeText.text = NULL;
  EXPECT(NLM_OK, NLM_GetSupportedLanguages(&block));
  /* Four characters for each code and one between neighbours: 4 for one language, 9 for two. */
  EXPECT(4 + (count - 1) * 5, codeText.length);
  /* One less than the seven letters of "English". */
  nameText.length = 6;
  EXPECT(NLM_E_BUFFER_TOO_SMALL, NLM_GetSupportedLanguages(&block));
  block.codes = NULL;
  EXPECT(NLM_E_ARGUMENT, NLM_GetSupportedLanguages(&block));
}

static void TestDescriptions(void) {
  char text[256];
  NLM_Text buffer = {sizeof buffer, text, sizeof text};
  NLM_LastErrorBlock block = {sizeof block, NULL, &buffer, NLM_ENCODING_UTF8};
  NLM_PdfHandle pdf = NULL;
  /* A PDF by name only, so the open fails on the content and leaves a description to ask for. */
  Run("echo text > text.pdf");
  EXPECT(NLM_E_FILE_TYPE, OpenPdf(InFolder("text.pdf"), NULL, &pdf));
  EXPECT(NLM_OK, NLM_GetLastErrorDescription(&block));
  EXPECT(1, strstr(text, "text.pdf: File type is not supported.") != NULL);
  EXPECT(NLM_OK, NLM_GetLastErrorDescription(&block)); /* asking does not clear it */
  EXPECT(1, strstr(text, "text.pdf") != NULL);
  /* Collecting garbage also clears the last failure, so the description afterwards is empty. */
  EXPECT(NLM_OK, NLM_CollectGarbage());
  buffer.length = sizeof text;
  EXPECT(NLM_OK, NLM_GetLastErrorDescription(&block));
  EXPECT_TEXT("", text);
  EXPECT(NLM_E_ARGUMENT, NLM_GetLastErrorDescription(NULL));
}

/* userData has to point to an int that lives as long as the callback is set. */
static void TakeAssertion(const NLM_Assertion *assertion) { ++*(int *)assertion->userData; }

static void TestAssertCallback(void) {
  int count = 0;
  NLM_AssertBlock block = {sizeof block, TakeAssertion, &count};
  EXPECT(NLM_OK, NLM_SetAssertCallback(&block));
  EXPECT(NLM_OK, NLM_SetAssertCallback(&block));
  block.callback = NULL;
  EXPECT(NLM_E_NO_CALLBACK, NLM_SetAssertCallback(&block));
  /* Needed before returning, as the callback set above was given the address of the local count. A
     second reset with nothing set is no error. */
  EXPECT(NLM_OK, NLM_ResetAssertCallback());
  EXPECT(NLM_OK, NLM_ResetAssertCallback());
}

static void TestLibraryInfo(void) {
  char text[8];
  NLM_Text name = {sizeof name, text, sizeof text}, code = {sizeof code, NULL, 0}, report = {sizeof report, NULL, 0};
  NLM_LibraryInfo info = {.size = sizeof info, .encoding = NLM_ENCODING_UTF16, .productCode = &code};
  NLM_LibraryInfoBlock block = {sizeof block, NLM_ENCODING_UTF8, &info, &report, 1};
  int32_t room;
  EXPECT(NLM_OK, NLM_GetLibraryInfo(&block));
  /* Lengths are in bytes: two characters of UTF-16 make 4. */
  EXPECT(4, code.length); /* "VL" */
  EXPECT(1, report.length > 100);
  room = report.length;
  /* The first call, without a buffer, told the length. One zeroed byte more makes sure that strstr
     finds an end. */
  report.text = calloc((size_t)room + 1, 1);
  EXPECT(NLM_OK, NLM_GetLibraryInfo(&block));
  EXPECT(1, strstr(report.text, "Flattener Library not loaded.") != NULL);
  free(report.text);
  block.report = NULL;
  /* Eight bytes hold only four characters of UTF-16, too few for the product name. The report is
     left out so that the name alone decides the result. */
  info.productName = &name;
  EXPECT(NLM_E_BUFFER_TOO_SMALL, NLM_GetLibraryInfo(&block));
  info.encoding = NLM_ENCODING_NONE;
  EXPECT(NLM_OK, NLM_GetLibraryInfo(&block));
  EXPECT(-1, name.length);
  info.encoding = 7;
  /* Puts the length back to 0, so that the -1 expected below must come from the refused call and
     not from the one before. */
  name.length = 0;
  EXPECT(NLM_E_ENCODING, NLM_GetLibraryInfo(&block));
  EXPECT(-1, name.length);
  EXPECT(NLM_E_ARGUMENT, NLM_GetLibraryInfo(NULL));
}

/* A language file beside the built-in English. */
static void TestTranslations(void) {
  const NLM_FilePath languages = Path(folder);
  const NLM_ResourceBlock resources = {.size = sizeof resources, .languageFolder = &languages};
  const NLM_InitializeBlock start = {.size = sizeof start, .resources = &resources};
  char text[64];
  NLM_Text buffer = {sizeof buffer, text, sizeof text};
  NLM_ErrorStringBlock block = {sizeof block, NLM_E_FILE_NOT_FOUND, NULL, &buffer, NLM_ENCODING_UTF8, "frFR"};
  int32_t count = 0;
  /* The octal escapes are the two UTF-8 bytes of the c with cedilla. An octal escape ends after
     three digits, so the "a" that follows stays a letter. */
  Run("printf 'StringTable frFR UTF8Encoding\\nString 921032, \"Fran\303\247ais\"\\n"
      "String 10003003, \"Pas de fichier.\"\\nEndStringTable\\n' > VL4000FRFR.lng");
  EXPECT(1, NLM_Initialize(&start) < NLM_FIRST_ERROR);
  EXPECT(NLM_OK, NLM_GetLanguageCount(&count));
  /* The built-in English and the one file. */
  EXPECT(2, count);
  EXPECT(NLM_OK, NLM_GetErrorString(&block));
  EXPECT_TEXT("Pas de fichier.", text);
  TestLanguages();
  /* French has no string for this code, and the answer is the general message, not the English
     text for the code. */
  block.code = NLM_E_ARGUMENT; /* not translated */
  buffer.length = sizeof text;
  EXPECT(NLM_OK, NLM_GetErrorString(&block));
  EXPECT_TEXT("No description found for this error", text);
  EXPECT(NLM_OK, NLM_Finalize());
}

int main(void) {
  MakeFolder();
  EXPECT(1, NLM_Initialize(NULL) < NLM_FIRST_ERROR);
  TestErrorStrings();
  TestLanguages();
  TestDescriptions();
  TestAssertCallback();
  TestLibraryInfo();
  EXPECT(NLM_OK, NLM_Finalize());
  TestTranslations();
  return Finish();
}
