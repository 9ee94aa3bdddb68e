/*
 * Describes library colours, reduces them to process components and keeps a library of CMYK
 * colours as text. That text is nested: each colour becomes a dictionary text, these become the
 * quoted lines of a table, and the table is one value in the dictionary text of the library.
 * ReadFrom unpacks the layers in the opposite order to WriteTo. Lookups by name walk colors_ from
 * the start and take the first match.
 */
#include "PDFObjectActions/support/colour/GOVColorLibrary.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GText2BinStream.h"
#include "BasicFrameworkCoreLayer/text/GDictText.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectToolsLayer/colour/GOColorPatchContents.h"

namespace {

using LibraryFamily = GOColorSpaceResource;
using TextEntries = GDict<GString, GString>;

const GText kDefaultLibraryName{494051, "CMYK Color Library"};
const GText kColoredTileText{410721, "Colored Tile"};
const GText kUncoloredTileText{410720, "Uncolored Tile"};
const GText kPatternFamilyText{410710, "Pattern"};
// Both tiling families share one text, and DescribeLibrarySpace tells them apart by what it
// appends. A family that is not listed has an empty description.
const std::pair<LibraryFamily::ColorSpaceType, GText> kLibraryFamilyTexts[] = {
    {LibraryFamily::kDeviceGray, {410700, "Gray"}},
    {LibraryFamily::kDeviceRGB, {410701, "RGB"}},
    {LibraryFamily::kDeviceCMYK, {410702, "CMYK"}},
    {LibraryFamily::kCalGray, {410703, "Calibrated Gray"}},
    {LibraryFamily::kCalRGB, {410704, "Calibrated RGB"}},
    {LibraryFamily::kLab, {410705, "Lab"}},
    {LibraryFamily::kICCBased, {410706, "ICC Profile"}},
    {LibraryFamily::kSeparation, {410707, "Spot Color"}},
    {LibraryFamily::kDeviceN, {410708, "Multiple Spot Colors"}},
    {LibraryFamily::kIndexed, {410709, "Indexed Color"}},
    {LibraryFamily::kShadingPattern, {410722, "Smooth Shading"}},
    {LibraryFamily::kTilingPattern, kPatternFamilyText},
    {LibraryFamily::kUncoloredTilingPattern, kPatternFamilyText},
};

// Writing and reading both go through this table, so a renamed key loses that ink in texts stored
// earlier.
constexpr std::pair<const char*, double GOVCMYKColorEntry::*> kInkKeys[] = {{"Cyan", &GOVCMYKColorEntry::cyan},
                                                                            {"Magenta", &GOVCMYKColorEntry::magenta},
                                                                            {"Yellow", &GOVCMYKColorEntry::yellow},
                                                                            {"Black", &GOVCMYKColorEntry::black}};

// Only Separation recurses, into its rendering space; DeviceN gives its own text and nothing about
// its alternate. A null space matches no row and so ends in the empty text.
GString DescribeLibrarySpace(const GOColorSpaceRef& space) {
  for (const auto& [family, text] : kLibraryFamilyTexts) {
    if (!space || family != space->GetFamily()) continue;
    const GString lead = text.ToString() + GString(": ");
    if (family == LibraryFamily::kSeparation) return lead + DescribeLibrarySpace(space->GetRenderingSpace());
    if (family == LibraryFamily::kTilingPattern) return lead + kColoredTileText.ToString();
    return family == LibraryFamily::kUncoloredTilingPattern ? lead + kUncoloredTileText.ToString() : text.ToString();
  }
  return {};
}

// Answers an empty colour when there is no value to convert. A tint transform is applied once and
// its alternate is final, while ICC and pattern colours go on until they reach such an end.
GOColor ToProcessColor(const GOColor& color) {
  if (!color.GetValue()) return {};
  const GOColorSpaceResource& space = *color.GetColorSpace();
  if (const auto* special = space.As<GOSpecialColorSpace>()) {
    GTable<double> tints, components;
    color.GetValue()->GetComponents(tints);
    if (special->GetTintTransform()) special->GetTintTransform()->Evaluate(tints, components);
    return {special->GetAlternateSpace(), components};
  }
  // The numbers are taken over unchanged and only the space is replaced by the alternate, which is
  // then resolved in its turn.
  if (const auto* icc = space.As<GOICCSpace>()) return ToProcessColor({icc->GetAlternateSpace(), color.View()});
  const std::unique_ptr<GOColor> next = color.CreateAlternateColor();
  if (!next || space.GetFamily() == LibraryFamily::kTilingBase) return {};
  // Outside patterns one step is enough, so a palette over a spot colour stops at the tint. A
  // pattern is followed further, and a spot colour beneath it still goes through its transform.
  return space.IsNonPattern() ? *next : ToProcessColor(*next);
}

template <class Write>
GBuffer WriteUTF8(Write write) {
  GBuffer bytes;
  GMemoryOutStream target(bytes);
  GText2BinStream writer(target, GUTF8Encoding::GetInstance());
  write(writer);
  return bytes;
}

GString TextOfEntries(const TextEntries& entries) {
  return GString::FromUTF8(WriteUTF8([&](GText2BinStream& writer) { GWriteDictText(entries, writer); }).View());
}

// The reverse of TextOfEntries. The outcome of the reading is not looked at, so malformed text
// yields whatever entries were stored by then, perhaps none.
TextEntries EntriesOfText(const GString& text) {
  GMemoryInStream source(GBuffer::FromStdString(text.ToUTF8()));
  GBin2TextStream reader(source, GUTF8Encoding::GetInstance());
  TextEntries entries;
  GReadDictText(entries, reader);
  return entries;
}

// The substitute serves only for a missing key; a value that is present but empty is returned
// empty.
GString ValueOfEntry(const TextEntries& entries, const char* key, const GString& absent = {}) {
  const GString* value = entries.Find(GString(key));
  return value ? *value : absent;
}

}  // namespace

