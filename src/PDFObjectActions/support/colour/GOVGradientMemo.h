#pragma once

#include <functional>
#include <optional>
#include <unordered_map>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "pdf-core/objects/GAObject.h"

class GOShadingColorSpace;

// Lets a fix work on each gradient once, however many objects paint with it in the same way, so that what they share
// stays shared. Of a function of both coordinates, the first object gets the part that it shows, and others the whole.
// It lies in a GOVWork, and is emptied at the end of the run:
//   return memo_->Change(paints, sides, [&](const auto& shading) { return GOConvertShadingToSpace(shading, target); });
class GOVGradientMemo {
 public:
  // Answers null for one that stays. After a failure it is asked again.
  using Convert = std::function<GSharedObject<GOShadingResource>(const GOShadingResource&)>;

  // Of a shading, which counts as a fill, or of a path or a text; whether the element got another one.
  bool Change(const GOVPaints& paints, GOVSide sides, const Convert& convert);
  // The element's pattern with the new gradient; null when it stays.
  GOColorSpaceRef Find(const GOElement& element, const GOShadingColorSpace& pattern, const Convert& convert);

 private:
  // What conversions go by besides the gradient, and what came out.
  struct Outcomes {
    GInternedName intent;
    GSharedObject<GOFunction> blackGeneration, undercolorRemoval;
    std::unordered_map<GAObject, GSharedObject<GOShadingResource>> shadings;
    struct Pattern {
      GOColorSpaceRef converted;
      std::optional<GRect> part;  // where it was converted for, in the space of the shading; else everywhere
    };
    std::unordered_map<GAObject, Pattern> patterns;

    const GSharedObject<GOShadingResource>& Find(const GOShadingResource& shading, const Convert& convert);
  };
  Outcomes& OutcomesFor(const GOElement& element);

  std::vector<Outcomes> outcomes_;
};
