#pragma once

#include "PDFObjectActions/support/spots/GOVSpotNames.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects what is painted in spot colours whose names have another suffix than this one, or with kGOVNoSuffix any.
class GOVSelectSpotSuffix final : public GOVClass<GOVSelectSpotSuffix, GOVDefaultSelect> {
 public:
  explicit GOVSelectSpotSuffix(GOVSpotSuffix suffix = kGOVSuffixCV);
  bool SelectElement(GOElement& element) override;

  // Such names in a space, also beneath palettes and patterns.
  static GTable<GBuffer> FindOtherSuffixes(const GOColorSpaceResource& space, GOVSpotSuffix suffix);

 private:
  void Fields(GOVFields& f) override { f.Choice("Suffix", 1, suffix_, kGOVSuffixCV, kGOVSuffixPC); }
  std::int32_t WriteVersion(std::int32_t) const override { return suffix_ == kGOVNoSuffix ? 2 : 1; }

  static inline const GText kName{492535, "Select by spot color suffix"};

  GOVSpotSuffix suffix_;
};
