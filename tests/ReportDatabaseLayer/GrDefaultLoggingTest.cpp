/*
 * Follows findings from the logger through the flush into the report, and checks that they still
 * count and point rightly after the document has changed, been saved or been closed. The fixture
 * keeps its scope open for the whole test, so loggers write to database_ unless a test opens a
 * nearer scope. Most of the tests log by page and object index, alter something, and compare the
 * lines; the count in "(2x on pages 1,3)" shows whether findings were merged, lost or doubled.
 */
#include <random>

#include "BasicFrameworkCoreLayer/text/GLanguageScope.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/document/GOPageIndexMap.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/values/GrValueFileInfo.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "tests/PDFObjectLayer/TestVisitor.h"
#include "tests/ReportDatabaseLayer/FindingsTest.h"

namespace {

class Logging : public FindingsTest {
 protected:
  // Works in two steps: Hit makes the instance, then the values are attached to it while the same
  // page and object are current again. A null color leaves the instance without a value that the
  // wide message needs.
  void LogWidth(GrDefaultLogging& logger, int page, int object, double width, const char* color) {
    Hit(logger, page, object);
    At(page, object, [&] {
      logger.LogValue("Width"_name, std::make_unique<GrValueNumber>(width));
      if (color) logger.LogValue("Color"_name, std::make_unique<GrValueString>(GString(color)));
    });
  }
  // The scope refers to the database, so it is declared after it and ends before it.
  GrReportDatabase database_;
  GrReportDatabaseScope scope_{database_};
  TestLogger logger_;
};

TEST_F(Logging, ValuesMakeLinesAndIncompleteInstancesGo) {
  LoadPages({{Squares(3)}, {""}, {Squares(2)}});
  TestLogger wide(kWideLineMessage);
  LogWidth(wide, 2, 0, 5, "red");
  LogWidth(wide, 0, 0, 3, "red");
  LogWidth(wide, 0, 1, 9, "blue");
  // Lacks its color, so the fourth instance is in neither line: 2 red and 1 blue are left of 4.
  LogWidth(wide, 0, 2, 1, nullptr);
  EXPECT_TRUE(wide.RecordContains("Color"_name));
  EXPECT_FALSE(wide.RecordContains("Colour"_name));
  // Instances are grouped by color, and within the red group the widths 3 and 5 become the range
  // 3...5.
  ExpectLines(database_, {"Line of 3...5 in red is over 0.33333 (2x on pages 1,3)",
                          "Line of 9 in blue is over 0.33333 (1x on page 1)"});
  const GrReportItem item = Items(database_)[0];
  // Instances stand in page order and not in the order of logging: the width 5 on the third page
  // was logged first but has index 1, after the 3 of the first page.
  EXPECT_EQ(item.FormatText(1).ToUTF8(), "Line of 5 in red is over 0.33333");
  EXPECT_EQ(item.GetCategory(), GrCategory::kCheck);
  EXPECT_EQ(item.GetWarningLevel(), GrWarningLevel::kEnforce);
}

TEST_F(Logging, OneObjectIsOneInstanceUnlessNumbered) {
  Load(Squares(3));
  // Three hits on two objects give 2x, as the second hit on object 1 is the same instance.
  for (const int object : {1, 2, 1}) Hit(logger_, 0, object);
  ExpectLines(database_, {"Thin line (2x on page 1)"});
  // The box is that of object 1, the square at x = 10, as object 0 was not hit.
  EXPECT_EQ(Items(database_)[0].GetFirstObjectBox(), (GRect{10, 0, 11, 1}));
  // Stored boxes don't follow the page by themselves; scaling by 2 turns 10, 0, 11, 1 into 20, 0,
  // 22, 2.
  database_.MovePlaces(Page(), GMatrix::Scaling(2, 2));  // as who scales the page
  EXPECT_EQ(Items(database_)[0].GetFirstObjectBox(), (GRect{20, 0, 22, 2}));
  Hit(logger_, 0, 2);  // the same object as before the flush
  EXPECT_EQ(Read(database_), Lines{"Thin line (2x on page 1)"});
  // A new number before each hit makes two instances of one object, so the 2 from before become 4.
  for (int i = 0; i < 2; ++i) logger_.AssignUniqueNumber(), Hit(logger_, 0, 0);
  ExpectLines(database_, {"Thin line (4x on page 1)"});
}

TEST_F(Logging, ModesScopesAndFrames) {
  Load(Squares(1));
  // A record created while this context is pushed gets its text framed by it, which gives the
  // "Standard : " in the line below. It is popped at once so that later records stay unframed.
  database_.GetRecordStore().PushReportContext(kStandardFrameMessage);
  GrRecordConfiguration* failure = logger_.CreateRecord(GrWarningLevel::kCaution, GrCategory::kFailure);
  database_.GetRecordStore().PopReportContext();
  // The doubled percent sign stands for one in the finished text, as a single one begins a
  // variable.
  logger_.SetRecordText(failure, GBuffer("enUS"), GString("100%% failed"));
  logger_.MakeConstants();
  // With logging off, LogInstance must not even create the logger's own record.
  logger_.EnableLogging(false);
  logger_.LogInstance();
  EXPECT_FALSE(logger_.HasRecord() || logger_.IsRecordingTo(failure));
  {
    // Lets the failure be logged although the logger is switched off. When the guard ends, the
    // mode is kIgnore again.
    const GrLoggingModeGuard guard(logger_, failure);
    logger_.LogInstanceInRecord(failure);
  }
  EXPECT_EQ(logger_.GetMode(), GrWarningLevel::kIgnore);
  ExpectLines(database_, {"Standard : 100% failed "});

  logger_.EnableLogging(true);
  // Fetched before the scope below makes the failure record current, since GetRecord returns that
  // one from then on.
  GrRecordConfiguration* own = logger_.GetRecord();
  const GrDefaultLogging::ScopeRecord outer(logger_, failure);
  // Logging into a record given by hand must not change which record is current.
  logger_.LogInstanceInRecord(own);
  EXPECT_EQ(logger_.GetRecord(), failure);
}

TEST_F(Logging, ALoggerGoesOnInAnotherDatabase) {
  Load(Squares(2));
  // Points into a database that ends with the block below, so afterwards it serves only as an
  // address that the logger must not take for its own record.
  GrRecordConfiguration* stale;
  {
    GrReportDatabase first;
    const GrReportDatabaseScope scope(first);
    Hit(logger_, 0, 0);
    stale = logger_.GetRecord();
  }
  EXPECT_FALSE(logger_.IsRecordingTo(stale));
  // The call with the old record must add nothing; only the second call counts, hence 1x.
  At(0, 1, [&] { logger_.LogInstanceInRecord(stale), logger_.LogInstance(); });
  // Once for each database, since the record and constants of the first are gone with it.
  EXPECT_EQ(logger_.preparations, 2);
  EXPECT_EQ(Read(database_), Lines{"Thin line (1x on page 1)"});
}

TEST_F(Logging, FindingsStayWhenTheirObjectGoes) {
  Load(Squares(3));
  // A copy of logger_, so the two differ only in the mode set next. That alone must keep their
  // findings on separate lines.
  TestLogger remover(logger_);
  remover.SetRemovedContentMode(true);
  for (const int object : {0, 1}) Hit(logger_, 0, object);
  Hit(remover, 0, 0);
  // Resetting the returned owner destroys the object. Nothing has been flushed yet, so the
  // findings must take what they need from it before it goes.
  Page().GetContent()->RemoveObjectAtIndex(0).reset();
  ExpectLines(database_, {"Thin line (2x on page 1)", "Thin line (1x on page 1)"});
  EXPECT_EQ(Items(database_)[0].GetFirstObjectBox(), (GRect{0, 0, 1, 1}));
  // The finding no longer has a place in the content to point to, but it keeps its box and its
  // count.
  EXPECT_EQ(Items(database_)[0].GetInstanceObjectID(0).GetKind(), GrObjectIDKind::kAnyObject);
  // Removed content carries its bounds in the identifier itself, so they need no living object.
  EXPECT_EQ(Items(database_)[1].GetInstanceObjectID(0).As<GrRemovedContentObjectID>()->GetBounds(),
            (GRect{0, 0, 1, 1}));
}

TEST_F(Logging, ANewObjectAtTheSameAddressDoesNotTakeOverAFinding) {
  Load("");
  std::optional<GOPage> object(std::in_place, *document_, GRect{0, 0, 1, 1});
  GrContentObjectID id(*object);
  // Destroys the first object and builds the next in the same storage, so both have one address.
  // Comparing addresses alone would take them for the same object.
  object.emplace(*document_, GRect{0, 0, 1, 1});
  EXPECT_FALSE(id.IsEqual(GrContentObjectID(*object)));
  GOPageSignature signature;
  // The signature lists the new object at that address; the old identifier must still find no
  // place in it.
  signature.Append({GOSignatureCode::kShading}, &*object);
  GrPagePlaces places(0, &signature);
  EXPECT_FALSE(id.Resolve(places));
}

TEST_F(Logging, AnnotationsWithOneRectangleStayApart) {
  // Four links with equal type and rectangle, so that only their identity and index can tell them
  // apart.
  const std::string link = "<< /Subtype /Link /Rect [1 2 3 4] >> ";
  Load("", "", "", "/Annots [" + link + link + link + link + "]");
  logger_.MakeConstants();
  for (const auto& annotation : Page().GetAnnotations()) {
    const auto guard = GOContextGuard::GOContextGuardAnnotation(*annotation);
    // With -1 no element becomes current, and the annotation from the guard above is what the hit
    // belongs to.
    Hit(logger_, 0, -1);
  }
  // The indexes move up after each removal, so taking index 0 twice removes the first two links.
  // The last two move from 2 and 3 to 0 and 1.
  for (int i = 0; i < 2; ++i) Page().RemoveAnnotation(Page().GetAnnotation(0));
  ExpectLines(database_, {"Thin line (4x on page 1)"});
  const GrReportItem item = Items(database_)[0];
  // A negative index marks an annotation that is no longer on the page.
  EXPECT_LT(item.GetInstanceObjectID(1).GetSubject().As<GrAnnotationID>()->GetIndex(), 0);
  EXPECT_EQ(item.GetInstanceObjectID(3).GetSubject().As<GrAnnotationID>()->GetIndex(), 1);
}

TEST_F(Logging, HitsInsideAPatternBelongToTheObjectThatUsesIt) {
  // The page has a single object, a fill of 20 by 20 at 5, 5, whose pattern cell holds two
  // squares. Hits on the squares must be reported with the box of the fill, 5, 5, 25, 25, and not
  // with a box inside the cell.
  Load("/Pattern cs /P scn 5 5 20 20 re f", "/Pattern << /P 10 0 R >>",
       StreamObject(10, "/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 20 2] /XStep 20 /YStep 2 /Resources <<>>",
                    Squares(2)));
  struct Fix : TestLogger {
    // The only difference from logger_; message and constants are equal, so both loggers end in
    // one line.
    bool NeedsSelection() const override { return true; }
  } fix;
  struct Visitor : TestVisitor {
    using TestVisitor::TestVisitor;
    std::vector<GrDefaultLogging*> loggers;
    void VisitElement(GOElement&) override {
      for (GrDefaultLogging* logger : loggers) {
        // The depth is above zero only inside content such as a pattern cell, so the fill on the
        // page itself is not logged.
        if (GOContextStack::GetSpecialContentDepth() > 0) logger->MakeConstants(), logger->LogInstance();
      }
    }
  } visitor(GOObjectTypeSet::Of(GOObjectKind::kPageContent) | GOObjectTypeSet::Of(GOObjectKind::kTilingPatternContent) |
            GOObjectTypeSet::FromPreset(GOObjectTypeSet::kColorSpaces));
  visitor.loggers = {&logger_, &fix};
  At(0, -1, [&] { Page().Accept(visitor); });
  ExpectLines(database_, {"Thin line (2x on page 1)"});
  EXPECT_EQ(Items(database_)[0].GetFirstObjectBox(), (GRect{5, 5, 25, 25}));
}

// Each page first gets two findings, one on an object and one on the page. After the edits the
// order is blank page, old first, two inserted, old third. The findings of the deleted page go
// with it, and the other two pairs move to pages 2 and 5.
TEST_F(Logging, FindingsFollowTheirPages) {
  LoadPages({{Squares(1)}, {Squares(2)}, {Squares(3)}});
  for (const int page : {0, 1, 2}) Hit(logger_, page, page), Hit(logger_, page, -1);
  document_->InsertBlankPage(0, {0, 0, 9, 9});
  document_->DeletePage(2);
  document_->InsertPages(2, *Open(PagesAsObjects({{""}, {""}})), 0, 2);
  Hit(logger_, 2, -1);
  ExpectLines(database_, {"Thin line (4x on pages 2,5)"});
}

TEST_F(Logging, PagesCountAsInTheTreeWhileARunCountsOtherwise) {
  // Shifts the run's page numbers by one against the page tree, as if a page had been put in
  // front.
  struct FirstPageIsNew : GOPageIndexMapBase {
    std::int32_t MapForward(std::int32_t index) const override { return index + 1; }
    std::int32_t MapBackward(std::int32_t index) const override { return index - 1; }
    std::int32_t GetTotalDelta() const override { return 1; }
  } map;
  LoadPages({{""}, {""}, {""}});
  for (const int page : {0, 2}) Hit(logger_, page, -1);
  document_->SetPageIndexMap(&map);
  // With the map set, index 0 means 1 in the tree, so the middle page goes. The findings on tree
  // pages 0 and 2 both remain and now stand on pages 1-2; deleting tree page 0 would have left
  // just one.
  document_->DeletePage(0);
  // The document outlives this local map, so the map is taken off before the test ends.
  document_->SetPageIndexMap(nullptr);
  ExpectLines(database_, {"Thin line (2x on pages 1-2)"});
}

TEST_F(Logging, APageThatChangesBetweenTwoVisitsKeepsItsFindings) {
  // Objects 0 and 2 are squares with equal boxes; only the first lies under the clip, so a box is
  // not enough to tell them apart.
  Load("q 0 0 5 5 re W n " + Squares(2) + "Q " + Squares(1));
  Hit(logger_, 0, 1);
  // The content is dropped and built anew for the next hit. Object 1 must be recognised without
  // its old address, so three hits give 2x.
  Page().NotifyRelease();
  Page().ReleaseCaches();
  Hit(logger_, 0, 1);
  Hit(logger_, 0, 2);
  EXPECT_EQ(Read(database_), Lines{"Thin line (2x on page 1)"});
  Page().GetContent()->RemoveObjectAtIndex(0).reset();
  // Index 1 now means the square that was object 2. As the content has changed, it is counted
  // anew: 2 kept findings and 1 new one make 3.
  Hit(logger_, 0, 1);
  ExpectLines(database_, {"Thin line (3x on page 1)"});
  const GrReportItem item = Items(database_)[0];
  EXPECT_EQ(item.GetInstanceObjectID(0).GetKind(), GrObjectIDKind::kAnyObject);  // never another object's place
}

TEST_F(Logging, ManyFindingsAreStoredRightForEachPage) {
  constexpr int kPages = 30, kFindings = 1234;
  // The fixed seed gives the same spread of findings on every run, as the standard lays down the
  // output of this generator.
  std::mt19937 random(7);
  std::vector<int> counts(kPages);
  for (int i = 0; i < kFindings; ++i) ++counts[random() % kPages];
  std::vector<TestPage> pages;
  for (const int count : counts) pages.push_back({Squares(count)});
  const auto document = Open(PagesAsObjects(pages));
  logger_.MakeConstants();
  struct Visitor : TestVisitor {
    using TestVisitor::TestVisitor;
    GrDefaultLogging* logger;
    void VisitElement(GOElement&) override { logger->LogInstance(); }
  } visitor(GOObjectTypeSet::Of(GOObjectKind::kPageContent));
  visitor.logger = &logger_;
  for (int page = 0; page < kPages; ++page) {
    const auto guard = GOContextGuard::GOContextGuardDocument(*document);
    document->GetPage(page)->Accept(visitor);
    // Dropping the pages after each visit makes sure that findings don't lean on objects still in
    // memory.
    document->PurgePageCache();
  }
  const GPathName path = Store(database_);
  ExpectSound(path);
  std::string expected;
  for (const int count : counts) expected += std::to_string(count) + "\n";
  // Prints the stored identifiers of each page and counts the words. An array like [0 1 2] has
  // three words, as the brackets touch the numbers, so the count equals the findings only if each
  // is stored as one plain number.
  const std::string list =
      "for p in $(seq " + std::to_string(kPages) + "); do mutool show -g " + path.GetNative() +
      " Root/ReportDatabase/DocSlices/1/PageSlices/$p/Records/1/LoggedVariables/Instances/1/IDs | wc -w; done";
  EXPECT_EQ(Run(list), expected);

  GrReportDatabase stored(path);
  EXPECT_EQ(Read(stored), Lines{"Thin line (1234x on pages 1-30)"});
  // The positions lead back to the objects.
  const GrReportItem item = Items(stored)[0];
  const GSharedObject<GOPage> first = document->GetPage(0);
  GOPageSignature now;
  first->ComputeSignature(now);
  GTable<GOObject*> objects;
  // Takes a position from the stored signature over to the signature computed now. Instance 3 of
  // the first page must lead to its fourth square.
  GOPageSignature::MapObjects(stored.GetSliceForDocument(document->GetGADocRef()).FindPageSlice(0)->GetRootSignature(),
                              {item.GetInstanceObjectID(3).As<GrContentObjectID>()->GetPosition()}, now, objects);
  EXPECT_EQ(objects, GTable<GOObject*>{&first->GetContent()->GetObjectAt(3)});
}

TEST_F(Logging, FindingsOutliveTheSaveAndTheEndOfTheirDocument) {
  auto document = Open(PagesAsObjects(
      {{Squares(1)}}, "10 0 obj [/Separation /Gold /DeviceGray << /FunctionType 2 /N 1 /Domain [0 1] >>] endobj"));
  logger_.MakeConstants();
  {
    // The page and the guards live in a block of their own, so that nothing holds on to the
    // document when it is reset below.
    const GSharedObject<GOPage> page = document->GetPage(0);
    const auto inDocument = GOContextGuard::GOContextGuardDocument(*document);
    const auto onPage = GOContextGuard::GOContextGuardPage(page.Get());
    const auto element = GOContextGuard::GOContextGuardElement(page->GetContent()->GetObjectAt(0));
    logger_.LogInstance();
    const auto space = GOObjectFactory::GetInstance()->CreateColorSpace(document->GetGADocRef().GetObject(10));
    logger_.LogValue("Space"_name, std::make_unique<GrValueColorSpace>(*space));
  }
  Save(*document);
  database_.Flush();
  GBuffer permanent, changing;
  // Read while the document is still open, since it is needed to find the slice afterwards.
  document->GetFileID(permanent, changing);
  document.reset();

  GrReportDatabase stored(Store(database_));
  // Saved a second time from the file, so the values must also survive a copy made without their
  // document.
  GrReportDatabase again(Store(stored, "again.rdb2"));
  EXPECT_EQ(again.CollectDocumentIDs(), GTable<GBuffer>{permanent});
  EXPECT_EQ(again.FindSlice(permanent)->GetPathName(), folder_ / "saved.pdf");
  // Collected directly, as Items would drop the lines about file and engine that are checked here.
  const std::vector<GrReportItem> items = GrCollectReportItems(again);
  ASSERT_EQ(items.size(), 3u);
  EXPECT_EQ(items[0].GetText().ToUTF8(), "saved.pdf ");
  EXPECT_EQ(items[0].GetValue(0, "FileInfo"_name)->As<GrValueFileInfo>()->GetFacts().pageCount, 1);
  EXPECT_EQ(items[1].GetCategory(), GrCategory::kEngineFlavorInfo);
  const auto* space = items[2].GetValue(0, "Space"_name)->As<GrValueColorSpace>();
  EXPECT_EQ(space->GetText().ToUTF8(), "Separation color space");
  // The array itself is stored with the value, so the name at index 1 can be read although the
  // document is closed.
  EXPECT_TRUE(GAArray::FromObject(space->GetColorSpace()->GetObject()).GetNameAt(1).EqualsCString("Gold"));
}

TEST_F(Logging, ARunInOneLanguageIsReadInAnother) {
  Load(Squares(1));
  GetOrCreateMessageTable(GString("xxDE")).Set(kThinLineMessage, GString::FromUTF8("Dünne Linie"), nullptr);
  {
    // Covers only the logging and the first read, so that the file is later read in the default
    // language.
    const GLanguageScope german(GString("xxDE"));
    Hit(logger_, 0, 0);
    EXPECT_EQ(Read(database_), Lines{"Dünne Linie (1x on page 1)"});
  }
  GrReportDatabase stored(Store(database_));
  const GrReportItem item = Items(stored)[0];
  EXPECT_EQ(item.GetText().ToUTF8(), "Thin line (1x on page 1)");
  // The text of the run's language is stored beside the other and can still be asked for.
  EXPECT_EQ(item.GetConfiguration().GetContext().GetStoredText(GBuffer("xxDE")).ToUTF8(), "Dünne Linie");
}

TEST_F(Logging, ReadersCanReplaceAndRemoveFindings) {
  Load(Squares(2));
  TestLogger wide(kWideLineMessage);
  for (const int object : {0, 1}) LogWidth(wide, 0, object, 2, "red");
  database_.Flush();
  for (GrRDBIterator i(database_); i.Next();) {
    // Records that belong to no page have a negative index and lack the two instances used below.
    if (i.GetPageIndex() < 0) continue;
    // Changed before the first instance is removed, as the removal would move this one from index
    // 1 to 0.
    GrRecordEntry second = i.GetInstances()[1];
    i.GetRecord()->ReplaceValue(second, "Color"_name, std::make_unique<GrValueString>(GString("green")));
    EXPECT_TRUE(i.GetRecord()->RemoveObject(i.GetInstances()[0].GetObjectID()));
  }
  ExpectLines(database_, {"Line of 2 in green is over 0.33333 (1x on page 1)"});
}

}  // namespace
