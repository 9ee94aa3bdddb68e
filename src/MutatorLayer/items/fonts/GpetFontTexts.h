#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

// What several items for fonts say.
inline const GText kGpetUnembedFontLine{201056, "Remove the embedded font"};
