#pragma once

#include <optional>
#include <unordered_set>
#include <vector>

#include "PDFObjectActions/support/bounds/GOVRectGrid.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// For one pass over one page: finds the next runs of elements that one image each can stand for, at the place of the
// first of them, without changing how they stack with what is kept. Text is always kept, and so is what was added last.
// It selects nothing: an image shows one run at a time.
class GOVSelectForSandwich final : public GOVClass<GOVSelectForSandwich, GOVDefaultSelect> {
 public:
  using Elements = std::unordered_set<const GOElement*>;
  struct Run {
    std::vector<GOElement*> elements;
    std::vector<GOForm*> forms;   // those that hold them, at any depth
    std::vector<GRect> boxes;     // what shows of them inside the media box, in the page's user space
    GOElement* anchor = nullptr;  // the first of them, or the group that it lies in
    GMatrix anchorMatrix;         // the way from the displayed page into the anchor's content

    // The bounds of the boxes. Where most of them is blank they come in parts, between which lies at least `gap`.
    std::vector<GRect> GetBounds(double gap) const;
  };

  // `overprints`: what should overprint still does. `hidden`, which is borrowed, are neither selected nor in the way.
  GOVSelectForSandwich(bool keepLineArt, bool overprints, const Elements& hidden);

  // Each lies in a content of its own, so that all can be replaced before the next pass.
  const std::vector<Run>& GetRuns() const { return runs_; }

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
    GOForm* form = nullptr;
    std::size_t runs = 0;  // with the last that it holds something of
  };

  // Tries the content of a group, as a part of the outer one's pass.
  GOVSelectForSandwich(const GOVSelectForSandwich& outer, const SandwichScope& scope);

  std::optional<GRect> GetClippedBounds(const GOElement& element) const;
  bool CanJoin(const GOElement& element, const std::optional<GRect>& bounds) const;
  bool CanSelectFormWhole(GOForm& form, const SandwichScope& scope) const;
  void Keep(const GRect& bounds);
  void SetAnchor(GOElement& element);
  void AddRunBoxes(const GOElement& element, const GRect& bounds);

  bool keepLineArt_, overprints_;
  const Elements& hidden_;
  const GOVSelectForSandwich* pass_ = nullptr;  // of a trial: the selector that knows what is kept
  std::vector<SandwichScope> scopes_;
  std::vector<GRect> kept_;
  std::size_t keptBeforeRun_ = 0;
  GOVRectGrid keptGrid_;
  bool allSelected_ = true;
  Run run_;  // the one that is being gathered
  std::vector<Run> runs_;
};
