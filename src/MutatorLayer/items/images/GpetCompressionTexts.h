#pragma once

#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "pdf-core/filters/GAFilterImps.h"

// What the items for the compression of images share.

// For what they compress in a document that is to be ASCII; else an empty one.
inline GAFilter GpetMakeASCIIFilter(const GmProfile& profile) {
  return GpetGetFixedEncoding(profile) == GpetEncoding::kASCII ? GAASCII85FilterImp::Create() : GAFilter();
}

inline const GText kGpetCompressionDescription{
    203620, "Images without compression make a file large; some compressions lose detail or can't be read everywhere."};
inline const GText kGpetFlateLine{202260, "compressed with Flate"};
inline const GText kGpetLZWLine{202212, "compressed with LZW"};
inline const GText kGpetRunLengthLine{202219, "compressed with run lengths"};
inline const GText kGpetUncompressedLine{202213, "not compressed"};
inline const GText kGpetRecompressLine{202240, "Compress them anew"};
inline const GText kGpetToFlateLine{202246, "with Flate"};
inline const GText kGpetToCCITTLine{202249, "with CCITT"};
inline const GText kGpetToJPEGLine{202271, "with JPEG"};
