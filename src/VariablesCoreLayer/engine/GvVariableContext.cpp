/*
 * Gathers the names of a run's variables, evaluates them through the engine and boxes each value
 * in the type that its parameter asks for. Names are kept without duplicates; EvaluatePending
 * tries them all, and GetValue then reads one and passes it through BoxValue. Values that the
 * engine has remembered are not computed again, while a variable that failed is tried anew on each
 * pass.
 */
#include "VariablesCoreLayer/engine/GvVariableContext.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/values/GvVariableTypes.h"

namespace {

GRangeSet ReadRanges(const GvValue& value) {
  const GString text = GvValue(std::u16string(GvTrim(value.ToText()))).ToString();
  GRangeSet ranges;
  // Blank text gives an empty set and is not a failure.
  if (!text.IsEmpty() && ranges.Parse(text) != 0) throw GvException(GvText::kNotARange, text);
  return ranges;
}

std::optional<GValue> BoxValue(const GvValue& value, std::uint32_t type) {
  const auto text = [&] { return std::string(value.ToString().ToUTF8().c_str()); };  // up to a zero
  // A lambda, so that a value that is no number can still be boxed as text, bytes or ranges: the
  // conversion runs in the two numeric cases alone.
  const auto number = [&] {
    return GvVariableTypes::IsLengthWithUnit(value) ? GvVariableTypes::ConvertLength(value, GString())
                                                    : GvVariableTypes::RequireNumber(value);
  };
  switch (type) {
    case GValueType<bool>::code:
      return GValue(value.ToBool());
    case GValueType<GBuffer>::code:
      return GValue(GBuffer::FromStdString(text()));
    case GValueType<GRangeSet>::code:
      return GValue(ReadRanges(value));
    case GValueType<GString>::code:
      return GValue(GString::FromUTF8(text()));
    case GValueType<std::int32_t>::code:
      return GValue(number().ToInt());
    case GValueType<double>::code:
      return GValue(number().ToDouble());
    default:
      return std::nullopt;
  }
}

}  // namespace

void GvVariableContext::AddVariableNames(const GTable<GString>& names) {
  for (const GString& name : names) names_.AddUnique(name);
}

bool GvVariableContext::EvaluatePending() {
  bool isGood = true;
  for (const GString& name : names_) {
    try {
      engine_.EvaluateVariable(name);
    } catch (const GAbortException&) {
      // Caught first, so that the handler below can't take a cancel for a failed variable.
      throw;
    } catch (const GException&) {
      // The loop goes on, so that one pass records the errors of all the failing variables.
      isGood = false;
    }
  }
  return isGood;
}

std::optional<GValue> GvVariableContext::GetValue(const GString& name, std::uint32_t type) {
  names_.AddUnique(name);
  // The answer is dropped on purpose: another variable's failure must not keep this one from its
  // value.
  EvaluatePending();
  return GvEvaluateVariableAs(engine_, name, type);
}

std::optional<GValue> GvEvaluateVariableAs(GvVariableEngine& engine, const GString& name, std::uint32_t type) {
  try {
    return BoxValue(engine.EvaluateVariable(name), type);
  } catch (const GAbortException&) {
    throw;
  } catch (const GException& exception) {
    engine.GetResults().errors.Put(name, exception.GetFullMessage());  // the conversion's too
    return std::nullopt;
  }
}

// Boxes 1 as a sample, so a case added to BoxValue counts here without a second list of types, as
// long as it can take a 1.
bool GvCanEvaluateAs(std::uint32_t type) { return BoxValue(GvValue(std::int32_t{1}), type).has_value(); }
