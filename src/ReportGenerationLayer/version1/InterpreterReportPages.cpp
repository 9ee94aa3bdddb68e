/*
 * Turns chapters of table rows into PDF pages, tracking the open page in page_ and the next free
 * baseline in y_. A chapter starts a page, draws its title, bookmark and column headers, then its
 * rows; a row that reaches the bottom margin ends the page and starts another with the headers
 * repeated. The footer goes on as each page ends, and that is also when the page's font use is
 * collected. The fonts are cut down once, after the last chapter, because all pages share them.
 */
#include "ReportGenerationLayer/version1/InterpreterReportPages.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/annotations/GOBookmark.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectToolsLayer/text/GtxFontSubsets.h"
#include "PDFObjectToolsLayer/text/GtxTextWriter.h"
#include "ReportGenerationLayer/document/GrReportActions.h"
#include "ReportGenerationLayer/document/GrReportPrivateData.h"
#include "ReportGenerationLayer/layout/GrAlternateFontSupport.h"
#include "ReportGenerationLayer/layout/GrReportFontCache.h"

namespace {

GString ReportLanguage() {
  GString language;
  GetCurrentLanguage(language);
  return language;
}

// Keeps references to the report and the info, so both must outlive it. The drawing methods work
// on page_ and y_, which hold good only between BeginPage and EndPage.
class InterpreterPageWriter {
 public:
  InterpreterPageWriter(GODocument& report, const InterpreterReportInfo& info)
      : report_(report), doc_(report.GetGADocRefConst()), info_(info), fonts_(report) {
    // For Japanese and Chinese all three text fonts resolve to the one font named for the
    // language, so title, body and bold differ only in size there. The symbol font doesn't depend
    // on the language.
    const auto font = [&](const GText& name) {
      return fonts_.GetFont(IsCJKLanguage() ? GrReportFontNameForLanguage(ReportLanguage()) : name.ToString(), true);
    };
    symbolFont_ = GOObjectFactory::GetInstance()->CreateStandardFontResource(kSymbolFont.ToString(), nullptr, doc_);
    titleFont_ = font(kTitleFont);
    bodyFont_ = font(kBodyFont);
    boldFont_ = font(kBoldFont);
  }

  // `number` is the chapter's index from 0, the same count that kJapaneseShifts uses. The columns
  // are copied first, so the shifts leave the caller's chapter as it was.
  void WriteChapter(const InterpreterChapter& chapter, std::size_t number) {
    columns_ = chapter.columns;
    for (const Shift& shift : kJapaneseShifts) {
      // Several shifts can apply to one chapter: in chapter 2, columns 1 to 4 move right by 30,
      // 40, 40 and 20. The size check skips a shift whose column the chapter doesn't have.
      if (ReportLanguage() == GString("jaJA") && shift.chapter == number && shift.column < columns_.size())
        columns_[shift.column].x += shift.by;
    }
    BeginPage();
    // Called here and not in BeginPage, so the label stands on a chapter's first page and not on
    // the pages its rows run on to.
    DrawPreReleaseLabel();
    AddText(chapter.title, titleFont_, kTitleSize, {kLeft, kHeight - margin_});
    AddBookmark(chapter.title);
    DrawTableHeader();
    const double size = IsCJKLanguage() ? kCJKTextSize : kTextSize;
    GtxTextWriter cells = MakeWriter(bodyFont_, size, GOColor::Gray(0));
    for (const InterpreterRow& row : chapter.rows) DrawRow(row, cells);
    EndPage();
  }
  // At the end: cuts the fonts down to what was written.
  void Finish() { subsets_.Apply(); }

 private:
  static constexpr double kWidth = 595, kHeight = 792, kLeft = 60, kRight = 535, kPageNumberX = 475;
  static constexpr double kTitleSize = 18, kTextSize = 10.5, kCJKTextSize = 9, kFooterSize = 7.5;
  static constexpr double kBelowTitle = 48, kHeaderHeight = 20, kRowHeight = 15, kFooterLineHeight = 12, kLastLine = 36;
  static constexpr double kMarkWidth = 20;
  struct Shift {
    std::size_t chapter, column;
    std::int32_t by;
  };
  static constexpr Shift kJapaneseShifts[] = {{1, 1, 20}, {2, 1, 30}, {2, 2, 40}, {2, 3, 40},
                                              {2, 4, 20}, {4, 1, 10}, {4, 2, 10}};
  static inline const GText kBodyFont{1000, "Times-Roman"};
  static inline const GText kBoldFont{1001, "Helvetica-Bold"};
  static inline const GText kSymbolFont{1002, "ZapfDingbats"};
  static inline const GText kTitleFont{1003, "Helvetica-BoldOblique"};
  static inline const GText kPage{4513, "Page"};
  static inline const GText kReportFor{4517, "Report for"};
  static inline const GText kCreatedOn{4518, "Created on %s by %s"};
  using Font = GrReportFontCache::Font;

