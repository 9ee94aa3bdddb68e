/*
 * Converts between indexed and direct samples, in both directions. GOImageDeIndexer works out the
 * base colour of each possible sample once and then turns rows into palette bytes by lookup.
 * GOIndexImageSamples gathers the distinct pixels of a stream into a palette and gives an index
 * byte for each pixel, or hands the stream back when that cannot be done. GOPackIndexSamples then
 * takes such index bytes, with their palette, down to a smaller depth.
 */
#include "PDFObjectToolsLayer/images/GOImageIndexing.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <unordered_map>

#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "BasicFrameworkCoreLayer/core/GSampleGrid.h"
#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"

namespace {

// The table of the de-indexer has an entry for each possible sample, so this holds it to 65536
// entries.
constexpr std::int32_t kMostIndexBits = 16;
// Half the int32 range leaves room for what is reckoned from it: a row of two-byte samples, 2 *
// width, still fits, and so do the samples that fill up a row.
constexpr std::int64_t kMostBufferBytes = std::numeric_limits<std::int32_t>::max() / 2;

std::int32_t BaseComponentsOf(const GOSampleFormat& format) {
  const auto* indexed = format.space ? format.space->As<GOIndexedSpace>() : nullptr;
  const GOColorSpaceRef base = indexed ? indexed->GetBaseSpace() : nullptr;
  if (!base || !format.IsReadable() || format.bitsPerComponent > kMostIndexBits ||
      std::int64_t{format.size.width} * base->GetComponentCount() > kMostBufferBytes) {
    throw GOSimpleException(GOCode::kWrongColorSpace);
  }
  return base->GetComponentCount();
}

// Runs while the base class is being constructed, so unsuitable images are turned away here before
// their data are opened.
std::unique_ptr<GInStream> OpenIndices(const GOImageInterface& image) {
  const GOSampleFormat format(image);
  BaseComponentsOf(format);
  return GOImageBitExpander(image.GetDataStream(), format);
}

// Appends the index of each pixel; false at the 257th colour, and for data that end early.
bool CollectIndices(GInStream& source, const GOImageSize& size, std::int32_t rowSamples, GOColorPalette& palette,
                    GBuffer& indices) {
  const std::int32_t components = palette.GetEntrySize();
  std::unordered_map<std::string_view, std::uint8_t> known;  // the keys lie in `colors`
  // Allocated at full size from the start: the keys are views into it, and growing would move the
  // characters from under them.
  std::string colors(static_cast<std::size_t>(GOColorPalette::kMaxCount) * components, '\0');
  auto last = known.end();
  GBuffer row;
  for (std::int32_t y = 0; y < size.height && ReadFully(source, row, rowSamples) > 0; ++y) {
    // Leaves out the samples that only fill up the row: at 1 bit and one component, a row 3 pixels
    // wide arrives as 8 samples, of which 3 count.
    for (std::int32_t x = 0; x < std::min(size.width, row.GetLength() / components); ++x) {
      const std::string_view pixel = row.View().substr(static_cast<std::size_t>(x) * components, components);
      // In a run of equal pixels `last` already points to the colour and no lookup is needed.
      if (last == known.end() || last->first != pixel) last = known.find(pixel);
      if (last == known.end()) {
        // Checked before the colour is added, so an index never exceeds 255 and fits its byte.
        if (palette.GetCount() == GOColorPalette::kMaxCount) return false;
        char* const kept = &colors[static_cast<std::size_t>(palette.GetCount()) * components];
        // The key needs its own copy, as the next row overwrites this one.
        pixel.copy(kept, pixel.size());
        // The count before Append is the index of the new colour, so the map comes first.
        // Inserting may invalidate older iterators, hence `last` is taken from the result.
        last = known.emplace(std::string_view(kept, pixel.size()), palette.GetCount()).first;
        palette.Append(row.GetData() + x * components);
      }
      indices.AppendByte(last->second);
    }
  }
  return indices.GetLength() == size.GetPixelCount();
}

}  // namespace

