#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "PDFObjectActions/removals/annotations/GOVTakeOffPage.h"
#include "PDFObjectActions/selectors/pages/GOVSelectPages.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/lists/GOVSetLastAdded.h"
#include "PDFObjectActions/support/pages/GOVPageFrame.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOXObjectTags.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVAdd.h"
#include "pdf-core/objects/GAFind.h"

namespace {
namespace PageHalves {

// Of the page as it is stored: the side of a box at the cut, the one opposite, and the direction from that to this.
struct Half {
  double GRect::*cut;
  double GRect::*outer;
  double sign;
};
constexpr Half kLeft{&GRect::x1, &GRect::x0, 1}, kRight{&GRect::x0, &GRect::x1, -1};
constexpr Half kTop{&GRect::y0, &GRect::y1, -1}, kBottom{&GRect::y1, &GRect::y0, 1};

double GetCut(const GOPage& page, const Half& half, GOPage::PageBoxType type) {
  const GRect box = page.GetBox(type, true);
  return (box.*half.cut + box.*half.outer) / 2;
}

// Else somebody cropped off one half, which would come in on a page of its own. Bleed at the cut may have been left.
bool ShowsBothHalves(const GOPage& page, const Half& half, double cut, GOPage::PageBoxType type) {
  const GOVPageFrame frame(page);
  const double least = frame.IsCropped(page.GetBox(type, true)) ? frame.mostBleed : GOVBoxTests::kBoxRounding;
  return half.sign * (frame.crop.*half.cut - cut) > least && half.sign * (cut - frame.crop.*half.outer) > least;
}

// The target gets at the cut the margin to the reference that it has opposite, unless it would shrink. One that ends
// before the cut stays, since somebody cropped off what is between.
void MirrorMargin(GOPage& page, const Half& half, double cut, GOPage::PageBoxType reference,
                  GOPage::PageBoxType target) {
  if (!GOVHasShownBox(page, target)) return;
  const GRect from = page.GetBox(reference);
  GRect box = page.GetBox(target);
  if (half.sign * (cut - box.*half.cut) > GOVBoxTests::kBoxRounding) return;
  const double side = from.*half.cut + from.*half.outer - box.*half.outer;
  if (!(half.sign * (side - box.*half.cut) > 0)) return;
  box.*half.cut = side;
  page.SetBox(target, box, false);
}

void KeepTrimInsideBleed(GOPage& page, GOPage::PageBoxType type) {
  if (!page.HasBox(GOPage::kTrimBox) || !page.HasBox(GOPage::kBleedBox)) return;
  const GRect trim = page.GetBox(GOPage::kTrimBox), bleed = page.GetBox(GOPage::kBleedBox);
  if (GOVBoxTests::IsInside(trim, bleed)) return;
  if (type == GOPage::kTrimBox) page.SetBox(GOPage::kBleedBox, trim, false);
  if (type == GOPage::kBleedBox) page.SetBox(GOPage::kTrimBox, bleed, false);
}

void CutTo(GOPage& page, const Half& half, double cut, GOPage::PageBoxType type) {
  GRect media = page.GetBox(GOPage::kMediaBox);
  media.*half.cut = cut;
  page.SetBox(GOPage::kMediaBox, media, true);
  MirrorMargin(page, half, cut, type, GOPage::kMediaBox);
  for (const auto other : {GOPage::kCropBox, GOPage::kBleedBox, GOPage::kTrimBox}) {
    if (other != type) MirrorMargin(page, half, cut, GOPage::kMediaBox, other);
  }
  KeepTrimInsideBleed(page, type);
}

// It shares streams and resources, and has nothing that belongs to one page only.
GSharedObject<GOPage> CopyPage(GOPage& page) {
  page.UpdateContent(true);
  const auto copy = GMakeShared<GOPage>(page.GetDocument(), page.GetBox(GOPage::kMediaBox));
  GOCloneStrategyShallow strategy(page.GetGAObject().GetDoc());
  const auto put = [&](const GInternedName& key, const GAObject& value) {
    if (key == "Parent"_name || key == "Annots"_name || key == "B"_name || key == "StructParents"_name) return;
    copy->GetGAObject().Put(key, value.IsIndirect() && key != "Resources"_name ? value : strategy.CopyObject(value));
  };
  GOPageTree::ForEachInheritedEntry(page.GetGAObject(), put);
  GInternedName key;
  GAObject value;
  for (GADictIterator i(page.GetGAObject()); i.Next(key, value);) put(key, value);
  return copy;
}

// A window with the text of an annotation goes where that goes.
GRect GetPlace(const GOAnnotation& annotation) {
  const bool isWindow = annotation.GetKind() == GOAnnotation::kPopup;
  const auto owner = isWindow ? GAFind<GADict>(annotation.GetDictionary(), "Parent"_name) : std::nullopt;
  return owner ? GOAnnotation(*owner).GetRect() : annotation.GetRect();
}

bool IsPrintedPicture(const GOAnnotation& annotation) {
  const bool isPrinted =
      (annotation.GetFlags() & (GOAnnotation::kPrint | GOAnnotation::kHidden)) == GOAnnotation::kPrint;
  return isPrinted && (annotation.IsMarkup() || annotation.GetKind() == GOAnnotation::kWatermark);
}

void AddCopy(GOPage& page, GOAnnotation& annotation) {
  annotation.SaveAppearances();
  const GADict copy = GOCopyDict(annotation.GetDictionary(), kGAIndirect);
  for (const GInternedName& key : {"Popup"_name, "IRT"_name, "RT"_name, "StructParent"_name}) copy.Remove(key);
  page.AddAnnotation(GOObjectFactory::GetInstance()->CreateAnnotation(copy));
}

// Each belongs to the half that shows its middle. What is printed across the cut has a copy on the other one.
void HandOverAnnotations(GOPage& first, GOPage& second, const Half& half, double cut) {
  const GRect shown = second.GetBox(GOPage::kMediaBox);
  std::unordered_set<GAObject> taken;
  std::vector<GSharedObject<GOAnnotation>> handedOver;
  std::vector<std::pair<GOPage*, GSharedObject<GOAnnotation>>> copied;
  for (const GSharedObject<GOAnnotation>& annotation : first.GetAnnotations()) {
    const GRect place = GetPlace(*annotation);
    if (!GOVBoxTests::Meet(place, shown)) continue;
    const double far = half.sign * (place.*half.cut - cut), near = half.sign * (place.*half.outer - cut);
    const bool goes = near + far > 0;
    if (near < 0 && far > 0 && IsPrintedPicture(*annotation)) copied.emplace_back(goes ? &first : &second, annotation);
    if (!goes) continue;
    GOVCheckMayTakeOff(first, *annotation);
    if (taken.insert(annotation->GetDictionary()).second) handedOver.push_back(annotation);
  }
  GOVTakeOffPage(first, taken);
  for (const GSharedObject<GOAnnotation>& annotation : handedOver) second.AddAnnotation(annotation);
  for (const auto& [page, annotation] : copied) AddCopy(*page, *annotation);
}

// Forms count by what they hold, also in other forms: their boxes are often as large as the page.
class Places {
 public:
  GRect Find(GOElement& element, int depth = 0) {
    constexpr int kMostForms = 20;
    auto* const form = depth < kMostForms ? dynamic_cast<GOForm*>(&element) : nullptr;
    const std::optional<GRect> held = form ? FindHeld(*form, depth) : std::nullopt;
    return held ? GRect(*held).Transform(form->GetPlacementMatrix()) : element.GetBoundingBox(kGOContentSpace);
  }

