/*
 * Decodes JPEG 2000 data into rows of interleaved, packed samples, one strip of tiles at a time.
 * The constructor reads the whole source, finds the code-stream and has Layout check its head, so
 * that the sizes are known before anything is decoded. Reading goes through Peek, which turns the
 * position into a strip and decodes it unless it is the one at hand; skipping only moves the
 * position. Clones share the code-stream, the layout and the current strip, but each makes its own
 * decoder.
 */
#include "pdf-core/native/GANativeJPXDecodeStream.h"

#include <algorithm>
#include <limits>

#include <openjpeg.h>

#include "BasicFrameworkCoreLayer/codecs/GJPXParser.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/native/OpenJPEG.h"

namespace {

// OpenJPEG keeps the samples that it decodes at once in four bytes each. This is enough for an A0 sheet in four colours
// at 400 dpi in one tile.
constexpr std::int64_t kMostSamples = std::int64_t{1} << 30;

// Peek catches this exception to try again with a decoder that is less strict.
[[noreturn]] void Fail() { throw GSimpleException(GErrorCode::kInvalidData); }

// Lets OpenJPEG read from a buffer, which must outlive this as only a reference is kept. The
// callbacks get the Input back as `self`.
struct Input {
  const GBuffer& bytes;
  std::int64_t position = 0;

  std::int64_t GetRest() const { return bytes.GetLength() - position; }

  static OPJ_SIZE_T Read(void* out, OPJ_SIZE_T count, void* self) {
    Input& input = *static_cast<Input*>(self);
    const std::int64_t got = std::min(static_cast<std::int64_t>(count), input.GetRest());
    // OpenJPEG takes this value, and not 0, as the end of the data.
    if (got < 1) return static_cast<OPJ_SIZE_T>(-1);
    std::copy_n(input.bytes.GetData() + input.position, got, static_cast<std::uint8_t*>(out));
    input.position += got;
    return static_cast<OPJ_SIZE_T>(got);
  }
  static OPJ_OFF_T Skip(OPJ_OFF_T count, void* self) {
    Input& input = *static_cast<Input*>(self);
    // With 4 bytes left, skipping 10 moves by 4 and returns 4; the next call returns -1. Going
    // back is left to Seek.
    const std::int64_t skipped = std::clamp<std::int64_t>(count, 0, input.GetRest());
    input.position += skipped;
    return skipped > 0 ? skipped : -1;
  }
  static OPJ_BOOL Seek(OPJ_OFF_T position, void* self) {
    Input& input = *static_cast<Input*>(self);
    // The length itself is allowed: it is the end.
    if (position < 0 || position > input.bytes.GetLength()) return OPJ_FALSE;
    input.position = position;
    return OPJ_TRUE;
  }
};

}  // namespace

// The image's size, read from the head of its code-stream.
struct GANativeJPXDecodeStream::Layout {
  explicit Layout(const GBuffer& codeStream) : bytes(codeStream) {
    constexpr std::uint32_t kStart = 0xFF4FFF51;
    constexpr std::int32_t kComponents = 42;
    if (bytes.GetLength() < kComponents || Get(0, 4) != kStart) Fail();
    width = Get(8, 4);
    height = Get(12, 4);
    tileWidth = Get(24, 4);
    tileHeight = Get(28, 4);
    components = Get(40, 2);
    // Image and tiles must all start at zero, so that the numbers above are plain sizes and the
    // first tile lies in the top left corner.
    const bool hasOrigin = Get(16, 4) != 0 || Get(20, 4) != 0 || Get(32, 4) != 0 || Get(36, 4) != 0;
    if (hasOrigin || width < 1 || height < 1 || tileWidth < 1 || tileHeight < 1 || components < 1 ||
        bytes.GetLength() < kComponents + 3 * components) {
      Fail();
    }
    // Stored less 1, so 7 means 8 bits. A sign sets the top bit, as in 0x87, which gives 136 and
    // is refused below with the depths over 16.
    bits = Get(kComponents, 1) + 1;
    for (std::int64_t i = 0; i < components; ++i) {
      // Depth less 1 with the sign above it, and the distances of samples.
      const std::int64_t at = kComponents + 3 * i;
      if (Get(at, 1) != bits - 1 || Get(at + 1, 2) != 0x0101) Fail();
    }
    if (bits > 16) Fail();
    // A tile may be declared far taller than the image; only the rows that exist should count in
    // the sizes below.
    tileHeight = std::min(tileHeight, height);
    // Rounded up: a width of 100 with tiles of 64 gives 163 / 64 = 2 columns.
    columns = (width + tileWidth - 1) / tileWidth;
    strips = (height + tileHeight - 1) / tileHeight;
    // Every tile takes 14 bytes at least.
    if (columns * strips > bytes.GetLength() / 14 || width > kMostSamples / components / tileHeight) Fail();
    // Every row starts on a whole byte: 5 pixels of 3 components in 4 bits are 60 bits, so 8
    // bytes.
    rowBytes = (width * components * bits + 7) / 8;
  }
  // Reads a number with its highest byte first: 01 02 gives 258. The caller has to make sure that
  // the bytes are there.
  std::int64_t Get(std::int64_t at, int count) const {
    std::int64_t number = 0;
    for (int i = 0; i < count; ++i) number = number << 8 | bytes[static_cast<std::int32_t>(at + i)];
    return number;
  }

