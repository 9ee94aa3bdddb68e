#pragma once

#include "PDFObjectActions/selectors/geometry/GOVSelectHitElement.h"
#include "PDFObjectActions/support/images/GOVSeenParts.h"
#include "PDFObjectLayer/page/GOPage.h"

// What is left of a page box, as displayed, inside four margins; and what has to stay there.
struct GOVSafeTypeZone {
  // The check and the selector store these under different tags; the others follow that of the left margin.
  void Fields(GOVFields& f, std::int32_t leftMarginTag);

  GOPage::PageBoxType box = GOPage::kMediaBox;
  double left = 0, right = 0, top = 0, bottom = 0;
  bool mirrorsHorizontalMargins = false;  // on the second, fourth ... page
  bool isForTextOnly = false;
};

// Selects elements and sub-paths that meet the page box, and don't lie wholly inside its safe zone.
class GOVSelectNotInSafeTypeZone final : public GOVClass<GOVSelectNotInSafeTypeZone, GOVDefaultSelect> {
 public:
  explicit GOVSelectNotInSafeTypeZone(const GOVSafeTypeZone& zone = {});
  bool SelectElement(GOElement& element) override;
  bool SelectSubPath(GOSubPath& path) override;

 private:
  struct Regions {
    std::uint32_t page = 0;  // its creation number
    GOVSelectHitElement meetsBox{GRect(), false, false, false}, insideZone{GRect(), false, true, false};
    bool hasZone = false;
  };

  void Fields(GOVFields& f) override { zone_.Fields(f, 2); }
  // Made when they are first needed: the visit of the page itself may be jumped over. False outside a page.
  bool PrepareRegions();
  bool IsSeenInZone(const GOElement& element);

  GOVSafeTypeZone zone_;
  GOVWork<Regions> regions_;
  GOVWork<GOVSeenParts> seenParts_;
};
