#include "BasicFrameworkCoreLayer/codecs/GJPXTileParts.h"

#include <algorithm>

namespace {

std::int32_t gIncrement = 0;

std::uint32_t ReadNumber(const GBuffer& data, std::int64_t at, int bytes) {
  std::uint32_t number = 0;
  for (int i = 0; i < bytes; ++i) number = number << 8 | data[static_cast<std::int32_t>(at + i)];
  return number;
}

}  // namespace

void Set_OpenJPEG_TNsot_Increment(std::int32_t increment) { gIncrement = increment; }

void GJPXCorrectTileParts(GBuffer& codeStream) {
  constexpr std::uint32_t kTilePart = 0xFF90;
  constexpr std::int64_t kHeader = 12;  // marker, its length, tile, length of the part, part, count
  if (gIncrement == 0) return;
  std::int64_t at = 2;  // behind the marker of the start
  while (at + kHeader <= codeStream.GetLength()) {
    const bool isPart = ReadNumber(codeStream, at, 2) == kTilePart;
    if (isPart) {
      std::uint8_t& count = codeStream.GetWritable()[at + kHeader - 1];
      if (count != 0) count = static_cast<std::uint8_t>(std::clamp(count + gIncrement, 0, 255));
    }
    const std::uint32_t length = isPart ? ReadNumber(codeStream, at + 6, 4) : 2 + ReadNumber(codeStream, at + 2, 2);
    if (length < 4) return;  // the last part need not tell
    at += length;
  }
}