 private:
  std::optional<GRect> FindHeld(GOForm& form, int depth) {
    const auto [known, isNew] = held_.try_emplace(form.GetStream());
    if (!isNew) return known->second;
    std::optional<GRect> held;
    const GOContent* const content = form.ReadContent();
    for (std::int32_t i = 0; content && i < content->GetObjectCount(); ++i) {
      auto* const inside = dynamic_cast<GOElement*>(&content->GetObjectAt(i));
      if (!inside) continue;
      const GRect box = Find(*inside, depth + 1);
      held = held ? GRect(*held).AddRect(box) : box;
    }
    return held_[form.GetStream()] = held;
  }

  std::unordered_map<GAObject, std::optional<GRect>> held_;
};

// What is tagged is read out on the half that shows the middle of each object.
void HandOverTags(GOPage& first, GOPage& second, const Half& half, double cut) {
  Places places;
  GOMoveTagsToCopy(first, second, [&](GOElement& element) {
    const GRect place = places.Find(element);
    return half.sign * (place.*half.cut + place.*half.outer - 2 * cut) > 0;
  });
}

}  // namespace PageHalves
}  // namespace

// Makes two pages of each: both have all its content, and their boxes show the left or upper half and the other one.
// Where a document is bound on the right, as comics from Japan and Arabic books are, the right half is read first.
class GOVChangeSplitPagesInHalf final : public GOVClass<GOVChangeSplitPagesInHalf, GOVDefaultAdd> {
 public:
  GOVChangeSplitPagesInHalf()
      : GOVClass({.id = 4789,
                  .name = kName,
                  .certify = GOVCertify::kDocumentComposition | GOVCertify::kPageContent | GOVCertify::kPageBoxes,
                  .changes = GOVFacts::kPageCount}) {
    Ready();
  }

