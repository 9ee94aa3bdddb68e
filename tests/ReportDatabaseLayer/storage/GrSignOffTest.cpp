/*
 * Tests how accepted findings, the sign-offs, carry over from one run of a check to the next. A
 * run saves the sign-offs of the set before it to a file, starts an empty set, logs its hits into
 * the main database and opens that file as the linked one. Objects are signed off in the linked
 * database, and what is still open is counted there too. Between two runs the tests change a page,
 * its annotations or the open document and compare the counts.
 */
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"

#include <utility>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/storage/GrRDBSlicePage.h"
#include "tests/ReportDatabaseLayer/FindingsTest.h"

namespace {

// Preflight logs one hit per object, or one per page with `onPages_`. The second page holds a
// single square throughout, so Squares(3) gives 3 + 1 = 4 hits.
class SignOffs : public FindingsTest {
 protected:
  // A new run over all objects of two pages, with the sign-offs of the one before; the check occurs `times` times.
  void Preflight(const std::string& firstPage, int times = 1) {
    // Saving comes before loading, so the sign-offs are normally written while their document is
    // still open.
    StoreSignOffs();
    LoadPages({{firstPage}, {Squares(1)}});
    PreflightDocument(times);
  }
  void StoreSignOffs() {
    // There is no set to save in the first run of a test or after `set_.reset()`, so such a run
    // starts without sign-offs.
    if (set_) set_->SaveLinkedDatabase(folder_ / "signoffs.rdb2");
    set_.emplace();
  }
  void PreflightDocument(int times = 1) {
    set_->SetDocument(Doc());
    const GrReportDatabaseScope scope(*set_->GetDatabase(true));
    set_->OpenLinkedDatabase(folder_ / "signoffs.rdb2", false);
    for (int i = 0; i < times; ++i) {
      // Each round has its own logger and so ends up as a line of its own in the report.
      TestLogger logger;
      for (const int page : {0, 1}) {
        if (onPages_) {
          Hit(logger, page, -1);
          continue;
        }
        for (int object = 0; object < Page(page).GetContent()->GetObjectCount(); ++object) Hit(logger, page, object);
      }
    }
    set_->GetDatabase(false)->Flush();
  }
  void SetLogged(int object, bool logged) {
    GrReportDatabase& signOffs = *set_->GetLinkedDatabase(true);
    const GrReportDatabaseScope scope(signOffs);
    // The sign-off is kept under the configuration of the first finding, imported into the
    // sign-offs' own record store. The main database must therefore hold at least one finding.
    const GrReportItem item = Items(*set_->GetDatabase(false))[0];
    TestLogger logger;
    const GrDefaultLogging::ScopeRecord record(logger,
                                               signOffs.GetRecordStore().ImportConfiguration(&item.GetConfiguration()));
    // With -1 the context is the page itself, or the annotation that the caller has set around
    // this call.
    At(0, object, [&] { logger.GetSliceRecord()->SetObjectLogged(logger.MakeObjectID(), logged); });
  }
  int CountOpen() {
    int count = 0;
    for (const GrReportItem& item : Items(*set_->GetLinkedDatabase(false))) count += item.GetInstanceCount();
    return count;
  }
  bool onPages_ = false;  // the check looks at them and not at their objects
  std::optional<GrReportDatabaseSet> set_;
};

TEST_F(SignOffs, HoldUntilThePageChanges) {
  Preflight(Squares(3));
  SetLogged(1, false);
  EXPECT_EQ(CountOpen(), 3);
  Preflight(Squares(3));
  EXPECT_EQ(CountOpen(), 3);
  // All 4 + 1 hits are open again, since a changed page loses its sign-offs even for squares that
  // stayed as they were.
  Preflight(Squares(4));
  EXPECT_EQ(CountOpen(), 5);
  Preflight(Squares(3));  // and they don't come back
  EXPECT_EQ(CountOpen(), 4);
}

TEST_F(SignOffs, OfAPageItselfHoldUntilThatChanges) {
  onPages_ = true;
  Preflight(Squares(3));
  SetLogged(-1, false);
  EXPECT_EQ(CountOpen(), 1);
  Preflight(Squares(3));
  EXPECT_EQ(CountOpen(), 1);
  Load("");  // the sign-offs are stored when their document is closed already
  Preflight(Squares(3));
  EXPECT_EQ(CountOpen(), 1);
  Load("");
  Preflight(Squares(4));
  EXPECT_EQ(CountOpen(), 2);
}

TEST_F(SignOffs, OfAPageItselfEndWhenTheOpenDocumentChanges) {
  onPages_ = true;
  Preflight(Squares(3));
  SetLogged(-1, false);
  // The page changes in memory and isn't loaded anew, so the sign-off must end without a new
  // document to compare with.
  Page(0).GetContent()->DeleteObject(ObjectAt(0));
  Page(0).UpdateContent(true);
  StoreSignOffs();
  PreflightDocument();
  EXPECT_EQ(CountOpen(), 2);
}

class CancelOnce final : public GDefaultProgressCenter {
  void PushRange(double share) override {
    // The first call finds `isSpent_` false and throws, later ones pass through.
    if (!std::exchange(isSpent_, true)) throw GAbortException();
    GDefaultProgressCenter::PushRange(share);
  }
  bool isSpent_ = false;
};

TEST_F(SignOffs, APageIsReadAgainAfterACancel) {
  onPages_ = true;
  Preflight(Squares(3));
  GrRDBSlicePage& page = *set_->GetDatabase(false)->GetSliceForDocument(Doc()).FindPageSlice(0);
  GProgressCenter::SetCurrent(std::make_unique<CancelOnce>());
  EXPECT_THROW(page.GetSignature(), GAbortException);
  GProgressCenter::SetCurrent(nullptr);
  // A read that was cut short must not be kept as an empty signature.
  EXPECT_GT(page.GetSignature().GetCount(), 0);
}

TEST_F(SignOffs, HoldWhenClosingTheDocumentIsCancelled) {
  onPages_ = true;
  Preflight(Squares(3));
  SetLogged(-1, false);
  // The cancel strikes while Load replaces the document, and the sign-off has to survive that.
  GProgressCenter::SetCurrent(std::make_unique<CancelOnce>());
  Load("");
  GProgressCenter::SetCurrent(nullptr);
  Preflight(Squares(3));
  EXPECT_EQ(CountOpen(), 1);
}

TEST_F(SignOffs, FollowTheirObjectWhenOnlyPositionsShift) {
  const std::string clipped = "q 0 0 99 99 re W n 0 0 1 1 re f Q ";
  Preflight(clipped + clipped + Squares(2));
  SetLogged(3, false);
  // Both contents paint two clipped squares and then two free ones, but here one q/Q pair holds
  // both clipped ones. The fourth object is still the same square, so 4 + 1 hits less one sign-off
  // leave 4.
  Preflight("q 0 0 99 99 re W n 0 0 1 1 re f 0 0 1 1 re f Q " + Squares(2));
  EXPECT_EQ(CountOpen(), 4);
}

TEST_F(SignOffs, CanBeTakenBack) {
  Preflight(Squares(2));
  SetLogged(0, false);
  SetLogged(1, false);
  EXPECT_EQ(Read(*set_->GetLinkedDatabase(false)), Lines{"Thin line (1x on page 2)"});
  SetLogged(1, true);
  EXPECT_EQ(CountOpen(), 2);
}

TEST_F(SignOffs, LeaveTheOtherObjectsOnTheirLine) {
  // With two rounds the report has two equal lines, and one sign-off takes the object from both: 4
  // hits become 3x in each.
  for (const int times : {1, 2}) {
    Preflight(Squares(3), times);
    SetLogged(0, false);
    ExpectLines(*set_->GetLinkedDatabase(false), Lines(times, "Thin line (3x on pages 1-2)"));
    set_.reset();
  }
}

TEST_F(SignOffs, ReachAnnotationsAndAreas) {
  Load("", "", "", "/Annots [<< /Subtype /Link /Rect [1 2 3 4.123456] >>]");
  const auto atAnnotation = [&](auto&& action) {
    const auto guard = GOContextGuard::GOContextGuardAnnotation(Page().GetAnnotation(0));
    action();
  };
  set_.emplace();
  {
    const GrReportDatabaseScope scope(*set_->GetDatabase(true));
    TestLogger logger;
    atAnnotation([&] { Hit(logger, 0, -1); });
    // 1/3 has no exact decimal or binary form, so this area also covers coordinates that aren't
    // round.
    At(0, -1, [&] { logger.GetSliceRecord()->AddInstance(std::make_unique<GrAreaID>(GRect{0, 0, 1.0 / 3, 1})); });
  }
  atAnnotation([&] { SetLogged(-1, false); });
  ExpectLines(*set_->GetLinkedDatabase(false), {"Thin line (1x on page 1)"});
  // Signing off the page itself takes the area on it along, which leaves nothing open.
  SetLogged(-1, false);
  ExpectLines(*set_->GetLinkedDatabase(false), {});
}

TEST_F(SignOffs, GoWithTheirAnnotationWhenOthersComeOrGo) {
  const std::string note = "<< /Subtype /Text /Rect [0 0 9 9] >>",
                    link = "<< /Subtype /Link /Rect [20 0 29 9.123456] >>";
  const auto at = [&](std::int32_t index, auto&& action) {
    const auto guard = GOContextGuard::GOContextGuardAnnotation(Page().GetAnnotation(index));
    action();
  };
  const auto preflight = [&](const std::string& annotations) {
    StoreSignOffs();
    Load("", "", "", "/Annots [" + annotations + "]");
    set_->SetDocument(Doc());
    const GrReportDatabaseScope scope(*set_->GetDatabase(true));
    set_->OpenLinkedDatabase(folder_ / "signoffs.rdb2", false);
    TestLogger logger;
    for (std::int32_t i = 0; i < Page().GetAnnotations().GetCount(); ++i) at(i, [&] { Hit(logger, 0, -1); });
    set_->GetDatabase(false)->Flush();
    return CountOpen();
  };
  EXPECT_EQ(preflight(note + link), 2);
  at(1, [&] { SetLogged(-1, false); });
  EXPECT_EQ(preflight(note + link), 1);
  // The link moves from index 1 to 0 and keeps its sign-off, so position can't be what identifies
  // it.
  EXPECT_EQ(preflight(link), 0);
  EXPECT_EQ(preflight(note + note + link), 2);
  // Four hits less one sign-off: a twin of the accepted link stays open.
  EXPECT_EQ(preflight(note + note + link + link), 3);  // it was one link that somebody accepted
  EXPECT_EQ(preflight(link + link), 1);
}

}  // namespace
