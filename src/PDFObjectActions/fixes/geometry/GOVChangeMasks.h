#pragma once

#include <cstdint>
#include <unordered_set>
#include <vector>

#include "PDFObjectLayer/state/GOClippingObject.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Makes the topmost selected path of each page, or the topmost selected texts, a clip for all that is selected below.
class GOVChangeMakeMask final : public GOVClass<GOVChangeMakeMask, GOVDefaultChange> {
 public:
  GOVChangeMakeMask();
  void BeforePage() override { work_.Reset(); }
  void AfterPage() override { work_.Reset(); }
  Result ChangeElement(GOElement& element) override;
  Result ChangePath(GOPath& path) override;
  Result ChangeText(GOText& text) override;

 private:
  struct Work {
    GOClipRef mask;
    std::vector<GOElement*> sources;  // they leave the page with the first element that is clipped
    bool collecting = true;           // further texts join the mask
  };

  Result Clip(GOElement& element);

  static inline const GText kName{410350, "Make mask"};
  static inline const GText kFinding{4308118, "Created mask"};
  static inline const GText kReadout{308118, "Created mask"};

  GOVWork<Work> work_;
};

// Takes clips away from elements, and shows each as an outline or a text behind the last element that it clipped. Those
// elements are concerned that are selected, or whose clip is.
class GOVChangeReleaseMask final : public GOVClass<GOVChangeReleaseMask, GOVDefaultChange> {
 public:
  GOVChangeReleaseMask();
  void ExpandInto(GOVisitorList& list) const override;
  void AfterPage() override { released_.Reset(); }
  Result ChangeElement(GOElement& element) override;

 private:
  void Show(const GOClippingObject& clip, const GOElement& element);

  static inline const GText kName{410410, "Release mask"};
  static inline const GText kFinding{4308120, "Released mask"};
  static inline const GText kReadout{308120, "Released mask"};

  struct Released {
    std::unordered_set<std::uint32_t> clips;  // creation numbers
    GSharedObject<const GOClippingGroup> last;
  };

  GOVWork<Released> released_;
};
