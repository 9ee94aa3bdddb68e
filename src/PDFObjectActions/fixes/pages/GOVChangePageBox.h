#pragma once

#include "PDFObjectActions/fixes/pages/GOVChangeTransformPage.h"

// Sets one box of each page by a rule, or to the largest or smallest size in the document; or removes it. The content
// may follow.
class GOVChangePageBox final : public GOVClass<GOVChangePageBox, GOVDefaultChange> {
 public:
  using Transform = GOVChangeTransformPage::Operation;
  enum Job : std::int32_t { kChangeBox, kToLargest, kToSmallest, kRemoveBox };
  // Of kChangeBox; with any other value the box is taken as it is.
  enum Rule : std::int32_t { kToRect = 1, kResize, kToOtherBox, kToSelection };

  // `keepConsistent`: the other boxes are brought into line. `ignoreUserUnit`: not on the page as displayed.
  GOVChangePageBox(GOPage::PageBoxType box, const GRect& rect, Transform transform = GOVChangeTransformPage::kNothing,
                   bool mirrorMargins = false, double precision = kUsualPrecision, bool addMissingBox = true,
                   bool keepConsistent = false, bool ignoreUserUnit = true);
  GOVChangePageBox(Job job, GOPage::PageBoxType box, Transform transform = GOVChangeTransformPage::kNothing,
                   double precision = kUsualPrecision, bool addMissingBox = true, bool ignoreUserUnit = true,
                   bool keepConsistent = false);

  void SetOnlyIfPagesDiffer() {
    onlyIfPagesDiffer_ = true;
    Ready();
  }

  // For items, whose checks see nothing but sizes: the box keeps the corner or the centre at which the content is to be
  // placed, so that nothing moves and the bleed stays on the page. A size that is shrunk to is placed in the centre.
  void SetOnlySize() {
    onlySize_ = true;
    Ready();
  }

  GString GetName() const override;
  GString GetDescription() const override;
  void ExpandInto(GOVisitorList& list) const override;
  // Measures all pages, whatever is selected.
  void VisitDocument(GODocument& document) override;
  Result ChangeBeginPage(GOPage& page) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  static constexpr double kUsualPrecision = 0.1;
  struct Sides {
    double left = 0, right = 0, top = 0, bottom = 0;
    GRect Around(const GRect& box) const { return {box.x0 - left, box.y0 - bottom, box.x1 + right, box.y1 + top}; }
  };
  struct Survey {
    GSize size;  // upright
    bool allSame = false;
  };

  void Fields(GOVFields& f) override;
  void ResizeFields(GOVFields& f);
  void FieldsChanged() override;
  bool ComparesPages() const { return job_ == kChangeBox ? onlyIfPagesDiffer_ : job_ != kRemoveBox; }
  void CreateMessages() override;
  bool IsByRule(Rule rule) const { return job_ == kChangeBox && rule_ == rule; }
  GOPage::BoxMode GetBoxMode() const { return ignoreUserUnit_ ? GOPage::kUserSpace : GOPage::kDisplaySpace; }
  GRect Resize(const GRect& current) const;
  void MoveBleed(GOPage& page, const GRect& from, const GRect& to) const;
  void KeepShown(GOPage& page, const GOVPageFrame& frame, GRect crop, const GRect& from, const GRect& to) const;
  GRect ShrinkWithBoxes(GOPage& page, const GRect& from, const GRect& to) const;
  void KeepWhole(GOPage& page, const GRect& fitted, const GRect& to) const;
  // Answers by what the content moved, in the space of the page. The marks of this frame stay where it is scaled.
  GMatrix PlaceContent(GOPage& page, const GRect& from, const GOVPageFrame* marked = nullptr) const;
  void SetWithContent(GOPage& page, const GOVPageFrame& frame, const GRect& from, const GRect& to,
                      bool makesBleed) const;
  GRect ApplyRule(GOPage& page, const GRect& current) const;
  GRect ComputeBox(GOPage& page, const GRect& current) const;
  void LogRequiredDimensions(const GRect& box);

  Job job_;
  GOPage::PageBoxType box_, otherBox_ = GOPage::kMediaBox;
  Rule rule_ = kToRect;
  GRect rect_;
  Sides resize_, around_;
  Transform transform_;
  double precision_;
  bool mirrorMargins_ = false, justClip_ = false, onlyIfPagesDiffer_ = false;
  bool addMissingBox_, ignoreUserUnit_, keepConsistent_;
  bool onlySize_ = false;  // not stored
  GOVWork<Survey> survey_;
};
