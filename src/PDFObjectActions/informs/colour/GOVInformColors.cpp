/*
 * Collects the color spaces of visited elements in one table and reports from it. InformElement
 * passes the spaces of an element to FindOrAddColorSpace, which notes the page and hands back
 * those that are new, and just these make a finding; InformEndVisitDocument then files one entry
 * for each row of the table. The table exists from BeginRun to EndRun, so visits have to lie
 * between the two. InterpretRecord stands apart: it turns entries of old reports into the
 * interpreter's lines through OldColorEntry and doesn't touch the table.
 */
#include "PDFObjectActions/informs/colour/GOVInformColors.h"

#include <span>

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "ReportDatabaseLayer/records/GrCategory.h"
#include "ReportDatabaseLayer/records/GrRecordConfiguration.h"
#include "ReportDatabaseLayer/records/GrWarningLevel.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"
#include "ReportDatabaseLayer/values/GrValueSupport.h"
#include "ReportDatabaseLayer/values/GrValueTable.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"
#include "ReportDatabaseLayer/version1/GOTaggedSource.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

const GText kColorInfoName{400205, "Gather color information"};
const GText kNoColorsFound{4309871, "No colors"};
const GText kSpaceFound{4309907, "%ColorSpace%"};
const GText kSpacePages{4309917, "%ColorSpace% %ColorSpacePageRange%"};
const GText kColorTrouble{4309914, "%ColorErrorMessage%"};

// Old reports.

enum OldSpaceKind : std::int32_t {
  // These numbers are stored in old reports, so neither they nor their order may change; they run
  // on to 11 for kOldPattern. Kinds 1 to 3 are Gray, RGB and CMYK in the list of names, and need
  // no constant because they have no details to add.
  kOldCalGray = 4,
  kOldCalRGB,
  kOldLab,
  kOldICCBased,
  kOldSpotColor,
  kOldDeviceN,
  kOldIndexed,
  kOldPattern,
};

// The names of the kinds follow the label, in the order of their numbers; so do those of the pattern types.
const GText kSpaceLabel{304005, "Color Space"};
const GText kOldSpaceNames[] = {{304006, "Gray"},    {304007, "RGB"},     {304008, "CMYK"},      {304009, "CalGray"},
                                {304010, "CalRGB"},  {304011, "Lab"},     {304012, "ICC based"}, {304013, "Spot Color"},
                                {304014, "DeviceN"}, {304015, "Indexed"}, {304016, "Pattern"}};
const GText kPatternTypeLabel{304028, "Pattern Type"};
const GText kOldPatternTypes[] = {{304029, "Uncolored Tile"}, {304030, "Colored Tile"}, {304031, "Smooth Shading"}};
const GText kOldNChannel{309309, "NChannel"};
const GText kWhitePointLabel{304017, "White Point"};
const GText kBlackPointLabel{304018, "Black Point"};
const GText kGammaLabel{304019, "Gamma"};
const GText kMatrixLabel{304020, "Matrix"};
const GText kRangeLabel{304021, "Range"};
const GText kProfileNameLabel{304022, "ICC Name"};
const GText kProfileSpaceLabel{304023, "ICC Space"};
const GText kSpotNameLabel{304024, "Name"};
const GText kAlternateLabel{304025, "Alternate Space"};
const GText kInksLabel{304026, "CMYK values"};
const GText kBaseLabel{304027, "Base Space"};
const GText kNoLabel{304032, ""};
const GText kSeparationsLabel{304033, "Separations"};
const GText kSeparationNamesLabel{304034, "Separation Names"};
const GText kNoneChannelsLabel{304035, "None Channels"};

// One entry of an old report as the lines of a colour space.
class OldColorEntry {
 public:
  // Takes the interpreter that is current now, so there has to be one, and keeps only a reference
  // to the entry.
  explicit OldColorEntry(GOVOldEntry& entry) : entry_(entry), out_(*GODBInterpreter::Current()) {}

  void Interpret() {
    const std::int32_t kind = entry_.GetInteger(kKindTag, 0);
    // An NChannel space is stored as DeviceN with a flag, so its title can't come from the kind
    // alone. The details have to be added between BeginColorEntry and EndColorEntry.
    out_.BeginColorEntry(kSpaceLabel,
                         kind == kOldDeviceN && IsNChannel() ? kOldNChannel.GetNumber() : NameOfSpace(kKindTag),
                         entry_.GetPlace());
    if (kind >= kOldCalGray && kind <= kOldLab) AddCalibrated(kind);
    if (kind == kOldICCBased) AddProfile();
    if (kind == kOldSpotColor) AddSpotColor();
    if (kind == kOldDeviceN) AddColorants();
    if (kind == kOldIndexed) AddPalette();
    if (kind == kOldPattern) AddPattern();
    out_.EndColorEntry();
  }

