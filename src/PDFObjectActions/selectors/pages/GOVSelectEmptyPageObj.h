#pragma once

#include <optional>

#include "PDFObjectActions/selectors/geometry/GOVSelectHitElement.h"
#include "PDFObjectLayer/page/GOPage.h"

// Selects the pages without any element, or without any that reaches into a page box, and all that lies on them.
// Annotations that viewers draw and form fields count as elements, texts of blanks alone and white boxes don't. A page
// that could not be read wholly is never empty.
class GOVSelectEmptyPageObj final : public GOVClass<GOVSelectEmptyPageObj, GOVDefaultSelect> {
 public:
  explicit GOVSelectEmptyPageObj(bool ignoreObjectsOutsideBox = false, GOPage::PageBoxType box = GOPage::kMediaBox);

  void ExpandInto(GOVisitorList& list) const override;
  void OnFailure() override { *isEmpty_ = false; }
  bool SelectBeginPage(GOPage& page) override;
  bool SelectElement(GOElement& element) override;
  bool SelectAnnotation(GOAnnotation& annotation) override;
  bool SelectEndPage(GOPage&) override { return *isEmpty_; }

 private:
  void Fields(GOVFields& f) override {
    f("IgnoreObjectsOutsidePageBox", 1, ignoreOutside_);
    f("PageBox", 2, box_);
  }

  static inline const GText kName{473491, "Select empty pages"};

  bool ignoreOutside_;
  GOPage::PageBoxType box_;
  GOVWork<std::optional<GOVSelectHitElement>> inBox_;
  GOVWork<bool> isEmpty_;
};
