/*
 * Writes what a check found out about the OPI comments of images. For each instance of an item it
 * writes the page with a link, the type, and then rows taken from a table of labels and value
 * keys, one table for OPI 1.3 and one for 2.0. The message number of the OPIType value decides
 * which tables are used; an image with both versions gets both, and the second then has labels
 * marked with (2.0). Values that are missing leave no row.
 */
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"
#include "ReportDatabaseLayer/values/GrValueSupport.h"
#include "ReportGenerationLayer/pdf/GrReportChapters.h"

namespace {

// What a check of OPI says of an image, by the numbers of its messages.
enum OPIVersion : std::int32_t { kNoOPI = 4300518, kOPI13 = 4300519, kOPI20 = 4300520, kBothOPI = 4300521 };

using Style = GrValueSupport::Style;

// One row of the output: where its value is found and how it is turned into text. Without a
// secondKey the value stands alone.
struct OPILine {
  GText label;
  GInternedName key;
  Style style = Style::kPlain;
  std::int32_t decimals = kGrAutomaticDigits;
  GInternedName secondKey = {};  // the two values stand in one pair of brackets
};

// Labels that both versions have in common.
const GText kFile{45083, "File"}, kCropRect{45084, "CropRect"}, kOverprint{45092, "Overprint"}, kSize{45094, "Size"};

// The list is built at the first call and kept, so the reference stays valid. Its order is that of
// the rows.
const std::vector<OPILine>& GetLines13() {
  static const std::vector<OPILine> kLines = {
      {kFile, "FileSpecification"_name},
      {kCropRect, "CropRectangleFor1pt3"_name, Style::kBrackets, 0},
      {{45085, "CropFixed"}, "CropFixed"_name, Style::kBrackets, 2},
      {{45086, "Position"}, "Position"_name, Style::kPairs, 2},
      {{45087, "Color"}, "ColorValues"_name, Style::kBlanks, 2, "ColorName"_name},
      {{45088, "ColorType"}, "ColorType"_name},
      {{45089, "Tint"}, "ColorTint"_name},
      {{45090, "Comments"}, "Comments"_name},
      {{45091, "Image Type"}, "ImageSamplesPerPixel"_name, Style::kBlanks, 0, "ImageBitsPerSample"_name},
      {kOverprint, "IsOverprint"_name},
      {{45093, "Resolution"}, "Resolution"_name, Style::kBrackets, 2},
      {kSize, "PixelSize"_name, Style::kBrackets, 0},
      {{45095, "Transparency"}, "Transparency"_name},
  };
  return kLines;
}

// Beside those of version 1.3 they name their own.
std::vector<OPILine> GetLines20(bool beside13) {
  static const GText kFile2{45100, "File (2.0)"}, kCropRect2{45101, "CropRect (2.0)"};
  static const GText kOverprint2{45102, "Overprint (2.0)"}, kSize2{45103, "Size (2.0)"};
  static const GText kDimensions{45096, "IncludedImageDimensions"},
      kDimensions2{45104, "IncludedImageDimensions (2.0)"};
  static const GText kQuality{45097, "IncludedImageQuality"}, kQuality2{45105, "IncludedImageQuality (2.0)"};
  static const GText kInks{45098, "Inks"}, kInks2{45106, "Inks (2.0)"};
  static const GText kMainImage{45099, "MainImage"}, kMainImage2{45107, "MainImage (2.0)"};
  const auto label = [&](const GText& plain, const GText& marked) { return beside13 ? marked : plain; };
  return {
      {label(kFile, kFile2), "FileSpecificationFor2pt0"_name},
      {label(kSize, kSize2), "ProxyPixelSize"_name, Style::kBrackets, 0},
      {label(kCropRect, kCropRect2), "CropRectangleFor2pt0"_name, Style::kBrackets, 0},
      {label(kDimensions, kDimensions2), "IncludedImageSize"_name, Style::kBrackets, 0},
      {label(kQuality, kQuality2), "IncludedImageQuality"_name},
      {label(kInks, kInks2), "InksType"_name},
      {label(kOverprint, kOverprint2), "IsOverprintFor2pt0"_name},
      {label(kMainImage, kMainImage2), "MainImage"_name},
  };
}

// Empty for a value that is not there.
GString GetValueText(const GrReportItem& item, std::int32_t instance, const GInternedName& key, const OPILine& line) {
  // The state is checked before the value is used, so a value that could not be determined gives
  // an empty text as well.
  GrReportItem::ValueState state;
  const GrValue* value = item.GetValueState(instance, key, state);
  return state == GrReportItem::kHasValue ? GrValueSupport::ValueToStyledText(*value, line.style, line.decimals)
                                          : GString();
}

void WriteLines(const GrChapterContext& context, const GrReportItem& item, std::int32_t instance,
                const std::vector<OPILine>& lines) {
  for (const OPILine& line : lines) {
    GString text = GetValueText(item, instance, line.key, line);
    // A row with two keys needs both values. A first text of 4 and a second of 8 become [4 8]; if
    // either is empty, the row is left out.
    if (!line.secondKey.IsNull()) {
      const GString second = GetValueText(item, instance, line.secondKey, line);
      if (second.IsEmpty()) continue;
      if (!text.IsEmpty()) text = GString("[") + text + GString(" ") + second + GString("]");
    }
    if (!text.IsEmpty()) GrWriteRow(context, kGrFirstTextColumn, {line.label.ToString(), text});
  }
}

}  // namespace

void GrWriteOPIItem(const GrChapterContext& context, const GrReportItem& item) {
  GrReportPageFlow& flow = context.flow;
  for (std::int32_t i = 0; i < item.GetInstanceCount(); ++i) {
    const auto page = flow.Measure(
        GrMakeRow(context.chapter.columns, kGrFirstTextColumn,
                  {GrChapterTexts::kPage.ToString(), GString::GStringFromLong(item.GetInstancePageIndex(i) + 1)}),
        GrReportPageFlow::kBody);
    // The extra line keeps the page row from standing alone at the end of a page.
    flow.MakeRoom(page, flow.GetLineAdvance(GrReportPageFlow::kBody));
    // Needs the top before the row is written, so that the link stands beside it.
    context.links.AddObjectLink(item, i, {context.chapter.columns[0], flow.GetTop()});
    flow.Write(page);

    const GrValue* value = item.GetValue(i, "OPIType"_name);
    const auto* type = value ? value->As<GrValueStringID>() : nullptr;
    // Without a type neither list applies, and the instance consists of its page row alone.
    const std::int32_t version = type ? type->GetMessageNumber() : kNoOPI;
    if (type) GrWriteRow(context, kGrFirstTextColumn, {GrChapterTexts::kType.ToString(), type->GetText()});
    if (version == kOPI13 || version == kBothOPI) WriteLines(context, item, i, GetLines13());
    // The flag is true just when the rows of version 1.3 have been written above.
    if (version == kOPI20 || version == kBothOPI) WriteLines(context, item, i, GetLines20(version == kBothOPI));
    flow.SkipLine();
  }
}
