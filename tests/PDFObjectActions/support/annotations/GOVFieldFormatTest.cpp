/*
 * Runs form-field format scripts on typed values and checks the text that would be shown for them.
 * A table holds script, value and wanted text, and a helper turns each result into one string, so
 * that a refusal, the red flag and the text itself are checked by a single comparison.
 */
#include "PDFObjectActions/support/annotations/GOVFieldFormat.h"

#include <gtest/gtest.h>

namespace {

// An empty text and no result must stay apart: the row with an empty value wants an empty text,
// whereas a refused script or value gives "unknown".
std::string Show(const char* script, const char* value) {
  const std::optional<GOVShownValue> shown = GOVFormatFieldValue(GString::FromUTF8(script), GString::FromUTF8(value));
  return shown ? (shown->isRed ? "red " : "") + shown->text.ToUTF8() : "unknown";
}

TEST(GOVFieldFormat, WritesNumbersAsTheFunctionsOfViewersDo) {
  // A known call followed by a second statement is refused, even if that statement only blanks a
  // zero. -999.6 without decimals rounds to 1000, and separator style 1 writes no thousands mark,
  // hence "-$1000". With negative style 1 the red flag stands in for the minus sign. The short
  // year 26 is written out as 2026, but 65 is refused.
  constexpr const char* kRows[][3] = {
      {"AFNumber_Format(2, 0, 0, 0, \"\", true);", "1234567.891", "1,234,567.89"},
      {"AFNumber_Format(2, 2, 0, 0, \" \\u20ac\", false);", "1234,5", "1.234,50 €"},
      {"AFNumber_Format(0, 1, 0, 0, '$', true)", "-999.6", "-$1000"},
      {"AFNumber_Format(0, 4, 1, 0, \"\", true)", "-100000", "red 100'000"},
      {"AFNumber_Format(1, 3, 2, 0, \"\", true)", "-5", "(5,0)"},
      {"AFNumber_Format(2, 0, 3, 0, \"\", true)", "", ""},
      {"AFPercent_Format(1, 0)", "0.125", "12.5%"},
      {"AFNumber_Format(2, 0, 0, 0, \"\", true)", "twelve", "unknown"},
      {"AFNumber_Format(2, 9, 0, 0, \"\", true)", "12", "unknown"},
      {"AFNumber_Format(2, 0, 0, 0, \"\", true); event.value += 1", "12", "unknown"},
      {"AFNumber_Format(2, 0, 0, 0, \"\\xA3\", true)", "1.005", "£1.01"},
      {"AFNumber_Format(2, 0, 0, 0, \"\\\"\", true)", " +5", "\"5.00"},
      {"AFNumber_Format(2, 0, 0, 0, \"\", true)", "1,234", "unknown"},  // a thousand, or little more than one?
      {"AFNumber_Format(0, 0, 0, 0, \"\", true)", "12345678901234567890", "unknown"},
      {"AFNumber_Format(2, 0, 0, 0, \"\\u24\",true);", "99.5", "99.5"},  // so LibreOffice writes "$"
      {"AFNumber_Format(2, 0, 0, 0, \"\\u20ac\",true); if (event.value == 0) event.value = ''", "0", "unknown"},
      {"AFNumber_Format(2, 0, 0, 0, \"\\n\",true);", "99.5", "unknown"},
      {"AFSpecial_Format(0)", "01234", "01234"},
      {"AFSpecial_Format(1)", "012345678", "01234-5678"},
      {"AFSpecial_Format(2)", "8005551234", "(800) 555-1234"},
      {"AFSpecial_Format(2)", "5551234", "555-1234"},
      {"AFSpecial_Format(3)", "123-45-6789", "123-45-6789"},
      {"AFSpecial_Format(3)", "12345", "unknown"},
      {"AFDate_FormatEx(\"dd.mm.yyyy\")", "01.02.2026", "01.02.2026"},
      {"AFDate_FormatEx(\"mm/dd/yy\")", "02/01/26", "02/01/26"},
      {"AFDate_FormatEx(\"mm/dd/yy\")", "2026-02-01", "unknown"},
      {"AFTime_FormatEx(\"HH:MM\")", "13:05", "13:05"},
      {"AFTime_FormatEx(\"h:MMtt\")", "13:05", "unknown"},
      {"AFDate_FormatEx(\"d mmm yyyy\")", "1 Feb 2026", "unknown"},
      // What people type, and how viewers write it out.
      {"AFDate_FormatEx(\"dd.mm.yyyy\")", "1.2.2026", "01.02.2026"},
      {"AFDate_FormatEx(\"dd/mm/yyyy\")", "1.2.26", "01/02/2026"},
      {"AFDate_FormatEx(\"mm/dd/yy\")", "1/2/2026", "01/02/26"},
      {"AFTime_FormatEx(\"HH:MM\")", "9:05", "09:05"},
      {"AFDate_FormatEx(\"dd/mm/yyyy\")", "1/2/65", "unknown"},
      {"AFDate_FormatEx(\"mm/dd/yyyy\")", "31/1/2026", "unknown"},
      {"AFTime_FormatEx(\"HH:MM\")", "9:05:30", "unknown"},
  };
  // The rows have no names, so script and value are printed to tell which one failed.
  for (const auto& [script, value, wanted] : kRows) EXPECT_EQ(Show(script, value), wanted) << script << " " << value;
}

}  // namespace
