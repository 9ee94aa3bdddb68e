#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

// What several items for colour say.
inline const GText kGpetWrongColorDescription{203890, "The job is to be printed in other colors."};
inline const GText kGpetInsideBoxLine{201511, "inside the"};
inline const GText kGpetRemoveTagsLine{201732, "Remove the ICC profiles"};
