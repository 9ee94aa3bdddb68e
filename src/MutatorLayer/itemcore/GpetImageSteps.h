#pragma once

#include <optional>
#include <vector>

#include "MutatorLayer/itemcore/GpetList.h"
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

void GpetSelectImagesToResample(GpetList& list, bool oneBitImages);
struct GpetResampling {
  std::int32_t method;  // as it is stored
  std::int32_t resolution;
  std::int32_t threshold;  // 0, or what a side of an image must exceed
  // For the images that are selected. When all of these are reported, the run says why one stays as it is.
  void AppendFix(GpetList& list, bool areReported = false) const;
};
