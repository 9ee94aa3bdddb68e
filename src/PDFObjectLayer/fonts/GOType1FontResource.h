#pragma once

#include <memory>
#include <set>

#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"

// A simple font with PostScript outlines, also in compact form, and every font that can't be told to be anything else.
class GOType1FontResource : public GOSimpleFontResource {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOSimpleFontResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kType1FontResource);

  using CharSet = std::set<GBuffer>;

  explicit GOType1FontResource(const GAObject& dictionary) : GOSimpleFontResource(dictionary) {}

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;
  FontKind GetFontKind() const override { return kType1; }
  bool FindInstalledFont(GFFont& font) const override;
  void OnSubset(const GFSubsetterBase& subsetter) override;
  void ResetCaches() override;

  // The glyph names that the descriptor lists; null when it has no list.
  std::shared_ptr<const CharSet> GetCharSet() const;
  // One of the 14 that every reader has.
  bool IsStandardFont() const;

 protected:
  void ShareCaches(const GOFontResource& original) override;
  void ReadSimpleEncoding(GFEncodingSimple& encoding) const override;

 private:
  mutable std::optional<std::shared_ptr<const CharSet>> charSet_;
};
