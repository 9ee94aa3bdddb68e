/*
 * Builds a scaling that leaves one anchor position of the chosen box where it is, and applies it
 * to the boxes of the page. With usePageRotation_ the box is read and the anchor picked in display
 * space, and the matrix is converted to the space of the page before it is applied.
 */
#include "BasicFrameworkCoreLayer/geometry/GPlacement.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Scales all boxes of a page about a position of one of them. The content stays.
class GOVChangeTransformPageBox final : public GOVClass<GOVChangeTransformPageBox, GOVDefaultChange> {
 public:
  GOVChangeTransformPageBox()
      : GOVClass({.id = 4702,
                  .name = kName,
                  .finding = kFinding,
                  .certify = GOVCertify::kPageBoxes,
                  .kinds = GOVKinds::kPage}) {
    Ready();
  }

  Result ChangeBeginPage(GOPage& page) override {
    const GMatrix scaling = GMatrix::Scaling(scaleX_, scaleY_);
    const GRect box = GOVGetShownBox(page, box_, true, usePageRotation_ ? GOPage::kDisplaySpace : GOPage::kUserSpace);
    // With a factor of 2 about the left side, a box from x = 10 to 110 becomes one from 10 to 210.
    const GMatrix matrix = GMatrixKeepAnchor(scaling, box, corner_);
    if (scaling.IsIdentity() || !GOVTransformPage::IsUsable(matrix)) return kUnchanged;
    page.TransformBoxes(usePageRotation_ ? GOVTransformPage::FromDisplay(page, matrix) : matrix, false);
    return Changed();
  }

 private:
  void Fields(GOVFields& f) override {
    // A list without the last tag works in user space, unlike a new instance.
    if (f.IsReading()) scaleX_ = scaleY_ = 0, usePageRotation_ = false;
    f("PageBoxType", 1, box_);
    f("ReferenceCorner", 2, corner_);
    f("ScaleX", 3, scaleX_);
    f("ScaleY", 4, scaleY_);
    f("UsePageRotation", 5, usePageRotation_);
  }

  static inline const GText kName{473410, "Scale page boxes"};
  static inline const GText kFinding{4310560, "Scaled page boxes"};

  double scaleX_ = 1, scaleY_ = 1;
  std::uint32_t corner_ = GPositionSupport::kBottomLeft;
  GOPage::PageBoxType box_ = GOPage::kMediaBox;
  bool usePageRotation_ = true;
};

const GOVRegistration<GOVChangeTransformPageBox> kRegisterChangeTransformPageBox;
