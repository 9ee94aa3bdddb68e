#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/text/GText.h"

// What a GAFilterType is called in findings, and in the lines made of old reports.
const GText& GOVFilterText(std::int32_t filterType);
const GText& GOVFilterReadoutText(std::int32_t filterType);
// The same for the numbers that the oldest reports have for filters, from 1 for "None".
const GText& GOVOldFilterReadoutText(std::int32_t number);
