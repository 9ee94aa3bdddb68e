/*
 * Runs a calculator program as a function. EvaluateN clips the inputs to the domain, hands them
 * over in values_, and takes the results from the same table before clipping them to the range.
 */
#include "renderer/GraphicsTools/functions/FunctionType4.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectLayer/functions/GOCalculator.h"
#include "renderer/GraphicsTools/Exception.h"
#include "renderer/GraphicsTools/Geometry.h"

namespace GraphicsTools {

FunctionType4::FunctionType4(std::string_view text) {
  GMemoryInStream stream(text.data(), static_cast<std::int32_t>(text.size()));
  program_ = std::make_unique<const GOCalculator>(stream);
}

// Defined here because deleting the program needs the full type, which the header only declares.
FunctionType4::~FunctionType4() = default;

void FunctionType4::Initialize() {
  if (inputCount == 0) throw Exception("Type 4 domain not set up");
  if (outputCount == 0) throw Exception("Type 4 range not set up");
}

void FunctionType4::EvaluateN(const double* in, double* out) {
  values_.SetCount(inputCount);
  for (std::int32_t i = 0; i < inputCount; ++i) values_[i] = Clip(in[i], domain[2 * i], domain[2 * i + 1]);
  program_->Run(values_, outputCount);
  std::copy(values_.begin(), values_.end(), out);
  ClipToRange(out);
}

}  // namespace GraphicsTools
