#pragma once

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

inline const GText kGOVOperatorTexts[] = {
    {440020, "less than"},    {440021, "less than or equal to"}, {440022, "equal to"},
    {440023, "not equal to"}, {440024, "more than or equal to"}, {440025, "more than"}};

// An operator of GComparatorBase in a description. Empty for other numbers.
inline GString GOVOperatorText(std::int32_t op) {
  const bool isKnown = op >= GComparatorBase::Less && op <= GComparatorBase::Greater;
  return isKnown ? kGOVOperatorTexts[op - GComparatorBase::Less].ToString() : GString();
}
