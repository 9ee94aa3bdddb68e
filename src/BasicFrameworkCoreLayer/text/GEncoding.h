#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"

class GCharCode;
class GCustomEncoding;
class GString;

// How the bytes of a text are read. Every conversion goes through 16-bit Unicode units in host order, the form of
// GUnicodeEncoding. Conversions never throw: they answer a combination of the results below and write the replacement
// byte 0x40 (or U+0040) for what the target lacks. The built-in encodings exist from the first use to the end of the
// process, before main and after exit too.
class GEncoding : public GRefCount {
 public:
  static constexpr std::int32_t kComplete = 1;
  static constexpr std::int32_t kReplaced = 2;  // complete, with replacements
  static constexpr std::int32_t kInvalid = 4;   // the source is not valid in its encoding; output incomplete

  // The encoding of C strings: ASCII unless changed.
  static const GEncoding* GetDefault();
  static void SetDefault(const GEncoding* encoding);
  static std::uint8_t GetReplacementByte() { return 0x40; }

  // Replaces out by the source, read in its encoding, in this encoding.
  virtual std::int32_t ConvertFrom(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const = 0;
  // Replaces out by the Unicode units of the source, read in this encoding.
  virtual std::int32_t ToUnicode(const GBuffer& source, GBuffer& out) const = 0;
  virtual std::int32_t ToMacRoman(const GBuffer& source, GBuffer& out) const;
  virtual std::int32_t ToASCII(const GBuffer& source, GBuffer& out) const;
  virtual std::int32_t ToWinAnsi(const GBuffer& source, GBuffer& out) const;
  virtual std::int32_t ToCustom(const GBuffer& source, const GCustomEncoding& target, GBuffer& out) const;
  virtual std::int32_t ToPDFDoc(const GBuffer& source, GBuffer& out) const;

  virtual bool GetGlyphName(const GCharCode& code, GBuffer& name) const = 0;
  // Clears the code when the encoding lacks the glyph.
  virtual void GetCodeForGlyphName(const GBuffer& name, GCharCode& code) const = 0;
  virtual const GBuffer& GetName() const = 0;
  virtual bool HasName(const GBuffer& name) const { return GetName() == name; }
  // Runs on a string that keeps this encoding after its bytes were assigned.
  virtual void PrepareString(GBuffer& bytes) const { static_cast<void>(bytes); }
  // Bytes of a zero-terminated text, without its terminator.
  virtual std::int32_t CStringLength(const char* text) const;
};

// Base of the encodings that map their bytes by tables of their own.
class GCustomEncoding : public GEncoding {
 public:
  std::int32_t ConvertFrom(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const override;
  virtual std::int32_t FromUnicode(const GBuffer& units, GBuffer& out) const = 0;
};

class GASCIIEncoding final : public GEncoding {
 public:
  static const GASCIIEncoding* GetInstance();

  std::int32_t ConvertFrom(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const override;
  std::int32_t ToUnicode(const GBuffer& source, GBuffer& out) const override;
  bool GetGlyphName(const GCharCode& code, GBuffer& name) const override;
  void GetCodeForGlyphName(const GBuffer& name, GCharCode& code) const override;
  const GBuffer& GetName() const override;
};
