/*
 * Turns the bytes of an image into colour values and colour values back into image bytes, at the
 * two ends of a filter chain. Going in, a GOSampleFormat fixes depth, components and Decode; the
 * source then reads expanded samples, has the decoder map them to values, swaps indices for
 * palette colours and adds opacities if a colour key is set. Going out, the sink pulls values from
 * the last filter, lets the encoder round them and packs samples below 8 bits into rows that begin
 * on a whole byte. Source and sink keep their place between calls, so only Rewind restarts them.
 */
#include "PDFObjectLayer/images/GOImageSampleCodec.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "BasicFrameworkCoreLayer/images/GImageBitExpander.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/images/GOImageResource.h"

namespace {

constexpr std::size_t kByteValues = 256;
constexpr std::int32_t kMostBytesAtOnce = 1 << 28;

double HighestSample(std::int32_t bits) { return std::ldexp(1.0, bits) - 1; }

std::uint32_t LoadSample(const std::uint8_t* at, std::int32_t bytes) {
  std::uint32_t sample = 0;
  for (std::int32_t i = 0; i < bytes; ++i) sample = sample << 8 | at[i];
  return sample;
}

bool IsIndexedSpace(const GOColorSpaceRef& space) { return space && space->As<GOIndexedSpace>(); }

// The space and the components follow from what the constructors have read.
template <class Image>
void CompleteSampleFormat(GOSampleFormat& format, const Image& image) {
  format.size = image.GetSize();
  format.bitsPerComponent = image.GetBitsPerComponent();
  format.isImageMask = image.IsImageMask();
  if (format.isImageMask) {
    format.components = 1;
  } else if (format.space = image.GetColorSpace(); format.space && format.space->IsNonPattern()) {
    format.components = format.space->GetComponentCount();
  }
  // An incomplete Decode is replaced as a whole: RGB needs six numbers, and four of them count for
  // nothing.
  if (format.decode.GetCount() < 2 * format.components) {
    format.decode = GOGetDefaultDecode(format.space.Get(), format.bitsPerComponent);
  }
  format.decode.SetCount(2 * format.components);
}

// Few bits hold the values only together with a Decode that leaves out a part of the range.
bool NeedsMoreDepth(const GOSampleFormat& format) {
  // Four-bit gray with Decode {0, 0.5} has 16 levels in half the range; written at 4 bits over the
  // whole range, about half of them would merge. The pairs are sorted first, so an inverted Decode
  // such as {1, 0} asks for no more depth.
  const GTable<double> whole = GOGetDefaultDecode(format.space.Get(), format.bitsPerComponent);
  for (std::int32_t i = 0; i + 1 < std::min(whole.GetCount(), format.decode.GetCount()); i += 2) {
    const auto [low, high] = std::minmax({format.decode[i], format.decode[i + 1]});
    if (!GDoubleEqual(low, whole[i]) || !GDoubleEqual(high, whole[i + 1])) return format.bitsPerComponent < 8;
  }
  return false;
}

}  // namespace

bool GOIsSampleDepth(std::int32_t bits) {
  return bits == 1 || bits == 2 || bits == 4 || bits == 8 || bits == 16 || bits == 32;
}

GTable<double> GOGetDefaultDecode(const GOColorSpaceResource* space, std::int32_t bitsPerComponent) {
  if (!space) return {0, 1};
  // Eight-bit indices get {0, 255}, which makes the decoder's scale 1 and each sample its own
  // index.
  if (space->GetFamily() == GOColorSpaceResource::kIndexed) return {0, HighestSample(bitsPerComponent)};
  GTable<double> decode;
  if (!space->IsNonPattern() || space->GetFamily() == GOColorSpaceResource::kTilingBase) return decode;
  GTable<GOColorRange> ranges;
  space->GetComponentRanges(ranges);
  for (const GOColorRange& range : ranges) decode.AppendTable({range.min, range.max});
  return decode;
}

