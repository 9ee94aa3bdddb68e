/*
 * Reports the OPI information of XObjects that have a dictionary for it, with a text and values
 * that depend on the versions found there. GOOpiInfo reads the dictionary, and its kind is used
 * both as an index of texts and as a set of bits that decides whether AddOPI13, AddOPI20 or both
 * add their values to the finding. InterpretRecord fills the same structure from stored entries
 * and hands it to the current interpreter without making findings.
 */
#include "PDFObjectActions/informs/images/GOVInformOPI.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/spots/GOVSpotNames.h"
#include "PDFObjectLayer/elements/GOXObject.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"
#include "ReportDatabaseLayer/version1/GOTaggedSource.h"

namespace {

const GText kOPI13Found{
    4309902,
    "%OPIType% %FileSpecification% %CropRectangleFor1pt3% %CropFixed% %Position% %ColorName% %ColorValues% %ColorType% "
    "%ColorTint% %Comments% %ImageSamplesPerPixel% %ImageBitsPerSample% %IsOverprint% %Resolution% %PixelSize% "
    "%Transparency%"};
const GText kOPI20Found{4309903,
                        "%OPIType% %FileSpecificationFor2pt0% %ProxyPixelSize% %CropRectangleFor2pt0% "
                        "%IncludedImageSize% %IncludedImageQuality% %InksType% %MainImage% %IsOverprintFor2pt0% "};
const GText kBothOPIFound{
    4309904,
    "%OPIType% %FileSpecification% %CropRectangleFor1pt3% %CropFixed% %Position% %ColorName% %ColorValues% %ColorType% "
    "%ColorTint% %Comments% %ImageSamplesPerPixel% %ImageBitsPerSample% %IsOverprint% %Resolution% %PixelSize% "
    "%Transparency% %FileSpecificationFor2pt0% %ProxyPixelSize% %CropRectangleFor2pt0% %IncludedImageSize% "
    "%IncludedImageQuality% %InksType% %IsOverprintFor2pt0% %MainImage%"};
const GText kOtherOPIFound{4309905, "%OPIType%"};
// Indexed by the kind of GOOpiInfo, where both versions together make 3. The order must follow the
// bits.
const GText kOPIVersions[] = {
    {4300518, "No OPI"}, {4300519, "OPI 1.3"}, {4300520, "OPI 2.0"}, {4300521, "OPI 1.3/2.0"}};
const GText kAPR{4300546, "APR"};
const GText kOPIColorTypes[] = {{4306024, "Spot"}, {4306025, "Process"}, {4306026, "Separation"}};
const GText kOPIInks[] = {{4306027, "full color"}, {4306028, "registration"}, {4306029, "1-bit"}};

// What the dictionary does not say is an empty text.
GOVValue ValueIf(bool present, GOVValue value) { return present ? std::move(value) : GOVValue(GString()); }

template <class Numbers>
bool HasAnyNumber(const Numbers& numbers) {
  // All zeros stand for a missing entry. A size of 0 by 5 is still reported, but 0 by 0 is left
  // empty.
  return std::ranges::any_of(numbers, [](auto number) { return number != 0; });
}

template <class Numbers>
GOVValue SizeValue(const Numbers& numbers) {
  return ValueIf(HasAnyNumber(numbers), GSize{static_cast<double>(numbers[0]), static_cast<double>(numbers[1])});
}

template <class Numbers>
GRect ToRect(const Numbers& n) {
  return {static_cast<double>(n[0]), static_cast<double>(n[1]), static_cast<double>(n[2]), static_cast<double>(n[3])};
}

GString OPIText(const GBuffer& bytes) { return GOVSpotNameText(bytes); }

template <std::size_t kCount>
GOVValue WordValue(const GText (&words)[kCount], std::int32_t code) {
  // Codes count from 1, so for the colour types 2 gives Process, while 0 and 4 give an empty text.
  return code >= 1 && code <= std::ssize(words) ? GOVValue(words[code - 1]) : GOVValue(GString());
}

void AddOPI13(GOVFinding& finding, const GOOpiInfo& info) {
  // The colour values are reported when there is a colour name, and the image type when both of
  // its numbers are set; half a type is left out.
  const bool hasColor = !info.colorName.IsEmpty();
  const bool hasType = info.samplesPerPixel != GOOpiInfo::kUnset && info.bitsPerSample != GOOpiInfo::kUnset;
  finding.Value("FileSpecification", OPIText(info.filePath))
      .Value("CropRectangleFor1pt3", ToRect(info.cropRect))
      .Value("CropFixed", ValueIf(HasAnyNumber(info.cropFixed), ToRect(info.cropFixed)))
      .Value("Position", info.position)
      .Value("ColorName", OPIText(info.colorName))
      .Value("ColorValues", ValueIf(hasColor, info.colorValues))
      .Value("ColorType", WordValue(kOPIColorTypes, info.colorType))
      .Value("ColorTint", ValueIf(info.tint != GOOpiInfo::kUnset, info.tint))
      .Value("Comments", OPIText(info.comments))
      .Value("ImageSamplesPerPixel", ValueIf(hasType, info.samplesPerPixel))
      .Value("ImageBitsPerSample", ValueIf(hasType, info.bitsPerSample))
      .Value("IsOverprint", info.overprint)
      .Value("Resolution", SizeValue(info.resolution))
      .Value("PixelSize", SizeValue(info.size))
      .Value("Transparency", ValueIf(info.transparency != GOOpiInfo::kUnset, info.transparency == 1));
}

// The names of values that have a counterpart in AddOPI13 end in 2pt0, because a dictionary with
// both versions puts the two sets into one finding.
void AddOPI20(GOVFinding& finding, const GOOpiInfo& info) {
  finding.Value("FileSpecificationFor2pt0", OPIText(info.filePath20))
      .Value("ProxyPixelSize", SizeValue(info.proxySize))
      .Value("CropRectangleFor2pt0", ValueIf(HasAnyNumber(info.cropRect20), ToRect(info.cropRect20)))
      .Value("IncludedImageSize", SizeValue(info.includedImageDimensions))
      .Value("IncludedImageQuality", ValueIf(info.includedImageQuality != GOOpiInfo::kUnset, info.includedImageQuality))
      .Value("InksType", WordValue(kOPIInks, info.inks))
      .Value("IsOverprintFor2pt0", info.overprint20)
      .Value("MainImage", OPIText(info.mainImage));
}

}  // namespace

