/*
 * Holds the words for repairs as inline constants, so the files that include them share one object
 * for each. Several are only parts of a sentence and are joined where a repair is described.
 */
#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

// Repairs that an item of its own has and a standard, too.
namespace GpetRepairText {
inline const GText kRemoveTransparency{201931, "Remove transparency"};
// This and the next begin with a space because they follow other words, which would run into them
// without it.
inline const GText kTransfersRemoved{201677, " are removed"};
inline const GText kTransfersApplied{201675, " are applied"};
inline const GText kApplyScaling{204223, "Apply"};
inline const GText kRemoveScaling{204224, "Remove"};
// Completes either of the two words above, as in "Apply the scaling factor of the page".
inline const GText kPageScaling{204225, "the scaling factor of the page"};
inline const GText kSetTrapped{200286, "Set the trapped flag to"};
inline const GText kTrappedUnknown{200287, "unknown"};
inline const GText kTrappedFalse{200288, "false"};
inline const GText kTrappedTrue{200289, "true"};
inline const GText kSetOutputProfile{202943, "Set the ICC profile to"};
inline const GText kSetOutputCondition{202946, "Set the printing condition to"};
inline const GText kDefaultGray{202947, "Default gray color space:"};
inline const GText kDefaultCMYK{202948, "Default CMYK color space:"};
inline const GText kDefaultRGB{202949, "Default RGB color space:"};
}  // namespace GpetRepairText
