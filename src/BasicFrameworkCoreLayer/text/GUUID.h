#pragma once

#include <cstdint>

class GBuffer;

// Makes identifiers after RFC 4122, version 1: the time and a random node, which tells processes apart.
class GUUIDGenerator {
 public:
  GUUIDGenerator();
  // Replaces out by 16 bytes.
  void Generate(GBuffer& out);
  // Replaces out by 32 lower-case hexadecimal digits.
  void GenerateText(GBuffer& out);

 private:
  std::uint8_t node_[6];
  std::uint16_t clockSequence_;
  std::int64_t lastTime_ = 0;
};

// 0, 1, 2 and so on, each once in a process.
class GUniqueNumber {
 public:
  GUniqueNumber();
  // For numbers that another process gave out: those that follow are greater.
  static void SkipPast(std::uint32_t number);
  std::uint32_t Get() const { return number_; }

 private:
  std::uint32_t number_;
};
