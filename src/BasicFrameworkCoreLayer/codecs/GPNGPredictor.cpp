/*
 * Converts between rows of pixels and PNG-filtered rows, each led by a byte that names its filter.
 * The filters are small function objects that predict a byte from its neighbours; decoding adds
 * the prediction and encoding subtracts it, modulo 256. Both directions need the unfiltered row
 * above, so the decoder keeps its last row in row_ between calls, and the encoder swaps row_ and
 * prior_. Rows are written directly to the caller's buffer where they fit, and the rest of one
 * that does not is kept for the next call. Paeth rows of one byte a pixel take a separate path
 * that undoes several at once.
 */
#include "BasicFrameworkCoreLayer/codecs/GPNGPredictor.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

constexpr std::int32_t kBatch = 1 << 16;  // bytes of whole rows that are read at once

// What each filter expects a byte to be: `left`, `above` and `corner` are the bytes beside it.
struct Sub {
  int operator()(int left, int, int) const { return left; }
};
struct Up {
  int operator()(int, int above, int) const { return above; }
};
struct Average {
  int operator()(int left, int above, int) const { return (left + above) / 2; }
};
// Picks the neighbour nearest to left + above - corner, ties going to left, then above. With left
// 10, above 20 and corner 12 the estimate is 18, the distances are 8, 2 and 6, and above is taken.
struct Paeth {
  int operator()(int left, int above, int corner) const {
    const int toLeft = std::abs(above - corner);
    const int toAbove = std::abs(left - corner);
    const int toCorner = std::abs(left + above - 2 * corner);
    const int best = toAbove <= toCorner ? above : corner;
    return toLeft <= toAbove && toLeft <= toCorner ? left : best;
  }
};

// Adds what the filter expects to every byte. The bytes of a pixel depend on those of the one before; with kStep given
// they stay in registers, and the chains of the components run side by side.
template <int kStep, class Filter>
void UndoPixels(const std::uint8_t* in, std::int32_t count, const std::uint8_t* prior, std::uint8_t* out) {
  const Filter filter;
  // Zeros stand for the pixel before the first one, both in this row and in the row above.
  int left[kStep] = {};
  int corner[kStep] = {};
  std::int32_t i = 0;
  for (; i + kStep <= count; i += kStep) {
    for (int k = 0; k < kStep; ++k) {
      const int above = prior[i + k];
      left[k] = (in[i + k] + filter(left[k], above, corner[k])) & 0xFF;
      corner[k] = above;
      out[i + k] = static_cast<std::uint8_t>(left[k]);
    }
  }
  // A short last row may stop within a pixel; its remaining bytes still use their own component's
  // neighbours.
  for (int k = 0; i + k < count; ++k)
    out[i + k] = static_cast<std::uint8_t>(in[i + k] + filter(left[k], prior[i + k], corner[k]));
}

// Pixels of other sizes, such as 6 or 8 bytes, take the general loops below, which read the
// neighbours back from memory.
template <class Filter>
void Undo(const std::uint8_t* in, std::int32_t count, std::int32_t step, const std::uint8_t* prior, std::uint8_t* out) {
  switch (step) {
    case 1:
      return UndoPixels<1, Filter>(in, count, prior, out);
    case 2:
      return UndoPixels<2, Filter>(in, count, prior, out);
    case 3:
      return UndoPixels<3, Filter>(in, count, prior, out);
    case 4:
      return UndoPixels<4, Filter>(in, count, prior, out);
  }
  const Filter filter;
  const std::int32_t first = std::min(step, count);
  for (std::int32_t i = 0; i < first; ++i) out[i] = static_cast<std::uint8_t>(in[i] + filter(0, prior[i], 0));
  // The left neighbour comes from `out`, as predictions rest on restored bytes, so the loop has to
  // run forwards.
  for (std::int32_t i = first; i < count; ++i)
    out[i] = static_cast<std::uint8_t>(in[i] + filter(out[i - step], prior[i], prior[i - step]));
}

