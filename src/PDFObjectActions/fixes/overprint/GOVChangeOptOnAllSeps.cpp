/*
 * Changes colours that overprint so that plates they put no ink on keep what lies beneath. Grays
 * and black go to the black plate alone, DeviceN colours have their unused plates renamed to None,
 * and plain CMYK colours get overprint mode 1 instead. ExpandInto selects the elements; paths,
 * texts and image masks then go through ChangeColors side by side, while images, shadings and
 * patterns are reduced as a whole. Results are kept in work_, so that a resource used many times
 * is converted once. Colours that use no plate at all are left alone, since white would vanish.
 */
#include "PDFObjectActions/fixes/overprint/GOVChangeOptOnAllSeps.h"

#include <algorithm>

#include "PDFObjectActions/selectors/overprint/GOVSelectByOverprint.h"
#include "PDFObjectActions/selectors/structure/GOVSelectParents.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/colour/GOProcessDeviceN.h"
#include "PDFObjectActions/support/colour/GOVColorManagementOff.h"
#include "PDFObjectActions/support/colour/GOVColorTexts.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/spots/GOVInksOfPages.h"
#include "PDFObjectActions/support/state/GOVStateTexts.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

const GText kAllSeparationsName{410675, "Overprint on all separations"};
const GText kRemappedForOverprint{4309519, "Remapped %ActualColorType% to %RequiredColorType%, %OverprintAction%"};
const GText kKeepingOverprint{4309525, "keeping overprint"};

// Takes a null base too, so callers may ask before they know that there is one.
GOColorSpaceResource::ColorSpaceType FamilyOfBase(const GOColorSpaceRef& base) {
  return base ? base->GetFamily() : GOColorSpaceResource::kNoFamily;
}

// Plain gray, and black in every space that is none of inks; other colours with a profile would change.
bool GoesToBlackPlate(const GOColor& color, const GOColorSpaceRef& base) {
  constexpr double kNearlyBlack = 0.03;
  if (FamilyOfBase(base) == GOColorSpaceResource::kDeviceGray) return true;
  const bool isRGB = FamilyOfBase(base) == GOColorSpaceResource::kDeviceRGB;
  if (!isRGB && !(base && base->IsCIEBased())) return false;
  // Four components with a profile are CMYK in kind: only solid black goes to the black plate, and
  // a dark mixture of inks stays as it is.
  if (base->GetComponentCount() == GOCMYKValue::kCount) {
    const std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
    return painted && GOVIsSolidBlack(*painted);
  }
  // RGB with equal parts is a gray, so 0.5 0.5 0.5 goes to the black plate although it is far from
  // black.
  if (isRGB && GOAllAlternateComponentsEqual(color)) return true;
  // Must live until the conversion below is done.
  const GOVColorManagementOff off;
  const auto light =
      GOConvertColorSimple(color, GOSharedDeviceRGBSpace(), GOColorUse::kOther, true, false, kGONoIntent);
  // What is left passes only when nearly black: 0.02 0.02 0.03 does, 0.02 0.02 0.05 doesn't.
  return light && std::ranges::all_of(light->View(), [](double value) { return value <= kNearlyBlack; });
}

// Images and shadings with any other base are left alone, except for DeviceGray, which the callers
// test themselves.
bool HasSeveralPlates(const GOColorSpaceRef& base) {
  return FamilyOfBase(base) == GOColorSpaceResource::kDeviceCMYK ||
         FamilyOfBase(base) == GOColorSpaceResource::kDeviceN;
}

}  // namespace

