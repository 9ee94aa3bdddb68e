/*
 * Decodes the pixels of JBIG2 regions: generic ones from their neighbours, fax-coded ones,
 * refinements of an older bitmap, and text put together from symbols. Generic and refined pixels
 * use a number made of pixels already known to pick an adaptive context that the caller keeps, so
 * they must be decoded in row order. Text takes positions and symbols in turn from a
 * JBIG2SymbolReader, may refine a symbol into a new bitmap, and draws it. The work is charged to a
 * JBIG2Work, which throws once it exceeds what the size of the data allows.
 */
#include "BasicFrameworkCoreLayer/codecs/JBIG2Regions.h"

#include <algorithm>
#include <cstring>

#include "BasicFrameworkCoreLayer/codecs/CCITTCodec.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

namespace {

// The pixels of a context: the row two above, the row above and the row itself, each a run that ends so far to the
// right of the pixel to decode, and how the free ones lie when the writer leaves them in their places.
struct Shape {
  int bits2, right2;
  int bits1, right1;
  int bits0;
  unsigned repeated;  // the context that tells whether a row is like the one above
  int freeCount;
  struct {
    JBIG2Offset place;
    int bit;
  } free[4];
};
// In the first shape the row itself fills bits 0 to 3, the row above bits 4 to 10 and the row two
// above bits 11 to 15. The row above ends 3 to the right, so its lowest bit, 4, is the pixel at
// (3, -1), which is the usual place of the first free one.
constexpr Shape kShapes[] = {
    {5, 2, 7, 3, 4, 0x9B25, 4, {{{3, -1}, 4}, {{-3, -1}, 10}, {{2, -2}, 11}, {{-2, -2}, 15}}},
    {4, 2, 6, 3, 3, 0x0795, 1, {{{3, -1}, 3}}},
    {3, 1, 5, 2, 2, 0x00E5, 1, {{{2, -1}, 2}}},
    {0, 0, 6, 2, 4, 0x0195, 1, {{{2, -1}, 4}}},
};

// A row with a byte for each pixel and white around them, as far as contexts reach.
class LooseRow {
 public:
  explicit LooseRow(std::int32_t width) : pixels_(static_cast<std::size_t>(width) + 2 * kMargin) {}
  std::uint8_t* Get() { return pixels_.data() + kMargin; }
  void Clear() { std::fill(pixels_.begin(), pixels_.end(), std::uint8_t{0}); }
  void Pack(std::int32_t width, std::uint8_t* out) {
    const std::uint8_t* pixel = Get();
    for (std::int32_t x = 0; x < width; x += 8, pixel += 8) {
      unsigned byte = 0;
      for (int i = 0; i < 8; ++i) byte = byte << 1 | pixel[i];  // those behind the last one are white
      *out++ = static_cast<std::uint8_t>(byte);
    }
  }

