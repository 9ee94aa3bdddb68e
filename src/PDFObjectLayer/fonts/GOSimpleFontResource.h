#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "FontLayer/encodings/GFEncodingSimple.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"

// A font whose codes are single bytes: the base of Type 1, TrueType, multiple-master and Type 3 fonts. Widths come from
// the dictionary; the encoding, glyphs and their boxes need the program and load it.
class GOSimpleFontResource : public GOFontResource {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOFontResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kSimpleFontResource);

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  GAObject GetFontDescriptor() const override;
  GADict GetFontDescriptorDict() override;
  void SetFontName(const GString& name) override;
  GPoint GetDisplacement(const GCharCode& code) const override;
  GSharedObject<GFEncoding> GetEncoding() const override { return GetSimpleEncoding(); }
  void SetEncoding(const GSharedObject<GFEncoding>& encoding, bool force) override;
  std::int32_t CheckGlyph(const GCharCode& code) const override { return GetSimpleEncoding()->CheckGlyph(code); }
  bool HasUnavailableGlyphs(const GBuffer& bytes) const override;
  bool IsEveryGlyphEncoded() const override;
  bool Unembed() override;
  void ResetCaches() override;

  // 0 and 255 when the dictionary doesn't say.
  std::uint8_t GetFirstChar() const;
  std::uint8_t GetLastChar() const;
  // From "Widths", and only without those from the program. The missing width where neither has one.
  double GetWidth(std::uint8_t code) const;
  double GetWidthForGlyphName(const GBuffer& name) const;
  virtual double GetMissingWidth() const;
  // Of the outline; without one the font's box, as wide as the code. None where the font states no sizes.
  virtual std::optional<GRect> GetGlyphBounds(std::uint8_t code) const;
  virtual std::optional<GRect> GetGlyphBoundsForGlyphName(const GBuffer& name) const;

  // Glyph 0 for a code that has none, which CheckGlyphForByte tells; false without a program.
  bool FindGlyphForCode(std::uint8_t code, GFGlyphRef& glyph) const;
  bool FindGlyphForGlyphName(const GBuffer& name, GFGlyphRef& glyph) const;
  std::int32_t CheckGlyphForByte(std::uint8_t code) const { return CheckGlyph(GCharCode(code)); }

  // A damaged ToUnicode CMap counts as none.
  GSharedObject<GFEncodingSimple> GetSimpleEncoding() const;
  // What the codes mean once the font has this program: that of a symbol font decides itself.
  GSharedObject<GFEncodingSimple> GetEncodingFor(const GFFont& program) const;
  // As SetEncoding; an empty handle changes nothing. 1114016 when there are no widths to write.
  virtual void ApplySimpleEncoding(const GSharedObject<GFEncodingSimple>& encoding, bool force);

 protected:
  explicit GOSimpleFontResource(const GAObject& dictionary) : GOFontResource(dictionary) {}

  // Sets an encoding up from the dictionary. It comes with the program, where there is one.
  virtual void ReadSimpleEncoding(GFEncodingSimple& encoding) const;
  // Where a standard font encodes itself: what its codes mean, whatever the installed font makes of them.
  void KeepStandardCodes(GFEncodingSimple& encoding) const;
  // That of PostScript fonts: "FontFile", else "FontFile3".
  GAStream FindFontFile(const GADict& descriptor) const override;
  void ShareCaches(const GOFontResource& original) override;

 private:
  double ReadWidth(std::uint8_t code) const;

  mutable std::unique_ptr<std::array<double, 256>> widths_;  // NaN where not read yet
  mutable GSharedObject<GFEncodingSimple> encoding_;
};
