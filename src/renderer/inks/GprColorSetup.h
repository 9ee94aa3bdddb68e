#pragma once

#include <map>
#include <memory>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"
#include "colour/GCColorSpace.h"
#include "renderer/inks/GprRowConverters.h"
#include "renderer/pixels/GprLayer.h"

class GOColor;

using GprColorConverterRef = std::shared_ptr<GprRowConverter>;

// In which the values of a paint are given: palettes and patterns are looked through. Empty for a coloured tiling
// pattern, and where a damaged space names none.
GOColorSpaceRef GprResolvePaintColorSpace(const GOColorSpaceRef& space);

// Brings colours into the channels of layers. One serves a rendering: it keeps the spaces that it meets, their profiles
// and the converters between them, so later changes of the colour settings do not reach it.
class GprColorSetup {
 public:
  explicit GprColorSetup(const GprInkSet& inks) : inks_(inks) {}

  // Before the first colour: spaces whose colorants don't mix like inks, such as red, green and blue, are painted as
  // their alternates. Their plates, laid over each other, would show black for white.
  void PrepareForPreview() { isPreview_ = true; }

  // Of an isolated group. Layers of images and shadings have no spot channels, nor have soft masks: spot colours become
  // their alternates there (ISO 32000, 11.7.3).
  GprLayerInfo MakeLayerInfo(const GOColorSpaceRef& space, bool flag, bool withSpots);

  // How greys of RGB and grey spaces become inks: in black alone, or in all inks by the profile for RGB, if there is
  // one.
  enum Greys : bool { kGreysInBlack, kGreysInAllInks };

  // All channels of the target; none for a colour without a value, or with no ink but "None".
  std::vector<double> MakeSourceColor(const GOColor& color, const GOConversionSettings& settings,
                                      const GprLayerInfo& target, Greys greys = kGreysInBlack);
  // Null when the values can be copied. With colour management a missing profile throws.
  GprColorConverterRef MakeLayerConverter(const GprLayerInfo& source, const GOConversionSettings& settings,
                                          const GprLayerInfo& target, Greys greys = kGreysInBlack);
  // For a paint that overprints. `nonZero`: it is one colour, and the overprint mode is 1.
  GprOverprintRecord MakeOverprintRecord(const GOColorSpaceRef& space, bool nonZero,
                                         const GOConversionSettings& settings, const GprLayerInfo& target);
  // Whether all its colorants are "None".
  bool PaintsNothing(const GOColorSpaceRef& space);

 private:
  struct Space {
    GOColorSpaceRef space;
    GprLayerInfo info;
    bool isInks;  // Separation or DeviceN
    GprInkSet::Colorants colorants;
    bool isPaintedAsAlternate = false;
    std::unique_ptr<GCColorSpace> converterSpace = {};
    std::map<std::pair<GOColorUse, bool>, GCICCProfileRef> profileCache = {};
  };
  using Side = std::tuple<const void*, bool, std::int32_t>;
  using ConverterKey = std::tuple<Side, Side, GOColorUse, bool, bool, GORenderingIntent, std::vector<const void*>>;
  struct KnownConverter {
    GprColorConverterRef converter;
    GOConversionSettings settings;  // holds the functions that its key names
  };

  Space& Find(GOColorSpaceResource& space);
  bool UsesAlternate(const Space& space, const GprLayerInfo& target) const;
  const GCColorSpace& GetConverterSpace(const GprLayerInfo& layer);
  GCICCProfileRef LookupProfile(const GprLayerInfo& layer, GOColorUse use);
  std::unique_ptr<GCColorSpace> SubstituteDeviceSpace(const GprLayerInfo& layer, GOColorUse use);
  bool IsSameColorSpace(const GprLayerInfo& source, const GOConversionSettings& settings, const GprLayerInfo& target);
  bool CanUseAllInks(const GprLayerInfo& source, const GOConversionSettings& settings, const GprLayerInfo& target);
  GprColorConverterRef FindConverter(const GprLayerInfo& source, const GOConversionSettings& settings, bool useEngine,
                                     const GprLayerInfo& target);
  GprConverterPtr BuildConverter(const GprLayerInfo& source, GOConversionSettings settings, const GprLayerInfo& target);
  GprConverterPtr BuildInkConverter(const Space& source, const GOConversionSettings& settings,
                                    const GprLayerInfo& target);

  const GprInkSet& inks_;
  bool isPreview_ = false;
  std::unordered_map<const GOColorSpaceResource*, Space> spaceCache_;
  std::map<ConverterKey, KnownConverter> converters_;
};
