#pragma once

#include <vector>

#include "BasicFrameworkCoreLayer/images/GImageRowWindow.h"
#include "BasicFrameworkCoreLayer/images/GImageStream.h"

enum class GImageResampleMethod : std::int32_t {
  kAverageDownsampling,  // of 3 x 3 samples
  kSubsampling,          // takes single samples, as masks and indexed colours need it
  kBicubicDownsampling,
  kBilinearDownsampling,
  kBSplineBicubicDownsampling,
  kBlockAverageDownsampling,  // of all the samples that fall on a new one
};

// Scales an image to another size. Large reductions average whole blocks first, so that no sample is passed over.
class GImageResampler final : public GImageFilterStream {
 public:
  GImageResampler(GInStreamRef source, const GImageLayout& layout, std::int32_t targetWidth, std::int32_t targetHeight,
                  GImageResampleMethod method);
  std::unique_ptr<GInStream> Clone() const override;

 private:
  // Neighbouring samples of the source and what each gives to one of the target.
  struct Taps {
    std::int32_t first = 0, count = 1;
    double weights[4] = {1};
  };
  // Samples of the source, the end not included.
  struct Block {
    std::int32_t start, end;
  };
  struct ScaledRow {
    std::int32_t y = -1;
    std::vector<double> samples;
  };

  GImageResampler(const GImageResampler&) = default;
  void Restart() override;
  void ReduceSource();
  Taps GetTaps(std::int32_t target, std::int32_t sourceSize, double sourceExtent, std::int32_t targetSize) const;
  static Block GetBlock(std::int64_t target, std::int64_t sourceSize, std::int64_t targetSize);
  void ComputeRow(std::int32_t y, std::vector<std::uint16_t>& samples) override;
  void AverageBlocks(std::int32_t y, std::vector<std::uint16_t>& samples);
  std::int32_t SumRows(std::int32_t row, std::int32_t end);
  const std::vector<double>& ScaleAlongRow(std::int32_t y);

  GImageLayout sourceLayout_;
  GImageResampleMethod method_;
  double sourceWidth_, sourceHeight_;  // in its samples, of which the last may be one in part
  double gain_ = 1;                    // samples of few bits are averaged as if they had eight
  GImageRowWindow window_;
  std::vector<Taps> columns_;
  std::vector<Block> blocks_;
  ScaledRow scaledRows_[4];
  std::vector<double> shares_;  // of a block's column in its average, for each sample
  std::vector<std::uint16_t> rowSums_;
  std::vector<double> result_;
};
