/*
 * Brings form fields to a state in which their stored looks can be relied on, so that viewers need
 * not draw them anew. GOVDrawFields leads the way: it shares the values among fields of one name,
 * draws what is lacking or outdated on the chosen pages, and at the end withdraws the request to
 * viewers, unless a drawing failed. GOVDrawField decides for one annotation between its stored
 * look and a new one and returns the stored one itself where that will do, which its caller relies
 * on to leave the annotation alone. The other functions tell which annotations are left to viewers
 * or cover what lies below.
 */
#include "PDFObjectActions/support/annotations/GOVDrawnByViewers.h"

#include <string>
#include <unordered_map>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/annotations/GOVDrawnButton.h"
#include "PDFObjectActions/support/annotations/GOVWrittenField.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GAStream.h"

namespace {

// Keeps the colors, which an earlier action may have changed.
GAStream LetTextThrough(const GAStream& look) {
  const GSharedObject<GOFormResource> resource = GOObjectFactory::GetInstance()->GetFormResource(look);
  auto placed = std::make_unique<GOForm>(resource);
  // The blend mode belongs to the inner form, so the old look as a whole is multiplied with the
  // page. The outer form only takes over its extent.
  placed->SetBlendMode("Multiply"_name);
  const auto form = GOForm::GOFormNew(look.GetDoc(), resource->GetTransformedBBox());
  form->GetContent()->AppendObject(std::move(placed));
  form->UpdateContent(true);
  return form->GetStream();
}

bool IsBlank(const GAObject& value) {
  return value.IsNull() || (value.Is(kGAString) && GAString::FromObject(value).GetText().IsEmpty());
}

void PutValue(const GADict& field, GAObject value) {
  // The value may come from another field, so a copy goes in and the two do not share one object.
  GAShallowCloneStrategy strategy;
  value.ReplaceWithCopy(strategy, field.GetDoc());
  field.Put("V"_name, value);
}

// The state of a radio button may be that of another option. A box whose value alone is on may have been ticked by a
// program that left the drawing to viewers.
bool IsTickedAs(const GADict& box, const GAObject& value) {
  return !GAIsName(value, "Off"_name) && box.Get("AS"_name).IsEquivalent(value) && !GOVIsRadioButton(box);
}

// Takes `last`, the value of the field before it that has the same name, or becomes that field.
void ShareButtonValue(const GADict& button, GAObject& last, bool isFirstOfPage) {
  // Four cases. A state written as text becomes a name, and the value follows it where they
  // disagree. A state equal to the value makes this field the source for later ones. Without a
  // state, the first of its name on the page is the source. Any other takes `last` if it has no
  // state or is a box ticked with that value: with `last` "Yes", a box in state "Yes" with the
  // value "Off" gets "Yes".
  const GAObject state = button.Get("AS"_name), value = button.Get("V"_name);
  if (state.Is(kGAString)) {  // as Chrome writes it for radio buttons of LaTeX
    button.Put("AS"_name, GAName(button.GetDoc(), GAString::FromObject(state).GetBytes()));
    if (!GOVDoesButtonShowValue(button)) PutValue(button, button.Get("AS"_name));
  } else if (state.IsNull() ? isFirstOfPage : state.IsEquivalent(value)) {
    last = value;
  } else if (!last.IsNull() && (state.IsNull() || IsTickedAs(button, last))) {
    PutValue(button, last);
  }
}

void ShareTextValue(const GADict& field, GAObject& last) {
  const GAObject value = field.Get("V"_name), initial = field.Get("DV"_name);
  // Filled in means different from the default, where no value and an empty text are the same.
  // "Ann" without a default counts, and so does a text emptied against the default "Ann"; an empty
  // text without a default does not.
  const bool isFilledIn = !value.IsEquivalent(initial) && !(IsBlank(value) && IsBlank(initial));
  if (isFilledIn) last = value;
  if (isFilledIn || last.IsNull()) return;
  bool isShown = false;
  // Tries the value out: it is put in, and stays only if the existing look turns out to show it. A
  // failure on the way leaves isShown false, so the old value returns below.
  GTry([&] {
    const GSharedObject<GOAnnotation> widget = GOObjectFactory::GetInstance()->CreateAnnotation(field);
    GAStream look;
    if (!widget->GetAppearanceStream(GOAnnotation::kNormal, {}, look) || GOVWrittenField(*widget).IsForgottenBy(look))
      return;
    PutValue(field, last);
    // Made anew, after the value has changed; the one above was for the old value.
    GOVWrittenField written(*widget);
    isShown = written.IsShownBy(look) || written.IsMarkedIn(look);
  });
  if (!isShown) field.Put("V"_name, value);
}

// That of "name+2" is "name": qpdf adds such numbers where it joins forms. Only fields that show a value take it.
std::string GetSharedName(const std::string& name) {
  // "name+12" gives "name". Unchanged stay "name+", which has no digits, "+2", which would leave
  // nothing, and "12", which has no other character.
  const std::size_t end = name.find_last_not_of("0123456789");
  return end != name.npos && end > 0 && end + 1 < name.size() && name[end] == '+' ? name.substr(0, end) : name;
}

// What the fields of each name hold, page after page.
class SharedValues {
 public:
  void VisitPage(const GADict& page) {
    std::unordered_set<std::string> met;
    // The callback returns false throughout, so the walk does not stop at a widget.
    GOVAnyWidgetOfPage(page, [&](const GADict& widget) {
      // First of all, because sharing goes by the state: one that belongs to another option would
      // be compared with the wrong value.
      if (GOVIsButtonField(widget) && GOVHasStateOfAnother(widget))
        widget.Put("AS"_name, GAName(widget.GetDoc(), GOVGetStateByValue(GOAnnotation(widget))));
      GString text;
      // Widgets below a parent are left out, since they have their value from there. What remains
      // are fields of their own that merely have the same name.
      if (widget.Contains("Parent"_name) || !GADictGetText(widget, "T"_name, text)) return false;
      const std::string name = text.ToUTF8();
      if (GOVIsButtonField(widget)) {
        // The first on a page is told by the full name, the value by the shared one. So "name" and
        // "name+2" on one page both count as first, yet use the same value.
        ShareButtonValue(widget, values_[GetSharedName(name)], met.insert(name).second);
      } else if (GOVWrittenField::IsOne(widget)) {  // each signature is one person's
        ShareTextValue(widget, values_[GetSharedName(name)]);
      }
      return false;
    });
  }

