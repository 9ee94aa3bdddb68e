/*
 * Loads the options of an annotated report from a preferences file into plain fields. The
 * constructor first picks the source, either the file or an empty module in memory, and then calls
 * Load once, so the fields are filled even when there is no usable file. Later changes to the
 * fields stay in the object. Saving and the two methods that read the item limits and the summary
 * icon go back to the preferences module, not to the fields.
 */
#include "ReportGenerationLayer/annotated/GrAnnotatedReportSettings.h"

#include <sys/stat.h>

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefFileModule.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportGenerationLayer/generator/GrReportItemLimits.h"
#include "ReportGenerationLayer/layout/GrLayoutValues.h"
#include "ReportGenerationLayer/pdf/GrReportArtwork.h"

namespace {

constexpr const char *kSection = "AnnotatedReportSettings", *kLayoutSection = "LumarinReport";
const GText kAddressTitle{46030, "More about preflight"};

// The position of the key's text in the list; 0 for any other.
template <class Choice>
Choice ReadChoice(const GrLayoutValues& values, const char* key, std::initializer_list<const char*> texts) {
  const std::string text = values.GetString(key).ToUTF8();
  const auto found = std::find(texts.begin(), texts.end(), text);
  // The cast needs the list to follow the order of the enumerators: "PagesView" at position 1
  // becomes kByPage, which is 1.
  return static_cast<Choice>(found == texts.end() ? 0 : found - texts.begin());
}

}  // namespace

GrAnnotatedReportSettings::GrAnnotatedReportSettings(const GPathName& path) : path_(path) {
  constexpr std::int32_t kNewestVersion = 2;
  struct stat file;
  // A relative path, a missing file and anything but a regular file are passed over without an
  // error. areUnderstood_ then stays true, so that a caller can tell an absent file from a damaged
  // one.
  if (!path.IsRelative() && stat(path.c_str(), &file) == 0 && S_ISREG(file.st_mode)) {
    auto settings = std::make_unique<GPrefFileModule>(path);
    areUnderstood_ = settings->IsUnderstood();
    canSave_ = (file.st_mode & S_IWUSR) != 0 && areUnderstood_;
    settings_ = std::move(settings);
  }
  // A file without a version reads as INT32_MAX, which is above 2, and so is dropped like one that
  // is too new. areUnderstood_ keeps what the file gave, even though its module is replaced here.
  if (!settings_ ||
      GrLayoutValues(*settings_, kLayoutSection).GetLong("ReportLayoutVersion", INT32_MAX) > kNewestVersion) {
    settings_ = std::make_unique<GPrefMemoryModule>();
    canSave_ = false;
  }
  Load();
}

GrAnnotatedReportSettings::~GrAnnotatedReportSettings() = default;

