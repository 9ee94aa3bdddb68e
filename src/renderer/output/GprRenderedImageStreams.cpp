/*
 * Turns the values that a rendered image gives for a range of pixels into bytes, on demand. A read
 * first drains what the last step left over; when that is used up, the next pixels are rendered
 * into a table of doubles, and the concrete stream's AppendPixels makes bytes of them. Long blank
 * stretches are rendered as one pixel and filled up by copying. The streams differ in which values
 * they ask for and which channels they keep, or mix in the case of the preview. Position and
 * leftover bytes belong to each stream, while the image is shared with its clones.
 */
#include "renderer/output/GprRenderedImageStreams.h"

#include <algorithm>
#include <cstring>

#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprSpotSimulation.h"

namespace {

// Blocks of a fixed size, which the compiler works on at once.
void ValuesToBytes(const double* __restrict values, std::int32_t count, std::uint8_t* __restrict out) {
  constexpr std::int32_t kBlock = 16;
  for (; count >= kBlock; count -= kBlock, values += kBlock, out += kBlock) {
    for (std::int32_t i = 0; i < kBlock; ++i) out[i] = GprRenderedImageByteStream::ToByte(values[i]);
  }
  std::transform(values, values + count, out, GprRenderedImageByteStream::ToByte);
}

}  // namespace

GprRenderedImageByteStream::GprRenderedImageByteStream(GprRenderedImage& image)
    : image_(image),
      processCount_(GprGetColorSpace(image)->GetComponentCount()),
      spotCount_(GprGetInks(image).GetCount()) {}

// The leftover bytes and the count delivered go together, so a clone made in the middle of a pixel
// goes on with the very next byte. pixels_ is left out because every Produce fills it anew before
// use.
GprRenderedImageByteStream::GprRenderedImageByteStream(const GprRenderedImageByteStream& other)
    : GInStream(),
      image_(other.image_),
      processCount_(other.processCount_),
      spotCount_(other.spotCount_),
      position_(other.position_),
      pending_(other.pending_),
      delivered_(other.delivered_),
      repeatsBlanks_(other.repeatsBlanks_) {}

void GprRenderedImageByteStream::Rewind() {
  position_ = delivered_ = 0;
  pending_.SetLength(0);
}

void GprRenderedImageByteStream::RenderPixels(std::int64_t first, std::int64_t last) {
  GprRenderColorRange(image_, first, last, pixels_);
}

std::uint8_t* GprRenderedImageByteStream::Extend(GBuffer& buffer, std::int32_t count) {
  const std::int32_t start = buffer.GetLength();
  buffer.SetLength(std::int64_t{start} + count);
  return buffer.GetWritable() + start;
}

// Gives fewer bytes than asked for only when the pixels end, and -1 when nothing was copied.
std::int32_t GprRenderedImageByteStream::ReadInto(std::uint8_t* out, std::int32_t count) {
  std::int32_t done = 0;
  while (done < count && (delivered_ < pending_.GetLength() || Produce(count - done))) {
    const std::int32_t step = std::min(count - done, pending_.GetLength() - delivered_);
    std::memcpy(out + done, pending_.GetData() + delivered_, step);
    done += step;
    delivered_ += step;
  }
  return done > 0 ? done : -1;
}

bool GprRenderedImageByteStream::Produce(std::int32_t wanted) {
  constexpr std::int32_t kValuesAtOnce = 2048, kBlankBytesAtOnce = 1 << 16, kShortestBlank = 32;
  const std::int32_t size = GetBytesPerPixel();
  if (size < 1) return false;
  // Rounds up to whole pixels: 10 bytes wanted at 4 a pixel give (10 - 1) / 4 + 1 = 3 pixels, and
  // the 2 bytes too many wait in pending_ for the next read. The size was checked before, as it is
  // the divisor here.
  const std::int64_t end =
      std::min(GprGetPixelCount(image_), position_ + (std::min(wanted, kBlankBytesAtOnce) - 1) / size + 1);
  if (position_ >= end) return false;
  const std::int64_t blank = repeatsBlanks_ ? GprCountBlankPixels(image_, position_, end) : 0;
  // For CMYK without spot inks this is 2048 / 4 + 1 = 513 pixels; the 1 added keeps it above zero
  // however many channels there are.
  const std::int64_t most = blank >= kShortestBlank ? 1 : kValuesAtOnce / (processCount_ + spotCount_) + 1;
  std::int64_t count = std::min(end - position_, most);
  pending_.SetLength(delivered_ = 0);
  RenderPixels(position_, position_ + count);
  AppendPixels(pending_);
  if (blank >= kShortestBlank) {
    count = blank;
    std::uint8_t* const bytes = Extend(pending_, static_cast<std::int32_t>(count - 1) * size) - size;
    // Each round doubles what is there, and source and target never overlap. With 40 pixels of 3
    // bytes, 3 grow to 6, 12, 24, 48 and 96, and the last copy is cut to the 24 that remain of
    // 120.
    for (std::int64_t have = size; have < count * size; have *= 2) {
      std::memcpy(bytes + have, bytes, std::min(have, count * size - have));
    }
  }
  position_ += count;
  return true;
}

