/* PDF documents: opening, sharing, what they tell, saving, and everything that can be wrong with a call. */
#include "tests/LumarinLibrary/host.h"

static void TestOpening(void) {
  /* The files differ only in what the catalog holds. The number of entries matters too: an
     ActionListDatabase with one entry is an action list, with two it is a database of them. */
  static const struct {
    const char *name;
    const char *extra;
    int32_t result;
  } kKinds[] = {
      {"plain.pdf", "", NLM_OK},
      {"report1.pdf", "/NVRL:Norvane<</ReportDatabase<<>>>>", NLM_E_IS_REPORT_1},
      {"annotated.pdf", "/NVRL:Norvane<</AnnotatedReport<<>>>>", NLM_E_IS_ANNOTATED_REPORT},
      {"log.pdf", "/NVRL:Norvane<</EditLog 1>>", NLM_E_IS_EDIT_LOG},
      {"profile.pdf", "/NVRL:Norvane<</JobProfile3<<>>>>", NLM_E_IS_PROFILE},
      {"profiles.pdf", "/NVRL:Norvane<</Lumarin<</JobProfileDatabase[]>>>>", NLM_E_IS_PROFILE_DATABASE},
      {"list.pdf", "/NVRL:Norvane<</Lumarin<</ActionListDatabase[1]>>>>", NLM_E_IS_ACTION_LIST},
      {"lists.pdf", "/NVRL:Norvane<</Lumarin<</ActionListDatabase[1 2]>>>>", NLM_E_IS_ACTION_LIST_DATABASE},
      {"queue.pdf", "/NVRL:Norvane<</PDFPackage 1>>", NLM_E_IS_QUEUE},
      {"intent.pdf", "/NVRL:Norvane<</OutputIntentTemplate<<>>>>", NLM_E_IS_OUTPUT_INTENT},
  };
  size_t i;
  NLM_PdfHandle pdf = NULL;
  for (i = 0; i < sizeof kKinds / sizeof kKinds[0]; ++i) {
    WritePdf(kKinds[i].name, kKinds[i].extra);
    EXPECT(kKinds[i].result, OpenPdf(InFolder(kKinds[i].name), NULL, &pdf));
    /* A refused file must leave the handle NULL. This holds from row to row because deleting a
       handle clears the variable. */
    EXPECT(kKinds[i].result == NLM_OK, pdf != NULL);
    if (pdf) EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
  }
  /* None of these starts like a PDF file: plain text, XML under the name of a variable set, and a
     file without a single byte. */
  Run("echo text > text.txt; echo '<?xml version=\"1.0\"?><a/>' > set.NVS; : > empty.pdf");
  EXPECT(NLM_E_FILE_TYPE, OpenPdf(InFolder("text.txt"), NULL, &pdf));
  EXPECT(NLM_E_FILE_TYPE, OpenPdf(InFolder("empty.pdf"), NULL, &pdf));
  EXPECT(NLM_E_IS_VARIABLE_SET, OpenPdf(InFolder("set.NVS"), NULL, &pdf));
  EXPECT(NLM_E_NO_FILE, OpenPdf(folder, NULL, &pdf));
  EXPECT(NLM_E_NO_FILE, OpenPdf(InFolder("missing.pdf"), NULL, &pdf));
  /* The file exists, but in the test's folder: Run changes the directory only in its own shell,
     and a bare name is not looked up there. */
  EXPECT(NLM_E_NO_FILE, OpenPdf("plain.pdf", NULL, &pdf));
  EXPECT(NLM_E_NO_FILE, OpenPdf("", NULL, &pdf));
}