 private:
  std::unordered_map<std::string, GAObject> values_;
};

}  // namespace

void GOVShareFieldValues(const GADoc& doc) {
  const GAKeepModifiedScope unmodified(doc);
  const auto tree = GOPageTree::For(doc);
  std::int32_t count = 0;
  // Runs until there is no further page, which leaves the number of pages in `count` for the way
  // back.
  for (SharedValues values; tree->GetPage(count).IsValid(); ++count) values.VisitPage(tree->GetPage(count));
  // The copy that was filled in may have been moved behind others.
  for (SharedValues values; count > 0;) values.VisitPage(tree->GetPage(--count));
}

bool GOVIsDrawnByViewers(const GOAnnotation& annotation) {
  constexpr std::uint32_t kDrawn = GOAnnotation::kMarkupKinds | GOAnnotation::kWidget;
  if ((annotation.GetKind() & kDrawn) == 0 || (annotation.GetFlags() & GOAnnotation::kHidden) != 0) return false;
  GBuffer state;
  GAStream appearance;
  // The state stays empty where the annotation has none, and the query is then for a look without
  // states.
  annotation.GetAppearanceState(state);
  return !annotation.GetAppearanceStream(GOAnnotation::kNormal, state, appearance);
}

bool GOVCoversAsDrawnByViewers(const GOAnnotation& annotation) {
  constexpr std::uint32_t kShapes = GOAnnotation::kSquare | GOAnnotation::kCircle | GOAnnotation::kPolygon,
                          kOthers = GOAnnotation::kFreeText | GOAnnotation::kStamp | GOAnnotation::kInk;
  // Squares, circles and polygons cover something only with an interior colour, "IC". The other
  // kinds count without one.
  return (annotation.GetKind() & (annotation.GetDictionary().Contains("IC"_name) ? kShapes | kOthers : kOthers)) != 0;
}

