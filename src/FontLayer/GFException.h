#pragma once

#include "BasicFrameworkCoreLayer/core/GException.h"

// Failures of the font engine: fonts, CMaps, encodings, subsetting.
class GFException : public GException {
 public:
  // The code is also the number of the message.
  explicit GFException(std::int32_t code) : GFException(code, GLngMessage(code)) {}
  // These have the general code. The default one says "unknown font error".
  static GFException GFExceptionDefault() { return GFExceptionMessage(GLngMessage(700000)); }
  static GFException GFExceptionText(const GString& text) { return GFExceptionMessage(GLngMessage(text)); }
  static GFException GFExceptionMessage(const GLngMessage& message) { return GFException(kGeneral, message); }

  GLngMessage GetMessage() const override { return *message_; }

 protected:
  GFException(std::int32_t code, const GLngMessage& message);

 private:
  std::shared_ptr<const GLngMessage> message_;  // shared: copying an exception must not fail
};

// An error that FreeType reported.
class GFFreeTypeException final : public GFException {
 public:
  explicit GFFreeTypeException(int error);
};

// Deals with the font exception now being handled; every other exception passes on.
class GFExceptionHandler {
 public:
  virtual ~GFExceptionHandler() = default;
  // Only inside a catch block.
  virtual void HandleCurrent();
  virtual void HandleFontException(const GFException& exception) = 0;
};

// Codes that callers test or several units raise.
namespace GFErrorCode {
constexpr std::int32_t kNoData = 700010;        // "internal font or cmap parsing error, no data to process"
constexpr std::int32_t kGlyphAccess = 700011;   // "glyphs access is not allowed for this font"
constexpr std::int32_t kFontNotFound = 700021;  // "font not found"
constexpr std::int32_t kFontFormat = 700022;    // "font format not supported"
constexpr std::int32_t kNotCFF = 700024;
constexpr std::int32_t kNotTrueType = 700025;
constexpr std::int32_t kNotType1 = 700026;
constexpr std::int32_t kNotMultipleMaster = 700027;
constexpr std::int32_t kNotOpenTypeCFF = 700028;
constexpr std::int32_t kNotOpenType = 700030;      // "font format is not OpenType"
constexpr std::int32_t kCMapNotFound = 700040;     // "CMap not found"
constexpr std::int32_t kCMapFormat = 700041;       // "CMap format not supported"
constexpr std::int32_t kNotUnicodeCMap = 700042;   // "CMap does not map to Unicode"
constexpr std::int32_t kNotCIDCMap = 700043;       // "CMap does not map to CID"
constexpr std::int32_t kCMapMapType = 700044;      // "CMap's base map type does not match"
constexpr std::int32_t kGlyphNotFound = 700050;    // "glyph not found"
constexpr std::int32_t kGlyphTime = 700051;        // "the glyphs of this font take too long to draw"
constexpr std::int32_t kSubsetLicense = 700205;    // "license does not allow subsetting"
constexpr std::int32_t kSubsetFontType = 700206;   // "unsupported font type"
constexpr std::int32_t kSubsetNoFont = 700209;     // "font not found"
constexpr std::int32_t kSubsetOtherFont = 700210;  // "textrun font does not match original font"
constexpr std::int32_t kSubsetFinished = 700212;   // "subset data added after subsetting was completed"
constexpr std::int32_t kNoCFFConversion = 700624;  // "could not convert font to CFF"
}  // namespace GFErrorCode
