/*
 * Gives text-adding code one shared set of failure messages, two of which name the font.
 */
#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

// Why a text could not be added.
namespace GOVAddTextMessages {

inline const GText kNoFontGiven{4308192, "Add text failed: no font selected"};
// This one and the next need a constant FontName, or the placeholder has nothing to show.
inline const GText kFontUnusable{4308193, "Add text failed: %FontName% not found or unusable"};
inline const GText kCharactersMissing{4308194, "Add text failed: %FontName% is missing characters"};
inline const GText kNoEncoding{4308195, "Add text failed: could not create an encoding containing all characters"};

}  // namespace GOVAddTextMessages