// Eight bytes at a time, each without a carry to the next.
void UndoUp(const std::uint8_t* in, std::int32_t count, const std::uint8_t* prior, std::uint8_t* out) {
  constexpr std::uint64_t kHigh = 0x8080808080808080u;
  std::int32_t i = 0;
  for (; i + 8 <= count; i += 8) {
    std::uint64_t a, b;
    std::memcpy(&a, in + i, 8);
    std::memcpy(&b, prior + i, 8);
    // The low seven bits are added on their own, so a sum stays within its byte, and the top bits
    // are then added by exclusive or. For 0xFF and 0x01 the low parts give 0x80, the top bits
    // differ, and the result is 0x00.
    a = ((a & ~kHigh) + (b & ~kHigh)) ^ ((a ^ b) & kHigh);
    std::memcpy(out + i, &a, 8);
  }
  for (; i < count; ++i) out[i] = static_cast<std::uint8_t>(in[i] + prior[i]);
}

// With one byte a pixel a Paeth row is a single chain, each link of which waits for the one before. So several rows are
// undone side by side, each one pixel behind the row above it.
constexpr int kLanes = 8;
using Lanes = std::int16_t __attribute__((vector_size(2 * kLanes)));

// Counts the rows with filter type 4 from the start on. The caller limits `most` to rows that are
// complete in the input and fit the output.
int CountPaethRows(const std::uint8_t* tagged, std::int32_t rowBytes, int most) {
  int rows = 0;
  while (rows < most && tagged[rows * (1 + rowBytes)] == 4) ++rows;
  return rows;
}

Lanes Abs(Lanes value) { return value < -value ? -value : value; }

// Up to kLanes whole rows of at least kLanes bytes.
void UndoPaethRows(const std::uint8_t* tagged, int rows, std::int32_t rowBytes, const std::uint8_t* prior,
                   std::uint8_t* out) {
  const std::uint8_t* from[kLanes];  // these two are shifted by the pixels that their row is behind
  std::uint8_t* to[kLanes];
  Lanes left = {}, corner = {};
  for (int lane = 0; lane < kLanes; ++lane) {
    // Lane r works at column x - r. With fewer rows than lanes, the spare lanes repeat the last
    // row.
    const int row = std::min(lane, rows - 1), lead = kLanes - row;
    from[lane] = tagged + 1 + row * rowBytes;
    to[lane] = out + row * (rowBytes - 1);
    const std::uint8_t* over = row == 0 ? prior : out + (row - 1) * rowBytes;
    // Before the common loop starts at x = 8, row r needs its first 8 - r pixels. They are undone
    // from the top row down, because each row reads the one above it.
    if (lane == row) UndoPixels<1, Paeth>(from[row] + row, lead, over, to[row] + row);
    left[lane] = to[row][kLanes - 1];
    corner[lane] = over[lead - 1];
  }
  for (std::int32_t x = kLanes; x < rowBytes; ++x) {
    const Lanes stored = {from[0][x], from[1][x], from[2][x], from[3][x],
                          from[4][x], from[5][x], from[6][x], from[7][x]};
    // The pixel above lane r is what lane r - 1 produced one step earlier, so the lanes move up by
    // one and lane 0 gets its byte from the prior row. This is why the rows must be exactly one
    // pixel apart.
    const Lanes above = __builtin_shufflevector(Lanes{}, left, 7, 8, 9, 10, 11, 12, 13, 14) | Lanes{prior[x]};
    const Lanes toLeft = Abs(above - corner), toAbove = Abs(left - corner);
    // Lies between -510 and 510 before Abs, which 16 bits hold.
    const Lanes toCorner = Abs((above - corner) + (left - corner));
    const Lanes best = toAbove > toCorner ? corner : above;
    left = (stored + (toLeft > (toAbove < toCorner ? toAbove : toCorner) ? best : left)) & 0xFF;
    corner = above;
    // Backwards, so that the last row's own lane overwrites what the spare ones put there.
#pragma GCC unroll 8
    for (int lane = kLanes - 1; lane >= 0; --lane) to[lane][x] = static_cast<std::uint8_t>(left[lane]);
  }
  // The common loop ends with row r still lacking its last r pixels. Going downwards completes the
  // row above before it is read.
  for (int row = 1; row < rows; ++row) {
    for (std::int32_t x = rowBytes; x < rowBytes + row; ++x) {
      std::uint8_t* const at = to[row] + x;
      *at = static_cast<std::uint8_t>(from[row][x] + Paeth()(at[-1], at[-rowBytes], at[-rowBytes - 1]));
    }
  }
}

