/*
 * Starts one of three walks, for a document, a page or an annotation, and receives what it finds
 * through the callbacks of the private base GOJavascriptProcessor. The callbacks edit the
 * dictionaries and set removed_, which Remove turns into the result. rests_ is shared by the walks
 * of a run and reset in EndRun.
 */
#pragma once

#include "PDFObjectLayer/document/GOActionChain.h"
#include "PDFObjectToolsLayer/content/GOJavascriptProcessor.h"
#include "VisitorFrameworkLayer/base/GOVWork.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Removes the scripts of the document, its pages and its annotations. Other actions that lead to one stay: a link still
// leads where it did.
class GOVChangeRemoveJavascript final : public GOVClass<GOVChangeRemoveJavascript, GOVDefaultChange>,
                                        private GOJavascriptProcessor {
 public:
  GOVChangeRemoveJavascript();
  Result ChangeDocument(GODocument& document) override { return Remove(GOProcessJavascriptInDocument, document); }
  Result ChangeBeginPage(GOPage& page) override { return Remove(GOProcessJavascriptInPage, page); }
  Result ChangeAnnotation(GOAnnotation& annotation) override {
    return Remove(GOProcessJavascriptInAnnotation, annotation);
  }
  void EndRun() override { rests_.Reset(); }
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  // removed_ is cleared before the walk and read after it, so the result speaks of this one object
  // and not of those before it.
  template <class Object>
  Result Remove(void (*walk)(const Object&, GOJavascriptProcessor&), const Object& object) {
    removed_ = false;
    walk(object, *this);
    return Changed(removed_);
  }
  void ProcessActionEntry(const GADict& container, const GInternedName& key, const GADict& action) override;
  // The whole tree goes by its key, without a look at single scripts.
  void ProcessJavascriptTree(const GADict& names, const GInternedName& key, const GADict&) override {
    names.Remove(key);
    removed_ = true;
  }

  static inline const GText kName{492871, "Remove Javascript"};
  static inline const GText kFinding{4308523, "Removed JavaScript"};
  static inline const GText kReadout{308523, "Removed JavaScript"};

  bool removed_ = false;
  GOVWork<GOActionRests> rests_;
};
