/*
 * Reads a JPEG 2000 file box by box, collects what its header tells in image_ and keeps the
 * code-stream for the caller. GJPXBoxReader loads one top-level box at a time into content_ and
 * steps through the boxes inside it by moving the window from position_ to end_. The constructor
 * of GJPXParser does all the parsing: it checks the signature, then hands each box to ParseBox
 * until that returns false. Last, it sorts the colour specifications, because GJPXImageInfo looks
 * only at the first.
 */
#include "BasicFrameworkCoreLayer/codecs/GJPXParser.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "BasicFrameworkCoreLayer/codecs/GJPXTileParts.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

namespace {

constexpr std::uint32_t kSignature = 0x0D0A870A;
constexpr std::int32_t kMaxPaletteEntries = 256;

}  // namespace

std::uint64_t GJPXBoxReader::ReadNumber(int bytes) {
  // Checked against the end of the current box, not of the content, so a number cannot run into
  // the next box. Nothing is consumed when it throws.
  if (end_ - position_ < bytes) throw GSimpleException(GErrorCode::kUnexpectedEnd);
  std::uint64_t number = 0;
  for (int i = 0; i < bytes; ++i) number = number << 8 | content_[position_++];
  return number;
}

// Stops at the end of the box instead of throwing; a negative count does nothing.
void GJPXBoxReader::SkipBytes(std::int32_t count) { position_ += std::clamp(count, 0, end_ - position_); }

std::uint32_t GJPXBoxReader::ReadBox() {
  constexpr std::int32_t kToTheEnd = std::numeric_limits<std::int32_t>::max() - 2;  // more is too much for a buffer
  position_ = nextChild_ = end_ = 0;
  // Fewer than 8 bytes cannot hold a header and count as the end of the file, not as an error.
  if (last_ || ReadFully(source_, content_, 8) < 8) {
    content_.Clear();
    return 0;
  }
  end_ = 8;
  std::uint64_t length = ReadUInt32();
  const std::uint32_t type = ReadUInt32();
  // Length 0 means that the box runs to the end of the file. The next call then returns 0 without
  // reading.
  last_ = length == 0;
  std::uint64_t header = 8;
  // Length 1 announces that the true length follows in 8 more bytes, which makes the header 16
  // bytes long.
  if (length == 1) {
    header = 16;
    position_ = 0;
    // If fewer than 8 bytes come, end_ is too small and ReadUInt64 throws.
    end_ = ReadFully(source_, content_, 8);
    length = ReadUInt64();
  }
  if (last_) {
    ReadFully(source_, content_, kToTheEnd);
  } else {
    // The first test keeps the unsigned subtraction from wrapping. A length of 20 with the short
    // header leaves 12 bytes of content.
    if (length < header || length - header > kToTheEnd) throw GSimpleException(GErrorCode::kUnexpectedEnd);
    const std::int32_t count = static_cast<std::int32_t>(length - header);
    if (ReadFully(source_, content_, count) != count) throw GSimpleException(GErrorCode::kUnexpectedEnd);
  }
  position_ = 0;
  end_ = content_.GetLength();
  return type;
}

std::uint32_t GJPXBoxReader::NextChildBox() {
  // Starts from nextChild_, not from the read position, so a caller may leave the rest of a box
  // unread.
  const std::int32_t start = position_ = nextChild_;
  end_ = content_.GetLength();
  if (start >= end_) return 0;
  std::uint64_t length = ReadUInt32();
  const std::uint32_t type = ReadUInt32();
  if (length == 1) length = ReadUInt64();
  const std::uint64_t left = static_cast<std::uint64_t>(end_ - start);
  if (length == 0) length = left;
  // position_ - start is the size of the header just read, 8 or 16. A length below it would let
  // the next call start inside this header, or at the same place for ever.
  if (length < static_cast<std::uint64_t>(position_ - start) || length > left) {
    throw GSimpleException(GErrorCode::kUnexpectedEnd);
  }
  nextChild_ = end_ = start + static_cast<std::int32_t>(length);
  return type;
}

GJPXParser::GJPXParser(GInStream& source) : boxes_(source) {
  // The test of the rest comes before the read, so that a signature box that is too short makes
  // the file invalid instead of throwing.
  valid_ =
      boxes_.ReadBox() == GJPXBoxReader::Type("jP  ") && boxes_.GetRest() >= 4 && boxes_.ReadUInt32() == kSignature;
  while (valid_ && ParseBox(boxes_.ReadBox())) {
  }
  // Higher precedence goes first, then lower approximation. The sort is stable, so equal
  // specifications keep their order in the file.
  std::stable_sort(
      image_->colourSpecs->begin(), image_->colourSpecs->end(), [](const GJPXColourSpec& a, const GJPXColourSpec& b) {
        return a.precedence != b.precedence ? a.precedence > b.precedence : a.approximation < b.approximation;
      });
}

