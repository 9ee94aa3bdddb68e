/*
 * Codes and decodes bilevel fax rows, each row one-dimensionally or against the row above. Between
 * the two sides stands CCITTRow, a list of the columns where the colour changes, beginning with
 * white: FromPixels makes it, CCITTRowPainter turns it back into bytes. The decoder keeps up to 64
 * bits of input at hand and finds codes in tables by the next 13 or 7 bits; the encoder uses the
 * same codes and delivers whole bytes after each row. Rows must be closed before they serve as
 * reference, as the loops read behind the last change.
 */
#include "BasicFrameworkCoreLayer/codecs/CCITTCodec.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

namespace {

// Codes of T.4, tables 2 and 3: runs of 0 to 63 pixels, then of 64, 128, ... 1728.
constexpr const char* kWhiteCodes[] = {
    "00110101",  "000111",    "0111",      "1000",      "1011",      "1100",      "1110",      "1111",      "10011",
    "10100",     "00111",     "01000",     "001000",    "000011",    "110100",    "110101",    "101010",    "101011",
    "0100111",   "0001100",   "0001000",   "0010111",   "0000011",   "0000100",   "0101000",   "0101011",   "0010011",
    "0100100",   "0011000",   "00000010",  "00000011",  "00011010",  "00011011",  "00010010",  "00010011",  "00010100",
    "00010101",  "00010110",  "00010111",  "00101000",  "00101001",  "00101010",  "00101011",  "00101100",  "00101101",
    "00000100",  "00000101",  "00001010",  "00001011",  "01010010",  "01010011",  "01010100",  "01010101",  "00100100",
    "00100101",  "01011000",  "01011001",  "01011010",  "01011011",  "01001010",  "01001011",  "00110010",  "00110011",
    "00110100",  "11011",     "10010",     "010111",    "0110111",   "00110110",  "00110111",  "01100100",  "01100101",
    "01101000",  "01100111",  "011001100", "011001101", "011010010", "011010011", "011010100", "011010101", "011010110",
    "011010111", "011011000", "011011001", "011011010", "011011011", "010011000", "010011001", "010011010", "011000",
    "010011011"};
constexpr const char* kBlackCodes[] = {"0000110111",
                                       "010",
                                       "11",
                                       "10",
                                       "011",
                                       "0011",
                                       "0010",
                                       "00011",
                                       "000101",
                                       "000100",
                                       "0000100",
                                       "0000101",
                                       "0000111",
                                       "00000100",
                                       "00000111",
                                       "000011000",
                                       "0000010111",
                                       "0000011000",
                                       "0000001000",
                                       "00001100111",
                                       "00001101000",
                                       "00001101100",
                                       "00000110111",
                                       "00000101000",
                                       "00000010111",
                                       "00000011000",
                                       "000011001010",
                                       "000011001011",
                                       "000011001100",
                                       "000011001101",
                                       "000001101000",
                                       "000001101001",
                                       "000001101010",
                                       "000001101011",
                                       "000011010010",
                                       "000011010011",
                                       "000011010100",
                                       "000011010101",
                                       "000011010110",
                                       "000011010111",
                                       "000001101100",
                                       "000001101101",
                                       "000011011010",
                                       "000011011011",
                                       "000001010100",
                                       "000001010101",
                                       "000001010110",
                                       "000001010111",
                                       "000001100100",
                                       "000001100101",
                                       "000001010010",
                                       "000001010011",
                                       "000000100100",
                                       "000000110111",
                                       "000000111000",
                                       "000000100111",
                                       "000000101000",
                                       "000001011000",
                                       "000001011001",
                                       "000000101011",
                                       "000000101100",
                                       "000001011010",
                                       "000001100110",
                                       "000001100111",
                                       "0000001111",
                                       "000011001000",
                                       "000011001001",
                                       "000001011011",
                                       "000000110011",
                                       "000000110100",
                                       "000000110101",
                                       "0000001101100",
                                       "0000001101101",
                                       "0000001001010",
                                       "0000001001011",
                                       "0000001001100",
                                       "0000001001101",
                                       "0000001110010",
                                       "0000001110011",
                                       "0000001110100",
                                       "0000001110101",
                                       "0000001110110",
                                       "0000001110111",
                                       "0000001010010",
                                       "0000001010011",
                                       "0000001010100",
                                       "0000001010101",
                                       "0000001011010",
                                       "0000001011011",
                                       "0000001100100",
                                       "0000001100101"};
// Both colours: 1792, 1856, ... 2560.
constexpr const char* kLongCodes[] = {"00000001000",  "00000001100",  "00000001101",  "000000010010", "000000010011",
                                      "000000010100", "000000010101", "000000010110", "000000010111", "000000011100",
                                      "000000011101", "000000011110", "000000011111"};
constexpr std::uint32_t kTwoEndsOfLine = 0x001001;
constexpr int kMaxCode = 13;
constexpr int kTerminating = 64;
constexpr int kRunCodes = 64 + 40;
constexpr std::int32_t kLongestMakeUp = 2560;

// Codes of T.6, table 1. Vertical modes are told by their distance, which is the index less kVertical0.
enum Mode { kVertical0 = 3, kPass = 7, kHorizontal = 8, kModes };
// The first seven go from 3 columns left to 3 columns right of the change above; "1" in the middle
// is distance 0.
constexpr const char* kModeCodes[kModes] = {"0000010", "000010", "010", "1", "011", "000011", "0000011", "0001", "001"};
constexpr int kMaxModeCode = 7;

struct Code {
  std::uint16_t bits = 0;
  std::uint8_t length = 0;
};

// What the next bits mean; a length of 0 tells that no code begins like this.
struct Entry {
  std::uint16_t value = 0;
  std::uint8_t length = 0;
};

// Gives the digits as a number aligned to the right: "0011" becomes bits 3, length 4. Only the
// length tells how many leading zeros belong to the code.
Code ParseCode(const char* digits) {
  Code code;
  for (; *digits; ++digits, ++code.length) code.bits = static_cast<std::uint16_t>(code.bits << 1 | (*digits - '0'));
  return code;
}

template <std::size_t N>
void Spread(const Code& code, int width, std::uint16_t value, std::array<Entry, N>& entries) {
  // Fills every index that begins with the code, so that one lookup by the next width bits finds
  // it. Black "11" at width 13 starts at 3 << 11 = 6144 and takes 2048 entries. No code is the
  // beginning of another, so the ranges do not overlap.
  const std::size_t first = static_cast<std::size_t>(code.bits) << (width - code.length);
  for (std::size_t i = 0; i < std::size_t{1} << (width - code.length); ++i) entries[first + i] = {value, code.length};
}

struct Tables {
  std::array<Code, kRunCodes> runCodes[2];
  std::array<Entry, 1 << kMaxCode> runs[2];
  std::array<Code, kModes> modeCodes;
  std::array<Entry, 1 << kMaxModeCode> modes;

