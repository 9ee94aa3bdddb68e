/*
 * Tests the reader of the older report format, which keeps its findings right in the PDF's
 * dictionaries under short base-62 keys. The tests load a small document with hand-written entries
 * and check what the database, its visitors and the helpers for tagged values make of them,
 * damaged entries included. Copying a report and storing file information go the other way and are
 * checked by reading back what was written.
 */
#include "PDFObjectLayer/images/GOOpiInfo.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "ReportDatabaseLayer/version1/GrReportDatabaseV1.h"
#include "ReportDatabaseLayer/version1/GrReportFileInfo.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

class OldReports : public ContentTest {
 protected:
  // The version source is shared by all instances of GrReportDataV1, so one left behind would
  // filter the entries of later tests.
  ~OldReports() override { GrReportDataV1::SetVersionSource(nullptr); }
  void LoadReport(const std::string& entries) {
    LoadPages({{""}}, "", "/NVRL:Norvane << /ReportDatabase << /2 /1 " + entries + " >> >>");
  }
  GADict Entry(const std::string& entries) {
    Load("", "", "10 0 obj << " + entries + " >> endobj");
    return GADict::FromObject(Doc().GetObject(10));
  }
};

TEST(TagKeys, AreBase62FromTheLowEnd) {
  // The digits run 0-9, A-Z, a-z with the lowest place first. 100000 = 56 + 0 * 62 + 26 * 62 * 62,
  // which gives "u", "0" and "Q".
  const std::pair<std::uint32_t, const char*> cases[] = {{0, "0"},   {29, "T"},     {61, "z"},
                                                         {62, "01"}, {3844, "001"}, {100000, "u0Q"}};
  for (const auto& [number, key] : cases) {
    EXPECT_EQ(GrTagKey(number).View(), key);
    EXPECT_EQ(GrDecodeTagNumber(GInternedName(key)), number);
  }
}

TEST_F(OldReports, ReadingNeverWrites) {
  Load("");
  const std::string before = ReadTestFile(document_->GetPathName());
  // The flag is compared with its value before reading and not with false, since loading alone may
  // have set it.
  const bool wasModified = Doc().IsModified();
  EXPECT_TRUE(GrReportDatabaseV1(Doc(), false).ListVisitorIDs().IsEmpty());
  EXPECT_FALSE(Doc().HasInfo() || Doc().GetRoot().Contains("NVRL:Norvane"_name));
  EXPECT_EQ(Doc().IsModified(), wasModified);
  EXPECT_EQ(ReadTestFile(document_->GetPathName()), before);
}

TEST_F(OldReports, VisitorsGetTheEntriesOfTheirVersion) {
  const std::string entries = "[<< /T [1] /8 10 >> 7 << /T [1 2] /8 20 >> << /8 30 >>]";
  // The keys F, Z, 01 and 11 are the numbers 15, 35, 62 and 63.
  LoadReport("/F " + entries + " /Z " + entries + " /01 " + entries + " /11 " + entries);
  GrReportDataV1::SetVersionSource([](std::int32_t id) {
    return id == 35 ? 2 : id == 62 ? std::optional(-1) : std::nullopt;
  });
  GrReportDatabaseV1 database(Doc(), false);
  EXPECT_EQ(database.ListVisitorIDs().GetCount(), 4);
  // The 7 is no dictionary and is passed over. 15 has no version and gets all three entries. 35
  // asks for version 2, which only the second entry lists; the one without /T doesn't count as a
  // match.
  const std::pair<std::int32_t, GTable<std::int32_t>> cases[] = {{15, {10, 20, 30}}, {35, {20}}, {62, {}}, {63, {}}};
  for (const auto& [id, expected] : cases) {
    GrReportDataV1 data(database, id);
    GTable<std::int32_t> counts;
    for (std::int32_t i = 0; i < data.CountEntries(id); ++i) {
      data.SelectEntry(id, i);
      // The -1 would stay in the table if an entry had no count.
      GOGetTaggedInteger(data, GrTag::kCount, counts.Append(-1));
    }
    EXPECT_EQ(counts, expected) << id;
  }
  // This count ignores the version: three dictionaries, of which visitor 35 is shown one.
  EXPECT_EQ(GrReportDataV1(database, 35).CountAllEntries(35), 3);
  EXPECT_EQ(GetThrownCode([&] { GrReportDataV1(database, 99); }), 1000000);
}

TEST_F(OldReports, FindingsAreCopiedIntoANewReport) {
  LoadReport("/Z [<< /8 3 >>]");
  const auto target = OpenPage("/MediaBox [0 0 9 9]");
  GrReportDatabaseV1(Doc(), false).CopyToDocument(target->GetGADocRef());
  // Only the saved copy is examined, so the findings can't depend on the document they came from.
  const GODocument saved(Save(*target));
  EXPECT_EQ(GrReportDatabaseV1(saved.GetGADocRefConst(), false).ListVisitorIDs(), GTable<std::int32_t>{35});
  EXPECT_EQ(saved.GetInfoEntry("Author"_name).ToUTF8(), "Norvane Software");
}

