#pragma once

#include <cstdint>
#include <memory>
#include <set>

#include "FontLayer/encodings/GFEncodingComposite.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"

class GOCIDMetrics;

// A composite font: a CMap cuts strings into codes and gives each a CID, and a descendant CIDFont has the metrics and
// glyphs of the CIDs. The CMap and the metrics need no program; the encoding, glyphs and their boxes load it. Without a
// descendant the font has no program and default metrics; what changes or names the descendant throws 1000000 then.
class GOType0FontResource final : public GOFontResource {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOFontResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kType0FontResource);

  enum CIDFontType : std::int32_t { kOtherCIDFont, kCIDFontType0, kCIDFontType2 };
  using CIDSet = std::set<std::int32_t>;

  explicit GOType0FontResource(const GAObject& dictionary) : GOFontResource(dictionary) {}

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;
  FontKind GetFontKind() const override { return kType0; }
  GAObject GetFontDescriptor() const override;
  GString GetDisplayName() const override;
  void SetFontName(const GString& name) override;
  bool IsVertical() const override { return GetCMap().GetWMode() != 0; }
  GPoint GetDisplacement(const GCharCode& code) const override;
  GSharedObject<GFEncoding> GetEncoding() const override { return GetCompositeEncoding(); }
  void SetEncoding(const GSharedObject<GFEncoding>& encoding, bool force) override;
  std::int32_t CheckGlyph(const GCharCode& code) const override { return GetCompositeEncoding()->CheckGlyph(code); }
  bool HasUnavailableGlyphs(const GBuffer& bytes) const override;
  bool IsEveryGlyphEncoded() const override;
  bool FindInstalledFont(GFFont& font) const override;
  bool CanEmbed(EmbedRefusal& reason) const override;
  GFFont FitProgram(const GFFont& program) const override;
  // Also takes the CIDToGIDMap away, and an embedded copy of a predefined CMap.
  bool Unembed() override;
  void OnSubset(const GFSubsetterBase& subsetter) override;
  void ResetCaches() override;

  GADict GetDescendantFont() const;
  CIDFontType GetCIDFontType() const;
  GBuffer GetDescendantBaseFont(bool stripSubsetPrefix) const;
  GString GetDescendantBaseFontText(bool stripSubsetPrefix) const;

  // The CMap of the encoding, without the program: all that splitting and measuring a string need. It maps nothing
  // when the font's CMap can't be found.
  GFCMapCID GetCMap() const;
  GSharedObject<GFEncodingComposite> GetCompositeEncoding() const;

  // From "W" and "W2", and their defaults.
  double GetCIDWidth(std::int32_t cid) const;
  // How far a vertical text moves on; downwards is negative.
  double GetCIDVerticalDisplacement(std::int32_t cid) const;
  // From the glyph's origin to that for vertical writing.
  GPoint GetCIDPositionVector(std::int32_t cid) const;
  void GetCIDVerticalMetrics(std::int32_t cid, double& displacement, GPoint& position) const;
  double GetDefaultWidth() const;
  double GetDefaultVerticalDisplacement() const;
  double GetDefaultVerticalOrigin() const;

  // Of the outline; without one the font's box, cut to the CID's metrics. None where the font states no box.
  std::optional<GRect> GetGlyphBoundsForCID(std::int32_t cid) const;
  // Glyph 0 for a CID that has none, which CheckGlyphForCID tells; false without a program.
  bool FindGlyphForCID(std::int32_t cid, GFGlyphRef& glyph) const;
  // A GFEncoding::GlyphState; missing also for a CID without a code.
  std::int32_t CheckGlyphForCID(std::int32_t cid) const;
  // The CIDs that the descriptor lists; null when it has no list.
  std::shared_ptr<const CIDSet> GetCIDSet() const;

  // As SetEncoding; an empty handle changes nothing. Widths are written anew when the collection changes.
  void ApplyCompositeEncoding(const GSharedObject<GFEncodingComposite>& encoding, bool force);
  // To a predefined CMap. 700040 when there is none of that name, 1114001 for a font without a program.
  void ChangeCMap(const GString& name);

  // What the dictionaries need for a program that isn't the producer's own: the CMap and the CIDToGIDMap. Both follow
  // from the program, the font's CMap and its collection, and take longer to make than all the rest.
  struct ProgramTables {
    GAObject encoding = {}, map = {};
  };
  ProgramTables GetProgramTables() const;
  // The next program gets these, of a font with the same program, CMap and collection, and none are made.
  void ReuseProgramTables(const ProgramTables& tables) { reused_ = tables; }

  // What embedding and unembedding do beside the program. Whether there was a map:
  bool RemoveCIDToGIDMap();
  // That of the encoding; for a CIDFontType2 only.
  void WriteCIDToGIDMap();
  // Puts a stream in the place of the name of a CMap other than Identity. False for a font without a CMap.
  bool EmbedEncodingCMap();
  // The reverse, where the stream is that of a predefined CMap. Whether there is no stream afterwards.
  bool ReplaceEmbeddedCMapByName();

 private:
  GAStream FindFontFile(const GADict& descriptor) const override;
  bool TellsCharacters() const override;
  Finish PrepareForProgram(const GFFont& program, Origin origin) override;
  GADict GetDescribedFont() const override { return GetDescendantFont(); }
  void ShareCaches(const GOFontResource& original) override;

  // The null object when there is none.
  GAObject FindDescendantFont() const;
  const GOCIDMetrics& LoadWidths() const;
  const GOCIDMetrics& LoadVerticalMetrics() const;
  void LoadCIDSet() const;
  GAObject CreateEmbeddedEncoding() const;
  GSharedObject<GFEncodingComposite> GetEncodingAsIdentity() const;

  ProgramTables reused_;
  mutable GFCMapCID cmap_;
  mutable GSharedObject<GFEncodingComposite> encoding_;
  mutable std::shared_ptr<const GOCIDMetrics> widths_, verticalMetrics_;
  mutable std::optional<std::shared_ptr<const CIDSet>> cidSet_;
};
