/*
 * Runs a walk over the JavaScript of one object at a time and selects the object if the walk
 * reports anything. The walks call back into this class through its private base, and both
 * callbacks do no more than raise a flag that Finds reads when the walk is over.
 */
#pragma once

#include "PDFObjectToolsLayer/content/GOJavascriptProcessor.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects the document, the pages and the annotations that carry JavaScript themselves.
class GOVSelectJavascript final : public GOVClass<GOVSelectJavascript, GOVDefaultSelect>,
                                  private GOJavascriptProcessor {
 public:
  GOVSelectJavascript() : GOVClass({.certify = GOVCertify::kMetadata, .barrier = GOVBarrier::kShares}) {}

  bool SelectDocument(GODocument& document) override { return Finds(GOProcessJavascriptInDocument, document); }
  bool SelectEndVisitDocument(GODocument& document) override { return SelectDocument(document); }
  bool SelectBeginPage(GOPage& page) override { return Finds(GOProcessJavascriptInPage, page); }
  bool SelectAnnotation(GOAnnotation& annotation) override {
    return Finds(GOProcessJavascriptInAnnotation, annotation);
  }

 private:
  template <class Object>
  bool Finds(void (*walk)(const Object&, GOJavascriptProcessor&), const Object& object) {
    // Cleared before each walk, since one flag serves every object: a hit on one page would
    // otherwise select the next objects too.
    found_ = false;
    walk(object, *this);
    return found_;
  }
  void ProcessActionEntry(const GADict&, const GInternedName&, const GADict&) override { found_ = true; }
  void ProcessJavascriptTree(const GADict&, const GInternedName&, const GADict&) override { found_ = true; }

  bool found_ = false;
};
