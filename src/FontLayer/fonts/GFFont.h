#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "FontLayer/fonts/GFGlyphRef.h"
#include "FontLayer/fonts/GFParsedStream.h"

class GCharCode;
class GFFontImp;
class GInStream;
template <class K, class V>
class GDict;

// Handle on a font program, or on none. Measures are in thousandths of the em. Names are bytes: PostScript names as
// they stand in the program, all others UTF-8. Every call on an empty handle raises 700010.
//
// The look-up mode says how glyphs of TrueType programs are found: 0 by the Unicode character map and then by glyph
// name, 1 by the program's built-in map (Microsoft symbol, else Mac Roman), 2 by 0 and then by 1. Other programs look
// names up directly, whatever the mode.
class GFFont : public GFParsedStream {
 public:
  // Facts about where the program comes from, which it cannot tell itself.
  enum Mark : std::int32_t { kOwnOrigin = 1, kPurchased = 2, kDownloadPending = 4 };

  GFFont() = default;
  // Throws 700022 when the data are no font.
  explicit GFFont(GInStream& data, std::int32_t marks = 0);
  static GFFont GFFontFromData(GInStream& data, bool ownOrigin) { return GFFont(data, ownOrigin ? kOwnOrigin : 0); }
  // Shares what the other handle holds; 700022 when that is no font.
  explicit GFFont(const GFParsedStream& other);
  static bool CanHold(const GFParsedStream& other);

  std::int32_t GetGlyphCount() const;
  // 700050 for an index out of range. A glyph that cannot be loaded gives the record of glyph 0.
  GFGlyphRef GetGlyph(std::int32_t gid) const;
  // Throws 700051 once the font's glyphs have taken far more time than honest ones. From then on so does asking for a
  // glyph or an outline that was not loaded before, and the font can't be subset.
  void CheckGlyphTime() const;
  bool HasGlyphName(const GBuffer& name) const;
  bool GetGlyphIDByName(const GBuffer& name, std::int32_t mode, std::int32_t& gid) const;
  bool GetGlyphNameForGID(std::int32_t gid, std::int32_t mode, GBuffer& name) const;
  // UTF-16 units, most significant byte first.
  bool GetUnicodeForGlyph(std::int32_t gid, std::int32_t mode, GCharCode& utf16) const;
  // The index is -1 when there is none. In mode 1 the code is one of the built-in map.
  bool GetGlyphIndexForUnicode(const GCharCode& code, std::int32_t mode, std::int32_t& gid) const;
  // Glyph indexes by code, negative for none; false when the program has no built-in encoding.
  bool GetBuiltInEncodingGlyphs(std::int32_t (&gids)[256]) const;
  // TrueType programs: 0 without Microsoft symbol or Mac Roman map, 1 with one beside a Unicode map, 2 with nothing
  // else. Others: 1.
  std::int32_t GetCMapKind() const;
  // The glyph's form for vertical text, or the glyph itself; and the glyph that this is the vertical form of, or -1.
  std::int32_t GetVerticalGlyph(std::int32_t gid) const;
  std::int32_t GetHorizontalGlyph(std::int32_t gid) const;

  // Empty when there is none.
  void GetPostScriptName(std::string& name) const;
  bool GetFamilyName(std::string& name) const;
  // All names that the font goes by, the PostScript name first.
  void GetFontNames(std::vector<std::string>& names) const;
  bool GetCopyrightNotice(std::string& text) const;
  bool GetNotice(std::string& text) const;
  bool GetVendorName(std::string& text) const;
  bool GetManufacturer(std::string& text) const;
  bool GetDesigner(std::string& text) const;

  // Left, bottom, right, top.
  void GetFontBBox(double (&box)[4]) const;
  // 0 for what the program does not state.
  double GetItalicAngle() const;
  double GetAscent() const;
  double GetDescent() const;
  double GetStemV() const;
  double GetStemH() const;
  double GetMaxWidth() const;
  double GetLeading() const;
  bool IsFixedPitch() const;
  bool IsSerif() const;
  bool IsScript() const;
  bool IsItalic() const;
  bool IsSmallCap() const;
  bool IsForceBold() const;

  // The program as it can be embedded, and the class of font that it is.
  std::unique_ptr<GInStream> GetFontProgram(GInternedName& kind) const;
  // The raw permission bits; false when the program has none.
  bool GetEmbeddingFlags(std::uint16_t& flags) const;
  // Use 1 embeds for viewing, 2 for editing, 3 and 4 are the same as subsets; anything else is allowed.
  bool IsEmbeddingAllowed(std::int32_t use) const;
  bool HasOriginMark() const;
  bool IsPurchased() const;
  bool IsDownloadPending() const;

 protected:
  GFFont(const GFParsedStream& other, const GInternedName& tag, std::int32_t error);
  GFFontImp& GetFontImp() const;
};

// Keeps a font loaded while its glyphs are walked.
using GFFontInUse = GFFont;

// Bare CFF programs and those inside OpenType files. Each class of handle throws when given another kind of font.
class GFFontCFF : public GFFont {
 public:
  GFFontCFF() = default;
  explicit GFFontCFF(const GFParsedStream& other);
  // Empty when the data are no CFF font.
  explicit GFFontCFF(GInStream& data);
  static bool CanHold(const GFParsedStream& other);

  // Whether the program is CID-keyed.
  bool GetCharacterCollection() const;
  // Leaves the results alone when it is not.
  bool GetCIDSystemInfo(std::string& registry, std::string& ordering, std::int32_t& supplement) const;
};

class GFFontOTFCFF : public GFFontCFF {
 public:
  GFFontOTFCFF() = default;
  explicit GFFontOTFCFF(const GFParsedStream& other);
  static bool CanHold(const GFParsedStream& other);

  // The bytes of the table "CFF ".
  std::unique_ptr<GInStream> GetCFFStream() const;
};

class GFFontTrueType : public GFFont {
 public:
  GFFontTrueType() = default;
  explicit GFFontTrueType(const GFParsedStream& other);
  static bool CanHold(const GFParsedStream& other);

  bool HasVerticalGlyphs() const;
  std::int32_t GetCmapSubtableCount() const;
  bool HasCmapSubtable(std::int32_t platform, std::int32_t encoding) const;
};

class GFFontType1 : public GFFont {
 public:
  GFFontType1() = default;
  explicit GFFontType1(const GFParsedStream& other);
  static bool CanHold(const GFParsedStream& other);

  bool GetCharacterCollection() const;
  bool GetCIDSystemInfo(std::string& registry, std::string& ordering, std::int32_t& supplement) const;
};

// Type 1 programs with several master designs.
class GFFontMMType1 : public GFFontType1 {
 public:
  GFFontMMType1() = default;
  explicit GFFontMMType1(const GFParsedStream& other);
  static bool CanHold(const GFParsedStream& other);

  // The font at those design values by axis name; an axis that is not named keeps its default.
  GFFont CreateInstance(const GDict<GBuffer, double>& design) const;
};
