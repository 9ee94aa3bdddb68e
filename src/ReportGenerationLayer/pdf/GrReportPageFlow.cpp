/*
 * Lays text and icons out from top to bottom over as many pages as they need. StartPage appends a
 * page that looks like the template, and top_ holds the height at which the next line begins,
 * falling as blocks are written. Text is measured into a Block first and written afterwards, which
 * may start further pages. Each page is collected into subsets_ when it is finished, and Finish
 * applies them, so it has to be the last call.
 */
#include "ReportGenerationLayer/pdf/GrReportPageFlow.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "pdf-core/graph/GAClone.h"

// The artwork adds template fonts to fontCache_ while it is constructed, so the cache must be
// declared before it, and the writers can look up their fonts only afterwards.
GrReportPageFlow::GrReportPageFlow(GODocument& report, const GrReportLayout& layout, const GPathName& layoutFolder)
    : report_(report), layout_(layout), fontCache_(report), artwork_(report, layout, layoutFolder, fontCache_) {
  MakeWriters();
}

GrReportPageFlow::~GrReportPageFlow() = default;

const GADoc& GrReportPageFlow::GetDoc() const { return report_.GetGADocRefConst(); }

void GrReportPageFlow::MakeWriters() {
  // In the order of the Style enumerators, which index fonts_ and writers_.
  const GrReportLayout::Font* const kFonts[kStyleCount] = {&layout_.bodyFont, &layout_.titleFont, &layout_.subTitleFont,
                                                           &layout_.tableHeaderFont, &layout_.footerFont};
  for (std::size_t i = 0; i < fonts_.size(); ++i) {
    const GrReportLayout::Font& font = *kFonts[i];
    fonts_[i] = fontCache_.GetFont(font.name, true);
    const GOColor& color = i == kSubTitle ? layout_.neutralColor : font.color;
    writers_[i] = std::make_unique<GtxTextWriter>(fonts_[i], font.size, font.leading, color);
    writers_[i]->SetOtherFonts(fontCache_.GetAltFonts().Clone());
  }
}

// Pages.

void GrReportPageFlow::StartPage(bool withTableHeader) {
  FinishPage();
  GOPage& model = artwork_.GetTemplatePage();
  // Changed template content is written out once, before pages share it. Its objects are collected
  // here from 0, because FinishPage skips them on each page.
  if (model.GetLoadedContent() && model.GetLoadedContent()->IsModified()) {
    const auto current = GOContextGuard::GOContextGuardDocument(report_);
    subsets_.Collect(*model.GetContent(), 0);
    model.UpdateContent(true);
  }
  const std::int32_t index = report_.GetPageCount();
  report_.InsertBlankPage(index, model.GetBox(GOPage::kMediaBox));
  page_ = report_.GetPage(index);
  // The pages share what the entries refer to; writing one gives it contents and resources of its own.
  GAShallowCloneStrategy strategy;
  GADictIterator entries(model.GetGAObject());
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    if (key == "Parent"_name) continue;
    // An indirect value is shared by reference, but a direct one needs a copy for each page.
    if (!value.IsIndirect()) value.ReplaceWithCopy(strategy, GetDoc());
    page_->GetGAObject().Put(key, value);
  }
  page_->ReleaseCaches();
  // Has to be counted before anything is written, as it marks where the page's own objects begin.
  templateObjectCount_ = GetContent().GetObjectCount();
  top_ = layout_.bodyArea.y1;

  if (layout_.newPageForNewChapter && !runningTitle_.IsEmpty()) {
    GtxTextWriter& writer = GetWriter(kTitle);
    const GtxTextWriter::Line line = writer.MeasureLine(runningTitle_);
    // Alignments 0, 1 and 2 give shares of 0, 0.5 and 1, so the location is the left end, middle
    // or right end of the title. A centred title 100 wide at x 300 starts at 250.
    const double share = static_cast<double>(layout_.titleAlignment) / 2;
    const GPoint& at = layout_.titleLocation;
    writer.PlaceLine(line, {at.x - line.width * share, at.y}, 0, GetContent());
  }
  if (withTableHeader) WriteTableHeader();
}

void GrReportPageFlow::WriteTableHeader() {
  // A header that finds no room begins a page, which must not write it again.
  if (const auto write = std::exchange(writeTableHeader_, nullptr)) {
    write();
    writeTableHeader_ = write;
  }
}

void GrReportPageFlow::FinishPage() {
  if (!page_) return;
  const auto current = GOContextGuard::GOContextGuardDocument(report_);
  subsets_.Collect(GetContent(), templateObjectCount_);
  page_->UpdateContent(true);
  // Released before the purge, so that this handle no longer holds the page.
  page_.Reset();
  report_.PurgePageCache();
}

void GrReportPageFlow::Finish() {
  FinishPage();
  subsets_.Apply();
}

// Blocks.

