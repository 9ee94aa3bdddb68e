/*
 * Finds out which state a button widget shows and should show, spots buttons that viewers would
 * draw differently, and draws looks for them. The value and the options come from the field, which
 * may be the parent of the widget, while the state and the looks are the widget's own.
 * GOVDrawButton draws the present state without changing the widget; GOVDrawButtonStates replaces
 * all its looks and may then set the value of the field.
 */
#include "PDFObjectActions/support/annotations/GOVDrawnButton.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/annotations/GOVFieldPainter.h"
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/content/GOContentFailure.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Letters of the kind that a caption holds, so DrawState can treat both alike: a radio button with
// the caption "l" becomes round like one without a caption.
constexpr char16_t kCheckMark = u'4', kDisc = u'l';
constexpr char kOff[] = "Off";

GTable<GBuffer> GetStates(const GOAnnotation& widget) {
  GTable<GBuffer> states;
  widget.GetAppearanceStates(GOAnnotation::kNormal, states);
  return states;
}

// One of several widgets has no name. It may have a value of its own, as from TCPDF, which goes for nothing.
GADict GetField(const GADict& widget) {
  const GAObject above = widget.Get("Parent"_name);
  return widget.Contains("T"_name) || !above.Is(kGADict) ? widget : GADict::FromObject(above);
}

// Only a name counts as a value. A text or a missing entry gives an empty one.
GBuffer GetValue(const GOAnnotation& widget) {
  const GAObject entry = GOVFindFieldEntry(GetField(widget.GetDictionary()), "V"_name);
  return entry.Is(kGAName) ? GBuffer(GAName::FromObject(entry).GetName().GetText()) : GBuffer();
}

// Radio buttons of LaTeX tell none: the value of their field does.
GBuffer GetState(const GOAnnotation& widget) {
  GBuffer state;
  if (widget.GetAppearanceState(state)) return state;
  state = GetValue(widget);
  const GTable<GBuffer> states = GetStates(widget);
  // The value serves as the state only if the widget has a look for it; in a group, the widgets of
  // the other options are off.
  return std::ranges::find(states, state) != states.end() ? state : GBuffer(kOff);
}

// Without copies of the states, since thousands of widgets of one field ask this of each other.
bool HasState(const GADict& widget, const GInternedName& state) {
  const auto looks = GAFind<GADict>(widget, "AP"_name);
  const auto states = looks ? GAFind<GADict>(*looks, "N"_name) : std::nullopt;
  return states && states->Contains(state);
}

// Whether the widget is off, or in another state, though it has an appearance for the value.
bool HidesValue(const GADict& widget, const GInternedName& value) {
  const GAObject state = widget.Get("AS"_name);  // without one it shows the value
  // With the value "Yes", a widget that is "Off" hides it if it has a look for "Yes". One that
  // knows only "No" and "Off" belongs to another option and hides nothing.
  return state.Is(kGAName) && !GAIsName(state, value) && HasState(widget, value);
}

GString GetCaption(const GADict& widget) {
  const GAObject look = widget.Get("MK"_name);
  const GAObject caption = look.Is(kGADict) ? GADict::FromObject(look).Get("CA"_name) : GAObject();
  return caption.Is(kGAString) ? GAString::FromObject(caption).GetText() : GString();
}

GAStream DrawState(const GOAnnotation& widget, const GBuffer& state) {
  const GString caption = GetCaption(widget.GetDictionary());
  if (GOVIsPushButton(widget.GetDictionary())) {
    GOVFieldPainter painter(widget);
    // The painter learns whether there is a caption, and answers whether the icon stands alone.
    // Only if it does not is the caption drawn.
    const bool isIconAlone = painter.DrawIcon(!caption.IsEmpty());
    if (!isIconAlone && !caption.IsEmpty()) painter.DrawCaption(caption);
    return painter.Finish();
  }
  const bool isRadio = GOVIsRadioButton(widget.GetDictionary());
  // Of a caption only the first character serves as the mark. Without one, the kind of button
  // decides.
  const char16_t mark = !caption.IsEmpty() ? caption.GetChar(0) : isRadio ? kDisc : kCheckMark;
  using enum GOVFieldPainter::Shape;
  GOVFieldPainter painter(widget, isRadio && mark == kDisc ? kRound : kBox);
  // "Off" gets the box or circle without a mark.
  if (state != GBuffer(kOff)) painter.DrawMark(mark);
  return painter.Finish();
}

}  // namespace

GBuffer GOVGetStateByValue(const GOAnnotation& widget) {
  const GBuffer state = GetValue(widget);
  const GTable<GBuffer> states = GetStates(widget);
  // A look with the name of the value settles it, before the options are tried.
  if (std::ranges::find(states, state) != states.end()) return state;
  if (state.IsEmpty()) return GBuffer(kOff);
  // Some programs write the text of the option, which belongs to the widget in the same place.
  const GAObject options = GOVFindFieldEntry(GetField(widget.GetDictionary()), "Opt"_name);
  const GAObject widgets = GetField(widget.GetDictionary()).Get("Kids"_name);
  if (!options.Is(kGAArray) || !widgets.Is(kGAArray)) return GBuffer(kOff);
  // Both arrays advance together, so the second option belongs to the second widget. With the
  // options A, B, C and the value "B", the second widget gets its first state other than "Off",
  // perhaps "1", and the others get "Off". The shorter array ends the search.
  GAArrayIterator option(GAArray::FromObject(options)), each(GAArray::FromObject(widgets));
  for (GAObject text, one; option.Next(text) && each.Next(one);) {
    if (one != widget.GetDictionary() || !text.Is(kGAString)) continue;
    const auto on = std::ranges::find_if(states, [](const GBuffer& name) { return name != GBuffer(kOff); });
    if (GBuffer(GAString::FromObject(text).GetText().ToUTF8()) == state && on != states.end()) return *on;
  }
  return GBuffer(kOff);
}

