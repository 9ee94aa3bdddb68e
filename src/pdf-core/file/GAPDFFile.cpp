/*
 * Finds the landmarks of a PDF by searching blocks of raw bytes for keywords: the header near the
 * start, the last "startxref" and the trailer behind the place it names. The searches build on
 * each other: FindTrailerAfterStartXRef calls ReadStartXRef, which calls FindStartXRefKeyword, and
 * adds the header offset because the number in the file counts from the header. Only the header
 * offset is kept between calls. The GADocImp functions look for the same header markers in a
 * stream, and parse or format the version text.
 */
#include "pdf-core/file/GAPDFFile.h"

#include <algorithm>
#include <string_view>

#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

constexpr std::string_view kHeader = "%PDF-";
constexpr std::string_view kPostScriptHeader = "%!PS-Adobe-";
// The leading space is part of the marker, so an ordinary "%PDF-" never matches it.
constexpr std::string_view kWrappedHeader = " PDF-";

// The range from tab to carriage return also takes in line feed, vertical tab and form feed; a
// zero byte doesn't count.
bool IsSpace(char byte) { return byte == ' ' || (byte >= '\t' && byte <= '\r'); }
bool IsDigit(char byte) { return byte >= '0' && byte <= '9'; }

// "1.7": one or two digits on each side of the point.
bool ParseVersionText(std::string_view text, std::int32_t& major, std::int32_t& minor, std::int32_t& length) {
  std::size_t at = 0;
  const auto readGroup = [&](std::int32_t& value) {
    if (at >= text.size() || !IsDigit(text[at])) return false;
    value = text[at++] - '0';
    if (at < text.size() && IsDigit(text[at])) value = value * 10 + (text[at++] - '0');
    return true;
  };
  // Kept apart from the parameters until the whole text has parsed, so that a failure leaves the
  // caller's values as they were.
  std::int32_t first, second;
  // What follows the second group is not looked at: "1.7" before a line end gives length 3, and
  // "1.234" gives 1.23 with length 4. "123.4" fails, as the third digit stands where the point
  // must be.
  if (!readGroup(first) || at >= text.size() || text[at++] != '.' || !readGroup(second)) return false;
  major = first;
  minor = second;
  length = static_cast<std::int32_t>(at);
  return true;
}

}  // namespace

GAPDFFile::~GAPDFFile() = default;

// Cuts the request to what is left of the file, then moves the position by the bytes really read.
// When ReadAt gives a negative result, the buffer ends up empty, the position stays and the caller
// gets that result.
std::int32_t GAPDFFile::Read(GBuffer& out, std::int32_t count) {
  const std::int64_t rest = std::max<std::int64_t>(0, GetLength() - GetPosition());
  out.SetLength(static_cast<std::int32_t>(std::min<std::int64_t>(count, rest)));
  const std::int32_t got = ReadAt(GetPosition(), out.GetWritable(), out.GetLength());
  out.SetLength(std::max(got, 0));
  Seek(GetPosition() + out.GetLength());
  return got;
}

std::int64_t GAPDFFile::GetHeaderOffset() {
  // Any value from 0 up is an earlier result; -1 means that no search has succeeded yet.
  if (headerOffset_ >= 0) return headerOffset_;
  std::uint8_t start[1048];
  const std::string_view text(reinterpret_cast<const char*>(start),
                              static_cast<std::size_t>(ReadAt(0, start, sizeof(start))));
  std::size_t found = text.find(kHeader);
  if (found == std::string_view::npos) {
    found = text.find(kPostScriptHeader);
    if (found == std::string_view::npos) throw GASimpleException(GACode::kNoHeader);
    // "%!PS-Adobe-3.0 PDF-1.3" on one line.
    const std::size_t wrapped = text.find(kWrappedHeader, found);
    // A "%" between the two markers begins another comment, so the second marker no longer belongs
    // to the PostScript line. In the accepted case the header offset is that of "%!", not of "
    // PDF-".
    if (wrapped == std::string_view::npos || text.find('%', found + 1) < wrapped) {
      throw GASimpleException(GACode::kNoHeader);
    }
  }
  return headerOffset_ = static_cast<std::int64_t>(found);
}

std::int64_t GAPDFFile::FindStartXRefKeyword(std::int64_t endOffset) {
  std::uint8_t tail[1024];
  // With endOffset 5000 the block begins at 3976, so a keyword found at 1000 in it lies at 4976.
  // In a shorter file the block begins at 0.
  const std::int64_t start = std::max<std::int64_t>(0, endOffset - static_cast<std::int64_t>(sizeof(tail)));
  const std::int32_t have = ReadAt(start, tail, static_cast<std::int32_t>(endOffset - start));
  const std::string_view text(reinterpret_cast<const char*>(tail), static_cast<std::size_t>(have));
  const std::size_t found = text.rfind("startxref");
  if (found == std::string_view::npos) throw GASimpleException(GACode::kNoTrailer);
  return start + static_cast<std::int64_t>(found);
}

