/*
 * Selects elements that overprint on a side that counts and do so in the wanted mode, or in the
 * other one if ifNotEqual_ is set. Paths and texts are judged on the sides that fill_ and stroke_
 * name. Images and shadings are judged as fills, whatever these two say.
 */
#include "PDFObjectActions/selectors/overprint/GOVSelectOPM.h"

#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

const GText kByModeName{492954, "Select by overprint mode"};
const GText kByMode{492955, "Select by %1"};
const GText kByOtherMode{492956, "Select if not using %1"};
// GetDescription uses mode_ as the index here, so the order must follow the values of
// GOVOverprintMode.
const GText kOverprintModeWords[] = {{492952, "Standard overprint mode (OPM 0)"},
                                     {492953, "Illustrator overprint mode (OPM 1)"}};

}  // namespace

GOVSelectOPM::GOVSelectOPM(bool fill, bool stroke, GOVOverprintMode mode, bool ifNotEqual)
    : GOVClass(
          {.id = 3241, .name = kByModeName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}),
      fill_(fill),
      stroke_(stroke),
      mode_(mode),
      ifNotEqual_(ifNotEqual) {
  Ready();
}

void GOVSelectOPM::Fields(GOVFields& f) {
  f.Choice("OPMState", 1, mode_, kGOVStandardOverprint, kGOVNonzeroOverprint);
  f("SelectIfNotEqual", 2, ifNotEqual_, 2, false);
  f("SelectFill", 3, fill_, 3, true);
  f("SelectStroke", 4, stroke_, 3, true);
}

GString GOVSelectOPM::GetDescription() const {
  return (ifNotEqual_ ? kByOtherMode : kByMode).Format(kOverprintModeWords[mode_]);
}

bool GOVSelectOPM::SelectPath(GOPath& path) { return Judge(path, fill_, stroke_); }
bool GOVSelectOPM::SelectText(GOText& text) { return Judge(text, fill_, stroke_); }
bool GOVSelectOPM::SelectImageInterface(GOImageInterface& image) { return Judge(image.AsElement(), true, false); }
bool GOVSelectOPM::SelectShading(GOShading& shading) { return Judge(shading, true, false); }

bool GOVSelectOPM::Judge(const GOElement& element, bool fill, bool stroke) const {
  const bool overprints = (fill && element.GetFillOverprint()) || (stroke && element.GetStrokeOverprint());
  // ifNotEqual_ turns only the test of the mode around; an element that does not overprint stays
  // unselected either way. If mode 0 is wanted and the element has mode 1, the inner comparison is
  // false, so the element is selected only with ifNotEqual_.
  return overprints && (element.GetOverprintMode() == (mode_ == kGOVNonzeroOverprint)) != ifNotEqual_;
}

const GOVRegistration<GOVSelectOPM> kRegisterSelectOPM;
