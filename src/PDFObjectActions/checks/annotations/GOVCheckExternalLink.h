/*
 * Declares a check that gives a mask of link types to a selector and leaves the reporting to its
 * base, with no code of its own for an annotation.
 */
#pragma once

#include "PDFObjectActions/selectors/annotations/GOVSelectExtLinkAnnot.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports links whose action leaves the document.
class GOVCheckExternalLink final : public GOVClass<GOVCheckExternalLink, GOVFindSelected<GOVAt::kAnnotation>>,
                                   public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // Bits of GOAnnotLink::ExternalLinkType.
  explicit GOVCheckExternalLink(std::int32_t types = GOVSelectExtLinkAnnot::kAllTypes);

 private:
  void Fields(GOVFields& f) override { f("Types", 1, types_); }
  // Builds the selector anew from the mask, so that a changed types_ takes effect.
  void FieldsChanged() override { SetSelector(std::make_unique<GOVSelectExtLinkAnnot>(types_)); }

  static inline const GText kName{492700, "Check external hyperlink annotations"};
  static inline const GText kFinding{4308492, "External hyperlink is used"};
  // The words of kFinding under an id that is 4000000 lower.
  static inline const GText kReadout{308492, "External hyperlink is used"};

  std::int32_t types_;
};
