#include "PDFObjectActions/support/pages/GOVPageGround.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOElement.h"

bool GOVIsWhitePath(GOElement& element) {
  const GOVPaints paints(element);
  return paints.GetPath() && !GOVBlendsWithBackground(element) &&
         !paints.AnyColor([](const GOColor& color, GOVSide) { return !IsWhiteColor(color); });
}

bool GOVIsWhiteGround(GOElement& element) {
  constexpr std::int32_t kMostObjects = 100;  // a ground comes early
  const GOContent* const content = element.GetParent();
  if (!content || !content->IsKind(GOObjectKind::kPageContent) || !GOVIsWhitePath(element)) return false;
  for (std::int32_t i = 0; i < std::min(content->GetObjectCount(), kMostObjects); ++i) {
    GOContentObject& object = content->GetObjectAt(i);
    if (&object == &element) return true;
    auto* const before = dynamic_cast<GOElement*>(&object);
    if (before && !GOVIsWhitePath(*before)) return false;
  }
  return false;
}