 private:
  // Has to cover the farthest free pixel on the row itself, and the up to seven pixels that Pack
  // reads behind the last one.
  static constexpr int kMargin = 136;
  std::vector<std::uint8_t> pixels_;
};

template <int kShape>
void DrawGeneric(const JBIG2GenericCoding& coding, JBIG2ArithmeticDecoder& decoder, JBIG2Contexts& contexts,
                 JBIG2Work& work, JBIG2Bitmap& out) {
  constexpr Shape kIs = kShapes[kShape];
  constexpr unsigned kMask2 = (1u << kIs.bits2) - 1, kMask1 = (1u << kIs.bits1) - 1, kMask0 = (1u << kIs.bits0) - 1;
  struct Moved {
    JBIG2Offset place;
    int bit;
  } moved[4];
  int movedCount = 0;
  for (int i = 0; i < kIs.freeCount; ++i) {
    // Free pixels in their usual places come with the runs already; those that moved are fetched
    // singly.
    if (coding.free[static_cast<std::size_t>(i)] != kIs.free[i].place) {
      moved[movedCount++] = {coding.free[static_cast<std::size_t>(i)], kIs.free[i].bit};
    }
  }

  const std::int32_t width = out.GetWidth();
  // A ring: for row y, y % 3 is the row itself, (y + 2) % 3 the one above and (y + 1) % 3 the one
  // two above. All start white, which serves the first rows.
  LooseRow rows[3] = {LooseRow(width), LooseRow(width), LooseRow(width)};
  bool repeats = false;
  for (std::int32_t y = 0; y < out.GetHeight(); ++y) {
    work.Spend(width / 16);
    if (coding.repeatsRows) {
      // The bit flips the state rather than setting it. A repeated row decodes no pixels but is
      // copied within the ring too, as the next rows take their contexts from there.
      repeats ^= decoder.Decode(contexts[kIs.repeated]) != 0;
      if (repeats) {
        rows[y % 3] = rows[(y + 2) % 3];
        if (y > 0) std::memcpy(out.GetRow(y), out.GetRow(y - 1), static_cast<std::size_t>(out.GetRowBytes()));
        continue;
      }
    }
    work.Spend(width);
    rows[y % 3].Clear();
    std::uint8_t* row0 = rows[y % 3].Get();
    const std::uint8_t* row1 = rows[(y + 2) % 3].Get();
    const std::uint8_t* row2 = rows[(y + 1) % 3].Get();
    unsigned run2 = 0, run1 = 0, run0 = 0;
    // Loads the pixels before right2, so that the first turn of the main loop completes the run
    // with pixel right2.
    for (int x = 0; x < kIs.right2; ++x) run2 = run2 << 1 | row2[x];
    for (int x = 0; x < kIs.right1; ++x) run1 = run1 << 1 | row1[x];
    for (std::int32_t x = 0; x < width; ++x) {
      if constexpr (kIs.bits2 > 0) run2 = (run2 << 1 | row2[x + kIs.right2]) & kMask2;
      run1 = (run1 << 1 | row1[x + kIs.right1]) & kMask1;
      unsigned context = run2 << (kIs.bits1 + kIs.bits0) | run1 << kIs.bits0 | run0;
      for (int i = 0; i < movedCount; ++i) {
        const auto [dx, dy] = moved[i].place;
        // The row itself is read from row0, because out gets it only when the row is done.
        const unsigned pixel = dy == 0 ? row0[x + dx] : out.Get(std::int64_t{x} + dx, std::int64_t{y} + dy);
        context = (context & ~(1u << moved[i].bit)) | pixel << moved[i].bit;
      }
      // A skipped pixel is white and takes no bit from the decoder, though it still enters the
      // run.
      const unsigned pixel = coding.skip && coding.skip->Get(x, y) ? 0 : decoder.Decode(contexts[context]);
      row0[x] = static_cast<std::uint8_t>(pixel);
      run0 = (run0 << 1 | pixel) & kMask0;
    }
    rows[y % 3].Pack(width, out.GetRow(y));
  }
}

}  // namespace

JBIG2Work::JBIG2Work(std::int64_t dataBytes) {
  constexpr std::int64_t kFree = std::int64_t{1} << 28;  // several A4 pages at 600 dpi
  constexpr std::int64_t kPerByte = 1 << 18;             // white in the closest coding there is
  constexpr std::int64_t kMost = std::int64_t{1} << 33;
  // For 1000 bytes this is 2^28 + 1000 * 2^18 = 530,579,456 pixels; from 31,744 bytes on the upper
  // limit holds.
  left_ = std::min(kFree + kPerByte * dataBytes, kMost);
}

void JBIG2Work::Spend(std::int64_t pixels) {
  left_ -= pixels;
  if (left_ < 0) JBIG2ThrowDamage();
}

void JBIG2DrawGeneric(const JBIG2GenericCoding& coding, JBIG2ArithmeticDecoder& decoder, JBIG2Contexts& contexts,
                      JBIG2Work& work, JBIG2Bitmap& out) {
  // The order is that of kShapes, and coding.shape must be 0 to 3.
  constexpr decltype(&DrawGeneric<0>) kDraw[] = {DrawGeneric<0>, DrawGeneric<1>, DrawGeneric<2>, DrawGeneric<3>};
  kDraw[coding.shape](coding, decoder, contexts, work, out);
}

std::int32_t JBIG2DrawFax(std::span<const std::uint8_t> data, JBIG2Work& work, JBIG2Bitmap& out) {
  GMemoryInStream stream(data.data(), static_cast<std::int32_t>(data.size()));
  CCITTDecoder decoder{GByteSource(stream), {.k = -1}};
  CCITTRow above(out.GetWidth()), row(out.GetWidth());
  CCITTRowPainter painter;
  const std::int32_t last = out.GetWidth() % 8;
  for (std::int32_t y = 0; y < out.GetHeight() && out.GetWidth() > 0; ++y) {
    work.Spend(out.GetWidth() / 8);
    if (decoder.Decode(above, row) != CCITTDecoder::Result::kRow) JBIG2ThrowDamage();
    painter.Start();
    painter.Paint(row, true, out.GetRow(y), out.GetRowBytes());
    // Clears the bits behind the last pixel: with 3 pixels in the last byte, 0xFF00 >> 3 ends in
    // 0xE0.
    if (last) out.GetRow(y)[out.GetRowBytes() - 1] &= static_cast<std::uint8_t>(0xFF00 >> last);
    std::swap(above, row);
  }
  return static_cast<std::int32_t>(data.size()) - decoder.TakeEndOfBlock();
}