/* Handles on one file share the document, whatever way the path is written. */
static void TestHandles(void) {
  /* `forged` is a real address that the library never gave out as a handle, so it must be refused
     although it is not NULL. */
  NLM_PdfHandle first = NULL, second = NULL, released, forged = (NLM_PdfHandle)&first, none = NULL;
  NLM_ReportHandle report = NULL;
  const NLM_FilePath path = Path(InFolder("report1.pdf")), pdfPath = Path(InFolder("plain.pdf")), here = Path(folder);
  NLM_CreateReportBlock block = {sizeof block, &path, &report};
  /* PLAIN.pdf differs from plain.pdf in the case of its name and has one page instead of two, so a
     page count tells which one was opened. Plain.pdf is an exact copy, which TestSaving later
     compares with the original. */
  Run("ln -s plain.pdf link.pdf; cp plain.pdf Plain.pdf; qpdf --no-warn plain.pdf --pages . 1 -- PLAIN.pdf");
  EXPECT(NLM_OK, OpenPdf(InFolder("plain.pdf"), NULL, &first));
  /* A dot and a symbolic link lead to the same file, yet the caller gets a handle of its own. */
  EXPECT(NLM_OK, OpenPdf(InFolder("./link.pdf"), NULL, &second));
  EXPECT(1, first != second);
  EXPECT(NLM_OK, OpenPdf(InFolder("PLAIN.pdf"), NULL, &released)); /* another file */
  EXPECT(1, CountPages(released));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&released));
  /* Deleting clears only the variable it is given, so this copy keeps the old value and shows that
     a stale handle is refused. The document itself lives on through `second`. */
  released = first;
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&first));
  EXPECT(1, first == NULL);
  EXPECT(2, CountPages(second));
  EXPECT(-NLM_E_ARGUMENT, CountPages(released));
  EXPECT(NLM_E_ARGUMENT, NLM_DeletePdfHandle(&released));
  EXPECT(-NLM_E_ARGUMENT, CountPages(forged));
  EXPECT(-NLM_E_ARGUMENT, CountPages(none));
  EXPECT(NLM_E_ARGUMENT, NLM_DeletePdfHandle(NULL));

  EXPECT(NLM_OK, NLM_CreateReportHandle(&block));
  /* The file is open as a report by now, so the answer is about the open document and not
     NLM_E_IS_REPORT_1 as in TestOpening. */
  EXPECT(NLM_E_DOCUMENT_TYPE, OpenPdf(InFolder("report1.pdf"), NULL, &first));
  /* A handle of the other kind is refused and left as it is; the report can still be deleted
     properly afterwards. */
  released = (NLM_PdfHandle)report;
  EXPECT(NLM_E_ARGUMENT, NLM_DeletePdfHandle(&released));
  EXPECT(1, released != NULL);
  EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
  block.path = &pdfPath;
  EXPECT(NLM_E_DOCUMENT_TYPE, NLM_CreateReportHandle(&block)); /* open as a PDF document */
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&second));
  /* With the last PDF handle gone the file itself is looked at, and the answer changes from the
     open document's type to the file's. */
  EXPECT(NLM_E_IS_PDF, NLM_CreateReportHandle(&block));
  block.path = &here;
  /* Reports have their own code for this: opening the same folder as a PDF document gives
     NLM_E_NO_FILE. */
  EXPECT(NLM_E_FILE_NOT_FOUND, NLM_CreateReportHandle(&block));
}

