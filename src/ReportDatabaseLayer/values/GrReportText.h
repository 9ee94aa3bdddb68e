#pragma once

#include <cstdint>
#include <span>

#include "BasicFrameworkCoreLayer/core/GString.h"

// Small texts of reports, in the current language and unit.

// In the place of a number of decimals: as many as it takes, up to five.
constexpr std::int32_t kGrAutomaticDigits = -1;

const GString& GrPlusMinusText(bool value);
const GString& GrYesNoText(bool value);
const GString& GrTrueFalseText(bool value);
const GString& GrChooseMessage(bool value, std::int32_t ifTrue, std::int32_t ifFalse);
// For states such as GrFileFacts::Thumbnails: 2 is all, 0 none, any other some.
const GString& GrChooseMessage3(std::int32_t state, std::int32_t ifAll, std::int32_t ifNone, std::int32_t ifSome);

// The next element of a list; an empty one leaves no separator.
void GrAppendListed(const GString& element, const char* separator, GString& text);
void GrAppendUnitName(GString& text);  // " mm"
void GrAppendNumber(double value, std::int32_t digits, GString& text);
GString GrFormatNumberList(std::span<const double> numbers, const GString& opening, const GString& separator,
                           const GString& closing, std::int32_t digits);
// Square points in the user's unit: "12.5" and "12.5 sq cm".
GString GrFormatArea(double area);
GString GrAreaText(double area);
// Makes "date - time" of a PDF date; false, and the text stays, when it is none. With `keepZone` it reads as written,
// else as a clock here shows it.
bool GrFormatPDFDateTime(GString& text, bool keepZone);
