/*
 * Runs the library's C interface against local test servers and checks both the returned codes and
 * the written files. The tests share one fixture: it writes a small PDF by hand, starts a font
 * service, runs a list of actions over the open document, saves, and reads the result with
 * command-line PDF tools. The font service also keeps a log, from which the tests count requests,
 * because most of them concern when a downloaded font is paid for and what stays in the file when
 * it is not. A test first sets the strings that describe the page, then starts the service,
 * processes and saves, in that order. The last test uses an FTP server instead, for account
 * status.
 */
#include <gtest/gtest.h>

#include <array>
#include <filesystem>
#include <map>

#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/fonts/GFSFNT.h"
#include "FontLayer/fonts/GFTableReader.h"
#include "FontLayer/subsetting/GFCFFToCFF.h"
#include "LibraryCommon/history/GPrHistory.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLDocumentManager.h"
#include "LumarinLibrary/include/NLM.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/NetworkSupportLayer/shared/TestServer.h"
#include "tests/TestFolder.h"

namespace {

constexpr const char* kFont = "/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf";

// Turns a name-keyed CFF font into a CID-keyed one and puts it back into its font file. The result
// numbers glyphs by their position in the program, so its CIDs follow no published character
// collection.
GBuffer MakeFontWithOwnCIDs() {
  GBuffer data, written;
  GFileInStream file{GPathName("/usr/share/fonts/opentype/urw-base35/NimbusSans-Regular.otf")};
  GInStreamReadAll(file, data);
  const GFSFNT source(data.View());
  GFCFF program = GFCFF::Read(source.GetTable("CFF ").GetBytes());
  // The ROS operator is what marks a CFF program as CID-keyed; its first two operands are string
  // numbers, so both strings have to be added to the program first.
  program.top.Set(kCFFROS, {double(program.AddString("Adobe")), double(program.AddString("Identity")), 0});
  // In a CID-keyed program the charset holds CIDs instead of glyph names, so glyph 5 becomes CID
  // 5. Each glyph also needs a group, and here they share group 0.
  for (std::size_t i = 0; i < program.charset.size(); ++i) program.charset[i] = static_cast<std::uint16_t>(i);
  program.groups.assign(program.glyphs.size(), 0);
  GFReportException report;
  EXPECT_TRUE(GFCFFToCFF(program).Write(written, report));
  std::vector<GFSFNT::Table> tables = source.GetTables();
  for (GFSFNT::Table& table : tables) {
    // The table holds a view and not a copy, so the written buffer must live until the font file
    // is put together below.
    if (table.tag == GFSFNT::Tag("CFF ")) table.bytes = written.View();
  }
  return GFSFNT::Write(source.GetVersion(), std::move(tables));
}

// Like Wingdings, which shows signs at the codes of letters: here the letters that follow them.
GBuffer MakeSymbolFont() {
  // A format 4 map adds a delta to the code, modulo 65536. For 0xF020 the delta is 4 - 0xF020, or
  // 0x0FE4, and the sum 0x10004 wraps to glyph 4. The letter P, at 0xF050, gets glyph 0x34, one
  // past the glyph 0x33 that stands for P in a later test.
  constexpr std::size_t kFirst = 0xF020, kLastOne = 0xF07E, kEnd = 0xFFFF, kGlyph = 4;
  GBuffer data, map;
  GFileInStream file{GPathName(kFont)};
  GInStreamReadAll(file, data);
  // The subtable starts at offset 12, after the 4-byte header and one 8-byte record, and its 16
  // values make the stated length of 32 bytes. Two segments give the doubled count of 4. The
  // closing segment, 0xFFFF with delta 1, wraps to glyph 0, the missing glyph.
  for (const std::size_t value : std::initializer_list<std::size_t>{
           0, 1,  3, 0, 0, 12,  // one map, for Windows and symbols
           4, 32, 0, 4, 4, 1,  0, kLastOne, kEnd, 0, kFirst, kEnd, (kGlyph - kFirst) & kEnd, 1, 0, 0})
    GFPutUInt16(map, value);
  std::vector<GFSFNT::Table> tables = GFSFNT(data.View()).GetTables();
  for (GFSFNT::Table& table : tables) {
    if (table.tag == GFSFNT::Tag("cmap")) table.bytes = map.View();
  }
  return GFSFNT::Write(0x10000, std::move(tables));
}

// Holds one configuration, one open document and the report of its latest run. The ASSERT macros
// in the helpers leave the helper and not the test, so a test goes on after such a failure.
class HostServices : public testing::Test {
 protected:
  void SetUp() override {
    // Codes from NLM_FIRST_ERROR upwards count as errors, so a lower code other than NLM_OK is
    // accepted here.
    ASSERT_LT(NLM_Initialize(nullptr), NLM_FIRST_ERROR);
    ASSERT_EQ(NLM_CreateConfiguration(&config_), NLM_OK);
    ASSERT_EQ(NLM_SetAsCurrentConfiguration(&config_), NLM_OK);
  }
  void TearDown() override { NLM_Finalize(); }

