#pragma once

#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/document/GOVCheckDocPermissions.h"

// The base of the items that report documents whose security allows something, or does not allow it:
//   GpetItem({.name = kName, .description = kDescription},
//            Facts{GOVCheckDocPermissions::Permission::kAssemble, 3055, kAllowed, 5019, 5020, kHeading})
class GpetPermissionItem : public GpetProfileItem {
 protected:
  enum Reported : std::int32_t { kAllowed, kNotAllowed };
  struct Facts {
    GOVCheckDocPermissions::Permission permission;
    std::int32_t tag;
    Reported initial;
    std::int32_t oldItem, oldKey;
    GText heading;
    // What a stored number stands for that is neither of the two.
    bool othersMeanAllowed = false;
  };

  GpetPermissionItem(std::int32_t id, GpetIdentity card, const Facts& facts);

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const override;
  void Describe(GpetItemDescription& lines) const override;
  bool Matches(const GpetOther& other) const override { return reported_.IsSameIn(other); }

  const Facts facts_;
  GpetChoice<Reported> reported_;
};
