#pragma once

#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"

// A simple font with TrueType outlines.
class GOTrueTypeFontResource final : public GOSimpleFontResource {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOSimpleFontResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kTrueTypeFontResource);

  explicit GOTrueTypeFontResource(const GAObject& dictionary) : GOSimpleFontResource(dictionary) {}

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;
  FontKind GetFontKind() const override { return kTrueType; }
  // Never for a symbolic one.
  bool IsEveryGlyphEncoded() const override;
  bool FindInstalledFont(GFFont& font) const override;

  // Sets one of the descriptor's two flags and clears the other; 1000000 when it has no flags.
  void SetSymbolic(bool symbolic);

 private:
  GAStream FindFontFile(const GADict& descriptor) const override;
};
