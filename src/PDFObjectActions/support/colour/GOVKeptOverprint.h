#pragma once

#include "PDFObjectActions/support/GOVPaints.h"

// Lets an element leave the same plates alone after its colours were converted to DeviceCMYK or to inks. An ink that
// overprints leaves all others alone. DeviceCMYK does so only in overprint mode 1, and only on the plates that it
// doesn't use; gray, RGB, gradients and inks mixed with all process colours paint all process plates in either mode:
//   const GOVKeptOverprint overprint(paints);
//   ...
//   overprint.Restore();
class GOVKeptOverprint {
 public:
  explicit GOVKeptOverprint(const GOVPaints& paints);

  // Sets the mode that sides in DeviceCMYK need. Where the two need different ones it is 1, and the side that
  // would let the colours beneath shine through then knocks out, as do inks that took the place of a colour on all
  // process plates.
  void Restore() const;

 private:
  enum Paint { kNoOverprint, kInk, kCMYK, kAllProcessPlates };

  Paint FindPaint(GOVSide side) const;
  bool IsCovering(GOVSide side, Paint paint) const;

  const GOVPaints& paints_;
  Paint fill_, stroke_;
  GOVSide covering_;  // those of process colours that paint all plates, but for black
};

// For who sets overprint mode 1: white in CMYK that overprints would vanish in it.
void GOVKnockOutWhite(const GOVPaints& paints);
