#pragma once

#include <cstdint>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

class GInStream;

// The three parts of a Type 1 program: clear text, encrypted part, trailer.
class GFType1Stream {
 public:
  // False when the program has no encrypted part.
  static bool GetSegmentLengths(GInStream& program, std::int32_t (&lengths)[3]);
  static bool GetSegmentLengths(std::string_view program, std::int32_t (&lengths)[3]);
  // As the clear text states it; 0 when it does not.
  static double GetItalicAngle(std::string_view file);
  // The program as PDF wants it: without the headers that files put before each part, and the encrypted part binary.
  static GBuffer MakeRaw(std::string_view file);
};
