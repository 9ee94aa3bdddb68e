#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Fax coding of rows of black and white pixels (ITU-T T.4 and T.6). A row is the list of the places where its colour
// changes: first to black, then to white, and so on. Memory thus follows the data, whatever width they claim.
class CCITTRow {
 public:
  explicit CCITTRow(std::int32_t columns) : columns_(columns) { Close(); }

  std::int32_t GetColumns() const { return columns_; }
  // Ascending; from the last change on, at least four entries equal the number of columns.
  const std::int32_t* GetChanges() const { return changes_.data(); }

  void Clear() { changes_.clear(); }
  // At or after the one before; a run without pixels joins its neighbours.
  void AddChange(std::int32_t place) {
    if (place >= columns_) return;
    if (!changes_.empty() && changes_.back() == place) {
      changes_.pop_back();
    } else {
      changes_.push_back(place);
    }
  }
  void Close() { changes_.insert(changes_.end(), 4, columns_); }
  // Whether the run after the last change is black. Only before Close.
  bool IsOpen() const { return (changes_.size() & 1) != 0; }

  // From pixels, eight a byte, the first one in the highest bit; `black` is the value of a black pixel.
  void FromPixels(const std::uint8_t* pixels, bool black);

 private:
  std::int32_t columns_;
  std::vector<std::int32_t> changes_;
};

// Writes the bytes of a row's pixels, from left to right in pieces of any size. Bits behind the last pixel are 1.
class CCITTRowPainter {
 public:
  void Start() { byte_ = 0, change_ = 0; }
  std::int32_t GetRest(const CCITTRow& row) const { return (row.GetColumns() - 1) / 8 + 1 - byte_; }
  void Paint(const CCITTRow& row, bool black, std::uint8_t* out, std::int32_t count);

 private:
  std::int32_t byte_ = 0;
  std::size_t change_ = 0;  // start of the first black run that does not end before byte_
};

struct CCITTCoding {
  std::int32_t k = 0;  // below 0: T.6; 0: one-dimensional T.4; above 0: mixed T.4, groups of k rows when encoding
  bool endOfLine = false;
  bool byteAlign = false;
};

class CCITTDecoder {
 public:
  enum class Result {
    kRow,
    kCutShort,    // the data ended inside the row
    kEndOfBlock,  // the marker behind the last row; every later call finds it again
    kNoData,
    kDamaged  // a code that does not exist; every later call finds it again
  };

  CCITTDecoder(GByteSource input, const CCITTCoding& coding) : input_(std::move(input)), coding_(coding) {}
  // A decoder in the same state, reading from a clone of the source's stream.
  CCITTDecoder CloneOver(GInStream& clone) const;
  // Decodes the next row; `reference` is the one above it. `row` is complete only for kRow.
  Result Decode(const CCITTRow& reference, CCITTRow& row);
  // Ends the decoding behind the end-of-block marker of T.6, if there is one; how many bytes are left at hand.
  std::int32_t TakeEndOfBlock();

 private:
  std::uint32_t Peek(int count);  // up to 32 bits; zeros behind the end
  void Drop(int count);
  void Refill(int needed);
  void Align() { Drop(have_ & 7); }
  bool TakeEndOfLine();
  bool HasEnded();
  std::int64_t DecodeRun(bool black);
  bool Decode1D(CCITTRow& row);
  bool Decode2D(const CCITTRow& reference, CCITTRow& row);
  Result BeginRow(bool& twoDimensional);

  GByteSource input_;
  CCITTCoding coding_;
  std::uint64_t bits_ = 0;  // the next bits, from the highest on
  int have_ = 0;
  bool overrun_ = false;
  std::int32_t linesMarked_ = 0;  // rows that began with an end-of-line code
  Result stop_ = Result::kRow;    // what ended the decoding
};

class CCITTEncoder {
 public:
  explicit CCITTEncoder(const CCITTCoding& coding) : coding_(coding) {}
  void Encode(const CCITTRow& reference, const CCITTRow& row, GPendingBytes& out);
  // Completes the last byte, behind an end-of-block marker when asked for.
  void Finish(bool endOfBlock, GPendingBytes& out);

 private:
  void Put(std::uint32_t bits, int length);
  void PutRun(std::int32_t length, bool black);
  void PutEndOfLine(bool oneDimensional);
  void Fill(int bits);  // zeros, so that these many bits more end with a byte
  void Encode1D(const CCITTRow& row);
  void Encode2D(const CCITTRow& reference, const CCITTRow& row);
  void Deliver(GPendingBytes& out);

  CCITTCoding coding_;
  GBuffer coded_;
  std::uint64_t bits_ = 0;  // the lowest have_ bits are not yet in coded_
  int have_ = 0;
  std::int32_t rowInGroup_ = 0;
};
