/*
 * Declares three changes that each hold one wanted value. Fields reads and writes that value,
 * CreateMessages hands it to the messages as a constant, and the Change methods compare it with
 * what an element has before they set it. The default arguments let each class be made without
 * any.
 */
#pragma once

#include "PDFObjectLayer/state/GOLineState.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Sets how far curves may be from what is drawn in their place.
class GOVChangeFlatness final : public GOVClass<GOVChangeFlatness, GOVDefaultChange> {
 public:
  explicit GOVChangeFlatness(double flatness = 1);
  // The description is formatted from the present value at each call, so it follows a value that
  // was read in later.
  GString GetDescription() const override { return kDescription.Format(GString::GStringFromDouble(flatness_, 2)); }
  Result ChangePath(GOPath& path) override;
  Result ChangeText(GOText& text) override;

 private:
  void Fields(GOVFields& f) override { f("Flatness", 1, flatness_); }
  // Brings flatness_ into the range from 0 to 100.
  void FieldsChanged() override;
  void CreateMessages() override { Constant("RequiredFlatness", flatness_); }
  // Shared by paths and text; defined in the .cpp, where both uses are, so it cannot be used from
  // elsewhere.
  template <class Element>
  Result Change(Element& element);

  static inline const GText kName{400160, "Change flatness"};
  static inline const GText kDescription{400161, "Change flatness to %1"};
  static inline const GText kFinding{4308136, "Changed flatness"};
  static inline const GText kReadout{308136, "Changed flatness"};

  double flatness_;
};

// Sets how far the colours of shadings may be off, for elements and in the patterns that they are painted with.
class GOVChangeSmoothness final : public GOVClass<GOVChangeSmoothness, GOVDefaultChange> {
 public:
  explicit GOVChangeSmoothness(double smoothness = 0);
  GString GetDescription() const override { return kDescription.Format(GString::GStringFromDouble(smoothness_, 4)); }
  Result ChangeElement(GOElement& element) override;
  // Returns kUnchanged even when it queues a new pattern; ChangeElement does the reporting.
  Result ChangeColorSpace(GOColorSpaceResource& space) override;

 private:
  void Fields(GOVFields& f) override { f("Smoothness", 1, smoothness_); }
  void CreateMessages() override { Constant("RequiredSmoothness", smoothness_); }
  // Compares with a small tolerance and is used for elements and patterns alike, so both follow
  // the same measure.
  bool IsWanted(double smoothness) const;

  static inline const GText kName{410065, "Change smoothness"};
  static inline const GText kDescription{410066, "Change smoothness to %1"};
  static inline const GText kFinding{4308141, "Changed smoothness"};
  static inline const GText kReadout{308141, "Changed smoothness"};

  double smoothness_;
};

// Switches the adjustment of thin strokes to the device's pixels.
class GOVChangeStrokeAdjustment final : public GOVClass<GOVChangeStrokeAdjustment, GOVDefaultChange> {
 public:
  explicit GOVChangeStrokeAdjustment(GOStrokeAdjustment adjustment = kGOAdjustmentOn);
  // adjustment_ is the index here, which is why Fields lets only known values in.
  GString GetDescription() const override { return kDescription.Format(kLabels[adjustment_]); }
  Result ChangePath(GOPath& path) override;
  Result ChangeText(GOText& text) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  template <class Element>
  Result Change(Element& element);

  static inline const GText kName{410070, "Change stroke adjustment"};
  static inline const GText kDescription{410071, "Change stroke adjustment to %1"};
  // The order must match the values of GOStrokeAdjustment, as with the stored words in the .cpp.
  static inline const GText kLabels[] = {{470702, "Off"}, {470703, "Default"}, {470701, "On"}};
  static inline const GText kFinding{4308142, "Changed stroke adjustment"};
  static inline const GText kReadout{308142, "Changed stroke adjustment"};
  // These two fill the constant of the messages, while kLabels serves the description.
  static inline const GText kOn{4301147, "On"};
  static inline const GText kOff{4301148, "Off"};

  GOStrokeAdjustment adjustment_;
};
