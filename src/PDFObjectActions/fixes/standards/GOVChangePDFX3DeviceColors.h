#pragma once

#include <array>
#include <map>
#include <memory>

#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectToolsLayer/standards/GOOutputIntentRules.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOVChangeDefaultColors;

// Gives pages, forms, Type 3 fonts, tiling patterns and appearances a Default space for each family of device colours
// that they use and the output intent is not for. For PDF/A-2 and PDF/X-4 groups that blend in such a family name the
// space itself.
class GOVChangePDFX3DeviceColors final : public GOVClass<GOVChangePDFX3DeviceColors, GOVDefaultChange> {
 public:
  // Spaces of any document; a family without one is left alone.
  explicit GOVChangePDFX3DeviceColors(const GOColorSpaceRef& gray = {}, const GOColorSpaceRef& rgb = {},
                                      const GOColorSpaceRef& cmyk = {},
                                      GOPDFXSupport::StandardCode standard = GOPDFXSupport::kPDFX1a2001);
  // Says so where a family needs one and has none. Not stored.
  void ExplainMissingSpaces() { explainsMissing_ = true; }
  void VisitDocument(GODocument& document) override;  // selected or not
  void EndRun() override { changes_.Reset(); }
  Result ChangeBeginPage(GOPage& page) override;
  Result ChangeAnnotation(GOAnnotation& annotation) override;  // for PDF/A
  Result ChangeBeginForm(GOForm& form) override;
  Result ChangeBeginType3Font(GOType3FontResource& font) override;
  Result ChangeColorSpace(GOColorSpaceResource& space) override;

 private:
  void Fields(GOVFields& f) override;
  Result Update(GOContainer& container);
  bool AddDefaultSpaces(GOContainer& container);
  bool NameDefaultSpaceInGroup(GOContainer& container);
  bool IsForOutput(std::int32_t components) const;

  static inline const GText kName{
      433156, "Add default color spaces for color spaces that are not compliant to the Output Intent"};
  static inline const GText kFinding{4308509, "Changed default color spaces"};

  static inline const GText kNoProfile{4311443, "No ICC profile is set for the default color space of %DeviceColor%"};

  bool explainsMissing_ = false;
  GOUniformSpaceRef gray_, rgb_, cmyk_;
  GOPDFXSupport::StandardCode standard_;
  GOPDFXSupport::OutputColorSpace output_ = GOPDFXSupport::kNoOutput;  // of the current document
  // By the spaces that each gives. To bring them into a document takes longer the more it holds, so they stay.
  GOVWork<std::map<std::array<const GOColorSpaceResource*, 3>, std::shared_ptr<GOVChangeDefaultColors>>> changes_;
};