GBuffer GOWriteTableText(const GTable<GString>& lines) {
  return WriteUTF8([&](GText2BinStream& writer) {
    writer.WriteCText("#BEGINTABLE");
    writer.WriteLineEnd();
    // Quoting keeps a text that happens to read like a marker from being taken for one.
    for (const GString& line : lines) {
      writer.WriteQuotedString(line);
      writer.WriteLineEnd();
    }
    writer.WriteCText("#ENDTABLE");
    writer.WriteLineEnd();
  });
}

GTable<GString> GOReadTableText(const GBuffer& text) {
  GMemoryInStream source(text);
  GBin2TextStream reader(source, GUTF8Encoding::GetInstance());
  GTable<GString> lines;
  GString line;
  // Without the opening marker as its first line a text counts as no table, and the result is
  // empty.
  if (!reader.ReadLine(line) || line != GString("#BEGINTABLE")) return lines;
  // ReadLine only clears the rest of the line behind the closing quote; what it puts into `line`
  // is overwritten by the next quoted string. The loop ends at the first thing that is not quoted,
  // so the end marker is not required and a table cut short keeps the texts before the cut.
  for (; reader.ReadQuotedString(line); reader.ReadLine(line)) lines.Append(line);
  return lines;
}

GString GOVLibraryColor::GetColorSpaceDescription() const { return DescribeLibrarySpace(color_.GetColorSpace()); }

GOColorValue::Kind GOVLibraryColor::GetProcessComponents(GTable<double>& components) const {
  const GOColor process = ToProcessColor(color_);
  if (!process.GetValue()) return GOColorValue::kIndexed;
  components.Clear();
  process.GetValue()->GetComponents(components);
  // Relies on the order of the enumerators: kinds beyond kIndexed are folded into it, while those
  // before it pass unchanged. The components are filled in either case.
  return std::min(process.GetValue()->GetKind(), GOColorValue::kIndexed);
}

