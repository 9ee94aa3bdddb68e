#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Expands LZW data: codes of 9 to 12 bits, 256 clears the table, 257 ends the data. With early change codes grow one
// code before they must. Codes without a meaning and data of less than two bytes are errors (2452); data that end early
// are none.
class GLZWDecode final : public GInStream {
 public:
  explicit GLZWDecode(GInStreamRef source, bool earlyChange = true);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  static constexpr std::int32_t kTableSize = 4096;

  // The string of a code, in steps of eight bytes from its end: the last one here, those before at `before`.
  struct Entry {
    std::uint64_t tail;  // the first byte lowest
    std::uint16_t length;
    std::uint16_t before;
    std::uint8_t first;
  };

  struct State {
    std::uint64_t bits = 0;  // the next bits, from the highest on
    int have = 0;
    int width = 0;
    std::int32_t next = 0;       // the entry to define next
    std::int32_t previous = -1;  // the code before; -1 after a clear
  };

  std::int32_t NextCode(State& state);
  std::int32_t NextString(State& state);
  void Write(const Entry& entry, std::uint8_t* out) const;

  GInStreamRef source_;
  GByteSource input_;
  bool earlyChange_;
  bool started_ = false;
  bool ended_ = false;
  State state_;
  Entry table_[kTableSize];
  std::uint8_t last_[kTableSize + 8];  // a string that did not fit
  std::int32_t lastLength_ = 0;
  std::int32_t lastTaken_ = 0;
};
