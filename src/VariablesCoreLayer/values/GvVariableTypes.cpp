/*
 * Brings a value to the result type of its variable. ConvertToResultType chooses the path: numbers
 * are checked by RequireNumber and shrunk to an integer by NumberToVariant where they come from
 * other types, while lengths are split into number and unit and multiplied into points. What can't
 * be converted to a number or length ends in a GvException.
 */
#include "VariablesCoreLayer/values/GvVariableTypes.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/text/GUnits.h"
#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/sets/GvVariable.h"

namespace GvVariableTypes {
namespace {

// The order must follow the enum Result, since ResultName uses its value as an index and
// ParseResult turns the position back into it.
constexpr std::string_view kResultNames[] = {"Number", "Length", "String", "Boolean", "Variant"};

struct Length {
  double number;
  std::u16string unit;
};

// Splits " 12.5 MM " into 12.5 and "mm". A text that is a number as a whole, such as "1e3", has no
// unit and gives nothing.
std::optional<Length> SplitLength(const GvValue& value) {
  if (!value.IsText() || GvParseNumber(value.ToText())) return std::nullopt;
  const std::u16string text = GvToLower(value.ToText());
  const auto skip = [&](std::size_t at, std::u16string_view units) {
    return std::min(text.find_first_not_of(units, at), text.size());
  };
  const auto skipSpace = [&](std::size_t at) {
    // The position of the first character at or after "at" that is no space, or the text's size.
    return text.size() - GvTrimFront(std::u16string_view(text).substr(at)).size();
  };
  const std::size_t numberStart = skipSpace(0);
  std::size_t numberEnd = skip(numberStart, u"0123456789,.-+e");
  std::size_t unitStart = skipSpace(numberEnd);
  const std::size_t unitEnd = skip(unitStart, u"abcdefghijklmnopqrstuvwxyz");
  if (skipSpace(unitEnd) != text.size() || numberEnd == numberStart) return std::nullopt;
  std::size_t unitLength = unitEnd - unitStart;
  // In "12e" the scan for the number runs over the "e", as it could begin an exponent. It is given
  // back as the unit, which leaves "12".
  if (unitLength == 0) {  // then the number has taken the only letter
    if (text[numberEnd - 1] != u'e') return std::nullopt;
    unitStart = --numberEnd;
    unitLength = 1;
  }
  const std::optional<double> number = GvParseNumber(text.substr(numberStart, numberEnd - numberStart));
  if (!number) return std::nullopt;
  return Length{*number, text.substr(unitStart, unitLength)};
}

double GetPointsPer(const GString& unit) {
  if (!GUnits::IsName(unit)) throw GvException(GvText::kUnknownUnit, unit);
  return GUnits::GetPointsPerUnit(GUnits::FromName(unit));
}

}  // namespace

std::string_view ResultName(Result result) {
  return result >= kNumber && result <= kVariant ? kResultNames[result] : "";
}

Result ParseResult(std::string_view name) {
  const auto found = std::ranges::find(kResultNames, name);
  return found == std::end(kResultNames) ? kUnknown : static_cast<Result>(found - kResultNames);
}

GvValue ConvertToResultType(const GvValue& value, const GvVariable& variable) {
  switch (variable.resultType) {
    case kNumber:
      return RequireNumber(value);
    case kLength:
      // RequireNumber would refuse "12 mm", so it is asked only when there is no unit.
      if (!IsLengthWithUnit(value)) RequireNumber(value);
      return ConvertLength(value, variable.defaultUnit);
    case kString:
      return GvValue(value.ToText());
    case kBoolean:
      return GvValue(value.ToBool());
    default:
      return value;
  }
}

// A value that is a number already keeps its type, so a double 5.0 stays a double while the text
// "5.0" becomes the int32 5.
GvValue ToNumber(const GvValue& value) { return value.IsNumber() ? value : NumberToVariant(value.ToDouble()); }

GvValue RequireNumber(const GvValue& value) {
  const bool isMissing = (value.IsText() || value.IsNull()) && !GvParseNumber(value.ToText());
  if (isMissing || !std::isfinite(value.ToDouble())) throw GvException(GvText::kNotANumber, value.ToString());
  return ToNumber(value);
}

GvValue NumberToVariant(double number) {
  // The range is tested before the casts, which are undefined outside it. NaN fails the comparison
  // and stays a double. So 5.0 becomes an int32, 3e9 an int64, and 2.5 stays as it is.
  if (!(number >= -0x1p63 && number < 0x1p63) || number != std::trunc(number)) return GvValue(number);
  if (number >= -0x1p31 && number < 0x1p31) return GvValue(static_cast<std::int32_t>(number));
  return GvValue(static_cast<std::int64_t>(number));
}

bool IsLengthWithUnit(const GvValue& value) { return SplitLength(value).has_value(); }

GvValue ConvertLength(const GvValue& value, const GString& defaultUnit) {
  // The default unit is looked up first, so an unknown one throws even when the value brings its
  // own unit.
  const double factor = defaultUnit.IsEmpty() ? 1 : GetPointsPer(defaultUnit);
  const std::optional<Length> length = SplitLength(value);
  return GvValue(length ? length->number * GetPointsPer(GvValue(length->unit).ToString()) : value.ToDouble() * factor);
}

}  // namespace GvVariableTypes