static void TestInfo(void) {
  char title[16], author[4];
  NLM_Text titleText = {sizeof titleText, title, sizeof title}, authorText = {sizeof authorText, author, sizeof author};
  /* The 77 is no possible day, so it shows whether the field was written. */
  NLM_DateTime created = {.size = sizeof created}, modified = {.size = sizeof modified, .day = 77};
  NLM_PdfHandle pdf = NULL;
  NLM_DocumentInfoBlock info = {.size = sizeof info, .pdf = &pdf, .encoding = NLM_ENCODING_UTF8};
  EXPECT(NLM_OK, OpenPdf(InFolder("plain.pdf"), NULL, &pdf));
  info.title = &titleText;
  info.creationDate = &created;
  info.modDate = &modified;
  EXPECT(NLM_OK, NLM_GetDocumentInfo(&info));
  EXPECT_TEXT("\xC3\x84nderung", title);
  /* The title has eight characters, but the first takes two bytes in UTF-8. The final zero is not
     counted. */
  EXPECT(9, titleText.length);
  EXPECT(1, info.majorVersion);
  EXPECT(6, info.minorVersion);
  /* As the clock showed it, two hours before Greenwich knew of the new month. */
  EXPECT(1, created.day);
  EXPECT(3, created.month);
  EXPECT(1, created.hour);
  EXPECT(1, created.zoneSign);
  EXPECT(2, created.zoneHours);
  EXPECT(77, modified.day); /* the document has none */

  titleText.length = 9; /* no room for a zero, and none is needed */
  EXPECT(NLM_OK, NLM_GetDocumentInfo(&info));
  /* One byte short of the nine. The call fails and leaves the length alone, so it does not tell
     how much room is needed. */
  titleText.length = 8;
  EXPECT(NLM_E_BUFFER_TOO_SMALL, NLM_GetDocumentInfo(&info));
  EXPECT(8, titleText.length);
  /* A negative length is treated as too little room and not as a huge one. */
  titleText.length = -1;
  EXPECT(NLM_E_BUFFER_TOO_SMALL, NLM_GetDocumentInfo(&info));
  titleText.length = sizeof title;
  /* The first letter of the title does not exist in ASCII, and it is an error instead of being
     replaced. */
  info.encoding = NLM_ENCODING_ASCII;
  EXPECT(NLM_E_NOT_ENCODABLE, NLM_GetDocumentInfo(&info));
  info.encoding = NLM_ENCODING_UTF16;
  /* Without a buffer only the length is asked for: eight characters of two bytes make 16, with no
     byte order mark and no zero. */
  titleText.text = NULL;
  EXPECT(NLM_OK, NLM_GetDocumentInfo(&info));
  EXPECT(16, titleText.length);

  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));

  /* Half a surrogate pair is no character, and no reason to fail. */
  Run("sed 's/<FEFF00C4[^>]*>/<FEFFD8000041>/' plain.pdf > half.pdf");
  EXPECT(NLM_OK, OpenPdf(InFolder("half.pdf"), NULL, &pdf));
  titleText.text = title;
  titleText.length = sizeof title;
  info.encoding = NLM_ENCODING_UTF8;
  EXPECT(NLM_OK, NLM_GetDocumentInfo(&info));
  /* The lone half becomes the replacement character U+FFFD, three bytes in UTF-8. The A is written
     as \x41 because a plain A would be read as one more digit of the escape before it. */
  EXPECT_TEXT("\xEF\xBF\xBD\x41", title);

  info.encoding = NLM_ENCODING_NONE;
  EXPECT(NLM_E_ENCODING, NLM_GetDocumentInfo(&info));
  info.encoding = NLM_ENCODING_UTF8;
  info.author = &authorText;
  /* The size of an inner block is checked as well as that of the outer one. */
  authorText.size = 8;
  EXPECT(NLM_E_BLOCK_SIZE, NLM_GetDocumentInfo(&info));
  info.size -= 4;
  EXPECT(NLM_E_BLOCK_SIZE, NLM_GetDocumentInfo(&info));
  EXPECT(NLM_E_ARGUMENT, NLM_GetDocumentInfo(NULL));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
}

/* The block comes by value, so the rows of a table can be used again, and the fields that every
   save needs are filled in here. Without a name the path block is still passed, with NULL in it,
   which means the document's own file. */
static int32_t Save(NLM_PdfHandle *pdf, const char *name, NLM_SavePdfBlock block) {
  const NLM_FilePath path = Path(name ? InFolder(name) : NULL);
  block.size = sizeof block;
  block.pdf = pdf;
  block.path = &path;
  return NLM_SavePdf(&block);
}

