/*
 * Joins file revisions and the session parts of both generations into triples, working from the
 * newest end of all three lists. Build lets Next take the newest waiting item and Complete add
 * what fits it, until left_ is -1 for each list, then reverses the result. Each index lands in
 * exactly one triple, and the order within each list is kept.
 */
#include "VeltracePDFCoreLayer/manager/GvwSessionListMerger.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Line ends between revisions count here or there.
constexpr std::int64_t kPositionTolerance = 6;

// Both limits count: 1006 is near 1000, 1007 is not.
bool IsNear(std::int64_t a, std::int64_t b) { return a >= b - kPositionTolerance && a <= b + kPositionTolerance; }

template <class List>
std::int32_t LastOf(const List& list) {
  return static_cast<std::int32_t>(list.size()) - 1;
}

}  // namespace

// An empty list starts at -1, which means that nothing waits there.
GvwSessionListMerger::GvwSessionListMerger(const std::vector<std::int64_t>& revisions, const std::vector<Part1>& parts1,
                                           const std::vector<Part2>& parts2)
    : revisions_(revisions),
      parts1_(parts1),
      parts2_(parts2),
      left_{LastOf(revisions), LastOf(parts1), LastOf(parts2)} {}

// Where a few stray bytes make a revision, it ends near the one before, too, which may fit better.
bool GvwSessionListMerger::EndsAt(std::int32_t revision, std::int32_t part1) const {
  // With revisions ending at 1000 and 1004 and a length of 1001, both are near, but 3 is more than
  // 1, so revision 1 declines and revision 0 gets the part. A tie goes to the later one.
  const std::int64_t length = parts1_[part1].length;
  const auto distance = [&](std::int32_t index) { return std::abs(revisions_[index] - length); };
  return IsNear(revisions_[revision], length) && (revision == 0 || distance(revision) <= distance(revision - 1));
}

bool GvwSessionListMerger::BeginsAt(std::int32_t revision, std::int32_t part2) const {
  // With revisions ending at 1000 and 2500, a start of 1003 fits revision 1. Revision 0 has no
  // predecessor and needs exactly 0.
  const std::int64_t start = parts2_[part2].startByte;
  return revision == 0 ? start == 0 : IsNear(revisions_[revision - 1], start);
}

bool GvwSessionListMerger::DatesMatch(std::int32_t part1, std::int32_t part2) const {
  return parts1_[part1].start == parts2_[part2].start;
}

bool GvwSessionListMerger::IsPart2Later() const {
  // Dates are tried first, starts before ends. Equal starts give false, so Next takes the
  // first-generation part and Complete can still join the other by date.
  const Part1& one = parts1_[left_.part1];
  const Part2& two = parts2_[left_.part2];
  if (two.start && one.start) return *one.start < *two.start;
  if (two.end) {
    if (one.end) return *one.end < *two.end;
    if (one.start) return *two.end > *one.start;
  } else if (one.end && two.start) {
    return *one.end <= *two.start;
  }
  for (std::int32_t i = left_.part1; i >= 0; --i) {
    if (IsNear(two.startByte, parts1_[i].length)) return false;
  }
  return two.startByte >= one.length - 7 && two.startByte <= one.length + 5;
}

bool GvwSessionListMerger::Next(GvwSessionTriple& triple) {
  triple = {};
  // Revisions go first, so parts start a triple of their own only when none is left.
  if (left_.revision >= 0) {
    triple.revision = left_.revision--;
  } else if (left_.part1 >= 0 && (left_.part2 < 0 || !IsPart2Later())) {
    triple.part1 = left_.part1--;
  } else if (left_.part2 >= 0) {
    triple.part2 = left_.part2--;
  } else {
    return false;
  }
  return true;
}

// Whether its other half waits, too, and fits no revision: then another program wrote the file anew.
bool GvwSessionListMerger::IsOfLostFile(std::int32_t part2) const {
  // If this holds, Complete keeps the second part back from a bare revision, so that both halves
  // can meet later in a triple without one.
  if (left_.part1 < 0 || parts1_[left_.part1].length == 0 || !DatesMatch(left_.part1, part2)) return false;
  return std::none_of(revisions_.begin(), revisions_.end(),
                      [this](std::int64_t end) { return IsNear(end, parts1_[left_.part1].length); });
}

// Tries the first-generation part before the second, so the second can be matched by date as well
// as by position. For revisions ending at 1000 and 2500, a length of 2500 and a start at 1002 with
// the same date join revision 1.
void GvwSessionListMerger::Complete(GvwSessionTriple& triple) {
  // What joins must fit all that is there, which is never nothing.
  if (triple.part1 < 0 && left_.part1 >= 0 && (triple.revision < 0 || EndsAt(triple.revision, left_.part1)) &&
      (triple.part2 < 0 || DatesMatch(left_.part1, triple.part2))) {
    triple.part1 = left_.part1--;
  }
  if (triple.revision < 0 && left_.revision >= 0 && (triple.part1 < 0 || EndsAt(left_.revision, triple.part1)) &&
      (triple.part2 < 0 || BeginsAt(left_.revision, triple.part2))) {
    triple.revision = left_.revision--;
  }
  if (triple.part2 < 0 && left_.part2 >= 0 && (triple.part1 < 0 || DatesMatch(triple.part1, left_.part2)) &&
      (triple.revision < 0 || BeginsAt(triple.revision, left_.part2)) &&
      (triple.part1 >= 0 || !IsOfLostFile(left_.part2))) {
    triple.part2 = left_.part2--;
  }
}

std::vector<GvwSessionTriple> GvwSessionListMerger::Build() {
  std::vector<GvwSessionTriple> triples;
  for (GvwSessionTriple triple; Next(triple);) {
    Complete(triple);
    triples.push_back(triple);
  }
  std::reverse(triples.begin(), triples.end());
  return triples;
}
