/*
 * Builds time-based identifiers and hands out process-wide numbers. A generator draws its node and
 * first clock sequence at random, then combines them with the current time on each call. Generate
 * changes the last time and the sequence without a lock, so one generator must not be used by two
 * threads at once. The unique numbers come from an atomic counter and have no such limit.
 */
#include "BasicFrameworkCoreLayer/text/GUUID.h"

#include <atomic>
#include <chrono>
#include <random>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

GUUIDGenerator::GUUIDGenerator() {
  std::random_device random;
  for (std::uint8_t& byte : node_) byte = static_cast<std::uint8_t>(random());
  node_[0] |= 0x80;
  clockSequence_ = static_cast<std::uint16_t>(random());
}

void GUUIDGenerator::Generate(GBuffer& out) {
  using std::chrono::microseconds;
  constexpr std::int64_t kFrom1582To1970 = 122'192'928'000'000'000;  // in steps of 100 ns
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  const std::int64_t time = std::chrono::duration_cast<microseconds>(now).count() * 10 + kFrom1582To1970;
  // Two calls within one microsecond get the same time and differ only in the sequence.
  if (time <= lastTime_) ++clockSequence_;  // the same microsecond, or a clock that was put back
  lastTime_ = time;

  const auto byte = [time](int shift) { return static_cast<std::uint8_t>(time >> shift); };
  // The low 32 bits of the time come first, then the middle 16, then the high 12 beneath the
  // version number 1. The bytes are placed singly, so the result does not depend on the byte order
  // of the machine.
  const std::uint8_t id[16] = {byte(24),
                               byte(16),
                               byte(8),
                               byte(0),
                               byte(40),
                               byte(32),
                               static_cast<std::uint8_t>((byte(56) & 0x0F) | 0x10),
                               byte(48),
                               static_cast<std::uint8_t>(clockSequence_ >> 8 | 0x80),
                               static_cast<std::uint8_t>(clockSequence_),
                               node_[0],
                               node_[1],
                               node_[2],
                               node_[3],
                               node_[4],
                               node_[5]};
  out.AssignData(id, sizeof id);
}

void GUUIDGenerator::GenerateText(GBuffer& out) {
  GBuffer id;
  Generate(id);
  out.Clear();
  for (const std::uint8_t byte : id) {
    out.AppendByte(static_cast<std::uint8_t>("0123456789abcdef"[byte >> 4]));
    out.AppendByte(static_cast<std::uint8_t>("0123456789abcdef"[byte & 15]));
  }
}

namespace {
std::atomic<std::uint32_t> nextUniqueNumber{0};
}

// Reads and increments in one atomic step, so no two threads get the same number.
GUniqueNumber::GUniqueNumber() : number_(nextUniqueNumber++) {}

void GUniqueNumber::SkipPast(std::uint32_t number) {
  // Only ever raises the counter: at 5, a call with 9 makes 10 the next number, while a call with
  // 3 changes nothing. A failed exchange reloads `next`, so the test is repeated with what another
  // thread has set.
  std::uint32_t next = nextUniqueNumber;
  // Behind the very last number the count would start anew, among those in use.
  while (next <= number && number != UINT32_MAX && !nextUniqueNumber.compare_exchange_weak(next, number + 1)) {
  }
}
