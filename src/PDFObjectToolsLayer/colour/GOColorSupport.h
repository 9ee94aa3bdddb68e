#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"
#include "colour/GCColorSpace.h"

class GADoc;
class GCObjectColorRecord;
class GOShadingColorSpace;

// Small things that the colour checks, selectors and fixes share. A "family" is kGCGray, kGCRGB, kGCCMYK or kGCLab
// here, and 0 for none.

// The device spaces that all documents share.
GOColorSpaceRef GOSharedDeviceGraySpace();
GOColorSpaceRef GOSharedDeviceRGBSpace();
GOColorSpaceRef GOSharedDeviceCMYKSpace();
// The space itself when it is a device space or lies in the document; else an equal one there, copied when need be.
GOColorSpaceRef GOSpaceInDocument(const GOColorSpaceRef& space, const GADoc& doc);

// A Separation space, or a DeviceN space of one colorant.
bool GOIsSingleColorant(const GOColorSpaceResource& space);
// Through ICC alternates, palettes and shading patterns; 0 for spot colours, tiling patterns and null.
std::int32_t GOColorSpaceProcessFamily(const GOColorSpaceResource* space);
// Whether it is the device, calibrated or Lab space of the family of that ICC-based kind.
bool GOColorSpaceInFamilyGroup(const GOColorSpaceResource* space, GCColorSpace::Kind group);

// The space as the converters know it. Null for Indexed, spot and pattern spaces. An ICCBased space without a usable
// profile gives the device space of as many components, and leaves a message.
std::unique_ptr<GCColorSpace> GOCreateGCColorSpace(const GOColorSpaceResource* space);
// These three take an ICCBased space, and leave a message when its profile is of no use.
std::unique_ptr<GCICCBased> GOGetICCSpaceReporting(const GOColorSpaceResource& space);
std::int32_t GOICCSpaceKind(const GOColorSpaceResource& space);  // a GCColorSpace::Kind, or 0
bool GOICCBasedDescription(const GOColorSpaceResource& space, GString& text);
// An ICCBased space in the default document, the same for each profile; see GOSpaceInDocument. Null for a profile that
// is not valid, or not of the wanted family.
constexpr std::int32_t kGOAnyFamily = 65535;
GOColorSpaceRef GOCreateICCBasedColorSpace(const GCICCProfileRef& profile, std::int32_t wanted = kGOAnyFamily);

// The profile of one side of a conversion: the space's own, else that of the output intent where it comes first, else
// that of the settings. It may be empty. It is also entered in the record, when there is one.
GCICCProfileRef GOResolveConversionProfile(const GCColorSpace& space, GOColorUse use, bool source,
                                           GCObjectColorRecord* record = nullptr);
// That of the current document, when it is of this family.
GCICCProfileRef GOOutputIntentProfileForFamily(std::int32_t family);
[[noreturn]] void GOThrowMissingProfile(std::int32_t family);

// The colour at the start of the shading: browsers write most gradients as functions, and begin them at the origin. A
// mesh has no start, but a colour at a point that is painted, in the space that the pattern's matrix leads to.
GOColor GOSolidColorForShading(const GOShadingColorSpace& pattern, const GPoint& painted);

// The plates, as settings number them.
enum GOProcessPlate : std::int32_t { kGOCyanPlate, kGOMagentaPlate, kGOYellowPlate, kGOBlackPlate, kGOSpotPlate };
GBuffer GOProcessColorantName(std::int32_t plate);  // empty for what is no process plate
// A new Separation space for a process plate, `spot` for kGOSpotPlate, else null.
GOColorSpaceRef GOCreateProcessSeparationSpace(const GADoc& doc, std::int32_t plate, const GOColorSpaceRef& spot);

// All but that one become 0.
void GOKeepSingleComponent(GTable<double>& components, std::int32_t index);
// Prints the value over what the component has: 1 - (1 - a)(1 - b). The table grows; a negative index does nothing.
void GOAccumulateChannelValue(GTable<double>& components, double value, std::int32_t index);
// (100 - a) / (100 - b), at most 1: the tint of an ink of lightness b that has lightness a. White ink and varnish may
// look like bare paper, or almost; they take the tints of black, or all that they are to print would vanish or be
// solid.
double GOPercentComplementRatio(double a, double b);
const GTable<double>& GOUnitTriple();  // 1 1 1

// The last trouble with a profile, for the colour inform.
struct GOColorMessageRecord {
  std::int32_t GetNumber() const { return number; }

  std::int32_t number;   // of a message
  bool fromDescription;  // else from a conversion
};

class GOColorMessageList {
 public:
  static GOColorMessageList& Instance();

  void Append(const GOColorMessageRecord& record) { last_ = record; }
  const std::optional<GOColorMessageRecord>& GetLast() const { return last_; }
  void Clear() { last_.reset(); }

 private:
  std::optional<GOColorMessageRecord> last_;
};
