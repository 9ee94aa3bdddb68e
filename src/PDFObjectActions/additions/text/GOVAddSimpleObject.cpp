/*
 * Puts one line, rectangle, ellipse or line of text on a page and keeps its settings readable for
 * older versions. FieldsChanged tidies the text and may swap the font, CheckSettings refuses what
 * can't be drawn, and AddAtBeginPage then builds the elements, places them and hands them to the
 * page content. Font copy, colours and title are kept in work_ for the current document;
 * AddAtBeginPage fills the colours before MakePath or MakeText use them, and EndRun drops it all.
 * Every test of whether a text can be shown asks the font of the settings, while the elements
 * themselves use the copy.
 */
#include "PDFObjectActions/additions/text/GOVAddSimpleObject.h"

#include <vector>

#include "PDFObjectActions/additions/text/GOVAddTextMessages.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/fonts/GOVFontCanShow.h"
#include "PDFObjectActions/support/text/GOVTextVariables.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectToolsLayer/text/GtxJoinedLine.h"
#include "PDFObjectToolsLayer/text/GtxWritingOrder.h"

namespace {

using namespace GOVAddTextMessages;

const GText kAddObjectName{471500, "Add object"};
const GText kAddPrefix{471501, "Add "};
const GText kObjectKinds[] = {{471511, "line"}, {471512, "rectangle"}, {471513, "ellipse"}, {471514, "text"}};
const GText kNoPaint{471554, "Line %1: Object has nor stroke nor fill"};
const GText kNoFontSelected{471550, "Line %1: No font selected"};
const GText kNoText{471551, "Line %1: No text to add"};
const GText kGlyphMissing{471556, "Line %1: font is missing needed characters"};
const GText kNotEncoded{471557, "Line %1: could not create an encoding containing all characters"};
const GText kAddedObject{4308105, "Added object"};
const GText kAddedObjectReadout{308105, "Added object"};

// Four curves, one for each quarter, start at the middle of the side where y is 0 and stay within
// the box from the origin to size. The factor 0.276 of the full width is about 0.552 of the
// radius, the usual value for approximating a quarter circle with one Bézier curve. With a width
// of 200, rx is 100 and kx 55.2, so the first control point is at x = 155.2.
GPathData DrawEllipse(const GSize& size) {
  const double rx = size.width / 2, ry = size.height / 2, kx = size.width * 0.276, ky = size.height * 0.276;
  GPathData path;
  path.MoveTo({rx, 0});
  path.CurveTo({rx + kx, 0}, {size.width, ry - ky}, {size.width, ry});
  path.CurveTo({size.width, ry + ky}, {rx + kx, size.height}, {rx, size.height});
  path.CurveTo({rx - kx, size.height}, {0, ry + ky}, {0, ry});
  path.CurveTo({0, ry - ky}, {rx - kx, 0}, {rx, 0});
  path.ClosePath();
  return path;
}

// The font for another text, built anew from the same program; none when that can't be done.
GSharedObject<GOFontResource> MakeFontForText(const GOFontResource& font, const GString& text) {
  const bool isComposite = font.GetFontKind() == GOFontResource::kType0;
  // A composite font counts as TrueType by the kind of its descendant, so that the new font is
  // asked for with the same sort of outlines.
  const bool isTrueType =
      isComposite ? static_cast<const GOType0FontResource&>(font).GetCIDFontType() == GOType0FontResource::kCIDFontType2
                  : font.GetFontKind() == GOFontResource::kTrueType;
  // Simple fonts of other kinds, Type 3 for instance, end here, as none of the kinds requested
  // below would suit them.
  if (!isComposite && !isTrueType && font.GetFontKind() != GOFontResource::kType1) return {};
  GOFontRequest request{.text = text, .isStrict = true};
  request.allowedKinds = isTrueType ? std::vector{GOFontResourceKind::kTrueType, GOFontResourceKind::kCIDFontType2}
                                    : std::vector{GOFontResourceKind::kType1, GOFontResourceKind::kCIDFontType0};
  const GADoc doc = font.GetObject().GetDoc();
  // An embedded font is rebuilt from its own program, and gives nothing if that can't be had. It
  // doesn't fall back to a font of the same name, which might look different.
  if (font.IsEmbedded()) {
    GFFont program;
    return font.GetFont(program) ? GOObjectFactory::GetInstance()->CreateFontResourceForFont(program, doc, request)
                                 : GSharedObject<GOFontResource>();
  }
  // A font that was not embedded stays so, and is looked up by name.
  request.mode = GOEmbeddingMode::kNotEmbedded;
  return GOObjectFactory::GetInstance()->CreateFontResourceByName(font.GetFontName(true), doc, request);
}

bool CanWriteLetters(const GOFontResource& font, const GString& text) {
  return GOVFontCanShow(font, GtxWritingOrder::WriteLine(text)) == GOVShowing::kShown;
}

// Newer Arabic fonts join the letters themselves, and have no characters for their joined forms.
GOVShowing CanShow(const GOFontResource& font, const GString& text) {
  // The joined writing is tried first, and one success is enough. If it fails, the answer for the
  // plain text counts, so the reason that is reported is the plain text's.
  return CanWriteLetters(font, text) ? GOVShowing::kShown : GOVFontCanShow(font, text);
}

}  // namespace

