/*
 * Delivers a JPEG 2000 image as packed rows of samples. The constructor reads the source, takes
 * the code-stream out of its boxes if it has them, works out a Layout from its head and adapts the
 * image description to what will be delivered. Reading goes by a byte position: Peek finds the
 * strip that holds it and has DecodeStrip make it, unless it is the one at hand. DecodeStrip runs
 * a new OpenJPEG codec over the code-stream, then expands, converts and packs row by row. Clones
 * share all of this, but each has a position of its own.
 */
#include "pdf-core/native/GANativeJPXDecodeStream.h"

#include <algorithm>
#include <limits>
#include <string_view>
#include <vector>

#include <openjpeg.h>

#include "BasicFrameworkCoreLayer/codecs/GJPXParser.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/native/OpenJPEG.h"

namespace {

// OpenJPEG keeps the samples that it decodes at once in four bytes each. This is enough for an A0 sheet in four colours
// at 400 dpi in one tile.
constexpr std::int64_t kMostSamples = std::int64_t{1} << 30;
// Rows of small tiles are decoded together: each call reads all headers of tiles again.
constexpr std::int64_t kStripSamples = std::int64_t{1} << 24;

[[noreturn]] void Fail() { throw GSimpleException(GErrorCode::kInvalidData); }

// What the OpenJPEG callbacks get as `self`. The position stays between 0 and the length of the
// buffer, which is held by reference and must outlive this.
struct Input {
  const GBuffer& bytes;
  std::int64_t position = 0;

  std::int64_t GetRest() const { return bytes.GetLength() - position; }

  static OPJ_SIZE_T Read(void* out, OPJ_SIZE_T count, void* self) {
    Input& input = *static_cast<Input*>(self);
    const std::int64_t got = std::min(static_cast<std::int64_t>(count), input.GetRest());
    // OpenJPEG knows the end of the data by -1, not by 0.
    if (got < 1) return static_cast<OPJ_SIZE_T>(-1);
    std::copy_n(input.bytes.GetData() + input.position, got, static_cast<std::uint8_t*>(out));
    input.position += got;
    return static_cast<OPJ_SIZE_T>(got);
  }
  static OPJ_OFF_T Skip(OPJ_OFF_T count, void* self) {
    Input& input = *static_cast<Input*>(self);
    // A skip past the end stops there: with 10 bytes left, a count of 25 gives 10, and the next
    // call gives -1.
    const std::int64_t skipped = std::clamp<std::int64_t>(count, 0, input.GetRest());
    input.position += skipped;
    return skipped > 0 ? skipped : -1;
  }
  static OPJ_BOOL Seek(OPJ_OFF_T position, void* self) {
    Input& input = *static_cast<Input*>(self);
    if (position < 0 || position > input.bytes.GetLength()) return OPJ_FALSE;
    input.position = position;
    return OPJ_TRUE;
  }
};

}  // namespace

// The image's size and components, read from the head of its code-stream.
struct GANativeJPXDecodeStream::Layout {
  // Samples lie on every dx-th column and every dy-th row of a grid, of which the image is a part.
  struct Component {
    std::size_t index;  // in the code-stream
    std::int64_t bits, dx, dy;
    bool isSigned;
  };

  // The order counts: ChooseStrips needs the number of components, and rowBytes the greatest
  // depth, both of which come from ReadComponents.
  Layout(const GBuffer& codeStream, const GOImageInfo& info) : bytes(codeStream) {
    constexpr std::uint32_t kStart = 0xFF4FFF51;
    // Get does not check its range, so the length is tested before the first call. This covers the
    // fixed part of the head; ReadComponents tests for the list behind it.
    if (bytes.GetLength() < kComponents || Get(0, 4) != kStart) Fail();
    left = Get(16, 4);
    top = Get(20, 4);
    // The head gives the right and lower edges on the grid, not the size.
    width = Get(8, 4) - left;
    height = Get(12, 4) - top;
    // DecodeRows hands these places to OpenJPEG as 32-bit signed numbers, so the far edges have to
    // fit as well.
    if (width < 1 || height < 1 || left + width > kMostPlace || top + height > kMostPlace) Fail();
    ReadComponents(info);
    ChooseStrips();
    // Rows start on whole bytes: 3 pixels of 3 components at 4 bits are 36 bits and take 5 bytes.
    rowBytes = (width * static_cast<std::int64_t>(components.size()) * bits + 7) / 8;
  }

