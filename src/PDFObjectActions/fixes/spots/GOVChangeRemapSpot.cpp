/*
 * Puts another spot ink, gray or CMYK values in the place of named spot colours or of all spot
 * separations. ChangeElement picks the way: a new ink exchanges colour spaces through
 * ReplaceSpace, while the other targets convert values with Convert and ConvertImage, after
 * ConvertInMixtures has dealt with DeviceN spaces whose other colorants must stay. Matches and
 * IsNamed decide which colours are meant. BeginRun has to prepare the target ink before elements
 * come; it is shared in work_ with the converted images and nested remappers until EndRun.
 */
#include "PDFObjectActions/fixes/spots/GOVChangeRemapSpot.h"

#include <algorithm>

#include "PDFObjectActions/fixes/spots/GOVChangeDeviceNRemap.h"
#include "PDFObjectActions/support/GOVNested.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectActions/support/spots/GOVInksOfPages.h"
#include "PDFObjectActions/support/spots/GOVSpotNames.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOColorantRemap.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/images/GOConvertImage.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

const GText kRemapSpotName{492780, "Remap spot color"};
const GText kRemappedNamedSpot{4308502, "Remapped spot color %ActualSpotColor% to %RequiredSpotColor%"};
const GText kRemappedSpot{4309708, "Remapped spot color to %RequiredSpotColor%"};
const GText kUnsupportedShading{4308301, "Document contains unsupported shading objects"};
const GText kNoSingleTint{
    4311441, "A spot color was not replaced by CMYK values, because it is used in an image or mixed with other inks"};
const GText kNeedsName{4311448, "Spot color inside DeviceN color space is remapped only when its name is given"};
const GText kToGray{4304006, "Gray"};
const GText kToEquivalent{4309451, "its CMYK equivalent"};
const GText kToCMYK{4304008, "CMYK"};
const GText kRemappedReadout{308502, "Remapped spot color %1 to %2"};
// InterpretRecord uses the target as index, so the order must follow the values of Target beneath
// kSpotColor.
const GText kReadoutTargets[] = {{492783, "gray"}, {492784, "its CMYK equivalent"}, {492785, "CMYK"}};
const GText kNoSideToRemap{492797, "Line %1: No fill or stroke color selected"};
const GText kNoSpotToRemap{492798, "Line %1: No spot color name to remap entered"};
const GText kNoSwatchToRemapTo{410253, "Line %1: No user swatch selected"};

// Tint 1 is full ink but gray 1 is white, so tint 0.3 becomes gray 0.7. ConvertImage needs this as
// a function; Convert reckons the same for single colours.
class TintToGray final : public GOComputedFunction {
 public:
  TintToGray() : GOComputedFunction(GOUnitRanges(1), GOUnitRanges(1)) {}
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override { out = {1 - in[0]}; }
};

// Whether the paint leaves the plates of colour alone, which gray would not do.
bool SparesProcessColors(const GOColor& color) {
  const GTable<GBuffer> names = GOColorantNames::GetAll(*color.GetColorSpace()->GetUltimateBaseSpace());
  return std::ranges::all_of(names, [](const GBuffer& name) {
    const GOColorantKinds kind = GOColorantKind(name);
    return kind == kGOSpotColorant || kind == kGONoneColorant || name == GOColorantNames::kBlack;
  });
}

// Prints the same on the black plate, and overprints the others.
GOColor GrayAsBlack(const GOColor& gray) {
  // Gray 0.7 becomes CMYK 0 0 0 0.3, whose zeros can spare the other plates in overprint mode.
  const std::unique_ptr<GOColor> painted = gray.CreateConvertedColor();
  return painted && painted->GetValue() ? GOVKeepingPattern(gray, GOColor::CMYK(0, 0, 0, 1 - painted->View()[0]))
                                        : gray;
}

GOColorUse UseOf(const GOVPaints& paints) {
  return paints.GetText() ? GOColorUse::kText : paints.GetImage() ? GOColorUse::kStencil : GOColorUse::kPath;
}

}  // namespace