  // The result points into the given string, which must outlive its use; a temporary passed to Set
  // lasts until that call returns.
  static NLM_String Text(const std::string& text) { return {sizeof(NLM_String), text.c_str(), NLM_ENCODING_UTF8}; }
  void Set(std::int32_t setting, const std::string& text) {
    const NLM_String value = Text(text);
    ASSERT_EQ(NLM_SetStringToSetting(&config_, setting, &value), NLM_OK);
  }
  void SetPreference(const std::string& key, const std::string& value) {
    // These are copies because the section and entry are built from the non-const data() pointer,
    // with an explicit length.
    std::string place = "SkyFonts", name = key;
    const NLM_Text section = {sizeof section, place.data(), static_cast<std::int32_t>(place.size())},
                   entry = {sizeof entry, name.data(), static_cast<std::int32_t>(name.size())};
    const NLM_String text = Text(value);
    const NLM_PreferenceBlock block = {sizeof block, &section, &entry, &text};
    ASSERT_EQ(NLM_SetSystemPreference(&block), NLM_OK);
  }
  // The result points into path_, which the next call overwrites, so two paths from here cannot be
  // in use at once.
  NLM_FilePath PathOf(const std::string& name) {
    path_ = (folder_ / name).GetNative();
    return {sizeof(NLM_FilePath), path_.c_str(), NLM_ENCODING_UTF8, NLM_PATH_NATIVE, nullptr};
  }
  // Runs a command inside the test folder and returns its output and error text together. The
  // braces make the redirection cover a whole list of commands. A nonzero exit status fails the
  // test, which is why counts that may be zero end in "|| true": grep exits with 1 when nothing
  // matches.
  std::string Shell(const std::string& command) {
    const std::string line = "cd " + folder_.GetPath().GetNative() + " && { " + command + "; } > shell.txt 2>&1";
    EXPECT_EQ(std::system(line.c_str()), 0) << ReadTestFile(folder_ / "shell.txt");
    return ReadTestFile(folder_ / "shell.txt");
  }

