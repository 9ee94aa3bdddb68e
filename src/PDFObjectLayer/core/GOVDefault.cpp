/*
 * Routes each visit one step up from a specific kind of object to a more general one, until it
 * ends in an operation that does nothing by default. The steps are virtual calls, so an override
 * at one level receives the kinds below it as well. An image, for instance, goes through
 * VisitImage, VisitXObject, VisitElement and VisitContentElement, and there reaches VisitObject
 * and then VisitMarkable. An override replaces its step: unless it calls the base version, the
 * more general operations don't hear of that object.
 */
#include "PDFObjectLayer/core/GOVDefault.h"

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/content/GOUnknownObject.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOInlinePS.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOMMFontResource.h"
#include "PDFObjectLayer/fonts/GOTrueTypeFontResource.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "PDFObjectLayer/fonts/GOType1FontResource.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageResource.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/layers/GOOCGroup.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOExtGStateResource.h"

GOVDefault::~GOVDefault() = default;

void GOVDefault::VisitDocument(GODocument& document) { VisitObject(document); }
void GOVDefault::BeginPage(GOPage& page) { VisitObject(page); }
void GOVDefault::VisitAnnotation(GOAnnotation& annotation) { VisitObject(annotation); }
void GOVDefault::VisitOCGroup(GOOCGroup& group) { VisitObject(group); }
void GOVDefault::VisitResource(GOResource& resource) { VisitObject(resource); }
// Contents go straight to VisitObject and never pass VisitContentElement, so VisitMarkable isn't
// called for them.
void GOVDefault::BeginContent(GOContent& content) { VisitObject(content); }

void GOVDefault::BeginPageContent(GOPageContent& content) { BeginContent(content); }
void GOVDefault::BeginFormContent(GOFormContent& content) { BeginContent(content); }
void GOVDefault::BeginType3GlyphContent(GOType3GlyphContent& content) { BeginContent(content); }
void GOVDefault::BeginTilingPatternContent(GOTilingPatternContent& content) { BeginContent(content); }

// Unlike the ends of pages and forms, these are passed on. A visitor that overrides just
// BeginContent and EndContent, say to push and pop a state, therefore gets a balanced pair for
// every kind of content.
void GOVDefault::EndPageContent(GOPageContent& content) { EndContent(content); }
void GOVDefault::EndFormContent(GOFormContent& content) { EndContent(content); }
void GOVDefault::EndType3GlyphContent(GOType3GlyphContent& content) { EndContent(content); }
void GOVDefault::EndTilingPatternContent(GOTilingPatternContent& content) { EndContent(content); }

// The one place where the two general views of an object in a content are called. VisitObject
// comes first, so what it notes about the object is there when VisitMarkable runs.
void GOVDefault::VisitContentElement(GOContentObject& object) {
  VisitObject(object);
  VisitMarkable(object);
}

void GOVDefault::VisitElement(GOElement& element) { VisitContentElement(element); }
void GOVDefault::VisitClippingObject(GOClippingObject& clip) { VisitContentElement(clip); }
void GOVDefault::VisitSubPath(GOSubPath& path) { VisitContentElement(path); }
void GOVDefault::VisitInlinePS(GOInlinePS& object) { VisitContentElement(object); }
void GOVDefault::VisitMark(GOMark& mark) { VisitContentElement(mark); }
void GOVDefault::VisitUnknownObject(GOUnknownObject& object) { VisitContentElement(object); }

// The shape is reported before the chain of general operations starts. An override of VisitPath
// that doesn't call this one silences VisitPathBase as well as VisitElement.
void GOVDefault::VisitPath(GOPath& path) {
  VisitPathBase(path);
  VisitElement(path);
}

void GOVDefault::VisitText(GOText& text) {
  VisitTextBase(text);
  VisitElement(text);
}

void GOVDefault::VisitInlineImage(GOInlineImage& image) { VisitElement(image); }
void GOVDefault::VisitShading(GOShading& shading) { VisitElement(shading); }
void GOVDefault::VisitXObject(GOXObject& object) { VisitElement(object); }

void GOVDefault::VisitImage(GOImage& image) { VisitXObject(image); }
void GOVDefault::VisitPSXObject(GOPSXObject& object) { VisitXObject(object); }
// A form counts as an element once, at its beginning; EndForm adds no second call.
void GOVDefault::BeginForm(GOForm& form) { VisitXObject(form); }

// Shares VisitPathBase with painted paths but then turns to VisitClippingObject, so a visitor that
// overrides VisitElement isn't shown clip paths.
void GOVDefault::VisitClipPath(GOClipPath& path) {
  VisitPathBase(path);
  VisitClippingObject(path);
}

void GOVDefault::VisitClipText(GOClipText& text) {
  VisitTextBase(text);
  VisitClippingObject(text);
}

void GOVDefault::VisitClippingGroup(GOClippingGroup& group) { VisitClippingObject(group); }

void GOVDefault::VisitTextClippingGroup(GOTextClippingGroup& group) { VisitClippingGroup(group); }

// Mirrors the beginning, which goes to VisitClippingGroup, so that beginnings and ends stay paired
// for who overrides only those of the plain group.
void GOVDefault::EndTextClippingGroup(GOTextClippingGroup& group) { EndClippingGroup(group); }

// Resources climb through VisitResource to VisitObject, apart from what is placed in a content:
// VisitImageResource ends up in VisitXObjectResource, not in VisitXObject.
void GOVDefault::VisitColorSpace(GOColorSpaceResource& space) { VisitResource(space); }
void GOVDefault::VisitExtGState(GOExtGStateResource& state) { VisitResource(state); }
void GOVDefault::VisitFont(GOFontResource& font) { VisitResource(font); }
void GOVDefault::VisitProperties(GOPropertiesResource& properties) { VisitResource(properties); }
void GOVDefault::VisitShadingResource(GOShadingResource& shading) { VisitResource(shading); }
void GOVDefault::VisitXObjectResource(GOXObjectResource& object) { VisitResource(object); }

void GOVDefault::VisitMMFont(GOMMFontResource& font) { VisitFont(font); }
void GOVDefault::VisitTrueTypeFont(GOTrueTypeFontResource& font) { VisitFont(font); }
void GOVDefault::VisitType0Font(GOType0FontResource& font) { VisitFont(font); }
void GOVDefault::VisitType1Font(GOType1FontResource& font) { VisitFont(font); }
// VisitFont hears of a Type 3 font here, before EndType3Font, and not again at the end.
void GOVDefault::BeginType3Font(GOType3FontResource& font) { VisitFont(font); }

void GOVDefault::VisitFormResource(GOFormResource& form) { VisitXObjectResource(form); }
void GOVDefault::VisitImageResource(GOImageResource& image) { VisitXObjectResource(image); }
