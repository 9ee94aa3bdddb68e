// Any bytes as the text form of a message. What was read writes and reads back the same.

#include <cstdlib>

#include "BasicFrameworkCoreLayer/text/GLngMessage.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const GBuffer bytes = GBuffer::FromData(data, static_cast<std::int32_t>(size));
  GLngMessage message, again;
  GLngMessage::Deserialize(GString(bytes, GUTF8Encoding::GetInstance()), message);
  message.ToString();
  GString written, rewritten;
  message.Serialize(written);
  GLngMessage::Deserialize(written, again);
  again.Serialize(rewritten);
  if (!(written == rewritten)) std::abort();
  return 0;
}