GOVChangeOptOnAllSeps::GOVChangeOptOnAllSeps(bool fill, bool stroke)
    : GOVClass({.id = 4321,
                .name = kAllSeparationsName,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      fill_(fill),
      stroke_(stroke) {
  Ready();
}

void GOVChangeOptOnAllSeps::Fields(GOVFields& f) {
  f("ChangeFillColor", 1, fill_, 2, true);
  f("ChangeStrokeColor", 2, stroke_, 2, true);
}

bool GOVChangeOptOnAllSeps::CheckSettings(GString& message) const {
  if (!fill_ && !stroke_) message = GOVColorText::kNoSideSelected.ToString();
  return fill_ || stroke_;
}

void GOVChangeOptOnAllSeps::ExpandInto(GOVisitorList& list) const {
  using Overprint = GOVSelectByOverprint;
  // The scopes work as a stack. The selection is widened by subpaths, then narrowed to what
  // overprints in fill or stroke.
  GOVScopes scopes(list);
  scopes.Dup().Add(GOVSelectPathFromSubPath(false)).Or();
  scopes.Add(Overprint(Overprint::kOn, Overprint::kNotJudged))
      .Add(Overprint(Overprint::kNotJudged, Overprint::kOn))
      .Or();
  scopes.And();
  // What paints with patterns and Type 3 glyphs takes the changed ones.
  scopes.Dup().Add(GOVSelectParentContentObject(/*masked=*/false)).Or();
  // The fix in the list is a copy of this one, so it has the same choice of sides.
  auto fix = std::make_unique<GOVChangeOptOnAllSeps>(*this);
  fix->SetSelectedBelow();
  // Two selections were put on top of the first, the narrowed one and the one with the parents,
  // and the two Pops take them off again.
  scopes.Append(std::move(fix)).Pop().Pop();
}

void GOVChangeOptOnAllSeps::CreateMessages() {
  Message(kRemappedForOverprint);
  Message(GOVStateText::kChangedOverprintMode).Constant("RequiredOPMState", 1);
}

GOVEdit::Result GOVChangeOptOnAllSeps::ChangePath(GOPath& path) { return ChangeColors(path); }
GOVEdit::Result GOVChangeOptOnAllSeps::ChangeText(GOText& text) { return ChangeColors(text); }

GOVEdit::Result GOVChangeOptOnAllSeps::ChangeColors(GOElement& element) {
  const GOVPaints paints(element);
  Result result = kUnchanged;
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    // A side without overprint covers what lies beneath anyway, so changing its colour would gain
    // nothing.
    if ((GOVSidesOf(fill_, stroke_) & side) && paints.HasColor(side) && paints.GetOverprint(side))
      result |= ChangeColor(paints, side);
  }
  return result;
}

// The mode is one for both sides: the one that was left out must not mix with what lies beneath. Black is meant to.
void GOVChangeOptOnAllSeps::SetOverprintMode1(const GOVPaints& paints) const {
  GOVKnockOutWhite(paints);
  const auto isAlteredByMode = [](const GOColor& color) {
    const GOColorSpaceRef base = color.GetValue() ? color.GetColorSpace()->GetUltimateBaseSpace() : nullptr;
    // Black is left out of this test because, as said above, it may mix. Patterns have no value
    // and so no base here, and don't count either.
    return FamilyOfBase(base) == GOColorSpaceResource::kDeviceCMYK && !color.Equals(GOColor::CMYK(0, 0, 0, 1));
  };
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    const bool isLeftOut = !(GOVSidesOf(fill_, stroke_) & side) && paints.HasColor(side);
    // If only the fill is chosen and the stroke overprints with 1 0 0 0, mode 1 would let magenta,
    // yellow and black from beneath show through the stroke. Without overprint it looks as before.
    if (isLeftOut && isAlteredByMode(paints.GetColor(side))) paints.SetOverprint(side, false);
  }
  paints.GetElement().SetOverprintMode(true);
}