  Tables() {
    for (int black = 0; black < 2; ++black) {
      for (int i = 0; i < kRunCodes; ++i) {
        const int longer = i - static_cast<int>(std::size(kWhiteCodes));
        Code& code = runCodes[black][i];
        code = ParseCode(longer >= 0 ? kLongCodes[longer] : black ? kBlackCodes[i] : kWhiteCodes[i]);
        // Index 91 is the first of kLongCodes: (91 - 64 + 1) * 64 = 1792.
        const int run = i < kTerminating ? i : (i - kTerminating + 1) * 64;
        Spread(code, kMaxCode, static_cast<std::uint16_t>(run), runs[black]);
      }
    }
    for (int i = 0; i < kModes; ++i) {
      modeCodes[i] = ParseCode(kModeCodes[i]);
      Spread(modeCodes[i], kMaxModeCode, static_cast<std::uint16_t>(i), modes);
    }
  }
};

const Tables& GetTables() {
  static const Tables& tables = *new Tables;
  return tables;
}

}  // namespace

void CCITTRow::FromPixels(const std::uint8_t* pixels, bool black) {
  changes_.clear();
  const std::uint64_t invert = black ? 0 : ~std::uint64_t{0};
  const std::int64_t bytes = (static_cast<std::int64_t>(columns_) + 7) / 8;
  std::uint64_t before = 0;
  for (std::int64_t at = 0; at < bytes; at += 8) {
    std::uint64_t word = 0;
    const int count = static_cast<int>(std::min<std::int64_t>(8, bytes - at));
    for (int i = 0; i < count; ++i) word |= static_cast<std::uint64_t>(pixels[at + i]) << (56 - 8 * i);
    word ^= invert;
    // Each pixel is compared with its left neighbour, the first of a word with the last of the
    // word before, the first of the row with white. Pixels 00111000 give changes at 2 and 5 where
    // 1 is black.
    std::uint64_t differs = word ^ (word >> 1 | before << 63);
    before = word & 1;
    while (differs) {
      const int bit = std::countl_zero(differs);
      differs ^= std::uint64_t{1} << (63 - bit);
      const std::int64_t place = at * 8 + bit;
      // Padding bits and the missing bytes of the last word are no pixels, yet after inversion
      // they may look black.
      if (place >= columns_) break;
      changes_.push_back(static_cast<std::int32_t>(place));
    }
  }
  Close();
}