GOVAddSimpleObject::GOVAddSimpleObject(const Settings& settings)
    : GOVClass({.id = 2058,
                .name = kAddObjectName,
                .finding = kAddedObject,
                .readout = kAddedObjectReadout,
                .certify = GOVCertify::kPageContent,
                .version = 4}),
      settings_(settings) {
  Ready();
}

// Older settings say variables in their own way. Where that will do, older readers can have them.
std::int32_t GOVAddSimpleObject::WriteVersion(std::int32_t) const {
  // The page rotation and scaling switches are fields of version 4 with true as their default, so
  // only a false one needs that version. Otherwise 3 means that the variables can't be put in the
  // old notation, 2 that they also need an offset (field 16), and 1 that they need none.
  if (!settings_.placement.usePageRotation || !settings_.placement.usePageScaling) return 4;
  GString text = settings_.text;
  std::int32_t offset = 0;
  if (!GOVTextVariables::DowngradeVariables(text, offset)) return 3;
  return offset == 0 ? 1 : 2;
}

void GOVAddSimpleObject::TextField(GOVFields& f) {
  constexpr std::int32_t kNewNotation = 3;
  f("Text", settings_.text);
  GString text = settings_.text;
  std::int32_t offset = 0;
  // Only the local copy is put in the old notation. The setting itself is assigned on reading
  // alone, so saving for an older version doesn't alter it.
  if (f.IsWriting() && f.GetVersion() < kNewNotation) GOVTextVariables::DowngradeVariables(text, offset);
  f(10, text);
  if (f.GetVersion() > 1) f(16, offset);
  if (!f.IsReading()) return;
  if (f.GetVersion() < kNewNotation) GOVTextVariables::UpgradeVariables(text, offset);
  settings_.text = text;
}