TEST_F(OldReports, TaggedValues) {
  const GADict entry = Entry("/1 -2.7 /2 /D /3 [1 2.9] /4 (x) /L [/0 1 3 10 -2 5]");
  GTable<std::int32_t> numbers{0};
  std::uint32_t code = 0;
  EXPECT_TRUE(GOGetTaggedInteger(entry, 1, numbers[0]) && GOGetTaggedIntegerArray(entry, 3, numbers));
  EXPECT_FALSE(GOGetTaggedInteger(entry, 9, numbers[0]) || GOIsTaggedInteger(entry, 1));
  // Fractions are cut toward zero, so -2.7 becomes -2 and 2.9 becomes 2. The array is appended and
  // leaves the first number in place.
  EXPECT_EQ(numbers, (GTable<std::int32_t>{-2, 1, 2}));
  EXPECT_TRUE(GOGetTaggedName(entry, 2, code) && code == GrTag::kWarningResult);
  EXPECT_EQ(GetThrownCode([&] { GOGetTaggedInteger(entry, 4, numbers[0]); }), 1000000);
  GRangeSet pages;
  EXPECT_TRUE(GOGetTaggedRangeSet(entry, 21, pages));
  // The numbers form pairs of start and count: 1 and 3 give 1-3, 10 and -2 run backwards to 9-10,
  // and the single 5 at the end is dropped.
  EXPECT_EQ(pages, GRangeSet(GString("1-3,9-10")));
}

TEST_F(OldReports, ALocationThatIsNoneGivesWayToTheOther) {
  // Pages are stored from 0, so 4 reads as 5. A fraction, a missing name or a short list makes /9
  // give way to /B, whose 7 reads as 8. With /2 in front there is no result, and /B isn't asked
  // either.
  const std::pair<std::string, int> cases[] = {{"[/1 4 0 0 0 1 2 3 4]", 5},
                                               {"[/1 4 1.5 0 0 1 2 3 4]", 8},
                                               {"[1 4 0 0 0 1 2 3 4]", 8},
                                               {"[/1 4]", 8},
                                               {"[/2 4 0 0 0 1 2 3 4]", 0}};
  for (const auto& [location, page] : cases) {
    GrReportField field;
    EXPECT_EQ(GOGetEntryLocation(Entry("/9 " + location + " /B [/1 7 0 0 0 1 2 3 4]"), field), page != 0);
    EXPECT_EQ(field.GetPlace().page, page) << location;
  }
}

TEST_F(OldReports, OpiEntries) {
  GOOpiInfo info;
  // The list has no keys, only positions. Checking values from its middle and its end shows that
  // none of the fields before them was skipped or read twice.
  EXPECT_TRUE(GOGetTaggedOPIInfo(
      Entry("/F [/3 3 [1 2 3 4] [0 0 0 0] [0 0 0 1] (Gold) 1 .5 () 4 8 true [1 2 3 4 5 6 7 8] [72 72] [9 9] 1 (a) "
            "[1 1] [0 0 1 1] [5 6] 2 1 (main) false (b) true]"),
      15, info));
  EXPECT_TRUE(info.kind == GOOpiInfo::kBothVersions && info.bitsPerSample == 8 && info.position[7] == 8 && info.isAPR);
  EXPECT_EQ(info.filePath20.View(), "b");
}

TEST_F(OldReports, FileInformationIsWrittenAndReadBack) {
  Load("");
  document_->WriteInfoEntry("CreationDate"_name, GString("D:20240305090700+02'00'"));
  document_->WriteInfoEntry("Title"_name, GString("Menu"));
  GrReportFileInfo info(*document_, false);
  info.SetProfile(GString("Sheetfed"), GString(), GString("Press"));
  const GADict data(Doc(), kGAIndirect);
  Doc().GetRoot().Put("NVRL:Norvane"_name, data);
  info.WriteTo(Doc(), data);
  const GrReportFileInfo stored(*document_, true);
  // Only a creation date was set, and it stands in for the missing modification date. The time is
  // shown as written, without conversion from its zone.
  EXPECT_EQ(stored.GetModificationDateText(true, true).ToUTF8(), "March 5, 2024 - 09:07:00");
  EXPECT_EQ(stored.GetFacts().title.ToUTF8() + stored.GetProfile().company.ToUTF8(), "MenuPress");
  EXPECT_EQ(stored.GetFacts().minorVersion, 7);
}

}  // namespace
