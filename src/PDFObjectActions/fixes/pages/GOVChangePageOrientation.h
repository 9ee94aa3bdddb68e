#pragma once

#include <memory>

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Turns pages by their rotation alone, so that a box is displayed upright, across, or as on most pages.
class GOVChangePageOrientation final : public GOVClass<GOVChangePageOrientation, GOVDefaultChange> {
 public:
  enum Wanted : std::int32_t { kPortrait = 567, kLandscape, kMostFound };

  explicit GOVChangePageOrientation(Wanted wanted = kPortrait, GOPage::PageBoxType box = GOPage::kTrimBox);

  void SetOnlyIfPagesDiffer() {
    onlyIfPagesDiffer_ = true;
    Ready();
  }

  // True from the begin of the run when pages are to be turned.
  void ShareFlag(std::shared_ptr<bool> turns) { turns_ = std::move(turns); }

  // Whether the document is selected or not.
  void VisitDocument(GODocument& document) override;
  void EndVisitDocument(GODocument& document) override;
  Result ChangeBeginPage(GOPage& page) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  struct Work {
    std::optional<GOPage::Orientation> unwanted;  // none: no page is turned
    bool changed = false;
  };

  void Fields(GOVFields& f) override {
    f("WantedOrientation", 1, wanted_);
    f("OnlyIfPagesDiffer", 2, onlyIfPagesDiffer_, 2, false);
    f("ReferenceBox", 3, box_, 3, GOPage::kMediaBox);
  }
  void FieldsChanged() override { SetNeededFacts(ComparesPages() ? GOVFacts::kAll : 0); }
  void CreateMessages() override;
  bool ComparesPages() const { return onlyIfPagesDiffer_ || wanted_ == kMostFound; }

  Wanted wanted_;
  bool onlyIfPagesDiffer_ = false;
  GOPage::PageBoxType box_;
  std::shared_ptr<bool> turns_;
  GOVWork<Work> work_;
};
