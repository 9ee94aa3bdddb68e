// Whole standards, with files that other programs made and judge.

#include <gtest/gtest.h>

#include <cstdlib>

#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"

namespace {

class Standards : public testing::Test, public ProfileBench {
 protected:
  // The command writes $OUT.
  GPathName MakeFile(const std::string& command) {
    const GPathName made = folder_ / ("made" + std::to_string(++made_) + ".pdf");
    const std::string line = "cd " + GPathName(folder_ / ".").GetNative() + "; OUT=" + made.GetNative() + "; (" +
                             command + ") > /dev/null 2>&1";
    EXPECT_EQ(std::system(line.c_str()), 0) << command;
    return made;
  }
  // Without the prefixes of XMP, which are only recommended.
  static std::string FindErrors(const GPathName& file, const std::string& item) {
    GODocument document(file);
    std::string errors;
    for (const std::string& finding : RunProfile(document, "item " + item).findings) {
      if (finding.find("uses prefix") == std::string::npos) errors += finding + '\n';
    }
    return errors;
  }
  std::string Convert(const TestPdf& before, const std::string& profile, GPathName& after) {
    const auto document = Open(before);
    const std::string findings = RunProfile(*document, profile).GetText();
    after = Save(*document);
    return findings;
  }
  static bool HasKey(const GPathName& file, const std::string& key) {
    return std::system(
               ("qpdf --qdf --object-streams=disable " + file.GetNative() + " - | grep -aq '" + key + "'").c_str()) ==
           0;
  }

 private:
  int made_ = 0;
};

constexpr char kPlainText[] =
    "BT /S 9 Tf 20 20 Td (Text) Tj ET & res Font "
    "/S<</Type/Font/Subtype/TrueType/BaseFont/LiberationSans/Encoding/WinAnsiEncoding>>";

TEST_F(Standards, ConvertedFilesConformAndSaySo) {
  InstallFontFolder("/usr/share/fonts/truetype/liberation");
  GPathName made;
  const std::string item = "PDFACompliancy error Level=2b";
  Convert(std::string(kPlainText) + " & annot /Subtype/Link/A<</S/JavaScript/JS(a)>>/F 4",
          "item " + item + " Fix=true\nfix PDFAOutputIntent Profile=default_cmyk.icc", made);
  EXPECT_EQ(FindErrors(made, item), "");
  EXPECT_TRUE(HasKey(made, "pdfaid:part"));

  const std::string x4 = "PDFXCompliancy error Standard=x4";
  Convert(std::string(kPlainText),
          "item " + x4 +
              " Fix=true\nfix ICCProfile SetProfile=true Profile=default_cmyk.icc\nfix DocumentTitle\n"
              "fix TrappedFlag\nfix SetTrimBox\nfix XMPFileIdentifier",
          made);
  EXPECT_EQ(FindErrors(made, x4), "");
  EXPECT_TRUE(HasKey(made, "GTS_PDFXVersion"));
}

TEST_F(Standards, AFileThatDoesNotConformNeverSaysSo) {
  GPathName made;
  // No such font can be embedded.
  const std::string text =
      "BT /S 9 Tf 20 20 Td (Text) Tj ET & res Font "
      "/S<</Type/Font/Subtype/TrueType/BaseFont/NoSuchFont/Encoding/WinAnsiEncoding>>";
  for (const std::string item : {"PDFACompliancy error Level=1b", "PDFACompliancy Level=2b", "PDFACompliancy Level=2u",
                                 "PDFXCompliancy error Standard=x1a2001", "PDFXCompliancy Standard=x4"}) {
    EXPECT_NE(Convert(text, "item " + item + " Fix=true", made), "") << item;
    EXPECT_FALSE(HasKey(made, "pdfaid:part")) << item;
    EXPECT_FALSE(HasKey(made, "GTS_PDFXVersion")) << item;
  }
}

TEST_F(Standards, WhatNothingTestsIsNotClaimed) {
  GPathName made;
  for (const std::string level : {"1a", "2a"}) {
    Convert("", "item PDFACompliancy Level=" + level + " Fix=true", made);
    EXPECT_FALSE(HasKey(made, "pdfaid:part")) << level;
  }
  const auto file = MakeProfile("item PDFACompliancy Level=2b Fix=true");
  for (const GpetStoredItem& stored : GpetGetStoredItems(*file->GetProfile(), kGmStandards)) {
    GSettingsStore settings = stored.settings;
    settings.SetLong(GpetProfileItem::kStateTag, 7);  // reports nothing, so that no check runs
  }
  const auto document = Open("");
  RunVisitors(*document, Compile(*file->GetProfile()));
  EXPECT_FALSE(HasKey(Save(*document), "pdfaid:part"));
}

TEST_F(Standards, PassTheFilesOfAnotherProgram) {
  const GPathName plain = Save(*Open("0 0 0 1 k 0 0 9 9 re f"));
  const GPathName made = MakeFile(
      "sed 's#(srgb.icc)#(/usr/share/color/icc/ghostscript/srgb.icc)#' /usr/share/ghostscript/*/lib/PDFA_def.ps > "
      "def.ps &&"
      " gs -dPDFA=2 -dBATCH -dNOPAUSE -dNOSAFER -dPDFACompatibilityPolicy=1 -sDEVICE=pdfwrite"
      " -sColorConversionStrategy=RGB -o $OUT def.ps " +
      plain.GetNative());
  const std::string item = "PDFACompliancy error Level=2b";
  EXPECT_EQ(FindErrors(made, item), "");
  EXPECT_EQ(
      FindErrors(MakeFile("qpdf --object-streams=generate --newline-before-endstream " + made.GetNative() + " $OUT"),
                 item),
      "");
  EXPECT_NE(FindErrors(MakeFile("qpdf --encrypt '' o 128 --use-aes=y -- " + made.GetNative() + " $OUT"), item), "");
}

}  // namespace
