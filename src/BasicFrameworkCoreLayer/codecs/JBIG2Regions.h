#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "BasicFrameworkCoreLayer/codecs/JBIG2Bitmap.h"
#include "BasicFrameworkCoreLayer/codecs/JBIG2Coding.h"

// The procedures that draw the parts of a JBIG2 page (ITU-T T.88, chapter 6). They draw into a bitmap that the caller
// made in the right size; at damage they throw 2452, and what they drew before stays.

// A few bytes can ask for any amount of work. This allows what a page needs, and more the more data there are.
class JBIG2Work {
 public:
  explicit JBIG2Work(std::int64_t dataBytes);
  void Spend(std::int64_t pixels);

 private:
  std::int64_t left_;
};

// A pixel that a context takes from anywhere near.
struct JBIG2Offset {
  std::int8_t x = 0, y = 0;
  bool operator==(const JBIG2Offset&) const = default;
};

struct JBIG2GenericCoding {
  int shape = 0;  // of the contexts, 0 to 3
  bool repeatsRows = false;
  std::array<JBIG2Offset, 4> free = {};  // the first one only, but for shape 0
  const JBIG2Bitmap* skip = nullptr;     // black where no pixel is coded

  static JBIG2Contexts MakeContexts() { return JBIG2Contexts(1 << 16); }
};
void JBIG2DrawGeneric(const JBIG2GenericCoding& coding, JBIG2ArithmeticDecoder& decoder, JBIG2Contexts& contexts,
                      JBIG2Work& work, JBIG2Bitmap& out);
// Fax data; the number of bytes used, with the marker at their end.
std::int32_t JBIG2DrawFax(std::span<const std::uint8_t> data, JBIG2Work& work, JBIG2Bitmap& out);

struct JBIG2RefinementCoding {
  int shape = 0;  // 0 or 1
  bool repeatsPixels = false;
  std::array<JBIG2Offset, 2> free = {};  // for shape 0: in the new bitmap, in the old one

  static JBIG2Contexts MakeContexts() { return JBIG2Contexts(1 << 13); }
};
// From another bitmap, whose corner lies at a place of the new one.
void JBIG2DrawRefined(const JBIG2RefinementCoding& coding, const JBIG2Bitmap& from, std::int64_t x, std::int64_t y,
                      JBIG2ArithmeticDecoder& decoder, JBIG2Contexts& contexts, JBIG2Work& work, JBIG2Bitmap& out);

using JBIG2Symbols = std::vector<std::shared_ptr<const JBIG2Bitmap>>;

// The data of a segment with symbols or text, in whichever coding. Each kind of number has contexts of its own.
struct JBIG2SymbolReader {
  using Contexts = JBIG2ArithmeticDecoder::NumberContexts;

  explicit JBIG2SymbolReader(std::span<const std::uint8_t> data, bool isHuffman, int codeBits);
  // The table is there when the coding is Huffman's.
  std::optional<std::int32_t> Read(const JBIG2HuffmanTable* table, Contexts& contexts) {
    return huffman && table ? table->Decode(bits) : arithmetic.DecodeNumber(contexts);
  }
  // The same where no end of a list may come.
  std::int32_t ReadNumber(const JBIG2HuffmanTable* table, Contexts& contexts);

  bool huffman;
  JBIG2BitReader bits;
  JBIG2ArithmeticDecoder arithmetic;
  int symbolBits;
  Contexts stripY{}, firstX{}, nextX{}, y{}, refined{}, width{}, height{}, offsetX{}, offsetY{};
  JBIG2Contexts symbol;
  JBIG2Contexts refinement = JBIG2RefinementCoding::MakeContexts();
};

struct JBIG2TextCoding {
  enum Corner { kBottomLeft = 0, kTopLeft = 1, kBottomRight = 2, kTopRight = 3 };

  std::uint32_t instances = 0;
  bool refines = false;
  int logStrips = 0;
  Corner corner = kTopLeft;
  bool transposed = false;
  JBIG2Bitmap::Operator how = JBIG2Bitmap::Operator::kOr;
  int gap = 0;
  JBIG2RefinementCoding refinement;
  // For Huffman coding; without a table for symbols their codes have all the same length.
  const JBIG2HuffmanTable *firstX = nullptr, *nextX = nullptr, *stripY = nullptr, *width = nullptr, *height = nullptr,
                          *offsetX = nullptr, *offsetY = nullptr, *size = nullptr, *symbol = nullptr;
};
void JBIG2DrawText(const JBIG2TextCoding& coding, const JBIG2Symbols& symbols, JBIG2SymbolReader& reader,
                   JBIG2Work& work, JBIG2Bitmap& out);
// One symbol, changed to fill the bitmap.
void JBIG2DrawRefinedSymbol(const JBIG2TextCoding& coding, const JBIG2Symbols& symbols, JBIG2SymbolReader& reader,
                            JBIG2Work& work, JBIG2Bitmap& out);
