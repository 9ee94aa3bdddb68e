/*
 * Measures clips by building on earlier ones: known_ is a stack of nested groups with rising
 * depths, and only members beyond those shared with its top are measured.
 */
#include "PDFObjectActions/support/bounds/GOVClipBounds.h"

#include "PDFObjectActions/support/bounds/GOVPageElements.h"

GRect GOVClipBounds::Get(const GOClipRef& clip) {
  if (!clip) return GOVBounds::kEverywhere;
  if (!clip->IsPlainGroup()) return clip->GetBounds(kGOContentSpace);
  const auto& group = static_cast<const GOClippingGroup&>(*clip);
  const std::int32_t common =
      known_.empty() ? 0 : group.CountCommonMembers(static_cast<const GOClippingGroup&>(*known_.back().clip));
  while (!known_.empty() && known_.back().depth > common) known_.pop_back();
  // With known depths 2 and 5 and 3 shared members, the 5 is dropped and measuring goes on after
  // the first 2.
  Known all{clip, group.GetCount(), GOVBounds::kEverywhere};
  std::int32_t measured = 0;
  if (!known_.empty()) measured = known_.back().depth, all.bounds = known_.back().bounds;
  for (const GOClipRef& member : group.GetMembers(measured))
    all.bounds = all.bounds.Intersect(member->GetBounds(kGOContentSpace));
  if (measured < all.depth) known_.push_back(all);
  return all.bounds;
}
