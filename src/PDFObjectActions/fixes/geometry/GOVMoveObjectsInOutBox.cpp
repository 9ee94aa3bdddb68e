/*
 * Shifts selected page content, and annotations if asked, just far enough to lie in a page box, or
 * past its lower right corner. Move measures what shows of an element, lets FindLine replace that
 * by the box of its whole line of text, and GetOffsets turns the box into a translation in the
 * page's user space. The box of a line is stored before any piece of it moves, so that later
 * pieces get the same translation. Annotations look up those old boxes, so the content has to be
 * handled before them. AfterPage drops everything gathered for a page.
 */
#include "PDFObjectActions/fixes/geometry/GOVMoveObjectsInOutBox.h"

#include <algorithm>
#include <span>
#include <vector>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/text/GOVTextLine.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {
namespace InOutBox {

const GText kIntoName{492650, "Move objects into the page box"}, kOutName{492651, "Move objects out of the page box"};
const GText kIntoDescription{492652, "Move objects into the %1"}, kOutDescription{492653, "Move objects out of %1"};
const GOVBoxTexts::Five kLabels = {
    {492655, "media box"}, {492656, "crop box"}, {492657, "art box"}, {492658, "trim box"}, {492659, "bleed box"}};
const GText kAreaLabel{492665, "printing area"}, kAreaWord{4308531, "printable area"},
    kOldAreaWord{308531, "printable area"};
const GText kMovedInto{4308481, "Moved objects into the %BoxType%"},
    kMovedOut{4308482, "Moved objects out of the %BoxType%"};
// InterpretRecord fills %1 for each entry, whereas %BoxType% above takes its word from
// CreateMessages.
const GText kIntoReadout{308481, "Moved objects into the %1 box"},
    kOutReadout{308482, "Moved objects out of the %1 box"};
constexpr std::int32_t kOldBoxTag = 17, kOldPrintingArea = 6;
constexpr double kMargin = 0.25;

// What is too large for the box comes to lie at its lower end, and stays there.
double Into(double low, double high, double boxLow, double boxHigh) {
  constexpr double kRounding = GOVBoxTests::kEdgeRounding;
  // The lower end is tested first, so an object that sticks out at both ends is aligned there.
  if (boxLow > low + kRounding) return boxLow - low + kMargin;
  if (boxHigh >= high - kRounding) return 0;
  // In a box from 0 to 100, an object from 90 to 130 gets max(-30, -89.5) - 0.25 = -30.25 and ends
  // at 99.75. One from 10 to 150 is too large: max(-50, -9.5) - 0.25 = -9.75 lets it start at
  // 0.25. Measured again there, it gets max(-40.25, 0.25) - 0.25 = 0 and stays.
  const double move = std::max(boxHigh - high, boxLow - low + 2 * kMargin) - kMargin;
  return move < -kRounding ? move : 0;
}

}  // namespace InOutBox
}  // namespace

GOVMoveObjectsInOutBox::GOVMoveObjectsInOutBox(GOPage::PageBoxType box, bool into, bool handleAnnotations)
    : GOVClass({.id = into ? kIntoID : kOutOfID,
                .name = into ? InOutBox::kIntoName : InOutBox::kOutName,
                .finding = into ? InOutBox::kMovedInto : InOutBox::kMovedOut,
                .certify = GOVCertify::kGeometry | GOVCertify::kAnnotationBoxes,
                .kinds = GOVKinds::kPageContent | GOVKinds::kFormContent | GOVKinds::kAnnotation,
                .version = 2}),
      box_(box),
      handleAnnotations_(handleAnnotations) {
  Ready();
}

void GOVMoveObjectsInOutBox::SetUsePrintingArea() {
  usePrintingArea_ = true;
  Ready();
}

GString GOVMoveObjectsInOutBox::GetDescription() const {
  return (MovesInto() ? InOutBox::kIntoDescription : InOutBox::kOutDescription)
      .Format(usePrintingArea_ ? InOutBox::kAreaLabel : GOVBoxTexts::Pick(InOutBox::kLabels, box_));
}