  void ReadComponents(const GOImageInfo& info) {
    const std::int64_t count = Get(40, 2);
    if (count < 1 || bytes.GetLength() < kComponents + 3 * count) Fail();
    for (std::int64_t at = kComponents; at < kComponents + 3 * count; at += 3) {
      // The first of the three bytes holds the depth less one, with the sign in its top bit: 0x87
      // is a signed component of 8 bits. The index is noted before sorting, as OpenJPEG keeps the
      // order of the code-stream.
      const Component component{components.size(), (Get(at, 1) & 127) + 1, Get(at + 1, 1), Get(at + 2, 1),
                                Get(at, 1) > 127};
      if (component.bits > 16 || component.dx < 1 || component.dy < 1) Fail();
      bits = std::max(bits, component.bits);
      rowStep = std::max(rowStep, component.dy);
      components.push_back(component);
    }
    // With a palette the components stay in coded order.
    if (info.palette.IsEmpty()) SortComponents(info);
    // Only the first colour specification counts. Three components are needed because
    // ConvertFromYCC works on the first three rows.
    isYCC = count >= 3 && !info.colourSpecs->IsEmpty() &&
            (*info.colourSpecs)[0].method == GJPXColourSpec::kEnumerated &&
            (*info.colourSpecs)[0].enumeratedSpace == GOImageInfo::kSYCC;
  }
  // Reads a number with its high byte first. Four bytes with the top bit set still come out
  // positive in 64 bits.
  std::int64_t Get(std::int64_t at, int count) const {
    std::int64_t number = 0;
    for (int i = 0; i < count; ++i) number = number << 8 | bytes[static_cast<std::int32_t>(at + i)];
    return number;
  }
  // The colours come first, in the order that their space has them.
  void SortComponents(const GOImageInfo& info) {
    constexpr std::uint16_t kColour = 0, kNone = 0xFFFF;
    // Components without a colour keep the highest place and so go last, in their coded order, as
    // the sort is stable. Three channels associated with 3, 2 and 1 are delivered as 2, 1, 0.
    std::vector<std::uint16_t> places(components.size(), kNone);
    for (const GJPXChannelDefinition& channel : info.channelDefinitions) {
      const bool isColour = channel.type == kColour && channel.association > 0;
      if (isColour && channel.channel < places.size()) places[channel.channel] = channel.association;
    }
    std::stable_sort(components.begin(), components.end(),
                     [&places](const Component& a, const Component& b) { return places[a.index] < places[b.index]; });
  }
  void ChooseStrips() {
    const std::int64_t tileWidth = Get(24, 4), tileHeight = Get(28, 4), tileLeft = Get(32, 4), tileTop = Get(36, 4);
    if (tileWidth < 1 || tileHeight < 1 || tileLeft > left || tileTop > top) Fail();
    // Rounded up, and counted from the edge of the tile grid, which may lie to the left of the
    // image or above it.
    const std::int64_t tileColumns = (left - tileLeft + width + tileWidth - 1) / tileWidth;
    const std::int64_t tileRows = (top - tileTop + height + tileHeight - 1) / tileHeight;
    // Every tile takes 14 bytes at least.
    if (tileColumns > bytes.GetLength() / 14 / tileRows) Fail();
    // The limit below is divided instead of multiplying the samples, so that the test cannot
    // overflow. It also keeps rowBytes at 2^31 or less, so that rowBytes times the height fits 64
    // bits.
    const std::int64_t rowSamples = width * static_cast<std::int64_t>(components.size());
    stripHeight = std::min(tileHeight, height);
    if (rowSamples > kMostSamples / stripHeight) Fail();
    // Adds whole rows of tiles while they fit kStripSamples. With 3000 samples in a row and tiles
    // 256 high, a row of tiles has 768000 samples; 21 of these fit, and with the first one the
    // strip is 22 * 256 = 5632 rows high, or the whole image if that is less.
    stripHeight = std::min(height, stripHeight * (1 + kStripSamples / (rowSamples * stripHeight)));
  }
  // Whether its samples are delivered as they are coded.
  bool IsPlain(std::size_t index) const {
    // Plain samples are packed straight from OpenJPEG's memory. The three YCC components are never
    // plain, since ConvertFromYCC changes its rows in place and needs copies of them.
    const Component& component = components[index];
    return component.bits == bits && component.dx == 1 && component.dy == 1 && !component.isSigned &&
           !(isYCC && index < 3);
  }
  void ExpandRow(std::size_t index, const opj_image_comp_t& data, std::int64_t y, std::vector<OPJ_INT32>& row) const;

