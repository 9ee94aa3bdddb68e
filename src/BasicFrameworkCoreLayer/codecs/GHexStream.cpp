/*
 * Converts between bytes and hexadecimal text, as pull streams and as helpers for whole buffers.
 * The two streams take blocks from input_, translate them through tables built at compile time,
 * and advance input_ by just what they used. Decoding takes whole pairs of digits in a quick loop
 * and falls back on NextDigit for white space, marks and pairs split between blocks. Once ended_
 * is set, reads return -1 until Rewind. The buffer helpers run a stream over memory, while
 * DecodeHexMessageText uses the table directly.
 */
#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "BasicFrameworkCoreLayer/codecs/ASCIISpace.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"

namespace {

// The marks lie above 15, the highest digit value, so one comparison tells them from digits.
// kEndOfData is no entry of the table; it comes from NextDigit alone.
constexpr std::uint8_t kSpace = 0x10;
constexpr std::uint8_t kEndMarker = 0x20;
constexpr std::uint8_t kInvalid = 0x40;
constexpr int kEndOfData = 0x80;

// What each character means: the value of a digit or one of the marks.
constexpr std::array<std::uint8_t, 256> kMeanings = [] {
  std::array<std::uint8_t, 256> meanings{};
  for (int c = 0; c < 256; ++c) {
    meanings[static_cast<std::size_t>(c)] = static_cast<std::uint8_t>(c >= '0' && c <= '9'   ? c - '0'
                                                                      : c >= 'a' && c <= 'f' ? c - 'a' + 10
                                                                      : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                                                      : IsASCIISpace(c)      ? kSpace
                                                                      : c == '>'             ? kEndMarker
                                                                                             : kInvalid);
  }
  return meanings;
}();

// The two digits of every byte.
constexpr std::array<std::array<char, 2>, 256> kHexPairs = [] {
  std::array<std::array<char, 2>, 256> digits{};
  for (std::size_t i = 0; i < 256; ++i) digits[i] = {"0123456789abcdef"[i >> 4], "0123456789abcdef"[i & 15]};
  return digits;
}();

}  // namespace

GHexDecode::GHexDecode(GInStreamRef source) : source_(std::move(source)), input_(*source_) {}

// Returns 0 to 15 for a digit, else kEndMarker or kEndOfData. White space is skipped here, and an
// invalid character throws.
int GHexDecode::NextDigit() {
  for (;;) {
    const int next = input_.Next();
    if (next < 0) return kEndOfData;
    const std::uint8_t meaning = kMeanings[static_cast<std::size_t>(next)];
    if (meaning == kInvalid) throw GSimpleException(GErrorCode::kInvalidData);
    if (meaning != kSpace) return meaning;
  }
}

std::int32_t GHexDecode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (ended_) return -1;
  std::int32_t produced = 0;
  while (produced < count) {
    std::int32_t have;
    const std::uint8_t* text = input_.GetBlock(have);
    // Limited by the text at hand and by the room: 7 characters and room for 10 bytes make 3
    // pairs, with one character left over.
    const std::int32_t pairs = std::min(have / 2, count - produced);
    std::int32_t i = 0;
    for (; i < pairs; ++i) {
      const std::uint8_t high = kMeanings[text[2 * i]];
      const std::uint8_t low = kMeanings[text[2 * i + 1]];
      // The OR exceeds 15 as soon as either character is a mark. The pair is then left in input_
      // for NextDigit to sort out.
      if ((high | low) > 15) break;
      out[produced + i] = static_cast<std::uint8_t>(high << 4 | low);
    }
    input_.Advance(2 * i);
    produced += i;
    // Go on quickly only if no mark stopped the loop and the block held a pair. A block of one
    // character must go the slow way, or the loop would never get past it.
    if (i == pairs && have > 1) continue;

    const int high = NextDigit();
    // A mark in place of the first digit is copied to low, so low alone tells of the end and
    // nothing is read behind the mark.
    const int low = high > 15 ? high : NextDigit();
    // A lone digit before the end marker is the high half of a byte: "4>" gives 0x40. At the end
    // of the source without a marker it is dropped.
    if (low == kEndMarker && high < 16) out[produced++] = static_cast<std::uint8_t>(high << 4);
    ended_ = low > 15;
    // Bytes already decoded are delivered first; the next read then returns -1.
    if (ended_) return produced > 0 ? produced : -1;
    out[produced++] = static_cast<std::uint8_t>(high << 4 | low);
  }
  return produced;
}

