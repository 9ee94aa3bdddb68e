#pragma once

#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/selectors/pages/GOVSelectByPageFormat.h"

// The base of the items that want pages to be a whole number of columns wide or of rows high:
//   GpetItem({.name = kName, …}, Facts{kColumns, 6014, 7007, 6015, 7008, 6036, 6030, 7311, {kHeading, kCell, kRepair}})
class GpetPageGridItem : public GpetProfileItem {
 protected:
  enum Direction : std::int32_t { kColumns = 39, kRows = 40 };  // the IDs of their items
  struct Facts {
    Direction direction;
    std::int32_t cellTag, oldCell, spacingTag, oldSpacing, editorFlagTag, fixTag, oldFix;
    GText heading, cell, repair;
  };

  GpetPageGridItem(std::int32_t id, GpetIdentity card, const Facts& facts);

 private:
  GOVPageGrid GetGrid(const GmProfile& profile) const;
  void CreateChecks(const GmProfile& profile, GpetList& list) const final;
  void CreateFixes(const GmProfile& profile, GpetList& list) const final;
  void Describe(GpetItemDescription& lines) const final;
  bool Matches(const GpetOther& other) const final { return SameParameters(other, cell_, spacing_); }

  const Facts facts_;
  GpetDouble cell_, spacing_;
  GpetBool editorFlag_, fix_;
};