  // The font service.
  void StartFontService(const std::string& mode) {
    MakeTestCertificate(folder_.GetPath().GetNative());
    std::filesystem::create_directory((folder_ / "fonts").GetNative());
    std::filesystem::copy(kFont, (folder_ / "fonts/ForSale.ttf").GetNative(),
                          std::filesystem::copy_options::overwrite_existing);
    // Assignment would build the new server before destroying the old one, so tests that change
    // the mode set server_ to null first.
    server_ = std::make_unique<TestServer>("font-services/font_service.py",
                                           std::vector<std::string>{folder_.GetPath().GetNative(), mode});
    // The address is known once the server object exists, so the URL is set after it.
    SetPreference("SkyFontsURL", "https://" + server_->GetAddress() + "/service");
    SetPreference("SkyFontsApplicationID", "application");
    SetPreference("SkyFontsTimeout", "5");
    Set(NLM_SETTING_FONT_SERVICE_TOKEN, "token");
  }
  // Embeds the fonts of a page that has "ForSale", and those of `actions`.
  void ProcessFontPage(const std::string& actions = "") {
    // The fixture strings are spliced in here, so they must be set before the call: font_
    // continues the dictionary of object 5, moreFonts_ adds entries to the font resources, and
    // objects_ adds whole objects. The size of 9 leaves room for objects 6 to 8. The stream length
    // is taken from text_, so that may be changed freely.
    WriteTestFile(folder_ / "in.pdf",
                  "%PDF-1.4\n1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj\n"
                  "2 0 obj <</Type/Pages/Count 1/Kids[3 0 R]>> endobj\n"
                  "3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Contents 4 0 R/Resources<</Font<</F 5 0 R" +
                      moreFonts_ +
                      ">>>>>> endobj\n"
                      "4 0 obj <</Length " +
                      std::to_string(text_.size()) + ">> stream\n" + text_ +
                      "\nendstream endobj\n"
                      "5 0 obj <</Type/Font/BaseFont/ForSale" +
                      font_ + ">> endobj\n" + objects_ + "trailer <</Root 1 0 R/Size 9>>\n");
    const NLM_FilePath path = PathOf("in.pdf");
    const NLM_CreatePdfBlock open = {sizeof open, &path, &pdf_, nullptr};
    ASSERT_EQ(NLM_CreatePdfHandle(&open), NLM_OK);
    // The embedding action heads the list, and the caller's actions follow it in the same run.
    ProcessActions("<</100000 1034/100003 true/100004 3>>" + actions);
  }
  // Embeds a font, fits the text to its widths, and saves without credit. Another program than the usual one may be
  // what the service has by that name.
  void GiveFittedFontBack(const std::string& name = "", const std::string& program = "") {
    StartFontService("poor");
    // Must come between starting the service, which copies the usual font, and processing, which
    // fetches it. With the name ForSale it replaces that copy; with another name it adds a font
    // beside it.
    if (!name.empty()) Shell("cp /usr/share/fonts/type1/urw-base35/" + program + ".t1 fonts/" + name + ".ttf");
    ProcessFontPage("<</100000 4608/100003 true/100004 3>><</100000 4508/100003 true/100004 3>>");
    EXPECT_NE(GetReport().find("font widths"), std::string::npos);
    Save(NLM_W_FONTS_NOT_PAID);
  }
  // With those of earlier runs.
  void ProcessActions(const std::string& actions) {
    // The action list is stored in the catalog of a PDF that has no pages, and is handed to the
    // configuration as a file.
    WriteTestFile(folder_ / "actions",
                  "%PDF-1.4\n1 0 obj <</Type/Catalog/Pages 2 0 R/NVRL:Norvane<</Lumarin"
                  "<</ActionListDatabase[3 0 R]>>>>>> endobj\n"
                  "2 0 obj <</Type/Pages/Count 0/Kids[]>> endobj\n"
                  "3 0 obj <</Type/ActionList/Version 1/Creator/Lumarin/Info<</Name(Fonts)"
                  "/Author(Ann)/LastChanged(D:20240101000000Z)>>/Data[" +
                      actions + "]>> endobj\ntrailer <</Root 1 0 R/Size 4>>\n");
    const NLM_FilePath path = PathOf("actions");
    ASSERT_EQ(NLM_SetFilePathToSetting(&config_, NLM_SETTING_ADD_MUTATOR, &path), NLM_OK);
    // The old report goes first, so that report_ describes the latest run.
    if (report_) NLM_DeleteReportHandle(&report_);
    NLM_PageSelection all = {};
    all.size = sizeof all, all.kind = NLM_PAGES_ALL;
    const NLM_ProcessBlock run = {sizeof run, &pdf_, &report_, &all, nullptr};
    ASSERT_EQ(NLM_Process(&run), NLM_OK);
  }
  // Returns the code instead of asserting, so that tests can also expect failures; Save wraps it
  // for the usual file name.
  std::int32_t SaveTo(const std::string& name) {
    const NLM_FilePath path = PathOf(name);
    NLM_SavePdfBlock block = {};
    block.size = sizeof block, block.pdf = &pdf_, block.path = &path;
    return NLM_SavePdf(&block);
  }
  void Save(std::int32_t result = NLM_OK) { ASSERT_EQ(SaveTo("out.pdf"), result); }
  // As an update, which has every new object. The number of font programs in the file:
  std::string CountProgramsAfterUpdate() {
    GODocument& document = *GVLGetDocumentManager()->AcquirePdf(GLCGetDocHandleKey(&pdf_))->GetModelDocument();
    // An incremental save appends to in.pdf, so objects that nothing refers to can show up too.
    // This goes to the model under the handle and not through NLM_SavePdf.
    GPrSaveDocument(document, GADocSaveParams(GADocSaveParams::kIncremental, folder_ / "in.pdf"));
    // mutool prints one object per line, so the number of lines with /Length1, a key of embedded
    // font program streams, is the number of programs.
    return Shell("mutool show in.pdf grep | grep -ac /Length1 || true");
  }
  // Exports the report afresh at each call. Saving can change what it says, so tests compare it
  // before and after.
  std::string GetReport() {
    const NLM_FilePath path = PathOf("report.xml");
    NLM_ExportXMLBlock block = {};
    block.size = sizeof block, block.report = &report_, block.path = &path, block.xmlVersion = 2, block.itemLimit = -1,
    block.locationLimit = -1;
    EXPECT_EQ(NLM_ExportXMLReport(&block), NLM_OK);
    return ReadTestFile(folder_ / "report.xml");
  }
  // "yes yes": whether the font is embedded, and a subset.
  std::string GetFontState() { return Shell("pdffonts out.pdf | tail -n 1 | awk '{print $(NF-4), $(NF-3)}'"); }
  // The pattern is a grep expression in single quotes, and the result ends in a newline. In
  // "job%201 $" the %20 is an encoded space, so the job is "job 1", and the $ leaves out lines
  // that carry further parameters.
  std::string CountRequests(const std::string& pattern) { return Shell("grep -c '" + pattern + "' log || true"); }

