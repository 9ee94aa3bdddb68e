/*
 * Checks that pages measure a whole number of columns or rows, and can change them until they do.
 * One class serves both directions, and the facts passed by the derived item hold the difference.
 * Check and fix start from the same grid. When the items of both directions want a fix, each of
 * them builds the same combined grid, so one fix settles width and height together.
 */
#include "MutatorLayer/itemcore/GpetPageGridItem.h"

#include "PDFObjectActions/checks/pages/GOVCheckPageFormat.h"
#include "PDFObjectActions/fixes/pages/GOVChangeFitPageToRowsCols.h"

namespace {

const GText kSpacingLine{200737, "with a spacing of"};

}  // namespace

GpetPageGridItem::GpetPageGridItem(std::int32_t id, GpetIdentity card, const Facts& facts)
    : GpetProfileItem(id, std::move(card)),
      facts_(facts),
      cell_(this, facts.cellTag, "Size", 0, facts.oldCell),
      spacing_(this, facts.spacingTag, "Spacing", 0, facts.oldSpacing),
      editorFlag_(this, facts.editorFlagTag, "EditorFlag", true),
      fix_(this, facts.fixTag, "Fix", false, facts.oldFix) {}

GOVPageGrid GpetPageGridItem::GetGrid(const GmProfile& profile) const {
  const GOPage::PageBoxType box = GpetGetReferencePageBox(profile);
  // Columns fill the first pair of numbers and rows the second; the zeros and the false flag leave
  // the other direction out.
  if (facts_.direction == kColumns) return {cell_, spacing_, 0, 0, true, false, box};
  return {0, 0, cell_, spacing_, false, true, box};
}

void GpetPageGridItem::CreateChecks(const GmProfile& profile, GpetList& list) const {
  list.Check<GOVCheckPageFormat>(GetGrid(profile));
}

void GpetPageGridItem::CreateFixes(const GmProfile& profile, GpetList& list) const {
  // The fix of the page size item goes first: while its switch is on, no grid fix is added, but
  // the check still is.
  if (!fix_ || GpetIsSwitchOn(profile, kGpetPageSize, kGpetPageSizeFix)) return;
  GOVPageGrid grid = GetGrid(profile);
  const auto item = GpetLoadFirstItem(facts_.direction == kColumns ? kRows : kColumns, profile);
  if (const auto* other = dynamic_cast<const GpetPageGridItem*>(item.get()); other && other->fix_) {
    const GOVPageGrid rest = other->GetGrid(profile);  // whose own fix will find nothing left to do
    // WithRowsOf is called on the column grid in both cases, so the result does not depend on
    // which item runs first.
    grid = facts_.direction == kColumns ? grid.WithRowsOf(rest) : rest.WithRowsOf(grid);
  }
  list.Fix<GOVChangeFitPageToRowsCols>(grid);
}

void GpetPageGridItem::Describe(GpetItemDescription& lines) const {
  lines.Check(facts_.heading, facts_.cell, cell_.ToText(), kSpacingLine, spacing_.ToText());
  lines.FixIf(fix_, facts_.repair);
}