void GOVMoveObjectsInOutBox::AfterPage() {
  mover_.Reset();
  limits_.Reset();
  clips_.Reset();
  drawings_.Reset();
  // These boxes are places on one page and mean nothing on the next.
  lines_.Reset();
  oldLines_.Reset();
}

void GOVMoveObjectsInOutBox::CreateMessages() {
  Constant("BoxType", usePrintingArea_ ? InOutBox::kAreaWord : GOVBoxTexts::Word(box_));
}

GMatrix GOVMoveObjectsInOutBox::GetOffsets(const GRect& object) const {
  const GOPage* page = GOContextStack::GetCurrentPage();
  // Something unbounded has no edge to align, so it gets the identity, which callers take as
  // "leave it alone".
  if (!page || object.IsUnbounded()) return {};
  const GOPage::PageBoxType area = GOVHasShownBox(*page, GOPage::kBleedBox) ? GOPage::kBleedBox : GOPage::kTrimBox;
  const GRect box = GOVGetShownBox(*page, usePrintingArea_ ? area : static_cast<GOPage::PageBoxType>(box_), true);
  if (MovesInto())
    return GMatrix::Translation(InOutBox::Into(object.x0, object.x1, box.x0, box.x1),
                                InOutBox::Into(object.y0, object.y1, box.y0, box.y1));
  if (!GOVBoxTests::Meet(object, box)) return {};
  // The object goes right and down at once. With a box of 600 by 800 at the origin, one at x 100
  // to 200 and y 300 to 350 moves by (500.25, -350.25), so its left edge lies at 600.25 and its
  // top at -0.25.
  return GMatrix::Translation(box.x1 - object.x0 + InOutBox::kMargin, box.y0 - object.y1 - InOutBox::kMargin);
}

// What a clip or a group ends at the edge of the page comes in whole only when it is a picture. Each object moves by
// itself, so a drawing would fall apart, and so would pictures with lines or words that move, too. One that is larger
// than the page goes on on the next.
GRect GOVMoveObjectsInOutBox::Measure(GOElement& element, bool& isWhole) {
  const GRect whole = GOVFormLimits::GetShown(element);
  isWhole = true;
  // On the way out, the parts beyond the page edge count as well, or they might stay in the box.
  if (!MovesInto()) return whole;
  const GRect onPage = GOVFormLimits::GetShown(element, /*hangsOver=*/false);
  const GSize size = GOVBoxTests::GetSize(whole),
              room = GOVBoxTests::GetSize(GOVBounds::CutToPage(GOVBounds::kEverywhere));
  const bool fits = size.width <= room.width && size.height <= room.height;
  // IsInDrawing comes last since it may have to go through entire contents. A picture that nothing
  // cuts off is whole in any case; one that is cut off has to fit on the page and stand apart from
  // drawings.
  isWhole = GOVFormLimits::IsPicture(element) && (GRect::IsEqual(whole, onPage) || (fits && !IsInDrawing()));
  return isWhole ? whole : onPage;
}

// Answers for the current content, and the groups that hold it.
bool GOVMoveObjectsInOutBox::IsInDrawing() {
  const std::span<GOContent* const> contents = GOContextStack::GetContents();
  for (std::size_t i = contents.size(); i-- > 0;) {
    if (!contents[i]) continue;
    const GOContent& content = *contents[i];
    const bool isGroup = content.IsKind(GOObjectKind::kFormContent);
    // The innermost content is looked at whatever it is, those around it only while they are
    // groups. For a picture in a form, the form decides, not the text beside it on the page.
    if (!isGroup && i + 1 < contents.size()) break;
    // The answer is kept per content, so that many pictures in one content cost a single pass. A
    // new entry starts as false, and the loop ends at the first selected element that is no
    // picture.
    const auto [known, isNew] = drawings_->try_emplace(content.GetCreationNumber());
    for (std::int32_t k = 0; isNew && !known->second && k < content.GetObjectCount(); ++k) {
      const GOContentObject& object = content.GetObjectAt(k);
      known->second = object.IsSelected() && object.IsKind(GOObjectKind::kElement) &&
                      !GOVFormLimits::IsPicture(static_cast<const GOElement&>(object));
    }
    if (known->second) return true;
  }
  return false;
}

