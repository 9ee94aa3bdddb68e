#pragma once

#include "PDFObjectActions/support/GOVPaints.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// The base of fixes that put one resource, mostly a colour space, in the place of another. The class writes
// ChangeColorSpace and calls Replace there; each selected element then takes the replacement by itself, and here it is
// counted as changed. The card's kinds must name the spaces that the fix wants to see.
class GOVReplacingChange : public GOVDefaultChange {
 public:
  Result ChangePath(GOPath& path) override;
  Result ChangeText(GOText& text) override;
  Result ChangeImageInterface(GOImageInterface& image) override;
  Result ChangeShading(GOShading& shading) override;

 protected:
  using GOVDefaultChange::GOVDefaultChange;

  // Always kUnchanged: nothing has changed until an element takes it.
  Result Replace(const GOResource& old, const GOResource& replacement);
  // Whose spaces are visited, at first both; those of images and shadings count as fills.
  void SetSides(GOVSide sides);
  // For an element that took a replacement; a finding with values is filed here.
  virtual Result Replaced(GOElement&) { return Changed(); }
  // For any other.
  virtual Result Kept(GOElement&) { return kUnchanged; }

 private:
  Result CountIfReplaced(GOElement& element);
};
