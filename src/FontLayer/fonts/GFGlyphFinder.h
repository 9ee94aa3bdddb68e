#pragma once

#include <cstdint>
#include <set>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "FontLayer/fonts/GFFreeType.h"

class GCharCode;
class GFFontImp;

// The characters that a glyph name tells, also one that is in no list: "A", "A.small", "f_f_i", "uni00660069",
// "u1D400". Empty when it tells none, as those of dingbats do in all but their own fonts.
GCharCode GFGetCharactersOfName(std::string_view name, bool inDingbats = false);
// The name of a sign that the Mac character set has and MacRomanEncoding lacks, such as "notequal".
bool GFGetMacSignName(std::uint8_t code, GBuffer& name);
// "uni0416" or "u1D400".
GBuffer GFMakeNumberedName(std::uint32_t character);

// Finds the glyphs of a font by name, by character and by code, and tells name and character of a glyph. FreeType adds
// character maps that the program does not have, so maps are chosen by platform and encoding here, never "the current
// one". The modes are those of GFFont.
class GFGlyphFinder {
 public:
  explicit GFGlyphFinder(const GFFontImp& font);

  bool FindByName(const GBuffer& name, std::int32_t mode, std::int32_t& gid) const;
  bool FindByUnicode(const GCharCode& code, std::int32_t mode, std::int32_t& gid) const;
  bool GetName(std::int32_t gid, std::int32_t mode, GBuffer& name) const;
  bool GetUnicode(std::int32_t gid, std::int32_t mode, GCharCode& utf16) const;
  bool GetBuiltInEncoding(std::int32_t (&gids)[256]) const;
  std::int32_t GetCMapKind() const;
  // Every glyph that one of the character maps, or the program's own names, has for a code or a name.
  void AddGlyphsOfCode(std::uint8_t byte, std::set<std::int32_t>& gids) const;
  void AddGlyphsOfName(const GBuffer& name, std::set<std::int32_t>& gids) const;

 private:
  using Characters = std::vector<std::uint32_t>;  // by FreeType's glyph number; 0 for none

  FT_CharMap FindMap(int platform, int encoding) const;
  bool HasFalseMap() const;
  unsigned LookUp(FT_CharMap map, std::uint32_t code) const;
  unsigned LookUpSymbol(std::uint32_t byte) const;
  unsigned LookUpByte(std::uint32_t byte) const;
  unsigned LookUpCharacter(std::uint32_t character, std::int32_t mode) const;
  unsigned LookUpBuiltIn(std::uint32_t character) const;
  unsigned LookUpInMacSet(std::uint32_t character) const;
  void AddGlyph(unsigned index, std::set<std::int32_t>& gids) const;
  bool GetOwnName(std::int32_t gid, GBuffer& name) const;
  const std::unordered_map<GBuffer, std::int32_t>& GetNames() const;
  const Characters& GetCharacters() const;
  const Characters& GetBuiltInCharacters() const;

  const GFFontImp& font_;
  FT_Face face_;
  bool isTrueType_, isDingbats_;
  FT_CharMap unicode_ = nullptr, symbol_ = nullptr, macRoman_ = nullptr, postScript_ = nullptr;
  mutable bool hasNames_ = false;
  mutable std::unordered_map<GBuffer, std::int32_t> names_;
  mutable Characters characters_, builtInCharacters_;
};
