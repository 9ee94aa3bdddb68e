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
  enum Mode {
    kSelectedOnly,  // each selected element gets a clip of its own
    kBothStates,    // the selected elements under a clip go on sharing one, and so do the others
  };

  explicit GOVChangeIsolateClippaths(Mode mode);

  GOVFamily GetVisitorFamily() const override { return GOVFamily::kBlock; }
  void VisitElement(GOElement& element) override;
  void EndPage(GOPage&) override;
  void AfterPage() override {
    clips_.Reset();
    groups_.Reset();
  }

 private:
  struct Uses {
    GOClipRef original;
    GOClipRef byState[2];  // for unselected and for selected elements
  };

  GOClipRef IsolatedClipping(const GOClipRef& clip, bool selected);

  static inline const GText kName{474100, "Un-share selected clip paths for selected and not-selected objects"};

  Mode mode_;
  GOVWork<std::map<std::uint32_t, Uses>> clips_;   // by creation number
  GOVWork<std::array<GOVMappedClips, 2>> groups_;  // the last ones, for unselected and for selected elements
};
