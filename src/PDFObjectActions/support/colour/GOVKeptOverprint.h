#pragma once

#include "PDFObjectActions/support/GOVPaints.h"

// Lets an element leave the same plates alone after its colours were converted to DeviceCMYK. An ink that overprints
// leaves all others alone. DeviceCMYK does so only in overprint mode 1, and only on the plates that it doesn't use;
// gray, RGB, gradients and inks mixed with all process colours paint all process plates in either mode:
//   const GOVKeptOverprint overprint(paints);
//   ...
//   overprint.Restore();
class GOVKeptOverprint {
 public:
  explicit GOVKeptOverprint(const GOVPaints& paints);

  // Sets the mode that the converted sides need. Where the two sides need different ones it stays, and a side that
  // would let the colours beneath shine through knocks out.
  void Restore() const;

 private:
  enum Paint { kNoOverprint, kInk, kCMYK, kAllProcessPlates };

  Paint FindPaint(GOVSide side) const;

  const GOVPaints& paints_;
  Paint fill_, stroke_;
};
