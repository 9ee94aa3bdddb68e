/*
 * Inflates and deflates zlib data as it is read. In both directions ReadInto lends zlib a block of
 * the source through input_, lets it write straight into the caller's buffer, and advances input_
 * by just what zlib took. The zlib record lasts only while there is work. A decoder makes it at
 * the first read and needs ended_ to tell "not begun" from "over"; an encoder has it from
 * construction, so there a null deflater_ means that all is delivered.
 */
#include "BasicFrameworkCoreLayer/codecs/GFlateStream.h"

#include <algorithm>
#include <atomic>

#include <zlib.h>

#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

bool IsLineEndOrSpace(std::uint8_t byte) { return byte == '\n' || byte == '\r' || byte == ' '; }

// Whether a source that has ended gave all data, though not the mark of their end or not the whole checksum. Uses the
// record up.
bool LacksOnlyItsEnd(z_stream& zip) {
  constexpr Bytef kEmptyLastBlockAndChecksum[] = {3, 0, 0, 0, 0, 0};
  // The checksum offered below is made up and would hardly match, so checking has to be off.
  inflateValidate(&zip, 0);
  Bytef unwanted[1];
  zip.next_in = const_cast<Bytef*>(kEmptyLastBlockAndChecksum);
  zip.avail_in = sizeof kEmptyLastBlockAndChecksum;
  zip.next_out = unwanted;
  // Any byte written here shows that the data stopped inside a block, not after one.
  zip.avail_out = sizeof unwanted;
  return inflate(&zip, Z_SYNC_FLUSH) == Z_STREAM_END && zip.avail_out == sizeof unwanted;
}

// A deflater takes a quarter of a megabyte, and a document has thousands of small streams: the last one used waits here
// for the next of them.
constinit std::atomic<z_stream*> spareDeflater{nullptr};

void EndDeflater(z_stream* record) {
  deflateEnd(record);
  delete record;
}

// The exchange empties the slot in one step, so two threads cannot get the same record. Null tells
// the caller to make a new one.
z_stream* TakeSpareDeflater(int level) {
  z_stream* record = spareDeflater.exchange(nullptr);
  // The reset comes first: it drops what an unfinished stream left behind, which deflateParams
  // might otherwise try to compress.
  if (!record || (deflateReset(record) == Z_OK && deflateParams(record, level, Z_DEFAULT_STRATEGY) == Z_OK)) {
    return record;
  }
  EndDeflater(record);
  return nullptr;
}

}  // namespace

GFlateDecode::GFlateDecode(GInStreamRef source) : source_(std::move(source)), input_(*source_) {}

void GFlateDecode::End::operator()(z_stream_s* record) const {
  inflateEnd(record);
  delete record;
}

void GFlateDecode::Start() {
  std::int32_t have;
  // Only looks: without an Advance the block is still there for ReadInto. An empty source is an
  // empty stream, not an error.
  input_.GetBlock(have);
  if (have < 1) {
    ended_ = true;
    return;
  }
  std::unique_ptr<z_stream_s, End> record(new z_stream_s());
  // A wrong checksum comes when all data are delivered. It is no reason to refuse them to who only looks at them, and
  // costs time.
  if (inflateInit(record.get()) != Z_OK || inflateValidate(record.get(), GDamageWatch::IsOn()) != Z_OK) {
    throw GSimpleException(GErrorCode::kZlib);
  }
  inflater_ = std::move(record);
}

std::int32_t GFlateDecode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (count < 1) return -1;
  if (!inflater_ && !ended_) Start();
  if (ended_) return -1;

  z_stream_s& zip = *inflater_;
  zip.next_out = out;
  zip.avail_out = static_cast<uInt>(count);
  std::int32_t produced = 0;
  while (!ended_ && produced < count) {
    std::int32_t have;
    zip.next_in = const_cast<Bytef*>(input_.GetBlock(have));
    zip.avail_in = static_cast<uInt>(have);
    const int result = inflate(&zip, Z_SYNC_FLUSH);
    const std::int32_t left = static_cast<std::int32_t>(zip.avail_in);
    // Bytes that zlib left are offered again: of 4096 with 96 left, 4000 are passed over.
    input_.Advance(have - left);
    produced = count - static_cast<std::int32_t>(zip.avail_out);
    switch (result) {
      case Z_OK:
        break;
      // There is room for output here, so zlib lacks input. With have at 0 the source is over, and
      // zlib has already written all it held.
      case Z_BUF_ERROR:
        if (left > 0) throw GSimpleException(GErrorCode::kZlib);
        ended_ = have == 0;
        // The test redirects the record's output, which does no harm: produced is already
        // computed, and the record is dropped after the loop.
        brokenOff_ = ended_ && !LacksOnlyItsEnd(zip);
        break;
      case Z_STREAM_END:
        ended_ = true;
        break;
      case Z_DATA_ERROR:
        // Writers that count a line end into the data are no reason to complain.
        brokenOff_ = !(left == 1 && IsLineEndOrSpace(*zip.next_in));
        // What this call has already written goes out first. If the data break after 40 of 100
        // bytes, it returns 40 and the next read returns -1.
        if (brokenOff_ && produced == 0) throw GSimpleException(GErrorCode::kZlib);
        ended_ = true;
        break;
      // Among others, data that need a preset dictionary, or a lack of memory.
      default:
        throw GSimpleException(GErrorCode::kZlib);
    }
  }
  if (ended_) inflater_.reset();
  if (brokenOff_) GDamageWatch::Report();
  return produced > 0 ? produced : -1;
}

