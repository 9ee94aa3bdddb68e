/*
 * Evaluates exponential curves and the stitching functions that join other functions along one
 * input. Each class reads its dictionary once into an Entries value, which fills in defaults and
 * evens out lengths so that evaluation can index without checks. A stitching function finds the
 * part for its input, maps the input through that part's Encode pair and hands it on, possibly to
 * another stitching function. Nesting is measured before parts are created, which bounds this
 * recursion.
 */
#include "PDFObjectLayer/functions/GOFunctionType2.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

GTable<double> ReadNumbersOr(const GAObject& entry, GTable<double> other) {
  return entry.Is(kGAArray) ? GOReadNumbers(entry) : other;
}

// Measures how deeply the "Functions" of PDF objects nest, each object once.
class NestingGauge {
 public:
  static constexpr std::int32_t kTooDeep = GOFunctionType3::kMaxDepth;

  // 1 for a function without parts; kTooDeep for that many levels and more, and for rings.
  std::int32_t GetLevels(const GAObject& function, std::int32_t above = 0) {
    if (!function.Is(kGADict | kGAStream)) return 1;
    const GAObject entry = GAGetDictOf(function).Get("Functions"_name);
    if (!entry.Is(kGAArray)) return 1;
    // Ends the descent by depth, before a long chain of different objects can exhaust the stack.
    if (above >= kTooDeep) return kTooDeep;
    // The key is the Functions array, so dictionaries that share one array share its result. The
    // provisional value makes a ring add up to kTooDeep on the way back.
    const auto [known, isNew] = levels_.emplace(entry, kTooDeep);  // which a ring finds there
    if (!isNew) return known->second;
    const GAArray parts = GAArray::FromObject(entry);
    std::int32_t levels = 1;
    for (std::int32_t i = 0; i < parts.GetCount() && levels < kTooDeep; ++i) {
      levels = std::max(levels, 1 + GetLevels(parts.GetAt(i), above + 1));
    }
    // Looks the entry up again because the recursion may have grown the map, which invalidates the
    // iterator. A function of two exponential parts gets 2.
    return levels_[entry] = std::min(levels, kTooDeep);
  }

 private:
  std::unordered_map<GAObject, std::int32_t> levels_;
};

// All that a stitching function is finally made of, each once; null stands for a part without a function.
std::vector<GOFunction*> CollectLeaves(const GOFunctionType3& root) {
  // The pointers are borrowed: the entries of the stitching functions own the parts.
  std::vector<GOFunction*> leaves;
  std::unordered_set<const GOFunction*> met;
  for (std::vector<const GOFunctionType3*> waiting{&root}; !waiting.empty();) {
    const GOFunctionType3* const stitching = waiting.back();
    waiting.pop_back();
    for (const GSharedObject<GOFunction>& part : stitching->GetFunctions()) {
      // Null goes into the set like any pointer, so several missing parts leave one null among the
      // leaves.
      if (!met.insert(part.Get()).second) continue;
      if (part && part->GetKind() == GOFunction::kStitching) {
        waiting.push_back(static_cast<const GOFunctionType3*>(part.Get()));
      } else {
        leaves.push_back(part.Get());
      }
    }
  }
  return leaves;
}

}  // namespace

GOFunctionType2::Entries& GOFunctionType2::Read() const {
  if (entries_) return *entries_;
  const GADict dict = GetDict();
  Entries entries{dict.GetNumber("N"_name).GetDouble(), ReadNumbersOr(dict.Get("C0"_name), {0}),
                  ReadNumbersOr(dict.Get("C1"_name), {1})};
  // The length of C1 decides the number of outputs, and C0 must reach as far. C0 [0.2] with C1 [1
  // 0 0] becomes [0.2 0 0]; a longer C0 is kept.
  entries.c0.SetCount(std::max(entries.c0.GetCount(), entries.c1.GetCount()));
  return *(entries_ = std::move(entries));
}

void GOFunctionType2::Evaluate(const GTable<double>& in, GTable<double>& out) const {
  // Clearing first means that in and out must be different tables, and that out is empty if
  // reading throws.
  out.Clear();
  const Entries& entries = Read();
  if (in.GetCount() != 1) return;
  const double x = ClipInput(0, in[0]);
  const double t = entries.exponent == 1 ? x : std::pow(x, entries.exponent);
  out.SetCount(entries.c1.GetCount());
  // For C0 0.2, C1 1, N 2 and x 0.5, t is 0.25 and the output 0.4.
  for (std::int32_t i = 0; i < out.GetCount(); ++i) out[i] = entries.c0[i] + (entries.c1[i] - entries.c0[i]) * t;
  ClipOutputs(out);
}