// Paints count bytes and can be called again for the next part of the same row, as byte_ and
// change_ remember the place. The index change_ moves in steps of two, so it stays on changes from
// white to black.
void CCITTRowPainter::Paint(const CCITTRow& row, bool black, std::uint8_t* out, std::int32_t count) {
  const std::int32_t* changes = row.GetChanges();
  const std::int64_t first = static_cast<std::int64_t>(byte_) * 8;
  const std::int64_t end = first + static_cast<std::int64_t>(count) * 8;
  std::memset(out, black ? 0 : 0xFF, static_cast<std::size_t>(count));
  for (; changes[change_] < row.GetColumns(); change_ += 2) {
    const std::int64_t from = std::max<std::int64_t>(changes[change_], first) - first;
    const std::int64_t to = std::min<std::int64_t>(changes[change_ + 1], end) - first;
    if (from < to) {
      std::uint8_t* at = out + from / 8;
      std::uint8_t* last = out + to / 8;
      // The mask head has the bits from the start of the run, tail those before its end. From 3 to
      // 6 they are 0x1F and 0xFC, together 0x1C: pixels 3, 4 and 5.
      const std::uint8_t head = static_cast<std::uint8_t>(0xFF >> (from & 7));
      const std::uint8_t tail = static_cast<std::uint8_t>(~(0xFF >> (to & 7)));
      if (at == last) {
        *at ^= head & tail;
      } else {
        *at++ ^= head;
        std::memset(at, black ? 0xFF : 0, static_cast<std::size_t>(last - at));
        // With an end on a byte border tail is 0 and last may lie behind the output, so it must
        // not be touched.
        if (tail) *last ^= tail;
      }
    }
    // A run that reaches the end stays current, as the next part may have to go on with it.
    if (changes[change_ + 1] >= end) break;
  }
  byte_ += count;
  // Bits behind the last column become 1 in either polarity: with 10 columns the last byte gets
  // 0x3F.
  if (GetRest(row) == 0 && (row.GetColumns() & 7) != 0) out[count - 1] |= 0xFF >> (row.GetColumns() & 7);
}

// Never asks for bytes that it does not need: who gave them can tell whether data ended by themselves.
void CCITTDecoder::Refill(int needed) {
  while (have_ < needed) {
    std::int32_t bytes;
    const std::uint8_t* block = input_.GetBlock(bytes);
    if (bytes >= 8) {
      // As many whole bytes as fit go behind the bits at hand: with 5 of these, 7 bytes. What is
      // taken ahead here is counted back by TakeEndOfBlock.
      const int count = (64 - have_) / 8;
      std::uint64_t word = 0;
      for (int i = 0; i < 8; ++i) word = word << 8 | block[i];
      bits_ |= word >> (64 - 8 * count) << (64 - 8 * count - have_);
      have_ += 8 * count;
      input_.Advance(count);
      return;
    }
    if (bytes < 1) return;
    bits_ |= static_cast<std::uint64_t>(*block) << (56 - have_);
    have_ += 8;
    input_.Advance(1);
  }
}

