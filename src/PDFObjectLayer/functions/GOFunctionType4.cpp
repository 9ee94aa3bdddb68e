/*
 * Runs a calculator function in place: the stream is decoded and compiled on the first call, the
 * clipped inputs are laid in the output table, the program replaces them there with its results,
 * and these are clipped last.
 */
#include "PDFObjectLayer/functions/GOFunctionType4.h"

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/functions/GOCalculator.h"
#include "pdf-core/objects/GAStream.h"

GOFunctionType4::GOFunctionType4(const GAObject& stream) : GOFunction(stream) {
  if (!stream.Is(kGAStream)) throw GOSimpleException(GOCalculator::kInvalid);
}

GOFunctionType4::~GOFunctionType4() = default;

void GOFunctionType4::Evaluate(const GTable<double>& in, GTable<double>& out) const {
  if (!program_) program_ = std::make_unique<GOCalculator>(*GAStream::FromObject(GetObject()).GetInStream(true));
  // The domain holds two bounds for each input, so three inputs need six numbers.
  if (2 * in.GetCount() != GetDomainSize()) throw GOSimpleException(GOCalculator::kInvalid);
  out.SetCount(in.GetCount());
  for (std::int32_t i = 0; i < in.GetCount(); ++i) out[i] = ClipInput(i, in[i]);
  program_->Run(out, GetOutputCount());
  ClipOutputs(out);
}