GOSampleFormat::GOSampleFormat(const GOImageInterface& image) {
  // An image may fill the table and still return false, as GOInlineImage does; it is emptied so
  // that CompleteSampleFormat picks the default.
  if (!image.GetDecode(decode)) decode.Clear();
  CompleteSampleFormat(*this, image);
}

GOSampleFormat::GOSampleFormat(const GOImageResource& image) : decode(image.GetDecode()) {
  CompleteSampleFormat(*this, image);
}

GOSampleFormat::GOSampleFormat(const GOSampleFormat&) = default;
GOSampleFormat::~GOSampleFormat() = default;

bool GOSampleFormat::IsReadable() const {
  // The depth is tested first, so the division is by 1, 2 or 4. The product is 64-bit, as a large
  // width could overflow 32 bits; an RGB row at 8 bits may have up to 89478485 pixels.
  return GOIsSampleDepth(bitsPerComponent) && components > 0 && size.width > 0 && size.height > 0 &&
         std::int64_t{size.width} * components <= kMostBytesAtOnce / GetBytesPerSample();
}

std::unique_ptr<GInStream> GOImageBitExpander(std::unique_ptr<GInStream> data, const GOSampleFormat& format) {
  // From 8 bits up, samples are whole bytes and rows have no fill bits, so there is nothing to
  // expand.
  if (format.bitsPerComponent >= 8) return data;
  return std::make_unique<GImageBitExpander>(
      std::move(data), GImageLayout(format.size.width, format.size.height, format.components, format.bitsPerComponent));
}

bool GOIsKeyedOut(const std::uint8_t* pixel, const GOSampleFormat& format, const GTable<std::int32_t>& ranges) {
  const std::int32_t bytes = format.GetBytesPerSample();
  if (ranges.GetCount() < 2 * format.components) return false;  // viewers ignore such a key
  for (std::int32_t i = 0; i < format.components; ++i) {
    // Signed 64 bits hold even a 32-bit sample and compare correctly with signed limits. Both
    // limits belong to the range: with {10, 20} a sample of 20 matches, while 21 keeps the pixel
    // opaque whatever its other components are.
    const std::int64_t sample = LoadSample(pixel + i * bytes, bytes);
    if (sample < ranges[2 * i] || sample > ranges[2 * i + 1]) return false;
  }
  return format.components > 0;
}

// From samples to values.

GOImageSampleDecoder::GOImageSampleDecoder(const GOSampleFormat& format) : bytesPerSample_(0) {
  // With another depth components_ stays empty, and DecodeInto gives no values instead of dividing
  // by a sample size of 0.
  if (!GOIsSampleDepth(format.bitsPerComponent)) return;
  bytesPerSample_ = format.GetBytesPerSample();
  GTable<GOColorRange> ranges;
  if (format.space && format.components > 0) format.space->GetComponentRanges(ranges);
  ranges.SetCount(format.components);
  for (std::int32_t c = 0; c < format.components; ++c) {
    const double first = format.decode[2 * c], last = format.decode[2 * c + 1];
    // The ends of Decode belong to sample 0 and the highest sample: at 8 bits {1, 0} gives a scale
    // of -1/255, and sample 51 becomes 0.8.
    components_.push_back(
        {first, (last - first) / HighestSample(format.bitsPerComponent), ranges[c].min, ranges[c].max});
    // Has to follow the push_back, since DecodeSample reads that entry. All 256 values are made
    // even at 1, 2 or 4 bits, so that a byte can index the table unchecked.
    for (std::uint32_t sample = 0; bytesPerSample_ == 1 && sample < kByteValues; ++sample) {
      tables_.push_back(DecodeSample(c, sample));
    }
  }
}

double GOImageSampleDecoder::DecodeSample(std::int32_t component, std::uint32_t sample) const {
  const Component& mapping = components_[static_cast<std::size_t>(component)];
  // As the arguments stand, a NaN falls to low.
  return std::max(mapping.low, std::min(sample * mapping.scale + mapping.offset, mapping.high));
}

