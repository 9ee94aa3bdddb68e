#pragma once

#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "PDFObjectActions/support/colour/GOVShownBeneath.h"
#include "PDFObjectActions/support/spots/GOVSpotSpaceChange.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectToolsLayer/content/GOTextMatch.h"

class GODeviceNSpace;
class GOVChangeDeviceNRemap;

// Turns a spot colour, or all of them, into gray, CMYK or another spot colour. Spot colours that are mixed with it keep
// their plates when it becomes what it looks like, and so do all inks but black when it becomes gray.
class GOVChangeRemapSpot final : public GOVClass<GOVChangeRemapSpot, GOVSpotSpaceChange> {
 public:
  enum Target : std::int32_t {
    kGray,            // as light as the tint
    kEquivalentCMYK,  // what it looks like
    kCMYK,            // the given inks, as far as the tint goes
    kSpotColor,
  };
  // In percent.
  struct Inks {
    double cyan = 0, magenta = 0, yellow = 0, black = 0;
  };

  GOVChangeRemapSpot() : GOVChangeRemapSpot(GString(), kGray) {}
  GOVChangeRemapSpot(const GString& source, Target target) : GOVChangeRemapSpot(source, target, Inks(), GString()) {}
  // The inks serve kCMYK, and with the target's name make the new spot colour.
  GOVChangeRemapSpot(const GString& source, Target target, const Inks& inks, const GString& targetName,
                     bool isPattern = false);
  // Every spot colour, but no process ink, such as overprinting black text has; DeviceN colours still go by the name.
  void SetAllSpotColors(bool all);
  void SetSides(GOVSide sides);
  // A Separation colour that is the target of kSpotColor.
  void SetTargetColor(const GOColor& color);

  bool CheckSettings(GString& message) const override;
  bool InterpretRecord(GrReportDataV1& data) override;
  void BeginRun() override;
  void EndRun() override;
  Result ChangeElement(GOElement& element) override;

 private:
  struct Work {
    GSharedObject<GOSeparationSpace> target;
    bool lacksLook = false;  // the first mixture that has the old ink tells it
    GOVImageMemo images;
    GOVShownBeneath beneath;
    // By the side, and by which colorants are remapped.
    std::map<std::pair<GOVSide, std::vector<bool>>, std::shared_ptr<GOVChangeDeviceNRemap>> mixtures;
  };

  void Fields(GOVFields& f) override;
  void FieldsChanged() override { matcher_ = GOTextMatch::NameMatcher(source_, isPattern_); }
  void CreateMessages() override;
  GOVSide GetSides() const override { return GOVSidesOf(fill_, stroke_); }
  void TakeLook(const GODeviceNSpace& mixture);
  Replacement ReplaceSpace(const GSharedObject<GOSpecialColorSpace>& space, GOColorUse) override;
  GBuffer GetTargetName() const;
  bool IsNamed(const GBuffer& colorant) const;
  bool Matches(const GOSpecialColorSpace& space) const;
  const GText& GetFinding() const;
  GOColor Convert(const GOColor& color, const GOElement& element, GOVSide side) const;
  bool ConvertImage(const GOVPaints& paints);
  // Leaves what is painted in no other spot colour to the rest.
  bool ConvertInMixtures(const GOVPaints& paints);
  bool IsStillUsed(const GOVPaints& paints) const;
  // All were to go, but this one has to be named.
  bool IsLeftInDeviceN(const GOVPaints& paints) const;

  GBuffer source_, targetName_;
  Target target_;
  Inks inks_;  // from 0 to 1
  bool all_ = false, isPattern_, fill_ = true, stroke_ = true;
  bool toChosenColor_ = false;
  GOColor chosenColor_;
  GOTextMatch::NameMatcher matcher_;
  GOVWork<Work> work_;
};