  // Members are built in this order and destroyed in reverse: trusted_ needs the folder for its
  // path, and the server stops before the folder goes.
  TestFolder folder_;
  TrustedAuthority trusted_{(folder_ / "authority.pem").GetNative()};
  std::unique_ptr<TestServer> server_;
  std::string path_, font_ = "/Subtype/TrueType/Encoding/WinAnsiEncoding", moreFonts_, objects_,
                     text_ = "BT /F 20 Tf 9 90 Td (Print) Tj ET";
  NLM_ConfigHandle config_ = nullptr;
  NLM_PdfHandle pdf_ = nullptr;
  NLM_ReportHandle report_ = nullptr;
};

}  // namespace

TEST_F(HostServices, BuyAFontOnceWhenTheDocumentIsSaved) {
  StartFontService("");
  ProcessFontPage();
  // Processing alone must not close the job; the purchase belongs to the save. The second save
  // below must not add another.
  EXPECT_EQ(CountRequests("CloseJob"), "0\n");
  EXPECT_NE(GetReport().find("Downloaded and subsetted font"), std::string::npos);
  Save();
  EXPECT_EQ(GetFontState(), "yes yes\n");
  Save();
  EXPECT_EQ(CountRequests("CloseJob mfsJobId=job%201 $"), "1\n");
  EXPECT_EQ(Shell("pdftotext out.pdf -"), "Print\n\n\f");
}

TEST_F(HostServices, NeverSaveAFontThatIsNotPaidFor) {
  StartFontService("poor");
  ProcessFontPage();
  Save(NLM_W_FONTS_NOT_PAID);
  EXPECT_EQ(GetFontState(), "no no\n");
  EXPECT_EQ(Shell("pdftotext out.pdf -"), "Print\n\n\f");
  // qpdf writes streams uncompressed and objects outside object streams, so that grep can find the
  // keys as text.
  EXPECT_EQ(Shell("qpdf --qdf --object-streams=disable out.pdf - | grep -ac FontFile || true"), "0\n");
  // The report is read after the save, because the refused payment turns the reported download
  // into a failure.
  const std::string report = GetReport();
  EXPECT_EQ(report.find("Downloaded and subsetted font"), std::string::npos);
  EXPECT_NE(report.find("Could not download font"), std::string::npos);
  EXPECT_NE(report.find("font download failed"), std::string::npos);
  EXPECT_EQ(CountRequests("mfsCancel=true"), "1\n");
}

TEST_F(HostServices, LeaveNoProgramInAnUpdateThatIsNotPaidFor) {
  StartFontService("poor");
  ProcessFontPage();
  EXPECT_EQ(CountProgramsAfterUpdate(), "0\n");
  server_ = nullptr;
  StartFontService("");
  // A new run needs a new document; ProcessFontPage writes in.pdf again, so the earlier update is
  // gone from it.
  NLM_DeletePdfHandle(&pdf_);
  NLM_DeleteReportHandle(&report_);
  ProcessFontPage();
  EXPECT_EQ(CountProgramsAfterUpdate(), "1\n");  // the subset, and not the whole from which it was made
}

TEST_F(HostServices, KnowAFontWhoseProgramAnotherFixHasCopied) {
  // Adds metadata to programs, when all pages have their fonts.
  const std::string addsMetadata = "<</100000 4608/100003 true/100004 3>><</100000 4751/100003 true/100004 3>>";
  StartFontService("");
  ProcessFontPage(addsMetadata);
  Save();
  EXPECT_EQ(GetFontState(), "yes yes\n");
  EXPECT_EQ(CountRequests("CloseJob mfsJobId=job%201 $"), "1\n");
  server_ = nullptr;
  StartFontService("poor");
  NLM_DeletePdfHandle(&pdf_);
  NLM_DeleteReportHandle(&report_);
  ProcessFontPage(addsMetadata);
  // The metadata has changed the bytes of the program, yet it must still be recognised as the
  // unpaid font and taken out, in the full save as well as in the update below.
  Save(NLM_W_FONTS_NOT_PAID);
  EXPECT_EQ(GetFontState(), "no no\n");
  EXPECT_EQ(Shell("pdftotext out.pdf -"), "Print\n\n\f");
  EXPECT_EQ(CountProgramsAfterUpdate(), "0\n");
}

