#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVGradientMemo.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOVShownBeneath;
enum class GOColorUse : std::int32_t;

// Converts the colours of paths, texts, images and shadings into one colour space. A fix that runs it inside itself
// calls BeginRun.
class GOVChangeConvertColor final : public GOVClass<GOVChangeConvertColor, GOVDefaultChange> {
 public:
  using Type = GOColorSpaceResource::ColorSpaceType;

  // A device space, or a new CalGray, CalRGB or Lab space; with any other type it converts nothing. Images count
  // as fills.
  explicit GOVChangeConvertColor(Type type = GOColorSpaceResource::kDeviceCMYK, GOVSide sides = kGOVBothSides);
  // A space of any document.
  GOVChangeConvertColor(const GOColorSpaceRef& space, GOVSide sides);

  // Of ICC-based colours then only those whose alternate space is of this type, and no others. It is not stored.
  void SetOnlyTagged(Type alternate) { onlyTagged_ = alternate; }
  // Only RGB whose numbers mean another look in the target space: a photo in another version of sRGB isn't worth
  // writing anew. Not stored.
  void SetOnlyRGBThatShows(bool alsoTagged) { onlyThatShows_ = alsoTagged ? kAllRGB : kUntaggedRGB; }
  // For who turns overprint off afterwards: it may cover what lies beneath.
  void SetKnocksOut(bool knocksOut) { knocksOut_ = knocksOut; }

  // For what blends as light does, without profiles: colours go through RGB to CMYK, where black is then full on all
  // four plates. Not stored.
  void SetKeepsAllInks() { keepsAllInks_ = true; }

  // For several that take part in one run, after BeginRun.
  void ShareBeneath(const std::shared_ptr<GOVShownBeneath>& beneath) {
    work_->beneath = beneath;
    work_->sharesBeneath = true;
  }

  // For other fixes; they answer whether a colour was replaced, and log nothing. Convert both sides in one call: the
  // transfer functions are worked in and removed only when all that the element paints is converted.
  static bool ConvertPathColor(GOPath& path, const GOColorSpaceRef& target, GOVSide sides);
  static bool ConvertTextColor(GOText& text, const GOColorSpaceRef& target, GOVSide sides);

  // From BeginRun to EndRun; null when it has none.
  const GOColorSpaceRef& GetTargetSpace() const { return work_->target; }
  // Whether it changed an object since the run began or this was last asked.
  bool TakeConverted() { return std::exchange(work_->converted, false); }

  GString GetDescription() const override;
  bool CheckSettings(GString& message) const override;
  bool InterpretRecord(GrReportDataV1& data) override;
  void BeginRun() override;
  void EndRun() override { work_.Reset(); }

  Result ChangePath(GOPath& path) override;
  Result ChangeText(GOText& text) override;
  Result ChangeImageInterface(GOImageInterface& image) override;
  Result ChangeShading(GOShading& shading) override;
  Result ChangeAnnotation(GOAnnotation& annotation) override;

 private:
  struct Work {
    GOColorSpaceRef target;
    GOVImageMemo images;
    GOVGradientMemo gradients;
    std::unordered_map<GOColorSpaceRef, bool>
        shows[2];  // in other things and in images: whether numbers look different
    std::shared_ptr<GOVShownBeneath> beneath;
    bool sharesBeneath = false;
    bool converted = false;
  };

  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  std::int32_t WriteVersion(std::int32_t) const override;
  void CreateMessages() override;
  GOVSide GetSides() const { return GOVSidesOf(fill_, stroke_); }
  bool Wants(const GOColorSpaceRef& space, GOColorUse use);
  bool Shows(const GOColorSpaceRef& rgb, GOColorUse use);
  GOVSide FindWantedSides(const GOVPaints& paints, GOColorUse use);
  template <class Convert>
  Result ChangeColors(GOElement& element, GOColorUse use, Convert convert);
  Result Answer(bool changed);

  Type type_;
  bool toChosenColor_ = false;
  GOColor chosenColor_;
  Type onlyTagged_ = GOColorSpaceResource::kNoFamily;
  enum { kAllColors, kUntaggedRGB, kAllRGB } onlyThatShows_ = kAllColors;
  bool knocksOut_ = false;
  bool keepsAllInks_ = false;
  bool fill_, stroke_;
  GOVWork<Work> work_;
};
