/*
 * Turns the records of an old report database into tables for the page writer. MakeReport fills in
 * the file facts, runs InterpretDatabase over the records, then picks the chapters for the result.
 * Interpreters answer through the GODBInterpreter methods, which append rows to the chapter
 * members, while messages pass through File into a list for their kind. Those lists are joined at
 * the end, so errors come first, then warnings, then fixes. Chapters are moved out, so an object
 * serves one report.
 */
#include "ReportGenerationLayer/version1/GOInterpreteDBtoPDFReport.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "ReportDatabaseLayer/version1/GrReportDatabaseV1.h"
#include "ReportGenerationLayer/generator/GrWorkflowReportInfo.h"
#include "ReportGenerationLayer/version1/GODBSystemRecords.h"
#include "ReportGenerationLayer/version1/Texts.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

struct OldChapterTexts {
  static inline const GText kKinds[] = {{301000, "Fixed"}, {301001, "Warning"}, {301002, "Error"}};
  static inline const GText kErrors{301003, "Errors & Warnings"};
  static inline const GText kSeverity{301004, "Severity"};
  static inline const GText kDescription{301005, "Description"};
  static inline const GText kNoErrors{301006, "No Errors or Warnings"};
  static inline const GText kFileInformation{302001, "General File Information"};
  static inline const GText kFonts{303001, "Font Information"};
  static inline const GText kFontColumns[] = {{303002, "PostScript font name"},
                                              {303003, "Type"},
                                              {303004, "Encoding"},
                                              {309206, "Embedded As"},
                                              {303006, "Subset"}};
  static inline const GText kNoFonts{303007, "No Fonts"};
  static inline const GText kColors{304001, "Color Information"};
  static inline const GText kColorColumns[] = {{304002, "Item"}, {304003, "Value"}};
  static inline const GText kNoColors{304004, "No Colors"};
  static inline const GText kImages{305001, "Image Information"};
  static inline const GText kImageColumns[] = {{305002, "Type"},
                                               {305003, "Color Space"},
                                               {305004, "Size (pixels)"},
                                               {305019, "Resolution (ppi)"},
                                               {305006, "!Page"},
                                               {305007, "!Angle (degrees)"},
                                               {305008, "!Skew"},
                                               {305009, "!Flipped"},
                                               {305010, "!Custom Transfer"},
                                               {305011, "!Custom Halftone"},
                                               {305012, "!Custom BG"},
                                               {305013, "!Custom UCR"}};
  static inline const GText kNoImages{305014, "No Images"};
  static inline const GText kOPI{306001, "OPI Information"};
  static inline const GText kOPIColumns[] = {{306002, "Item"}, {306003, "Value"}};
  static inline const GText kNoOPI{306004, "No OPI"};
  static inline const GText kUnknownAction{
      308188, "The original report contains an Action that is unknown to this version of %1"};
  static inline const GText kUseLatest{308189, "Please use the latest version of %1"};
};

// The number of columns made so far picks the next header: for places {0, 80}, 0 takes headers[0]
// and 80 takes headers[1]. There must be at least as many headers as places.
InterpreterChapter NewChapter(const GText& title, std::span<const GText> headers,
                              std::initializer_list<std::int32_t> places) {
  InterpreterChapter chapter{title.ToString(), {}};
  for (const std::int32_t x : places) chapter.columns.push_back({headers[chapter.columns.size()].ToString(), x});
  return chapter;
}

GString WithCount(const GString& text, std::int32_t count) {
  return text + GString(" (") + GString::GStringFromLong(count) + GString("x)");
}

}  // namespace

GOInterpreteDBtoPDFReport::GOInterpreteDBtoPDFReport() {
  using Texts = OldChapterTexts;
  errors_ = NewChapter(Texts::kErrors, std::array{Texts::kSeverity, Texts::kDescription}, {0, 80});
  fileInfo_ = NewChapter(Texts::kFileInformation, std::array{GrOldTexts::kItem, GrOldTexts::kValue}, {0, 160});
  fonts_ = NewChapter(Texts::kFonts, Texts::kFontColumns, {0, 190, 250, 325, 400});
  colors_ = NewChapter(Texts::kColors, Texts::kColorColumns, {0, 140});
  // Twelve places for twelve headers, in the order in which AddImageRow fills its cells. The last
  // six stand 16 points apart and hold just a "+" or "-".
  images_ = NewChapter(Texts::kImages, Texts::kImageColumns, {0, 65, 144, 229, 328, 358, 390, 406, 422, 438, 454, 470});
  opi_ = NewChapter(Texts::kOPI, Texts::kOPIColumns, {0, 140});
}

// Errors go straight into the chapter's rows; the other two kinds wait until InterpretDatabase
// appends them.
std::vector<InterpreterRow>& GOInterpreteDBtoPDFReport::LinesOf(Kind kind) {
  return kind == Kind::kFixed ? fixLines_ : kind == Kind::kWarning ? warningLines_ : errors_.rows;
}