GOImageDeIndexer::GOImageDeIndexer(const GOImageInterface& image)
    : GImageStream(OpenIndices(image), BaseComponentsOf(GOSampleFormat(image)) * image.GetSize().width),
      size_(image.GetSize()) {
  const GOSampleFormat format(image);
  sampleBytes_ = format.GetBytesPerSample();
  components_ = BaseComponentsOf(format);
  const GBuffer palette = format.space->As<GOIndexedSpace>()->GetLookupData();
  // An incomplete entry at the end is ignored: 10 bytes with 3 components make 3 entries, so the
  // last is 2.
  const std::int32_t last = palette.GetLength() / components_ - 1;
  if (last < 0) throw GOSimpleException(GOCode::kGetColorTable);
  const GOImageSampleDecoder decoder(format);
  // Covers each value that one or two bytes can hold, whatever the depth of the image, so ReadRow
  // can look up without a check.
  for (std::uint32_t sample = 0; sample <= GMaxSample(8 * sampleBytes_); ++sample) {
    // Adding 0.5 makes the later cast round: 1.6 becomes 2.1 and then 2. Indices below 0 take the
    // first colour, those past the end the last one.
    const double index = std::min<double>(last, std::max(0.0, decoder.DecodeSample(0, sample) + 0.5));
    colors_.Append(palette.GetData() + static_cast<std::int32_t>(index) * components_, components_);
  }
}

std::unique_ptr<GInStream> GOImageDeIndexer::Clone() const {
  // The copy constructor is private, so std::make_unique could not call it.
  return CheckClone(std::unique_ptr<GImageStream>(new GOImageDeIndexer(*this)));
}

std::int32_t GOImageDeIndexer::ReadRow(std::uint8_t* out) {
  if (row_ == size_.height) return 0;
  ++row_;
  const std::int32_t pixels = ReadFully(GetSource(), samples_, size_.width * sampleBytes_) / sampleBytes_;
  // Rows are still due but no pixel came, so the data ended early.
  if (pixels == 0) GDamageWatch::Report();
  for (std::int32_t x = 0; x < pixels; ++x) {
    // Samples of two bytes have the high byte first: 1 and 2 make 258.
    const std::int32_t sample = sampleBytes_ == 1 ? samples_[x] : samples_[2 * x] << 8 | samples_[2 * x + 1];
    std::memcpy(out + x * components_, colors_.GetData() + sample * components_, static_cast<std::size_t>(components_));
  }
  return pixels * components_;
}

std::unique_ptr<GInStream> GOIndexImageSamples(std::unique_ptr<GInStream> source, const GOImageSize& size,
                                               std::int32_t components, std::int32_t bitsPerComponent,
                                               GOColorPalette& palette) {
  // Emptied before any check, so each way that returns the source leaves no colours behind. New
  // colours gather in `found` until the whole image has succeeded.
  palette.Reset(std::max(components, 0));
  if (bitsPerComponent > 8 || !GOIsSampleDepth(bitsPerComponent) || components < 1 || size.width < 1 ||
      size.height < 1 || size.GetPixelCount() > kMostBufferBytes ||
      std::int64_t{size.width} * components > kMostBufferBytes) {
    return source;
  }
  // Rows end on whole bytes. Three pixels of one 4-bit component take 12 bits, thus 2 bytes, and
  // arrive as 16 / 4 = 4 samples.
  const std::int64_t rowBytes = (std::int64_t{size.width} * components * bitsPerComponent + 7) / 8;
  GOColorPalette found;
  found.Reset(components);
  GBuffer indices;
  if (!CollectIndices(*source, size, static_cast<std::int32_t>(rowBytes * 8 / bitsPerComponent), found, indices)) {
    // Part of the stream has been read by now, and the caller expects it from the start.
    source->Rewind();
    return source;
  }
  GOScalePaletteTo8Bit(bitsPerComponent, found, palette);
  return std::make_unique<GMemoryInStream>(std::move(indices));
}

void GOScalePaletteTo8Bit(std::int32_t bitsPerComponent, const GOColorPalette& source, GOColorPalette& target) {
  target = source;
  const std::uint32_t highest = GMaxSample(bitsPerComponent);
  for (std::int32_t i = 0; highest > 0 && i < target.GetCount(); ++i) {
    for (std::uint8_t& value : std::span(target.GetEntry(i), static_cast<std::size_t>(target.GetEntrySize()))) {
      // At 4 bits the highest sample is 15, so 7 becomes 7 * 255 / 15 = 119. For depths of 1, 2, 4
      // and 8 bits the division leaves no remainder.
      value = static_cast<std::uint8_t>(value * 255u / highest);
    }
  }
}

std::unique_ptr<GInStream> GOPackIndexSamples(std::unique_ptr<GInStream> indices, const GOColorPalette& palette,
                                              std::int32_t width, std::int32_t& bitsPerIndex) {
  // Tries 1, 2, 4 and 8 bits: 5 colours are too many for 2 bits and get 4, while 17 need 8. This
  // relies on a palette of at most 256 colours.
  for (bitsPerIndex = 1; 1 << bitsPerIndex < palette.GetCount();) bitsPerIndex *= 2;
  if (bitsPerIndex == 8) return indices;
  return std::make_unique<GBitCompressor>(std::move(indices), bitsPerIndex, width);
}
