#pragma once

#include <string>
#include <vector>

class GPathName;
class TestPdf;
class VisitorBench;

// The .cases files below a folder of the checkout, as paths from its root, in order.
std::vector<std::string> FindCaseFiles(const std::string& folder);

struct CaseRow {
  int line;
  std::vector<std::string> columns;
};
// The rows of such a file, with its names ("let X = ...", "$X") filled in.
std::vector<CaseRow> ReadCaseRows(const std::string& text);

// Runs the rows for the class after which the file is named. Answers one complaint for each that fails, with file,
// line, and what was expected and found. docs/adding-a-visitor.md tells the form.
std::vector<std::string> RunCases(const std::string& path, const std::string& text);

// Holds a saved file to the column "after" of a row; throws std::runtime_error where it differs.
void CompareSavedFile(VisitorBench& bench, const TestPdf& before, const GPathName& saved, const std::string& expected);
