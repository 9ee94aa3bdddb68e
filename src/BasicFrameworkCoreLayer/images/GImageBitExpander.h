#pragma once

#include "BasicFrameworkCoreLayer/images/GImageStream.h"

// Delivers samples of 1, 2 and 4 bits as one byte each, of the same value, without the bits that fill the rows. Deeper
// samples pass as they are.
class GImageBitExpander final : public GImageStream {
 public:
  GImageBitExpander(GInStreamRef source, const GImageLayout& layout);
  std::unique_ptr<GInStream> Clone() const override;

 private:
  GImageBitExpander(const GImageBitExpander&) = default;
  std::int32_t ReadRow(std::uint8_t* out) override;

  GImageLayout layout_;
  GBuffer packed_;
};