bool GOVDoViewersDrawHighlight(const GOAnnotation& annotation, const GAStream& stored) {
  if (annotation.GetKind() != GOAnnotation::kHighlight || !stored.IsValid()) return false;
  const auto resources = GAFind<GADict>(stored.GetDict(), "Resources"_name);
  // A look without any graphics state cannot set a blend mode of its own, so it would hide the
  // text below it.
  return !resources || !GAFind<GADict>(*resources, "ExtGState"_name);
}

GAStream GOVMakeBlankLook(const GOAnnotation& annotation) {
  const GRect rect = annotation.GetRect();
  const GADoc& doc = annotation.GetDictionary().GetDoc();
  const GAStream look = GOForm::GOFormNew(doc, {0, 0, rect.GetWidth(), rect.GetHeight()})->GetStream();
  // A new form has no graphics states, so the blank look of a highlight would itself be taken for
  // one that viewers draw. An empty state under "ExtGState" prevents that.
  if (GOVDoViewersDrawHighlight(annotation, look)) {
    const GADict resources(doc), states(doc), state(doc);
    state.Put("Type"_name, GAName(doc, "ExtGState"_name));
    states.Put("G"_name, state);
    resources.Put("ExtGState"_name, states);
    look.GetDict().Put("Resources"_name, resources);
  }
  return look;
}

GAStream GOVDrawField(GOAnnotation& annotation, const GAStream& stored) {
  const GADict& dict = annotation.GetDictionary();
  const GAKeepModifiedScope unmodified(dict.GetDoc());  // until the drawing is used
  // Outdated means that the document asks viewers to draw its fields, so a stored look need not
  // fit the value.
  const bool isOutdated = GOVWrittenField::AreDrawnByViewers(dict.GetDoc()), isDrawn = stored.IsValid();
  if (GOVWrittenField::IsOne(dict)) {
    GOVWrittenField field(annotation);
    // The value is missing from the look, but the rest of it is of use: the new text is drawn with
    // the stored look below.
    if (isDrawn && !isOutdated && field.IsForgottenBy(stored)) return field.Draw(/*below=*/stored);
    // A look that betrays the field is never good. In an outdated document it must also show the
    // value or be marked.
    const bool isGood =
        isDrawn && !field.IsBetrayedBy(stored) && (!isOutdated || field.IsShownBy(stored) || field.IsMarkedIn(stored));
    if (isGood) return stored;
    const GAStream drawn = field.Draw();
    // If the new drawing looks the same, the stored one is returned, and callers that compare the
    // two change nothing.
    return isDrawn && field.LooksLike(stored, drawn) ? stored : drawn;
  }
  if (GOVDoViewersDrawHighlight(annotation, stored)) return LetTextThrough(stored);
  if (annotation.GetKind() != GOAnnotation::kWidget || !GOVIsButtonField(dict)) return stored;
  // State and value disagree, and viewers differ on which to show, so there is no right drawing.
  // GOVDrawFields catches this and leaves the request to viewers in place.
  if (isOutdated && !GOVDoesButtonShowValue(dict)) throw GOSimpleException(kGOVValueNotDrawn);
  // A missing frame matters only in an outdated document, where viewers would replace the look.
  const bool isGood = isDrawn && !GOVLacksButtonFont(annotation) && !(isOutdated && GOVLacksButtonFrame(annotation));
  return isGood ? stored : GOVDrawButton(annotation);
}