void GOImageSampleDecoder::DecodeInto(std::span<const std::uint8_t> samples, GTable<double>& values) const {
  const auto stride = static_cast<std::int32_t>(components_.size());
  const std::int32_t count = stride > 0 ? static_cast<std::int32_t>(samples.size()) / bytesPerSample_ : 0;
  values.SetCount(count);
  const std::uint8_t* const in = samples.data();
  double* const out = values.begin();
  for (std::int32_t c = 0; c < stride; ++c) {
    if (bytesPerSample_ == 1) {
      const double* const table = tables_.data() + c * kByteValues;
      for (std::int32_t i = c; i < count; i += stride) out[i] = table[in[i]];
    } else {
      for (std::int32_t i = c; i < count; i += stride) {
        out[i] = DecodeSample(c, LoadSample(in + i * bytesPerSample_, bytesPerSample_));
      }
    }
  }
}

const GTable<double>& GOImageSampleDecoder::Decode(std::span<const std::uint8_t> samples) {
  DecodeInto(samples, output_);
  return output_;
}

// And back.

GOImageSampleEncoder::GOImageSampleEncoder(const GOColorSpaceResource& space, std::int32_t bitsPerComponent)
    : bytesPerSample_(GOIsSampleDepth(bitsPerComponent) ? (bitsPerComponent + 7) / 8 : 0),
      maxValue_(HighestSample(bitsPerComponent)) {
  GTable<GOColorRange> ranges;
  if (space.IsNonPattern()) space.GetComponentRanges(ranges);
  if (ranges.IsEmpty()) ranges.Append({});
  for (const GOColorRange& range : ranges) {
    // A range of no width gets scale 0 rather than a division by zero. For -128 to 127 at 8 bits
    // the scale is 1, and the value 0 becomes 128.5, cut to sample 128.
    components_.push_back({range.min, range.max != range.min ? maxValue_ / (range.max - range.min) : 0});
  }
}

const GBuffer& GOImageSampleEncoder::Encode(std::span<const double> values) {
  const std::size_t count = bytesPerSample_ > 0 ? values.size() : 0, stride = components_.size();
  const auto bytes = static_cast<std::size_t>(bytesPerSample_);
  output_.SetLength(static_cast<std::int64_t>(count * bytes));
  if (count == 0) return output_;
  std::uint8_t* const out = output_.GetWritable();
  const double* const in = values.data();
  for (std::size_t c = 0; c < stride; ++c) {
    // NaN becomes 0.
    const auto round = [mapping = components_[c], most = maxValue_](double value) {
      // Clamping precedes the cast, since converting a double that the integer type can't hold is
      // undefined; 255.5 becomes 255. 0.0 has to be the first argument of max, which returns that
      // one when the other is NaN.
      return static_cast<std::uint32_t>(std::min(most, std::max(0.0, (value - mapping.offset) * mapping.scale + 0.5)));
    };
    if (bytes == 1) {
      for (std::size_t i = c; i < count; i += stride) out[i] = static_cast<std::uint8_t>(round(in[i]));
      continue;
    }
    for (std::size_t i = c; i < count; i += stride) {
      std::uint32_t sample = round(in[i]);
      // The lowest byte goes last and the shift brings up the next: 0x1234 is stored as 0x12,
      // 0x34, the order that LoadSample reads.
      for (std::size_t k = bytes; k-- > 0; sample >>= 8) out[i * bytes + k] = static_cast<std::uint8_t>(sample);
    }
  }
  return output_;
}

// The source.

GOImageFilterSource::GOImageFilterSource(const GOImageInterface& image) : GOImageFilterSource(GOSampleFormat(image)) {
  // An unreadable format leaves samples_ null, and ReadRow then ends at once.
  if (format_.IsReadable()) samples_ = GOImageBitExpander(image.GetDataStream(), format_);
}

