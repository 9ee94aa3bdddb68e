/*
 * Reads the samples of images row by row and keeps opened images from band to band. Find opens an
 * image with its masks. ReadRow then has LoadRow fetch the stored bytes and Expand unpack them,
 * before the decoder and, for an Indexed space, LookUpColors make colour values of them. LoadRow
 * runs forward through the stream; a step back rewinds it and asks KeepRows to make further
 * rewinding needless. The rows returned lie in storage that the images of a cache share, so they
 * must be used before another row is read.
 */
#include "renderer/painting/GprImageCache.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/images/GOMatte.h"
#include "renderer/GprBudget.h"
#include "renderer/GprException.h"
#include "renderer/pixels/GprPixelRow.h"

namespace {

constexpr std::int64_t kSmallImageBytes = 1 << 15;
constexpr std::int64_t kMostKeptImageBytes = 128 << 20;
constexpr std::int64_t kMostValuesInRow = 1 << 24;

template <class Image>
std::unique_ptr<GprImageSamples> OpenSamples(const Image& image, GprImageBuffers& buffers, GprBudget& budget) {
  const GOSampleFormat format(image);
  return format.IsReadable() ? std::make_unique<GprImageSamples>(format, image.GetDataStream(), buffers, budget)
                             : nullptr;
}

const GOImageResource* AsImage(const GSharedObject<GOXObjectResource>& mask) {
  return dynamic_cast<const GOImageResource*>(mask.Get());
}

std::unique_ptr<GprImageSamples> OpenMask(const GOImageResource* mask, GprImageBuffers& buffers, GprBudget& budget) {
  std::unique_ptr<GprImageSamples> samples = mask ? OpenSamples(*mask, buffers, budget) : nullptr;
  if (samples) samples->SetSource({mask->GetSamplesNumber(), 0});
  return samples;
}

// Null where that fails: the image is decoded again then, as often as it is needed.
std::unique_ptr<GFileBase> MakeRowFile() {
  std::unique_ptr<GFileBase> file;
  GTry([&] {
    GPathName path;
    GFileSystem::CreateUniqueFilePath(
        GPathName(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), GPathName("Rows_XXXXX")), path);
    file = std::make_unique<GFileBase>(path, GFileBase::kRead | GFileBase::kWrite, true);
  });
  return file;
}

}  // namespace

// Rows end at whole bytes: 10 pixels of a single 1-bit component take (10 + 7) / 8 = 2 bytes. The
// size is worked out in 64 bits, so that a huge width cannot overflow.
GprImageSamples::GprImageSamples(const GOSampleFormat& format, std::unique_ptr<GInStream> data,
                                 GprImageBuffers& buffers, GprBudget& budget)
    : format_(format),
      decoder_(format),
      budget_(budget),
      space_(format.isImageMask ? GOSharedDeviceGraySpace() : format.space->GetBaseSpace()),
      data_(std::move(data)),
      rowBytes_((std::int64_t{format.size.width} * format.components * format.bitsPerComponent + 7) / 8),
      buffers_(buffers) {
  if (!space_) throw GprSimpleException(GprCode::kUnusableColor);
  // A pixel of an Indexed space is one sample but grows to the components of the base: 6,000,000
  // pixels with an RGB palette make 18,000,000 values, above the limit of 16,777,216.
  if (std::int64_t{format.size.width} * std::max(format.components, space_->GetComponentCount()) > kMostValuesInRow) {
    throw GprSimpleException(GprCode::kTooComplex);
  }
  // 100 by 100 pixels of 8-bit RGB take 30,000 bytes, which is within 32,768, so their rows are
  // kept from the start.
  if (rowBytes_ * format.size.height <= kSmallImageBytes) KeepRows();
}

GprImageSamples::~GprImageSamples() {
  // Hands back its share of the common limits, so the buffers must outlive the samples. The cache
  // declares them before its images for that reason to hold at its own end.
  buffers_.keptBytes -= keptBytes_;
  CloseFile();
}

void GprImageSamples::CloseFile() {
  if (file_) --buffers_.files;
  file_.reset();
}

