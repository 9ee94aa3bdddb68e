#pragma once

#include <optional>
#include <vector>

#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/colour/GOVShownColors.h"
#include "PDFObjectActions/support/state/GOVMaskedArea.h"
#include "PDFObjectActions/support/state/GOVPlacedGradient.h"
#include "PDFObjectLayer/images/GOImageResource.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

class GOContent;
class GOElement;
class GOVCollectGroup;
class GprSoftMaskReader;

// What a soft mask shows, from its coordinates: a picture as a stencil, or an area. It tells what becomes of objects
// that have no more than that in place of the mask.
struct GOVMaskStencil {
  explicit GOVMaskStencil(GOSoftMaskDict& softMask);
  // Looks where a shaded mask shows most.
  void Trace(GprSoftMaskReader& reader);

  enum class Fate { kWhole, kKept, kCut, kGone, kUnseen };
  // What becomes of an object under a mask that holds more than plain shapes.
  Fate Decide(const GOElement& element, const GOVCollectGroup& content) const;
  // Whether something in a group lies where the mask lets through too little.
  bool LosesObjects(GOElement& element) const;
  // InDesign paints shadows and glows as an area in one color through a picture of their shape.
  bool IsShadow(GOElement& element) const;
  bool IsFaintShadow(GOElement& element) const;
  // Letters and drawings have more figures, or lie beside others.
  static bool IsPlainArea(const std::vector<GOElement*>& elements);

  // Limits an element to a clip in the mask's coordinates. Thousands may share a detailed one.
  void CutOut(GOElement& element, const GOClipRef& clip);

  GSharedObject<GOSoftMaskDict> mask;  // keeps its address
  GSharedObject<GOImageResource> resource;
  GSharedObject<GOImageResource> shape;  // what that shows, in shades
  GMatrix place;                         // of the picture
  std::optional<GOVMaskedArea> area;
  bool isShaded = false;  // it is no plain shape
  double most = 1;        // that it lets through, as far as is known
  bool isEven = false;    // all of the area shows alike
  bool isFaded = false;   // it shows more than the area
  GRect shown;            // around all of that
  GOClipRef dense;        // where it hides what lies beneath
  // The gradient that is all of the mask, and the colors of others that show through it.
  std::optional<GOVPlacedGradient> gradient;
  GOVShownColors gradients;

 private:
  void ReadShape();
  // Many objects may share a mask, each in another part of it.
  Fate FindPart(const GRect& box) const;
  Fate FindPart(const GOElement& element) const;

  bool isTraced_ = false;
  // The clip as the last element got it, with its matrix and the content of that one.
  std::optional<GOVSurroundClips> surround_;
  GOClipRef clip_;
  GMatrix matrix_;
  const GOContent* surrounded_ = nullptr;
};
