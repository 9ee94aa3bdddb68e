/*
 * Builds patches and names for colour plates and arranges them at a page box. ArrangePlates
 * filters, sorts and drops doubles; BuildColorMarks has a Builder make the marks plate by plate.
 * These are first laid out unturned from the origin, along a cursor, and only Place turns them,
 * asks GOMarkPlaces for the moves and takes them to user space. The pieces are indexes into the
 * list of marks, so its order must not change before Place is done.
 */
#include "PDFObjectActions/additions/marks/GOColorMarksSupport.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <unordered_set>

#include "PDFObjectActions/additions/marks/GOMarkPlaces.h"
#include "PDFObjectActions/additions/marks/GOPrinterMarkPainter.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/text/GOVTextCreator.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectToolsLayer/colour/GOColorInfoReport.h"
#include "PDFObjectToolsLayer/colour/GOVGatherColorInfo.h"
#include "PDFObjectToolsLayer/text/GtxJoinedLine.h"
#include "PDFObjectToolsLayer/text/GtxWritingOrder.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

using GOColorMarksSupport::Style;

constexpr double kGapBeforeName = 4, kGapBehindName = 8, kLineHeight = 1.2;

// How the page paints each plate: the Separation space where there is one, else a DeviceN space.
class PlateColors {
 public:
  // Looks through the colour spaces in use on the page, appearances included, and remembers those
  // that contain a wanted plate. A spot colour that is found in none of them has no entry, and Get
  // then returns nothing for it.
  PlateColors(GOPage& page, const GOPlateNames& plates) {
    GOColorInfoReport report;
    GOVGatherColorInfo gatherer(report, {.appearances = true});
    page.Accept(gatherer);
    const std::unordered_set<GBuffer> wanted(plates.begin(), plates.end());
    for (const GOColorSpaceRef& used : report.GetColorSpaces()) {
      const GOColorSpaceRef space = used->GetUltimateBaseSpace();
      const auto* special = space ? space->As<GOSpecialColorSpace>() : nullptr;
      if (!special) continue;
      for (const GBuffer& name : special->GetColorantNames()) {
        if (!wanted.contains(name)) continue;
        const GOColorSpaceRef separation = special->GetColorantSpace(name);
        (separation ? separations_ : mixtures_).Put(name, separation ? separation : space);
      }
    }
  }

  // A process plate needs no space from the page: index 1 with a tint of 0.5 gives CMYK 0, 0.5, 0,
  // 0. In a DeviceN space the plate's own component gets the tint and the others 0. Callers must
  // expect an empty result.
  std::optional<GOColor> Get(const GBuffer& plate, double tint) const {
    if (const std::int32_t process = GOColorantNames::GetProcessIndex(plate); process >= 0) {
      double ink[4] = {};
      ink[process] = tint;
      return GOColor::CMYK(ink[0], ink[1], ink[2], ink[3]);
    }
    if (const GOColorSpaceRef* separation = separations_.Find(plate))
      return GOColor(*separation, std::make_unique<GOTintValue>(tint));
    const GOColorSpaceRef* mixture = mixtures_.Find(plate);
    if (!mixture) return {};
    std::vector<double> ink;
    for (const GBuffer& name : GOColorantNames::GetAll(**mixture)) ink.push_back(name == plate ? tint : 0);
    return GOColor(*mixture, ink);
  }

 private:
  GDict<GBuffer, GOColorSpaceRef> separations_, mixtures_;
};

// The new matrix comes after the element's own, so successive moves add up in the order of the
// calls.
void Move(GOElement& element, const GMatrix& matrix) { element.SetMatrix(element.GetMatrix().Then(matrix)); }

// The range excludes its end, and an empty range gives an empty box.
GRect Measure(const GOContent::Objects& marks, std::size_t first, std::size_t end) {
  GRect box;
  for (std::size_t i = first; i < end; ++i)
    GOVBounds::Unite(box, static_cast<const GOElement&>(*marks[i]).GetBoundingBox(kGOContentSpace));
  return box;
}