void GOVAddSimpleObject::Fields(GOVFields& f) {
  Settings& s = settings_;
  GOVObjectPlacement& placement = s.placement;
  f.Choice("Object", 0, s.kind, kLine, kText);
  f("Foreground", 1, s.foreground);
  f("ObjectRelative", 2, placement.objectsAnchor);
  f("BoxRelative", 3, placement.boxAnchor);
  // The box goes through a local of the enum type and is copied back, which serves both reading
  // and writing.
  auto box = static_cast<GOPage::PageBoxType>(placement.box);
  f("Box", 4, box);
  placement.box = box;
  f("BoxOffsetX", placement.offset.x);
  f("BoxOffsetY", placement.offset.y);
  f(5, placement.offset);
  f("FromX", s.from.x);
  f("FromY", s.from.y);
  f(6, s.from);
  f("ToX", s.to.x);
  f("ToY", s.to.y);
  f(7, s.to);
  f("Width", 8, s.size.width);
  f("Height", 9, s.size.height);
  TextField(f);
  f("FontSize", 11, s.fontSize);
  f("StrokeWidth", 12, s.strokeWidth);
  f("UsePageRotation", 17, placement.usePageRotation, 4, true);
  f("UsePageScaling", 18, placement.usePageScaling, 4, true);
  f("FillColor", s.fill);
  f("HasFillColor", s.hasFill);
  f("StrokeColor", s.stroke);
  f("HasStrokeColor", s.hasStroke);
  f("Font", s.font);

  const GOVSettingsCarrier carrier(f, GetVisitorID());
  // The carrier has no separate switches: a colour without a colour space stands for "off". One
  // that is on but has no space must therefore be stored as black, or it would come back switched
  // off.
  const auto stored = [](bool isOn, const GOColor& color) {
    return !isOn ? GOColor() : color.HasColorSpace() ? color : GOColor::Gray(0);
  };
  GOColor fill = stored(s.hasFill, s.fill), stroke = stored(s.hasStroke, s.stroke);
  carrier.FillColor(0, fill);
  carrier.StrokeColor(1, stroke);
  carrier.Font(2, s.font);
  if (!carrier.IsReading()) return;
  // The switches are derived from the carried colours, and so replace what the named fields above
  // have set.
  s.hasFill = fill.HasColorSpace();
  s.hasStroke = stroke.HasColorSpace();
  s.fill = fill;
  s.stroke = stroke;
}

// An editor may change the text after the font was picked for another one.
void GOVAddSimpleObject::FieldsChanged() {
  // Once set, this stays set. CheckSettings then accepts an empty text, since the variable may
  // yield one.
  hasTextOfVariable_ |= GetVariableData().Contains("Text"_name);
  settings_.text = GOVTextVariables::OnOneLine(settings_.text);
  SetNeededFacts(settings_.kind == kText ? GOVTextVariables::GetNeededFacts(settings_.text) : 0);
  if (settings_.kind != kText || !settings_.font) return;
  // The values of variables are known only when a page is visited, so the font is judged by the
  // fixed part of the text; FindText tests the full text later.
  const GString text = GOVTextVariables::RemoveVariables(settings_.text);
  // Only a missing encoding can be cured by building the font anew. A glyph that the font lacks
  // would still be lacking, so that case is left to CheckSettings.
  if (CanShow(*settings_.font, text) != GOVShowing::kNotEncoded) return;
  // The form with joined letters is preferred; the plain text is the second try, for fonts without
  // characters for those forms. If both fail, the old font stays.
  GSharedObject<GOFontResource> other = MakeFontForText(*settings_.font, GtxWritingOrder::WriteLine(text));
  if (!other) other = MakeFontForText(*settings_.font, text);
  if (other) settings_.font = other;
}

GString GOVAddSimpleObject::GetDescription() const {
  // Kinds count from 1 and the table from 0: kText is 4 and takes entry 3, "text".
  return kAddPrefix.ToString() + kObjectKinds[settings_.kind - kLine].ToString();
}

bool GOVAddSimpleObject::CheckSettings(GString& message) const {
  const auto refuse = [&](const GText& text) {
    message = text.ToString();
    return false;
  };
  // A line has no area to fill, so a fill doesn't help it; the other kinds need at least one of
  // the two.
  if (!settings_.hasStroke && (settings_.kind == kLine || !settings_.hasFill)) return refuse(kNoPaint);
  if (settings_.kind != kText) return true;
  if (!settings_.font) return refuse(kNoFontSelected);
  if (settings_.text.IsEmpty()) return hasTextOfVariable_ || refuse(kNoText);
  switch (CanShow(*settings_.font, GOVTextVariables::RemoveVariables(settings_.text))) {
    case GOVShowing::kNotEncoded:
      return refuse(kNotEncoded);
    case GOVShowing::kGlyphMissing:
      return refuse(kGlyphMissing);
    case GOVShowing::kShown:
      break;
  }
  return true;
}