// The inks come in percent and are held as fractions, so 50 becomes 0.5.
GOVChangeRemapSpot::GOVChangeRemapSpot(const GString& source, Target target, const Inks& inks,
                                       const GString& targetName, bool isPattern)
    : GOVClass({.id = 3191,
                .name = kRemapSpotName,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      source_(source.ToUTF8()),
      targetName_(targetName.ToUTF8()),
      target_(target),
      inks_{inks.cyan / 100, inks.magenta / 100, inks.yellow / 100, inks.black / 100},
      isPattern_(isPattern) {
  Ready();
}

void GOVChangeRemapSpot::SetAllSpotColors(bool all) {
  all_ = all;
  Ready();
}

void GOVChangeRemapSpot::SetSides(GOVSide sides) {
  fill_ = sides & kGOVFill;
  stroke_ = sides & kGOVStroke;
  Ready();
}

void GOVChangeRemapSpot::SetTargetColor(const GOColor& color) {
  toChosenColor_ = true;
  chosenColor_ = color;
  Ready();
}

void GOVChangeRemapSpot::Fields(GOVFields& f) {
  // A chosen colour from earlier settings must not outlast a reading that brings none.
  if (f.IsReading()) chosenColor_ = {};
  GOVSpotNameParameter(f, "OrigName", source_);
  f(0, source_);
  f.Choice("Type", 1, target_, kGray, kSpotColor);
  GOVSpotNameParameter(f, "TargetName", targetName_);
  f(2, targetName_);
  // The inks take the tags 3 to 6. By name they are fractions and by tag percent, so 0.25 goes out
  // as 25, and when reading the percent is taken last.
  std::int32_t tag = 3;
  for (const auto& [key, ink] : std::initializer_list<std::pair<const char*, double*>>{
           {"C", &inks_.cyan}, {"M", &inks_.magenta}, {"Y", &inks_.yellow}, {"K", &inks_.black}}) {
    f(key, *ink);
    double percent = *ink * 100;
    f(tag++, percent);
    if (f.IsReading()) *ink = percent / 100;
    *ink = std::clamp(*ink, 0.0, 1.0);  // so that who gives percent here is told
  }
  f("FromAllSpotColors", 7, all_, 2, false);
  f("ToRepositoryColor", 8, toChosenColor_, 2, false);
  f("ChangeFillColor", 9, fill_, 2, true);
  f("ChangeStrokeColor", 10, stroke_, 2, true);
  f("ColorSpec", chosenColor_);
  if (toChosenColor_) GOVSettingsCarrier(f, GetVisitorID()).FillColor(0, chosenColor_);
  f("RegularExpression", 11, isPattern_, 3, false);
}

// Tells the first thing that is missing and leaves the message alone when nothing is. A chosen
// swatch must be a Separation, because GetTargetName and BeginRun take the new ink from it.
bool GOVChangeRemapSpot::CheckSettings(GString& message) const {
  const GText* missing = nullptr;
  if (!fill_ && !stroke_) {
    missing = &kNoSideToRemap;
  } else if (!all_ && source_.IsEmpty()) {
    missing = &kNoSpotToRemap;
  } else if (target_ == kSpotColor && toChosenColor_) {
    if (!GOSpaceAs<GOSeparationSpace>(chosenColor_.GetColorSpace())) missing = &kNoSwatchToRemapTo;
  } else if (target_ == kSpotColor && targetName_.IsEmpty()) {
    missing = &kGOVNoNewSpotName;
  }
  if (missing) message = missing->ToString();
  return !missing;
}

bool GOVChangeRemapSpot::InterpretRecord(GrReportDataV1& data) {
  constexpr std::int32_t kTargetTag = 16, kSourceNameTag = 17, kTargetNameTag = 20;
  GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    const std::int32_t target = entry.GetInteger(kTargetTag);
    // The record's own target name is read just for kSpotColor; lower targets are looked up by
    // number. A number outside the known range gives an empty name rather than an index past the
    // table.
    const GString name = target == kSpotColor                     ? entry.GetSystemText(kTargetNameTag)
                         : target >= kGray && target < kSpotColor ? kReadoutTargets[target].ToString()
                                                                  : GString();
    entry.AsFixed().PutCounted(kRemappedReadout.Format(entry.GetSystemText(kSourceNameTag), name));
  });
  return true;
}