void GrAnnotatedReportSettings::Load() {
  GrLayoutValues values(*settings_, kSection);
  // Components go up to 100 here but up to 1 in GOColor::RGB: yellow is 100, 100, 0 in this place
  // and 1, 1, 0 below.
  constexpr double kDarkGreen[] = {0, 10, 0}, kYellow[] = {100, 100, 0};
  values.SetDefaultString("BookmarksView", GString("ReportItemsView"));
  values.SetDefaultColor("TransparencyColor", kDarkGreen);
  values.SetDefaultBool("AddSummaryAnnotation", true);
  values.SetDefaultBool("InitiallyOpenSummaryAnnotation", true);
  values.SetDefaultColor("SummaryAnnotationColor", kYellow);
  values.SetDefaultBool("ViewingOnly", false);
  values.SetDefaultBool("MustAddURI", true);

  bookmarksView = ReadChoice<BookmarksView>(values, "BookmarksView", {"ReportItemsView", "PagesView"});
  highlightColor = values.GetColor("TransparencyColor");
  addSummary = values.GetBool("AddSummaryAnnotation");
  openSummary = values.GetBool("InitiallyOpenSummaryAnnotation");
  summaryColor = values.GetColor("SummaryAnnotationColor");
  // A colour with another number of components, such as a gray one, gives way to yellow, which
  // keeps the promise that this field is RGB.
  if (summaryColor.View().size() != 3) summaryColor = GOColor::RGB(1, 1, 0);
  viewingOnly = values.GetBool("ViewingOnly");
  addAddress = values.GetBool("MustAddURI");
  addressTitle = values.GetString("URIDescription");
  // Filled in here and not as a default of the module, so Save does not put this text into the
  // file.
  if (addressTitle.IsEmpty()) addressTitle = kAddressTitle.ToString();
  address = values.GetString("URI");

  changeSecurity = values.GetBool("ChangeSecurity");
  security = ReadChoice<Security>(values, "Security", {"LowResolutionPrintingAllowed", "EditingNotAllowed"});
  // Empty when the file names no password; together with changeSecurity this makes the report tool
  // ask for one.
  reportPassword = GBuffer(std::string_view(values.GetString("ReportPassword").ToUTF8()));
  savesHistoryInFull = values.GetString("VeltraceReportSave") == GString("VeltraceFullSave");
  keepsHistoryOut = values.GetBool("PreventArchiveVeltraceWFHistory");

  constexpr std::int32_t kUsualResolution = 150, kUsualThreshold = 450;
  constexpr GSize kA4{595.2756, 841.8898};
  resamples = values.GetBool("MustResample");
  resampling = ReadChoice<GImageResampleMethod>(
      values, "ResampleMethod",
      {"AverageDownsampling", "Subsampling", "BicubicDownsampling", "BilinearDownsampling",
       "BSplineBicubicDownsampling", "BlockAverageDownsampling"});
  resolution = values.GetLong("NewDPI", kUsualResolution);
  hasResamplingThreshold = values.GetBool("ThresholdEnabled");
  resamplingThreshold = values.GetLong("Threshold", kUsualThreshold);
  convertsToRGB = values.GetBool("MustConvertToRGB");
  scalesLargePages = values.GetBool("MustScaleLargePages");
  appliesScalingFactor = values.GetBool("MustApplyPageScalingFactor");
  const double width = values.GetDouble("MaximumPageWidth"), height = values.GetDouble("MaximumPageHeight");
  // Each side falls back to A4 on its own: a width of 0 and a height of 1000 give 595.2756 by
  // 1000.
  largestPage = {width > 0 ? width : kA4.width, height > 0 ? height : kA4.height};
}

void GrAnnotatedReportSettings::Save() {
  if (!canSave_ || !settings_->IsChanged()) return;
  try {
    settings_->Flush();
  } catch (const GException&) {  // the next report has the same defaults
  }
}

void GrAnnotatedReportSettings::ApplyItemLimits(GrReportItemLimits& limits) const {
  limits.ReadLimits(GrLayoutValues(*settings_, kSection));
}

std::unique_ptr<GOElement> GrAnnotatedReportSettings::LoadSummaryIcon(const GADoc& target) const {
  const GrLayoutValues values(*settings_, kSection);
  GPathName file = values.GetPath("SummaryAnnotationIconPathName");
  if (file.IsEmpty()) return nullptr;
  try {
    // A relative icon path starts at the folder of the settings file, not at the working
    // directory.
    if (file.IsRelative()) file = GPathName(path_.GetParent(), file);
    if (!GFileSystem::FileExistsNoThrow(file)) return nullptr;
    GODocument icons(file);
    GOCloneStrategyMergeRes strategy(target);
    // The key counts pages from 1, so 1 means page index 0.
    return GrExtractPageElement(icons, values.GetLong("SummaryAnnotationIconPageIndex", 0) - 1, strategy);
  } catch (const GAbortException&) {
    // An abort must reach the caller; the handler below would turn it into a report that merely
    // lacks its icon.
    throw;
  } catch (const GException&) {
    return nullptr;
  }
}
