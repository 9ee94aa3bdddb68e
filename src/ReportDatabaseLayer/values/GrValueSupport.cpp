/*
 * Turns report values into text and fetches typed values from report items. A visitor builds the
 * plain text, joining what it meets and converting lengths inside a value with a unit. The styled
 * forms split a table, rectangle or size into its parts and hand other kinds to the plain form.
 * The getters share one template, which resets the output if there is no value of the wanted kind.
 */
#include "ReportDatabaseLayer/values/GrValueSupport.h"

#include <cmath>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/text/GRectText.h"
#include "BasicFrameworkCoreLayer/text/GUnits.h"
#include "ReportDatabaseLayer/values/GrReportItem.h"
#include "ReportDatabaseLayer/values/GrValueComparator.h"
#include "ReportDatabaseLayer/values/GrValueFileInfo.h"
#include "ReportDatabaseLayer/values/GrValueGeometry.h"
#include "ReportDatabaseLayer/values/GrValueInkCoverage.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "ReportDatabaseLayer/values/GrValueTable.h"
#include "ReportDatabaseLayer/values/GrValueVisitor.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace GrValueSupport {
namespace {

GString NumberToText(double value, std::int32_t precision) {
  GString text;
  GrAppendNumber(value, precision, text);
  return text;
}

// Of a rectangle or a size; none for other kinds.
std::vector<double> GetCoordinates(const GrValue& value) {
  if (const auto* size = value.As<GrValueSize>()) return {size->GetSize().width, size->GetSize().height};
  if (const auto* rect = value.As<GrValueRect>()) {
    return {rect->GetRect().x0, rect->GetRect().y0, rect->GetRect().x1, rect->GetRect().y1};
  }
  return {};
}

// Collects one text over a whole walk through a value, so a new visitor is needed for each text.
// Lengths depend on whether the walk is inside a value with a unit, which the begin and end calls
// keep track of.
class GrValueToTextVisitor final : public GrValueVisitor {
 public:
  explicit GrValueToTextVisitor(std::int32_t precision) : precision_(precision) {}
  const GString& GetText() const { return text_; }

  void VisitNumber(const GrValueNumber& value) override {
    Emit(NumberToText(ConvertLength(value.GetValue()), precision_));
  }
  void VisitString(const GrValueString& value) override { Emit(value.GetText()); }
  void VisitStringID(const GrValueStringID& value) override { Emit(value.GetText()); }
  void VisitBool(const GrValueBool& value) override { Emit(GrTrueFalseText(value.GetValue())); }
  void VisitBuffer(const GrValueBuffer& value) override {
    GString text;
    GADecodeTextBytes(text, value.GetBytes());
    Emit(text);
  }
  void VisitRect(const GrValueRect& value) override { EmitCoordinates(value); }
  void VisitSize(const GrValueSize& value) override { EmitCoordinates(value); }
  void VisitComparator(const GrValueComparator& value) override { Emit(value.GetText()); }
  void VisitColorSpace(const GrValueColorSpace& value) override { Emit(value.GetText()); }
  void VisitReportItemString(const GrValueReportItemString& value) override { Emit(value.GetItemString().Format()); }
  void VisitFileInfo(const GrValueFileInfo& value) override {
    GPathName path;
    path.SetFromColonPath(value.GetFacts().path);
    Emit(path.GetLeafName());
  }
  void VisitObjectInfo(const GrValueObjectInfo& value) override {
    GString text;
    GRectToText(value.GetBox(), text);
    Emit(text);
  }
  void VisitInkCoverage(const GrValueInkCoverage& value) override {
    GString text = GString("Area=") + GrAreaText(value.GetArea());
    for (const GrInkCoverageEntry& ink : value.GetInks()) {
      text += GString("; ") + ink.name + GString("=") + GrAreaText(ink.level);
    }
    Emit(text);
  }
  void VisitWithUnit(const GrValueWithUnit&) override {
    // Values with a unit may be nested. The flag is reset at the outermost one alone, so that text
    // found at any depth inside it still counts at its end.
    if (unitDepth_++ == 0) hasLength_ = false;
  }
  void EndWithUnit(const GrValueWithUnit&) override {
    // The unit's name is added once, after the outermost value, and left out if nothing was
    // written that it could belong to.
    if (--unitDepth_ == 0 && hasLength_) GrAppendUnitName(text_);
  }

 private:
  // Only the elements of tables come one after another.
  void Emit(const GString& text) {
    GrAppendListed(text, ", ", text_);
    hasLength_ |= !text.IsEmpty();
  }
  void EmitCoordinates(const GrValue& value) {
    std::vector<double> numbers = GetCoordinates(value);
    for (double& number : numbers) number = ConvertLength(number);
    Emit(GrFormatNumberList(numbers, GString("("), GString(", "), GString(")"), precision_));
  }
  // Outside a value with a unit, numbers pass unchanged. Inside, they are taken as points: with a
  // unit of 72 points, 144 becomes 2. Division leaves small errors, so its result is snapped; a
  // unit of one point needs neither step.
  double ConvertLength(double points) const {
    const double unit = unitDepth_ > 0 ? GUnits::GetPointsPerPreferredUnit() : 1;
    return unit == 1 ? points : SnapNumber(points / unit, precision_);
  }

