/* Walking through folders. */
#include "tests/LumarinLibrary/host.h"

#include <sys/stat.h>

/* All tests share this iterator. Starting it again simply begins a new walk, also in the middle of
   another. TestWrongCalls ends it, which is why main creates it once more. */
static NLM_IteratorHandle iterator = NULL;

/* On NLM_OK the iterator already stands on the first match. A folder without a match gives
   NLM_E_ITERATOR_END at once. */
static int32_t Start(const char *name, int32_t filter) {
  const NLM_FilePath path = Path(name);
  const NLM_StartFolderBlock block = {sizeof block, &path, filter, &iterator};
  return NLM_StartIteratorFolder(&block);
}

static int32_t GetKind(void) {
  NLM_QueryTypeBlock block = {sizeof block, &iterator, 0};
  const int32_t result = NLM_QueryType(&block);
  return result == NLM_OK ? block.kind : -result;
}

/* The names in the folder that the filter selects. */
static const char *List(int32_t filter) {
  /* Overwritten by the next call, so a result must be compared before List runs again. */
  static char names[1024];
  int32_t result;
  names[0] = '\0';
  /* The first name comes from Start and the others from NLM_NextIterator, so the body has to run
     before the first step. */
  for (result = Start(InFolder("files"), filter); result == NLM_OK; result = NLM_NextIterator(&iterator)) {
    struct stat status;
    char path[256] = "";
    NLM_Text text = {sizeof text, path, sizeof path - 1};
    const NLM_IteratorPathBlock block = {sizeof block, &iterator, NLM_ENCODING_UTF8, &text};
    EXPECT(NLM_OK, NLM_GetIteratorPath(&block));
    /* Not stat, which would follow the link "broken" to a file that does not exist and fail. */
    EXPECT(0, lstat(path, &status));
    strcat(names, strrchr(path, '/') + 1);
    strcat(names, " ");
  }
  /* A walk has to stop because it came to its end and not because of some other error. After that
     the iterator counts as not started. */
  EXPECT(filter ? NLM_E_ITERATOR_END : NLM_E_ENUM_VALUE, result);
  EXPECT(-NLM_E_ITERATOR_NOT_STARTED, GetKind());
  return names;
}

static void TestFilters(void) {
  Run("mkdir -p files/folder files/.hidden && echo '<?xml version=\"1.0\"?><a/>' > files/set.nvs");
  /* The torn file has nothing but a PDF header and the link leads nowhere. Both have to turn up as
     unknown and not get lost. */
  Run("echo text > files/text; echo %PDF-1.4 > files/torn.pdf; ln -s missing files/broken");
  WritePdf("files/a.pdf", "");
  WritePdf("files/b\xFF.pdf", ""); /* no text, but a name */
  /* The next three are PDF files without an extension. What they hold decides their kind, not
     their name. */
  WritePdf("files/profile", "/NVRL:Norvane<</JobProfile3<<>>>>");
  WritePdf("files/list", "/NVRL:Norvane<</Lumarin<</ActionListDatabase[1]>>>>");
  WritePdf("files/report", "/NVRL:Norvane<</ReportDatabase<<>>>>");
  /* The filter for PDF leaves out the three files that are PDF by format but carry a profile, an
     action list or a report. */
  EXPECT_TEXT("a.pdf b\xFF.pdf ", List(NLM_KIND_PDF));
  EXPECT_TEXT("list profile ", List(NLM_KIND_MUTATOR));
  EXPECT_TEXT("report ", List(NLM_KIND_REPORT));
  EXPECT_TEXT("report ", List(NLM_KIND_REPORT_1));
  EXPECT_TEXT("set.nvs ", List(NLM_KIND_VARIABLE_SET));
  EXPECT_TEXT(".hidden folder ", List(NLM_KIND_FOLDER));
  /* Together the two filters select more than each alone: the profile, the list, the report and
     the variable set come along. Only what is unknown stays out. */
  EXPECT_TEXT(".hidden a.pdf b\xFF.pdf folder list profile report set.nvs ", List(NLM_KIND_FOLDER | NLM_KIND_PDF));
  EXPECT_TEXT("broken text torn.pdf ", List(NLM_KIND_UNKNOWN));
  EXPECT_TEXT("", List(NLM_KIND_QUEUE));
  EXPECT(NLM_E_ENUM_VALUE, Start(folder, 0));
  EXPECT(NLM_E_ENUM_VALUE, Start(folder, 1));
  /* A folder that does not exist counts as an empty one. A path that is not a full one, as in the
     next line, is an error of its own. */
  EXPECT(NLM_E_ITERATOR_END, Start(InFolder("missing"), NLM_KIND_PDF));
  EXPECT(NLM_E_NO_FOLDER, Start("files", NLM_KIND_PDF));
}

