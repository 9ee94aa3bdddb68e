#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "colour/GCICCProfile.h"

class GAStream;
class GOColor;
class GSettingsStore;

namespace GOPDFXSupport {

// What the standards want to know of an output profile, so that settings can name one without holding it.
struct ICCProfileInfo {
  ICCProfileInfo() = default;
  explicit ICCProfileInfo(const GCICCProfileRef& profile);  // may be empty
  // Each stream's profile is read and hashed once, by GOICC2GCICCSpaceMap.
  static ICCProfileInfo FromStream(const GAStream& stream);
  void SetFromProfile(const GCICCProfileRef& profile) { *this = ICCProfileInfo(profile); }
  void SetFromColor(const GOColor& color);

  bool IsSet() const { return isSet; }
  const GString& GetName() const { return name; }
  // Ten tags from that one on.
  void ReadSettings(const GSettingsStore& store, std::int32_t firstTag);
  void WriteSettings(GSettingsStore& store, std::int32_t firstTag) const;
  bool operator==(const ICCProfileInfo&) const = default;

  bool isSet = false;           // the profile is valid
  std::int32_t colorSpace = 0;  // kGCGray and so on
  std::uint32_t deviceClass = 0;
  GBuffer profileID;
  std::uint32_t version = 0;
  std::int32_t majorVersion = 0;
  GString name;
  std::uint32_t dataHash = 0;
  GBuffer checkSum;  // MD5
  bool hasA2B1 = false;
};

// Empty unless the colour is in an ICCBased space.
GCICCProfileRef GetICCProfileOfColor(const GOColor& color);

}  // namespace GOPDFXSupport

template <>
struct GValueType<GOPDFXSupport::ICCProfileInfo> : GValueTypeCode<1032> {};