void JBIG2DrawRefined(const JBIG2RefinementCoding& coding, const JBIG2Bitmap& from, std::int64_t left, std::int64_t top,
                      JBIG2ArithmeticDecoder& decoder, JBIG2Contexts& contexts, JBIG2Work& work, JBIG2Bitmap& out) {
  constexpr int kCost = 8;
  bool repeats = false;
  for (std::int32_t y = 0; y < out.GetHeight(); ++y) {
    work.Spend(std::int64_t{out.GetWidth()} * kCost);
    if (coding.repeatsPixels) repeats ^= decoder.Decode(contexts[coding.shape == 0 ? 0x100 : 0x080]) != 0;
    for (std::int32_t x = 0; x < out.GetWidth(); ++x) {
      // Nine pixels of the old bitmap, row by row, and what stands already in the new one.
      unsigned old = 0;
      // Leaves the pixel at (-1, -1) in bit 8, the middle one in bit 4 and the one at (1, 1) in
      // bit 0, which is what `was` counts on.
      for (int dy = -1; dy <= 1; ++dy) {
        for (int dx = -1; dx <= 1; ++dx) old = old << 1 | from.Get(x - left + dx, y - top + dy);
      }
      unsigned pixel = old & 1;
      // While `repeats` is set, a pixel whose nine old ones are all alike takes their colour and
      // no bit is decoded; as they are equal, the lowest one stands for the middle.
      if (!repeats || (old != 0 && old != 0x1FF)) {
        const auto is = [&](int dx, int dy) { return out.Get(std::int64_t{x} + dx, std::int64_t{y} + dy); };
        const auto was = [old](int dx, int dy) { return old >> (4 - dx - 3 * dy) & 1u; };
        unsigned context = is(-1, 0) | is(1, -1) << 1 | is(0, -1) << 2;
        if (coding.shape == 0) {
          const auto [isX, isY] = coding.free[0];
          const auto [wasX, wasY] = coding.free[1];
          context |= is(isX, isY) << 3 | was(1, 1) << 4 | was(0, 1) << 5 | was(-1, 1) << 6 | was(1, 0) << 7 |
                     was(0, 0) << 8 | was(-1, 0) << 9 | was(1, -1) << 10 | was(0, -1) << 11 |
                     from.Get(x - left + wasX, y - top + wasY) << 12;
        } else {
          context |= is(-1, -1) << 3 | was(1, 1) << 4 | was(0, 1) << 5 | was(1, 0) << 6 | was(0, 0) << 7 |
                     was(-1, 0) << 8 | was(0, -1) << 9;
        }
        pixel = decoder.Decode(contexts[context]);
      }
      // Sets bits and clears none, so out has to be white at the start. It must happen before the
      // next pixel, whose context reads this one through `is`.
      out.GetRow(y)[x / 8] |= static_cast<std::uint8_t>(pixel << (7 - x % 8));
    }
  }
}

// Both readers start at the same data, and isHuffman tells which one is used. DecodeFixed needs
// the 2^codeBits contexts.
JBIG2SymbolReader::JBIG2SymbolReader(std::span<const std::uint8_t> data, bool isHuffman, int codeBits)
    : huffman(isHuffman), bits(data), arithmetic(data), symbolBits(codeBits), symbol(std::size_t{1} << codeBits) {}

std::int32_t JBIG2SymbolReader::ReadNumber(const JBIG2HuffmanTable* table, Contexts& contexts) {
  const std::optional<std::int32_t> number = Read(table, contexts);
  if (!number) JBIG2ThrowDamage();
  return *number;
}