void GOVMoveObjectsInOutBox::MeasureRow(GOText& text) {
  constexpr double kWidestGap = 1;  // in font sizes: justified lines
  for (const GOVTextLine& line : GOVGetTextLines(text, kWidestGap)) {
    GRect whole;
    std::vector<GOVTextLine::Piece> pieces;
    for (const GOVTextLine::Piece& piece : line.pieces) {
      // Pieces with an entry were measured before and may have moved since, so they must not count
      // again.
      if (!piece.text->IsSelected() || lines_->contains(piece.text->GetCreationNumber())) continue;
      bool isWhole = false;
      const GRect box = Measure(*piece.text, isWhole);
      // What is hidden or endless gets its own box as its entry, lest it spoil the union for the
      // others.
      if (box.IsEmpty() || box.IsUnbounded()) {
        lines_->emplace(piece.text->GetCreationNumber(), box);
        continue;
      }
      GOVBounds::Unite(whole, box);
      pieces.push_back(piece);
    }
    const std::vector<GOElement*> marks = GOVGetTextMarks(pieces, line.along);
    if (!GetOffsets(whole).IsIdentity()) {  // boxes around letters are larger than these
      for (GOElement* const mark : marks) {
        bool isWhole = false;
        const GRect box = Measure(*mark, isWhole);
        // A mark that already belongs to another line keeps that line's box and doesn't widen this
        // one.
        if (!box.IsUnbounded() && !lines_->contains(mark->GetCreationNumber())) GOVBounds::Unite(whole, box);
      }
    }
    for (const GOVTextLine::Piece& piece : pieces) lines_->emplace(piece.text->GetCreationNumber(), whole);
    // Lines that stay are stored, too, so that an annotation upon them stays as well.
    if (handleAnnotations_ && !pieces.empty()) oldLines_->push_back(whole);
    for (GOElement* const mark : marks) {
      const bool isNew = lines_->emplace(mark->GetCreationNumber(), whole).second;
      // The line is handed over because FindLine isn't needed here: the box is the one just
      // united.
      if (isNew && !mark->IsSelected()) Move(*mark, &whole);  // it would hide other words
    }
  }
}

GRect GOVMoveObjectsInOutBox::FindLine(GOElement& element, const GRect& box) {
  const GOContent* const content = element.GetParent();
  if (box.IsUnbounded() || !content) return box;
  const auto measure = [&](GOContentObject& text) {
    if (text.IsSelected() && !lines_->contains(text.GetCreationNumber())) MeasureRow(static_cast<GOText&>(text));
  };
  if (element.IsKind(GOObjectKind::kText)) {
    // The first piece that asks measures the row for all; the others find their entry in lines_.
    measure(element);
  } else if (!lines_->contains(element.GetCreationNumber())) {
    // Some programs underline words before they write them.
    constexpr std::int32_t kNearby = 8;
    const std::int32_t index = content->IndexOfObject(element);
    // Only the next text counts, within eight objects. At index 3 of 6 objects, 4 and 5 are tried.
    // An index below zero, for an element that isn't found, skips the loop.
    for (std::int32_t i = index + 1; index >= 0 && i <= std::min(index + kNearby, content->GetObjectCount() - 1); ++i) {
      if (!content->GetObjectAt(i).IsKind(GOObjectKind::kText)) continue;
      measure(content->GetObjectAt(i));
      break;
    }
  }
  const auto known = lines_->find(element.GetCreationNumber());
  return known == lines_->end() ? box : known->second;
}