GBuffer GOVChangeRemapSpot::GetTargetName() const {
  const auto chosen = GOSpaceAs<GOSeparationSpace>(chosenColor_.GetColorSpace());
  return !toChosenColor_ ? targetName_ : chosen ? chosen->GetColorantName() : GBuffer();
}

// With all spot colours or a pattern, source_ does not name one single colour, so the text without
// it is used. CreateMessages and ChangeElement both ask here and so agree on the message.
const GText& GOVChangeRemapSpot::GetFinding() const { return all_ || isPattern_ ? kRemappedSpot : kRemappedNamedSpot; }

void GOVChangeRemapSpot::CreateMessages() {
  GOVValue target = target_ == kGray             ? GOVValue(kToGray)
                    : target_ == kEquivalentCMYK ? GOVValue(kToEquivalent)
                    : target_ == kCMYK           ? GOVValue(kToCMYK)
                                                 : GOVValue(GOVSpotNameText(GetTargetName()));
  Message(GetFinding())
      .Constant("RequiredSpotColor", std::move(target))
      .Constant("ActualSpotColor", GOVSpotNameText(source_));
}

void GOVChangeRemapSpot::BeginRun() {
  work_.Reset();
  // The other targets need no ink, and ReplaceSpace does nothing while the target is null.
  if (target_ != kSpotColor) return;
  const GADoc& doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
  const GAKeepModifiedScope unmodified(doc);
  GOColorSpaceRef space;
  if (toChosenColor_) {
    if (chosenColor_.HasColorSpace()) space = GOSpaceInDocument(chosenColor_.GetColorSpace(), doc);
  } else {
    // Two descriptions of one ink would keep the document from PDF/X-4, but one that is remapped itself gets the new.
    // Without inks there is none, and what has that colour would vanish from screens and digital presses: an ink that
    // the document lacks looks like the one that becomes it.
    const bool isDescribed = inks_.cyan > 0 || inks_.magenta > 0 || inks_.yellow > 0 || inks_.black > 0;
    const std::int32_t plate = GOColorantNames::GetProcessIndex(targetName_);
    if (plate >= 0) {
      space = GOVFindOrMakeProcessInk(doc, plate);  // whose look nobody has to tell
    } else if (!isDescribed || (!all_ && !IsNamed(targetName_))) {
      // An ink of the target name that the pages already have is preferred even to the inks given
      // here, as when Silver becomes a Gold that exists. This search is skipped when inks are
      // given and the target name is itself among the colours remapped.
      const GOVInksOfPages inks(doc);
      space = inks.Find(targetName_);
      // Without a look of its own the new ink borrows that of a colour it replaces. A clone is
      // renamed, so the old space keeps its name.
      const auto old = space || isDescribed ? nullptr : inks.FindAny([&](const auto& ink) { return Matches(ink); });
      if (old) {
        space = GOCloneStrategyDeepRes(doc).CloneResourceOf(GOColorSpaceRef(old));
        space->As<GOSeparationSpace>()->SetColorantName(targetName_);
      }
    }
    if (!space) {
      // With no inks given and no look to borrow, the new space shows as nothing. The flag lets
      // ReplaceSpace take a better look from a mixture it meets later.
      work_->lacksLook = !isDescribed;
      space = GOObjectFactory::GetInstance()->CreateSeparationSpace(doc, targetName_, inks_.cyan, inks_.magenta,
                                                                    inks_.yellow, inks_.black);
    }
  }
  // Null when the chosen colour is not a Separation; ReplaceSpace then replaces nothing.
  work_->target = GOSpaceAs<GOSeparationSpace>(space);
}

void GOVChangeRemapSpot::EndRun() {
  GOVSpotSpaceChange::EndRun();
  work_.Reset();
}

bool GOVChangeRemapSpot::IsNamed(const GBuffer& colorant) const {
  return matcher_.Matches(colorant) && (!isPattern_ || GOVPatternMeans(source_, colorant));
}

