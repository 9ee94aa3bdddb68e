/*
 * Builds small PDF files as text, damages them in known ways and checks what GADoc makes of them
 * when it opens, reads and saves them. PDFText yields an intact file, Replace or a cut brings in
 * the damage, and the fixture writes the result into its test folder and opens it from there.
 * Expected values are mostly short strings such as "9 9 repaired", which join the page widths with
 * the state of the document, or the code of the failure. The saving tests go on to ask the same
 * document, the bytes on disk or the qpdf tool whether lost, deleted and new objects are still
 * told apart.
 */
#include "pdf-core/native/GADocRepairScanner.h"

#include <gtest/gtest.h>

#include <ctime>
#include <cstdlib>

#include "pdf-core/native/GADocNativeFactory.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAStream.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/TestFolder.h"

namespace {

// Writes PDF files whose cross-reference is right.
class PDFText {
 public:
  // Gives the object generation 0 and notes where it starts, for the table that EndRevision
  // writes. The body goes in unchecked, so a test can smuggle further objects into it that get no
  // row of their own. A number may be added again, in which case the later copy simply follows the
  // earlier one in the text.
  PDFText& Add(int number, const std::string& body) {
    // The offset has to be taken before the text grows, as a row points at the first digit of the
    // object number.
    offsets_.push_back({number, text_.size()});
    text_ += std::to_string(number) + " 0 obj\n" + body + "\nendobj\n";
    return *this;
  }
  // The length is text and not a number, so that a test can pass a false one such as "9999" or a
  // reference such as "8 0 R".
  PDFText& AddStream(int number, const std::string& data, const std::string& length) {
    return Add(number, "<< /Length " + length + " >>\nstream\n" + data + "\nendstream");
  }
  // Two pages under a catalog 5.
  PDFText& AddPages() {
    // The content is 13 bytes long, and both pages share it.
    AddStream(1, "0 0 m 9 9 l S", "13");
    Add(2, "<< /Type /Page /Parent 4 0 R /MediaBox [0 0 9 9] /Contents 1 0 R >>");
    Add(3, "<< /Type /Page /Parent 4 0 R /MediaBox [0 0 9 9] /Contents 1 0 R >>");
    return Add(4, "<< /Type /Pages /Kids [2 0 R 3 0 R] /Count 2 >>").Add(5, "<< /Type /Catalog /Pages 4 0 R >>");
  }
  // Closes a revision with a table of just the objects added since the last one. Later calls of
  // Add start an update that is chained to this revision. Tests that want a file without table and
  // trailer call Get without this.
  PDFText& EndRevision() {
    const std::size_t start = text_.size();
    text_ += "xref\n";
    char row[48];
    // Each object gets a subsection of its own, with a head of 4 bytes for a number of one digit,
    // as in "3 1\n", and a row of 20 bytes. That is why tests can take out 24 bytes to make one
    // object vanish from the table and leave the other rows valid.
    for (const auto& [number, offset] : offsets_) {
      std::snprintf(row, sizeof(row), "%d 1\n%010zu 00000 n \n", number, offset);
      text_ += row;
    }
    // The size stays 6 whatever was added, which fits the catalog 5 as the highest number. Tests
    // with higher numbers replace it where it matters. Zero stands for no previous revision, which
    // is unambiguous because the header puts any table behind byte 9.
    text_ += "trailer\n<< /Size 6 /Root 5 0 R " + (previous_ ? "/Prev " + std::to_string(previous_) : "") +
             " >>\nstartxref\n" + std::to_string(start) + "\n%%EOF\n";
    previous_ = start;
    offsets_.clear();
    return *this;
  }
  const std::string& Get() const { return text_; }

 private:
  std::string text_ = "%PDF-1.7\n";
  std::vector<std::pair<int, std::size_t>> offsets_;
  std::size_t previous_ = 0;
};

// Replaces each occurrence, so the pattern has to be specific enough to hit just what is meant.
// The search goes on behind the inserted text; otherwise turning "startxref\n" into "startxref\n1"
// would find its own result again without end. The text to look for must not be empty.
std::string Replace(std::string text, const std::string& from, const std::string& to) {
  for (std::size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size())) {
    text.replace(at, from.size(), to);
  }
  return text;
}

class GADocRepairScannerTest : public testing::Test {
 protected:
  // The factory instance is shared, so it is installed before a test builds its first document and
  // cleared again afterwards.
  GADocRepairScannerTest() { GADocNativeFactory::Install(); }
  ~GADocRepairScannerTest() override { GADocFactory::SetInstance(nullptr); }

  // The width of each page in turn, and whether the file was repaired; or the code of the failure.
  std::string Open(const std::string& text) {
    WriteTestFile(folder_ / "file.pdf", text);
    return Open(folder_ / "file.pdf");
  }
  std::string Open(const GPathName& path) {
    try {
      const GADoc doc(path);
      // Looks just at the direct kids of the root node and does not descend. A kid may therefore
      // be an inner node, whose own box then gives the width.
      const GAArray kids = doc.GetRoot().GetDict("Pages"_name).GetArray("Kids"_name);
      std::string found;
      for (std::int32_t i = 0; i < kids.GetCount(); ++i) {
        const GAObject page = kids.GetAt(i);
        // A lost page reads as something other than a dictionary and shows as "?", so "9 ? sound"
        // means that the second page is gone and the first is there.
        const GAObject box = page.Is(kGADict) ? GADict::FromObject(page).Get("MediaBox"_name) : GAObject();
        // Element 2 of the box is its right edge, which equals the width as the boxes here start
        // at 0. Different widths tell which version of a page was read: 9 is the first one, 7 and
        // 8 are later ones.
        found += box.Is(kGAArray) ? std::to_string(GAArray::FromObject(box).GetNumberAt(2).GetInteger()) + " " : "? ";
      }
      found += doc.WasRepaired() ? "repaired" : "sound";
      doc.Close();
      return found;
    } catch (const GException& exception) {
      return std::to_string(exception.GetCode());
    }
  }
  // Runs inside the test folder, so that commands can use bare file names. True means that the
  // command ended with status 0.
  bool Run(const std::string& command) {
    return std::system(("cd " + folder_.GetPath().GetNative() + " && " + command).c_str()) == 0;
  }

