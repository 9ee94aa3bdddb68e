/*
 * Declares a selector without settings. Some kinds of content are selected by their mere presence,
 * the others only after a look at their paint, masks or font.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects what a PostScript device of level 2 can't print.
class GOVSelectPostScript3Objects final : public GOVClass<GOVSelectPostScript3Objects, GOVDefaultSelect> {
 public:
  GOVSelectPostScript3Objects()
      : GOVClass({.id = 4227, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}) {}
  bool SelectPSXObject(GOPSXObject&) override { return true; }
  bool SelectInlinePS(GOInlinePS&) override { return true; }
  bool SelectShading(GOShading&) override { return true; }
  bool SelectPath(GOPath& path) override;
  bool SelectText(GOText& text) override;
  // Looks at the font alone. SelectText calls it too, after its check of the paint.
  bool SelectTextBase(GOTextBase& text) override;
  bool SelectImage(GOImage& image) override;
};
