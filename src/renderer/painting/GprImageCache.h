#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/images/GOImageResource.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "renderer/pixels/GprImageSampling.h"

class GFileBase;
class GOImageInterface;
class GprBudget;

// What all images of a rendering share: working storage for one row, how much memory and how many files their kept rows
// take, and whether damaged data are an error.
struct GprImageBuffers {
  std::vector<std::uint8_t> expanded;
  GTable<double> decoded, values;
  std::int64_t keptBytes = 0;
  std::int32_t files = 0;
  bool refusesDamage = false;
};

// The samples of one image, whose data stay open from band to band. Of a large one it keeps only the last row, until
// somebody asks for an earlier one: from then on all that it has read, in a file when that is too much for the memory.
class GprImageSamples final : public GprSampleSource {
 public:
  GprImageSamples(const GOSampleFormat& format, std::unique_ptr<GInStream> data, GprImageBuffers& buffers,
                  GprBudget& budget);
  ~GprImageSamples() override;

  // Of the values: the base of an Indexed space, DeviceGray for a stencil.
  const GOColorSpaceRef& GetColorSpace() const { return space_; }
  GIntSize GetSize() const override { return {format_.size.width, format_.size.height}; }
  bool HasAlpha() const override { return !colorKey_.IsEmpty(); }
  std::span<const double> ReadRow(std::int32_t row, std::int32_t first, std::int32_t end) override;

  void SetColorKey(GTable<std::int32_t> ranges) { colorKey_ = std::move(ranges); }
  // What tells them from all others: the numbers of the image's samples and of its Default space. 0 if inline.
  using Source = std::pair<std::uint32_t, std::uint32_t>;
  const Source& GetSource() const { return source_; }
  void SetSource(const Source& source) { source_ = source; }
  // For a reader that will come back.
  void KeepRows();
  std::int64_t GetMemoryUse() const;

 private:
  // The samples of the columns before `end`; those before `first` may be anything.
  std::span<const std::uint8_t> LoadRow(std::int32_t row, std::int32_t first, std::int32_t end);
  std::span<const std::uint8_t> ReadBack(std::int32_t row, std::int32_t first, std::int32_t end);
  void Restart();
  void CloseFile();
  std::span<const std::uint8_t> Expand(std::span<const std::uint8_t> row, std::int32_t first, std::int32_t end);
  void LookUpColors(std::size_t count);

  const GOSampleFormat format_;
  const GOImageSampleDecoder decoder_;
  GprBudget& budget_;
  GOColorSpaceRef space_;
  GTable<std::int32_t> colorKey_;
  Source source_;
  std::unique_ptr<GInStream> data_;  // null once all rows are kept
  const std::int64_t rowBytes_;
  bool keepsRows_ = false;
  std::vector<std::uint8_t> rows_;  // as they are stored, from firstRow_ to before nextRow_
  std::int32_t firstRow_ = 0, nextRow_ = 0;
  std::unique_ptr<GFileBase> file_;  // where it keeps them instead; rows_ is storage for one then
  std::int64_t fileEnd_ = 0, keptBytes_ = 0;
  bool ended_ = false;
  GprImageBuffers& buffers_;
};

// The images that the last bands have used.
class GprImageCache {
 public:
  // Any is null when the image has none, or it holds no pixels.
  struct Image {
    std::unique_ptr<GprImageSamples> samples, stencilMask, softMask;
    std::vector<double> matte;
    GSharedObject<GOImageResource> opacityOfData;
    std::int64_t memoryUse = 0;
    bool isUsed = true;
  };

  std::shared_ptr<Image> Find(GOImageInterface& image, GprBudget& budget);
  // To be called when it was painted.
  void Weigh(Image& image);
  void BeginBand();
  void RefuseDamage() { buffers_.refusesDamage = true; }
  void Clear() { images_.clear(), memoryUse_ = 0; }

 private:
  GprImageBuffers buffers_;
  std::map<std::pair<std::uint32_t, std::uint32_t>, std::shared_ptr<Image>> images_;
  std::int64_t memoryUse_ = 0;
};