  void ExpandInto(GOVisitorList& list) const override {
    auto clone = std::make_unique<GOVChangeSplitPagesInHalf>(*this);
    const auto halves = clone->halves_ = std::make_shared<GOPageSet>();
    GOVScopes(list).ClearLastAdded().Append(std::move(clone)).Add(GOVSetLastAddedPages(halves));
  }
  void EndRun() override { created_.Reset(); }

  Result AddAtBeginPage(GOPage& page, Added&) override {
    if (page.GetPageIndex() < 0 || created_->contains(page.GetGAObject())) return kUnchanged;
    const GOPage::PageBoxType box = GOVFindShownBox(page, box_);
    const bool vertical =
        direction_ == kVertical || (direction_ == kByOrientation && page.GetOrientation(box) == GOPage::kLandscape);
    const bool rightFirst = vertical && page.GetDocument().GetBinding() == GODocument::kRightBinding;
    // What is displayed on the left, by the quarter turns of the page; what is on top is one step back.
    static constexpr PageHalves::Half kHalves[] = {PageHalves::kLeft, PageHalves::kBottom, PageHalves::kRight,
                                                   PageHalves::kTop};
    const std::int32_t first = (page.GetRotation() % 360 + 360) / 90 + (rightFirst ? 2 : vertical ? 0 : 3);
    const double cut = PageHalves::GetCut(page, kHalves[first % 4], box);
    if (!PageHalves::ShowsBothHalves(page, kHalves[first % 4], cut, box)) return kUnchanged;

    const GSharedObject<GOPage> second = PageHalves::CopyPage(page);
    created_->insert(second->GetGAObject());
    page.GetDocument().InsertPage(GOVSelectPages::GetPageNumber(page), second);
    if (halves_) halves_->insert({page.GetGAObject(), second->GetGAObject()});
    PageHalves::CutTo(page, kHalves[first % 4], cut, box);
    PageHalves::CutTo(*second, kHalves[(first + 2) % 4], cut, box);
    PageHalves::HandOverAnnotations(page, *second, kHalves[first % 4], cut);
    PageHalves::HandOverTags(page, *second, kHalves[first % 4], cut);
    Finding(vertical ? kSplitVertically : kSplitHorizontally);
    GOVChangeLogger::GetCurrent().LogChange(*this);  // the kind tells only of added elements
    return kChanged;
  }

 private:
  // Of the cut.
  enum Direction : std::int32_t { kHorizontal, kVertical, kByOrientation };

  void Fields(GOVFields& f) override {
    f("SplitDirection", 1, direction_);
    f("PageBoxType", 2, box_);
  }

  static inline const GText kName{473970, "Split pages in half"};
  static inline const GText kSplitVertically{4311020, "Page is split in half vertically"};
  static inline const GText kSplitHorizontally{4311021, "Page is split in half horizontally"};

  Direction direction_ = kVertical;
  GOPage::PageBoxType box_ = GOPage::kTrimBox;
  std::shared_ptr<GOPageSet> halves_;
  GOVWork<std::unordered_set<GAObject>> created_;
};

const GOVRegistration<GOVChangeSplitPagesInHalf> kRegisterChangeSplitPagesInHalf;
