#pragma once

#include <cstdint>

#include "pdf-core/filters/GAFilter.h"

class GOImageInterface;
struct GAImageCompressionSettings;

// The quality of JPEG 2000 as users give it: a percentage, or a negative number for lossless. It reads back as -1 or in
// steps of 25.
void SetJPXQuality(GAImageCompressionSettings& settings, std::int32_t percent);
std::int32_t JPXQualityPercent(const GAImageCompressionSettings& settings);
GAFilter MakeJPXFilter(std::int32_t percent);
std::int32_t JPXFilterQualityPercent(const GAFilter& filter);

// Whether the image may be compressed with JPEG 2000, and whether its samples must then stay exactly as they are.
bool CheckImageForJPXRecompression(const GOImageInterface& image, bool& needsLossless);
