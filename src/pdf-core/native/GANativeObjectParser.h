#pragma once

#include <cstdint>

#include "pdf-core/native/GANativeValue.h"

class GInStream;

// What one parse found.
struct GAParsedObject {
  GANativeValue value;              // arrays, dictionaries and strings as objects
  GAObjRef ref = GAObjRef::None();  // of an object header in front of the value
  std::int32_t length = 0;          // of the text it took, also when it failed
  std::int64_t streamOffset = -1;   // of the first data byte behind "stream", from the start of the text
};

// Reads one PDF object from bytes: the value, and the token behind it only where that decides what the value is.
class GANativeObjectParser {
 public:
  enum Result {
    kParsed,
    kNeedsMore,  // the text ended too early; never when it is complete
    kFailed,
  };
  // References above `highestNumber` lead nowhere for good, whoever gets their number later.
  static Result Parse(const std::uint8_t* text, std::int32_t length, bool isComplete, GAParsedObject& out,
                      std::uint32_t highestNumber = GAObjRef::kNumberMask);
  // From a stream at its position; throws 1000110. `out.streamOffset` counts from there.
  static void Parse(GInStream& input, GAParsedObject& out);

  // The value as an object of a document, with the given reference; null gives an empty handle.
  static GSharedObject<GAObjectNativeImp> MakeObject(GANativeValue value);
};
