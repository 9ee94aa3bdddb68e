/*
 * Moves a page's content by a matrix, together with destinations and the places of reported
 * findings, and its boxes either along with it or apart. Matrices meant for the displayed page are
 * first turned into user space. The inner boxes are remembered when their object is built, so
 * build it before any box changes.
 */
#include "PDFObjectActions/support/pages/GOVTransformPage.h"

#include <cmath>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/fixes/geometry/GOVChangeMatrix.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVNested.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"

namespace GOVTransformPage {

GMatrix WithoutCrumbs(GMatrix matrix) {
  constexpr double kCrumb = 1e-11;
  for (double* entry : {&matrix.a, &matrix.b, &matrix.c, &matrix.d, &matrix.e, &matrix.f}) {
    // An entry of -1e-16 rounds to -0.0, and adding 0.0 makes that a plain 0. An entry of 0.5
    // stays as it is.
    if (std::fabs(*entry - std::round(*entry)) < kCrumb) *entry = std::round(*entry) + 0.0;
  }
  return matrix;
}

bool IsUsable(const GMatrix& matrix) {
  // The determinant doesn't depend on e and f, so these need a test of their own.
  return std::isnormal(matrix.GetDeterminant()) && std::isfinite(matrix.e) && std::isfinite(matrix.f);
}

GMatrix FromDisplay(const GOPage& page, const GMatrix& matrix) {
  const GMatrix display = page.GetDefaultMatrix();
  return display.Then(matrix).Then(display.GetInverse());
}

void MoveContent(GOPage& page, const GMatrix& matrix) {
  page.RequireWholeContent();
  const GProgressScope progress(0);
  GOVChangeMatrix mover(WithoutCrumbs(matrix));
  mover.EnableLogging(false);
  // A form moves as a whole; entering it would move its content a second time.
  mover.SetEntersForms(false);
  mover.GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kSubPath);
  GOVNested::RunOnAll(mover, page);
  page.GetDocument().MoveDestinations(page.GetGAObject(), WithoutCrumbs(matrix));
  if (GrReportDatabase* findings = GrReportDatabase::Current()) findings->MovePlaces(page, WithoutCrumbs(matrix));
}

void MoveAll(GOPage& page, const GMatrix& matrix) {
  MoveContent(page, matrix);
  page.TransformBoxes(WithoutCrumbs(matrix), false);
}

InnerBoxes::InnerBoxes(const GOPage& page, GOPage::PageBoxType outer, Kept kept) {
  const GRect frame = GOVGetShownBox(page, outer, true);
  bool isWithin = true;
  // Runs from the innermost box outwards, and `isWithin` ends at the outer type. For the trim box,
  // the art box is within, the bleed box is skipped, and the crop box is kept only if it doesn't
  // lie around the frame.
  for (const auto type : {GOPage::kArtBox, GOPage::kTrimBox, GOPage::kBleedBox, GOPage::kCropBox}) {
    isWithin = isWithin && type != outer;
    if (type == outer || !(isWithin || type == GOPage::kCropBox) || !GOVHasShownBox(page, type)) continue;
    const GRect box = page.GetBox(type);
    if ((isWithin && kept == kAll) || !GOVBoxTests::IsAround(box, frame)) boxes_.emplace_back(type, box);
  }
}

void InnerBoxes::Move(GOPage& page, const GMatrix& matrix) const {
  // Starts from the remembered boxes, not the page's current ones, so a second call doesn't add to
  // the first.
  for (const auto& [type, box] : boxes_) page.SetBox(type, GRect(box).Transform(matrix), false);
}

}  // namespace GOVTransformPage
