#pragma once

#include "PDFObjectLayer/images/GOImageFilter.h"

// The grey of JPEG 2000 has the tone curve of sRGB (IEC 61966-2-1). These filters take it away and put it back, for
// whoever wants linear values. Images themselves use neither: the CalGray space that stands for this grey expects the
// curve.
class GOJPXGrey17CreateDataFilter final : public GOImageChainingFilter {
 public:
  using GOImageChainingFilter::GOImageChainingFilter;
  bool ReadRow(GTable<double>& values, std::int32_t count) override;
  bool IsPassThrough() const override { return false; }
};

class GOJPXGrey17SetDataFilter final : public GOImageChainingFilter {
 public:
  using GOImageChainingFilter::GOImageChainingFilter;
  bool ReadRow(GTable<double>& values, std::int32_t count) override;
  bool IsPassThrough() const override { return false; }
};