/* Walks through the folder that TestFilters has filled. The block points at a variable for the
   handle, which is changed to suit the kind that is opened. */
static void TestOpening(void) {
  NLM_PdfHandle pdf = NULL;
  NLM_ReportHandle report = NULL;
  NLM_OpenCurrentBlock block = {sizeof block, &iterator, 0, &pdf, NULL};
  EXPECT(NLM_OK, Start(InFolder("files"), NLM_KIND_PDF));
  EXPECT(NLM_OK, NLM_CreateDocumentHandleFromIterator(&block));
  EXPECT(NLM_KIND_PDF, block.kind);
  EXPECT(2, CountPages(pdf));
  EXPECT(NLM_OK, NLM_DeletePdfHandle(&pdf));
  EXPECT(NLM_OK, Start(InFolder("files"), NLM_KIND_REPORT));
  block.document = &report;
  EXPECT(NLM_OK, NLM_CreateDocumentHandleFromIterator(&block));
  EXPECT(NLM_KIND_REPORT, block.kind);
  EXPECT(NLM_OK, NLM_DeleteReportHandle(&report));
  block.document = NULL;
  EXPECT(NLM_E_ARGUMENT, NLM_CreateDocumentHandleFromIterator(&block));
  block.document = &pdf;
  /* The profile is recognised by its key but has nothing in it. So the walk finds it, and opening
     it fails. */
  EXPECT(NLM_OK, Start(InFolder("files"), NLM_KIND_PROFILE));
  EXPECT(NLM_E_MUTATOR_FILE, NLM_CreateDocumentHandleFromIterator(&block));
  /* The kind is filled in although the opening failed, and it is the general one, not the
     NLM_KIND_PROFILE asked for. */
  EXPECT(NLM_KIND_MUTATOR, block.kind);
  EXPECT(NLM_E_ITERATOR_END, NLM_NextIterator(&iterator));
  EXPECT(NLM_E_ITERATOR_NOT_STARTED, NLM_CreateDocumentHandleFromIterator(&block));
}

/* Also with a cipher that the library lacks, it is not passed over in silence. */
static void TestEncryptedFiles(void) {
  NLM_PdfHandle pdf = NULL;
  NLM_OpenCurrentBlock block = {sizeof block, &iterator, 0, &pdf, NULL};
  Run("mkdir locked && qpdf --encrypt u o 128 --use-aes=y -- --empty locked/a && qpdf --encrypt u o 256 -- --empty "
      "locked/b");
  /* Both files are listed without their password. The refusal comes with the opening, and the
     iterator can go on after it. */
  EXPECT(NLM_OK, Start(InFolder("locked"), NLM_KIND_PDF));
  EXPECT(NLM_E_ENCRYPTED, NLM_CreateDocumentHandleFromIterator(&block));
  EXPECT(NLM_OK, NLM_NextIterator(&iterator));
  EXPECT(NLM_E_ENCRYPTED, NLM_CreateDocumentHandleFromIterator(&block));
}

static void TestDatabases(void) {
  int32_t database;
  /* From one below to one above the numbers that exist, 1 to 11. */
  for (database = 0; database <= 12; ++database) {
    const NLM_StartDatabaseBlock block = {sizeof block, database, &iterator};
    const int32_t result = NLM_StartIteratorDatabase(&block);
    if (database < 1 || database > 11) {
      EXPECT(NLM_E_ENUM_VALUE, result);
    } else {
      EXPECT(1, result == NLM_OK || result == NLM_E_ITERATOR_END); /* what this machine has there */
    }
    /* The second function knows 1 to 8 and must otherwise agree with the first. So 0 is
       NLM_E_ENUM_VALUE for both, while 9 to 12 are NLM_E_NOT_IMPLEMENTED here, even 12, which the
       first refuses as a wrong number. */
    EXPECT(database > 8 ? NLM_E_NOT_IMPLEMENTED : result, NLM_StartIteratorMutator(&block));
  }
}

