#pragma once

#include <vector>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/images/GImageStream.h"

// Passes the samples of an image through a curve for each component.
class GImageChannelDataRemap final : public GImageStream {
 public:
  // The result for each of the 65536 values of a sample of 16 bits. Shallower samples use the values they stand for.
  using Curve = GTable<std::uint16_t>;

  // One curve a component; those that are null or left out leave their component as it is.
  GImageChannelDataRemap(GInStreamRef source, const GImageLayout& layout, const GTable<const Curve*>& curves);
  std::unique_ptr<GInStream> Clone() const override;

 private:
  GImageChannelDataRemap(const GImageChannelDataRemap&) = default;
  std::int32_t ReadRow(std::uint8_t* out) override;

  GImageLayout layout_;
  std::vector<std::vector<std::uint16_t>> results_;  // by component and sample; empty without a curve
  std::vector<std::uint16_t> samples_;
};
