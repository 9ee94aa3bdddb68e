#pragma once

#include <unordered_set>

#include "PDFObjectActions/support/collectors/GOVCollectChars.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects texts that get a style by the way they are painted, not from their font: stroked in their own colour or
// printed twice, slanted by a matrix, or stroked alone or in another colour.
class GOVSelectFontArtificial final : public GOVClass<GOVSelectFontArtificial, GOVDefaultSelect> {
 public:
  enum Style : std::int32_t { kBold = 1, kItalic, kOutline };

  explicit GOVSelectFontArtificial(Style style = kBold);
  bool SelectBeginPage(GOPage& page) override;
  bool SelectText(GOText& text) override;
  bool SelectClipText(GOClipText& text) override;

 private:
  void Fields(GOVFields& f) override { f("ArtificialType", 1, style_); }
  // The second print of a character is another text, so the page is looked at first.
  void FieldsChanged() override { SetGroupBarrier(style_ == kBold ? GOVBarrier::kLeads : GOVBarrier::kShares); }

  Style style_;
  GOVWork<GTable<GOCollectedText>> texts_;  // of the page, and room for those of the next
  GOVWork<std::unordered_set<std::uint32_t>>
      doubled_;  // the creation numbers of the page's texts that are printed twice
};
