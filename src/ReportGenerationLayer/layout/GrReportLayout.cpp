/*
 * Fills the fields of a report layout from a preferences file, or from empty settings in memory
 * when the file is missing or of another version. The constructor picks the settings once, and
 * Load then goes through them section by section. Most reads go through LayoutSection, which first
 * adds the default to the settings and then reads the key back, so reading also completes the
 * layout. Save writes these additions to the file, if canSave_ allows it.
 */
#include "ReportGenerationLayer/layout/GrReportLayout.h"

#include <sys/stat.h>

#include <cmath>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GTryReading.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefFileModule.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "ReportGenerationLayer/generator/GrReportItemLimits.h"
#include "ReportGenerationLayer/layout/GrAlternateFontSupport.h"

namespace {

// Each value is read after its key has got the default, where it was missing.
class LayoutSection : public GrLayoutValues {
 public:
  // Grey percentages, as GetColor expects them.
  static constexpr double kBlack = 0, kWhite = 100;
  // The empty name gives the section "LumarinReport", and "Body" gives "LumarinReportBody".
  LayoutSection(GSettingsInterface& settings, std::string_view name)
      : GrLayoutValues(settings, "LumarinReport" + std::string(name)) {}

  GString Text(Key key) {
    SetDefaultString(key, GString());
    return GetString(key);
  }
  bool Flag(Key key, bool usual) {
    SetDefaultBool(key, usual);
    return GetBool(key);
  }
  double Number(Key key, double usual) {
    SetDefaultDouble(key, usual);
    const double value = GetDouble(key);
    // A value such as infinity would spoil all later sums of positions, so the usual one is taken;
    // the text in the settings stays as it is.
    return std::isfinite(value) ? value : usual;
  }
  GOColor Color(Key key, double usualGray = kBlack) {
    SetDefaultColor(key, {&usualGray, 1});
    return GetColor(key);
  }
  GRect Area(const GRect& usual) {
    return {Number("AreaLeftX", usual.x0), Number("AreaBottomY", usual.y0), Number("AreaRightX", usual.x1),
            Number("AreaTopY", usual.y1)};
  }
  // The name gets its default under platform and language together, so that each language can add
  // its own. Without hasColor the key "FontColor" is neither read nor added. Size and leading are
  // judged by their sum: 12 with -2 moves down by 10 and stands, while 10 with -12 would move up
  // by 2, so both go back to the usual values.
  GrReportLayout::Font Font(double usualLeading = 3, bool hasColor = true) {
    constexpr double kUsualSize = 10;
    GString language;
    GetCurrentLanguage(language);
    SetDefaultVariant("FontName", GrReportFontNameForLanguage(language), true, true);
    GrReportLayout::Font font{GetString("FontName"), Number("FontSize", kUsualSize),
                              Number("FontLeading", usualLeading), hasColor ? Color("FontColor") : GOColor()};
    // Lines that don't come on down the page would never end.
    if (!(font.size > 0 && font.size + font.leading > 0)) font.size = kUsualSize, font.leading = usualLeading;
    return font;
  }
  // A missing column starts where the one before it ends.
  GTable<double> Columns(std::span<const double> usual) {
    constexpr double kMissingWidth = 50;
    SetDefaultDoubleList("Columns", usual);
    GTable<double> edges = GetDoubleList("Columns");
    // An odd index is a right edge and lies 50 after its left one; an even index repeats the edge
    // before it. With four usual numbers, "60 240" gets 240 and 290 added, and an empty list
    // becomes 0, 50, 50, 100. Numbers beyond the usual count are kept.
    for (std::int32_t i = edges.GetCount(); i < std::ssize(usual); ++i) {
      edges.Append((i > 0 ? edges[i - 1] : 0) + (i % 2 == 1 ? kMissingWidth : 0));
    }
    return edges;
  }
};

// The numbers go in pairs, the left and the right edge of a column, so four columns need eight.
// Their count is also the least that Columns returns, and code that draws a chapter can rely on
// it.
constexpr double kFindingColumns[] = {40, 55, 55, 70, 70, 85, 85, 550};
constexpr double kPropertyColumns[] = {60, 240, 240, 550};
constexpr double kPageBoxColumns[] = {40, 130, 130, 240, 240, 550};
constexpr double kFontColumns[] = {40, 60, 60, 280, 280, 360, 360, 440, 440, 480, 480, 550};
constexpr double kImageColumns[] = {30,  50,  50,  110, 110, 180, 180, 250, 250, 320, 320, 370, 370, 410,
                                    410, 434, 434, 455, 455, 475, 475, 500, 500, 520, 520, 540, 540, 550};
constexpr double kLinkedPropertyColumns[] = {40, 60, 60, 180, 180, 550};
// Unlike the tables above, this one leaves gaps between its columns: 5 points after 295 and 10
// after 390.
constexpr double kInkColumns[] = {70, 295, 300, 390, 400, 550};

struct ChapterSection {
  const char* name;
  std::span<const double> columns;
};
// In the order of the chapters.
constexpr ChapterSection kChapterSections[] = {{"PreflightChapter", kFindingColumns},
                                               {"DocumentChapter", kPropertyColumns},
                                               {"VeltraceWorkflowChapter", kPropertyColumns},
                                               {"PageBoxesChapter", kPageBoxColumns},
                                               {"FontChapter", kFontColumns},
                                               {"ImageChapter", kImageColumns},
                                               {"OPIChapter", kLinkedPropertyColumns},
                                               {"ColorChapter", kLinkedPropertyColumns},
                                               {"InkChapter", kInkColumns},
                                               {"OutputIntentsChapter", kPropertyColumns}};

LayoutSection GetChapterSection(GSettingsInterface& settings, GrReportChapter chapter) {
  // The chapter's value is the index, so a new chapter needs its entry at the same place in
  // kChapterSections.
  return {settings, kChapterSections[static_cast<std::size_t>(chapter)].name};
}

// In the order of the icons.
constexpr const char* kIconPageKeys[GrReportLayout::kIconCount] = {
    "FixBigIconPage",       "SignOffBigIconPage",  "WarningBigIconPage",   "ErrorBigIconPage",
    "FailureBigIconPage",   "FixSmallIconPage",    "WarningSmallIconPage", "ErrorSmallIconPage",
    "FailureSmallIconPage", "WebHelpLinkIconPage", "ObjectLinkIconPage",   "SignOffSmallIconPage"};

}  // namespace