// Chooses where rows are kept. A file is tried from 4 MB on, when the shared memory limit would be
// passed and fewer than 100 files are open. Without a file, an image of up to 128 MB goes into
// memory even past the shared limit, and a larger one stays unkept and is decoded again on each
// step back.
void GprImageSamples::KeepRows() {
  if (keepsRows_) return;
  // The host needs file descriptors, too.
  constexpr std::int64_t kWorthFile = 1 << 22;
  constexpr std::int32_t kMostFiles = 100;
  const std::int64_t length = rowBytes_ * format_.size.height;
  const bool fitsMemory = buffers_.keptBytes + length <= kMostKeptImageBytes;
  if (length >= kWorthFile && !fitsMemory && buffers_.files < kMostFiles) file_ = MakeRowFile();
  if (file_) ++buffers_.files;
  if (!file_ && length > kMostKeptImageBytes) return;
  // Rows read before this are gone except for the last, so reading must begin again to have them
  // all.
  if (nextRow_ > 0) Restart();
  keepsRows_ = true;
  if (file_) return;
  rows_.reserve(length);
  // The full length is counted at once, before the rows are read, so that the next image sees the
  // memory as taken.
  buffers_.keptBytes += keptBytes_ = length;
}

// Needs data_, which is released only when the rows are complete and kept; from then on no step
// back leads here.
void GprImageSamples::Restart() {
  data_->Rewind();
  rows_.clear();
  firstRow_ = nextRow_ = 0;
  ended_ = false;
}

std::int64_t GprImageSamples::GetMemoryUse() const {
  constexpr std::int64_t kOfTables = 1 << 13, kOfDecoder = 1 << 17;
  return kOfTables + (data_ ? kOfDecoder : 0) + rows_.capacity();
}

std::span<const std::uint8_t> GprImageSamples::ReadBack(std::int32_t row, std::int32_t first, std::int32_t end) {
  const std::int64_t start = row * rowBytes_, bits = std::int64_t{format_.components} * format_.bitsPerComponent;
  // Rounds outwards to whole bytes: columns 3 to 5 of a 4-bit grey image are bits 12 to 20, so
  // bytes 1 to 3 are read. fileEnd_ cuts off a last row that came short.
  const std::int64_t from = first * bits / 8, to = std::min({(end * bits + 7) / 8, rowBytes_, fileEnd_ - start});
  if (from >= to) return {};
  // The bytes stand at their usual place in the row, so that Expand can count columns from its
  // beginning; those before `from` are leftovers.
  rows_.resize(rowBytes_);
  if (file_->ReadAt(start + from, rows_.data() + from, to - from) != to - from) {
    throw GSimpleException(GErrorCode::kReadFailed);
  }
  return std::span(rows_).first(to);
}

std::span<const std::uint8_t> GprImageSamples::LoadRow(std::int32_t row, std::int32_t first, std::int32_t end) {
  // With rows kept in memory firstRow_ stays 0, so this happens just for an image that holds a
  // single row.
  if (row < firstRow_ && !file_) {
    Restart();
    KeepRows();
  }
  for (; nextRow_ <= row && !ended_; ++nextRow_) {
    // Sets the start to 0, so that the new row overwrites the one before; kept rows are appended
    // instead.
    if (!keepsRows_ || file_) firstRow_ = nextRow_;
    const std::int64_t start = (nextRow_ - firstRow_) * rowBytes_;
    rows_.resize(start + rowBytes_);
    std::optional<GDamageWatch> watch;
    if (buffers_.refusesDamage) watch.emplace();
    const std::int64_t count = ReadFully(*data_, rows_.data() + start, rowBytes_);
    const bool isLast = nextRow_ + 1 == format_.size.height;
    // The last row may be cut short but not missing. With three rows of 10 bytes, 25 bytes are
    // enough, while after 15 the second row ends the reading and the third comes back empty.
    const bool lacksRows = count < (isLast ? 1 : rowBytes_);
    if (watch && (lacksRows || watch->HasSeenDamage())) throw GSimpleException(GErrorCode::kInvalidData);
    rows_.resize(start + count);
    fileEnd_ = nextRow_ * rowBytes_ + count;
    if (file_ && !GTry([&] { file_->WriteAt(nextRow_ * rowBytes_, rows_.data(), count); })) {
      CloseFile();  // the disk is full
      // The current row is still in rows_ and can be returned. data_ stays open, since the image
      // must be able to rewind again.
      keepsRows_ = false;
    }
    ended_ = isLast || lacksRows;
    budget_.Spend(count + GprBudget::kVertex);
  }
  // The decoder is not needed once the rows are complete.
  if (ended_ && keepsRows_) data_.reset();
  if (row >= nextRow_) return {};
  if (file_) return ReadBack(row, first, end);
  const std::span<const std::uint8_t> rest = std::span(rows_).subspan((row - firstRow_) * rowBytes_);
  return rest.first(std::min<std::size_t>(rest.size(), rowBytes_));
}

