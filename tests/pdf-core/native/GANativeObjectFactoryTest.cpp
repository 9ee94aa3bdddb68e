/*
 * Tests how objects are numbered, read on demand, changed and saved, mostly on files that are put
 * together by hand. Factory::Write produces bodies, tables and trailers with chosen numbers and
 * generations, and the tests then open, change, save and reopen the result. Many cases are about
 * references whose generation or row doesn't match: they must stay null or find their object, and
 * must not meet a new one. The last test applies random operations to a document and to a simple
 * model, and compares both after every step.
 */
#include "pdf-core/native/GANativeObjectFactory.h"

#include <cstdlib>
#include <filesystem>
#include <random>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/native/GANativeWriter.h"
#include "pdf-core/objects/GAExceptions.h"
#include "tests/pdf-core/TestDoc.h"

namespace {

class Factory : public DocTest {
 protected:
  // Announces that memory is low, so that objects which can be read again may be dropped.
  static void FreeMemory() { GSignal<GEmptyMessage>::For(kLowMemorySignal).Emit({}); }
  GPathName SaveNew(const char* name) {
    GADoc doc = MakeDoc();
    doc.Save(GADocSaveParams(0, folder_ / name));
    doc.Close();
    return folder_ / name;
  }
  // A file with these objects, a list for each revision; "startxref" leads nowhere when it is `broken`.
  struct Row {
    int number, generation;
    std::string body;  // empty: free
  };
  // Each item gets a section of its own in the table, so the numbers may have gaps. The trailer is
  // fixed: the catalog must be object 1, and /Size is 9 whatever the items are.
  GPathName Write(const char* name, const std::vector<std::vector<Row>>& revisions, bool broken = false) {
    std::string text = "%PDF-1.4\n";
    std::size_t previous = 0;
    for (const auto& rows : revisions) {
      std::string table = "xref\n";
      char row[64];
      for (const Row& item : rows) {
        // The offset is the present length of the text, so the row must be made before the body is
        // appended. A free item gets the offset 0 and no body.
        std::snprintf(row, sizeof(row), "%d 1\n%010zu %05d %c \n", item.number, item.body.empty() ? 0 : text.size(),
                      item.generation, item.body.empty() ? 'f' : 'n');
        table += row;
        if (item.body.empty()) continue;
        text +=
            std::to_string(item.number) + " " + std::to_string(item.generation) + " obj\n" + item.body + "\nendobj\n";
      }
      // The table begins behind the bodies of its revision. Its place is needed twice: for
      // "startxref" here and for /Prev in the next revision.
      const std::size_t start = text.size();
      // The first revision has no predecessor, which a `previous` of 0 stands for; a table can't
      // begin at 0, as the header is there.
      text += table + "trailer\n<< /Size 9 /Root 1 0 R " +
              (previous ? "/Prev " + std::to_string(previous) : std::string()) + " >>\nstartxref\n" +
              std::to_string(broken ? 3 : start) + "\n%%EOF\n";
      previous = start;
    }
    WriteTestFile(folder_ / name, text);
    return folder_ / name;
  }
};

const char kPages[] = "<< /Type /Pages /Kids [3 0 R] /Count 1 >>";
const char kPage[] = "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 9 9] >>";

TEST_F(Factory, ReadOnlyDocumentsGetNoNewObjects) {
  const GPathName path =
      Write("a.pdf",
            {{{0, 65535, ""}, {1, 0, "<< /Type /Catalog /Pages 2 0 R >>"}, {2, 0, kPages}, {3, 0, kPage}, {4, 1, ""}}});
  GADoc doc(path, GBuffer(), false);
  // Number 4 is free and could be given out. Asking several times shows that a refused attempt
  // doesn't open the way for the next.
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(GetThrownCode([&] { GADict(doc, kGAIndirect); }), GACode::kReadOnlyCreate) << i;
  }
  doc.Close();
}

TEST_F(Factory, FailedEncryptionLeavesNoTrace) {
  const GPathName path = SaveNew("a.pdf");
  GADoc doc(path);
  GADocSaveParams params;
  // An owner password makes the save encrypt the file, and the fault then stops that save halfway.
  params.SetOwnerPassword(GBuffer("o"));
  {
    // The fault lasts until the end of the block, so the save after it can write again.
    GFileFault fault(3);
    EXPECT_NE(GetThrownCode([&] { doc.Save(params); }), 0);
  }
  EXPECT_FALSE(doc.IsEncrypted());
  // The settings of the failed save must not be picked up by a plain one.
  doc.Save(GADocSaveParams());
  EXPECT_FALSE(doc.IsEncrypted());
  doc.Close();
  ExpectSound(path);
}

// The table can't be found, so the file is rebuilt from the objects in it. Number 5 occurs twice,
// with generations 0 and 1, and the newer catalog asks for generation 1.
TEST_F(Factory, RebuiltUpdateKeepsTheNewestGeneration) {
  const GPathName path = Write("a.pdf",
                               {{{0, 65535, ""},
                                 {1, 0, "<< /Type /Catalog /Pages 2 0 R /X 5 0 R >>"},
                                 {2, 0, kPages},
                                 {3, 0, kPage},
                                 {5, 0, "(old)"}},
                                {{1, 0, "<< /Type /Catalog /Pages 2 0 R /X 5 1 R >>"}, {5, 1, "(new)"}}},
                               true);
  GADoc doc(path);
  ASSERT_EQ(doc.GetRoot().GetString("X"_name).GetText().ToUTF8(), "new");
  doc.GetRoot().Put("Y"_name, GANumber(doc, 1));
  doc.Save(GADocSaveParams(GADocSaveParams::kIncremental));
  // The update is written onto a file whose table was useless. The reference has to work
  // afterwards in memory and, as qpdf shows, in the file.
  EXPECT_TRUE(doc.GetRoot().Get("X"_name).Is(kGAString));
  doc.Close();
  EXPECT_NE(Run("qpdf --show-object=5,1 " + path.GetNative()).find("new"), std::string::npos);
}