GrReportLayout::GrReportLayout(const GPathName& path) {
  constexpr std::int32_t kVersion = 1;
  struct stat file;
  // An empty or relative path doesn't get as far as the file, and a folder is refused by S_ISREG.
  // The built-in layout takes over in these cases.
  if (!path.IsRelative() && stat(path.c_str(), &file) == 0 && S_ISREG(file.st_mode)) {
    auto settings = std::make_unique<GPrefFileModule>(path);
    if (!settings->IsUnderstood())
      GTryReading([&] { settings->Load(); });  // it may have been out of reach for a moment
    // The mode bit tells only that the owner may write, so Flush can still fail, which Save allows
    // for. A file that was not understood must not be written back, or its unread part would be
    // lost.
    canSave_ = (file.st_mode & S_IWUSR) != 0 && settings->IsUnderstood();
    settings_ = std::move(settings);
  }
  // A file without a version reads as 0 and is dropped like one of another version. The settings
  // in memory start empty, so the fields get their defaults from the Load functions, and canSave_
  // is cleared because no file stands behind them.
  if (!settings_ || LayoutSection(*settings_, "").GetLong("ReportLayoutVersion", 0) != kVersion) {
    settings_ = std::make_unique<GPrefMemoryModule>();
    canSave_ = false;
    LayoutSection(*settings_, "").SetDefaultString("ReportLayoutName", GString("DefaultReportLayout"));
  }
  Load();
}

GrReportLayout::~GrReportLayout() = default;

// It can run again on the same settings: keys that are there keep their values, and after a change
// of the language only missing font names for the new one are added.
void GrReportLayout::Load() {
  LayoutSection root(*settings_, ""), body(*settings_, "Body"), headers(*settings_, "TableHeaders");
  // Read without a default, so a layout that has no name doesn't get one.
  layoutName = root.GetString("ReportLayoutName");
  webHelpTemplate = root.Text("WebHelpURLTemplate");
  includeWebHelpLinks = root.Flag("IncludeWebHelpLinks", true);
  bodyArea = body.Area({40, 100, 550, 685});
  bodyFont = body.Font();
  tableHeaderFont = headers.Font();
  rotatedHeaderAngle = headers.Number("AngleOfRotatedHeaders", 45);
  LoadTemplates();
  LoadChapters();
  LoadTitles();
  LoadFooters();
}

void GrReportLayout::LoadTemplates() {
  // Nothing is added here, as the section is const and only its getters can be called. A missing
  // path stays empty, and a missing page becomes kNoPage.
  const LayoutSection section(*settings_, "PDFTemplates");
  pageTemplatePath = section.GetPath("PageTemplatePath");
  pageTemplatePage = section.GetLong("PageTemplatePage", kNoPage);
  iconTemplatesPath = section.GetPath("IconTemplatesPath");
  for (std::size_t i = 0; i < iconPage.size(); ++i) iconPage[i] = section.GetLong(kIconPageKeys[i], kNoPage);
  fontTemplatesPath = section.GetPath("FontTemplatesPath");
  fontTemplatesPage = section.GetLong("FontTemplatesPage", kNoPage);
}

