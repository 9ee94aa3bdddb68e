#include "PDFObjectToolsLayer/shadings/GOConvertShadingFunction.h"

#include <cmath>

#include "BasicFrameworkCoreLayer/functions/GFunctionPair.h"
#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "BasicFrameworkCoreLayer/functions/GShadingFunctionAdapter.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunctionType0.h"
#include "PDFObjectLayer/functions/GOFunctionType2.h"
#include "PDFObjectLayer/shadings/GOShadingGradient.h"
#include "PDFObjectLayer/shadings/GOShadingImp.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GAStream.h"

namespace {

// A dictionary of the same entries, but for the converter's Range.
GADict CopyFunctionFor(const GOFunction& function, const GFunction& converter, const GADoc& doc) {
  GAObject object = function.GetObject();
  if (object.GetDoc() != doc) object.CopyIntoDoc(doc);
  const GADict copy = GOCopyDict(GAGetDictOf(object), kGAIndirect);
  for (const GInternedName& key : {"Range"_name, "Length"_name, "Filter"_name, "DecodeParms"_name}) copy.Remove(key);
  if (const GTable<double>* range = converter.GetRange()) copy.Put("Range"_name, GONewNumbers(doc, *range));
  return copy;
}

// Whether the converted colours lie where a function between the converted ends has them, too. Most profiles bend them,
// and beyond its ends a function may leave the colours that there are.
bool StaysBetweenEnds(const GOFunctionType2& function, const GFunction& converter) {
  constexpr double kTolerance = 0.01;
  if (function.GetDomain()[0] < 0 || function.GetDomain()[1] > 1) return false;
  const GTable<double>&c0 = function.GetC0(), &c1 = function.GetC1(), *range = converter.GetRange();
  GTable<double> first, last, color, converted;
  converter.Evaluate(c0, first);
  converter.Evaluate(c1, last);
  for (const double share : {0.25, 0.5, 0.75}) {
    color.SetCount(c1.GetCount());
    for (std::int32_t i = 0; i < color.GetCount(); ++i) color[i] = c0[i] + share * (c1[i] - c0[i]);
    converter.Evaluate(color, converted);
    for (std::int32_t i = 0; i < converted.GetCount(); ++i) {
      const double span = range && range->GetCount() > 2 * i + 1 ? (*range)[2 * i + 1] - (*range)[2 * i] : 1;
      if (std::fabs(first[i] + share * (last[i] - first[i]) - converted[i]) > kTolerance * span) return false;
    }
  }
  return true;
}

GAObject ConvertFunctionByKind(const GOFunction& function, const GFunction& converter, const GADoc& doc) {
  switch (function.GetKind()) {
    case GOFunction::kExponential: {
      const auto& exponential = static_cast<const GOFunctionType2&>(function);
      const GTable<double>& domain = exponential.GetDomain();
      if (exponential.IsCutByRange(domain[0]) || exponential.IsCutByRange(domain[1]) ||
          !StaysBetweenEnds(exponential, converter))
        return GOSampleConvertedFunction(function, converter, doc);
      return GOConvertExponentialFunction(exponential, converter, doc);
    }
    case GOFunction::kStitching:
      return GOConvertStitchingFunction(static_cast<const GOFunctionType3&>(function), converter, doc);
    default:
      return GOSampleConvertedFunction(function, converter, doc);
  }
}

// An empty handle for what has to be sampled.
GAObject ConvertAtStops(const GOShadingResource& shading, GSharedObject<GOFunction> function,
                        const GFunction& converter, const GADoc& doc) {
  try {
    if (function->GetKind() != GOFunction::kExponential && function->GetKind() != GOFunction::kStitching) {
      function = GOShadingGradient(shading).CreateFunction(doc);
    }
    return function ? ConvertFunctionByKind(*function, converter, doc) : GAObject();
  } catch (const GAException&) {
    return {};
  }
}

}  // namespace

GAObject GOConvertShadingFunction(const GOShadingResource& shading, const GFunction& converter) {
  const GOShadingImp* imp = shading.GetImplementation();
  if (!imp || imp->GetFunctions().IsEmpty()) return {};
  const GADoc doc = shading.GetObject().GetDoc();
  if (GOIsColorConvertingFunction(&converter) && imp->GetFunctions().GetCount() == 1) {
    if (const GAObject exact = ConvertAtStops(shading, imp->GetFunctions()[0], converter, doc); exact.IsValid()) {
      return exact;
    }
  }
  return GOSampleConvertedFunction(*imp->CreateFunctionAdapter(), converter, doc);
}

GAObject GOSampleConvertedFunction(const GFunction& function, const GFunction& converter, const GADoc& doc) {
  const GSampledFunction samples(GFunctionPair(function, converter), GOSamplesPerInput(function.GetDomainSize() / 2));
  return GOObjectFactory::GetInstance()->CreateSampledFunction(doc, samples)->GetObject();
}

GAObject GOConvertExponentialFunction(const GOFunctionType2& function, const GFunction& converter, const GADoc& doc) {
  GTable<double> first, last;
  converter.Evaluate(function.GetC0(), first);
  converter.Evaluate(function.GetC1(), last);
  const GADict copy = CopyFunctionFor(function, converter, doc);
  copy.Put("C0"_name, GONewNumbers(doc, first));
  copy.Put("C1"_name, GONewNumbers(doc, last));
  return copy;
}

GAObject GOConvertStitchingFunction(const GOFunctionType3& function, const GFunction& converter, const GADoc& doc) {
  const GAArray pieces(doc);
  for (const GSharedObject<GOFunction>& piece : function.GetFunctions()) {
    if (!piece) throw GAExWrongObjectType();
    pieces.Append(ConvertFunctionByKind(*piece, converter, doc));
  }
  const GADict copy = CopyFunctionFor(function, converter, doc);
  copy.Put("Functions"_name, pieces);
  return copy;
}