class Builder {
 public:
  Builder(GOPage& page, const GOPlateNames& plates, const Style& style, GOContent::Objects& marks)
      : page_(page), plates_(plates), style_(style), marks_(marks), colors_(page, plates) {
    if (style.outlinePatches)
      registration_ = GOPrinterMarkPainter::MakeRegistrationColor(page.GetDocument().GetGADocRefConst(), 1);
  }

  // The box, the place and the room have to be set before the first plate, since AddPlate checks
  // against the room and Place needs the other two. False comes only from a name that could not be
  // written.
  bool Build() {
    const GPositionSupport::Placement& placement = style_.placement;
    box_ = GOVGetShownBox(page_, placement.referenceBox, true, GOPage::kDisplaySpace);
    const GPoint corner = GRectAnchorPoint(box_, placement.referenceBoxAnchor, 0);
    place_ = {corner.x + placement.xOffset, corner.y + placement.yOffset};
    room_ = FindRoom();
    // Another pass needs a patch size and a used length above 0, since only patches use up the
    // room.
    do {
      for (const GBuffer& plate : plates_) {
        const std::size_t first = marks_.size();
        if (!AddPlate(plate)) return false;
        // In a repeated bar a plate that yields no mark at all is the sign to stop and place what
        // is there.
        if (marks_.size() == first && style_.repeat) return Place();
        Arrange(first);
      }
      // Counted once, after the first full pass: 4 plates with 3 tints each in a row make 12
      // pieces. FindMoves uses this as the least that must remain of a repeated bar.
      if (sequence_ == 0) sequence_ = pieces_.size();
    } while (style_.repeat && style_.patchSize > 0 && used_ > 0);
    return Place();
  }

 private:
  // How far the marks may run along the side of the box.
  double FindRoom() const {
    constexpr int kHalfTurn = 180;
    // Whole degrees decide: 0 and 180 run sideways, 90 and 270 upright, and a slant such as 45
    // counts as upright.
    const bool isUpright = static_cast<std::int64_t>(style_.rotation) % kHalfTurn != 0;
    const std::uint32_t anchor = style_.placement.referenceBoxAnchor;
    const double before = isUpright ? place_.y - box_.y0 : place_.x - box_.x0;
    const double behind = isUpright ? box_.y1 - place_.y : box_.x1 - place_.x;
    const GPositionSupport::Alignment alignment =
        isUpright ? GAnchorVerticalAlignment(anchor) : GAnchorHorizontalAlignment(anchor);
    const bool fromStart = alignment == (isUpright ? GPositionSupport::kBottom : GPositionSupport::kLeft);
    const double shorter = std::min(before, behind);  // below 0 when the marks begin beyond the box
    // For a box from x 0 to 600 and a place at 100, marks that start at the left have 500, those
    // that end at the right have 100, and centred ones have 2 * 100 = 200, as they grow to both
    // sides.
    const double room = alignment == GPositionSupport::kMiddle ? 2 * (shorter > 0 ? shorter : std::max(before, behind))
                        : fromStart                            ? behind
                                                               : before;
    return std::max(room, 0.0);
  }

  // With overprinting and its mode on, the zero components of a CMYK colour leave alone what is
  // beneath. Plates put on the same place would otherwise knock each other out.
  void Add(std::unique_ptr<GOElement> mark) {
    mark->SetFillOverprint(true);
    mark->SetStrokeOverprint(true);
    mark->SetOverprintMode(true);
    mark->SetFlags(kGOVLastAdded);
    marks_.push_back(std::move(mark));
  }

  void AddPatch(const GOColor& color, double x) {
    GPathData square;
    square.AppendRect({x, 0}, {style_.patchSize, style_.patchSize});
    std::unique_ptr<GOPath> patch = std::make_unique<GOPath>(GOGraphicsState(), GOSubPathBlock{square, 1});
    patch->SetFillMode(kGONonzero);
    patch->SetFillColor(color);
    // Noted before the patch is added, so the index is that of the patch, and its outline falls
    // into the same piece.
    if (style_.layout == Style::kRow) pieces_.push_back(marks_.size());
    Add(std::move(patch));
    if (!style_.outlinePatches) return;
    std::unique_ptr<GOPath> outline = std::make_unique<GOPath>(GOGraphicsState(), GOSubPathBlock{square, 1});
    outline->SetStroked(true);
    outline->SetStrokeColor(registration_);
    Add(std::move(outline));
  }

