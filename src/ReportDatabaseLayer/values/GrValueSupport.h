#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "ReportDatabaseLayer/values/GrReportText.h"

class GInternedName;
class GrReportItem;
class GrValue;

// Values as people read them, in the current language and unit.
namespace GrValueSupport {

// `precision` is the most decimals that a number shows.
GString ValueToText(const GrValue& value, std::int32_t precision = kGrAutomaticDigits);

// Layouts for tables, sizes and rectangles; the numbers of the last two are not converted to the user's unit.
enum class Style : std::int32_t {
  kPlain = 0,       // as ValueToText
  kBlanks = 1,      // 1 2 3
  kCommas = 2,      // 1, 2, 3
  kBrackets = 3,    // [1 2 3]
  kPairs = 4,       // [(1, 2) (3, 4)]; tables only
  kDimensions = 5,  // 210x297; sizes only
};
GString ValueToStyledText(const GrValue& value, Style style, std::int32_t precision = kGrAutomaticDigits);

// Takes away the noise that a division leaves in the fifth decimal.
double SnapNumber(double value, std::int32_t precision);

// The constant or the instance's value under the key. False, and an empty result, when there is none of that kind or it
// is an empty text.
bool GetString(const GrReportItem& item, std::int32_t index, const GInternedName& key, GString& out);
bool GetStringIDText(const GrReportItem& item, std::int32_t index, const GInternedName& key, GString& out);
bool GetBuffer(const GrReportItem& item, std::int32_t index, const GInternedName& key, GBuffer& out);
bool GetBool(const GrReportItem& item, std::int32_t index, const GInternedName& key, bool& out);
bool GetLong(const GrReportItem& item, std::int32_t index, const GInternedName& key, std::int32_t& out);
bool GetDouble(const GrReportItem& item, std::int32_t index, const GInternedName& key, double& out);

}  // namespace GrValueSupport
