#pragma once

#include "FontLayer/fonts/GFParsedStream.h"

// Tells by the first bytes whether data are a CMap or a font, and parses them.
class GFParsedStreamFactory {
 public:
  // Never null: data that are neither give an object of no kind. Reads the stream from its start.
  static GSharedObject<GFParsedStreamImp> Parse(GInStream& data);
};
