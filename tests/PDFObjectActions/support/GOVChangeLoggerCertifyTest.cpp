/*
 * Tests how changes made by visitors become records in an edit history. The fixture installs a
 * workflow that turns each record into a line of text, and a logger that feeds it; a run of the
 * actor then fills lines_, which the tests compare. Pages in these lines count from 0.
 */
#include "PDFObjectActions/support/GOVChangeLoggerCertify.h"

#include <gtest/gtest.h>

#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "tests/VisitorFrameworkLayer/shared/IdleWorkflow.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

// Has a history of every document, and writes down what is entered: "text: page page[rects]".
class WrittenHistory final : public IdleWorkflow {
 public:
  explicit WrittenHistory(std::vector<std::string>& lines) : lines_(lines) {}
  bool IsInWorkflow(const GADoc&) override { return true; }
  // The comma operator appends the line and then returns true. The braces show that all records of
  // a run are entered between one suspend and one resume.
  bool SuspendEditLogging(const GADoc&) override { return lines_.emplace_back("{"), true; }
  bool ResumeEditLogging(const GADoc&) override { return lines_.emplace_back("}"), true; }
  bool AddEditLogRecord(const GADoc&, const GvwEditLogRecord& record, std::int32_t&, std::int32_t) override {
    GString text;
    record.GetDescriptionText(GString("enUS"), text);
    std::string line = text.ToUTF8() + ":";
    for (const GvwEditLogRegion& region : record.GetEntries()) {
      line += " " + std::to_string(region.GetPage());
      if (!region.GetRects().IsEmpty()) line += "[" + std::to_string(region.GetRects().GetCount()) + "]";
    }
    return lines_.push_back(line), true;
  }

 private:
  std::vector<std::string>& lines_;
};

}  // namespace

class EditLog : public testing::Test, public VisitorBench {
 protected:
  EditLog() {
    GvwCertifyWorkflowInterface::SetInstance(std::make_unique<WrittenHistory>(lines_));
    // The raw pointer only watches: SetCurrent takes ownership, so logger_ is valid until the
    // destructor sets the current logger to null.
    logger_ = new GOVChangeLoggerCertify;
    GOVChangeLogger::SetCurrent(std::unique_ptr<GOVChangeLogger>(logger_));
  }
  ~EditLog() override {
    // The logger goes before the workflow it writes to, and both go before lines_ is destroyed, to
    // which the workflow holds a reference.
    GOVChangeLogger::SetCurrent(nullptr);
    GvwCertifyWorkflowInterface::SetInstance(nullptr);
  }

  std::vector<std::string> lines_;
  GOVChangeLoggerCertify* logger_;
};

TEST_F(EditLog, HasOneRecordForWhatOneActionDoes) {
  const auto document = Open("annot /F 4 & annot /F 4 & next & annot /F 4 & page /Rotate 90");
  GOVActor::GetCurrent()->Act(*document, MakeVisitors("1215 ; 3181:1=false ; 2086:1=1"), GOVScope());
  // Page 0 has two changed annotations but is named once. The binding belongs to the document, so
  // its record names no page.
  EXPECT_EQ(lines_,
            (std::vector<std::string>{"{", "Set binding to right:", "Change annotations' print setting: 0 1", "}"}));
}

TEST_F(EditLog, GathersThePagesOfEachOfSeveralActions) {
  const auto document = Open("annot /F 4 & next & annot /F 4 & next & annot /F 4");
  GOVActor::GetCurrent()->Act(*document, MakeVisitors("1215 ; 3181:1=false ; 2064:1=1 2=true"), GOVScope());
  EXPECT_EQ(lines_, (std::vector<std::string>{"{", "Change annotations' print setting: 0 1 2",
                                              "Change annotation flags: 0 1 2", "}"}));
}

TEST_F(EditLog, IsLeftAloneWithoutAHistory) {
  // The logger of the fixture stays, but the workflow behind it is replaced by one without a
  // history.
  GvwCertifyWorkflowInterface::SetInstance(std::make_unique<IdleWorkflow>());
  EXPECT_FALSE(logger_->IsRecording());
  EXPECT_TRUE(lines_.empty());
}
