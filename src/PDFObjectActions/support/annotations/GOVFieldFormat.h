#pragma once

#include <optional>

#include "BasicFrameworkCoreLayer/core/GString.h"

// A value as a field shows it.
struct GOVShownValue {
  GString text;
  bool isRed = false;
};

// What the script by which a field formats its value makes of that. Only calls of the functions for numbers,
// percentages, dates, telephone numbers and the like that all viewers know are understood; nothing comes back where the
// script itself has to run.
std::optional<GOVShownValue> GOVFormatFieldValue(const GString& script, const GString& value);
