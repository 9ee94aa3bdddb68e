/*
 * Builds PDF files from pieces of syntax, saves them linearized and checks where the objects end
 * up. MakeFile numbers the pieces and adds the cross-reference table, MakeSource uses it for a
 * document with many kinds of shared and inherited objects, and ExpectLinearized has qpdf examine
 * the result. Other tests follow the hint tables to their objects by hand, or give files that
 * can't be linearized and expect an ordinary save or a refusal. Since a document goes on from its
 * new file after a save, the tests look at the rearranged page tree through the same object.
 */
#include <fstream>

#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "pdf-core/objects/GAExceptions.h"
#include "tests/pdf-core/TestDoc.h"

namespace {

// Objects as PDF syntax, numbered from 1; the first is the catalog.
std::string MakeFile(const std::vector<std::string>& objects) {
  std::string text = "%PDF-1.4\n", table;
  for (std::size_t i = 0; i < objects.size(); ++i) {
    char row[24];
    // The size of the text before an object is added is that object's offset: 9 for the first,
    // right after the header line. A row has 20 bytes, the space before the line feed included.
    std::snprintf(row, sizeof(row), "%010zu 00000 n \n", text.size());
    table += row;
    text += std::to_string(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
  }
  // Entry 0 of the table is the free one, so 21 objects give a size of 22. Info refers to object
  // 99, which doesn't exist in these small files.
  const std::string size = std::to_string(objects.size() + 1), start = std::to_string(text.size());
  return text + "xref\n0 " + size + "\n0000000000 65535 f \n" + table + "trailer\n<< /Size " + size +
         " /Root 1 0 R /Info 99 0 R >>\nstartxref\n" + start + "\n%%EOF\n";
}

std::string MakeStream(const std::string& entries, const std::string& data) {
  // The length counts the data without the line feed before endstream.
  return "<< " + entries + " /Length " + std::to_string(data.size()) + " >>\nstream\n" + data + "\nendstream";
}

// One pixel of 8 bits in one gray channel, so a single byte is the complete image data.
const std::string kImage = "/Subtype /Image /Width 1 /Height 1 /ColorSpace /DeviceGray /BitsPerComponent 8";

class Linearize : public DocTest {
 protected:
  // Three pages that inherit, share a font and an image, with thumbnails, a form, outlines, an embedded file, names, a
  // reference to a page that the tree lacks, and references to nothing.
  GPathName MakeSource(const std::string& catalogEntries = "") {
    // Numbers follow from the position in the list, so an object inserted in the middle shifts the
    // references after it. The last is 21, and 97 to 99 lead to nothing. Object 17 is a page
    // without a Type, and 20 is a page that no Kids array lists. The added catalog entries may
    // refer to these numbers too.
    WriteTestFile(
        folder_ / "source.pdf",
        MakeFile({
            "<< /Type /Catalog /Pages 2 0 R /Outlines 10 0 R /AcroForm 12 0 R /Names << /Dests 14 0 R /EmbeddedFiles "
            "<< /Names [(f) 15 0 R] >> >> /Gone 98 0 R " +
                catalogEntries + " >>",
            "<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 3 /MediaBox [0 0 200 100] /Resources 6 0 R >>",
            "<< /Type /Page /Parent 2 0 R /Contents 7 0 R /Thumb 8 0 R /Annots [13 0 R] /Rotate 0 >>",
            "<< /Type /Pages /Parent 2 0 R /Kids [5 0 R 17 0 R] /Count 2 /Rotate 90 >>",
            "<< /Type /Page /Parent 4 0 R /Contents 7 0 R /Thumb 9 0 R /Resources << /XObject << /I 18 0 R >> >> >>",
            "<< /Font << /F 19 0 R >> >>",
            MakeStream("", "BT /F 12 Tf 20 50 Td (Hello) Tj ET"),
            MakeStream(kImage, "a"),
            MakeStream(kImage, "b"),
            "<< /Type /Outlines /First 11 0 R /Last 11 0 R /Count 1 >>",
            "<< /Title (One) /Parent 10 0 R /Dest [5 0 R /Fit] >>",
            "<< /Fields [13 0 R] >>",
            "<< /Type /Annot /Subtype /Widget /FT /Tx /T (t) /Rect [0 0 9 9] /P 3 0 R >>",
            "<< /Names [(d) [20 0 R /Fit]] >>",
            "<< /Type /Filespec /F (f) /EF << /F 16 0 R >> >>",
            MakeStream("", "embedded"),
            "<< /Parent 4 0 R /MediaBox [0 0 100 50] /Resources << /XObject << /I 18 0 R >> >> /Gone [97 0 R] >>",
            MakeStream(kImage, "c"),
            "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>",
            "<< /Type /Page /Parent 2 0 R >>",
            "<< /Nums [] >>",
        }));
    return folder_ / "source.pdf";
  }
  void ExpectLinearized(const char* name, const std::string& options = "") {
    const std::string path = (folder_ / name).GetNative();
    // Compares the complete output, so a mere warning fails as well.
    EXPECT_EQ(Run("qpdf " + options + " --check-linearization " + path), path + ": no linearization errors\n[0]");
    ExpectSound(folder_ / name, options);
    // PDF/A wants it so.
    const std::string text = ReadTestFile(folder_ / name);
    // The step of 7, the length of the text sought, moves past endobj to the byte after it, which
    // has to be a line end. It also makes the next search go on from there.
    for (std::size_t at = 0; (at = text.find("\rendobj", at)) != text.npos;) EXPECT_EQ(text[at += 7], '\r') << at;
  }
};

TEST_F(Linearize, EveryKindOfObjectFindsItsPart) {
  for (const char* entries : {"", "/PageMode /UseOutlines", "/OpenAction [5 0 R /Fit] /PageLabels 12 0 R"}) {
    for (int level = 0; level <= 3; ++level) {
      SCOPED_TRACE(entries + std::to_string(level));
      GADoc doc(MakeSource(entries));
      GADocSaveParams params(GADocSaveParams::kLinearize, folder_ / "a.pdf");
      if (level > 0) {
        GASecuritySettings settings;
        settings.level = static_cast<GASecuritySettings::Level>(level);
        params.SetSecuritySettings(settings);
        params.SetOwnerPassword(GBuffer("owner"));
        params.SetUserPassword(GBuffer("user"));
      }
      doc.Save(params);
      ExpectLinearized("a.pdf", level > 0 ? "--password=user" : "");
      EXPECT_TRUE(doc.IsLinearized());
      const GADict pages = doc.GetRoot().GetDict("Pages"_name), page = pages.GetArray("Kids"_name).GetDictAt(0);
      // Pages take over what they inherited, so that the first can be shown without the nodes
      // above it: the first gets the root's width of 200, the second the rotation of 90 from its
      // parent, and the third keeps its own width of 100.
      EXPECT_FALSE(pages.Contains("Resources"_name) || pages.Contains("MediaBox"_name));
      EXPECT_EQ(page.GetArray("MediaBox"_name).GetNumberAt(2).GetInteger(), 200);
      // Still a reference, so the resources were handed down without being copied into the page.
      EXPECT_TRUE(page.Get("Resources"_name).IsIndirect());
      const GAArray others = pages.GetArray("Kids"_name).GetDictAt(1).GetArray("Kids"_name);
      EXPECT_EQ(others.GetDictAt(0).GetNumber("Rotate"_name).GetInteger(), 90);
      EXPECT_EQ(others.GetDictAt(1).GetArray("MediaBox"_name).GetNumberAt(2).GetInteger(), 100);
      EXPECT_TRUE(doc.GetRoot().Get("Gone"_name).IsNull());
      GBuffer text;
      page.GetStream("Contents"_name).GetDecodedData(text);
      EXPECT_EQ(text.ToStdString(), "BT /F 12 Tf 20 50 Td (Hello) Tj ET");
      doc.Close();
    }
  }
}

// Each table but the first begins with the number of an object and its position as if there was no hint stream.
TEST_F(Linearize, HintTablesTellWhereTheirObjectsStand) {
  GADoc doc(MakeSource("/PageLabels 12 0 R /StructTreeRoot << /K 14 0 R /ParentTree 21 0 R >>"));
  // The source's Info leads to nothing, so a dictionary has to be made before there can be a hint
  // table for it.
  doc.GetOrCreateInfo();
  doc.Save(GADocSaveParams(GADocSaveParams::kLinearize, folder_ / "a.pdf"));
  const std::string text = ReadTestFile(folder_ / "a.pdf");
  std::size_t hints, length;
  std::uint32_t number;
  // The two numbers are the offset and the length of the hint stream. The object's number is then
  // read at that offset.
  ASSERT_EQ(std::sscanf(text.c_str() + text.find("/H ["), "/H [ %zu %zu", &hints, &length), 2);
  ASSERT_EQ(std::sscanf(text.c_str() + hints, "%u 0 obj", &number), 1);
  const GAStream stream = GAStream::FromObject(doc.GetObject(number));
  GBuffer tables;
  stream.GetDecodedData(tables);
  std::string keys;
  for (const char* key : {"S", "T", "O", "E", "C", "I", "B"}) {
    const GAObject offset = stream.GetDict().Get(GInternedName(key));
    if (!offset.Is(kGANumber)) continue;
    keys += key;
    const std::uint8_t* table = tables.GetData() + GANumber::FromObject(offset).GetInteger();
    // Hint tables store their numbers with the highest byte first.
    const auto read = [&](int at) {
      return table[at] << 24 | table[at + 1] << 16 | table[at + 2] << 8 | table[at + 3];
    };
    const std::string frame = std::to_string(read(0)) + " 0 obj";
    // The objects stand behind the hint stream, so its length has to be added: with a length of
    // 300, a position of 1500 means byte 1800 of the file.
    EXPECT_EQ(text.substr(read(4) + length, frame.size()), frame) << key;
  }
  EXPECT_EQ(keys, "STOECIB");
  doc.Close();
}

TEST_F(Linearize, MergedObjectsStandOnce) {
  GADoc doc(MakeSource());
  const GAArray kids = doc.GetRoot().GetDict("Pages"_name).GetArray("Kids"_name);
  for (const char* key : {"A", "B"}) {
    // Both fonts have equal contents but are separate objects until the save merges them, after
    // which both keys must lead to one number.
    const GADict font(doc, kGAIndirect);
    font.Put("BaseFont"_name, GAName(doc, "Courier"_name));
    kids.GetDictAt(0).Put(GInternedName(key), font);
  }
  doc.Save(GADocSaveParams(GADocSaveParams::kLinearize | GADocSaveParams::kMerge, folder_ / "a.pdf"));
  const GADict page = doc.GetRoot().GetDict("Pages"_name).GetArray("Kids"_name).GetDictAt(0);
  EXPECT_EQ(page.Get("A"_name).GetObjectNumber(), page.Get("B"_name).GetObjectNumber());
  doc.Close();
  ExpectLinearized("a.pdf");
}

TEST_F(Linearize, WhatHasNoFirstPageIsSavedAsUsual) {
  // No kids, one page listed twice, and a page beside a node without kids. The save falls back to
  // the usual form and must leave the list as it was, with 0, 2 and 2 entries.
  for (const char* kids : {"", "3 0 R 3 0 R", "3 0 R 4 0 R"}) {
    SCOPED_TRACE(kids);
    WriteTestFile(
        folder_ / "source.pdf",
        MakeFile({"<< /Type /Catalog /Pages 2 0 R >>", std::string("<< /Type /Pages /Count 0 /Kids [") + kids + "] >>",
                  "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 9 9] >>", "<< /Type /Pages /Parent 2 0 R /Count 0 >>"}));
    GADoc doc(folder_ / "source.pdf");
    doc.Save(GADocSaveParams(GADocSaveParams::kLinearize, folder_ / "a.pdf"));
    EXPECT_FALSE(doc.IsLinearized());
    EXPECT_EQ(doc.GetRoot().GetDict("Pages"_name).GetArray("Kids"_name).GetCount(), kids[0] ? 2 : 0);
    doc.Close();
  }
}

// Hint tables can't tell of more than 4 GiB. The file is nearly all hole.
TEST_F(Linearize, DataThatAreTooLongAreRefusedBeforeTheyAreWritten) {
  const std::string path = (folder_ / "large.pdf").GetNative();
  std::ofstream file(path, std::ios::binary);
  file << "%PDF-1.4\n1 0 obj\n<< /Type /Catalog /Pages 2 0 R /Data 3 0 R >>\nendobj\n";
  const std::size_t pages = file.tellp();
  file << "2 0 obj\n<< /Type /Pages /Kids [4 0 R] /Count 1 >>\nendobj\n";
  const std::size_t page = file.tellp();
  file << "4 0 obj\n<< /Type /Page /Parent 2 0 R /MediaBox [0 0 9 9] >>\nendobj\n";
  const std::size_t data = file.tellp();
  file << "3 0 obj\n<< /Length 4294967296 >>\nstream\n";
  // Moving past the end without writing leaves a hole that takes up hardly any disk space. The
  // length is 2 to the power of 32, one more than 32 bits can hold.
  file.seekp(4294967296, std::ios::cur);
  file << "\nendstream\nendobj\n";
  const std::size_t table = file.tellp();
  char rows[200];
  // Rows go by object number, so data, the offset of object 3, comes before page, that of object
  // 4, although they stand the other way round in the file.
  std::snprintf(rows, sizeof(rows),
                "xref\n0 5\n0000000000 65535 f \n0000000009 00000 n \n%010zu 00000 n \n%010zu 00000 n \n%010zu 00000 n "
                "\ntrailer\n<< /Size 5 /Root 1 0 R >>\nstartxref\n%zu\n%%%%EOF\n",
                pages, data, page, table);
  file << rows;
  file.close();
  GADoc doc{GPathName(path)};
  EXPECT_EQ(GetThrownCode([&] { doc.Save(GADocSaveParams(GADocSaveParams::kLinearize, folder_ / "a.pdf")); }),
            GErrorCode::kFileTooLarge);
  doc.Close();
  // The refusal must leave neither a.pdf nor a temporary file behind.
  EXPECT_EQ(folder_.List(), std::set<std::string>{"large.pdf"});
}

TEST_F(Linearize, NoFaultCostsTheOldFileOrTheChanges) {
  const GPathName path = MakeSource();
  const std::string before = ReadTestFile(path);
  GADoc doc(path);
  doc.GetRoot().Put("New"_name, GANumber(doc, 1));
  for (int step = 0;; ++step) {
    SCOPED_TRACE(step);
    ASSERT_LT(step, 200);
    GFileFault fault(step);
    if (GetThrownCode([&] { doc.Save(GADocSaveParams(GADocSaveParams::kLinearize)); }) == 0) break;
    ASSERT_EQ(ReadTestFile(path), before) << fault.GetCall();
    ASSERT_EQ(folder_.List(), std::set<std::string>{"source.pdf"}) << fault.GetCall();
    ASSERT_TRUE(doc.IsModified() && doc.GetRoot().Contains("New"_name));
    // Linearizing moves inherited entries from the root of the page tree into the pages. A failed
    // save has to undo that in memory, or the next attempt would start from a changed document.
    ASSERT_TRUE(doc.GetRoot().GetDict("Pages"_name).Contains("Resources"_name));
  }
  doc.Close();
  ExpectLinearized("source.pdf");
}

}  // namespace