// Bits behind the end of the data read as 0 and are no error until Drop takes them. The count must
// be at least 1, since a shift by 64 is undefined.
std::uint32_t CCITTDecoder::Peek(int count) {
  if (have_ < count) Refill(count);
  return static_cast<std::uint32_t>(bits_ >> (64 - count));
}

void CCITTDecoder::Drop(int count) {
  // After a Peek of the same bits this happens only at the end of the data; overrun_ then tells
  // Decode that the last code was partly made of padding.
  if (count > have_) {
    overrun_ = true;
    count = have_;
  }
  bits_ = count < 64 ? bits_ << count : 0;
  have_ -= count;
}

bool CCITTDecoder::HasEnded() {
  if (have_ == 0) Refill(1);
  return have_ == 0;
}

// An end-of-line code is a 1 behind at least 11 zeros, which no other code has in a row.
bool CCITTDecoder::TakeEndOfLine() {
  if (Peek(11) != 0) return false;
  // Any number of fill zeros may stand before the 1, even more than the buffer holds. If only
  // zeros follow to the end, they are used up and the result is false.
  while (!HasEnded()) {
    const int zeros = std::min(std::countl_zero(bits_), have_);
    if (zeros < have_) {
      Drop(zeros + 1);
      return true;
    }
    Drop(zeros);
  }
  return false;
}

// The length of a run, or -1 where no code stands.
std::int64_t CCITTDecoder::DecodeRun(bool black) {
  const auto& entries = GetTables().runs[black];
  std::int64_t length = 0;
  for (;;) {
    const Entry entry = entries[Peek(kMaxCode)];
    if (entry.length == 0) return -1;
    Drop(entry.length);
    length += entry.value;
    // Codes for multiples of 64 add up until one below 64 ends the run: 200 is 192 + 8, and 64 is
    // 64 + 0.
    if (entry.value < kTerminating) return length;
  }
}

bool CCITTDecoder::Decode1D(CCITTRow& row) {
  std::int64_t at = 0;
  for (bool black = false; at < row.GetColumns(); black = !black) {
    const std::int64_t length = DecodeRun(black);
    if (length < 0) {
      // Ends the black run that could not be read where it began, so the rest of the row is white.
      if (black) row.AddChange(static_cast<std::int32_t>(at));
      return false;
    }
    at = std::min<std::int64_t>(at + length, row.GetColumns());
    row.AddChange(static_cast<std::int32_t>(at));
  }
  return true;
}

bool CCITTDecoder::Decode2D(const CCITTRow& reference, CCITTRow& row) {
  const Tables& tables = GetTables();
  const std::int32_t* above = reference.GetChanges();
  const std::int32_t columns = row.GetColumns();
  std::size_t next = 0;  // of the changes above: the first one behind `at` that turns to the other colour
  // Stands before the first column, so that a change at column 0 above still counts as behind it.
  std::int32_t at = -1;
  bool black = false;
  while (at < columns) {
    while (above[next] <= at && above[next] < columns) next += 2;
    const Entry mode = tables.modes[Peek(kMaxModeCode)];
    if (mode.length == 0) break;
    if (mode.value == kPass) {
      Drop(mode.length);
      // The run goes on beneath both changes above, so the colour stays and nothing is added to
      // the row.
      at = above[next + 1];
    } else if (mode.value == kHorizontal) {
      Drop(mode.length);
      std::int64_t place = std::max(at, 0);
      for (const bool colour : {black, !black}) {
        const std::int64_t length = DecodeRun(colour);
        if (length < 0) {
          if (row.IsOpen()) row.AddChange(static_cast<std::int32_t>(place));
          return false;
        }
        place = std::min<std::int64_t>(place + length, columns);
        row.AddChange(static_cast<std::int32_t>(place));
      }
      at = static_cast<std::int32_t>(place);
    } else {
      const std::int64_t place = static_cast<std::int64_t>(above[next]) + mode.value - kVertical0;
      // A change cannot go back. The code stays unread, for Decode looks at it to tell damage from
      // an early end.
      if (place < std::max(at, 0)) break;
      Drop(mode.length);
      at = static_cast<std::int32_t>(std::min<std::int64_t>(place, columns));
      row.AddChange(at);
      black = !black;
      // The colour has turned, so the index must change between even and odd. It goes one step
      // back, not forward, because a move to the left may bring an earlier change into play: with
      // 10 and 11 above, distance -3 from 11 gives 8, and 10 is then the next candidate.
      next = next > 0 ? next - 1 : 1;
    }
  }
  if (at >= columns) return true;
  if (row.IsOpen()) row.AddChange(std::max(at, 0));
  return false;
}

