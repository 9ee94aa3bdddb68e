#pragma once

#include <cstdint>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "VariablesCoreLayer/values/GvValue.h"

struct GvVariable;

namespace GvVariableTypes {

// How a variable was made, for its editor.
using Source = GInternedName;
inline constexpr const char* kInvalidSource = "com.norvane.variabletype.invalid";
inline constexpr const char* kInlineSource = "com.norvane.variabletype.inline";
inline constexpr const char* kRuleBasedSource = "com.norvane.variabletype.rulebased";

// What a variable's value is converted to. Lengths become points; the last and the unknown one convert nothing.
enum Result : std::int32_t { kUnknown = -1, kNumber, kLength, kString, kBoolean, kVariant };
std::string_view ResultName(Result result);
Result ParseResult(std::string_view name);
GvValue ConvertToResultType(const GvValue& value, const GvVariable& variable);

GvValue ToNumber(const GvValue& value);
// The same, but throws 4380116 for infinity, NaN, and a text that is no number, and for no value at all.
GvValue RequireNumber(const GvValue& value);
// An integer where the number is whole.
GvValue NumberToVariant(double number);
// A text of a number and a word, whether that is a unit or not.
bool IsLengthWithUnit(const GvValue& value);
// In points; a value without a unit has the default one, or else points. Throws 4380115 for an unknown unit.
GvValue ConvertLength(const GvValue& value, const GString& defaultUnit);

}  // namespace GvVariableTypes
