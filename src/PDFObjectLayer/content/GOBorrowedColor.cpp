/*
 * Searches the stack of contents from the innermost outwards to tell whether a colour or a
 * transparency parameter is an element's own or comes from what surrounds it. Forms are passed
 * through in each search, and what is decided at the first other content depends on its kind.
 */
#include "PDFObjectLayer/content/GOBorrowedColor.h"

#include <span>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

// In a glyph that has colours, the text's holds until the glyph, or a form in it, sets one.
bool GOIsBorrowedColor(const GOColor& color, bool isFill) {
  if (GOContextStack::GetSpecialContentDepth() == 0) return false;
  if (GOIsDrawnWithoutColors()) return true;
  const GOColor* asked = &color;
  GOGraphicsState aroundForm;
  const std::span<GOContent* const> contents = GOContextStack::GetContents();
  for (auto content = contents.rbegin(); content != contents.rend(); ++content) {
    // One level that doesn't inherit the colour is enough to make it a real one.
    if (!(isFill ? (*content)->InheritsFill(*asked) : (*content)->InheritsStroke(*asked))) return false;
    if (!(*content)->IsKind(GOObjectKind::kFormContent)) return (*content)->IsKind(GOObjectKind::kType3GlyphContent);
    // The state is returned by value and asked points into it, so it is kept outside the loop. One
    // level further out, the question is about the colour with which the form began.
    aroundForm = (*content)->GetOwner()->GetInitialGraphicsState();
    asked = isFill ? &aroundForm.GetFillColor() : &aroundForm.GetStrokeColor();
  }
  return false;
}

bool GOIsDrawnWithoutColors() {
  if (GOContextStack::GetSpecialContentDepth() == 0) return false;
  const std::span<GOContent* const> contents = GOContextStack::GetContents();
  for (auto content = contents.rbegin(); content != contents.rend(); ++content) {
    // The innermost cell or glyph decides alone, whatever lies around it.
    if (const auto* cell = dynamic_cast<const GOTilingPatternContent*>(*content)) return !cell->IsColoured();
    if (const auto* glyph = dynamic_cast<const GOType3GlyphContent*>(*content)) return glyph->IsShapeOnly();
    if (!(*content)->IsKind(GOObjectKind::kFormContent)) break;
  }
  return false;
}

const GOTransparencyState& GOFindStateOf(const GOElement& element, std::uint8_t parameter) {
  const GOElement* holder = &element;
  const std::span<GOContent* const> contents = GOContextStack::GetContents();
  // Stops before index 0, because the body looks at i - 1: with three contents, i is 2, then 1.
  for (std::size_t i = contents.size(); i-- > 1;) {
    if (contents[i]->IsKind(GOObjectKind::kFormContent)) continue;
    if (!contents[i]->IsKind(GOObjectKind::kType3GlyphContent)) break;
    if (holder->GetTransparencyState()->GetGivenParameters() & parameter) break;
    // The text that shows the glyph is the current object one level out. It may itself be in a
    // glyph, so the search goes on from there.
    const auto* const text = dynamic_cast<const GOElement*>(contents[i - 1]->GetCurrentObject());
    if (!text) break;
    holder = text;
  }
  return *holder->GetTransparencyState();
}