TEST_F(Factory, ReusedNumbers) {
  // The catalog refers to 5 0 in each case, while number 5 has passed to generation 1 or is free.
  const auto startWith = [](const Row& row) {
    return std::vector<Row>{
        {0, 65535, ""}, {1, 0, "<< /Type /Catalog /Pages 2 0 R /X 5 0 R >>"}, {2, 0, kPages}, {3, 0, kPage}, row};
  };
  // In both lists a free row for number 5 with generation 1 comes before the other object. That
  // row proves the deletion, so 5 0 R must not find 5 1.
  const Row deleted{5, 0, "(deleted)"}, nothing{5, 1, ""}, another{5, 1, "(other)"};
  // Deleted by an update, or before the file was written anew.
  for (const std::vector<std::vector<Row>>& revisions :
       {std::vector<std::vector<Row>>{startWith(deleted), {nothing}, {another}}, {startWith(nothing), {another}}}) {
    GADoc doc(Write("a.pdf", revisions));
    EXPECT_TRUE(doc.GetRoot().Get("X"_name).IsNull()) << "a deleted object is back";
    doc.Close();
  }
  // Here the free row still has generation 0, the same as the reference. An object made now under
  // 5 0 would suddenly appear as X.
  const GPathName free = Write("b.pdf", {startWith(deleted), {{5, 0, ""}}});
  GADoc other(free);
  const GADict made(other, kGAIndirect);
  other.GetRoot().Put("Y"_name, made);
  EXPECT_TRUE(other.GetRoot().Get("X"_name).IsNull());
  EXPECT_TRUE(other.GetObject(made.GetObjectNumber()) == made);
  other.Close();
}

// A page is taken out of 100,000 without reading those before it. MuPDF leaves references of another generation.
TEST_F(Factory, RemovingAMemberReadsNoOther) {
  // Object 5 has generation 1, so the first spelling is a reference of another generation and the
  // second an exact one. Both have to be recognised as the member to be removed.
  for (const char* removed : {"5 0 R", "5 1 R"}) {
    GADoc doc(Write("a.pdf", {{{0, 65535, ""},
                               {1, 0, std::string("<< /Type /Catalog /Pages 2 0 R /X [4 0 R ") + removed + "] >>"},
                               {2, 0, kPages},
                               {3, 0, kPage},
                               {4, 0, "(stays)"},
                               {5, 1, "(goes)"}}}));
    const GAArray array = doc.GetRoot().GetArray("X"_name);
    const GAObject last = array.GetAt(1);
    array.Remove(last);
    // This has to be asked before the text of the remaining member is fetched, since fetching
    // loads it.
    EXPECT_FALSE(GAGetNative(doc.GetRoot()).GetFactory().IsLoaded({4, 0})) << removed;
    ASSERT_EQ(array.GetCount(), 1) << removed;
    EXPECT_EQ(array.GetStringAt(0).GetText().ToUTF8(), "stays") << removed;
    doc.Close();
  }
}

// Other programs find the object, so the copy has less to show.
TEST_F(Factory, AReferenceToAGenerationThatNeverWasIsALoss) {
  // Saves a copy of a file with the given catalog entry and page tree. Returns whether a loss was
  // reported, and the code thrown or 0.
  const auto save = [&](const std::string& entry, const std::string& pages) {
    const GPathName path = Write("a.pdf", {{{0, 65535, ""},
                                            {1, 0, "<< /Type /Catalog /Pages 2 0 R " + entry + " >>"},
                                            {2, 0, pages},
                                            {3, 0, kPage},
                                            {5, 1, "(there)"}}});
    GADoc doc(path);
    bool losesObjects = false;
    GADocSaveParams params(0, folder_ / "copy.pdf");
    // The warner may be called for several reasons; one report of lost objects among them is
    // enough.
    params.SetWarner([&](GASaveWarning warning) { losesObjects |= warning == GASaveWarning::kObjectsLost; });
    const std::int32_t code = GetThrownCode([&] { doc.Save(params); });
    doc.Close();
    return std::pair(losesObjects, code);
  };
  EXPECT_EQ(save("/X 5 1 R", kPages), std::pair(false, 0));
  // Nothing has generation 2 and the table doesn't show a deletion. The copy is still written, but
  // with a warning.
  EXPECT_EQ(save("/X 5 2 R", kPages), std::pair(true, 0));
  EXPECT_EQ(save("/X 5 0 R", kPages), std::pair(false, 0)) << "MuPDF writes so";
  // A page that can't be reached is worse than a lost entry: the save fails instead of writing
  // fewer pages than /Count says.
  EXPECT_EQ(save("", "<< /Type /Pages /Kids [3 0 R 3 1 R] /Count 2 >>").second, GACode::kPagesUnreadable);
}

TEST_F(Factory, AReferenceToAFreeNumberMeetsNoNewObject) {
  // Both ways of saving are tried, as a full save may number its table anew while an update
  // continues the old one.
  for (const std::uint32_t mode : {0u, GADocSaveParams::kIncremental}) {
    SCOPED_TRACE(mode);
    GADoc doc(Write("a.pdf", {{{0, 65535, ""},
                               {1, 0, "<< /Type /Catalog /Pages 2 0 R /X 5 0 R /Y 4 0 R >>"},
                               {2, 0, kPages},
                               {3, 0, kPage},
                               {4, 0, ""},
                               {5, 0, ""}}}));
    // Three new objects for two free numbers, so they would use 4 and 5 if those were given out
    // without regard to X and Y.
    for (int i = 0; i < 3; ++i) doc.GetRoot().Put(GInternedName("K" + std::to_string(i)), GADict(doc, kGAIndirect));
    doc.GetRoot().Remove("X"_name);  // costs no new object its last reference
    EXPECT_TRUE(doc.GetRoot().Get("Y"_name).IsNull());
    doc.Save(GADocSaveParams(mode));
    EXPECT_TRUE(doc.GetRoot().Get("Y"_name).IsNull());
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(doc.GetRoot().Get(GInternedName("K" + std::to_string(i))).Is(kGADict));
    doc.Close();
    ExpectSound(folder_ / "a.pdf");
    // Poppler takes the number in the first row for an offset, and loses long texts of the objects in front of that.
    const std::string text = ReadTestFile(folder_ / "a.pdf");
    // Cuts out the ten digits in front of the generation 65535 in the last table. That row would
    // normally name the next free number, but here it has to be zero.
    EXPECT_EQ(text.substr(text.find(" 65535 f", text.rfind("\rxref\r")) - 10, 10), "0000000000");
  }
}

