#pragma once

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "VisitorFrameworkLayer/kinds/GOVAdd.h"

// Paints a rectangle behind what is selected on a page, as large as that, or behind the whole page in the size of a
// page box.
class GOVAddBackground final : public GOVClass<GOVAddBackground, GOVDefaultAdd> {
 public:
  // Its numbers for page boxes are its own.
  enum BoxSize : std::int32_t { kSelection, kMediaBox, kCropBox, kTrimBox, kBleedBox, kArtBox };

  explicit GOVAddBackground(BoxSize size = kSelection, const GOColor& color = GOColor::Gray(1));
  void ExpandInto(GOVisitorList& list) const override;
  void EndRun() override { colorInDocument_.Reset(); }
  Result AddAtBeginPage(GOPage& page, Added& added) override;

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{410661, "Add background"};
  static inline const GText kFinding{4309545, "Added background"};

  BoxSize size_;
  GOColor color_;
  GOVWork<GOColor> colorInDocument_;  // made once, since that looks through all resources of the document
};