bool GOFunctionType2::IsCutByRange(double x) const {
  GTable<double> outputs;
  Evaluate({x}, outputs);
  const Entries& entries = Read();
  // Here x is not clipped to the Domain, so a point outside it also counts as cut where the curve
  // goes on changing.
  const double t = std::pow(x, entries.exponent);
  for (std::int32_t i = 0; i < outputs.GetCount(); ++i) {
    if (!GDoubleEqual(outputs[i], entries.c0[i] + (entries.c1[i] - entries.c0[i]) * t)) return true;
  }
  return false;
}

bool GOFunctionType2::SetOutputCount(std::int32_t count) {
  if (!CanSetOutputCount(count)) return false;
  Entries& entries = Read();
  // Cached entries and dictionary change together; otherwise this object would evaluate
  // differently from one read anew.
  entries.c0.SetCount(count);
  entries.c1.SetCount(count);
  const GADict dict = GetDict();
  dict.Put("C0"_name, GONewNumbers(dict.GetDoc(), entries.c0, GOMemberKind(dict)));
  dict.Put("C1"_name, GONewNumbers(dict.GetDoc(), entries.c1, GOMemberKind(dict)));
  return true;
}

const GOFunctionType3::Entries& GOFunctionType3::Read() const {
  if (entries_) return *entries_;
  const GADict dict = GetDict();
  const GTable<double> inner = GOReadNumbers(dict.Get("Bounds"_name));
  const GAArray parts = dict.GetArray("Functions"_name);
  const GTable<double>& domain = GetDomain();

  Entries entries{{}, {domain[0]}, ReadNumbersOr(dict.Get("Encode"_name), {})};
  // Keeps whole pairs, and no more than there are parts. With 3 parts, 5 numbers shrink to 4, and
  // the loop adds 0 and 1 for the third.
  entries.encode.SetCount(std::min(entries.encode.GetCount() / 2, parts.GetCount()) * 2);
  NestingGauge gauge;
  for (std::int32_t i = 0; i < parts.GetCount(); ++i) {
    const GAObject part = parts.GetAt(i);
    // Must be known before the part is used: a ring would send Evaluate and GetRangeSize round
    // without end. An unusable part still takes its place as null, which keeps the indexes of the
    // three tables in step.
    const bool usable = gauge.GetLevels(part) < NestingGauge::kTooDeep;
    entries.functions.Append(usable ? GOObjectFactory::GetInstance()->CreateFunction(part) : nullptr);
    // Domain 0 to 1 with Bounds [0.5] and two parts gives 0, 0.5, 1. The last part ends with the
    // domain even if Bounds has more numbers, and a missing bound becomes that end too.
    entries.bounds.Append(i < inner.GetCount() && i + 1 < parts.GetCount() ? inner[i] : domain[1]);
    if (entries.encode.GetCount() == 2 * i) entries.encode.AppendTable({0, 1});
  }
  return *(entries_ = std::move(entries));
}

void GOFunctionType3::Evaluate(const GTable<double>& in, GTable<double>& out) const {
  out.Clear();
  const auto& [functions, bounds, encode] = Read();
  if (in.IsEmpty() || functions.IsEmpty()) return;
  const double x = ClipInput(0, in[0]);
  // An input equal to a bound belongs to the part after it, while the last part also takes the end
  // of the domain.
  std::int32_t i = 0;
  while (i + 1 < functions.GetCount() && x >= bounds[i + 1]) ++i;
  if (!functions[i]) return;
  const double width = bounds[i + 1] - bounds[i];
  // A reversed Encode pair works as well: between 0.5 and 1 with Encode 1 and 0, x 0.6 gives the
  // offset -0.2 and the input 0.8. A last part without width gets the start of its pair instead of
  // a division by zero.
  const double offset = width == 0 ? 0 : (x - bounds[i]) * (encode[2 * i + 1] - encode[2 * i]) / width;
  functions[i]->Evaluate({encode[2 * i] + offset}, out);
  ClipOutputs(out);
}

std::int32_t GOFunctionType3::GetOutputCount() const { return GetRangeSize() / 2; }

std::int32_t GOFunctionType3::GetRangeSize() const {
  const GTable<GSharedObject<GOFunction>>& functions = GetFunctions();
  // Follows the first part, not this function's own Range, which serves for clipping alone.
  return !functions.IsEmpty() && functions[0] ? functions[0]->GetRangeSize() : 0;
}

bool GOFunctionType3::CanSetOutputCount(std::int32_t count) const {
  // One null leaf is enough for a refusal.
  const std::vector<GOFunction*> leaves = CollectLeaves(*this);
  return std::all_of(leaves.begin(), leaves.end(),
                     [count](const GOFunction* leaf) { return leaf && leaf->CanSetOutputCount(count); });
}

bool GOFunctionType3::SetOutputCount(std::int32_t count) {
  // Asks all leaves before the first is changed, so a refusal leaves none altered.
  if (!CanSetOutputCount(count)) return false;
  for (GOFunction* leaf : CollectLeaves(*this)) leaf->SetOutputCount(count);
  return true;
}
