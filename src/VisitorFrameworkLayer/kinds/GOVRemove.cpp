/*
 * Takes visited objects to the Remove operations and reports the outcome. The Visit and End
 * operations hand the object to Route, which tests the selection, calls the matching Remove
 * operation and logs when the result is not kUnchanged. Unless a subclass overrides it, that
 * operation passes the object on to the one for a more general kind, down to a last one that
 * returns kUnchanged. Objects with members are left alone at their opening and routed at their
 * closing, so the members can still be visited in between.
 */
#include "VisitorFrameworkLayer/kinds/GOVRemove.h"

#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/kinds/GOVObjects.h"

// The call through the member pointer is virtual, so the override of a subclass runs although the
// pointer names GOVRemove. Object is deduced from both arguments, so the static type must be the
// very one that the operation takes. That type also decides about the area: a path that comes in
// as GOContentObject is logged without one.
template <class Object>
void GOVRemove::Route(Object& object, Result (GOVRemove::*remove)(Object&)) {
  if (!object.IsSelected()) return;
  // For a type without an area, such as GOPage, this branch is dropped, so GOVAreaOf need not
  // accept it.
  if constexpr (kGOVHasArea<Object>) {
    if (GOVAreAreasLogged()) {
      // The box is read before the call, as the object may be gone after it. Nothing below touches
      // the object again.
      const GRect before = GOVAreaOf(object);
      if ((this->*remove)(object) != kUnchanged) GOVLogArea(*this, before, {});
      // Returns even if nothing changed, so a removal is not reported a second time by LogChange.
      return;
    }
  }
  if ((this->*remove)(object) != kUnchanged) GOVChangeLogger::GetCurrent().LogChange(*this);
}

// The document is routed at neither end, so no Remove operation gets it. The other empty
// operations have a counterpart below: BeginForm does nothing, and EndForm leads to RemoveForm.
// Routing in both would offer the same object twice.
void GOVRemove::VisitDocument(GODocument&) {}
void GOVRemove::EndVisitDocument(GODocument&) {}
void GOVRemove::BeginPage(GOPage&) {}
void GOVRemove::BeginContent(GOContent&) {}
void GOVRemove::BeginPageContent(GOPageContent&) {}
void GOVRemove::BeginFormContent(GOFormContent&) {}
void GOVRemove::BeginType3GlyphContent(GOType3GlyphContent&) {}
void GOVRemove::BeginTilingPatternContent(GOTilingPatternContent&) {}
void GOVRemove::BeginForm(GOForm&) {}
void GOVRemove::VisitClippingGroup(GOClippingGroup&) {}
void GOVRemove::VisitTextClippingGroup(GOTextClippingGroup&) {}
void GOVRemove::BeginType3Font(GOType3FontResource&) {}