  TestFolder folder_;
};

TEST_F(GADocRepairScannerTest, OpensDamagedFiles) {
  const std::string sound = PDFText().AddPages().EndRevision().Get();
  // Ends before the first "xref\n", so neither table nor trailer is left and the objects have to
  // be found by looking through the text.
  const std::string withoutTail = sound.substr(0, sound.find("xref\n"));
  // A complete file to be put into the data of a stream. Its object 2 is null and its catalog has
  // no pages, so the outcome would change if anything in it were taken for an object of the outer
  // file.
  const std::string inner = PDFText().Add(2, "null").Add(5, "<< /Type /Catalog >>").EndRevision().Get();
  const std::string innerLength = std::to_string(inner.size());
  // The first 40 bytes of this end behind "[0 0 7", in the middle of the box. A definition cut off
  // there must not displace the whole one before it.
  const std::string update = "\n2 0 obj\n<< /Type /Page /MediaBox [0 0 7 7] >>\nendobj\n";
  // Object 2 once more, within an object stream. "2 0 " takes 4 bytes, hence the value of First;
  // the dictionary takes 37 and the line end 1, which makes the length of 42.
  const std::string packed =
      "7 0 obj\n<< /Type /ObjStm /N 1 /First 4 /Length 42 >>\nstream\n"
      "2 0 << /Type /Page /MediaBox [0 0 8 8] >>\nendstream\nendobj\n";
  // Each page under a node of its own.
  const std::string nested = PDFText()
                                 .Add(1, "<< /Type /Pages /MediaBox [0 0 9 9] /Kids [6 0 R] /Count 1 >>")
                                 .Add(2, "<< /Type /Pages /MediaBox [0 0 9 9] /Kids [3 0 R] /Count 1 >>")
                                 .Add(3, "<< /Type /Page /Parent 2 0 R >>")
                                 .Add(4, "<< /Type /Pages /Kids [2 0 R 1 0 R] /Count 2 >>")
                                 .Add(5, "<< /Type /Catalog /Pages 4 0 R >>")
                                 .Add(6, "<< /Type /Page /Parent 1 0 R >>")
                                 .EndRevision()
                                 .Get();
  // The table names the first of two objects 2, and lacks object 3.
  const std::string disowned = Replace(
      PDFText().AddPages().Add(6, "null\nendobj\n2 0 obj\n<< /Type /Page /MediaBox [0 0 7 7] >>").EndRevision().Get(),
      sound.substr(sound.find("3 1\n0"), 24), "");
  // The kids are an indirect array here. If its row is missing the whole list is lost and not one
  // page of it, and the repair has to notice that as well.
  const std::string listed = PDFText()
                                 .Add(2, "<< /Type /Page /MediaBox [0 0 9 9] >>")
                                 .Add(4, "<< /Type /Pages /Kids 6 0 R /Count 1 >>")
                                 .Add(5, "<< /Type /Catalog /Pages 4 0 R >>")
                                 .Add(6, "[2 0 R]")
                                 .EndRevision()
                                 .Get();
  // "00000 n \n4 1" is the end of the row of object 3 together with the head of the next
  // subsection, so replacing it changes the second page alone. Freed with generation 0, the page
  // is brought back by a repair; freed with generation 1, it counts as deleted and stays away. A
  // wrong offset or generation in a single row is overcome without the document being called
  // repaired. The cut at "/Root" plus 11 keeps exactly "/Root 5 0 R".
  const struct {
    const char* name;
    std::string text, found;
  } cases[] = {
      {"nothing wrong", sound, "9 9 sound"},
      {"a null for encryption", Replace(sound, "/Size", "/Encrypt null /Size"), "9 9 sound"},
      {"a wrong startxref", Replace(sound, "startxref\n", "startxref\n1"), "9 9 repaired"},
      {"no cross-reference, no trailer", withoutTail, "9 9 repaired"},
      {"a cut in the trailer", sound.substr(0, sound.find("/Root") + 11), "9 9 repaired"},
      {"converted line ends", Replace(sound, "\n", "\r\n"), "9 9 repaired"},
      {"one wrong offset", Replace(sound, "3 1\n0", "3 1\n1"), "9 9 sound"},
      {"one wrong generation", Replace(sound, "00000 n \n4 1", "00070 n \n4 1"), "9 9 sound"},
      {"a page without a row", Replace(sound, sound.substr(sound.find("3 1\n0"), 24), ""), "9 9 repaired"},
      {"a page whose row is free", Replace(sound, "00000 n \n4 1", "00000 f \n4 1"), "9 9 repaired"},
      {"a page without a row in a node of its own", Replace(nested, nested.substr(nested.find("6 1\n0"), 24), ""),
       "9 9 repaired"},
      {"a page without a row, and a version of another that never counted", disowned, "9 9 repaired"},
      {"the list of pages without a row", Replace(listed, listed.substr(listed.find("6 1\n0"), 24), ""), "9 repaired"},
      {"a page that was deleted", Replace(sound, "00000 n \n4 1", "00001 f \n4 1"), "9 ? sound"},
      {"a dictionary without end", Replace(withoutTail, "/Contents 1 0 R >>", "/Contents 1 0 R"), "9 9 repaired"},
      {"a catalog under a wrong name", Replace(withoutTail, "/Catalog", "/Catalgg"), "9 9 repaired"},
      {"a catalog without a type", Replace(withoutTail, "/Type /Catalog", ""), "9 9 repaired"},
      {"no endobj", Replace(withoutTail, "endobj", ""), "9 9 repaired"},
      {"no endstream", Replace(withoutTail, "endstream", ""), "9 9 repaired"},
      {"no end of the stream at all", Replace(withoutTail, "endstream\nendobj", ""), "9 9 repaired"},
      {"a wrong length", Replace(withoutTail, "/Length 13", "/Length 99999"), "9 9 repaired"},
      {"bytes before the header", "?\n" + Replace(sound, "startxref\n", "startxref\n1"), "9 9 repaired"},
      {"a later definition", withoutTail + update, "7 9 repaired"},
      {"a later definition in an object stream", withoutTail + update + packed, "8 9 repaired"},
      {"an earlier definition in an object stream", withoutTail + packed + update, "7 9 repaired"},
      {"an object stream that is damaged", withoutTail + Replace(packed, "2 0 <<", "2T3 <<"), "9 9 repaired"},
      {"an object stream without a sensible header length",
       withoutTail + Replace(packed, "/First 4", "/First 99999999999999999999"), "9 9 repaired"},
      {"a damaged number whose rest is another", withoutTail + "R4 0 obj\n<< /Title (a) >>\nendobj\n", "9 9 repaired"},
      {"a damaged number that ends as another", withoutTail + "4?5 0 obj\n<< /Title (a) >>\nendobj\n", "9 9 repaired"},
      {"a number that follows its keyword at once", Replace(withoutTail, "endobj\n", "endobj"), "9 9 repaired"},
      {"a number behind a damaged line end", Replace(withoutTail, "endobj\n", "endobj;"), "9 9 repaired"},
      {"a number that follows a number's keyword at once", Replace(withoutTail, "2 0 obj", "7 0 obj 12endobj2 0 obj"),
       "9 9 repaired"},
      {"a later definition that is cut off", withoutTail + update.substr(0, 40), "9 9 repaired"},
      {"a string without an end", Replace(withoutTail, "2 0 obj", "9 0 obj\n(\nendobj\n2 0 obj"), "9 9 repaired"},
      {"a string that swallows objects",
       Replace(withoutTail, "2 0 obj", "9 0 obj\n<< /A (\nendobj\n2 0 obj") + "8 0 obj\n(a)) Tj\nendobj\n",
       "9 9 repaired"},
      {"keywords in names", withoutTail + "6 0 obj\n<< /trailer 1 /A /xref >>\nendobj\n", "9 9 repaired"},
      {"keywords in data",
       PDFText().AddPages().AddStream(7, "trailer << /Root 2 0 R >> 5 0", "8 0 R").Add(8, "29").Get(), "9 9 repaired"},
      {"another file in a stream", PDFText().AddPages().AddStream(7, inner, innerLength).Get(), "9 9 repaired"},
      {"another file in a stream whose length comes later",
       PDFText().AddPages().AddStream(7, inner, "8 0 R").Add(8, innerLength).Get(), "9 9 repaired"},
      {"an empty stream", PDFText().AddPages().Add(7, "<< /Filter /FlateDecode >>\nstream\n\nendstream").Get(),
       "9 9 repaired"},
      {"no objects", "%PDF-1.7\nstartxref\n5\n%%EOF", "1000113"},
      {"the beginning of a file, without its catalog", "%PDF-1.7\n2 0 obj\n<< /Type /Page >>\nendobj\n", "1000113"},
      {"the beginning of a file, without its pages", "%PDF-1.7\n1 0 obj\n<< /Type /Catalog /Pages 2 0 R >>\nendobj\n",
       "1000113"},
      {"only part of an object", "%PDF-1.7\n1 0 obj\n<< /Type /Cat", "1000110"},
      {"no header", "1 0 obj\n<< /Type /Catalog >>\nendobj\n", "1000120"},
  };
  // Of several definitions the one that comes later in the file wins, inside an object stream or
  // not, as long as it is complete. A number counts after "endobj" even without a line end, but
  // not as the rest of a damaged one: "R4 0 obj" is not object 4, and "4?5 0 obj" is not object 5.
  // In the case of the swallowing string, "(a))" closes a nested pair and then the string opened
  // in object 9, so it is balanced and still must not hide the objects between.
  for (const auto& item : cases) EXPECT_EQ(Open(item.text), item.found) << item.name;
}