// The value of the kind doubles as the message ID of the severity text. A count of 1 adds nothing,
// one of 3 adds " (3x)". recordID_ and instanceIndex_ go into the link as they stand, so they must
// be set before a message is filed.
void GOInterpreteDBtoPDFReport::File(Kind kind, const GString& text, std::int32_t count, const Place* place,
                                     bool linksToEntry) {
  InterpreterRow& row = LinesOf(kind).emplace_back();
  row.cells = {LookupMessage(static_cast<std::uint32_t>(kind)), count > 1 ? WithCount(text, count) : text};
  if (place) row.links.push_back({place->n, InterpreterAreaLink{*place}});
  if (linksToEntry) row.links.push_back({1, InterpreterActionLink{"Lumarin", recordID_, instanceIndex_}});
}

bool GOInterpreteDBtoPDFReport::InterpretID(GrReportDatabaseV1& database, std::int32_t id) {
  recordID_ = id;
  GrReportDataV1 data(database, id, 0);
  if (IsSystemRecordID(id)) return InterpretSystemRecords(*this, data, id);
  const std::unique_ptr<GOVisitorBase> visitor = GOVisitorRegistry::CreateByID(id);
  // A visitor that cannot read these entries is treated like a missing one.
  if (visitor && CanVisitorReadEntries(*visitor, data)) return visitor->InterpretRecord(data);

  // No visitor can judge this record, so its stored entries decide: with an error entry the report
  // fails, otherwise the unknown action is just a warning.
  const Kind kind = HasErrorEntry(database, id) ? Kind::kError : Kind::kWarning;
  const GString& product = GrOldTexts::GetNeutral(GrOldTexts::kProductName);
  File(kind, OldChapterTexts::kUnknownAction.Format(product), 1, nullptr, false);
  // Goes into the same list at once, so it stays below File's row when the lists are joined. The
  // empty first cell avoids a second severity.
  LinesOf(kind).push_back({{GString(), OldChapterTexts::kUseLatest.Format(product)}});
  return kind != Kind::kError;
}

bool GOInterpreteDBtoPDFReport::InterpretDatabase(GrReportDatabaseV1& database) {
  const GODBInterpreterScope current(*this);
  bool passed = true;
  // The &= calls InterpretID even after a failure; a short-circuiting && would lose the rows of
  // later records.
  for (const std::int32_t id : database.ListVisitorIDs()) passed &= InterpretID(database, id);
  // With -1, PutMessageUncounted adds no link to an entry, since no record is being read any more.
  recordID_ = instanceIndex_ = -1;
  InterpretSingleError(*this, database);
  for (auto* lines : {&warningLines_, &fixLines_}) std::ranges::move(*lines, std::back_inserter(errors_.rows));
  return passed;
}

GOInterpreteDBtoPDFReport::Report GOInterpreteDBtoPDFReport::MakeReport(GrReportDatabaseV1& database,
                                                                        const GrReportFileInfo& fileInfo,
                                                                        std::uint32_t chapterMask,
                                                                        GrWorkflowReportInfo* workflow) {
  // Assigned, not appended, so this must come before InterpretDatabase, whose AddInfo calls put
  // their rows below these.
  fileInfo_.rows = MakeFileInformationRows(fileInfo);
  Report report{{}, InterpretDatabase(database)};
  const auto add = [&](InterpreterChapter& chapter, const GText& whenEmpty, std::uint32_t dropBit) {
    // Rows without cells are the blank lines that end color and OPI entries. A chapter with
    // nothing else counts as empty, as does one without rows.
    if (std::ranges::all_of(chapter.rows, [](const InterpreterRow& row) { return row.cells.empty(); })) {
      // The bit matters just for an empty chapter: with kDropFonts set, a font table that has
      // entries is still shown.
      if (chapterMask & dropBit) return;
      chapter.rows.emplace_back();
      chapter.rows.push_back({{GString(), whenEmpty.ToString()}});
    }
    report.chapters.push_back(std::move(chapter));
  };
  add(errors_, OldChapterTexts::kNoErrors, 0);
  report.chapters.push_back(std::move(fileInfo_));
  if (workflow) {
    // Set ahead of MakeWorkflowChapter, which asks the workflow whether it was accepted to choose
    // its outgoing part.
    workflow->SetWorkflowState(report.passed ? workflow->kAccepted : workflow->kRejected);
    workflow->SetOutgoingResult(report.passed);
    if (workflow->incoming.inWorkflow || workflow->outgoing.inWorkflow)
      report.chapters.push_back(MakeWorkflowChapter(*workflow));
  }
  add(fonts_, OldChapterTexts::kNoFonts, kDropFonts);
  add(colors_, OldChapterTexts::kNoColors, kDropColors);
  add(images_, OldChapterTexts::kNoImages, kDropImages);
  add(opi_, OldChapterTexts::kNoOPI, kDropOPI);
  return report;
}
