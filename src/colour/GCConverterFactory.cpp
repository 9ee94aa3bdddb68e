/*
 * Keeps the current factory for the chosen colour engine and makes the converters that go through
 * profiles. Select swaps the factory by engine code, and CreateICCConverter then gives a converter
 * that calls the host, one that runs an engine's transform, or an exception. An engine converter
 * picks its transform in the constructor, so a profile that doesn't fit the request fails there,
 * before pixels are converted. The host's callback is shared by all callback converters.
 */
#include "colour/GCConverterFactory.h"

#include <algorithm>
#include <vector>

#include "colour/BCMBaseEngine.h"
#include "colour/GCBuiltInConverters.h"
#include "colour/GCException.h"

namespace {

std::unique_ptr<GCConverterFactory>& Current() {
  // The pointer itself is allocated and not freed, so it can still be used while other static
  // objects are being destroyed.
  static auto& factory = *new std::unique_ptr<GCConverterFactory>(std::make_unique<GCDefaultConverterFactory>());
  return factory;
}

GCCallbackConverterFactory::Callback& HostCallback() {
  static auto& callback = *new GCCallbackConverterFactory::Callback;
  return callback;
}

class CallbackConverter final : public GCConverter {
 public:
  // The request is kept because the host gets it again with each conversion.
  explicit CallbackConverter(const GCConversionRequest& request) : GCConverter(request), request_(request) {}

 protected:
  void ConvertPixels(const double* in, double* out, std::int32_t pixels, const GFunction*,
                     const GFunction*) const override {
    const std::int32_t count = pixels * GetTargetComponents();
    GTable<double> source, result;
    source.AppendArray(in, pixels * GetSourceComponents());
    result.SetCount(count);
    // The callback is looked up at each conversion, so SetCallback also affects converters made
    // earlier. A result whose length the host has changed counts as a failure, since the output
    // has room for exactly this count.
    if (!HostCallback() || !HostCallback()(request_, source, result) || result.GetCount() != count) {
      throw GCSimpleException(GCSimpleException::kConversionFailed);
    }
    std::copy(result.begin(), result.end(), out);
  }

 private:
  GCConversionRequest request_;
};

// Calibrated gray and RGB go through the engine as XYZ, everything else as it is. A profile converted into itself keeps
// its values, which the way through a table and back would not.
class EngineConverter final : public GCConverter {
 public:
  EngineConverter(const GCConversionRequest& request, BCMBaseEngine& engine)
      : GCConverter(request),
        source_(GCCalibratedSpace(request.GetSource().GetColorSpace())),
        target_(GCCalibratedSpace(request.GetDestination().GetColorSpace())) {
    const GCICCProfileRef& link = request.GetDeviceLink();
    const GCICCProfileRef& from = request.GetSource().GetProfile();
    const GCICCProfileRef& to = request.GetDestination().GetProfile();
    const std::int32_t fromModel = request.GetSource().GetColorSpace().GetModel();
    const std::int32_t toModel = request.GetDestination().GetColorSpace().GetModel();
    // With two profiles they must be editions of each other; with none, both spaces must be
    // calibrated. A profile on one side alone doesn't qualify.
    const bool isOneProfile = from && to ? from->IsEditionOf(*to) : !from && !to && source_ && target_;
    // Returning here leaves the transform null, which makes ConvertPixels copy. IsSame is needed
    // besides the family because calibrated gray and RGB are both XYZ. A device link goes through
    // the engine even between equal profiles.
    if (!link && isOneProfile && fromModel == toModel && (!source_ || !target_ || source_->IsSame(*target_))) return;
    // Without a link, each end needs a profile or must be of the XYZ family, which needs none.
    const bool complete = link || ((from || fromModel == kGCXYZ) && (to || toModel == kGCXYZ));
    if (complete && (!target_ || target_->CanConvertFromXYZ())) {
      transform_ = engine.GetTransform(
          {from, to, link, request.GetDestination().GetRenderingIntent(), request.GetConversionFlag()});
    }
    // Also reached with a null transform when an end is undescribed or the target can't be
    // computed from XYZ. The families must match because ConvertPixels steps through the buffers
    // by the component counts of the request's spaces.
    if (!transform_ || transform_->GetSourceFamily() != fromModel || transform_->GetTargetFamily() != toModel) {
      throw GCSimpleException(GCSimpleException::kInvalidProfile);
    }
  }

