/*
 * Puts a page number on each page it is given, made from a sample text in which one run of digits
 * is replaced. AddAtBeginPage builds and places the texts first, because the area they cover
 * decides which old texts TakeOldNumbers finds and how large the background is. Only then is the
 * page changed. The settings, the placement and the sample texts are stored by three methods that
 * share one range of tags.
 */
#include "PDFObjectActions/additions/text/GOVAddPageNumber.h"

#include <optional>
#include <vector>

#include "PDFObjectActions/additions/text/GOVAddTextMessages.h"
#include "PDFObjectActions/selectors/pages/GOVSelectPages.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOXObjectTags.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"

namespace {

// Added on all four sides of the new number, both for finding old numbers and for the background.
constexpr double kMarginAroundNumber = 5.67;

}  // namespace

GOVAddPageNumber::GOVAddPageNumber(Sample sample, const Settings& settings)
    : GOVClass(
          {.id = 2015, .name = kName, .finding = kFinding, .readout = kReadout, .certify = GOVCertify::kPageContent}),
      sample_(std::move(sample)),
      settings_(settings) {
  Ready();
}

// Together with PlacementFields and SampleFields this takes the tags 0 to 18 without a gap, so a
// further field needs a higher one.
void GOVAddPageNumber::Fields(GOVFields& f) {
  f("RemoveOldNumber", 0, settings_.removeOldNumber);
  f("RenumberOnly", 1, settings_.renumberOnly);
  f("AddBackground", 2, settings_.addBackground);
  f("PageNumberOffset", 4, settings_.numberOfFirstPage);
  f("VariableNumberSequence", 5, settings_.digitRun);
  f("GrabbedText", sample_);
  PlacementFields(f);
  SampleFields(f);
}

// Older readers have one place for each column, and know only the crop box.
void GOVAddPageNumber::PlacementFields(GOVFields& f) {
  using namespace GPositionSupport;
  // Three of these are the first of a row with one tag for each column: column 2 uses 10, 13 and
  // 16.
  constexpr std::int32_t kColumnTag = 3, kBoxAnchorTag = 8, kAnchorTags = 9, kOffsetTags = 12, kTextTags = 15;
  constexpr std::int32_t kColumns = 3, kLastPlaceTag = 18;
  Placement& place = settings_.placement;
  f("ObjectsAnchor", place.objectsAnchor);
  f("ReferenceBoxAnchor", place.referenceBoxAnchor);
  f("ReferenceBox", place.referenceBox);
  f("XOffset", place.xOffset);
  f("YOffset", place.yOffset);

  std::int32_t column = f.IsReading() ? 0 : GAnchorHorizontalAlignment(place.referenceBoxAnchor);
  f(kColumnTag, column);
  // Version 2 is asked for only when the box is not the crop box, so other settings keep the form
  // that older readers know.
  const bool isNew = f.Since(2, place.referenceBox != GOPage::kCropBox);
  if (f.IsReading()) {
    place = {GOPage::kCropBox, kTopLeft, kBottomLeft, 10, 10};
    GString text;
    if (isNew) f(kLastPlaceTag, text);
    if (isNew) place.FromText(text);
    // Without a valid column there is no entry to choose, and the place stays as set above: the
    // default, or in the new form the text under the last tag.
    if (column < 1 || column > kColumns) return;
    if (isNew) {
      f(kTextTags + column - 1, text);
      place.FromText(text);
    } else {
      GPoint offset;
      f(kBoxAnchorTag, place.referenceBoxAnchor);
      f(kAnchorTags + column - 1, place.objectsAnchor);
      f(kOffsetTags + column - 1, offset);
      place.xOffset = offset.x;
      place.yOffset = offset.y;
    }
  } else if (f.IsWriting()) {
    GString text = place.ToText();
    GPoint offset{place.xOffset, place.yOffset};
    if (!isNew) f(kBoxAnchorTag, place.referenceBoxAnchor);
    // There is one placement only, so it is written for all three columns, and a reader finds it
    // whichever column it takes.
    for (std::int32_t i = 0; i < kColumns; ++i) {
      if (isNew) {
        f(kTextTags + i, text);
      } else {
        f(kAnchorTags + i, place.objectsAnchor);
        f(kOffsetTags + i, offset);
      }
    }
    if (isNew) f(kLastPlaceTag, text);
  }
}

void GOVAddPageNumber::SampleFields(GOVFields& f) {
  GMatrix first = sample_ ? sample_->GetPlacementMatrix() : GMatrix();
  GMatrix second = sample_ ? sample_->GetSecondMatrix() : GMatrix();
  // Keeps the matrices of a former sample from getting into the one that is read.
  if (f.IsReading()) first = second = {};
  f(6, first);
  f(7, second);
  const GOVSettingsCarrier carrier(f, GetVisitorID());
  if (carrier.IsWriting()) {
    if (!sample_) return carrier.Remove(0);
    GOCloneStrategyShallow strategy;
    GSettingsRepository::Objects texts;
    // Stores clones, so the sample keeps its own texts.
    for (const auto& text : sample_->GetTexts()) texts.Append(text->Clone(strategy));
    carrier.Write(0, texts);
  } else if (carrier.IsReading()) {
    GOVGrabbedTextInfo::Texts texts;
    for (auto& object : carrier.ReadAll(0)) {
      // Ownership passes from the general pointer to one of the text type. Objects of other kinds
      // are left behind and go with the list.
      if (object->IsKind(GOObjectKind::kText))
        texts.Append(std::unique_ptr<GOText>(static_cast<GOText*>(object.release())));
    }
    // An empty list gives no sample at all, which CheckSettings refuses and AddAtBeginPage skips.
    sample_ = texts.IsEmpty() ? nullptr : std::make_shared<GOVGrabbedTextInfo>(std::move(texts), first, second);
  }
}

