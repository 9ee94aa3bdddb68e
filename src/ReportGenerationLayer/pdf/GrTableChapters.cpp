// The chapters of fonts and images, and the rows that all tables have.

#include <algorithm>
#include <map>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportDatabaseLayer/values/GrReportText.h"
#include "ReportDatabaseLayer/values/GrValueGeometry.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "ReportDatabaseLayer/values/GrValueSupport.h"
#include "ReportGenerationLayer/pdf/GrReportChapters.h"

namespace {

// The order is that of the columns, and GrWriteFontItem lists its five texts in the same one. A
// title moved here without its value there would head the wrong column.
const GText kFontTitles[] = {
    {45061, "PostScript font name"}, {45062, "Type"}, {45064, "Embedded as"}, {45065, "Subset"}, {45063, "Encoding"}};
const GText kOpenType{45067, "OpenType"};

// Titles written upright, over the first six texts of GetImageRow. GrWriteImageHeader counts this
// array to find the column at which the turned titles begin, so adding a title here shifts those
// as well.
const GText kImageTitles[] = {{45111, "Type"},
                              {45112, "Color Space"},
                              {45113, "Size (pixels)"},
                              {45123, "Resolution (ppi)"},
                              {45115, "Bits per channel"},
                              GrChapterTexts::kPage};
// Titles over narrow columns, written at an angle. They continue where kImageTitles ends: the
// seventh text of GetImageRow, the angle, belongs to the first of these, and the six flags follow
// in this order.
const GText kTurnedImageTitles[] = {{45116, "Angle (degrees)"}, {45117, "Shear"},           {45118, "Flipped"},
                                    {45119, "Custom Transfer"}, {45120, "Custom Halftone"}, {45121, "Custom BG"},
                                    {45122, "Custom UCR"}};

template <std::size_t kCount>
std::vector<GString> GetTitles(const GText (&titles)[kCount]) {
  std::vector<GString> texts;
  for (const GText& title : titles) texts.push_back(title.ToString());
  return texts;
}

// The row of an instance, and the link to it.
void WriteLinkedRow(const GrChapterContext& context, const GrReportItem& item, std::int32_t instance,
                    const std::vector<GString>& texts) {
  GrReportPageFlow& flow = context.flow;
  const GrReportPageFlow::Block row =
      flow.Measure(GrMakeRow(context.chapter.columns, kGrFirstTextColumn, texts), GrReportPageFlow::kBody);
  // Has to come before GetTop() is asked. It may begin a new page, and the link would otherwise
  // get a height that belonged to the page before.
  flow.MakeRoom(row);
  // The link sits at the left edge of column 0, while the texts of the row begin at
  // kGrFirstTextColumn.
  context.links.AddObjectLink(item, instance, {context.chapter.columns[0], flow.GetTop()});
  flow.Write(row);
}

// What an instance tells; empty, 0 and false where it doesn't.
class InstanceValues {
 public:
  // Keeps a reference to the item, which therefore has to outlive this object. The getters ignore
  // whether a lookup succeeded and hand back the default they started with.
  InstanceValues(const GrReportItem& item, std::int32_t instance) : item_(item), instance_(instance) {}

  GString Text(const GInternedName& key) const {
    GString text;
    GrValueSupport::GetString(item_, instance_, key, text);
    return text;
  }
  GString Message(const GInternedName& key) const {
    GString text;
    GrValueSupport::GetStringIDText(item_, instance_, key, text);
    return text;
  }
  bool Flag(const GInternedName& key) const {
    bool value = false;
    GrValueSupport::GetBool(item_, instance_, key, value);
    return value;
  }
  double Number(const GInternedName& key) const {
    double value = 0;
    GrValueSupport::GetDouble(item_, instance_, key, value);
    return value;
  }
  // A value of another type than GrValueSize is treated like a missing one and gives an empty
  // text, so the cell stays blank.
  GString Dimensions(const GInternedName& key, std::int32_t decimals) const {
    const GrValue* value = item_.GetValue(instance_, key);
    return value && value->As<GrValueSize>()
               ? GrValueSupport::ValueToStyledText(*value, GrValueSupport::Style::kDimensions, decimals)
               : GString();
  }
  GString ColorSpace(const GInternedName& key) const {
    const GrValue* value = item_.GetValue(instance_, key);
    const auto* space = value ? value->As<GrValueColorSpace>() : nullptr;
    return space ? GOColorSpaceResource::Describe(space->GetColorSpace(), true) : GString();
  }

