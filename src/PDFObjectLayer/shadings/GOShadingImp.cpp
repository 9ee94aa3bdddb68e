/*
 * Reads the shared entries of a shading dictionary, keeps what it has read, and writes
 * replacements for the colour space and the functions. Getters fill the mutable members on first
 * use, and a setter drops those that its write makes stale. A new colour space with another number
 * of components takes an adapted copy of the function and a resized background with it. The
 * functions also serve to evaluate colours and to tell which components may carry ink.
 */
#include "PDFObjectLayer/shadings/GOShadingImp.h"

#include <algorithm>
#include <span>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "BasicFrameworkCoreLayer/functions/GShadingFunctionAdapter.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/elements/GOXObjectErrors.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunctionType0.h"
#include "PDFObjectLayer/functions/GOFunctionType2.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Of a "Function" entry; none when one of them is unusable.
GOShadingImp::Functions ReadFunctions(const GAObject& entry) {
  GOShadingImp::Functions functions;
  if (entry.IsNull()) return functions;
  const std::int32_t count = entry.Is(kGAArray) ? GAArray::FromObject(entry).GetCount() : 1;
  for (std::int32_t i = 0; i < count; ++i) {
    const GAObject object = entry.Is(kGAArray) ? GAArray::FromObject(entry).GetAt(i) : entry;
    // One unusable function empties the whole list, because with several of them the index of a
    // function is the index of its component.
    if (object.IsNull() || !functions.Append(GOObjectFactory::GetInstance()->CreateFunction(object))) return {};
  }
  return functions;
}

// Finds the outputs of a function that can differ from one value.
class VaryingOutputs {
 public:
  VaryingOutputs(double value, std::span<bool> marks) : value_(value), marks_(marks) {}

  // Goes down through stitching functions and marks an output unless it is shown to stay at the
  // value. What can't be examined marks everything. seen_ ends cycles and spares a second look at
  // a shared piece; marks are set but never cleared, so the results of all pieces add up.
  void MarkVaryingOutputs(const GOFunction& function) {
    if (!seen_.insert(&function).second) return;
    if (function.GetKind() == GOFunction::kStitching) {
      const auto& parts = static_cast<const GOFunctionType3&>(function).GetFunctions();
      if (parts.IsEmpty()) MarkAll();
      for (const GSharedObject<GOFunction>& part : parts) part ? MarkVaryingOutputs(*part) : MarkAll();
      return;
    }
    const bool isExponential = function.GetKind() == GOFunction::kExponential;
    if (!isExponential && function.GetKind() != GOFunction::kSampled) return MarkAll();
    const std::int32_t count = std::min(function.GetOutputCount(), static_cast<std::int32_t>(marks_.size()));
    for (std::int32_t i = 0; i < count; ++i) {
      // A Range of 0 0 holds an output at 0 whatever the function computes.
      if (marks_[i] || IsHeldByRange(function, i)) continue;
      marks_[i] = isExponential ? Varies(static_cast<const GOFunctionType2&>(function), i)
                                : Varies(static_cast<const GOFunctionType0&>(function).GetSampledFunction(), i);
    }
  }

