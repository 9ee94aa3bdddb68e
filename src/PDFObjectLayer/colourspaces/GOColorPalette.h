#pragma once

#include <cstdint>
#include <vector>

// Up to 256 colours of equally many bytes: the distinct colours of an image. Indices are not checked.
class GOColorPalette {
 public:
  static constexpr std::int32_t kMaxCount = 256;

  // Empties it for entries of that many bytes.
  void Reset(std::int32_t entrySize);
  void Clear() { count_ = 0; }

  std::int32_t GetCount() const { return count_; }
  std::int32_t GetEntrySize() const { return entrySize_; }
  // The first entry with these bytes, or -1.
  std::int32_t Find(const std::uint8_t* entry) const;
  // A full palette takes no more.
  void Append(const std::uint8_t* entry);
  // The entries follow each other without gaps.
  std::uint8_t* GetEntry(std::int32_t index) { return entries_.data() + index * entrySize_; }
  const std::uint8_t* GetEntry(std::int32_t index) const { return entries_.data() + index * entrySize_; }
  std::uint8_t GetByte(std::int32_t index, std::int32_t component) const { return GetEntry(index)[component]; }

 private:
  std::vector<std::uint8_t> entries_;
  std::int32_t count_ = 0;
  std::int32_t entrySize_ = 0;
};
