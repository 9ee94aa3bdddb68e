/*
 * Turns PDF function objects into evaluators for the rasteriser. CreateFunction looks an object up
 * in known_ or else has BuildFunction choose a builder by FunctionType, and calls Initialize on a
 * new function before it is kept or returned. A stitching function calls back into CreateFunction
 * for its parts, so these are initialised before their parent. The recursion shares depth_, the
 * present nesting, and deepest_, the furthest level reached, from which heights are worked out.
 */
#include "renderer/PDFTools/FunctionFactory.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "renderer/GraphicsTools/Exception.h"
#include "renderer/GraphicsTools/Geometry.h"
#include "renderer/GraphicsTools/functions/FunctionType4.h"
#include "pdf-core/objects/GAStream.h"

namespace PDFTools {
namespace {

namespace gt = GraphicsTools;

enum FunctionType : std::int32_t { kSampled = 0, kExponential = 2, kStitching = 3, kCalculator = 4 };
constexpr std::int32_t kDeepestFunction = 32;
// A double, because it is compared with a product in double, which does not wrap around. Samples
// are stored as doubles, so 16,777,216 of them take 128 MiB.
constexpr double kMostSamples = 1 << 24;
constexpr std::int64_t kLongestProgram = 1 << 20;

template <class Kind, class... Arguments>
std::shared_ptr<Kind> BeginFunction(const GADict& dict, Arguments... arguments) {
  auto function = std::make_shared<Kind>(arguments...);
  function->domain = ReadNumberArray(dict, "Domain"_name);
  function->range = ReadNumberArray(dict, "Range"_name);
  // Domain holds one pair for each input, so four numbers give two inputs. An absent Range gives
  // an output count of 0.
  function->inputCount = static_cast<std::int32_t>(function->domain.size() / 2);
  function->outputCount = static_cast<std::int32_t>(function->range.size() / 2);
  return function;
}

gt::FunctionRef BuildType0(const GAStream& stream) {
  const GADict dict = stream.GetDict();
  const auto function = BeginFunction<gt::FunctionType0>(dict);
  function->encode = ReadNumberArray(dict, "Encode"_name);
  function->decode = ReadNumberArray(dict, "Decode"_name);
  function->order = ReadInteger(dict, "Order"_name, function->order);
  // Outputs times the size of each dimension: two outputs on a 4 by 3 grid need 24 samples.
  double count = function->outputCount;
  for (const double size : ReadNumberArray(dict, "Size"_name))
    count *= function->size.emplace_back(std::max(gt::FloorToInt(size), 0));
  const std::int32_t bits = ReadInteger(dict, "BitsPerSample"_name);
  if (bits == 0) return function;
  // This has to come before resize, which would otherwise ask for as much memory as the Size entry
  // claims.
  if (bits < 0 || bits > 32 || !(count <= kMostSamples)) throw gt::Exception("Inconsistent type 0 function data");
  const std::unique_ptr<GInStream> data = stream.GetInStream(true);
  GBitReader reader(*data);
  // Brings samples to the range 0 to 1: with 8 bits this is 255, and a stored 51 becomes 0.2.
  const double highest = std::ldexp(1, bits) - 1;
  function->samples.resize(static_cast<std::size_t>(count));  // what is missing is 0
  for (double& sample : function->samples) {
    std::uint32_t value;
    if (!reader.GetBits(bits, value)) break;
    sample = value / highest;
  }
  return function;
}

gt::FunctionRef BuildType2(const GADict& dict) {
  const auto function = BeginFunction<gt::FunctionType2>(dict);
  function->c0 = ReadNumberArray(dict, "C0"_name);
  function->c1 = ReadNumberArray(dict, "C1"_name);
  if (dict.Contains("N"_name)) function->exponent = dict.GetNumber("N"_name).GetDouble();
  return function;
}

gt::FunctionRef BuildType4(const GAStream& stream) {
  GBuffer text;
  if (!GAReadAtMost(*stream.GetInStream(true), kLongestProgram, text)) throw gt::Exception("syntax error");
  return BeginFunction<gt::FunctionType4>(stream.GetDict(), text.View());
}

}  // namespace

std::vector<double> ReadNumberArray(const GADict& dict, const GInternedName& key) {
  std::vector<double> numbers;
  if (dict.Get(key).IsNull()) return numbers;
  const GAArray array = GAArray::FromObject(dict.Get(key));
  for (std::int32_t i = 0; i < array.GetCount(); ++i)
    numbers.push_back(GANumber::FromObject(array.GetAt(i)).GetDouble());
  return numbers;
}

std::int32_t ReadInteger(const GADict& dict, const GInternedName& key, std::int32_t absent) {
  return dict.Get(key).IsNull() ? absent : dict.GetNumber(key).GetInteger();
}

gt::FunctionRef FunctionFactory::CreateFunction(const GAObject& object) {
  const auto found = known_.find(object.GetImp());
  // Evaluating recurses as deeply, also through functions that were made before.
  const std::int32_t reach = depth_ + (found == known_.end() ? 0 : found->second.height);
  // A function that contains itself is not in known_ until it is finished, so it recurses to depth
  // 33 and is refused here. A known one of height 2 passes at depth 30 but not at 31.
  if (reach > kDeepestFunction) throw gt::Exception("Inconsistent sub function array in type 3 function");
  // The outermost call ignores what an earlier one, perhaps one that threw, left in deepest_. A
  // nested call saves it, so that a shallow part does not hide a deeper sibling.
  const std::int32_t outer = depth_ == 0 ? 0 : deepest_;
  deepest_ = reach;
  gt::FunctionRef function = found == known_.end() ? BuildFunction(object) : found->second.function;
  if (function && found == known_.end()) {
    function->Initialize();
    // Until the saved value is merged in below, deepest_ covers this function alone, so the
    // difference is its height: a type 3 at depth 0 with one plain part reaches 1 and gets height
    // 1.
    if (object.IsIndirect()) known_[object.GetImp()] = {object, function, deepest_ - depth_};
  }
  deepest_ = std::max(deepest_, outer);
  return function;
}

gt::FunctionRef FunctionFactory::BuildFunction(const GAObject& object) {
  if (!object.Is(kGAStream) && !object.Is(kGADict)) return nullptr;
  const GADict dict = object.Is(kGAStream) ? GAStream::FromObject(object).GetDict() : GADict::FromObject(object);
  switch (ReadInteger(dict, "FunctionType"_name, -1)) {
    case kSampled:
      return BuildType0(GAStream::FromObject(object));
    case kExponential:
      return BuildType2(dict);
    case kStitching:
      return BuildType3(dict);
    case kCalculator:
      return BuildType4(GAStream::FromObject(object));
    default:
      return nullptr;
  }
}

gt::FunctionRef FunctionFactory::BuildType3(const GADict& dict) {
  const auto function = BeginFunction<gt::FunctionType3>(dict);
  function->bounds = ReadNumberArray(dict, "Bounds"_name);
  function->encode = ReadNumberArray(dict, "Encode"_name);
  const GAArray parts = GAArray::FromObject(dict.Get("Functions"_name));
  // Lowers depth_ even when a part throws. Otherwise later functions would count as nested deeper
  // than they are.
  struct Leave {
    std::int32_t& depth;
    ~Leave() { --depth; }
  } const leave{++depth_};
  for (std::int32_t i = 0; i < parts.GetCount(); ++i) {
    if (gt::FunctionRef part = CreateFunction(parts.GetAt(i))) function->functions.push_back(std::move(part));
  }
  return function;
}

}  // namespace PDFTools