CCITTDecoder::Result CCITTDecoder::BeginRow(bool& twoDimensional) {
  // With end-of-line codes the fill bits stand before the code, else before the row. The data tell, not the parameters.
  if (coding_.byteAlign && linesMarked_ == 0 && Peek(24) != kTwoEndsOfLine) Align();
  // Where the parameters do not promise end-of-line codes, a single one is not enough; only after
  // two are they expected before a row.
  const bool marked = linesMarked_ > (coding_.endOfLine ? 0 : 1);
  bool endOfLine = TakeEndOfLine();
  if (!endOfLine && marked) {  // a row longer than it should be
    while (!HasEnded() && Peek(11) != 0) Drop(1);
    endOfLine = TakeEndOfLine();
  }
  if (!endOfLine && coding_.byteAlign) Align();
  if (HasEnded()) return Result::kNoData;
  linesMarked_ += endOfLine;
  twoDimensional = coding_.k < 0;
  if (coding_.k > 0) {
    // The bit behind the end-of-line code is 1 for a row coded on its own and 0 for one that
    // refers to the row above.
    twoDimensional = Peek(1) == 0;
    Drop(1);
  }
  // Another end-of-line code right behind the first means that no row follows.
  return endOfLine && Peek(11) == 0 ? Result::kEndOfBlock : Result::kRow;
}

CCITTDecoder::Result CCITTDecoder::Decode(const CCITTRow& reference, CCITTRow& row) {
  if (stop_ != Result::kRow) return stop_;
  bool twoDimensional = false;
  stop_ = BeginRow(twoDimensional);
  if (stop_ != Result::kRow) return stop_;
  row.Clear();
  const bool complete = twoDimensional ? Decode2D(reference, row) : Decode1D(row);
  row.Close();
  if (complete && !overrun_) return Result::kRow;
  const std::uint32_t next = Peek(kMaxCode);
  // The row is reported as cut short once, the calls after it get kNoData.
  if (overrun_ || have_ < kMaxCode) {  // the rest is no whole code
    stop_ = Result::kNoData;
    return Result::kCutShort;
  }
  if (next >> (kMaxCode - 11) != 0) stop_ = Result::kDamaged;  // else it ends early with the code for that
  return stop_;
}

std::int32_t CCITTDecoder::TakeEndOfBlock() {
  if (Peek(24) == kTwoEndsOfLine) Drop(24);
  stop_ = Result::kNoData;
  std::int32_t rest;
  input_.GetBlock(rest);
  // Bytes not used by the coding: those left in the block and whole ones among the bits at hand.
  // With 13 bits, 5 belong to a byte already begun, which counts as used.
  return rest + have_ / 8;
}

CCITTDecoder CCITTDecoder::CloneOver(GInStream& clone) const {
  CCITTDecoder copy(input_.CloneOver(clone), coding_);
  copy.bits_ = bits_, copy.have_ = have_, copy.overrun_ = overrun_;
  copy.linesMarked_ = linesMarked_, copy.stop_ = stop_;
  return copy;
}

void CCITTEncoder::Put(std::uint32_t bits, int length) {
  bits_ = bits_ << length | bits;
  have_ += length;
  while (have_ >= 8) {
    have_ -= 8;
    // The cast cuts off older bits still above; fewer than 8 remain for the next call.
    coded_.AppendByte(static_cast<std::uint8_t>(bits_ >> have_));
  }
}

