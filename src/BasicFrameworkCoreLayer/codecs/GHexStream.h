#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Decodes hexadecimal text up to ">" or the end of the source. White space (see GBufferText.h) is skipped; any other
// character that is no digit is an error (2452). A lone last digit counts only before ">".
class GHexDecode final : public GInStream {
 public:
  explicit GHexDecode(GInStreamRef source);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  int NextDigit();  // or one of the marks behind the last digit

  GInStreamRef source_;
  GByteSource input_;
  bool ended_ = false;
};

// Delivers its source as lower-case hexadecimal text, with ">" behind the last digit when asked for.
class GHexEncode final : public GInStream {
 public:
  GHexEncode(GInStreamRef source, bool writeEndMarker);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  GInStreamRef source_;
  GByteSource input_;
  char pending_ = 0;  // the second digit of a byte, while undelivered
  bool ended_ = false;
  bool writeEndMarker_;
};

void HexEncodeBuffer(const GBuffer& in, GBuffer& out);
void HexDecodeBuffer(const GBuffer& in, GBuffer& out);

// Decodes the text of a message, given as digits, and resolves its escapes: "n" behind an escape byte (see
// GBufferText.h) is the line end, "t" a tab.
void DecodeHexMessageText(const char* digits, std::int32_t digitCount, GBuffer& out);
