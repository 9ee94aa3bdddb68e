/*
 * Selects elements by whether their fill and stroke overprint. The constructor packs the wishes
 * into bits_, two bits a side: the wanted state, and whether the side is judged at all. Paths and
 * texts pass the sides they paint to Judge, other elements pass as fills. The description and the
 * settings check read the same bits.
 */
#include "PDFObjectActions/selectors/overprint/GOVSelectByOverprint.h"

#include "PDFObjectActions/support/state/GOVStateTexts.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

const GText kByOverprintName{472600, "Select by overprint"};
const GText kByNoOverprint{472603, "Select by overprint"};
const GText kByOneOverprint{472602, "Select if %1 is %2 "};
const GText kByEqualOverprints{472604, "Select if fill and stroke overprint are %1"};
const GText kByTwoOverprints{472601, "Select if fill overprint is %1, stroke overprint %2"};
const GText kFillOverprintWords{471232, "fill overprint"};
const GText kStrokeOverprintWords{471233, "stroke overprint"};
const GText kNoOverprintJudged{472606, "Nothing selected"};

}  // namespace

// Only kOff clears a state bit, so a side that is not judged still has it set: kOn for the fill
// and kNotJudged for the stroke give 1 + 2 + 4 = 7.
GOVSelectByOverprint::GOVSelectByOverprint(Wanted fill, Wanted stroke)
    : GOVClass({.id = 2103,
                .name = kByOverprintName,
                .certify = GOVCertify::kRenderingContent,
                .barrier = GOVBarrier::kShares}),
      bits_((fill != kOff ? kFillState : 0) | (fill != kNotJudged ? kFillCheck : 0) |
            (stroke != kOff ? kStrokeState : 0) | (stroke != kNotJudged ? kStrokeCheck : 0)) {
  Ready();
}

void GOVSelectByOverprint::Fields(GOVFields& f) {
  f.Bit("FillState", bits_, kFillState);
  f.Bit("FillCheck", bits_, kFillCheck);
  f.Bit("StrokeState", bits_, kStrokeState);
  f.Bit("StrokeCheck", bits_, kStrokeCheck);
  // The numbered field holds the same bits_ as the four named flags above.
  f(1, bits_);
}

GString GOVSelectByOverprint::GetDescription() const {
  const GText &fill = GOVStateText::OnOrOff(Has(kFillState)), &stroke = GOVStateText::OnOrOff(Has(kStrokeState));
  if (Has(kFillCheck) && Has(kStrokeCheck))
    return fill == stroke ? kByEqualOverprints.Format(fill) : kByTwoOverprints.Format(fill, stroke);
  if (Has(kFillCheck)) return kByOneOverprint.Format(kFillOverprintWords, fill);
  return Has(kStrokeCheck) ? kByOneOverprint.Format(kStrokeOverprintWords, stroke) : kByNoOverprint.ToString();
}

bool GOVSelectByOverprint::CheckSettings(GString& message) const {
  // Has() is true if either bit of the mask is set, so one judged side is enough.
  if (Has(kFillCheck | kStrokeCheck)) return true;
  message = kNoOverprintJudged.ToString();
  return false;
}

bool GOVSelectByOverprint::SelectPath(GOPath& path) { return Judge(path, GOVPaints(path).GetSides()); }
bool GOVSelectByOverprint::SelectText(GOText& text) { return Judge(text, GOVPaints(text).GetSides()); }

bool GOVSelectByOverprint::Judge(const GOElement& element, GOVSide painted) const {
  // A side takes part only if it is painted and its check bit is set. A path that is only filled
  // is thus judged by its fill alone, and if only the stroke is checked, nothing is left to judge
  // and the path is not selected.
  const bool fill = (painted & kGOVFill) && Has(kFillCheck), stroke = (painted & kGOVStroke) && Has(kStrokeCheck);
  if (fill && element.GetFillOverprint() != Has(kFillState)) return false;
  // A judged fill has passed by now. Without a stroke to judge, the answer is whether there was a
  // fill to judge.
  return stroke ? element.GetStrokeOverprint() == Has(kStrokeState) : fill;
}

const GOVRegistration<GOVSelectByOverprint> kRegisterSelectByOverprint;
