/*
 * Removes the C and IC entries of annotations whose look doesn't depend on them, unless the output
 * intent is for RGB. VisitDocument has to run before the annotations of a document, since it finds
 * the output space that they are judged by.
 */
#include "PDFObjectActions/fixes/annotations/GOVChangeAnnotColors.h"

#include "PDFObjectActions/support/annotations/GOVAnnotationBorder.h"
#include "PDFObjectActions/support/annotations/GOVDrawnByViewers.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/objects/GAStream.h"

namespace {

// An array of no numbers, which is not the same as no array: that frame isn't seen.
bool HasClearFrame(const GOAnnotation& link) {
  const GAObject color = link.GetDictionary().Get("C"_name);
  return color.Is(kGAArray) && GAArray::FromObject(color).GetCount() == 0;
}

// As one without a color is. The numbers tell it: with a Default space of the page they make another color.
bool HasBlackFrame(const GOAnnotation& link) {
  const GAObject color = link.GetDictionary().Get("C"_name);
  // A link without a usable C has a black frame by default.
  if (!color.Is(kGAArray)) return true;
  const GTable<double> numbers = GOReadNumbers(color);
  for (std::int32_t i = 0; i < numbers.GetCount(); ++i) {
    // The fourth number is the black of CMYK and has to be 1, the others 0. So [0], [0 0 0] and [0
    // 0 0 1] are black, and [0 0 0 0], which is white, isn't.
    if (numbers[i] != (i == 3 ? 1 : 0)) return false;
  }
  return !numbers.IsEmpty();
}

bool ShowsItsColor(const GOAnnotation& annotation) {
  switch (annotation.GetKind()) {
    case GOAnnotation::kLink:
      // The colour of a link is that of its frame, so it shows only where the frame has a width.
      return GOVAnnotationBorder(annotation).width > 0 && !HasClearFrame(annotation) && !HasBlackFrame(annotation);
    case GOAnnotation::kPopup:
    case GOAnnotation::kWidget:
      return false;
    default: {
      GAStream look;
      annotation.GetAppearanceStream(GOAnnotation::kNormal, {}, look);
      // Without an appearance viewers draw the annotation themselves, from its colours. Some
      // highlights they draw so even if there is one.
      return !annotation.GetDictionary().Contains("AP"_name) || GOVDoViewersDrawHighlight(annotation, look);
    }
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
  if (annotation.GetKind() == GOAnnotation::kLink && HasClearFrame(annotation)) {  // it would become black
    annotation.SetBorder({0, 0, 0, {}});
    // BS takes precedence over Border, so a width left there would bring the frame back.
    entries.Remove("BS"_name);
  }
  entries.Remove("C"_name);
  entries.Remove("IC"_name);
  return Changed();
}