// The whole pixels of those columns, each sample in bytes of its own.
std::span<const std::uint8_t> GprImageSamples::Expand(std::span<const std::uint8_t> row, std::int32_t first,
                                                      std::int32_t end) {
  const std::size_t bits = format_.bitsPerComponent, components = format_.components;
  const std::size_t from = first * components;
  // Drops a pixel that is cut off: 7 bytes of 4-bit RGB are 56 bits, which hold 4 whole pixels of
  // 12.
  const std::size_t to = std::min<std::size_t>(end, row.size() * 8 / (bits * components)) * components;
  if (to <= from) return {};
  if (bits >= 8) return row.subspan(from * (bits / 8), (to - from) * (bits / 8));
  buffers_.expanded.resize(to - from);
  std::uint8_t* out = buffers_.expanded.data();
  const unsigned mask = (1u << bits) - 1;
  // Samples below 8 bits do not cross a byte. The sixth 2-bit sample starts at bit 10, so byte 1
  // is shifted right by 8 - 2 - 2 = 4 and masked with 3.
  for (std::size_t bit = from * bits; bit < to * bits; bit += bits)
    *out++ = row[bit / 8] >> (8 - bits - bit % 8) & mask;
  return buffers_.expanded;
}

void GprImageSamples::LookUpColors(std::size_t count) {
  const std::span<const double> palette = format_.space->As<GOIndexedSpace>()->GetPalette();
  GprWithChannelCount(space_->GetComponentCount(), [&](auto n) {
    const auto last = static_cast<double>(palette.size() / n - 1);
    buffers_.values.SetCount(static_cast<std::int32_t>(count * n));
    double* out = buffers_.values.begin();
    // Rounds the index and holds it within the palette: with 12 values for 3 channels the last
    // colour is 3, so an index of 7 takes the values from 9 on, and -1 takes those from 0.
    for (const double index : buffers_.decoded) {
      const double* const color =
          palette.data() + static_cast<std::size_t>(std::min(last, std::max(0.0, index + 0.5))) * n;
      for (std::int32_t c = 0; c < n; ++c) *out++ = color[c];
    }
  });
  // ReadRow goes on with `decoded`, whether or not there was a palette.
  std::swap(buffers_.decoded, buffers_.values);
}

std::span<const double> GprImageSamples::ReadRow(std::int32_t row, std::int32_t first, std::int32_t end) {
  const std::span<const std::uint8_t> samples = Expand(LoadRow(row, first, end), first, end);
  if (samples.empty()) return {};
  const std::size_t pixelBytes = format_.components * format_.GetBytesPerSample(), count = samples.size() / pixelBytes;
  decoder_.DecodeInto(samples, buffers_.decoded);
  if (format_.space && format_.space->As<GOIndexedSpace>()) LookUpColors(count);
  if (!HasAlpha()) return {buffers_.decoded.begin(), buffers_.decoded.end()};
  const std::size_t n = buffers_.decoded.GetCount() / count;
  buffers_.values.SetCount(static_cast<std::int32_t>(count * (n + 1)));
  for (std::size_t i = 0; i < count; ++i) {
    // The key is compared with the stored samples, not with the decoded colours.
    const double alpha = GOIsKeyedOut(samples.data() + i * pixelBytes, format_, colorKey_) ? 0 : 1;
    double* const out = buffers_.values.begin() + i * (n + 1);
    // Colours are multiplied by alpha, so a keyed out RGB pixel becomes 0, 0, 0, 0 and another
    // keeps its colour with a 1 behind it.
    for (std::size_t c = 0; c < n; ++c) out[c] = alpha * buffers_.decoded.begin()[i * n + c];
    out[n] = alpha;
  }
  return {buffers_.values.begin(), buffers_.values.end()};
}