// Whether to go on.
bool GJPXParser::ParseBox(std::uint32_t type) {
  switch (type) {
    case 0:
      return false;
    case GJPXBoxReader::Type("ftyp"):
      return ParseFileType();
    case GJPXBoxReader::Type("jp2h"):
      return ParseHeader();
    case GJPXBoxReader::Type("jp2c"): {
      // Moving the content out saves a copy and does no harm, since the next ReadBox fills it
      // anew.
      GBuffer codeStream = boxes_.TakeContent();
      GJPXCorrectTileParts(codeStream);
      codeStream_ = std::make_unique<GMemoryInStream>(std::move(codeStream));
      return true;
    }
    default:
      return true;
  }
}

bool GJPXParser::ParseFileType() {
  constexpr std::uint32_t kJP2 = GJPXBoxReader::Type("jp2 "), kBaseline = GJPXBoxReader::Type("jpxb");
  if (boxes_.ReadUInt32() == kJP2) return true;
  // Skips the version, which stands between the main brand and the compatible ones.
  boxes_.SkipBytes(4);
  while (boxes_.GetRest() >= 4) {
    const std::uint32_t compatible = boxes_.ReadUInt32();
    if (compatible == kJP2 || compatible == kBaseline) return true;
  }
  return false;
}

bool GJPXParser::ParseHeader() {
  while (const std::uint32_t type = boxes_.NextChildBox()) {
    switch (type) {
      case GJPXBoxReader::Type("ihdr"):
        // False here also ends the parsing of the file, so a code-stream behind this header is not
        // read.
        if (!ParseImageHeader()) return false;
        break;
      case GJPXBoxReader::Type("colr"):
        ParseColourSpec();
        break;
      case GJPXBoxReader::Type("pclr"):
        if (!ParsePalette()) return false;
        break;
      case GJPXBoxReader::Type("cmap"):
        ParseComponentMappings();
        break;
      case GJPXBoxReader::Type("cdef"):
        ParseChannelDefinitions();
        break;
      case GJPXBoxReader::Type("res "):
        image_->resolution = boxes_.GetBoxData();
        break;
    }
  }
  return true;
}

bool GJPXParser::ParseImageHeader() {
  if (boxes_.GetRest() != 14) return false;
  image_->height = boxes_.ReadUInt32();
  image_->width = boxes_.ReadUInt32();
  image_->components = boxes_.ReadUInt16();
  const std::uint8_t depth = boxes_.ReadUInt8();  // less 1; the highest bit tells of signed samples
  // 7 gives 8, and so does 0x87, the same depth with the sign bit. 255, depths that vary, gives 0.
  image_->bitsPerComponent = depth < 254 ? (depth + 1) & 0x7F : 0;
  return boxes_.ReadUInt8() == 7;
}

void GJPXParser::ParseColourSpec() {
  GJPXColourSpec spec;
  spec.method = boxes_.ReadUInt8();
  spec.precedence = static_cast<std::int8_t>(boxes_.ReadUInt8());
  spec.approximation = boxes_.ReadUInt8();
  if (spec.method == GJPXColourSpec::kEnumerated) {
    spec.enumeratedSpace = boxes_.ReadUInt32();
  } else {
    // For the other methods all that is left of the box is the profile.
    spec.profile = boxes_.GetBoxData();
  }
  image_->colourSpecs->Append(std::move(spec));
}

bool GJPXParser::ParsePalette() {
  image_->paletteEntries = boxes_.ReadUInt16();
  if (image_->paletteEntries > kMaxPaletteEntries) return false;
  image_->paletteColumns = boxes_.ReadUInt8();
  std::vector<int> depths;
  // The sign bit makes a depth at least 129, so the limit of 16 below catches signed columns too.
  for (int i = 0; i < image_->paletteColumns; ++i) depths.push_back(boxes_.ReadUInt8() + 1);
  for (int entry = 0; entry < image_->paletteEntries; ++entry) {
    for (const int depth : depths) {
      if (depth > 16) return false;  // or signed
      const int value = depth > 8 ? boxes_.ReadUInt16() : boxes_.ReadUInt8();
      const int most = (1 << depth) - 1;
      // Scales to 0 to 255 with rounding: 512 of 10 bits is (512 * 255 + 511) / 1023 = 128. The
      // minimum holds back values with bits above their depth. most is at least 1, since a depth
      // is.
      image_->palette.AppendByte(static_cast<std::uint8_t>((std::min(value, most) * 255 + most / 2) / most));
    }
  }
  return true;
}

void GJPXParser::ParseComponentMappings() {
  // The box has no count: entries of 4 bytes are read while a whole one is left.
  while (boxes_.GetRest() >= 4) {
    GJPXComponentMapping mapping;
    mapping.component = boxes_.ReadUInt16();
    mapping.type = boxes_.ReadUInt8();
    mapping.paletteColumn = boxes_.ReadUInt8();
    image_->componentMappings.Append(mapping);
  }
}

void GJPXParser::ParseChannelDefinitions() {
  // A count larger than the box can hold ends in the exception of ReadNumber.
  for (int count = boxes_.ReadUInt16(); count > 0; --count) {
    GJPXChannelDefinition channel;
    channel.channel = boxes_.ReadUInt16();
    channel.type = boxes_.ReadUInt16();
    channel.association = boxes_.ReadUInt16();
    image_->channelDefinitions.Append(channel);
  }
}
