#pragma once

#include <array>
#include <cstdint>
#include <memory>

class GInStream;

// SHA-256 digests of any number of contents, one after the other. Nobody can make two contents with one digest, so
// equal digests stand for equal bytes, whoever made them.
class GSHA256 {
 public:
  using Digest = std::array<std::uint8_t, 32>;

  GSHA256();
  ~GSHA256();
  void Add(const void* data, std::size_t count);
  // What the stream delivers from its position on.
  void Add(GInStream& source);
  // The digest of what was added; the next content begins.
  Digest Finish();

 private:
  struct State;
  std::unique_ptr<State> state_;
};
