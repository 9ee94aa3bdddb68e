#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Removes what layers hide in print, takes the rest out of its layers, and removes the layers that are empty then. It
// stands for a list of other visitors.
class GOVChangeOCFlatten final : public GOVClass<GOVChangeOCFlatten, GOVDefaultChange> {
 public:
  // What goes first; with any other number nothing does.
  enum Hidden : std::int32_t { kHiddenByDefault = 2, kHiddenNow = 3 };

  // With `selectedLayers` it flattens those; else the selected objects, in whatever layers.
  explicit GOVChangeOCFlatten(Hidden hidden = kHiddenByDefault, bool selectedLayers = false);
  void ExpandInto(GOVisitorList& list) const override;

 private:
  static constexpr std::int32_t kObjectsID = 4364, kLayersID = 4826;

  void Fields(GOVFields& f) override {
    f("Flags", 1, hidden_);
    f.Since(2, hidden_ >= kHiddenNow);
  }
  std::int32_t WriteVersion(std::int32_t) const override { return hidden_ >= kHiddenNow ? 2 : 1; }

  Hidden hidden_;
};
