#pragma once

#include <memory>
#include <unordered_map>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "colour/GCColorSpace.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAStream.h"

// The profiles of ICC streams, each read once. What it knows of a document goes before every save and when that is
// closed, and all of it when the visitors' module stops; what it hands out is counted and stays.
class GOICC2GCICCSpaceMap final : private GReceiver<GADoc> {
 public:
  static GOICC2GCICCSpaceMap& Instance();

  // Never empty, but not valid for a stream that holds no profile.
  GCICCProfileRef Lookup(const GAStream& stream);
  // These two take an ICCBased space, and throw 1000000 when it has no stream.
  GCICCProfileRef LookupForColorSpace(const GOColorSpaceResource& space);
  // Null unless the profile is one for gray, RGB, CMYK or Lab.
  std::unique_ptr<GCICCBased> GetICCSpace(const GOColorSpaceResource& space);
  static std::unique_ptr<GCICCBased> CreateICCSpace(const GCICCProfileRef& profile);

 private:
  GOICC2GCICCSpaceMap();
  void Receive(std::intptr_t key, const GADoc& doc) override;

  std::unordered_map<GAStream, GCICCProfileRef> profiles_;
};

// What a profile is for: kDeviceGray, kDeviceRGB, kDeviceCMYK, kLab, or kNoFamily.
GOColorSpaceResource::ColorSpaceType GOICCProfileFamily(const GCICCProfile& profile);
// Questions about an ICCBased space.
GCICCProfileRef GOICCBasedProfile(const GOColorSpaceResource& space);
GOColorSpaceResource::ColorSpaceType GOICCBasedFamilyCode(const GOColorSpaceResource& space);
// The profile is for another number of components than the colours have, as where a gray picture kept that for RGB.
bool GOHasMisfitProfile(const GOColorSpaceResource& space);
