#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>

#include "BasicFrameworkCoreLayer/core/GDict.h"

// Number and generation of an indirect object. The three bits above the 29-bit number are flags of whoever keeps the
// reference; comparing and hashing leave them out.
struct GAObjRef {
  static constexpr std::uint32_t kNumberMask = 0x1FFFFFFF;
  static constexpr std::uint32_t kChanged = 0x20000000;
  static constexpr std::uint32_t kNew = 0x40000000;
  static constexpr std::uint32_t kDirect = 0x80000000;

  std::uint32_t word = 0;
  std::uint16_t generation = 0;

  std::uint32_t GetNumber() const { return word & kNumberMask; }
  bool IsDirect() const { return (word & kDirect) != 0; }
  static GAObjRef None() { return {kDirect, 0}; }

  friend bool operator==(const GAObjRef& a, const GAObjRef& b) {
    return a.GetNumber() == b.GetNumber() && a.generation == b.generation;
  }
  friend bool operator<(const GAObjRef& a, const GAObjRef& b) {
    return a.GetNumber() != b.GetNumber() ? a.GetNumber() < b.GetNumber() : a.generation < b.generation;
  }
};

// The order of tables keyed by references decides the order of objects in written files.
template <>
struct GDictTraits<GAObjRef> {
  static std::uint32_t Hash(const GAObjRef& ref) { return (ref.word * 8) ^ ref.generation; }
  static bool Equal(const GAObjRef& a, const GAObjRef& b) { return a == b; }
};
template <>
struct std::hash<GAObjRef> {
  std::size_t operator()(const GAObjRef& ref) const noexcept { return GDictTraits<GAObjRef>::Hash(ref); }
};
