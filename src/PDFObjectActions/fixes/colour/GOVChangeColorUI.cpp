/*
 * Repaints page content in the colours held in the settings. BeginRun copies these colours into
 * the document of the run. ChangeElement and ChangeShading compare each object with the copies and
 * write only where something differs. Both depend on BeginRun having filled the copies, which live
 * until EndRun drops them.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeColorUI.h"

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GADoc.h"

GOVChangeColorUI::GOVChangeColorUI()
    : GOVClass({.id = 2009,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}) {
  colors_.reserved = {};
  Ready();
}

GOVChangeColorUI::GOVChangeColorUI(const GOColor& color, bool fill) : GOVChangeColorUI() {
  colors_.state = fill ? GOVPickedColors::kFill : GOVPickedColors::kStroke;
  (fill ? colors_.fill : colors_.stroke) = color;
  Ready();
}

void GOVChangeColorUI::Fields(GOVFields& f) {
  // Writing goes through a copy: its hasFill and hasStroke are worked out afresh from the colours,
  // and the settings themselves stay untouched.
  if (!f.IsWriting()) return colors_.Fields(f, GetVisitorID());
  GOVPickedColors written = colors_;
  written.hasFill = written.fill.HasColorSpace();
  written.hasStroke = written.stroke.HasColorSpace();
  written.Fields(f, GetVisitorID());
}

GString GOVChangeColorUI::GetDescription() const {
  // The state less kNeither is the index into kDescriptions, so the check for a known state also
  // keeps that index inside the table.
  return colors_.HasKnownState() ? kDescriptions[colors_.state - GOVPickedColors::kNeither].ToString() : GetName();
}

bool GOVChangeColorUI::CheckSettings(GString& message) const {
  if (!colors_.IsComplete()) message = kInvalidColor.ToString();
  return colors_.IsComplete();
}

void GOVChangeColorUI::BeginRun() {
  const GADoc& doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
  // Copying the colours alone shouldn't count as a modification of the document.
  const GAKeepModifiedScope unmodified(doc);
  GOCloneStrategyMergeRes strategy(doc);
  inDocument_->fill = GOColor(colors_.fill, strategy);
  inDocument_->stroke = GOColor(colors_.stroke, strategy);
}

GOVEdit::Result GOVChangeColorUI::ChangeElement(GOElement& element) {
  const auto repaint = [&](GOColor& color, GOVSide side) {
    // A side without a picked colour has no colour space here and keeps what it has.
    if (!inDocument_->Get(side).HasColorSpace()) return false;
    // The new colour depends on the present one too, so the comparison below is with this result
    // and not with the picked colour.
    const GOColor wanted = GOVKeepingPattern(color, inDocument_->Get(side));
    if (wanted.Equals(color)) return false;
    color = wanted;
    return true;
  };
  const GOVPaints paints(element);
  // Taken before the colours change, as Restore needs the state from before.
  const GOVKeptOverprint overprint(paints);
  const GOVSide changed = paints.ChangeColors(repaint, GOVOwnSides(paints, colors_.GetSides()));
  if (changed == kGOVNoSide) return kUnchanged;
  overprint.Restore();
  GOVShowNewWhite(paints, changed);
  return Changed();
}

GOVEdit::Result GOVChangeColorUI::ChangeShading(GOShading& shading) {
  const auto pattern = GOSpaceAs<GOShadingColorSpace>(inDocument_->fill.GetColorSpace());
  if (!pattern || !(colors_.GetSides() & kGOVFill)) return kUnchanged;
  // Gradient and position are compared apart: the same gradient lying elsewhere gets a new matrix
  // and keeps its resource.
  const bool differs = !pattern->GetShading()->GetObject().IsEquivalent(shading.GetShadingResource()->GetObject());
  const bool liesElsewhere = !GMatrix::IsClose(pattern->GetMatrix(), shading.GetMatrix());
  if (differs) shading.SetShadingResource(pattern->GetShading());
  if (liesElsewhere) shading.SetMatrix(pattern->GetMatrix());
  return differs || liesElsewhere ? kChanged : kUnchanged;
}

const GOVRegistration<GOVChangeColorUI> kRegisterChangeColorUI;
