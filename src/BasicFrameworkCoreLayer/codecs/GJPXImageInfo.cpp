/*
 * Builds the boxes that stand before the code-stream of a JPEG 2000 file, and maps colour
 * specifications to a single code and back. GJPXWriteFileHeader puts one top-level box after
 * another together in a Writer and passes each on before it begins the next. PutImageHeader nests
 * its boxes inside one outer box, which is closed last so that its length covers them. The box of
 * the code-stream is left open for the caller's data.
 */
#include "BasicFrameworkCoreLayer/codecs/GJPXImageInfo.h"

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

namespace {

// Puts boxes together; each is closed with its length, which its header was left room for.
class Writer {
 public:
  // Keeps the low byte only. Put16 and Put32 rely on that when they send numbers with the highest
  // byte first: 0x0102 becomes 01 02.
  void Put8(std::uint32_t value) { bytes_.AppendByte(static_cast<std::uint8_t>(value)); }
  void Put16(std::uint32_t value) {
    Put8(value >> 8);
    Put8(value);
  }
  void Put32(std::uint32_t value) {
    Put16(value >> 16);
    Put16(value);
  }
  void Put(const GBuffer& bytes) { bytes_.AppendBuffer(bytes); }

  // Returns where the box starts, for Close. Boxes may be nested. The type must have four
  // characters, because readers expect an 8-byte header.
  std::int32_t Open(const char* type) {
    const std::int32_t start = bytes_.GetLength();
    Put32(0);
    bytes_.AppendCString(type);
    return start;
  }
  void Close(std::int32_t start) {
    // The length includes the header: 14 bytes of content give 22, written as 00 00 00 16 in
    // hexadecimal.
    const std::uint32_t length = static_cast<std::uint32_t>(bytes_.GetLength() - start);
    for (int i = 0; i < 4; ++i) bytes_.GetWritable()[start + i] = static_cast<std::uint8_t>(length >> (24 - 8 * i));
  }
  // Starts from Open are offsets into bytes_ and mean nothing after this, so boxes whose length
  // matters must be closed before.
  void WriteTo(GOutStream& out) {
    out.Write(bytes_);
    bytes_.Clear();
  }

 private:
  GBuffer bytes_;
};

void PutColourSpec(Writer& writer, const GJPXColourSpec& spec, std::uint8_t bitsPerComponent) {
  const std::int32_t box = writer.Open("colr");
  writer.Put8(spec.method);
  // Signed in the structure, a plain byte in the file: -1 is written as 0xFF and read back as -1
  // by the parser.
  writer.Put8(static_cast<std::uint8_t>(spec.precedence));
  writer.Put8(spec.approximation);
  if (spec.method == GJPXColourSpec::kEnumerated) {
    writer.Put32(spec.enumeratedSpace);
    if (spec.enumeratedSpace == GJPXImageInfo::kLab && bitsPerComponent <= 2) {
      // Ranges, offsets and the illuminant (D50): the default offsets need three bits.
      for (const std::uint32_t value : {100, 0, 170, 1, 200, 1, 0x00443530}) writer.Put32(value);
    }
  } else {
    writer.Put(spec.profile);
  }
  writer.Close(box);
}

GJPXColourSpec MakeColourSpec(std::uint16_t components) {
  GJPXColourSpec spec;
  switch (components) {
    case 1:
      spec.enumeratedSpace = GJPXImageInfo::kGrey;
      break;
    case 3:
      spec.enumeratedSpace = GJPXImageInfo::kSRGB;
      break;
    case 4:
      spec.enumeratedSpace = GJPXImageInfo::kCMYK;
      break;
    default:  // no vendor's identifier, then the number
      spec.method = GJPXColourSpec::kVendor;
      // The length is given explicitly, since a C string would end at its first zero.
      spec.profile = GBuffer(std::string_view("\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0", 18));
      spec.profile.AppendByte(static_cast<std::uint8_t>(components >> 8));
      spec.profile.AppendByte(static_cast<std::uint8_t>(components));
  }
  return spec;
}

void PutImageHeader(Writer& writer, const GJPXImageInfo& image) {
  // The file holds the depth less 1: 8 is written as 7. For 0, mixed depths, the subtraction wraps
  // round and Put8 leaves 255, the format's mark for depths that vary.
  const std::uint32_t depth = image.bitsPerComponent - 1u;
  const std::int32_t header = writer.Open("jp2h");
  std::int32_t box = writer.Open("ihdr");
  writer.Put32(image.height);
  writer.Put32(image.width);
  writer.Put16(image.components);
  writer.Put8(depth);
  writer.Put8(7);  // the only kind of compression
  writer.Put16(0);
  writer.Close(box);
  if (image.colourSpecs) {
    for (const GJPXColourSpec& spec : *image.colourSpecs) PutColourSpec(writer, spec, image.bitsPerComponent);
  } else {
    PutColourSpec(writer, MakeColourSpec(image.components), image.bitsPerComponent);
  }
  if (image.paletteEntries != 0) {
    box = writer.Open("pclr");
    writer.Put16(image.paletteEntries);
    writer.Put8(image.paletteColumns);
    // 7 stands for 8 bits: the palette has one byte for each entry and column, whatever depth it
    // was read with.
    for (int i = 0; i < image.paletteColumns; ++i) writer.Put8(7);
    writer.Put(image.palette);
    writer.Close(box);
  }
  if (image.componentMappings.GetCount() > 0) {
    box = writer.Open("cmap");
    for (const GJPXComponentMapping& mapping : image.componentMappings) {
      writer.Put16(mapping.component);
      writer.Put8(mapping.type);
      writer.Put8(mapping.paletteColumn);
    }
    writer.Close(box);
  }
  if (image.channelDefinitions.GetCount() > 0) {
    box = writer.Open("cdef");
    // This box states its number of entries, unlike "cmap" above, where the length of the box
    // tells.
    writer.Put16(static_cast<std::uint32_t>(image.channelDefinitions.GetCount()));
    for (const GJPXChannelDefinition& channel : image.channelDefinitions) {
      writer.Put16(channel.channel);
      writer.Put16(channel.type);
      writer.Put16(channel.association);
    }
    writer.Close(box);
  }
  writer.Close(header);
}

}  // namespace