void CCITTEncoder::PutRun(std::int32_t length, bool black) {
  const auto& codes = GetTables().runCodes[black];
  const auto put = [&](std::int32_t index) { Put(codes[index].bits, codes[index].length); };
  // A run of 5000 becomes 2560, then index 63 + 38 for 2432, then 8. The last put is needed even
  // for 0, since only a code below 64 ends a run.
  for (; length >= kLongestMakeUp + kTerminating; length -= kLongestMakeUp) put(kRunCodes - 1);
  if (length >= kTerminating) put(kTerminating - 1 + length / 64);
  put(length % 64);
}

// Puts zeros so that a code of the given length ends with a byte: with 3 bits at hand and 12 to
// come it is one zero, as 3 + 1 + 12 = 16.
void CCITTEncoder::Fill(int bits) { Put(0, (8 - (have_ + bits) % 8) % 8); }

void CCITTEncoder::PutEndOfLine(bool oneDimensional) {
  Put(1, 12);
  if (coding_.k > 0) Put(oneDimensional, 1);
}

void CCITTEncoder::Encode1D(const CCITTRow& row) {
  std::int32_t at = 0;
  bool black = false;
  for (const std::int32_t* change = row.GetChanges(); at < row.GetColumns(); ++change, black = !black) {
    // A row that begins with black has its first change at 0, which gives the white run of length
    // 0 that the coding requires.
    PutRun(*change - at, black);
    at = *change;
  }
}

void CCITTEncoder::Encode2D(const CCITTRow& reference, const CCITTRow& row) {
  const auto& codes = GetTables().modeCodes;
  const std::int32_t* above = reference.GetChanges();
  const std::int32_t* change = row.GetChanges();
  const std::int32_t columns = row.GetColumns();
  std::size_t next = 0;  // as in Decode2D
  std::int32_t at = -1;
  bool black = false;
  while (at < columns) {
    while (above[next] <= at && above[next] < columns) next += 2;
    const std::int32_t distance = *change - above[next];
    // Tested first: when both changes above lie before the next one here, this stretch is passed
    // over and change stays for the next round.
    if (above[next + 1] < *change) {
      Put(codes[kPass].bits, codes[kPass].length);
      at = above[next + 1];
    } else if (distance >= -3 && distance <= 3) {
      const Code& code = codes[static_cast<std::size_t>(kVertical0 + distance)];
      Put(code.bits, code.length);
      at = *change++;
      black = !black;
      next = next > 0 ? next - 1 : 1;
    } else {
      Put(codes[kHorizontal].bits, codes[kHorizontal].length);
      // Two runs go out together, so the colour is the same again afterwards. For the row's last
      // change, change[1] is the closing entry at the right edge.
      PutRun(change[0] - std::max(at, 0), black);
      PutRun(change[1] - change[0], !black);
      at = change[1];
      change += 2;
    }
  }
}

void CCITTEncoder::Deliver(GPendingBytes& out) {
  out.Append(coded_.GetData(), coded_.GetLength());
  coded_.Clear();
}

void CCITTEncoder::Encode(const CCITTRow& reference, const CCITTRow& row, GPendingBytes& out) {
  // With k of 4 the rows 0, 4, 8 are coded on their own; with 0 all are, as rowInGroup_ then stays
  // 0, and with a negative k none is.
  const bool oneDimensional = coding_.k >= 0 && rowInGroup_ == 0;
  if (coding_.k > 0) rowInGroup_ = (rowInGroup_ + 1) % coding_.k;
  // The end-of-line code ends with a byte, or the row begins with one.
  if (coding_.byteAlign) Fill(coding_.endOfLine ? 12 : 0);
  // Mixed rows always get the code: not every reader finds the bit that tells a row's coding without it.
  if (coding_.endOfLine || coding_.k > 0) PutEndOfLine(oneDimensional);
  if (oneDimensional) {
    Encode1D(row);
  } else {
    Encode2D(reference, row);
  }
  Deliver(out);
}

void CCITTEncoder::Finish(bool endOfBlock, GPendingBytes& out) {
  if (endOfBlock) {
    if (coding_.byteAlign) Fill(0);
    // Two end-of-line codes close the purely two-dimensional coding, six the others; for mixed
    // rows each carries the bit 1.
    for (int i = 0; i < (coding_.k < 0 ? 2 : 6); ++i) PutEndOfLine(true);
  }
  Fill(0);
  Deliver(out);
}
