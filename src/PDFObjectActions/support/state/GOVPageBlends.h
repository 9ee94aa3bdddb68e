#pragma once

#include "PDFObjectLayer/core/GOVCollector.h"

class GOPage;
class GOTransparencyGroup;

// Finds out how the colors of a page are meant to blend. Browsers and office programs often name no space for it, and
// mean RGB, as on a screen; a press would blend in its inks, which looks different.
class GOVPageBlends final : public GOVCollector {
 public:
  // Comments lie on the page, and are no part of its own picture.
  explicit GOVPageBlends(GOPage& page, bool withAnnotations = true);

  // Whether something blends in RGB, where colors add up to others than inks do. Where no space is named, what has RGB
  // colors is meant to.
  bool AreInRGB() const { return blends_ && (hasSpaceOfRGB_ || (!hasSpace_ && blendsRGB_)); }
  // Whether all is meant to blend as light, although no space is named: there are RGB colors, and nothing is made for
  // inks. Gray pictures are made for black ink where nothing but highlights and shadows blends, as on a scan.
  bool AreAsOnScreen() const {
    return !hasSpace_ && blends_ && hasRGB_ && !hasInks_ && (lightens_ || !hasGrayPictures_);
  }
  // Whether something in the space of the page does more than to darken what lies beneath, as "Screen" and "Difference"
  // do, which inks can't, and nothing is made for a press: no ink but that of black text, and no group that blends in
  // CMYK. What such a page names as its space, if any, is up to the caller.
  bool NeedLight() const { return lightensPage_ && hasRGB_ && !isForPress_; }
  // Whether "Difference" or "Exclusion" meets gray alone, such as on a web page that was made gray. In CMYK it would
  // print in black there: none of the other inks is in either color, and no difference is full ink.
  bool AreDifferencesOfGray() const { return hasDifferences_ && !hasRGB_ && !isForPress_; }

  void VisitElement(GOElement& element) override;
  void BeginForm(GOForm& form) override;

 private:
  void NoteSpace(GOTransparencyGroup& group);

  const bool hasSpace_;  // of the page
  bool hasSpaceOfRGB_ = false, blends_ = false, blendsRGB_ = false, lightens_ = false, lightensPage_ = false;
  bool hasRGB_ = false, hasGrayPictures_ = false, hasInks_ = false, isForPress_ = false;
  bool hasDifferences_ = false;
};
