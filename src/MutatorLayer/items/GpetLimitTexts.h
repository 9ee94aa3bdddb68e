#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

// Words of the items that set a limit for what is printed with several plates.
namespace GpetLimitText {
inline const GText kPoints{202412, "pt"};
inline const GText kOnAtLeast{202460, "and is printed with at least"};
inline const GText kPlates{202461, "plates"};
}  // namespace GpetLimitText
