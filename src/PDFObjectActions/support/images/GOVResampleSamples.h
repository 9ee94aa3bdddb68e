#pragma once

#include "BasicFrameworkCoreLayer/images/GImageResampler.h"
#include "PDFObjectLayer/images/GOImage.h"

// An image's samples in another size. Those that its mask hides don't mix with others: editors leave black where a
// picture is transparent, which would darken the edges of what shows.
GInStreamRef GOVResampleSamples(std::unique_ptr<GInStream> samples, const GImageLayout& layout, const GOImageSize& size,
                                GImageResampleMethod method, const GOImage* mask, const GTable<GAFilter>& filters);
