#include "PDFObjectLayer/content/GOBorrowedColor.h"

#include <span>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"

namespace {

// Asks the pattern or the glyph that is being drawn, if any.
template <class AskCell, class AskGlyph>
bool AskHost(AskCell askCell, AskGlyph askGlyph) {
  if (GOContextStack::GetSpecialContentDepth() == 0) return false;
  const std::span<GOContent* const> contents = GOContextStack::GetContents();
  for (auto content = contents.rbegin(); content != contents.rend(); ++content) {
    if (const auto* cell = dynamic_cast<const GOTilingPatternContent*>(*content)) return askCell(*cell);
    if (const auto* glyph = dynamic_cast<const GOType3GlyphContent*>(*content)) return askGlyph(*glyph);
    if (!(*content)->IsKind(GOObjectKind::kFormContent)) break;
  }
  return false;
}

bool IsUncoloured(const GOTilingPatternContent& cell) { return !cell.IsColoured(); }

}  // namespace

bool GOIsBorrowedColor(const GOColor& color, bool isFill) {
  return AskHost(IsUncoloured, [&](const GOType3GlyphContent& glyph) {
    return glyph.IsShapeOnly() || (isFill ? glyph.InheritsFill(color) : glyph.InheritsStroke(color));
  });
}

bool GOIsDrawnWithoutColors() {
  return AskHost(IsUncoloured, [](const GOType3GlyphContent& glyph) { return glyph.IsShapeOnly(); });
}
