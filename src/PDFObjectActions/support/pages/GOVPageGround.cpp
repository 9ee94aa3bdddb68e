#include "PDFObjectActions/support/pages/GOVPageGround.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVFigureCorners.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"

namespace {

bool HasBoxesOnly(const GOPath& path) {
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) {
    const std::vector<GPoint> corners = GOVGetCorners(path.GetSubPathAt(i).GetSegmentData());
    if (corners.empty() || !GOVHasUprightSides(corners)) return false;
  }
  return true;
}

// Whether nothing but what passes comes before it in its content. Placed pages may lie side by side, also when
// Ghostscript has written them anew without their forms.
bool LiesOn(GOElement& element, bool (*passes)(GOElement&)) {
  constexpr std::int32_t kMostObjects = 1000;  // a ground comes early
  const GOContent* const content = element.GetParent();
  const GRect box = GOVBoxTests::Grow(element.GetRoughBox(kGOContentSpace), -GOVBoxTests::kBoxRounding);
  for (std::int32_t i = 0; content && i < std::min(content->GetObjectCount(), kMostObjects); ++i) {
    GOContentObject& object = content->GetObjectAt(i);
    if (&object == &element) return true;
    if (!object.IsKind(GOObjectKind::kElement)) continue;
    auto& before = static_cast<GOElement&>(object);
    if (GOVBoxTests::Meet(box, before.GetRoughBox(kGOContentSpace)) && !passes(before)) return false;
  }
  return false;
}

// Office programs write shapes that are wholly transparent.
bool IsClearPath(GOElement& element) {
  const GOVPaints paints(element);
  const auto isClear = [&](GOVSide side) { return !paints.HasColor(side) || paints.GetAlpha(side) == 0; };
  return paints.GetPath() && isClear(kGOVFill) && isClear(kGOVStroke);
}

}  // namespace

bool GOVIsWhiteBox(GOElement& element) {
  if (IsClearPath(element)) return true;
  const GOVPaints paints(element);
  return paints.GetPath() && !GOVBlendsWithBackground(element) &&
         !paints.AnyColor([](const GOColor& color, GOVSide) { return !IsWhiteColor(color); }) &&
         (paints.GetSides() == kGOVNoSide || HasBoxesOnly(*paints.GetPath()));
}

bool GOVIsWhiteGround(GOElement& element) {
  if (GOContextStack::GetSpecialContentDepth() > 0 || GOContextStack::GetCurrentAnnotation()) return false;
  if (IsClearPath(element)) return true;
  if (!GOVIsWhiteBox(element) || !LiesOn(element, GOVIsWhiteBox)) return false;
  return std::ranges::all_of(GOContextStack::GetForms(), [](GOForm* form) {
    return !GOVBlendsWithBackground(*form) && LiesOn(*form, GOVIsWhiteBox);
  });
}

bool GOVIsLightColor(const GOColor& color) {
  constexpr double kLeast = 75;  // percent of white
  return GOColorLightness(color, {}, {}).value_or(0) >= kLeast;
}

bool GOVLiesOnLight(GOElement& element) {
  const auto isLight = [](GOElement& before) {
    const GOVPaints paints(before);
    return (paints.GetPath() || paints.GetText()) &&
           !paints.AnyColor([](const GOColor& color, GOVSide) { return !GOVIsLightColor(color); });
  };
  return GOContextStack::GetSpecialContentDepth() == 0 && !GOContextStack::GetCurrentAnnotation() &&
         LiesOn(element, isLight) &&
         std::ranges::all_of(GOContextStack::GetForms(), [&](GOForm* form) { return LiesOn(*form, isLight); });
}