  static constexpr std::int64_t kMostPlace = std::numeric_limits<std::int32_t>::max();
  static constexpr std::int32_t kComponents = 42;  // where they are described
  // The stream's shared code-stream, which has to live as long as the layout.
  const GBuffer& bytes;
  std::int64_t left, top, width, height;
  std::vector<Component> components;  // as they are delivered
  bool isYCC;
  std::int64_t bits = 0;     // of the deepest component
  // DecodeStrip starts at a multiple of this or at the top of the image. With a step of 2, row 101
  // needs the sample row at 100; decoding from 101 on would not deliver it.
  std::int64_t rowStep = 0;  // between the samples of the coarsest one
  std::int64_t rowBytes;
  std::int64_t stripHeight;  // one or several rows of tiles
};

// A row of the image from a component that has another depth, a sign, or samples for some pixels only: each pixel takes
// the nearest one before it.
void GANativeJPXDecodeStream::Layout::ExpandRow(std::size_t index, const opj_image_comp_t& data, std::int64_t y,
                                                std::vector<OPJ_INT32>& row) const {
  const Component& component = components[index];
  // Scaling maps the component's full range to that of the deepest one, with rounding: 7 of 15
  // becomes (7 * 255 + 7) / 15 = 119 of 255. A signed sample is first moved up by half its range,
  // so that -128 of 8 bits becomes 0.
  const std::int64_t most = (1 << bits) - 1, ownMost = (1 << component.bits) - 1;
  const std::int64_t zero = component.isSigned ? 1 << (component.bits - 1) : 0;
  const auto getPlace = [](std::int64_t place, std::int64_t step, std::int64_t first, std::int64_t count) {
    // Pixels before the first sample take the first one: if the image starts at column 1 and the
    // step is 2, the first sample has the place 1, and 1 / 2 - 1 = -1 becomes 0.
    return std::clamp<std::int64_t>(place / step - first, 0, count - 1);
  };
  const OPJ_INT32* samples = data.data + getPlace(y, component.dy, data.y0, data.h) * data.w;
  row.resize(static_cast<std::size_t>(width));
  for (std::int64_t x = 0; x < width; ++x) {
    const std::int64_t sample = samples[getPlace(left + x, component.dx, data.x0, data.w)] + zero;
    row[static_cast<std::size_t>(x)] = static_cast<OPJ_INT32>((sample * most + ownMost / 2) / ownMost);
  }
}

// Packed rows of one strip, the last of which may be shorter. It is not changed once DecodeStrip
// returns it, so clones can read it together.
struct GANativeJPXDecodeStream::Strip {
  std::int64_t index;
  std::int64_t length;
  std::unique_ptr<std::uint8_t[]> bytes;
};

