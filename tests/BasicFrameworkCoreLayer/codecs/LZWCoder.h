/*
 * Produces LZW data for the decoder tests. The compressor hands codes to the packer, which appends
 * them bit by bit, highest bit first, and fills the last byte with zeros.
 */
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// Packs codes the way LZW data have them.
class LZWCodes {
 public:
  void Put(int code, int width) {
    for (int i = width; i-- > 0;) {
      if (bits_++ % 8 == 0) data_ += '\0';
      if (code >> i & 1) data_.back() = static_cast<char>(data_.back() | 0x80 >> (bits_ - 1) % 8);
    }
  }
  const std::string& GetData() const { return data_; }

 private:
  std::string data_;
  std::size_t bits_ = 0;
};

// Compresses with codes of 9 to 12 bits; clears the table when it has `clearAt` entries, above 4096 never.
inline std::string CompressLZW(const std::string& data, bool earlyChange, int clearAt = 4094) {
  LZWCodes codes;
  std::map<std::pair<int, char>, int> table;
  int next = 258;
  int width = 9;
  codes.Put(256, width);
  int prefix = -1;
  const auto put = [&](char following) {
    codes.Put(prefix, width);
    if (next < 4096) table[{prefix, following}] = next++;
    // With early change the codes grow to 10 bits once entry 511 exists, otherwise once entry 512
    // does.
    if (width < 12 && next - 1 + earlyChange == 1 << width) ++width;
  };
  for (const char byte : data) {
    const auto found = table.find({prefix, byte});
    if (found != table.end()) {
      prefix = found->second;
      continue;
    }
    if (prefix >= 0) put(byte);
    if (next >= clearAt) {
      codes.Put(256, width);
      table.clear();
      next = 258;
      width = 9;
    }
    prefix = static_cast<unsigned char>(byte);
  }
  // No byte follows the last string, but its entry still counts, since it can widen the end code.
  if (prefix >= 0) put(0);
  codes.Put(257, width);
  return codes.GetData();
}
