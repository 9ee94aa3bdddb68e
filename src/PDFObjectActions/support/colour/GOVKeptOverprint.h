#pragma once

#include <array>

#include "PDFObjectActions/support/GOVPaints.h"
#include "pdf-core/objects/GAObject.h"

class GOVShownBeneath;

// Whether so little of an ink is not seen beside the strongest one. Conversions by ICC profiles leave such traces,
// which would clear their plates where a colour overprints.
constexpr bool GOVIsTrace(double ink, double strongest) {
  constexpr double kLeastDot = 0.03, kShare = 0.1;
  return ink == 0 || (ink < kLeastDot && ink < kShare * strongest);
}

// Lets an element leave the same plates alone after its colours were converted to DeviceCMYK or to inks. An ink that
// overprints leaves all others alone. DeviceCMYK does so only in overprint mode 1, and only on the plates that it
// doesn't use; gray, RGB, gradients, patterns and inks mixed with all process colours paint all process plates in
// either mode:
//   const GOVKeptOverprint overprint(paints);
//   overprint.Require(*target, sides);
//   ...
//   overprint.Restore();
class GOVKeptOverprint {
 public:
  explicit GOVKeptOverprint(const GOVPaints& paints);

  // Whether it overprints and leaves all plates alone for which it has no ink.
  bool SparesPlates(GOVSide side) const;
  // Throws, for the report, where no mode would help and the element has to stay as it is, lest it cover what lies
  // beneath: images, gradients and patterns in inks that would get all process plates, and in gray and RGB also what
  // overprints without any ink. So would a varnish, or another ink that is light when it is full: process inks print
  // alone on their plates, and the text beneath would be as light. Tints of other inks are hardly laid over text. Or
  // lest it no longer do so: in DeviceCMYK what clears a process plate while it leaves others alone.
  // Gray, RGB and CMYK with a profile cover everything: with `beneath` also what shows text or lines through it stays
  // out of them, and pictures that show a spot colour stay out of inks.
  void Require(const GOColorSpaceResource& target, GOVSide sides, GOVShownBeneath* beneath = nullptr) const;

  // For colours in DeviceCMYK that nobody has chosen: see GOVDropNewInks. What was an ink loses traces of all inks.
  void DropNewInks(GOVSide sides) const;

  // Sets the mode that sides in DeviceCMYK need. Where the two need different ones it is 1, and the side that
  // would let the colours beneath shine through then knocks out, as do inks that took the place of a colour on all
  // process plates.
  void Restore() const;

  // White, and letters in light gray, that covered process colours would let an ink show through that took their place.
  // Answers whether there was a side to knock out.
  bool CoverInksWithWhite() const;

  // The sides that were in inks before, and are so now.
  GOVSide GetOldInks() const { return oldInks_; }
  GOVSide FindInks() const;

 private:
  enum Paint { kNoOverprint, kInk, kCMYK, kAllProcessPlates };

  Paint GetPaint(GOVSide side) const { return side == kGOVFill ? fill_ : stroke_; }
  Paint FindPaint(GOVSide side) const;
  bool IsCovering(GOVSide side, Paint paint) const;

  const GOVPaints& paints_;
  Paint fill_, stroke_;
  GOColor oldFill_, oldStroke_;  // of sides that leave plates alone
  GOVSide covering_;             // those of process colours that paint all plates, but for black
  GOVSide oldInks_;
};

// For who changes colours: where process colours have gone to an ink's plate, white above them has to knock out, also
// when it stays as it is. White text on a red panel would vanish when only the panel goes to a red ink.
class GOVNewInks {
 public:
  // To be called for each element, in the order of painting, when its own colours are done. Answers whether it had to
  // knock out.
  bool CoverWithWhite(const GOVKeptOverprint& overprint, bool hasNewPattern = false);

 private:
  GAObject page_;  // which has such places
};

// Conversions by profiles and device links bring a little of other inks into CMYK, which would clear plates that the
// colour left alone: magenta over black text took the text away. This takes what is weak off such plates again, and
// more of black, whose gray the other inks make instead.
void GOVDropNewInks(std::array<double, 4>& cmyk, const std::array<bool, 4>& spared);

// Whether the space is one of inks that cover all process plates.
bool GOVCoversProcessPlates(const GOColorSpaceResource& inks);

// In a glyph it may be the mode of the text.
bool GOVIsInOverprintMode1(const GOElement& element);

// Solid black ink alone.
bool GOVIsSolidBlack(const GOColor& cmyk);

// For who sets overprint mode 1: white that overprints in CMYK would vanish.
void GOVKnockOutWhite(const GOVPaints& paints, GOVSide sides = kGOVBothSides);
// For who gives objects another color: white that overprints would vanish, in any mode and space where spot inks lie
// beneath it.
void GOVShowNewWhite(const GOVPaints& paints, GOVSide sides);