static void TestWrongCalls(void) {
  NLM_IteratorHandle none = NULL, ended;
  NLM_PdfHandle pdf = NULL;
  char path[256];
  NLM_Text text = {sizeof text, path, 0};
  NLM_IteratorPathBlock pathBlock = {sizeof pathBlock, &iterator, NLM_ENCODING_UTF8, &text};
  NLM_QueryTypeBlock type = {sizeof type, &none, 0};
  /* Each row has one mistake. They share the variable none, which must still be null after them: a
     refused call writes no handle. */
  const struct {
    NLM_CreateIteratorBlock block;
    int32_t result;
  } kCalls[] = {{{sizeof(NLM_CreateIteratorBlock) + 4, 1, &none}, NLM_E_BLOCK_SIZE},
                {{sizeof(NLM_CreateIteratorBlock), 0, &none}, NLM_E_ENUM_VALUE},
                {{sizeof(NLM_CreateIteratorBlock), 3, &none}, NLM_E_ENUM_VALUE},
                {{sizeof(NLM_CreateIteratorBlock), 2, NULL}, NLM_E_ARGUMENT}};
  size_t i;
  for (i = 0; i < sizeof kCalls / sizeof kCalls[0]; ++i) EXPECT(kCalls[i].result, NLM_CreateIterator(&kCalls[i].block));
  EXPECT(1, none == NULL);
  EXPECT(NLM_E_HANDLE, NLM_QueryType(&type));
  EXPECT(NLM_E_HANDLE, NLM_NextIterator(NULL));
  EXPECT(NLM_E_HANDLE, NLM_EndIterator(&none));
  EXPECT(NLM_OK, OpenPdf(InFolder("files/a.pdf"), NULL, &pdf));
  /* A living handle of another kind is NLM_E_ARGUMENT, whereas a null handle is NLM_E_HANDLE. */
  none = (NLM_IteratorHandle)pdf;
  EXPECT(NLM_E_ARGUMENT, NLM_EndIterator(&none));

  EXPECT(NLM_OK, Start(InFolder("files"), NLM_KIND_PDF));
  /* Without a buffer the call succeeds and tells the length, which does not count the closing
     zero. */
  text.text = NULL;
  EXPECT(NLM_OK, NLM_GetIteratorPath(&pathBlock));
  EXPECT(strlen(InFolder("files/a.pdf")), text.length);
  text.text = path;
  path[0] = 'x';
  /* One less than the path needs. The 'x' shows that nothing is written when the room is too
     small, not even a part. */
  --text.length;
  EXPECT(NLM_E_BUFFER_TOO_SMALL, NLM_GetIteratorPath(&pathBlock));
  EXPECT('x', path[0]);
  pathBlock.encoding = 1;
  EXPECT(NLM_E_ENCODING, NLM_GetIteratorPath(&pathBlock));

  /* Ending sets the variable to null, so a copy is needed to try the old handle afterwards. */
  ended = iterator;
  EXPECT(NLM_OK, NLM_EndIterator(&iterator));
  EXPECT(1, iterator == NULL);
  EXPECT(NLM_E_HANDLE, NLM_NextIterator(&ended));
}

int main(void) {
  const NLM_CreateIteratorBlock create = {sizeof create, 1, &iterator};
  MakeFolder();
  EXPECT(NLM_E_NOT_INITIALIZED, NLM_CreateIterator(&create));
  EXPECT(1, NLM_Initialize(NULL) < NLM_FIRST_ERROR);
  EXPECT(NLM_OK, NLM_CreateIterator(&create));
  /* Created is not started: until a folder or database is chosen there is nothing to step through. */
  EXPECT(NLM_E_ITERATOR_NOT_STARTED, NLM_NextIterator(&iterator));
  EXPECT(-NLM_E_ITERATOR_NOT_STARTED, GetKind());
  TestFilters();
  TestOpening();
  TestEncryptedFiles();
  TestDatabases();
  TestWrongCalls();
  EXPECT(NLM_OK, NLM_CreateIterator(&create)); /* the stop takes it along */
  EXPECT(NLM_OK, NLM_Finalize());
  return Finish();
}