 private:
  const GrReportItem& item_;
  std::int32_t instance_;
};

// Gives 13 texts, six for kImageTitles and seven for kTurnedImageTitles, in the order of those
// arrays. GrWriteImageItem also compares whole rows, so whatever is added here decides which
// images read alike. The page number is among the texts, which keeps images on different pages
// apart.
std::vector<GString> GetImageRow(const GrReportItem& item, std::int32_t instance) {
  const InstanceValues image(item, instance);
  std::vector<GString> texts{image.Message("ImageType"_name),
                             image.ColorSpace("MainColorSpace"_name),
                             image.Dimensions("PhysicalResolution"_name, 0),
                             image.Dimensions("EffectiveResolution"_name, 1),
                             GString::GStringFromLong(GrTruncateNumber(image.Number("BitsPerChannel"_name))),
                             GString::GStringFromLong(item.GetInstancePageIndex(instance) + 1),
                             GString::GStringFromDouble(image.Number("Angle"_name), 1)};
  // Same order as the turned titles from "Shear" on.
  for (const GInternedName& key :
       {"IsSkewed"_name, "IsFlipped"_name, "HasCustomTransfer"_name, "HasCustomHalftone"_name,
        "HasCustomBlackGeneration"_name, "HasCustomUnderColorRemoval"_name}) {
    texts.push_back(GrPlusMinusText(image.Flag(key)));
  }
  return texts;
}

}  // namespace

void GrWriteRow(const GrChapterContext& context, std::int32_t firstColumn, const std::vector<GString>& texts,
                GrReportPageFlow::Style style) {
  context.flow.Write(context.flow.Measure(GrMakeRow(context.chapter.columns, firstColumn, texts), style));
}

// Label and value take the first two columns, starting at column 0. An empty value is replaced by
// the text for nothing, so a label never stands alone.
void GrWriteProperty(const GrChapterContext& context, const GText& label, const GString& value) {
  GrWriteRow(context, 0, {label.ToString(), value.IsEmpty() ? GrChapterTexts::kNothing.ToString() : value});
}

void GrWriteItemValueHeader(const GrChapterContext& context) {
  GrWriteRow(context, kGrFirstTextColumn, {GrChapterTexts::kItem.ToString(), GrChapterTexts::kValue.ToString()},
             GrReportPageFlow::kTableHeader);
}

void GrWriteFontHeader(const GrChapterContext& context) {
  GrWriteRow(context, kGrFirstTextColumn, GetTitles(kFontTitles), GrReportPageFlow::kTableHeader);
}

void GrWriteFontItem(const GrChapterContext& context, const GrReportItem& item) {
  for (std::int32_t i = 0; i < item.GetInstanceCount(); ++i) {
    const GProgressScope row(0);
    const InstanceValues font(item, i);
    // The flags are asked from the general to the particular: a font that isn't embedded shows
    // nothing whatever its other values say, and the base type counts only where the OpenType flag
    // is not set.
    const GString embedding = !font.Flag("IsEmbedded"_name)          ? GrChapterTexts::kNothing.ToString()
                              : font.Flag("IsOpenTypeEmbedded"_name) ? kOpenType.ToString()
                                                                     : font.Message("BaseFontType"_name);
    const GText& subset = font.Flag("IsSubset"_name) ? GrChapterTexts::kYes : GrChapterTexts::kNo;
    WriteLinkedRow(context, item, i,
                   {font.Text("FontName"_name), font.Message("FontType"_name), embedding, subset.ToString(),
                    font.Message("EncodingType"_name)});
  }
}