void GOVLeaveFieldsAsDrawn(const GADoc& doc) {
  // Many viewers overlook the states of a button in an object of their own, as PDFBox writes them.
  const auto takeInStates = [](const GADict& widget) {
    const GAObject looks = widget.Get("AP"_name);
    const GAObject states = looks.Is(kGADict) ? GADict::FromObject(looks).Get("N"_name) : GAObject();
    // The reference gives way to a direct copy of the dictionary.
    if (states.Is(kGADict) && states.IsIndirect())
      GADict::FromObject(looks).Put("N"_name, GOCopyDict(GADict::FromObject(states), kGADirect));
    return false;
  };
  GOVAnyWidget(doc, takeInStates);
  // With this entry gone, viewers take the looks as they are, so it must come after the drawing.
  doc.GetRoot().GetDict("AcroForm"_name).Remove("NeedAppearances"_name);
}

void GOVDrawFields(GODocument& document, const GRangeSet& pages) {
  const GADoc& doc = document.GetGADocRef();
  if (!GOVWrittenField::AreDrawnByViewers(doc)) return;
  // Before any drawing, because the looks are made from the values.
  GOVShareFieldValues(doc);
  const auto documentGuard = GOContextGuard::GOContextGuardDocument(document);
  // False where a viewer is still needed.
  const auto draw = [](GOAnnotation& annotation) {
    if (annotation.GetKind() != GOAnnotation::kWidget) return true;
    const auto guard = GOContextGuard::GOContextGuardAnnotation(annotation);
    GBuffer state;
    GAStream stored;
    GTable<GBuffer> states;
    annotation.GetAppearanceStates(GOAnnotation::kNormal, states);
    // A button may list states without being in one. It too needs a look for each, not a single
    // one.
    const bool hasStates = annotation.GetAppearanceState(state) || !states.IsEmpty();
    const bool isDrawn = annotation.GetAppearanceStream(GOAnnotation::kNormal, state, stored);
    // Text fields never end here, since only GOVDrawField can tell whether their look fits the
    // value. A button may keep its look if neither its font nor its frame is lacking.
    const bool isGood = isDrawn && !GOVWrittenField::IsOne(annotation.GetDictionary()) &&
                        !GOVLacksButtonFont(annotation) && !GOVLacksButtonFrame(annotation);
    if (isGood) return true;
    const GAStream look = GOVDrawField(annotation, stored);
    // Nothing to see: an old look has to go, and where there was none, nothing changes.
    if (!look.IsValid()) {
      if (isDrawn) annotation.SetAppearanceDict({});  // it shows what stood there before
    } else if (look != stored && hasStates && GOVIsButtonField(annotation.GetDictionary())) {
      // With a look for the present state alone, the button could no longer be switched.
      GOVDrawButtonStates(annotation);
    } else if (look != stored) {
      annotation.SetAppearanceStream(GOAnnotation::kNormal, state, look);
    }
    return true;
  };
  bool areDrawn = true;
  for (std::int32_t i = 0; i < document.GetPageCount(); ++i) {
    // The range counts pages from 1, the document from 0.
    if (!pages.Contains(i + 1)) continue;
    const GSharedObject<GOPage> page = document.GetPage(i);
    const auto pageGuard = GOContextGuard::GOContextGuardPage(page.Get());
    for (const GSharedObject<GOAnnotation>& annotation : page->GetAnnotations()) {
      try {
        areDrawn &= draw(*annotation);
      } catch (const GAbortException&) {
        // An abort ends the whole run and must not pass for a field that could not be drawn.
        throw;
      } catch (const GException&) {
        // The other fields are still drawn, but this one failure keeps the request to viewers.
        areDrawn = false;
      }
    }
  }
  if (areDrawn) GOVLeaveFieldsAsDrawn(doc);
}