 private:
  void MarkAll() { std::fill(marks_.begin(), marks_.end(), true); }
  bool IsHeldByRange(const GOFunction& function, std::int32_t i) const {
    const GTable<double>* range = function.GetRange();
    return range && range->GetCount() >= 2 * i + 2 && (*range)[2 * i] == value_ && (*range)[2 * i + 1] == value_;
  }
  bool Varies(const GOFunctionType2& function, std::int32_t i) const {
    // With N = 0 the power is 1 for every input, which leaves C1 alone, so C0 doesn't count.
    return function.GetC1()[i] != value_ || (function.GetN() != 0 && function.GetC0()[i] != value_);
  }
  bool Varies(const GSampledFunction& function, std::int32_t i) const {
    GTable<double> origin, first;
    origin.SetCount(function.GetInputCount());
    function.EvaluateAtIndex(origin, first);
    // The decoded output is compared with the value at one point only. After that it is enough
    // that the raw samples of this output are all the same, since equal ones decode equally.
    if (i >= first.GetCount() || first[i] != value_) return true;
    const GTable<double>& samples = function.GetSamples();
    if (i >= samples.GetCount()) return false;
    // A double, as the product of the sizes could overflow an integer.
    double promised = function.GetOutputCount();
    for (const std::int32_t size : function.GetSize()) promised *= size;
    if (samples.GetCount() < promised && samples[i] != 0) return true;  // the missing ones are 0
    // The outputs of one point lie side by side: with 4 outputs, output 1 has the samples 1, 5, 9
    // and so on.
    for (std::int32_t k = i; k < samples.GetCount(); k += function.GetOutputCount()) {
      if (samples[k] != samples[i]) return true;
    }
    return false;
  }

  double value_;
  std::span<bool> marks_;
  std::unordered_set<const GOFunction*> seen_;
};

template <class T>
GTable<T> RepeatedValue(std::int32_t count, T value) {
  GTable<T> values;
  values.SetCount(count);
  std::fill(values.begin(), values.end(), value);
  return values;
}

}  // namespace

GOShadingImp::GOShadingImp(const GAObject& shading, std::uint32_t typeMask) : object_(shading) {
  if (!shading.Is(typeMask)) throw GAExWrongObjectType();
}

GOShadingImp::~GOShadingImp() = default;

GADict GOShadingImp::GetDict() const {
  // Relies on the type mask of the constructor, which has to let in nothing but dictionaries and
  // streams.
  return object_.Is(kGADict) ? GADict::FromObject(object_) : GAStream::FromObject(object_).GetDict();
}

// References from GetFunctions and GetBackground end here, as they point into these members.
void GOShadingImp::ForgetEntries() {
  colorSpace_.Reset();
  functions_.reset();
  background_.reset();
  box_.reset();
}

// Colours.

GSharedObject<GOColorSpaceResource> GOShadingImp::GetColorSpace() const {
  if (colorSpace_) return colorSpace_;
  const GAObject entry = GetColorSpaceObject();
  const GOColorSpaceRef space = entry.IsNull() ? nullptr : GOObjectFactory::GetInstance()->CreateColorSpace(entry);
  // Nothing is kept on failure, so the next call reads the entry again and throws again.
  if (!space || !space->IsNonPattern()) throw GOSimpleException(GOCode::kGetShadingColorSpace);
  return colorSpace_ = space;
}

std::int32_t GOShadingImp::GetComponentCount() const { return GetColorSpace()->GetComponentCount(); }

GAObject GOShadingImp::GetColorSpaceObject() const { return GetDict().Get("ColorSpace"_name); }

void GOShadingImp::SetColorSpaceObject(const GAObject& space) {
  GAObject usable = space;
  usable.CopyIntoDoc(object_.GetDoc());
  GetDict().Put("ColorSpace"_name, usable);
  colorSpace_.Reset();
}

// Empty unless there is a single function that can do it: each of several has to have one output, and the colours in
// the data of a mesh can't be adapted at all.
GAObject GOShadingImp::CopyFunctionsFor(std::int32_t outputs) const {
  // Asks before copying, so a refusal leaves no unused copy in the document. The output count is
  // then set on the copy alone.
  if (GetFunctions().GetCount() != 1 || !GetFunctions()[0]->CanSetOutputCount(outputs)) return {};
  GAObject copy = GetFunctions()[0]->GetObject();
  GADeepCloneStrategy strategy;
  copy.ReplaceWithCopy(strategy, object_.GetDoc());
  const GSharedObject<GOFunction> function = GOObjectFactory::GetInstance()->CreateFunction(copy);
  return function && function->SetOutputCount(outputs) ? copy : GAObject();
}

