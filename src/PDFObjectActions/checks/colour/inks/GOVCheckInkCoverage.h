#pragma once

#include <memory>

#include "PDFObjectActions/support/inks/GOVImageInkAreaFinder.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports pages on which the total ink of some area, as the plates would print it, meets a limit. A finding is about
// those areas, and carries an overlay that shows them.
class GOVCheckInkCoverage final : public GOVClass<GOVCheckInkCoverage, GOVDefaultCheck> {
 public:
  // The reference is in per cent. The side of the areas is in points; 0 looks at single pixels.
  explicit GOVCheckInkCoverage(std::int32_t reference = 300, GComparatorBase::Operator op = GComparatorBase::Greater,
                               double windowSide = 0, GOPage::PageBoxType box = GOPage::kMediaBox);

  void CheckBeginPage(GOPage& page) override;
  bool GetExtraFlag() const override { return true; }
  std::unique_ptr<GrObjectID> MakeObjectID() override;

 private:
  struct Measurement {
    double resolution = 0;
    std::unique_ptr<GprRenderedImage> rendering;
    GOVImageInkAreaFinder::Regions regions;
  };
  struct Areas {
    GTable<GRect> rects;  // in user space; only while their finding is filed
    std::uint32_t number = 0;
  };

  void Fields(GOVFields& f) override;
  std::int32_t WriteVersion(std::int32_t needed) const override;
  void CreateMessages() override;

  GOVInkLimit GetLimit() const;
  std::int32_t GetFineWindow() const;
  template <class Measure>
  void CatchFailure(Measure measure);
  Measurement RenderAndFindAreas(GOPage& page, const GRect& box, double resolution, std::int32_t window);
  bool HasAreaInRect(GOPage& page, const GRect& rect);
  bool IsConfirmed(GOPage& page, const GRect& box, const Measurement& coarse);
  void ReportAreas(GOPage& page, const GRect& box, Measurement& found);

  static inline const GText kName{473588, "Check ink coverage (total page check)"};
  static inline const GText kFinding{
      4310680, "Total ink coverage is %Comparator% %ReferenceInkCoverage%%% %[]SeverityHighlighting%"};
  static inline const GText kFailure{4310681, "Check ink coverage failed: %Reason%"};

  std::int32_t reference_;
  std::int32_t operator_;  // of GComparatorBase
  double windowSide_;
  std::int32_t box_;  // a GOPage::PageBoxType
  GOVWork<Areas> areas_;
};
