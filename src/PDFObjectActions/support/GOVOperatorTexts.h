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

// The same words under the numbers that older descriptions have for them.
inline const GText kGOVComparisonWords[] = {
    {440000, "less than"},    {440001, "less than or equal to"}, {440002, "equal to"},
    {440003, "not equal to"}, {440004, "more than or equal to"}, {440005, "more than"}};

inline GString GOVComparisonWord(std::int32_t op) {
  const bool isKnown = op >= GComparatorBase::Less && op <= GComparatorBase::Greater;
  return isKnown ? kGOVComparisonWords[op - GComparatorBase::Less].ToString() : GString();
}
