/*
 * Writes new colour spaces, shading patterns and functions into a document and returns their model
 * objects. Small helpers assemble the dictionaries, streams and number arrays; the finished object
 * then goes through CreateColorSpace or CreateFunction, so it is made and kept like one that was
 * read. CreateSampledFunction instead builds the model object itself and enters it in the cache.
 * Colour spaces and functions handed in are copied into the target document before anything refers
 * to them. The helpers reach the factory through GetInstance, so it must be set before they run.
 */
#include <algorithm>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunctionType0.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/filters/GAFilterImps.h"

namespace {

using NewEntries = std::initializer_list<std::pair<GInternedName, GAObject>>;

GADict NewDictOf(const GADoc& doc, NewEntries entries, std::int32_t kind = kGADirect) {
  const GADict dict(doc, kind);
  for (const auto& [key, value] : entries) dict.Put(key, value);
  return dict;
}

GAStream NewStreamOf(const GADoc& doc, NewEntries entries, const GBuffer& data) {
  // The empty list means no filters: the data are stored as they are given.
  return GAStream(doc, NewDictOf(doc, entries), data, {});
}

GAArray NewRanges(const GADoc& doc, const GTable<GOColorRange>& ranges, std::int32_t kind = kGADirect) {
  // Flattens the pairs: {0, 1} and {-128, 127} become [0 1 -128 127].
  GTable<double> ends;
  for (const GOColorRange& range : ranges) ends.AppendTable({range.min, range.max});
  return GONewNumbers(doc, ends, kind);
}

GTable<GOColorRange> UnitRanges(std::int32_t count) {
  GTable<GOColorRange> ranges;
  // The new entries are default ranges. The callers count on these being 0 to 1, as
  // CreatePostScriptFunction promises.
  ranges.SetCount(count);
  return ranges;
}

GAObject StorableIn(const GADoc& doc, GAObject object) {
  // Works on its own handle, so the caller's still names the original object.
  object.CopyIntoDoc(doc);
  return object;
}

GOColorSpaceRef NewSpace(const GADoc& doc, const GInternedName& family, std::initializer_list<GAObject> parameters) {
  // The parameters follow the family name by position, as in [/Separation name alternate
  // function], so callers must pass them in the order the PDF standard gives.
  const GAArray array(doc, kGAIndirect);
  array.Append(GAName(doc, family));
  for (const GAObject& parameter : parameters) array.Append(parameter);
  return GOObjectFactory::GetInstance()->CreateColorSpace(array);
}

// The calibrated spaces stand under daylight and differ in its first number.
GOColorSpaceRef NewCalibratedSpace(const GADoc& doc, const GInternedName& family, double whiteX, NewEntries entries) {
  // The PDF standard demands 1 as the middle number of the white point.
  const GADict parameters = NewDictOf(doc, {{"WhitePoint"_name, GONewNumbers(doc, {whiteX, 1, 1.089})},
                                            {"BlackPoint"_name, GONewNumbers(doc, {0, 0, 0})}});
  for (const auto& [key, value] : entries) parameters.Put(key, value);
  return NewSpace(doc, family, {parameters});
}

// The exponent from a component to its linear value: 0.5 gives about 0.21.
constexpr double kMonitorGamma = 2.2222;

GSharedObject<GOFunction> NewCalculator(const GADoc& doc, const GAArray& domain, const GAArray& range,
                                        const GBuffer& program) {
  // PDF requires Range as well as Domain for type 4, and the number of pairs in each tells how
  // many values go in and come out.
  return GOObjectFactory::GetInstance()->CreateFunction(NewStreamOf(
      doc, {{"FunctionType"_name, GANumber(doc, 4)}, {"Domain"_name, domain}, {"Range"_name, range}}, program));
}

}  // namespace

GSharedObject<GOFunction> GOObjectFactory::CreateIdentityFunction(const GADoc& doc,
                                                                  const GTable<GOColorRange>& ranges) {
  // An empty program leaves its operands on the stack, so each output is its input, clipped to the
  // range: within 0 to 1, 0.4 stays 0.4 and 1.3 becomes 1.
  return NewCalculator(doc, NewRanges(doc, ranges), NewRanges(doc, ranges, kGAIndirect), GBuffer("{ }"));
}

GSharedObject<GOFunction> GOObjectFactory::CreatePostScriptFunction(const GADoc& doc, std::int32_t inputs,
                                                                    std::int32_t outputs, const GString& program) {
  // The text goes in unchanged, so it must bring its own braces, take `inputs` operands and leave
  // `outputs` results.
  return NewCalculator(doc, NewRanges(doc, UnitRanges(inputs)), NewRanges(doc, UnitRanges(outputs)),
                       GBuffer(program.ToUTF8()));
}

