#pragma once

#include <compare>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// Character code of any length (mostly 1 to 4 bytes), most significant byte first. Shorter codes come before longer.
class GCharCode {
 public:
  GCharCode() = default;
  explicit GCharCode(std::uint8_t byte) { SetByte(byte); }
  explicit GCharCode(std::uint16_t unit) { SetUInt16(unit); }
  GCharCode(std::uint32_t value, std::int32_t length) { SetNumber(value, length); }
  explicit GCharCode(const GBuffer& bytes) { AssignBuffer(bytes); }

  void SetBytes(const void* data, std::int32_t length);
  void AssignBuffer(const GBuffer& bytes) { SetBytes(bytes.GetData(), bytes.GetLength()); }
  void SetByte(std::uint8_t byte) { SetNumber(byte, 1); }
  void SetUInt16(std::uint16_t unit) { SetNumber(unit, 2); }
  // The low `length` bytes of the value; lengths above 4 change nothing.
  void SetNumber(std::uint32_t value, std::int32_t length);
  void Clear() { bytes_.clear(); }

  std::int32_t GetLength() const { return static_cast<std::int32_t>(bytes_.size()); }
  bool IsEmpty() const { return bytes_.empty(); }
  const std::uint8_t* Data() const { return reinterpret_cast<const std::uint8_t*>(bytes_.data()); }
  std::string_view View() const { return bytes_; }
  void ToBuffer(GBuffer& out) const { out.AssignData(bytes_.data(), bytes_.size()); }
  // As 16-bit units in host order, the form of Unicode text, and back.
  void ToUTF16Buffer(GBuffer& out) const;
  void AssignUTF16Buffer(const GBuffer& units);

  // 0 for the empty code and for more than 4 bytes.
  std::uint32_t ToNumber() const;
  std::uint32_t Hash() const { return ToNumber(); }
  static std::uint32_t Difference(const GCharCode& a, const GCharCode& b) { return a.ToNumber() - b.ToNumber(); }
  // Keeps the length; a carry out of the top byte is lost.
  void Add(std::uint32_t delta);

  friend bool operator==(const GCharCode&, const GCharCode&) = default;
  friend std::strong_ordering operator<=>(const GCharCode& a, const GCharCode& b) {
    if (a.bytes_.size() != b.bytes_.size()) return a.bytes_.size() <=> b.bytes_.size();
    return std::memcmp(a.bytes_.data(), b.bytes_.data(), a.bytes_.size()) <=> 0;
  }

 private:
  std::string bytes_;  // short codes need no memory of their own
};

// Two codes of one length, the ends of a range.
class GCharCodeRange {
 public:
  GCharCodeRange() = default;
  GCharCodeRange(std::uint32_t low, std::uint32_t high, std::int32_t length) { Set(low, high, length); }

  void Set(const void* low, const void* high, std::int32_t length);
  void Set(const GBuffer& low, const GBuffer& high) { Set(low.GetData(), high.GetData(), low.GetLength()); }
  void Set(std::uint32_t low, std::uint32_t high, std::int32_t length);
  // On a range that is not empty the code must have the range's length.
  void SetLow(const GCharCode& code);
  void SetHigh(const GCharCode& code);
  const GCharCode& GetLow() const { return low_; }
  const GCharCode& GetHigh() const { return high_; }
  std::int32_t GetLength() const { return low_.GetLength(); }
  // Number of codes for lengths 1 to 4, else 0. Up to 2^32.
  std::int64_t Size() const;

  friend bool operator==(const GCharCodeRange&, const GCharCodeRange&) = default;

 private:
  GCharCode low_, high_;
};