// Works in two passes, because the titles share a bottom line that is known only when the tallest
// of them is. First it measures the turned and the upright titles, then it places each one
// directly through the writer and moves the cursor itself.
void GrWriteImageHeader(const GrChapterContext& context) {
  GrReportPageFlow& flow = context.flow;
  GtxTextWriter& writer = flow.GetWriter(GrReportPageFlow::kTableHeader);
  const double angle = context.layout.rotatedHeaderAngle;
  std::vector<GtxTextWriter::Line> turned;
  double height = 0;
  for (const GText& title : kTurnedImageTitles) {
    turned.push_back(writer.MeasureLine(title.ToString()));
    height = std::max(height, writer.GetTurnedBounds(turned.back(), angle).GetHeight());
  }
  // Measured for its height only. Write() would align the titles at the top, whereas they have to
  // end together at the bottom.
  const GrReportPageFlow::Block upright = flow.Measure(
      GrMakeRow(context.chapter.columns, kGrFirstTextColumn, GetTitles(kImageTitles)), GrReportPageFlow::kTableHeader);
  height = std::max(height, upright.GetHeight());
  // The new page is told not to write a table header, since the header is what is being written
  // here.
  if (!flow.HasRoom(height)) flow.StartPage(false);

  // All end on one line; slanted ones start from it, above their columns.
  const double bottom = flow.GetTop() - height;
  // Column n has its left edge at columns[2n] and its right edge at columns[2n + 1]. The turned
  // titles start six columns after the first text column.
  std::int32_t column = kGrFirstTextColumn + static_cast<std::int32_t>(std::size(kImageTitles));
  for (const GtxTextWriter::Line& line : turned) {
    const GRect box = writer.GetTurnedBounds(line, angle);
    // Subtracting the corner of the box puts the box, not the origin of the text, at the column's
    // left edge and on the bottom line. With box.x0 = -3 and a column starting at 400, the line is
    // placed at 403 and its box begins at 400.
    writer.PlaceLine(line, {context.chapter.columns[2 * column++] - box.x0, bottom - box.y0}, angle, flow.GetContent());
  }
  column = kGrFirstTextColumn;
  for (const GText& title : kImageTitles) {
    const double left = context.chapter.columns[2 * column], right = context.chapter.columns[2 * column + 1];
    const GtxTextWriter::Lines lines = writer.Measure(title.ToString(), right - left);
    // Place() is given the top of the lines, so their height is added to the bottom. Two lines
    // with a height of 24 over a bottom of 500 start at 524, and a shorter title starts lower.
    writer.Place(lines, left, right, bottom + writer.GetHeight(lines), GtxTextWriter::Alignment::kLeft,
                 flow.GetContent());
    ++column;
  }
  // Nothing above has moved the cursor, as the titles went straight to the writer. The first row
  // would otherwise be written over them.
  flow.MoveTo(bottom - writer.GetLineGap());
}

// Builds all rows and counts equal ones before writing the first, because a row has to show the
// full number of images it stands for.
void GrWriteImageItem(const GrChapterContext& context, const GrReportItem& item) {
  // Office programs draw a hatching as thousands of little pictures. Such a crowd gets one row for all that read alike.
  constexpr std::int32_t kCrowd = 20;
  std::vector<std::vector<GString>> rows;
  std::map<std::vector<GString>, std::int32_t> counts;
  for (std::int32_t i = 0; i < item.GetInstanceCount(); ++i) {
    rows.push_back(GetImageRow(item, i));
    ++counts[rows.back()];
  }
  for (std::int32_t i = 0; i < item.GetInstanceCount(); ++i) {
    const GProgressScope row(0);
    std::vector<GString>& texts = rows[static_cast<std::size_t>(i)];
    // Looked up before the first text is changed below, as the changed row would no longer match
    // its key. The reference stays valid, since the map holds its own copy of the row.
    std::int32_t& count = counts[texts];
    if (count == 0) continue;  // told by an earlier row
    // Setting the count to 0 makes the later rows of the crowd skip themselves. 21 equal rows
    // become one ending its first text in "(21x)", linked to the first of these images; 20 equal
    // rows are written one by one, with their count left alone.
    if (count > kCrowd) {
      texts.front() += GString(" (") + GString::GStringFromLong(std::exchange(count, 0)) + GString("x)");
    }
    WriteLinkedRow(context, item, i, texts);
  }
}
