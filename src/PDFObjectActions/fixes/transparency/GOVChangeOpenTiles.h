#pragma once

#include <memory>
#include <unordered_map>

#include "PDFObjectLayer/elements/GOFormResource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOImage;
class GOTilingColorSpace;

// Browsers also paint photos as such patterns. This is the one that shows in all of a box, in the content of the
// element; null where there is none.
std::unique_ptr<GOImage> GOVCopyPictureInTile(const GOElement& element, const GRect& box);

// Stands before a fix of what is transparent. Browsers paint a color that fades out as a pattern, one tile of which
// holds it all: that becomes a group in its place, since only what lies on the page can keep its look on what is
// beneath.
class GOVChangeOpenTiles final : public GOVClass<GOVChangeOpenTiles, GOVDefaultChange> {
 public:
  GOVChangeOpenTiles();
  Result ChangePath(GOPath& path) override;
  void EndRun() override { groups_.Reset(); }

 private:
  // Null where nothing in the tile fades out.
  const GSharedObject<GOFormResource>& FindGroup(GOTilingColorSpace& tile);

  static inline const GText kName{492362, "Put fading colors of patterns on the page"};

  GOVWork<std::unordered_map<GAObject, GSharedObject<GOFormResource>>> groups_;  // by tile
};