 private:
  // What the four details are depends on the kind.
  enum Tag : std::int32_t {
    // The tags are fixed by the stored entries. The same one is read in different ways: 17 holds
    // the white point of a CalRGB space, the name of a spot color, and the number of the base
    // space for an indexed one.
    kKindTag = 15,
    kFirst = 17,
    kSecond = 20,
    kThird = 23,
    kFourth = 24,
    kSeverityTag = 26,
    kMessageTag = 27,
    kNChannelTag = 31
  };
  static constexpr std::int32_t kDecimals = 2;

  bool IsNChannel() const { return entry_.GetBool(kNChannelTag); }
  std::int32_t NameAfter(const GText& label, std::span<const GText> names, Tag tag) const {
    const std::int32_t number = entry_.GetInteger(tag, 0);
    // Numbers count from 1, so 4 picks names[3], which is CalGray. The default 0 and numbers
    // beyond the list fall back to the label, which keeps a damaged entry from reading outside it.
    return number >= 1 && number <= std::ssize(names) ? names[number - 1] : label;
  }
  std::int32_t NameOfSpace(Tag tag) const { return NameAfter(kSpaceLabel, kOldSpaceNames, tag); }
  void AddCount(const GText& label, std::int32_t count) { out_.AddColorText(label, GString::GStringFromLong(count)); }
  void AddNumbers(const GText& label, Tag tag) {
    GTable<double> numbers;
    GOGetTaggedDoubleArray(entry_.GetData(), tag, numbers);
    out_.AddColorNumbers(label, numbers, kDecimals);
  }

  void AddCalibrated(std::int32_t kind) {
    AddNumbers(kWhitePointLabel, kFirst);
    AddNumbers(kBlackPointLabel, kSecond);
    // Gray has a single gamma, stored as a plain number, while that of CalRGB is an array. For Lab
    // the same tag holds the range, and only CalRGB has a matrix.
    if (kind == kOldCalGray) return out_.AddColorNumber(kGammaLabel, entry_.GetDouble(kThird), kDecimals);
    AddNumbers(kind == kOldLab ? kRangeLabel : kGammaLabel, kThird);
    if (kind == kOldCalRGB) AddNumbers(kMatrixLabel, kFourth);
  }

  void AddProfile() {
    constexpr std::int32_t kWasWarning = 2, kWasError = 3;
    AddNumbers(kRangeLabel, kFirst);
    // An entry without this flag counts as one with a usable profile. If the flag is false, the
    // name and space are left out and the stored message is logged instead, provided its severity
    // was a warning or an error.
    if (entry_.GetBool(kFourth, true)) {
      out_.AddColorText(kProfileNameLabel, entry_.GetSystemText(kSecond));
      out_.AddColorItem(kProfileSpaceLabel, NameOfSpace(kThird));
    } else if (const std::int32_t severity = entry_.GetInteger(kSeverityTag);
               severity == kWasWarning || severity == kWasError) {
      out_.LogMessage5(severity == kWasWarning ? GODBKind::kWarning : GODBKind::kError,
                       entry_.GetInteger(kMessageTag, 0), 1, entry_.GetPlace(), GODBCountMode::kAddCount);
    }
  }

  void AddSpotColor() {
    out_.AddColorText(kSpotNameLabel, entry_.GetSystemText(kFirst));
    out_.AddColorItem(kAlternateLabel, NameOfSpace(kSecond));
    // The CMYK values are optional, so their line appears only if the entry has them.
    if (entry_.Has(kThird)) AddNumbers(kInksLabel, kThird);
  }

  void AddColorants() {
    GTable<GBuffer> names, printing;
    GOGetTaggedStringList(entry_.GetData(), kFirst, names);
    // None colorants print nothing, so they are counted apart: Cyan, None and Gold give 2
    // separations with their names, and 1 None channel at the end.
    for (const GBuffer& name : names) {
      if (GOColorantKind(name) != kGONoneColorant) printing.Append(name);
    }
    AddCount(kSeparationsLabel, printing.GetCount());
    // The first name carries the label, and those after it an empty one, so that they read as one
    // list.
    for (std::int32_t i = 0; i < printing.GetCount(); ++i)
      out_.AddColorText(i == 0 ? kSeparationNamesLabel : kNoLabel, GString(printing[i].CStr()));
    out_.AddColorItem(kAlternateLabel, NameOfSpace(kSecond));
    if (names.GetCount() > printing.GetCount()) AddCount(kNoneChannelsLabel, names.GetCount() - printing.GetCount());
  }

  void AddPalette() {
    // The flag describes the base here, not the entry itself, whose title comes from its kind.
    out_.AddColorItem(kBaseLabel, IsNChannel() ? kOldNChannel.GetNumber() : NameOfSpace(kFirst));
    AddCount(kRangeLabel, entry_.GetInteger(kSecond, 0));
  }

  void AddPattern() {
    constexpr std::int32_t kColoredTile = 2;
    out_.AddColorItem(kPatternTypeLabel, NameAfter(kPatternTypeLabel, kOldPatternTypes, kFirst));
    // A colored tile brings its own colors and so has no base space to show; types 1 and 3 get
    // that line.
    if (entry_.GetInteger(kFirst) != kColoredTile) out_.AddColorItem(kBaseLabel, NameOfSpace(kSecond));
  }

