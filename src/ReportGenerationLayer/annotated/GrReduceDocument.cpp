/*
 * Builds one list of page selections and fixes from the report settings and has the current actor
 * run it over the report. The list reads like a postfix formula: selectors push results, kAnd and
 * kOr join the two before them, and a fix works on what stands last. The order of the entries is
 * therefore part of their meaning. Large pages are scaled first, then images resampled and colours
 * converted.
 */
#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/fixes/colour/GOVChangeConvertColor.h"
#include "PDFObjectActions/fixes/images/GOVChangeImageResolution.h"
#include "PDFObjectActions/fixes/pages/GOVChangeScaleEntirePage.h"
#include "PDFObjectActions/fixes/pages/GOVRemoveScalingFactor.h"
#include "PDFObjectActions/selectors/pages/GOVSelectByPageBox.h"
#include "PDFObjectActions/selectors/pages/GOVSelectByPageOrientation.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "ReportGenerationLayer/annotated/GrAnnotatedReportGenerator.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

namespace {

// Selecting and scaling have to measure the same box, else a page could be chosen by one size and
// fitted by another.
constexpr GOPage::PageBoxType kShownBox = GOPage::kCropBox;

// Pages that are larger in one dimension, and not smaller by much in the other.
void AddTooLarge(GOVTable& list, const GSize& size) {
  using Box = GOVSelectByPageBox;
  // Four tests and three kOr leave one result, which the kAnd in AddScaling then joins with the
  // one before it.
  list.Add<Box>(Box::kLarger, Box::kAtMost, kShownBox, size);
  list.Add<Box>(Box::kLarger, Box::kAtLeast, kShownBox, size);
  list.Add<GOVSelectOperator>(GOVSelectOperator::kOr);
  list.Add<Box>(Box::kAtMost, Box::kLarger, kShownBox, size);
  list.Add<Box>(Box::kAtLeast, Box::kLarger, kShownBox, size);
  list.Add<GOVSelectOperator>(GOVSelectOperator::kOr);
  list.Add<GOVSelectOperator>(GOVSelectOperator::kOr);
}

void AddScaling(GOVTable& list, const GSize& size) {
  list.Add<GOVSelectOperator>(GOVSelectOperator::kAnd);
  list.Add<GOVChangeScaleEntirePage>(kShownBox, size.width, size.height);
}

// A page lies as it did.
void AddScalingOfLargePages(GOVTable& list, const GSize& largest) {
  // A largest page of 595 by 842 gives 842 by 595 for landscape and 595 by 842 for portrait,
  // whichever way round it was set.
  const auto [shorter, longer] = std::minmax(largest.width, largest.height);
  const GSize landscape{longer, shorter}, portrait{shorter, longer};
  list.Add<GOVSelectByPageOrientation>(GOVSelectByPageOrientation::kLandscape, kShownBox);
  AddTooLarge(list, landscape);
  AddScaling(list, landscape);
  list.Add<GOVSelectByPageOrientation>(GOVSelectByPageOrientation::kPortrait, kShownBox);
  AddTooLarge(list, portrait);
  AddScaling(list, portrait);
  // What is left is square.
  AddTooLarge(list, landscape);
  // Here the kAnd joins both results. With 842 by 595 a square of 700 exceeds 595 either way, so
  // it is scaled.
  AddTooLarge(list, portrait);
  AddScaling(list, largest);
}

}  // namespace

void GrAnnotatedReportGenerator::ReduceDocument() {
  const GrAnnotatedReportSettings& settings = *settings_;
  if (!settings.resamples && !settings.convertsToRGB && !settings.scalesLargePages) return;
  const GProgressScope progress(0);
  GOVTable list;
  list.Add<GOVSelectOperator>(GOVSelectOperator::kPushAll);
  if (settings.scalesLargePages) AddScalingOfLargePages(list, settings.largestPage);
  // A fresh selection, so that the fixes below do not depend on what the scaling left.
  list.Add<GOVSelectOperator>(GOVSelectOperator::kPushAll);
  if (settings.resamples) {
    list.Add<GOVChangeImageResolution>(settings.resampling, settings.resolution, settings.hasResamplingThreshold,
                                       settings.resamplingThreshold);
  }
  if (settings.convertsToRGB) list.Add<GOVChangeConvertColor>(GOColorSpaceResource::kDeviceRGB);
  if (settings.appliesScalingFactor) list.Add<GOVRemoveScalingFactor>(true);
  // What these fixes have to tell belongs in no report.
  GrReportDatabaseSet unheard;
  // Declared after the database, so that it ends before the database goes.
  const GrReportDatabaseScope scope(*unheard.GetDatabase(true));
  GOVActor::GetCurrent()->Act(*report_, list);
}