TEST_F(GADocRepairScannerTest, OpensDamagedFilesWithObjectStreams) {
  WriteTestFile(folder_ / "plain.pdf", PDFText().AddPages().EndRevision().Get());
  // The empty user password lets the encrypted files open without asking for one, so all three
  // variants go through the same checks.
  for (const std::string options :
       {"", "--encrypt '' owner 128 --use-aes=y --", "--allow-weak-crypto --encrypt '' owner 128 --use-aes=n --"}) {
    ASSERT_TRUE(Run("qpdf --object-streams=generate " + options + " plain.pdf packed.pdf"));
    const std::string packed = ReadTestFile(folder_ / "packed.pdf");
    // Makes sure that the page tree really lies compressed in an object stream. If it were in
    // plain text, the checks below would not reach the case they are for.
    ASSERT_EQ(packed.find("/Kids"), std::string::npos);
    EXPECT_EQ(Open(packed), "9 9 sound");
    EXPECT_EQ(Open(Replace(packed, "startxref\n", "startxref\n9")), "9 9 repaired") << options;
    // In such files the dictionary of the cross-reference stream also serves as the trailer and
    // names the encryption. Cutting it off is therefore tried just with the plain file.
    if (!options.empty()) continue;

    // Without the cross-reference stream the catalog has to be looked for.
    EXPECT_EQ(Open(packed.substr(0, packed.rfind(" 0 obj"))), "9 9 repaired");
  }
}

