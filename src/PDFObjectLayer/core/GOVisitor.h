#pragma once

#include <type_traits>

class GExceptionHandler;
class GOProcessingStrategy;

class GOAnnotation;
class GOClipPath;
class GOClipText;
class GOClippingGroup;
class GOColorSpaceResource;
class GOContent;
class GODocument;
class GOExtGStateResource;
class GOFontResource;
class GOForm;
class GOFormContent;
class GOFormResource;
class GOImage;
class GOImageResource;
class GOInlineImage;
class GOInlinePS;
class GOMMFontResource;
class GOMark;
class GOOCGroup;
class GOObject;
class GOPSXObject;
class GOPage;
class GOPageContent;
class GOPath;
class GOPropertiesResource;
class GOResource;
class GOShading;
class GOShadingResource;
class GOSubPath;
class GOText;
class GOTextClippingGroup;
class GOTilingPatternContent;
class GOTrueTypeFontResource;
class GOType0FontResource;
class GOType1FontResource;
class GOType3FontResource;
class GOType3GlyphContent;
class GOUnknownObject;
class GOXObject;
class GOXObjectResource;

// What walks a document: every check, fix and selector. An object calls the operation of its class from Accept; one
// that holds others calls a pair around them.
class GOVisitor {
 public:
  virtual ~GOVisitor();

  virtual void VisitClippingGroup(GOClippingGroup& group) = 0;
  virtual void EndClippingGroup(GOClippingGroup& group) = 0;
  virtual void VisitTextClippingGroup(GOTextClippingGroup& group) = 0;
  virtual void EndTextClippingGroup(GOTextClippingGroup& group) = 0;
  virtual void VisitClipPath(GOClipPath& path) = 0;
  virtual void VisitClipText(GOClipText& text) = 0;
  virtual void BeginContent(GOContent& content) = 0;  // of an appearance or a soft mask
  virtual void EndContent(GOContent& content) = 0;
  virtual void VisitXObject(GOXObject& object) = 0;
  virtual void BeginForm(GOForm& form) = 0;
  virtual void EndForm(GOForm& form) = 0;
  virtual void BeginFormContent(GOFormContent& content) = 0;
  virtual void EndFormContent(GOFormContent& content) = 0;
  virtual void VisitObject(GOObject& object) = 0;  // bookmarks and form fields
  virtual void VisitDocument(GODocument& document) = 0;
  virtual void EndVisitDocument(GODocument& document) = 0;
  virtual void BeginPage(GOPage& page) = 0;
  virtual void EndPage(GOPage& page) = 0;
  virtual void BeginPageContent(GOPageContent& content) = 0;
  virtual void EndPageContent(GOPageContent& content) = 0;
  virtual void VisitPath(GOPath& path) = 0;
  virtual void VisitPSXObject(GOPSXObject& object) = 0;
  virtual void VisitSubPath(GOSubPath& path) = 0;
  virtual void VisitText(GOText& text) = 0;
  virtual void VisitImage(GOImage& image) = 0;
  virtual void VisitInlineImage(GOInlineImage& image) = 0;
  virtual void VisitInlinePS(GOInlinePS& object) = 0;
  virtual void VisitMark(GOMark& mark) = 0;
  virtual void VisitShading(GOShading& shading) = 0;
  virtual void BeginType3GlyphContent(GOType3GlyphContent& content) = 0;
  virtual void EndType3GlyphContent(GOType3GlyphContent& content) = 0;
  virtual void VisitResource(GOResource& resource) = 0;  // what the operations of single kinds fall back to
  virtual void VisitColorSpace(GOColorSpaceResource& space) = 0;
  virtual void VisitExtGState(GOExtGStateResource& state) = 0;
  virtual void VisitFont(GOFontResource& font) = 0;
  virtual void VisitMMFont(GOMMFontResource& font) = 0;
  virtual void VisitTrueTypeFont(GOTrueTypeFontResource& font) = 0;
  virtual void VisitType0Font(GOType0FontResource& font) = 0;
  virtual void VisitType1Font(GOType1FontResource& font) = 0;
  virtual void BeginType3Font(GOType3FontResource& font) = 0;
  virtual void EndType3Font(GOType3FontResource& font) = 0;
  virtual void VisitProperties(GOPropertiesResource& properties) = 0;
  virtual void VisitShadingResource(GOShadingResource& shading) = 0;
  virtual void VisitXObjectResource(GOXObjectResource& object) = 0;
  virtual void VisitFormResource(GOFormResource& form) = 0;
  virtual void VisitImageResource(GOImageResource& image) = 0;
  virtual void BeginTilingPatternContent(GOTilingPatternContent& content) = 0;
  virtual void EndTilingPatternContent(GOTilingPatternContent& content) = 0;
  virtual void VisitAnnotation(GOAnnotation& annotation) = 0;
  virtual void VisitOCGroup(GOOCGroup& group) = 0;
  virtual void VisitUnknownObject(GOUnknownObject& object) = 0;

  // Whether it is of no use to show it a part of a content that could not be read to its end: whoever changes contents
  // would change what is never written.
  virtual bool NeedsWholeContents() const { return false; }

  // How objects are to lead the walk.
  virtual GOProcessingStrategy& GetProcessingStrategy() = 0;
  // Deals with what the visits throw.
  virtual GExceptionHandler& GetExceptionHandler() = 0;

  // Runs one visit: a GException goes to the exception handler, and the walk goes on unless that throws.
  template <class Visit>
  void Guard(Visit&& visit) {
    try {
      visit();
    } catch (...) {
      HandleException();
    }
  }

 private:
  void HandleException();
};