GSharedObject<GOFunction> GOObjectFactory::CreateLinearSampledFunction(const GADoc& doc, const GOColorRange& domain,
                                                                       const GTable<GPair<double, double>>& outputs) {
  GTable<double> range, decode;
  for (const auto& [start, end] : outputs) {
    // Range needs the smaller number first, while Decode keeps the direction. The pair {1, 0.3}
    // gives Range [0.3 1] and Decode [1 0.3], so byte 0x00 means 1 and 0xFF means 0.3.
    range.AppendTable({std::min(start, end), std::max(start, end)});
    decode.AppendTable({start, end});
  }
  GBuffer samples;
  // One byte for each output at the start of the domain, then one for each at its end: four
  // outputs give 00 00 00 00 FF FF FF FF. Between the two samples the reader interpolates, so {1,
  // 0.3} gives 0.65 halfway.
  for (std::int32_t i = 0; i < 2 * outputs.GetCount(); ++i) samples.AppendByte(i < outputs.GetCount() ? 0x00 : 0xFF);
  return CreateFunction(NewStreamOf(doc,
                                    {{"FunctionType"_name, GANumber(doc, 0)},
                                     {"Domain"_name, NewRanges(doc, {domain})},
                                     {"Range"_name, GONewNumbers(doc, range)},
                                     {"Decode"_name, GONewNumbers(doc, decode)},
                                     {"Size"_name, GONewNumbers(doc, {2.0})},
                                     {"BitsPerSample"_name, GANumber(doc, 8)},
                                     {"Order"_name, GANumber(doc, 1)}},
                                    samples));
}

GSharedObject<GOFunctionType0> GOObjectFactory::CreateSampledFunction(const GADoc& doc,
                                                                      const GSampledFunction& samples) {
  const auto function = GMakeShared<GOFunctionType0>(doc, samples);
  // Entered under its own object, so that a later CreateFunction for that object finds this one
  // and does not make a second.
  PutCounted(kFunction, function->GetObject(), function);
  return function;
}

GOColorSpaceRef GOObjectFactory::CreateSeparationSpace(const GADoc& doc, const GBuffer& colorant, double c, double m,
                                                       double y, double k) {
  // Tint 0 is no ink and tint 1 the full mixture: with c = 0.8, a tint of 0.5 gives 0.4 cyan.
  const auto transform = CreateLinearSampledFunction(doc, {}, {{0, c}, {0, m}, {0, y}, {0, k}});
  return NewSpace(doc, "Separation"_name,
                  {GAName(doc, colorant), GAName(doc, "DeviceCMYK"_name), transform->GetObject()});
}

GOColorSpaceRef GOObjectFactory::CreateGraySeparationSpace(const GADoc& doc, const GBuffer& colorant, double gray) {
  // Gray counts light, not ink, so tint 0 starts at 1, which is white. With gray = 0.2, a tint of
  // 0.5 gives 0.6.
  const auto transform = CreateLinearSampledFunction(doc, {}, {{1, gray}});
  return NewSpace(doc, "Separation"_name,
                  {GAName(doc, colorant), GAName(doc, "DeviceGray"_name), transform->GetObject()});
}

GOColorSpaceRef GOObjectFactory::CreateDeviceNSpace(const GADoc& doc) {
  const GAArray names(doc);
  for (const std::string_view name : GOColorantNames::kProcess) names.Append(GAName(doc, GInternedName(name)));
  // The identity passes tints on by position, so the names must stand in the order of the
  // DeviceCMYK components.
  const auto transform = CreateIdentityFunction(doc, UnitRanges(names.GetCount()));
  return NewSpace(doc, "DeviceN"_name, {names, GAName(doc, "DeviceCMYK"_name), transform->GetObject()});
}

GOColorSpaceRef GOObjectFactory::CreateICCBasedSpace(const GADoc& doc, const GBuffer& profile, std::int32_t components,
                                                     const GTable<GOColorRange>& ranges) {
  const GAStream stream(doc, NewDictOf(doc, {{"N"_name, GANumber(doc, components)}}), profile,
                        {GAFlateFilterImp::Create()});
  // Without Range, PDF takes 0 to 1 for each component. It must be in the dictionary before
  // NewSpace hands the stream to the creator.
  if (!ranges.IsEmpty()) stream.GetDict().Put("Range"_name, NewRanges(doc, ranges));
  return NewSpace(doc, "ICCBased"_name, {stream});
}

