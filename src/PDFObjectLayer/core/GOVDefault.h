#pragma once

#include "PDFObjectLayer/core/GOVisitor.h"

class GOClippingObject;
class GOContentObject;
class GOElement;
class GOMarkable;
class GOPathBase;
class GOTextBase;

// The base of all visitors but the content generator. Each operation passes its object on to that of the next more
// general kind, so a visitor overrides only the level it cares about: VisitElement for all that is painted, VisitObject
// for everything. The ends of pages, forms, contents, groups and fonts lead nowhere.
class GOVDefault : public GOVisitor {
 public:
  ~GOVDefault() override;

  void VisitObject(GOObject&) override {}

  // To VisitObject.
  void VisitDocument(GODocument& document) override;
  void EndVisitDocument(GODocument&) override {}
  void BeginPage(GOPage& page) override;
  void EndPage(GOPage&) override {}
  void VisitAnnotation(GOAnnotation& annotation) override;
  void VisitOCGroup(GOOCGroup& group) override;
  void VisitResource(GOResource& resource) override;
  void BeginContent(GOContent& content) override;
  void EndContent(GOContent&) override {}

  // To BeginContent and EndContent.
  void BeginPageContent(GOPageContent& content) override;
  void EndPageContent(GOPageContent& content) override;
  void BeginFormContent(GOFormContent& content) override;
  void EndFormContent(GOFormContent& content) override;
  void BeginType3GlyphContent(GOType3GlyphContent& content) override;
  void EndType3GlyphContent(GOType3GlyphContent& content) override;
  void BeginTilingPatternContent(GOTilingPatternContent& content) override;
  void EndTilingPatternContent(GOTilingPatternContent& content) override;

  // Whatever stands in a content: to VisitObject, then VisitMarkable.
  virtual void VisitContentElement(GOContentObject& object);
  virtual void VisitMarkable(GOMarkable&) {}

  // To VisitContentElement.
  virtual void VisitElement(GOElement& element);
  virtual void VisitClippingObject(GOClippingObject& clip);
  void VisitSubPath(GOSubPath& path) override;
  void VisitInlinePS(GOInlinePS& object) override;
  void VisitMark(GOMark& mark) override;
  void VisitUnknownObject(GOUnknownObject& object) override;

  // The shape of a path or a text, painted or clipping; these come before VisitElement and VisitClippingObject.
  virtual void VisitPathBase(GOPathBase&) {}
  virtual void VisitTextBase(GOTextBase&) {}

  // To VisitElement.
  void VisitPath(GOPath& path) override;
  void VisitText(GOText& text) override;
  void VisitInlineImage(GOInlineImage& image) override;
  void VisitShading(GOShading& shading) override;
  void VisitXObject(GOXObject& object) override;

  // To VisitXObject.
  void VisitImage(GOImage& image) override;
  void VisitPSXObject(GOPSXObject& object) override;
  void BeginForm(GOForm& form) override;
  void EndForm(GOForm&) override {}

  // To VisitClippingObject; those of a group of texts go to those of a plain group.
  void VisitClipPath(GOClipPath& path) override;
  void VisitClipText(GOClipText& text) override;
  void VisitClippingGroup(GOClippingGroup& group) override;
  void EndClippingGroup(GOClippingGroup&) override {}
  void VisitTextClippingGroup(GOTextClippingGroup& group) override;
  void EndTextClippingGroup(GOTextClippingGroup& group) override;

  // To VisitResource.
  void VisitColorSpace(GOColorSpaceResource& space) override;
  void VisitExtGState(GOExtGStateResource& state) override;
  void VisitFont(GOFontResource& font) override;
  void VisitProperties(GOPropertiesResource& properties) override;
  void VisitShadingResource(GOShadingResource& shading) override;
  void VisitXObjectResource(GOXObjectResource& object) override;

  // To VisitFont.
  void VisitMMFont(GOMMFontResource& font) override;
  void VisitTrueTypeFont(GOTrueTypeFontResource& font) override;
  void VisitType0Font(GOType0FontResource& font) override;
  void VisitType1Font(GOType1FontResource& font) override;
  void BeginType3Font(GOType3FontResource& font) override;
  void EndType3Font(GOType3FontResource&) override {}

  // To VisitXObjectResource.
  void VisitFormResource(GOFormResource& form) override;
  void VisitImageResource(GOImageResource& image) override;
};
