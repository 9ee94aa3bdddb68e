#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "BasicFrameworkCoreLayer/images/GImageResampler.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"

class GADoc;
class GOElement;
class GPrefModule;
class GrReportItemLimits;

// How an annotated report is made, as a preferences file says it. What the file lacks has its default; a file of
// another version counts as empty.
class GrAnnotatedReportSettings : public GNonCopyable {
 public:
  enum class BookmarksView : std::int32_t { kByItem, kByPage };
  enum class Security : std::int32_t { kLowResolutionPrinting, kNoEditing };

  explicit GrAnnotatedReportSettings(const GPathName& path = GPathName());
  ~GrAnnotatedReportSettings();

  // False when the file was not read to its end: any of the settings may be another one then.
  bool AreUnderstood() const { return areUnderstood_; }
  // Adds the missing keys to the file; it does nothing when none is missing or the file can't be written or understood.
  void Save();
  void ApplyItemLimits(GrReportItemLimits& limits) const;
  // Null when there is none.
  std::unique_ptr<GOElement> LoadSummaryIcon(const GADoc& target) const;

  BookmarksView bookmarksView;
  GOColor highlightColor;
  bool addSummary, openSummary;
  GOColor summaryColor;  // always RGB
  bool viewingOnly;
  bool addAddress;
  GString addressTitle, address;  // of a web page; without an address there is no such bookmark

  bool changeSecurity;
  Security security;
  GBuffer reportPassword;
  bool savesHistoryInFull;  // a document with a history is written anew first
  bool keepsHistoryOut;

  // For reports that are only looked at.
  bool resamples;
  GImageResampleMethod resampling;
  std::int32_t resolution;
  bool hasResamplingThreshold;
  std::int32_t resamplingThreshold;
  bool convertsToRGB, scalesLargePages, appliesScalingFactor;
  GSize largestPage;

 private:
  void Load();

  GPathName path_;
  std::unique_ptr<GPrefModule> settings_;
  bool areUnderstood_ = true, canSave_ = false;
};
