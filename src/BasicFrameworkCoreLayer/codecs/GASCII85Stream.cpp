/*
 * Turns bytes into base-85 text and back while a reader pulls on the stream. Both directions
 * convert whole groups straight from the source's current block into the caller's memory, and fall
 * back on a single group taken byte by byte where the block, the caller's room or plain input runs
 * out. What that slow group yields beyond the request waits in pending_, which the next read
 * empties first. ended_ stops further reading of the source, but leftovers may still be due then,
 * so Rewind and Clone treat position, leftovers and flag together.
 */
#include "BasicFrameworkCoreLayer/codecs/GASCII85Stream.h"

#include <algorithm>
#include <cstring>

#include "BasicFrameworkCoreLayer/codecs/ASCIISpace.h"
#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

constexpr std::int32_t kDigits = 5;
constexpr std::int32_t kBytes = 4;
constexpr std::int32_t kLongestText = kDigits + 2;  // the last group and the end marker

// Highest byte first, since the first digit of a group has the greatest weight.
void PutBytes(std::uint32_t value, std::uint8_t* out) {
  for (int i = 0; i < kBytes; ++i) out[i] = static_cast<std::uint8_t>(value >> (24 - 8 * i));
}

std::uint32_t GetBytes(const std::uint8_t* in) {
  return static_cast<std::uint32_t>(in[0]) << 24 | static_cast<std::uint32_t>(in[1]) << 16 |
         static_cast<std::uint32_t>(in[2]) << 8 | in[3];
}

// A group of digits, or false when a character is none or the value has more than 32 bits.
bool DecodeDigits(const std::uint8_t* text, std::uint32_t& value) {
  // Five digits reach 85^5 - 1 = 4437053124, which 32 bits cannot hold, so the range is checked on
  // a wider sum. The greatest group allowed is "s8W-!", for 4294967295.
  std::uint64_t sum = 0;
  bool good = true;
  for (int i = 0; i < kDigits; ++i) {
    // Unsigned: a character below '!' wraps to a huge number, so the one comparison with 85
    // catches both sides.
    const std::uint32_t digit = text[i] - static_cast<std::uint32_t>('!');
    good &= digit < 85;
    sum = sum * 85 + digit;
  }
  value = static_cast<std::uint32_t>(sum);
  return good && sum <= 0xFFFFFFFFu;
}

// For 4294967295, high is 6993 and gives the digits 82 and 23; low is 391170 and gives 54, 12 and
// 0: "s8W-!".
void EncodeDigits(std::uint32_t value, std::uint8_t* out) {
  // Two halves, so that the divisions do not wait for each other.
  std::uint32_t high = value / (85 * 85 * 85);
  std::uint32_t low = value % (85 * 85 * 85);
  out[1] = static_cast<std::uint8_t>('!' + high % 85);
  out[0] = static_cast<std::uint8_t>('!' + high / 85);
  out[4] = static_cast<std::uint8_t>('!' + low % 85);
  low /= 85;
  out[3] = static_cast<std::uint8_t>('!' + low % 85);
  out[2] = static_cast<std::uint8_t>('!' + low / 85);
}

}  // namespace

// input_ reads from *source_, so source_ has to be declared, and thus initialised, before it.
GASCII85Decode::GASCII85Decode(GInStreamRef source) : source_(std::move(source)), input_(*source_) {}

// The next group with whatever stands between its digits; the number of bytes it holds, 0 at the end.
std::int32_t GASCII85Decode::ReadGroup(std::uint8_t* bytes) {
  std::uint8_t digits[kDigits];
  std::int32_t count = 0;
  bool tilde = false;
  while (count < kDigits) {
    const int next = input_.Next();
    // Also skips white space between '~' and '>'.
    if (next >= 0 && IsASCIISpace(next)) continue;
    // A source that stops without the marker, or after a lone '~', ends the data just as "~>"
    // does.
    if (next < 0 || (tilde && next == '>')) {
      ended_ = true;
      // One digit has only 85 values, too few to tell a byte.
      if (count == 1) throw GSimpleException(GErrorCode::kUnexpectedEnd);
      break;
    }
    if (next == '~' && !tilde) {
      tilde = true;
    } else if (next == 'z' && count == 0 && !tilde) {
      PutBytes(0, bytes);
      return kBytes;
    } else if (next >= '!' && next <= 'u' && !tilde) {
      digits[count++] = static_cast<std::uint8_t>(next);
    } else {
      throw GSimpleException(GErrorCode::kInvalidData);
    }
  }
  if (count == 0) return 0;

  // Missing digits count as 0, which makes the value too low; the addition below lifts it again.
  // "5l" gives 0x40F92D43, plus 0x00FFFFFF is 0x41F92D42, and the top byte is the 0x41 that was
  // encoded.
  std::fill(digits + count, digits + kDigits, static_cast<std::uint8_t>('!'));
  std::uint32_t value;
  if (!DecodeDigits(digits, value)) throw GSimpleException(GErrorCode::kInvalidData);
  if (count < kDigits) value += 0xFFFFFFFFu >> (8 * (count - 1));  // the digits left out were cut, not rounded
  PutBytes(value, bytes);
  return count - 1;
}

