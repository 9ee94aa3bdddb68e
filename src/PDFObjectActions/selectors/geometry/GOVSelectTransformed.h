#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// The base of the selectors that judge elements, clip paths and clip texts by how their axes lie.
class GOVSelectTransformed : public GOVDefaultSelect {
 public:
  bool SelectElement(GOElement& element) override;
  bool SelectClipPath(GOClipPath& path) override;
  bool SelectClipText(GOClipText& text) override;

 protected:
  explicit GOVSelectTransformed(const GOVIdentity& card) : GOVDefaultSelect(card) {}
  virtual bool Judge(const GOContentObject& object) const = 0;
};

// Selects what is turned on the page by anything but quarter turns.
class GOVSelectRotated final : public GOVClass<GOVSelectRotated, GOVSelectTransformed> {
 public:
  // With `allowRotation` only what is off by no more than the angle, in degrees: that is seldom meant.
  explicit GOVSelectRotated(std::int32_t angle = 0, bool allowRotation = false);

 private:
  void Fields(GOVFields& f) override {
    f("Angle", 0, angle_);
    f("AllowRotation", 1, allowRotation_);
  }
  bool Judge(const GOContentObject& object) const override;

  std::int32_t angle_;
  bool allowRotation_;
};

// Selects objects whose axes are not at right angles on the page.
class GOVSelectSkewed final : public GOVClass<GOVSelectSkewed, GOVSelectTransformed> {
 public:
  GOVSelectSkewed() : GOVClass({.id = 4225, .certify = GOVCertify::kGeometry, .barrier = GOVBarrier::kShares}) {}

 private:
  bool Judge(const GOContentObject& object) const override;
};

// Selects what the page shows mirrored. Many programs draw groups upside down in forms that turn them back. Images with
// a plain side look the same in a mirror: Distiller writes the rules of PostScript files as single pixels upside down.
class GOVSelectFlipped final : public GOVClass<GOVSelectFlipped, GOVSelectTransformed> {
 public:
  GOVSelectFlipped() : GOVClass({.id = 4208, .certify = GOVCertify::kGeometry, .barrier = GOVBarrier::kShares}) {}
  bool SelectImage(GOImage& image) override;
  bool SelectInlineImage(GOInlineImage& image) override;

 private:
  bool SelectUnlessPlain(const GOImageInterface& image, GOElement& element);
  bool Judge(const GOContentObject& object) const override;
};
