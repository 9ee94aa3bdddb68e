/*
 * Connects the fax row coder to streams that are read in pieces of any size. When decoding, row_
 * is both the row being painted out and the reference for the next one, which is built in next_
 * and swapped in only when complete. When encoding, pixels are read a row at a time, turned into
 * colour changes, coded against above_ and gathered in coded_ until the request can be met. A
 * width below 1 is reported by a read, not by the constructors.
 */
#include "BasicFrameworkCoreLayer/codecs/GCCITTStream.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

CCITTCoding GetCoding(const GCCITTParameters& parameters) {
  return {parameters.k, parameters.endOfLine, parameters.encodedByteAlign};
}

}  // namespace

GCCITTDecode::GCCITTDecode(GInStreamRef source, const GCCITTParameters& parameters)
    : source_(std::move(source)), parameters_(parameters), row_(parameters.columns), next_(parameters.columns) {}

// Runs at the first read after construction or Rewind, which leave decoder_ empty.
void GCCITTDecode::Start() {
  if (parameters_.columns < 1) throw GSimpleException(GErrorCode::kInvalidData);
  decoder_.emplace(GByteSource(*source_), GetCoding(parameters_));
}

// Behind the end-of-block marker, for the rows that were promised; a false number must not keep a reader for ever.
bool GCCITTDecode::MayAddWhiteRow() const {
  constexpr std::int64_t kMostBytes = 1 << 30;
  // Rounds up without the overflow that columns + 7 could have: 1728 columns give 216 bytes, 1729
  // give 217. At 216 bytes, up to 4971026 missing rows are within the limit.
  const std::int64_t rowBytes = (parameters_.columns - 1) / 8 + 1;
  return parameters_.rows > 0 && (parameters_.rows - rowCount_) * rowBytes <= kMostBytes;
}

// Makes the next row to deliver the one in row_; false at the end or at damage.
bool GCCITTDecode::NextRow() {
  // With endOfBlock set, the number of rows does not stop the decoding: one more row is tried, and
  // is delivered if it is there.
  const bool hasAll = parameters_.rows > 0 && rowCount_ >= parameters_.rows;
  if (hasAll && !parameters_.endOfBlock) return false;
  const CCITTDecoder::Result result = decoder_->Decode(row_, next_);
  if (hasAll && result != CCITTDecoder::Result::kRow) return false;  // no damage, only a marker that is missing
  switch (result) {
    case CCITTDecoder::Result::kRow:
      std::swap(row_, next_);
      break;
    case CCITTDecoder::Result::kCutShort:
      // row_ stays as it is, so the row above is delivered again and the incomplete next_ is
      // ignored.
      break;
    case CCITTDecoder::Result::kEndOfBlock:
      if (!MayAddWhiteRow()) return false;
      // The decoder finds the marker again at each later call, so this case repeats until the
      // promised rows are filled.
      row_ = CCITTRow(parameters_.columns);
      break;
    case CCITTDecoder::Result::kNoData:
      return false;
    case CCITTDecoder::Result::kDamaged:
      // Only noted here, because the current read may already have delivered good rows; ReadInto
      // throws once it has nothing to give.
      damaged_ = true;
      return false;
  }
  // Without a given number the count stays 0 and cannot overflow.
  if (parameters_.rows > 0) ++rowCount_;
  painter_.Start();
  hasRow_ = true;
  return true;
}

std::int32_t GCCITTDecode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (count < 1) return -1;
  if (!decoder_) Start();
  std::int32_t delivered = 0;
  while (delivered < count && (hasRow_ || NextRow())) {
    const std::int32_t part = std::min(count - delivered, painter_.GetRest(row_));
    painter_.Paint(row_, parameters_.blackIs1, out + delivered, part);
    delivered += part;
    // A row may span several reads; painter_ remembers the place, and a new row is decoded only
    // when this one is used up.
    hasRow_ = painter_.GetRest(row_) > 0;
  }
  if (delivered > 0) return delivered;
  if (damaged_) throw GSimpleException(GErrorCode::kTIFF);
  return -1;
}

void GCCITTDecode::Rewind() {
  decoder_.reset();
  // A row without changes is white, which is the reference that the first row needs.
  row_ = next_ = CCITTRow(parameters_.columns);
  rowCount_ = 0;
  hasRow_ = damaged_ = false;
  source_->Rewind();
}

std::unique_ptr<GInStream> GCCITTDecode::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  auto copy = std::make_unique<GCCITTDecode>(std::move(source), parameters_);
  if (decoder_) copy->decoder_.emplace(decoder_->CloneOver(*copy->source_));
  // next_ is not copied, since delivery and reference both use row_.
  copy->row_ = row_;
  copy->painter_ = painter_;
  copy->rowCount_ = rowCount_;
  copy->hasRow_ = hasRow_;
  copy->damaged_ = damaged_;
  return copy;
}

GCCITTEncode::GCCITTEncode(GInStreamRef source, const GCCITTParameters& parameters)
    : source_(std::move(source)),
      parameters_(parameters),
      encoder_(GetCoding(parameters)),
      above_(parameters.columns),
      row_(parameters.columns) {}

void GCCITTEncode::EncodeRow() {
  const std::int32_t rowBytes = (parameters_.columns - 1) / 8 + 1;
  const bool wanted = parameters_.rows == 0 || rowCount_ < parameters_.rows;
  // An incomplete last row counts as the end of the source: it is dropped when no number was
  // given, and is an error otherwise.
  if (wanted && ReadFully(*source_, pixels_, rowBytes) == rowBytes) {
    row_.FromPixels(pixels_.GetData(), parameters_.blackIs1);
    encoder_.Encode(above_, row_, coded_);
    // The row just coded becomes the reference, and the old one is refilled by the next
    // FromPixels.
    std::swap(above_, row_);
    if (parameters_.rows != 0) ++rowCount_;
    return;
  }
  if (wanted && parameters_.rows != 0) throw GSimpleException(GErrorCode::kUnexpectedEnd);
  encoder_.Finish(parameters_.endOfBlock, coded_);
  finished_ = true;
}

std::int32_t GCCITTEncode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (count < 1) return 0;
  if (parameters_.columns < 1) throw GSimpleException(GErrorCode::kInvalidDataToEncode);
  while (!finished_ && coded_.GetLength() < count) EncodeRow();
  const std::int32_t delivered = coded_.Take(out, count);
  return delivered > 0 ? delivered : -1;
}

void GCCITTEncode::Rewind() {
  // The encoder holds unfinished bits and its place in a group of rows, so it is replaced as well.
  encoder_ = CCITTEncoder(GetCoding(parameters_));
  above_ = CCITTRow(parameters_.columns);
  coded_.Clear();
  rowCount_ = 0;
  finished_ = false;
  source_->Rewind();
}

std::unique_ptr<GInStream> GCCITTEncode::Clone() const { return nullptr; }
