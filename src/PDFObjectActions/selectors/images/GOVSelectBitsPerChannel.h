#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects images, inline ones too, that have this many bits for each component. It has no ID: its check makes it.
class GOVSelectBitsPerChannel final : public GOVClass<GOVSelectBitsPerChannel, GOVDefaultSelect> {
 public:
  explicit GOVSelectBitsPerChannel(std::int32_t bits);
  std::int32_t GetBits() const { return bits_; }
  bool SelectImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override { f("BitsPerChannel", 1, bits_); }

  std::int32_t bits_;
};