namespace {

// `samples` is how many there will be.
OpenJPEG::Image DecodeRows(const GBuffer& codeStream, std::int64_t top, std::int64_t bottom, std::int64_t samples) {
  // Reading starts at the first byte for each strip, as codec and stream are new each time. The
  // input is declared before them and so outlives them.
  Input input{codeStream};
  const OpenJPEG::Codec codec(opj_create_decompress(OPJ_CODEC_J2K));
  const OpenJPEG::Stream stream = OpenJPEG::CreateStream(true);
  if (!codec || !stream) throw GMemoryException();
  opj_stream_set_user_data(stream.get(), &input, nullptr);
  opj_stream_set_user_data_length(stream.get(), static_cast<OPJ_UINT64>(codeStream.GetLength()));
  opj_stream_set_read_function(stream.get(), Input::Read);
  opj_stream_set_skip_function(stream.get(), Input::Skip);
  opj_stream_set_seek_function(stream.get(), Input::Seek);
  opj_dparameters_t parameters;
  opj_set_default_decoder_parameters(&parameters);
  if (!opj_setup_decoder(codec.get(), &parameters)) Fail();
  // OpenJPEG wants the threads set between the setup of the decoder and the reading of the header.
  opj_codec_set_threads(codec.get(), OpenJPEG::GetThreadCount(samples));
  opj_image_t* header = nullptr;
  const bool isRead = opj_read_header(stream.get(), codec.get(), &header);
  OpenJPEG::Image image(header);
  if (!isRead || !image ||
      !opj_set_decode_area(codec.get(), image.get(), static_cast<OPJ_INT32>(image->x0), static_cast<OPJ_INT32>(top),
                           static_cast<OPJ_INT32>(image->x1), static_cast<OPJ_INT32>(bottom)) ||
      !opj_decode(codec.get(), stream.get(), image.get())) {
    Fail();
  }
  return image;
}

// Brightness and two differences of colour, as JPEG has them, to red, green and blue.
void ConvertFromYCC(std::vector<std::vector<OPJ_INT32>>& rows, std::int64_t bits) {
  const OPJ_INT32 most = (1 << bits) - 1;
  // Differences of colour are stored around the middle, 128 for 8 bits. A pixel of 100, 128, 128
  // has none and becomes a grey of 100, 100, 100.
  const double middle = 1 << (bits - 1);
  const auto round = [most](double value) {
    // Adding a half before the cast rounds to the nearest, and the clamp catches colours outside
    // the range of RGB.
    return static_cast<OPJ_INT32>(std::clamp(value + 0.5, 0.0, static_cast<double>(most)));
  };
  for (std::size_t i = 0; i < rows[0].size(); ++i) {
    const double y = rows[0][i], blue = rows[1][i] - middle, red = rows[2][i] - middle;
    rows[0][i] = round(y + 1.402 * red);
    rows[1][i] = round(y - 0.344136 * blue - 0.714136 * red);
    rows[2][i] = round(y + 1.772 * blue);
  }
}

// Writes the samples of one row and component, which stand `step` samples apart, from the bit `at` on into cleared
// memory.
void PutSamples(const OPJ_INT32* samples, std::int64_t count, std::int64_t bits, std::int64_t step, std::int64_t at,
                std::uint8_t* row) {
  // With 8 bits `at` is a multiple of 8, so each sample is a byte of its own.
  if (bits == 8) {
    std::uint8_t* out = row + at / 8;
    for (std::int64_t i = 0; i < count; ++i) out[i * step] = static_cast<std::uint8_t>(samples[i]);
    return;
  }
  const std::uint32_t mask = (1u << bits) - 1;
  for (std::int64_t i = 0; i < count; ++i, at += step * bits) {
    // A window of three bytes holds 16 bits even when they start at bit 7 of a byte. With 4 bits
    // at bit 12 the shift is 24 - 4 - 4 = 16, which puts the sample in the low half of the second
    // byte.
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
  // The limit leaves room for the mark of the end that may be added below.
  ReadFully(source, file, std::numeric_limits<std::int32_t>::max() - 4);
  GBuffer codeStream;
  if (file.View().substr(0, 2) == "\xFF\x4F") {
    info_ = std::make_shared<GOImageInfo>();
    codeStream = std::move(file);
  } else {
    GMemoryInStream boxes(file);
    GJPXParser parser(boxes);
    const std::unique_ptr<GInStream> found = parser.TakeCodeStream();
    if (!parser.IsValid() || !found) Fail();
    info_ = parser.GetImageInfo();
    ReadFully(*found, codeStream, file.GetLength());
  }
  // Nothing is lost when only the mark of the end is missing, but OpenJPEG wants it.
  constexpr std::string_view kEnd = "\xFF\xD9";
  if (!codeStream.View().ends_with(kEnd)) codeStream.AppendView(kEnd);
  codeStream_ = std::make_shared<const GBuffer>(std::move(codeStream));
  // The layout keeps a reference to the buffer, which therefore has to be in its final place
  // first. It must also be made before the colour space is changed below, since it looks for sYCC
  // there.
  layout_ = std::make_shared<const Layout>(*codeStream_, *info_);
  // From here on the description is that of the samples delivered, whatever the boxes say.
  if (layout_->isYCC) (*info_->colourSpecs)[0].enumeratedSpace = GOImageInfo::kSRGB;
  // Channel definitions name components by their coded index. This turns the sorting round: if the
  // coded component 2 is delivered first, places[2] is 0, and a definition for channel 2 now names
  // channel 0.
  std::vector<std::uint16_t> places(layout_->components.size());
  for (std::size_t i = 0; i < places.size(); ++i) places[layout_->components[i].index] = static_cast<std::uint16_t>(i);
  for (GJPXChannelDefinition& channel : info_->channelDefinitions) {
    if (channel.channel < places.size()) channel.channel = places[channel.channel];
  }
  info_->width = static_cast<std::uint32_t>(layout_->width);
  info_->height = static_cast<std::uint32_t>(layout_->height);
  info_->components = static_cast<std::uint16_t>(layout_->components.size());
  info_->bitsPerComponent = static_cast<std::uint8_t>(layout_->bits);
}

std::unique_ptr<GInStream> GANativeJPXDecodeStream::Clone() const {
  // The copy constructor is private, which keeps std::make_unique out. The clone goes on from the
  // current position.
  return std::unique_ptr<GInStream>(new GANativeJPXDecodeStream(*this));
}

std::shared_ptr<const GANativeJPXDecodeStream::Strip> GANativeJPXDecodeStream::DecodeStrip(std::int64_t index) const {
  const Layout& layout = *layout_;
  const std::size_t count = layout.components.size();
  const std::int64_t top = layout.top + index * layout.stripHeight;
  const std::int64_t rows = std::min(layout.stripHeight, layout.top + layout.height - top);
  // The first row may need samples that lie above it.
  const std::int64_t start = std::max(layout.top, top - top % layout.rowStep);
  const OpenJPEG::Image image =
      DecodeRows(*codeStream_, start, top + rows, layout.width * rows * static_cast<std::int64_t>(count));
  // The layout's indexes are used on OpenJPEG's array, so both have to agree on the number of
  // components.
  if (image->numcomps != count) Fail();
  for (std::size_t c = 0; c < count; ++c) {
    const opj_image_comp_t& data = image->comps[layout.components[c].index];
    // Plain components are read with the image's width as the distance between rows and must have
    // exactly this size. For others one sample is enough, since ExpandRow clamps its places.
    const bool isWhole = data.w == layout.width && data.h == top + rows - start;
    if (!data.data || data.w < 1 || data.h < 1 || (layout.IsPlain(c) && !isWhole)) Fail();
  }
  const auto strip = std::make_shared<Strip>();
  strip->index = index;
  strip->length = rows * layout.rowBytes;
  // PutSamples touches up to two bytes behind the one where a sample starts, hence the two extra.
  // It only sets bits, so it relies on make_unique clearing the memory.
  strip->bytes = std::make_unique<std::uint8_t[]>(static_cast<std::size_t>(strip->length + 2));
  std::vector<std::vector<OPJ_INT32>> expanded(count);
  for (std::int64_t y = 0; y < rows; ++y) {
    for (std::size_t c = 0; c < count; ++c) {
      if (!layout.IsPlain(c)) layout.ExpandRow(c, image->comps[layout.components[c].index], top + y, expanded[c]);
    }
    if (layout.isYCC) ConvertFromYCC(expanded, layout.bits);
    for (std::size_t c = 0; c < count; ++c) {
      const OPJ_INT32* samples = expanded[c].data();
      // Passes over the rows that were decoded above the strip for the sake of coarser components.
      if (layout.IsPlain(c)) samples = image->comps[layout.components[c].index].data + (top - start + y) * layout.width;
      PutSamples(samples, layout.width, layout.bits, static_cast<std::int64_t>(count),
                 static_cast<std::int64_t>(c) * layout.bits, strip->bytes.get() + y * layout.rowBytes);
    }
  }
  return strip;
}

const std::uint8_t* GANativeJPXDecodeStream::Peek(std::int32_t& have) {
  have = 0;
  if (position_ >= layout_->rowBytes * layout_->height) return nullptr;
  const std::int64_t stripBytes = layout_->rowBytes * layout_->stripHeight;
  // This holds because strips before the last one are all of full height.
  const std::int64_t index = position_ / stripBytes;
  if (!strip_ || strip_->index != index) {
    // Letting go first means that this stream does not hold two strips at once. If decoding
    // throws, no strip is left, and the next Peek tries again.
    strip_.reset();
    strip_ = DecodeStrip(index);
  }
  const std::int64_t start = position_ - index * stripBytes;
  have = static_cast<std::int32_t>(
      std::min<std::int64_t>(strip_->length - start, std::numeric_limits<std::int32_t>::max()));
  // Valid until this stream moves on to another strip, unless a clone keeps the old one.
  return strip_->bytes.get() + start;
}

// Gives at most what is left of the current strip, so a read may come back short before the end.
// At the end, or for a count below 1, the result is -1.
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
  // A negative count skips nothing, and the position does not pass the end of the last row.
  const std::int64_t skipped = std::clamp<std::int64_t>(count, 0, layout_->rowBytes * layout_->height - position_);
  position_ += skipped;
  return skipped;
}
