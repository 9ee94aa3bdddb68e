#pragma once

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/core/GOVisitor.h"

// A visitor that does nothing; what its operations throw is counted and dropped.
class TestVisitor : public GOVisitor, private GExceptionHandler {
 public:
  int failures = 0;

  void VisitClippingGroup(GOClippingGroup&) override {}
  void EndClippingGroup(GOClippingGroup&) override {}
  void VisitTextClippingGroup(GOTextClippingGroup&) override {}
  void EndTextClippingGroup(GOTextClippingGroup&) override {}
  void VisitClipPath(GOClipPath&) override {}
  void VisitClipText(GOClipText&) override {}
  void BeginContent(GOContent&) override {}
  void EndContent(GOContent&) override {}
  void VisitXObject(GOXObject&) override {}
  void BeginForm(GOForm&) override {}
  void EndForm(GOForm&) override {}
  void BeginFormContent(GOFormContent&) override {}
  void EndFormContent(GOFormContent&) override {}
  void VisitObject(GOObject&) override {}
  void VisitDocument(GODocument&) override {}
  void EndVisitDocument(GODocument&) override {}
  void BeginPage(GOPage&) override {}
  void EndPage(GOPage&) override {}
  void BeginPageContent(GOPageContent&) override {}
  void EndPageContent(GOPageContent&) override {}
  void VisitPath(GOPath&) override {}
  void VisitPSXObject(GOPSXObject&) override {}
  void VisitSubPath(GOSubPath&) override {}
  void VisitText(GOText&) override {}
  void VisitImage(GOImage&) override {}
  void VisitInlineImage(GOInlineImage&) override {}
  void VisitInlinePS(GOInlinePS&) override {}
  void VisitMark(GOMark&) override {}
  void VisitShading(GOShading&) override {}
  void BeginType3GlyphContent(GOType3GlyphContent&) override {}
  void EndType3GlyphContent(GOType3GlyphContent&) override {}
  void VisitResource(GOResource&) override {}
  void VisitColorSpace(GOColorSpaceResource&) override {}
  void VisitExtGState(GOExtGStateResource&) override {}
  void VisitFont(GOFontResource&) override {}
  void VisitMMFont(GOMMFontResource&) override {}
  void VisitTrueTypeFont(GOTrueTypeFontResource&) override {}
  void VisitType0Font(GOType0FontResource&) override {}
  void VisitType1Font(GOType1FontResource&) override {}
  void BeginType3Font(GOType3FontResource&) override {}
  void EndType3Font(GOType3FontResource&) override {}
  void VisitProperties(GOPropertiesResource&) override {}
  void VisitShadingResource(GOShadingResource&) override {}
  void VisitXObjectResource(GOXObjectResource&) override {}
  void VisitFormResource(GOFormResource&) override {}
  void VisitImageResource(GOImageResource&) override {}
  void BeginTilingPatternContent(GOTilingPatternContent&) override {}
  void EndTilingPatternContent(GOTilingPatternContent&) override {}
  void VisitAnnotation(GOAnnotation&) override {}
  void VisitOCGroup(GOOCGroup&) override {}
  void VisitUnknownObject(GOUnknownObject&) override {}

  // Nobody here looks into contents.
  GOProcessingStrategy& GetProcessingStrategy() override { throw GException(); }
  GExceptionHandler& GetExceptionHandler() override { return *this; }

 private:
  void HandleException(const GException&) override { ++failures; }
  void HandleMemoryException(const GMemoryException&) override { ++failures; }
  void HandleSimpleException(const GSimpleException&) override { ++failures; }
};
