#pragma once

#include <cstdint>
#include <unordered_set>

#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects the objects whose parts are selected: the path of a sub-path, and what paints with a pattern, a Type 3 glyph
// or a soft mask. Never a form for its content.
class GOVSelectParentContentObject final : public GOVClass<GOVSelectParentContentObject, GOVDefaultSelect>,
                                           public GOVLearnsFromSubPaths {
 public:
  // Without `masked` not for what lies in soft masks, which change by themselves. It is not stored.
  explicit GOVSelectParentContentObject(bool masked = true)
      : GOVClass({.id = 4747, .name = kName, .certify = GOVCertify::kNothing, .barrier = GOVBarrier::kCloses}),
        masked_(masked) {}

  std::int32_t GetSelectionInputs() const override { return 1; }
  void AfterPage() override { parents_.Reset(); }
  bool SelectContentElement(GOContentObject& object) override;

 private:
  static inline const GText kName{473650, "Select parent content object"};

  bool masked_;
  GOVWork<std::unordered_set<std::uint32_t>> parents_;  // creation numbers
};

// Selects the paths and clip paths of which one sub-path is selected, or all.
class GOVSelectPathFromSubPath final : public GOVClass<GOVSelectPathFromSubPath, GOVDefaultSelect>,
                                       public GOVLearnsFromSubPaths {
 public:
  explicit GOVSelectPathFromSubPath(bool allSubPaths)
      : GOVClass({.certify = GOVCertify::kNothing}), allSubPaths_(allSubPaths) {}

  std::int32_t GetSelectionInputs() const override { return 1; }
  bool SelectSubPath(GOSubPath& path) override;
  bool SelectPathBase(GOPathBase& path) override;

 private:
  bool allSubPaths_;
  GOVWork<std::int32_t> count_;
};

// Selects the content of a tiling pattern when the object that paints with it is selected; the first such object of a
// run decides. Outside patterns it selects everything, or nothing.
class GOVSelectTilingPatternContentsFromParent final
    : public GOVClass<GOVSelectTilingPatternContentsFromParent, GOVDefaultSelect> {
 public:
  explicit GOVSelectTilingPatternContentsFromParent(bool selectOutside = true);

  std::int32_t GetSelectionInputs() const override { return 1; }
  bool SelectObject(GOObject&) override;
  bool SelectEndVisitDocument(GODocument&) override { return selectOutside_ != 0; }

 private:
  void Fields(GOVFields& f) override { f("SelectAction", 1, selectOutside_); }

  static inline const GText kName{474195, "Select tiling pattern contents according to parent object selection"};

  std::int32_t selectOutside_;
};
