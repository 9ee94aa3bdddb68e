#pragma once

#include <cstdint>

// Told when objects on a page have other places than before although the page may still look alike to who counts them:
// GPair<GODocument*, std::int32_t> with the page's index, or -1 for all pages.
constexpr std::intptr_t kGOVDidMoveObjects = 1910;
void GOVTellMovedObjects(std::int32_t page);
