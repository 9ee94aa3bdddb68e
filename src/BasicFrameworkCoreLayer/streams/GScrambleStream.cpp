#include "BasicFrameworkCoreLayer/streams/GScrambleStream.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"

namespace {

// Stored data depend on these two.
constexpr std::uint8_t kMask = 0xA7;
constexpr std::uint8_t kOffset = 0x3D;

}  // namespace

std::int32_t GEncryptOutStream::WriteBytes(const void* data, std::int32_t count) {
  scrambled_.SetLength(count);
  const std::uint8_t* bytes = static_cast<const std::uint8_t*>(data);
  std::transform(bytes, bytes + scrambled_.GetLength(), scrambled_.GetWritable(),
                 [](std::uint8_t byte) { return static_cast<std::uint8_t>((byte ^ kMask) + kOffset); });
  return target_->Write(scrambled_);
}

std::unique_ptr<GInStream> GDecryptInStream::Clone() const { return nullptr; }

std::int32_t GDecryptInStream::ReadInto(std::uint8_t* out, std::int32_t count) {
  const std::int32_t read = source_->ReadInto(out, count);
  for (std::int32_t i = 0; i < read; ++i) out[i] = static_cast<std::uint8_t>((out[i] - kOffset) ^ kMask);
  return read;
}

GString DecodeScrambledHexText(const GString& digits) {
  GMemoryInStream text(digits.ToBuffer(GEncoding::GetDefault()));
  GHexDecode scrambled(text);
  GDecryptInStream plain(scrambled);
  GBuffer bytes;
  GInStreamReadAll(plain, bytes);
  return GString(std::move(bytes), GUTF8Encoding::GetInstance());
}
