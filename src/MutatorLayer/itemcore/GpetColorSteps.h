#pragma once

#include <array>
#include <functional>
#include <span>
#include <vector>

#include "MutatorLayer/itemcore/GpetList.h"
#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"
#include "PDFObjectActions/fixes/colour/GOVChangeICCTagColor.h"
#include "PDFObjectActions/selectors/colour/GOVSelectColorType.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"

// What items of colours share with the settings of old profiles, as functions of plain values.

// By which ICC profiles colours are converted.
struct GpetColorConversion {
  bool convert = false, targetsAsSources = false, outputIntentAsSource = false, outputIntentAsTarget = false;
  GORenderingIntent intent = kGONoIntent;   // or that of each object
  std::array<GCICCProfileRef, 8> profiles;  // a source and a target for gray, RGB, CMYK and Lab
  bool HasEffect() const;
};
struct GpetColorManagementSettings {
  GpetColorConversion main, images;
  bool imagesAsOthers = true, blackPointCompensation = false;
  std::int32_t engine = 0;

  bool HasEffect() const { return main.HasEffect() || (!imagesAsOthers && images.HasEffect()); }
  // Says so where colours were to be converted and no profile tells how.
  void AppendCheck(GpetList& list) const;
  void AppendFix(GpetList& list) const;
};

// What `write` appends converts colours by the plain formulas of PDF.
void GpetWithoutProfiles(GpetList& list, const std::function<void()>& write);

// Grays and blacks that are mixed from other inks or lights become plain ones. Those wholly beyond the trim box are
// neither reported nor changed: marks and color bars are needed on the plates of all their inks.
void GpetCheckImpure(GpetList& list, GOVSelectColorType::ColorType type);
void GpetFixImpureBlack(GpetList& list);
void GpetFixImpureGray(GpetList& list);
// Converts the colours of these families to CMYK, and gray to black ink alone. What is selected goes through `scope`.
void GpetConvertToCMYK(
    GpetList& list, const std::vector<GOVColorRemapData::Family>& families, const std::function<void()>& scope = [] {});
// Those with an ICC profile to CMYK, and then GpetRemoveMisfitProfiles; for a selection of all.
void GpetConvertTaggedRGB(GpetList& list);
// Takes profiles off colours that have another number of components: devices read these pictures as noise.
void GpetRemoveMisfitProfiles(
    GpetList& list, const std::function<void()>& scope = [] {});
// For the colours in transparency groups of that type, before GpetConvertToCMYK: glows, shadows and other things whose
// blend modes go by light keep their look when GpetConvertGroupSpaces has changed the groups. So do gray shadows and
// panels over colours in RGB: as black ink alone they would take away the other inks beneath.
void GpetKeepLightBlends(GpetList& list, GOVSelectColorType::ColorType type, bool includesICC = false);
// The blending spaces of transparency groups of that type: what was converted would blend in them.
void GpetConvertGroupSpaces(GpetList& list, GOVSelectColorType::ColorType type, bool includesICC = false);
// Groups in RGB on pages with transparency: black or a spot colour comes out of them as a mix of all four inks.
void GpetCheckGroupsOfFewInks(GpetList& list);
void GpetFixGroupsOfFewInks(GpetList& list);
// Marks beyond the trim box that are in all process inks get the registration colour, and with it the inks of the job.
void GpetPutMarksOnAllPlates(GpetList& list);
// But for "All", "None" and the names of process colours.
void GpetConvertSpotColors(GpetList& list);

// For profiles that allow only two kinds of colours.
enum class GpetAllowedColors { kGrayAndRGB, kCalibrated };
std::span<const GOVSelectColorType::ColorType> GpetGetOtherColors(GpetAllowedColors allowed);
void GpetConvertOtherColors(GpetList& list, GpetAllowedColors allowed);

// Each of these becomes the default of its own family, where GOVCheckDefaultColors reports that for PDF/X-1a.
void GpetSetDefaultColorSpaces(GpetList& list, std::initializer_list<GCICCProfileRef> profiles);

// The profiles to which the colour management converts: the target of each family, or else its source. `find` gets the
// tags of its parameters. Families that have none are left out: nothing can be said of their colours.
struct GpetOutputProfile {
  GOVChangeICCTagColor::Family family;
  GCICCProfileRef icc;
};
using GpetOutputProfiles = std::vector<GpetOutputProfile>;
GpetOutputProfiles GpetGetOutputProfiles(bool forImages, const std::function<GCICCProfileRef(std::int32_t)>& find);
// For images, or for text and line art.
void GpetCheckOutputTags(GpetList& list, bool forImages, const GpetOutputProfiles& wanted);
// Colours that have no tag yet get one, and the run says why others stay; or all get that of their family. RGB that has
// a look of its own keeps it.
void GpetSetOutputTags(GpetList& list, bool forImages, const GpetOutputProfiles& wanted, bool replace);
void GpetCheckTags(GpetList& list, bool forImages, bool mustHaveOne);
void GpetRemoveTags(GpetList& list, bool forImages);

// Reports what prints in that spot colour. A soft mask prints nothing.
void GpetCheckSpotColor(GpetList& list, const GString& name);
// Spot colours whose names and looks don't agree. Names that differ in their case alone print on plates of their own.
void GpetCheckAmbiguousSpotColors(GpetList& list);
// The spot colour "All", which prints on every plate, in a page box.
void GpetCheckRegistrationColor(GpetList& list, GOPage::PageBoxType box);
void GpetRemoveRegistrationColor(GpetList& list, GOPage::PageBoxType box);
// Names between commas.
void GpetAppendSpotNames(const GString& text, GTable<GBuffer>& names);