  // What the font lacks comes from others.
  GtxTextWriter MakeWriter(const Font& font, double size, const GOColor& color) {
    GtxTextWriter writer(font, size, 0, color);
    writer.SetOtherFonts(fonts_.GetAltFonts().Clone());
    return writer;
  }
  void AddText(const GString& words, const Font& font, double size, const GPoint& at, double degrees = 0,
               const GOColor& color = GOColor::Gray(0)) {
    GtxTextWriter writer = MakeWriter(font, size, color);
    writer.PlaceLine(writer.MeasureLine(words), at, degrees, *page_->GetContent());
  }

  void BeginPage() {
    const std::int32_t index = report_.GetPageCount();
    // The index is the page count before the insertion, so the new page becomes the last one and
    // GetPage finds it under the same index.
    report_.InsertBlankPage(index, {0, 0, kWidth, kHeight});
    page_ = report_.GetPage(index);
    // With a margin of 72 the title sits at 720 and the headers at 792 - 72 - 48 = 672.
    y_ = kHeight - margin_ - kBelowTitle;
  }

  // Must run for the last page in the report, since the page number printed is simply the page
  // count. The footer comes before Collect so that its characters are counted for the font subsets
  // too.
  void EndPage() {
    const GDateTime now = GDateTime::Now();
    GString date, time;
    now.FormatDate(date, false, GString());
    now.FormatTime(time, false, GString());
    const GString blank(" ");
    double y = margin_ - kFooterLineHeight;
    for (const GString& line : {kReportFor.ToString() + blank + info_.documentPath.GetLeafName(),
                                kCreatedOn.Format(date + blank + time, info_.applicationText), info_.extraFooterLine}) {
      // y moves down only for lines that are written, so an empty extra line leaves no gap. The
      // page number then shares the baseline of the last line.
      if (!line.IsEmpty()) AddText(line, boldFont_, kFooterSize, {kLeft, y -= kFooterLineHeight});
    }
    AddText(kPage.ToString() + blank + GString::GStringFromLong(report_.GetPageCount()), boldFont_, kFooterSize,
            {kPageNumberX, y});
    const auto current = GOContextGuard::GOContextGuardDocument(report_);
    subsets_.Collect(*page_->GetContent(), 0);
    page_->UpdateContent(true);
    page_.Reset();
  }

  void DrawPreReleaseLabel() {
    // The font size shrinks as the label grows, so that the label fits the height of the page: 36
    // characters give 648 / 36 = 18. An empty label has to leave before that division.
    constexpr double kLength = 648;
    const GString& label = info_.preReleaseLabel;
    if (label.IsEmpty()) return;
    AddText(label, bodyFont_, kLength / label.GetCharCount(), {kPageNumberX, kHeight - margin_}, -90,
            GOColor::RGB(0.4, 0, 0.6));
  }

  // Needs the chapter's page to be open, because the bookmark's action leads to page_.
  void AddBookmark(const GString& title) {
    const GSharedObject<GOBookmark> bookmark = GOObjectFactory::GetInstance()->CreateBookmark(doc_, title);
    report_.GetOutlines(true)->AppendChild(*bookmark);
    bookmark->SetAction(GrMakeGoToAction(*page_));
  }

  void DrawTableHeader() {
    constexpr double kSlant = 45, kRuleBelow = 5;
    for (const InterpreterColumn& column : columns_) {
      if (column.header.IsEmpty()) continue;
      // A leading "!" asks for a slanted header and isn't printed: Mid(true) starts at character
      // 1, Mid(false) at 0. Empty headers are skipped first, so there is a character to look at.
      const bool isSlanted = column.header.GetChar(0) == '!';
      AddText(column.header.Mid(isSlanted), boldFont_, kTextSize, {kLeft + column.x, y_}, isSlanted ? kSlant : 0);
    }
    auto rule = std::make_unique<GOPath>();
    GOSubPath& line = rule->AppendSubPath(std::make_unique<GOSubPath>());
    line.MoveTo({kLeft, y_ - kRuleBelow});
    line.LineTo({kRight, y_ - kRuleBelow});
    rule->SetFillMode(kGONoFill);
    rule->SetStroked(true);
    page_->GetContent()->AppendObject(std::move(rule));
    // Leaves y_ at the first row's baseline. With a margin of 72 that is 652, which gives 39 lines
    // at 15 apart, the last at 82; the next would be at 67 and starts a new page.
    y_ -= kHeaderHeight;
  }