GOVInformOPI::GOVInformOPI()
    : GOVClass({.id = 1212, .name = kName, .kinds = GOVKinds::kAllContents, .category = GrCategory::kOPIInfo}) {}

void GOVInformOPI::CreateMessages() {
  // The identity in the constructor names no finding, so the four texts that InformXObject chooses
  // from are made known here. A further text has to be added in both places.
  for (const GText* text : {&kOPI13Found, &kOPI20Found, &kOtherOPIFound, &kBothOPIFound}) Message(*text);
}

void GOVInformOPI::InformXObject(GOXObject& object) {
  const GAObject opi = object.GetOPI();
  if (!opi.Is(kGADict)) return;
  GOOpiInfo info;
  info.ReadFromDict(GADict::FromObject(opi));
  // By kind: 0 is neither version, 1 is 1.3, 2 is 2.0 and 3 is both. This order differs from that
  // in CreateMessages, which is no index.
  const GText* const texts[] = {&kOtherOPIFound, &kOPI13Found, &kOPI20Found, &kBothOPIFound};
  GOVFinding finding = Finding(*texts[info.kind]);
  // APR replaces the version in the type, but the kind still decides which text and which values
  // are used.
  finding.Value("OPIType", info.isAPR ? kAPR : kOPIVersions[info.kind]);
  if (info.kind & GOOpiInfo::kVersion13) AddOPI13(finding, info);
  if (info.kind & GOOpiInfo::kVersion20) AddOPI20(finding, info);
  finding.ObjectInfo();
  MarkFound();
}

bool GOVInformOPI::InterpretRecord(GrReportDataV1& data) {
  constexpr std::int32_t kInfoTag = 15;
  // One stored value under a single tag fills the whole structure. An entry is opened and closed
  // at once, with nothing added in between.
  return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    GOOpiInfo info;
    GOGetTaggedOPIInfo(entry.GetData().GetEntry(), kInfoTag, info);
    GODBInterpreter::Current()->BeginOPIEntry(info, entry.GetPlace());
    GODBInterpreter::Current()->EndOPIEntry();
  });
}

const GOVRegistration<GOVInformOPI> kRegisterInformOPI;
