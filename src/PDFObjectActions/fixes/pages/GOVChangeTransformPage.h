#pragma once

#include <optional>

#include "BasicFrameworkCoreLayer/geometry/GPlacement.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

struct GOVPageFrame;

// Places, fits, moves, scales, flips or turns all that a page shows as one block. The boxes stay.
class GOVChangeTransformPage final : public GOVClass<GOVChangeTransformPage, GOVDefaultChange> {
 public:
  using Position = GPositionSupport::Position;
  enum Operation : std::int32_t {
    kNothing,
    kCentre,
    kToUpperLeft,
    kToUpperRight,
    kToLowerLeft,
    kToLowerRight,
    kShrinkToFit,
    kMove,
    kScaleToFit,
    kScale,
    kFlipHorizontally,
    kFlipVertically,
    kRotate
  };

  // `reference` is what is placed or fitted; for the empty one the content is measured.
  explicit GOVChangeTransformPage(Operation operation, Position corner = GPositionSupport::kCentre,
                                  const GRect& reference = {}, GOPage::PageBoxType box = GOPage::kMediaBox,
                                  bool usePageRotation = true);
  GOVChangeTransformPage(double scaleX, double scaleY, Position corner, GOPage::PageBoxType box, bool usePageRotation,
                         bool aboutAnchor);
  GOVChangeTransformPage(const GPoint& distance, bool usePageRotation);
  GOVChangeTransformPage(double degrees, Position corner, GOPage::PageBoxType box, bool usePageRotation);
  // Where an operation that only places puts the content; the centre for others.
  static Position GetAnchor(Operation operation);
  void SetReferenceRect(const GRect& reference);

  // For other fixes: files nothing. False when the page stays as it is.
  bool Transform(GOPage& page) const;
  // In the space of the page that it works in. The identity where there is nothing to do, or nothing to measure.
  GMatrix GetMatrix(GOPage& page) const;

  GString GetDescription() const override;
  bool CheckSettings(GString& message) const override;
  Result ChangeBeginPage(GOPage& page) override { return Changed(Transform(page)); }
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override;
  // Whether all goes along as it is, also what lies beyond the page.
  bool TakesWholeSheet() const;
  // Of a page that somebody cropped: what that took off neither counts as content nor is a place for it.
  std::optional<GOVPageFrame> FindCropped(GOPage& page) const;
  GMatrix GetMatrix(GOPage& page, const std::optional<GOVPageFrame>& cropped) const;
  // The content; within a frame, as far as that shows it.
  GRect GetReference(GOPage& page, const GOVPageFrame* frame = nullptr) const;
  // What is put in its place: the content, or where it has no room, such as the spread behind one of its halves, what
  // the page shows of it, which would else end beyond the page.
  GRect GetPlaced(GOPage& page, const GMatrix& scaling, const GRect& target) const;

  Operation operation_;
  GRect reference_;
  std::int32_t corner_;
  GOPage::PageBoxType box_;
  GPoint amount_;  // a distance, factors, or in x an angle
  bool aboutAnchor_ = false;
  double left_ = 0, right_ = 0, top_ = 0, bottom_ = 0;  // the top margin raises the lower edge, as stored lists expect
  bool usePageRotation_, visibleOnly_ = false, horizontally_ = true, vertically_ = true;
};