GOColorSpaceRef GOObjectFactory::CreateIndexedSpace(const GADoc& doc, const GOColorSpaceResource& base,
                                                    std::int32_t hival, const GBuffer& lookup) {
  // `hival` is the highest index, not the count: 255 over a base of three components needs 256 * 3
  // = 768 bytes of lookup.
  return NewSpace(doc, "Indexed"_name,
                  {StorableIn(doc, base.GetObject()), GANumber(doc, hival), GAString(doc, lookup)});
}

GOColorSpaceRef GOObjectFactory::CreatePatternSpace(const GADoc& doc, const GOColorSpaceResource& base) {
  return NewSpace(doc, "Pattern"_name, {StorableIn(doc, base.GetObject())});
}

GOColorSpaceRef GOObjectFactory::CreateLabSpace(const GADoc& doc) {
  // Range covers a* and b* only; L* runs from 0 to 100 by the standard.
  return NewCalibratedSpace(doc, "Lab"_name, 0.95, {{"Range"_name, GONewNumbers(doc, {-128, 127, -128, 127})}});
}

GOColorSpaceRef GOObjectFactory::CreateCalGraySpace(const GADoc& doc) {
  return NewCalibratedSpace(doc, "CalGray"_name, 0.9595, {{"Gamma"_name, GANumber(doc, kMonitorGamma)}});
}

GOColorSpaceRef GOObjectFactory::CreateCalRGBSpace(const GADoc& doc) {
  // The matrix lists X, Y and Z for red, then green, then blue. Their sums, 0.9505, 1 and 1.089,
  // are the white point, so a change to one calls for a change to the other.
  return NewCalibratedSpace(
      doc, "CalRGB"_name, 0.9505,
      {{"Matrix"_name, GONewNumbers(doc, {0.4124, 0.2126, 0.0193, 0.3576, 0.7152, 0.1192, 0.1805, 0.0722, 0.9505})},
       {"Gamma"_name, GONewNumbers(doc, {kMonitorGamma, kMonitorGamma, kMonitorGamma})}});
}

GOColorSpaceRef GOObjectFactory::CreateAxialShadingPattern(const GADoc& doc, const GPoint& start, const GPoint& end,
                                                           const GOColorSpaceResource& space,
                                                           const GOFunction& function) {
  constexpr std::int32_t kAxialShadingType = 2, kShadingPatternType = 2;
  constexpr double kDomainTolerance = 1e-6;
  const GTable<double>& domain = function.GetDomain();
  // Two domain numbers mean one input. The checks come before anything is created, so a refusal
  // leaves the document as it was.
  if (domain.GetCount() != 2 || !space.IsNonPattern() || space.GetComponentCount() != function.GetOutputCount()) {
    return {};
  }
  const GAArray extend(doc);
  extend.Append(GABool(doc, true));
  extend.Append(GABool(doc, true));
  const GADict shading = NewDictOf(doc, {{"ShadingType"_name, GANumber(doc, kAxialShadingType)},
                                         {"ColorSpace"_name, StorableIn(doc, space.GetObject())},
                                         {"Coords"_name, GONewNumbers(doc, {start.x, start.y, end.x, end.y})},
                                         {"Function"_name, StorableIn(doc, function.GetObject())},
                                         {"Extend"_name, extend}});
  // 0 to 1 is the default and is left out. A function over 0 to 2 needs the entry, or the shading
  // would run through only half of it.
  if (!GDoubleEqual2(domain[0], domain[1], 0, 1, kDomainTolerance, false)) {
    shading.Put("Domain"_name, GONewNumbers(doc, domain));
  }
  // Patterns are kept as colour spaces, hence this call for a pattern dictionary.
  return CreateColorSpace(NewDictOf(
      doc, {{"PatternType"_name, GANumber(doc, kShadingPatternType)}, {"Shading"_name, shading}}, kGAIndirect));
}

GOColorSpaceRef GOObjectFactory::CreateColorToWhiteShading(const GADoc& doc, const GPoint& start, const GPoint& end,
                                                           const GOColor& color) {
  GOColor from, white;
  // The two colours are paired component by component, so they must have equally many.
  if (!color.GetWithWhite(from, white) || from.View().size() != white.View().size()) return {};
  GTable<GPair<double, double>> outputs;
  for (std::size_t i = 0; i < from.View().size(); ++i) outputs.Append({from.View()[i], white.View()[i]});
  // The space is taken from `from`, whose numbers went into the function, and not from `color`.
  // The temporary function lives until the call returns.
  return CreateAxialShadingPattern(doc, start, end, *from.GetColorSpace(),
                                   *CreateLinearSampledFunction(doc, {}, outputs));
}
