/*
 * Collects the plates that the selected elements of a page print on, and at the end of the page
 * appends marks for them, either patches in a row or the plates' names. The plates are cleared
 * before each page, filled element by element, and then arranged and handed to the builder
 * together with a style. The base visitor runs this course; the derived ones turn their settings
 * into the style through GetStyle. Adding names also puts a step into the list that subsets the
 * font used.
 */
#include "PDFObjectActions/additions/marks/GOVAddPlateMarks.h"

#include "PDFObjectActions/fixes/fonts/GOVChangeEmbedFont.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/bounds/GOVFormLimits.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/text/GOVTextCreator.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "pdf-core/settings/GSettingsStore.h"

GOVAddPlateMarks::GOVAddPlateMarks(const GOVIdentity& card) : GOVDefaultAdd(card) {}

void GOVAddPlateMarks::BeforePage() {
  // Plates left from the page before would give this page marks for inks that it may not have.
  plates_.Reset();
  shown_.Prepare(*GOContextStack::GetCurrentDocument());
}

// A patch for an ink of a hidden layer, such as one with the lines for cutting, or of the colour bar that a placed page
// has outside its frame, would be all that its plate prints.
bool GOVAddPlateMarks::IsPrinted(GOElement& element) {
  const GOAnnotation* const note = GOContextStack::GetCurrentAnnotation();
  // Of the two flags, exactly the one for printing must be set. A note with both is hidden and
  // doesn't count either.
  if (note && (note->GetFlags() & (GOAnnotation::kPrint | GOAnnotation::kHidden)) != GOAnnotation::kPrint) return false;
  // Patterns and glyphs are met once, though others may use them too.
  if (GOContextStack::GetSpecialContentDepth() > 0) return true;
  if (!shown_.SelectContentElement(element)) return false;
  // The window is what the media box and the limits of the enclosing forms have in common, cut
  // further by the element's own clip. The clip's bounds are in the space of the content, so they
  // are brought to the page before they are cut.
  GRect window = GOVBounds::Cut(GOContextStack::GetCurrentPage()->GetBox(GOPage::kMediaBox), GOVFormLimits::GetRoom());
  if (const GOClipRef& clip = element.GetClipping())
    window = GOVBounds::Cut(window, GOVBounds::ToPage(clip->GetBounds(kGOContentSpace)));
  // Nothing can show through an empty window, so the hit test is spared.
  if (window.IsEmpty()) return false;
  // The region is replaced for each element, because clips and enclosing forms differ from one to
  // the next.
  inWindow_.SetRegion(window.Transform(GOContextStack::GetBaseMatrix()));
  return inWindow_.SelectElement(element);
}

void GOVAddPlateMarks::VisitElement(GOElement& element) {
  // Selection is tested first, so that the costlier tests of layers and window run only for
  // elements that count.
  if (element.IsSelected() && IsPrinted(element)) GetElementPlates(element, *plates_, !excludeZero_);
}

GOVEdit::Result GOVAddPlateMarks::AddAtEndPage(GOPage& page, Added& added) {
  // This works on the list itself, so the list may be tested for emptiness only afterwards. An
  // empty one ends the work before GetStyle, and a font that can't be found is then not reported
  // for a page with nothing to name.
  GOColorMarksSupport::ArrangePlates(*plates_, excludeProcess_);
  GOColorMarksSupport::Style style;
  if (plates_->IsEmpty() || !GetStyle(page, style)) return kUnchanged;
  page.RequireWholeContent();
  GOContent::Objects marks;
  {
    // The marks are built into a list of their own, so a failure leaves the page's content without
    // half a set. The scope closes before the marks are appended, so that appending them does
    // count as a change to the document.
    const GAKeepModifiedScope unmodified(page.GetDocument().GetGADocRef());  // until the page gets them
    if (!GOColorMarksSupport::BuildColorMarks(page, *plates_, style, marks)) {
      ReportNoText();
      return kUnchanged;
    }
  }
  for (auto& mark : marks) added.Append(&page.GetContent()->AppendObject(std::move(mark)));
  return Changed(!added.IsEmpty());
}

GOVAddColorBar::GOVAddColorBar(const Settings& settings, bool excludeProcess, bool excludeZero)
    : GOVClass({.id = 4820,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageContent,
                .kinds = kPrintedKinds,
                .needs = GOVFacts::kLayers}),
      settings_(settings) {
  // These two belong to the base class, so they can't stand in the initializer list.
  excludeProcess_ = excludeProcess;
  excludeZero_ = excludeZero;
  Ready();
}