bool GOVChangeRemapSpot::Matches(const GOSpecialColorSpace& space) const {
  const GTable<GBuffer> names = space.GetColorantNames();
  // The wish for all spot colours covers Separations alone. A DeviceN space still needs one of its
  // colorants named, which is why IsLeftInDeviceN reports the rest.
  if (all_ && GOColorantNames::IsSpotSeparation(space)) return true;
  return std::ranges::any_of(names, [&](const GBuffer& name) { return IsNamed(name); });
}

// The first named colorant that yields an ink gives the target its look. Clearing the flag keeps
// that ink for the rest of the run, so later mixtures don't bring different ones; if none yields
// an ink, the next mixture is tried.
void GOVChangeRemapSpot::TakeLook(const GODeviceNSpace& mixture) {
  const GADoc& doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
  for (const GBuffer& name : mixture.GetColorantNames()) {
    const auto ink = IsNamed(name) ? GOVMakeInkOfMixture(doc, mixture, name, targetName_) : nullptr;
    if (!ink) continue;
    work_->target = ink;
    work_->lacksLook = false;
    return;
  }
}

GOVSpotSpaceChange::Replacement GOVChangeRemapSpot::ReplaceSpace(const GSharedObject<GOSpecialColorSpace>& space,
                                                                 GOColorUse) {
  if (!work_->target || !Matches(*space)) return {};
  // Comes before the target is used, since TakeLook may exchange it.
  if (const auto* const mixture = space->As<GODeviceNSpace>(); mixture && work_->lacksLook) TakeLook(*mixture);
  const GSharedObject<GOSeparationSpace>& target = work_->target;
  if (space->GetFamily() == GOColorSpaceResource::kSeparation) {
    return {space->IsEqual(*target) ? nullptr : GOColorSpaceRef(target)};
  }

  const GBuffer newName = target->GetColorantName();
  // DeviceN does not allow a colorant named All.
  if (GOColorantKind(newName) == kGOAllColorant) return {.refusal = &GOVColorantTexts::kAllInDeviceN};
  GOColorantReplacementMap replacements;
  std::int32_t sameNames = 0;
  bool hasNewName = false;
  for (const GBuffer& name : space->GetColorantNames()) {
    const bool matches = IsNamed(name);
    hasNewName |= name == newName;
    if (matches) replacements[name] = {target, 0, newName};
    // Counts the colorants that would bear the new name afterwards. Turning Silver into Gold in a
    // mixture of Silver and Gold gives 2, and a DeviceN space may not name a colorant twice. One
    // that matches and has the new name already counts once.
    if (matches || name == newName) ++sameNames;
  }
  if (sameNames > 1) return {.refusal = &GOVColorantTexts::kDuplicateInDeviceN};
  // A mixture may describe inks that it doesn't have.
  const GOColorSpaceRef own = hasNewName ? space->GetColorantSpace(newName) : nullptr;
  // The colorant that matches has the new name already here, so just its description can differ;
  // when that agrees there is nothing to do.
  if (own && own->IsEqual(*target)) return {};
  return {GORemapSpecialColorSpace(GOContextStack::GetCurrentDocument()->GetGADocRef(), space, replacements, true)};
}

// A result without a colour space means that the colour stays, which the caller must check.
GOColor GOVChangeRemapSpot::Convert(const GOColor& color, const GOElement& element, GOVSide side) const {
  const std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
  const auto spot = painted ? GOSpaceAs<GOSpecialColorSpace>(painted->GetColorSpace()) : nullptr;
  if (!spot || !painted->GetValue() || !Matches(*spot)) return {};
  // A Separation follows its tint and not its look: tint 0.5 with magenta 0.8 gives CMYK 0 0.4 0
  // 0, or gray 0.5.
  if (target_ != kEquivalentCMYK && spot->GetFamily() == GOColorSpaceResource::kSeparation) {
    const double tint = painted->View()[0];
    return GOVKeepingPattern(color, target_ == kGray ? GOColor::Gray(1 - tint)
                                                     : GOColor::CMYK(tint * inks_.cyan, tint * inks_.magenta,
                                                                     tint * inks_.yellow, tint * inks_.black));
  }
  // Inks given for one colour cannot replace a mixture; ChangeElement reports it when it finds the
  // colour still used.
  if (target_ == kCMYK) return {};
  GOConversionSettings settings =
      GOConversionSettings::ForElement(element, UseOf(GOVPaints(const_cast<GOElement&>(element))), side == kGOVFill);
  settings.transfers.Clear();  // the element keeps them
  const std::unique_ptr<GOColor> converted =
      GOConvertColor(color, target_ == kGray ? GOSharedDeviceGraySpace() : GOSharedDeviceCMYKSpace(), settings);
  return converted ? *converted : GOColor();
}

