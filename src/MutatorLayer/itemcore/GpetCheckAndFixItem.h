#pragma once

#include "MutatorLayer/itemcore/GpetItem.h"

// The base of the items that have one check, one fix and nothing but the switch of that:
//   GpetItem({.name = kName, …}, Switch{29001, 29201, kProblem, kRepair})
class GpetCheckAndFixItem : public GpetProfileItem {
 protected:
  struct Switch {
    std::int32_t tag, oldKey;
    GText problem, repair;  // the lines of the description
  };

  GpetCheckAndFixItem(std::int32_t id, GpetIdentity card, const Switch& fix)
      : GpetProfileItem(id, std::move(card)), words_(fix), fix_(this, fix.tag, "Fix", false, fix.oldKey) {}

  virtual void CreateCheck(GpetList& list) const = 0;
  virtual void CreateFix(GpetList& list) const = 0;

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const final { CreateCheck(list); }
  void CreateFixes(const GmProfile&, GpetList& list) const final {
    if (fix_) CreateFix(list);
  }
  void Describe(GpetItemDescription& lines) const final {
    lines.Check(words_.problem);
    lines.FixIf(fix_, words_.repair);
  }

  const Switch words_;
  GpetBool fix_;
};