void GHexDecode::Rewind() {
  input_.Reset();
  ended_ = false;
  source_->Rewind();
}

std::unique_ptr<GInStream> GHexDecode::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  auto copy = std::make_unique<GHexDecode>(std::move(source));
  // input_ is tied to a source, so the copy's has to be made over the copy's own source, not over
  // the original's.
  copy->input_ = input_.CloneOver(*copy->source_);
  copy->ended_ = ended_;
  return copy;
}

GHexEncode::GHexEncode(GInStreamRef source, bool writeEndMarker)
    : source_(std::move(source)), input_(*source_), writeEndMarker_(writeEndMarker) {}

std::int32_t GHexEncode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (ended_) return -1;
  std::int32_t produced = 0;
  // An odd count splits a byte: AB CD read with a count of 3 gives "abc" and keeps "d", which
  // opens the next read. Zero can stand for "nothing pending" because no digit has that code.
  if (pending_ && count > 0) {
    out[produced++] = static_cast<std::uint8_t>(pending_);
    pending_ = 0;
  }
  while (produced < count) {
    std::int32_t have;
    const std::uint8_t* bytes = input_.GetBlock(have);
    if (have < 1) {
      // There is room, since the loop runs only while produced is below count.
      if (writeEndMarker_) out[produced++] = '>';
      ended_ = true;
      return produced > 0 ? produced : -1;
    }
    const std::int32_t whole = std::min(have, (count - produced) / 2);
    for (std::int32_t i = 0; i < whole; ++i) std::memcpy(out + produced + 2 * i, kHexPairs[bytes[i]].data(), 2);
    produced += 2 * whole;
    input_.Advance(whole);
    // One place is left, so the next byte is split. If the block is used up, the next turn fetches
    // another, finds whole to be 0 and comes here again.
    if (count - produced == 1 && whole < have) {
      const std::array<char, 2>& digits = kHexPairs[bytes[whole]];
      // digits refers to the table, not to the block, and so outlives this call.
      input_.Advance(1);
      out[produced++] = static_cast<std::uint8_t>(digits[0]);
      pending_ = digits[1];
    }
  }
  return produced;
}

void GHexEncode::Rewind() {
  input_.Reset();
  pending_ = 0;
  ended_ = false;
  source_->Rewind();
}

std::unique_ptr<GInStream> GHexEncode::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  auto copy = std::make_unique<GHexEncode>(std::move(source), writeEndMarker_);
  copy->input_ = input_.CloneOver(*copy->source_);
  copy->pending_ = pending_;
  copy->ended_ = ended_;
  return copy;
}

void HexEncodeBuffer(const GBuffer& in, GBuffer& out) {
  GMemoryInStream source(in);
  GHexEncode encode(source, false);
  GBuffer result;
  GInStreamReadAll(encode, result);
  out.Swap(result);
}

// out is replaced only at the end: text that makes the decoder throw leaves it as it was.
void HexDecodeBuffer(const GBuffer& in, GBuffer& out) {
  GMemoryInStream source(in);
  GHexDecode decode(source);
  GBuffer result;
  GInStreamReadAll(decode, result);
  out.Swap(result);
}

void DecodeHexMessageText(const char* digits, std::int32_t digitCount, GBuffer& out) {
  out.SetLength(0);
  int previous = 0;
  // An odd last digit is ignored: 5 digits give 2 bytes.
  for (std::int32_t i = 0; i + 1 < digitCount; i += 2) {
    // The mask turns a mark into 0, so unlike GHexDecode this neither skips white space nor
    // throws.
    const int byte = (kMeanings[static_cast<std::uint8_t>(digits[i])] & 15) << 4 |
                     (kMeanings[static_cast<std::uint8_t>(digits[i + 1])] & 15);
    if (IsEscapeByte(previous) && (byte == 'n' || byte == 't')) {
      // The escape byte was appended one turn earlier, before its meaning was known, and is taken
      // back here.
      out.SetLength(out.GetLength() - 1);
      if (byte == 'n') {
        out.AppendBuffer(GetLineEnd());
      } else {
        out.AppendByte('\t');
      }
    } else {
      out.AppendByte(static_cast<std::uint8_t>(byte));
    }
    previous = byte;
  }
}