void GOVAddColorBar::Fields(GOVFields& f) {
  f("Size", 0, settings_.patchSize);
  f("ReferenceBox", 1, settings_.box);
  f("Edge", 2, settings_.edge);
  f("DistanceToPageBox", 3, settings_.distance);
  f("ExcludeProcess", 4, excludeProcess_);
  f("ExcludeZero", 5, excludeZero_);
  f("TintValues", settings_.tints);
  constexpr std::int32_t kTintsTag = 6;
  // The tints are an array of numbers under one tag, so they are written and read entry by entry.
  if (f.IsWriting()) {
    const GAArray tints(f.GetTarget().GetDoc());
    for (const double tint : settings_.tints) tints.Append(f.GetTarget().MakeDoubleValue(tint));
    f.GetTarget().PutObject(kTintsTag, tints);
  } else if (GAObject stored; f.IsReading() && f.GetSource().GetObject(kTintsTag, stored) && stored.Is(kGAArray)) {
    // The tints are emptied only once an array has been found, so the defaults outlast a missing
    // entry. Reading ends at the first value that isn't a number: 0.5, 1, a text and 0.2 give 0.5
    // and 1.
    settings_.tints.Clear();
    const GAArray tints = GAArray::FromObject(stored);
    double tint = 0;
    for (std::int32_t i = 0; i < tints.GetCount() && GSettingsStore::ReadDouble(tints.GetAt(i), tint); ++i)
      settings_.tints.Append(tint);
  }
  f("RepeatColorPatches", 7, settings_.repeat);
}

bool GOVAddColorBar::CheckSettings(GString& message) const {
  if (settings_.tints.IsEmpty()) message = kNoTints.ToString();
  return !settings_.tints.IsEmpty();
}

void GOVAddColorBar::ExpandInto(GOVisitorList& list) const { GOVScopes(list).ClearLastAdded().AddClone(*this); }

bool GOVAddColorBar::GetStyle(GOPage&, GOColorMarksSupport::Style& style) {
  using namespace GPositionSupport;
  constexpr double kUpwards = 90;
  style.patchSize = settings_.patchSize;
  style.tints = settings_.tints;
  style.repeat = settings_.repeat;
  style.placement.referenceBox = settings_.box;
  // The row's anchor is laid on the box's anchor and then moved by x and y. For the top side, the
  // row's lower left corner goes to the box's upper left one and up by the distance: a box that
  // ends at 800 and a distance of 10 put it at 810. The signs below lead away from the box on each
  // side.
  const auto place = [&](Position boxAnchor, Position objectsAnchor, double x, double y, double rotation) {
    style.placement = {settings_.box, boxAnchor, objectsAnchor, x, y};
    style.rotation = rotation;
  };
  switch (settings_.edge) {
    case kTop:
      place(kTopLeft, kBottomLeft, 0, settings_.distance, 0);
      break;
    case kBottom:
      place(kBottomLeft, kTopLeft, 0, -settings_.distance, 0);
      break;
    case kLeft:
      place(kTopLeft, kTopRight, -settings_.distance, 0, kUpwards);
      break;
    case kRight:
      place(kTopRight, kTopLeft, settings_.distance, 0, kUpwards);
      break;
    // Any other value of the edge puts the row in the middle of the box, and the distance is not
    // used.
    default:
      place(kCentre, kCentre, 0, 0, 0);
  }
  // A size of zero or less ends the addition for this page without a message.
  return style.patchSize > 0;
}

GOVAddSeparationNames::GOVAddSeparationNames(const Settings& settings, bool excludeProcess, bool excludeZero)
    : GOVClass({.id = 4808,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageContent,
                .kinds = kPrintedKinds,
                .needs = GOVFacts::kLayers}),
      settings_(settings) {
  excludeProcess_ = excludeProcess;
  excludeZero_ = excludeZero;
  Ready();
}

