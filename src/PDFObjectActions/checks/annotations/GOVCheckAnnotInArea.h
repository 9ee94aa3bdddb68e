#pragma once

#include "PDFObjectActions/selectors/geometry/GOVSelectHitElement.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports annotations that lie in the part of the page that is printed.
class GOVCheckAnnotInArea final : public GOVClass<GOVCheckAnnotInArea, GOVDefaultCheck>,
                                  public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  enum Area : std::int32_t {
    kPrintable,  // the bleed box, else the trim box, else the art box
    kTrimOrArtBox,
  };

  explicit GOVCheckAnnotInArea(Area area = kPrintable);
  void CheckAnnotation(GOAnnotation& annotation) override;

  // Of the current page.
  bool IsInArea(GOAnnotation& annotation);

 private:
  static inline const GText kPrintableName{492940, "Check for annotations inside printable area"};
  static inline const GText kBoxName{492941, "Check for annotations inside art box or trim box"};
  static inline const GText kInPrintable{4310970, "Annotation of type %AnnotationType% lies in printable area"};
  static inline const GText kInBox{4309985, "Annotation lies inside %PageBox%"};
  static inline const GText kFormField{4310971, "Interactive Form Field"};
  static inline const GText kSignature{4310972, "Digital Signature"};

  GOPage::PageBoxType GetBox() const;

  Area area_;
  GOVSelectHitElement hit_{GRect(), false, false, true};
};
