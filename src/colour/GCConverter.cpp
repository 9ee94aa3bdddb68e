#include "colour/GCConverter.h"

#include "colour/GCBuiltInConverters.h"

GCConverter::GCConverter(const GCConversionRequest& request)
    : sourceComponents_(request.GetSource().GetColorSpace().GetComponentCount()),
      targetComponents_(request.GetDestination().GetColorSpace().GetComponentCount()),
      targetModel_(request.GetDestination().GetColorSpace().GetModel()) {}

void GCConverter::Convert(const GTable<double>& in, const GCFunctionTable& transfers,
                          const GFunction* undercolorRemoval, const GFunction* blackGeneration,
                          GTable<double>& out) const {
  const std::int32_t pixels = in.GetCount() / sourceComponents_;
  out.SetCount(pixels * targetComponents_);
  ConvertPixels(in.begin(), out.begin(), pixels, undercolorRemoval, blackGeneration);
  if (!transfers.IsEmpty()) GCApplyTransferFunctions(transfers, targetModel_, out, PrintsInBlackAlone());
}

bool GCConverter::ChangesColors(const GCFunctionTable&) const { return true; }
