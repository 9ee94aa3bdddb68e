#pragma once

#include <cstdint>
#include <unordered_set>

#include "VisitorFrameworkLayer/frame/GOVAnswers.h"
#include "pdf-core/objects/GAObject.h"

// Selects the objects whose parts are selected: the path of a sub-path, and what paints with a pattern, a Type 3 glyph
// or a soft mask. Never a form for its content.
class GOVSelectParentContentObject final : public GOVClass<GOVSelectParentContentObject, GOVDefaultSelect>,
                                           public GOVLearnsFromSubPaths {
 public:
  // Without `masked` those that must take a changed pattern or font: also inside other patterns and glyphs, but not for
  // what lies in soft masks, which change by themselves. With `joined` they come on top of what is selected, as far as
  // the entry below selects them, too. Neither is stored.
  explicit GOVSelectParentContentObject(bool masked = true, bool joined = false)
      : GOVClass({.id = 4747, .name = kName, .certify = GOVCertify::kNothing, .barrier = GOVBarrier::kCloses}),
        masked_(masked),
        joined_(joined) {}

  std::int32_t GetSelectionInputs() const override { return joined_ ? 2 : 1; }
  void AfterPage() override {
    parents_.Reset();
    drawings_.Reset();
  }
  bool SelectContentElement(GOContentObject& object) override;

 private:
  static inline const GText kName{473650, "Select parent content object"};

  void AddUsers();
  bool UsesDrawing(GOContentObject& object) const;

  bool masked_, joined_;
  GOVWork<std::unordered_set<std::uint32_t>> parents_;  // creation numbers
  GOVWork<std::unordered_set<GAObject>> drawings_;      // patterns and Type 3 fonts, for their later users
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
