#pragma once

#include <optional>
#include <vector>

#include "MutatorLayer/itemcore/GpetList.h"
#include "PDFObjectActions/support/images/GOVImageConditions.h"
#include "PDFObjectActions/support/images/GOVImageResampling.h"
#include "pdf-core/filters/GAFilter.h"

// What items of images share with the settings of old profiles, as functions of plain values.

// Without an angle every rotation is reported, else those that are smaller.
void GpetCheckRotatedImages(GpetList& list, std::optional<std::int32_t> allowedFrom);
void GpetCheckSkewedImages(GpetList& list);
void GpetCheckFlippedImages(GpetList& list);

// The compressions that images must not have.
struct GpetUnwantedFilters {
  std::vector<std::int32_t> types;  // GAFilterType
  bool uncompressed = false;
  bool IsEmpty() const { return types.empty() && !uncompressed; }
};
void GpetCheckColorImageFilters(GpetList& list, const GpetUnwantedFilters& unwanted);
void GpetCheckOneBitImageFilters(GpetList& list, const GpetUnwantedFilters& unwanted);
// Gives them another; `ascii` goes around it, and may be empty.
void GpetRecompressColorImages(GpetList& list, const GpetUnwantedFilters& unwanted, const GAFilter& filter,
                               const GAFilter& ascii);
void GpetRecompressOneBitImages(GpetList& list, const GpetUnwantedFilters& unwanted, const GAFilter& filter,
                                const GAFilter& ascii);

struct GpetResampling {
  bool oneBitImages;
  std::int32_t method;  // as it is stored
  std::int32_t resolution;
  std::int32_t threshold;                                // images above it
  std::optional<GOVResolutionCondition> condition = {};  // that they meet besides
  void AppendFix(GpetList& list) const;
};
