/*
 * Reports objects, forms and pages whose transparency group has a colour space, when the selector
 * finds the chosen type of colour in them. The selector holds the two settings, element class and
 * colour type, and everything else is derived from them: the visitor ID in VariantID, then the
 * finding text in FieldsChanged, then the words put into it in CreateMessages. During a run the
 * Check methods hand the colour spaces of the current object to Report, which makes the finding
 * and, for spot colours, adds the colorant names. InterpretEntry goes the other way and turns
 * entries of old reports into text, starting from the same IDs.
 */
#include "PDFObjectActions/checks/colour/GOVCheckColorType.h"

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/core/GOTransparencyGroup.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

using TypeSelector = GOVSelectColorType;

// The first two start runs of consecutive IDs, one per colour type below kUnknown. The runs are
// five apart, so a sixth type in the first run would collide with the first ID for images.
constexpr std::int32_t kFirstLineArtID = 1135, kFirstImageID = 1140, kUnknownSpaceID = 1240, kOtherColorTypesID = 2078;

const GText kColorTypeName{400200, "Check color type"};
const GText kColorTypeDescription{400201, "Check %1 is not used for %2"};
const GText kTypeUsed{4301090, "%ColorSpace% is used"};
const GText kTypeUsedFor{4301080, "%ColorSpace% is used for %ObjectType%"};
const GText kSpotTypeUsed{4310421, "Spot color %[]SpotColorName% is used"};
const GText kSpotTypeUsedFor{4310420, "Spot color %[]SpotColorName% is used for %ObjectType%"};
const GText kUnknownTypeUsed{4301091, "Document uses an unknown color space"};
const GText kUnknownTypeReadout{301091, "Document uses an unknown color space"};

// The two texts are not interchangeable: one goes into the description of the check and into old
// readouts, the other into new findings, and they differ in ID and sometimes in capitals.
struct ColorTypeWords {
  GText inDescription, inFinding;
};

// By ColorType, without kUnknown.
const ColorTypeWords kColorTypeWords[] = {
    {{471915, "RGB color"}, {4309455, "RGB color"}},
    {{471916, "CMYK color"}, {4309456, "CMYK color"}},
    {{471917, "indexed color"}, {4309457, "Indexed color"}},
    {{471918, "device-specific color"}, {4309458, "Device-specific color"}},
    {{471919, "calibrated color"}, {4309459, "Calibrated color"}},
    {{471920, "gray color"}, {4309460, "Gray color"}},
    {{471921, "calibrated gray"}, {4309461, "Calibrated Gray"}},
    {{471922, "calibrated RGB"}, {4309462, "Calibrated RGB"}},
    {{471923, "LAB"}, {4309463, "Lab"}},
    {{471924, "ICC based"}, {4309464, "ICC based"}},
    {{471925, "pattern or shading"}, {4309465, "Pattern or shading"}},
    {{471926, "spot color"}, {4309466, "Spot color"}},
    {{471927, "RGB gray or impure CMYK gray"}, {4309467, "RGB Gray or impure CMYK Gray"}},
    {{471928, "RGB black or impure CMYK black"}, {4309468, "RGB Black or impure CMYK Black"}},
    {{471929, "NChannel"}, {4309469, "NChannel"}}};

// By ElementType.
const ColorTypeWords kElementTypeWords[] = {{{471905, "Text and line art"}, {4309470, "text and line art"}},
                                            {{471906, "Images"}, {4309471, "images"}},
                                            {{471907, "Any object"}, {}},
                                            {{471908, "Transparency groups"}, {4310210, "transparency group"}}};
// There is no row for transparency groups, so an old entry with that element type gets an empty
// text from ColorTypeRow.
const GText kElementTypeReadouts[] = {
    {308442, "%1 is used for text and line-art"}, {308443, "%1 is used for images"}, {301090, "%1 is used"}};