TEST_F(GADocRepairScannerTest, AnEncryptedFileNeverPassesForAPlainOne) {
  WriteTestFile(folder_ / "plain.pdf", PDFText().AddPages().EndRevision().Get());
  ASSERT_TRUE(Run("qpdf --encrypt '' owner 128 --use-aes=y -- plain.pdf whole.pdf"));
  const std::string whole = ReadTestFile(folder_ / "whole.pdf");
  // Three ways to lose the path to the encryption: the last row of the table is freed, the trailer
  // keyword is spoilt, or the file ends before the trailer names the encryption. The document must
  // still report itself as encrypted, since its strings and streams would otherwise be read as if
  // they were plain.
  for (const std::string& text : {Replace(whole, "n \ntrailer", "f \ntrailer"), Replace(whole, "trailer", "r"),
                                  whole.substr(0, whole.rfind("/Encrypt"))}) {
    WriteTestFile(folder_ / "file.pdf", text);
    const GADoc doc(folder_ / "file.pdf");
    EXPECT_TRUE(doc.IsEncrypted());
    doc.Close();
  }
  // With the trailer gone altogether, or with the cut inside the encryption dictionary, opening
  // fails with a code instead of giving a document marked as repaired.
  EXPECT_EQ(Open(whole.substr(0, whole.find("trailer"))), "1000124");
  EXPECT_EQ(Open(whole.substr(0, whole.rfind("/Standard"))), "1000124");
}

// What the last change said is lost, though an older version of each object is there.
TEST_F(GADocRepairScannerTest, ACopyWithoutTheLastChangeIsALoss) {
  const std::string sound = PDFText().AddPages().EndRevision().Get();
  // The long string makes the object over 1500 bytes long, so one cut falls right after its
  // beginning and the other far inside the string. In both the object number can still be read,
  // and that reveals that a newer version existed.
  const std::string update =
      "\n2 0 obj\n<< /Type /Page /MediaBox [0 0 7 7] /A (" + std::string(1500, 'a') + ") >>\nendobj\n";
  // Damage alone is no loss: if every object is still complete, no warning is due, even with a cut
  // trailer or table. The text behind the file holds "1 0" and "</object>", which resemble the
  // start of an object and must not be counted as one that was cut off.
  const struct {
    const char* name;
    std::string text;
    bool isLoss;
  } cases[] = {
      {"nothing wrong", sound, false},
      {"a wrong startxref", Replace(sound, "startxref\n", "startxref\n1"), false},
      {"cut off in the trailer", sound.substr(0, sound.find("/Root") + 11), false},
      {"something else behind it", sound + "<object data='1 0'></object>", false},
      {"a change cut off near its beginning", sound + update.substr(0, 40), true},
      {"a change cut off later", sound + update.substr(0, 1400), true},
      {"a change cut off in its cross-reference", sound + update + "xref\n0 1\n", false},
  };
  for (const auto& item : cases) {
    WriteTestFile(folder_ / "file.pdf", item.text);
    GADoc doc(folder_ / "file.pdf");
    GADocSaveParams params(0, folder_ / "copy.pdf");
    bool isLoss = false;
    // Collects with "or", because the warner may be called more than once and a different warning
    // must not erase this one.
    params.SetWarner([&](GASaveWarning warning) { isLoss |= warning == GASaveWarning::kObjectsLost; });
    doc.Save(params);
    doc.Close();
    EXPECT_EQ(isLoss, item.isLoss) << item.name;
  }
}

TEST_F(GADocRepairScannerTest, ASavedDocumentNeedsNoRepair) {
  WriteTestFile(folder_ / "file.pdf", Replace(PDFText().AddPages().EndRevision().Get(), "startxref\n", "startxref\n9"));
  GADoc doc(folder_ / "file.pdf");
  EXPECT_TRUE(doc.WasRepaired());
  // Saves onto its own file. The flag describes the file that the document now rests on, so it has
  // to drop without reopening.
  doc.Save(GADocSaveParams());
  EXPECT_FALSE(doc.WasRepaired());
  doc.Close();
}

