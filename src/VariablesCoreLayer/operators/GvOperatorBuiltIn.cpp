/*
 * Each operator here is a plain function over its arguments, and one class wraps them all. A table
 * pairs identifiers with functions; registration makes a GvOperatorBuiltIn for each row, whose
 * Evaluate calls the row's function. Comparisons set the first argument against the others and
 * stop at the one that decides, so those after it are not evaluated and can't fail. Work on texts
 * starts by joining the text arguments.
 */
#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/operators/GvOperatorRegistry.h"

// Comparisons and work on texts that need no script.

namespace {

// Equality allows this much and the orderings demand more, so 1.0005 and 1 are equal and neither
// is the greater.
constexpr double kSameNumber = 0.001;
constexpr std::size_t kLongestText = 16 << 20;  // a chain of operators can double a text at each step

std::u16string JoinedText(GvArguments& arguments, std::int32_t from) {
  std::u16string text;
  for (std::int32_t i = from; i < arguments.Count(); ++i) {
    // Added for an empty argument too, so "a", "" and "b" are joined with two blanks.
    if (i > from) text += u' ';
    text += arguments.At(i).ToText();
    // Counts UTF-16 units, 16,777,216 at most, and is checked after each argument so that the text
    // stops growing early.
    if (text.size() > kLongestText) throw GMemoryException();
  }
  return text;
}

// Whether the test holds between the first argument and each other one.
template <class Test>
GvValue HoldsForAll(GvArguments& arguments, Test test) {
  // With nothing to compare, no pair contradicts the test. InRange answers false in the same case.
  if (arguments.Count() < 2) return GvValue(true);
  const GvValue first = arguments.At(0);
  for (std::int32_t i = 1; i < arguments.Count(); ++i) {
    if (!test(first, arguments.At(i))) return GvValue(false);
  }
  return GvValue(true);
}

// As "1,500" or "4 pages" do. What is empty or missing counts as 0.
bool SaysNoNumber(const GvValue& value) {
  if (!value.IsText()) return false;
  const std::u16string text = value.ToText();
  return !GvTrim(text).empty() && !GvParseNumber(text);
}

GvValue Equals(GvArguments& arguments) {
  return HoldsForAll(arguments, [](const GvValue& a, const GvValue& b) {
    // Texts are compared, without regard to case, when neither side is a number. One number is
    // enough to have both read as numbers, so "4 pages" is never equal to 4.
    if (!a.IsNumber() && !b.IsNumber()) return GvToLower(a.ToText()) == GvToLower(b.ToText());
    if (SaysNoNumber(a) || SaysNoNumber(b)) return false;
    // The exact comparison is for infinities: the difference of two equal ones is NaN, which fails
    // the second test.
    return a.ToDouble() == b.ToDouble() || std::abs(a.ToDouble() - b.ToDouble()) <= kSameNumber;
  });
}

// Taken for 0, an amount that is written in another way would switch off what is meant for large ones.
double NumberOf(const GvValue& value) {
  if (SaysNoNumber(value)) throw GvException(GvText::kNotANumber, value.ToString());
  return value.ToDouble();
}

// The first must exceed each of the others: 5, 3, 4 holds, but 5, 3, 5 does not.
GvValue GreaterThan(GvArguments& arguments) {
  return HoldsForAll(arguments,
                     [](const GvValue& a, const GvValue& b) { return NumberOf(a) - NumberOf(b) > kSameNumber; });
}

GvValue LessThan(GvArguments& arguments) {
  return HoldsForAll(arguments,
                     [](const GvValue& a, const GvValue& b) { return NumberOf(b) - NumberOf(a) > kSameNumber; });
}

// The trimming function is a template argument, so that each form is a plain function that fits
// Kind.
template <std::u16string_view (*kTrim)(std::u16string_view)>
GvValue Trimmed(GvArguments& arguments) {
  // The view that kTrim returns points into the joined text, which lives until the end of this
  // statement; the copy has to be made within it.
  return GvValue(std::u16string(kTrim(JoinedText(arguments, 0))));
}

// Each run of white space becomes one blank.
GvValue NormalizeWhitespace(GvArguments& arguments) {
  std::u16string text = JoinedText(arguments, 0);
  // Must come before the runs are collapsed, since only blanks are compared there: a tab and a
  // line break become two blanks, and then one.
  std::ranges::replace_if(text, GvIsSpace, u' ');
  text.erase(std::unique(text.begin(), text.end(), [](char16_t a, char16_t b) { return a == u' ' && b == u' '; }),
             text.end());
  return GvValue(std::move(text));
}

GvValue SimplifyWhitespace(GvArguments& arguments) {
  // Normalizing can leave one blank at either end, which the trim takes off.
  return GvValue(std::u16string(GvTrim(NormalizeWhitespace(arguments).ToText())));
}

GvValue Substring(GvArguments& arguments) {
  std::u16string part;
  if (arguments.Count() < 2) return GvValue(part);
  const std::u16string text = JoinedText(arguments, 1);
  // Positions count from 1: 2 and 3 take "bc" from "abcd". The result keeps the order of the text,
  // whatever the order of the positions, and a character outside the basic plane takes up two of
  // them.
  const GRangeSet positions(arguments.At(0).ToString());
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (positions.Contains(static_cast<std::int32_t>(i + 1))) part += text[i];
  }
  return GvValue(std::move(part));
}

