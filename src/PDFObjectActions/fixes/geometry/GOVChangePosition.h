#pragma once

#include "BasicFrameworkCoreLayer/geometry/GPlacement.h"
#include "PDFObjectActions/fixes/geometry/GOVTransformObjects.h"
#include "PDFObjectLayer/page/GOPage.h"

// Moves all selected objects of a page together, until a point of the box around them lies on one of a page box.
class GOVChangeMove final : public GOVClass<GOVChangeMove, GOVTransformObjects> {
 public:
  explicit GOVChangeMove(std::int32_t objectsAnchor = GPositionSupport::kCentre,
                         std::int32_t boxAnchor = GPositionSupport::kCentre, std::int32_t box = GOPage::kCropBox,
                         bool usePageRotation = true);
  void ExpandInto(GOVisitorList& list) const override { ExpandForWholeForms(list); }
  void BeginPage(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  GMatrix FindCommonMatrix() override { return *move_; }
  bool TakesFrames() const override { return true; }

  static inline const GText kName{410650, "Move objects to corner"};
  static inline const GText kFinding{
      4309533, "Moved object's %ObjectsAnchorPoint% anchor point to %BoxType%'s %BoxsAnchorPoint% anchor point"};

  std::int32_t objectsAnchor_, boxAnchor_, box_;
  bool usePageRotation_;
  GOVWork<GMatrix> move_;  // of the current page
};

// Moves selected objects by a distance on the displayed page, or so that a point of each, or of the box around them
// all, comes to lie at a place that is measured from the lower left corner of a page box.
class GOVChangePosition final : public GOVClass<GOVChangePosition, GOVTransformObjects> {
 public:
  GOVChangePosition(std::int32_t corner, const GPoint& to, bool individual, GOPage::PageBoxType box = GOPage::kCropBox);
  explicit GOVChangePosition(const GPoint& by, GOPage::PageBoxType box = GOPage::kCropBox);
  // Whether "displayed" takes in the page's rotation and its user unit; at first both.
  void SetUsePageRotation(bool use);
  void SetUsePageScaling(bool use);

  GString GetDescription() const override;
  void ExpandInto(GOVisitorList& list) const override { ExpandForWholeForms(list); }
  void BeginPage(GOPage& page) override;

 private:
  GOVChangePosition(bool absolute, std::int32_t corner, bool individual, const GPoint& to, const GPoint& by,
                    GOPage::PageBoxType box);
  void Fields(GOVFields& f) override;
  void ReadOldForm(GOVFields& f);
  GMatrix FindMatrix(const GOContentObject&, const GRect& box) override;
  GMatrix FindCommonMatrix() override;
  bool TakesFrames() const override { return true; }
  GMatrix GetViewMatrix(const GOPage& page) const;
  GMatrix GetMoveTo(const GOPage& page, const GRect& box) const;

  bool absolute_;
  std::int32_t corner_;
  bool individual_;
  GPoint to_, by_;
  GOPage::PageBoxType box_;
  bool usePageRotation_ = true, usePageScaling_ = true;
  GOVWork<GMatrix> groupMove_;  // of the current page
};