// The clearing goes into the list ahead of the clone, whose AddAtBeginPage sets kGOVLastAdded on
// its own elements.
void GOVAddSimpleObject::ExpandInto(GOVisitorList& list) const { GOVScopes(list).ClearLastAdded().AddClone(*this); }

void GOVAddSimpleObject::CreateMessages() {
  Message();
  if (!settings_.font) return;
  const GString name = settings_.font->GetFontName(true);
  // These two messages name the font, so the constant is attached here. Without a font they are
  // not needed, as FindText gives up earlier with kNoFontGiven.
  for (const GText& text : {kFontUnusable, kCharactersMissing}) FailureMessage(text).Constant("FontName", name);
}

// Takes the colours from work_ and not from the settings, because those there have been adopted
// for the current document. AddAtBeginPage must have set them before.
template <class Element>
void GOVAddSimpleObject::Paint(Element& element) const {
  element.SetFillMode(settings_.hasFill ? kGONonzero : kGONoFill);
  if (settings_.hasFill) element.SetFillColor(work_->fill);
  element.SetStroked(settings_.hasStroke);
  if (!settings_.hasStroke) return;
  element.SetStrokeColor(work_->stroke);
  element.SetLineWidth(settings_.strokeWidth);
}

// Rectangle and ellipse are drawn with a corner of their box at the origin and moved by the
// placement later. A line keeps its two points, which count from the anchor.
std::unique_ptr<GOElement> GOVAddSimpleObject::MakePath() const {
  GPathData shape;
  if (settings_.kind == kLine) {
    shape.MoveTo(settings_.from);
    shape.LineTo(settings_.to);
  } else if (settings_.kind == kRectangle) {
    shape.AppendRect({}, {settings_.size.width, settings_.size.height});
  } else {
    shape = DrawEllipse(settings_.size);
  }
  std::unique_ptr<GOPath> path = std::make_unique<GOPath>(GOGraphicsState(), GOSubPathBlock{shape, 1});
  Paint(*path);
  return path;
}

// Actions behind this one may change the title before the first page has its turn.
void GOVAddSimpleObject::VisitDocument(GODocument& document) {
  if (settings_.kind == kText) work_->title = document.GetMergedInfoEntry("Title"_name);
  GOVClass::VisitDocument(document);
}

// What the page gets. It asks the font of the settings, since a copy of that would change the document.
bool GOVAddSimpleObject::FindText(GOPage& page, GString& text) {
  if (!settings_.font) return Failure(kNoFontGiven), false;
  text = settings_.text;
  GOVVariableTranslator::TranslateForPage(&page, text, &work_->title);
  // Variables can leave nothing, for instance an empty title. That is no failure: the page is just
  // left unchanged.
  if (text.IsEmpty()) return false;
  const GOVShowing showing = CanShow(*settings_.font, text);
  if (showing != GOVShowing::kShown) Failure(showing == GOVShowing::kNotEncoded ? kNoEncoding : kCharactersMissing);
  return showing == GOVShowing::kShown;
}

GOVAddSimpleObject::Elements GOVAddSimpleObject::MakeText(const GString& text) {
  GSharedObject<GOFontResource>& font = work_->font;
  // The font is cloned once and reused on the later pages of the document, so they share one
  // resource.
  if (!font) {
    const GSharedObject<GOResource> copy = work_->strategy->CloneResource(GSharedObject<GOResource>(settings_.font));
    font = GSharedObject<GOFontResource>(dynamic_cast<GOFontResource*>(copy.Get()));
  }
  if (!font) return Failure(kFontUnusable), Elements();
  std::vector<std::unique_ptr<GOText>> texts;
  // Letters are joined by the font itself when the script needs it or when the font lacks the
  // characters for joined forms. If that gives no elements, the line is written as one plain text
  // below.
  if (GtxWritingOrder::NeedsJoiningFont(text) || !CanWriteLetters(*settings_.font, text))
    texts = GtxJoinLine(text, font, settings_.fontSize);
  if (texts.empty()) {
    texts.push_back(std::make_unique<GOText>(GtxWritingOrder::WriteLine(text), font));
    texts.back()->SetFontSize(settings_.fontSize);
  }
  Elements elements;
  for (std::unique_ptr<GOText>& element : texts) {
    if (settings_.hasFill || settings_.hasStroke) Paint(*element);
    elements.push_back(std::move(element));
  }
  return elements;
}