GOVEdit::Result GOVChangeOptOnAllSeps::ChangeColor(const GOVPaints& paints, GOVSide side) {
  // A copy, so that space still names the former space after SetColor, as Remapped needs both.
  const GOColor old = paints.GetColor(side);
  const GOColorSpaceRef& space = old.GetColorSpace();
  if (!space) return kUnchanged;
  const auto take = [&](const GOColor& color) {
    // An empty colour means that the reduction found nothing to do.
    if (!color.HasColorSpace()) return kUnchanged;
    paints.SetColor(side, color);
    return Remapped(*space, *color.GetColorSpace());
  };
  // Patterns come first, as the test for a value below would turn them away.
  if (const auto* pattern = space->As<GOShadingColorSpace>()) return take(GOColor(ReducePattern(*pattern)));
  if (!old.GetValue() || IsWhiteColor(old)) return kUnchanged;  // white would vanish

  const GOColorSpaceRef base = space->GetUltimateBaseSpace();
  if (GoesToBlackPlate(old, base)) {
    const GOVColorManagementOff off;
    // The new colour has a single component, the black ink, so the other plates are no longer
    // painted.
    const auto black = GOConvertColorSimple(old, GetBlack(), GOColorUse::kOther, side == kGOVFill, false, kGONoIntent);
    return black ? take(*black) : kUnchanged;
  }
  switch (FamilyOfBase(base)) {
    case GOColorSpaceResource::kDeviceN: {
      GOPlateNames unused;
      GetUnusedColorPlates(old, unused);
      // All plates unused means no ink at all, which is white in another guise.
      if (unused.GetCount() == std::ssize(old.View())) return kUnchanged;
      const GOColorSpaceRef reduced = WithoutPlates(base, unused);
      return reduced ? take(GORebuildColor(old, reduced)) : kUnchanged;
    }
    case GOColorSpaceResource::kDeviceCMYK:
      // In mode 1 the zero components already spare their plates. Otherwise the mode is changed
      // and the colour stays, which is why the finding is another one.
      if (paints.GetElement().GetOverprintMode()) return kUnchanged;
      SetOverprintMode1(paints);
      Finding(GOVStateText::kChangedOverprintMode);
      return kChanged;
    default:
      return kUnchanged;
  }
}

GOVEdit::Result GOVChangeOptOnAllSeps::ChangeImageInterface(GOImageInterface& image) {
  // A mask has no colours of its own and is painted with the current colour, so it is treated like
  // a path.
  if (image.IsImageMask()) return ChangeColors(image.AsElement());
  const GOColorSpaceRef old = image.GetColorSpace();
  // Images count as fill. ReduceImage is passed as a function for work_->images to call, and the
  // finding is made only if that reports a change.
  if (!fill_ || !old || !work_->images.Change(image, [&] { return ReduceImage(image); })) return kUnchanged;
  return Remapped(*old, *image.GetColorSpace());
}

bool GOVChangeOptOnAllSeps::ReduceImage(GOImageInterface& image) {
  const GOColorSpaceRef space = image.GetColorSpace(), base = space->GetUltimateBaseSpace();
  const bool isGray = FamilyOfBase(base) == GOColorSpaceResource::kDeviceGray;
  // RGB and other bases would need a conversion that alters colours, so they stay.
  if (!isGray && !HasSeveralPlates(base)) return false;
  GOPlateNames unused;
  GetUnusedImagePlates(image, unused);
  if (unused.GetCount() == base->GetComponentCount()) return false;  // white would vanish
  // A gray image has one plate, and with the white ones gone it can move to black as a whole.
  if (isGray) return GOConvertImageUnmanaged(image, GetBlack());
  const GOColorSpaceRef reduced = WithoutPlates(base, unused);
  // Only the base is exchanged; the space is rebuilt around it, so an indexed image stays indexed.
  if (reduced) image.SetColorSpace(GORebuildSpace(space, reduced));
  return static_cast<bool>(reduced);
}

GOVEdit::Result GOVChangeOptOnAllSeps::ChangeShading(GOShading& shading) {
  if (!fill_) return kUnchanged;
  const GOShadingRef old = shading.GetShadingResource();
  // A new entry starts as null and stays so if the shading can't be reduced, so a failure is
  // remembered too and not tried again.
  const auto [known, isNew] = work_->shadings.try_emplace(old->GetObject());
  if (isNew) known->second = ReduceShading(*old, false);
  if (!known->second) return kUnchanged;
  shading.SetShadingResource(known->second);
  return Remapped(*old->GetColorSpace(), *shading.GetColorSpace());
}

