/*
 * Turns a PDF stream of packed samples into a GSampledFunction, and a GSampledFunction into such a
 * stream. Evaluation goes through GetSampledFunction, which builds the evaluator from the
 * dictionary and the data at the first call and keeps it. The number of outputs comes from the
 * Range, and with it the number of samples to read.
 */
#include "PDFObjectLayer/functions/GOFunctionType0.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAStream.h"

namespace {

constexpr std::int32_t kLinearOrder = 1;
constexpr std::int32_t kSamplesForCubic = 4;
constexpr std::int32_t kMaxBitsPerSample = 32;
// A few bytes of compressed data can hold any number of samples. These take 128 MB.
constexpr std::int64_t kMaxSamples = 1 << 24;

// A plain number stands for a grid with one dimension. Anything else that is not an array gives an
// empty size.
GTable<std::int32_t> ReadGridSize(const GAObject& entry) {
  if (entry.Is(kGANumber)) return {GANumber::FromObject(entry).GetInteger()};
  GTable<std::int32_t> size;
  if (!entry.Is(kGAArray)) return size;
  const GAArray array = GAArray::FromObject(entry);
  for (std::int32_t i = 0; i < array.GetCount(); ++i) size.Append(array.GetNumberAt(i).GetInteger());
  return size;
}

// Only those that the data hold, up to the end of a grid point: the evaluation takes the others for 0.
GTable<double> ReadSamples(const GAStream& stream, const GTable<std::int32_t>& size, std::int32_t outputs,
                           std::int32_t bits) {
  // Capping after each factor keeps the product within 64 bits: at most 2^24 + 1 times a 32-bit
  // count. One above the limit is enough to show that it was passed. Counts below 1 are taken as
  // 1, so they cannot make the product zero or negative.
  std::int64_t promised = std::min<std::int64_t>(outputs, kMaxSamples + 1);
  for (const std::int32_t points : size) promised = std::min(promised * std::max(points, 1), kMaxSamples + 1);
  GTable<double> samples;
  if (promised == 0) return samples;

  GBuffer data;
  // Rounds up to whole bytes: 3 samples of 12 bits are 36 bits, so 5 bytes. Even the capped count
  // at 32 bits stays near 67 million bytes, which fits the 32-bit length.
  ReadFully(*stream.GetInStream(true), data, static_cast<std::int32_t>((promised * bits + 7) / 8));
  // A sample that the data hold in part counts too: 4 bytes at 12 bits give 3, the last with 8
  // bits of its own. The limit applies to what is held, so a huge Size over little data does not
  // throw.
  const std::int64_t held = std::min(promised, (std::int64_t{data.GetLength()} * 8 + bits - 1) / bits);
  if (held > kMaxSamples) throw GAExWrongObjectType();
  // Fills up the last grid point: 7 samples for 3 outputs become 9. The division is defined
  // because outputs of 0 returned above.
  samples.SetCount(static_cast<std::int32_t>((held + outputs - 1) / outputs * outputs));
  GMemoryInStream bytes(data);
  GBitReader reader(bytes);
  for (double& sample : samples) {
    std::uint32_t value;
    reader.GetBits(bits, value);
    sample = value;
  }
  return samples;
}

GAStream WriteSampledFunction(const GADoc& doc, const GSampledFunction& function) {
  constexpr std::int32_t kBits = 8;
  constexpr double kHighest = 255;
  GTable<double> size, encode;
  for (const std::int32_t points : function.GetSize()) {
    size.Append(points);
    // Maps the domain straight onto grid indexes: 5 points give the pair 0 and 4.
    encode.AppendTable({0, points - 1.0});
  }
  const GADict dict(doc);
  dict.Put("Order"_name, GANumber(doc, function.GetOrder()));
  dict.Put("Size"_name, GONewNumbers(doc, size));
  dict.Put("Decode"_name, GONewNumbers(doc, function.GetDecode()));
  dict.Put("Encode"_name, GONewNumbers(doc, encode));
  dict.Put("Range"_name, GONewNumbers(doc, *function.GetRange(), kGAIndirect));
  dict.Put("Domain"_name, GONewNumbers(doc, function.GetDomain(), kGAIndirect));
  dict.Put("BitsPerSample"_name, GANumber(doc, kBits));
  dict.Put("FunctionType"_name, GANumber(doc, 0));

  const GTable<double>& samples = function.GetSamples();
  const GTable<double>& ends = function.GetSampleRange();
  const std::int32_t pairs = ends.GetCount() / 2;
  GBuffer data;
  for (std::int32_t i = 0; pairs > 0 && i < samples.GetCount(); ++i) {
    // Samples of one grid point lie side by side, one for each output, so with 3 pairs sample 7
    // takes pair 1.
    const double low = ends[2 * (i % pairs)], high = ends[2 * (i % pairs) + 1];
    const double scaled = (samples[i] - low) / (high - low) * kHighest;
    // Clamping has to precede the cast, which is undefined for values a byte cannot hold. With 0.0
    // as first argument, the NaN of 0/0 from a pair without width becomes 0. The cast truncates:
    // 0.5 between 0 and 2 scales to 63.75 and is stored as 63.
    data.AppendByte(static_cast<std::uint8_t>(std::min(std::max(0.0, scaled), kHighest)));
  }
  return GAStream(doc, dict, data, {GAFlateFilterImp::Create()});
}

}  // namespace

