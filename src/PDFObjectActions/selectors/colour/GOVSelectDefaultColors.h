#pragma once

#include <unordered_map>

#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"
#include "PDFObjectToolsLayer/standards/GOOutputIntentRules.h"
#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"
#include "pdf-core/objects/GAObject.h"

class GOContainer;

// Selects what paints with a Default colour space. For a standard it selects instead the pages, forms, tiling patterns
// and Type 3 fonts that use a device space which does not go with the output intent.
class GOVSelectDefaultColors final : public GOVClass<GOVSelectDefaultColors, GOVDefaultSelect> {
 public:
  GOVSelectDefaultColors();
  explicit GOVSelectDefaultColors(GOPDFXSupport::StandardCode standard);

  bool JudgesOutputIntent() const { return forStandard_; }
  // Both tell of the document that SelectDocument was shown last.
  GOPDFXSupport::OutputColorSpace GetOutputIntentKind() const { return work_->intent; }
  GODeviceFamilies FindForbiddenFamilies(GOContainer& container) const;

  void EndRun() override { work_.Reset(); }
  bool SelectDocument(GODocument& document) override;
  bool SelectBeginPage(GOPage& page) override;
  bool SelectBeginForm(GOForm& form) override;
  bool SelectColorSpace(GOColorSpaceResource& space) override;
  bool SelectBeginType3Font(GOType3FontResource& font) override;
  bool SelectElement(GOElement& element) override;

 private:
  struct Work {
    GOPDFXSupport::OutputColorSpace intent = GOPDFXSupport::kNoOutput;
    std::unordered_map<GAObject, bool> forms;
  };

  void Fields(GOVFields& f) override;
  GODeviceFamilies GetForbiddenFamilies() const;

  static inline const GText kName{492855, "Select default color spaces"};

  bool forStandard_ = false;
  GOPDFXSupport::StandardCode standard_ = GOPDFXSupport::kPDFX1a2001;
  GOVWork<Work> work_;
};
