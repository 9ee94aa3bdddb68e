/*
 * Rewrites the samples of an image while they are read, keeping their layout and bit depth. The
 * constructor works out a linear mapping for each component, and from it a table for samples of up
 * to 8 bits; ReadRow then fills a row from the source and has RemapSamples change it in place.
 * Where the format holds no pixels, rowSamples_ stays 0 and the data pass unchanged.
 */
#include "PDFObjectActions/support/images/GOImageDefaultDecode.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GSampleGrid.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"

namespace {

constexpr std::size_t kSampleTableSize = 256;

// Data of a format that holds no pixels pass in blocks, as they are.
std::int32_t PackedRowLength(const GOImageInterface& image) {
  constexpr std::int32_t kAnyBlock = 4096;
  const GOSampleFormat format(image);
  if (!format.IsReadable()) return kAnyBlock;
  // Rows end at whole bytes: 10 pixels of 3 components with 1 bit take 30 bits, so 4 bytes. The
  // product is taken in 64 bits, as it could overflow 32.
  return static_cast<std::int32_t>((std::int64_t{format.size.width} * format.components * format.bitsPerComponent + 7) /
                                   8);
}

}  // namespace

GOImageDefaultDecode::GOImageDefaultDecode(const GOImageInterface& image)
    : GImageStream(image.GetDataStream(), PackedRowLength(image)),
      bits_(image.GetBitsPerComponent()),
      rowLength_(PackedRowLength(image)),
      rowSamples_(0) {
  const GOSampleFormat format(image);
  if (!format.IsReadable()) return;
  const GTable<double> wanted = image.GetDefaultDecode();
  GTable<double> own;
  // What is missing here is filled up from the defaults, and such components map to themselves.
  image.GetDecode(own);
  while (own.GetCount() < wanted.GetCount()) own.Append(wanted[own.GetCount()]);
  for (std::int32_t i = 0; i + 1 < wanted.GetCount(); i += 2) {
    // With 8 bits, a default of 0 to 1 and an own range of 1 to 0, the offset is 255.5 and the
    // scale -1, so 0 becomes 255 and 255 becomes 0. An empty default range would divide by zero;
    // its samples all become 0.
    const double span = wanted[i + 1] - wanted[i];
    mappings_.push_back(GDoubleEqual(span, 0) ? Mapping{0, 0}
                                              : Mapping{(own[i] - wanted[i]) * GMaxSample(bits_) / span + 0.5,
                                                        (own[i + 1] - own[i]) / span});
    // Each component takes 256 entries even with fewer bits, which keeps the index simple.
    for (std::uint32_t sample = 0; bits_ <= 8 && sample < kSampleTableSize; ++sample) {
      tables_.push_back(static_cast<std::uint8_t>(Map(mappings_.size() - 1, sample)));
    }
  }
  rowSamples_ = std::int64_t{format.size.width} * std::ssize(mappings_);
}

std::unique_ptr<GInStream> GOImageDefaultDecode::Clone() const {
  return CheckClone(std::unique_ptr<GImageStream>(new GOImageDefaultDecode(*this)));
}

std::uint32_t GOImageDefaultDecode::Map(std::size_t component, std::uint32_t sample) const {
  const double value = mappings_[component].offset + sample * mappings_[component].scale;
  // Clamped before the cast, which is undefined for values out of range; the 0.5 in the offset
  // makes the cast round.
  return static_cast<std::uint32_t>(std::min<double>(GMaxSample(bits_), std::max(0.0, value)));
}

void GOImageDefaultDecode::RemapSamples(std::uint8_t* row, std::int32_t length) const {
  // A row cut short has fewer samples; padding bits at its end are left alone.
  const std::int64_t count = std::min(rowSamples_, std::int64_t{length} * 8 / bits_);
  std::size_t component = 0;
  for (std::int64_t i = 0; i < count; ++i, component = component + 1 < mappings_.size() ? component + 1 : 0) {
    std::uint8_t* const at = row + i * bits_ / 8;
    if (bits_ <= 8) {
      // The first sample lies in the highest bits: with 4 bits, sample 0 is shifted by 4 and
      // sample 1 by 0. The XOR below changes the bits of this sample and spares its neighbours.
      const auto shift = static_cast<int>(8 - bits_ - i * bits_ % 8);
      const std::uint32_t sample = *at >> shift & GMaxSample(bits_);
      *at ^= static_cast<std::uint8_t>((sample ^ tables_[component * kSampleTableSize + sample]) << shift);
      continue;
    }
    std::uint32_t sample = 0;
    // Wider samples have their high byte first, and are written back from the last byte.
    for (std::int32_t k = 0; k < bits_ / 8; ++k) sample = sample << 8 | at[k];
    sample = Map(component, sample);
    for (std::int32_t k = bits_ / 8; k-- > 0; sample >>= 8) at[k] = static_cast<std::uint8_t>(sample);
  }
}

std::int32_t GOImageDefaultDecode::ReadRow(std::uint8_t* out) {
  const auto length = static_cast<std::int32_t>(ReadFully(GetSource(), out, rowLength_));
  if (rowSamples_ > 0) RemapSamples(out, length);
  return length;
}