  // Here x runs along this plate alone, while used_ adds up over all plates. With patches of 5, a
  // room of 52 and 50 used, the next patch would end at 55 and is left out, so a repeated bar can
  // stop between two tints of a plate. Without repeat the room sets no limit.
  bool AddPlate(const GBuffer& plate) {
    double x = 0;
    for (const double tint : style_.tints) {
      const std::optional<GOColor> color = colors_.Get(plate, tint);
      if (!(style_.patchSize > 0) || !color || (style_.repeat && room_ < used_ + style_.patchSize)) break;
      AddPatch(*color, x);
      x += style_.patchSize;
      used_ += style_.patchSize;
    }
    return !style_.texts || AddName(plate, x + kGapBeforeName);
  }

  bool AddName(const GBuffer& plate, double x) {
    GString name;
    GADecodeTextBytes(name, plate);
    GPtrTable<GOText> texts;
    if (!style_.texts->CreateText(GtxWritingOrder::WriteLine(name), style_.font, texts)) return false;
    // Such a name is made again as a joined line, with the font that CreateText came up with. If
    // that gives nothing, the first texts stay.
    if (GtxWritingOrder::NeedsJoiningFont(name)) {
      std::vector<std::unique_ptr<GOText>> joined = GtxJoinLine(name, texts[0]->GetFont(), style_.fontSize);
      if (!joined.empty()) texts.Clear();
      for (std::unique_ptr<GOText>& text : joined) texts.Append(std::move(text));
    }
    // The name takes the full tint, whatever the patches have. Without a colour for the plate the
    // text keeps the one it was created with.
    const std::optional<GOColor> color = style_.namesInColor ? colors_.Get(plate, 1) : std::nullopt;
    for (std::unique_ptr<GOText>& text : texts) {
      text->SetFontSize(style_.fontSize);
      if (color) text->SetFillColor(*color);
      Move(*text, GMatrix::Translation(x, 0));
      Add(std::move(text));
    }
    return true;
  }

  // Puts the marks of one plate behind those before it, or on a new line.
  void Arrange(std::size_t first) {
    if (first == marks_.size()) return;
    // In a row AddPatch has already begun a piece for each patch; adding the first mark again
    // would break the rising order of the indexes.
    if (style_.layout != Style::kRow) pieces_.push_back(first);
    if (style_.layout == Style::kSamePlace) return;
    const double width = Measure(marks_, first, marks_.size()).GetWidth();
    const bool breaks =
        style_.layout == Style::kStack || (style_.layout == Style::kReflow && room_ < width + cursor_.x);
    // With a room of 100, a cursor at 70 and a width of 40, reflow needs 110 and breaks. A plate
    // at the start of a line never breaks, so one wider than the room still gets its line instead
    // of leaving an empty one.
    if (breaks && cursor_.x > 0) cursor_ = {0, cursor_.y - style_.fontSize * kLineHeight};
    for (std::size_t i = first; i < marks_.size(); ++i)
      Move(static_cast<GOElement&>(*marks_[i]), GMatrix::Translation(cursor_.x, cursor_.y));
    cursor_.x += width + (style_.texts ? kGapBehindName : 0);
  }

  // Turns all marks about the origin before measuring, because GOMarkPlaces compares their boxes
  // with page boxes in display space. The way back to user space is the last part of each matrix;
  // put earlier, it would make the moves count in the wrong space.
  bool Place() {
    const GMatrix turn = GMatrix::Rotation(style_.rotation);
    for (auto& mark : marks_) Move(static_cast<GOElement&>(*mark), turn);
    std::vector<GRect> boxes;
    for (std::size_t i = 0; i < pieces_.size(); ++i) boxes.push_back(Measure(marks_, pieces_[i], GetEnd(i)));
    const GMatrix toPage = page_.GetDefaultMatrix().GetInverse();
    const std::vector<GPoint> moves = FindMoves(std::move(boxes));
    for (std::size_t i = 0; i < moves.size(); ++i) {
      const GMatrix matrix = GMatrix::Translation(moves[i].x, moves[i].y).Then(toPage);
      for (std::size_t k = pieces_[i]; k < GetEnd(i); ++k) Move(static_cast<GOElement&>(*marks_[k]), matrix);
    }
    // Fewer moves than pieces means that the end of the bar was given up: with 20 pieces and 17
    // moves, everything from the mark at pieces_[17] on is erased.
    if (moves.size() < pieces_.size()) marks_.erase(marks_.begin() + pieces_[moves.size()], marks_.end());
    return true;
  }

