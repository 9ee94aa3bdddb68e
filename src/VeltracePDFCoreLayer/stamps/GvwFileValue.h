#pragma once

#include <string_view>

#include "VeltracePDFCoreLayer/stamps/GvwFileDigest.h"

// A string or an array as it is written in a file, its delimiters included.
struct GvwFileValue {
  std::int64_t start = -1, end = -1;
  bool IsFound() const { return end >= 0; }
  std::int64_t GetLength() const { return end - start; }
};

// The value of the first key of this name ("/Stamp") in the object that begins at a position of the file; nothing for
// a value of another form.
GvwFileValue GvwFindFileValue(const GvwFileReader& read, std::int64_t object, std::string_view key);
// The bytes of a string.
bool GvwReadFileString(const GvwFileReader& read, const GvwFileValue& value, GBuffer& bytes);
