#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "PDFObjectToolsLayer/text/GtxFontSubsets.h"
#include "PDFObjectToolsLayer/text/GtxTextWriter.h"
#include "ReportGenerationLayer/layout/GrReportFontCache.h"
#include "ReportGenerationLayer/pdf/GrReportArtwork.h"

// Fills the pages of a report from the top down. A block of text is measured first; then it is known where it goes, and
// what belongs beside it can be put there. It knows no chapter: what each new page begins with is told by the caller.
class GrReportPageFlow : public GNonCopyable {
 public:
  enum Style : std::int32_t { kBody, kTitle, kSubTitle, kTableHeader, kFooter, kStyleCount };
  using Alignment = GtxTextWriter::Alignment;

  // Texts side by side, which begin at the same height. They share a style.
  struct Cell {
    GString text;
    double left, right;
  };
  class Block {
   public:
    double GetHeight() const { return height_; }

   private:
    friend class GrReportPageFlow;
    struct Column {
      double left, right;
      GtxTextWriter::Lines lines;
    };
    Style style_ = kBody;
    Alignment alignment_ = Alignment::kLeft;
    std::vector<Column> columns_;
    double height_ = 0;
  };

  // Fonts and artwork are made with it. The layout's relative paths start at the folder.
  GrReportPageFlow(GODocument& report, const GrReportLayout& layout, const GPathName& layoutFolder);
  ~GrReportPageFlow();

  const GrReportLayout& GetLayout() const { return layout_; }
  const GADoc& GetDoc() const;
  GtxTextWriter& GetWriter(Style style) { return *writers_[style]; }
  const GrReportFontCache::Font& GetFont(Style style) const { return fonts_[style]; }
  const GrReportArtwork& GetArtwork() const { return artwork_; }
  // For texts on every page, before the first of them begins.
  GOContent& GetTemplateContent() { return *artwork_.GetTemplatePage().GetContent(); }

  // Pages. The header of a table is repeated on each page that a block makes necessary; it is written at the cursor.
  void SetRunningTitle(const GString& title) { runningTitle_ = title; }
  void SetTableHeader(std::function<void()> write) { writeTableHeader_ = std::move(write); }
  void StartPage(bool withTableHeader = true);
  void FinishPage();
  // Writes the table header here.
  void WriteTableHeader();
  bool HasPage() const { return page_.Get() != nullptr; }
  GOPage& GetPage() const { return *page_; }
  GOContent& GetContent() const { return *page_->GetContent(); }
  // At the end: cuts the fonts down to what was written.
  void Finish();

  // The y at which the next block begins.
  double GetTop() const { return top_; }
  void MoveTo(double top) { top_ = top; }
  void MoveDown(double distance) { top_ -= distance; }
  void SkipLine() { MoveDown(GetLineAdvance(kBody)); }
  double GetLineAdvance(Style style) const { return writers_[style]->GetSize() + writers_[style]->GetLineGap(); }
  bool IsAtTop() const { return top_ == layout_.bodyArea.y1; }
  bool HasRoom(double height) const { return top_ - height >= layout_.bodyArea.y0; }

  // Blocks.
  Block Measure(const std::vector<Cell>& cells, Style style, Alignment alignment = Alignment::kLeft);
  // Begins a new page where this one has no room; `below` has to fit under it, too. A long block needs some lines only.
  void MakeRoom(const Block& block, double below = 0);
  // Makes room, and moves on by the style's line gap. Only what takes more than a third of a page runs on to the next.
  void Write(const Block& block);
  // Over the whole width, unless the left edge is told.
  void WriteParagraph(const GString& text, Style style) { WriteParagraph(text, style, layout_.bodyArea.x0); }
  void WriteParagraph(const GString& text, Style style, double left);
  void WriteSubTitle(const GString& text);

  // With the lower left corner of its box there, which the answer is.
  GRect PlaceElement(std::unique_ptr<GOElement> element, const GPoint& corner);
  // Starting at x, on the line of that style whose top y is. An empty rectangle where the layout has no such icon.
  GRect PlaceIcon(GrReportLayout::Icon icon, const GPoint& line, Style style = kBody);

 private:
  void MakeWriters();

  GODocument& report_;
  const GrReportLayout& layout_;
  GrReportFontCache fontCache_;
  GrReportArtwork artwork_;
  std::array<GrReportFontCache::Font, kStyleCount> fonts_;
  std::array<std::unique_ptr<GtxTextWriter>, kStyleCount> writers_;
  GtxFontSubsets subsets_;
  GString runningTitle_;
  std::function<void()> writeTableHeader_;
  GSharedObject<GOPage> page_;
  std::int32_t templateObjectCount_ = 0;
  double top_ = 0;
};

// The cells of a row, from a chapter's columns.
std::vector<GrReportPageFlow::Cell> GrMakeRow(const GTable<double>& columns, std::int32_t firstColumn,
                                              const std::vector<GString>& texts);
