#pragma once

#include <optional>
#include <unordered_set>
#include <vector>

#include "PDFObjectActions/support/bounds/GOVRectGrid.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// For one pass over one page: selects the next run of elements that one image can stand for, at the place of the first
// of them, without changing how they stack with what is kept. Text is always kept, and so is what was added last.
class GOVSelectForSandwich final : public GOVClass<GOVSelectForSandwich, GOVDefaultSelect> {
 public:
  using Elements = std::unordered_set<const GOElement*>;

  // `overprints`: what should overprint still does. `hidden`, which is borrowed, are neither selected nor in the way.
  GOVSelectForSandwich(bool keepLineArt, bool overprints, const Elements& hidden);

  const std::vector<GOElement*>& GetRun() const { return run_; }
  // The bounds of what shows of the run inside the media box, in the page's user space. Where most of them is blank
  // they come in parts, between which lies at least `gap`.
  std::vector<GRect> GetRunBounds(double gap) const;
  // The first of the run, or the group that it lies in; and the way from the displayed page into its content.
  GOElement* GetAnchor() const { return anchor_; }
  const GMatrix& GetAnchorMatrix() const { return anchorMatrix_; }

  bool SelectBeginPage(GOPage& page) override;
  bool SelectBeginForm(GOForm& form) override;
  bool SelectEndForm(GOForm&) override;
  bool SelectEndContent(GOContent& content) override;
  bool SelectElement(GOElement& element) override;

 private:
  enum Mode { kKeep, kTest, kSelectAll };
  struct SandwichScope {
    bool isolated;
    std::optional<GRect> bounds;
    Mode mode;
  };
  struct Kept {
    GRect bounds;
    bool afterStart;
  };

  // Tries the content of a group, as a part of the outer one's pass.
  GOVSelectForSandwich(const GOVSelectForSandwich& outer, const SandwichScope& scope);

  std::optional<GRect> GetClippedBounds(const GOElement& element) const;
  bool CanJoin(const GOElement& element, const std::optional<GRect>& bounds) const;
  bool CanSelectFormWhole(GOForm& form, const SandwichScope& scope) const;
  void SetAnchor(GOElement& element);
  void AddRunBoxes(const GOElement& element, const GRect& bounds);

  bool keepLineArt_, overprints_;
  const Elements& hidden_;
  const GOVSelectForSandwich* pass_ = nullptr;  // of a trial: the selector that knows what is kept
  std::vector<SandwichScope> scopes_;
  std::vector<Kept> kept_;
  GOVRectGrid keptGrid_;
  bool allSelected_ = true;
  bool finished_ = false;  // an image in the anchor's content could not show what comes after that
  std::vector<GOElement*> run_;
  std::vector<GRect> runBoxes_;
  GOElement* anchor_ = nullptr;
  GMatrix anchorMatrix_;
};
