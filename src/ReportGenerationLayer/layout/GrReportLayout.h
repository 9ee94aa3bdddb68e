#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "ReportGenerationLayer/layout/GrLayoutValues.h"

class GPrefModule;
class GrReportItemLimits;

enum class GrReportChapter : std::int32_t {
  kPreflight,
  kDocument,
  kVeltraceWorkflow,
  kPageBoxes,
  kFont,
  kImage,
  kOPI,
  kColor,
  kInk,
  kOutputIntents,
};

// How a PDF report looks, as a preferences file says it in the current language. What the file lacks has its default.
// Lengths are in points.
class GrReportLayout : public GNonCopyable {
 public:
  // The built-in layout, unless the path is absolute and names a layout of version 1.
  explicit GrReportLayout(const GPathName& path = GPathName());
  ~GrReportLayout();

  // Reads all fields again: after a change of the language.
  void Load();
  // Adds the missing keys to the file, which is replaced as a whole. It does nothing when none is missing or the file
  // can't be written, nor to a file that was not read to its end.
  void Save();
  // Sets those that the layout names; it can't lift one.
  void ApplyItemLimits(GrReportItemLimits& limits) const;

  struct Font {
    GString name;
    double size = 0, leading = 0;
    GOColor color;  // none for subtitles
  };
  struct Chapter {
    bool include = true, includeWhenEmpty = true;
    double spaceNeeded = 0;  // to start it on the current page
    GTable<double> columns;  // the left and the right edge of each; never fewer than the chapter has
  };
  const Chapter& GetChapter(GrReportChapter chapter) const { return chapters_[static_cast<std::size_t>(chapter)]; }

  enum Icon : std::int32_t {
    kFixBigIcon,
    kSignOffBigIcon,
    kWarningBigIcon,
    kErrorBigIcon,
    kFailureBigIcon,
    kFixSmallIcon,
    kWarningSmallIcon,
    kErrorSmallIcon,
    kFailureSmallIcon,
    kWebHelpLinkIcon,
    kObjectLinkIcon,
    kSignOffSmallIcon,
    kIconCount,
  };
  static constexpr std::int32_t kNoPage = -1;

  GString layoutName;
  GRect bodyArea, footerArea, personalFooterArea;
  Font bodyFont, titleFont, subTitleFont, tableHeaderFont, footerFont;

  GPoint titleLocation;
  GrLayoutAlignment titleAlignment = GrLayoutAlignment::kRight;
  bool newPageForNewChapter = true;
  bool haveSubTitles = true;
  double subTitleSpacingBefore = 0, subTitleSpacingAfter = 0;
  GOColor errorColor, warningColor, fixColor, signOffColor, failureColor, neutralColor;
  double rotatedHeaderAngle = 0;  // in degrees
  GString generatedForName, generatedForCompany, generatedForExtra;

  bool useSignOffCategory = false;
  bool includeColorSwatches = true;
  GOColor mediaBoxColor, cropBoxColor, trimBoxColor, bleedBoxColor, artBoxColor, labelBackgroundColor;
  bool includeWebHelpLinks = true;
  GString webHelpTemplate;

  // PDF files, as the layout names them, and pages of them.
  GPathName pageTemplatePath, iconTemplatesPath, fontTemplatesPath;
  std::int32_t pageTemplatePage = kNoPage, fontTemplatesPage = kNoPage;
  std::array<std::int32_t, kIconCount> iconPage{};

 private:
  void LoadTemplates();
  void LoadChapters();
  void LoadTitles();
  void LoadFooters();

  std::unique_ptr<GPrefModule> settings_;
  bool canSave_ = false;
  std::array<Chapter, static_cast<std::size_t>(GrReportChapter::kOutputIntents) + 1> chapters_;
};
