#include "BasicFrameworkCoreLayer/text/GResourceFork.h"

#include <cstring>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

namespace {

std::uint32_t BigEndian(const std::uint8_t* bytes, int count) {
  std::uint32_t value = 0;
  for (int i = 0; i < count; ++i) value = value << 8 | bytes[i];
  return value;
}

}  // namespace

GResourceFork::GResourceFork(const GInStream& stream) : stream_(stream.Clone()) {
  if (!stream_) throw GSimpleException(GErrorCode::kInvalidData);
  stream_->Rewind();
}

GResourceFork::~GResourceFork() = default;

void GResourceFork::ReadAt(std::uint64_t position, void* out, std::int32_t count) {
  const std::int64_t wanted = static_cast<std::int64_t>(position);
  if (wanted < position_) {
    stream_->Rewind();
    position_ = 0;
  }
  while (position_ < wanted) {
    const std::int64_t skipped = stream_->Skip(wanted - position_);
    if (skipped < 1) throw GSimpleException(GErrorCode::kUnexpectedEnd);
    position_ += skipped;
  }
  const std::int64_t read = ReadFully(*stream_, static_cast<std::uint8_t*>(out), count);
  position_ += read;
  if (read != count) throw GSimpleException(GErrorCode::kUnexpectedEnd);
}

const GResourceForkHeader& GResourceFork::GetHeader() {
  if (!haveHeader_) {
    std::uint8_t bytes[16];
    ReadAt(0, bytes, sizeof(bytes));
    header_ = {BigEndian(bytes, 4), BigEndian(bytes + 4, 4), BigEndian(bytes + 8, 4), BigEndian(bytes + 12, 4)};
    haveHeader_ = true;
  }
  return header_;
}

const GResourceForkMap& GResourceFork::GetMap() {
  if (!haveMap_) {
    const std::uint32_t start = GetHeader().mapOffset;
    std::uint8_t bytes[6];  // behind a copy of the header and fields of the system that had it open
    ReadAt(start + std::uint64_t{24}, bytes, sizeof(bytes));
    map_ = {start + BigEndian(bytes, 2), start + BigEndian(bytes + 2, 2),
            static_cast<std::uint16_t>(BigEndian(bytes + 4, 2) + 1)};
    haveMap_ = true;
  }
  return map_;
}

GResourceType GResourceFork::GetType(std::uint16_t index) {
  const GResourceForkMap& map = GetMap();
  if (index >= map.typeCount) throw GSimpleException(GErrorCode::kUnexpectedEnd);
  std::uint8_t bytes[8];
  ReadAt(map.typeListPosition + std::uint64_t{2} + index * std::uint64_t{8}, bytes, sizeof(bytes));
  GResourceType result{{}, BigEndian(bytes + 4, 2) + 1, map.typeListPosition + BigEndian(bytes + 6, 2)};
  std::memcpy(result.type, bytes, sizeof(result.type));
  return result;
}

GResourceEntry GResourceFork::GetResource(const GResourceType& type, std::uint32_t index) {
  const std::uint32_t nameList = GetMap().nameListPosition;
  std::uint8_t bytes[12];
  ReadAt(type.referenceListPosition + index * std::uint64_t{12}, bytes, sizeof(bytes));
  const std::uint64_t dataStart = std::uint64_t{header_.dataOffset} + BigEndian(bytes + 5, 3);

  GResourceEntry result{
      static_cast<std::int16_t>(BigEndian(bytes, 2)), {}, static_cast<std::uint32_t>(dataStart + 4), 0};
  const std::uint32_t nameOffset = BigEndian(bytes + 2, 2);
  if (nameOffset != 0xFFFF) {
    const std::uint64_t position = std::uint64_t{nameList} + nameOffset;
    std::uint8_t length;
    ReadAt(position, &length, 1);
    result.name.SetLength(length);
    ReadAt(position + 1, result.name.GetWritable(), length);
  }
  ReadAt(dataStart, bytes, 4);
  result.dataLength = BigEndian(bytes, 4);
  return result;
}
