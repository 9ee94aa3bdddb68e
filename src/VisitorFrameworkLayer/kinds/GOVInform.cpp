/*
 * Turns the visits of a walk into Inform calls and passes each from the specific kind to the more
 * general ones. A Visit, Begin or End operation tests the selection once and calls its Inform
 * counterpart. The defaults below then call one another virtually, so a subclass that overrides
 * one level also gets the kinds beneath it. An override that does not call its base version ends
 * the chain there, and the more general operations are not reached.
 */
#include "VisitorFrameworkLayer/kinds/GOVInform.h"

#include "VisitorFrameworkLayer/kinds/GOVObjects.h"

// The gate plays no part in the body, so the selection is the only condition tested here.
#define GOV_ROUTE(visit, name, Type, gate)         \
  void GOVInform::visit(Type& object) {            \
    if (object.IsSelected()) Inform##name(object); \
  }
// Opening and closing test the selection separately, so state kept between the two must not rely
// on getting both.
GOV_OPENING_OPERATIONS(GOV_ROUTE)
GOV_CLOSING_OPERATIONS(GOV_ROUTE)
#undef GOV_ROUTE

void GOVInform::InformDocument(GODocument& document) { InformObject(document); }
void GOVInform::InformOCGroup(GOOCGroup& group) { InformObject(group); }
void GOVInform::InformBeginPage(GOPage& page) { InformObject(page); }
void GOVInform::InformAnnotation(GOAnnotation& annotation) { InformObject(annotation); }
void GOVInform::InformBeginContent(GOContent& content) { InformObject(content); }
void GOVInform::InformResource(GOResource& resource) { InformObject(resource); }
void GOVInform::InformBeginPageContent(GOPageContent& content) { InformBeginContent(content); }
void GOVInform::InformBeginFormContent(GOFormContent& content) { InformBeginContent(content); }
void GOVInform::InformBeginType3GlyphContent(GOType3GlyphContent& content) { InformBeginContent(content); }
void GOVInform::InformBeginTilingPatternContent(GOTilingPatternContent& content) { InformBeginContent(content); }
void GOVInform::InformContentElement(GOContentObject& object) {
  InformObject(object);
  InformMarkable(object);
}
void GOVInform::InformElement(GOElement& element) { InformContentElement(element); }
void GOVInform::InformSubPath(GOSubPath& path) { InformContentElement(path); }
void GOVInform::InformMark(GOMark& mark) { InformContentElement(mark); }
void GOVInform::InformInlinePS(GOInlinePS& object) { InformContentElement(object); }
// Clipping objects go on to InformContentElement, whereas CheckClippingObject of GOVCheck leads
// nowhere. An override of InformObject therefore gets clip paths and clip texts as well.
void GOVInform::InformClippingObject(GOClippingObject& clip) { InformContentElement(clip); }
void GOVInform::InformUnknownObject(GOUnknownObject& object) { InformContentElement(object); }
void GOVInform::InformShading(GOShading& shading) { InformElement(shading); }
void GOVInform::InformXObject(GOXObject& object) { InformElement(object); }
// By default a path passes InformElement, InformContentElement, InformObject and InformMarkable
// before it comes to InformPathBase. Clip paths end there too, so that is the one to override for
// both.
void GOVInform::InformPath(GOPath& path) {
  InformElement(path);
  InformPathBase(path);
}
void GOVInform::InformText(GOText& text) {
  InformElement(text);
  InformTextBase(text);
}
void GOVInform::InformInlineImage(GOInlineImage& image) {
  InformElement(image);
  InformImageInterface(image);
}
// Unlike an inline image, this one passes InformXObject on its way to InformElement.
// InformImageInterface is where the two kinds meet.
void GOVInform::InformImage(GOImage& image) {
  InformXObject(image);
  InformImageInterface(image);
}
void GOVInform::InformBeginForm(GOForm& form) { InformXObject(form); }
void GOVInform::InformPSXObject(GOPSXObject& object) { InformXObject(object); }
void GOVInform::InformClipPath(GOClipPath& path) {
  InformClippingObject(path);
  InformPathBase(path);
}
void GOVInform::InformClipText(GOClipText& text) {
  InformClippingObject(text);
  InformTextBase(text);
}
void GOVInform::InformClippingGroup(GOClippingGroup& group) { InformClippingObject(group); }
void GOVInform::InformTextClippingGroup(GOTextClippingGroup& group) { InformClippingGroup(group); }
void GOVInform::InformColorSpace(GOColorSpaceResource& space) { InformResource(space); }
void GOVInform::InformExtGState(GOExtGStateResource& resource) { InformResource(resource); }
void GOVInform::InformFont(GOFontResource& font) { InformResource(font); }
void GOVInform::InformProperties(GOPropertiesResource& resource) { InformResource(resource); }
void GOVInform::InformShadingResource(GOShadingResource& resource) { InformResource(resource); }
void GOVInform::InformXObjectResource(GOXObjectResource& resource) { InformResource(resource); }
void GOVInform::InformMMFont(GOMMFontResource& font) { InformFont(font); }
void GOVInform::InformTrueTypeFont(GOTrueTypeFontResource& font) { InformFont(font); }
void GOVInform::InformType0Font(GOType0FontResource& font) { InformFont(font); }
void GOVInform::InformType1Font(GOType1FontResource& font) { InformFont(font); }
void GOVInform::InformBeginType3Font(GOType3FontResource& font) { InformFont(font); }
void GOVInform::InformFormResource(GOFormResource& resource) { InformXObjectResource(resource); }
void GOVInform::InformImageResource(GOImageResource& resource) { InformXObjectResource(resource); }
// The closing chain stops at InformEndContent and does not go on to InformObject, so a content
// reaches InformObject only at its opening.
void GOVInform::InformEndPageContent(GOPageContent& content) { InformEndContent(content); }
void GOVInform::InformEndFormContent(GOFormContent& content) { InformEndContent(content); }
void GOVInform::InformEndType3GlyphContent(GOType3GlyphContent& content) { InformEndContent(content); }
void GOVInform::InformEndTilingPatternContent(GOTilingPatternContent& content) { InformEndContent(content); }
void GOVInform::InformEndTextClippingGroup(GOTextClippingGroup& group) { InformEndClippingGroup(group); }
