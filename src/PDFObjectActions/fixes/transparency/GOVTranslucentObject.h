#pragma once

#include <vector>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/bounds/GOVUnderlay.h"
#include "PDFObjectActions/support/collectors/GOVCollectGroup.h"
#include "PDFObjectActions/support/colour/GOVPaperMix.h"
#include "PDFObjectLayer/elements/GOElement.h"

// An element that others show through, or a group with all that it paints.
class GOVTranslucentObject {
 public:
  GOVTranslucentObject(GOElement& object, GOVUnderlay& underlay, GOVJointInks& inks);

  const std::vector<GOElement*>& GetParts() const { return content_.elements; }

  // The area in a plain color that is all of it, half-transparent or multiplied; or null.
  GOPath* FindArea() const;

  bool IsMultiplied() const { return multiplies && element.GetBlendMode() == GOBlendModeName::kMultiply; }
  bool HasSpotInks() const;
  bool IsOfSpotInks() const;
  // Overprint alone would leave out their opacity, and the light parts of a picture or gradient take away the same ink.
  bool MultipliesFaintSpotInks() const;

  // Around that area, in the content of the element. The box of a group often is the whole page.
  GRect GetBox() const;

  // The same as clips, all new.
  std::vector<GOClipRef> GetOutline() const;

  // Large letters, such as those of a stamp, can be read in pale colors too.
  void TakeAsStamp(bool isOne);

  // Text that can be read stays as dark as it is. What isn't painted has the opacity that was last set for others.
  double GetOpacity(const GOVPaints& paints, GOVSide side) const;
  double GetLeastOpacity() const;

  // The same of wide lines, which can't become a part of a photo as areas do; 1 where there are none, or nothing could
  // be seen through them.
  double GetBorderShown() const;

  bool IsFaintArea() const;
  bool HasPlainColors() const;

  // Whether one of them is all that it paints.
  bool IsPictureOrGradient() const;

  // Whether its inks print on what it multiplies with when they overprint. Black ink would take the place of a photo's,
  // and in a group one object may cover another, or the page, unless it has a spot ink beneath it there. On spot inks,
  // all others print.
  bool CanOverprint(const GTable<GBuffer>& spotInks, bool liesOnOthers, bool isOnOwnSpotInk = false) const;

  // Whether spot inks beneath it stay on their plates.
  bool Spares(const GOColorSpaceResource& ground) const;

  // False where it has colors that can't be mixed with that ground.
  bool Judge(const GOColor& ground);

  GOElement& element;
  bool isStamp = false;
  bool multiplies = false;  // colors show through it, and it has no spot inks, which can overprint
  double shown = 1;         // how much of itself an area lets show, or the densest one of a group
  bool changes = false, isDark = false, staysDark = false, isFaint = true;

 private:
  bool JudgeColor(GOColor color, double opacity, const GOColor& ground);
  bool Multiplies() const;

  // Fainter things in a group, such as the soft shadow of a photo, have a turn of their own.
  double GetMostShown() const;

  GOVUnderlay& underlay_;
  GOVJointInks& inks_;
  GOVCollectGroup content_;
  bool isGroup_;
};

// The shape of an area as a clip.
GOClipRef GOVCreateClip(const GOPath& area);
