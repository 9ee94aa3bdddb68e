#pragma once

#include <cstdint>

class GOVTable;
class GmProfile;
class GvVariableContext;

enum class GpetCompileResult : std::int32_t {
  kCompiled = 0,
  kNotUsable = 1,  // a version, an item or an embedded list is not understood, or there is not just one General item
  kLossy = 2,      // an old profile has a setting for which there is no equivalent
  kVariablesFailed = 3,
  kUnknownVersion = 4,
};

// Appends the visitors that a profile of any version stands for: fixes, checks, and what gathers information. After any
// other answer than kCompiled the table must not run. `compiled` becomes a copy of the profile with the values of its
// variables and with its date.
GpetCompileResult GpetCompileProfile(GOVTable& table, GmProfile& profile, GvVariableContext& variables,
                                     GmProfile* compiled = nullptr);

enum class GpetCompiles : std::int32_t { kNo = 0, kNeedsVariables = 1, kYes = 2 };
// With `checkSyntax` the visitors' settings and selections have to be right, too.
GpetCompiles GpetTestProfileCompiles(GmProfile& profile, bool checkSyntax);