// Digits differ in height and depth, so a text with the page's number is placed as if it had them all.
GOVAddSimpleObject::Elements GOVAddSimpleObject::MakeLineModel(const GString& text) {
  const GString digits("0123456789");
  GString variable;
  const bool hasNumber = settings_.kind == kText &&
                         GOVTextVariables::FindVariable(settings_.text, GString("%Page Number%"), 0, variable) >= 0 &&
                         GOVFontCanShow(*settings_.font, digits) == GOVShowing::kShown;
  // The model only serves for measuring and is never put on the page. For "Page 7" it is "Page
  // 70123456789", so pages 7 and 8 get the same height and baseline. Without a page number, or if
  // the font can't show all digits, it is empty.
  return hasNumber ? MakeText(text + digits) : Elements();
}

GOVEdit::Result GOVAddSimpleObject::AddAtBeginPage(GOPage& page, Added& added) {
  page.RequireWholeContent();
  GString text;
  if (settings_.kind == kText && !FindText(page, text)) return kUnchanged;
  Work& work = *work_;
  // Made on the first page that gets something, and ahead of MakePath and MakeText, which need the
  // strategy or the colours.
  if (!work.strategy) {
    const auto adopt = [&](const GOColor& color) {
      return color.HasColorSpace() ? GOColor(color, *work.strategy) : GOColor::Gray(0);
    };
    work.strategy = std::make_shared<GOCloneStrategyMergeRes>(page.GetDocument().GetGADocRefConst());
    work.fill = adopt(settings_.fill);
    work.stroke = adopt(settings_.stroke);
  }
  Elements elements;
  if (settings_.kind == kText)
    elements = MakeText(text);
  else
    elements.push_back(MakePath());
  if (elements.empty()) return kUnchanged;
  for (const std::unique_ptr<GOElement>& element : elements) {
    element->SetFlags(kGOVLastAdded);
    added.Append(element.get());
  }
  const GOVObjectPlacement& placement = settings_.placement;
  if (settings_.kind == kLine) {
    // The points are moved to the anchor as the page is viewed, then turned back into the page's
    // own coordinates. With the anchor at (50, 20), a line from (0, 0) to (100, 100) runs from
    // (50, 20) to (150, 120) in the view.
    const GPoint anchor = placement.GetAnchor(page);
    GOVObjectPlacement::Transform(
        {added.begin(), added.end()},
        GMatrix::Translation(anchor.x, anchor.y).Then(placement.GetViewMatrix(page).GetInverse()));
  } else {
    // Must outlive the call of Place, since models holds bare pointers into it.
    const Elements model = MakeLineModel(text);
    std::vector<GOObject*> models;
    for (const std::unique_ptr<GOElement>& element : model) models.push_back(element.get());
    placement.Place(page, {added.begin(), added.end()}, {}, models);
  }
  GOContent& content = *page.GetContent();
  // Objects are painted in the order of the content, so the end is in front of everything and
  // index 0 behind it. Counting up keeps several text elements in their own order.
  std::int32_t at = settings_.foreground ? content.GetObjectCount() : 0;
  for (std::unique_ptr<GOElement>& element : elements) content.InsertObject(at++, std::move(element));
  return Changed();
}

const GOVRegistration<GOVAddSimpleObject> kRegisterAddSimpleObject;
