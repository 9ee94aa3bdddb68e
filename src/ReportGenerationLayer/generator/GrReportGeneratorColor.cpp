/*
 * Describes the colour spaces of report items by name, link, pages and parameters, and hands each
 * piece to a Write method in a fixed order. CollectColorPageRanges has to run first, as it stores
 * the page text of each space; a space without one is shown with the page of its instance.
 * DescribeItemColors then goes through an item's instances and passes each space to
 * DescribeColorSpace, which takes the parameter lines from ColorDetails. Damage in a space
 * shortens its description but doesn't stop the report.
 */
#include "ReportGenerationLayer/generator/GrReportGeneratorColor.h"

#include <optional>
#include <span>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/colourspaces/GOLabSpace.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "ReportDatabaseLayer/values/GrReportItem.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "ReportDatabaseLayer/values/GrValueSupport.h"
#include "ReportDatabaseLayer/values/GrValueTable.h"
#include "colour/GCICCProfile.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// The lines that tell the parameters of a colour space.
class ColorDetails {
 public:
  // A line takes one of three forms: a note without a value, a label with a value, or both with a
  // swatch. DescribeColorSpace tests for them in that order.
  struct Line {
    GString label;
    std::optional<GString> value;  // none: a note
    GOColorSpaceRef swatch;
  };

  // Of a damaged space, those before the damage: reports are often about just such spaces.
  static std::vector<Line> Of(GOColorSpaceResource& space) {
    ColorDetails details;
    try {
      // Lines are stored as soon as they are made, so a calibrated RGB space whose matrix can't be
      // read still shows its white point, black point and gamma.
      details.AddSpace(space);
    } catch (const GAException&) {
    }
    return std::move(details.lines_);
  }

 private:
  static constexpr std::int32_t kFine = 4, kCoarse = 2;  // decimals
  static inline const GText kWhitePoint{45133, "White Point"};
  static inline const GText kBlackPoint{45134, "Black Point"};
  static inline const GText kGamma{45135, "Gamma"};
  static inline const GText kMatrix{45136, "Matrix"};
  static inline const GText kRange{45137, "Range"};
  static inline const GText kICCName{45138, "ICC Name"};
  static inline const GText kICCSpace{45139, "ICC Space"};
  static inline const GText kName{45140, "Name"};
  static inline const GText kAlternateSpace{45141, "Alternate Space"};
  static inline const GText kCMYKValues{45142, "CMYK values"};
  static inline const GText kBaseSpace{45143, "Base Space"};
  static inline const GText kPatternType{45144, "Pattern Type"};
  static inline const GText kUncoloredTile{45145, "Uncolored Tile"};
  static inline const GText kColoredTile{45146, "Colored Tile"};
  static inline const GText kSmoothShading{45147, "Smooth Shading"};
  static inline const GText kSeparations{45148, "Separations"};
  static inline const GText kSeparationNames{45149, "Separation Names"};
  static inline const GText kNoneChannels{45150, "None Channels"};
  static inline const GText kInvalidICCSpace{45151, "Invalid ICC Space"};

  void Add(const GText& label, const GString& value) { lines_.push_back({label.ToString(), value, nullptr}); }
  void AddCount(const GText& label, std::int32_t count) { Add(label, GString::GStringFromLong(count)); }
  void AddList(const GText& label, std::span<const double> numbers, std::int32_t decimals) {
    Add(label, GrFormatNumberList(numbers, GString("["), GString(", "), GString("]"), decimals));
  }
  void AddRelated(const GText& label, const GOColorSpaceRef& space) {
    Add(label, GOColorSpaceResource::Describe(space.Get(), true));
  }
  // Colorant names come as bytes and are decoded before they can serve as text.
  void AddColorant(const GString& label, const GBuffer& name, const GOColorSpaceRef& swatch) {
    GString text;
    GADecodeTextBytes(text, name);
    lines_.push_back({label, text, swatch});
  }

