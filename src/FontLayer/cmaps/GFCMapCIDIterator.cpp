/*
 * Steps through sorted code ranges and hands out one code and its CID at a time. The constructor
 * chooses the ranges: the CMap's own table when it has no parent, else a merged copy that the
 * state owns.
 */
#include "FontLayer/cmaps/GFCMapCIDIterator.h"

#include "FontLayer/cmaps/GFCMapImp.h"

struct GFCMapCIDIterator::State {
  // Keeps the CMap alive, since the ranges may point into its table.
  GFCMapCID cmap;
  GFCodeTable merged;  // of a CMap that builds on others
  std::span<const GFCodeTable::Range> ranges;
  std::uint32_t kind;
  std::size_t range = 0;
  GFCodeNumber next = 0;                      // 0: the range is yet to begin
  std::size_t left = GFCodeIndex::kMaxCodes;  // a false range may have billions
};

GFCMapCIDIterator::GFCMapCIDIterator(const GFCMapCID& cmap, bool notdef) : state_(new State{cmap, {}, {}, 0}) {
  const GFCMapCIDImp* imp = &cmap.GetCIDImp();
  state_->kind = notdef ? GFCMapCIDImp::kNotdef : 0;
  state_->ranges = imp->GetCIDs().GetRanges();
  if (!imp->GetParent()) return;
  for (; imp; imp = imp->GetParent()) state_->merged.AddTable(imp->GetCIDs());
  state_->merged.Sort();
  state_->ranges = state_->merged.GetRanges();
}

GFCMapCIDIterator::~GFCMapCIDIterator() = default;

bool GFCMapCIDIterator::Next() {
  State& state = *state_;
  for (; state.range < state.ranges.size() && state.left > 0; ++state.range, state.next = 0) {
    const GFCodeTable::Range& range = state.ranges[state.range];
    if ((range.value & GFCMapCIDImp::kNotdef) != state.kind) continue;
    // 0 is free to be the mark, as a real code number has a length of at least 1 above bit 32.
    if (state.next == 0) state.next = range.low;
    if (state.next > range.GetHigh()) continue;
    code_ = GFGetCharCode(state.next);
    cid_ = GFCMapCIDImp::GetCID(range, state.next++);
    --state.left;
    return true;
  }
  code_ = GCharCode();
  cid_ = -1;
  return false;
}
