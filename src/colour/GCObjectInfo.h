#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "colour/GCColorSpace.h"

class GFunction;
class GOImageFilter;

// Borrowed functions, null for the identity: none, one for all components, or four for red or cyan, green or magenta,
// blue or yellow, gray or black.
using GCFunctionTable = GTable<const GFunction*>;

// Which conversion a device link stands for: two colour families and the descriptions of two profiles. Families other
// than gray, RGB and CMYK are 0.
class GCObjectColorRecord {
 public:
  GCObjectColorRecord() = default;
  GCObjectColorRecord(std::int32_t source, std::int32_t target, const GString& sourceName = GString(),
                      const GString& targetName = GString());

  // A profile without a description leaves the name empty.
  void SetSourceProfile(std::int32_t family, const GCICCProfileRef& profile);
  void SetDestinationProfile(std::int32_t family, const GCICCProfileRef& profile);

  std::int32_t GetSourceType() const { return sourceType_; }
  std::int32_t GetTargetType() const { return targetType_; }
  const GString& GetSourceName() const { return sourceName_; }
  const GString& GetTargetName() const { return targetName_; }

  bool operator==(const GCObjectColorRecord&) const = default;
  std::uint32_t Hash() const;

 private:
  std::int32_t sourceType_ = 0;
  std::int32_t targetType_ = 0;
  GString sourceName_;
  GString targetName_;
};

// Device links by what they convert.
class GCDeviceLinkMapping {
 public:
  // For any profile of the two families; replaces the link of an equal key.
  void Add(std::int32_t sourceType, std::int32_t targetType, const GCICCProfileRef& link) {
    links_.Put(GCObjectColorRecord(sourceType, targetType), link);
  }
  void Assign(const GCDeviceLinkMapping& other) { links_ = other.links_; }
  void RemoveAll() { links_.RemoveAll(); }
  std::int32_t GetCount() const { return links_.GetCount(); }
  const GCICCProfileRef* Find(const GCObjectColorRecord& key) const { return links_.Find(key); }

  // Used slots in slot order, each with `key` and `value`; the value may be a null handle.
  auto begin() const { return links_.begin(); }
  auto end() const { return links_.end(); }

 private:
  GDict<GCObjectColorRecord, GCICCProfileRef> links_;
};
template <>
struct GValueType<GCDeviceLinkMapping> : GValueTypeCode<1033> {};

// Where the samples of an image come from, for conversions that read it themselves.
struct GCImageData {
  GOImageFilter* source = nullptr;  // borrowed
  std::int32_t width = 0;
  std::int32_t height = 0;
};

// One side of a conversion: the kind of page object (3 for images), its colour and what that colour means.
class GCObjectInfo {
 public:
  static constexpr std::int32_t kImage = 3;

  // The space is copied.
  GCObjectInfo(std::int32_t kind, const GTable<double>& components, const GCColorSpace& space,
               const GCICCProfileRef& profile, std::int32_t intent)
      : kind_(kind), components_(components), space_(space.Clone()), profile_(profile), intent_(intent) {}

  std::int32_t GetKind() const { return kind_; }
  const GTable<double>& GetComponents() const { return components_; }
  GTable<double>& GetComponents() { return components_; }
  const GCColorSpace& GetColorSpace() const { return *space_; }
  const GCICCProfileRef& GetProfile() const { return profile_; }
  void SetProfile(const GCICCProfileRef& profile) { profile_ = profile; }
  // 1 perceptual, 2 saturation, 3 relative and 4 absolute colorimetric; anything else counts as 3.
  std::int32_t GetRenderingIntent() const { return intent_; }
  void SetRenderingIntent(std::int32_t intent) { intent_ = intent; }
  const GCImageData& GetImageData() const { return image_; }
  void SetImageData(const GCImageData& image) { image_ = image; }

 private:
  std::int32_t kind_;
  GTable<double> components_;
  std::shared_ptr<const GCColorSpace> space_;  // shared by copies of this description
  GCICCProfileRef profile_;
  std::int32_t intent_;
  GCImageData image_;
};

// The side that is converted, with the functions of its graphics state, which are borrowed.
class GCSourceObjectInfo final : public GCObjectInfo {
 public:
  GCSourceObjectInfo(std::int32_t kind, const GTable<double>& components, const GCColorSpace& space, bool isFill,
                     const GCICCProfileRef& profile, std::int32_t intent)
      : GCObjectInfo(kind, components, space, profile, intent), isFill_(isFill) {}

  bool IsFill() const { return isFill_; }
  const GCFunctionTable& GetTransferFunctions() const { return transfers_; }
  void SetTransferFunctions(const GCFunctionTable& functions) { transfers_ = functions; }
  const GFunction* GetBlackGeneration() const { return blackGeneration_; }
  void SetBlackGeneration(const GFunction* function) { blackGeneration_ = function; }
  const GFunction* GetUndercolorRemoval() const { return undercolorRemoval_; }
  void SetUndercolorRemoval(const GFunction* function) { undercolorRemoval_ = function; }

 private:
  bool isFill_;
  GCFunctionTable transfers_;
  const GFunction* blackGeneration_ = nullptr;
  const GFunction* undercolorRemoval_ = nullptr;
};

// What a converter is made from; needed no longer once it is.
class GCConversionRequest {
 public:
  // The target has the kind of the source.
  GCConversionRequest(const GCSourceObjectInfo& source, const GCColorSpace& targetSpace,
                      const GCICCProfileRef& targetProfile, std::int32_t intent)
      : source_(source), target_(source.GetKind(), GTable<double>(), targetSpace, targetProfile, intent) {}

  const GCSourceObjectInfo& GetSource() const { return source_; }
  GCSourceObjectInfo& GetSource() { return source_; }
  const GCObjectInfo& GetDestination() const { return target_; }
  GCObjectInfo& GetDestination() { return target_; }

  const GCICCProfileRef& GetDeviceLink() const { return deviceLink_; }
  // Both sides lose their profiles.
  void SetDeviceLink(const GCICCProfileRef& link);
  // Black-point compensation.
  bool GetConversionFlag() const { return conversionFlag_; }
  void SetConversionFlag(bool on) { conversionFlag_ = on; }

 private:
  GCSourceObjectInfo source_;
  GCObjectInfo target_;
  GCICCProfileRef deviceLink_;
  bool conversionFlag_ = false;
};

// The conversion of one colour. Its result stands in the components of the destination.
class GCColorConversionJob final : public GCConversionRequest {
 public:
  using GCConversionRequest::GCConversionRequest;

  // True when the colour was converted. Where there was nothing to convert, or no way to, the destination has the
  // components of the source and the answer is false, but true from ConvertBuiltIn when the two profiles differ.
  bool ConvertBuiltIn();
  bool ConvertWithEngine();
};