// Such programs are rewritten for the text.
TEST_F(HostServices, PayForAJapaneseFontThatNumbersItsGlyphsAtWill) {
  // The text is encoded for the Japan1 collection, while the font made above numbers its glyphs by
  // position, so CIDs cannot be carried over unchanged.
  font_ =
      "/Subtype/Type0/Encoding/90ms-RKSJ-H/DescendantFonts[<</Type/Font/Subtype/CIDFontType0/BaseFont/ForSale"
      "/CIDSystemInfo<</Registry(Adobe)/Ordering(Japan1)/Supplement 2>>/FontDescriptor<</FontName/ForSale/Flags 4>>>>]";
  const auto process = [&](const std::string& mode) {
    StartFontService(mode);
    // Has to be repeated for each run, because StartFontService puts the usual font back.
    WriteTestFile(folder_ / "fonts/ForSale.ttf", MakeFontWithOwnCIDs().View());
    ProcessFontPage();
  };
  process("");
  Save();
  EXPECT_EQ(GetFontState(), "yes yes\n");
  EXPECT_EQ(CountRequests("CloseJob mfsJobId=job%201 $"), "1\n");
  server_ = nullptr;
  NLM_DeletePdfHandle(&pdf_);
  NLM_DeleteReportHandle(&report_);
  process("poor");
  Save(NLM_W_FONTS_NOT_PAID);
  EXPECT_EQ(GetFontState(), "no no\n");
  EXPECT_EQ(GetReport().find("Downloaded and subsetted font"), std::string::npos);
}

// Its codes mean what the program says, whatever encoding the file names; the letters of others would be shown.
TEST_F(HostServices, KeepTheSignsOfASymbolFont) {
  // Flag value 4 marks a font as symbolic in PDF, although the encoding here names an ordinary
  // Latin one.
  font_ = "/Subtype/TrueType/Encoding/WinAnsiEncoding/FontDescriptor<</FontName/ForSale/Flags 4>>";
  StartFontService("");
  WriteTestFile(folder_ / "fonts/ForSale.ttf", MakeSymbolFont().View());
  ProcessFontPage();
  Save();
  EXPECT_EQ(GetFontState(), "yes yes\n");
  // qpdf writes one key per line, so the $ keeps longer numbers that begin with 4 from matching.
  EXPECT_EQ(Shell("qpdf --qdf --object-streams=disable out.pdf - | grep -ac '/Flags 4$'"), "1\n");
}

TEST_F(HostServices, TakeNoFontThatIsCutOff) {
  StartFontService("");
  // Cuts the file while leaving it in place, so the download has content but not a whole font. The
  // font must then be removed from the job, and the save succeeds with nothing to pay.
  Shell("truncate -s 30000 fonts/ForSale.ttf");
  ProcessFontPage();
  EXPECT_NE(GetReport().find("Missing font"), std::string::npos);
  Save();
  EXPECT_EQ(GetFontState(), "no no\n");
  EXPECT_EQ(CountRequests("DeleteFontByID"), "1\n");
}

TEST_F(HostServices, PayInANewSessionWhenTheOldOneHasEnded) {
  StartFontService("brief");
  ProcessFontPage();
  Save();
  EXPECT_EQ(GetFontState(), "yes yes\n");
  EXPECT_EQ(CountRequests("Authenticate"), "2\n");
  // Looks at the last line of the log: the purchase must come after the second login.
  EXPECT_EQ(Shell("tail -n 1 log | grep -c 'CloseJob mfsJobId=job%201 $'"), "1\n");
}

TEST_F(HostServices, GetFontsAgainAfterTheAnswerToAPurchaseWasLost) {
  StartFontService("lost");
  ProcessFontPage();
  Save(NLM_W_FONTS_NOT_PAID);
  // The same document is processed again after the failed save, and must get the font back and
  // save without a warning.
  ProcessActions("<</100000 1034/100003 true/100004 3>>");
  EXPECT_EQ(GetReport().find("Could not download"), std::string::npos);
  Save();
  EXPECT_EQ(GetFontState(), "yes yes\n");
}

TEST_F(HostServices, NeedNoServiceToSaveADocumentWhoseTextIsGone) {
  StartFontService("");
  ProcessFontPage(  // removes it in a later pass, and says that the document is PDF/A
      "<</100000 4608/100003 true/100004 3>><</100000 1215/100003 true/100004 3>><</100000 1021/100003 true/100004 3>>"
      "<</100000 4749/100003 true/100004 3>>");
  // Shows that the font really was fetched, so that the save without a server means something.
  EXPECT_EQ(CountRequests("DownloadFontByID"), "1\n");
  server_ = nullptr;
  Save();
  EXPECT_EQ(Shell("qpdf --qdf --object-streams=disable out.pdf - | grep -ac pdfaid:part || true"), "1\n");
}

