#pragma once

#include <unordered_map>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOSpecialColorSpace;
enum class GOColorUse : std::int32_t;

// Why a DeviceN space keeps its colorants.
namespace GOVColorantTexts {
inline const GText kAllInDeviceN{4309800, "Cannot rename spot color to 'All' inside DeviceN color space"};
inline const GText kNoneInNChannel{4309801, "Cannot rename spot color to 'None' inside NChannel color space"};
inline const GText kDuplicateInDeviceN{4309802, "Cannot create duplicate spot color names inside DeviceN color space"};
}  // namespace GOVColorantTexts

// The base of fixes that put other Separation and DeviceN spaces in the place of those in which elements are painted.
// The tints stay as they are. Each space is asked about once a run, and is found beneath palettes and patterns too;
// what elements share stays shared.
class GOVSpotSpaceChange : public GOVDefaultChange {
 public:
  void EndRun() override { spaces_.Reset(); }
  Result ChangeElement(GOElement& element) override;

 protected:
  using GOVDefaultChange::GOVDefaultChange;

  struct Replacement {
    GOColorSpaceRef space = {};      // of as many components; null: the old one stays
    const GText* refusal = nullptr;  // why it has to stay: filed for each element
  };
  // The use is kImage for images, whose colours may be managed apart, and kPath for all else.
  virtual Replacement ReplaceSpace(const GSharedObject<GOSpecialColorSpace>& space, GOColorUse use) = 0;
  // Whose spaces are replaced; images and shadings count as fills.
  virtual GOVSide GetSides() const { return kGOVBothSides; }

  // Files refusals, but no change.
  bool ReplaceSpaces(GOElement& element);
  // A copy for changes in place, which the old space does not notice.
  static GSharedObject<GOSpecialColorSpace> CopySpace(const GOSpecialColorSpace& space);

 private:
  struct Work {
    std::unordered_map<GOColorSpaceRef, Replacement> ofImages, ofOthers;
    std::unordered_map<GSharedObject<GOShadingResource>, GSharedObject<GOShadingResource>> shadings;
    GOVImageMemo images;
  };
  const Replacement& FindReplacement(const GOColorSpaceRef& space, GOColorUse use);
  GOColorSpaceRef Replace(const GOColorSpaceRef& space, GOColorUse use);

  GOVWork<Work> spaces_;
};
