/*
 * Holds the settings for ICC tagging together and moves them to and from storage. The constructor
 * derives family and description from the profile, and CheckSettings() refuses a comparison with a
 * profile when there is none. Fields() serves both reading and writing, so its order of steps
 * applies to both; after reading it brings the family and description in line with the space that
 * came out.
 */
#include "PDFObjectActions/support/colour/GOVICCTagging.h"

#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/colour/GOVColorTexts.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"
#include "colour/GCICCProfile.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

struct StoredProfileFamily {
  std::int32_t family, code;
};
constexpr StoredProfileFamily kStoredProfileFamilies[] = {{kGCGray, 1}, {kGCRGB, 2}, {kGCCMYK, 3}, {kGCLab, 6}};

void ProfileFamilyField(GOVFields& f, std::int32_t tag, std::int32_t& family) {
  // A family without a row is written with the code of the first row, 1 for gray. An unknown code
  // is read as family 0, which Fields() turns into gray if no space is found.
  std::int32_t code = kStoredProfileFamilies[0].code;
  for (const StoredProfileFamily& row : kStoredProfileFamilies) {
    if (row.family == family) code = row.code;
  }
  f(tag, code);
  if (!f.IsReading()) return;
  family = 0;
  for (const StoredProfileFamily& row : kStoredProfileFamilies) {
    if (row.code == code) family = row.family;
  }
}

}  // namespace

GOVICCTagging::GOVICCTagging(CheckType checkType, GOVSideMode mode, const GCICCProfileRef& profile)
    : type(checkType == kTaggedWithProfile || checkType == kNotTagged ? checkType : kTagged), sides(mode) {
  if (type != kTaggedWithProfile) return;
  if (profile) space = GOSpaceAs<GOICCSpace>(GOCreateICCBasedColorSpace(profile));
  family = GOColorSpaceProcessFamily(space.Get());
  if (space) GOICCBasedDescription(*space, description);
}

bool GOVICCTagging::CheckSettings(GString& message) const {
  if (type != kTaggedWithProfile || space) return true;
  message = GOVColorText::kNoProfileSelected.ToString();
  return false;
}

void GOVICCTagging::Fields(GOVFields& f, std::int32_t visitorID, std::int32_t sidesSince) {
  f("CheckType", 1, type);
  f("ICCProfileDescription", description);
  f("ICCSpace", space);
  f("ColorSpaceType", family);
  f("FillStrokeType", sides);
  ProfileFamilyField(f, 2, family);

  // A profile raises the version too, and then tag 5 may be absent.
  if (f.IsReading()) sides = kGOVFillsAndStrokes;
  if (!f.IsWriting() || sides != kGOVFillsAndStrokes) f(5, sides, sidesSince, kGOVFillsAndStrokes);

  if (f.IsReading()) space = nullptr;
  // On reading, the space has just been cleared, so the type alone has to suggest whether a
  // profile follows.
  const bool hasProfile = type == kTaggedWithProfile && (space || f.IsReading());
  f.Since(2, hasProfile);
  GOColorSpaceRef stored = space;
  if (hasProfile) {
    // Here the description is stored as bytes under tag 3, which have to be decoded into text.
    if (f.Has(3) && f.GetVersion() < 2) {
      GBuffer bytes;
      f(3, bytes);
      GADecodeTextBytes(description, bytes);
    } else {
      f(4, description);
    }
    GOVSettingsCarrier(f, visitorID).Space(0, stored);
  }
  if (!f.IsReading()) return;
  // A stored space that isn't ICC-based becomes null here, and the description goes with it.
  space = GOSpaceAs<GOICCSpace>(stored);
  if (space) {
    family = GOColorSpaceProcessFamily(space.Get());
  } else {
    if (family == 0) family = kGCGray;
    description = {};
  }
}