bool GOVChangeRemapSpot::ConvertImage(const GOVPaints& paints) {
  GOImageInterface& image = *paints.GetImage();
  const GOColorSpaceRef space = image.GetColorSpace();
  const auto spot = space ? GOSpaceAs<GOSpecialColorSpace>(space->GetUltimateBaseSpace()) : nullptr;
  if (!spot || target_ == kCMYK) return false;
  const bool isSingle = spot->GetComponentCount() == 1;
  // Even with all_ set, Matches takes a DeviceN space by name alone, so one with a single spot
  // colorant needs this extra test to turn gray.
  if (!Matches(*spot) && !(all_ && isSingle && target_ == kGray && GOColorantNames::HasSpot(*spot))) return false;
  const GOColorSpaceRef target = target_ == kGray ? GOSharedDeviceGraySpace() : GOSharedDeviceCMYKSpace();
  GOVKeptOverprint(paints).Require(*target, kGOVFill, &work_->beneath);
  // One colorant of a DeviceN space that goes by its name is as light as it looks, as on paths.
  const bool goesByTint =
      target_ == kGray && isSingle && (all_ || spot->GetFamily() == GOColorSpaceResource::kSeparation);
  return work_->images.Change(image, [&] {
    // By tint, 0.3 becomes gray 0.7 whatever the alternate space looks like; otherwise the look is
    // converted.
    return goesByTint ? GOVSamples::ApplyFunction(image, TintToGray(), target, true)
                      : GOConvertImageToColorSpace(image, target);
  });
}

// Handles a matching colorant that shares its space with others which the target could not print,
// by remapping the match alone. Spaces without such others are left for Convert and ConvertImage.
bool GOVChangeRemapSpot::ConvertInMixtures(const GOVPaints& paints) {
  bool changed = false;
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    const GOColorSpaceRef space = GetSides() & side ? paints.GetSpace(side) : nullptr;
    const auto spot = space ? GOSpaceAs<GOSpecialColorSpace>(space->GetUltimateBaseSpace()) : nullptr;
    if (!spot || !Matches(*spot)) continue;
    std::vector<bool> matches;
    bool hasOther = false;
    for (const GBuffer& name : spot->GetColorantNames()) {
      matches.push_back(IsNamed(name));
      const GOColorantKinds kind = GOColorantKind(name);
      // CMYK keeps process colours as well, and gray the black among them.
      const bool needsPlate =
          kind == kGOSpotColorant || (target_ == kGray && kind != kGONoneColorant && name != GOColorantNames::kBlack);
      // In a mixture of Silver and Cyan with Silver named, gray would lose the Cyan, so the
      // remapper is needed; CMYK can hold Cyan, so there the whole colour may be converted.
      hasOther |= !matches.back() && needsPlate;
    }
    if (!hasOther) continue;
    // Entries go by position, so spaces with the same sequence of matches on the same side share a
    // remapper, whatever their names: Silver and Gold with Silver named gives {true, false}.
    std::shared_ptr<GOVChangeDeviceNRemap>& remapper = work_->mixtures[{side, matches}];
    if (!remapper) {
      using Entry = GOVDeviceNRemapEntry;
      const Entry toBlack{Entry::MakeSeparation, {}, GBuffer(GOColorantNames::kBlack), {0, 0, 0, 1}};
      GOVChangeDeviceNRemap::Entries entries;
      for (const bool isMatch : matches) {
        entries.Append(!isMatch ? Entry() : target_ == kGray ? toBlack : Entry{Entry::ConvertToProcess});
      }
      remapper = std::make_shared<GOVChangeDeviceNRemap>(entries, side == kGOVFill ? kGOVFillsOnly : kGOVStrokesOnly);
      remapper->GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kAllContents);  // which this fix visits itself
      remapper->ShareBeneath(work_->beneath);
      // The remapper is run on single elements through GOVNested, so its run is begun here, once,
      // after its settings are complete.
      remapper->BeginRun();
    }
    GOVNested::Run(*remapper, paints.GetElement());
    // TakeChanged also clears the flag, so a remapper kept for later elements does not report this
    // change again.
    changed |= remapper->TakeChanged();
  }
  return changed;
}

