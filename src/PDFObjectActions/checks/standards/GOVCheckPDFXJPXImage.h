/*
 * Pairs a check that tells what is wrong with a JPEG 2000 image with a selector that merely
 * answers whether anything is. Both keep to the same tests, so what a fix picks through the
 * selector is what the check reports.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Reports JPEG 2000 images whose channels, colour spaces or depth PDF/X does not allow.
class GOVCheckPDFXJPXImage final : public GOVClass<GOVCheckPDFXJPXImage, GOVDefaultCheck>,
                                   public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckPDFXJPXImage();
  void CheckImage(GOImage& image) override;

 private:
  static inline const GText kName{433210, "Check if JPEG2000 compressed images are PDF/X compliant"};
  // Each test has a text of its own that is passed to Finding(), because one image can fail
  // several at once; the constructor therefore sets no common finding.
  static inline const GText kChannels{4310235, "JPEG2000 compressed object has an invalid number of color channels"};
  static inline const GText kSpaces{4310236, "JPEG2000 compressed object has an invalid number of color spaces"};
  static inline const GText kCIEJab{4310237,
                                    "JPEG2000 compressed object uses an invalid enumerated color space ( CIEJab )"};
  static inline const GText kDepth{4310238, "JPEG2000 compressed object has invalid bit depth"};
};

// Selects the images that it reports, for fixes.
class GOVSelectForbiddenJPXImage final : public GOVClass<GOVSelectForbiddenJPXImage, GOVDefaultSelect> {
 public:
  GOVSelectForbiddenJPXImage()
      : GOVClass({.name = kName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}) {}
  // Images without JPEG 2000 data are not selected.
  bool SelectImage(GOImage& image) override;

 private:
  static inline const GText kName{473689, "Select JPEG2000 images that standards do not allow"};
};