std::int64_t GAPDFFile::ReadStartXRef(std::int64_t endOffset) {
  std::uint8_t digits[24];
  // 9 is the length of "startxref". The 24 bytes must hold the white space and an optional plus
  // sign as well as the number.
  const std::int32_t have = ReadAt(FindStartXRefKeyword(endOffset) + 9, digits, sizeof(digits));
  std::int64_t value = 0;
  const std::uint8_t* at = digits;
  const std::uint8_t* end = digits + have;
  while (at != end && IsSpace(static_cast<char>(*at))) ++at;
  if (at != end && *at == '+') ++at;
  // Stopping at 2^58 keeps the next multiplication by ten, about 2.9e18, within 64 bits.
  for (; at != end && IsDigit(static_cast<char>(*at)) && value < (1LL << 58); ++at) value = value * 10 + (*at - '0');
  if (value <= 0) throw GASimpleException(GACode::kNoTrailer);
  return value;
}

bool GAPDFFile::EndsInUpdate() {
  std::uint8_t tail[1024];
  const std::int32_t have = ReadAt(FindStartXRefKeyword(GetLength()), tail, sizeof(tail));
  const std::string_view text(reinterpret_cast<const char*>(tail), static_cast<std::size_t>(std::max(have, 0)));
  const std::size_t found = text.find(" obj");
  // The text begins with "startxref", so a match is never at 0 and the byte before it exists. In
  // "12 0 obj" that byte is the last digit of the generation. Only the first " obj" is judged.
  return found != text.npos && IsDigit(text[found - 1]);
}

std::int64_t GAPDFFile::FindTrailerAfterStartXRef(std::int64_t endOffset) {
  constexpr std::string_view kTrailer = "trailer";
  constexpr std::int64_t kStep = 4096;
  std::uint8_t block[kStep];
  // Blocks overlap by 6 bytes, one less than the length of "trailer", so a keyword cut by the end
  // of one block is whole in the next.
  for (std::int64_t at = ReadStartXRef(endOffset) + GetHeaderOffset();; at += kStep - 6) {
    const std::int32_t have = ReadAt(at, block, kStep);
    if (have < 1) return 0;
    const std::string_view text(reinterpret_cast<const char*>(block), static_cast<std::size_t>(have));
    const std::size_t found = text.find(kTrailer);
    if (found != std::string_view::npos) return at + static_cast<std::int64_t>(found + kTrailer.size());
  }
}

// Takes the first marker with a readable version behind it and passes over those without. The
// position is that of the version itself. After a false result it may have changed, while length,
// major and minor have not.
bool GADocImp::ReadHeaderVersion(GInStream& in, std::int32_t& position, std::int32_t& length, std::int32_t& major,
                                 std::int32_t& minor) {
  std::uint8_t start[1056];
  const std::string_view text(reinterpret_cast<const char*>(start),
                              static_cast<std::size_t>(ReadFully(in, start, sizeof(start))));
  for (std::size_t at = text.find(kHeader); at != std::string_view::npos; at = text.find(kHeader, at + 1)) {
    position = static_cast<std::int32_t>(at + kHeader.size());
    if (ParseVersionText(text.substr(at + kHeader.size()), major, minor, length)) return true;
  }
  for (std::size_t at = text.find(kPostScriptHeader); at != std::string_view::npos;
       at = text.find(kPostScriptHeader, at + 1)) {
    std::int32_t ignored, ignoredToo, ignoredLength;
    if (!ParseVersionText(text.substr(at + kPostScriptHeader.size()), ignored, ignoredToo, ignoredLength)) continue;
    // 14 is the 11 characters of the PostScript marker and a version such as "3.0". In
    // "%!PS-Adobe-3.0 PDF-1.3" the second marker is then found at 14, and the position becomes 19.
    const std::size_t wrapped = text.find(kWrappedHeader, at + 14);
    if (wrapped == std::string_view::npos) continue;
    position = static_cast<std::int32_t>(wrapped + kWrappedHeader.size());
    if (ParseVersionText(text.substr(wrapped + kWrappedHeader.size()), major, minor, length)) return true;
  }
  return false;
}

bool GADocImp::ParseVersion(const char* text, std::int32_t& major, std::int32_t& minor, std::int32_t& length) {
  return ParseVersionText(text, major, minor, length);
}

void GADocImp::FormatVersion(std::int32_t major, std::int32_t minor, std::int32_t width, GBuffer& out) {
  std::string text = std::to_string(major) + '.' + std::to_string(minor);
  // Pads with spaces or cuts to exactly the width: 1.7 in width 4 becomes "1.7 ", while 1.10 in
  // width 3 loses its last digit.
  text.resize(static_cast<std::size_t>(width), ' ');
  out.AssignData(text.data(), text.size());
}
