/*
 * Replaces the solid colours of elements with a gradient that runs from a colour to white across
 * the width that the selected elements of a content cover together. The first solid colour met in
 * a content builds a ShadingInfo, which scans all of that content once for the width and the
 * common colours. ChangeElement then takes the shading for fill or stroke from it. The scan has to
 * finish before the first colour is exchanged, because afterwards some of the solid colours it
 * looks for are gone.
 */
#include <algorithm>
#include <map>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVColorTexts.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

namespace {

bool IsPattern(const GOColor& color) { return !color.GetColorSpace()->IsNonPattern(); }

// The solid colours of the selected objects of one content, and how far those reach from left to right as it is seen.
class ShadingInfo {
 public:
  explicit ShadingInfo(const GOContent& content) {
    if (const auto* page = dynamic_cast<const GOPage*>(content.GetOwner())) {
      degrees_ = page->GetRotation() % 360;
      box_ = GOVGetShownBox(*page, GOPage::kCropBox, true).Transform(GMatrix::Rotation(-degrees_));
    } else if (const auto* form = dynamic_cast<const GOForm*>(content.GetOwner())) {
      box_ = form->GetBBox();
    }
    // Starts as an inverted range that the first element always narrows to itself. With a box from
    // 0 to 600 it begins as 600 and 0; elements at 100 to 200 and 150 to 400 make it 100 to 200,
    // then 100 to 400.
    left_ = box_.x1, right_ = box_.x0;
    for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
      auto* const element = dynamic_cast<GOElement*>(&content.GetObjectAt(i));
      if (element && element->IsSelected()) Add(*element);
    }
  }

  // From the common colour, or else from black, to white. Null when the objects all lie outside.
  const GOColorSpaceRef& GetShading(GOVSide side) {
    Paint& paint = side == kGOVFill ? fill_ : stroke_;
    // A range that is still inverted means that no element counted, so the shading stays null and
    // the colours stay solid.
    if (paint.shading || right_ < left_) return paint.shading;
    const double middle = (box_.y0 + box_.y1) / 2;
    // The range was measured in the turned frame, so both end points are rotated back into the
    // coordinates of the content.
    const GMatrix back = GMatrix::Rotation(degrees_);
    const auto make = [&](const GOColor& color) {
      return GOObjectFactory::GetInstance()->CreateColorToWhiteShading(
          GOContextStack::GetCurrentDocument()->GetGADocRef(), GPoint{left_, middle}.Transform(back),
          GPoint{right_, middle}.Transform(back), color);
    };
    if (paint.common.GetValue()) paint.shading = make(paint.common);
    // Reached without a shading both when the side has no common colour value and when none could
    // be made from that colour.
    if (!paint.shading) paint.shading = make(GOColor::Gray(0));
    return paint.shading;
  }

 private:
  struct Paint {
    GOColor common;
    GOColorSpaceRef shading;
  };

  void Add(GOElement& element) {
    bool counts = false;
    GOVPaints(element).ForEachColor([&](const GOColor& color, GOVSide side) {
      if (IsPattern(color)) return;
      counts = true;
      GOColor& common = (side == kGOVFill ? fill_ : stroke_).common;
      // The first colour is taken as it is and equal ones keep it, while a different one turns it
      // to black: red, red, blue ends as black.
      common = !common.HasColorSpace() || common.Equals(color) ? color : GOColor::Gray(0);
    });
    // An element painted only with patterns must not widen the gradient.
    if (!counts) return;
    double left = box_.x0, right = box_.x1;
    const auto narrow = [&](GRect bounds) {
      if (degrees_ != 0) bounds.Transform(GMatrix::Rotation(-degrees_));
      left = std::max(left, bounds.x0), right = std::min(right, bounds.x1);
    };
    narrow(element.GetBoundingBox(kGOContentSpace));
    if (element.GetClipping()) narrow(element.GetClipping()->GetBounds(kGOContentSpace));
    // In a box from 0 to 600, an element from -50 to 200 clipped to 20 to 300 adds 20 to 200. One
    // outside the box or its clipping has left above right and adds nothing.
    if (left <= right) left_ = std::min(left_, left), right_ = std::max(right_, right);
  }

  std::int32_t degrees_ = 0;
  GRect box_;
  double left_, right_;
  Paint fill_, stroke_;
};

// Paints the solid objects of each page and each form with one gradient that runs across them all.
class GOVChangeConvertToShading final : public GOVClass<GOVChangeConvertToShading, GOVDefaultChange> {
 public:
  explicit GOVChangeConvertToShading(GOVSide sides = kGOVBothSides)
      : GOVClass({.id = 4791,
                  .name = kName,
                  .finding = kFinding,
                  .certify = GOVCertify::kColor,
                  .kinds = GOVKinds::kPageAndFormContents}),
        sides_(sides) {}

  bool CheckSettings(GString& message) const override {
    if (sides_ == kGOVNoSide) message = GOVColorText::kNoSideSelected.ToString();
    return sides_ != kGOVNoSide;
  }

  void AfterPage() override { contents_.Reset(); }

  Result ChangeElement(GOElement& element) override {
    const GOContent& content = *GOContextStack::GetCurrentContent();
    const auto paint = [&](GOColor& color, GOVSide side) {
      if (IsPattern(color)) return false;
      // Only the first call for a content number constructs the ShadingInfo; later elements and
      // the other side find the same one.
      const GOColorSpaceRef shading =
          contents_->try_emplace(content.GetCreationNumber(), content).first->second.GetShading(side);
      if (shading) color = GOColor(shading);
      return static_cast<bool>(shading);
    };
    return Changed(GOVChangeOwnColors(element, paint, sides_));
  }

 private:
  static inline const GText kName{474000, "Convert color to shading color space"};
  static inline const GText kFinding{4311070, "Converted solid color to shading"};

  GOVSide sides_;
  GOVWork<std::map<std::uint32_t, ShadingInfo>> contents_;  // by their numbers; each is looked at before it changes
};

const GOVRegistration<GOVChangeConvertToShading> kRegisterChangeConvertToShading;

}  // namespace
