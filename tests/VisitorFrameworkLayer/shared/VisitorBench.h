#pragma once

#include <memory>
#include <string>
#include <vector>

#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"
#include "tests/TestFolder.h"
#include "tests/VisitorFrameworkLayer/shared/TestPdf.h"

class GrReportDatabase;

// What a run has left in its database and told the change logger.
struct RunResult {
  std::vector<std::string> findings;  // "Changed line cap (2x on page 1)", failures too
  int hits = 0;                       // instances of fixes
  int failures = 0;
  int changes = 0;

  std::string GetText() const;  // the findings between " & "
};

// While it lives the visitor module runs, with the standard fonts and with lengths in points. It has the steps of a
// row of cases, for tests that need more than a row and for govrun; documents must go before it does.
//   class MyTest : public testing::Test, public VisitorBench {};
//   const auto document = Open("0 0 m 9 9 l S");
//   EXPECT_EQ(RunVisitors(*document, MakeVisitors("1008:1=2")).hits, 1);
class VisitorBench {
 public:
  VisitorBench();
  ~VisitorBench();

  std::unique_ptr<GODocument> Open(const TestPdf& pdf);
  GPathName Save(GODocument& document);

  // From "2104:1=16913 ; 2007:1=2,2=3", with logging on. A class name serves as an ID, and `subject` where there is
  // neither. Values are written as in PDF, or as 0xFF; "v=1" is the version of the settings, else the newest; a word in
  // the place of a tag is a parameter's key. Throws std::runtime_error for what it can't make.
  static GOVTable MakeVisitors(const std::string& list, const std::string& subject = "");
  // Every check and inform as its prototype stands, with logging on, but those that call web addresses.
  static GOVTable MakeAllChecks(bool alsoRendering = true);
  static RunResult RunVisitors(GODocument& document, const GOVTable& table, const GOVScope& scope = GOVScope());
  static RunResult ReadFindings(GrReportDatabase& database);
  // "page 1, path 2, text 1": objects by kind and number, in the order of the walk, or "all". Sub-paths, marks, fonts
  // and colour spaces are named only when `alsoKinds` has the word "subpath", "mark", "font" or "space".
  static std::string Selected(GODocument& document, const GOVTable& selectors, const std::string& alsoKinds = "");

  static std::string GetClassName(const GOVisitorBase& visitor);
  // A new dictionary of the default document with the visitor's stored form.
  static GADict WriteVisitor(const GOVisitorBase& visitor);
  // The pairs of "1=2, Key=(text)".
  static std::vector<std::pair<std::string, GAObject>> ParseSettings(const std::string& text, const GADoc& doc);

 protected:
  TestFolder folder_;

 private:
  GPathName NewPath() { return folder_ / (std::to_string(++files_) + ".pdf"); }
  int files_ = 0;
};