// The length counts where neither keyword ends the data; what follows is another object's.
TEST_F(GADocRepairScannerTest, DataWithoutTheirKeywordsEndBeforeTheNextObject) {
  // The data are 13 bytes long. A length of 13 gives them in full and one of 9 ends them at "0 0 m
  // 9 9". With 9999 or -1 the length is of no use, and the data run up to the head of object 6.
  const std::pair<const char*, std::string> cases[] = {
      {"13", "0 0 m 9 9 l S"}, {"9", "0 0 m 9 9"}, {"9999", "0 0 m 9 9 l S"}, {"-1", "0 0 m 9 9 l S"}};
  for (const auto& [length, data] : cases) {
    PDFText text;
    // Object 6 has the false length 1 but keeps its keyword, which then decides. Its data hold
    // "obj" and "0 obj" without a complete object head, so they must not end the stream before it.
    text.AddPages().AddStream(7, "0 0 m 9 9 l S", length).AddStream(6, "obj 7 objects 0 obj", "1").EndRevision();
    const std::string plain = text.Get();
    const std::size_t end = plain.find("endstream\nendobj\n6 0 obj");
    // The two keywords and their line ends are 9 + 1 + 6 + 1 = 17 bytes. Putting as many blanks in
    // their place keeps the offsets in the table right, so this stream is all that is damaged.
    WriteTestFile(folder_ / "file.pdf", std::string(plain).replace(end, 17, 17, ' '));
    const GADoc doc(folder_ / "file.pdf");
    GBuffer read;
    GAStream::FromObject(doc.GetObject(7)).GetDecodedData(read);
    // The blanks now belong to the data where the length does not exclude them, so they are
    // trimmed before the comparison.
    EXPECT_EQ(read.View().substr(0, read.View().find_last_not_of(" \n") + 1), data) << length;
    GAStream::FromObject(doc.GetObject(6)).GetDecodedData(read);
    EXPECT_EQ(read.View(), "obj 7 objects 0 obj");
    doc.Close();
  }
}

TEST_F(GADocRepairScannerTest, ASoundFileWithoutPagesStaysAsItIs) {
  PDFText text;
  text.Add(5, "<< /Type /Catalog /Pages 4 0 R /Kept true >>").EndRevision();
  // Behind the finished file comes a second catalog without a row, then the old tail again, so the
  // last startxref still leads to the valid table. Missing pages invite a search, which would meet
  // the later catalog; as it has no pages either, the document must keep the one that the table
  // names.
  WriteTestFile(folder_ / "file.pdf", text.Get() + "5 0 obj\n<< /Type /Catalog >>\nendobj\n" +
                                          text.Get().substr(text.Get().find("startxref")));
  const GADoc doc(folder_ / "file.pdf");
  EXPECT_TRUE(doc.GetRoot().Contains("Kept"_name));
  EXPECT_FALSE(doc.WasRepaired());
  doc.Close();
}

TEST_F(GADocRepairScannerTest, NoCopyIsMadeWithoutThePagesThatTheCatalogLost) {
  // "/Pages 4 0 R" is replaced by 12 blanks, as many as it had characters, so that the table stays
  // valid. The page tree is still in the file, but the catalog no longer leads to it.
  const std::string lost = Replace(PDFText().AddPages().EndRevision().Get(), "/Pages 4 0 R", "            ");
  const std::string packed =
      PDFText()
          .Add(5, "<< /Type /Catalog >>")
          .Add(1, "<< /Type /ObjStm /N 1 /First 4 /Length 23 >>\nstream\n2 0 << /Type /Pages >> \nendstream")
          .EndRevision()
          .Get();
  for (const std::string& text :
       {lost, Replace(lost, "startxref\n", "startxref\n1"), Replace(packed, "startxref\n", "startxref\n1"),
        // A bookmark of the catalog still leads to a page, and this to the tree.
        Replace(lost, "/Type /Catalog             ", "/Type /Catalog /A 2 0 R    ")}) {
    WriteTestFile(folder_ / "file.pdf", text);
    GADoc doc(folder_ / "file.pdf");
    // These modes write the document anew and would drop whatever cannot be reached from the
    // catalog. They have to refuse before they touch the file, which the comparison after the loop
    // confirms.
    for (const std::uint32_t mode : {0u, GADocSaveParams::kMerge, GADocSaveParams::kLinearize}) {
      EXPECT_EQ(GetThrownCode([&] { doc.Save(GADocSaveParams(mode)); }), GACode::kPagesUnreadable) << mode;
    }
    EXPECT_EQ(ReadTestFile(folder_ / "file.pdf"), text);
    // An incremental save is allowed, because it keeps the old bytes as they are and appends to
    // them, so the pages are no more lost than before.
    doc.Save(GADocSaveParams(GADocSaveParams::kIncremental));
    EXPECT_TRUE(ReadTestFile(folder_ / "file.pdf").starts_with(text));
    doc.Close();
  }
}

