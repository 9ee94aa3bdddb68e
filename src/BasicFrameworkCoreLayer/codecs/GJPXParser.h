#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/codecs/GJPXImageInfo.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"

class GInStream;

// Reads the boxes of a JPEG 2000 file, and the boxes inside one. Numbers are big-endian. What a box lacks of the length
// it claims is an error (2453).
class GJPXBoxReader {
 public:
  // Four characters, the first one in the highest byte.
  static constexpr std::uint32_t Type(const char (&name)[5]) {
    std::uint32_t type = 0;
    for (int i = 0; i < 4; ++i) type = type << 8 | static_cast<std::uint8_t>(name[i]);
    return type;
  }

  explicit GJPXBoxReader(GInStream& source) : source_(source) {}
  // The type of the next box of the file, whose content is read; 0 when there is none.
  std::uint32_t ReadBox();
  // The same for the next box inside that content. Reading starts at its first byte.
  std::uint32_t NextChildBox();

  // What is left of the current box from the read position on.
  std::int32_t GetRest() const { return end_ - position_; }
  GBuffer GetBoxData() const { return content_.SubBuffer(position_, GetRest()); }
  std::uint8_t ReadUInt8() { return static_cast<std::uint8_t>(ReadNumber(1)); }
  std::uint16_t ReadUInt16() { return static_cast<std::uint16_t>(ReadNumber(2)); }
  std::uint32_t ReadUInt32() { return static_cast<std::uint32_t>(ReadNumber(4)); }
  std::uint64_t ReadUInt64() { return ReadNumber(8); }
  void SkipBytes(std::int32_t count);
  // The whole content of a box of the file, which is then without.
  GBuffer TakeContent() { return std::move(content_); }

 private:
  std::uint64_t ReadNumber(int bytes);

  GInStream& source_;
  GBuffer content_;
  std::int32_t position_ = 0;
  std::int32_t nextChild_ = 0;
  std::int32_t end_ = 0;  // of the current box
  bool last_ = false;     // the box read ran to the end of the file
};

// Parses a JPEG 2000 file: what its header tells, and the code-stream.
class GJPXParser {
 public:
  explicit GJPXParser(GInStream& source);
  // Whether the file has the right signature. The code-stream may be missing all the same.
  bool IsValid() const { return valid_; }
  const GSmartPtr<GJPXImageInfo>& GetImageInfo() const { return image_; }
  // Null when there is none, or when the header is not one that this parser understands.
  std::unique_ptr<GInStream> TakeCodeStream() { return std::move(codeStream_); }

 private:
  bool ParseBox(std::uint32_t type);
  bool ParseFileType();
  bool ParseHeader();
  bool ParseImageHeader();
  void ParseColourSpec();
  bool ParsePalette();
  void ParseComponentMappings();
  void ParseChannelDefinitions();

  GJPXBoxReader boxes_;
  bool valid_ = false;
  GSmartPtr<GJPXImageInfo> image_ = std::make_shared<GJPXImageInfo>();
  std::unique_ptr<GInStream> codeStream_;
};
