#pragma once

#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Makes an image of at most 256 colours an Indexed one, where that takes fewer bits a pixel. JPEG images stay.
class GOVIndexImage final : public GOVClass<GOVIndexImage, GOVDefaultChange> {
 public:
  GOVIndexImage();

  // For other fixes too; whether it changed the image. It leaves stencils, images of more than 8 bits, and those with
  // a colour key, a "Matte" or an opacity channel in their data.
  static bool IndexImage(GOImageInterface& image);

  Result ChangeImageInterface(GOImageInterface& image) override;
  bool InterpretRecord(GrReportDataV1& data) override;
  void EndRun() override { images_.Reset(); }

 private:
  GOVWork<GOVImageMemo> images_;
};