// A colour without a space is not handed on, and the patch stays as it was constructed. The caller
// owns it.
std::unique_ptr<GOColorPatchContents> GOVLibraryColor::CreatePatch() const {
  auto patch = std::make_unique<GOColorPatchContents>();
  if (color_.HasColorSpace()) patch->SetColor(color_);
  return patch;
}

GOVCMYKColorLibrary::GOVCMYKColorLibrary() : name_(kDefaultLibraryName.ToString()) {}

GTable<GString> GOVCMYKColorLibrary::GetColorNames() const {
  GTable<GString> names;
  for (const GOVCMYKColorEntry& entry : colors_) names.Append(entry.name);
  return names;
}

GOVLibraryColor GOVCMYKColorLibrary::CreateColor(std::int32_t index) const {
  const GOVCMYKColorEntry& entry = colors_[index];
  return {entry.name, GOColor::CMYK(entry.cyan, entry.magenta, entry.yellow, entry.black)};
}

// The pointer leads into colors_, so it must not be kept across SetColor, which may append, or
// ReadFrom, which clears the table.
const GOVCMYKColorEntry* GOVCMYKColorLibrary::FindEntry(const GString& name) const {
  const GOVCMYKColorEntry* entry = std::ranges::find(colors_, name, &GOVCMYKColorEntry::name);
  return entry != colors_.end() ? entry : nullptr;
}

GOVLibraryColor GOVCMYKColorLibrary::FindColor(const GString& name) const {
  const GOVCMYKColorEntry* entry = FindEntry(name);
  return entry ? CreateColor(static_cast<std::int32_t>(entry - colors_.begin())) : GOVLibraryColor();
}

bool GOVCMYKColorLibrary::SetColor(const GBuffer& name, double cyan, double magenta, double yellow, double black) {
  const GOVCMYKColorEntry color{GString::FromUTF8(name.View()), cyan, magenta, yellow, black};
  GOVCMYKColorEntry* const entry = std::ranges::find(colors_, color.name, &GOVCMYKColorEntry::name);
  // Settled before the append, which may move the table and leave `entry` stale. Where a name
  // repeats only its first entry is replaced, the same one that FindEntry gives.
  const bool isNew = entry == colors_.end();
  isNew ? colors_.Append(color) : * entry = color;
  return isNew;
}

// The inner texts are finished first, because each layer is stored as a plain string in the next.
// A library without colours still writes a table, with nothing between its markers.
GString GOVCMYKColorLibrary::WriteTo() const {
  GTable<GString> lines;
  for (const GOVCMYKColorEntry& color : colors_) {
    TextEntries entries;
    entries.Put(GString("Name"), color.name);
    for (const auto& [key, ink] : kInkKeys) entries.Put(GString(key), GString(GBuffer::FromDouble(color.*ink).CStr()));
    lines.Append(TextOfEntries(entries));
  }
  TextEntries entries;
  entries.Put(GString("LibraryName"), name_);
  entries.Put(GString("LibraryData"), GString::FromUTF8(GOWriteTableText(lines).View()));
  return TextOfEntries(entries);
}

void GOVCMYKColorLibrary::ReadFrom(const GString& text) {
  // Parsed in full before any member changes; after that the old name and colours are replaced,
  // not merged.
  const TextEntries library = EntriesOfText(text);
  name_ = ValueOfEntry(library, "LibraryName", kDefaultLibraryName.ToString());
  colors_.Clear();
  for (const GString& line : GOReadTableText(GBuffer::FromStdString(ValueOfEntry(library, "LibraryData").ToUTF8()))) {
    const TextEntries entries = EntriesOfText(line);
    // Each line makes a colour, even one without a name, which IsValid then rejects in the colour
    // made from it. The reference holds only until the next append, so the inks are filled in
    // within the same turn.
    GOVCMYKColorEntry& color = colors_.Append({ValueOfEntry(entries, "Name")});
    for (const auto& [key, ink] : kInkKeys) color.*ink = ValueOfEntry(entries, key).ToDouble();
  }
}
