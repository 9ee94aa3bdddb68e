#include <algorithm>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/colour/GOVSideMode.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/shadings/GOShadingMesh.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

namespace {

// Where the points of a mesh lie. Its own box may be much larger.
GRect MeasureMesh(const GOShadingImpMesh& mesh) {
  const GOMeshFormat format = mesh.ReadEntries();
  const std::unique_ptr<GInStream> data = mesh.OpenData();
  GOMeshReader reader(format, *data);
  GRect box;
  while (const GOMeshTriangle* triangle = reader.NextTriangle()) {
    for (const GOMeshVertex& vertex : *triangle) box.AddPoint(vertex.point);
  }
  while (const GOMeshPatch* patch = reader.NextPatch()) {
    for (const auto& row : patch->points) {
      for (const GPoint& point : row) box.AddPoint(point);
    }
  }
  return box;
}

// Whether the gradient reaches all sides of the box. Drawing programs make it as large as its object, but Ghostscript
// fills the whole page with it, where a solid colour would hide all that lies beneath.
bool ReachesAllSides(const GOShadingColorSpace& pattern, const GRect& box) {
  const GOShadingResource& shading = *pattern.GetShading();
  if (!shading.GetBackground().IsEmpty()) return true;
  const auto* const mesh = dynamic_cast<const GOShadingImpMesh*>(shading.GetImplementation());
  GRect painted = mesh ? MeasureMesh(*mesh) : shading.GetBBox();
  if (painted.IsUnbounded()) return true;
  constexpr double kOpenShare = 0.1, kPixel = 0.75;
  return GOVBoxTests::IsInside(box, painted.Transform(pattern.GetMatrix()),
                               std::max(kOpenShare * std::max(box.GetWidth(), box.GetHeight()), kPixel));
}

}  // namespace

// Paints what has a gradient as its colour in the colour at the start of that gradient, or where that is a mesh, in the
// colour in the middle of what shows of the object.
class GOVChangeConvertShadingToSolid final : public GOVClass<GOVChangeConvertShadingToSolid, GOVDefaultChange> {
 public:
  explicit GOVChangeConvertShadingToSolid(GOVSideMode mode = kGOVFillsAndStrokes)
      : GOVClass({.id = 4792,
                  .name = kName,
                  .finding = kFinding,
                  .certify = GOVCertify::kColor,
                  .kinds = (GOVKinds::kAllContents | GOVKinds::kColorSpaceResource) - GOVKinds::kSoftMaskContent}),
        mode_(mode) {
    Ready();
  }

  Result ChangeElement(GOElement& element) override {
    bool staysOpen = false;
    const auto makeSolid = [&](GOColor& color, GOVSide) {
      const auto pattern = GOSpaceAs<GOShadingColorSpace>(color.GetColorSpace());
      if (!pattern) return false;
      GRect box = element.GetBoundingBox(kGOContentSpace);
      if (const auto& clip = element.GetClipping()) box = box.Intersect(clip->GetBounds(kGOContentSpace));
      if (!box.IsEmpty() && !ReachesAllSides(*pattern, box)) {
        staysOpen = true;
        return false;
      }
      color = GOSolidColorForShading(*pattern, {(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2});
      return true;
    };
    const GOVPaints paints(element);
    const GOVKeptOverprint overprint(paints);
    const bool changed = GOVChangeOwnColors(element, makeSolid, GOVSidesOfMode(mode_));
    if (staysOpen) Failure(kStaysOpen);
    if (!changed) return kUnchanged;
    overprint.Restore();
    return Changed();
  }

 private:
  void Fields(GOVFields& f) override { f.Choice("State", 1, mode_, kGOVFillsOnly, kGOVFillsAndStrokes); }

  static inline const GText kName{474010, "Convert shading color space to solid color"};
  static inline const GText kFinding{4311050, "Converted shading color space to solid color"};
  static inline const GText kStaysOpen{
      4311487, "A gradient that covers only a part of its object stays: a solid color would hide what lies beneath"};

  GOVSideMode mode_;
};

const GOVRegistration<GOVChangeConvertShadingToSolid> kRegisterChangeConvertShadingToSolid;
