/*
 * Converts the colours of page content into one target space, which BeginRun makes from a type or
 * takes from a chosen colour. Each handler passes its object to ChangeColors, which finds the
 * sides to convert, secures overprint, converts gradients and then calls back for the plain
 * colours or the image. The target, the memos and the answers of Shows are shared through work_
 * from BeginRun to EndRun. Without a target no side is wanted and colours stay as they are.
 * ConvertPathColor and ConvertTextColor use none of this state, so other fixes can call them
 * outside a run.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeConvertColor.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/colour/GOVInventedAppearance.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/colour/GOVShownBeneath.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/colour/GOKeptUntilStop.h"
#include "PDFObjectToolsLayer/images/GOConvertImage.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

using ConvertType = GOColorSpaceResource;

const GText kConvertColorName{400170, "Convert color"};
const GText kConvertColorDescription{400171, "Convert color to %1"};
const GText kConvertToGray{440400, "gray"};
const GText kConvertToRGB{440401, "RGB"};
const GText kConvertToCMYK{440402, "CMYK"};
const GText kConvertToSpot{440403, "spot color"};
const GText kConvertedColor{4308128, "Converted color to %ColorSpace%"};
const GText kConvertedColorReadout{308128, "Converted color"};
const GText kUnconvertibleReadout{308176, "Unsupported object or color space for color conversion was found"};
const GText kNoSideToConvert{492797, "Line %1: No fill or stroke color selected"};
const GText kNoSwatchToConvertTo{410253, "Line %1: No user swatch selected"};

// In the order of their stored numbers.
constexpr ConvertType::ColorSpaceType kStoredConvertTypes[] = {
    ConvertType::kDeviceGray, ConvertType::kDeviceRGB, ConvertType::kDeviceCMYK,    ConvertType::kCalGray,
    ConvertType::kCalRGB,     ConvertType::kLab,       ConvertType::kICCBased,      ConvertType::kSeparation,
    ConvertType::kDeviceN,    ConvertType::kIndexed,   ConvertType::kShadingPattern};

// The number is the index in the table: kSeparation gives 7. Tiling patterns share number 10 with
// shading patterns, and a type outside the table gives 0.
std::int32_t StoredNumberOfType(ConvertType::ColorSpaceType type) {
  const auto at =
      std::ranges::find(kStoredConvertTypes, type == ConvertType::kTilingPattern ? ConvertType::kShadingPattern : type);
  return at != std::end(kStoredConvertTypes) ? static_cast<std::int32_t>(at - kStoredConvertTypes) : 0;
}

GOColorSpaceRef CreateSpaceOfType(ConvertType::ColorSpaceType type, const GADoc& doc) {
  GOObjectFactory& factory = *GOObjectFactory::GetInstance();
  switch (type) {
    case ConvertType::kDeviceGray:
      return GOSharedDeviceGraySpace();
    case ConvertType::kDeviceRGB:
      return GOSharedDeviceRGBSpace();
    case ConvertType::kDeviceCMYK:
      return GOSharedDeviceCMYKSpace();
    case ConvertType::kCalGray:
      return factory.CreateCalGraySpace(doc);
    case ConvertType::kCalRGB:
      return factory.CreateCalRGBSpace(doc);
    case ConvertType::kLab:
      return factory.CreateLabSpace(doc);
    // These types can't be made from the type alone. The null space leaves the fix without a
    // target.
    default:
      return {};
  }
}

bool ConvertPaints(GOElement& element, GOColorUse use, const GOColorSpaceRef& target, GOVSide sides) {
  if (!target) return false;
  const GOVPaints paints(element);
  sides = GOVOwnSides(paints, sides);
  GOConversionSettings settings = GOConversionSettings::ForElement(element, use);
  // They act on both sides: worked into only one, they would be lost for the other or applied twice.
  const auto staysBehind = [&](const GOColor& color, GOVSide side) {
    bool changed = false;
    if (sides & side) GOConvertColor(color, target, settings, &changed);
    return !changed;
  };
  if (!settings.transfers.IsEmpty() && paints.AnyColor(staysBehind)) settings.transfers.Clear();

  const auto convert = [&](GOColor& color, GOVSide side) {
    bool changed;
    // The settings are shared by both sides, so the side has to be set anew before each
    // conversion.
    settings.isFill = side == kGOVFill;
    const std::unique_ptr<GOColor> converted = GOConvertColor(color, target, settings, &changed);
    if (changed) color = std::move(*converted);
    return changed;
  };
  const GOVKeptOverprint overprint(paints);
  if (paints.ChangeColors(convert, sides) == kGOVNoSide) return false;
  overprint.Restore();
  // Functions still in the settings have been worked into all painted colours by now. Left on the
  // element, they would act a second time.
  if (!settings.transfers.IsEmpty()) element.SetTransferFunctions({});
  return true;
}

// While it lives, black takes the place of no other inks when the element is converted. "HardLight" takes half of each
// ink for nothing, and only black has to darken.
class KeepingAllInks {
 public:
  // The old function is read before the new one is set. The destructor puts it back on every way
  // out, so the replacement never stays in the element.
  explicit KeepingAllInks(GOElement& element) : element_(element), old_(element.GetUndercolorRemoval()) {
    struct Functions {
      GSharedObject<GOFunction> none, aboveHalf;
    };
    Functions& functions = GOKeptUntilStop<Functions>();
    const GADoc doc = GAGetDefaultDoc();
    // The functions are kept between elements and belong to the default document, so they are made
    // anew when that is another one.
    if (!functions.none || functions.none->GetObject().GetDoc() != doc) {
      GOObjectFactory& factory = *GOObjectFactory::GetInstance();
      // For an input of 0.8 the first function gives 0, so nothing is removed, and the second
      // gives 0.3.
      functions = {factory.CreatePostScriptFunction(doc, 1, 1, GString("{ pop 0 }")),
                   factory.CreatePostScriptFunction(doc, 1, 1, GString("{ 0.5 sub }"))};
    }
    // An enclosing form with this blend mode counts as much as the element's own mode.
    const auto isHard = [](const GOElement* each) { return each->GetBlendMode() == GOBlendModeName::kHardLight; };
    const bool hard = isHard(&element) || std::ranges::any_of(GOContextStack::GetForms(), isHard);
    element_.SetUndercolorRemoval(hard ? functions.aboveHalf : functions.none);
  }
  ~KeepingAllInks() { element_.SetUndercolorRemoval(old_); }
  KeepingAllInks(const KeepingAllInks&) = delete;
  KeepingAllInks& operator=(const KeepingAllInks&) = delete;

 private:
  GOElement& element_;
  const GSharedObject<GOFunction> old_;
};

}  // namespace

GOVChangeConvertColor::GOVChangeConvertColor(Type type, GOVSide sides)
    : GOVClass({.id = 2007,
                .name = kConvertColorName,
                .finding = kConvertedColor,
                .readout = kConvertedColorReadout,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .version = 2}),
      type_(type),
      fill_(sides & kGOVFill),
      stroke_(sides & kGOVStroke) {
  Ready();
}

// The family of the space becomes the type, which the description and the stored number are taken
// from. A null space gives kNoFamily. Ready is called again because the chosen colour is set after
// the other constructor has finished.
GOVChangeConvertColor::GOVChangeConvertColor(const GOColorSpaceRef& space, GOVSide sides)
    : GOVChangeConvertColor(space ? space->GetFamily() : ConvertType::kNoFamily, sides) {
  toChosenColor_ = true;
  chosenColor_ = GOColor(space);
  Ready();
}

void GOVChangeConvertColor::Fields(GOVFields& f) {
  f("ConvertToType", type_);
  f("ToRepositoryColor", toChosenColor_);
  f("ColorSpec", chosenColor_);
  f("ChangeFillColor", fill_);
  f("ChangeStrokeColor", stroke_);
  // The named fields above serve every other use of the fields. The numbered ones below are the
  // stored form.
  if (!f.IsReading() && !f.IsWriting()) return;

  std::int32_t number = f.IsWriting() ? StoredNumberOfType(type_) : 0;
  f(1, number);
  if (f.IsReading()) {
    // A number outside the table becomes kNoFamily, so it can't index past the end.
    type_ =
        number >= 0 && number < std::ssize(kStoredConvertTypes) ? kStoredConvertTypes[number] : ConvertType::kNoFamily;
    // Cleared first, as the older form below has no field for a chosen colour and would leave the
    // previous one in place.
    fill_ = stroke_ = toChosenColor_ = false;
    chosenColor_ = {};
  }
  if (f.GetVersion() < 2) {
    std::int32_t sides = f.IsWriting() ? GetSides() : kGOVBothSides;
    f(2, sides);
    // The sides are compared as whole numbers, not as bits: an unknown number selects neither
    // side.
    fill_ = sides == kGOVFill || sides == kGOVBothSides;
    stroke_ = sides == kGOVStroke || sides == kGOVBothSides;
    return;
  }
  f(3, fill_);
  f(4, stroke_);
  f(5, toChosenColor_);
  // Follows the flag that was just read or written, so the colour takes part only when there is
  // one to carry.
  if (toChosenColor_) GOVSettingsCarrier(f, GetVisitorID()).FillColor(0, chosenColor_);
}

// The older form is kept wherever it can hold the settings: gray for fills alone is written as 1,
// a chosen colour needs 2.
std::int32_t GOVChangeConvertColor::WriteVersion(std::int32_t) const {
  return toChosenColor_ || GetSides() == kGOVNoSide ? 2 : 1;
}

void GOVChangeConvertColor::FieldsChanged() {
  GetProcessingStrategy().SetOptionB(fill_);
  GetProcessingStrategy().SetOptionC(stroke_);
}

GString GOVChangeConvertColor::GetDescription() const {
  if (type_ == ConvertType::kDeviceGray) return kConvertColorDescription.Format(kConvertToGray);
  if (type_ == ConvertType::kDeviceRGB) return kConvertColorDescription.Format(kConvertToRGB);
  if (type_ == ConvertType::kDeviceCMYK) return kConvertColorDescription.Format(kConvertToCMYK);
  if (type_ != ConvertType::kSeparation) return GetName();
  GString name;
  // A spot colour is described by its own colorant name; without a separation space or a readable
  // name the general words are used.
  if (const auto* spot =
          chosenColor_.HasColorSpace() ? chosenColor_.GetColorSpace()->As<GOSeparationSpace>() : nullptr) {
    GADecodeTextBytes(name, spot->GetColorantName());
  }
  return kConvertColorDescription.Format(name.IsEmpty() ? kConvertToSpot.ToString() : name);
}

bool GOVChangeConvertColor::CheckSettings(GString& message) const {
  // A chosen colour is needed only when the fix converts to one. If a side is missing as well, the
  // message is about the side.
  const bool lacksColor = toChosenColor_ && !chosenColor_.HasColorSpace();
  if (GetSides() != kGOVNoSide && !lacksColor) return true;
  message = (GetSides() == kGOVNoSide ? kNoSideToConvert : kNoSwatchToConvertTo).ToString();
  return false;
}

bool GOVChangeConvertColor::InterpretRecord(GrReportDataV1& data) {
  constexpr std::int32_t kKindTag = 17, kWasConverted = 0, kWasUnsupported = 1;
  // An entry without the kind tag counts as converted. Unsupported objects become an error message
  // that carries the count of the entry, and other kinds put nothing.
  GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    const std::int32_t kind = entry.GetInteger(kKindTag, kWasConverted);
    if (kind == kWasConverted) entry.AsFixed().PutCounted(kConvertedColorReadout.ToString());
    if (kind != kWasUnsupported) return;
    GODBInterpreter::Current()->PutMessage(GODBKind::kError, kUnconvertibleReadout.ToString(), entry.GetCount(),
                                           GODBCountMode::kAddCount);
  });
  return true;
}

void GOVChangeConvertColor::BeginRun() {
  work_.Reset();
  // Each run starts with its own; ShareBeneath replaces it, which is why that has to come after
  // BeginRun.
  work_->beneath = std::make_shared<GOVShownBeneath>();
  const GADoc& doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
  const GAKeepModifiedScope unmodified(doc);  // until an object paints in it
  // A chosen space may belong to another document, so it is brought into this one.
  work_->target = toChosenColor_ ? GOSpaceInDocument(chosenColor_.GetColorSpace(), doc) : CreateSpaceOfType(type_, doc);
}

void GOVChangeConvertColor::CreateMessages() {
  if (work_->target) Constant("ColorSpace", std::make_unique<GrValueColorSpace>(*work_->target));
}

bool GOVChangeConvertColor::ConvertPathColor(GOPath& path, const GOColorSpaceRef& target, GOVSide sides) {
  return ConvertPaints(path, GOColorUse::kPath, target, sides);
}

bool GOVChangeConvertColor::ConvertTextColor(GOText& text, const GOColorSpaceRef& target, GOVSide sides) {
  return ConvertPaints(text, GOColorUse::kText, target, sides);
}

GOVEdit::Result GOVChangeConvertColor::Answer(bool changed) {
  // Adds up over the objects, so an unchanged one doesn't wipe out an earlier change before
  // TakeConverted asks.
  work_->converted |= changed;
  return Changed(changed);
}

bool GOVChangeConvertColor::Wants(const GOColorSpaceRef& space, GOColorUse use) {
  const GOColorSpaceRef base = space ? space->GetUltimateBaseSpace() : nullptr;
  const GOICCSpaceRef tagged = base ? GOSpaceAs<GOICCSpace>(base) : nullptr;
  // This filter comes first and leaves the one for tagged colours unused. With kUntaggedRGB an
  // ICC-based space is refused, while DeviceRGB goes on to the test of its look.
  if (onlyThatShows_ != kAllColors) {
    return (!tagged || onlyThatShows_ == kAllRGB) && GOColorSpaceProcessFamily(base.Get()) == kGCRGB &&
           Shows(base, use);
  }
  if (onlyTagged_ == ConvertType::kNoFamily) return true;
  const GOColorSpaceRef alternate = tagged ? tagged->GetAlternateSpace() : nullptr;
  return alternate && alternate->GetFamily() == onlyTagged_;
}

bool GOVChangeConvertColor::Shows(const GOColorSpaceRef& rgb, GOColorUse use) {
  // The largest difference of a component, on a scale from 0 to 1, that still counts as the same
  // look.
  constexpr double kUnseen = 0.02;
  constexpr std::int32_t kLevels = 5;  // of red, green and blue
  // Images have a map of their own because the settings depend on the use. The answer is entered
  // as false before the test, and stays so if an error ends the test early.
  const auto [known, isNew] = work_->shows[use == GOColorUse::kImage].emplace(rgb, false);
  if (!isNew) return known->second;
  const GOConversionSettings settings = GOConversionSettings::For(use);
  const auto getLevel = [](std::int32_t i) { return i % kLevels / (kLevels - 1.0); };
  const auto looksDifferent = [&](std::int32_t i) {
    // The index is read as three digits to the base 5, each a level of 0, 0.25, 0.5, 0.75 or 1.
    // Index 38 gives 0.75, 0.5 and 0.25.
    const std::array numbers{getLevel(i), getLevel(i / kLevels), getLevel(i / kLevels / kLevels)};
    const std::unique_ptr<GOColor> color = GOConvertColor(GOColor(rgb, numbers), work_->target, settings);
    GTable<double> converted;
    if (color && color->GetValue()) color->GetValue()->GetComponents(converted);
    // Lists of unequal length aren't equal, so a gray or CMYK target differs at the first colour,
    // and so does a colour that yields no components.
    return !std::ranges::equal(numbers, converted, [](double a, double b) { return std::fabs(a - b) <= kUnseen; });
  };
  // A damaged profile gives its numbers no look.
  GTry([&, &shows = known->second] {
    // Up to 125 colours are tried, and the first that differs settles it.
    for (std::int32_t i = 0; i < kLevels * kLevels * kLevels && !shows; ++i) shows = looksDifferent(i);
  });
  return known->second;
}

GOVSide GOVChangeConvertColor::FindWantedSides(const GOVPaints& paints, GOColorUse use) {
  // Answered before Wants, which would otherwise test looks against a null target.
  if (!work_->target) return kGOVNoSide;
  return GOVSidesOf(fill_ && Wants(paints.GetSpace(kGOVFill), use), stroke_ && Wants(paints.GetSpace(kGOVStroke), use));
}

// `convert(GOVSide, const GOColorSpaceRef& target)` answers whether the element changed.
template <class Convert>
GOVEdit::Result GOVChangeConvertColor::ChangeColors(GOElement& element, GOColorUse use, Convert convert) {
  // Taken before any return, so that the object is reported as changed even when none of its own
  // colours is wanted.
  const bool replaced = GetProcessingStrategy().TakeRestartRequest();  // it has taken a pattern whose cell has changed
  const GOVPaints paints(element);
  const GOVSide sides = FindWantedSides(paints, use);
  if (sides == kGOVNoSide) return Answer(replaced);
  // Has to see the overprint state before the gradients and colours below are replaced.
  const GOVKeptOverprint overprint(paints);
  GOPage* const page = GOContextStack::GetCurrentPage();
  // Others that share it may take inks on the way only.
  if (page && !work_->sharesBeneath && work_->target->As<GOSpecialColorSpace>()) work_->beneath->FindShownSpots(*page);
  // Comes after the search for spots, because it is given what that search has filled in, and
  // before any colour is converted.
  if (!knocksOut_) overprint.Require(*work_->target, sides, work_->beneath.get());
  std::optional<KeepingAllInks> keeping;
  // Lives until this method returns, so it covers the gradients as well as the colours.
  if (keepsAllInks_) keeping.emplace(element);
  bool changed = work_->gradients.Change(paints, sides, [&](const GOShadingResource& shading) {
    // With all inks kept, a gradient takes the same way through RGB as the plain colours. If that
    // step gives nothing, the original shading is converted directly.
    const GOShadingRef rgb = keepsAllInks_ ? GOConvertShadingToSpace(shading, GOSharedDeviceRGBSpace()) : nullptr;
    return GOConvertShadingToSpace(rgb ? *rgb : shading, work_->target);
  });
  // Two passes over the same colours: the second finds those that the first left in RGB. The |=
  // makes each call run even when something has changed already.
  if (keepsAllInks_) changed |= convert(sides, GOSharedDeviceRGBSpace());
  changed |= convert(sides, work_->target);
  // New inks are dropped before the overprint state is restored, and both steps are left out for
  // an unchanged element.
  if (changed && !knocksOut_) overprint.DropNewInks(sides);
  if (changed) overprint.Restore();
  return Answer(changed || replaced);
}

GOVEdit::Result GOVChangeConvertColor::ChangePath(GOPath& path) {
  return ChangeColors(path, GOColorUse::kPath, [&](GOVSide sides, const GOColorSpaceRef& target) {
    return ConvertPathColor(path, target, sides);
  });
}

GOVEdit::Result GOVChangeConvertColor::ChangeText(GOText& text) {
  return ChangeColors(text, GOColorUse::kText, [&](GOVSide sides, const GOColorSpaceRef& target) {
    return ConvertTextColor(text, target, sides);
  });
}

GOVEdit::Result GOVChangeConvertColor::ChangeImageInterface(GOImageInterface& image) {
  // A mask has no colours of its own and is painted in the current fill colour, so it is judged by
  // another use than an image.
  const GOColorUse use = image.IsImageMask() ? GOColorUse::kStencil : GOColorUse::kImage;
  return ChangeColors(image.AsElement(), use, [&](GOVSide sides, const GOColorSpaceRef& target) {
    const auto change = [&] { return GOConvertImageToColorSpace(image, target); };
    // An image has no stroke. If only strokes are to be converted, the memo isn't asked and the
    // image stays.
    return (sides & kGOVFill) && work_->images.Change(image, change, GOVImageMemo::kConversion);
  });
}

GOVEdit::Result GOVChangeConvertColor::ChangeShading(GOShading& shading) {
  // The gradient itself is converted inside ChangeColors, so nothing is left for the callback to
  // do.
  return ChangeColors(shading, GOColorUse::kShading, [](GOVSide, const GOColorSpaceRef&) { return false; });
}

GOVEdit::Result GOVChangeConvertColor::ChangeAnnotation(GOAnnotation& annotation) {
  // The appearance is converted as a whole, so any limit to one side or to certain colours rules
  // it out.
  const bool isForAll = fill_ && stroke_ && onlyTagged_ == ConvertType::kNoFamily && onlyThatShows_ == kAllColors;
  return Answer(isForAll && GOVConvertInventedAppearance(annotation, work_->target));
}

const GOVRegistration<GOVChangeConvertColor> kRegisterChangeConvertColor;
