/*
 * Lets an operation insert new objects at the start or end of a document, page, font or content,
 * then marks and reports what it lists. The visit methods hand their object to Route, which tests
 * the selection, calls the matching AddAt operation and works through the list it filled. The
 * operations for special contents lead to the general ones, below Route, so an addition is
 * reported once however long the chain is.
 */
#include "VisitorFrameworkLayer/kinds/GOVAdd.h"

#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/kinds/GOVObjects.h"

// The operation must both list its objects and return something other than kUnchanged. With
// kUnchanged the list is ignored, and what was inserted is neither marked nor logged.
template <class Object>
void GOVAdd::Route(Object& object, Result (GOVAdd::*add)(Object&, Added&)) {
  Added added;
  if (!object.IsSelected() || (this->*add)(object, added) == kUnchanged) return;
  // Elements become artifacts, which in a tagged PDF means content outside the logical structure.
  // Clips and other kinds in the list are passed over.
  for (GOObject* one : added) {
    if (one->IsKind(GOObjectKind::kElement))
      GOMarkAsArtifact(static_cast<GOElement&>(*one), GOContextStack::GetCurrentDocument()->GetGADocRefConst());
  }
  // Documents and Type 3 fonts have no area to show, so they log one change even when the list is
  // empty. For the rest, nothing is logged unless areas are wanted, and then one area for each
  // listed element.
  if constexpr (std::is_same_v<Object, GODocument> || std::is_same_v<Object, GOType3FontResource>) {
    GOVChangeLogger::GetCurrent().LogChange(*this);
  } else if (GOVAreAreasLogged()) {
    for (const GOObject* one : added) {
      if (!one->IsKind(GOObjectKind::kElement)) continue;
      // The area before is empty because nothing stood there.
      GOVLogArea(*this, {}, static_cast<const GOElement*>(one)->GetBoundingBox(kGOUserSpace));
    }
  }
}

void GOVAdd::VisitDocument(GODocument& document) { Route(document, &GOVAdd::AddAtDocument); }
void GOVAdd::EndVisitDocument(GODocument& document) { Route(document, &GOVAdd::AddAtEndDocument); }
void GOVAdd::BeginPage(GOPage& page) { Route(page, &GOVAdd::AddAtBeginPage); }
void GOVAdd::EndPage(GOPage& page) { Route(page, &GOVAdd::AddAtEndPage); }
void GOVAdd::BeginContent(GOContent& content) { Route(content, &GOVAdd::AddAtBeginContent); }
void GOVAdd::EndContent(GOContent& content) { Route(content, &GOVAdd::AddAtEndContent); }
void GOVAdd::BeginType3Font(GOType3FontResource& font) { Route(font, &GOVAdd::AddAtBeginType3Font); }
void GOVAdd::EndType3Font(GOType3FontResource& font) { Route(font, &GOVAdd::AddAtEndType3Font); }
void GOVAdd::BeginPageContent(GOPageContent& content) { Route(content, &GOVAdd::AddAtBeginPageContent); }
void GOVAdd::EndPageContent(GOPageContent& content) { Route(content, &GOVAdd::AddAtEndPageContent); }
void GOVAdd::BeginFormContent(GOFormContent& content) { Route(content, &GOVAdd::AddAtBeginFormContent); }
void GOVAdd::EndFormContent(GOFormContent& content) { Route(content, &GOVAdd::AddAtEndFormContent); }
void GOVAdd::BeginType3GlyphContent(GOType3GlyphContent& content) {
  Route(content, &GOVAdd::AddAtBeginType3GlyphContent);
}
void GOVAdd::EndType3GlyphContent(GOType3GlyphContent& content) { Route(content, &GOVAdd::AddAtEndType3GlyphContent); }
void GOVAdd::BeginTilingPatternContent(GOTilingPatternContent& content) {
  Route(content, &GOVAdd::AddAtBeginTilingPatternContent);
}
void GOVAdd::EndTilingPatternContent(GOTilingPatternContent& content) {
  Route(content, &GOVAdd::AddAtEndTilingPatternContent);
}

// An addition that overrides just AddAtBeginContent or AddAtEndContent is thereby called for
// pages, forms, glyphs and patterns alike. Overriding one of these special forms cuts that link
// for its kind, unless the override calls the general one.
GOVEdit::Result GOVAdd::AddAtBeginPageContent(GOPageContent& content, Added& added) {
  return AddAtBeginContent(content, added);
}
GOVEdit::Result GOVAdd::AddAtEndPageContent(GOPageContent& content, Added& added) {
  return AddAtEndContent(content, added);
}
GOVEdit::Result GOVAdd::AddAtBeginFormContent(GOFormContent& content, Added& added) {
  return AddAtBeginContent(content, added);
}
GOVEdit::Result GOVAdd::AddAtEndFormContent(GOFormContent& content, Added& added) {
  return AddAtEndContent(content, added);
}
GOVEdit::Result GOVAdd::AddAtBeginType3GlyphContent(GOType3GlyphContent& content, Added& added) {
  return AddAtBeginContent(content, added);
}
GOVEdit::Result GOVAdd::AddAtEndType3GlyphContent(GOType3GlyphContent& content, Added& added) {
  return AddAtEndContent(content, added);
}
GOVEdit::Result GOVAdd::AddAtBeginTilingPatternContent(GOTilingPatternContent& content, Added& added) {
  return AddAtBeginContent(content, added);
}
GOVEdit::Result GOVAdd::AddAtEndTilingPatternContent(GOTilingPatternContent& content, Added& added) {
  return AddAtEndContent(content, added);
}

// Appends the inverse of the display matrix, which cancels out when the content is displayed. If
// the display doubles sizes, an object built at (100, 200) is moved to (50, 100) and shows at
// (100, 200) again. The context stack must already stand in the content that takes the object, and
// a second call would map it twice. Objects of other kinds stay as they are.
void GOVDefaultAdd::MapToCurrentSpace(GOObject& object) {
  const auto map = [](auto& placed) {
    placed.SetMatrix(placed.GetMatrix().Then(GOContextStack::GetDisplayMatrix().GetInverse()));
  };
  if (object.IsKind(GOObjectKind::kElement)) {
    map(static_cast<GOElement&>(object));
  } else if (object.IsKind(GOObjectKind::kClipText)) {
    map(static_cast<GOClipText&>(object));
  } else if (object.IsKind(GOObjectKind::kClipPath)) {
    map(static_cast<GOClipPath&>(object));
  }
}
