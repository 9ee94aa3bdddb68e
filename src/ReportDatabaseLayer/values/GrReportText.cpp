/*
 * Makes the small texts from which reports are put together: words for states, joined lists,
 * numbers, areas and dates. The helpers for words choose between messages, and lists of numbers go
 * through GrAppendNumber one by one. Areas follow the unit that GUnits prefers at the time of the
 * call, so the same area can read differently later.
 */
#include "ReportDatabaseLayer/values/GrReportText.h"

#include <iterator>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "BasicFrameworkCoreLayer/text/GUnits.h"

namespace {

const GText kYesText{5201010, "yes"};
const GText kNoText{5201011, "no"};
const GText kMinusText{5201012, "-"};
const GText kPlusText{5201013, "+"};
const GText kTrueText{5201014, "true"};
const GText kFalseText{5201015, "false"};
// The numbered places let a translation put the unit before the number.
const GText kSquareUnitsText{5201080, "%1 sq %2"};

// Indexed by the number from GUnits::GetPreferred, so the order must follow the numbering of the
// units there.
constexpr const char* kAreaFormatsByUnit[] = {"%.0f", "%.2f", "%.4f", "%.2f", "%.2f"};

}  // namespace

const GString& GrPlusMinusText(bool value) { return GrChooseMessage(value, kPlusText, kMinusText); }
const GString& GrYesNoText(bool value) { return GrChooseMessage(value, kYesText, kNoText); }
const GString& GrTrueFalseText(bool value) { return GrChooseMessage(value, kTrueText, kFalseText); }

const GString& GrChooseMessage(bool value, std::int32_t ifTrue, std::int32_t ifFalse) {
  return LookupMessage(static_cast<std::uint32_t>(value ? ifTrue : ifFalse));
}

const GString& GrChooseMessage3(std::int32_t state, std::int32_t ifAll, std::int32_t ifNone, std::int32_t ifSome) {
  constexpr std::int32_t kNone = 0, kAll = 2;
  // The inner choice settles none or some, and state 2 overrides it: 0 gives ifNone, 1 gives
  // ifSome, and so would 7.
  return GrChooseMessage(state == kAll, ifAll, state == kNone ? ifNone : ifSome);
}

void GrAppendListed(const GString& element, const char* separator, GString& text) {
  if (element.IsEmpty()) return;
  // Looks at the text, not at a count: "a", "" and "b" with ", " give "a, b". A heading already in
  // the text would get a separator behind it too.
  if (!text.IsEmpty()) text += GString(separator);
  text += element;
}

void GrAppendUnitName(GString& text) { text += GString(" ") + GUnits::GetPreferredName(); }

void GrAppendNumber(double value, std::int32_t digits, GString& text) {
  if (digits != kGrAutomaticDigits) return text.Append(GString::GStringFromDouble(value, digits));
  GBuffer number;
  FormatNumber(value, number);
  text += GString(number.CStr());
}

GString GrFormatNumberList(std::span<const double> numbers, const GString& opening, const GString& separator,
                           const GString& closing, std::int32_t digits) {
  // The numbers 1 and 2 with "[", "; ", "]" and no decimals give "[1; 2]"; an empty list gives
  // "[]".
  GString text = opening;
  for (std::size_t i = 0; i < numbers.size(); ++i) {
    if (i > 0) text += separator;
    GrAppendNumber(numbers[i], digits, text);
  }
  return text + closing;
}

GString GrFormatArea(double area) {
  const std::int32_t unit = GUnits::GetPreferred();
  const double side = GUnits::GetPointsPerPreferredUnit();
  // A unit outside the table falls back to a plain "%f" instead of reading past the end.
  const char* format = unit >= 0 && unit < std::ssize(kAreaFormatsByUnit) ? kAreaFormatsByUnit[unit] : "%f";
  // The area is in square points, so the length of the unit counts twice: with 72 points to a
  // unit, 5184 square points make 1.
  return GString::GStringFromDoubleFormat(area / (side * side), GBuffer(format));
}

GString GrAreaText(double area) {
  GString text = kSquareUnitsText.ToString();
  text.Format2(GrFormatArea(area), GUnits::GetPreferredName());
  return text;
}

bool GrFormatPDFDateTime(GString& text, bool keepZone) {
  GDateTime moment;
  if (!moment.FromPDFString(text.ToBuffer(GEncoding::GetDefault()))) return false;
  // Has to come before the formatting below, which shows the moment as it then stands.
  if (!keepZone) moment.ComputeZone();
  GString date, time;
  moment.FormatDate(date, false, GString());
  moment.FormatTime(time, false, GString());
  text = date + GString(" - ") + time;
  return true;
}
