#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

// What becomes of the content when pages get another size.
namespace GpetPageContentText {
inline const GText kContent{200660, "Content of the pages"};
inline const GText kPlace{200733, "is placed"};
inline const GText kScale{200734, "is scaled down to fit"};
}  // namespace GpetPageContentText
