#pragma once

#include <ctime>
#include <optional>

struct XMP_DateTime;

namespace VT2 {

// Whole seconds in UTC, or none; none is earlier than all others.
using Time = std::optional<std::time_t>;

Time Now();
// A date without a zone counts as UTC.
Time TimeFromXMPDate(XMP_DateTime date);
// Without a zone.
XMP_DateTime XMPDateFromTime(std::time_t time);

}  // namespace VT2
