/*
 * Logs findings while a document, a page and perhaps one object are current, then reads the report
 * back as lines of text. Hit readies the logger and logs one instance inside the contexts that At
 * opens. Items flushes the database and drops the lines common to any run, Read turns the rest
 * into text, and ExpectLines makes the same comparison again on a saved copy. Tests open a
 * GrReportDatabaseScope around Hit to choose the database that receives the finding.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "ReportDatabaseLayer/GrDefaultLogging.h"
#include "ReportDatabaseLayer/storage/GrRDBIterator.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

inline const GText kThinLineMessage{9900001, "Thin line"};
inline const GText kWideLineMessage{9900002, "Line of %[...]Width% in %Color% is over %Limit%"};
inline const GText kStandardFrameMessage{9900003, "Standard : %Context%"};

// The logger of a check with one message.
class TestLogger : public GrDefaultLogging {
 public:
  explicit TestLogger(std::int32_t message = kThinLineMessage)
      : GrDefaultLogging(GrWarningLevel::kEnforce), message_(message) {}
  std::int32_t GetActionID() const override { return 77; }
  GrCategory GetCategory() const override { return GrCategory::kCheck; }
  int preparations = 0;

 private:
  // Runs again when the logger meets another database, which the tests count through preparations.
  void CreateMessages() override {
    ++preparations;
    SetContextMessage(message_);
    // Printed as 0.33333 in the expected lines, so these also pin how a number is rounded.
    SetConstant("Limit"_name, std::make_unique<GrValueNumber>(1.0 / 3));
  }
  std::int32_t message_;
};

using Lines = std::vector<std::string>;

class FindingsTest : public ContentTest {
 protected:
  // "0 0 1 1 re f", "10 0 1 1 re f", ...
  static std::string Squares(int count) {
    std::string content;
    for (int i = 0; i < count; ++i) content += std::to_string(10 * i) + " 0 1 1 re f\n";
    return content;
  }
  // Calls `log` while a page, and one of its objects unless that is -1, is current.
  template <class Log>
  void At(int page, int object, Log&& log) {
    const auto document = GOContextGuard::GOContextGuardDocument(*document_);
    const auto onPage = GOContextGuard::GOContextGuardPage(&Page(page));
    // Leaves before the element guard, so that the finding belongs to the page itself or to
    // whatever context the caller has opened around it.
    if (object < 0) return log();
    const auto element = GOContextGuard::GOContextGuardElement(ObjectAt(object, page));
    log();
  }
  void Hit(GrDefaultLogging& logger, int page, int object) {
    // The constants must be ready before LogInstance.
    logger.MakeConstants();
    At(page, object, [&] { logger.LogInstance(); });
  }
  // Flushes; without the lines about file and engine.
  static std::vector<GrReportItem> Items(GrReportDatabase& database) {
    database.Flush();
    std::vector<GrReportItem> items = GrCollectReportItems(database);
    std::erase_if(items, [](const GrReportItem& item) { return item.GetActionID() == -1; });
    return items;
  }
  static Lines Read(GrReportDatabase& database) {
    Lines lines;
    for (const GrReportItem& item : Items(database)) lines.push_back(item.GetText().ToUTF8());
    return lines;
  }
  GPathName Store(GrReportDatabase& database, const std::string& name = "findings.rdb2") {
    database.SaveAs(folder_ / name);
    return folder_ / name;
  }
  // Both now and from a file.
  void ExpectLines(GrReportDatabase& database, const Lines& expected) {
    EXPECT_EQ(Read(database), expected);
    GrReportDatabase again(Store(database, "again.rdb2"));
    // The copy gets the same parent, so that both reads work under equal conditions.
    again.SetParentDatabase(database.GetParentDatabase());
    EXPECT_EQ(Read(again), expected) << "from the file";
  }
};