  // Long texts go on below, and on the next page.
  void DrawRow(const InterpreterRow& row, GtxTextWriter& writer) {
    constexpr double kGap = 4;
    std::vector<GtxTextWriter::Lines> cells;
    // Starts at 1 so that a row without cells still gets its marks and takes up a line.
    std::size_t lineCount = 1;
    for (std::size_t column = 0; column < std::min(row.cells.size(), columns_.size()); ++column) {
      // A cell ends 4 before the next column, the last one at the right edge: with columns at 0
      // and 100 the widths are 96 and 375. The font size is the least width, for columns that lie
      // too close together or overlap.
      const double end = column + 1 < columns_.size() ? columns_[column + 1].x - kGap : kRight - kLeft;
      cells.push_back(writer.Measure(row.cells[column], std::max(end - columns_[column].x, writer.GetSize())));
      lineCount = std::max(lineCount, cells.back().size());
    }
    for (std::size_t line = 0; line < lineCount; ++line, y_ -= kRowHeight) {
      // Checked before each line, so a row can be split between any two of its lines. A row
      // without cells never starts a page.
      if (!cells.empty() && y_ < margin_) {
        EndPage();
        BeginPage();
        DrawTableHeader();
      }
      // Comes after the page check, so marks and links land on the page that holds the row's first
      // line.
      if (line == 0) DrawMarks(row, writer.GetSize());
      for (std::size_t column = 0; column < cells.size(); ++column) {
        if (line < cells[column].size())
          writer.PlaceLine(cells[column][line], {kLeft + columns_[column].x, y_}, 0, *page_->GetContent());
      }
    }
  }

  // Draws at most one icon and one "?" for a column, but adds an annotation for every link in it.
  // Links count columns from 1, the loop from 0.
  void DrawMarks(const InterpreterRow& row, double size) {
    constexpr std::string_view kAreaIcon = "8", kActionIcon = "N";
    for (std::int32_t column = 0; column < std::ssize(columns_); ++column) {
      const double x = kLeft + columns_[column].x;
      std::string_view icon;
      bool hasWebLink = false;
      for (const InterpreterLink& link : row.links) {
        if (link.column - 1 != column) continue;
        std::visit([&](const auto& target) { AddLink(target, x); }, link.target);
        if (std::holds_alternative<InterpreterWebLink>(link.target)) {
          hasWebLink = true;
        } else if (icon != kAreaIcon) {
          // An area link's icon wins whatever the order: action then area ends as the area icon,
          // and area then action stays so.
          icon = std::holds_alternative<InterpreterAreaLink>(link.target) ? kAreaIcon : kActionIcon;
        }
      }
      if (!icon.empty()) {
        auto mark = std::make_unique<GOText>(icon, symbolFont_);
        mark->SetFontSize(size);
        mark->SetMatrix(GMatrix::Translation(x - kMarkWidth, y_));
        page_->GetContent()->AppendObject(std::move(mark));
      }
      // Two mark widths to the left, where the web link's box begins, so the "?" doesn't cover the
      // icon.
      if (hasWebLink) AddText(GString("?"), boldFont_, size, {x - 2 * kMarkWidth, y_});
    }
  }