GOImageFilterSource::GOImageFilterSource(const GOImageResource& image) : GOImageFilterSource(GOSampleFormat(image)) {
  if (format_.IsReadable()) samples_ = GOImageBitExpander(image.GetDataStream(), format_);
}

GOImageFilterSource::GOImageFilterSource(const GOSampleFormat& format)
    : format_(format),
      decoder_(format),
      isIndexed_(IsIndexedSpace(format.space)),
      colorComponents_(format.components),
      bytesPerPixel_(format.IsReadable() ? format.components * format.GetBytesPerSample() : 0) {
  if (!isIndexed_) return;
  const GOIndexedSpace& space = *format_.space->As<GOIndexedSpace>();
  colorComponents_ = static_cast<std::int32_t>(space.GetPaletteEntry(0).size());
  palette_.assign(space.GetPalette().begin(), space.GetPalette().end());
}

std::int32_t GOImageFilterSource::GetBitsPerComponent() const {
  return isIndexed_ || NeedsMoreDepth(format_) ? 8 : format_.bitsPerComponent;
}

GSharedObject<GOColorSpaceResource> GOImageFilterSource::GetColorSpace() const {
  if (format_.isImageMask) return GOObjectFactory::GetInstance()->GetDeviceGraySpace<GOColorSpaceResource>();
  return isIndexed_ ? format_.space->GetBaseSpace() : format_.space;
}

bool GOImageFilterSource::ReadRow(GTable<double>& values, std::int32_t count) {
  std::int64_t pixels = std::min<std::int64_t>(count, format_.size.GetPixelCount() - pixelsRead_);
  if (samples_ && pixels > 0) {
    // One index byte may turn into three or more values, so the larger of the two counts sets the
    // limit.
    pixels = std::min<std::int64_t>(pixels, kMostBytesAtOnce / std::max(bytesPerPixel_, GetComponentCount()));
    pixels = ReadFully(*samples_, bytes_, static_cast<std::int32_t>(pixels * bytesPerPixel_)) / bytesPerPixel_;
  }
  if (!samples_ || pixels < 1) {
    // Once the data run out, only a shortfall of a whole row or more is reported: at width 10,
    // nine missing pixels pass.
    if (format_.size.GetPixelCount() - pixelsRead_ >= format_.size.width) GDamageWatch::Report();
    values.Clear();
    return false;
  }
  pixelsRead_ += pixels;
  bytes_.SetLength(pixels * bytesPerPixel_);
  if (isIndexed_) {
    // Decoded into the decoder's own table, because LookUpColors resizes values while it still has
    // the indices to read.
    LookUpColors(decoder_.Decode({bytes_.begin(), bytes_.end()}), values);
  } else {
    decoder_.DecodeInto({bytes_.begin(), bytes_.end()}, values);
  }
  // Works from the raw samples still in bytes_, so an Indexed image is keyed by index, not by
  // colour.
  if (colorKey_) AddOpacities(values);
  return true;
}

void GOImageFilterSource::LookUpColors(const GTable<double>& indices, GTable<double>& values) const {
  const auto size = static_cast<std::size_t>(colorComponents_);
  const auto last = static_cast<double>(palette_.size() / size - 1);
  values.SetCount(indices.GetCount() * colorComponents_);
  double* out = values.begin();
  for (const double index : indices) {
    // Rounds and clamps before the cast: with 16 entries, 2.7 gives entry 3 and 300 gives entry
    // 15.
    const double* color = palette_.data() + static_cast<std::size_t>(std::min(last, std::max(0.0, index + 0.5))) * size;
    for (std::size_t c = 0; c < size; ++c) *out++ = color[c];
  }
}

