// Any bytes as an ICC profile: everything it tells, and conversions from it and to it. Seeds: installed profiles.

#include "colour/BCMLittleCMSEngine.h"
#include "colour/GCException.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const GCICCProfileRef profile = GMakeShared<GCICCProfile>(GBuffer::FromData(data, static_cast<std::int32_t>(size)));
  profile->GetDescription();
  profile->GetProfileID(true);
  double xyz[3];
  profile->GetWhitePoint(xyz);
  profile->GetBlackPoint(xyz);

  BCMLittleCMSEngine& engine = BCMLittleCMSEngine::Instance();
  BCMBaseEngine::Request requests[3];
  requests[0].source = profile;
  requests[1].target = profile;
  requests[1].blackPointCompensation = true;
  requests[2].deviceLink = profile;
  for (const BCMBaseEngine::Request& request : requests) {
    try {
      const double in[] = {0, 0.5, 1, 0.25, 1, 0, 0.75, 0.5};
      double out[8];
      engine.GetTransform(request)->Convert(in, out, 2);
    } catch (const GCSimpleException&) {
    }
  }
  engine.Reset();
  return 0;
}
