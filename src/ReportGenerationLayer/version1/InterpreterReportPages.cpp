#include "ReportGenerationLayer/version1/InterpreterReportPages.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/annotations/GOBookmark.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "ReportGenerationLayer/document/GrReportPrivateData.h"
#include "ReportGenerationLayer/layout/GrAlternateFontSupport.h"
#include "ReportGenerationLayer/layout/GrReportFontCache.h"

namespace {

GString ReportLanguage() {
  GString language;
  GetCurrentLanguage(language);
  return language;
}

class InterpreterPageWriter {
 public:
  InterpreterPageWriter(GODocument& report, const InterpreterReportInfo& info)
      : report_(report), doc_(report.GetGADocRefConst()), info_(info), fonts_(report) {
    const auto font = [&](const GText& name) {
      return fonts_.GetFont(IsCJKLanguage() ? GrReportFontNameForLanguage(ReportLanguage()) : name.ToString(), true);
    };
    symbolFont_ = GOObjectFactory::GetInstance()->CreateStandardFontResource(kSymbolFont.ToString(), nullptr, doc_);
    titleFont_ = font(kTitleFont);
    bodyFont_ = font(kBodyFont);
    boldFont_ = font(kBoldFont);
  }

  void WriteChapter(const InterpreterChapter& chapter, std::size_t number) {
    columns_ = chapter.columns;
    for (const Shift& shift : kJapaneseShifts) {
      if (ReportLanguage() == GString("jaJA") && shift.chapter == number && shift.column < columns_.size())
        columns_[shift.column].x += shift.by;
    }
    BeginPage();
    DrawPreReleaseLabel();
    AddText(chapter.title, titleFont_, kTitleSize, {kLeft, kHeight - margin_});
    AddBookmark(chapter.title);
    DrawTableHeader();
    for (const InterpreterRow& row : chapter.rows) {
      if (!row.cells.empty() && y_ < margin_) {
        EndPage();
        BeginPage();
        DrawTableHeader();
      }
      DrawRow(row);
      y_ -= kRowHeight;
    }
    EndPage();
  }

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

  GOText& Place(std::unique_ptr<GOText> text, double size, const GPoint& at, double degrees = 0) {
    text->SetFontSize(1);
    text->SetMatrix(
        GMatrix{size, 0, 0, size, 0, 0}.Then(GMatrix::Rotation(degrees)).Then(GMatrix::Translation(at.x, at.y)));
    return dynamic_cast<GOText&>(page_->GetContent()->AppendObject(std::move(text)));
  }

  GOText& AddText(const GString& words, const Font& font, double size, const GPoint& at, double degrees = 0) {
    return Place(std::make_unique<GOText>(words, font), size, at, degrees);
  }

  void BeginPage() {
    const std::int32_t index = report_.GetPageCount();
    report_.InsertBlankPage(index, {0, 0, kWidth, kHeight});
    page_ = report_.GetPage(index);
    y_ = kHeight - margin_ - kBelowTitle;
  }

  void EndPage() {
    const GDateTime now = GDateTime::Now();
    GString date, time;
    now.FormatDate(date, false, GString());
    now.FormatTime(time, false, GString());
    const GString blank(" ");
    double y = margin_ - kFooterLineHeight;
    for (const GString& line : {kReportFor.ToString() + blank + info_.documentPath.GetLeafName(),
                                kCreatedOn.Format(date + blank + time, info_.applicationText), info_.extraFooterLine}) {
      if (!line.IsEmpty()) AddText(line, boldFont_, kFooterSize, {kLeft, y -= kFooterLineHeight});
    }
    AddText(kPage.ToString() + blank + GString::GStringFromLong(report_.GetPageCount()), boldFont_, kFooterSize,
            {kPageNumberX, y});
    page_->UpdateContent(true);
    page_.Reset();
  }

  void DrawPreReleaseLabel() {
    constexpr double kLength = 648;
    const GString& label = info_.preReleaseLabel;
    if (label.IsEmpty()) return;
    AddText(label, bodyFont_, kLength / label.GetCharCount(), {kPageNumberX, kHeight - margin_}, -90)
        .SetFillColor(GOColor::RGB(0.4, 0, 0.6));
  }

  void AddBookmark(const GString& title) {
    const GAArray destination(doc_);
    destination.Append(page_->GetGAObject());
    destination.Append(GAName(doc_, "XYZ"_name));
    destination.Append(GANumber(doc_, 0));
    destination.Append(GANumber(doc_, kHeight));
    destination.Append(GANull());
    const GADict action(doc_);
    action.Put("S"_name, GAName(doc_, "GoTo"_name));
    action.Put("D"_name, destination);
    const GSharedObject<GOBookmark> bookmark = GOObjectFactory::GetInstance()->CreateBookmark(doc_, title);
    report_.GetOutlines(true)->AppendChild(*bookmark);
    bookmark->SetAction(action);
  }

