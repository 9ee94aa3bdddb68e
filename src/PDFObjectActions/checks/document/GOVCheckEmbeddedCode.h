/*
 * Declares four checks that differ in where they look and in their texts, with the search itself
 * left to GOVFindSelected and a selector. The places given to that template go together with the
 * kinds named in each constructor, so a change to one calls for a change to the other. None of
 * them has stored fields of its own.
 */
#pragma once

#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports PostScript in contents.
class GOVCheckPS final : public GOVClass<GOVCheckPS, GOVFindSelected<GOVAt::kContentElement>>,
                         public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // Sets the selector itself, as there are no fields from which it would have to be built again.
  GOVCheckPS();

 private:
  static inline const GText kName{410505, "Check for embedded PostScript fragments"};
  static inline const GText kFinding{4301050, "Document contains embedded PostScript fragments"};
  static inline const GText kReadout{301050, "Document contains embedded PostScript fragments"};
};

// Reports parts of contents that mean nothing.
class GOVCheckUnknown final : public GOVClass<GOVCheckUnknown, GOVFindSelected<GOVAt::kContentElement>>,
                              public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckUnknown();

 private:
  // Needed only here, as this readout has a placeholder for the pages; the other three checks pass
  // on theirs unchanged.
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{492885, "Check for unknown objects"};
  static inline const GText kFinding{4308526, "Page contains unknown objects"};
  // Unlike the finding, which speaks of one page, this names all pages of an old entry at once.
  static inline const GText kReadout{308526, "Page(s) %1 contain(s) unknown objects"};
  static constexpr std::int32_t kOldPagesTag = 21;
};

// Reports what a PostScript device of level 2 can't print.
class GOVCheckDocNeedsPostScript3 final
    : public GOVClass<GOVCheckDocNeedsPostScript3, GOVFindSelected<GOVAt::kContentElement | GOVAt::kClip>> {
 public:
  // The only check of the four that is not also a partial PDF/X check.
  GOVCheckDocNeedsPostScript3();

 private:
  static inline const GText kName{492775, "Check if document requires PostScript LanguageLevel 3"};
  // Has the same words as the readout but a number of its own, so both must be changed together.
  static inline const GText kFinding{
      4308501, "PostScript LanguageLevel 3 is required for high-quality output on a PostScript device."};
  static inline const GText kReadout{
      308501, "PostScript LanguageLevel 3 is required for high-quality output on a PostScript device."};
};

// Reports scripts of the document, its pages and its annotations.
class GOVCheckJavascript final
    : public GOVClass<GOVCheckJavascript, GOVFindSelected<GOVAt::kDocument | GOVAt::kPage | GOVAt::kAnnotation>>,
      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckJavascript();

 private:
  static inline const GText kName{492870, "Check for Javascript"};
  // Speaks of the document even if the script was found on a page or an annotation.
  static inline const GText kFinding{4308522, "Document contains JavaScript"};
  static inline const GText kReadout{308522, "Document contains JavaScript"};
};
