#pragma once

#include <cstdint>
#include <vector>

class GOPath;

// Finds the sub-paths that touch each other as they are painted, with their lines, or lie in each other's area, such as
// a letter and its hole. Answers for each the first one of its group. What is closer than `noise`, in the units of the
// path, touches. Takes the work from what is left of it; once that is spent, all are one group.
std::vector<std::int32_t> GOVGroupFigures(const GOPath& path, double noise, std::int64_t& work);
