#include "FontLayer/fonts/GFParsedStreamFactory.h"

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "FontLayer/cmaps/GFCMapReader.h"

GSharedObject<GFParsedStreamImp> GFParsedStreamFactory::Parse(GInStream& data) {
  data.Rewind();
  if (GSharedObject<GFParsedStreamImp> cmap = GFCMapReader::Read(data)) return cmap;
  return GMakeShared<GFParsedStreamImp>();
}
