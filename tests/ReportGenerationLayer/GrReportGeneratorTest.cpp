/*
 * Checks how findings logged for a document become report items, counts, a summary and a result
 * code, and how an item is traced back to places on its pages. The tests log into set_ through
 * TestFindings and then call Generate(), which builds items and counts from what is logged by
 * then. The location tests go on from the first item: its subjects are sorted by page, and a
 * GrItemQuadLocator for one page turns them into quads in page coordinates.
 */
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "ReportGenerationLayer/generator/GrItemQuadLocator.h"
#include "ReportGenerationLayer/generator/GrWorkflowReportInfo.h"
#include "tests/ReportGenerationLayer/ReportTest.h"

namespace {

using enum GrCategory;
using Texts = std::vector<std::string>;

class Generator : public ReportTest {
 protected:
  // Keeps the order of the report. Items whose configuration has no kind are passed over, so the
  // fonts of EndsAListAtItsLimit are counted there but do not show up in its texts.
  Texts GetTexts() const {
    Texts texts;
    for (const GrReportItem* item : generator_->GetItems()) {
      if (GrItemKindOf(item->GetConfiguration())) texts.push_back(item->FormatText().ToUTF8());
    }
    return texts;
  }
};

TEST_F(Generator, WithoutFindingsIsClean) {
  EXPECT_EQ(Generate().GetResultCode(), GrReportGenerator::kClean);
  EXPECT_EQ(generator_->MakeResultSummary().ToUTF8(), "No errors or warnings");
}

TEST_F(Generator, SortsByKindThenByRecordPageAndText) {
  LoadPages({{""}, {""}, {""}});
  TestFindings(set_, kFix).Log(Page(), "fix");
  TestFindings(set_, kSignOff).Log(Page(), "sign-off");
  TestFindings(set_, kCheck, GrWarningLevel::kCaution).Log(Page(1), "warning");
  TestFindings(set_, kAnticipatedFailure, GrWarningLevel::kCaution).Log(Page(), "mild failure");
  TestFindings errors(set_, kCheck);
  errors.Log(Page(2), "a");
  errors.LogID(Page(), std::make_unique<GrAreaID>(GRect{0, 0, 1, 1}), "c");
  errors.Log(Page(), "b");
  errors.Log(*document_, "d");
  // A second TestFindings is a record of its own. Within one record the document goes before the
  // pages ("d" before "b"), yet this finding comes after "a" on the third page, so the record
  // weighs more than the page.
  TestFindings(set_, kCheck).Log(*document_, "later error");
  TestFindings(set_, kAnticipatedFailure).Log(Page(), "severe failure");
  TestFindings(set_, kFailure).Log(Page(), "failure");
  const GrReportCounts& counts = Generate().GetCounts();
  EXPECT_EQ(GetTexts(),
            (Texts{"Found failure", "Found severe failure", "Found d", "Found b", "Found c", "Found a",
                   "Found later error", "Found mild failure", "Found warning", "Found sign-off", "Found fix"}));
  // An anticipated failure counts as a failure at the default level and as a non-critical one at
  // kCaution.
  EXPECT_EQ(generator_->MakeResultSummary().ToUTF8(),
            "5 errors, 1 warning, 2 failures, 1 non-critical failure, 1 fix, 1 signoff");
  EXPECT_EQ(generator_->GetResultCode(), GrReportGenerator::kErrors);
  EXPECT_TRUE(counts.documentError && counts.pageError);
  // Indexes 0 and 2 are told as pages 1 and 3. The warning on index 1 adds nothing.
  EXPECT_EQ(counts.errorPages, GRangeSet(GString("1,3")));
}

TEST_F(Generator, OnlyErrorsWarningsAndCriticalFailuresDecide) {
  Load("");
  TestFindings(set_, kFix).Log(Page(), "");
  EXPECT_EQ(Generate().MakeResultSummary().ToUTF8(), "No errors or warnings, 1 fix");
  TestFindings(set_, kAnticipatedFailure, GrWarningLevel::kCaution).Log(Page(), "");
  EXPECT_EQ(Generate().GetResultCode(), GrReportGenerator::kClean);
  TestFindings(set_, kCheck, GrWarningLevel::kCaution).Log(Page(), "");
  EXPECT_EQ(Generate().GetResultCode(), GrReportGenerator::kWarningsOnly);
}

TEST_F(Generator, EndsAListAtItsLimit) {
  LoadPages({{""}, {""}, {""}, {""}, {""}});
  TestFindings errors(set_, kCheck), fonts(set_, kFontInfo);
  int page = 0;
  for (const char* name : {"a", "b", "c", "d", "a"}) {
    errors.Log(Page(page), name);
    fonts.Log(Page(page++), name);
  }
  SetPreference("MaxNumReportItems", "2");
  // The notice that ends the list counts as an error too: two items and the notice make 3. The
  // second "a" takes no room, since it joins the item of the first as another instance.
  EXPECT_EQ(Generate().GetCounts().errors, 3);
  EXPECT_EQ(GetTexts(), (Texts{"Found a", "Found b", "Too many errors. Reported list is incomplete."}));
  EXPECT_EQ(generator_->GetItems()[0]->GetInstanceCount(), 2);
  EXPECT_EQ(generator_->GetCounts().perCategory[static_cast<std::size_t>(kFontInfo)], 2);
  // What has no room is told all the same.
  EXPECT_EQ(generator_->GetCounts().errorPages.GetCount(), 5);
  EXPECT_TRUE(generator_->IsIncomplete(kFontInfo));
  EXPECT_FALSE(generator_->IsIncomplete(kImageInfo));
  SetPreference("MaxNumReportItems", "many");
  EXPECT_EQ(Generate().GetCounts().errors, 1);
}

TEST_F(Generator, FindsTheCornersOfWhatAnItemIsAbout) {
  Load("1 2 3 4 re f 2 0 0 2 10 10 cm /X Do", "/XObject << /X 10 0 R >>", FormObject(10, "0 0 1 1 re f 5 5 1 1 re f"),
       "/CropBox [0 0 99 99] /Annots [<< /Subtype /Link /Rect [7 7 8 8] >>]");
  TestFindings check(set_, kCheck);
  check.LogAnnotation(Page(), 0, "");
  // The second square of the form reaches from 5 5 to 6 6. The page's matrix doubles that and adds
  // 10, which gives 20 to 22 in both directions.
  check.Log(ObjectAt<GOForm>(1).GetContent()->GetObjectAt(1), "");
  check.Log(ObjectAt(0), "");
  check.Log(Page(), "");
  const GrItemSubjects subjects = GrSortSubjectsByPage(*Generate().GetItems()[0]);
  const auto collect = [&] {
    std::vector<GRect> boxes;
    GrItemQuadLocator locator(*document_, *set_.GetDatabase(false), 0);
    for (const GQuad& quad : locator.CollectItemQuads(subjects)) {
      boxes.push_back({quad.corners[0].x, quad.corners[0].y, quad.corners[2].x, quad.corners[2].y});
    }
    return boxes;
  };
  EXPECT_EQ(collect(), (std::vector<GRect>{{0, 0, 99, 99}, {1, 2, 4, 6}, {20, 20, 22, 22}, {7, 7, 8, 8}}));
  // Taking out object 0 moves the form from index 1 to 0. After that neither the path nor the
  // square inside the form is found, so the page alone remains.
  Page().GetContent()->DeleteObjectAtIndex(0);
  Page().RemoveAnnotation(Page().GetAnnotation(0));
  EXPECT_EQ(collect(), (std::vector<GRect>{{0, 0, 99, 99}}));
  Page().SetBox(GOPage::kCropBox, {}, false);  // viewers show the whole page
  EXPECT_EQ(collect(), (std::vector<GRect>{Page().GetBox(GOPage::kMediaBox)}));
}

// Such gradients have no end of their own.
TEST_F(Generator, FindsAGradientByTheFormThatLimitsIt) {
  const std::string gradient =
      "<< /ShadingType 2 /ColorSpace /DeviceGray /Coords [0 0 0 9]"
      " /Function << /FunctionType 2 /Domain [0 1] /N 1 >> >>";
  Load("0 0 30 15 re W n 2 0 0 2 10 10 cm /X Do", "/XObject << /X 10 0 R >> /Shading << /G " + gradient + " >>",
       FormObject(10, "/G sh"));
  TestFindings check(set_, kCheck);
  // The clip path paints nothing and is no object, so the form has index 0. Its origin lands at 10
  // 10 and the page's clip ends at 30 15, which are the corners expected.
  check.Log(ObjectAt<GOForm>(0).GetContent()->GetObjectAt(0), "");
  const GrItemSubjects subjects = GrSortSubjectsByPage(*Generate().GetItems()[0]);
  GrItemQuadLocator locator(*document_, *set_.GetDatabase(false), 0);
  const GTable<GQuad> quads = locator.CollectItemQuads(subjects);
  ASSERT_EQ(quads.GetCount(), 1);
  EXPECT_EQ(quads[0].GetBounds(), (GRect{10, 10, 30, 15}));
}

TEST_F(Generator, FindsAreasAndWhatIsGoneWhereThePageWasMovedTo) {
  LoadPages({{"1 1 8 8 re f"}, {"1 1 8 8 re f"}});
  TestFindings check(set_, kCheck);
  check.LogID(Page(), std::make_unique<GrAreaID>(GRect{1, 2, 3, 4}), "");
  check.LogID(Page(), std::make_unique<GrUniqueObjectID>(std::make_unique<GrRemovedContentObjectID>(GRect{5, 5, 6, 6})),
              "");
  check.LogID(Page(1), std::make_unique<GrAreaID>(GRect{1, 2, 3, 4}), "");
  {
    // The moves run inside the scope of the database that holds the findings, and the scope ends
    // before Generate(). Corner 1 2 becomes 11 22 by the translation and 22 44 by the scaling. The
    // second page is not moved, so its area stays at 1 2.
    const GrReportDatabaseScope scope(*set_.GetDatabase(false));
    GOVTransformPage::MoveAll(Page(), GMatrix::Translation(10, 20));
    GOVTransformPage::MoveAll(Page(), GMatrix::Scaling(2, 2));
  }
  const GrItemSubjects subjects = GrSortSubjectsByPage(*Generate().GetItems()[0]);
  std::vector<GRect> boxes;
  for (const int page : {0, 1}) {
    GrItemQuadLocator locator(*document_, *set_.GetDatabase(false), page);
    for (const GQuad& quad : locator.CollectItemQuads(subjects)) boxes.push_back(quad.GetBounds());
  }
  EXPECT_EQ(boxes, (std::vector<GRect>{{22, 44, 26, 48}, {30, 50, 32, 52}, {1, 2, 3, 4}}));
}

TEST_F(Generator, WorkflowStatus) {
  GrWorkflowReportInfo info;
  info.incoming.FillProfile(nullptr, nullptr);
  info.incoming.SetDocumentStatus(GvpPreflightState::kSuccess);
  EXPECT_EQ((info.incoming.profileName + info.incoming.profileStatus).ToUTF8(), "-no profile");
  EXPECT_EQ(info.incoming.documentStatus.ToUTF8(), "Not preflightable");
  info.SetWorkflowState(GrWorkflowReportInfo::kAccepted);
  // The first state stands: a later rejection does not undo the acceptance.
  info.SetWorkflowState(GrWorkflowReportInfo::kRejected);
  EXPECT_TRUE(info.IsAccepted());
  // Once a state is set, a result leaves the outgoing status empty. After outgoingStatusSet is put
  // back to false, the next result is written.
  info.SetOutgoingResult(true);
  EXPECT_TRUE(info.outgoing.documentStatus.IsEmpty());
  info.outgoingStatusSet = false;
  info.SetOutgoingResult(false);
  EXPECT_EQ(info.outgoing.documentStatus.ToUTF8(), "Preflighted with errors");
}

}  // namespace