  GOVOldEntry& entry_;
  GODBInterpreter& out_;
};

GOVValue ValueOfNewSpaces(const std::vector<GOColorSpaceRef>& spaces) {
  // A single space goes in as it is, several as a table in the order in which they were met. The
  // caller has already left if there are none.
  if (spaces.size() == 1) return std::make_unique<GrValueColorSpace>(*spaces[0]);
  auto table = std::make_unique<GrValueTable>();
  for (const GOColorSpaceRef& space : spaces) table->Append(std::make_unique<GrValueColorSpace>(*space));
  return table;
}

}  // namespace

// Content of soft masks is excluded, so a space that is used nowhere else isn't listed.
GOVInformColors::GOVInformColors()
    : GOVClass({.id = 1207,
                .name = kColorInfoName,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares,
                .category = GrCategory::kColorInfo}) {}

const GText& GOVInformColors::GetNothingFoundMessage() const { return kNoColorsFound; }

void GOVInformColors::CreateMessages() { Message(kSpaceFound); }

void GOVInformColors::FindOrAddColorSpace(const GOColorSpaceRef& space, std::vector<GOColorSpaceRef>& firstMet) {
  ColorSpaceTable& table = **table_;
  const std::size_t index = table.spaces.FindOrAdd(space);
  // The spaces and their page sets are parallel lists, so an index just past the last set means
  // that the space is new. Its set has to be added at once to keep them in step.
  if (index == table.pages.size()) {
    table.pages.emplace_back();
    firstMet.push_back(space);
  }
  const GOPage* const page = GOContextStack::GetCurrentPage();
  // Page numbers are stored from 1, so index 2 becomes 3. If an indexed space was already noted on
  // page 3, its base was too, and the search can stop. Without a current page no number is noted,
  // but the bases are still looked up.
  if (page && table.pages[index].AddValue(page->GetPageIndex() + 1) == 0) return;  // and so are its bases
  // The base of a tiling pattern is not followed from here.
  if (space->GetFamily() == GOColorSpaceResource::kTilingPattern) return;
  // A space may give itself as its base, and the comparison keeps that from recursing without end.
  if (const GOColorSpaceRef base = space->GetBaseSpace(); base && base != space) FindOrAddColorSpace(base, firstMet);
}

void GOVInformColors::InformElement(GOElement& element) {
  std::vector<GOColorSpaceRef> firstMet;
  GOVPaints(element).ForEachSpace(
      [&](GOColorSpaceResource& space) { FindOrAddColorSpace(GOColorSpaceRef(&space), firstMet); });
  // Spaces met before have had their page noted by now and need no further finding.
  if (firstMet.empty()) return;
  MarkFound();
  for (const GOColorSpaceRef& space : firstMet) {
    GString description;
    // Only new ICC spaces are described, so a profile that fails is reported once and not for each
    // object that uses it. The reason is read from the message list right after the failed call,
    // before another can add to it.
    if (space->GetFamily() != GOColorSpaceResource::kICCBased || GOICCBasedDescription(*space, description)) continue;
    if (const auto& trouble = GOColorMessageList::Instance().GetLast()) {
      Failure(kColorTrouble)
          .Value("ColorErrorMessage", std::make_unique<GrValueStringID>(trouble->GetNumber()))
          .ObjectInfo();
    }
  }
  // Separate, since all that lies in a pattern or a glyph counts as the object that uses it.
  SeparateFinding(kSpaceFound).Value("ColorSpace", ValueOfNewSpaces(firstMet)).ObjectInfo();
}

void GOVInformColors::InformEndVisitDocument(GODocument&) {
  const ColorSpaceTable& table = **table_;
  // Nothing is filed when no space was met or the check is set to ignore.
  if (table.pages.empty() || GetMode() == GrWarningLevel::kIgnore) return;
  GrRecordConfiguration* const record = CreateRecord(GetMode(), GrCategory::kColorPageRanges);
  if (!record) return;
  SetRecordMessage(record, kSpacePages);
  for (std::size_t i = 0; i < table.pages.size(); ++i) {
    GString pages;
    // Runs of pages are joined, so 1, 2, 3 and 5 become 1-3,5.
    table.pages[i].ToString(pages, 0, GString(","), GString("-"));
    // The index fits both lists, since FindOrAddColorSpace adds to them together.
    File(GOVMessage(record), true)
        .Value("ColorSpace", std::make_unique<GrValueColorSpace>(*table.spaces.GetColorSpaces()[i]))
        .Value("ColorSpacePageRange", pages)
        .ObjectInfo();
  }
}

bool GOVInformColors::InterpretRecord(GrReportDataV1& data) {
  // Each entry gets an OldColorEntry that lives just for this call, so its reference to the entry
  // can't outlast it.
  GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) { OldColorEntry(entry).Interpret(); });
  return true;
}

const GOVRegistration<GOVInformColors> kRegisterInformColors;
