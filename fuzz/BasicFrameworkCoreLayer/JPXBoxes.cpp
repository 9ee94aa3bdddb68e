// Any bytes as a JPEG 2000 file. Seeds: opj_compress's files.

#include "BasicFrameworkCoreLayer/codecs/GJPXParser.h"
#include "BasicFrameworkCoreLayer/codecs/GJPXTileParts.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  Set_OpenJPEG_TNsot_Increment(1);
  try {
    GMemoryInStream source(data, static_cast<std::int32_t>(size));
    GJPXParser parser(source);
    GBuffer out;
    GMemoryOutStream stream(out);
    // The header is written from whatever image info the parser got out of the input, so odd
    // values reach the writer too. An exception from either side ends the run normally.
    GJPXWriteFileHeader(*parser.GetImageInfo(), stream);
  } catch (const GException&) {
  }
  return 0;
}