bool GOShadingImp::SetColorSpace(const GSharedObject<GOColorSpaceResource>& space) {
  const std::int32_t count = space->GetComponentCount();
  const bool adapts = count != GetComponentCount();
  const GAObject function = adapts ? CopyFunctionsFor(count) : GAObject();
  // All that can refuse comes before the first write, so false means an unchanged dictionary.
  // Going from 4 components to 3 needs a function that can give 3 outputs, and cuts the background
  // to 3 numbers.
  if (adapts && !function.IsValid()) return false;
  GTable<double> background = adapts ? GetBackground() : GTable<double>();
  GOFailingAs(GOCode::kWriteShadingColorSpace, [&] {
    SetColorSpaceObject(space->GetObject());
    if (adapts) GetDict().Put("Function"_name, function);
    if (background.IsEmpty()) return;
    background.SetCount(count);  // as the colours of the function
    GetDict().Put("Background"_name, GONewNumbers(object_.GetDoc(), background));
  });
  // The virtual call lets derived types drop what they keep as well; it follows the writes so that
  // later reads see the new entries.
  ForgetEntries();
  // Of a direct object the entry is a copy, and who replaces the space looks for that.
  if (GetColorSpaceObject() == space->GetObject()) colorSpace_ = space;
  return true;
}

const GTable<double>& GOShadingImp::GetBackground() const {
  if (!background_) {
    const GAObject entry = GetDict().Get("Background"_name);
    // A missing entry is kept as an empty table, which differs from not having been read.
    background_ = entry.IsNull() ? GTable<double>() : GOReadNumbers(entry);
  }
  return *background_;
}

bool GOShadingImp::GetBackgroundColor(GTable<double>& color) const {
  if (GetBackground().IsEmpty()) return false;
  color = GetBackground();
  return true;
}

void GOShadingImp::GetEndColors(GTable<double>& first, GTable<double>& second) const {
  // In an additive space the first colour is all 1 and the second all 0; in others it is the
  // reverse.
  const double noInk = GetColorSpace()->IsAdditive() ? 1 : 0;
  first = RepeatedValue(GetComponentCount(), noInk);
  second = RepeatedValue(GetComponentCount(), 1 - noInk);
}

GTable<bool> GOShadingImp::GetUsedComponents(bool) const { return RepeatedValue(GetComponentCount(), true); }

std::optional<double> GOShadingImp::FindNoInk() const {
  // Gray is white at 1, and ink amounts are none at 0. An ICC space counts as ink only with as
  // many components as CMYK. One component of an RGB colour tells nothing without the others, so
  // such spaces get no value.
  switch (GetColorSpace()->GetFamily()) {
    case GOColorSpaceResource::kDeviceGray:
      return 1;
    case GOColorSpaceResource::kDeviceCMYK:
    case GOColorSpaceResource::kSeparation:
    case GOColorSpaceResource::kDeviceN:
      return 0;
    case GOColorSpaceResource::kICCBased:
      if (GetComponentCount() == GOCMYKValue::kCount) return 0;
      [[fallthrough]];
    default:
      return {};
  }
}

GTable<bool> GOShadingImp::FindUsedComponents(bool withBackground) const {
  const std::optional<double> noInk = FindNoInk();
  // Named with its class to bypass the virtual call: an override that itself uses
  // FindUsedComponents would otherwise recurse without end.
  if (!noInk) return GOShadingImp::GetUsedComponents(withBackground);
  GTable<bool> used = RepeatedValue(GetComponentCount(), false);
  for (std::int32_t i = 0; withBackground && i < std::min(used.GetCount(), GetBackground().GetCount()); ++i) {
    used[i] = GetBackground()[i] != *noInk;
  }
  const Functions& functions = GetFunctions();
  for (std::int32_t i = 0; i < std::min(used.GetCount(), functions.GetCount()); ++i) {
    // A single function gets the marks of all components, one of several just its own. The span
    // needs the bools side by side in memory, so the table can't be swapped for a
    // std::vector<bool>.
    const std::span<bool> marks(&used[i], functions.GetCount() == 1 ? used.end() : &used[i] + 1);
    VaryingOutputs(*noInk, marks).MarkVaryingOutputs(*functions[i]);
  }
  return used;
}