  // Only a reference, so whoever keeps the layout must keep the code-stream too.
  const GBuffer& bytes;
  std::int64_t width, height, tileWidth, tileHeight, components, bits;
  std::int64_t columns, strips;  // of tiles
  std::int64_t rowBytes;
};

// The decoded rows of one row of tiles. The length leaves out the two spare bytes at the end.
struct GANativeJPXDecodeStream::Strip {
  std::int64_t index;
  std::int64_t length;
  std::unique_ptr<std::uint8_t[]> bytes;
};

class GANativeJPXDecodeStream::Decoder {
 public:
  // A strict decoder refuses code-streams that end early or count the parts of their tiles wrongly.
  Decoder(const GBuffer& codeStream, bool strict)
      : input_{codeStream}, codec_(opj_create_decompress(OPJ_CODEC_J2K)), stream_(opj_stream_default_create(OPJ_TRUE)) {
    if (!codec_ || !stream_) throw GMemoryException();
    opj_stream_set_user_data(stream_.get(), &input_, nullptr);
    opj_stream_set_user_data_length(stream_.get(), static_cast<OPJ_UINT64>(codeStream.GetLength()));
    opj_stream_set_read_function(stream_.get(), Input::Read);
    opj_stream_set_skip_function(stream_.get(), Input::Skip);
    opj_stream_set_seek_function(stream_.get(), Input::Seek);
    opj_dparameters_t parameters;
    opj_set_default_decoder_parameters(&parameters);
    if (!opj_setup_decoder(codec_.get(), &parameters)) Fail();
    opj_decoder_set_strict_mode(codec_.get(), strict);
    // OpenJPEG wants the threads set after the setup and before the header is read.
    opj_codec_set_threads(codec_.get(), OpenJPEG::GetThreadCount());
    opj_image_t* image = nullptr;
    const bool isRead = opj_read_header(stream_.get(), codec_.get(), &image);
    // Owned before the check, so that it is released even when the header turns out bad.
    image_.reset(image);
    if (!isRead || !image) Fail();
  }

  // Each call fills the same image again, so the result holds only until the next one.
  const opj_image_t& DecodeTile(std::int64_t index) {
    if (!opj_get_decoded_tile(codec_.get(), stream_.get(), image_.get(), static_cast<OPJ_UINT32>(index))) Fail();
    return *image_;
  }

 private:
  Input input_;
  OpenJPEG::Codec codec_;
  OpenJPEG::Stream stream_;
  OpenJPEG::Image image_;
};

namespace {

// Writes the samples of one row and component, which stand `step` samples apart, from the bit `at` on into cleared
// memory.
void PutSamples(const OPJ_INT32* samples, std::int64_t count, std::int64_t bits, std::int64_t step, std::int64_t at,
                std::uint8_t* row) {
  // Whole bytes need no shifting: the second of three components goes to bytes 1, 4, 7 and so on.
  if (bits == 8) {
    std::uint8_t* out = row + at / 8;
    for (std::int64_t i = 0; i < count; ++i) out[i * step] = static_cast<std::uint8_t>(samples[i]);
    return;
  }
  const std::uint32_t mask = (1u << bits) - 1;
  for (std::int64_t i = 0; i < count; ++i, at += step * bits) {
    // Up to 16 bits after at most 7 others fit into 24, so three bytes always do. With 4 bits at
    // bit 12 the shift is 24 - 4 - 4 = 16, which puts the sample in the lower half of byte 1.
    const std::uint32_t placed = (static_cast<std::uint32_t>(samples[i]) & mask) << (24 - bits - at % 8);
    std::uint8_t* out = row + at / 8;
    out[0] |= static_cast<std::uint8_t>(placed >> 16);
    out[1] |= static_cast<std::uint8_t>(placed >> 8);
    out[2] |= static_cast<std::uint8_t>(placed);
  }
}

}  // namespace

GANativeJPXDecodeStream::GANativeJPXDecodeStream(GInStream& source) {
  GBuffer file;
  ReadFully(source, file, std::numeric_limits<std::int32_t>::max() - 2);
  // A bare code-stream, without the boxes of a file around it.
  if (file.View().substr(0, 2) == "\xFF\x4F") {
    info_ = std::make_shared<GOImageInfo>();
    codeStream_ = std::make_shared<const GBuffer>(std::move(file));
  } else {
    GMemoryInStream boxes(file);
    GJPXParser parser(boxes);
    const std::unique_ptr<GInStream> codeStream = parser.TakeCodeStream();
    if (!parser.IsValid() || !codeStream) Fail();
    info_ = parser.GetImageInfo();
    GBuffer bytes;
    ReadFully(*codeStream, bytes, file.GetLength());
    codeStream_ = std::make_shared<const GBuffer>(std::move(bytes));
  }
  // Made from the shared buffer, since the layout goes on referring to it.
  layout_ = std::make_shared<const Layout>(*codeStream_);
  // The samples follow the code-stream, whatever the boxes before it say.
  info_->width = static_cast<std::uint32_t>(layout_->width);
  info_->height = static_cast<std::uint32_t>(layout_->height);
  info_->components = static_cast<std::uint16_t>(layout_->components);
  info_->bitsPerComponent = static_cast<std::uint8_t>(layout_->bits);
}