  // Over the mark that ends at `right`.
  GRect GetMarkBox(double right) const {
    // Measured from y_, so it must be called before y_ moves on. For right = 100 and y_ = 500 the
    // box runs from 80 to 100 across and from 498 to 512 up.
    constexpr double kBelow = 2, kAbove = 12;
    return {right - kMarkWidth, y_ - kBelow, right, y_ + kAbove};
  }
  void AddLink(const InterpreterAreaLink& link, double x) {
    constexpr double kSmallestSide = 5;
    const GRect& box = link.place.box;
    // Cutting off the fractions can make a thin box collapse: 10.2 to 10.9 becomes 10 to 10, and
    // is then widened to 10 to 15 so that there is an area to show.
    GRect shown{std::trunc(box.x0), std::trunc(box.y0), std::trunc(box.x1), std::trunc(box.y1)};
    if (shown.x0 == shown.x1) shown.x1 += kSmallestSide;
    if (shown.y0 == shown.y1) shown.y1 += kSmallestSide;
    const GPathName& path = info_.documentPath;
    // A relative path can be worked out only between two absolute ones; otherwise the document's
    // path goes into the link unchanged.
    const bool isAbsolute = !path.IsRelative() && !info_.reportFolder.IsRelative();
    const GPathName file = isAbsolute ? GPathName::MakeRelative(path, info_.reportFolder) : path;
    GrAddAnnotation(*page_, GrMakeLink(GrMakeGoToFileAction(doc_, file, link.place.page - 1, shown), GetMarkBox(x)));
  }

  void AddLink(const InterpreterActionLink& link, double x) {
    const GADict action = GrMakeAction(doc_, GInternedName(link.subtype.c_str()));
    action.Put("NVRL:ActionID"_name, GANumber(doc_, link.actionID));
    // -1 stands for no sub-action, and the key is then left out.
    if (link.actionSub != -1) action.Put("NVRL:ActionSub"_name, GANumber(doc_, link.actionSub));
    GrAddAnnotation(*page_, GrMakeHostLink(action, GetMarkBox(x)));
  }

  void AddLink(const InterpreterDataLink& link, double x) {
    const GADict action = GrMakeAction(doc_, GInternedName(link.subtype.c_str()));
    action.Put("NVRL:Data1"_name, GANumber(doc_, link.data[0]));
    action.Put("NVRL:Data2"_name, GANumber(doc_, link.data[1]));
    action.Put("NVRL:Data3"_name, GANumber(doc_, link.data[2]));
    GrAddAnnotation(*page_, GrMakeHostLink(action, GetMarkBox(x), false));
  }

  // Without a subtype this is an ordinary URI link. With one it becomes a host link that carries
  // the address as well, and its ActionID is a name, where an action link's is a number.
  void AddLink(const InterpreterWebLink& link, double x) {
    const bool isPlain = link.subtype.empty();
    const GADict action = GrMakeAction(doc_, isPlain ? "URI"_name : GInternedName(link.subtype.c_str()));
    if (!isPlain) action.Put("NVRL:ActionID"_name, GAName(doc_, GInternedName(link.actionName.c_str())));
    action.Put("URI"_name, GAString(doc_, GBuffer(link.address)));
    const GRect box = GetMarkBox(x - kMarkWidth);
    GrAddAnnotation(*page_, isPlain ? GrMakeLink(action, box) : GrMakeHostLink(action, box));
  }

  GODocument& report_;
  const GADoc doc_;
  const InterpreterReportInfo& info_;
  // Room for the footer, also used at the top. The last footer line comes to 36 either way: 72
  // gives lines at 48 and 36, and 84 gives 60, 48 and 36. Reads info_, which must therefore be
  // declared before it.
  const double margin_ = kLastLine + kFooterLineHeight * (info_.extraFooterLine.IsEmpty() ? 3 : 4);
  GrReportFontCache fonts_;
  Font symbolFont_, titleFont_, bodyFont_, boldFont_;
  GtxFontSubsets subsets_;
  std::vector<InterpreterColumn> columns_;
  GSharedObject<GOPage> page_;
  double y_ = 0;  // of the next row
};

}  // namespace

bool IsCJKLanguage() { return ReportLanguage() == GString("jaJA") || ReportLanguage() == GString("zhCN"); }

// Without chapters no page is added, but the Info entries are still written.
void WriteInterpreterReportPages(GODocument& report, const std::vector<InterpreterChapter>& chapters,
                                 const InterpreterReportInfo& info) {
  report.SetPageMode(GODocument::kUseOutlines);
  InterpreterPageWriter writer(report, info);
  for (std::size_t i = 0; i < chapters.size(); ++i) {
    const GProgressScope progress(1.0 / chapters.size());
    writer.WriteChapter(chapters[i], i);
  }
  writer.Finish();
  GBuffer now;
  GDateTime::Now().ToPDFString(now);
  report.WriteInfoEntry("Creator"_name, info.applicationText);
  report.WriteInfoEntry("Producer"_name, info.applicationText);
  report.WriteInfoEntry("CreationDate"_name, GString(now.CStr()));
}