// The copy of a document without pages is searched again, and must yield no other catalog than the source did.
TEST_F(GADocRepairScannerTest, ASavedCopyHasTheCatalogThatWasChanged) {
  const std::string pages = PDFText().AddPages().Get();
  // In the identifier, octal 142 is 98, the letter b, so the string reads "9 0 obj" with a catalog
  // once its escapes are resolved. Written out plainly in the copy, it could be found there as an
  // object. In the last case number 6 is the next free one; a new object under it would give the
  // otherwise useless catalog 9 something to point at.
  const struct {
    const char* name;
    std::string text;
  } cases[] = {
      {"a catalog without a type, and a root that is none",
       Replace(pages, "/Type /Catalog", "") + "6 0 obj\n<< /Type /Font /A 5 0 R >>\nendobj\ntrailer << /Root 6 0 R >>"},
      {"a catalog in the identifier",
       Replace(Replace(pages, "/Type /Pages", ""), "/Type /Catalog /Pages", "/A") +
           "trailer << /Root 5 0 R /ID [(a) (b) (\\n9 0 o\\142j <</Type/Catalog/Pages<<>> >> endobj)] >>"},
      {"a catalog in an object stream that stands for the pages, too",
       "%PDF-1.7\n1 0 obj\n<< /Type /ObjStm /N 1 /First 4 /Length 38 >>\nstream\n"
       "2 0 << /Type /Catalog /Pages 1 0 R >>\nendstream\nendobj\ntrailer << /Root 2 0 R >>"},
      {"another catalog whose pages are lost, and their number is the next free one",
       PDFText().Add(5, "<< /Type /Catalog >>").EndRevision().Get() +
           "9 0 obj\n<< /Type /Catalog /Pages 6 0 R >>\nendobj\n"},
  };
  for (const auto& item : cases) {
    for (const std::uint32_t mode : {0u, GADocSaveParams::kIncremental, GADocSaveParams::kLinearize}) {
      WriteTestFile(folder_ / "file.pdf", item.text);
      GADoc doc(folder_ / "file.pdf");
      doc.GetRoot().Put("Changed"_name, GABool(doc, true));
      GADocSaveParams params(mode, folder_ / "copy.pdf");
      params.SetCompressionMode(3);
      doc.Save(params);
      // The same document is asked after the save, without being opened again. If another catalog
      // had been picked from the copy, the new key would be missing.
      EXPECT_TRUE(doc.GetRoot().Contains("Changed"_name)) << item.name << ", mode " << mode;
      doc.Close();
    }
  }
}

TEST_F(GADocRepairScannerTest, AnUpdateLeadsToPagesThatTheTableLeftOut) {
  const std::string sound = PDFText().AddPages().EndRevision().Get();
  const std::string without = Replace(sound, sound.substr(sound.find("3 1\n0"), 24), "");
  // The first text lacks the row of page 3, the second also sends object 2 to an offset beyond
  // 1000000000, and the third has page 3 marked as free with generation 0.
  for (const std::string& text : {without, Replace(without, "2 1\n0", "2 1\n1"),  // and a wrong offset
                                  Replace(sound, "00000 n \n4 1", "00000 f \n4 1")}) {
    WriteTestFile(folder_ / "file.pdf", text);
    GADoc doc(folder_ / "file.pdf");
    doc.GetRoot().Put("Changed"_name, GADict(doc, kGAIndirect));
    doc.Save(GADocSaveParams(GADocSaveParams::kIncremental));
    doc.Close();
    EXPECT_TRUE(ReadTestFile(folder_ / "file.pdf").starts_with(text));
    // The appended table has to carry rows for the pages that were found, not just for the changed
    // objects. Otherwise a reader that trusts the table would miss them again, and this would
    // report another repair.
    EXPECT_EQ(Open(folder_ / "file.pdf"), "9 9 sound");
    EXPECT_TRUE(Run("qpdf --check file.pdf > qpdf.txt 2>&1"));
  }
}

TEST_F(GADocRepairScannerTest, WhatADamagedTableLeavesOutIsReadAndSaved) {
  const std::string inner = "6 0 obj\n(inside)\nendobj\n";
  // Two versions of object 6. The offsets 8 and 16 strip the outer "6 0 obj\n" and "\nendobj\n", 8
  // bytes each, which Add puts back. So the row of object 6 leads to "(old)", while "(last)" has
  // no row. A third version, "(inside)", is just data of stream 7.
  const std::string strings = "6 0 obj\n(old)\nendobj\n6 0 obj\n(last)\nendobj\n";
  const std::string sound = Replace(PDFText()
                                        .AddPages()
                                        .Add(6, strings.substr(8, strings.size() - 16))
                                        .AddStream(7, inner, std::to_string(inner.size()))
                                        .Add(8, "[1 0 R 6 0 R 7 0 R 9 0 R]")
                                        .EndRevision()
                                        .Get(),
                                    "/Size 6", "/Size 9 /Info << /All 8 0 R >>");
  // The leading line end in the pattern keeps a number such as 16 from matching 6. It is skipped
  // again, so that exactly the 24 bytes of head and row go.
  const auto without = [](const std::string& text, int number) {
    return Replace(text, text.substr(text.find("\n" + std::to_string(number) + " 1\n0") + 1, 24), "");
  };
  // Lists the objects 1, 6, 7 and 9 in this order. Object 9 does not exist, so the last entry is
  // "-" in each case.
  const auto show = [](const GADoc& doc) {
    std::string shown;
    GAArrayIterator items(doc.GetOrCreateInfo().GetArray("All"_name));
    for (GAObject item; items.Next(item);) {
      shown += item.Is(kGAStream)   ? "stream "
               : item.Is(kGAString) ? GAString::FromObject(item).GetBytes().ToStdString() + " "
                                    : "- ";
    }
    return shown;
  };
  // With its row, object 6 is "old"; without it, the last version in the file counts. A freed
  // object that is no page stays null even with generation 0, and the file is not called damaged.
  // Nor is it when the sole remaining version lies in the data of a stream, since nothing was
  // really lost then.
  const struct {
    const char* name;
    std::string text, found;
    bool isDamaged = false;
  } cases[] = {
      {"nothing wrong", sound, "stream old stream - "},
      {"a content without a row", without(sound, 1), "stream old stream - ", true},
      {"the last rows lost", without(without(without(sound, 6), 7), 8), "stream last stream - ", true},
      {"one whose number was used again", Replace(without(sound, 6), "6 0 ", "6 1 "), "stream last stream - ", true},
      {"an object that was deleted", Replace(sound, "00000 n \n7 1", "00001 f \n7 1"), "stream - stream - "},
      {"an object that is free", Replace(sound, "00000 n \n7 1", "00000 f \n7 1"), "stream - stream - "},
      {"only in the data of a stream", without(Replace(sound, strings, std::string(strings.size(), ' ')), 6),
       "stream - stream - "},
  };
  for (const auto& item : cases) {
    for (const std::uint32_t mode :
         {0u, GADocSaveParams::kMerge, GADocSaveParams::kLinearize, GADocSaveParams::kIncremental}) {
      WriteTestFile(folder_ / "file.pdf", item.text);
      GADoc doc(folder_ / "file.pdf");
      EXPECT_EQ(doc.WasRepaired(), item.isDamaged) << item.name;
      EXPECT_EQ(show(doc), item.found) << item.name;
      // Creates an object before the save, so that a number has to be given out. If it were that
      // of a missing object, the list compared below would show an entry in the wrong place.
      doc.GetRoot().Put("New"_name, GADict(doc, kGAIndirect));
      doc.Save(GADocSaveParams(mode));
      EXPECT_EQ(show(doc), item.found) << item.name << ", mode " << mode;
      EXPECT_FALSE(doc.WasRepaired()) << item.name << ", mode " << mode;
      doc.Close();
      EXPECT_TRUE(Run("qpdf --check file.pdf > qpdf.txt 2>&1")) << item.name << ", mode " << mode;
    }
  }
}