TEST_F(Factory, AReferenceWithoutARowStaysNull) {
  for (const std::uint32_t mode : {0u, GADocSaveParams::kIncremental}) {
    SCOPED_TRACE(mode);
    // Number 4 is missing between rows 3 and 5, and 6 lies behind the last row but below /Size.
    // Neither has a row that says it is free.
    GADoc doc(Write("a.pdf", {{{0, 65535, ""},
                               {1, 0, "<< /Type /Catalog /Pages 2 0 R /X 6 0 R /Y 4 0 R >>"},
                               {2, 0, kPages},
                               {3, 0, kPage},
                               {5, 0, "(a)"}}}));
    // Twelve new objects are enough to run over both 4 and 6 if numbers were given out in
    // sequence.
    for (int i = 0; i < 12; ++i) doc.GetRoot().Put(GInternedName("K" + std::to_string(i)), GADict(doc, kGAIndirect));
    // The second round checks the state after the first save, and then saves once more from there.
    for (int i = 0; i < 2; ++i) {
      EXPECT_TRUE(doc.GetRoot().Get("X"_name).IsNull());
      EXPECT_TRUE(doc.GetRoot().Get("Y"_name).IsNull());
      doc.Save(GADocSaveParams(mode));
    }
    doc.Close();
  }
}

TEST_F(Factory, AReferenceBeyondTheSavedTableStaysNull) {
  GADoc doc(
      Write("a.pdf",
            {{{0, 65535, ""}, {1, 0, "<< /Type /Catalog /Pages 2 0 R /X 8 0 R >>"}, {2, 0, kPages}, {3, 0, kPage}}}));
  // The table written here may end before 8. The objects made afterwards must still leave out that
  // number, since the catalog refers to it.
  doc.Save(GADocSaveParams());
  for (int i = 0; i < 12; ++i) doc.GetRoot().Put(GInternedName("K" + std::to_string(i)), GADict(doc, kGAIndirect));
  EXPECT_TRUE(doc.GetRoot().Get("X"_name).IsNull());
  doc.Close();
}

TEST_F(Factory, OldReadersFindThePagesWithoutObjectStreams) {
  GADoc doc = MakeDoc();
  GADocSaveParams params(0, folder_ / "a.pdf");
  // The same parameters are used for both saves, so the second shows what reading the file back in
  // the meantime changes.
  params.SetCompressionMode(3);
  for (int i = 0; i < 2; ++i) {
    doc.Save(params);
    const std::string text = ReadTestFile(folder_ / "a.pdf");
    // The last one ends in a line break, as /Pages would be found otherwise. The names must stand
    // in the file as plain text, which they wouldn't in a compressed object stream.
    for (const char* type : {"/Type /Catalog", "/Type /Pages", "/Type /Page\r"}) {
      EXPECT_NE(text.find(type), std::string::npos) << type << i;
    }
    GetPage(doc).GetName("Type"_name);  // asking makes no difference
    doc.GetRoot().GetName("Type"_name);
  }
  doc.Close();
}

TEST_F(Factory, RefetchKeepsChanges) {
  GADoc doc(SaveNew("a.pdf"));
  // This object has never been written, so there is nothing in the file it could be fetched from.
  const GADict made(doc, kGAIndirect);
  made.Put("V"_name, GANumber(doc, 7));
  doc.GetRoot().Put("Y"_name, made);
  const GADict page = GetPage(doc);
  page.Put("V"_name, GANumber(doc, 8));
  // The handles are copied, and only the copies are fetched again, while the changes were made
  // through the originals.
  GAObject again = made, pageAgain = page;
  again.Refetch();
  EXPECT_TRUE(again.Is(kGADict)) << "new object";
  pageAgain.Refetch();
  EXPECT_TRUE(GADict::FromObject(pageAgain).Contains("V"_name)) << "changed object";
  doc.Close();
}

TEST_F(Factory, AFileThatShrankIsNotSavedWithGaps) {
  const GPathName path = SaveNew("a.pdf");
  // Large enough that its objects aren't all read with the trailer.
  GADoc big(path);
  const GAArray list(big, kGAIndirect);
  // The texts alone make 4000 * 100 = 400,000 bytes, so cutting the file to 200,000 removes many
  // of the objects that are still to be read.
  for (int i = 0; i < 4000; ++i) {
    const GADict item(big, kGAIndirect);
    item.Put("Text"_name, GAString(big, GBuffer(std::string(100, 'x').c_str())));
    list.Append(item);
  }
  big.GetRoot().Put("List"_name, list);
  big.Save(GADocSaveParams());
  std::filesystem::resize_file(path.GetNative(), 200000);
  // Writing the copy needs the objects that were cut off. It must fail and not put nulls in their
  // places.
  EXPECT_NE(GetThrownCode([&] { big.Save(GADocSaveParams(0, folder_ / "b.pdf")); }), 0);
  big.Close();
}

