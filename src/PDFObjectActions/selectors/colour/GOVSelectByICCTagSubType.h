#pragma once

#include "PDFObjectActions/support/GOVSpaceTests.h"

// Selects what is painted in an ICC-based space, by the alternate of that space.
class GOVSelectByICCTagSubType final : public GOVClass<GOVSelectByICCTagSubType, GOVSpaceTests> {
 public:
  enum Kind : std::int32_t { kGray, kRGB, kCMYK, kLab, kOff };  // the last is for the constructor: no test

  explicit GOVSelectByICCTagSubType(Kind fill = kGray, Kind stroke = kGray, Kind image = kRGB);
  bool Matches(GOColorSpaceResource& space, const Test& test) override;

 private:
  static Test MakeTest(Kind kind, Kind whenOff) { return {kind != kOff, kind == kOff ? whenOff : kind}; }

  static inline const GText kName{494040, "Select by ICC tag subtype"};
  static inline const GText kDescription{494041, "Select by ICC tag subtype"};
};
