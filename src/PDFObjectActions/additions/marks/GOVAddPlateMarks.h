#pragma once

#include <memory>

#include "PDFObjectActions/additions/marks/GOColorMarksSupport.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectHitElement.h"
#include "PDFObjectActions/selectors/layers/GOVSelectOptionalContent.h"
#include "VisitorFrameworkLayer/kinds/GOVAdd.h"

// The base of additions that draw a mark for each plate that the selected objects of a page print on. What layers or
// clips hide prints on none, nor does a note that stays on the screen.
class GOVAddPlateMarks : public GOVDefaultAdd {
 public:
  void BeforePage() override;
  void VisitElement(GOElement& element) override;
  Result AddAtEndPage(GOPage& page, Added& added) override;

 protected:
  explicit GOVAddPlateMarks(const GOVIdentity& card);
  static constexpr GOObjectTypeSet kPrintedKinds =
      kDefaultKinds | (GOVKinds::kAllContents - GOVKinds::kSoftMaskContent);

  // False when it can't be done; the visitor has said why.
  virtual bool GetStyle(GOPage& page, GOColorMarksSupport::Style& style) = 0;
  virtual void ReportNoText() {}

  bool excludeProcess_ = false;
  bool excludeZero_ = true;  // plates on which there is no ink

 private:
  bool IsPrinted(GOElement& element);

  GOVWork<GOPlateNames> plates_;
  GOVSelectOptionalContent shown_{GOVSelectOptionalContent::kVisibleByDefault, GOVSelectOptionalContent::kPrinted};
  GOVSelectHitElement inWindow_{GRect(), false, false, false};
};

// Adds a row of patches beyond one side of a page box.
class GOVAddColorBar final : public GOVClass<GOVAddColorBar, GOVAddPlateMarks> {
 public:
  struct Settings {
    double patchSize = 12;
    GOPage::PageBoxType box = GOPage::kTrimBox;
    GPositionSupport::Alignment edge = GPositionSupport::kTop;
    double distance = 10;
    GTable<double> tints = {1.0};
    bool repeat = true;
  };

  GOVAddColorBar() : GOVAddColorBar(Settings()) {}
  explicit GOVAddColorBar(const Settings& settings, bool excludeProcess = false, bool excludeZero = true);
  bool CheckSettings(GString& message) const override;
  void ExpandInto(GOVisitorList& list) const override;

 private:
  void Fields(GOVFields& f) override;
  bool GetStyle(GOPage& page, GOColorMarksSupport::Style& style) override;

  static inline const GText kName{474360, "Add color bar"};
  static inline const GText kNoTints{474371, "Line %1: Tint values missing"};
  static inline const GText kFinding{4311173, "Added color bar"};

  Settings settings_;
};

// Writes the names of the plates beside a page box, in a font by name.
class GOVAddSeparationNames final : public GOVClass<GOVAddSeparationNames, GOVAddPlateMarks> {
 public:
  struct Settings {
    GOColorMarksSupport::Style::Layout layout = GOColorMarksSupport::Style::kReflow;  // not kRow
    double rotation = 0;
    GString fontName;
    double fontSize = 12;
    bool patches = false, namesInColor = true, outlinePatches = true;
    GPositionSupport::Placement placement = {GOPage::kTrimBox, GPositionSupport::kBottomLeft,
                                             GPositionSupport::kTopLeft, 10, -10};
  };

  GOVAddSeparationNames() : GOVAddSeparationNames(Settings()) {}
  explicit GOVAddSeparationNames(const Settings& settings, bool excludeProcess = false, bool excludeZero = true);
  bool CheckSettings(GString& message) const override;
  void ExpandInto(GOVisitorList& list) const override;
  void EndRun() override { texts_.Reset(); }

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  bool GetStyle(GOPage& page, GOColorMarksSupport::Style& style) override;
  void ReportNoText() override { Failure(kNoFont); }

  static inline const GText kName{474170, "Add separation names"};
  static inline const GText kNoFontChosen{474183, "Line %1: No font selected"};
  static inline const GText kFinding{4311170, "Added separation names"};
  static inline const GText kNoFont{4311171, "Add text failed: %FontName% not found or unusable"};

  Settings settings_;
  GOVWork<std::unique_ptr<GOVTextCreator>> texts_;
};
