#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GProgress.h"

namespace {

constexpr std::int32_t kChunk = 102400;

}  // namespace

std::int64_t GInStreamGetLength(GInStream& stream) {
  stream.Rewind();
  std::int64_t length = 0;
  while (const std::int64_t skipped = std::max<std::int64_t>(stream.Skip(1 << 30), 0)) length += skipped;
  stream.Rewind();
  return length;
}

std::int32_t GInStreamReadAll(GInStream& stream, GBuffer& out) {
  stream.Rewind();
  const std::int32_t before = out.GetLength();
  while (AppendFrom(stream, out, kChunk) > 0) {
  }
  stream.Rewind();
  return out.GetLength() - before;
}

std::int64_t GInStreamCopyToOutStream(GInStream& source, GOutStream& target) {
  std::int64_t total = 0;
  GBuffer scratch;
  for (;;) {
    const GProgressScope cancel(0);
    std::int32_t have;
    if (const std::uint8_t* lent = source.Peek(have)) {
      have = std::min(have, kChunk);
      total += target.WriteBytes(lent, have);
      source.Consume(have);
    } else {
      if (source.Read(scratch, kChunk) < 1) return total;
      total += target.Write(scratch);
    }
  }
}

bool GInStreamsEqual(GInStream& a, GInStream& b) {
  GBuffer ofA, ofB;
  do {
    const GProgressScope cancel(0);
    ReadFully(a, ofA, kChunk);
    ReadFully(b, ofB, kChunk);
    if (ofA != ofB) return false;
  } while (!ofA.IsEmpty());
  return true;
}
