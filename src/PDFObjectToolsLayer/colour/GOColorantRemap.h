#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"

class GADoc;
class GOFunctionType0;
class GOImageInterface;
class GOShadingResource;

// Renaming, merging and dropping the colorants of Separation and DeviceN spaces: first GORemapSpecialColorSpace makes
// the new space, then the functions at the end move colours, shadings and images into it. Names of colorants are the
// bytes of PDF names.

// What becomes of one colorant.
struct GOColorantReplacement {
  static constexpr std::int32_t kDrop = -2;
  static constexpr std::int32_t kAllColorants = -1;  // converted to CMYK, which goes to the colorants of those names

  GOColorSpaceRef space;  // a Separation or DeviceN space that has the new colorants
  std::int32_t index = kDrop;
  GBuffer name;  // of the colorant at that index
};
// A colorant without an entry stays.
using GOColorantReplacementMap = GDict<GBuffer, GOColorantReplacement>;

// One colorant of a space that is being built, and where it is defined.
struct GOColorantComponent {
  GOColorSpaceRef space;
  std::int32_t index = 0;
  GBuffer name;
};
using GOColorantComponents = GTable<GOColorantComponent>;

// The new spaces lie in the document. Their only attributes are the spot colours that were described before. One
// colorant gives a Separation space unless DeviceN is forced, and none at all the colorant "None". More than 20 throw
// 1112023: their grid would be too large.
GOColorSpaceRef GORemapSpecialColorSpace(const GADoc& doc, const GOColorSpaceRef& space,
                                         const GOColorantReplacementMap& replacements, bool forceDeviceN);
GOColorSpaceRef GOCreateCombinedColorSpace(const GADoc& doc, const GOColorantComponents& components,
                                           const GOColorSpaceRef& alternate, bool forceDeviceN);
GSharedObject<GOFunctionType0> GOCreateCombinedTintFunction(const GADoc& doc, const GOColorantComponents& components,
                                                            const GOColorSpaceRef& alternate);
// The colorant at the index, or kAllColorants. A name that the list has is not added again, but may move to its end.
void GOAddColorantComponents(GOColorantComponents& components, const GOColorSpaceRef& space, std::int32_t index,
                             bool moveIfPresent);

// Leads from the tints of the old space to all those of the new one. Tints that meet print over each other; those of
// a colorant that the new space lacks are dropped.
class GOColorantChannelMap final : public GOComputedFunction {
 public:
  // The settings serve the colorants that become CMYK.
  GOColorantChannelMap(const GOColorSpaceRef& source, const GOColorantReplacementMap& replacements,
                       const GOColorSpaceRef& target,
                       const GOConversionSettings& settings = GOConversionSettings::For(GOColorUse::kPath));

  void Evaluate(const GTable<double>& in, GTable<double>& out) const override;
  std::unique_ptr<GOColorNValue> MapColor(const GOColorValue& value) const;

 private:
  struct Channel {
    std::int32_t target = -1;    // of a tint that stays one; negative for none
    GOColorSpaceRef through;     // else in which space it is converted,
    std::int32_t component = 0;  // and as which of its components
  };

  std::vector<Channel> channels_;
  std::int32_t processTargets_[GOCMYKValue::kCount];
  GOConversionSettings settings_;
};

std::unique_ptr<GOColorNValue> GORemapColorChannels(const GOColorSpaceRef& source,
                                                    const GOColorantReplacementMap& replacements,
                                                    const GOColorValue& value, const GOColorSpaceRef& target,
                                                    bool isFill);
// A new shading, or null. For these two `source` is the object's ultimate base space.
GSharedObject<GOShadingResource> GOConvertShadingChannels(const GOColorSpaceRef& source,
                                                          const GOColorantReplacementMap& replacements,
                                                          const GOShadingResource& shading,
                                                          const GOColorSpaceRef& target);
// Whether the image changed; not for stencil masks.
bool GOApplyChannelRemapFilter(const GOColorSpaceRef& source, const GOColorantReplacementMap& replacements,
                               GOImageInterface& image, const GOColorSpaceRef& target);