// By ID, from the first on.
const GText kColorTypeReadouts[] = {{301080, "RGB color is used for text and line art"},
                                    {301082, "CMYK color is used for text and line art"},
                                    {301084, "Indexed color is used for text and line art"},
                                    {301086, "Device-specific color is used for text and line art"},
                                    {301088, "Calibrated color is used for text and line art"},
                                    {301081, "RGB color is used for images"},
                                    {301083, "CMYK color is used for images"},
                                    {301085, "Indexed color is used for images"},
                                    {301087, "Device-specific color is used for images"},
                                    {301089, "Calibrated color is used for images"}};

// No texts for an index outside the table.
template <class Row, std::size_t count>
Row ColorTypeRow(const Row (&table)[count], std::int64_t index) {
  // The index is compared as a signed number, so a negative value from a stored entry fails the
  // first test instead of turning into a huge offset.
  return index >= 0 && index < std::ssize(table) ? table[index] : Row();
}

// The table has no row for kUnknown, so types after it move up by one. A new colour type needs its
// row at the matching place, or all later types get the words of a neighbour.
ColorTypeWords WordsOfColorType(std::int32_t type) {
  return ColorTypeRow(kColorTypeWords, type < TypeSelector::kUnknown ? type : type - 1);
}

}  // namespace

// No ID is given here, because VariantID works it out from the selector's settings. The selector
// is built first and handed to the base, so those settings exist by the time Ready runs.
GOVCheckColorType::GOVCheckColorType(ElementType elements, ColorType type, bool carried,
                                     bool ignoreDeviceNProcessColors)
    : GOVClass({.name = kColorTypeName,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares},
               std::make_unique<TypeSelector>(elements, type, carried, ignoreDeviceNProcessColors)) {
  Ready();
}

void GOVCheckColorType::SetSpecialColorRangeIncludesICC(bool includes) {
  GetOwnSelector().SetSpecialColorRangeIncludesICC(includes);
  Ready();
}

// Gives the ID that old reports and the readout tables rely on, so the results must stay stable.
// CMYK is the second type and has the value 1: for line art it gives 1135 + 1 = 1136, for images
// 1140 + 1 = 1141.
std::int32_t GOVCheckColorType::VariantID() const {
  const ElementType elements = GetElementType();
  const ColorType type = GetColorType();
  // This comes before the range test on the type, so these two element classes share one ID
  // whatever the colour type is, even for kUnknown.
  if (elements == TypeSelector::kAnyObject || elements == TypeSelector::kTransparencyGroups) return kOtherColorTypesID;
  if (elements != TypeSelector::kTextAndLineArt && elements != TypeSelector::kImages) return kNoID;
  if (type < TypeSelector::kRGB || type > TypeSelector::kNChannel) return kNoID;
  // Types from kUnknown on have no place in the consecutive runs. Without this line they would be
  // added to the first ID and run into other numbers.
  if (type >= TypeSelector::kUnknown) return type == TypeSelector::kUnknown ? kUnknownSpaceID : kOtherColorTypesID;
  return (elements == TypeSelector::kImages ? kFirstImageID : kFirstLineArtID) + type;
}

void GOVCheckColorType::FieldsChanged() {
  const bool isSpot = GetColorType() == TypeSelector::kSpotColor;
  // A combination without an ID gets an empty finding; CreateMessages and Report test for the same
  // case and stop early.
  if (VariantID() == kNoID) return SetFinding({});
  if (VariantID() == kUnknownSpaceID) return SetFinding(kUnknownTypeUsed);
  // Any object needs a text without %ObjectType%, since its row in kElementTypeWords has no word
  // for findings.
  if (GetElementType() == TypeSelector::kAnyObject) return SetFinding(isSpot ? kSpotTypeUsed : kTypeUsed);
  SetFinding(isSpot ? kSpotTypeUsedFor : kTypeUsedFor);
}

GString GOVCheckColorType::GetDescription() const {
  return kColorTypeDescription.Format(WordsOfColorType(GetColorType()).inDescription,
                                      ColorTypeRow(kElementTypeWords, GetElementType()).inDescription);
}

