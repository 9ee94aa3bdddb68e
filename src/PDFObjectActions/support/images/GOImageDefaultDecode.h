#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/images/GImageStream.h"

class GOImageInterface;

// The data of an image, rewritten so that they mean the same colours without its "Decode"; what lies outside the
// default ranges becomes their nearest end. A colour key does not follow: see GOVSamples::Replace.
class GOImageDefaultDecode final : public GImageStream {
 public:
  // It needs the image no longer.
  explicit GOImageDefaultDecode(const GOImageInterface& image);

  std::unique_ptr<GInStream> Clone() const override;

 private:
  struct Mapping {
    double offset, scale;
  };

  GOImageDefaultDecode(const GOImageDefaultDecode&) = default;
  std::int32_t ReadRow(std::uint8_t* out) override;
  std::uint32_t Map(std::size_t component, std::uint32_t sample) const;
  void RemapSamples(std::uint8_t* row, std::int32_t length) const;

  std::int32_t bits_, rowLength_;
  std::int64_t rowSamples_;
  std::vector<Mapping> mappings_;
  std::vector<std::uint8_t> tables_;  // up to 8 bits: the new value of each sample, component after component
};