void GOVRemove::VisitObject(GOObject& object) { Route(object, &GOVRemove::RemoveObject); }
void GOVRemove::VisitOCGroup(GOOCGroup& group) { Route(group, &GOVRemove::RemoveOCGroup); }
void GOVRemove::VisitAnnotation(GOAnnotation& annotation) {
  // Without this test a removal that overrides RemoveObject would get selected annotations too,
  // because RemoveAnnotation leads there.
  if (GetProcessingStrategy().AcceptsTypes(GOVKinds::kAnnotation)) Route(annotation, &GOVRemove::RemoveAnnotation);
}
void GOVRemove::VisitContentElement(GOContentObject& object) { Route(object, &GOVRemove::RemoveContentElement); }
void GOVRemove::VisitMark(GOMark& mark) { Route(mark, &GOVRemove::RemoveMark); }
void GOVRemove::VisitInlinePS(GOInlinePS& object) { Route(object, &GOVRemove::RemoveInlinePS); }
// There is no Remove operation for unknown objects, so they are routed as plain content objects
// and end in RemoveContentElement, without an area.
void GOVRemove::VisitUnknownObject(GOUnknownObject& object) { VisitContentElement(object); }
void GOVRemove::VisitSubPath(GOSubPath& path) { Route(path, &GOVRemove::RemoveSubPath); }
void GOVRemove::VisitElement(GOElement& element) { Route(element, &GOVRemove::RemoveElement); }
void GOVRemove::VisitPath(GOPath& path) { Route(path, &GOVRemove::RemovePath); }
void GOVRemove::VisitText(GOText& text) { Route(text, &GOVRemove::RemoveText); }
void GOVRemove::VisitShading(GOShading& shading) { Route(shading, &GOVRemove::RemoveShading); }
void GOVRemove::VisitInlineImage(GOInlineImage& image) { Route(image, &GOVRemove::RemoveInlineImage); }
void GOVRemove::VisitXObject(GOXObject& object) { Route(object, &GOVRemove::RemoveXObject); }
void GOVRemove::VisitImage(GOImage& image) { Route(image, &GOVRemove::RemoveImage); }
void GOVRemove::VisitPSXObject(GOPSXObject& object) { Route(object, &GOVRemove::RemovePSXObject); }
void GOVRemove::VisitClippingObject(GOClippingObject& clip) { Route(clip, &GOVRemove::RemoveClippingObject); }
void GOVRemove::VisitClipPath(GOClipPath& path) { Route(path, &GOVRemove::RemoveClipPath); }
void GOVRemove::VisitClipText(GOClipText& text) { Route(text, &GOVRemove::RemoveClipText); }
void GOVRemove::VisitResource(GOResource& resource) { Route(resource, &GOVRemove::RemoveResource); }
void GOVRemove::VisitColorSpace(GOColorSpaceResource& space) { Route(space, &GOVRemove::RemoveColorSpace); }
void GOVRemove::VisitExtGState(GOExtGStateResource& resource) { Route(resource, &GOVRemove::RemoveExtGState); }
void GOVRemove::VisitProperties(GOPropertiesResource& resource) { Route(resource, &GOVRemove::RemoveProperties); }
void GOVRemove::VisitShadingResource(GOShadingResource& resource) {
  Route(resource, &GOVRemove::RemoveShadingResource);
}
void GOVRemove::VisitXObjectResource(GOXObjectResource& resource) {
  Route(resource, &GOVRemove::RemoveXObjectResource);
}
void GOVRemove::VisitFormResource(GOFormResource& resource) { Route(resource, &GOVRemove::RemoveFormResource); }
void GOVRemove::VisitImageResource(GOImageResource& resource) { Route(resource, &GOVRemove::RemoveImageResource); }
void GOVRemove::VisitFont(GOFontResource& font) { Route(font, &GOVRemove::RemoveFont); }
void GOVRemove::VisitMMFont(GOMMFontResource& font) { Route(font, &GOVRemove::RemoveMMFont); }
void GOVRemove::VisitTrueTypeFont(GOTrueTypeFontResource& font) { Route(font, &GOVRemove::RemoveTrueTypeFont); }
void GOVRemove::VisitType0Font(GOType0FontResource& font) { Route(font, &GOVRemove::RemoveType0Font); }
void GOVRemove::VisitType1Font(GOType1FontResource& font) { Route(font, &GOVRemove::RemoveType1Font); }
void GOVRemove::EndPage(GOPage& page) { Route(page, &GOVRemove::RemovePage); }
void GOVRemove::EndContent(GOContent& content) { Route(content, &GOVRemove::RemoveContent); }
void GOVRemove::EndPageContent(GOPageContent& content) { Route(content, &GOVRemove::RemovePageContent); }
void GOVRemove::EndFormContent(GOFormContent& content) { Route(content, &GOVRemove::RemoveFormContent); }
void GOVRemove::EndType3GlyphContent(GOType3GlyphContent& content) {
  Route(content, &GOVRemove::RemoveType3GlyphContent);
}
void GOVRemove::EndTilingPatternContent(GOTilingPatternContent& content) {
  Route(content, &GOVRemove::RemoveTilingPatternContent);
}
// A form is an element, so its box can be logged. It is measured here, at the closing, and not
// when the form was opened.
void GOVRemove::EndForm(GOForm& form) { Route(form, &GOVRemove::RemoveForm); }
void GOVRemove::EndClippingGroup(GOClippingGroup& group) { Route(group, &GOVRemove::RemoveClippingGroup); }
void GOVRemove::EndTextClippingGroup(GOTextClippingGroup& group) { Route(group, &GOVRemove::RemoveTextClippingGroup); }
void GOVRemove::EndType3Font(GOType3FontResource& font) { Route(font, &GOVRemove::RemoveType3Font); }