bool GOVDoesButtonShowValue(const GADict& widget) {
  const GADict field = GetField(widget);
  const GAObject entry = GOVFindFieldEntry(field, "V"_name), widgets = field.Get("Kids"_name);
  // Without a name as value there is nothing that a state could contradict.
  if (!entry.Is(kGAName)) return true;
  const GInternedName value = GAName::FromObject(entry).GetName();
  if (!widgets.Is(kGAArray)) return !HidesValue(widget, value);
  GAArrayIterator each(GAArray::FromObject(widgets));
  for (GAObject one; each.Next(one);) {
    // One widget that hides the value is enough, even if the one asked about fits.
    if (one.Is(kGADict) && HidesValue(GADict::FromObject(one), value)) return false;
  }
  return true;
}

bool GOVHasStateOfAnother(const GADict& widget) {
  const GOAnnotation annotation(widget);
  const GTable<GBuffer> states = GetStates(annotation);
  GBuffer state;
  const auto isOn = [](const GBuffer& one) { return one != GBuffer(kOff); };
  // The state must be on and missing from the widget's own looks, though it has one for being on.
  // A widget that has no such look at all tells nothing about options and does not count.
  const bool isUnknown = annotation.GetAppearanceState(state) && isOn(state) && std::ranges::any_of(states, isOn) &&
                         std::ranges::find(states, state) == states.end();
  // For a radio button that is proof enough. For other buttons a widget of the same field must
  // have a look by that name.
  if (!isUnknown || GOVIsRadioButton(widget)) return isUnknown;
  const GAObject widgets = GetField(widget).Get("Kids"_name);
  if (!widgets.Is(kGAArray)) return !widget.Contains("T"_name);  // joining files has lost its field, and the others
  GAArrayIterator each(GAArray::FromObject(widgets));
  const GInternedName wanted(state);
  for (GAObject one; each.Next(one);) {
    if (one.Is(kGADict) && HasState(GADict::FromObject(one), wanted)) return true;
  }
  return false;
}

bool GOVLacksButtonFont(GOAnnotation& widget) {
  return std::ranges::any_of(widget.LoadAppearances(), [](const auto& look) {
    try {
      // Reading the content shows what it lacks. Only a missing font counts here; other content
      // failures are answered with false, and exceptions of other types pass through.
      look->ReadContent()->RequireWhole();
    } catch (const GOContentFailure& failure) {
      return failure.GetCode() == GOCode::kFontMissing;
    }
    return false;
  });
}

bool GOVIsButtonLeftToViewers(const GOAnnotation& widget) {
  const GTable<GBuffer> states = GetStates(widget);
  GBuffer present;
  // Without a state, having several looks to choose from is what leaves the button to viewers.
  if (!widget.GetAppearanceState(present)) return !states.IsEmpty();
  const auto hasNoLook = [&](const GBuffer& state) {
    GAStream look;
    return !widget.GetAppearanceStream(GOAnnotation::kNormal, state, look);
  };
  // A present state that is not in the list is not enough: one of the listed states must lack its
  // look too.
  return hasNoLook(present) && std::ranges::any_of(states, hasNoLook);
}

bool GOVLacksButtonFrame(const GOAnnotation& widget) {
  const GTable<GBuffer> states = GetStates(widget);
  const GAObject look = widget.GetDictionary().Get("MK"_name);
  // The frame is known by a border or background colour in "MK". A button without any states is
  // left out.
  return !states.IsEmpty() && std::ranges::find(states, GBuffer(kOff)) == states.end() && look.Is(kGADict) &&
         (GADict::FromObject(look).Contains("BC"_name) || GADict::FromObject(look).Contains("BG"_name));
}

GAStream GOVDrawButton(const GOAnnotation& widget) { return DrawState(widget, GetState(widget)); }

void GOVDrawButtonStates(GOAnnotation& widget) {
  // Asked before the looks change, because the answer depends on which states have one.
  const bool showedValue = GOVDoesButtonShowValue(widget.GetDictionary());
  const GBuffer present = GetState(widget);
  GTable<GBuffer> states = GetStates(widget);
  // The present state and "Off" get a look even where there was none. A box with only "Yes" that
  // is off ends up with "Yes" and "Off".
  for (const GBuffer& state : {present, GBuffer(kOff)}) {
    if (std::ranges::find(states, state) == states.end()) states.Append(state);
  }
  // Drawing can throw, for instance over a character that the font lacks, and then the widget is
  // still as it was.
  GTable<GAStream> looks;  // all of them before anything changes
  for (const GBuffer& state : states) looks.Append(DrawState(widget, state));
  widget.SetAppearanceState(present);
  widget.SetAppearanceDict({});
  for (std::int32_t i = 0; i < states.GetCount(); ++i) {
    // A state with nothing to see stays without a look.
    if (looks[i].IsValid()) widget.SetAppearanceStream(GOAnnotation::kNormal, states[i], looks[i]);
  }
  // Some programs tick a box by its state alone. Now that it has a look for "off", that value would count.
  if (showedValue && !GOVDoesButtonShowValue(widget.GetDictionary()))
    GetField(widget.GetDictionary()).Put("V"_name, GAName(widget.GetDictionary().GetDoc(), present));
}