void GFlateDecode::Rewind() {
  inflater_.reset();
  ended_ = brokenOff_ = false;
  input_.Reset();
  source_->Rewind();
}

std::unique_ptr<GInStream> GFlateDecode::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  auto copy = std::make_unique<GFlateDecode>(std::move(source));
  copy->input_ = input_.CloneOver(*copy->source_);
  copy->ended_ = ended_;
  copy->brokenOff_ = brokenOff_;
  if (inflater_) {
    // inflateCopy takes the window along, so both streams go on from the same byte.
    std::unique_ptr<z_stream_s> record(new z_stream_s());
    if (inflateCopy(record.get(), inflater_.get()) != Z_OK) throw GSimpleException(GErrorCode::kZlib);
    copy->inflater_.reset(record.release());
  }
  return copy;
}

// Levels outside the range go to its nearer end: 12 becomes 9, and -1 becomes 0, not zlib's
// default.
GFlateEncode::GFlateEncode(GInStreamRef source, std::int32_t level)
    : source_(std::move(source)), input_(*source_), level_(std::clamp(level, 0, 9)) {
  Start();
}

GFlateEncode::GFlateEncode(std::unique_ptr<GInStream> source, const GFlateEncode& original)
    : source_(std::move(source)),
      input_(original.input_.CloneOver(*source_)),
      level_(original.level_),
      sourceEnded_(original.sourceEnded_) {
  if (!original.deflater_) return;
  // A plain owner until the copy succeeds: End could put a failed record into spareDeflater.
  std::unique_ptr<z_stream_s> record(new z_stream_s());
  if (deflateCopy(record.get(), original.deflater_.get()) != Z_OK) throw GSimpleException(GErrorCode::kZlib);
  deflater_.reset(record.release());
}

void GFlateEncode::End::operator()(z_stream_s* record) const {
  z_stream* none = nullptr;
  // Keeps the record if the slot is empty, else frees it. It may be in mid-stream; whoever takes
  // it resets it.
  if (!spareDeflater.compare_exchange_strong(none, record)) EndDeflater(record);
}

// Without data the stream still has its header: Ghostscript reports an error on a blank page that lacks it.
void GFlateEncode::Start() {
  sourceEnded_ = false;
  deflater_.reset(TakeSpareDeflater(level_));
  if (deflater_) return;
  auto record = std::make_unique<z_stream>();
  if (deflateInit(record.get(), level_) != Z_OK) throw GSimpleException(GErrorCode::kZlib);
  deflater_.reset(record.release());
}

std::int32_t GFlateEncode::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (!deflater_) return -1;
  if (count < 1) return 0;

  z_stream_s& zip = *deflater_;
  zip.next_out = out;
  zip.avail_out = static_cast<uInt>(count);
  int result = Z_OK;
  while (zip.avail_out > 0 && result != Z_STREAM_END) {
    std::int32_t have = 0;
    const std::uint8_t* block = sourceEnded_ ? nullptr : input_.GetBlock(have);
    // Once set this stays set, as have is then 0, and each further call passes Z_FINISH, as zlib
    // demands until it reports the end.
    sourceEnded_ = have < 1;
    zip.next_in = const_cast<Bytef*>(block);
    zip.avail_in = static_cast<uInt>(have);
    result = deflate(&zip, sourceEnded_ ? Z_FINISH : Z_NO_FLUSH);
    input_.Advance(have - static_cast<std::int32_t>(zip.avail_in));
    if (result != Z_OK && result != Z_STREAM_END && result != Z_BUF_ERROR) throw GSimpleException(GErrorCode::kZlib);
  }
  const std::int32_t produced = count - static_cast<std::int32_t>(zip.avail_out);
  if (result == Z_STREAM_END) deflater_.reset();
  return produced > 0 ? produced : -1;
}

void GFlateEncode::Rewind() {
  // Dropped before Start, which can then take the same record back from spareDeflater.
  deflater_.reset();
  input_.Reset();
  source_->Rewind();
  Start();
}

std::unique_ptr<GInStream> GFlateEncode::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  return std::unique_ptr<GInStream>(new GFlateEncode(std::move(source), *this));
}
