/*
 * Checks how a layout file is read, completed and saved, and how the report finds fonts for its
 * text. The layout tests write a small preferences file, read it with GrReportLayout and call
 * Save() to see whether the file is completed or left alone. The font tests install font folders
 * step by step and ask a GrReportFontCache for a font by name or for its alternates. Installed
 * fonts, the current language and the alternate font file are shared by the whole process, so the
 * order of installing, switching and making a cache decides the result.
 */
#include "ReportGenerationLayer/layout/GrReportLayout.h"

#include "BasicFrameworkCoreLayer/platform/GFileIdentity.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectToolsLayer/text/GtxTextWriter.h"
#include "ReportGenerationLayer/layout/GrReportFontCache.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/ReportGenerationLayer/ReportTest.h"

namespace {

class Layout : public ReportTest {
 protected:
  Layout() { GetOrCreateMessageTable(GString("jaJA")); }
  static std::string Section(const std::string& name, const std::string& entries) {
    return "\"LumarinReport" + name + "\"\n#BEGINDICT\n" + entries + "\n#ENDDICT\n";
  }
  // Puts the root section with the version first and then the sections given. Every call uses the
  // same path, so a test has one layout file at a time.
  GPathName Write(int version, const std::string& sections) {
    const std::string root = Section("", "\"ReportLayoutVersion\" \"" + std::to_string(version) + "\"");
    WriteTestFile(path_, "#BEGINPREFS\n" + root + sections + "#ENDPREFS\n");
    return path_;
  }
  static std::vector<double> Numbers(std::span<const double> list) { return {list.begin(), list.end()}; }
  GPathName path_ = folder_ / "layout.prefs";
};

TEST_F(Layout, ValuesAndTheirVariants) {
  GPrefMemoryModule settings;
  GrLayoutValues values(settings, "S");
  // The keys go from the weakest to the strongest, and each holds its own name as value. With "K"
  // and "KenUS" both set, "KenUS" wins, and "OSXKenUS" beats them all. The value for jaJA must not
  // be taken while the language is English, nor the default while a value is there.
  for (const char* key : {"K", "KenUS", "OSXK", "OSXKenUS"}) {
    settings.SetValue("S", key, GString(key));
    settings.SetValue("S", "OSXKjaJA", GString("other"));
    values.SetDefaultString("K", GString("default"));
    EXPECT_EQ(values.GetString("K").ToUTF8(), key);
  }
  // Parts are percentages held between 0 and 100, so "120 -5 50" gives 1, 0 and 0.5. One, three or
  // four numbers make a colour; two do not and give a single 0.
  const std::pair<const char*, std::vector<double>> colors[] = {
      {"50", {0.5}}, {"120 -5 50", {1, 0, 0.5}}, {"0 0 0 100", {0, 0, 0, 1}}, {"1 2", {0}}, {"", {0}}};
  for (const auto& [text, parts] : colors) {
    settings.SetValue("S", "C", GString(text));
    EXPECT_EQ(Numbers(values.GetColor("C").View()), parts) << text;
  }
  values.SetDefaultPoint("P", {685, 3.5});
  EXPECT_EQ(values.GetString("P").ToUTF8(), "685 3.5");
}

TEST_F(Layout, ThatIsOfAnotherVersionIsIgnored) {
  const std::string before = ReadTestFile(Write(2, Section("Body", "\"AreaLeftX\" \"7\"")));
  GrReportLayout layout(path_);
  // Save() must not complete a file of another version. The 7 for the left edge is not taken
  // either: the area keeps its usual 40.
  layout.Save();
  EXPECT_EQ(layout.layoutName.ToUTF8(), "DefaultReportLayout");
  EXPECT_EQ(layout.bodyArea, (GRect{40, 100, 550, 685}));
  EXPECT_EQ(layout.titleLocation, (GPoint{550, 715}));
  EXPECT_EQ(ReadTestFile(path_), before);
}

TEST_F(Layout, ThatIsNotUnderstoodToItsEndStaysAsItIs) {
  const std::string before =
      ReadTestFile(Write(1, Section("Body", "\n\"AreaLeftX\" \"7\"\n") + Section("Footer", "torn")));
  // The torn footer does not undo what was read before it, so the left edge is 7. It does keep
  // Save() from writing, since entries that were not understood would be lost.
  GrReportLayout layout(path_);
  layout.Save();
  EXPECT_EQ(layout.bodyArea, (GRect{7, 100, 550, 685}));
  EXPECT_EQ(ReadTestFile(path_), before);
}

// Reading from /proc/self/mem breaks off, as on a network folder that goes away: the report waits for its own look.
TEST_F(Layout, ThatIsOutOfReachIsNotReplacedByTheUsualOne) {
  EXPECT_THROW(GrReportLayout(GPathName("/proc/self/mem")), GException);
}

TEST_F(Layout, IsCompletedOnceAndInOneStep) {
  Write(1, Section("Body", "\"AreaLeftX\" \"7\"") + Section("InkChapter", "\"Columns\" \"\"") +
               Section("FooterPersonal", "\"GeneratedForName\" \"Zoë\"") +
               Section("PreflightChapter", "\"Columns\" \"40 55\"\n\"MaxNumErrorItems\" \"5\""));
  const std::string before = ReadTestFile(path_);
  // Opened before Save() and read after it, the stream still gives the old text. So the new layout
  // takes the place of the file and is not written into it, and a reader never meets half a
  // layout.
  std::ifstream reader(path_.GetNative());
  GrReportLayout(path_).Save();
  EXPECT_EQ(std::string(std::istreambuf_iterator<char>(reader), {}), before);
  EXPECT_NE(ReadTestFile(path_).find("OSXFontNameenUS"), std::string::npos);

  const GFileIdentity completed = GFileIdentity::OfPath(path_);
  GrReportLayout layout(path_);
  layout.Save();
  EXPECT_TRUE(GFileIdentity::OfPath(path_) == completed);
  EXPECT_EQ(layout.bodyArea, (GRect{7, 100, 550, 685}));
  EXPECT_EQ(layout.generatedForName.ToUTF8(), "Zoë");
  // Columns are pairs of left and right edges. The file gives the first pair, 40 to 55, and each
  // further column starts where the last one ends and is 50 wide.
  EXPECT_EQ(layout.GetChapter(GrReportChapter::kPreflight).columns,
            (GTable<double>{40, 55, 55, 105, 105, 155, 155, 205}));
  EXPECT_EQ(layout.GetChapter(GrReportChapter::kInk).columns, (GTable<double>{0, 50, 50, 100, 100, 150}));
  GrReportItemLimits limits;
  layout.ApplyItemLimits(limits);
  // A limit is reached at its own number: 5 errors by the file, and 1000 warnings by default, but
  // not 999.
  EXPECT_TRUE(limits.IsLimitReached(GrReportItemClass::kError, 5));
  EXPECT_FALSE(limits.IsLimitReached(GrReportItemClass::kWarning, 999));
  EXPECT_TRUE(limits.IsLimitReached(GrReportItemClass::kWarning, 1000));
}

TEST_F(Layout, LinesAlwaysComeOnDownThePage) {
  Write(1, Section("Body", "\"AreaTopY\" \"inf\"\n\"FontSize\" \"0\"\n\"FontLeading\" \"0\"") +
               Section("TableHeaders", "\"FontSize\" \"8\"\n\"FontLeading\" \"-9\"") +
               Section("Footer", "\"FontSize\" \"8\"\n\"FontLeading\" \"-1\""));
  // Size and leading together are the step to the next line and must be above zero. The headers' 8
  // - 9 = -1 would climb the page, so both values go back to 10 and 3. The footer's 8 - 1 = 7
  // still goes down and is kept. An endless top edge falls back to 685.
  const GrReportLayout layout(path_);
  EXPECT_EQ(layout.bodyArea, (GRect{40, 100, 550, 685}));
  EXPECT_EQ((std::pair{layout.bodyFont.size, layout.bodyFont.leading}), (std::pair{10.0, 3.0}));
  EXPECT_EQ((std::pair{layout.tableHeaderFont.size, layout.tableHeaderFont.leading}), (std::pair{10.0, 3.0}));
  EXPECT_EQ((std::pair{layout.footerFont.size, layout.footerFont.leading}), (std::pair{8.0, -1.0}));
}

class ReportFonts : public Layout {
 protected:
  ReportFonts() { InstallLibraryFonts(); }
  // The path outlives the fixture, so it is cleared for the tests that follow.
  ~ReportFonts() override { GrSetAlternateFontFilePath(GPathName()); }
  static std::string GetLanguage() {
    GString language;
    GetCurrentLanguage(language);
    return language.ToUTF8();
  }
  static std::string NameOf(const GrReportFontCache::Font& font) {
    return font ? font->GetFontName(true).ToUTF8() : "";
  }
  static constexpr const char* kOwnFont = "/Font << /F << /Type /Font /Subtype /Type1 /BaseFont /ABCDEF+SimHei >> >>";
};

TEST_F(ReportFonts, AreEmbeddedWhenTheyAreUsed) {
  InstallFontFolder("/usr/share/fonts/opentype/ipafont-mincho");
  InstallFontFolder("/usr/share/fonts/truetype/arphic");
  Load("");
  const GLanguageScope japanese(GString("jaJA"));
  {
    GrReportFontCache cache(*document_);
    const GrReportFontCache::Font font = cache.GetFont(GString("No such font"), true);
    ASSERT_EQ(NameOf(font), "IPAMincho");
    GrAlternateFontIterator& others = cache.GetAltFonts();
    ASSERT_TRUE(others.Next());
    EXPECT_EQ(others.Clone()->GetFontResource(), font);  // that of the language goes before the Chinese one
    auto text = std::make_unique<GOText>(GString::FromUTF8("日本語の題名"), font);
    text->SetFontSize(20);
    text->SetMatrix(GMatrix::Translation(10, 100));
    Page().GetContent()->AppendObject(std::move(text));
    // The second font is asked for its handle but sets no text. The check of the saved file shows
    // that this does not embed it.
    ASSERT_TRUE(others.Next());
    GFFont chinese;
    EXPECT_TRUE(others.GetFontHandle(chinese));
    EXPECT_FALSE(others.Next() || others.Next() || others.IsBeforeEnd());
  }
  Page().UpdateContent(true);
  const std::string file = Save(*document_).GetNative();
  EXPECT_EQ(Run("pdftotext " + file + " - | tr -d '\\n\\f '"), "日本語の題名");
  // The first two lines of pdffonts are headings, and the fifth field from the end tells whether
  // the font is embedded.
  EXPECT_EQ(Run("pdffonts " + file + " | awk 'NR > 2 { print $1, $(NF - 4) }'"), "IPAMincho yes\n");
}

TEST_F(ReportFonts, HelpEachOtherOut) {
  InstallFontFolder("/usr/share/fonts/opentype/ipafont-mincho");
  InstallFontFolder("/usr/share/fonts/truetype/arphic");
  Load("");
  GrReportFontCache cache(*document_);
  // Helvetica has neither character, so both come from the other fonts, and a change of font
  // starts a new run.
  GtxTextWriter writer(cache.GetFont(GString("Helvetica"), true), 10, 0, GOColor::Gray(0));
  writer.SetOtherFonts(cache.GetAltFonts().Clone());
  // The Chinese font has the first character, the Japanese one the second.
  EXPECT_EQ(writer.MeasureLine(GString::FromUTF8("山検")).runs.size(), 2u);
}

TEST_F(ReportFonts, ThatTheHostAddsLaterAreFound) {
  SetPreference("HindiFontName", "Lohit-Devanagari");
  Load("");
  const auto countFonts = [&] {
    // Each count needs a new cache to see the fonts added since. The loop relies on GetAltFonts()
    // giving the same iterator each time, or it would not end.
    GrReportFontCache cache(*document_);
    std::int32_t count = 0;
    while (cache.GetAltFonts().Next()) ++count;
    return count;
  };
  EXPECT_EQ(countFonts(), 0);
  InstallFontFolder("/usr/share/fonts/opentype/ipafont-mincho");
  EXPECT_EQ(countFonts(), 1);
  InstallFontFolder("/usr/share/fonts/truetype/arphic");
  EXPECT_EQ(countFonts(), 2);
  InstallFontFolder("/usr/share/fonts/truetype/lohit-devanagari");
  EXPECT_EQ(countFonts(), 3);
  GrReportFontCache cache(*document_);
  EXPECT_EQ(NameOf(cache.GetFont(GString("IPAMincho"), false)), "IPAMincho");
}

TEST_F(ReportFonts, WithoutOneForTheLanguageTheReportIsEnglish) {
  SetPreference("JapaneseFontName", "NotInstalled");
  Load("");
  const GLanguageScope japanese(GString("jaJA"));
  {
    GrReportFontCache cache(*document_);
    EXPECT_EQ(NameOf(cache.GetFont(GString("No such font"), false)), "");
    // With true, a usable font is wanted in any case. As none is there for Japanese, the language
    // is English while the cache lives and Japanese again once it is gone.
    EXPECT_EQ(NameOf(cache.GetFont(GrReportLayout().bodyFont.name, true)), "Helvetica");
    EXPECT_EQ(GetLanguage(), "enUS");
  }
  EXPECT_EQ(GetLanguage(), "jaJA");
}

TEST_F(ReportFonts, ComeFromTheTemplatePageAndFromTheAlternateFile) {
  Load("BT /F 9 Tf (a) Tj ET", kOwnFont);
  // Taken now, because the next Load() replaces document_.
  const GPathName templates = document_->GetPathName();
  {
    GSettingsRepository store;
    store.StoreEntry(GBuffer("JapaneseFont"), ObjectAt(0));
    store.GetDocument().Save(GADocSaveParams(0, folder_ / "fonts.rep"));
  }
  GrSetAlternateFontFilePath(folder_ / "fonts.rep");
  Load("");
  GString name;
  EXPECT_TRUE(GetAlternateFontName(GString("jaJA"), name));
  // The font is found in the other file, but its object belongs to the report's document, so it
  // can be used on the report's pages.
  EXPECT_TRUE(GrReportFontCache(*document_).GetFont(name, false)->GetObject().GetDoc() == Doc());
  EXPECT_FALSE(GetAlternateFontName(GString("zhCN"), name));

  // The alternate fonts are stopped before the path changes and started after it. SimHei is then
  // unknown until the template page brings it.
  StopAlternateFonts();
  GrSetAlternateFontFilePath(GPathName());
  StartAlternateFonts();
  GrReportFontCache cache(*document_);
  EXPECT_EQ(NameOf(cache.GetFont(GString("SimHei"), false)), "");
  cache.AddTemplatePageFonts(std::make_unique<GODocument>(templates), 0);
  const GrReportFontCache::Font font = cache.GetFont(GString("SimHei"), false);
  ASSERT_EQ(NameOf(font), "SimHei");
  EXPECT_TRUE(font->GetObject().GetDoc() == Doc());
}

}  // namespace