TEST_F(GADocRepairScannerTest, NewObjectsTakeNoPlaceOfLostOnes) {
  const std::string start = "%PDF-1.7\n1 0 obj\n<< /Type /Catalog /Pages 2 0 R >>\nendobj\n";
  WriteTestFile(folder_ / "file.pdf", start + "2 0 obj\n<< /Type /Pages /Count 1 /Kids [30 0 R] >>\nendobj\n");
  const GADoc doc(folder_ / "file.pdf");
  // Page 30 is referred to but not in the file. A new object with that number would turn up among
  // the kids as a page, so numbering has to start above the highest reference and not just above
  // the highest object found.
  EXPECT_GT(doc.GetOrCreateInfo().GetObjectNumber(), 30u);
  EXPECT_TRUE(doc.GetObject(30).IsNull());
  doc.Close();
}

TEST_F(GADocRepairScannerTest, NewObjectsMeetNoReferenceBeyondTheTable) {
  const std::string catalog = "<< /Type /Catalog /Pages 4 0 R /Outlines 6 0 R >>";
  WriteTestFile(folder_ / "file.pdf", PDFText().AddPages().EndRevision().Add(5, catalog).EndRevision().Get());
  GADoc doc(folder_ / "file.pdf");
  // With a sound table, the size of 6 makes 6 the next number, although the catalog already refers
  // to it. That reference meant null before and has to go on meaning null, both before and after
  // the save.
  ASSERT_EQ(doc.GetOrCreateInfo().GetObjectNumber(), 6u);
  EXPECT_TRUE(doc.GetRoot().Get("Outlines"_name).IsNull());
  doc.Save(GADocSaveParams());
  EXPECT_TRUE(doc.GetRoot().Get("Outlines"_name).IsNull());
  doc.Close();
}

// Many readers take no page behind a null among the kids.
TEST_F(GADocRepairScannerTest, PagesBehindAMissingOneStay) {
  const std::string tree = "<< /Type /Pages /Kids [2 0 R 99 0 R 3 0 R] /Count 3 >>";
  WriteTestFile(folder_ / "file.pdf", PDFText().AddPages().EndRevision().Add(4, tree).EndRevision().Get());
  for (const std::uint32_t mode : {0u, GADocSaveParams::kMerge, GADocSaveParams::kLinearize}) {
    GADoc doc(folder_ / "file.pdf");
    doc.Save(GADocSaveParams(mode, folder_ / "copy.pdf"));
    const std::string saved = ReadTestFile(folder_ / "copy.pdf");
    const std::size_t kids = saved.find("/Kids");
    // Takes the text from the key to the closing bracket, so a null elsewhere in the copy does no
    // harm.
    EXPECT_EQ(saved.substr(kids, saved.find(']', kids) - kids).find("null"), std::string::npos) << saved;
    // Nor does anything take the place of the missing page later.
    for (int i = 0; i < 3; ++i) doc.GetRoot().Put(GInternedName("K" + std::to_string(i)), GADict(doc, kGAIndirect));
    // The entry has to stay in its place and be null: page 3 keeps index 2, and none of the three
    // new objects may have received the number that the entry refers to.
    EXPECT_TRUE(doc.GetRoot().GetDict("Pages"_name).GetArray("Kids"_name).GetAt(1).IsNull());
    doc.Close();
  }
}