  GString text_;
  std::int32_t precision_;
  std::int32_t unitDepth_ = 0;
  bool hasLength_ = false;
};

// The separator applies to the outer level: elements are written by ValueToText, so a table within
// the table has its parts joined with ", " again. A kind without parts reads as it does in plain
// style.
GString ListToText(const GrValue& value, const char* separator, std::int32_t precision) {
  if (const auto* table = value.As<GrValueTable>()) {
    GString text;
    for (const auto& element : table->GetElements()) GrAppendListed(ValueToText(*element, precision), separator, text);
    return text;
  }
  const std::vector<double> numbers = GetCoordinates(value);
  if (numbers.empty()) return ValueToText(value, precision);
  return GrFormatNumberList(numbers, GString(), GString(separator), GString(), precision);
}

// Elements at even positions open a pair and those at odd ones close it: 1, 2, 3, 4 gives "[(1, 2)
// (3, 4)]". The last closing bracket gets no blank after it.
GString PairsToText(const GrValueTable& table, std::int32_t precision) {
  const auto& elements = table.GetElements();
  GString text("[");
  for (std::size_t i = 0; i < elements.size(); ++i) {
    const GString element = ValueToText(*elements[i], precision);
    text +=
        i % 2 == 0 ? GString("(") + element + GString(", ") : element + GString(i + 1 == elements.size() ? ")" : ") ");
  }
  return text + GString("]");
}

template <class Kind, class Result, class Get>
bool GetOfKind(const GrReportItem& item, std::int32_t index, const GInternedName& key, Result& out, Get get) {
  GrReportItem::ValueState state;
  const GrValue* value = item.GetTypedValueState(index, key, Kind::kType, state);
  // The value is touched only in the state that promises one of this kind. In other states the
  // caller's variable is overwritten with a default, so nothing stale stays in it.
  out = state == GrReportItem::kHasValue ? (value->As<Kind>()->*get)() : Result();
  return state == GrReportItem::kHasValue;
}

}  // namespace

GString ValueToText(const GrValue& value, std::int32_t precision) {
  GrValueToTextVisitor visitor(precision);
  value.Accept(visitor);
  return visitor.GetText();
}

// Pairs need a table and dimensions a size; for other kinds these two styles give an empty text
// instead of falling back on the plain one.
GString ValueToStyledText(const GrValue& value, Style style, std::int32_t precision) {
  switch (style) {
    case Style::kBlanks:
      return ListToText(value, " ", precision);
    case Style::kCommas:
      return ListToText(value, ", ", precision);
    case Style::kBrackets:
      return GString("[") + ListToText(value, " ", precision) + GString("]");
    case Style::kPairs:
      return value.As<GrValueTable>() ? PairsToText(*value.As<GrValueTable>(), precision) : GString();
    case Style::kDimensions:
      return value.As<GrValueSize>() ? ListToText(value, "x", precision) : GString();
    default:
      return ValueToText(value, precision);
  }
}

// Removes a stray unit in the fifth decimal. "12.34001" loses its last digit and becomes 12.34;
// for "12.33999" one hundred-thousandth is added, away from zero, so that -12.33999 moves to
// -12.34.
double SnapNumber(double value, std::int32_t precision) {
  constexpr std::size_t kDecimals = 5;
  constexpr double kLastDecimal = 0.00001;
  // Written as a negation so that a NaN is returned here as well.
  if (!(std::fabs(value) >= 1)) return value;
  const std::string text = NumberToText(value, precision).ToUTF8();
  // Goes on only if the text has exactly five decimals, so other precisions leave the value alone.
  // The length is tested first because the index would otherwise wrap around.
  if (text.size() <= kDecimals || text[text.size() - kDecimals - 1] != '.') return value;
  if (text.ends_with("001")) return GBuffer(text.substr(0, text.size() - 1)).ToDouble();
  return text.ends_with("999") ? value + std::copysign(kLastDecimal, value) : value;
}

bool GetString(const GrReportItem& item, std::int32_t index, const GInternedName& key, GString& out) {
  return GetOfKind<GrValueString>(item, index, key, out, &GrValueString::GetText);
}

bool GetStringIDText(const GrReportItem& item, std::int32_t index, const GInternedName& key, GString& out) {
  return GetOfKind<GrValueStringID>(item, index, key, out, &GrValueStringID::GetText);
}

bool GetBuffer(const GrReportItem& item, std::int32_t index, const GInternedName& key, GBuffer& out) {
  return GetOfKind<GrValueBuffer>(item, index, key, out, &GrValueBuffer::GetBytes);
}

bool GetBool(const GrReportItem& item, std::int32_t index, const GInternedName& key, bool& out) {
  return GetOfKind<GrValueBool>(item, index, key, out, &GrValueBool::GetValue);
}

bool GetDouble(const GrReportItem& item, std::int32_t index, const GInternedName& key, double& out) {
  return GetOfKind<GrValueNumber>(item, index, key, out, &GrValueNumber::GetValue);
}

bool GetLong(const GrReportItem& item, std::int32_t index, const GInternedName& key, std::int32_t& out) {
  // Needs no initial value, since GetDouble sets it to 0 when nothing is found.
  double number;
  const bool found = GetDouble(item, index, key, number);
  out = GrTruncateNumber(number);
  return found;
}

}  // namespace GrValueSupport
