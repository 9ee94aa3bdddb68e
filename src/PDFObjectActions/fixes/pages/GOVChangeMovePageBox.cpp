/*
 * Reduces the three kinds of move to one shift, which ChangeBeginPage applies to the source box.
 * The box is read in display space or in user space, as useRotation_ says, and is brought back to
 * user space before it is stored. The tests that can end the work come before the one SetBox, so a
 * page that is refused keeps its boxes. The move type also picks the description and the finding,
 * whose placeholders take their values from CreateMessages.
 */
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/pages/GOVAnchorTexts.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Moves one box, and nothing else of the page: onto another box, to a point, or by a distance.
class GOVChangeMovePageBox final : public GOVClass<GOVChangeMovePageBox, GOVDefaultChange> {
 public:
  GOVChangeMovePageBox()
      : GOVClass({.id = 4729,
                  .name = kName,
                  .certify = GOVCertify::kGeometry | GOVCertify::kPageBoxes,
                  .kinds = GOVKinds::kPage}) {
    Ready();
  }

  GString GetDescription() const override {
    const auto length = [](double points) { return GString::FromLength(points, 4); };
    const GText box = GOVBoxTexts::Label(source_);
    if (type_ == kAlign) return kAlignDescription.Format(box, GOVAnchorWord(anchor_), GOVBoxTexts::Label(target_));
    if (type_ == kBy) return kByDescription.Format(box, length(distance_.x), length(distance_.y));
    // A type outside the enumeration, as a stored number might give, ends in the unformatted text
    // instead of in numbers that do not belong to it.
    return type_ == kTo ? kToDescription.Format(box, length(origin_.x), length(origin_.y)) : kToDescription.ToString();
  }

  Result ChangeBeginPage(GOPage& page) override {
    const GOPage::BoxMode mode = useRotation_ ? GOPage::kDisplaySpace : GOPage::kUserSpace;
    GRect box = page.GetBox(source_, false, mode);
    GPoint by = type_ == kBy ? distance_ : GPoint();
    // The point is where the lower left corner ends up: a box that starts at (10, 20) and is to
    // start at (0, 0) gets the shift (-10, -20).
    if (type_ == kTo) by = {origin_.x - box.x0, origin_.y - box.y0};
    if (type_ == kAlign) {
      // The same anchor is taken on both boxes, so their sizes need not match. Both are read in
      // the same mode, or the difference would mix two spaces.
      const GPoint from = GRectAnchorPoint(box, anchor_, 0),
                   to = GRectAnchorPoint(GOVGetShownBox(page, target_, false, mode), anchor_, 0);
      by = {to.x - from.x, to.y - from.y};
    }
    if (GOVBoxTests::IsInPlace(by.x, by.y)) return kUnchanged;
    if (type_ == kTo && source_ == GOPage::kMediaBox) {
      // However the page is turned, it is shown from this corner on.
      const double unit = useRotation_ ? page.GetUserUnit() : 1;
      // The box is read again in user space, and the shift, which was measured in display space,
      // is divided by the user unit: with a unit of 2, a shift of 72 moves the stored box by 36.
      box = page.GetBox(source_).Transform(GMatrix::Translation(by.x / unit, by.y / unit));
    } else {
      box.Transform(GMatrix::Translation(by.x, by.y));
      // The shift was made as the page is displayed, but boxes are stored in user space, so the
      // way back is the inverse of the default matrix.
      if (useRotation_) box.Transform(page.GetDefaultMatrix().GetInverse());
    }
    if (GOVIsBesideSheet(page, box)) {
      Failure(GOVBoxTexts::kFailed);
      return kUnchanged;
    }
    page.SetBox(source_, box, false);
    return Changed();
  }

 private:
  enum MoveType : std::int32_t { kAlign, kTo, kBy };

  void Fields(GOVFields& f) override {
    f("MoveType", 0, type_);
    f("SourceBox", 1, source_);
    f("TargetBox", 2, target_);
    f("AnchorPoint", 3, anchor_);
    f("NewOriginX", 4, origin_.x);
    f("NewOriginY", 5, origin_.y);
    f("UseRotation", 6, useRotation_);
    f("XTranslation", 7, distance_.x);
    f("YTranslation", 8, distance_.y);
  }
  void FieldsChanged() override { SetFinding(type_ == kTo ? kMovedTo : type_ == kBy ? kMovedBy : kAligned); }
  void CreateMessages() override {
    FailureMessage(GOVBoxTexts::kFailed).Constant("BoxType", GOVBoxTexts::Word(source_));
    Constant("BoxType", GOVBoxTexts::Word(source_));
    Constant("BoxTypeTarget", GOVBoxTexts::Word(target_));
    Constant("AnchorPoint", GOVAnchorWord(anchor_));
    Constant("PositionX", GOVValue::Length(origin_.x));
    Constant("PositionY", GOVValue::Length(origin_.y));
    Constant("UsePageRotation", useRotation_);
    Constant("TranslationX", GOVValue::Length(distance_.x));
    Constant("TranslationY", GOVValue::Length(distance_.y));
  }

  static inline const GText kName{473550, "Move page box"};
  static inline const GText kToDescription{473551, "Move lower left corner of %1 to (%2,%3)"};
  static inline const GText kAlignDescription{473552, "Move %1 to %2 of %3"};
  static inline const GText kByDescription{473560, "Move %1 by (%2,%3)"};
  static inline const GText kMovedTo{4310640, "Moved lower left corner of %BoxType% to (%PositionX%,%PositionY%)"};
  static inline const GText kAligned{4310641, "Moved %BoxType% to %AnchorPoint% of %BoxTypeTarget%"};
  static inline const GText kMovedBy{4310642, "Moved %BoxType% by (%TranslationX%,%TranslationY%)"};

  MoveType type_ = kAlign;
  GOPage::PageBoxType source_ = GOPage::kBleedBox, target_ = GOPage::kMediaBox;
  GPositionSupport::Position anchor_ = GPositionSupport::kBottomLeft;
  GPoint origin_, distance_;
  bool useRotation_ = true;
};

const GOVRegistration<GOVChangeMovePageBox> kRegisterChangeMovePageBox;
