#pragma once

#include <cstdint>

class GFileBase;

// Writes the digit of the minor version into the header of a PDF file: behind "%PDF-1." or, in old files, "PDF-1.".
// Without a header nothing happens.
void GvwPatchHeaderVersion(GFileBase& file, std::int32_t minor);
