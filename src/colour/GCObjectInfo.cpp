/*
 * Runs colour conversions and fills the keys by which device links are found. A job asks the
 * factory for a converter made from itself, and the shared helper applies that to the source
 * components and writes into the destination. Keys hold reduced families and profile descriptions,
 * not the profiles.
 */
#include "colour/GCObjectInfo.h"

#include "colour/GCConverterFactory.h"

namespace {

// Lab (8) and XYZ (15) both become 0, while CMYK (4) stays 4, so keys can't tell the unsupported
// families apart.
std::int32_t RecordedFamily(std::int32_t family) {
  return family == kGCGray || family == kGCRGB || family == kGCCMYK ? family : 0;
}

GString NameOf(const GCICCProfileRef& profile) { return profile ? profile->GetDescription() : GString(); }

bool Run(const GCConverterRef& converter, GCConversionRequest& job) {
  const GCSourceObjectInfo& source = job.GetSource();
  GTable<double>& result = job.GetDestination().GetComponents();
  // Without a converter, or with one that would change nothing, the source components are copied,
  // so the destination has a colour either way.
  if (!converter || !converter->ChangesColors(source.GetTransferFunctions())) {
    result = source.GetComponents();
    return false;
  }
  converter->Convert(source.GetComponents(), source.GetTransferFunctions(), source.GetUndercolorRemoval(),
                     source.GetBlackGeneration(), result);
  return true;
}

}  // namespace

GCObjectColorRecord::GCObjectColorRecord(std::int32_t source, std::int32_t target, const GString& sourceName,
                                         const GString& targetName)
    : sourceType_(RecordedFamily(source)),
      targetType_(RecordedFamily(target)),
      sourceName_(sourceName),
      targetName_(targetName) {}

void GCObjectColorRecord::SetSourceProfile(std::int32_t family, const GCICCProfileRef& profile) {
  // The kind goes through ModelOfKind first; the constructor reduces its numbers directly.
  sourceType_ = RecordedFamily(GCColorSpace::ModelOfKind(family));
  sourceName_ = NameOf(profile);
}

void GCObjectColorRecord::SetDestinationProfile(std::int32_t family, const GCICCProfileRef& profile) {
  targetType_ = RecordedFamily(GCColorSpace::ModelOfKind(family));
  targetName_ = NameOf(profile);
}

// Without the factor 31 on the target name, two equal names would cancel each other out.
std::uint32_t GCObjectColorRecord::Hash() const {
  return static_cast<std::uint32_t>(sourceType_ * 31 + targetType_) ^ sourceName_.Hash() ^ targetName_.Hash() * 31;
}

void GCConversionRequest::SetDeviceLink(const GCICCProfileRef& link) {
  deviceLink_ = link;
  source_.SetProfile(nullptr);
  target_.SetProfile(nullptr);
}

bool GCColorConversionJob::ConvertBuiltIn() {
  if (Run(GCConverterFactory::Instance()->CreateDeviceConverter(*this), *this)) return true;
  const GCICCProfileRef& source = GetSource().GetProfile();
  const GCICCProfileRef& target = GetDestination().GetProfile();
  // Reached with the components unconverted. Two profiles are compared by their bytes; otherwise a
  // profile on just one side counts as a difference.
  return source && target ? !source->IsEqual(*target) : source != target;
}

bool GCColorConversionJob::ConvertWithEngine() {
  return Run(GCConverterFactory::Instance()->CreateICCConverter(*this), *this);
}
