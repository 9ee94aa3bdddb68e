/*
 * Decodes text on top of a buffered byte stream. SetEncoding settles the width and byte order of a
 * unit; the readers then scan with ReadUntil, which consumes the units before a stopping one and
 * leaves that one in the source. Units read too far are given back with Unread, so the source
 * stands right behind the text read so far, and text and raw bytes can be read in turn.
 */
#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"

#include <bit>
#include <cstring>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

constexpr char kNativeMark[] = "\xFF\xFE", kForeignMark[] = "\xFE\xFF", kUTF8Mark[] = "\xEF\xBB\xBF";
// The names of the marks, AppendUnit and the unswapped branch of ReadUnit all take the low byte as
// the first one.
static_assert(std::endian::native == std::endian::little);

constexpr bool IsBlank(std::int32_t unit) { return unit == ' ' || unit == '\t'; }
constexpr bool IsLineEnd(std::int32_t unit) { return unit == '\r' || unit == '\n'; }
constexpr bool IsSpace(std::int32_t unit) { return IsBlank(unit) || IsLineEnd(unit); }
// The first bytes of two-byte characters in Shift-JIS. The second byte may be 0x5C, the code of a
// backslash.
constexpr bool IsLeadByte(std::int32_t byte) {
  return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC);
}

}  // namespace

GBin2TextStream::GBin2TextStream(GStreamRef<GBufferedInStream> source, const GEncoding* encoding)
    : source_(std::move(source)) {
  SetEncoding(encoding);
}

bool GBin2TextStream::SkipMark(const char* mark, std::int32_t length) {
  std::uint8_t bytes[3];
  const std::int64_t read = ReadFully(*source_, bytes, length);
  if (read == length && std::memcmp(bytes, mark, static_cast<std::size_t>(length)) == 0) return true;
  // Gives back just what was read, which near the end of the data can be less than the mark.
  source_->Unread(static_cast<std::int32_t>(read));
  return false;
}

void GBin2TextStream::SetEncoding(const GEncoding* encoding) {
  // The same encoding again must not look for a mark in the middle of the text. Null always goes
  // on, since it asks for a new detection.
  if (encoding && encoding == encoding_) return;
  encoding_ = encoding;
  swapped_ = false;
  if (!encoding || encoding == GUnicodeEncoding::GetInstance()) {
    const bool native = SkipMark(kNativeMark, 2);
    swapped_ = !native && SkipMark(kForeignMark, 2);
    if (native || swapped_) encoding_ = GUnicodeEncoding::GetInstance();
  }
  // Runs after the 16-bit marks, so a text found to be Unicode above is not tested again.
  if ((!encoding_ || encoding_ == GUTF8Encoding::GetInstance()) && SkipMark(kUTF8Mark, 3)) {
    encoding_ = GUTF8Encoding::GetInstance();
  }
  if (!encoding_) encoding_ = GPlatformEncoding::GetSystemEncoding();
  wide_ = encoding_ == GUnicodeEncoding::GetInstance();
  shiftJIS_ = encoding_ == GPlatformEncoding::GetMacJapaneseEncoding();
}

std::int32_t GBin2TextStream::ReadUnit() {
  std::uint8_t bytes[2];
  if (!wide_) return source_->ReadInto(bytes, 1) < 1 ? -1 : bytes[0];
  // Half a unit at the end of the data counts as the end.
  if (ReadFully(*source_, bytes, 2) < 2) return -1;
  // The bytes 30 42 give 0x3042 when swapped and 0x4230 when not.
  return swapped_ ? bytes[0] << 8 | bytes[1] : bytes[1] << 8 | bytes[0];
}

void GBin2TextStream::AppendUnit(GBuffer& out, std::int32_t unit) const {
  const std::uint8_t bytes[2] = {static_cast<std::uint8_t>(unit), static_cast<std::uint8_t>(unit >> 8)};
  out.Append(bytes, wide_ ? 2 : 1);
}

// Reads, and appends in the host's byte order, the units before the first that `stop` wants; their count.
template <class Stop>
std::int32_t GBin2TextStream::ReadUntil(Stop stop, GBuffer* out) {
  // Works on whole blocks from Peek, so that the source isn't called for each unit. `count` is in
  // units: a two-byte Shift-JIS character counts as 2.
  std::int32_t count = 0;
  for (std::int32_t have; const std::uint8_t* bytes = source_->Peek(have);) {
    if (wide_) {
      // Rounding down to even would leave 0 bytes here and the loop would never advance, so this
      // unit is read through ReadUnit, which can cross the border.
      if (have == 1) {  // a unit on the border of two blocks
        const std::int32_t unit = ReadUnit();
        if (unit < 0) return count;
        if (stop(unit)) {
          source_->Unread(2);
          return count;
        }
        if (out) AppendUnit(*out, unit);
        ++count;
        continue;
      }
      // Of 7 bytes 6 are scanned; the last one is met again as the single byte of the next round.
      have &= ~1;
    }
    const std::int32_t size = wide_ ? 2 : 1;
    std::int32_t at = 0;
    if (!wide_) {
      while (at < have && !stop(bytes[at])) ++at;
    } else {
      const int high = swapped_ ? 0 : 1;
      while (at < have && !stop(bytes[at + high] << 8 | bytes[at + 1 - high])) at += 2;
    }
    if (out && swapped_) {
      for (std::int32_t i = 0; i < at; i += 2) AppendUnit(*out, bytes[i] << 8 | bytes[i + 1]);
    } else if (out) {
      out->Append(bytes, at);
    }
    source_->Consume(at);
    count += at / size;
    // Something was left in the block, so `stop` has matched. Otherwise the text goes on in the
    // next block.
    if (at < have) break;
  }
  return count;
}