// Objects that only pass through a save take another way than those in memory, and so do they in each kind of file.
TEST_F(Factory, WhatIsInMemoryMakesNoDifferenceToTheFile) {
  const std::string data(5000, 'x');
  const GPathName path =
      Write("a.pdf", {{{0, 65535, ""},
                       {1, 0, "<< /Type /Catalog /Pages 2 0 R /X [4 0 R 5 0 R 7 0 R 8 0 R 9 0 R 10 0 R 77 0 R] >>"},
                       {2, 0, kPages},
                       {3, 0, kPage},
                       {4, 0, "<< /Length 6 0 R /Own 4 0 R >>\nstream\n" + data + "\nendstream"},
                       {5, 0, "<< /Length 1 >>\nstream\nshort\nendstream"},
                       {6, 0, "5000"},
                       {7, 0, "<< /Type 8 0 R /N 0.00033333333333333 /S <" + std::string(140000, 'a') + "> >>"},
                       {8, 0, "/Name#20x"},
                       {9, 0, "null"},
                       {10, 0, "[[(\\r) 1 0 R] true]"}}});
  // Saves a file under another name, after loading objects 1 to 10 when `load` is set. Returns the
  // part of the result that can be compared.
  const auto save = [&](const GPathName& from, const char* name, bool load) {
    GADoc doc(from);
    for (std::uint32_t number = 1; load && number <= 10; ++number) doc.GetObject(number);
    // Otherwise the time of the save would get into the file and make the two results differ.
    doc.SetKeepModDate(true);
    GADocSaveParams params(0, folder_ / name);
    // The hand-made file is written with mode 3 and the result of that with mode 2, so the second
    // comparison starts from another kind of file.
    params.SetCompressionMode(from == path ? 3 : 2);
    doc.Save(params);
    const GAArray all = doc.GetRoot().GetArray("X"_name);
    EXPECT_EQ(all.GetDictAt(2).GetString("S"_name).GetBytes().GetLength(), 70000);
    EXPECT_DOUBLE_EQ(all.GetDictAt(2).GetNumber("N"_name).GetDouble(), 0.00033333333333333);
    EXPECT_TRUE(all.GetAt(3).Is(kGAName));
    // A reader needs the length before it can take the stream apart, so it must not be packed into
    // an object stream itself.
    EXPECT_FALSE(GAStream::FromObject(all.GetAt(0)).GetDict().Get("Length"_name).IsInObjectStream());
    doc.Close();
    const std::string text = ReadTestFile(folder_ / name);
    // Cuts at the last object that ends before the /ID, as the identifier and what follows may
    // differ between two saves.
    return text.substr(0, text.rfind("endobj", text.find("/ID")));
  };
  EXPECT_EQ(save(path, "packed.pdf", false), save(path, "b.pdf", true));
  // Uses packed.pdf, which the comparison above has written, so the order of these two lines
  // matters.
  EXPECT_EQ(save(folder_ / "packed.pdf", "c.pdf", false), save(folder_ / "packed.pdf", "d.pdf", true));
}

// Reads the external data of streams from a folder while it lives; from none when that has no name.
class ExternalData {
 public:
  explicit ExternalData(const GPathName& folder) {
    // The module keeps its values in memory, so the setting doesn't outlive the test.
    GPrefRegistry::Register(kPrefSystemModule, std::make_unique<GPrefMemoryModule>());
    GPrefRegistry::SetValue(kPrefSystemModule, "ExternalData", "Folder", GString::FromUTF8(folder.GetNative()));
  }
  ~ExternalData() { GPrefRegistry::Stop(); }
};

TEST_F(Factory, AnExternalFileIsReadButNotSaved) {
  const ExternalData allowed(folder_.GetPath());
  WriteTestFile(folder_ / "secret", "from outside");
  GADoc doc(Write("a.pdf", {{{0, 65535, ""},
                             {1, 0, "<< /Type /Catalog /Pages 2 0 R /X 4 0 R >>"},
                             {2, 0, kPages},
                             {3, 0, kPage},
                             {4, 0, "<< /Length 6 /F (secret) >>\nstream\ninside\nendstream"}}}));
  GBuffer data;
  doc.GetRoot().GetStream("X"_name).GetDecodedData(data);
  EXPECT_EQ(data.View(), "from outside");
  // The file is gone before the save, which proves that saving doesn't need it.
  std::filesystem::remove((folder_ / "secret").GetNative());
  doc.Save(GADocSaveParams());
  doc.Close();
  EXPECT_NE(ReadTestFile(folder_ / "a.pdf").find("stream\ninside\nendstream"), std::string::npos);
}

TEST_F(Factory, ExternalDataComeOnlyFromTheFolderThatIsNamed) {
  const TestFolder other;
  const std::string secret((other / "secret").GetNative());
  WriteTestFile(folder_ / "beside", "from outside");
  WriteTestFile(other / "secret", "from outside");
  // The name of the link lies in the allowed folder, but the file it leads to doesn't, so the
  // check has to follow links.
  std::filesystem::create_symlink(secret, (folder_ / "link").GetNative());
  const std::string relative = std::filesystem::relative(secret, folder_.GetPath().GetNative());
  // An absolute path, a path that climbs out, a link, a device, the folder itself and, for the
  // last one, a file beside the document while no folder is named.
  for (const std::string& name :
       {secret, relative, std::string("link"), std::string("/dev/zero"), std::string("."), std::string("beside")}) {
    const ExternalData allowed(name == "beside" ? GPathName() : folder_.GetPath());
    GADoc doc(Write("a.pdf", {{{0, 65535, ""},
                               {1, 0, "<< /Type /Catalog /Pages 2 0 R /X 4 0 R >>"},
                               {2, 0, kPages},
                               {3, 0, kPage},
                               {4, 0, "<< /Length 0 /F (" + name + ") >>\nstream\n\nendstream"}}}));
    EXPECT_EQ(GetThrownCode([&] { doc.GetRoot().GetStream("X"_name).GetInStream(true); }), GACode::kExternalFileOutside)
        << name;
    doc.Close();
  }
}

TEST_F(Factory, AReaderKeepsItsBytes) {
  GADoc doc = MakeDoc();
  const auto make = [&](char byte) { return GAStream(doc, GADict(doc), GBuffer(std::string(300000, byte)), {}); };
  // The stream object is a temporary that is gone after this line. The reader has to keep the
  // bytes alive by itself.
  const std::unique_ptr<GInStream> reader = make('a').GetInStream(false);
  // What follows are the events that might take the bytes away: low memory, an equally large
  // stream, a save and the closing of the document.
  FreeMemory();
  doc.GetRoot().Put("X"_name, make('b'));
  doc.Save(GADocSaveParams(0, folder_ / "a.pdf"));
  doc.Close();
  GBuffer read;
  // Asks for more than there is, so that surplus bytes would be noticed as well.
  ReadFully(*reader, read, 400000);
  EXPECT_TRUE(read.View() == std::string(300000, 'a'));
}

