// Whole standards, with files that other programs made and judge.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <tuple>

#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "PDFObjectLayer/forms/GODigitalSignatureSupport.h"
#include "PDFObjectLayer/forms/GOInteractiveFormField.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "tests/FontLayer/TestFonts.h"
#include "pdf-core/objects/GAStream.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/SourceFolder.h"

namespace {

// Most tests here convert a small PDF with a profile, save it, and let the same compliance item
// judge the saved file without any fixes. What the converting run says of itself is not taken as
// proof.
class Standards : public testing::Test, public ProfileBench {
 protected:
  // The command writes $OUT.
  GPathName MakeFile(const std::string& command) {
    // Each call gets a name of its own, so that the result of one command can be the input of the
    // next: made1.pdf is still there while made2.pdf is being written.
    const GPathName made = folder_ / ("made" + std::to_string(++made_) + ".pdf");
    // The shell replaces $OUT in the command. The parentheses make the redirection hold for all
    // parts of a command joined by &&, and the cd lets files with relative names, such as def.ps,
    // land in the folder of the test.
    const std::string line = "cd " + GPathName(folder_ / ".").GetNative() + "; OUT=" + made.GetNative() + "; (" +
                             command + ") > /dev/null 2>&1";
    EXPECT_EQ(std::system(line.c_str()), 0) << command;
    return made;
  }
  // Without the prefixes of XMP, which are only recommended.
  static std::string FindErrors(const GPathName& file, const std::string& item) {
    // Reads the file again from the disk, so the judgement rests on what was written and not on
    // the state of the document that was converted.
    GODocument document(file);
    std::string errors;
    for (const std::string& finding : RunProfile(document, "item " + item).findings) {
      if (finding.find("uses prefix") == std::string::npos) errors += finding + '\n';
    }
    return errors;
  }
  // Returns the findings of the converting run and puts the path of the saved result into "after".
  // Callers that only care for the result ignore the findings.
  std::string Convert(const TestPdf& before, const std::string& profile, GPathName& after) {
    const auto document = Open(before);
    const std::string findings = RunProfile(*document, profile).GetText();
    after = Save(*document);
    return findings;
  }
  // The field has to exist before it can be signed, and both steps find each other by the name
  // "Boss". An empty place gives a signature that shows nothing on the page.
  static void Sign(GODocument& document, const GRect& place, const GPathName& file) {
    GADoc& doc = document.GetGADocRef();
    GODigitalSignatureSupport::AddSignatureField(doc, GString("Boss"), 0, place, GAObject());
    GODocSignParams sign;
    sign.SetFieldName(GString("Boss"));
    sign.SetCredential(GPathName(GetBuildPath("Resources/Veltrace2_DigSigKey.p12")), GBuffer("K2f71Uwep"));
    sign.SetRequired(true);
    GODigitalSignatureSupport::SaveSigned(doc, GADocSaveParams(GADocSaveParams::kIncremental, file), sign);
  }
  // Searches the whole file for the key as plain text. For this qpdf unpacks the streams and
  // dissolves object streams, where a key would otherwise be compressed, and grep needs -a because
  // the rest may still be binary. The status of a pipe is that of its last command, here grep. The
  // key stands in single quotes and is a regular expression.
  static bool HasKey(const GPathName& file, const std::string& key) {
    return std::system(
               ("qpdf --qdf --object-streams=disable " + file.GetNative() + " - | grep -aq '" + key + "'").c_str()) ==
           0;
  }