// The text of what was read, of which there was some when `count` is above 0.
bool GBin2TextStream::Deliver(const GBuffer& bytes, std::int32_t count, GString& out) const {
  out = GString(bytes, encoding_);
  if (!out.IsValidInEncoding(encoding_)) out.Clear();
  return count > 0;
}

bool GBin2TextStream::ReadLine(GString& out) {
  GBuffer bytes;
  const std::int32_t count = ReadUntil(IsLineEnd, &bytes);
  const std::int32_t end = ReadUnit();
  if (end == '\r') {
    // A CR may be the first half of CRLF. Any other unit behind it belongs to the next line and
    // goes back.
    const std::int32_t next = ReadUnit();
    if (next >= 0 && next != '\n') source_->Unread(wide_ ? 2 : 1);
  }
  // An empty line has a count of 0 but did exist, so its line end alone makes the answer true.
  return Deliver(bytes, end < 0 ? count : 1, out);
}

bool GBin2TextStream::ReadNextLine(GString& out) {
  // Line ends are skipped too, so a count of 0 afterwards can only mean the end of the text.
  SkipSpaces(true);
  GBuffer bytes;
  const std::int32_t count = ReadUntil(IsLineEnd, &bytes);
  return Deliver(bytes, count, out);
}

bool GBin2TextStream::ReadWord(GString& out) {
  SkipSpaces(true);
  GBuffer bytes;
  const std::int32_t count = ReadUntil(IsSpace, &bytes);
  return Deliver(bytes, count, out);
}

bool GBin2TextStream::ReadQuotedString(GString& out) {
  out.Clear();
  const std::int32_t first = ReadUnit();
  if (first != '"') {
    if (first >= 0) source_->Unread(wide_ ? 2 : 1);
    return false;
  }
  GBuffer bytes;
  bool complete = false;
  for (;;) {
    // Lives outside the lambda because the two bytes of a character can lie in different blocks.
    // It is false at each stop, as `stop` matches only outside a character.
    bool inside = false;  // a character of two bytes
    ReadUntil(
        [&](std::int32_t unit) {
          if (!inside && (unit == '"' || unit == '\\')) return true;
          // For 83 5C the first byte sets `inside`, so 5C is taken as the second half and not as
          // an escape; it then clears the flag again.
          inside = shiftJIS_ && !inside && IsLeadByte(unit);
          return false;
        },
        &bytes);
    std::int32_t unit = ReadUnit();
    complete = unit == '"';
    // Either the closing quote or the end of the data; only the quote has set `complete`.
    if (unit != '\\') break;
    unit = ReadUnit();
    if (unit == 'n') {
      for (const std::uint8_t end : GetLineEnd()) AppendUnit(bytes, end);
    } else if (unit == 't') {
      AppendUnit(bytes, '\t');
    } else {
      // An unknown escape keeps its backslash: \x stays \x. A backslash that is the last unit of
      // the data is kept as well.
      if (unit != '"' && unit != '\'' && unit != '\\') AppendUnit(bytes, '\\');
      if (unit < 0) break;
      AppendUnit(bytes, unit);
    }
  }
  out = GString(bytes, encoding_);
  return complete;
}

std::int32_t GBin2TextStream::SkipSpaces(bool includeLineEnds) {
  return includeLineEnds ? ReadUntil([](std::int32_t unit) { return !IsSpace(unit); }, nullptr)
                         : ReadUntil([](std::int32_t unit) { return !IsBlank(unit); }, nullptr);
}

std::int32_t GBin2TextStream::SkipCharsOf(const GString& characters) {
  // Converted once to the encoding of the stream, so that the units can be compared as they are
  // read.
  const GBuffer set = characters.ToBuffer(encoding_);
  return ReadUntil(
      [&](std::int32_t unit) {
        return wide_ ? set.FindUnit(static_cast<std::uint16_t>(unit)) < 0
                     : set.View().find(static_cast<char>(unit)) == std::string_view::npos;
      },
      nullptr);
}