TEST_F(Factory, StoredTextsCanBePatched) {
  GADoc doc = MakeDoc();
  const GAObjRef page{GetPage(doc).GetObjectNumber(), 0};
  GAXRef& xref = GAGetNative(doc.GetRoot()).GetFactory().GetXRef();
  // Refused at first, while the page is still in memory as an object: a change to the stored text
  // would not be seen there.
  EXPECT_FALSE(xref.OpenPatchStream(page, GBuffer("MediaBox")));
  FreeMemory();
  // The page has no CropBox, so there is no place where a patch could begin.
  EXPECT_FALSE(xref.OpenPatchStream(page, GBuffer("CropBox")));
  const std::unique_ptr<GOutStream> patch = xref.OpenPatchStream(page, GBuffer("MediaBox"));
  ASSERT_TRUE(patch);
  // Overwrites "Media" with a word of the same length, which turns /MediaBox into /BleedBox
  // without moving anything behind it.
  patch->WriteView("Bleed");
  patch->Flush();
  // The page is read again from the patched text and has the four numbers under the new key.
  EXPECT_EQ(GetPage(doc).GetArray("BleedBox"_name).GetCount(), 4);
  doc.Close();
}

TEST_F(Factory, WrongRowsAreMendedByEverySave) {
  const std::string sound = ReadTestFile(Write(
      "a.pdf",
      {{{1, 0, "<< /Type /Catalog /Pages 2 0 R /X 4 0 R >>"}, {2, 0, kPages}, {3, 0, kPage}, {4, 0, "(found)"}}}));
  std::string text = sound;
  // Skips "3 1" and the line break, 4 characters, to the first digit of the offset. With a 1 there
  // it becomes more than 1,000,000,000, far behind the end of the file.
  text[text.find("3 1\n0") + 4] = '1';
  // The row of object 4 gets the offset 0, where the header of the file is.
  text.replace(text.find("4 1\n0") + 4, 10, 10, '0');
  // What nobody can read costs no other object.
  text += "7 0 obj << /A (";
  for (const std::uint32_t mode : {0u, GADocSaveParams::kIncremental}) {
    WriteTestFile(folder_ / "a.pdf", text);
    GADoc doc(folder_ / "a.pdf");
    // Reading the page makes use of a wrong row. It has to be found nevertheless, and without
    // counting the document as repaired.
    EXPECT_TRUE(GetPage(doc).Contains("MediaBox"_name));
    EXPECT_FALSE(doc.WasRepaired());
    doc.Save(GADocSaveParams(mode));
    doc.Close();
    // The saved file is opened afresh. The X entry was not touched before the save, so its wrong
    // row must have been mended by the save itself.
    GADoc saved(folder_ / "a.pdf");
    EXPECT_EQ(saved.GetRoot().GetString("X"_name).GetBytes().View(), "found");
    EXPECT_FALSE(saved.WasRepaired());
    saved.Close();
  }
}

TEST_F(Factory, ATableThatIsCountedFromOneLosesNoObject) {
  std::string text = ReadTestFile(Write("a.pdf", {{{0, 65535, ""},
                                                   {1, 0, "(first)"},
                                                   {2, 0, kPages},
                                                   {3, 0, kPage},
                                                   {4, 0, "<< /Type /Catalog /Pages 2 0 R /X 1 0 R >>"}}}));
  // Raises the number in front of each section by one. It goes from 4 down to 0: starting with 0
  // would give two sections with the number 1, and the next search would find the one already
  // raised.
  for (char number = '4'; number >= '0'; --number) ++text[text.find(std::string{'\n', number} + " 1\n") + 1];
  // The catalog is object 4 here, as Write always names object 1. The new text is as long as the
  // old one.
  text.replace(text.find("/Root 1"), 7, "/Root 4");
  WriteTestFile(folder_ / "a.pdf", text);
  GADoc doc(folder_ / "a.pdf");
  EXPECT_EQ(doc.GetRoot().GetString("X"_name).GetBytes().View(), "first");
  doc.Close();
}

TEST_F(Factory, OfSeveralObjectsWithOneNumberTheTableNamesOne) {
  for (const char row : {'1', '2'}) {
    // Builds an object stream in which the number 3 occurs twice, as (1) and as (2).
    std::string objects = "<</Type/Catalog/Pages 4 0 R/X 3 0 R>>";
    // The offsets in the index count from /First. The catalog is filled up to 40 characters so
    // that the texts stand at 40 and 44 and the page tree at 48.
    objects.resize(40, ' ');
    // The index in front has 19 characters, which is the value of /First.
    objects = "2 0 3 40 3 44 4 48 " + objects + "(1) (2) <</Type/Pages/Count 0/Kids[]>>";
    std::string text = "%PDF-1.5\n1 0 obj <</Type/ObjStm/N 4/First 19/Length " + std::to_string(objects.size()) +
                       ">>stream\n" + objects + "\nendstream endobj\n";
    char table[80];
    // A row is a type, a field of two bytes and one of one byte. Type 2 names the object stream
    // and the index in it, so number 3 gets the index 1 or 2 from `row`, which is also the text
    // expected. The last row is the table itself, at the present length of the text.
    std::snprintf(table, sizeof(table), "00000000 01000900 02000100 0200010%c 02000103 01%04zX00>", row, text.size());
    text += "5 0 obj <</Type/XRef/Size 6/W[1 2 1]/Root 2 0 R/Filter/ASCIIHexDecode/Length " +
            std::to_string(std::string(table).size()) + ">>stream\n" + table + "\nendstream endobj\nstartxref\n" +
            std::to_string(text.size()) + "\n%%EOF\n";
    WriteTestFile(folder_ / "a.pdf", text);
    GADoc doc(folder_ / "a.pdf");
    EXPECT_EQ(doc.GetRoot().GetString("X"_name).GetBytes().View(), std::string(1, row));
    doc.Close();
  }
}

