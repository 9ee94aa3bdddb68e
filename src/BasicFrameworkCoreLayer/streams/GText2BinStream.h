#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

class GEncoding;
class GString;

// Writes texts as bytes of an encoding; raw bytes may go between them. 16-bit text begins with a byte-order mark.
class GText2BinStream final : public GOutStream {
 public:
  GText2BinStream(GOutStreamRef target, const GEncoding* encoding);
  void SetEncoding(const GEncoding* encoding, bool writeMark);

  void WriteText(const GString& text);
  void WriteCText(const char* text);  // in the default encoding
  // Between double quotes, with escapes for tabs, line ends, quotes and backslashes.
  void WriteQuotedString(const GString& text);
  void WriteLineEnd();

  std::int32_t WriteBytes(const void* data, std::int32_t count) override { return target_->WriteBytes(data, count); }
  void Flush() override { target_->Flush(); }
  std::int64_t GetPosition() const override { return target_->GetPosition(); }

 private:
  GOutStreamRef target_;
  const GEncoding* encoding_ = nullptr;
  GBuffer lineEnd_;
  GBuffer quote_;
};