  bool ChangesColors(const GCFunctionTable& transfers) const override {
    return transform_ || GCHasTransferFunctions(transfers);
  }

 protected:
  void ConvertPixels(const double* in, double* out, std::int32_t pixels, const GFunction*,
                     const GFunction*) const override {
    const int inStep = GetSourceComponents(), outStep = GetTargetComponents();
    if (!transform_) {
      // The product is taken in 64 bits, as pixels times components could overflow 32.
      std::copy_n(in, std::int64_t{pixels} * inStep, out);
      return;
    }
    // Declared outside the branch because the input pointer refers to it until the transform has
    // run. Two pixels of calibrated gray become six values here.
    std::vector<double> xyz;
    if (source_ && transform_->GetSourceFamily() == kGCXYZ) {
      xyz.resize(3 * static_cast<std::size_t>(pixels));
      for (std::size_t i = 0; i < xyz.size(); i += 3, in += inStep) source_->ToXYZ(in, &xyz[i]);
      in = xyz.data();
    }
    if (!target_ || transform_->GetTargetFamily() != kGCXYZ) {
      transform_->Convert(in, out, pixels);
      // The ranges of a Lab target are not among what the engine was given, so they are applied
      // afterwards.
      if (const GCLab* lab = dynamic_cast<const GCLab*>(target_.get())) {
        for (; pixels > 0; --pixels, out += outStep) lab->Clip(out);
      }
      return;
    }
    // The transform writes three values a pixel, but a calibrated gray target has room for one, so
    // XYZ needs a buffer of its own.
    std::vector<double> result(3 * static_cast<std::size_t>(pixels));
    transform_->Convert(in, result.data(), pixels);
    for (std::size_t i = 0; i < result.size(); i += 3, out += outStep) target_->FromXYZ(&result[i], out);
  }

 private:
  std::unique_ptr<const GCCalibrated> source_;  // null for spaces that need a profile
  std::unique_ptr<const GCCalibrated> target_;
  std::shared_ptr<BCMTransform> transform_;  // null when the values stay
};

}  // namespace

GCConverterFactory* GCConverterFactory::Instance() { return Current().get(); }

const GTable<std::int32_t>& GCConverterFactory::GetAvailableEngines() {
  static const GTable<std::int32_t> engines = {kBuiltIn, kCallback, kLittleCMS, kPlatform};
  return engines;
}

// Replacing the factory deletes the old one, so a pointer from Instance must not be kept across a
// change of engine.
void GCConverterFactory::Select(std::int32_t code) {
  std::unique_ptr<GCConverterFactory>& current = Current();
  if (current->GetCode() == code) return;
  if (!GetAvailableEngines().Contains(code)) {
    current = std::make_unique<GCUnavailableConverterFactory>(code);
  } else if (code == kBuiltIn) {
    current = std::make_unique<GCDefaultConverterFactory>();
  } else if (code == kCallback) {
    current = std::make_unique<GCCallbackConverterFactory>();
  } else {
    current = std::make_unique<GCEngineConverterFactory>(code);
  }
}

GCConverterRef GCConverterFactory::CreateDeviceConverter(const GCConversionRequest& request) const {
  return GCCreateBuiltInConverter(request);
}

// Serves the built-in and the unavailable factory, neither of which overrides it.
GCConverterRef GCConverterFactory::CreateICCConverter(const GCConversionRequest&) const {
  throw GCSimpleException(GCSimpleException::kEngineUnavailable, GCSimpleException::kEngineUnavailableMessage);
}

void GCCallbackConverterFactory::SetCallback(Callback callback) { HostCallback() = std::move(callback); }

GCConverterRef GCCallbackConverterFactory::CreateICCConverter(const GCConversionRequest& request) const {
  return GCConverterRef(new CallbackConverter(request));
}

// Select makes this factory just for Little CMS and the platform engine, the codes left after its
// other branches.
GCConverterRef GCEngineConverterFactory::CreateICCConverter(const GCConversionRequest& request) const {
  return GCConverterRef(new EngineConverter(request, BCMBaseEngine::ForCode(GetCode())));
}
