/*
 * Gives the strokes of paths and texts the wanted width as seen on the page. Both hooks lead to
 * one template, which divides the wanted width by the scale at the element and stores the quotient
 * as its line width. Elements without a stroke, or whose width already fits, stay untouched.
 */
#include "PDFObjectActions/fixes/paths/GOVChangeLineWidth.h"

#include <algorithm>

#include "PDFObjectActions/selectors/paths/GOVSelectLineWidth.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "VisitorFrameworkLayer/base/GOVComparator.h"

GOVChangeLineWidth::GOVChangeLineWidth(double width)
    : GOVClass({.id = 1010,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kGeometry,
                .kinds = GOVKinds::kAllContents}),
      width_(width) {
  Ready();
}

template <class Element>
GOVChangeLineWidth::Result GOVChangeLineWidth::Change(Element& element) {
  // Under a matrix without scale the width would have to be infinite.
  const double scale = GOVSelectLineWidth::GetVisualWidth(element, 1);
  if (!element.IsStroked() || scale == 0) return kUnchanged;
  // The scale is the visual width of a pen of 1. With a wanted width of 10 and a scale of 2 the
  // element gets 5.
  const double before = element.GetLineWidth(), after = width_ / scale;
  const GOVComparator differs(GComparatorBase::NotEqual, GOVRoundingRules::kLineWidth, GOVRoundingRules::Exact);
  if (!differs.Compare(after, before)) return kUnchanged;
  const auto isGlyph = [](const GOContent* content) { return content->IsKind(GOObjectKind::kType3GlyphContent); };
  // Asked after the comparison, so a glyph whose strokes already fit reports no failure. The whole
  // stack is searched, which also finds a form drawn inside a glyph.
  if (std::ranges::any_of(GOContextStack::GetContents(), isGlyph)) {
    Failure(kInGlyph);
    return kUnchanged;
  }
  element.SetLineWidth(after);
  Finding()
      .Value("VisualLineWeightBefore", GOVValue::Length(before * scale))
      .Value("VisualLineWeightAfter", GOVValue::Length(width_));
  return kChanged;
}

GOVChangeLineWidth::Result GOVChangeLineWidth::ChangePath(GOPath& path) { return Change(path); }
GOVChangeLineWidth::Result GOVChangeLineWidth::ChangeText(GOText& text) { return Change(text); }

const GOVRegistration<GOVChangeLineWidth> kRegisterChangeLineWidth;
