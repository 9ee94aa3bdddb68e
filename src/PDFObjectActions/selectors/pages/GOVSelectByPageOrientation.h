#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects pages, with all on them, by whether a box is displayed upright. Square pages are never selected.
class GOVSelectByPageOrientation final : public GOVClass<GOVSelectByPageOrientation, GOVPageAnswer> {
 public:
  enum Action : std::int32_t { kPortrait, kLandscape, kUnlikeFirst, kMajority, kAllIfSame };
  struct Census {
    std::int32_t portrait = 0, landscape = 0;
    bool IsMixed() const { return portrait > 0 && landscape > 0; }
  };

  explicit GOVSelectByPageOrientation(Action action = kUnlikeFirst, GOPage::PageBoxType box = GOPage::kTrimBox);

  // Of all pages, whatever the run is for.
  static Census CountPages(GODocument& document, GOPage::PageBoxType box);
  bool SelectDocument(GODocument& document) override;
  bool Judge(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override { SetNeededFacts(NeedsCensus() ? GOVFacts::kAll : 0); }
  bool NeedsCensus() const { return action_ == kMajority || action_ == kAllIfSame; }

  static inline const GText kName{473400, "Select by page orientation"};

  Action action_;
  GOPage::PageBoxType box_;
  GOVWork<Census> census_;
  GOVWork<std::optional<GOPage::Orientation>> first_;
};
