#pragma once

#include <cstdint>
#include <vector>

class GOPathBase;

// Finds the sub-paths whose areas overlap, such as a letter and its hole. Answers for each the first one of its group.
// Neighbors that share a border don't overlap, unless a pen is given, whose lines add up where they touch. Beyond a
// limit of work all are one group.
std::vector<std::int32_t> GOVGroupFigures(const GOPathBase& path, double pen = 0);