// With no override, a chain ends in kUnchanged and Route logs nothing. A Type 1 font, for example,
// goes through RemoveFont and RemoveResource to RemoveObject.
GOVEdit::Result GOVRemove::RemoveOCGroup(GOOCGroup& group) { return RemoveObject(group); }
GOVEdit::Result GOVRemove::RemovePage(GOPage& page) { return RemoveObject(page); }
GOVEdit::Result GOVRemove::RemoveAnnotation(GOAnnotation& annotation) { return RemoveObject(annotation); }
GOVEdit::Result GOVRemove::RemoveContent(GOContent& content) { return RemoveObject(content); }
GOVEdit::Result GOVRemove::RemoveResource(GOResource& resource) { return RemoveObject(resource); }
GOVEdit::Result GOVRemove::RemovePageContent(GOPageContent& content) { return RemoveContent(content); }
GOVEdit::Result GOVRemove::RemoveFormContent(GOFormContent& content) { return RemoveContent(content); }
GOVEdit::Result GOVRemove::RemoveType3GlyphContent(GOType3GlyphContent& content) { return RemoveContent(content); }
GOVEdit::Result GOVRemove::RemoveTilingPatternContent(GOTilingPatternContent& content) {
  return RemoveContent(content);
}
// RemoveContentElement does not lead to RemoveObject, so a removal that overrides only
// RemoveObject gets pages and resources but no elements.
GOVEdit::Result GOVRemove::RemoveElement(GOElement& element) { return RemoveContentElement(element); }
// Skips RemoveXObject and RemoveElement: a removal that overrides one of those gets images but not
// forms.
GOVEdit::Result GOVRemove::RemoveForm(GOForm& form) { return RemoveContentElement(form); }
GOVEdit::Result GOVRemove::RemoveMark(GOMark& mark) { return RemoveContentElement(mark); }
GOVEdit::Result GOVRemove::RemoveInlinePS(GOInlinePS& object) { return RemoveContentElement(object); }
GOVEdit::Result GOVRemove::RemovePath(GOPath& path) { return RemoveElement(path); }
GOVEdit::Result GOVRemove::RemoveText(GOText& text) { return RemoveElement(text); }
GOVEdit::Result GOVRemove::RemoveShading(GOShading& shading) { return RemoveElement(shading); }
GOVEdit::Result GOVRemove::RemoveXObject(GOXObject& object) { return RemoveElement(object); }
GOVEdit::Result GOVRemove::RemoveInlineImage(GOInlineImage& image) {
  // The named result fixes the order, which the operands of | would leave open. Both operations
  // run whatever the first returns, and kUnchanged | kChanged gives kChanged, so Route reports one
  // change even if both made one.
  const Result first = RemoveElement(image);
  return first | RemoveImageInterface(image);
}
GOVEdit::Result GOVRemove::RemoveImage(GOImage& image) {
  const Result first = RemoveXObject(image);
  return first | RemoveImageInterface(image);
}
GOVEdit::Result GOVRemove::RemovePSXObject(GOPSXObject& object) { return RemoveXObject(object); }
// Clips have a chain of their own, so overriding RemovePath or RemoveContentElement does not touch
// them.
GOVEdit::Result GOVRemove::RemoveClipPath(GOClipPath& path) { return RemoveClippingObject(path); }
GOVEdit::Result GOVRemove::RemoveClipText(GOClipText& text) { return RemoveClippingObject(text); }
GOVEdit::Result GOVRemove::RemoveClippingGroup(GOClippingGroup& group) { return RemoveClippingObject(group); }
GOVEdit::Result GOVRemove::RemoveTextClippingGroup(GOTextClippingGroup& group) { return RemoveClippingGroup(group); }
GOVEdit::Result GOVRemove::RemoveColorSpace(GOColorSpaceResource& space) { return RemoveResource(space); }
GOVEdit::Result GOVRemove::RemoveExtGState(GOExtGStateResource& resource) { return RemoveResource(resource); }
GOVEdit::Result GOVRemove::RemoveFont(GOFontResource& font) { return RemoveResource(font); }
GOVEdit::Result GOVRemove::RemoveProperties(GOPropertiesResource& resource) { return RemoveResource(resource); }
GOVEdit::Result GOVRemove::RemoveShadingResource(GOShadingResource& resource) { return RemoveResource(resource); }
GOVEdit::Result GOVRemove::RemoveXObjectResource(GOXObjectResource& resource) { return RemoveResource(resource); }
GOVEdit::Result GOVRemove::RemoveMMFont(GOMMFontResource& font) { return RemoveFont(font); }
GOVEdit::Result GOVRemove::RemoveTrueTypeFont(GOTrueTypeFontResource& font) { return RemoveFont(font); }
GOVEdit::Result GOVRemove::RemoveType0Font(GOType0FontResource& font) { return RemoveFont(font); }
GOVEdit::Result GOVRemove::RemoveType1Font(GOType1FontResource& font) { return RemoveFont(font); }
GOVEdit::Result GOVRemove::RemoveType3Font(GOType3FontResource& font) { return RemoveFont(font); }
GOVEdit::Result GOVRemove::RemoveFormResource(GOFormResource& resource) { return RemoveXObjectResource(resource); }
// The resource ends in RemoveObject, whereas the image that uses it ends in RemoveContentElement.
GOVEdit::Result GOVRemove::RemoveImageResource(GOImageResource& resource) { return RemoveXObjectResource(resource); }