std::int32_t GJPXImageInfo::GetColourSpaceCode() const {
  if (!colourSpecs || colourSpecs->GetCount() < 1) return kNoSpace;
  const GJPXColourSpec& spec = *colourSpecs->begin();
  switch (spec.method) {
    case GJPXColourSpec::kEnumerated:
      // Any other number, kSYCC among them, ends as kNoSpace.
      for (const std::int32_t code : {kCMYK, kLab, kSRGB, kGrey}) {
        if (spec.enumeratedSpace == static_cast<std::uint32_t>(code)) return code;
      }
      return kNoSpace;
    case GJPXColourSpec::kRestrictedProfile:
    case GJPXColourSpec::kAnyProfile:
      return kByProfile;
    default:
      return kNoSpace;
  }
}

GBuffer GJPXImageInfo::GetICCProfile() const {
  // kByProfile is returned only when there is a first specification, so begin() can be read.
  return GetColourSpaceCode() == kByProfile ? colourSpecs->begin()->profile : GBuffer();
}

void GJPXImageInfo::SetColourSpace(std::int32_t code, const GBuffer& profile) {
  if (code == kNoSpace) {
    // Without a table, PutImageHeader derives the specification from the number of components.
    colourSpecs.reset();
    return;
  }
  // Precedence and approximation start from their defaults; nothing is taken over from the
  // specification that is replaced.
  GJPXColourSpec spec;
  if (code == kByProfile) {
    spec.method = GJPXColourSpec::kAnyProfile;
    spec.profile = profile;
  } else {
    spec.enumeratedSpace = static_cast<std::uint32_t>(code);
  }
  if (!colourSpecs) colourSpecs.emplace();
  // Only the first specification is replaced, as it is the one that counts. Any others stay behind
  // it.
  if (colourSpecs->GetCount() > 0) {
    (*colourSpecs)[0] = std::move(spec);
  } else {
    colourSpecs->Append(std::move(spec));
  }
}

void GJPXWriteFileHeader(const GJPXImageInfo& image, GOutStream& out) {
  Writer writer;
  std::int32_t box = writer.Open("jP  ");
  writer.Put32(0x0D0A870A);
  writer.Close(box);
  writer.WriteTo(out);

  box = writer.Open("ftyp");
  writer.Put(GBuffer("jp2 "));
  writer.Put32(0);  // version
  // The compatible brands. GJPXParser looks for "jp2 " or "jpxb" here when the main brand is
  // another one.
  writer.Put(GBuffer("jp2 jpxbjpx "));
  writer.Close(box);
  writer.WriteTo(out);

  // Nothing beyond the baseline: a code-stream without extensions, opaque, one layer, colours by number or profile.
  static constexpr std::uint8_t kRequirements[] = {0x01, 0xF8, 0xF8, 0x00, 0x05, 0x00, 0x01, 0x80, 0x00, 0x05, 0x40,
                                                   0x00, 0x0C, 0x20, 0x00, 0x12, 0x10, 0x00, 0x2C, 0x08, 0x00, 0x00};
  box = writer.Open("rreq");
  writer.Put(GBuffer::FromData(kRequirements, sizeof kRequirements));
  writer.Close(box);
  writer.WriteTo(out);

  PutImageHeader(writer, image);
  writer.WriteTo(out);

  // Not closed, so the zeros that Open wrote as the length remain. Nothing but the code-stream may
  // follow.
  writer.Open("jp2c");  // length 0: to the end of the file
  writer.WriteTo(out);
}
