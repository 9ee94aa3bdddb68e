#include "PDFObjectActions/fixes/annotations/GOVChangeAnnotColors.h"

#include "PDFObjectActions/support/annotations/GOVAnnotationBorder.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/document/GODocument.h"

namespace {

// A frame without a colour is black.
bool IsBlackFrame(const GOColor& color) {
  return color.Equals(GOColor::Gray(0)) || color.Equals(GOColor::RGB(0, 0, 0)) ||
         color.Equals(GOColor::CMYK(0, 0, 0, 1));
}

bool ShowsItsColor(const GOAnnotation& annotation) {
  GOColor color;
  switch (annotation.GetKind()) {
    case GOAnnotation::kLink:
      return GOVAnnotationBorder(annotation).width > 0 && !(annotation.GetColor(color) && IsBlackFrame(color));
    case GOAnnotation::kPopup:
    case GOAnnotation::kWidget:
      return false;
    default:
      return !annotation.GetDictionary().Contains("AP"_name);
  }
}

}  // namespace

GOVChangeAnnotColors::GOVChangeAnnotColors()
    : GOVClass({.name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kAnnotations | GOVCertify::kColor,
                .kinds = GOVKinds::kAnnotation,
                .permissions = kGOMayAnnotate}) {}

void GOVChangeAnnotColors::VisitDocument(GODocument& document) {
  output_ = GOPDFXSupport::GetOutputIntentColorSpace(document, GOPDFXSupport::kPDFA1);
}

GOVChange::Result GOVChangeAnnotColors::ChangeAnnotation(GOAnnotation& annotation) {
  const GADict& entries = annotation.GetDictionary();
  const bool hasColor = entries.Contains("C"_name) || entries.Contains("IC"_name);
  if (!hasColor || output_ == GOPDFXSupport::kRGBOutput || ShowsItsColor(annotation)) return kUnchanged;
  entries.Remove("C"_name);
  entries.Remove("IC"_name);
  return Changed();
}