// The box.

GRect GOShadingImp::GetGivenBox() const {
  GRect box = kEverywhere;
  if (const GAObject entry = GetDict().Get("BBox"_name); !entry.IsNull())
    GAReadRectFromArray(GAArray::FromObject(entry), box);
  return box;
}

GRect GOShadingImp::GetBBox() const {
  if (box_) return *box_;
  GRect box = GetGivenBox();
  // The shape limits the box only when GetShapeBounds returns true; without a limit the given box
  // stands.
  if (GRect shape; GetShapeBounds(shape)) box = box.Intersect(shape);
  return box_.emplace(box);
}

bool GOShadingImp::IsOutsideBox(const GPoint& point) const {
  const GRect box = GetBBox();
  return !box.IsUnbounded() && !box.Contains(point);
}

// Functions.

GTable<double> GOShadingImp::GetDomain() const {
  const GAObject entry = GetDict().Get("Domain"_name);
  return entry.Is(kGAArray) ? GOReadNumbers(entry) : GTable<double>();
}

const GOShadingImp::Functions& GOShadingImp::GetFunctions() const {
  // An empty result is kept, too, so unusable functions are not read again for each colour.
  if (!functions_) functions_ = ReadFunctions(GetDict().Get("Function"_name));
  return *functions_;
}

std::unique_ptr<GShadingFunctionAdapter> GOShadingImp::CreateFunctionAdapter() const {
  GTable<GFunction*> functions;
  // Plain pointers: the functions belong to functions_, which SetFunction and ForgetEntries reset.
  for (const GSharedObject<GOFunction>& function : GetFunctions()) functions.Append(function.Get());
  return functions.IsEmpty() ? nullptr : std::make_unique<GShadingFunctionAdapter>(functions);
}

void GOShadingImp::SetFunction(const GOFunction& function) {
  GAObject usable = function.GetObject();
  usable.CopyIntoDoc(object_.GetDoc());
  GetDict().Put("Function"_name, usable);
  functions_.reset();
}

bool GOShadingImp::ReplaceFunction(const GSharedObject<GOFunction>& function) {
  const std::unique_ptr<GShadingFunctionAdapter> old = CreateFunctionAdapter();
  // The adapter gives the counts of all old functions together, so one function with three outputs
  // can replace three with one each. SetFunction resets the functions behind old, which must not
  // be used after it.
  const bool fits = function && old && function->GetInputCount() == old->GetInputCount() &&
                    function->GetOutputCount() == old->GetOutputCount() &&
                    AcceptsDomain(function->GetDomain(), old->GetDomain());
  if (fits) SetFunction(*function);
  return fits;
}

void GOShadingImp::Evaluate(const GTable<double>& inputs, GTable<double>& outputs) const {
  outputs.Clear();
  const Functions& functions = GetFunctions();
  if (functions.GetCount() == 1) return functions[0]->Evaluate(inputs, outputs);
  GTable<double> part;
  for (const GSharedObject<GOFunction>& function : functions) {
    part.Clear();
    function->Evaluate(inputs, part);
    // A function without output still gets its place, filled with 0, so the components after it
    // don't shift.
    outputs.Append(part.IsEmpty() ? 0 : part[0]);
  }
}

bool GOShadingImp::EvaluateColor(const GTable<double>& inputs, GTable<double>& color) const {
  GTable<double> outputs;
  Evaluate(inputs, outputs);
  // Without functions there is no output, and the caller's color stays as it was.
  if (outputs.IsEmpty()) return false;
  color = std::move(outputs);
  return true;
}
