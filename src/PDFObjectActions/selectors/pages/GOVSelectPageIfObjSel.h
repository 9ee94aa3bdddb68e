#pragma once

#include <cstdint>

#include "PDFObjectActions/support/GOVObjectCount.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects a page by how many of its objects are selected, at first one or more; and all on it, unless the page alone is
// asked for. Sub-paths count only where their path does not.
class GOVSelectPageIfObjSel final : public GOVClass<GOVSelectPageIfObjSel, GOVDefaultSelect>,
                                    public GOVLearnsFromSubPaths {
 public:
  explicit GOVSelectPageIfObjSel(bool pageObjectOnly = false);

  std::int32_t GetSelectionInputs() const override { return 1; }
  void OnFailure() override { count_->Fail(); }
  bool SelectBeginPage(GOPage& page) override;
  bool SelectContentElement(GOContentObject& object) override;
  bool SelectSubPath(GOSubPath& path) override;
  bool SelectEndPage(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{493050, "Select page if content is selected"};

  bool pageObjectOnly_;
  std::int32_t operator_ = GComparatorBase::GreaterOrEqual;
  std::int32_t reference_ = 1;
  GOVWork<GOVObjectCount> count_;
};

// Selects all that lies on a selected page.
class GOVSelectObjIfPageSel final : public GOVClass<GOVSelectObjIfPageSel, GOVPageAnswer> {
 public:
  GOVSelectObjIfPageSel();

  std::int32_t GetSelectionInputs() const override { return 1; }
  bool Judge(GOPage& page) override;

 private:
  static inline const GText kName{493055, "Select objects if page is selected"};
};