TEST_F(GADocRepairScannerTest, ADeletedObjectDoesNotComeBackWithItsNeighbours) {
  // The head "7 0 8 6 " takes 8 bytes. Object 7 starts at 0 behind it and object 8 at 6, where a
  // blank precedes "(gone)"; 8 + 13 bytes make the length of 21.
  const std::string packed = "<< /Type /ObjStm /N 2 /First 8 /Length 21 >>\nstream\n7 0 8 6 (kept) (gone)\nendstream";
  const std::string catalog = "<< /Type /Catalog /Pages 4 0 R /Both [7 0 R 8 0 R] >>";
  std::string text = PDFText().AddPages().EndRevision().Add(5, catalog).Add(6, packed).EndRevision().Get();
  // Adds a section that points back to the one before, whose offset is read from the last
  // startxref. The size is taken before the text grows, so it is the start of the new section. The
  // caller leaves the dictionary open, and this closes it.
  const auto append = [&](const std::string& section, const std::string& rest) {
    const std::string previous = std::to_string(std::stoul(text.substr(text.rfind("startxref") + 9)));
    text += section + " /Size 10 /Root 5 0 R /Prev " + previous + " >>\n" + rest + "startxref\n" +
            std::to_string(text.size()) + "\n%%EOF\n";
  };
  // With fields of one byte each, "020600" says that object 7 is in object stream 6 at index 0,
  // and "020601" puts object 8 there at index 1.
  append("9 0 obj\n<< /Type /XRef /W [1 1 1] /Index [7 2] /Filter /ASCIIHexDecode /Length 13",
         "stream\n020600020601>\nendstream\nendobj\n");
  // Frees object 8 in the newest section, which overrides the older row. Its bytes are still in
  // stream 6, so loading or saving that stream for object 7 must not revive it.
  append("xref\n8 1\n0000000000 00001 f \ntrailer\n<<", "");
  WriteTestFile(folder_ / "file.pdf", text);
  GADoc doc(folder_ / "file.pdf");
  ASSERT_FALSE(doc.WasRepaired());
  for (const char* state : {"as read", "saved"}) {
    EXPECT_TRUE(doc.GetRoot().GetArray("Both"_name).GetAt(0).Is(kGAString)) << state;
    EXPECT_TRUE(doc.GetRoot().GetArray("Both"_name).GetAt(1).IsNull()) << state;
    doc.Save(GADocSaveParams());
  }
  doc.Close();
}

// Rows of generation 65535 are free for good.
TEST_F(GADocRepairScannerTest, ADeletedObjectStaysAwayAfterAnUpdateOfADamagedFile) {
  std::string text = PDFText().AddPages().Add(6, "(gone)").EndRevision().Get();
  // Taking out the row of page 3 forces the repair, which then comes across "(gone)" in the file
  // too.
  text = Replace(text, text.substr(text.find("\n3 1\n0") + 1, 24), "");
  // The pattern up to the row is 5 bytes long, and offset, generation and letter with their blanks
  // are 10 + 1 + 5 + 1 + 1 = 18. The new text has the same length, so the table keeps its shape.
  const std::size_t row = text.find("\n6 1\n0") + 5;
  text = Replace(text, text.substr(row, 18), "0000000000 65535 f");
  WriteTestFile(folder_ / "file.pdf", Replace(text, "/Size 6", "/Size 7 /Info << /All [6 0 R] >>"));
  GADoc doc(folder_ / "file.pdf");
  EXPECT_TRUE(doc.WasRepaired());
  // Each round appends another update, and the object must be null after each one, not just after
  // the first repair.
  for (const char* state : {"as read", "saved", "saved again"}) {
    EXPECT_TRUE(doc.GetOrCreateInfo().GetArray("All"_name).GetAt(0).IsNull()) << state;
    doc.GetRoot().Put("New"_name, GADict(doc, kGAIndirect));
    doc.Save(GADocSaveParams(GADocSaveParams::kIncremental));
  }
  doc.Close();
  EXPECT_TRUE(Run("qpdf --check file.pdf > /dev/null"));
}

TEST_F(GADocRepairScannerTest, AnUpdateIsNoPartOfAStreamThatIsCutOff) {
  const std::string text = PDFText().AddPages().AddStream(1, "0 0 m 7 7 l S", "13").Get();
  // The file ends right behind "0 0 m 7 7", in the data of the later object 1. The length of 13
  // asks for 4 bytes more than are there, and an update appended directly would supply them from
  // its own text.
  WriteTestFile(folder_ / "file.pdf", text.substr(0, text.rfind(" l S")));
  GADoc doc(folder_ / "file.pdf");
  doc.Save(GADocSaveParams(GADocSaveParams::kIncremental));
  GBuffer content;
  GAStream::FromObject(doc.GetObject(1)).GetDecodedData(content);
  EXPECT_EQ(content.ToStdString(), "0 0 m 7 7");
  doc.Close();
  EXPECT_TRUE(Run("qpdf --check file.pdf > /dev/null"));
}

TEST_F(GADocRepairScannerTest, HostileFilesTakeLinearTime) {
  const std::string start = "%PDF-1.7\n";
  // Each unit opens something that it does not close, or repeats one number. At 10 bytes a unit,
  // the strings case has about 419000 of them; reading on to the end of the file from each would
  // take some 880 thousand million steps instead of 4 million.
  const struct {
    const char* name;
    std::string unit;
  } cases[] = {
      {"strings without end", "1 0 obj (\n"},
      {"dictionaries without end", "1 0 obj <</A<<\n"},
      {"streams without end", "1 0 obj<</Length 2 0 R>>stream\n"},
      {"streams with false lengths", "1 0 obj<</Length 2000000>>stream\n"},
      {"trailers without end", "trailer<</Root(\n"},
      {"one number, many generations", "9 1 obj 1 9 2 obj 2\n"},
  };
  for (const auto& item : cases) {
    // Grown to at least 4 MiB, so that effort which rises with the square of the size shows
    // clearly.
    std::string text = start;
    while (text.size() < 4 << 20) text += item.unit;
    const std::clock_t before = std::clock();
    // The outcome does not matter here, be it a document or a failure code, just that it comes in
    // time.
    Open(text);
    // Counts processor time and not elapsed time, so waiting for other processes does not make the
    // test fail.
    EXPECT_LT(std::clock() - before, 20 * CLOCKS_PER_SEC) << item.name;
  }
}

}  // namespace