TEST_F(HostServices, GoOnWithoutAServiceThatFallsSilentBetweenTwoFonts) {
  moreFonts_ = "/G<</Type/Font/Subtype/TrueType/BaseFont/Other/Encoding/WinAnsiEncoding>>";
  text_ += " BT /G 20 Tf 9 30 Td (Press) Tj ET";
  StartFontService("gone");
  // Another fix that would embed fonts, but finds none on the layers that it looks for.
  ProcessFontPage(
      "<</100000 4608/100003 true/100004 3>><</100000 4363/100001 4/100004 1/100005[1]/1 0/2 2/3(Dieline)/4 true/5 "
      "false/6 false>>"
      "<</100000 1034/100003 true/100004 3>>");
  // Nothing may be reported as embedded, nor any program be left in the file, although two fonts
  // were wanted.
  EXPECT_EQ(GetReport().find("Downloaded and subsetted font"), std::string::npos);
  Save();
  EXPECT_EQ(Shell("qpdf --qdf --object-streams=disable out.pdf - | grep -ac FontFile || true"), "0\n");
}

TEST_F(HostServices, PayForNoSaveThatFails) {
  StartFontService("");
  ProcessFontPage();
  // Two ways to make writing fail: a directory in place of the output file, and a path that treats
  // the regular file "actions" as a directory. The later save must still be able to buy the font.
  Shell("mkdir taken.pdf");
  EXPECT_GE(SaveTo("taken.pdf"), NLM_FIRST_ERROR);
  EXPECT_GE(SaveTo("actions/out.pdf"), NLM_FIRST_ERROR);
  EXPECT_EQ(CountRequests("CloseJob"), "0\n");
  Save();
  EXPECT_EQ(GetFontState(), "yes yes\n");
  EXPECT_EQ(CountRequests("CloseJob mfsJobId=job%201 $"), "1\n");
}

TEST_F(HostServices, MeetNoStandardWithoutTheFontsOfThePages) {
  const std::string claims = "<</100000 4749/100003 true/100004 3>>";
  const std::string countClaims = "qpdf --qdf --object-streams=disable out.pdf - | grep -ac pdfaid:part || true";
  StartFontService("");
  ProcessFontPage(claims);
  Save();
  EXPECT_EQ(Shell(countClaims), "1\n");
  server_ = nullptr;
  StartFontService("poor");
  NLM_DeletePdfHandle(&pdf_);
  NLM_DeleteReportHandle(&report_);
  ProcessFontPage(claims);
  EXPECT_NE(GetReport().find("Changed PDF/A version key"), std::string::npos);
  Save(NLM_W_FONTS_NOT_PAID);
  // PDF/A requires embedded fonts, so the claim must go when the font does. It was reported as
  // changed before the save, and afterwards the report must tell of its removal instead.
  EXPECT_EQ(Shell(countClaims), "0\n");
  EXPECT_EQ(GetReport().find("Changed PDF/A version key"), std::string::npos);
  EXPECT_NE(GetReport().find("Removed the PDF/A and PDF/X version keys"), std::string::npos);
}

TEST_F(HostServices, TakeNoOutlinesOfAFontBeforeItIsPaidFor) {
  const std::string isOutlined = "test -z \"$(pdffonts out.pdf | tail -n +3)\" && echo outlines || echo text";
  StartFontService("");
  ProcessFontPage("<</100000 4608/100003 true/100004 3>><</100000 4302/100003 true/100004 3>>");  // a pass of its own
  // Outlines would stay in the file even if payment failed, so the action is turned down while the
  // font is unpaid, and the text remains text after a save that pays.
  EXPECT_NE(GetReport().find("font download is not yet completed"), std::string::npos);
  Save();
  EXPECT_EQ(Shell(isOutlined), "text\n");
}

TEST_F(HostServices, KeepAFontThatALaterPassIsToEmbedAgain) {
  StartFontService("");
  ProcessFontPage("<</100000 4608/100003 true/100004 3>><</100000 1034/100003 true/100004 3>>");
  EXPECT_EQ(GetReport().find("Could not"), std::string::npos);
  Save();
  EXPECT_EQ(GetFontState(), "yes yes\n");
}

