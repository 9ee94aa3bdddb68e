#pragma once

#include "FontLayer/fonts/GFParsedStream.h"

// Reads CMap files: the PostScript words they are made of, without an interpreter.
class GFCMapReader {
 public:
  // Null when the data hold neither a CMap's name nor a mapping. The CMap that it builds on stays a name: whoever knows
  // where to find it calls GFCMap::SetUseCMap. Throws nothing but memory errors.
  static GSharedObject<GFParsedStreamImp> Read(GInStream& data);
};
