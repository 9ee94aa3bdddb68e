#pragma once

#include <array>
#include <map>
#include <memory>
#include <unordered_map>
#include <utility>
#include <vector>

#include "PDFObjectActions/support/colour/GOVSideMode.h"
#include "PDFObjectActions/support/colour/GOVGradientMemo.h"
#include "PDFObjectActions/support/colour/GOVShownBeneath.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// What becomes of one colorant.
struct GOVDeviceNRemapEntry {
  enum Kind : std::int32_t {
    KeepColorant,
    TakeColorantByName,  // the one of that name in the same space
    UseSeparation,
    MakeSeparation,  // of the name and the inks
    ConvertToProcess,
    RemoveColorant,
  };

  Kind kind = KeepColorant;
  GOColorSpaceRef space = {};  // a Separation space of any document
  GBuffer name = {};
  std::array<double, 4> cmyk = {-1, -1, -1, -1};
};

// Gives the colorants of Separation and DeviceN colours other plates: one entry for each, in their order, so only
// spaces with as many colorants as there are entries are remapped. DeviceCMYK first becomes a DeviceN space, and
// DeviceGray the separation "Black".
class GOVChangeDeviceNRemap final : public GOVClass<GOVChangeDeviceNRemap, GOVDefaultChange> {
 public:
  using Entries = GTable<GOVDeviceNRemapEntry>;

  explicit GOVChangeDeviceNRemap(const Entries& entries = {}, GOVSideMode mode = kGOVFillsAndStrokes);

  // Whether it changed an object since the run began or this was last asked.
  bool TakeChanged() { return std::exchange(work_->changed, false); }
  // For who turns overprint off afterwards: it may cover what lies beneath.
  void SetKnocksOut(bool knocksOut) { knocksOut_ = knocksOut; }
  // For who runs it on single elements: he may have changed others on the page already, and knows what lay there.
  void ShareBeneath(GOVShownBeneath& beneath) { sharedBeneath_ = &beneath; }

  void BeginRun() override;
  void EndRun() override { work_.Reset(); }
  Result ChangeElement(GOElement& element) override;

 private:
  class Remapping;
  struct Work {
    GOColorSpaceRef process, black;
    Entries entries;  // with spaces of the document, and without MakeSeparation
    std::unordered_map<GOColorSpaceRef, std::shared_ptr<const Remapping>> remappings;
    std::map<std::pair<const Remapping*, std::vector<bool>>, GOColorSpaceRef> reduced;  // by the colorants left out
    GOVImageMemo images;
    GOVGradientMemo gradients;
    GOVShownBeneath beneath;
    bool changed = false;
  };

  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  bool CanRemap(const GTable<GBuffer>& colorants) const;
  GOColorSpaceRef ResolveProcessSpace(const GOColorSpaceRef& base) const;
  std::shared_ptr<const Remapping> BuildRemappedSpace(const GOColorSpaceRef& base) const;
  // For the ultimate base of the space; null when that stays.
  const Remapping* FindRemapping(const GOColorSpaceRef& space);
  bool ConvertColor(GOColor& color, bool sparesPlates);
  // Without the colorants that the old space had no ink for either.
  GOColor LeaveOutUnused(const Remapping& remapping, const GOColorSpaceResource& old, const GTable<double>& tints);
  bool ConvertImage(GOImageInterface& image);

  static inline const GText kName{410340, "Remap DeviceN color space"};
  static inline const GText kFinding{4309527, "Remapped image to DeviceN"};

  Entries entries_;
  GOVSideMode mode_;
  bool knocksOut_ = false;
  GOVShownBeneath* sharedBeneath_ = nullptr;
  GOVWork<Work> work_;
};
