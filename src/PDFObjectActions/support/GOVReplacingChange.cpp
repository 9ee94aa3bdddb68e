/*
 * Registers pairs of resources with the processing strategy and finds out, element by element,
 * whether one of them was taken. Replace only files the pair; the call for the element later takes
 * the strategy's restart request, and that picks Replaced or Kept. The request is consumed by
 * asking, so each element must ask just once.
 */
#include "PDFObjectActions/support/GOVReplacingChange.h"

#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/shadings/GOShading.h"

GOVEdit::Result GOVReplacingChange::CountIfReplaced(GOElement& element) {
  return GetProcessingStrategy().TakeRestartRequest() ? Replaced(element) : Kept(element);
}

GOVEdit::Result GOVReplacingChange::ChangePath(GOPath& path) { return CountIfReplaced(path); }
GOVEdit::Result GOVReplacingChange::ChangeText(GOText& text) { return CountIfReplaced(text); }
GOVEdit::Result GOVReplacingChange::ChangeShading(GOShading& shading) { return CountIfReplaced(shading); }
GOVEdit::Result GOVReplacingChange::ChangeImageInterface(GOImageInterface& image) {
  return CountIfReplaced(image.AsElement());
}

GOVEdit::Result GOVReplacingChange::Replace(const GOResource& old, const GOResource& replacement) {
  GetProcessingStrategy().AddReplacement(old, replacement, false);
  return kUnchanged;
}

void GOVReplacingChange::SetSides(GOVSide sides) {
  // Option B stands for fills and option C for strokes: kGOVFill alone sets B and clears C.
  GetProcessingStrategy().SetOptionB((sides & kGOVFill) != 0);
  GetProcessingStrategy().SetOptionC((sides & kGOVStroke) != 0);
}