std::unique_ptr<GInStream> GprRenderedImageAlphaStream::Clone() const {
  return std::make_unique<GprRenderedImageAlphaStream>(*this);
}

void GprRenderedImageAlphaStream::RenderPixels(std::int64_t first, std::int64_t last) {
  GprRenderAlphaRange(image_, first, last, pixels_);
}

// The table holds two values for each pixel here, so its count is halved. Shape 0.5 and opacity
// 0.5 give an alpha of 0.25, which is the byte 63.
void GprRenderedImageAlphaStream::AppendPixels(GBuffer& buffer) {
  std::uint8_t* out = Extend(buffer, pixels_.GetCount() / 2);
  for (const double* pixel = pixels_.begin(); pixel != pixels_.end(); pixel += 2) {
    const double shape = pixel[0], opacity = pixel[1];
    *out++ = ToByte(mode_ == kShape ? shape : mode_ == kOpacity ? opacity : shape * opacity);
  }
}

GprRenderedImageColorStream::GprRenderedImageColorStream(GprRenderedImage& image, Mode mode, std::int32_t channel)
    : GprRenderedImageByteStream(image),
      firstChannel_(mode == kSpot ? processCount_ : 0),
      channelCount_((mode == kSpot ? 0 : processCount_) + (mode == kProcess ? 0 : spotCount_)) {
  if (channel < 0) return;
  // The comparison gives 1 or 0. With four process and two spot channels, channel 1 of kSpot
  // starts at 5, while channel 2 leaves a count of 0, at which Produce stops.
  channelCount_ = channel < processCount_ + spotCount_ - firstChannel_;
  if (channelCount_ > 0) firstChannel_ += channel;
}

std::unique_ptr<GInStream> GprRenderedImageColorStream::Clone() const {
  return std::make_unique<GprRenderedImageColorStream>(*this);
}

void GprRenderedImageColorStream::AppendPixels(GBuffer& buffer) {
  const std::int32_t stride = processCount_ + spotCount_, count = pixels_.GetCount() / stride;
  std::uint8_t* out = Extend(buffer, count * channelCount_);
  if (channelCount_ == stride) return ValuesToBytes(pixels_.begin(), pixels_.GetCount(), out);
  for (const double* pixel = pixels_.begin(); pixel != pixels_.end(); pixel += stride) {
    out = std::transform(pixel + firstChannel_, pixel + firstChannel_ + channelCount_, out, ToByte);
  }
}

std::unique_ptr<GInStream> GprRenderedImageOutputPreviewStream::Clone() const {
  return std::make_unique<GprRenderedImageOutputPreviewStream>(*this);
}

void GprRenderedImageOutputPreviewStream::AppendPixels(GBuffer& buffer) {
  if (spotCount_ > 0) {
    // Clones made after this share the simulation and its working buffers, so they must take
    // turns.
    if (!simulation_) simulation_ = std::make_shared<GprSpotSimulation>(GprGetColorSpace(image_), GprGetInks(image_));
    simulation_->SimulateSpotInks(pixels_, simulated_);
  }
  const GTable<double>& values = spotCount_ > 0 ? simulated_ : pixels_;
  ValuesToBytes(values.begin(), values.GetCount(), Extend(buffer, values.GetCount()));
}
