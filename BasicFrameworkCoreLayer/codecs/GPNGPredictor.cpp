/*
 * Undoes the PNG row filters when decoding and applies one when encoding. A filtered row is a
 * filter byte and then the data; UndoFilter picks the filter by that byte, and the encoder writes
 * rows of the same form through ApplyFilter. Both directions need the unfiltered row above, which
 * counts as zeros for the first row, and so keep the last row in row_ between calls. Rows that do
 * not fit the caller's buffer are served in parts: the decoder notes in held_ how much of row_ is
 * still due, the encoder queues the filtered row in pending_.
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
  // The sum is an int, so 200 and 100 give 150; wrapped to a byte first they would give 22.
  int operator()(int left, int above, int) const { return (left + above) / 2; }
};
struct Paeth {
  int operator()(int left, int above, int corner) const {
    // The estimate is left + above - corner, and these are its distances to the three bytes. With
    // left 10, above 20 and corner 12 it is 18, the distances are 8, 2 and 6, and above wins. Ties
    // go to left, then above; encoder and decoder must agree on that.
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
  int left[kStep] = {};
  int corner[kStep] = {};
  std::int32_t i = 0;
  for (; i + kStep <= count; i += kStep) {
    for (int k = 0; k < kStep; ++k) {
      const int above = prior[i + k];
      // Wrapped to a byte at once, because the next pixel's filter compares and averages byte
      // values.
      left[k] = (in[i + k] + filter(left[k], above, corner[k])) & 0xFF;
      corner[k] = above;
      out[i + k] = static_cast<std::uint8_t>(left[k]);
    }
  }
  for (int k = 0; i + k < count; ++k)
    out[i + k] = static_cast<std::uint8_t>(in[i + k] + filter(left[k], prior[i + k], corner[k]));
}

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
    // Adds the low seven bits of each byte and then settles the top bit by exclusive or: 0xFF +
    // 0x01 gives 0x7F + 0x01 = 0x80, and flipping the top bit leaves 0x00 with nothing carried
    // over.
    a = ((a & ~kHigh) + (b & ~kHigh)) ^ ((a ^ b) & kHigh);
    std::memcpy(out + i, &a, 8);
  }
  for (; i < count; ++i) out[i] = static_cast<std::uint8_t>(in[i] + prior[i]);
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

template <class Filter>
void Apply(const std::uint8_t* row, std::int32_t count, std::int32_t step, const std::uint8_t* prior,
           std::uint8_t* out) {
  const Filter filter;
  const std::int32_t first = std::min(step, count);
  for (std::int32_t i = 0; i < first; ++i) out[i] = static_cast<std::uint8_t>(row[i] - filter(0, prior[i], 0));
  // Unlike Undo, this takes the neighbours from the unfiltered input, since those are the bytes
  // that the decoder will have restored.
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
  std::int32_t produced = std::min(held_, count);
  if (produced > 0) {
    std::memcpy(out, row_.end() - held_, static_cast<std::size_t>(produced));
    held_ -= produced;
  }
  const std::int32_t rowBytes = layout_.rowBytes;
  const std::uint8_t* prior = nullptr;
  std::int32_t priorLength = 0;  // of a prior row that is in `out` and not yet in row_
  while (produced < count) {
    // Enough rows for the rest of the request, the last one possibly in part: 250 bytes with rows
    // of 100 take 249 / 100 + 1 = 3. A row longer than kBatch is still read whole.
    const std::int32_t rows = std::min((count - produced - 1) / rowBytes + 1, std::max(kBatch / rowBytes, 1));
    const std::int32_t wanted = rows * (1 + rowBytes);
    const std::int32_t have = ReadFully(*source_, filtered_, wanted);
    const std::uint8_t* in = filtered_.GetData();
    // A filter byte without data after it is dropped; a shorter last row is decoded as far as it
    // goes.
    for (std::int32_t left = have; left > 1; left -= 1 + rowBytes, in += 1 + rowBytes) {
      const std::int32_t length = std::min(left - 1, rowBytes);
      if (!prior) {
        Lengthen(row_, length);
        prior = row_.GetData();
      }
      const std::int32_t room = count - produced;
      if (length > room) {
        // Only the last row read can be too long for the room, so returning from here loses none.
        // It is decoded into next_ because `prior` may lie in row_.
        next_.SetLength(length);
        UndoFilter(in[0], in + 1, length, layout_.pixelBytes, prior, next_.GetWritable());
        std::memcpy(out + produced, next_.GetData(), static_cast<std::size_t>(room));
        row_.Swap(next_);
        held_ = length - room;
        return count;
      }
      UndoFilter(in[0], in + 1, length, layout_.pixelBytes, prior, out + produced);
      prior = out + produced;
      priorLength = length;
      produced += length;
    }
    if (have < wanted) break;
  }
  // The caller may change `out` after the return, so the row that the next call needs is copied.
  if (priorLength > 0) row_.AssignData(prior, static_cast<std::size_t>(priorLength));
  return produced > 0 ? produced : -1;
}

void GPNGOptiDecode::Rewind() {
  row_.SetLength(0);
  held_ = 0;
  source_->Rewind();
}

std::unique_ptr<GInStream> GPNGOptiDecode::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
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
    // The row of the last round becomes the one above; ReadFully then overwrites the older one.
    prior_.Swap(row_);
    const std::int32_t length = ReadFully(*source_, row_, layout_.rowBytes);
    ended_ = length < layout_.rowBytes;
    if (length < 1) break;
    Lengthen(prior_, length);
    // The filter byte needs room too, hence less than and not equal: a row of 100 bytes goes
    // straight out only with 101 left.
    const bool fits = length < count - produced;
    std::uint8_t* filtered = fits ? out + produced : pending_.Extend(1 + length);
    filtered[0] = type_;
    ApplyFilter(type_, row_.GetData(), length, layout_.pixelBytes, prior_.GetData(), filtered + 1);
    produced += fits ? 1 + length : pending_.Take(out + produced, count - produced);
  }
  return produced > 0 ? produced : -1;
}

void GPNGEncode::ResetRowState() {
  // prior_ needs no clearing: the next swap puts the emptied row_ in its place.
  row_.SetLength(0);
  pending_.Clear();
  ended_ = false;
}

void GPNGEncode::Rewind() {
  ResetRowState();
  source_->Rewind();
}

std::unique_ptr<GInStream> GPNGEncode::Clone() const { return nullptr; }