bool GOVChangeRemapSpot::IsStillUsed(const GOVPaints& paints) const {
  return paints.AnySpace(
      [&](const GOColorSpaceResource& space) {
        const auto spot = GOSpaceAs<GOSpecialColorSpace>(space.GetUltimateBaseSpace());
        return spot && Matches(*spot);
      },
      GetSides());
}

bool GOVChangeRemapSpot::IsLeftInDeviceN(const GOVPaints& paints) const {
  if (!all_) return false;
  // The new ink is left out of the search, or the fix would report its own result.
  const GBuffer newName = target_ == kSpotColor ? GetTargetName() : GBuffer();
  return paints.AnySpace(
      [&](const GOColorSpaceResource& space) {
        const auto spot = GOSpaceAs<GOSpecialColorSpace>(space.GetUltimateBaseSpace());
        return spot && spot->GetFamily() == GOColorSpaceResource::kDeviceN &&
               std::ranges::any_of(spot->GetColorantNames(), [&](const GBuffer& name) {
                 return GOColorantKind(name) == kGOSpotColorant && name != newName && !IsNamed(name);
               });
      },
      GetSides());
}

GOVEdit::Result GOVChangeRemapSpot::ChangeElement(GOElement& element) {
  const GOVPaints paints(element);
  // Mixtures come first: Convert and ConvertImage would turn the whole colour into gray or CMYK
  // and so lose the plates of the other inks.
  bool changed = (target_ == kEquivalentCMYK || target_ == kGray) && ConvertInMixtures(paints), isGradient = false;
  if (target_ == kSpotColor) {
    changed = ReplaceSpaces(element);
  } else if (paints.GetImage() && !paints.IsMask()) {
    changed |= fill_ && ConvertImage(paints);
  } else {
    // A gradient has no single tint.
    isGradient = paints.AnySpace(
        [&](GOColorSpaceResource& space) {
          const bool isShading =
              element.IsKind(GOObjectKind::kShading) || space.GetFamily() == GOColorSpaceResource::kShadingPattern;
          const auto spot = isShading ? GOSpaceAs<GOSpecialColorSpace>(space.GetUltimateBaseSpace()) : nullptr;
          return spot && Matches(*spot);
        },
        GetSides());
    if (isGradient) Failure(kUnsupportedShading);
    // Made before the colours change, since it is the old overprint that has to be kept.
    const GOVKeptOverprint overprint(paints);
    const bool converted = GOVChangeOwnColors(
        element,
        [&](GOColor& color, GOVSide side) {
          GOColor converted = Convert(color, element, side);
          if (!converted.HasColorSpace()) return false;
          // Gray would cover the colour plates that the old paint spared, so it goes on the black
          // plate instead. The test needs the old colour and so precedes the assignment.
          if (target_ == kGray && overprint.SparesPlates(side) && SparesProcessColors(color))
            converted = GrayAsBlack(converted);
          overprint.Require(*converted.GetColorSpace(), side, &work_->beneath);
          color = converted;
          return true;
        },
        GetSides());
    if (converted && target_ == kEquivalentCMYK) overprint.DropNewInks(GetSides());
    if (converted) overprint.Restore();
    changed |= converted;
  }
  // Asked after the conversion, so a match found now was left over. A gradient has been reported
  // above already.
  if (target_ == kCMYK && !isGradient && IsStillUsed(paints)) Failure(kNoSingleTint);
  if (IsLeftInDeviceN(paints)) Failure(kNeedsName);
  if (changed) Finding(GetFinding());
  return changed ? kChanged : kUnchanged;
}

const GOVRegistration<GOVChangeRemapSpot> kRegisterChangeRemapSpot;