static void TestSaving(void) {
  /* The size of 0 in the first row merely leaves all options at zero; Save puts in the real one.
     Each check is a shell command that succeeds when qpdf finds what the options asked for. */
  static const struct {
    const char *name;
    NLM_SavePdfBlock block;
    const char *check;
  } kSaves[] = {
      {"copy.pdf", {.size = 0}, "qpdf --check copy.pdf > check.txt"},
      {"merged.pdf", {.merge = 1}, "qpdf --check merged.pdf > check.txt"},
      {"linear.pdf", {.linearize = 1}, "qpdf --check-linearization linear.pdf | grep -q 'no linearization errors'"},
      {"rc4.pdf", {.encryption = NLM_ENCRYPTION_RC4_40}, "qpdf --show-encryption rc4.pdf | grep -q 'R = 2'"},
      {"aes.pdf",
       {.encryption = NLM_ENCRYPTION_AES_128, .printing = NLM_PRINTING_NONE, .copying = NLM_COPYING_ALL},
       "qpdf --password=u --show-encryption aes.pdf > aes.txt; grep -q AESv2 aes.txt && "
       "grep -q 'print low resolution: not allowed' aes.txt && grep -q 'extract for any purpose: allowed' aes.txt"},
  };
  const NLM_Text user = Bytes("u"), owner = Bytes("o");
  const NLM_Passwords passwords = {sizeof passwords, &user, &owner};
  NLM_PdfHandle pdf = NULL, other = NULL;
  size_t i;
  for (i = 0; i < sizeof kSaves / sizeof kSaves[0]; ++i) {
    NLM_SavePdfBlock block = kSaves[i].block;
    /* Set here because a static table cannot hold the address of a local variable. */
    if (block.encryption) block.passwords = &passwords;
    EXPECT(NLM_OK, OpenPdf(InFolder("plain.pdf"), NULL, &pdf));
    EXPECT(NLM_OK, Save(&pdf, kSaves[i].name, block));
    EXPECT(2, CountPages(pdf)); /* the handle stands for the new file */
    EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
    /* Prints the command itself, since EXPECT would name only the expression and not the row. */
    if (Run(kSaves[i].check) != 0) printf("%s\n", kSaves[i].check), ++failures;
  }
  EXPECT(0, Run("cmp plain.pdf Plain.pdf")); /* the original is as it was */

  EXPECT(NLM_E_ENCRYPTED, OpenPdf(InFolder("aes.pdf"), NULL, &pdf));
  EXPECT(NLM_E_ENCRYPTED, OpenPdf(InFolder("aes.pdf"), "wrong", &pdf));
  /* This handle stays open on purpose, so that aes.pdf is taken when the next save aims at it. */
  EXPECT(NLM_OK, OpenPdf(InFolder("aes.pdf"), "u", &pdf));
  EXPECT(2, CountPages(pdf));

  /* Nobody takes the file of another open document. */
  EXPECT(NLM_OK, OpenPdf(InFolder("copy.pdf"), NULL, &other));
  /* Refused while `pdf` is open on that file; the same call succeeds once that handle is deleted. */
  EXPECT(NLM_E_STILL_OPEN, Save(&other, "aes.pdf", kSaves[0].block));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
  EXPECT(NLM_OK, Save(&other, "aes.pdf", kSaves[0].block));

  /* After a failed save the document can still be saved elsewhere. */
  Run("mkdir taken.pdf");
  /* A folder is in the way. Any error will do, so the test asks only whether the code is in the
     range of errors and not a warning. */
  EXPECT(1, Save(&other, "taken.pdf", kSaves[0].block) >= NLM_FIRST_ERROR);
  EXPECT(2, CountPages(other));
  /* Neither folder exists yet; saving creates them. */
  EXPECT(NLM_OK, Save(&other, "new/folder/a.pdf", kSaves[0].block));
  EXPECT(0, Run("qpdf --check new/folder/a.pdf > check.txt"));
  EXPECT(NLM_OK, Save(&other, NULL, kSaves[0].block)); /* its own file */
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&other));
}

static void TestWrongSaves(void) {
  NLM_PdfHandle pdf = NULL, none = NULL;
  /* The relative path is refused although the file need not exist yet, since a save has to know
     where it goes. */
  const NLM_FilePath path = Path(InFolder("wrong.pdf")), relative = Path("wrong.pdf");
  const NLM_FilePath styled = {sizeof styled, "/a", NLM_ENCODING_UTF8, 3, NULL};
  const NLM_FilePath encoded = {sizeof encoded, "/a", NLM_ENCODING_NONE, NLM_PATH_NATIVE, NULL};
  /* A path that refers to a second path is refused, even though both are good by themselves. */
  const NLM_FilePath referenced = {sizeof referenced, "/a", NLM_ENCODING_UTF8, NLM_PATH_NATIVE, &path};
  const NLM_Text user = {sizeof user, NULL, -1};
  const NLM_Passwords passwords = {sizeof passwords, &user, NULL};
  const int32_t size = sizeof(NLM_SavePdfBlock);
  /* Each row but the last spoils one thing in a call that would otherwise work. A missing pointer
     to the handle gives NLM_E_HANDLE, but a pointer to an empty handle gives NLM_E_ARGUMENT. The
     table is not static because it holds the addresses of local variables. */
  const struct {
    NLM_SavePdfBlock block;
    int32_t result;
  } kCalls[] = {
      {{.size = size - 1, .pdf = &pdf, .path = &path}, NLM_E_BLOCK_SIZE},
      {{.size = size, .path = &path}, NLM_E_HANDLE},
      {{.size = size, .pdf = &none, .path = &path}, NLM_E_ARGUMENT},
      {{.size = size, .pdf = &pdf}, NLM_E_ARGUMENT},
      {{.size = size, .pdf = &pdf, .path = &relative}, NLM_E_NO_FILE},
      {{.size = size, .pdf = &pdf, .path = &styled}, NLM_E_ENUM_VALUE},
      {{.size = size, .pdf = &pdf, .path = &encoded}, NLM_E_ENCODING},
      {{.size = size, .pdf = &pdf, .path = &referenced}, NLM_E_ARGUMENT},
      {{.size = size, .pdf = &pdf, .path = &path, .passwords = &passwords}, NLM_E_ARGUMENT},
      {{.size = size, .pdf = &pdf, .path = &path, .encryption = 4}, NLM_E_ENUM_VALUE},
      {{.size = size, .pdf = &pdf, .path = &path, .changes = -1}, NLM_E_ENUM_VALUE},
      /* Version 1 has no last field. */
      {{.size = offsetof(NLM_SavePdfBlock, linearize), .pdf = &pdf, .path = &path, .linearize = 1}, NLM_OK},
  };
  size_t i;
  EXPECT(NLM_OK, OpenPdf(InFolder("plain.pdf"), NULL, &pdf));
  for (i = 0; i < sizeof kCalls / sizeof kCalls[0]; ++i) EXPECT(kCalls[i].result, NLM_SavePdf(&kCalls[i].block));
  /* The size in the last row ends before `linearize`, so the 1 in it must not be read and the file
     must not be linearized. The 2 comes only from the explicit exit after grep has found the
     words; otherwise the code would be grep's own. */
  EXPECT(2, Run("qpdf --check-linearization wrong.pdf 2>&1 | grep -q 'not linearized' && exit 2"));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
}

