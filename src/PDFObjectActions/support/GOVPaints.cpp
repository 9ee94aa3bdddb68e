/*
 * Sorts an element once, at construction, into at most one of three pointers, and answers each
 * later question about fill and stroke by asking which pointer is set. Reading runs from GetSides,
 * which tells what is painted, to GetColor and GetSpace, which rely on it or on the same text
 * paint. The setters go straight to the element and don't ask whether the side is painted.
 * Overprint and alpha bypass the pointers, since they come from the element itself.
 */
#include "PDFObjectActions/support/GOVPaints.h"

#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/elements/GOTextPaint.h"

GOVPaints::GOVPaints(GOElement& element) : element_(element) {
  // The type mask alone vouches for the static casts. Shadings, forms and whatever else matches no
  // branch leave all three pointers null, which the other methods take as "no colour".
  const GOObjectTypeSet& kinds = element.GetTypeMask();
  if (kinds.Contains(GOObjectKind::kPath)) {
    path_ = static_cast<GOPath*>(&element);
  } else if (kinds.Contains(GOObjectKind::kText)) {
    text_ = static_cast<GOText*>(&element);
  } else if (kinds.Contains(GOObjectKind::kImage)) {
    image_ = static_cast<GOImage*>(&element);
  } else if (kinds.Contains(GOObjectKind::kInlineImage)) {
    image_ = static_cast<GOInlineImage*>(&element);
  }
}

bool GOVPaints::IsMask() const { return image_ && image_->IsImageMask(); }

GOVSide GOVPaints::GetSides() const {
  if (path_) return GOVSidesOf(path_->IsFilled(), path_->IsStroked());
  if (!text_) return GOVSidesOf(IsMask(), false);
  // Lines in glyphs may take their colour from a text that is only filled.
  const GOTextPaint paint(*text_);
  return GOVSidesOf(text_->IsFilled() || paint.isFilled, text_->IsStroked() || paint.isStroked);
}

// A colour counts where it prints: not that of a text whose glyphs bring their own, nor one that stands in for the
// colour of the text or the fill around.
const GOColor& GOVPaints::GetColor(GOVSide side) const {
  // Static because a reference is returned: the empty colour has to outlive the call.
  static const GOColor kNoColor;
  const bool isStroke = side == kGOVStroke;
  if (text_) {
    const GOTextPaint paint(*text_);
    if ((isStroke ? text_->IsStroked() && !paint.isStroked : text_->IsFilled() && !paint.isFilled)) return kNoColor;
  }
  const GOColor& color = path_                   ? (isStroke ? path_->GetStrokeColor() : path_->GetFillColor())
                         : text_                 ? (isStroke ? text_->GetStrokeColor() : text_->GetFillColor())
                         : !isStroke && IsMask() ? image_->GetMaskColor()
                                                 : kNoColor;
  return GOIsBorrowedColor(color, !isStroke) ? kNoColor : color;
}

void GOVPaints::SetColor(GOVSide side, const GOColor& color) const {
  // Here the side is a set of bits, so kGOVBothSides writes both colours. The getters compare with
  // kGOVStroke instead and take any other value as the fill.
  if (side & kGOVFill) {
    if (path_) path_->SetFillColor(color);
    if (text_) text_->SetFillColor(color);
    if (IsMask()) image_->SetMaskColor(color);
  }
  if (side & kGOVStroke) {
    if (path_) path_->SetStrokeColor(color);
    if (text_) text_->SetStrokeColor(color);
  }
}

GOColorSpaceRef GOVPaints::GetSpace(GOVSide side) const {
  if (path_ || text_ || IsMask()) return HasColor(side) ? GetColor(side).GetColorSpace() : GOColorSpaceRef();
  // An image or a shading answers for the fill alone; otherwise AnySpace, which asks for both
  // sides in turn, would meet its space twice.
  if (side == kGOVStroke) return {};
  if (image_) return image_->GetColorSpace();
  return element_.IsKind(GOObjectKind::kShading) ? static_cast<GOShading&>(element_).GetColorSpace()
                                                 : GOColorSpaceRef();
}

bool GOVPaints::GetOverprint(GOVSide side) const {
  using State = GOTransparencyState;
  return side == kGOVStroke ? GOFindStateOf(element_, State::kStrokeOverprint).GetStrokeOverprint()
                            : GOFindStateOf(element_, State::kFillOverprint).GetFillOverprint();
}

void GOVPaints::SetOverprint(GOVSide side, bool overprint) const {
  if (side & kGOVFill) element_.SetFillOverprint(overprint);
  if (side & kGOVStroke) element_.SetStrokeOverprint(overprint);
}

double GOVPaints::GetAlpha(GOVSide side) const {
  return side == kGOVStroke ? element_.GetStrokeAlpha() : element_.GetFillAlpha();
}