 private:
  int made_ = 0;
};

// Two digits for each byte, the high half first: 0xAB becomes "AB", from 10 and 11. With a closing
// '>' this is what ASCIIHexDecode reads, which lets a font program stand in the text of a TestPdf.
std::string ToHex(const GBuffer& bytes) {
  std::string hex;
  for (const std::uint8_t byte : bytes) hex += {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
  return hex;
}

// The font has no descriptor, widths or embedded program. A conversion can only complete it from
// an installed font of that name, which is why tests that use this text for conforming files
// install the Liberation folder first.
constexpr char kPlainText[] =
    "BT /S 9 Tf 20 20 Td (Text) Tj ET & res Font "
    "/S<</Type/Font/Subtype/TrueType/BaseFont/LiberationSans/Encoding/WinAnsiEncoding>>";

TEST_F(Standards, ConvertedFilesConformAndSaySo) {
  InstallFontFolder("/usr/share/fonts/truetype/liberation");
  GPathName made;
  // The item is kept without "Fix=true", since the conversion adds that and the later check must
  // not repair anything.
  const std::string item = "PDFACompliancy error Level=2b";
  Convert(std::string(kPlainText) + " & annot /Subtype/Link/A<</S/JavaScript/JS(a)>>/F 4",
          "item " + item + " Fix=true\nfix PDFAOutputIntent Profile=fogra39.icc", made);
  EXPECT_EQ(FindErrors(made, item), "");
  EXPECT_TRUE(HasKey(made, "pdfaid:part"));

  // Programs that take out attached files or layers leave their list.
  const std::string a1 = "PDFACompliancy error Level=1b";
  Convert(
      std::string(kPlainText) + " & root /Names<</EmbeddedFiles<</Names[]>>>>/OCProperties<</OCGs[]/D<</Order[]>>>>",
      "item " + a1 + " Fix=true\nfix PDFAOutputIntent Profile=fogra39.icc", made);
  // PDF/A-1 forbids both keys even when their lists are empty, so the fixes must take out the
  // entries themselves and not just their contents.
  EXPECT_EQ(FindErrors(made, a1), "");
  EXPECT_FALSE(HasKey(made, "EmbeddedFiles"));
  EXPECT_FALSE(HasKey(made, "OCProperties"));

  const std::string x4 = "PDFXCompliancy error Standard=x4";
  Convert(std::string(kPlainText) + " & root /AcroForm<</Fields[10 0 R]>> & obj 10 <</FT/Sig/T(unseen)>>",
          "item " + x4 +
              " Fix=true\nfix ICCProfile SetProfile=true Profile=fogra39.icc\nfix DocumentTitle\n"
              "fix TrappedFlag\nfix SetTrimBox\nfix XMPFileIdentifier",
          made);
  EXPECT_EQ(FindErrors(made, x4), "");
  EXPECT_TRUE(HasKey(made, "GTS_PDFXVersion"));
  EXPECT_TRUE(HasKey(made, "unseen"));  // no page shows the field
}

TEST_F(Standards, OneRunBringsFontsInOrderThatWereMeasuredOtherwise) {
  InstallLibraryFonts();
  InstallFontFolder("/usr/share/fonts/truetype/liberation");
  // The width is wrong on purpose: the font dictionary says 500 for "A", while the glyph in
  // Liberation Sans is 667 wide.
  const std::string simple =
      "BT /S 9 Tf 20 20 Td (AA) Tj ET & res Font /S<</Type/Font/Subtype/TrueType/BaseFont/LiberationSans"
      "/Encoding/WinAnsiEncoding/FirstChar 65/LastChar 65/Widths[500]>>";
  // Here neither W nor DW is given, so every glyph counts as 1000 wide by default, which is wrong
  // for "A" again. Code 0024 goes through Identity-H to the glyph of the same number, and the
  // ToUnicode map in object 10 calls it 0041.
  const std::string composite =
      "BT /S 9 Tf 20 20 Td <00240024> Tj ET & res Font /S<</Type/Font/Subtype/Type0/BaseFont/LiberationSans"
      "/Encoding/Identity-H/ToUnicode 10 0 R/DescendantFonts[<</Type/Font/Subtype/CIDFontType2/BaseFont/LiberationSans"
      "/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>/FontDescriptor<</Type/FontDescriptor"
      "/FontName/LiberationSans/Flags 4/FontBBox[0 0 1 1]/ItalicAngle 0/Ascent 1/Descent 0/CapHeight 1/StemV 1>>>>]>> "
      "& "
      "stream 10 1 begincodespacerange <0000> <FFFF> endcodespacerange 1 beginbfchar <0024> <0041> endbfchar";
  const std::string item = "PDFACompliancy error Level=2b";
  for (const std::string& page : {simple, composite}) {
    GPathName made;
    // The program has to be embedded before its widths can be compared with those of the
    // dictionary. The finding shows that the difference was noticed, and the check below that the
    // same run also settled it, without a second conversion.
    EXPECT_NE(
        Convert(page, "item " + item + " Fix=true\nfix PDFAOutputIntent Profile=fogra39.icc", made).find("font widths"),
        std::string::npos);
    EXPECT_EQ(FindErrors(made, item), "");
  }
}

// Some programs put the space in the place of the glyph for missing characters, which no map can lead to.
TEST_F(Standards, FontsWhoseFirstGlyphIsTheSpaceGetAnEncodingThatConforms) {
  GInternedName kind;
  GBuffer program;
  GInStreamReadAll(*OpenTrueTypeFont().GetFontProgram(kind), program);
  GBuffer places(GFSFNT(program.View()).GetTable("loca").GetBytes());
  // The table holds the offset of each glyph, and a glyph ends where the next begins. With offsets
  // of four bytes, copying the second over the first leaves glyph 0 without an outline, as a space
  // is: 0, 100 becomes 100, 100.
  std::copy_n(places.GetWritable() + 4, 4, places.GetWritable());
  // The buffer is used again, and must hold nothing but the changed program when it is written out
  // as hex below.
  program.Clear();
  GInStreamReadAll(*OpenFontWithTable("loca", places).GetFontProgram(kind), program);
  const std::string item = "PDFACompliancy error Level=1b";
  GPathName made;
  // Differences gives code 97 the name "b" and code 98 ".notdef", so the text "aba" shows b,
  // .notdef, b. The middle code thus leads to the first glyph, the one without an outline.
  Convert(
      "BT /S 9 Tf 20 20 Td (aba) Tj ET & res Font /S<</Type/Font/Subtype/TrueType/BaseFont/LiberationSans/FirstChar 97"
      "/LastChar 98/Widths[556 250]/Encoding<</Differences[97/b/.notdef]>>/FontDescriptor<</Type/FontDescriptor"
      "/FontName/LiberationSans/Flags 32/FontBBox[0 0 1 1]/ItalicAngle 0/Ascent 1/Descent 0/CapHeight 1/StemV 1"
      "/FontFile2 10 0 R>>>> & stream 10 <</Filter/ASCIIHexDecode>> " +
          ToHex(program) + '>',
      "item " + item + " Fix=true\nfix PDFAOutputIntent Profile=fogra39.icc", made);
  EXPECT_EQ(FindErrors(made, item), "");
}

TEST_F(Standards, NamesOfFontsAreInUTF8AlsoWhereTheirSubsetIsWrittenLast) {
  GInternedName kind;
  GBuffer program;
  GInStreamReadAll(*OpenTrueTypeFont().GetFontProgram(kind), program);
  const std::string item = "PDFXCompliancy error Standard=x4";
  GPathName made;
  // The bytes cb ce cc e5 are not UTF-8, for cb would have to be followed by a byte from 80 to bf.
  // The item for subsets stands before the one for the standard, so the run has both to write a
  // subset and to leave a name that conforms.
  Convert(
      "BT /S 9 Tf 20 20 Td (a) Tj ET & res Font /S<</Type/Font/Subtype/TrueType/BaseFont/#cb#ce#cc#e5/FirstChar 97"
      "/LastChar 97/Widths[556]/Encoding/WinAnsiEncoding/FontDescriptor<</Type/FontDescriptor/FontName/#cb#ce#cc#e5"
      "/Flags 32/FontBBox[0 0 1 1]/ItalicAngle 0/Ascent 1/Descent 0/CapHeight 1/StemV 1/FontFile2 10 0 R>>>> "
      "& stream 10 <</Filter/ASCIIHexDecode>> " +
          ToHex(program) + '>',
      "item FontsEmbeddedCompletely MustBe=subset Fix=true\nitem " + item + " Fix=true", made);
  EXPECT_EQ(FindErrors(made, item), "");
}

TEST_F(Standards, WhatAnAnnotationPrintsStaysOnThePage) {
  InstallFontFolder("/usr/share/fonts/truetype/liberation");
  const std::string item = "PDFXCompliancy error Standard=x4",
                    fixes =
                        " Fix=true\nfix ICCProfile SetProfile=true Profile=fogra39.icc\nfix DocumentTitle\n"
                        "fix TrappedFlag\nfix SetTrimBox\nfix XMPFileIdentifier";
  // The box is 90 by 9, just as the Rect of the stamp below, from 20 to 110 and from 20 to 29. The
  // appearance is therefore only moved by 20 in both directions and not scaled.
  const std::string look =
      " & stream 10 <</Subtype/Form/BBox[0 0 90 9]/Resources<</Font<</S<</Type/Font/Subtype/TrueType/BaseFont"
      "/LiberationSans/Encoding/WinAnsiEncoding>>>>>>>> BT /S 9 Tf (Paid) Tj ET";
  GPathName made;
  // The stamp has the print flag, F 4, and an appearance, so its text must survive. The link has
  // neither and lies in a corner of the page.
  Convert("annot /Subtype/Stamp/F 4/Rect[20 20 110 29]/AP<</N 10 0 R>> & annot /Subtype/Link/Rect[0 0 9 9]" + look,
          "item " + item + fixes, made);
  EXPECT_EQ(FindErrors(made, item), "");
  EXPECT_TRUE(HasKey(made, "GTS_PDFXVersion"));
  EXPECT_EQ(RunCommand("pdftotext " + made.GetNative() + " - | head -1"), "Paid\n");

  // Nor does it become transparent, which older standards forbid.
  const std::string old = "PDFXCompliancy error Standard=x1a2003", oldFixes = fixes.substr(0, fixes.rfind('\n'));
  Convert(
      "annot /Subtype/Square/F 4/Rect[20 20 110 29]/AP<</N 10 0 R>> & stream 10 <</Subtype/Form/BBox[0 0 90 9]>> "
      "0 0 80 9 re f",
      "item " + old + oldFixes, made);
  EXPECT_EQ(FindErrors(made, old), "");
  EXPECT_TRUE(HasKey(made, "GTS_PDFXVersion"));

  // Nor does a value get lost that only viewers have drawn so far.
  Convert(
      "root /AcroForm<</DR<</Font<</S<</Type/Font/Subtype/TrueType/BaseFont/LiberationSans/Encoding/WinAnsiEncoding>>>>"
      ">>>> & annot /Subtype/Widget/FT/Tx/T(a)/V(abc)/DA(/S 9 Tf)/F 4/Rect[20 20 110 40]",
      "item " + item + fixes, made);
  EXPECT_EQ(FindErrors(made, item), "");
  EXPECT_TRUE(HasKey(made, "GTS_PDFXVersion"));
  // The field has a value and a default appearance but no AP entry. The text can only be found
  // here if the run has drawn the value itself.
  EXPECT_EQ(RunCommand("pdftotext " + made.GetNative() + " - | head -1"), "abc\n");
}

// Damage to the syntax of a file lies outside the objects that other fixes change, so the run has
// to arrange for a complete rewrite.
TEST_F(Standards, OneRunMendsTheBytesOfAFile) {
  InstallFontFolder("/usr/share/fonts/truetype/liberation");
  // Bytes before the header, bytes after the end, and a hex string with an odd number of digits.
  // The doubled backslash hands TestPdf a backslash and an "n" instead of a line break.
  const std::string faults[] = {"head junk\\n", "tail junk\\n", "obj 10 <ABC>"};
  for (const std::string& fault : faults) {
    for (const std::string level : {"1b", "2b"}) {
      SCOPED_TRACE(fault + " for PDF/A-" + level);
      const std::string item = "PDFACompliancy error Level=" + level;
      const auto document = Open(std::string(kPlainText) + " & " + fault);
      // A run without fixes comes first, on the same document, to show that the fault is noticed
      // at all.
      EXPECT_NE(RunProfile(*document, "item " + item).GetText(), "");
      const std::string findings = RunProfile(*document, "item General ApplyFixes=true ReportFixes=true\nitem " + item +
                                                             " Fix=true\nfix PDFAOutputIntent Profile=fogra39.icc")
                                       .GetText();
      EXPECT_NE(findings.find("File is written anew"), std::string::npos) << findings;
      // An update would leave the old bytes where they are.
      const GPathName made = folder_ / "anew.pdf";
      // The caller asks for an incremental save on purpose. The result can only conform if the
      // request for a rewrite, made during the run, outweighs this flag.
      document->Save(GADocSaveParams(GADocSaveParams::kIncremental, made));
      EXPECT_EQ(FindErrors(made, item), "");
      EXPECT_TRUE(HasKey(made, "pdfaid:part"));
    }
  }
}

TEST_F(Standards, WhatSomebodySignedKeepsItsBytes) {
  InstallFontFolder("/usr/share/fonts/truetype/liberation");
  const GPathName file = folder_ / "signed.pdf", made = folder_ / "updated.pdf";
  // The string with three digits is the same fault that the test above has mended by a rewrite.
  // Here a rewrite would break the signature, so the fault has to stay and be reported.
  Sign(*Open(std::string(kPlainText) + " & obj 10 <ABC>"), {9, 9, 99, 99}, file);
  GODocument document(file);
  const std::string findings =
      RunProfile(document,
                 "item General ApplyFixes=true ReportFixes=true\nitem PDFACompliancy error Level=2b Fix=true\n"
                 "fix PDFAOutputIntent Profile=fogra39.icc")
          .GetText();
  EXPECT_EQ(findings.find("File is written anew"), std::string::npos) << findings;
  EXPECT_NE(findings.find("Low level object format"), std::string::npos) << findings;
  document.Save(GADocSaveParams(GADocSaveParams::kIncremental, made));
  // An incremental update is appended, so the signed file must be found unchanged at the beginning
  // of the new one.
  EXPECT_TRUE(ReadTestFile(made).starts_with(ReadTestFile(file)));
  // As the fault remains, the file must not claim to conform either.
  EXPECT_FALSE(HasKey(made, "pdfaid:part"));
}

// Most programs leave out what the standard only recommends.
TEST_F(Standards, SignaturesOfConformingFilesHold) {
  InstallFontFolder("/usr/share/fonts/truetype/liberation");
  const std::string convert =
      "item General ApplyFixes=true ReportFixes=true\nitem PDFACompliancy error Level=2b Fix=true\n"
      "fix PDFAOutputIntent Profile=fogra39.icc";
  const GPathName file = folder_ / "signed.pdf";
  GPathName made;
  Convert(kPlainText, convert, made);
  {
    // The converted file conforms. The block takes the metadata out of its embedded font, which
    // the standard only recommends, and signs the result. It ends before the signed file is
    // opened, so that this document is closed by then.
    GODocument document(made);
    const GSharedObject<GOPage> page = document.GetPage(0);
    GADictIterator fonts(page->GetResourceManager()->GetResourceDict().GetDict("Font"_name));
    GInternedName name;
    GAObject font;
    ASSERT_TRUE(fonts.Next(name, font));
    const GAObject program = GADict::FromObject(font).GetDict("FontDescriptor"_name).Get("FontFile2"_name);
    GAStream::FromObject(program).GetDict().Remove("Metadata"_name);
    // An empty rectangle, so the signature adds nothing visible to the page.
    Sign(document, {}, file);
  }
  // Two documents from the same signed file: one goes through the run untouched, the other is
  // edited first.
  GODocument kept(file), changed(file);
  EXPECT_EQ(RunProfile(kept, convert).GetText(), "PDF/A-2b : Font LiberationSans has no metadata (1x on page 1)");
  // The flags are 0, so this is not an incremental save, and still the bytes have to be the same
  // as before. That holds only if the run reported the missing metadata without changing anything.
  kept.Save(GADocSaveParams(0, made));
  EXPECT_TRUE(ReadTestFile(made) == ReadTestFile(file));

  changed.SetInfoEntry("Title"_name, GString("New"));
  // With an edit of its own already in the document, the same profile does add the metadata
  // instead of only reporting it.
  EXPECT_NE(RunProfile(changed, convert).GetText().find("Added metadata for font"), std::string::npos);
}

TEST_F(Standards, AFileThatDoesNotConformNeverSaysSo) {
  GPathName made;
  // No such font can be embedded.
  const std::string text =
      "BT /S 9 Tf 20 20 Td (Text) Tj ET & res Font "
      "/S<</Type/Font/Subtype/TrueType/BaseFont/NoSuchFont/Encoding/WinAnsiEncoding>>";
  // The levels stand here with "error" and without, as a claim must be withheld whatever weight
  // the findings have.
  for (const std::string item : {"PDFACompliancy error Level=1b", "PDFACompliancy Level=2b", "PDFACompliancy Level=2u",
                                 "PDFXCompliancy error Standard=x1a2001", "PDFXCompliancy Standard=x4"}) {
    EXPECT_NE(Convert(text, "item " + item + " Fix=true", made), "") << item;
    EXPECT_FALSE(HasKey(made, "pdfaid:part")) << item;
    EXPECT_FALSE(HasKey(made, "GTS_PDFXVersion")) << item;
  }
}

// Each damage keeps another kind of check from its end. The sound file shows that nothing else is wrong.
TEST_F(Standards, AChecksFailureIsToldAndNeverCountsAsPassed) {
  // Makes a page that shows one glyph of a Type 3 font. The procedure of that glyph is stream 10
  // at the end of the text, so the operators passed in run as part of the glyph and not of the
  // page.
  const auto glyph = [](const std::string& operators) {
    return "BT /T 9 Tf (a) Tj ET & res Font /T<</Type/Font/Subtype/Type3/FontBBox[0 0 9 9]/FontMatrix[1 0 0 1 0 0]"
           "/FirstChar 97/LastChar 97/Widths[9]/Encoding<</Type/Encoding/Differences[97/a]>>/CharProcs<</a 10 0 R>>"
           "/Resources<<>>>> & stream 10 <<>> 9 0 d0 0 0 9 9 re f" +
           operators;
  };
  // In each text the stream of the place in question stands last. Appending " foo" therefore
  // damages the form, pattern, glyph or appearance itself, and a new row has to keep to this
  // order.
  const std::pair<const char*, std::string> pages[] = {
      {"page", "0 0 9 9 re f"},
      {"form", "/Fm0 Do & form 0 0 9 9 re f"},
      {"pattern", "/Pattern cs /T0 scn 0 0 9 9 re f & pattern 0 0 9 9 re f"},
      {"glyph", glyph("")},
      {"appearance",
       "annot /Subtype/Square/F 4/Rect[0 0 9 9]/AP<</N 10 0 R>> & stream 10 <</Type/XObject/Subtype/Form/BBox[0 0 9 "
       "9]>> "
       "0 0 9 9 re f"},
  };
  // The operators are appended to the text of a page, and the finding must then turn up in the
  // report.
  struct Damage {
    std::string operators, finding;
  };
  // The older variants of PDF/X do not look for unknown operators.
  const Damage unknown{" foo", "Unknown character in content stream"},
      missing{" /Gone gs", "Extended graphic state resource missing"};
  const std::string pdfA = "\nfix PDFAOutputIntent Profile=fogra39.icc";
  const std::string pdfX =
      "\nfix ICCProfile SetProfile=true Profile=fogra39.icc\nfix DocumentTitle\n"
      "fix TrappedFlag\nfix SetTrimBox";
  const std::tuple<std::string, std::string, std::string, Damage> standards[] = {
      {"PDFACompliancy error Level=1b", pdfA, "pdfaid:part", unknown},
      {"PDFACompliancy error Level=2b", pdfA, "pdfaid:part", unknown},
      {"PDFACompliancy error Level=2u", pdfA, "pdfaid:part", unknown},
      {"PDFXCompliancy error Standard=x1a2001", pdfX + "\nfix PDFVersion", "GTS_PDFXVersion", missing},
      {"PDFXCompliancy error Standard=x3_2002", pdfX, "GTS_PDFXVersion", missing},
      {"PDFXCompliancy error Standard=x4", pdfX + "\nfix XMPFileIdentifier", "GTS_PDFXVersion", unknown}};
  // Six standards times five places, less the appearance for the two that use the missing graphic
  // state: 28 pairs, each converted sound and damaged.
  for (const auto& [item, fixes, key, damage] : standards) {
    for (const auto& [place, page] : pages) {
      if (damage.operators == missing.operators && place == std::string("appearance")) continue;  // not flattened
      GPathName made;
      // The sound page runs with the very same fixes and must end up with the key. If the key is
      // absent after the damage, nothing but the damage can be the reason.
      const std::string sound = Convert(page, "item " + item + " Fix=true" + fixes, made);
      EXPECT_TRUE(HasKey(made, key)) << item << ", " << place << ": " << sound;
      const std::string findings = Convert(page + damage.operators, "item " + item + " Fix=true" + fixes, made);
      EXPECT_NE(findings.find(damage.finding), std::string::npos) << item << ", " << place << ": " << findings;
      EXPECT_FALSE(HasKey(made, key)) << item << ", " << place;
      // A run that only checks must tell the damage as well, not just one that also converts.
      EXPECT_NE(RunProfile(*Open(page + damage.operators), "item " + item).GetText().find(damage.finding),
                std::string::npos);
    }
  }
  // Where an output intent is missing, something else has looked at the pages before the checks.
  const std::string unreadable = RunProfile(*Open("/Fm0 Do & form 9 Tf"), "item PDFACompliancy Level=2b").GetText();
  EXPECT_NE(unreadable.find("Wrong number of operands"), std::string::npos) << unreadable;
}

// Two thousand million of them kept a conversion busy for hours, and took all memory.
TEST_F(Standards, NoFixGoesThroughPagesThatTheTreeOnlyClaims) {
  const auto document = Open(kPlainText);
  const GADoc doc = document->GetGADocRef();
  // The tree has a single page and now claims nine. A small number is enough, as the findings show
  // whether a fix tried to open the others.
  GADict::FromObject(doc.GetRoot().Get("Pages"_name)).Put("Count"_name, GANumber(doc, 9));
  const std::string findings = RunProfile(*document, "item PDFACompliancy Level=2b Fix=true").GetText();
  // The bad count is told once, by its highest page, while the other text would come from a fix
  // that walked through the missing ones.
  EXPECT_NE(findings.find("page 9 cannot be read"), std::string::npos) << findings;
  EXPECT_EQ(findings.find("Could not acquire page"), std::string::npos) << findings;
}

TEST_F(Standards, WhatNothingTestsIsNotClaimed) {
  GPathName made;
  // Even an empty page, which offers little to object to, must not be marked as level A.
  for (const std::string level : {"1a", "2a"}) {
    Convert("", "item PDFACompliancy Level=" + level + " Fix=true", made);
    EXPECT_FALSE(HasKey(made, "pdfaid:part")) << level;
  }
  // Compiled by hand because RunProfile would build a fresh profile from the text, without the
  // changed state.
  const auto file = MakeProfile("item PDFACompliancy Level=2b Fix=true");
  for (const GpetStoredItem& stored : GpetGetStoredItems(*file->GetProfile(), kGmStandards)) {
    GSettingsStore settings = stored.settings;
    settings.SetLong(GpetProfileItem::kStateTag, 7);  // reports nothing, so that no check runs
  }
  const auto document = Open("");
  // The table is made after the loop, as the state of an item has to be set before the compiler
  // reads it.
  RunVisitors(*document, Compile(*file->GetProfile()));
  EXPECT_FALSE(HasKey(Save(*document), "pdfaid:part"));
}

TEST_F(Standards, PassTheFilesOfAnotherProgram) {
  const GPathName plain = Save(*Open("0 0 0 1 k 0 0 9 9 re f"));
  // The definition file that comes with Ghostscript names its ICC profile without a folder, so sed
  // puts in the full path, and -dNOSAFER lets the program read it from there. The page is painted
  // in CMYK, and the conversion to RGB makes it fit that output intent.
  const GPathName made = MakeFile(
      "sed 's#(srgb.icc)#(/usr/share/color/icc/ghostscript/srgb.icc)#' /usr/share/ghostscript/*/lib/PDFA_def.ps > "
      "def.ps &&"
      " gs -dPDFA=2 -dBATCH -dNOPAUSE -dNOSAFER -dPDFACompatibilityPolicy=1 -sDEVICE=pdfwrite"
      " -sColorConversionStrategy=RGB -o $OUT def.ps " +
      plain.GetNative());
  const std::string item = "PDFACompliancy error Level=2b";
  EXPECT_EQ(FindErrors(made, item), "");
  // The second PDF/A standard permits object streams, so the same content must also pass in this
  // form.
  EXPECT_EQ(
      FindErrors(MakeFile("qpdf --object-streams=generate --newline-before-endstream " + made.GetNative() + " $OUT"),
                 item),
      "");
  // The counterpart to the two checks above: PDF/A forbids encryption, so the same file has to
  // fail once it is encrypted, even with an empty user password.
  EXPECT_NE(FindErrors(MakeFile("qpdf --encrypt '' o 128 --use-aes=y -- " + made.GetNative() + " $OUT"), item), "");
}

}  // namespace
