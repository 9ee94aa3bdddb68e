#pragma once

#include <array>
#include <map>
#include <utility>

#include "PDFObjectActions/support/GOVMapClips.h"
#include "VisitorFrameworkLayer/kinds/GOVSettings.h"

// Stands before a fix that changes the selected clips of selected elements, and gives those elements clips that no
// unselected one shares. What the unselected ones are left with is no longer selected.
class GOVChangeIsolateClippaths final : public GOVClass<GOVChangeIsolateClippaths, GOVSettings> {
 public:
  GOVChangeIsolateClippaths();

  GOVFamily GetVisitorFamily() const override { return GOVFamily::kBlock; }
  void VisitElement(GOElement& element) override;
  void EndPage(GOPage&) override;
  void AfterPage() override {
    clips_.Reset();
    groups_.Reset();
  }

 private:
  using ByState = std::array<GOClipRef, 2>;  // for unselected and for selected elements

  GOClipRef IsolatedClipping(const GOClipRef& clip, bool selected);

  static inline const GText kName{474100, "Un-share selected clip paths for selected and not-selected objects"};

  GOVWork<std::map<std::uint32_t, ByState>> clips_;  // by creation number
  GOVWork<std::array<GOVMappedClips, 2>> groups_;    // the last ones, in the same way
};
