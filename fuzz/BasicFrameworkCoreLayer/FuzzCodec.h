#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

// The first bytes of an input choose the parameters, the rest is what the stream reads.
class FuzzInput {
 public:
  FuzzInput(const std::uint8_t* data, std::size_t size) : data_(data), size_(size) {}
  std::uint8_t TakeByte() {
    if (size_ == 0) return 0;
    --size_;
    return *data_++;
  }
  std::int32_t TakeNumber() {
    const std::uint32_t high = TakeByte();
    return static_cast<std::int32_t>(high << 24 | TakeByte() << 8 | TakeByte()) >> (high & 15);
  }
  GBuffer TakeRest() const { return GBuffer::FromData(data_, static_cast<std::int32_t>(size_)); }

 private:
  const std::uint8_t* data_;
  std::size_t size_;
};

constexpr std::int32_t kMostOutput = 1 << 17;

// Reads up to that much, `step` bytes at a time; false when the stream raises an error.
inline bool ReadAllOf(GInStream& stream, std::int32_t step, GBuffer& out) {
  out.SetLength(0);
  try {
    while (out.GetLength() < kMostOutput &&
           AppendFrom(stream, out, std::min(step, kMostOutput - out.GetLength())) > 0) {
    }
    return true;
  } catch (const GException&) {
    return false;
  }
}

inline void ExpectSame(GInStream& a, std::int32_t stepA, GInStream& b, std::int32_t stepB) {
  GBuffer ofA, ofB;
  const bool good = ReadAllOf(a, stepA, ofA);
  if (ReadAllOf(b, stepB, ofB) != good || (good && ofA != ofB)) std::abort();
}

// A stream must deliver the same whatever a reader asks at a time, and again after Rewind and from a clone.
template <class Make>
void TryStream(const Make& make) {
  try {
    const std::unique_ptr<GInStream> stream = make();
    const std::unique_ptr<GInStream> other = make();
    ExpectSame(*stream, 1 << 16, *other, 7);
    stream->Rewind();
    other->Rewind();
    GBuffer some;
    for (GInStream* each : {stream.get(), other.get()}) AppendFrom(*each, some, 1000);
    if (const std::unique_ptr<GInStream> clone = stream->Clone()) ExpectSame(*stream, 100, *clone, 1000);
  } catch (const GException&) {
  }
}
