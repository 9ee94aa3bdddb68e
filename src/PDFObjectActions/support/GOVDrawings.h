#pragma once

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"

// `use(const GAObject&)` for each tiling pattern and Type 3 font that the element paints with. What lies in one is met
// where the page uses it first, but belongs to all of its users.
template <class Use>
void GOVForEachDrawing(GOElement& element, Use use) {
  const GOVPaints paints(element);
  paints.ForEachSpace([&](GOColorSpaceResource& space) {
    if (space.As<GOTilingColorSpace>()) use(space.GetObject());
    const auto* const uncolored = space.As<GOUncoloredTilingColorSpace>();
    if (const auto pattern = uncolored ? uncolored->GetPattern() : nullptr) use(pattern->GetObject());
  });
  const GSharedObject<GOFontResource> font = paints.GetText() ? paints.GetText()->GetFont() : nullptr;
  if (font && font->GetFontKind() == GOFontResource::kType3) use(font->GetObject());
}
