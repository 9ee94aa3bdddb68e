// A sampled function as a damaged file may describe it: the first bytes choose its tables, the rest are samples.

#include <cmath>
#include <cstdlib>

#include "BasicFrameworkCoreLayer/functions/GCurveFitter.h"
#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "fuzz/BasicFrameworkCoreLayer/FuzzCodec.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  FuzzInput input(data, size);
  const auto next = [&]() -> std::int32_t { return input.TakeByte(); };
  // Bytes up to 252 give steps of an eighth from -12.5 to 19, with 100 as zero. The last three
  // give a huge number, infinity and NaN, which a damaged file may lead to.
  const auto number = [&]() -> double {
    const std::int32_t byte = next();
    return byte == 255 ? NAN : byte == 254 ? INFINITY : byte == 253 ? 1e300 : (byte - 100) / 8.0;
  };
  const std::int32_t inputs = next() % 40, outputs = next() % 6, order = next() % 4;
  GTable<double> domain, range, encode, decode, sampleRange, samples, in, out;
  GTable<std::int32_t> sizes;
  for (std::int32_t i = 0; i < inputs; ++i) {
    const std::int32_t count = next();
    // Mostly a size from -1 to 10: 0 gives -1 and 23 gives 10. Bytes above 250 give sizes just
    // below the 32-bit limit, 255 for example 2147483392, so that a product of sizes would
    // overflow.
    sizes.Append(count > 250 ? 0x7FFFFFFF - count : count % 12 - 1);
    domain.AppendTable({number(), number()});
    // Only odd bytes add a pair, so the encode table may be shorter than the inputs ask for.
    if (count & 1) encode.AppendTable({number(), number()});
    in.Append(number());
  }
  for (std::int32_t i = 0; i < outputs; ++i) {
    range.AppendTable({number(), number()});
    decode.AppendTable({number(), number()});
    sampleRange.AppendTable({0, 255});
  }
  for (const std::uint8_t sample : input.TakeRest()) samples.Append(sample);

  GSampledFunction function;
  function.SetOrder(order);
  function.SetDecode(decode);
  if (!encode.IsEmpty()) function.SetEncode(encode);
  function.SetSamples(samples, sizes, sampleRange);
  function.SetRange(range);
  function.SetDomain(domain);
  function.Evaluate(in, out);
  // However damaged the tables are, there must be one result for each output.
  if (out.GetCount() != outputs) std::abort();
  function.EvaluateAtIndex(in, out);
  GTable<GCurveSegment> curve;
  // The curve stays empty for any other shape, and the way back is then tried with an empty curve.
  if (inputs == 1 && outputs > 0) GCurveFitter(50, 0.0001).CurveFromFunction(function, curve);
  if (GCurveFitter(50, 0.0001).SampledFunctionFromCurve(curve, function)) function.Evaluate(in, out);
  return 0;
}