void UndoFilter(int type, const std::uint8_t* in, std::int32_t count, std::int32_t step, const std::uint8_t* prior,
                std::uint8_t* out) {
  switch (type) {
    case 0:
      std::memcpy(out, in, static_cast<std::size_t>(count));
      return;
    case 1:
      return Undo<Sub>(in, count, step, prior, out);
    case 2:
      return UndoUp(in, count, prior, out);
    case 3:
      return Undo<Average>(in, count, step, prior, out);
    case 4:
      return Undo<Paeth>(in, count, step, prior, out);
  }
  throw GSimpleException(GErrorCode::kPNGTag);
}

// Unlike in Undo, the left neighbour is taken from the unfiltered input, which is what a decoder
// will have restored by then.
template <class Filter>
void Apply(const std::uint8_t* row, std::int32_t count, std::int32_t step, const std::uint8_t* prior,
           std::uint8_t* out) {
  const Filter filter;
  const std::int32_t first = std::min(step, count);
  for (std::int32_t i = 0; i < first; ++i) out[i] = static_cast<std::uint8_t>(row[i] - filter(0, prior[i], 0));
  for (std::int32_t i = first; i < count; ++i)
    out[i] = static_cast<std::uint8_t>(row[i] - filter(row[i - step], prior[i], prior[i - step]));
}

void ApplyFilter(int type, const std::uint8_t* row, std::int32_t count, std::int32_t step, const std::uint8_t* prior,
                 std::uint8_t* out) {
  switch (type) {
    case 0:
      std::memcpy(out, row, static_cast<std::size_t>(count));
      return;
    case 1:
      return Apply<Sub>(row, count, step, prior, out);
    case 2:
      return Apply<Up>(row, count, step, prior, out);
    case 3:
      return Apply<Average>(row, count, step, prior, out);
    default:
      return Apply<Paeth>(row, count, step, prior, out);
  }
}

// Makes a row that is compared with one of `length` bytes long enough: what it lacks counts as zeros.
void Lengthen(GBuffer& row, std::int32_t length) {
  const std::int32_t have = row.GetLength();
  if (have >= length) return;
  row.SetLength(length);
  std::memset(row.GetWritable() + have, 0, static_cast<std::size_t>(length - have));
}

}  // namespace

