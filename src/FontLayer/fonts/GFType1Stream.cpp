/*
 * Splits a Type 1 font program into clear text, encrypted part and trailer, and turns files with
 * segment headers or hexadecimal digits into plain binary form. FindEncrypted and FindTrailer set
 * the two borders from which GetSegmentLengths takes its lengths. MakeRaw joins segments before it
 * asks for them, since the headers would otherwise be counted as part of the program.
 */
#include "FontLayer/fonts/GFType1Stream.h"

#include <algorithm>
#include <charconv>

#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/fonts/GFTableReader.h"

namespace {

constexpr std::string_view kEncrypted = "eexec";
constexpr std::string_view kWhite = " \t\r\n";

int GetHexDigit(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  if ((c | 0x20) >= 'a' && (c | 0x20) <= 'f') return (c | 0x20) - 'a' + 10;
  return -1;
}

// Where the encrypted part begins; npos when there is none.
std::size_t FindEncrypted(std::string_view program) {
  for (std::size_t at = program.find(kEncrypted); at != program.npos; at = program.find(kEncrypted, at + 1)) {
    std::size_t start = at + kEncrypted.size();
    // The word counts only with white space after it; at the end of the data or within a longer
    // word the search goes on.
    if (start >= program.size() || kWhite.find(program[start]) == kWhite.npos) continue;
    // One line end or blanks; the encrypted bytes themselves never begin with white space.
    while (start < program.size() && kWhite.find(program[start]) != kWhite.npos) ++start;
    return start;
  }
  return program.npos;
}

// Where the trailer begins: 512 zeros, in lines, and what follows them.
std::size_t FindTrailer(std::string_view program, std::size_t start) {
  // The last mark is taken, and one before the encrypted part does not count.
  const std::size_t mark = program.rfind("cleartomark");
  if (mark == program.npos || mark < start) return program.size();
  int zeros = 0;
  std::size_t at = mark;
  // Walks backwards over zeros and white space. Stopping at 512 zeros matters, because encrypted
  // data may themselves end in zeros, which must stay with them.
  while (at > start && zeros < 512) {
    const char c = program[at - 1];
    if (c == '0') {
      ++zeros;
    } else if (kWhite.find(c) == kWhite.npos) {
      break;
    }
    --at;
  }
  // Without zeros before the mark there is no trailer, and the rest counts as encrypted.
  return zeros > 0 ? at : program.size();
}

// The parts of a file in segments, put together.
GBuffer JoinSegments(std::string_view file) {
  GBuffer out;
  std::size_t at = 0;
  // A segment has the byte 0x80, its type and a length of four bytes, lowest first: 10 02 00 00
  // means 528. Any other type, such as the end mark 3, ends the loop.
  while (at + 6 <= file.size() && static_cast<std::uint8_t>(file[at]) == 0x80 &&
         (file[at + 1] == 1 || file[at + 1] == 2)) {
    std::uint32_t length = 0;
    for (int i = 3; i >= 0; --i) length = length << 8 | static_cast<std::uint8_t>(file[at + 2 + i]);
    out.AppendView(GFTableReader(file).Slice(at + 6, length));
    at += 6 + std::size_t{length};
  }
  return out;
}

}  // namespace

bool GFType1Stream::GetSegmentLengths(std::string_view program, std::int32_t (&lengths)[3]) {
  const std::size_t start = FindEncrypted(program);
  // The lengths stay unset here, so callers must look at the result first.
  if (start == program.npos) return false;
  const std::size_t trailer = FindTrailer(program, start);
  lengths[0] = static_cast<std::int32_t>(start);
  lengths[1] = static_cast<std::int32_t>(trailer - start);
  lengths[2] = static_cast<std::int32_t>(program.size() - trailer);
  return lengths[1] > 0;
}

bool GFType1Stream::GetSegmentLengths(GInStream& program, std::int32_t (&lengths)[3]) {
  GBuffer bytes;
  GInStreamReadAll(program, bytes);
  return GetSegmentLengths(bytes.View(), lengths);
}

double GFType1Stream::GetItalicAngle(std::string_view file) {
  constexpr std::string_view kKey = "/ItalicAngle";
  // Only clear text is searched, as encrypted bytes could match by chance; without an encrypted
  // part npos takes the whole file.
  const std::string_view text = file.substr(0, FindEncrypted(file));
  const std::size_t key = text.find(kKey);
  const std::size_t start = key == text.npos ? key : text.find_first_not_of(kWhite, key + kKey.size());
  double angle = 0;
  // from_chars skips no blanks, hence the search for `start`. When it finds no number, the angle
  // stays 0.
  if (start != text.npos) std::from_chars(text.data() + start, text.data() + text.size(), angle);
  return angle >= -360 && angle <= 360 ? angle : 0;
}

GBuffer GFType1Stream::MakeRaw(std::string_view file) {
  GBuffer raw = static_cast<std::uint8_t>(GFTableReader(file).GetByte(0)) == 0x80 ? JoinSegments(file) : GBuffer(file);
  std::int32_t lengths[3];
  if (!GetSegmentLengths(raw.View(), lengths)) return raw;
  const std::string_view program = raw.View(), encrypted = program.substr(lengths[0], lengths[1]);
  // Binary bytes hold something else than a digit among the first four, by the rules of the format.
  if (!std::all_of(encrypted.begin(), encrypted.begin() + std::min<std::size_t>(4, encrypted.size()),
                   [](char c) { return GetHexDigit(c) >= 0; })) {
    return raw;
  }
  // The views point into `raw`, so the result needs a buffer of its own.
  GBuffer out(program.substr(0, lengths[0]));
  int high = -1;
  for (const char c : encrypted) {
    const int digit = GetHexDigit(c);
    // Line breaks between digits are passed over; `high` keeps a first digit across them, so "4",
    // line end, "F" still gives 0x4F.
    if (digit < 0) continue;
    if (high < 0) {
      high = digit;
    } else {
      out.AppendByte(static_cast<std::uint8_t>(high << 4 | digit));
      high = -1;
    }
  }
  out.AppendView(program.substr(lengths[0] + lengths[1]));
  return out;
}
