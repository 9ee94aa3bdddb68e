/*
 * Finds the matrices by which four visitors turn or stretch what is selected. Three of them answer
 * for one object at a time, about the centre of its box, and the group turn answers with one
 * matrix for the whole selection. GOVTransformObjects gets them through FindMatrix or
 * FindCommonMatrix, and a default matrix stands for no change. Each constructor sets its values
 * first and then calls Ready.
 */
#include "PDFObjectActions/fixes/geometry/GOVChangeRotate.h"

#include <cmath>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/support/GOVPageMatrix.h"
#include "PDFObjectActions/support/pages/GOVAnchorTexts.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/state/GOClipPath.h"

namespace {

GPoint GetCentre(const GRect& box) { return GRectAnchorPoint(box, GPositionSupport::kCentre, 0); }

// The point stays in place: about (100, 50), a turn by 90 degrees takes (110, 50) to (100, 60).
GMatrix TurnAbout(const GPoint& point, double degrees) {
  return GMatrix::TransformAboutPoint(GMatrix::Rotation(degrees), point);
}

// A path of which only some sub-paths are selected can't turn as a whole.
bool IsPartlySelected(const GOPathBase& path) {
  // None or all selected doesn't count as partly: of three sub-paths it takes one or two.
  if (!path.IsSplit()) return false;
  std::int32_t selected = 0;
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) selected += path.GetSubPathAt(i).IsSelected();
  return selected > 0 && selected < path.GetSubPathCount();
}

}  // namespace

GOVChangeRotate::GOVChangeRotate(double degrees)
    : GOVClass({.id = 2057,
                .name = kName,
                .description = kDescription,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kGeometry,
                .kinds = kMovableKinds}),
      degrees_(degrees) {
  Ready();
}

// After 90 degrees, a box of 40 by 20 around (100, 100) has become one of 20 by 40 around the same
// point.
GMatrix GOVChangeRotate::FindMatrix(const GOContentObject&, const GRect& box) {
  return TurnAbout(GetCentre(box), degrees_);
}

GOVChangeRotateSelection::GOVChangeRotateSelection(double degrees, std::int32_t anchor, std::int32_t box,
                                                   bool usePageRotation)
    : GOVClass({.id = 4309,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kGeometry | GOVCertify::kAnnotationBoxes,
                .kinds = kMovableKinds}),
      degrees_(degrees),
      anchor_(anchor),
      box_(box),
      usePageRotation_(usePageRotation) {
  Ready();
}

void GOVChangeRotateSelection::Fields(GOVFields& f) {
  f("SourceBox", 1, box_);
  f("SourceAnchorPoint", 2, anchor_);
  f("Degrees", 3, degrees_);
  f("UsePageRotation", 4, usePageRotation_);
}

// These names have to match the placeholders in kFinding.
void GOVChangeRotateSelection::CreateMessages() {
  Constant("AnchorPoint", GOVAnchorWord(anchor_));
  Constant("BoxType", GOVBoxTexts::Word(box_));
  Constant("Angle", degrees_);
}

GMatrix GOVChangeRotateSelection::FindCommonMatrix() {
  const GOPage* page = GOContextStack::GetCurrentPage();
  if (!page) return {};
  // Box, point and turn have to be in one space. In display space the point is the one seen on the
  // rotated page: with a page rotation of 90 degrees, the lower left corner as shown is the lower
  // right one in user space.
  const GRect box = GOVGetShownBox(*page, static_cast<GOPage::PageBoxType>(box_), true,
                                   usePageRotation_ ? GOPage::kDisplaySpace : GOPage::kUserSpace);
  const GMatrix turn = TurnAbout(GRectAnchorPoint(box, anchor_, 0), degrees_);
  return usePageRotation_ ? GOVTransformPage::FromDisplay(*page, turn) : turn;
}

GOVChangeAngle::GOVChangeAngle(double degrees)
    : GOVClass(
          {.id = 4300, .name = kName, .finding = kFinding, .certify = GOVCertify::kGeometry, .kinds = kMovableKinds}),
      degrees_(degrees) {
  Ready();
}

GString GOVChangeAngle::GetDescription() const { return kDescription.Format(GString::GStringFromDouble(degrees_, 6)); }

GOVEdit::Result GOVChangeAngle::ChangePath(GOPath& path) {
  return IsPartlySelected(path) ? kUnchanged : ChangeElement(path);
}

GOVEdit::Result GOVChangeAngle::ChangeClipPath(GOClipPath& path) {
  return IsPartlySelected(path) ? kUnchanged : GOVTransformObjects::ChangeClipPath(path);
}

GMatrix GOVChangeAngle::FindMatrix(const GOContentObject& object, const GRect& box) {
  constexpr double kTurn = 360, kTolerance = 0.01;  // matrices are written with five decimals
  // The remainder lies between -180 and 180, so the object takes the shorter way: from 10 to 350
  // degrees it turns by -20, not by 340.
  const double missing = std::remainder(degrees_ - GOVPageMatrix(object).GetAngle(), kTurn);
  return GDoubleEqual(missing, 0, kTolerance) ? GMatrix() : TurnAbout(GetCentre(box), missing);
}

GOVChangeAspectRatio::GOVChangeAspectRatio(double ratio)
    : GOVClass(
          {.id = 4301, .name = kName, .finding = kFinding, .certify = GOVCertify::kGeometry, .kinds = kMovableKinds}),
      ratio_(ratio) {
  Ready();
}

void GOVChangeAspectRatio::SetRatio(double ratio) {
  // Ready has to follow the new value, as it does in the constructor.
  ratio_ = ratio;
  Ready();
}

GString GOVChangeAspectRatio::GetDescription() const {
  return kDescription.Format(GString::GStringFromDouble(ratio_, 6));
}

GOVEdit::Result GOVChangeAspectRatio::ChangePath(GOPath& path) {
  return IsPartlySelected(path) ? kUnchanged : ChangeElement(path);
}

GOVEdit::Result GOVChangeAspectRatio::ChangeClipPath(GOClipPath& path) {
  return IsPartlySelected(path) ? kUnchanged : GOVTransformObjects::ChangeClipPath(path);
}

GMatrix GOVChangeAspectRatio::FindMatrix(const GOContentObject& object, const GRect& box) {
  const GOVPageMatrix toPage(object, kGOUserSpace);
  // With a wanted ratio of 1 and a GetRatio of 2, y is stretched to twice its length.
  const double scale = ratio_ * toPage.GetRatio();
  // This test has to come before the matrix is inverted.
  if (!GOVTransformPage::IsUsable(toPage.GetMatrix()) || GDoubleEqual(scale, 1)) return {};
  // The scaling has to act along the object's own y axis: the inverse leads back to its axes, y is
  // scaled there, and the matrix leads to the page again. Scaling along the page's y axis would
  // slant an object that is turned by 30 degrees.
  const GMatrix matrix = toPage.GetMatrix().GetInverse().Then(GMatrix::Scaling(1, scale)).Then(toPage.GetMatrix());
  return GMatrix::TransformAboutPoint(matrix, GetCentre(box));
}

// These are built when the program is loaded, and each class above has its own.
const GOVRegistration<GOVChangeRotate> kRegisterChangeRotate;
const GOVRegistration<GOVChangeRotateSelection> kRegisterChangeRotateSelection;
const GOVRegistration<GOVChangeAngle> kRegisterChangeAngle;
const GOVRegistration<GOVChangeAspectRatio> kRegisterChangeAspectRatio;
