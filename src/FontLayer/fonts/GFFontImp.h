#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "FontLayer/fonts/GFFreeType.h"
#include "FontLayer/fonts/GFGlyphRef.h"
#include "FontLayer/fonts/GFSFNT.h"
#include "FontLayer/fonts/GFVerticalGSUB.h"

class GFGlyphFinder;
class GInStream;

// A font program that FreeType opened. Glyphs are numbered as PDF numbers them: those of CID-keyed programs by CID,
// also inside OpenType files, where FreeType does not; all others by their place in the program.
class GFFontImp final : public GFParsedStreamImp {
 public:
  enum Kind { kCFF, kOpenTypeCFF, kTrueType, kType1, kMultipleMaster, kCIDType1 };

  // Null when the data are no outline font.
  static GSharedObject<GFFontImp> Open(std::shared_ptr<const GBuffer> data, int fontInCollection = 0);
  ~GFFontImp() override;

  bool IsEqual(const GFParsedStreamImp& other) const override;
  const GInternedName& GetTypeTag() const override;
  bool IsKindOf(const GInternedName& tag) const override;

  Kind GetKind() const { return kind_; }
  FT_Face GetFace() const { return face_.get(); }
  const GFSFNT& GetSFNT() const { return sfnt_; }
  // The file as it was read, or the one that was packed in it.
  const std::shared_ptr<const GBuffer>& GetData() const { return data_; }
  // The CFF program: the data themselves, or the table of an OpenType file.
  std::string_view GetCFF() const;
  std::unique_ptr<GInStream> GetProgram() const;

  std::int32_t GetGlyphCount() const { return glyphCount_; }
  // FreeType's number of a glyph, 0 for none, and back, -1 for none.
  unsigned GetFaceIndex(std::int32_t gid) const;
  std::int32_t GetGlyphIndex(unsigned faceIndex) const;
  void CheckGlyphTime() const;
  const GFGlyph& GetGlyph(std::int32_t gid);
  const GPathData& GetOutline(const GFGlyph& glyph);
  // Thousandths of the em for a font unit.
  double GetScale() const { return scale_; }
  bool GetCollection(std::string& registry, std::string& ordering, std::int32_t& supplement) const;
  const GFGlyphFinder& GetFinder();
  const GFVerticalGSUB& GetVerticalForms();
  // Widths of the font's main stems, its slant in degrees, and whether it is to look bold at any size.
  struct Style {
    double stemV = 0, stemH = 0, italicAngle = 0;
    bool forceBold = false;
  };
  const Style& GetStyle();

  // The ToUnicode CMap that was made of the font's characters for a CMap, so that it is made once; null when there is
  // none yet. Valid until the next call.
  GSharedObject<GFParsedStreamImp>& GetToUnicodeCMap(const GSharedObject<GFParsedStreamImp>& cmap);
  std::int64_t GetMemoryOfCMaps() const;

  std::int32_t GetMarks() const { return marks_; }
  void SetMarks(std::int32_t marks) { marks_ = marks; }

 private:
  GFFontImp(std::shared_ptr<const GBuffer> data, GFFreeType::Face face, int fontInCollection);
  const GFGlyph* LoadGlyph(std::int32_t gid);

  std::shared_ptr<const GBuffer> data_;
  GFFreeType::Face face_;
  GFSFNT sfnt_;
  Kind kind_;
  std::int32_t marks_ = 0;
  std::int32_t glyphCount_;
  double scale_;
  std::vector<std::uint16_t> cidByFaceIndex_;  // of CID-keyed programs in OpenType files
  std::vector<std::uint16_t> faceIndexByCID_;
  std::vector<const GFGlyph*> glyphs_;
  std::deque<GFGlyph> records_;
  std::unordered_map<const GFGlyph*, GPathData> outlines_;
  std::unique_ptr<GFGlyphFinder> finder_;
  std::unique_ptr<GFVerticalGSUB> verticalForms_;
  std::optional<Style> style_;
  std::vector<std::pair<GSharedObject<GFParsedStreamImp>, GSharedObject<GFParsedStreamImp>>> toUnicodeCMaps_;
};
