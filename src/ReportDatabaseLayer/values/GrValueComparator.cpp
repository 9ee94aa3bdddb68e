/*
 * Turns a comparison code into its stored symbol and into words for the reader. Both tables are
 * indexed by the code, so their order is that of the enum: kGreaterOrEqual is 5, which gives ">="
 * in the file and "more than or equal to" in a text.
 */
#include "ReportDatabaseLayer/values/GrValueComparator.h"

#include <iterator>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "ReportDatabaseLayer/values/GrValueVisitor.h"

namespace {

// Both by code.
constexpr const char* kComparatorNames[] = {
    "Unknown", "<", "<=", "=", "!=", ">=", ">", "!<", "!>", "almost equal", "almost equal or equal to"};
// Shorter than the names on purpose: codes from kNotLess on have a symbol to store but no words.
const GText kComparatorTexts[] = {{},
                                  {5201060, "less than"},
                                  {5201061, "less than or equal to"},
                                  {5201062, "equal to"},
                                  {5201063, "not equal to"},
                                  {5201064, "more than or equal to"},
                                  {5201065, "more than"}};

}  // namespace

// The upper bound is the length of the text table, so kNotLess, 7, gives an empty string instead
// of reading past its 7 entries.
GString GrValueComparator::GetText() const {
  return code_ >= kLess && code_ < std::ssize(kComparatorTexts) ? kComparatorTexts[code_].ToString() : GString();
}

void GrValueComparator::ReadFrom(const GAObject& stored) {
  const GAName name = GADict::FromObject(stored).GetName("Comparator"_name);
  code_ = GrStored::FindCode<Code>(kComparatorNames, name.GetName().GetText());
}

GAObject GrValueComparator::WriteTo(const GADoc& doc) const {
  const GADict dict = GrStored::NewDict(doc, GrValueTypeName(kType));
  dict.Put("Comparator"_name, GAName(doc, GInternedName(GrStored::GetName(kComparatorNames, code_))));
  return dict;
}

void GrValueComparator::Accept(GrValueVisitor& visitor) const { visitor.VisitComparator(*this); }