std::int32_t GASCII85Decode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (count < 1) return -1;
  std::int32_t produced = 0;
  while (produced < count) {
    if (pendingCount_ > 0) {
      const std::int32_t taken = std::min(pendingCount_, count - produced);
      // The leftovers sit at the end of pending_, so the count alone tells where they begin.
      std::memcpy(out + produced, pending_ + kBytes - pendingCount_, static_cast<std::size_t>(taken));
      pendingCount_ -= taken;
      produced += taken;
      continue;
    }
    if (ended_) break;

    std::int32_t have;
    const std::uint8_t* text = input_.GetBlock(have);
    const std::uint8_t* at = text;
    std::uint32_t value;
    // Fails without harm on white space, a "z", the marker or a bad group: `at` stays in front of
    // it, and ReadGroup reads the same characters again and decides what they are.
    while (count - produced >= kBytes && text + have - at >= kDigits && DecodeDigits(at, value)) {
      PutBytes(value, out + produced);
      produced += kBytes;
      at += kDigits;
    }
    // Must come before ReadGroup, which goes on from the position of input_. That group may cross
    // into the next block.
    input_.Advance(static_cast<std::int32_t>(at - text));
    if (produced == count) break;

    const std::int32_t bytes = ReadGroup(pending_);
    // A short last group moves to the end of pending_, where the copying above expects it: a
    // single byte goes to pending_[3].
    if (bytes < kBytes) std::memmove(pending_ + kBytes - bytes, pending_, static_cast<std::size_t>(bytes));
    pendingCount_ = bytes;
  }
  return produced > 0 ? produced : -1;
}

void GASCII85Decode::Rewind() {
  input_.Reset();
  pendingCount_ = 0;
  ended_ = false;
  source_->Rewind();
}

std::unique_ptr<GInStream> GASCII85Decode::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  auto copy = std::make_unique<GASCII85Decode>(std::move(source));
  // The constructor has made a fresh reader; this one keeps the place reached, but reads from the
  // clone's own source.
  copy->input_ = input_.CloneOver(*copy->source_);
  std::copy(pending_, pending_ + kBytes, copy->pending_);
  copy->pendingCount_ = pendingCount_;
  copy->ended_ = ended_;
  return copy;
}

GASCII85Encode::GASCII85Encode(GInStreamRef source) : source_(std::move(source)), input_(*source_) {}

// The text of the next group, or of the last one with the end marker; its length.
std::int32_t GASCII85Encode::NextText(std::uint8_t* text) {
  std::uint8_t bytes[kBytes] = {};
  std::int32_t count = 0;
  // Bytes that the source no longer has stay 0 and pad the value.
  for (int next; count < kBytes && (next = input_.Next()) >= 0; ++count) bytes[count] = static_cast<std::uint8_t>(next);
  const std::uint32_t value = GetBytes(bytes);
  // Only for four real bytes. A last group of one zero byte becomes "!!~>", since "z" would decode
  // to four.
  if (count == kBytes && value == 0) {
    text[0] = 'z';
    return 1;
  }
  EncodeDigits(value, text);
  if (count == kBytes) return kDigits;
  // n bytes need n + 1 digits, and the marker overwrites the rest: "A" becomes "5l~>". Without any
  // bytes left there is only the marker.
  std::int32_t length = count > 0 ? count + 1 : 0;
  text[length++] = '~';
  text[length++] = '>';
  ended_ = true;
  return length;
}

std::int32_t GASCII85Encode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (count < 1) return ended_ ? -1 : 0;
  std::int32_t produced = pending_.Take(out, count);
  while (produced < count && !ended_) {
    std::int32_t have;
    const std::uint8_t* bytes = input_.GetBlock(have);
    const std::uint8_t* at = bytes;
    // Asks for room for five characters even if a "z" needs one. With less room the group goes
    // through pending_, which can be delivered in parts.
    for (; count - produced >= kDigits && bytes + have - at >= kBytes; at += kBytes) {
      const std::uint32_t value = GetBytes(at);
      if (value == 0) {
        out[produced++] = 'z';
      } else {
        EncodeDigits(value, out + produced);
        produced += kDigits;
      }
    }
    input_.Advance(static_cast<std::int32_t>(at - bytes));
    if (produced == count) break;

    std::uint8_t text[kLongestText];
    pending_.Append(text, NextText(text));
    produced += pending_.Take(out + produced, count - produced);
  }
  return produced > 0 ? produced : -1;
}

void GASCII85Encode::Rewind() {
  input_.Reset();
  pending_.Clear();
  ended_ = false;
  source_->Rewind();
}

std::unique_ptr<GInStream> GASCII85Encode::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  auto copy = std::make_unique<GASCII85Encode>(std::move(source));
  copy->input_ = input_.CloneOver(*copy->source_);
  copy->pending_ = pending_;
  copy->ended_ = ended_;
  return copy;
}
