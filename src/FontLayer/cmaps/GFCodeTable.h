#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"

// A character code of one to four bytes as a number: its length, then its value in the lower 32 bits. The numbers have
// the order of the codes.
using GFCodeNumber = std::uint64_t;

inline GFCodeNumber GFGetCodeNumber(const GCharCode& code) {
  return static_cast<GFCodeNumber>(code.GetLength()) << 32 | code.ToNumber();
}
inline GCharCode GFGetCharCode(GFCodeNumber number) {
  return GCharCode(static_cast<std::uint32_t>(number), static_cast<std::int32_t>(number >> 32));
}

// Maps ranges of codes to values: sorted, without overlaps.
class GFCodeTable {
 public:
  struct Range {
    GFCodeNumber low;
    std::uint32_t high;   // the low 32 bits of the last code
    std::uint32_t start;  // those of the code that has the value; following codes count from there
    std::uint32_t value;
    std::uint32_t order;  // of overlapping ranges the smallest keeps its codes

    GFCodeNumber GetHigh() const { return (low & ~0xFFFFFFFFull) | high; }
    std::uint32_t GetDistance(GFCodeNumber code) const { return static_cast<std::uint32_t>(code) - start; }
    bool operator==(const Range& other) const {
      return low == other.low && high == other.high && start == other.start && value == other.value;
    }
  };
  // What does not fit is left out: no font has that many characters.
  static constexpr std::size_t kMaxRanges = 1 << 18;

  void Reserve(std::size_t count) { ranges_.reserve(count < kMaxRanges ? count : kMaxRanges); }
  // Of overlapping ranges those of the smaller rank keep their codes, then those that came first, or last where these
  // replace others. Call Sort at the end.
  void Add(GFCodeNumber low, GFCodeNumber high, std::uint32_t value, std::uint32_t rank, bool replaces = false);
  // For a table that is put together from others only: those added first keep their codes.
  void AddTable(const GFCodeTable& other);
  void Sort();

  const Range* Find(GFCodeNumber code) const;
  std::span<const Range> GetRanges() const { return ranges_; }
  bool operator==(const GFCodeTable&) const = default;

 private:
  void Separate();

  std::vector<Range> ranges_;
};

// The way back: the codes of each 16-bit value.
class GFCodeIndex {
 public:
  // Codes beyond that number are left out, so that false ranges take neither time nor memory.
  static constexpr std::size_t kMaxCodes = 1 << 18;

  // Codes that are `late` come behind the others of their value. Call Sort at the end.
  bool Add(std::uint16_t value, GFCodeNumber code, bool late = false);
  void Sort();

  struct Codes {  // in ascending order
    std::span<const std::uint64_t> entries;
    bool IsEmpty() const { return entries.empty(); }
    std::size_t GetCount() const { return entries.size(); }
    GFCodeNumber operator[](std::size_t index) const { return entries[index] & kCode; }
  };
  Codes Find(std::int32_t value) const;

 private:
  static constexpr int kCodeBits = 35;
  static constexpr std::uint64_t kCode = (1ull << kCodeBits) - 1;

  std::vector<std::uint64_t> entries_;  // value, late, code
};
