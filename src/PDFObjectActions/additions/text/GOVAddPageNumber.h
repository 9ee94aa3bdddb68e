#pragma once

#include "PDFObjectActions/additions/GOVObjectPlacement.h"
#include "PDFObjectActions/support/GOVInsertCopies.h"
#include "PDFObjectActions/support/GOVPlacement.h"
#include "PDFObjectActions/support/text/GOVGrabbedTextInfo.h"
#include "VisitorFrameworkLayer/kinds/GOVAdd.h"

// Writes a number on every selected page, in the looks of a line that was taken from some page: one of its numbers is
// replaced, and what follows moves along. It can take out the number that a page has at that place.
class GOVAddPageNumber final : public GOVClass<GOVAddPageNumber, GOVDefaultAdd> {
 public:
  using Sample = std::shared_ptr<const GOVGrabbedTextInfo>;

  struct Settings {
    GPositionSupport::Placement placement = {GOPage::kCropBox, GPositionSupport::kBottomLeft,
                                             GPositionSupport::kBottomLeft, 10, 10};
    std::int32_t numberOfFirstPage = 1;
    std::int32_t digitRun = 1;  // which number of the sample is replaced, counted from 1
    bool removeOldNumber = false;
    bool renumberOnly = false;  // leave pages without an old number alone
    bool addBackground = false;
  };

  GOVAddPageNumber() : GOVAddPageNumber({}, {}) {}
  GOVAddPageNumber(Sample sample, const Settings& settings);

  bool CheckSettings(GString& message) const override;
  void ExpandInto(GOVisitorList& list) const override;
  void EndRun() override { copies_.Reset(); }
  Result AddAtBeginPage(GOPage& page, Added& added) override;

 private:
  void Fields(GOVFields& f) override;
  void PlacementFields(GOVFields& f);
  void SampleFields(GOVFields& f);
  void CreateMessages() override;
  bool TakeOldNumbers(GOPage& page, const GRect& area);

  static inline const GText kName{410300, "Add page number"};
  static inline const GText kNoSample{471830, "Line %1:No sample was grabbed"};
  static inline const GText kFinding{4308103, "Added page number"};
  static inline const GText kReadout{308103, "Added page number"};

  Sample sample_;
  Settings settings_;
  GOVWork<GOVInsertCopies> copies_;
};
