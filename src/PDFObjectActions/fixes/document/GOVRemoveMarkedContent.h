#pragma once

#include "PDFObjectActions/support/layers/GOVOtherMarks.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Takes objects out of the marked content in which they stand, but for their layers, and deletes marked points. The
// structure of a document goes when all of its pages have lost what belonged to it.
class GOVRemoveMarkedContent final : public GOVClass<GOVRemoveMarkedContent, GOVDefaultChange> {
 public:
  GOVRemoveMarkedContent();
  void ExpandInto(GOVisitorList& list) const override;
  Result ChangeContentElement(GOContentObject& object) override;
  Result ChangeClippingGroup(GOClippingGroup&) override { return kUnchanged; }
  Result ChangeMark(GOMark& mark) override;
  void BeforePage() override { ++work_->pages; }
  Result ChangeEndVisitDocument(GODocument& document) override;

 private:
  static inline const GText kName{492470, "Remove marked content"};
  static inline const GText kFinding{4308457, "Removed marked content"};
  static inline const GText kReadout{308457, "Removed marked content"};

  struct Work {
    GOVOtherMarks marks;
    std::int32_t pages = 0;
    bool removed = false;
  };
  GOVWork<Work> work_;
};
