/*
 * Checks databases as files: reading, damage, saving, embedding in a document, and finding the
 * slice that belongs to a document. Many tests start from one database written as text, in which
 * WriteByHand swaps a single passage to create the case. Others store what a logger found and open
 * it again, so that only what reached the file can pass. GrReportDatabaseSet is tested for what it
 * keeps in memory and on disk when a save fails or a temporary file is no longer needed.
 */
#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/text/GLanguageScope.h"
#include "BasicFrameworkCoreLayer/text/GUUID.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "tests/ReportDatabaseLayer/FindingsTest.h"

namespace {

// Has no cross-reference table, so a passage can be replaced by a longer or shorter one without
// correcting offsets. It is irregular on purpose: page index 4 comes twice and before 1, and the
// box has its corners swapped.
const std::string kHandWrittenDatabase = R"(%PDF-1.4
1 0 obj << /Type /Catalog /Pages 2 0 R /ReportDatabase 3 0 R >> endobj
2 0 obj << /Type /Pages /Count 0 /Kids [] >> endobj
3 0 obj << /ID <0102> /DocSlices [<< /FileInfo << /OrigDocPath (http://x/y) /OrigDocID [<aa> <bb>] >>
  /PageSlices [<< /PageIndex 4 /Signature 9 0 R /Records [] >> << /PageIndex 1 /Signature 9 0 R /Records [4 0 R] >>
               << /PageIndex 4 /Signature 9 0 R /AnnotSignature [2] /Records [4 0 R 5 0 R] >>] >>] >> endobj
4 0 obj << /Configuration 6 0 R /FirstObjectBBox [3 4 1 2] /LoggedVariables <<
  /Instances [<< /Value 0 /IDs [3 << /Type /UniqueID /UniqueID 4000000 /ObjectID 3 >>] >>]
  /Ink [<< /Value /Gold /IDs [3] >> << /Value /Blue /IDs [<< /Type /UniqueID /UniqueID 4000000 /ObjectID 3 >>] >>] >> >> endobj
5 0 obj << /Configuration 6 0 R /LoggedVariables << /Instances [<< /Value 0 /IDs [<< /Type /PageID /PageIndex 4 >>] >>]
  /Ink [<< /Value /Gold /IDs [<< /Type /PageID /PageIndex 4 >>] >>] >> >> endobj
6 0 obj << /Context 7 0 R /Constants 8 0 R /WarningLevel /Caution /ConfigID 12 /AllowSignOff true >> endobj
7 0 obj << /StringID 9900099 /enUS (%[]Ink% %Comparator% %Limit%) /xxDE (Farbe %[]Ink%)
  /ExtensionID << /Type /StringID /StringID 9900003 /enUS () >> >> endobj
8 0 obj << /Category /Check /ActionID 5 /Comparator << /Type /Comparator /Comparator /#3c= >> /Limit 2 >> endobj
9 0 obj << /Length 0 >> stream

endstream endobj
trailer << /Root 1 0 R >>
)";

class DatabaseFiles : public FindingsTest {
 protected:
  // Replaces the first match only. The passage must occur, as replace throws when find returns
  // npos; with both defaults empty the text stays as it is.
  GPathName WriteByHand(const std::string& from = "", const std::string& to = "") {
    std::string text = kHandWrittenDatabase;
    text.replace(text.find(from), from.size(), to);
    WriteTestFile(folder_ / "hand.rdb2", text);
    return folder_ / "hand.rdb2";
  }
  void LogOne(GrReportDatabase& database, int object) {
    const GrReportDatabaseScope scope(database);
    Hit(logger_, 0, object);
  }
  TestLogger logger_;
};

TEST_F(DatabaseFiles, OneWrittenByHandIsReadRightly) {
  GrReportDatabase database(WriteByHand());
  // The record with two instances is used on page indexes 1 and 4, the one with a single instance
  // on 4, which makes 2 + 2 + 1 = 5 on pages 2 and 5. The two ink values are joined in
  // alphabetical order.
  ExpectLines(database, {"Standard : Blue, Gold less than or equal to 2 (5x on pages 2,5)"});
  const GrReportItem item = Items(database)[0];
  // Stored as 3, 4, 1, 2 and put in order when read.
  EXPECT_EQ(item.GetFirstObjectBox(), (GRect{1, 2, 3, 4}));
  EXPECT_EQ(item.GetAllowSignOff(), GrAllowSignOff::kYes);
  EXPECT_EQ(item.GetConfiguration().GetNumber(), 12u);
  // New numbers must start above those in the file, or a new finding could be taken for a stored
  // one.
  EXPECT_GT(GUniqueNumber().Get(), 4000000u);
  GetOrCreateMessageTable(GString("xxDE"));
  const GLanguageScope german(GString("xxDE"));
  ExpectLines(database, {"Standard : Farbe Blue, Gold (5x on pages 2,5)"});
}

TEST_F(DatabaseFiles, DamageGivesItsError) {
  // The longer passage with /Records picks the slice that has records; /Signature alone would
  // match the empty slice before it.
  for (const char* key :
       {"/DocSlices", "/OrigDocID", "/OrigDocPath", "/PageSlices", "/PageIndex", "/Signature 9 0 R /Records [4",
        "/Configuration", "/Context", "/Constants", "/ConfigID", "/StringID", "/IDs"}) {
    // Puts an X after the slash, so /IDs becomes /XIDs and the reader misses the key, while the
    // file's syntax stays intact.
    const GPathName path = WriteByHand(key, "/X" + std::string(key + 1));
    EXPECT_EQ(GetThrownCode([&] { GrReportDatabase database(path); }), 1000000) << key;
  }
  // The length agrees with the five letters, so only the content of the signature is bad.
  const GPathName path = WriteByHand("/Length 0 >> stream\n", "/Length 5 >> stream\nwrong");
  EXPECT_EQ(GetThrownCode([&] { GrReportDatabase database(path); }), 1122200);
}

TEST_F(DatabaseFiles, ObjectsThatHoldThemselvesEnd) {
  // Each replacement makes an object refer to itself, directly or through another one. The cases
  // with several such references would also multiply at every level if they were followed without
  // a bound.
  const std::pair<const char*, const char*> cases[] = {
      {"/ConfigID 12",
       "/ConfigID 12 /UpdateConfig << /Context 7 0 R /Constants 8 0 R /ConfigID 1 /UpdateConfig 6 0 R >>"},
      {"/Limit 2", "/Limit 8 0 R /Type /Table /Values [8 0 R 8 0 R 8 0 R 8 0 R]"},
      {"/Limit 2", "/Limit 8 0 R /Type /WithUnit /Value 8 0 R"},
      {"/Limit 2",
       "/Limit 8 0 R /Type /ReportItemString /Context 7 0 R /VariableGroups << /Ink << /Type /GroupAll /AllValues [8 0 "
       "R 8 0 R] >> >>"},
      {"5 0 obj <<", "5 0 obj << /Type /UniqueID /UniqueID 1 /ObjectID 5 0 R /UnLoggedIDs [5 0 R]"},
  };
  for (const auto& [from, to] : cases) {
    GrReportDatabase database(WriteByHand(from, to));
    // Writing must end as well as reading, so the damaged database is stored and opened again.
    GrReportDatabase again(Store(database));
    EXPECT_FALSE(Read(again).empty()) << to;
  }
}

TEST_F(DatabaseFiles, AnOrdinaryFileIsEmptyAndStaysAsItIs) {
  Load("");
  // Compared after the database has closed, so that a write at its end would show too.
  const std::string before = ReadTestFile(document_->GetPathName());
  {
    GrReportDatabase database(document_->GetPathName());
    EXPECT_EQ(Read(database), Lines());
  }
  EXPECT_EQ(ReadTestFile(document_->GetPathName()), before);
}

TEST_F(DatabaseFiles, AFailedSaveLosesNothing) {
  Load(Squares(2));
  GrReportDatabaseSet set;
  GrReportDatabase& database = *set.GetDatabase(true);
  LogOne(database, 0);
  const GPathName path = Store(database);
  LogOne(database, 1);
  // Moves the fault one step further in each round, so that the save is broken at one point after
  // another. The loop ends when the fault was not reached or the save succeeded in spite of it.
  for (int step = 0;; ++step) {
    std::optional<GFileFault> fault(std::in_place, step);
    const bool failed = GetThrownCode([&] { set.SaveDatabase(path); }) != 0;
    const bool struck = fault->GetCall();
    // Lifted before the checks, as these use files themselves. What it has to tell is read first.
    fault.reset();
    EXPECT_TRUE(step > 0 || failed);
    EXPECT_EQ(Read(*set.GetLinkedDatabase(true)), Lines{"Thin line (2x on page 1)"});
    GrReportDatabase stored(path);
    // After a failed save the earlier file must still be whole, with its 1 finding; after a good
    // one it has both.
    EXPECT_EQ(Read(stored), Lines{failed ? "Thin line (1x on page 1)" : "Thin line (2x on page 1)"}) << step;
    if (!struck || !failed) break;
  }
}

TEST_F(DatabaseFiles, TemporaryFilesGoAndOthersStay) {
  GrReportDatabase source;
  const auto exists = [&](const char* name) { return GFileSystem::FileExists(folder_ / name); };
  {
    GrReportDatabaseSet set;
    // The second argument hands the file over as temporary: the set deletes it once it is not
    // needed.
    EXPECT_TRUE(set.OpenDatabase(Store(source, "first"), true));
    EXPECT_FALSE(set.OpenDatabase(folder_ / "first", true));
    // Another file of the same database is not opened twice, and the temporary copy is deleted at
    // once.
    EXPECT_FALSE(set.OpenDatabase(Store(source, "same"), true));
    EXPECT_TRUE(exists("first") && !exists("same"));
    // A temporary file goes even when opening it throws.
    EXPECT_NE(GetThrownCode([&] { set.OpenDatabase(WriteByHand("/DocSlices", "/X"), true); }), 0);
    EXPECT_FALSE(exists("hand.rdb2"));
    // The database now lives in the new file, so its temporary one is deleted.
    set.SaveDatabase(folder_ / "moved");
    EXPECT_FALSE(exists("first"));

    EXPECT_TRUE(set.OpenLinkedDatabase(Store(source, "linked"), true));
    // Saving to its own path turns the temporary file into a lasting one, so closing it by the
    // empty path below leaves it on disk.
    set.SaveLinkedDatabase(folder_ / "linked");
    EXPECT_TRUE(set.OpenLinkedDatabase(GPathName(), false));
    EXPECT_FALSE(set.HasLinkedDatabase());
    // Still temporary when the set ends, so it is missing from the list below despite its name.
    EXPECT_TRUE(set.OpenLinkedDatabase(Store(source, "kept"), true));
  }
  EXPECT_EQ(folder_.List(), (std::set<std::string>{"linked", "moved"}));
}

TEST_F(DatabaseFiles, EmbeddedItIsItsFile) {
  Load(Squares(1));
  GrReportDatabaseSet set;
  LogOne(*set.GetDatabase(true), 0);
  GAStream findings, signOffs;
  set.EmbedDatabases(Doc(), findings, signOffs);
  // The set has no database of sign-offs, so there is no stream for one.
  EXPECT_FALSE(signOffs.IsValid());
  EXPECT_EQ(findings.GetDict().GetNumber("Version"_name).GetInteger(), 2);
  GBuffer bytes;
  // The decoded stream is a complete database file, which can be written out and opened like any
  // other.
  findings.GetDecodedData(bytes);
  WriteTestFile(folder_ / "extracted", bytes.View());
  GrReportDatabase extracted(folder_ / "extracted");
  EXPECT_EQ(extracted.GetID(), set.GetDatabase(false)->GetID());
  EXPECT_EQ(Read(extracted), Lines{"Thin line (1x on page 1)"});
}

TEST_F(DatabaseFiles, ADetachedSliceStillKnowsItsDocument) {
  Load("");
  Doc().Imp().SetFileID(GBuffer("one"), GBuffer("two"));
  GrReportDatabase database;
  // Attaching an empty document cuts the slice off from its own before the save, so the identifier
  // must already be kept in the slice.
  database.GetSliceForDocument(Doc()).AttachDocument(GADoc());
  GrReportDatabase stored(Store(database));
  // The key is both parts of the file identifier joined together.
  EXPECT_TRUE(stored.FindSlice(GBuffer("onetwo")));
  EXPECT_FALSE(stored.FindSlice(GBuffer("foreign")));
}

// It gets one when it is saved.
TEST_F(DatabaseFiles, FindingsOfADocumentWithoutAnIdentifierStayItsOwn) {
  Load("");
  Doc().Imp().SetFileID(GBuffer(), GBuffer());
  GrReportDatabase database, signOffs;
  database.GetSliceForDocument(Doc());
  GrReportDatabase stored(Store(database));
  // The document gets its identifier only after its slice was stored without one.
  Doc().Imp().SetFileID(GBuffer("one"), GBuffer("two"));
  stored.GetSliceForDocument(Doc());
  signOffs.SetParentDatabase(&stored);
  signOffs.GetSliceForDocument(Doc());
  // Two would mean that the document was taken for a second one after it got its identifier.
  EXPECT_EQ(signOffs.CollectDocumentIDs().GetCount(), 1);
}

}  // namespace
