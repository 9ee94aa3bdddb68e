#pragma once

#include <cstdint>
#include <unordered_set>

#include "PDFObjectLayer/state/GOClippingObject.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects the clips of the selected elements, with all members of groups.
class GOVSelectClipIfObjectSelected final : public GOVClass<GOVSelectClipIfObjectSelected, GOVDefaultSelect> {
 public:
  GOVSelectClipIfObjectSelected() : GOVClass({.id = 4797, .name = kName, .certify = GOVCertify::kRenderingContent}) {}

  std::int32_t GetSelectionInputs() const override { return 1; }
  bool SelectBeginPage(GOPage& page) override;
  bool SelectClippingObject(GOClippingObject& clip) override;

 private:
  static inline const GText kName{474090, "Select clip path if object is selected"};

  GOVWork<std::unordered_set<std::uint32_t>> clips_;  // creation numbers
};

// Selects the elements that have a clip.
class GOVSelectClippedObjects final : public GOVClass<GOVSelectClippedObjects, GOVDefaultSelect> {
 public:
  GOVSelectClippedObjects()
      : GOVClass(
            {.id = 4764, .name = kName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}) {}

  bool SelectElement(GOElement& element) override;

 private:
  static inline const GText kName{473830, "Select objects that have a clipping path"};
};

// Selects what is selected, and the groups of clips whose members all are.
class GOVSelectCompleteClippingGroup final : public GOVClass<GOVSelectCompleteClippingGroup, GOVDefaultSelect> {
 public:
  GOVSelectCompleteClippingGroup() : GOVClass({.certify = GOVCertify::kNothing, .barrier = GOVBarrier::kCloses}) {}

  std::int32_t GetSelectionInputs() const override { return 1; }
  bool SelectObject(GOObject& object) override;
  bool SelectEndClippingGroup(GOClippingGroup& group) override;
  void AfterPage() override { last_.Reset(); }

 private:
  // The next group mostly grew from it.
  struct Judged {
    GSharedObject<const GOClippingGroup> group;
    std::int32_t selected = 0;  // so many members at its start
  };

  GOVWork<Judged> last_;
};
