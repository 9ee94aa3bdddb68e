#pragma once

#include "PDFObjectActions/support/GOVPaints.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// The base of selectors that put one question to the space of whatever is painted, and to the blending spaces of
// transparency groups. The class writes MatchesSpace.
class GOVSelectColorSpaceBase : public GOVDefaultSelect {
 public:
  virtual bool MatchesSpace(GOColorSpaceResource& space) = 0;

  bool SelectTransparencyGroup(GOTransparencyGroup& group) override;
  bool SelectPath(GOPath& path) override;
  bool SelectText(GOText& text) override;
  bool SelectImageInterface(GOImageInterface& image) override;
  bool SelectShading(GOShading& shading) override;

 protected:
  // The two switches concern only paths and texts.
  GOVSelectColorSpaceBase(const GOVIdentity& card, bool fill, bool stroke)
      : GOVDefaultSelect(card), fill_(fill), stroke_(stroke) {}
  void Fields(GOVFields& f) override;

 private:
  bool SelectPaints(GOElement& element, GOVSide sides);

  bool fill_, stroke_;
};
