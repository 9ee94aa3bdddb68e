#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "colour/GCOutputConditions.h"

class GSettingsStore;

namespace GOPDFXSupport {

// The identifier of an output intent for a condition that nobody has registered.
inline constexpr char kCustomCondition[] = "Custom";

// The printing condition that settings ask for: none, a row of the registered ones, or one of their own, which is any
// index behind the last row and has its texts here.
struct OutputCondition {
  static constexpr std::int32_t kNone = -1;

  OutputCondition() = default;
  // The row with that identifier and registry, else one of its own. The colour space is "CMYK", "RGB", "GRAY" or empty.
  OutputCondition(const GString& identifier, const GString& registryName, const GString& colorSpace);

  GString GetIdentifier() const { return GCGetRegisteredIdentifier(index, identifier); }
  GString GetShownName() const { return GCGetRegisteredShownName(index, shownName); }
  GString GetInformation() const { return GCGetRegisteredInformation(index, information); }
  GString GetRegistryName() const { return GCGetRegisteredRegistryName(index, registryName); }
  GString GetColorSpace() const { return GCGetRegisteredColorSpace(index, colorSpace); }
  // Five texts from that tag on, by which the row is found again; without an identifier it is none.
  void ReadSettings(const GSettingsStore& store, std::int32_t firstTag);
  void WriteSettings(GSettingsStore& store, std::int32_t firstTag) const;

  std::int32_t index = kNone;
  GString identifier, shownName, information, registryName, colorSpace;
};

}  // namespace GOPDFXSupport