  // The family decides which class As may ask for, so each case has to match its type. A family
  // without a case gets no lines, and its name stands alone.
  void AddSpace(GOColorSpaceResource& space) {
    switch (space.GetFamily()) {
      case GOColorSpaceResource::kLab:
        AddPoints(*space.As<GOLabSpace>());
        return AddRanges(space);
      case GOColorSpaceResource::kCalRGB:
        return AddCalRGB(*space.As<GOCalibratedRGBSpace>());
      case GOColorSpaceResource::kCalGray:
        return AddCalGray(*space.As<GOCalibratedGraySpace>());
      case GOColorSpaceResource::kICCBased:
        return AddICCBased(*space.As<GOICCSpace>());
      case GOColorSpaceResource::kSeparation:
        return AddSeparation(*space.As<GOSeparationSpace>());
      case GOColorSpaceResource::kDeviceN:
        return AddDeviceN(*space.As<GODeviceNSpace>());
      case GOColorSpaceResource::kIndexed:
        AddRelated(kBaseSpace, space.GetBaseSpace());
        // This is the highest index, not the number of colours: a space with 256 entries shows
        // 255.
        return AddCount(kRange, space.As<GOIndexedSpace>()->GetHival());
      case GOColorSpaceResource::kShadingPattern:
        Add(kPatternType, kSmoothShading.ToString());
        return AddRelated(kBaseSpace, space.GetBaseSpace());
      // A coloured tile brings its own colours, so unlike the other two patterns it has no base
      // space to show.
      case GOColorSpaceResource::kTilingPattern:
        return Add(kPatternType, kColoredTile.ToString());
      case GOColorSpaceResource::kUncoloredTilingPattern:
        Add(kPatternType, kUncoloredTile.ToString());
        return AddRelated(kBaseSpace, space.GetBaseSpace());
      default:
        return;
    }
  }

  // One array serves both points, because AddList turns the numbers into text before they are
  // overwritten.
  void AddPoints(const GOWhitePointSpace& space) {
    double xyz[3];
    space.GetWhitePoint(xyz[0], xyz[1], xyz[2]);
    AddList(kWhitePoint, xyz, kFine);
    space.GetBlackPoint(xyz[0], xyz[1], xyz[2]);
    AddList(kBlackPoint, xyz, kFine);
  }

  void AddRanges(const GOColorSpaceResource& space) {
    GTable<GOColorRange> ranges;
    space.GetComponentRanges(ranges);
    std::vector<double> ends;
    // Puts the ends of all components in one flat list: ranges of 0 to 1 and -128 to 127 become 0,
    // 1, -128, 127.
    for (const GOColorRange& range : ranges) ends.insert(ends.end(), {range.min, range.max});
    AddList(kRange, ends, kCoarse);
  }

  void AddCalRGB(const GOCalibratedRGBSpace& space) {
    AddPoints(space);
    double gamma[3];
    space.GetGamma(gamma[0], gamma[1], gamma[2]);
    AddList(kGamma, gamma, kCoarse);
    GTable<double> matrix;
    space.GetMatrix(matrix);
    AddList(kMatrix, {matrix.begin(), matrix.end()}, kFine);
  }

  // Gamma is a single number here, so it is written without the brackets that AddCalRGB's three
  // get.
  void AddCalGray(const GOCalibratedGraySpace& space) {
    AddPoints(space);
    GString gamma;
    GrAppendNumber(space.GetGamma(), kCoarse, gamma);
    Add(kGamma, gamma);
  }

  void AddICCBased(const GOICCSpace& space) {
    GBuffer data;
    // A failure in here doesn't end the description: ranges already added stay, the data stays
    // empty if it could not be read, and the test of the profile below decides what follows.
    try {
      AddRanges(space);
      // Handlers are tried in order, so the one for aborts must stand before the wider one, or an
      // abort could be taken for a bad profile.
      data = GCICCProfile::ReadData(*space.OpenProfileStream());
    } catch (const GAbortException&) {
      throw;
    } catch (const GException&) {  // of the stream's filters, too
    }
    const GCICCProfile profile(std::move(data));
    // A profile without a description is reported by a note in place of its name and space.
    if (profile.GetDescription().IsEmpty()) return lines_.push_back({kInvalidICCSpace.ToString(), {}, nullptr});
    Add(kICCName, profile.GetDescription());
    Add(kICCSpace, GOColorSpaceResource::GetFamilyDisplayName(GOICCProfileFamily(profile)));
  }

  void AddSeparation(GOSeparationSpace& space) {
    // The space is its own swatch, which takes a non-const reference; AddDeviceN asks for a
    // separate space for each colorant.
    AddColorant(kName.ToString(), space.GetColorantName(), GOColorSpaceRef(&space));
    AddRelated(kAlternateSpace, space.GetAlternateSpace());
    double cmyk[4];
    // The values appear only if the space can give them at full tint; otherwise the line is left
    // out.
    if (space.GetFullTintCMYK(cmyk[0], cmyk[1], cmyk[2], cmyk[3])) AddList(kCMYKValues, cmyk, kCoarse);
  }

