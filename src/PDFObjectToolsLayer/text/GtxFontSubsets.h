#pragma once

#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "PDFObjectLayer/fonts/GOFontResource.h"

class GFSubsetter;
class GOContent;

// Cuts the fonts of a new document down to the glyphs that its texts show: it is told of each content before that is
// written, and replaces the programs at the end. Fonts that can't be subset stay whole.
class GtxFontSubsets : public GNonCopyable {
 public:
  GtxFontSubsets();
  ~GtxFontSubsets();

  // The texts of the content itself from an index on, not those in its forms.
  void Collect(const GOContent& content, std::int32_t first);
  void Apply();

 private:
  struct Subset {
    GSharedObject<GOFontResource> font;
    std::unique_ptr<GFSubsetter> subsetter;  // null for a font that stays as it is
    std::set<std::string, std::less<>> known;
  };
  Subset& GetSubset(const GSharedObject<GOFontResource>& font);

  std::set<std::string> tags_;
  std::vector<Subset> subsets_;  // in the order in which the fonts came
  std::unordered_map<const GOFontResource*, std::size_t> indices_;
};
