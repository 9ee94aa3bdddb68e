/*
 * Tells paint that leaves paper white from artwork, and light colors from dark ones. A white box
 * is judged by its own paints and corners. A white ground must also lie over nothing but white
 * boxes, both in its own content and, for each form on the context stack, in the content that
 * places this form. As the stack supplies those forms, the ground test has to run while the
 * element's page is being processed. The two lightness tests call each other, since a gradient is
 * judged by its end colors.
 */
#include "PDFObjectActions/support/pages/GOVPageGround.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVFigureCorners.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"

namespace {

// One subpath without corners or with slanting sides fails the whole path. A path with no subpaths
// passes.
bool HasBoxesOnly(const GOPath& path) {
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) {
    const std::vector<GPoint> corners = GOVGetCorners(path.GetSubPathAt(i).GetSegmentData());
    if (corners.empty() || !GOVHasUprightSides(corners)) return false;
  }
  return true;
}

// Whether nothing but white boxes comes before it in its content. Placed pages may lie side by side, also when
// Ghostscript has written them anew without their forms.
bool LiesOnPaper(GOElement& element) {
  constexpr std::int32_t kMostObjects = 1000;  // a ground comes early
  const GOContent* const content = element.GetParent();
  const auto liesBeside = [&](const GOElement& other) {
    // The element's box first shrinks by the rounding tolerance, so that neighbors which merely
    // share an edge don't count as overlapping.
    return !GOVBoxTests::Meet(GOVBoxTests::Grow(element.GetRoughBox(kGOContentSpace), -GOVBoxTests::kBoxRounding),
                              other.GetRoughBox(kGOContentSpace));
  };
  for (std::int32_t i = 0; content && i < std::min(content->GetObjectCount(), kMostObjects); ++i) {
    GOContentObject& object = content->GetObjectAt(i);
    // Reached only if nothing earlier stood in the way. An element without a parent content, or
    // one that isn't among the first 1000 objects, leaves the loop and counts as not on paper.
    if (&object == &element) return true;
    auto* const before = dynamic_cast<GOElement*>(&object);
    if (before && !liesBeside(*before) && !GOVIsWhiteBox(*before)) return false;
  }
  return false;
}

// Office programs write shapes that are wholly transparent. The ink "None" prints on no plate.
bool IsClearPath(GOElement& element) {
  const GOVPaints paints(element);
  const auto isClear = [&](GOVSide side) {
    const GOColorSpaceRef space = paints.GetSpace(side);
    // A side is clear for any one of three reasons, but fill and stroke both have to be clear.
    return !paints.HasColor(side) || paints.GetAlpha(side) == 0 || (space && GOPaintsNothing(*space));
  };
  return paints.GetPath() && isClear(kGOVFill) && isClear(kGOVStroke);
}

}  // namespace

bool GOVIsWhiteBox(GOElement& element) {
  if (IsClearPath(element)) return true;
  const GOVPaints paints(element);
  // Corners matter only where a side is painted.
  return paints.GetPath() && !GOVBlendsWithBackground(element) &&
         !paints.AnyColor([](const GOColor& color, GOVSide) { return !IsWhiteColor(color); }) &&
         (paints.GetSides() == kGOVNoSide || HasBoxesOnly(*paints.GetPath()));
}

bool GOVIsWhiteGround(GOElement& element) {
  // Comes before the test for clear paths, so that within special content or an annotation even
  // these are no ground.
  if (GOContextStack::GetSpecialContentDepth() > 0 || GOContextStack::GetCurrentAnnotation()) return false;
  if (IsClearPath(element)) return true;
  if (!GOVIsWhiteBox(element) || !LiesOnPaper(element)) return false;
  // Outside any form the list is empty and all_of holds, so the element's own place decides.
  return std::ranges::all_of(GOContextStack::GetForms(),
                             [](GOForm* form) { return !GOVBlendsWithBackground(*form) && LiesOnPaper(*form); });
}

bool GOVIsLightColor(const GOColor& color) {
  constexpr double kLeast = 75;  // percent of white
  const auto* const gradient = color.HasColorSpace() ? color.GetColorSpace()->As<GOShadingColorSpace>() : nullptr;
  if (gradient) return GOVIsLightGradient(*gradient->GetShading());
  // A color whose lightness can't be told counts as 0, thus as dark.
  return GOColorLightness(color, {}, {}).value_or(0) >= kLeast;
}

bool GOVIsLightGradient(const GOShadingResource& gradient) {
  const GOColorSpaceRef space = gradient.GetColorSpace();
  if (!space) return false;
  GTable<double> first, last;
  gradient.GetEndColors(first, last);
  return GOVIsLightColor(GOColor(space, first)) && GOVIsLightColor(GOColor(space, last));
}
