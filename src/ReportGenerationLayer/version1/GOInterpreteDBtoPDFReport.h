#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "ReportGenerationLayer/version1/InterpreterChapter.h"

class GmProfile;
class GPathName;
class GrReportDatabaseV1;
class GrReportFileInfo;
class GrWorkflowReportInfo;

// Turns the findings of an old report into the chapters of a PDF report. An object makes one report.
class GOInterpreteDBtoPDFReport final : public GODBInterpreter, GNonCopyable {
 public:
  // Of chapters that are left out when they would be empty.
  enum ChapterMask : std::uint32_t { kDropOPI = 1, kDropColors = 2, kDropImages = 4, kDropFonts = 8 };
  struct Report {
    std::vector<InterpreterChapter> chapters;
    bool passed;  // without errors
  };

  GOInterpreteDBtoPDFReport();
  // The workflow may be null; it learns the result.
  Report MakeReport(GrReportDatabaseV1& database, const GrReportFileInfo& fileInfo, std::uint32_t chapterMask,
                    GrWorkflowReportInfo* workflow);

  void SetEntryIndex(std::int32_t index) override { instanceIndex_ = index; }

  void AddInfoItem(std::int32_t label, std::int32_t value) override;
  void AddInfoNumber(const GString& label, std::int32_t number) override;
  void AddInfoPages(const GString& label, const GRangeSet& pages) override;
  void AddFontRow(const GString& name, std::int32_t type, std::int32_t encoding, std::int32_t embedded,
                  std::int32_t subset, const Place& place) override;
  void AddFontRowText(const GString& name, std::int32_t type, const GString& encoding, std::int32_t embedded,
                      std::int32_t subset, const Place& place) override;
  void BeginColorEntry(std::int32_t label, std::int32_t value, const Place& place) override;
  void AddColorItem(std::int32_t label, std::int32_t value) override;
  void AddColorText(std::int32_t label, const GString& text) override;
  void AddColorNumber(std::int32_t label, double number, std::int32_t digits) override;
  void AddColorNumbers(std::int32_t label, const GTable<double>& numbers, std::int32_t digits) override;
  void EndColorEntry() override { colors_.rows.emplace_back(); }
  void AddImageRow(const GODBImageRow& image, const Place& place) override;
  void BeginOPIEntry(const GOOpiInfo& info, const Place& place) override;
  void AddOPIItem(std::int32_t label, std::int32_t value) override;
  void EndOPIEntry() override { opi_.rows.emplace_back(); }

  void PutMessage(Kind kind, const GString& text, std::int32_t count, Mode) override {
    File(kind, text, count, nullptr, true);
  }
  void PutMessageUncounted(Kind kind, const GString& text, Mode) override {
    File(kind, text, 1, nullptr, recordID_ != -1);
  }
  void PutPlacedMessage(Kind kind, const GString& text, const Place& place, Mode) override {
    File(kind, text, 1, &place, true);
  }
  void PutObjectMessage(Kind kind, const GString& text, std::int32_t count, const Place& place, Mode) override {
    File(kind, text, count, &place, true);
  }
  void PutFreeMessage(Kind kind, const GString& text, std::int32_t count, Mode) override {
    File(kind, text, count, nullptr, false);
  }
  void PutFreeObjectMessage(Kind kind, const GString& text, std::int32_t count, const Place& place, Mode) override {
    File(kind, text, count, &place, false);
  }

 private:
  std::vector<InterpreterRow>& LinesOf(Kind kind);
  void File(Kind kind, const GString& text, std::int32_t count, const Place* place, bool linksToEntry);
  bool InterpretDatabase(GrReportDatabaseV1& database);
  bool InterpretID(GrReportDatabaseV1& database, std::int32_t id);

  InterpreterChapter errors_, fileInfo_, fonts_, colors_, images_, opi_;
  std::vector<InterpreterRow> warningLines_, fixLines_;  // they follow the errors
  std::int32_t recordID_ = -1, instanceIndex_ = -1;
};

// The rows that tell of the document itself, and the chapter on the workflow.
std::vector<InterpreterRow> MakeFileInformationRows(const GrReportFileInfo& info);
InterpreterChapter MakeWorkflowChapter(const GrWorkflowReportInfo& workflow);

// Writes the PDF report of these findings, with the findings, the profile (which may be null) and the facts in it. True
// for a failure; a file that was at the path is then as it was.
bool GrCreatePDFReportDocument(const GPathName& path, GrReportDatabaseV1& database, const GmProfile* profile,
                               GrReportFileInfo fileInfo);
