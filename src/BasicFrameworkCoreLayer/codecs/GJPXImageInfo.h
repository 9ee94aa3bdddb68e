#pragma once

#include <cstdint>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

class GOutStream;

struct GJPXColourSpec {
  enum Method : std::uint8_t { kEnumerated = 1, kRestrictedProfile = 2, kAnyProfile = 3, kVendor = 4 };

  std::uint8_t method = kEnumerated;
  std::int8_t precedence = 0;
  std::uint8_t approximation = 1;
  std::uint32_t enumeratedSpace = 0;
  GBuffer profile;  // for the other methods
};

struct GJPXComponentMapping {
  std::uint16_t component = 0;
  std::uint8_t type = 0;  // 1: through a column of the palette
  std::uint8_t paletteColumn = 0;
};

struct GJPXChannelDefinition {
  std::uint16_t channel = 0;
  std::uint16_t type = 0;
  std::uint16_t association = 0;
};

// What the boxes of a JPEG 2000 file tell about its image.
struct GJPXImageInfo {
  // Colour spaces by their numbers in the files.
  static constexpr std::int32_t kCMYK = 12, kLab = 14, kSRGB = 16, kGrey = 17, kByProfile = 0, kNoSpace = -1;
  static constexpr std::int32_t kSYCC = 18;  // no image has it once it is decoded

  std::uint16_t components = 0;
  std::uint32_t height = 0;
  std::uint32_t width = 0;
  std::uint8_t bitsPerComponent = 0;  // 0: not the same for all
  // The first one counts. None given: the number of components tells.
  std::optional<GTable<GJPXColourSpec>> colourSpecs = GTable<GJPXColourSpec>();
  std::uint16_t paletteEntries = 0;
  std::uint8_t paletteColumns = 0;
  GBuffer palette;  // entry after entry, a byte for each column; empty: none
  GTable<GJPXComponentMapping> componentMappings;
  GTable<GJPXChannelDefinition> channelDefinitions;
  GBuffer resolution;  // content of the box, as it is

  // The number of the first colour specification: one of those above.
  std::int32_t GetColourSpaceCode() const;
  // Of the first colour specification; empty when it has none.
  GBuffer GetICCProfile() const;
  // The profile counts only for kByProfile.
  void SetColourSpace(std::int32_t code, const GBuffer& profile);
};
using GOImageInfo = GJPXImageInfo;

struct GJPXEncodeSettings {
  double quality = 1;
  bool useQuality = true;  // for the compression ratio

  explicit GJPXEncodeSettings(double imageQuality) : quality(imageQuality) {}
};

// Writes all that stands before the code-stream in a JPEG 2000 file, which the caller adds.
void GJPXWriteFileHeader(const GJPXImageInfo& image, GOutStream& out);
