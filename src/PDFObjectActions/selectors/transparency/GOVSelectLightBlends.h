#pragma once

#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "PDFObjectActions/selectors/colour/GOVSelectColorType.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"
#include "pdf-core/objects/GAObject.h"

// Selects what blends as light does, such as a glow in "Screen", in pages and groups whose blending colour space is of
// one type. Those with four inks are only selected as kCMYK, and so are pages that name no space. There black ink alone
// is not unseen, as black is in other spaces: the three inks that it lacks act as white. What lies on bare paper, for a
// good part, blends with nothing, and is not selected. It has no ID, and is not stored.
class GOVSelectLightBlends final : public GOVClass<GOVSelectLightBlends, GOVDefaultSelect> {
 public:
  explicit GOVSelectLightBlends(GOVSelectColorType::ColorType type = GOVSelectColorType::kRGB,
                                bool includesICC = false);
  // Also panels, lines, shadows and fades that let through colors beneath, and faint text on deep ones; with kCMYK
  // whatever they blend in. Black ink alone takes the other inks away there: what darkens a photo in RGB would lie on
  // it like fog, and the text would be as light as its ground. White, gray, black and what is `impure`, which is to
  // become black ink, count as paper then.
  void SetIncludesVeils(GOVSelectColorType::ColorType impure) { impure_ = impure; }

  bool SelectBeginPage(GOPage&) override;
  bool SelectElement(GOElement& element) override;
  void EndRun() override { cutOuts_.Reset(); }

 private:
  using Elements = std::unordered_set<const GOElement*>;

  bool IsWanted(GOTransparencyGroup& group);
  bool Blends(const GOElement& element, bool (*test)(const GOElement&));
  bool MeansLight() const;
  bool IsOnPaper(const GOElement& element);
  bool IsCutOut(const GOElement& element);

  GOVSelectColorType spaces_;
  std::optional<GOVSelectColorType::ColorType> impure_;  // when veils are included
  GOVWork<std::optional<Elements>> onPaper_;             // of the page, when something on it blends so
  GOVWork<std::unordered_map<GAObject, bool>> cutOuts_;  // by the soft mask
};