// From the last pixel to the first, each moving back to make room.
void GOImageFilterSource::AddOpacities(GTable<double>& values) const {
  const std::int32_t pixels = values.GetCount() / colorComponents_;
  values.SetCount(values.GetCount() + pixels);
  for (std::int32_t i = pixels; i-- > 0;) {
    double* const target = values.begin() + i * (colorComponents_ + 1);
    // The components go backwards too. With three of them, pixel 1 moves from places 3 to 5 to
    // places 4 to 6; going upwards would overwrite place 4 before it was moved.
    for (std::int32_t c = colorComponents_; c-- > 0;) target[c] = values[i * colorComponents_ + c];
    target[colorComponents_] = GOIsKeyedOut(bytes_.GetData() + i * bytesPerPixel_, format_, *colorKey_) ? 0 : 1;
  }
}

std::int64_t GOImageFilterSource::SkipPixels(std::int64_t count) {
  if (!samples_) return 0;
  count = std::min(
      {count, format_.size.GetPixelCount() - pixelsRead_, std::numeric_limits<std::int64_t>::max() / bytesPerPixel_});
  const std::int64_t skipped = count > 0 ? samples_->Skip(count * bytesPerPixel_) / bytesPerPixel_ : 0;
  // ReadRow measures what is left by this count, so skipped pixels have to enter it.
  pixelsRead_ += skipped;
  return skipped;
}

void GOImageFilterSource::Rewind() {
  if (samples_) samples_->Rewind();
  pixelsRead_ = 0;
}

// The sink.

GOImageFilterSink::GOImageFilterSink(std::unique_ptr<GOImageFilter> filter)
    : filter_(std::move(filter)),
      bitsPerComponent_(filter_->GetBitsPerComponent()),
      rowSamples_(std::int64_t{filter_->GetSize().width} * filter_->GetComponentCount()),
      encoder_(*filter_->GetColorSpace(), bitsPerComponent_) {}

// Asks Produce only when the pending bytes have run out; a short result therefore means the end,
// and -1 that nothing came.
std::int32_t GOImageFilterSink::ReadInto(std::uint8_t* out, std::int32_t count) {
  std::int32_t done = 0;
  while (done < count && (!bytes_.IsEmpty() || Produce())) done += bytes_.Take(out + done, count - done);
  return done > 0 ? done : -1;
}

// False when no byte came of it.
bool GOImageFilterSink::Produce() {
  constexpr std::int32_t kPixelsAtOnce = 2048;  // their values stay in the processor's cache
  if (!GOIsSampleDepth(bitsPerComponent_)) return false;
  // Below 8 bits a block may be too small to fill a byte, hence the loop.
  while (bytes_.IsEmpty()) {
    filter_->ReadRow(values_, kPixelsAtOnce);
    if (values_.IsEmpty()) {
      EndByte();
      break;
    }
    Pack(encoder_.Encode({values_.begin(), values_.end()}));
  }
  return !bytes_.IsEmpty();
}

void GOImageFilterSink::Pack(const GBuffer& samples) {
  if (bitsPerComponent_ >= 8) return bytes_.Append(samples.GetData(), samples.GetLength());
  for (const std::uint8_t sample : samples) {
    // At 4 bits, 0xA and 0xB become 0xAB. The depths that come here are 1, 2 and 4, which divide
    // 8, so heldBits_ meets 8 exactly.
    heldByte_ = heldByte_ << bitsPerComponent_ | sample;
    heldBits_ += bitsPerComponent_;
    if (++column_ == rowSamples_) column_ = 0;
    // A row of ten 1-bit samples takes two bytes, the second ended early with two samples in it.
    // column_ lasts across calls, since a row may span several blocks.
    if (heldBits_ == 8 || column_ == 0) EndByte();
  }
}

void GOImageFilterSink::EndByte() {
  // The samples move to the high end: two held bits 11 become 0xC0. With nothing held, no byte is
  // added.
  if (heldBits_ > 0) bytes_.AppendByte(static_cast<std::uint8_t>(heldByte_ << (8 - heldBits_)));
  heldByte_ = 0;
  heldBits_ = 0;
}

void GOImageFilterSink::Rewind() {
  filter_->Rewind();
  bytes_.Clear();
  column_ = 0;
  heldByte_ = 0;
  heldBits_ = 0;
}