// The file holds a subset of a font that this machine lacks, as most files do.
TEST_F(HostServices, FindNothingToEmbedInASavedDocument) {
  StartFontService("");
  ProcessFontPage();
  Save();
  ProcessActions("<</100000 1034/100003 true/100004 3>>");
  EXPECT_EQ(GetReport().find("Could not"), std::string::npos);
}

TEST_F(HostServices, GiveAFontBackWhenARunEndsInErrors) {
  StartFontService("");
  ProcessFontPage("<</100000 1163/100003 true/100004 3/100005[2]/1 2/2 3>>");  // a page too few
  EXPECT_NE(GetReport().find("processing resulted in errors"), std::string::npos);
  // The failed run has already given the font back, so the save has nothing to buy and returns
  // NLM_OK.
  Save();
  EXPECT_EQ(GetFontState(), "no no\n");
  EXPECT_EQ(CountRequests("CloseJob mfsJobId=job%201 $"), "0\n");
}

// Another fix writes them anew, and leaves most to the descriptor, which goes with the font.
TEST_F(HostServices, KeepTheWidthsOfAFontThatIsGivenBack) {
  std::map<char, int> widths{{' ', 278}, {'P', 667}, {'r', 333}, {'i', 222}, {'n', 556}, {'t', 278}};
  font_ = "/Subtype/Type1/Encoding/WinAnsiEncoding/FirstChar 32/LastChar 116/Widths[";
  // Writes 85 widths, for codes 32 to 116, as FirstChar and LastChar promise. P is code 80 and so
  // entry 48, with 667; looking up a letter that the map lacks inserts a 0.
  for (char letter = ' '; letter <= 't'; ++letter) font_ += std::to_string(widths[letter]) + " ";
  font_ += "]";
  text_ = "BT /F 20 Tf 9 90 Td (Print it) Tj ET";
  GiveFittedFontBack("ForSale", "NimbusSans-Regular");
  EXPECT_EQ(Shell("pdftotext out.pdf -"), "Print it\n\n\f");
}

// Standard fonts need none in the file; the text is then fitted to those of the service's font.
TEST_F(HostServices, KeepNewWidthsOfAStandardFontThatIsGivenBack) {
  moreFonts_ = "/G 6 0 R";
  objects_ = "6 0 obj <</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>> endobj\n";
  text_ = "BT /G 20 Tf 9 90 Td (Summary) Tj ET";
  GiveFittedFontBack("Helvetica", "NimbusRoman-Regular");
  // Takes the right edge of the last word in whole points, since the pattern stops at the decimal
  // point. Equal edges in both files mean that the text kept its length although a font of other
  // widths had been fitted to it.
  const std::string findEnd = " - | grep -o 'xMax=\"[0-9]*' | tail -n 1";
  EXPECT_EQ(Shell("pdftotext -bbox out.pdf" + findEnd), Shell("pdftotext -bbox in.pdf" + findEnd));
}

// Merged pages bring fonts of one name, each of which tells the characters and widths of its own page. The text is then
// fitted to other widths.
TEST_F(HostServices, GiveEachTextItsOwnFontBack) {
  // Gives the part of a font dictionary that follows /BaseFont/ForSale, as font_ requires. The
  // glyph is written in decimal: 0x33 becomes 51, with a width of 300.
  const auto makeFont = [](int glyph, int characters) {
    return "/Subtype/Type0/Encoding/Identity-H/DescendantFonts[<</Type/Font/Subtype/CIDFontType2/BaseFont/ForSale"
           "/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>/W[" +
           std::to_string(glyph) + "[300]]/FontDescriptor<</FontName/ForSale/Flags 4>>>>]/ToUnicode " +
           std::to_string(characters) + " 0 R";
  };
  const auto makeCharacters = [](const std::string& number, const std::string& glyph, const std::string& character) {
    const std::string map = "begincmap 1 begincodespacerange <0000> <ffff> endcodespacerange 1 beginbfchar <" + glyph +
                            "> <" + character + "> endbfchar endcmap";
    return number + " 0 obj <</Length " + std::to_string(map.size()) + ">> stream\n" + map + "\nendstream endobj\n";
  };
  font_ = makeFont(0x33, 7);
  moreFonts_ = "/G 6 0 R";
  objects_ = "6 0 obj <</Type/Font/BaseFont/ForSale" + makeFont(0x35, 8) + ">> endobj\n" +
             makeCharacters("7", "0033", "0050") + makeCharacters("8", "0035", "0052");
  // Identity-H reads two bytes per glyph, so <00330033> is glyph 0x33 twice, which object 7 maps
  // to P; glyph 0x35 maps to R through object 8. Swapped or merged fonts would show as wrong
  // letters.
  text_ = "BT /F 20 Tf 9 90 Td <00330033> Tj ET BT /G 20 Tf 9 30 Td <00350035> Tj ET";
  GiveFittedFontBack();
  // Shell mixes error text into its result, so the warnings of pdftotext are dropped here.
  EXPECT_EQ(Shell("pdftotext out.pdf - 2> /dev/null"), "PP\nRR\n\n\f");
}

