#pragma once

#include <array>
#include <map>
#include <memory>

#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

class GOType3GlyphContent;
struct GOSimpleWidths;

// A font whose glyphs are small contents, which it parses on demand and owns. Visitors walk them like any other; what
// they change goes into a copy of the font, and this one stays as it was. It has no font program.
class GOType3FontResource final : public GOSimpleFontResource, public GOContainer {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOSimpleFontResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kType3FontResource);

  explicit GOType3FontResource(const GAObject& dictionary);
  ~GOType3FontResource() override;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  // Visits each glyph that has a code once, and tells the strategy when a new font is to replace this one.
  void Accept(GOVisitor& visitor) override;
  // Lets go of the glyphs, which can use their own font.
  void ResetState() override;
  void ResetCaches() override;

  FontKind GetFontKind() const override { return kType3; }
  GString GetDisplayName() const override { return GString(); }
  // That of other fonts when there is none.
  GMatrix GetFontMatrix() const override;
  bool IsEveryGlyphEncoded() const override { return true; }
  bool IsEmbedded() const override { return true; }
  bool IsEmbeddedOpenType() const override { return false; }
  FontSource GetFontSourceKind() const override { return kSourceEmbedded; }
  double GetMissingWidth() const override { return 0; }
  // What the glyph paints of the box that d1 states, else the font's box. Four zeros say nothing about the glyph's
  // extent.
  std::optional<GRect> GetGlyphBounds(std::uint8_t code) const override;
  std::optional<GRect> GetGlyphBoundsForGlyphName(const GBuffer& name) const override;
  void ApplySimpleEncoding(const GSharedObject<GFEncodingSimple>& encoding, bool force) override;

  const GOObjectTypeSet& GetContainerTypeMask() const override { return kTypes; }
  GOContent* ReadContent() override { return nullptr; }
  // Falls back on the resources of the content that draws it.
  GOResourceManager* GetResourceManager() override;
  GOGraphicsState GetInitialGraphicsState() const override;
  GMatrix GetPlacementMatrix() const override { return GMatrix(); }
  void ProcessContent(GOVisitor& visitor) override { Accept(visitor); }

  // Null when there is no such glyph; one that can't be parsed throws each time. Valid until Regenerate or ResetState.
  GOType3GlyphContent* GetGlyphContent(const GBuffer& name);
  GOType3GlyphContent* GetGlyphContentForCode(std::uint8_t code);
  // A new font with the glyphs that were changed, which this one reads again; empty when none was, and when the font
  // has no resources and a glyph names what only the pages further on have. 1122100 when the current document may not
  // be modified.
  GSharedObject<GOType3FontResource> Regenerate(bool compress);
  // The same for a text whose colours change their space, on which its glyphs may rely.
  GSharedObject<GOType3FontResource> RegenerateWithSpaces();

  // What d0 or d1 states; false when the code has no glyph.
  bool GetGlyphWidth(std::uint8_t code, double& width) const;
  // Whether that differs from "Widths" by more than 5, for a code of the string or for any.
  bool HasWidthMismatchIn(const GBuffer& bytes) const;
  bool HasWidthMismatch() const;
  // Writes the widths that the glyphs state.
  void UpdateWidths();

 private:
  using Glyph = std::unique_ptr<GOType3GlyphContent>;

  GAStream FindFontFile(const GADict&) const override { return {}; }
  GAObject GetMeasuredDict() const override { return GetDictionary(); }
  const Glyph& LoadGlyph(const GBuffer& name) const;
  const Glyph& LoadGlyph(const GFEncodingSimple& encoding, std::uint8_t code) const;
  const Glyph& LoadGlyph(std::uint8_t code) const;
  // Whoever takes glyphs away gets them here, which forgets where the codes have theirs.
  std::map<GBuffer, Glyph>& OpenGlyphs() const;
  std::optional<GRect> GetBoundsOf(const Glyph& glyph) const;
  GOSimpleWidths BuildWidthsArray(const GFEncodingSimple& encoding) const;
  void StoreResources();
  // Whether a glyph may find on another page what it lacks here.
  bool WaitsForNames() const;

  std::unique_ptr<GOResourceManager> resources_;
  mutable std::map<GBuffer, Glyph> glyphs_;
  mutable std::unique_ptr<std::array<const Glyph*, 256>> glyphsOfCodes_;  // every visitor asks for each text
  bool namesSpaces_ = false;  // no glyph relies on the space of a text's colour
  GOSeenMasks masks_;
  bool isBeingVisited_ = false;
};
