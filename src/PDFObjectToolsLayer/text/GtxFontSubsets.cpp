/*
 * Records by font which strings the texts show, and then has the fonts take over the reduced
 * programs. Several calls of Collect may come before Apply, which forgets the fonts, so that the
 * next Collect starts anew.
 */
#include "PDFObjectToolsLayer/text/GtxFontSubsets.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "FontLayer/subsetting/GFSubsetter.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOText.h"

GtxFontSubsets::GtxFontSubsets() = default;
GtxFontSubsets::~GtxFontSubsets() = default;

// The reference holds until the next new font, which may move the elements of subsets_. The entry
// keeps its font alive, so the address that serves as key can't pass to another font.
GtxFontSubsets::Subset& GtxFontSubsets::GetSubset(const GSharedObject<GOFontResource>& font) {
  const auto [entry, isNew] = indices_.emplace(font.Get(), subsets_.size());
  if (!isNew) return subsets_[entry->second];
  Subset& subset = subsets_.emplace_back();
  subset.font = font;
  GFFont program;
  if (font->IsEmbedded() && !font->IsSubset() && font->GetFont(program)) {
    const std::string name = font->GetFontName(true).ToUTF8();
    subset.subsetter = std::make_unique<GFSubsetter>(program, name, &tags_);
  }
  return subset;
}

void GtxFontSubsets::Collect(const GOContent& content, std::int32_t first) {
  for (std::int32_t i = first; i < content.GetObjectCount(); ++i) {
    const auto* text = dynamic_cast<const GOText*>(&content.GetObjectAt(i));
    if (!text || !text->GetFont()) continue;
    Subset& subset = GetSubset(text->GetFont());
    for (std::int32_t j = 0; subset.subsetter && j < text->GetStringCount(); ++j) {
      // Reports repeat their words.
      const std::string_view codes = text->GetString(j);
      if (subset.known.contains(codes)) continue;
      subset.known.emplace(codes);
      GFReport report;
      // One string that fails gives up the whole font: the loop ends, later texts pass it by, and
      // Apply leaves its program alone.
      if (!subset.subsetter->AddGlyph(GBuffer(codes), *subset.font->GetEncoding(), report)) subset.subsetter.reset();
    }
  }
}

void GtxFontSubsets::Apply() {
  for (Subset& subset : subsets_) {
    if (subset.subsetter) subset.font->ApplySubsetter(*subset.subsetter);
  }
  subsets_.clear();
  indices_.clear();
}