void GOVAddSeparationNames::Fields(GOVFields& f) {
  using Style = GOColorMarksSupport::Style;
  // The numbers of settings leave out the row, which only the colour bar has.
  enum Layout : std::int32_t { kStacked, kReflowed, kOnOnePlace };
  // Anything but stack and reflow, so the row too, becomes the layout on one place.
  Layout layout = settings_.layout == Style::kStack    ? kStacked
                  : settings_.layout == Style::kReflow ? kReflowed
                                                       : kOnOnePlace;
  f("Layout", layout);
  // The settings named here ask for the newer form, which adds the numbers 9 and 10. The older one
  // has only a flag for stacked or not, which can't tell the layout on one place.
  const bool isNew =
      f.Since(2, !settings_.outlinePatches || (settings_.patches && settings_.namesInColor) || layout == kOnOnePlace);
  bool isStacked = layout == kStacked;
  f(0, isStacked);
  if (isNew) {
    f(9, layout);
  } else {
    layout = isStacked ? kStacked : kReflowed;
  }
  settings_.layout = layout == kStacked ? Style::kStack : layout == kOnOnePlace ? Style::kSamePlace : Style::kReflow;
  // The older form has no entry for the outline, so it counts as on unless one of the next two
  // calls reads something else. This has to stay ahead of them.
  if (f.IsReading()) settings_.outlinePatches = true;
  f("AddStroke", settings_.outlinePatches);
  if (isNew) f(10, settings_.outlinePatches);

  GPositionSupport::Placement& placement = settings_.placement;
  f("ReferenceBox", placement.referenceBox);
  f("ReferenceBoxAnchor", placement.referenceBoxAnchor);
  f("ObjectsAnchor", placement.objectsAnchor);
  f("XOffset", placement.xOffset);
  f("YOffset", placement.yOffset);
  // The five values are also kept as one text. It is made after the named fields have been
  // handled, so that it has their values, and taken apart again only on reading.
  GString place = placement.ToText();
  f(1, place);
  if (f.IsReading()) placement.FromText(place);

  f("FontName", 2, settings_.fontName);
  f("FontSize", 3, settings_.fontSize);
  f("cAttr_ExcludeProcess", 4, excludeProcess_);
  f("cAttr_ExcludeZero", 5, excludeZero_);
  // One name covers both switches. They are copied back before the numbered calls, which would
  // otherwise work with the old values.
  GPair<bool, bool> visualization{settings_.patches, settings_.namesInColor};
  f("ColorVisualization", visualization);
  settings_.patches = visualization.first;
  settings_.namesInColor = visualization.second;
  f(6, settings_.patches);
  f(7, settings_.namesInColor);
  f("Rotation", 8, settings_.rotation);
}

bool GOVAddSeparationNames::CheckSettings(GString& message) const {
  if (settings_.fontName.IsEmpty()) message = kNoFontChosen.ToString();
  return !settings_.fontName.IsEmpty();
}

void GOVAddSeparationNames::ExpandInto(GOVisitorList& list) const {
  // The subsetter comes after the names and sees only what was added last. Without clearing the
  // flags first, it would also get the objects of earlier additions.
  GOVChangeEmbedFont subsetter(GOVChangeEmbedFont::kSubset);
  subsetter.SetFailureMode(GrWarningLevel::kIgnore);  // the whole font does as well
  GOVScopes(list).ClearLastAdded().AddClone(*this).Add(GOVSelectLastAdded()).Add(subsetter).Pop();
}

void GOVAddSeparationNames::CreateMessages() {
  Message();
  FailureMessage(kNoFont).Constant("FontName", settings_.fontName);
}

bool GOVAddSeparationNames::GetStyle(GOPage& page, GOColorMarksSupport::Style& style) {
  constexpr double kPatchPerFontSize = 0.8;
  const auto find = [&](GOFontResourceKind kind) {
    return GOObjectFactory::GetInstance()->FindFontByName(settings_.fontName, kind, style.font, kGOUseForViewing);
  };
  // The kinds are tried in this order and the first hit ends the search, so a Type 1 font goes
  // before a TrueType font of the same name.
  const bool isFound = find(GOFontResourceKind::kType1) || find(GOFontResourceKind::kTrueType) ||
                       find(GOFontResourceKind::kCIDFontType0) || find(GOFontResourceKind::kCIDFontType2);
  if (!isFound) {
    ReportNoText();
    return false;
  }
  // Made for the first page that needs it and kept until EndRun. The style only borrows the
  // pointer.
  if (!*texts_) *texts_ = std::make_unique<GOVTextCreator>(page.GetDocument());
  style.texts = texts_->get();
  style.fontSize = settings_.fontSize;
  style.layout = settings_.layout;
  style.rotation = settings_.rotation;
  style.placement = settings_.placement;
  style.namesInColor = settings_.namesInColor;
  // A font size of 12 gives patches of 9.6. Zero stands for names without patches and is no
  // failure here, unlike in the colour bar.
  style.patchSize = settings_.patches ? settings_.fontSize * kPatchPerFontSize : 0;
  style.outlinePatches = settings_.outlinePatches;
  return true;
}

const GOVRegistration<GOVAddColorBar> kRegisterAddColorBar;
const GOVRegistration<GOVAddSeparationNames> kRegisterAddSeparationNames;
