/*
 * Chooses the class for a PDF function object by its FunctionType, and gives those classes lazy
 * access to Domain and Range. Both entries are kept in mutable members once read, so const methods
 * may still read the PDF object. The exponential and stitching classes clip their input through
 * ClipInput before they compute and their results through ClipOutputs afterwards.
 */
#include "PDFObjectLayer/functions/GOFunction.h"

#include <algorithm>

#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunctionType0.h"
#include "PDFObjectLayer/functions/GOFunctionType2.h"
#include "PDFObjectLayer/functions/GOFunctionType4.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

enum FunctionType : std::int32_t { kSampledType = 0, kExponentialType = 2, kStitchingType = 3, kCalculatorType = 4 };

// The order of the arguments makes NaN the minimum.
double ClipToPair(double value, const GTable<double>& pairs, std::int32_t index) {
  // With the pair 0 and 1, 1.5 gives 1. In a reversed pair the second number wins: 1 and 0 turn
  // every value into 0.
  return std::min(std::max(pairs[2 * index], value), pairs[2 * index + 1]);
}

}  // namespace

GSharedObject<GOFunction> GOFunction::Create(const GAObject& object) {
  if (GAIsName(object, "Identity"_name)) return GMakeShared<GOFunctionIdentity>(object);
  if (!object.Is(kGADict | kGAStream)) return {};
  // Types 0, 2 and 3 merely store the object when constructed, so a bad Domain shows up at first
  // use and not as null here.
  try {
    switch (GAGetDictOf(object).GetNumber("FunctionType"_name).GetInteger()) {
      case kSampledType:
        return GMakeShared<GOFunctionType0>(object);
      case kExponentialType:
        return GMakeShared<GOFunctionType2>(object);
      case kStitchingType:
        return GMakeShared<GOFunctionType3>(object);
      case kCalculatorType:
        return GMakeShared<GOFunctionType4>(object);
      default:
        return {};
    }
  } catch (const GAException&) {
    return {};
  }
}

GOFunction::~GOFunction() = default;

GSharedObject<GOFunction> GOFunction::Clone(GOCloneStrategy& strategy) const {
  // Goes through the factory and not through Create, so that a copied object which already has a
  // function keeps that one.
  return GOObjectFactory::GetInstance()->CreateFunction(strategy.CopySharedObject(object_));
}

GADict GOFunction::GetDict() const { return GAGetDictOf(object_); }

const GTable<double>& GOFunction::GetDomain() const {
  if (domain_) return *domain_;
  // The identity's object is a name, so there is no dictionary to read.
  if (GetKind() == kIdentity) return domain_.emplace();
  GTable<double> domain = GOReadNumbers(GetDict().Get("Domain"_name));
  // Callers index the first pair without a check of their own. Throwing before domain_ is filled
  // makes the next call read again.
  if (domain.GetCount() < 2) throw GAExWrongObjectType();
  return domain_.emplace(std::move(domain));
}

const GTable<double>* GOFunction::GetRange() const {
  // A null range_ alone could mean either "absent" or "not yet read", hence the flag. It is set
  // after the reading, so a throw leaves it false.
  if (!rangeRead_) {
    if (GetKind() != kIdentity && GetDict().Contains("Range"_name)) range_ = GOReadNumbers(GetDict().Get("Range"_name));
    rangeRead_ = true;
  }
  return range_ ? &*range_ : nullptr;
}

std::int32_t GOFunction::GetRangeSize() const {
  const GTable<double>* range = GetRange();
  return range ? range->GetCount() : 0;
}

double GOFunction::ClipInput(std::int32_t index, double value) const { return ClipToPair(value, GetDomain(), index); }

void GOFunction::ClipOutputs(GTable<double>& values) const {
  const GTable<double>* range = GetRange();
  if (!range) return;
  // Three outputs with a Range of four numbers: two are clipped, the third stays as it is.
  const std::int32_t count = std::min(values.GetCount(), range->GetCount() / 2);
  for (std::int32_t i = 0; i < count; ++i) values[i] = ClipToPair(values[i], *range, i);
}
