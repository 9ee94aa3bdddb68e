#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>

#include "FontLayer/fonts/GFFont.h"
#include "FontLayer/subsetting/GFReport.h"

class GEncoding;
class GFEncodingSimple;
class GInStream;

// Codes of a simple font, and their glyphs.
using GFCodeMap = std::map<std::uint32_t, std::uint32_t>;
// Those of a TrueType font for which all readers show the same glyph.
GFCodeMap GFGetCertainGlyphs(const GFEncodingSimple& encoding, bool isSymbolic);

// What a font resource needs of the subset that replaces its font.
class GFSubsetterBase {
 public:
  virtual ~GFSubsetterBase() = default;

  // The whole font; the subset numbers its glyphs alike.
  virtual const GFFont& GetFont() const = 0;
  // Once the subset is made, also the parts that glyphs are put together from.
  virtual bool IsGlyphKept(std::int32_t gid) const = 0;
  // A new stream of the subset, its name with the tag in front, and the class of font that it is; null when no subset
  // could be made. The first call makes the subset.
  virtual std::unique_ptr<GInStream> GetSubsetProgram(std::string& name, GInternedName& kind) = 0;

  // Six capital letters that follow from the glyphs, and "+". A tag that was used before is changed; the result joins
  // the used ones.
  static std::string MakeSubsetTag(const std::set<std::int32_t>& glyphs, std::set<std::string>* usedTags = nullptr);
};

// Collects the glyphs of all texts that use a font, and then makes the subset. Type 1 fonts become CFF programs.
class GFSubsetter final : public GFSubsetterBase {
 public:
  // With `usedTags`, which must outlive the object, no two subsets get one tag.
  GFSubsetter(const GFFont& font, const std::string& baseName, std::set<std::string>* usedTags = nullptr);

  // The glyphs of a string; of a simple font also those that other readers may show for it. False, and the reason in
  // the report, when the font must not or cannot be subset, the subset was made already, or the encoding belongs to
  // another font.
  bool AddGlyph(const GBuffer& bytes, const GEncoding& encoding, GFReport& report);
  // Adds a glyph by its number.
  void AddGlyphID(std::int32_t gid) { glyphs_.insert(gid); }
  // Adds these glyphs of a TrueType font, which the subset then finds by this map alone.
  void SetCodeMap(const GFCodeMap& codes);
  // Makes the subset, once. False, and errors in GetReport, when that failed.
  bool Finish();
  // The subset, made when needed; empty when that failed.
  const GBuffer& GetResult();
  const GFReport& GetReport() const { return report_; }

  const GFFont& GetFont() const override { return font_; }
  bool IsGlyphKept(std::int32_t gid) const override { return glyphs_.contains(gid); }
  std::unique_ptr<GInStream> GetSubsetProgram(std::string& name, GInternedName& kind) override;

 private:
  GFFont font_;
  std::string name_;
  std::set<std::string>* usedTags_;
  std::set<std::int32_t> glyphs_{0};
  GFCodeMap codes_;
  GFReport report_;
  bool isFinished_ = false;
  std::shared_ptr<const GBuffer> program_;
};
