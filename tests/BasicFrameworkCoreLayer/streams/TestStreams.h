#pragma once

#include <algorithm>
#include <cstring>
#include <memory>
#include <string>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"

// Delivers at most `step` bytes a read and lends none, as files, sockets and decoders may.
class GShortReads final : public GInStream {
 public:
  GShortReads(std::string data, std::int32_t step) : data_(std::move(data)), step_(step) {}
  std::unique_ptr<GInStream> Clone() const override {
    auto clone = std::make_unique<GShortReads>(data_, step_);
    clone->position_ = position_;
    return clone;
  }
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override {
    ++reads_;
    const std::size_t read = std::min<std::size_t>(std::min(count, step_), data_.size() - position_);
    if (count < 1 || read == 0) return -1;
    std::memcpy(out, data_.data() + position_, read);
    position_ += read;
    return static_cast<std::int32_t>(read);
  }
  void Rewind() override { position_ = 0; }
  int GetReads() const { return reads_; }

 private:
  std::string data_;
  std::int32_t step_;
  std::size_t position_ = 0;
  int reads_ = 0;
};

inline std::string ReadRest(GInStream& stream, std::int32_t step = 1 << 20) {
  std::string result;
  GBuffer chunk;
  while (stream.Read(chunk, step) > 0) result += chunk.View();
  return result;
}

inline std::unique_ptr<GInStream> MemoryStream(std::string_view data) {
  return std::make_unique<GMemoryInStream>(GBuffer(data));
}

// Bytes without a pattern that is the same on every run.
inline std::string Noise(std::size_t length, std::uint32_t seed = 1, std::uint32_t values = 256) {
  std::string result(length, 0);
  for (char& byte : result) {
    seed = seed * 1664525 + 1013904223;
    byte = static_cast<char>((seed >> 16) % values);
  }
  return result;
}

// The code of the exception that the call throws, or 0.
template <class F>
std::int32_t CodeOf(F call) {
  try {
    call();
  } catch (const GException& exception) {
    return exception.GetCode();
  }
  return 0;
}

// Checks that the stream which `make` puts over a source with these data delivers `expected`: whatever the source and
// the reader ask at a time, again after Rewind, and from a clone too where the class has clones.
template <class Make>
void ExpectDelivers(const Make& make, const std::string& data, const std::string& expected, bool clones = true) {
  for (const std::int32_t sourceStep : {0, 1, 777}) {
    for (const std::int32_t step : {1, 3, 250, 100000}) {
      if (static_cast<std::size_t>(step) * 20000 < expected.size()) continue;
      SCOPED_TRACE(std::to_string(sourceStep) + " bytes from the source, " + std::to_string(step) + " asked for");
      std::unique_ptr<GInStream> source = MemoryStream(data);
      if (sourceStep > 0) source = std::make_unique<GShortReads>(data, sourceStep);
      const std::unique_ptr<GInStream> stream = make(GInStreamRef(std::move(source)));
      std::string first(expected.size() / 3, 0);
      ASSERT_EQ(ReadFully(*stream, reinterpret_cast<std::uint8_t*>(first.data()), first.size()), first.size());
      ASSERT_TRUE(first == expected.substr(0, first.size()));
      const std::unique_ptr<GInStream> clone = stream->Clone();
      ASSERT_EQ(clone != nullptr, clones);
      ASSERT_TRUE(first + ReadRest(*stream, step) == expected);
      std::uint8_t byte;
      ASSERT_EQ(stream->ReadInto(&byte, 1), -1);
      ASSERT_TRUE(!clone || first + ReadRest(*clone, step) == expected);
      stream->Rewind();
      ASSERT_TRUE(ReadRest(*stream, step) == expected);
    }
  }
}

// A function for ExpectDelivers.
template <class Stream, class... Arguments>
auto Makes(Arguments... arguments) {
  return [=](GInStreamRef source) -> std::unique_ptr<GInStream> {
    return std::make_unique<Stream>(std::move(source), arguments...);
  };
}
