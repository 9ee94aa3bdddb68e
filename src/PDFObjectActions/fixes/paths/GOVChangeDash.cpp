/*
 * Changes how strokes are dashed and in which space paths are drawn. The first change gives
 * stroked paths and text one dash pattern, converted from lengths on the page to the units of each
 * element. The second moves an uneven matrix of a stroked path into its points and carries line
 * width and dashes over to the new space. Both report elements that need nothing as unchanged.
 */
#include "PDFObjectActions/fixes/paths/GOVChangeDash.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/support/GOVStrokeScale.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

constexpr double kDashTolerance = 0.009;  // on the page
constexpr std::int32_t kDashCountTag = 2, kFirstDashTag = 10;

bool AreDashesEqual(const GTable<double>& a, const GTable<double>& b, double tolerance) {
  // As both ends are given, arrays of different lengths compare as unequal.
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [&](double x, double y) { return GDoubleEqual(x, y) || GDoubleEqual(x, y, tolerance); });
}

// But for what rounded numbers leave in a product of matrices.
bool ScalesEvenly(const GOVPageMatrix& matrix) {
  constexpr double kNoise = 0.0005;
  // A ratio of 1.0004 still counts as even, 1.001 does not.
  return std::fabs(matrix.GetRatio() - 1) < kNoise && std::fabs(matrix.GetSkewCosine()) < kNoise;
}

}  // namespace

GOVChangeDash::GOVChangeDash(const GTable<double>& lengths, double phase)
    : GOVClass({.id = 1012,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kGeometry,
                .kinds = GOVKinds::kAllContents - GOVKinds::kType3GlyphContent}),
      lengths_(lengths),
      phase_(phase) {
  Ready();
}

void GOVChangeDash::Fields(GOVFields& f) {
  f("DashPhase", 1, phase_);
  f("DashArray", lengths_);
  std::int32_t count = lengths_.GetCount();
  f(kDashCountTag, count);
  // The lengths read below are appended, so what the table held before must go first.
  if (f.IsReading()) lengths_.Clear();
  // Three lengths are written as a count of 3 and under the tags 10, 11 and 12. Reading ends at
  // the first missing tag, whatever the count says.
  for (std::int32_t i = 0; i < count && (f.IsWriting() || (f.IsReading() && f.Has(kFirstDashTag + i))); ++i) {
    double length = f.IsWriting() ? lengths_[i] : 0;
    f(kFirstDashTag + i, length);
    if (f.IsReading()) lengths_.Append(length);
  }
}

// PostScript devices give up a page with a pattern without lengths, or with one below 0.
void GOVChangeDash::FieldsChanged() {
  const auto isPositive = [](double length) { return length > 0; };
  const auto isNegative = [](double length) { return length < 0; };
  // 3 0 stays, as one length above 0 is enough; 0 0 and 3 -1 are cleared, and an empty array means
  // a solid line.
  if (std::ranges::none_of(lengths_, isPositive) || std::ranges::any_of(lengths_, isNegative)) lengths_.Clear();
}

template <class Element>
GOVEdit::Result GOVChangeDash::Change(Element& element) {
  if (!element.IsStroked()) return kUnchanged;
  const GOVStrokeScale scale(element.GetMatrix().Then(GOContextStack::GetDisplayMatrix()));
  const GTable<double> lengths = scale.ScaleDashArray(lengths_);
  const double phase = scale.Scale(phase_);
  // The tolerance goes through the same scale as the lengths, so that it means the same distance
  // on the page for elements of any size.
  if (GDoubleEqual(element.GetDashPhase(), phase) &&
      AreDashesEqual(element.GetDashArray(), lengths, scale.Scale(kDashTolerance))) {
    return kUnchanged;
  }
  element.SetDash(lengths, phase);
  return Changed();
}

GOVEdit::Result GOVChangeDash::ChangePath(GOPath& path) { return Change(path); }
GOVEdit::Result GOVChangeDash::ChangeText(GOText& text) { return Change(text); }

GOVChangePathDrawingSpace::GOVChangePathDrawingSpace()
    : GOVClass({.id = 4612,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kGeometry,
                .kinds = kDefaultKinds | GOVKinds::kFormContent}) {}

GOVEdit::Result GOVChangePathDrawingSpace::ChangePath(GOPath& path) {
  const GMatrix matrix = path.GetMatrix();
  const double scale = GOVPageMatrix(matrix).GetDiagonalScale();
  // A scale of 0 would turn all dash lengths into 0.
  if (!path.IsStroked() || ScalesEvenly(GOVPageMatrix(matrix)) || scale == 0) return kUnchanged;
  // Must be read while the path still has its matrix.
  const double width = path.GetTransformedLineWidth();
  // Points and matrix change together: the points take on what the matrix did, so the path stays
  // where it was.
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) path.GetSubPathAt(i).Transform(matrix);
  path.SetMatrix({});
  path.SetLineWidth(width);
  if (!path.GetDashArray().IsEmpty()) {
    GTable<double> lengths = path.GetDashArray();
    // Dashes have one length for all directions, so they take the diagonal scale: at 2, the
    // pattern 3 1 with phase 1 becomes 6 2 with phase 2.
    for (double& length : lengths) length *= scale;
    path.SetDash(lengths, path.GetDashPhase() * scale);
  }
  return Changed();
}

const GOVRegistration<GOVChangeDash> kRegisterChangeDash;
const GOVRegistration<GOVChangePathDrawingSpace> kRegisterChangePathDrawingSpace;