// The decoder is left out, because it has a state of its own; the copy makes one when it first
// needs it.
GANativeJPXDecodeStream::GANativeJPXDecodeStream(const GANativeJPXDecodeStream& original)
    : info_(original.info_),
      codeStream_(original.codeStream_),
      layout_(original.layout_),
      strip_(original.strip_),
      position_(original.position_) {}

GANativeJPXDecodeStream::~GANativeJPXDecodeStream() = default;

std::unique_ptr<GInStream> GANativeJPXDecodeStream::Clone() const {
  return std::unique_ptr<GInStream>(new GANativeJPXDecodeStream(*this));
}

std::shared_ptr<const GANativeJPXDecodeStream::Strip> GANativeJPXDecodeStream::DecodeStrip(std::int64_t index) {
  const Layout& layout = *layout_;
  // The last strip may be lower: a height of 100 with tiles of 64 leaves 36 rows for index 1.
  const std::int64_t rows = std::min(layout.tileHeight, layout.height - index * layout.tileHeight);
  const auto strip = std::make_shared<Strip>();
  strip->index = index;
  strip->length = rows * layout.rowBytes;
  // PutSamples may touch two bytes past the last sample, and it only adds bits, so the memory has
  // to start as zeros.
  strip->bytes = std::make_unique<std::uint8_t[]>(static_cast<std::size_t>(strip->length + 2));
  for (std::int64_t column = 0; column < layout.columns; ++column) {
    // Tiles are numbered row by row.
    const opj_image_t& tile = decoder_->DecodeTile(index * layout.columns + column);
    const std::int64_t left = column * layout.tileWidth;
    const std::int64_t width = std::min(layout.tileWidth, layout.width - left);
    if (tile.numcomps != layout.components) Fail();
    for (std::int64_t c = 0; c < layout.components; ++c) {
      const opj_image_comp_t& component = tile.comps[c];
      // The rows of the component are taken to be exactly this wide below, and the strip has room
      // for no more.
      if (!component.data || component.w != width || component.h != rows) Fail();
      // The first bit in the row: with 3 components of 8 bits, the third one of a tile at column
      // 64 starts at (192 + 2) * 8 = 1552, which is byte 194.
      const std::int64_t at = (left * layout.components + c) * layout.bits;
      for (std::int64_t y = 0; y < rows; ++y) {
        PutSamples(component.data + y * width, width, layout.bits, layout.components, at,
                   strip->bytes.get() + y * layout.rowBytes);
      }
    }
  }
  return strip;
}

// Gives the bytes from the position to the end of its strip, without moving on. They are good only
// as long as the strip is kept.
const std::uint8_t* GANativeJPXDecodeStream::Peek(std::int32_t& have) {
  have = 0;
  if (position_ >= layout_->rowBytes * layout_->height) return nullptr;
  // Only the last strip can be shorter, so dividing by the full size finds the right one.
  const std::int64_t stripBytes = layout_->rowBytes * layout_->tileHeight;
  const std::int64_t index = position_ / stripBytes;
  if (!strip_ || strip_->index != index) {
    // Let go first, so that this stream does not hold two strips at once.
    strip_.reset();
    try {
      if (!decoder_) decoder_ = std::make_unique<Decoder>(*codeStream_, true);
      strip_ = DecodeStrip(index);
    } catch (const GSimpleException&) {
      // The lenient decoder starts afresh and stays for the strips that follow. If it fails too,
      // the exception goes to the caller.
      decoder_ = std::make_unique<Decoder>(*codeStream_, false);
      strip_ = DecodeStrip(index);
    }
    // The only strip is now at hand and stays, so the decoder has nothing left to do.
    if (layout_->strips == 1) decoder_.reset();
  }
  const std::int64_t start = position_ - index * stripBytes;
  have = static_cast<std::int32_t>(
      std::min<std::int64_t>(strip_->length - start, std::numeric_limits<std::int32_t>::max()));
  return strip_->bytes.get() + start;
}

// Stops at the end of a strip, so it may give less than was asked for. Both the end of the image
// and a count below 1 give -1.
std::int32_t GANativeJPXDecodeStream::ReadInto(std::uint8_t* out, std::int32_t count) {
  std::int32_t have;
  const std::uint8_t* bytes = count > 0 ? Peek(have) : nullptr;
  if (!bytes) return -1;
  const std::int32_t taken = std::min(count, have);
  std::copy_n(bytes, taken, out);
  position_ += taken;
  return taken;
}

std::int64_t GANativeJPXDecodeStream::Skip(std::int64_t count) {
  // Decodes nothing. A negative count moves nowhere, and one past the end stops there.
  const std::int64_t skipped = std::clamp<std::int64_t>(count, 0, layout_->rowBytes * layout_->height - position_);
  position_ += skipped;
  return skipped;
}