TEST_F(HostServices, TellOfAFontThatALaterRunGivesBack) {
  StartFontService("");
  ProcessFontPage();
  EXPECT_NE(GetReport().find("Downloaded and subsetted font"), std::string::npos);
  // A second run over the same document fails, and its report must name the font that the first
  // run had reported as downloaded.
  ProcessActions("<</100000 1163/100003 true/100004 3/100005[2]/1 2/2 3>>");
  EXPECT_NE(GetReport().find("Could not download font ForSale"), std::string::npos);
  Save();
  EXPECT_EQ(GetFontState(), "no no\n");
}

TEST_F(HostServices, TellWhetherATokenIsGood) {
  StartFontService("");
  const auto ask = [&](const std::string& token) {
    const NLM_String text = Text(token);
    // The status starts at -1, so a call that leaves it alone would be noticed.
    NLM_FontServiceBlock block = {sizeof block, &text, -1};
    EXPECT_EQ(NLM_CheckMonotypeBaselinePlatformStatus(&block), NLM_OK);
    return block.status;
  };
  EXPECT_EQ(ask("token"), NLM_FONT_SERVICE_READY);
  EXPECT_EQ(ask("other"), NLM_FONT_SERVICE_WRONG_TOKEN);
  const std::string log = ReadTestFile(folder_ / "log");
  // For the rest of the test the system's certificates are trusted instead, which did not sign the
  // server's. The unchanged log shows that no request, and so no token, got through.
  const TrustedAuthority other("/etc/ssl/certs/ca-certificates.crt");
  EXPECT_EQ(ask("token"), NLM_FONT_SERVICE_UNREACHABLE);
  EXPECT_EQ(ReadTestFile(folder_ / "log"), log);
}

TEST_F(HostServices, TellTheStatusOfAnAccount) {
  const auto ask = [&](std::int32_t expected) {
    // The status starts at -1 and must stay so when the call fails.
    NLM_AccountStatusBlock block = {sizeof block, -1};
    EXPECT_EQ(NLM_CheckVpdfNetStatus(&block), expected);
    return block.status;
  };
  EXPECT_EQ(ask(NLM_E_NO_CONNECTION), -1);  // no server has been named
  const TestServer server("NetworkSupportLayer/ftp_server.py", {folder_.GetPath().GetNative()});
  Set(NLM_SETTING_STATUS_HOST, "127.0.0.1");
  Set(NLM_SETTING_STATUS_USER, "user");
  // The space and the non-ASCII letter check that the password reaches the server unaltered.
  Set(NLM_SETTING_STATUS_PASSWORD, "pass wörd");
  Set(NLM_SETTING_STATUS_IDENTITY_1, "first");
  Set(NLM_SETTING_STATUS_IDENTITY_2, "second");
  const auto setPort = [&](std::int32_t port) {
    ASSERT_EQ(NLM_SetLongToSetting(&config_, NLM_SETTING_STATUS_PORT, port), NLM_OK);
  };
  setPort(server.GetPort());
  EXPECT_EQ(ask(NLM_E_SERVER), -1);  // there is no file
  // Pairs of file content and expected status: the returned number is not the one in the file, as
  // 0 gives 1 and 1 gives 4. An empty file counts like 0, and other lines and CRLF endings must
  // not disturb the result.
  constexpr std::array<std::pair<const char*, std::int32_t>, 5> kFiles{
      {{"status=0", 1}, {"name=a\r\nstatus=1\r\n", 4}, {"status=2", 2}, {"status=3\n", 3}, {"", 1}}};
  for (const auto& [content, status] : kFiles) {
    // The file name is made of the two identities set above, joined by an underscore.
    WriteTestFile(folder_ / "first_second.txt", content);
    EXPECT_EQ(ask(NLM_OK), status) << content;
  }
  Set(NLM_SETTING_STATUS_PASSWORD, "wrong");
  EXPECT_EQ(ask(NLM_E_LOGIN), -1);
  // Nothing listens on a free port, so this separates an absent server from a refused login.
  setPort(FindFreePort());
  EXPECT_EQ(ask(NLM_E_NO_SERVER), -1);
}