// So MuPDF writes pages from an object stream that get a trim box.
TEST_F(Factory, AFileWrittenAnewMayKeepTheIndexInTheObjectStreamAsGeneration) {
  for (const std::uint32_t mode : {0u, GADocSaveParams::kIncremental}) {
    SCOPED_TRACE(mode);
    // Generations 2 and 7 don't match the references, which say 0. Unlike in ReusedNumbers, no
    // free row tells of a deletion, so the objects must be found.
    const GPathName path = Write("a.pdf", {{{0, 1, ""},
                                            {1, 0, "<< /Type /Catalog /Pages 2 0 R /X 5 0 R >>"},
                                            {2, 0, kPages},
                                            {3, 2, kPage},
                                            {5, 7, "(new)"}}});
    GADoc doc(path);
    // Changing the page makes the save write object 3 again, while object 5 is only carried along.
    GetPage(doc).Put("Rotate"_name, GANumber(doc, 90));
    doc.Save(GADocSaveParams(mode));
    doc.Close();
    ExpectSound(path);
    GADoc saved(path);
    EXPECT_TRUE(GetPage(saved).Contains("Rotate"_name));
    EXPECT_EQ(saved.GetRoot().GetString("X"_name).GetBytes().View(), "new");
    saved.Close();
  }
}