GOColorSpaceRef GOVChangeOptOnAllSeps::ReducePattern(const GOShadingColorSpace& pattern) {
  // Kept apart from the shadings, because a pattern needs a new pattern around its reduced
  // shading. Null again stands for no change.
  const auto [known, isNew] = work_->patterns.try_emplace(pattern.GetObject());
  if (isNew) {
    if (const GOShadingRef shading = ReduceShading(*pattern.GetShading(), true))
      known->second = GOPatternWithShading(pattern, *shading);
  }
  return known->second;
}

GOShadingRef GOVChangeOptOnAllSeps::ReduceShading(const GOShadingResource& shading, bool asPattern) {
  const GOColorSpaceRef space = shading.GetColorSpace(), base = space ? space->GetUltimateBaseSpace() : nullptr;
  const bool isGray = FamilyOfBase(base) == GOColorSpaceResource::kDeviceGray;
  // This also catches a shading without a space, whose base is null, before the base is
  // dereferenced below.
  if (!isGray && !HasSeveralPlates(base)) return {};
  GOPlateNames unused;
  GetUnusedShadingPlates(shading, unused, asPattern);
  if (unused.GetCount() == base->GetComponentCount()) return {};  // white would vanish
  if (isGray) return GOConvertedShadingResource(GetBlack(), shading);
  const GOColorSpaceRef reduced = WithoutPlates(base, unused);
  return reduced ? GORebuildShading(shading, reduced) : nullptr;
}

GOColorSpaceRef GOVChangeOptOnAllSeps::WithoutPlates(const GOColorSpaceRef& base, const GOPlateNames& unused) {
  // True for an empty list as well: with nothing to rename, or only plates that are None already,
  // the space would come out the same.
  if (std::all_of(unused.begin(), unused.end(),
                  [](const GBuffer& plate) { return plate.View() == GOColorantNames::kNone; }))
    return {};
  // One base can have several results, since each colour may leave other plates unused. Cyan alone
  // and cyan with black give two entries.
  auto& known = work_->reduced[base->GetObject()];
  for (const auto& entry : known) {
    if (entry.first == unused) return entry.second;
  }
  // DeviceCMYK has no plate names to change, so it is first expressed as DeviceN with the process
  // inks. No other device space comes here, as the callers let through only DeviceCMYK and
  // DeviceN.
  const GOColorSpaceRef deviceN =
      base->IsDevice() ? GOProcessCMYKDeviceNSpace(GOContextStack::GetCurrentDocument()->GetGADocRef()) : base;
  // Plates are renamed and not taken out, so a colour keeps its number of components. A null
  // result is stored as well.
  return known.emplace_back(unused, GORenamePlatesToNone(deviceN, unused)).second;
}

const GOColorSpaceRef& GOVChangeOptOnAllSeps::GetBlack() {
  // Looked up or made on first need, so a document without grays or black gets no extra space.
  if (!work_->black)
    work_->black = GOVFindOrMakeProcessInk(GOContextStack::GetCurrentDocument()->GetGADocRef(), kGOBlackPlate);
  return work_->black;
}

GOVEdit::Result GOVChangeOptOnAllSeps::Remapped(GOColorSpaceResource& from, GOColorSpaceResource& to) {
  // The finding may be refused, but the colour has been changed by then, so the result is kChanged
  // either way.
  if (GOVFinding finding = Finding(kRemappedForOverprint)) {
    finding.Value("ActualColorType", GrValueColorSpace::OfKind(from))
        .Value("RequiredColorType", GrValueColorSpace::OfKind(to))
        .Value("OverprintAction", kKeepingOverprint);
  }
  return kChanged;
}

const GOVRegistration<GOVChangeOptOnAllSeps> kRegisterChangeOptOnAllSeps;