// "[1, 10]", with the bounds in either order.
bool IsInRange(double value, std::u16string range) {
  std::erase(range, u' ');
  const std::size_t comma = range.find(u',');
  // With a bracket at each end the comma lies between them, so the lengths below can't wrap
  // around.
  if (!range.starts_with(u'[') || !range.ends_with(u']') || comma == range.npos) return false;
  const std::optional<double> a = GvParseNumber(range.substr(1, comma - 1));
  // In "[1,10]" the comma is at 2 and the size is 6, so this takes 2 characters from 3, "10".
  const std::optional<double> b = GvParseNumber(range.substr(comma + 1, range.size() - comma - 2));
  return a && b && value >= std::min(*a, *b) && value <= std::max(*a, *b);
}

GvValue InRange(GvArguments& arguments) {
  if (arguments.Count() < 2) return GvValue(false);
  // A first argument that is no number throws, whereas a range that can't be read merely doesn't
  // match.
  const double value = NumberOf(arguments.At(0));
  for (std::int32_t i = 1; i < arguments.Count(); ++i) {
    // One matching range is enough, unlike the comparisons above, which need all to hold.
    if (IsInRange(value, arguments.At(i).ToText())) return GvValue(true);
  }
  return GvValue(false);
}

class GvOperatorBuiltIn final : public GvOperator {
 public:
  struct Kind {
    const char* identifier;
    GvValue (*evaluate)(GvArguments&);
  };
  explicit GvOperatorBuiltIn(const Kind& kind) : kind_(kind) {}
  GInternedName GetIdentifier() const override { return GInternedName(kind_.identifier); }
  GvValue Evaluate(GvEnvironment&, GvArguments& arguments) const override { return kind_.evaluate(arguments); }
  GvOperatorRef Clone() const override { return GvOperatorRef(new GvOperatorBuiltIn(kind_)); }

 private:
  // Refers to a row of the static table below, also in clones, so a Kind must outlive its
  // operators.
  const Kind& kind_;
};

constexpr GvOperatorBuiltIn::Kind kBuiltInKinds[] = {
    {"com.norvane.operator.equals", Equals},
    {"com.norvane.operator.greaterthan", GreaterThan},
    {"com.norvane.operator.lessthan", LessThan},
    {"com.norvane.operator.inrange", InRange},
    {"com.norvane.operator.whitespace.trimleading", Trimmed<GvTrimFront>},
    {"com.norvane.operator.whitespace.trimtrailing", Trimmed<GvTrimBack>},
    {"com.norvane.operator.whitespace.trim", Trimmed<GvTrim>},
    {"com.norvane.operator.whitespace.simplify", SimplifyWhitespace},
    {"com.norvane.operator.whitespace.normalize", NormalizeWhitespace},
    {"com.norvane.operator.substring", Substring},
};

}  // namespace

void GvRegisterBuiltInOperators(GvOperatorRegistry& registry) {
  // By reference, since the operator keeps the address of the row; a copy would be gone after each
  // turn.
  for (const GvOperatorBuiltIn::Kind& kind : kBuiltInKinds)
    registry.Register(GvOperatorRef(new GvOperatorBuiltIn(kind)));
}