GrReportPageFlow::Block GrReportPageFlow::Measure(const std::vector<Cell>& cells, Style style, Alignment alignment) {
  Block block;
  block.style_ = style;
  block.alignment_ = alignment;
  GtxTextWriter& writer = GetWriter(style);
  for (const Cell& cell : cells) {
    block.columns_.push_back({cell.left, cell.right, writer.Measure(cell.text, cell.right - cell.left)});
    block.height_ = std::max(block.height_, writer.GetHeight(block.columns_.back().lines));
  }
  return block;
}

// A block higher than a third of the body may be split if three of its lines fit here; others move
// to a new page as a whole. With a body of 720, a line advance of 12 and 150 left, a block of 300
// begins here, while one of 200 starts a page.
void GrReportPageFlow::MakeRoom(const Block& block, double below) {
  constexpr double kShareKeptWhole = 1.0 / 3, kFirstLines = 3;
  const bool runsOn = block.GetHeight() > layout_.bodyArea.GetHeight() * kShareKeptWhole &&
                      HasRoom(kFirstLines * GetLineAdvance(block.style_));
  if (!runsOn && !HasRoom(block.GetHeight() + below)) StartPage();
}

void GrReportPageFlow::Write(const Block& block) {
  MakeRoom(block);
  const GtxTextWriter& writer = GetWriter(block.style_);
  const double advance = GetLineAdvance(block.style_);
  std::size_t lineCount = 0;
  for (const Block::Column& column : block.columns_) lineCount = std::max(lineCount, column.lines.size());
  for (std::size_t first = 0; first < lineCount;) {
    if (first > 0) StartPage();
    // The last line needs no gap below it, so one gap is added to the room: with an advance of 12,
    // a gap of 2 and 70 left, 72 / 12 gives 6 lines instead of 5. The small addition keeps
    // rounding from losing a line that just fits. At least one line is taken, or the loop would
    // never end on a body that is too low.
    const double room = std::floor((top_ - layout_.bodyArea.y0 + writer.GetLineGap()) / advance + 1e-6);
    const auto count = static_cast<std::size_t>(std::clamp(room, 1.0, static_cast<double>(lineCount - first)));
    for (const Block::Column& column : block.columns_) {
      // Clamped to the end of the column, so a column with fewer lines than the others gives an
      // empty range on later pages.
      const auto part = [&](std::size_t at) { return column.lines.begin() + std::min(at, column.lines.size()); };
      writer.Place({part(first), part(first + count)}, column.left, column.right, top_, block.alignment_, GetContent());
    }
    top_ -= static_cast<double>(count) * advance;
    first += count;
  }
}

void GrReportPageFlow::WriteParagraph(const GString& text, Style style, double left) {
  Write(Measure({{text, left, layout_.bodyArea.x1}}, style));
}

void GrReportPageFlow::WriteSubTitle(const GString& text) {
  // The writer is shared, so a colour set on it elsewhere would otherwise show here.
  GetWriter(kSubTitle).SetTextColor(layout_.neutralColor);
  MoveDown(layout_.subTitleSpacingBefore);
  WriteParagraph(text, kSubTitle);
  MoveDown(layout_.subTitleSpacingAfter);
}

std::vector<GrReportPageFlow::Cell> GrMakeRow(const GTable<double>& columns, std::int32_t firstColumn,
                                              const std::vector<GString>& texts) {
  std::vector<GrReportPageFlow::Cell> cells;
  // The table holds a left and a right edge for each column, so column 1 has its edges at 2 and 3.
  std::int32_t edge = 2 * firstColumn;
  for (const GString& text : texts) {
    cells.push_back({text, columns[edge], columns[edge + 1]});
    edge += 2;
  }
  return cells;
}

// Elements.

GRect GrReportPageFlow::PlaceElement(std::unique_ptr<GOElement> element, const GPoint& corner) {
  const GRect box = element->GetBoundingBox(kGOContentSpace);
  // Moves the lower left corner of the bounding box, not the element's origin, to the given
  // corner: a box at (10, 20) bound for (100, 500) is shifted by (90, 480).
  element->SetMatrix(element->GetMatrix().Then(GMatrix::Translation(corner.x - box.x0, corner.y - box.y0)));
  GetContent().AppendObject(std::move(element));
  return {corner.x, corner.y, corner.x + box.GetWidth(), corner.y + box.GetHeight()};
}

GRect GrReportPageFlow::PlaceIcon(GrReportLayout::Icon icon, const GPoint& line, Style style) {
  constexpr double kBelowMiddleOfCapitals = 0.64;
  const GOElement* model = artwork_.GetIcon(icon);
  if (!model) return GRect();
  GOCloneStrategyShallow strategy;
  std::unique_ptr<GOContentObject> copy = model->Clone(strategy);
  // The line is given by its top, so the icon is centred a little below it: with a top of 700 and
  // a size of 10 the middle is 693.6, and an icon 8 high starts at 689.6.
  const double middle = line.y - kBelowMiddleOfCapitals * writers_[style]->GetSize();
  const double height = model->GetBoundingBox(kGOContentSpace).GetHeight();
  return PlaceElement(std::unique_ptr<GOElement>(dynamic_cast<GOElement*>(copy.release())),
                      {line.x, middle - height / 2});
}