GOVEdit::Result GOVMoveObjectsInOutBox::ChangeElement(GOElement& element) {
  return Move(element) ? Changed() : kUnchanged;
}

bool GOVMoveObjectsInOutBox::Move(GOElement& element, const GRect* line) {
  // What is hidden may lie anywhere.
  bool isWhole = false;
  const GRect visible = Measure(element, isWhole);
  const GMatrix move = visible.IsEmpty() ? GMatrix() : GetOffsets(line ? *line : FindLine(element, visible));
  if (move.IsIdentity()) return false;
  if (!*mover_) {
    *mover_ = std::make_unique<GOVChangeMatrix>();
    (*mover_)->EnableLogging(false);
    (*mover_)->SetTakesClips(false);
  }
  GOVChangeMatrix& mover = **mover_;
  mover.SetMatrix(move);
  mover.ForgetMovedForms();
  if (mover.IsHeldByMask()) return Failure(GOVChangeMatrix::kHeldByMask), false;
  // Room is made for the place where the element will lie, so this needs the box after the move.
  limits_->MakeRoom(GRect(visible).Transform(move), isWhole ? &element : nullptr);
  // The mover may take a part of it along.
  const GOClipRef clip = element.GetClipping();
  if (!mover.ChangeElement(element)) return false;
  // A picture that comes in whole leaves the clip at the page edge where it is. Were that moved
  // along, it would go on cutting off the same part.
  const bool staysBehind = clip && MovesInto() && isWhole && GOVFormLimits::IsPageClip(*clip);
  if (clip && !staysBehind) {  // others may share it
    const GMatrix& toPage = GOContextStack::GetUserMatrix();
    // The move is meant for the page, but the clip lies in the coordinates of the content. Where
    // the content is scaled by 2, a move by 10 on the page becomes one by 5 for the clip.
    const GOClipRef own = clips_->Copy(clip, toPage.Then(move).Then(toPage.GetInverse()));
    own->SetParent(element.GetParent());
    element.SetClipping(own);
  }
  return true;
}

GOVEdit::Result GOVMoveObjectsInOutBox::ChangeAnnotation(GOAnnotation& annotation) {
  if (!handleAnnotations_ || !annotation.HasRect()) return kUnchanged;
  constexpr double kReach = 3;  // links and marks are a little higher than their words
  const GRect rect = annotation.GetRect();
  const auto line =
      std::ranges::find_if(*oldLines_, [&](const GRect& old) { return GOVBoxTests::IsInside(rect, old, kReach); });
  // With the box of the line, the annotation gets the very offset of its words. Its own rectangle,
  // a little larger, would give another.
  const GMatrix move = GetOffsets(line == oldLines_->end() ? rect : *line);
  if (move.IsIdentity()) return kUnchanged;
  GOVChangeMatrix::TransformAnnotation(annotation, move);
  return Changed();
}

bool GOVMoveObjectsInOutBox::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(), [&](GOVOldEntry& entry) {
    const bool namesBox = GrReportDataV1::GetEntryVersion(data, GetReportDataVersion()) >= 2;
    // Entries before version 2 don't name a box; they count as the media box.
    const std::int32_t box = namesBox ? entry.GetInteger(InOutBox::kOldBoxTag) : GOPage::kMediaBox;
    const GText word = box == InOutBox::kOldPrintingArea ? InOutBox::kOldAreaWord : GOVBoxTexts::OldShortWord(box);
    entry.AsFixed().PutAtObject((MovesInto() ? InOutBox::kIntoReadout : InOutBox::kOutReadout).Format(word));
  });
}

const GOVRegistration<GOVMoveObjectsInOutBox> kRegisterMoveObjectsInOutBox([](auto add) {
  add(GOPage::kMediaBox, true, false);
  add(GOPage::kMediaBox, false, false);
});