std::int32_t GPNGOptiDecode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (count < 1) return -1;
  // row_ serves twice: its last held_ bytes are owed to the caller, and the whole of it is the row
  // above the next one.
  std::int32_t produced = std::min(held_, count);
  if (produced > 0) {
    std::memcpy(out, row_.end() - held_, static_cast<std::size_t>(produced));
    held_ -= produced;
  }
  const std::int32_t rowBytes = layout_.rowBytes;
  const std::uint8_t* prior = nullptr;
  std::int32_t priorLength = 0;  // of a prior row that is in `out` and not yet in row_
  while (produced < count) {
    // Rounds up to whole rows, within the batch but at least one. For 250 bytes and rows of 100 it
    // reads 3 rows: two go directly to `out`, the third gives 50 bytes and leaves 50 held. So
    // filtered_ has nothing to carry over to the next call.
    const std::int32_t rows = std::min((count - produced - 1) / rowBytes + 1, std::max(kBatch / rowBytes, 1));
    const std::int32_t wanted = rows * (1 + rowBytes);
    const std::int32_t have = ReadFully(*source_, filtered_, wanted);
    const std::uint8_t* in = filtered_.GetData();
    // A filter type without any bytes behind it, at the end of the source, is dropped.
    for (std::int32_t left = have; left > 1;) {
      const std::int32_t length = std::min(left - 1, rowBytes);
      if (!prior) {
        // At the start row_ is empty, so the first row is undone against zeros.
        Lengthen(row_, length);
        prior = row_.GetData();
      }
      const std::int32_t room = count - produced;
      if (length > room) {
        // Undone in next_, because `prior` may point into row_, which is still being read; the
        // swap then makes it the last row.
        next_.SetLength(length);
        UndoFilter(in[0], in + 1, length, layout_.pixelBytes, prior, next_.GetWritable());
        std::memcpy(out + produced, next_.GetData(), static_cast<std::size_t>(room));
        row_.Swap(next_);
        held_ = length - room;
        return count;
      }
      std::int32_t undone = 0;
      // One byte a pixel and at least kLanes bytes a row are what UndoPaethRows relies on.
      if (in[0] == 4 && layout_.pixelBytes == 1 && rowBytes >= kLanes)
        undone = CountPaethRows(in, rowBytes, std::min({kLanes, left / (1 + rowBytes), room / rowBytes}));
      if (undone >= 3) {  // fewer gain nothing
        UndoPaethRows(in, undone, rowBytes, prior, out + produced);
      } else {
        UndoFilter(in[0], in + 1, length, layout_.pixelBytes, prior, out + produced);
        undone = 1;
      }
      produced += undone * length;
      prior = out + produced - length;
      priorLength = length;
      left -= undone * (1 + length);
      in += undone * (1 + length);
    }
    if (have < wanted) break;
  }
  // The caller may change `out` after the return, so the row that the next call needs is copied.
  if (priorLength > 0) row_.AssignData(prior, static_cast<std::size_t>(priorLength));
  return produced > 0 ? produced : -1;
}

void GPNGOptiDecode::Rewind() {
  // Emptying the row brings back the zeros above the first one.
  row_.SetLength(0);
  held_ = 0;
  source_->Rewind();
}

std::unique_ptr<GInStream> GPNGOptiDecode::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  // filtered_ and next_ are left out, as they carry nothing from one call to the next.
  auto copy = std::make_unique<GPNGOptiDecode>(std::move(source), layout_);
  copy->row_ = row_;
  copy->held_ = held_;
  return copy;
}

std::int32_t GPNGEncode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (ended_ && pending_.IsEmpty()) return -1;
  if (count < 1) return 0;
  std::int32_t produced = pending_.Take(out, count);
  while (produced < count && !ended_) {
    // The row read last becomes the one above, and its former buffer takes the new row.
    prior_.Swap(row_);
    const std::int32_t length = ReadFully(*source_, row_, layout_.rowBytes);
    ended_ = length < layout_.rowBytes;
    // A source that ends at a row boundary gets no lone filter type at its end.
    if (length < 1) break;
    Lengthen(prior_, length);
    // The filter type needs a byte as well, hence less and not equal: a row of 100 bytes needs
    // room for 101. Otherwise the row goes through pending_, which hands out the rest later.
    const bool fits = length < count - produced;
    std::uint8_t* filtered = fits ? out + produced : pending_.Extend(1 + length);
    filtered[0] = type_;
    ApplyFilter(type_, row_.GetData(), length, layout_.pixelBytes, prior_.GetData(), filtered + 1);
    produced += fits ? 1 + length : pending_.Take(out + produced, count - produced);
  }
  return produced > 0 ? produced : -1;
}

void GPNGEncode::ResetRowState() {
  // prior_ needs no reset, since the next read swaps the emptied row_ into it.
  row_.SetLength(0);
  pending_.Clear();
  ended_ = false;
}

void GPNGEncode::Rewind() {
  ResetRowState();
  source_->Rewind();
}

std::unique_ptr<GInStream> GPNGEncode::Clone() const { return nullptr; }