/* Passes the address of its own copy of the handle, so the caller's variable stays as it is. An
   empty file name means the document's own file. */
static int32_t SaveTo(NLM_PdfHandle pdf, const char *file) {
  const NLM_FilePath path = Path(file);
  const NLM_SavePdfBlock block = {.size = sizeof block, .pdf = &pdf, .path = &path};
  return NLM_SavePdf(&block);
}

static void TestFilesThatChange(void) {
  NLM_PdfHandle pdf = NULL, newer = NULL;
  WritePdf("hot.pdf", "");
  WritePdf("longer.pdf", "/Lang(en)");
  EXPECT(NLM_OK, OpenPdf(InFolder("hot.pdf"), NULL, &pdf));
  /* cp writes into the existing file, so the content that the open document relies on is gone, and
     the document can no longer be saved anywhere. */
  Run("cp longer.pdf hot.pdf");
  EXPECT(NLM_E_FILE_IN_USE, SaveTo(pdf, InFolder("mixed.pdf")));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));

  EXPECT(NLM_OK, OpenPdf(InFolder("hot.pdf"), NULL, &pdf));
  /* mv puts another file under the name instead, while the old one lives on for whoever has it
     open. one.pdf is kept to compare with later. */
  Run("qpdf --no-warn longer.pdf --pages . 1 -- one.pdf; cp one.pdf next.pdf; mv next.pdf hot.pdf");
  /* Opens the new file with its one page and does not join the older document, although both were
     opened by the same path. */
  EXPECT(NLM_OK, OpenPdf(InFolder("hot.pdf"), NULL, &newer));
  EXPECT(1, CountPages(newer));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&newer));
  /* Saving in place would overwrite a file that the document never came from. */
  EXPECT(NLM_E_FILE_IN_USE, SaveTo(pdf, ""));
  /* The new file is untouched, and the failed save above left nothing behind. */
  EXPECT(0, Run("cmp one.pdf hot.pdf && test ! -e mixed.pdf"));
  /* Another path still works, and the two pages show that the content is that of the old file. */
  EXPECT(NLM_OK, SaveTo(pdf, InFolder("rescued.pdf")));
  EXPECT(2, CountPages(pdf));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
}

int main(void) {
  MakeFolder();
  /* A warning is good enough here, as these tests do not need everything that the library can
     load. */
  EXPECT(1, NLM_Initialize(NULL) < NLM_FIRST_ERROR);
  /* The order matters: TestOpening writes plain.pdf and report1.pdf, and TestHandles makes the
     copy Plain.pdf, which later tests use. */
  TestOpening();
  TestHandles();
  TestInfo();
  TestSaving();
  TestWrongSaves();
  TestFilesThatChange();
  EXPECT(NLM_OK, NLM_Finalize());
  return Finish();
}
