#pragma once

#include <cstdint>

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

// What a colorant is, by its name. The kinds are bits.
enum GOColorantKinds : std::int32_t {
  kGONoneColorant = 1,     // "None": does not print
  kGOAllColorant = 2,      // "All": on every plate
  kGOProcessColorant = 4,  // "Cyan", "Magenta", "Yellow", "Black"
  kGOSpotColorant = 8,
};
GOColorantKinds GOColorantKind(const GBuffer& name);

// Questions about the colorants of Separation and DeviceN spaces; every other space has none. Names are the bytes of
// PDF names: GADecodeTextBytes makes a text of one.
class GOColorantNames {
 public:
  static constexpr std::string_view kNone = "None";
  static constexpr std::string_view kAll = "All";
  static constexpr std::string_view kProcess[4] = {"Cyan", "Magenta", "Yellow", "Black"};
  static constexpr std::string_view kBlack = kProcess[3];

  // The place of a process colorant in CMYK, else -1.
  static std::int32_t GetProcessIndex(const GBuffer& name);

  static GTable<GBuffer> GetAll(const GOColorSpaceResource& space);
  static std::int32_t GetKinds(const GOColorSpaceResource& space);  // of all its colorants together
  static bool HasSpot(const GOColorSpaceResource& space) { return (GetKinds(space) & kGOSpotColorant) != 0; }
  static bool ContainsNone(const GOColorSpaceResource& space) { return (GetKinds(space) & kGONoneColorant) != 0; }
  // Nothing but "All" and "None".
  static bool AreAllSpecial(const GOColorSpaceResource& space) {
    return (GetKinds(space) & (kGOProcessColorant | kGOSpotColorant)) == 0;
  }
  static bool IsSpotSeparation(const GOColorSpaceResource& space);
  // Replaces the content of the table by the spot colorants; whether there are any.
  static bool KeepSpot(const GOColorSpaceResource& space, GTable<GBuffer>& names);
  // Appends all but "None".
  static void GetPrinting(const GOColorSpaceResource& space, GTable<GBuffer>& names);
  // The same with their tints, which are 0 without a value.
  static void GetPrintingWithTints(const GOColorSpaceResource& space, const GOColorValue* value, GTable<GBuffer>& names,
                                   GTable<double>& tints);
  // Whether it is a Separation or DeviceN space of process colorants and "None" only. Then `indices` has the place of
  // each in CMYK, -1 for "None", and `exactCMYK` says that they are just the four in their order.
  static bool MapProcess(const GOColorSpaceResource& space, GTable<std::int32_t>& indices, bool& exactCMYK);
};

// One name for each component that a space paints with, whatever its family: "BuiltIn-Red", "BuiltIn-Cyan",
// "Spot-Gold". Replaces the content of the table. "None" is kept only on request, and only of a DeviceN space itself.
constexpr std::string_view kGOBuiltInPrefix = "BuiltIn-";
constexpr std::string_view kGOSpotPrefix = "Spot-";
void GOPrefixedColorantNames(const GOColorSpaceResource& space, GTable<GBuffer>& names, bool keepNone);
// The family that such a name belongs to: DeviceGray, DeviceRGB, Lab, or DeviceN for spots and for process colorants
// without a prefix. None for others, the "BuiltIn-" names of CMYK among them.
GOColorSpaceResource::ColorSpaceType GOColorSpaceTypeOfColorant(const GBuffer& name);

// For a conversion that lacks the profile of a family of the colour converters (kGCGray and so on).
[[noreturn]] void GOThrowMissingICCProfile(std::int32_t family);
