#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

class GAArray;
class GFileBase;

// The fingerprint of an annotated report: an array of 24 numbers, which are the MD5 digest of the saved file without
// them and the file's length, the lowest byte first. A save writes placeholders, and its finisher the stamp over them.

// Fills the array with placeholders. It must be written as it stands: outside object streams.
void GrInitReportStamp(const GAArray& stamp);
// Into the last placeholder of the file, right behind the array's bracket; false, and the file stays as it is, when
// there is none.
bool GrWriteReportStamp(GFileBase& file);

// Its steps. Offsets are those of the first of the numbers' 95 characters; -1 is none.
std::int64_t GrFindStampOffset(const GFileBase& file);
// Closes the gap between the bracket and the placeholder, where there is one.
std::int64_t GrCloseStampGap(GFileBase& file, std::int64_t offset);
GBuffer GrComputeStamp(const GFileBase& file, std::int64_t offset);
bool GrPatchStamp(GFileBase& file, std::int64_t offset, const GBuffer& stamp);  // only over a placeholder
