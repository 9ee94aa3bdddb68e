#pragma once

#include <memory>

#include "PDFObjectActions/selectors/colour/GOVSelectDefaultColors.h"
#include "PDFObjectActions/support/GOVForwardToSelector.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"

// Reports what paints with a Default colour space. For a standard it reports instead the pages, forms, tiling patterns
// and Type 3 fonts that use a device space which does not go with the output intent.
class GOVCheckDefaultColors final
    : public GOVClass<GOVCheckDefaultColors, GOVForwardToSelector<GOVSelectDefaultColors>>,
      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckDefaultColors();
  explicit GOVCheckDefaultColors(GOPDFXSupport::StandardCode standard);

  bool InterpretRecord(GrReportDataV1& data) override;
  // Whether the document is selected or not.
  void VisitDocument(GODocument& document) override { GetOwnSelector().SelectDocument(document); }
  void CheckElement(GOElement&) override { Finding(); }
  void CheckBeginPage(GOPage& page) override;
  void CheckBeginForm(GOForm& form) override;
  void CheckBeginType3Font(GOType3FontResource& font) override;
  void CheckColorSpace(GOColorSpaceResource& space) override;

 private:
  explicit GOVCheckDefaultColors(std::unique_ptr<GOVSelectDefaultColors> selector);
  void FieldsChanged() override;
  void CheckContainer(GOContainer& container);
};