std::shared_ptr<GprImageCache::Image> GprImageCache::Find(GOImageInterface& image, GprBudget& budget) {
  const auto* const placed = dynamic_cast<const GOImage*>(&image.AsElement());
  const GOColorSpaceResource* const override = placed ? placed->GetColorSpaceOverride().Get() : nullptr;
  // One image resource drawn with two different override spaces has different colours and so needs
  // two entries.
  const std::pair key(placed ? placed->GetImageResource().GetCreationNumber() : image.AsElement().GetCreationNumber(),
                      override ? override->GetCreationNumber() : 0);
  if (const auto found = images_.find(key); found != images_.end()) {
    found->second->isUsed = true;
    return found->second;
  }
  // Entries in use elsewhere survive this through their shared pointers.
  if (memoryUse_ > kMostKeptImageBytes) Clear();
  const auto made = std::make_shared<Image>();
  made->samples = OpenSamples(image, buffers_, budget);
  if (placed && made->samples) made->samples->SetSource({placed->GetImageResource().GetSamplesNumber(), key.second});
  if (placed && made->samples && !placed->IsImageMask()) {
    const std::optional<GOMatte> matte = GOMatte::Find(*placed);
    if (matte) made->matte.assign(matte->color.begin(), matte->color.end());
    if (!placed->IsSoftMasked())
      made->opacityOfData = matte ? matte->mask : placed->GetImageResource().CreateSoftMaskFromData();
    const GSharedObject<GOXObjectResource> softMask = placed->GetSoftMask(), hardMask = placed->GetStencilMask();
    // Opacity that comes with the image data or the matte goes before the soft mask of the
    // element.
    made->softMask = OpenMask(made->opacityOfData ? made->opacityOfData.Get() : AsImage(softMask), buffers_, budget);
    // Some programs give an ordinary image instead of a stencil. Viewers take its samples for opacities.
    const GOImageResource* const mask = AsImage(hardMask);
    if (!mask || mask->IsImageMask()) {
      made->stencilMask = OpenMask(mask, buffers_, budget);
    } else if (!made->softMask) {
      // A real soft mask has priority; the image given as a stencil is then left out.
      made->softMask = OpenMask(mask, buffers_, budget);
    }
    if (GTable<std::int32_t> ranges; placed->GetColorMask(ranges)) made->samples->SetColorKey(std::move(ranges));
  }
  // Kept even if the samples are null, so that an unreadable image is not opened again for each
  // use. Its weight counts as 0 until Weigh is called.
  return images_[key] = made;
}

void GprImageCache::Weigh(Image& image) {
  // Takes the old weight off first, so it may be called again after further rows have been kept.
  memoryUse_ -= std::exchange(image.memoryUse, 0);
  for (const GprImageSamples* samples : {image.samples.get(), image.stencilMask.get(), image.softMask.get()}) {
    if (samples) image.memoryUse += samples->GetMemoryUse();
  }
  memoryUse_ += image.memoryUse;
}

void GprImageCache::BeginBand() {
  // An image stays for the next band if Find returned it since the last call. Dropping an entry
  // also gives back its memory and file, unless somebody still holds it.
  std::erase_if(images_, [](const auto& entry) { return !entry.second->isUsed; });
  memoryUse_ = 0;
  for (const auto& entry : images_) {
    entry.second->isUsed = false;
    memoryUse_ += entry.second->memoryUse;
  }
}
