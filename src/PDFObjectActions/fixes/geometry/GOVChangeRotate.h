/*
 * Declares four visitors that turn or stretch selected objects and leave it to GOVTransformObjects
 * to apply their matrices. Two of them add a given turn to what is there, so running them twice
 * turns twice as far. The other two measure the object first and supply what is missing, so a
 * second run finds nothing left to do.
 */
#pragma once

#include "BasicFrameworkCoreLayer/geometry/GPlacement.h"
#include "PDFObjectActions/fixes/geometry/GOVTransformObjects.h"
#include "PDFObjectLayer/page/GOPage.h"

// Turns each selected object about the centre of its own box; positive angles are counter-clockwise.
class GOVChangeRotate final : public GOVClass<GOVChangeRotate, GOVTransformObjects> {
 public:
  explicit GOVChangeRotate(double degrees = 90);
  void BeginPage(GOPage& page) override { KeepCrops(page); }

 private:
  void Fields(GOVFields& f) override { f("Angle", 1, degrees_); }
  void CreateMessages() override { Constant("RotationAngle", degrees_); }
  // The centre comes from the object's own box, so objects in a row turn on the spot and the row
  // stays where it is.
  GMatrix FindMatrix(const GOContentObject& object, const GRect& box) override;

  static inline const GText kName{471480, "Rotate object"};
  static inline const GText kDescription{471481, "Rotate object"};
  static inline const GText kFinding{4308124, "Rotated object"};
  static inline const GText kReadout{308124, "Rotated object"};

  double degrees_;
};

// Turns all selected objects of a page together about a point of a page box.
class GOVChangeRotateSelection final : public GOVClass<GOVChangeRotateSelection, GOVTransformObjects> {
 public:
  explicit GOVChangeRotateSelection(double degrees = 90, std::int32_t anchor = GPositionSupport::kCentre,
                                    std::int32_t box = GOPage::kCropBox, bool usePageRotation = true);
  void ExpandInto(GOVisitorList& list) const override { ExpandForWholeForms(list); }

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  // One matrix serves all objects, so their distances and their places relative to each other are
  // kept.
  GMatrix FindCommonMatrix() override;
  bool TakesFrames() const override { return true; }

  static inline const GText kName{410665, "Rotate objects as group"};
  static inline const GText kFinding{
      4309544, "Rotated selection around %AnchorPoint% anchor point of %BoxType% over an angle of %Angle% degrees"};

  double degrees_;
  // Both are plain numbers here; box_ is cast to GOPage::PageBoxType where the box is looked up.
  std::int32_t anchor_, box_;
  // If true, the point is taken from the box as displayed and the turn is carried back from there;
  // if false, both are found in user space.
  bool usePageRotation_;
};

// Turns paths, texts and inline images so that their x axis has this angle on the page as displayed.
class GOVChangeAngle final : public GOVClass<GOVChangeAngle, GOVTransformObjects> {
 public:
  // The angle is a goal, not an amount: with 90, an object at 30 degrees is turned by 60.
  explicit GOVChangeAngle(double degrees = 0);
  GString GetDescription() const override;
  // Paths and clips stay unchanged while only some of their sub-paths are selected.
  Result ChangePath(GOPath& path) override;
  Result ChangeClipPath(GOClipPath& path) override;
  Result ChangeXObject(GOXObject&) override { return kUnchanged; }
  Result ChangeShading(GOShading&) override { return kUnchanged; }

 private:
  void Fields(GOVFields& f) override { f(0, degrees_); }
  void CreateMessages() override { Constant("Angle", degrees_); }
  GMatrix FindMatrix(const GOContentObject& object, const GRect& box) override;

  static inline const GText kName{494075, "Change angle"};
  // GetDescription fills %1 by position, while %Angle% below is filled by the name given in
  // CreateMessages.
  static inline const GText kDescription{494076, "Change angle to %1"};
  static inline const GText kFinding{4311145, "Changed angle to %Angle% degrees"};

  double degrees_;
};

// Scales them along their y axis until that scale stands in this ratio to the one along their x axis.
class GOVChangeAspectRatio final : public GOVClass<GOVChangeAspectRatio, GOVTransformObjects> {
 public:
  explicit GOVChangeAspectRatio(double ratio = 1);
  void SetRatio(double ratio);
  GString GetDescription() const override;
  Result ChangePath(GOPath& path) override;
  Result ChangeClipPath(GOClipPath& path) override;
  Result ChangeXObject(GOXObject&) override { return kUnchanged; }
  Result ChangeShading(GOShading&) override { return kUnchanged; }

 private:
  void Fields(GOVFields& f) override { f(0, ratio_); }
  void CreateMessages() override { Constant("Ratio", ratio_); }
  // Gives a default matrix if the ratio is already met or the object's matrix isn't usable.
  GMatrix FindMatrix(const GOContentObject& object, const GRect& box) override;

  static inline const GText kName{494070, "Change aspect ratio"};
  static inline const GText kDescription{494071, "Change aspect ratio to %1"};
  static inline const GText kFinding{4311245, "Changed aspect ratio to %Ratio%"};

  double ratio_;
};