namespace {

const std::shared_ptr<const JBIG2Bitmap>& ReadSymbol(const JBIG2TextCoding& coding, const JBIG2Symbols& symbols,
                                                     JBIG2SymbolReader& reader) {
  std::uint32_t index;
  if (!reader.huffman) {
    index = reader.arithmetic.DecodeFixed(reader.symbol, reader.symbolBits);
  } else if (coding.symbol) {
    // An end of list or a negative number becomes a huge index and fails the check below.
    index = static_cast<std::uint32_t>(coding.symbol->Decode(reader.bits).value_or(-1));
  } else {
    index = reader.bits.ReadBits(reader.symbolBits);
  }
  if (index >= symbols.size()) JBIG2ThrowDamage();
  return symbols[index];
}

// Reads how far the new symbol is moved, beside what its size adds, and its pixels.
void DrawRefinedSymbol(const JBIG2TextCoding& coding, const JBIG2Bitmap& from, std::int64_t x, std::int64_t y,
                       JBIG2SymbolReader& reader, JBIG2Work& work, JBIG2Bitmap& out) {
  x += reader.ReadNumber(coding.offsetX, reader.offsetX);
  y += reader.ReadNumber(coding.offsetY, reader.offsetY);
  if (reader.huffman) {
    // Here the pixels are a block of their own, from the next whole byte on. Its decoder starts
    // afresh, but the contexts in reader.refinement carry on from symbol to symbol. A missing size
    // becomes -1, at which TakeBytes throws.
    JBIG2ArithmeticDecoder decoder(reader.bits.TakeBytes(coding.size->Decode(reader.bits).value_or(-1)));
    JBIG2DrawRefined(coding.refinement, from, x, y, decoder, reader.refinement, work, out);
  } else {
    JBIG2DrawRefined(coding.refinement, from, x, y, reader.arithmetic, reader.refinement, work, out);
  }
}

std::shared_ptr<const JBIG2Bitmap> ReadInstance(const JBIG2TextCoding& coding, const JBIG2Symbols& symbols,
                                                JBIG2SymbolReader& reader, JBIG2Work& work) {
  const std::shared_ptr<const JBIG2Bitmap>& symbol = ReadSymbol(coding, symbols, reader);
  if (!coding.refines) return symbol;
  const bool refined = reader.huffman ? reader.bits.ReadBit() : reader.ReadNumber(nullptr, reader.refined) != 0;
  if (!refined) return symbol;
  const std::int64_t width = reader.ReadNumber(coding.width, reader.width);
  const std::int64_t height = reader.ReadNumber(coding.height, reader.height);
  auto out = std::make_shared<JBIG2Bitmap>(symbol->GetWidth() + width, symbol->GetHeight() + height);
  // Half of the growth goes to the left and the top; the shift rounds down, so -3 gives -2 where a
  // division would give -1.
  DrawRefinedSymbol(coding, *symbol, width >> 1, height >> 1, reader, work, *out);
  return out;
}

}  // namespace

void JBIG2DrawRefinedSymbol(const JBIG2TextCoding& coding, const JBIG2Symbols& symbols, JBIG2SymbolReader& reader,
                            JBIG2Work& work, JBIG2Bitmap& out) {
  DrawRefinedSymbol(coding, *ReadSymbol(coding, symbols, reader), 0, 0, reader, work, out);
}

void JBIG2DrawText(const JBIG2TextCoding& coding, const JBIG2Symbols& symbols, JBIG2SymbolReader& reader,
                   JBIG2Work& work, JBIG2Bitmap& out) {
  constexpr int kCost = 64;  // of an instance beside its pixels
  const bool right = coding.corner == JBIG2TextCoding::kTopRight || coding.corner == JBIG2TextCoding::kBottomRight;
  const bool bottom = coding.corner == JBIG2TextCoding::kBottomLeft || coding.corner == JBIG2TextCoding::kBottomRight;
  const std::int64_t strips = std::int64_t{1} << coding.logStrips;
  // The first number is negated and the strips add to it: with four lines a strip, 1 and then 2
  // give -4 + 8 = 4.
  std::int64_t stripY = -reader.ReadNumber(coding.stripY, reader.stripY) * strips;
  std::int64_t firstX = 0;
  for (std::uint32_t count = 0; count < coding.instances;) {
    stripY += reader.ReadNumber(coding.stripY, reader.stripY) * strips;
    // Counts from the first symbol of the strip before, not from its last one.
    firstX += reader.ReadNumber(coding.firstX, reader.firstX);
    // Along the line and across it: what the format calls S and T.
    std::int64_t along = firstX;
    for (;;) {
      std::int64_t across = stripY;
      if (coding.logStrips > 0) {
        across += reader.huffman ? static_cast<std::int32_t>(reader.bits.ReadBits(coding.logStrips))
                                 : reader.ReadNumber(nullptr, reader.y);
      }
      // The end of a strip must follow the last instance; another symbol in its place is damage.
      if (count++ >= coding.instances) JBIG2ThrowDamage();
      const std::shared_ptr<const JBIG2Bitmap> symbol = ReadInstance(coding, symbols, reader, work);
      work.Spend(kCost + symbol->GetPixelCount() / 8);
      const std::int64_t width = symbol->GetWidth(), height = symbol->GetHeight();
      const std::int64_t advance = (coding.transposed ? height : width) - 1;
      const bool before = coding.transposed ? bottom : right;
      // Either way `along` ends at the last pixel of the symbol. From 20 and with a width of 10 it
      // becomes 29: a left corner draws at 20 before that, a right corner at 29 - 10 + 1 = 20
      // after it.
      if (before) along += advance;
      const std::int64_t x = coding.transposed ? across : along, y = coding.transposed ? along : across;
      out.Draw(*symbol, right ? x - width + 1 : x, bottom ? y - height + 1 : y, coding.how);
      if (!before) along += advance;
      const std::optional<std::int32_t> next = reader.Read(coding.nextX, reader.nextX);
      if (!next) break;
      along += *next + coding.gap;
    }
  }
}