  void DrawTableHeader() {
    constexpr double kSlant = 45, kRuleBelow = 5;
    for (const InterpreterColumn& column : columns_) {
      if (column.header.IsEmpty()) continue;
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
    y_ -= kHeaderHeight;
  }

  void DrawRow(const InterpreterRow& row) {
    constexpr std::string_view kAreaIcon = "8", kActionIcon = "N";
    const double size = IsCJKLanguage() ? kCJKTextSize : kTextSize;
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
          icon = std::holds_alternative<InterpreterAreaLink>(link.target) ? kAreaIcon : kActionIcon;
        }
      }
      if (!icon.empty()) Place(std::make_unique<GOText>(icon, symbolFont_), size, {x - kMarkWidth, y_});
      if (hasWebLink) AddText(GString("?"), boldFont_, size, {x - 2 * kMarkWidth, y_});
      if (column < std::ssize(row.cells) && !row.cells[column].IsEmpty())
        AddText(row.cells[column], bodyFont_, size, {x, y_});
    }
  }

  // Over the mark that ends at `right`. The answer is its action.
  GADict AddAnnotation(const std::string& subtype, const std::string& actionType, double right, bool isInvisible) {
    constexpr double kBelow = 2, kAbove = 12;
    const GADict annotation(doc_, kGAIndirect), action(doc_);
    annotation.Put("Type"_name, GAName(doc_, "Annot"_name));
    annotation.Put("Subtype"_name, GAName(doc_, GInternedName(subtype.c_str())));
    annotation.Put("Rect"_name, GONewNumbers(doc_, {right - kMarkWidth, y_ - kBelow, right, y_ + kAbove}));
    annotation.Put("Border"_name, GONewNumbers(doc_, {0, 0, 0}));
    if (subtype == "Link") annotation.Put("H"_name, GAName(doc_, "I"_name));
    if (isInvisible) annotation.Put("F"_name, GANumber(doc_, 1));
    action.Put("Type"_name, GAName(doc_, "Action"_name));
    action.Put("S"_name, GAName(doc_, GInternedName(actionType.c_str())));
    annotation.Put("A"_name, action);
    page_->AddAnnotation(GOObjectFactory::GetInstance()->CreateAnnotation(annotation));
    return action;
  }

  void AddLink(const InterpreterAreaLink& link, double x) {
    constexpr double kSmallestSide = 5;
    const GRect& box = link.place.box;
    const double left = std::trunc(box.x0), bottom = std::trunc(box.y0), right = std::trunc(box.x1),
                 top = std::trunc(box.y1);
    const GAArray destination(doc_);
    destination.Append(GANumber(doc_, link.place.page - 1.0));
    destination.Append(GAName(doc_, "FitR"_name));
    for (const double value :
         {left, bottom, right + (left == right) * kSmallestSide, top + (bottom == top) * kSmallestSide})
      destination.Append(GANumber(doc_, value));
    const GADict action = AddAnnotation("Link", "GoToR", x, false);
    const GPathName& path = info_.documentPath;
    const bool isAbsolute = !path.IsRelative() && !info_.reportFolder.IsRelative();
    action.Put("D"_name, destination);
    SetReportLinkFile(action, isAbsolute ? GPathName::MakeRelative(path, info_.reportFolder) : path);
    action.Put("NewWindow"_name, GABool(doc_, true));
  }

  void AddLink(const InterpreterActionLink& link, double x) {
    const GADict action = AddAnnotation(link.subtype, link.subtype, x, true);
    action.Put("NVRL:ActionID"_name, GANumber(doc_, link.actionID));
    if (link.actionSub != -1) action.Put("NVRL:ActionSub"_name, GANumber(doc_, link.actionSub));
  }

  void AddLink(const InterpreterDataLink& link, double x) {
    const GADict action = AddAnnotation(link.subtype, link.subtype, x, false);
    action.Put("NVRL:Data1"_name, GANumber(doc_, link.data[0]));
    action.Put("NVRL:Data2"_name, GANumber(doc_, link.data[1]));
    action.Put("NVRL:Data3"_name, GANumber(doc_, link.data[2]));
  }

  void AddLink(const InterpreterWebLink& link, double x) {
    const bool isPlain = link.subtype.empty();
    const GADict action =
        AddAnnotation(isPlain ? "Link" : link.subtype, isPlain ? "URI" : link.subtype, x - kMarkWidth, !isPlain);
    if (!isPlain) action.Put("NVRL:ActionID"_name, GAName(doc_, GInternedName(link.actionName.c_str())));
    action.Put("URI"_name, GAString(doc_, GBuffer(link.address)));
  }

  GODocument& report_;
  const GADoc doc_;
  const InterpreterReportInfo& info_;
  const double margin_ = kLastLine + kFooterLineHeight * (info_.extraFooterLine.IsEmpty() ? 3 : 4);
  GrReportFontCache fonts_;
  Font symbolFont_, titleFont_, bodyFont_, boldFont_;
  std::vector<InterpreterColumn> columns_;
  GSharedObject<GOPage> page_;
  double y_ = 0;  // of the next row
};

}  // namespace

bool IsCJKLanguage() { return ReportLanguage() == GString("jaJA") || ReportLanguage() == GString("zhCN"); }

void WriteInterpreterReportPages(GODocument& report, const std::vector<InterpreterChapter>& chapters,
                                 const InterpreterReportInfo& info) {
  report.SetPageMode(GODocument::kUseOutlines);
  InterpreterPageWriter writer(report, info);
  for (std::size_t i = 0; i < chapters.size(); ++i) {
    const GProgressScope progress(1.0 / chapters.size());
    writer.WriteChapter(chapters[i], i);
  }
  GBuffer now;
  GDateTime::Now().ToPDFString(now);
  report.WriteInfoEntry("Creator"_name, info.applicationText);
  report.WriteInfoEntry("Producer"_name, info.applicationText);
  report.WriteInfoEntry("CreationDate"_name, GString(now.CStr()));
}
