/*
 * Declares a selector that holds a mask of link types and compares each annotation with it.
 */
#pragma once

#include "PDFObjectLayer/annotations/GOAnnotationSubtypes.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects links whose action leaves the document.
class GOVSelectExtLinkAnnot final : public GOVClass<GOVSelectExtLinkAnnot, GOVAnnotationAnswer> {
 public:
  // The default mask joins all three types, so a link of any one of them fits.
  static constexpr std::int32_t kAllTypes = GOAnnotLink::kOtherDocument | GOAnnotLink::kLaunch | GOAnnotLink::kURI;

  // Bits of GOAnnotLink::ExternalLinkType.
  explicit GOVSelectExtLinkAnnot(std::int32_t types = kAllTypes);
  bool SelectAnnotation(GOAnnotation& annotation) override;

 private:
  // Stored as a plain number, so the bits of ExternalLinkType must keep their values for saved
  // settings to mean the same.
  void Fields(GOVFields& f) override { f("LinkAnnotationTypes", 1, types_); }

  static inline const GText kName{410575, "Select external hyperlink annotations"};

  std::int32_t types_;
};
