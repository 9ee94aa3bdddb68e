#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"

// A named piece of memory that processes of one user share. It lists the processes attached to it and goes with the
// last one, or when somebody finds that all of them died. Attaching and letting go happen under the lock that guards
// the content. Offsets and counts are checked: other processes write here.
class GIPCSharedMemory : GNonCopyable {
 public:
  // Attaches to what another process made. 40154 for a foreign version, 40162 for a bad name, 40165 when there is no
  // such memory, 40167, 40171 for too many processes.
  explicit GIPCSharedMemory(const GBuffer& identifier);
  // Makes it anew, all zeros.
  GIPCSharedMemory(const GBuffer& identifier, std::int32_t dataSize);
  ~GIPCSharedMemory();

  std::int32_t GetDataSize() const;
  // 40161 behind the end.
  std::int32_t ReadLong(std::int64_t offset) const;
  GBuffer ReadBuffer(std::int64_t offset, std::int32_t length) const;
  // 40160 behind the end.
  void WriteLong(std::int64_t offset, std::int32_t value);
  void WriteBuffer(std::int64_t offset, const GBuffer& bytes);

 private:
  struct Header;

  void Map();
  void Register();
  void Close();
  std::uint8_t* At(std::int64_t offset, std::int64_t length, std::int32_t error) const;

  GBuffer name_;
  int descriptor_ = -1;
  Header* header_ = nullptr;
  std::int32_t size_ = 0;  // header included
};