bool GOVAddPageNumber::CheckSettings(GString& message) const {
  if (!sample_) message = kNoSample.ToString();
  return sample_ != nullptr;
}

void GOVAddPageNumber::ExpandInto(GOVisitorList& list) const { GOVScopes(list).ClearLastAdded().AddClone(*this); }

void GOVAddPageNumber::CreateMessages() {
  Message();
  // The message names the font of the digits to be replaced, so it can only be set up when the
  // sample has such a run.
  const GOText* text = sample_ ? sample_->GetTextOfDigitRun(settings_.digitRun) : nullptr;
  if (text)
    FailureMessage(GOVAddTextMessages::kCharactersMissing).Constant("FontName", text->GetFont()->GetFontName(true));
}

// Texts count as old numbers when their middle lies in the area, so a line that only touches it stays.
bool GOVAddPageNumber::TakeOldNumbers(GOPage& page, const GRect& area) {
  // Collected first and deleted afterwards, so that the content does not change while it is walked
  // through.
  std::vector<GOVPageElement> old;
  GOVForEachPageElement(page, [&](const GOVPageElement& found) {
    if (!found.element.IsKind(GOObjectKind::kText)) return;
    const GRect box = found.element.GetRoughBox(kGOUserSpace);
    if (area.Contains({(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2})) old.push_back(found);
  });
  // Without removal the answer alone matters: AddAtBeginPage needs it to renumber only pages that
  // have a number.
  if (!settings_.removeOldNumber) return !old.empty();
  GORemovedTags tags;
  for (const GOVPageElement& text : old) {
    GOContent* content = text.element.GetParent();
    // Such a text stays on the page but still counts as found in the result.
    if (!content || !content->IsComplete()) continue;
    // Must come before the deletion, as the element is gone after it.
    tags.Note(text.element);
    content->DeleteObject(text.element);
    if (GOVAreAreasLogged()) GOVLogArea(*this, text.box, {});
  }
  tags.Forget(page);
  return !old.empty();
}

GOVEdit::Result GOVAddPageNumber::AddAtBeginPage(GOPage& page, Added& added) {
  if (!sample_) return kUnchanged;
  page.RequireWholeContent();
  // Page numbers start at 1, so when the first page is to be 5, page 3 gets 3 - 1 + 5 = 7.
  const GString number =
      GString::GStringFromLong(GOVSelectPages::GetPageNumber(page) - 1 + settings_.numberOfFirstPage);
  // Tested before anything is built, so a number the sample cannot show leaves the page as it was.
  if (!sample_->CanShow(settings_.digitRun, number)) return Failure(GOVAddTextMessages::kCharactersMissing), kUnchanged;

  std::optional<GAKeepModifiedScope> unmodified(std::in_place, page.GetDocument().GetGADocRef());  // it may stay as is
  copies_->BeginSet();
  GOContent::Objects texts;
  std::vector<GOObject*> placed;
  for (const auto& text : sample_->BuildReplacedTexts(settings_.digitRun, number)) {
    text->SetClipping({});  // that of the sample was made for its old place
    // The texts own the objects, and placed only points to them. The pointers stay good while the
    // vector grows, since the objects themselves do not move.
    placed.push_back(texts.emplace_back(copies_->Copy(*text)).get());
  }
  const GPositionSupport::Placement& place = settings_.placement;
  const GOVObjectPlacement placement{place.referenceBox,
                                     static_cast<std::int32_t>(place.referenceBoxAnchor),
                                     static_cast<std::int32_t>(place.objectsAnchor),
                                     {place.xOffset, place.yOffset}};
  // Has to live until Place has returned, because model holds plain pointers into it.
  const GOVGrabbedTextInfo::Texts original = sample_->BuildReplacedTexts(0, {});
  std::vector<GOObject*> model;
  for (const auto& text : original) {
    text->SetClipping({});
    model.push_back(text.get());
  }
  placement.Place(page, placed, sample_->GetSecondMatrix(), model);

  const GMatrix view = page.GetDefaultMatrix();
  // The margin is added in the default view and the result taken back by the inverse, so it has
  // the same width there whatever the page's matrix does. A side from 100 to 120 becomes 94.33 to
  // 125.67.
  GRect area = GOVObjectPlacement::Measure(placed).Transform(view);
  area = {area.x0 - kMarginAroundNumber, area.y0 - kMarginAroundNumber, area.x1 + kMarginAroundNumber,
          area.y1 + kMarginAroundNumber};
  area.Transform(view.GetInverse());
  // Ends the scope that covers building and measuring, as real changes to the page begin here.
  unmodified.reset();
  // The order of the tests matters: TakeOldNumbers also deletes, so it must run before
  // renumberOnly is asked whether a page without an old number is left alone.
  if ((settings_.removeOldNumber || settings_.renumberOnly) && !TakeOldNumbers(page, area) && settings_.renumberOnly)
    return kUnchanged;

  if (settings_.addBackground) {
    GPathData rectangle;
    rectangle.AppendRectFromBox(area);
    std::unique_ptr<GOPath> background = std::make_unique<GOPath>(GOGraphicsState(), GOSubPathBlock{rectangle, 1});
    background->SetFillMode(kGONonzero);
    background->SetFillColor(GOColor::CMYK(0, 0, 0, 0));
    background->SetFlags(kGOVLastAdded);
    // Objects are appended in this order and later ones paint over earlier ones, so the background
    // must be first or it would hide the number.
    texts.insert(texts.begin(), std::move(background));
  }
  for (auto& text : texts) added.Append(&page.GetContent()->AppendObject(std::move(text)));
  return Changed();
}

const GOVRegistration<GOVAddPageNumber> kRegisterAddPageNumber;
