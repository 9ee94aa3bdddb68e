#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/streams/GBufferedStream.h"

class GEncoding;
class GString;

// Reads text from bytes: lines, words between white space (space, tab, CR, LF) and double-quoted strings. As a stream
// it passes on the bytes behind the text read so far.
class GBin2TextStream final : public GBufferedInStream {
 public:
  // Without an encoding a byte-order mark tells it; text without a mark is in the system's.
  GBin2TextStream(GStreamRef<GBufferedInStream> source, const GEncoding* encoding);

  const GEncoding* GetEncoding() const { return encoding_; }
  // From the current position on; a byte-order mark there is skipped.
  void SetEncoding(const GEncoding* encoding);

  // The rest of the line; CR, LF and CRLF end it. These three answer false when the text had ended before, and give an
  // empty text for bytes that are not valid in the encoding.
  bool ReadLine(GString& out);
  // The next line that is not blank, from its first character on; its end is left.
  bool ReadNextLine(GString& out);
  bool ReadWord(GString& out);
  // A quoted string at the very position, without its quotes and escapes: \n is the line end, \t a tab, and \", \' and
  // \\ the second character. False, with what was read, when the closing quote is missing, and false with an empty
  // text when there is no opening one; then nothing is read.
  bool ReadQuotedString(GString& out);
  // Both answer how many characters they skipped.
  std::int32_t SkipSpaces(bool includeLineEnds);
  std::int32_t SkipCharsOf(const GString& characters);

  std::unique_ptr<GInStream> Clone() const override { return nullptr; }
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override { return source_->ReadInto(out, count); }
  std::int64_t Skip(std::int64_t count) override { return source_->Skip(count); }
  void Rewind() override {}
  const std::uint8_t* Peek(std::int32_t& have) override { return source_->Peek(have); }
  void Consume(std::int32_t count) override { source_->Consume(count); }
  std::int32_t Unread(std::int32_t count) override { return source_->Unread(count); }
  std::int32_t SetMark() override { return source_->SetMark(); }
  std::int32_t ResetToMark() override { return source_->ResetToMark(); }

 private:
  bool SkipMark(const char* mark, std::int32_t length);
  std::int32_t ReadUnit();  // -1 at the end
  template <class Stop>
  std::int32_t ReadUntil(Stop stop, GBuffer* out);
  bool Deliver(const GBuffer& bytes, std::int32_t count, GString& out) const;
  void AppendUnit(GBuffer& out, std::int32_t unit) const;

  GStreamRef<GBufferedInStream> source_;
  const GEncoding* encoding_ = nullptr;
  bool wide_ = false;      // 16-bit units
  bool swapped_ = false;   // in the other byte order
  bool shiftJIS_ = false;  // the second byte of a character may look like a backslash
};
