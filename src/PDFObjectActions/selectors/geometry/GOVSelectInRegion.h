#pragma once

#include <cstdint>

#include "PDFObjectActions/selectors/geometry/GOVSelectHitElement.h"
#include "PDFObjectLayer/page/GOPage.h"

// Selects objects by how they lie to a region of each page: a page box, a rectangle from the corner of the media box,
// or an area that is placed on a page box. Clips count only on request, and a clip path when all its sub-paths do.
class GOVSelectInRegion final : public GOVClass<GOVSelectInRegion, GOVDefaultSelect> {
 public:
  using HitType = GOVSelectHitElement::HitType;
  enum Use : std::int32_t { kPageBox, kBleedArtOrTrimBox, kRect, kPlacedArea, kArtOrTrimBox };

  // `inside` and `lenient`: entirely inside; inside or crossing; with neither entirely outside; not entirely inside.
  explicit GOVSelectInRegion(GOPage::PageBoxType box = GOPage::kTrimBox, bool inside = true, bool lenient = true,
                             bool handleAnnotations = false, bool handleClips = false);
  GOVSelectInRegion(const GRect& rect, bool inside, bool lenient, bool handleAnnotations, bool handleClips);
  void SetUse(Use use);
  void SetNested(bool handled);  // see GOVSelectHitElement
  void UseBleedArtOrTrimBox() { SetUse(kBleedArtOrTrimBox); }

  // On the page as displayed; empty for settings that name no region.
  GRect GetRegion(const GOPage& page) const;

  GString GetDescription() const override;
  void EndRun() override { hit_.ForgetUses(); }
  bool SelectBeginPage(GOPage& page) override;
  bool SelectElement(GOElement& element) override { return hit_.SelectElement(element); }
  bool SelectSubPath(GOSubPath& path) override;
  bool SelectClipPath(GOClipPath& path) override;
  bool SelectClipText(GOClipText& text) override { return handleClips_ && hit_.SelectClipText(text); }
  bool SelectAnnotation(GOAnnotation& annotation) override { return hit_.SelectAnnotation(annotation); }

 private:
  struct LastClip {
    std::uint32_t creationNumber = 0;
    bool selected = false;
  };

  static HitType HitTypeOf(bool inside, bool lenient);
  void Fields(GOVFields& f) override;
  void HitTypeFields(GOVFields& f);
  void UseField(GOVFields& f);
  void FieldsChanged() override;

  static inline const GText kName{410130, "Select objects inside or outside region"};
  static inline const GText kDescription{410131, "Select objects %1"};
  static inline const GText kInsideWord{471100, "inside region"};
  static inline const GText kOutsideWord{471101, "outside region"};
  static inline const GText kCoveringWord{5203114, "covering region"};

  Use use_ = kPageBox;
  std::int32_t pageBox_;
  HitType hitType_;
  bool handleAnnotations_, handleClips_, handleNested_ = false;
  GRect rect_, area_;
  std::int32_t referenceBox_ = GOPage::kMediaBox, referenceAnchor_ = 0, areaAnchor_ = 0;
  GPoint offset_;
  bool usePageRotation_ = true;
  GOVSelectHitElement hit_;
  GOVWork<LastClip> lastClip_;
};
