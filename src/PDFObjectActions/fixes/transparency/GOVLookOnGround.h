#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "PDFObjectActions/fixes/transparency/GOVCastShadows.h"
#include "PDFObjectActions/support/GOVObjectPlaces.h"
#include "PDFObjectActions/support/bounds/GOVUnderlay.h"
#include "PDFObjectActions/support/colour/GOVGradientMemo.h"
#include "PDFObjectActions/support/colour/GOVPaperMix.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"

class GOVTranslucentObject;

// Keeps the look of half-transparent objects that are about to turn opaque. They get the color that they have on their
// ground: on paper, half-transparent black is gray, on a blue panel it is dark blue, and on a photo a darker part of
// that. What lies on words or lines, such as a marker, goes beneath them.
class GOVLookOnGround {
 public:
  // Colors in RGB that take on the inks of their ground only count where the output isn't CMYK.
  enum class Loss { kNone, kIsSolid, kHides, kIsLeftOut, kIsDull, kTakesInks };
  // For an element, or for a group as a whole. What lies on other dark things stays solid, since a light color would
  // cover them, and so does what white words need. A light panel goes where it would hide such words.
  Loss Keep(GOElement& element, bool isForCMYK);
  // A soft shadow, alone or in a group, becomes an opaque part of the photo or panel that it lies on, in the tones that
  // it gives it. The shadow has one color, and shows through a picture, which has a place in its content. None where
  // it can't, and nothing changes; else the shadow itself must go.
  std::optional<Loss> Shade(GOElement& element, const GOElement& shadow, GOImageResource& mask, const GMatrix& place,
                            const GOColor& color);
  // A photo that fades out on paper or on a panel in one color takes on that color, and loses a mask of its own. False
  // where it can't.
  bool FadeOut(GOElement& element, GOImage& photo, const GOImageResource& mask, const GMatrix& place, bool isForCMYK);
  // For each content at its end.
  void Arrange(GOContent& content);

  GOVUnderlay& GetUnderlay() { return underlay_; }
  void Forget(const GOElement& element) { underlay_.Forget(element); }  // before it is deleted
  bool LiesOnWhite(const GOElement& element) { return underlay_.LiesOnWhite(element); }
  // Whether its colors can be mixed with its ground, which is known and no picture. What a pattern holds can't go
  // beneath words.
  bool LiesOnColor(const GOElement& element);

 private:
  Loss TellHidden(GOVTranslucentObject& object, Loss loss);
  Loss TellSolid(GOVTranslucentObject& object);
  std::optional<GOVUnderlay::Spot> FindSpot(GOVTranslucentObject& object);
  bool Mix(const GOVPaints& paints, GOVSide side, double opacity, const GOColor& ground, bool multiplies = false);
  void Mix(const GOVTranslucentObject& object, const GOColor& ground);
  // All that a pattern paints is mixed alike.
  bool MixTile(GOColor& color, double opacity, const GOColor& ground, bool multiplies);
  // Gives what multiplies the color that it has on a ground in one color. False where it can't; nothing changes then.
  bool Multiply(const GOVTranslucentObject& object, const GOColor& ground, bool isForCMYK);
  // What RGB loses by that: in a picture that becomes CMYK without profiles, or with the inks of the ground.
  Loss FindDullness(const GOVTranslucentObject& object, const GOColor& ground, bool isForCMYK);
  bool IsColored(GOElement& part, double shown);
  // On a picture or gradient, an area becomes a part of that in the tone that it gives it. None where it can't.
  std::optional<Loss> ToneBacking(GOVTranslucentObject& object);
  // A part of a ground, in the tones that it has beneath all shadows there. Null where it can't be one.
  std::unique_ptr<GOImage> PaintPart(const GOVUnderlay::Backing& backing, const GRect& shown,
                                     GOVCastShadows::Cast& cast);
  // Each part takes time, and room in the file: a page gets only so many.
  bool MayTone();
  void Crop(GOElement& part, const GRect& area);
  // Whether a part of the backing can lie in the place of an element, or right on the backing.
  bool CanPlace(GOElement& element, const GOVUnderlay::Backing& backing, bool goesBeneath);
  bool Place(GOElement& element, const GOVUnderlay::Backing& backing, bool goesBeneath, std::unique_ptr<GOElement> part,
             std::vector<GOClipRef> clips);

  // An area that goes beneath all that it lay on must still tint the ground around shadows.
  struct Tint {
    std::vector<GOClipRef> outline;
    GOColor color;
    double opacity = 1;
    bool multiplies = false;
  };
  std::optional<Tint> FindTint(const GOVTranslucentObject& object) const;
  void TintShadows(const GOElement& element, const Tint& tint);

  GOVCastShadows shadows_;
  GOVUnderlay underlay_;
  GOVPaintedEarlier earlier_;
  GOVJointInks inks_;
  GOVImageMemo images_;
  std::map<std::string, GOVGradientMemo> gradients_;  // by opacity and ground
  std::map<std::string, std::unordered_map<GAObject, GOColorSpaceRef>> tiles_;

  std::unordered_map<GAObject, bool> hues_;  // by picture

  GAObject tonedPage_;
  double tonedPixels_ = 0;
};
