#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "FontLayer/encodings/GFCIDToGIDMap.h"
#include "FontLayer/encodings/GFEncoding.h"

// Encoding of composite fonts: a CMap cuts the string into codes and gives each a CID, the number of a character in a
// collection; the font program, or a map beside it, gives the CID a glyph. A new encoding has an empty CMap and the
// empty collection "Norvane" "EmptyFallback"; Reset leaves none of both.
class GFEncodingComposite final : public GFEncoding {
 public:
  // Is told every CID that shows a glyph, but for glyph 0.
  class CIDGIDProcessor {
   public:
    virtual ~CIDGIDProcessor() = default;
    virtual void ProcessCIDGID(std::int32_t cid, std::int32_t gid) = 0;
  };

  GFEncodingComposite();
  GFEncodingComposite(const GFEncodingComposite& other);

  const GBuffer& GetName() const override;  // "GFEncodingComposite"
  std::int32_t CStringLength(const char* text) const override;
  GSharedObject<GFEncoding> Clone() const override;
  void Reset() override;
  bool SplitCodes(const GBuffer& bytes, GTable<GCharCode>& codes) const override;
  bool GetGlyphID(const GCharCode& code, std::int32_t& gid) const override;
  bool GetCodeForGlyphID(std::int32_t gid, GCharCode& code) const override;
  void GetCodeSpaceRanges(GTable<GCharCodeRange>& ranges) const override;
  std::int32_t GetWritingMode() const override;
  bool MapCodeToUnicode(const GCharCode& code, GBuffer& units) const override;
  bool MapUnicodeToCode(std::uint16_t unit, GBuffer& bytes) const override;
  bool MapPairToCode(const GCharCode& utf16, GBuffer& bytes) const override;
  bool MapCodeToGlyphName(const GCharCode& code, GBuffer& name) const override;
  void MapGlyphNameToCode(const GBuffer& name, GCharCode& code) const override;
  std::int32_t ConvertFromSameClass(const GBuffer& source, const GFEncoding& sourceEncoding,
                                    GBuffer& out) const override;
  bool GetDefaultCode(GCharCode& code) const override;
  void AdjustCodesForWritingMode(GBuffer& bytes) const override;

  // Glyph 0 for a CID without a glyph; false without a font.
  bool FindGlyphForCID(std::int32_t cid, GFGlyphRef& glyph) const;
  GFGlyphRef GetGlyphForCID(std::int32_t cid) const;  // 700050 without a font
  bool GetCIDForCode(const GCharCode& code, std::int32_t& cid) const { return cmap_.GetCIDForCode(code, cid); }
  bool GetCodeForCID(std::int32_t cid, GCharCode& code) const { return cmap_.GetCodeForCID(cid, code); }
  bool GetUnicodeForCID(std::int32_t cid, GBuffer& units) const;
  bool GetGlyphIDForCID(std::int32_t cid, std::int32_t& gid) const;
  void ProcessCIDGIDPairs(CIDGIDProcessor& processor) const;

  const GFCMapCID& GetCMap() const { return cmap_; }
  void SetCMap(const GFCMap& cmap) { cmap_.AssignFrom(cmap); }
  void GetRegistry(std::string& registry) const { registry = registry_; }
  void GetOrdering(std::string& ordering) const { ordering = ordering_; }
  std::int32_t GetSupplement() const { return supplement_; }
  // The collection with the CMaps from its CIDs to Unicode and back, either of which may be empty.
  void SetCharacterCollection(const GFCMapUnicode& cidToUnicode, const GFCMapCID& unicodeToCID,
                              const std::string& registry, const std::string& ordering, std::int32_t supplement);
  void SetCharacterCollectionOnly(const std::string& registry, const std::string& ordering, std::int32_t supplement) {
    SetCharacterCollection(GFCMapUnicode(), GFCMapCID(), registry, ordering, supplement);
  }
  bool IsEmptyFallbackCollection() const;
  bool UsesEmptyFallbackCMap() const;
  // "Adobe" "Identity": the CIDs are nothing but glyph indexes.
  bool IsIdentityCollection() const { return registry_ == "Adobe" && ordering_ == "Identity"; }
  // One whose CIDs every viewer knows. Programs also name collections that nobody else has.
  bool IsPublicCollection() const;

  // Null when there is none.
  const GFCIDToGIDMap* GetCIDToGIDMap() const { return map_.get(); }
  void SetCIDToGIDMap(std::unique_ptr<GFCIDToGIDMap> map) { map_ = std::move(map); }
  // Writes down which glyphs the font gives the CIDs, as an embedded program needs it. Does nothing when there is a map
  // already, or no font.
  void BuildCIDToGIDMap();

  // The widths that the file lists for CIDs: a foreign program with others there numbers its glyphs differently.
  using ListedWidths = std::function<std::optional<double>(std::int32_t cid)>;
  void SetListedWidths(ListedWidths widths) {
    listedWidths_ = std::move(widths);
    comparedFont_.Reset();
  }

  // Whether CIDs are numbers of the program's glyphs, as long as no map says otherwise. A foreign program may number
  // them alike. 700021 without a font.
  bool HasGlyphNumbers() const;

 private:
  enum Agreement { kFewAgree, kMostAgree, kAllAgree };

  bool LookupGlyphIDForCID(std::int32_t cid, std::int32_t& gid) const;
  bool LookupCIDForGlyphID(std::int32_t gid, std::int32_t& cid) const;
  bool FindGlyphByText(const GFFont& font, std::int32_t cid, std::int32_t& gid) const;
  Agreement CompareNumbers() const;
  std::optional<bool> IsAsWide(const GFFont& font, std::int32_t cid) const;
  bool CompareWidths(const GFFont& font) const;
  bool IsDoubted(std::int32_t cid) const;
  bool FindCIDOfFontGlyph(const GCharCode& utf16, std::int32_t& cid) const;

  GFCMapCID cmap_;
  std::string registry_, ordering_;
  std::int32_t supplement_ = 0;
  std::unique_ptr<GFCIDToGIDMap> map_;
  GFCMapUnicode cidToUnicode_;
  GFCMapCID unicodeToCID_;
  ListedWidths listedWidths_;
  // What CompareNumbers found out last, and of what.
  mutable GSharedObject<GFParsedStreamImp> comparedFont_, comparedCMap_, comparedTexts_;
  mutable Agreement agreement_ = kAllAgree;
  // The numbers between two that show their own character, where one between them shows another.
  mutable std::vector<std::pair<std::int32_t, std::int32_t>> doubted_;
  // Numbers with a listed width, and whether the program's glyph is as wide.
  mutable std::vector<std::pair<std::int32_t, bool>> widthSigns_;
};