  std::size_t GetEnd(std::size_t piece) const {
    return piece + 1 < pieces_.size() ? pieces_[piece + 1] : marks_.size();
  }

  std::vector<GPoint> FindMoves(std::vector<GRect> boxes) const {
    GOOutsideMarks others(page_);
    // Registration marks may come later, and cut a hole into whatever is there. A bar can bear it, a name can't.
    if (style_.texts && GOVHasShownBox(page_, GOPage::kTrimBox)) {
      for (const GRect& target : GOPrinterMarkPainter::GetTargets(page_, kGOInDesignMarks)) others.Add(target);
    }
    // Reflowed marks count as a line only while the cursor has not gone down, that is, without a
    // break. Only a repeated bar may be shortened, and not below one full sequence; otherwise the
    // fewest are all pieces.
    GOMarkPlaces places{.box = box_,
                        .mediaBox = page_.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace),
                        .place = place_,
                        .anchor = style_.placement.objectsAnchor,
                        .rotation = style_.rotation,
                        .isLine = style_.layout == Style::kRow || (style_.layout == Style::kReflow && cursor_.y == 0),
                        .fewest = style_.repeat && sequence_ > 0 ? sequence_ : boxes.size()};
    const auto getBox = [&](GOPage::PageBoxType type) {
      return GOVGetShownBox(page_, type, false, GOPage::kDisplaySpace);
    };
    // This must come before the search, which starts from the place that is set here.
    if (GOVHasShownBox(page_, GOPage::kBleedBox))
      places.place = places.LeaveBleed(boxes, getBox(GOPage::kTrimBox), getBox(GOPage::kBleedBox),
                                       page_.GetBox(GOPage::kCropBox, true, GOPage::kDisplaySpace));
    return places.FindMoves(std::move(boxes), others);
  }

  GOPage& page_;
  const GOPlateNames& plates_;
  const Style& style_;
  GOContent::Objects& marks_;
  PlateColors colors_;
  GOColor registration_;
  GRect box_;     // on the page as displayed, as is the place
  GPoint place_;  // for the marks' own anchor
  // The length available along the side of the box, and how much of it the patches of all plates
  // have taken.
  double room_ = 0, used_ = 0;
  GPoint cursor_;
  // What stays together: each patch of a row, or all marks of a plate. They begin at these marks.
  std::vector<std::size_t> pieces_;
  std::size_t sequence_ = 0;  // the pieces for all plates once
};

}  // namespace

void GOColorMarksSupport::ArrangePlates(GOPlateNames& plates, bool excludeProcess) {
  const std::int32_t excluded = kGONoneColorant | kGOAllColorant | (excludeProcess ? kGOProcessColorant : 0);
  std::vector<GBuffer> kept;
  for (const GBuffer& plate : plates) {
    if (!(GOColorantKind(plate) & excluded)) kept.push_back(plate);
  }
  const auto getRank = [](const GBuffer& plate) {
    const std::int32_t process = GOColorantNames::GetProcessIndex(plate);
    // Process plates rank 0 to 3, all others 4 and then by name. This also brings equal names side
    // by side, and the loop below relies on that, since it compares each plate only with the last
    // one kept.
    return std::pair(process < 0 ? 4 : process, plate.View());
  };
  std::ranges::sort(kept, {}, getRank);
  plates.Clear();
  for (const GBuffer& plate : kept) {
    if (plates.IsEmpty() || !(plates.GetLast() == plate)) plates.Append(plate);
  }
}

// The list should come in empty: Place turns everything in it, and a failed name clears it as a
// whole.
bool GOColorMarksSupport::BuildColorMarks(GOPage& page, const GOPlateNames& plates, const Style& style,
                                          GOContent::Objects& marks) {
  if (plates.IsEmpty() || Builder(page, plates, style, marks).Build()) return true;
  marks.clear();
  return false;
}
