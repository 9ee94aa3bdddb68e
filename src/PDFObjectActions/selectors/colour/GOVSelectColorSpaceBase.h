#pragma once

#include "PDFObjectActions/support/GOVPaints.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

class GOTransparencyGroup;

// The base of selectors that put one question to the space of whatever is painted, and to the blending spaces of pages
// and forms. The class writes MatchesSpace.
class GOVSelectColorSpaceBase : public GOVDefaultSelect {
 public:
  virtual bool MatchesSpace(GOColorSpaceResource& space) = 0;

  bool SelectBeginPage(GOPage& page) override;
  bool SelectBeginForm(GOForm& form) override;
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
  bool SelectGroup(GOTransparencyGroup& group);
  bool SelectPaints(GOElement& element, GOVSide sides);

  bool fill_, stroke_;
};