void GrReportLayout::LoadChapters() {
  using enum GrReportChapter;
  for (std::size_t i = 0; i < chapters_.size(); ++i) {
    const auto which = static_cast<GrReportChapter>(i);
    LayoutSection section = GetChapterSection(*settings_, which);
    Chapter& chapter = chapters_[i];
    chapter.include = section.Flag("IncludeThisChapter", true);
    // The document chapter is always true here and the workflow chapter always false. Their key is
    // not even read, and so not added to the settings either.
    chapter.includeWhenEmpty =
        which == kDocument || (which != kVeltraceWorkflow && section.Flag("IncludeWhenEmpty", true));
    // The preflight chapter can start in whatever space is left, and its key is not added.
    chapter.spaceNeeded = which == kPreflight ? 0 : section.Number("SpaceNeededToStartThisChapter", 0);
    chapter.columns = section.Columns(kChapterSections[i].columns);
  }

  LayoutSection findings = GetChapterSection(*settings_, kPreflight);
  useSignOffCategory = findings.Flag("UseSignOffCategory", false);
  // The limits have no fields here. They only get their keys, and ApplyItemLimits reads them later
  // from the same section.
  for (const char* key : GrReportItemLimits::kLayoutKeys) findings.SetDefaultLong(key, GrReportItemLimits::kNoLimit);
  includeColorSwatches = GetChapterSection(*settings_, kColor).Flag("IncludeColorSwatches", true);

  LayoutSection boxes = GetChapterSection(*settings_, kPageBoxes);
  mediaBoxColor = boxes.Color("MediaBoxColor");
  cropBoxColor = boxes.Color("CropBoxColor");
  trimBoxColor = boxes.Color("TrimBoxColor");
  bleedBoxColor = boxes.Color("BleedBoxColor");
  artBoxColor = boxes.Color("ArtBoxColor");
  // The only colour in this section whose default is white; with black, the default black of the
  // boxes would not show against it.
  labelBackgroundColor = boxes.Color("LabelBackgroundColor", LayoutSection::kWhite);
}

void GrReportLayout::LoadTitles() {
  LayoutSection titles(*settings_, "ChapterTitles"), subTitles(*settings_, "SubTitles");
  titleFont = titles.Font(0);
  newPageForNewChapter = titles.Flag("NewPageForNewChapter", true);
  // The default must come before the reading, because a missing alignment would read as left.
  titles.SetDefaultAlignment("Alignment", GrLayoutAlignment::kRight);
  titleAlignment = titles.GetAlignment("Alignment");
  // This is the right edge of the default body area, 550, and 30 above its top at 685, which suits
  // text that is aligned to the right.
  titles.SetDefaultPoint("LocationXY", {550, 715});
  titleLocation = titles.GetPoint("LocationXY");

  haveSubTitles = subTitles.Flag("HaveSubTitles", true);
  // Subtitles have no colour of their own in the font; the colours below are read instead.
  subTitleFont = subTitles.Font(3, false);
  subTitleSpacingBefore = subTitles.Number("ExtraSpacingBefore", 10);
  subTitleSpacingAfter = subTitles.Number("ExtraSpacingAfter", 10);
  errorColor = subTitles.Color("ErrorColor");
  warningColor = subTitles.Color("WarningColor");
  fixColor = subTitles.Color("FixColor");
  signOffColor = subTitles.Color("SignOffColor");
  failureColor = subTitles.Color("FailureColor");
  neutralColor = subTitles.Color("NeutralColor");
}

void GrReportLayout::LoadFooters() {
  LayoutSection footer(*settings_, "Footer"), personal(*settings_, "FooterPersonal");
  // The default footers stand side by side, with 10 points between 290 and 300, and end at 100,
  // where the default body area begins. Whoever moves one of the three has to look at the others.
  footerArea = footer.Area({45, 10, 290, 100});
  footerFont = footer.Font();
  personalFooterArea = personal.Area({300, 10, 550, 100});
  generatedForName = personal.Text("GeneratedForName");
  generatedForCompany = personal.Text("GeneratedForCompany");
  generatedForExtra = personal.Text("GeneratedForExtra");
}

void GrReportLayout::Save() {
  if (!canSave_ || !settings_->IsChanged()) return;
  try {
    settings_->Flush();
  } catch (const GException&) {  // the next report has the same defaults
  }
}

void GrReportLayout::ApplyItemLimits(GrReportItemLimits& limits) const {
  limits.ReadLimits(GetChapterSection(*settings_, GrReportChapter::kPreflight));
}
