/*
 * Checks how streams and objects are compressed and changes which objects go into object streams.
 * The checking visitors gather flags that only ever move one way during the walk, so their answers
 * hold once it has ended. GetTest turns a level into the filter test that
 * GAVCheckModernCompression applies to each filter of a stream. The last two visitors set the
 * compression state of objects, and IsStructure tells the second of them which objects belong to
 * the structure.
 */
#include "pdf-core/visitors/GACompressionVisitors.h"

#include <algorithm>

#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// The range test relies on the order of the filter constants and also turns down negative types.
bool IsBefore15(std::int32_t type) { return type >= 0 && type <= kGARunLengthFilter && type != kGALZWFilter; }
bool IsBefore15OrJBIG2(std::int32_t type) { return IsBefore15(type) || type == kGAJBIG2Filter; }
bool IsAnyButLZW(std::int32_t type) { return IsBefore15OrJBIG2(type) || type == kGAJPXFilter; }

GAVCheckModernCompression::FilterTest GetTest(std::int32_t level) {
  if (level >= 0 && level <= 3) return IsBefore15;
  if (level == 6) return IsBefore15OrJBIG2;
  // Levels outside 0 to 7 get the same test as the constructor without a level.
  return level == 4 || level == 5 || level == 7 ? IsAnyButLZW : IsModernFilterType;
}

bool IsStructure(const GAObject& object) {
  if (!object.Is(kGADict)) return false;
  const GADict dict = GADict::FromObject(object);
  const GAObject type = dict.Get("Type"_name);
  // Number trees have no Type, so their Nums entry has to identify them.
  return dict.Contains("Nums"_name) || GAIsName(type, "Catalog"_name) || GAIsName(type, "Pages"_name) ||
         GAIsName(type, "Page"_name);
}

}  // namespace

GAVCheckModernCompression::GAVCheckModernCompression(std::int32_t level)
    : uncompressedAllowed_(true), allFilters_(false), isAllowed_(GetTest(level)) {}

void GAVCheckModernCompression::VisitStream(const GAStream& stream) {
  if (found_) return;
  GTable<GAFilter> filters;
  stream.GetFilterChain(filters);
  if (filters.IsEmpty()) {
    // Metadata stand in the clear for whoever searches files for them.
    found_ = !uncompressedAllowed_ && !(key_ == "Metadata"_name);
    return;
  }
  const auto isAllowed = [this](const GAFilter& filter) { return isAllowed_(filter.GetFilterType()); };
  // With allFilters one allowed filter is enough to pass; otherwise one that is not allowed is
  // enough to be found. At level 2, ASCII85 followed by JBIG2 is found.
  found_ = allFilters_ ? std::none_of(filters.begin(), filters.end(), isAllowed)
                       : !std::all_of(filters.begin(), filters.end(), isAllowed);
}

void GAVCheckObjectCompression::VisitObject(const GAObject& object) {
  if (object.IsNull()) return;
  if (!hasObjectStreams_ && object.IsInObjectStream()) {
    // Objects in object streams can only be located through a cross-reference stream, so the first
    // such object settles both flags.
    hasObjectStreams_ = hasCompressedStructure_ = true;
  } else if (!hasCompressedStructure_) {
    hasCompressedStructure_ = object.IsInXRefStream();
  }
}

void GAVGetFilterFormatCompr::VisitStream(const GAStream& stream) {
  GTable<GAFilter> filters;
  stream.GetFilterChain(filters);
  if (filters.IsEmpty()) {
    // Reading the data is costly and pointless once a byte above 127 has turned up. Without
    // checkUnfiltered_ such a stream has no say in the result.
    if (!sevenBit_ || !checkUnfiltered_) return;
    const std::unique_ptr<GInStream> data = stream.GetInStream(false);
    GByteSource bytes(*data);
    std::int32_t have;
    for (const std::uint8_t* block = bytes.GetBlock(have); have > 0 && sevenBit_; block = bytes.GetBlock(have)) {
      sevenBit_ = std::all_of(block, block + have, [](std::uint8_t byte) { return byte < 128; });
      bytes.Advance(have);
    }
    return;
  }
  for (const GAFilter& filter : filters) {
    const std::int32_t type = filter.GetFilterType();
    if (type >= 0 && type <= kGAJPXFilter) used_.set(static_cast<std::size_t>(type));
  }
  // The first filter is the first to be undone, so it alone decides which bytes stand in the file:
  // ASCII85 before Flate gives ASCII, Flate before ASCII85 does not.
  const std::int32_t first = filters[0].GetFilterType();
  sevenBit_ = sevenBit_ && (first == kGAASCIIHexFilter || first == kGAASCII85Filter);
}

void GAVGetFilterFormatCompr::GetUsedFilterTypes(GTable<std::int32_t>& types) const {
  types.Clear();
  for (std::size_t type = 0; type < used_.size(); ++type) {
    if (used_[type]) types.Append(static_cast<std::int32_t>(type));
  }
}

void GAVRemObjComp::VisitObject(const GAObject& object) {
  if (object.IsNull() || !object.IsInObjectStream()) return;
  object.SetCompressed(false);
  changed_ = true;
}

void GAVFixObjectCompressionForOldAcrobats::VisitObject(const GAObject& object) {
  if (!object.IsIndirect()) return;
  // The stream itself is never inside an object stream, so it is no reason to leave its length there.
  if (object.Is(kGAStream) && !compressed_ && (mode_ == kStructure || mode_ == kAllButStructure)) {
    // A length is a number and so no structure to IsStructure; in mode kStructure nothing else
    // would take it out.
    GAStream::FromObject(object).GetDict().Get("Length"_name).SetCompressed(false);
  }
  if (object.IsInObjectStream() == compressed_) return;
  // A page matches kStructure and a font kAllButStructure. A mode other than these three matches
  // neither, so nothing is set.
  if (mode_ == kAllObjects || mode_ == (IsStructure(object) ? kStructure : kAllButStructure)) {
    object.SetCompressed(compressed_);
  }
}
