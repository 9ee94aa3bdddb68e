#include "PDFObjectLayer/content/GOBorrowedColor.h"

#include <span>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"

bool GOIsBorrowedColor(const GOColor& color, bool isFill) {
  if (GOContextStack::GetSpecialContentDepth() == 0) return false;
  const std::span<GOContent* const> contents = GOContextStack::GetContents();
  for (auto content = contents.rbegin(); content != contents.rend(); ++content) {
    if (const auto* cell = dynamic_cast<const GOTilingPatternContent*>(*content)) return !cell->IsColoured();
    if (const auto* glyph = dynamic_cast<const GOType3GlyphContent*>(*content)) {
      return glyph->IsShapeOnly() || (isFill ? glyph->InheritsFill(color) : glyph->InheritsStroke(color));
    }
    if (!(*content)->IsKind(GOObjectKind::kFormContent)) break;
  }
  return false;
}
