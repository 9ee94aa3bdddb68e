#pragma once

#include "PDFObjectActions/support/images/GOVSeenParts.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// How close to the trim edge is close, and how far beyond it objects must then reach.
struct GOVPageEdgeZones {
  // On the page as displayed. Mirrored ones exchange left and right on every second page.
  struct Margins {
    double left = 0, right = 0, top = 0, bottom = 0;
    bool mirror = false;
  };

  Margins close;
  // `beyond` is measured outwards from the trim box; for any other value inwards from the bleed box.
  std::int32_t measuredFrom = GOPage::kTrimBox;
  Margins beyond;
  bool bySubPath = false;
};

// Selects the elements that come close to a trim edge without reaching far enough beyond it.
class GOVSelectCloseToPageEdge final : public GOVClass<GOVSelectCloseToPageEdge, GOVDefaultSelect> {
 public:
  explicit GOVSelectCloseToPageEdge(const GOVPageEdgeZones& zones = {});

  const GOVPageEdgeZones& GetZones() const { return zones_; }
  // Prepares the tests for the page. What lies in `inner` is safe, and so is what reaches `outer`.
  void GetPageZones(GOPage& page, GRect& inner, GRect& outer);
  const GRect& GetTrim() const { return trim_; }
  bool TestSubPath(const GOSubPath& subPath);
  // Whether the element would reach far enough without its soft mask.
  bool IsCutByMask(GOElement& element);
  // What its soft mask draws, when nothing of the element shows outside that; else null.
  static GOForm* FindMask(const GOElement& element);
  // Displayed; outside that its soft mask hides the element.
  static GRect GetMaskedArea(const GOElement& element);

  bool SelectBeginPage(GOPage& page) override;
  bool SelectElement(GOElement& element) override;
  bool SelectPath(GOPath& path) override;
  bool SelectBeginForm(GOForm& form) override;

 private:
  void Fields(GOVFields& f) override;
  bool IsInEdgeZone(const GRect& box) const;
  bool IsCloseToAnEdge(GOElement& element, const GRect& shown);
  bool IsCloseAsSolid(GOPath& copy);
  // Whether that goes for what soft masks let show of the element, which has that displayed box.
  bool IsSeenCloseToAnEdge(GOElement& element, const GRect& box);

  static inline const GText kName{494368, "Select objects close to the page edge"};
  static inline const GText kDescription{494369, "Select objects close to the page edge"};

  GOVPageEdgeZones zones_;
  GRect trim_, inner_, outer_;  // of the current page
  GOVWork<GOVSeenParts> seenParts_;
};
