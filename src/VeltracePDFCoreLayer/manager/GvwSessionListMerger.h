#pragma once

#include <cstdint>
#include <vector>

#include "VeltracePDFCoreLayer/format/Time.h"

// What belongs to one session: indexes into the three lists, -1 for nothing.
struct GvwSessionTriple {
  std::int32_t revision = -1, part1 = -1, part2 = -1;
  bool operator==(const GvwSessionTriple&) const = default;
};

// Aligns what a document says of its history in three places: the revisions of its file, and the sessions of both
// generations. Positions in the file and dates tell what belongs together. It goes from the newest down, since sessions
// of one second differ in their order alone.
class GvwSessionListMerger {
 public:
  struct Part1 {
    std::int64_t length;  // of the file at its end
    VT2::Time start, end;
  };
  struct Part2 {
    std::int64_t startByte;
    VT2::Time start, end;
  };
  // Each oldest first; they must outlive this. The revisions are the positions where they end.
  GvwSessionListMerger(const std::vector<std::int64_t>& revisions, const std::vector<Part1>& parts1,
                       const std::vector<Part2>& parts2);

  // Oldest first.
  std::vector<GvwSessionTriple> Build();

 private:
  bool Next(GvwSessionTriple& triple);
  bool IsPart2Later() const;
  bool DatesMatch(std::int32_t part1, std::int32_t part2) const;
  bool EndsAt(std::int32_t revision, std::int32_t part1) const;
  bool BeginsAt(std::int32_t revision, std::int32_t part2) const;
  bool IsOfLostFile(std::int32_t part2) const;
  void Complete(GvwSessionTriple& triple);

  const std::vector<std::int64_t>& revisions_;
  const std::vector<Part1>& parts1_;
  const std::vector<Part2>& parts2_;
  GvwSessionTriple left_;  // the newest ones that wait
};