GOFunctionType0::GOFunctionType0(const GAObject& stream) : GOFunction(stream) {}

GOFunctionType0::GOFunctionType0(const GADoc& doc, const GSampledFunction& samples)
    : GOFunction(WriteSampledFunction(doc, samples)) {
  // A page may have hundreds of charts, each with a million: these are read again where somebody asks for them.
  constexpr std::int32_t kMostToKeep = 100'000;
  // The kept copy has the samples as they were given, while one read back from the stream has them
  // rounded to 8 bits.
  if (samples.GetSamples().GetCount() <= kMostToKeep) sampled_ = std::make_unique<GSampledFunction>(samples);
}

GOFunctionType0::~GOFunctionType0() = default;

void GOFunctionType0::Evaluate(const GTable<double>& in, GTable<double>& out) const {
  GetSampledFunction().Evaluate(in, out);
}

const GSampledFunction& GOFunctionType0::GetSampledFunction() const {
  if (sampled_) return *sampled_;
  const GADict dict = GetDict();
  // Filled as a local and moved into sampled_ at the very end, so an exception on the way leaves
  // no half-built function behind and the next call starts afresh.
  auto function = std::make_unique<GSampledFunction>();
  function->SetDomain(GetDomain());
  if (const GTable<double>* range = GetRange()) function->SetRange(*range);

  GTable<std::int32_t> size = ReadGridSize(dict.Get("Size"_name));
  const GAObject order = dict.Get("Order"_name);
  // Cubic interpolation needs four samples along each dimension. A grid of 8 by 3 is therefore
  // linear, whatever Order says.
  const bool coarse = std::any_of(size.begin(), size.end(), [](std::int32_t n) { return n < kSamplesForCubic; });
  function->SetOrder(order.Is(kGANumber) && !coarse ? GANumber::FromObject(order).GetInteger() : kLinearOrder);
  if (const GAObject decode = dict.Get("Decode"_name); !decode.IsNull()) function->SetDecode(GOReadNumbers(decode));
  if (const GAObject encode = dict.Get("Encode"_name); !encode.IsNull()) function->SetEncode(GOReadNumbers(encode));

  const std::int32_t bits = dict.GetNumber("BitsPerSample"_name).GetInteger();
  // The reader delivers each sample in a 32-bit integer, which sets the upper limit. Widths such
  // as 5 pass as well.
  if (bits < 1 || bits > kMaxBitsPerSample) throw GAExWrongObjectType();
  GTable<double> sampleRange;
  // The raw span of a sample, once for each output: 0 to 255 for 8 bits. Computed as a double, it
  // is exact for 32 bits too, where a shift of a 32-bit integer would fail.
  for (std::int32_t i = 0; i < GetOutputCount(); ++i) sampleRange.AppendTable({0, std::ldexp(1, bits) - 1});
  GTable<double> samples = ReadSamples(GAStream::FromObject(GetObject()), size, GetOutputCount(), bits);
  // The size is moved here, so the samples must have been read with it before.
  function->SetSamples(std::move(samples), std::move(size), std::move(sampleRange));
  sampled_ = std::move(function);
  return *sampled_;
}