// So MuPDF updates what it had not read before, such as the document information.
TEST_F(Factory, AnUpdateMayKeepTheIndexInTheObjectStreamAsGeneration) {
  const GAStandardSecurity security(GBuffer("user"), GBuffer("owner"), GBuffer(), {GASecuritySettings::kRC4With40Bits});
  const GAEncryptParams& params = security.GetParams();
  // Hex strings carry the binary values of the encryption, which could otherwise contain brackets
  // or backslashes.
  const auto toHex = [](const GBuffer& bytes) {
    std::string hex;
    for (const std::uint8_t byte : bytes) hex += {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    return '<' + hex + '>';
  };
  // The first round has no encryption. In the second the entry goes into both tables, as each of
  // them serves as a trailer.
  for (const std::string& encrypt :
       {std::string(), "/Encrypt<</Filter/Standard/V 1/R 2/P " + std::to_string(params.permissions) + "/O" +
                           toHex(params.ownerValue) + "/U" + toHex(params.userValue) + ">>"}) {
    // Encrypts with the number and generation that the object has in the file, because both are
    // part of its key. Without encryption the bytes pass unchanged.
    const auto write = [&](const std::string& bytes, std::uint32_t number, std::uint32_t generation) {
      GBuffer written(bytes);
      if (!encrypt.empty()) security.EncryptString(written, number, generation);
      return written;
    };
    // Object 3 has the index 1 in the object stream. An update with generation 1 is taken for that
    // index, while 2 can only mean that 3 0 was deleted.
    for (const char generation : {'1', '2'}) {
      std::string objects = "2 0 3 40 <</Type/Catalog/Pages 4 0 R/X 3 0 R>>";
      // The index takes 9 characters and the catalog is filled up to 40, so (old) stands at 40
      // from /First, as the index says.
      objects.resize(9 + 40, ' ');
      std::string text = "%PDF-1.5\n";
      const std::string tail = ">>stream\n", end = "\nendstream endobj\n";
      objects += "(old)";
      char table[120];
      // Only the object stream as a whole is encrypted, under its own number 1 and generation 0;
      // the strings in it are not encrypted again.
      text += "1 0 obj <</Type/ObjStm/N 2/First 9/Length " + std::to_string(objects.size()) + tail +
              write(objects, 1, 0).ToStdString() + end;
      const std::size_t pages = text.size();
      text += "4 0 obj <</Type/Pages/Count 0/Kids[]>> endobj\n";
      const std::size_t first = text.size();
      std::snprintf(table, sizeof(table), "00000000 01000900 02000100 02000101 01%04zX00 01%04zX00>", pages, first);
      text += "5 0 obj <</Type/XRef/Size 6/W[1 2 1]/Root 2 0 R/Filter/ASCIIHexDecode/Length " +
              std::to_string(std::string(table).size()) + encrypt + tail + table + end + "startxref\n" +
              std::to_string(first) + "\n%%EOF\n";
      const std::size_t update = text.size();
      // Has to be encrypted with the generation in the file, although the catalog refers to it as
      // 3 0. RC4 keeps the length, so /Length 3 is right in both rounds.
      const GBuffer value = write("new", 3, static_cast<std::uint32_t>(generation - '0'));
      text += std::string("3 ") + generation + " obj <</Length 3/S" + toHex(value) + tail + value.ToStdString() + end;
      const std::size_t second = text.size();
      // Two rows for the two sections in /Index: object 3 with its generation in the last byte,
      // and the new table itself as 6.
      std::snprintf(table, sizeof(table), "01%04zX0%c 01%04zX00>", update, generation, second);
      text += "6 0 obj <</Type/XRef/Size 7/Index[3 1 6 1]/W[1 2 1]/Root 2 0 R/Filter/ASCIIHexDecode/Prev " +
              std::to_string(first) + "/Length " + std::to_string(std::string(table).size()) + encrypt + tail + table +
              end + "startxref\n" + std::to_string(second) + "\n%%EOF\n";
      WriteTestFile(folder_ / "a.pdf", text);
      for (const char* saved : {"b.pdf", "c.pdf"}) {
        GADoc doc(folder_ / "a.pdf", GBuffer(encrypt.empty() ? "" : "user"));
        // For c.pdf the object is read before the save, for b.pdf only by the save. Both ways have
        // to come to the same decision.
        if (saved[0] == 'c') doc.GetRoot().Get("X"_name);
        doc.Save(GADocSaveParams(0, folder_ / saved));
        const GAObject found = doc.GetRoot().Get("X"_name);
        EXPECT_EQ(found.Is(kGAStream), generation == '1') << "the other one was deleted";
        if (found.Is(kGAStream)) {
          const GAStream stream = GAStream::FromObject(found);
          // The string and the data were encrypted separately, so both are checked for the right
          // generation in the key.
          EXPECT_EQ(GAString::FromObject(stream.GetDict().Get("S"_name)).GetBytes().View(), "new");
          GBuffer data;
          GInStreamReadAll(*stream.GetInStream(true), data);
          EXPECT_EQ(data.View(), "new");
        }
        doc.Close();
      }
    }
  }
}

// The key hangs on the first identifier, wherever that stands and when there is none.
TEST_F(Factory, EncryptedFilesKeepTheirKey) {
  for (const std::string id : {"", "/ID 4 0 R"}) {
    SCOPED_TRACE(id);
    GADoc doc(Write("a.pdf", {{{0, 65535, ""},
                               {1, 0, "<< /Type /Catalog /Pages 2 0 R >>"},
                               {2, 0, kPages},
                               {3, 0, kPage},
                               {4, 0, "[(first) (second)]"}}}));
    // The key must be made from the same identifier that a reader will find: the first of the two
    // strings, or none.
    const GAStandardSecurity security(GBuffer("user"), GBuffer("owner"), GBuffer(id.empty() ? "" : "first"),
                                      {GASecuritySettings::kRC4With40Bits});
    const GAEncryptParams& params = security.GetParams();
    const GADict encrypt(doc);
    encrypt.Put("Filter"_name, GAName(doc, "Standard"_name));
    encrypt.Put("V"_name, GANumber(doc, 1));
    encrypt.Put("R"_name, GANumber(doc, 2));
    encrypt.Put("P"_name, GANumber(doc, params.permissions));
    encrypt.Put("O"_name, GAString(doc, params.ownerValue));
    encrypt.Put("U"_name, GAString(doc, params.userValue));
    // The dictionary is written by hand into the trailer, as saving with a password would choose
    // the identifier and the settings itself.
    GBuffer written;
    GMemoryOutStream out(written);
    GANativeWriter writer(out);
    GAGetNative(encrypt).WriteBody(writer);
    writer.Flush();
    doc.Close();
    std::string text = ReadTestFile(folder_ / "a.pdf");
    // The text is inserted in the trailer, behind the objects and the table, so no offset changes.
    // The file has no strings besides the identifiers, so nothing has to be encrypted.
    WriteTestFile(folder_ / "a.pdf", text.insert(text.find("/Size"), id + "/Encrypt" + written.ToStdString()));

    GADoc encrypted(folder_ / "a.pdf", GBuffer("user"));
    // A save may have to add an identifier. The password must open the file all the same, which is
    // what the check below asks for.
    encrypted.Save(GADocSaveParams());
    encrypted.Close();
    ExpectSound(folder_ / "a.pdf", "--password=user");
  }
}

TEST_F(Factory, EqualObjectsAreFoundAmongThoseInMemory) {
  GADoc doc = MakeDoc(), other = MakeDoc();
  const auto getFont = [](const GADoc& of) {
    return GetPage(of).GetDict("Resources"_name).GetDict("Font"_name).GetDict("F1"_name);
  };
  // The font of another document is found by its content, and the result is the object of this
  // document.
  EXPECT_TRUE(doc.GetObjectFactory().FindEquivalent(getFont(other)) == getFont(doc));
  // An object isn't its own equivalent: only a second equal one would count.
  EXPECT_FALSE(doc.GetObjectFactory().FindEquivalent(getFont(doc)).IsValid());
  getFont(other).Put("BaseFont"_name, GAName(other, "Courier"_name));
  EXPECT_FALSE(doc.GetObjectFactory().FindEquivalent(getFont(other)).IsValid());
  doc.Close();
  other.Close();
}

TEST_F(Factory, ACertifyingSignatureRestrictsPermissions) {
  GADoc doc = MakeDoc();
  // Without a signature no permission bit is missing.
  EXPECT_EQ(doc.GetPermissions(), 0xFFFFFFFF);
  const GADict perms(doc), signature(doc), reference(doc), params(doc);
  const GAArray references(doc);
  reference.Put("TransformMethod"_name, GAName(doc, "DocMDP"_name));
  reference.Put("TransformParams"_name, params);
  references.Append(reference);
  signature.Put("Reference"_name, references);
  perms.Put("DocMDP"_name, signature);
  doc.GetRoot().Put("Perms"_name, perms);
  // The signature is in place, but its parameters don't name a level yet, so nothing is
  // restricted.
  EXPECT_EQ(doc.GetPermissions(), 0xFFFFFFFF);
  // Still reaches the signature, because `params` is a handle to the dictionary that was put into
  // it. The result loses the bits of 24 in hex: FF - 24 = DB in the last byte.
  params.Put("P"_name, GANumber(doc, 1));
  EXPECT_EQ(doc.GetPermissions(), 0xFFFFFFDB);
  doc.Close();
}

// Random work on a document, beside a plain copy of what it must hold. LUMARIN_TEST_SEEDS=500 looks harder.
class RandomWork : public Factory {
 protected:
  // What a dictionary in the document must hold: `value` is its V, `inner` the number in the array
  // below D, `next` an index into nodes_ or -1, and `data` both its text and its stream.
  struct Node {
    int value = 0, inner = 0, next = -1;
    std::string data;
  };
  GInternedName Slot(int i) { return GInternedName("S" + std::to_string(i)); }
  GADict Top() { return doc_.GetRoot().GetDict("Top"_name); }
  // Turns a dictionary into a text in the same form as the overload for the model, so any change
  // must be made in both. The depth is needed because Next may lead back in a circle.
  std::string Describe(const GAObject& object, int depth) {
    if (!object.Is(kGADict)) return "-";
    const GADict dict = GADict::FromObject(object);
    GBuffer data;
    dict.GetStream("Data"_name).GetDecodedData(data);
    return std::to_string(dict.GetNumber("V"_name).GetInteger()) + "," +
           std::to_string(dict.GetDict("D"_name).GetArray("A"_name).GetNumberAt(0).GetInteger()) + "," +
           dict.GetString("T"_name).GetBytes().ToStdString() + data.ToStdString() +
           (depth ? "(" + Describe(dict.Get("Next"_name), depth - 1) + ")" : "");
  }
  std::string Describe(int node, int depth) {
    if (node < 0) return "-";
    const Node& n = nodes_[node];
    // The data appear twice, once for the string T and once for the stream Data.
    return std::to_string(n.value) + "," + std::to_string(n.inner) + "," + n.data + n.data +
           (depth ? "(" + Describe(n.next, depth - 1) + ")" : "");
  }
  GADoc doc_;
  // Grows during a seed and is not shortened, so an index stays valid after its slot has been
  // emptied or replaced. slots_ maps the eight keys to such indexes, or to -1.
  std::vector<Node> nodes_;
  int slots_[8];
};

TEST_F(RandomWork, LosesNothing) {
  const char* more = std::getenv("LUMARIN_TEST_SEEDS");
  const int seeds = more ? std::atoi(more) : 6;
  for (int seed = 0; seed < seeds; ++seed) {
    SCOPED_TRACE(seed);
    // The sequence depends only on the seed, so a failure can be repeated with the seed in the
    // trace.
    std::mt19937 random(seed);
    const auto draw = [&](int n) { return static_cast<int>(random() % n); };
    std::string log;
    nodes_.clear();
    std::fill(std::begin(slots_), std::end(slots_), -1);
    doc_ = MakeDoc();
    doc_.GetRoot().Put("Top"_name, GADict(doc_, kGAIndirect));
    // Arrays that are kept across steps, each with the index of its node, to see whether old
    // handles still reach the document.
    std::vector<std::pair<GAArray, int>> held;
    const GPathName path = folder_ / "work.pdf";
    // Gives the document a file, so that the later saves without a path and the updates have
    // something to work on.
    doc_.Save(GADocSaveParams(0, path));
    std::string password;
    for (int step = 0; step < 80; ++step) {
      const int i = draw(8), at = slots_[i], op = draw(12);
      log += " " + std::to_string(op) + ":" + std::to_string(i);
      if (op < 2) {
        nodes_.push_back({step, step + 1000, -1, "data" + std::to_string(step)});
        const GADict dict(doc_, kGAIndirect), inner(doc_);
        const GAArray array(doc_);
        array.Append(GANumber(doc_, step + 1000));
        inner.Put("A"_name, array);
        dict.Put("V"_name, GANumber(doc_, step));
        dict.Put("D"_name, inner);
        dict.Put("T"_name, GAString(doc_, GBuffer(nodes_.back().data.c_str())));
        dict.Put("Data"_name, GAStream(doc_, GADict(doc_), GBuffer(nodes_.back().data.c_str()), {}));
        Top().Put(Slot(i), dict);
        slots_[i] = static_cast<int>(nodes_.size()) - 1;
      } else if (op == 2) {
        Top().Remove(Slot(i));
        slots_[i] = -1;
      } else if (op == 3 && at >= 0) {
        Top().GetDict(Slot(i)).Put("V"_name, GANumber(doc_, nodes_[at].value = step));
      } else if (op == 4 && at >= 0) {
        // The array is a direct object two levels below the slot, so a change to it must be
        // noticed in the indirect dictionary around it.
        held.emplace_back(Top().GetDict(Slot(i)).GetDict("D"_name).GetArray("A"_name), at);
      } else if (op == 5 && !held.empty()) {
        const auto& [array, node] = held[draw(static_cast<int>(held.size()))];
        // The node may have left its slot by now, but other nodes can still refer to it, so the
        // model is changed in any case.
        array.SetAt(0, GANumber(doc_, nodes_[node].inner = step + 2000));
      } else if (op == 6 && at >= 0) {
        const int j = draw(8);
        // An empty slot means that the entry is removed. The target can also be the node itself,
        // which makes a circle.
        if (slots_[j] < 0) {
          Top().GetDict(Slot(i)).Remove("Next"_name);
        } else {
          Top().GetDict(Slot(i)).Put("Next"_name, Top().GetDict(Slot(j)));
        }
        nodes_[at].next = slots_[j];
      } else if (op == 7 || op == 8) {
        FreeMemory();
      } else if (op == 9) {
        // Any combination of the three lowest mode bits, with or without compression.
        GADocSaveParams params(static_cast<std::uint32_t>(draw(8)));
        if (draw(2)) params.SetCompressionMode(3);
        if (draw(4) == 0) {
          GASecuritySettings settings;
          settings.level = static_cast<GASecuritySettings::Level>(1 + draw(3));
          settings.metadata = static_cast<GASecuritySettings::Metadata>(draw(2));
          params.SetSecuritySettings(settings);
          params.SetOwnerPassword(GBuffer("o"));
          params.SetUserPassword(GBuffer("u"));
        } else if (draw(4) == 0) {
          params.SetRemoveSecurity(true);
        }
        if (draw(3) == 0) {
          GFileFault fault(draw(6));
          // A fault may come too late to stop the save. Handles are given up only when the save
          // went through; after a failure they stay in use and must still work.
          if (GetThrownCode([&] { doc_.Save(params); }) == 0) held.clear();
          log += "!";
        } else {
          // With another path, the document belongs to that file afterwards, which is why the
          // check asks the document for its path.
          if (draw(3) == 0) params.SetPathName(folder_ / ("other" + std::to_string(draw(2)) + ".pdf"));
          doc_.Save(params);
          held.clear();
          ExpectSound(doc_.GetPathName(), doc_.IsEncrypted() ? "--password=o" : "");
        }
        log += "m" + std::to_string(params.GetMode()) + (params.GetCompressionMode() ? "c" : "") +
               (params.GetOwnerPassword() ? "e" : "") + (params.GetRemoveSecurity() ? "r" : "");
      } else if (op == 10 && !doc_.IsModified()) {
        const GPathName from = doc_.GetPathName();
        held.clear();
        // Has to be asked before the document is closed, as it decides on the password.
        const bool isEncrypted = doc_.IsEncrypted();
        doc_.Close();
        doc_ = GADoc(from, GBuffer(isEncrypted ? "o" : ""));
      }
      // Every slot is compared after each step, also when the operation did nothing, so the last
      // entry in the log is the one that did the damage.
      for (int s = 0; s < 8; ++s) {
        ASSERT_EQ(Describe(Top().Get(Slot(s)), 3), Describe(slots_[s], 3)) << "slot " << s << log;
      }
    }
    // The handles belong to the document and have to go before it is closed.
    held.clear();
    doc_.Close();
    doc_ = GADoc();
    // Reached after failures that don't end the test at once, such as an unsound file. The log is
    // added and no further seed is tried.
    if (HasFailure()) {
      ADD_FAILURE() << log;
      break;
    }
  }
}

}  // namespace
