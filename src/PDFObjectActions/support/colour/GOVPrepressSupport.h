#pragma once

#include <cstdint>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/state/GOTransparencyState.h"

// The arithmetic of working transfer functions into colours. They act on light, so an ink c becomes 1 - T(1 - c). Of
// four functions red and Cyan take the first, green and Magenta the second, blue and Yellow the third, and gray, Black
// and spot colours the fourth.
class GOVPrepressSupport {
 public:
  enum SpotMode : std::int32_t { kIgnoreSpots = 0, kOnTint = 1, kOnAlternate = 2 };
  enum Verdict : std::int32_t { kNotApplicable = 0, kApplicable = 1, kIgnoredSpot = 2 };

  // Whether one of them is more than a name such as "Identity".
  static bool HasTransferFunctions(const GOTransferFunctions& functions);
  // An Indexed space and an uncoloured pattern are judged by their base.
  static Verdict ClassifyColorSpace(const GOColorSpaceResource& space, SpotMode mode);

  // An empty entry is the identity.
  static double EvaluateTransfer(const GSharedObject<GOFunction>& function, double x);
  // `in` holds the components of one colour of the space, which is neither Indexed nor a pattern; `out` gets as many.
  static void ApplyTransfersToComponents(const GTable<double>& in, GTable<double>& out,
                                         const GOTransferFunctions& functions, const GOColorSpaceResource& space);
  // An index becomes its palette colour first. With kOnAlternate a Separation colour keeps its tint, and gets the space
  // of CreateSpaceWithTransfers.
  static void ApplyTransfersToColor(GOColor& color, const GOTransferFunctions& functions, SpotMode mode);

  // A new tint transform for a Separation space, whose results have gone through the functions; and a new space with
  // it. Both lie in the document of the old one.
  static GSharedObject<GOFunction> CreateCombinedTintFunction(const GOColorSpaceResource& separation,
                                                              const GOTransferFunctions& functions);
  static GOColorSpaceRef CreateSpaceWithTransfers(const GOColorSpaceResource& separation,
                                                  const GOTransferFunctions& functions);
};
