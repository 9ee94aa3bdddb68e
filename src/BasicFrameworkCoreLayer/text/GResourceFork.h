#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

class GInStream;

struct GResourceForkHeader {
  std::uint32_t dataOffset = 0, mapOffset = 0, dataLength = 0, mapLength = 0;
};

// Positions count from the start of the fork.
struct GResourceForkMap {
  std::uint32_t typeListPosition = 0, nameListPosition = 0;
  std::uint16_t typeCount = 0;
};

struct GResourceType {
  std::uint8_t type[4];
  std::uint32_t resourceCount;
  std::uint32_t referenceListPosition;
};

struct GResourceEntry {
  std::int16_t id;
  GBuffer name;
  std::uint32_t dataPosition;
  std::uint32_t dataLength;
};

// Reads the structure of a classic Macintosh resource fork: types, their resources, and where the data of each lies. It
// trusts no offset: whatever leads beyond the stream raises 2453.
class GResourceFork {
 public:
  // Works on a clone.
  explicit GResourceFork(const GInStream& stream);
  ~GResourceFork();

  const GResourceForkHeader& GetHeader();
  const GResourceForkMap& GetMap();
  GResourceType GetType(std::uint16_t index);
  GResourceEntry GetResource(const GResourceType& type, std::uint32_t index);

 private:
  void ReadAt(std::uint64_t position, void* out, std::int32_t count);

  std::unique_ptr<GInStream> stream_;
  std::int64_t position_ = 0;
  bool haveHeader_ = false;
  bool haveMap_ = false;
  GResourceForkHeader header_;
  GResourceForkMap map_;
};
