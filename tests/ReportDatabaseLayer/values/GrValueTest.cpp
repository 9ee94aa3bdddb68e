/*
 * Tests the values that findings carry: how they are read from PDF objects, turned into text,
 * compared, hashed, grouped and written back. Most tests are tables of cases that put a stored
 * form next to the text or equality expected of it. Values pass through a clone or a trip into the
 * document and back, since a report that is saved and opened again must read the same. The last
 * tests put the values to use in a message line and in the facts about a document.
 */
#include <set>

#include "BasicFrameworkCoreLayer/preferences/GPrefFileModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GUnits.h"
#include "ReportDatabaseLayer/values/GrContextParser.h"
#include "ReportDatabaseLayer/values/GrValueFileInfo.h"
#include "ReportDatabaseLayer/values/GrValueGeometry.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "ReportDatabaseLayer/values/GrValueSupport.h"
#include "tests/ReportDatabaseLayer/FindingsTest.h"

namespace {

using GrValueSupport::Style;

// The expected lengths rest on millimetres as the preferred unit, so 72 points read as 25.4 mm.
// The preferences live in memory and end with each test.
class Values : public FindingsTest {
 protected:
  Values() {
    GPrefRegistry::Register(kPrefLibraryModule, std::make_unique<GPrefMemoryModule>());
    GUnits::SetPreferred(GUnits::FromName(GString("mm")));
  }
  ~Values() override { GPrefRegistry::Stop(); }
  // An array around the text lets a bare number or name be parsed like a dictionary. Each call
  // loads another document, so finish with one object before parsing the next.
  GAObject Parse(const std::string& text) {
    Load("", "", "10 0 obj [" + text + "] endobj " + FormObject(11, ""));
    return GAArray::FromObject(Doc().GetObject(10)).GetAt(0);
  }
  static std::string Table(const std::string& values) { return "<< /Type /Table /Values [" + values + "] >>"; }
  static std::string Length(const std::string& value) { return "<< /Type /WithUnit /Value " + value + " >>"; }
};

TEST_F(Values, ReadAsTextAndSurviveStoring) {
  const std::string ink = "<< /Type /InkCoverage /Area 5184 /Names [(Gold)] /Levels [0 9] >>";
  // A few cases need arithmetic or a rule. 34.97956 points / 72 * 25.4 give 12.34 mm, and an area
  // of 5184 = 72 * 72 square points is one square inch, 645.16 sq mm. A rectangle is sorted into
  // its low and high corner. A known StringID wins over the text stored beside it, and that text
  // serves where the number is unknown. Nested tables are flattened, with nulls and empty tables
  // left out.
  const std::pair<std::string, std::string> cases[] = {
      {"3.0", "3"},
      {"-2.5", "-2.5"},
      {"true", "true"},
      {"<feff00e4>", "ä"},
      {"/Gold", "Gold"},
      {"[1]", ""},
      {"<< /Type /Number >>", ""},
      {"<< /Type /StringID /StringID 5201010 /enUS (stale) >>", "yes"},
      {"<< /Type /StringID /StringID 9900098 /enUS (carried) >>", "carried"},
      {"<< /Type /Rect /Coordinates [10 20 5 8] >>", "(5, 8, 10, 20)"},
      {"<< /Type /ObjInfo /BBox [0 0 595 842] >>", "0 0 595 842"},
      {"<< /Type /Comparator /Comparator /!= >>", "not equal to"},
      {"<< /Type /Comparator /Comparator /other >>", ""},
      {"<< /Type /FileInfo /DIPath (Disk:jobs:a.pdf) /HasThumbnails (true) /Trapped /True /Major 1 >>", "a.pdf"},
      {"<< /Type /ViewingMode /ViewingMode 11 0 R >>", ""},
      {"<< /Type /ColorSpace /ColorSpace /DeviceRGB /Name << /StringID 5201032 /enUS () >> >>",
       "Device RGB color space"},
      {"<< /Type /ColorSpace /ColorSpace 7 /Name << /StringID 5201036 /enUS () >> >>", "Lab color space"},
      {Length("72"), "25.4 mm"},
      {Length("34.97956"), "12.34 mm"},
      {Length("<< /Type /Size /Coordinates [72 144] >>"), "(25.4, 50.8) mm"},
      {Table(Length("72") + Length("0")), "25.4 mm, 0 mm"},
      {Length(Table("72 0")), "25.4, 0 mm"},
      {Table(Table("1 2") + " 3"), "1, 2, 3"},
      {Table("(abc) " + Table("") + " null 4"), "abc, 4"},
      {Table("1 " + ink + " 2"), "1, Area=645.16 sq mm; Gold=0 sq mm, 2"},
      {"<< /Type /ReportItemString /Context << /StringID 9900002 >> /VariableGroups << /Color << /Type /GroupOne "
       "/Value /red >>"
       " /Width << /Type /GroupRange /LowestValue 1 /HighestValue 2 >> >> >>",
       "Line of 1...2 in red is over "},
  };
  for (const auto& [stored, text] : cases) {
    const auto value = GrValue::CreateFromObject(Parse(stored));
    EXPECT_EQ(GrValueSupport::ValueToText(*value).ToUTF8(), text) << stored;
    // Cloning, writing and reading are chained, so a field forgotten in any of the three shows up
    // as a difference.
    const auto again = GrValue::CreateFromObject(value->Clone()->WriteTo(Doc()));
    EXPECT_TRUE(again->Equals(*value)) << stored;
    EXPECT_EQ(GrValueSupport::ValueToText(*again).ToUTF8(), text) << stored;
    EXPECT_TRUE(value->Clone()->IsEqual(*value) && value->Clone()->Hash() == value->Hash()) << stored;
    // None of the cases holds 99, so a comparison that accepts everything fails here.
    EXPECT_FALSE(value->IsEqual(GrValueNumber(99))) << stored;
  }
}

// Also what two ways of reckoning leave in the last bits, and copies of one profile.
TEST_F(Values, AreOneWhenTheyReadAlikeAndAreStoredAlike) {
  // The profile is given as an object number, so two spaces can have different references and yet
  // the same bytes behind them.
  const auto space = [](int profile) {
    return "<< /Type /ColorSpace /ColorSpace [/ICCBased " + std::to_string(profile) +
           " 0 R] /Name << /StringID 5201037 /enUS () >> >>";
  };
  const auto spot = [](const std::string& name) {
    return "<< /Type /ColorSpace /ColorSpace [/Separation /" + name +
           " /DeviceGray << /FunctionType 2 /Domain [0 1] /N 1 >>] /Name << /StringID 5201038 /enUS () >> >>";
  };
  const auto gradient = [](const std::string& x, const std::string& gray = "0") {
    return "<< /Type /ColorSpace /ColorSpace << /PatternType 2 /Shading << /ShadingType 2 /ColorSpace /DeviceGray "
           "/Function << /FunctionType 3 /Functions [<< /FunctionType 2 /C0 [" +
           gray + "] >>] >> /Coords [" + x + " 0 9 9] >> >> /Name << /StringID 5201043 /enUS () >> >>";
  };
  // The patterns are alike except for what they paint (23 and 24) or for their resources (24 and
  // 25).
  const auto tiles = [](int pattern) {
    return "<< /Type /ColorSpace /ColorSpace " + std::to_string(pattern) +
           " 0 R /Name << /StringID 5201040 /enUS () >> >>";
  };
  const std::string cell = "/PatternType 1 /PaintType 1 /BBox [0 0 9 9] /Resources ";
  // Positions in the array, used as indices below: 0 to 2 profiles, 3 and 4 spot colours, 5 to 8
  // gradients, 9 to 11 tiling patterns.
  Load("", "",
       "10 0 obj [" + space(20) + space(21) + space(22) + spot("Gold") + spot("Silver") + gradient("3") +
           gradient("3.00001") + gradient("4") + gradient("3", "1") + tiles(23) + tiles(24) + tiles(25) + "] endobj " +
           StreamObject(23, cell + "<<>>", "1 g 0 0 9 9 re f") + StreamObject(24, cell + "<<>>", "0 g 0 0 9 9 re f") +
           StreamObject(25, cell + "<< /XObject << /X 26 0 R >> >>", "0 g 0 0 9 9 re f") +
           StreamObject(26, "/Subtype /Image", "x") + StreamObject(20, "/N 3", "one") +
           StreamObject(21, "/N 3", "one") + StreamObject(22, "/N 3", "two"));
  // Differences from reckoning must vanish and real ones must stay: 595.27559055 and 595.27559 are
  // one, 612 and 612.00001 are two. 612.000005 lies in the middle of a step of five decimals,
  // where a difference of 1e-12 can decide which way plain rounding goes.
  const std::tuple<double, double, bool> numbers[] = {
      {612, 612 + 1e-13, true},   {595.27559055, 595.27559, true}, {612.000005, 612.000005 - 1e-12, true},
      {0.07, 0.07 - 1e-17, true}, {0.0123, 0.0122999, true},       {-612, -612 - 1e-13, true},
      {612, 612.00001, false},    {0.00001, 0.00002, false},       {0, 0.000001, false},
  };
  for (const auto& [a, b, same] : numbers) {
    const std::pair<std::unique_ptr<GrValue>, std::unique_ptr<GrValue>> pairs[] = {
        {std::make_unique<GrValueNumber>(a), std::make_unique<GrValueNumber>(b)},
        {std::make_unique<GrValueWithUnit>(a), std::make_unique<GrValueWithUnit>(b)},
        {std::make_unique<GrValueSize>(a, 1), std::make_unique<GrValueSize>(b, 1)},
        {std::make_unique<GrValueRect>(GRect{a, 0, 999, 1}), std::make_unique<GrValueRect>(GRect{b, 0, 999, 1})},
    };
    for (const auto& [first, second] : pairs) {
      EXPECT_EQ(first->Equals(*second), same) << a << " " << b;
      // Equal values must hash alike, or a hashed lookup would miss them. Unequal ones may
      // collide, so nothing is asked of their hashes here.
      EXPECT_TRUE(!same || first->Hash() == second->Hash()) << a << " " << b;
      const auto stored = GrValue::CreateFromObject(second->WriteTo(Doc()));
      // Storing must neither join two values nor split one: the stored second value relates to the
      // first just as the second did before.
      EXPECT_TRUE(stored->Equals(*second) && first->Equals(*stored) == same) << a << " " << b;
    }
  }
  const GAArray stored = GAArray::FromObject(Doc().GetObject(10));
  const auto first = GrValue::CreateFromObject(stored.GetAt(0)), copy = GrValue::CreateFromObject(stored.GetAt(1)),
             other = GrValue::CreateFromObject(stored.GetAt(2));
  // Objects 20 and 21 both hold "one", so the bytes of the profile count and not its object
  // number.
  EXPECT_TRUE(first->Equals(*copy) && first->Hash() == copy->Hash());
  EXPECT_FALSE(first->Equals(*other));
  // A report on thousands of profiles, palettes, spot colours or gradients can't compare each with each.
  EXPECT_NE(first->Hash(), other->Hash());
  const auto gold = GrValue::CreateFromObject(stored.GetAt(3)), silver = GrValue::CreateFromObject(stored.GetAt(4));
  EXPECT_NE(gold->Hash(), silver->Hash());
  const auto left = GrValue::CreateFromObject(stored.GetAt(5)), same = GrValue::CreateFromObject(stored.GetAt(6)),
             right = GrValue::CreateFromObject(stored.GetAt(7));
  // Here 3 and 3.00001 are one, while a plain number keeps 612 and 612.00001 apart: coordinates of
  // a gradient are compared more loosely.
  EXPECT_TRUE(left->Equals(*same) && left->Hash() == same->Hash());
  EXPECT_NE(left->Hash(), right->Hash());
  std::set<std::uint32_t> hashes;
  // The two gradients differ only in the grey value deep in their function, the tiles only in
  // content or resources, so the hash has to reach down to all of these.
  for (const int i : {5, 8, 9, 10, 11}) hashes.insert(GrValue::CreateFromObject(stored.GetAt(i))->Hash());
  EXPECT_EQ(hashes.size(), 5u);
}

TEST_F(Values, Styles) {
  const std::string size = "<< /Type /Size /Coordinates [210 297.456] >>";
  // The last argument below allows two decimals, so 297.456 becomes 297.46. The style shapes the
  // outer table, while a table inside it keeps its commas. Dimensions need two numbers, so a
  // single 5 yields no text.
  const std::tuple<std::string, Style, std::string> cases[] = {
      {Table("1 null " + Table("2 3")), Style::kBlanks, "1 2, 3"},
      {size, Style::kCommas, "210, 297.46"},
      {"5", Style::kBrackets, "[5]"},
      {Table("1 2 3 4"), Style::kPairs, "[(1, 2) (3, 4)]"},
      {size, Style::kDimensions, "210x297.46"},
      {"5", Style::kDimensions, ""},
  };
  for (const auto& [stored, style, text] : cases) {
    EXPECT_EQ(GrValueSupport::ValueToStyledText(*GrValue::CreateFromObject(Parse(stored)), style, 2).ToUTF8(), text);
  }
}

TEST_F(Values, Groups) {
  std::vector<std::int32_t> oddPages;
  for (int page = 0; page < 41; page += 2) oddPages.push_back(page);
  // Pages are stored from 0 and shown from 1, so 0, 1, 2, 4 read "1-3,5". An instance on page -1
  // is counted but names no page. A table counts once for each of its entries, and 21 scattered
  // pages are shortened to their first and last. Ranges take the extremes, and kAll sorts and
  // drops doubles and empty strings.
  const std::tuple<GrGroupKind, std::string, std::vector<std::int32_t>, std::string> cases[] = {
      {GrGroupKind::kInstances, "0", {0, 1, 2, 4}, "(4x on pages 1-3,5)"},
      {GrGroupKind::kInstances, "0", {6, -1, 6}, "(3x on page 7)"},
      {GrGroupKind::kInstances, "0", oddPages, "(21x on pages 1...41)"},
      {GrGroupKind::kInstances, Table("1 2 3"), {-1}, "(3x)"},
      {GrGroupKind::kInstances, "0", {-1}, ""},
      {GrGroupKind::kRange, Table("5 3 4"), {0}, "3...5"},
      {GrGroupKind::kRange, "5", {0, 0}, "5"},
      {GrGroupKind::kAll, Table("(b) () (a) (b)"), {0}, "a, b"},
      {GrGroupKind::kAll, "0", {}, "<MISSING VALUE!!>"},
      {GrGroupKind::kOne, Table("2 1"), {0}, "2, 1"},
  };
  for (const auto& [kind, stored, pages, text] : cases) {
    const auto group = GrValueGroup::Create(kind);
    const auto value = GrValue::CreateFromObject(Parse(stored));
    // With an empty list of pages the group never gets a value, which is the case that yields the
    // missing-value text.
    for (const std::int32_t page : pages) group->SetInstance(*value, page);
    EXPECT_EQ(group->GetText().ToUTF8(), text);
    EXPECT_EQ(GrValueGroup::CreateFromObject(group->Clone()->WriteTo(Doc()))->GetText().ToUTF8(), text);
  }
}

TEST(ContextParser, CutsMessages) {
  // A key runs from "%" to the first character that can't be part of a name, and a "%" right
  // behind it is swallowed. Hence "%Name" at the end works without a closing sign, and "5 % of"
  // loses its sign but keeps both blanks. "%%" outside a key is a plain percent sign. Brackets
  // with three dots ask for a range, others for all values, and a bracket that never closes drops
  // the rest.
  const std::pair<const char*, const char*> cases[] = {
      {"Größe %A% is %[]B_1%%[...]C% pt", "Größe {one A} is {all B_1}{range C} pt"},
      {"ends in %%EOF %%", "ends in %EOF %"},
      {"5 % of %Name", "5  of {one Name}"},
      {"%[]% and %[12]N x", " and {all N} x"},
      {"cut %[.", "cut "},
  };
  for (const auto& [message, expected] : cases) {
    std::string pieces;
    GrContextParser::Parse(
        GString::FromUTF8(message),
        [&](const GInternedName& key, GrGroupKind kind) {
          pieces += kind == GrGroupKind::kOne ? "{one " : kind == GrGroupKind::kAll ? "{all " : "{range ";
          pieces += std::string(key.View()) + "}";
        },
        [&](const GString& text) { pieces += text.ToUTF8(); });
    EXPECT_EQ(pieces, expected);
  }
}

TEST_F(Values, AnItemStringCarriesItsLine) {
  GrRecordStore store;
  GrReportItem item(GrCreateRecord(store, GrWarningLevel::kCaution, GrCategory::kCheck, 1, kWideLineMessage));
  // The larger width comes first, so "2...4" can't come out right by mere order of arrival.
  for (const double width : {4, 2}) {
    GrRecordEntry entry{GrDocumentID()};
    for (const GInternedName& key : {"Width"_name, "Instances"_name}) entry.SetValue(key, GrValueNumber(width));
    entry.SetValue("Color"_name, GrValueString(GString("red")));
    EXPECT_TRUE(item.AddInstance(entry, 0));
    entry.SetValue("Color"_name, GrValueString(GString("blue")));
    // A line holds one colour. Once red is in, blue is turned away and must leave no trace in the
    // widths or the count.
    EXPECT_FALSE(item.AddInstance(entry, 0));
  }
  GrReportItemString all;
  item.FillItemStringWithInstances(all);
  EXPECT_EQ(all.Format().ToUTF8(), "Line of 2...4 in red is over <MISSING VALUE!!>");
  // The stored numbers 4 and 2 don't matter here: each accepted entry counts as one instance.
  EXPECT_EQ(all.GetGroups().Find("Instances"_name)->GetText().ToUTF8(), "(2x on page 1)");
  std::int32_t width = 0;
  GString text;
  // Index 1 is the second accepted entry, the one of width 2. Asking for the number as a string
  // fails and isn't converted.
  EXPECT_TRUE(GrValueSupport::GetLong(item, 1, "Width"_name, width) && width == 2);
  EXPECT_FALSE(GrValueSupport::GetString(item, 1, "Width"_name, text));
}

TEST_F(Values, FileFactsGoOnBehindADamagedEntry) {
  // The damage is a number where a dictionary or stream belongs: the thumbnail, the job ticket
  // and, set below, the document information. Reading has to go on to the facts behind them.
  LoadPages({{""}, {"", "", "/Thumb 1"}, {"", "", "/HDAG_Tools << /TrapInfo <<>> >>"}}, "",
            "/JT 1 /ViewerPreferences << /Direction /R2L >>");
  Doc().GetTrailer().Put("Info"_name, GANumber(Doc(), 1));
  const GrFileFacts facts = GrValueFileInfo(*document_, GRangeSet()).GetFacts();
  EXPECT_TRUE(facts.hasJobTicket && !facts.leftToRight && facts.wasRepaired);
  EXPECT_EQ(facts.encryption, 1);
  EXPECT_EQ(facts.pageCount, 3);
  // An empty range set stands for the whole document, where one page of three has a thumbnail
  // entry.
  EXPECT_EQ(facts.thumbnails, GrFileFacts::kSomeThumbnails);
  // Page numbers in the set count from 0, so "2" is the third page, the one with trap information.
  // Within this choice it is on all pages.
  const GrValueFileInfo last(*document_, GRangeSet(GString("2")));
  EXPECT_EQ(last.GetFacts().trapInfo, GrFileFacts::kAllTrapInfo);
  EXPECT_TRUE(GrValue::CreateFromObject(last.WriteTo(Doc()))->IsEqual(last));
}

}  // namespace