  void AddDeviceN(const GODeviceNSpace& space) {
    GTable<GBuffer> names;
    GOColorantNames::GetPrinting(space, names);
    AddCount(kSeparations, names.GetCount());
    GString label = kSeparationNames.ToString();
    // std::exchange hands out the label once and leaves it empty, so with Cyan and Orange the
    // first line reads "Separation Names" and the second has no label.
    for (const GBuffer& name : names) AddColorant(std::exchange(label, GString()), name, space.GetColorantSpace(name));
    AddRelated(kAlternateSpace, space.GetAlternateSpace());
    // Components that are not among the printing names are counted as None channels: 5 components
    // with 4 names give 1. Zero gets no line.
    const std::int32_t noneCount = space.GetComponentCount() - names.GetCount();
    if (noneCount > 0) AddCount(kNoneChannels, noneCount);
  }

  std::vector<Line> lines_;
};

// Gives null for a missing value, for a value of another type and for one without a space, so
// callers need just one test.
GOColorSpaceResource* GetSpaceOfValue(const GrValue* value) {
  const GrValueColorSpace* space = value ? value->As<GrValueColorSpace>() : nullptr;
  return space ? space->GetColorSpace() : nullptr;
}

// Falls back to the name of the family when the full description can't be made, so that even a
// damaged space gets a heading.
GString GetSpaceName(const GOColorSpaceResource& space) {
  try {
    return GOColorSpaceResource::Describe(&space, false);
  } catch (const GAException&) {
    return GOColorSpaceResource::GetFamilyDisplayName(space.GetFamily());
  }
}

}  // namespace

// The hash only narrows the search; a match is the same object or an equal one, with the cheap
// test first. Equal spaces must hash alike to be found. The text may be changed through the
// result, as CollectColorPageRanges does.
GString* GrReportGeneratorColor::FindColorPageRange(const GOColorSpaceResource& space) {
  const auto [first, end] = pageRanges_.equal_range(hashing_.Hash(space.GetObject()));
  for (auto i = first; i != end; ++i) {
    if (i->second.space.Get() == &space || i->second.space->IsEqual(space)) return &i->second.text;
  }
  return nullptr;
}

void GrReportGeneratorColor::CollectColorPageRanges(const std::vector<const GrReportItem*>& items) {
  for (const GrReportItem* item : items) {
    if (item->GetCategory() != GrCategory::kColorPageRanges) continue;
    GOColorSpaceResource* space = GetSpaceOfValue(item->GetValue(0, "ColorSpace"_name));
    const GrValue* pages = item->GetValue(0, "ColorSpacePageRange"_name);
    // Both values are taken from the first instance, and an item that lacks either is passed over.
    if (!space || !pages) continue;
    const GString text = GrValueSupport::ValueToText(*pages);
    // Keeps one entry per space: if equal spaces come with "1-3" and later "5", the later text
    // stays.
    if (GString* known = FindColorPageRange(*space)) {
      *known = text;
    } else {
      pageRanges_.emplace(hashing_.Hash(space->GetObject()), PageRange{GOColorSpaceRef(space), text});
    }
  }
}

void GrReportGeneratorColor::DescribeItemColors(const GrReportItem& item) {
  for (std::int32_t i = 0; i < item.GetInstanceCount(); ++i) {
    const GrValue* value = item.GetValue(i, "ColorSpace"_name);
    if (!value) continue;
    const auto describe = [&](const GrValue* one) {
      if (GOColorSpaceResource* space = GetSpaceOfValue(one)) DescribeColorSpace(*space, item, i);
    };
    // A value is either a single space or a table of them; elements that aren't colour spaces are
    // skipped.
    if (const GrValueTable* table = value->As<GrValueTable>()) {
      for (const auto& element : table->GetElements()) describe(element.get());
    } else {
      describe(value);
    }
    // Called once for each instance that has a value, after all its spaces, even if none of them
    // could be described.
    EndColorInstance(item);
  }
}

void GrReportGeneratorColor::DescribeColorSpace(GOColorSpaceResource& space, const GrReportItem& item,
                                                std::int32_t instance) {
  WriteColorSpaceName(GetSpaceName(space));
  WriteColorSpaceLink(item, instance);
  const GString* pages = FindColorPageRange(space);
  // Without a collected range the instance's own page is shown, counted from 1: index 0 gives "1".
  // Adding 1LL makes the sum 64 bits wide, so the largest index can't overflow.
  WriteColorSpacePages(pages ? *pages : GString::GStringFromInt64(item.GetInstancePageIndex(instance) + 1LL));
  for (const ColorDetails::Line& line : ColorDetails::Of(space)) {
    // Has to be the first test, since the other two branches read the value.
    if (!line.value) {
      WriteColorNote(line.label);
    } else if (line.swatch) {
      WriteLabelValueWithSwatch(line.label, *line.value, *line.swatch);
    } else {
      WriteLabelValue(line.label, *line.value);
    }
  }
  EndColorSpace(item);
}
