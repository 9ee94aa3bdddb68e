#pragma once

#include <functional>
#include <memory>

#include "colour/GCConverter.h"

// Makes the converters. Which factory is the current one follows the colour engine that the settings name.
class GCConverterFactory {
 public:
  // Codes of engines.
  static constexpr std::int32_t kBuiltIn = 0;
  static constexpr std::int32_t kPlatform = 1;
  static constexpr std::int32_t kAdobe = 2;
  static constexpr std::int32_t kLittleCMS = 3;
  static constexpr std::int32_t kCallback = 4;
  static constexpr std::int32_t kUnavailable = 5;

  virtual ~GCConverterFactory() = default;
  static GCConverterFactory* Instance();
  // A code that is not offered gives a factory without an engine. Does nothing when the current one has the code.
  static void Select(std::int32_t code);
  static const GTable<std::int32_t>& GetAvailableEngines();

  explicit GCConverterFactory(std::int32_t code) : code_(code) {}
  virtual std::int32_t GetKind() const { return code_; }
  std::int32_t GetCode() const { return code_; }

  // By colour families, without profiles. Null for a target that no colour can be turned into.
  GCConverterRef CreateDeviceConverter(const GCConversionRequest& request) const;
  // Through profiles; throws a GCSimpleException when there is no engine or a profile is of no use.
  virtual GCConverterRef CreateICCConverter(const GCConversionRequest& request) const;

 private:
  std::int32_t code_;
};

// Conversions by formulas only.
class GCDefaultConverterFactory final : public GCConverterFactory {
 public:
  GCDefaultConverterFactory() : GCConverterFactory(kBuiltIn) {}
};

// Stands in for an engine that is not there and remembers which was asked for.
class GCUnavailableConverterFactory final : public GCConverterFactory {
 public:
  using GCConverterFactory::GCConverterFactory;
  std::int32_t GetKind() const override { return kUnavailable; }
};

// Lets the host convert.
class GCCallbackConverterFactory final : public GCConverterFactory {
 public:
  // Gets the request, pixels in and room for the pixels out; false for a failure.
  using Callback = std::function<bool(const GCConversionRequest&, const GTable<double>& in, GTable<double>& out)>;
  static void SetCallback(Callback callback);

  GCCallbackConverterFactory() : GCConverterFactory(kCallback) {}
  GCConverterRef CreateICCConverter(const GCConversionRequest& request) const override;
};

// Conversions through a colour engine.
class GCEngineConverterFactory final : public GCConverterFactory {
 public:
  using GCConverterFactory::GCConverterFactory;
  GCConverterRef CreateICCConverter(const GCConversionRequest& request) const override;
};