void GOVCheckColorType::CreateMessages() {
  if (GetVisitorID() == kNoID) return;
  Constant("ObjectType", ColorTypeRow(kElementTypeWords, GetElementType()).inFinding);
  Constant("ColorSpace", WordsOfColorType(GetColorType()).inFinding);
}

// The finding is made before the type is looked at, so every colour type is reported; what follows
// only adds names to a spot colour finding. `forEachSpace` is not called for other types, which
// saves walking the spaces.
void GOVCheckColorType::Report(const auto& forEachSpace) {
  if (GetVisitorID() == kNoID) return;
  GOVFinding finding = Finding();
  if (GetColorType() != TypeSelector::kSpotColor || !finding) return;
  GTable<GBuffer> names;
  forEachSpace([&](const GOColorSpaceResource& space) {
    // The names are taken from the ultimate base, so an indexed space over a spot colour still
    // gives the spot colour's name.
    const GOColorSpaceRef base = space.GetUltimateBaseSpace();
    if (!base) return;
    for (const GBuffer& name : GOColorantNames::GetAll(*base)) {
      // The kinds wanted are a bit mask that the selector works out for each base space. A
      // colorant whose kind is not in the mask is left out of the list, though the finding itself
      // stays.
      if (GOColorantKind(name) & GetOwnSelector().GetSpotKinds(*base)) names.Append(name);
    }
  });
  finding.Value("SpotColorName", names);
}

// A group without a colour space of its own makes no finding. The space is passed through the same
// callback as those of painted elements, so spot names are collected in one place.
void GOVCheckColorType::CheckTransparencyGroup(GOTransparencyGroup& group) {
  const GOColorSpaceRef space = group.HasTransparencyGroup() ? group.GetGroupColorSpace() : nullptr;
  if (space) Report([&](const auto& use) { use(*space); });
}

void GOVCheckColorType::CheckBeginForm(GOForm& form) { CheckTransparencyGroup(form); }
void GOVCheckColorType::CheckElement(GOElement& element) {
  Report([&](const auto& use) { GOVPaints(element).ForEachSpace(use); });
}

// Entries with the shared ID don't tell their combination by the ID, so it is read from the
// entry's tags. For the others the ID is enough: 1141 - 1135 = 6, the row for CMYK in images.
void GOVCheckColorType::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kColorTypeTag = 17, kElementTypeTag = 20;
  const std::int32_t id = GetVisitorID();
  if (id == kUnknownSpaceID) return entry.PutAtObject(kUnknownTypeReadout.ToString());
  if (id != kOtherColorTypesID)
    return entry.PutAtObject(ColorTypeRow(kColorTypeReadouts, id - kFirstLineArtID).ToString());
  // A missing element tag counts as any object and a missing colour tag as type 0, the first row
  // of the words.
  const GText readout = ColorTypeRow(kElementTypeReadouts, entry.GetInteger(kElementTypeTag, TypeSelector::kAnyObject));
  entry.PutAtObject(readout.Format(WordsOfColorType(entry.GetInteger(kColorTypeTag, 0)).inDescription));
}

// Registers one instance per ID: ten for the two runs, one for unknown spaces and one for the
// shared ID. RGB in any object stands for all combinations under the shared ID.
const GOVRegistration<GOVCheckColorType> kRegisterCheckColorType([](auto add) {
  for (const auto elements : {TypeSelector::kTextAndLineArt, TypeSelector::kImages}) {
    for (const auto type : {TypeSelector::kRGB, TypeSelector::kCMYK, TypeSelector::kIndexed,
                            TypeSelector::kDeviceSpecific, TypeSelector::kCalibrated}) {
      add(elements, type);
    }
  }
  add(TypeSelector::kImages, TypeSelector::kUnknown);
  add(TypeSelector::kAnyObject, TypeSelector::kRGB);
});
