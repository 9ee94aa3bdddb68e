#include "BasicFrameworkCoreLayer/streams/GText2BinStream.h"

#include <utility>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/platform/GSystemInfo.h"
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

GText2BinStream::GText2BinStream(GOutStreamRef target, const GEncoding* encoding) : target_(std::move(target)) {
  SetEncoding(encoding, true);
}

void GText2BinStream::SetEncoding(const GEncoding* encoding, bool writeMark) {
  encoding_ = encoding;
  if (writeMark && encoding == GUnicodeEncoding::GetInstance()) {
    constexpr std::uint16_t kMark = 0xFEFF;
    target_->WriteBytes(&kMark, sizeof(kMark));
  }
  lineEnd_ = GetLineEnding().ToBuffer(encoding);
  quote_ = GString("\"").ToBuffer(encoding);
}

void GText2BinStream::WriteText(const GString& text) { target_->Write(text.ToBuffer(encoding_)); }

void GText2BinStream::WriteCText(const char* text) { WriteText(GString(text)); }

void GText2BinStream::WriteQuotedString(const GString& text) {
  GBuffer units = text.ToUnicodeBuffer();
  EscapeTextUnits(units);
  target_->Write(quote_);
  WriteText(GString(units, GUnicodeEncoding::GetInstance()));
  target_->Write(quote_);
}

void GText2BinStream::WriteLineEnd() { target_->Write(lineEnd_); }
