#include "PDFObjectActions/support/annotations/GOVDrawnButton.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/annotations/GOVFieldPainter.h"

namespace {

constexpr char16_t kCheckMark = u'4', kDisc = u'l';

bool IsOn(const GOAnnotation& widget) {
  GBuffer state;
  widget.GetAppearanceState(state);
  return !state.IsEmpty() && state != GBuffer("Off");
}

// Whether the widget is off, or in another state, though it has an appearance for the value.
bool HidesValue(const GADict& widget, const GBuffer& value) {
  const GOAnnotation annotation(widget);
  GBuffer state;
  annotation.GetAppearanceState(state);
  GTable<GBuffer> states;
  annotation.GetAppearanceStates(GOAnnotation::kNormal, states);
  return state != value && std::ranges::find(states, value) != states.end();
}

GString GetCaption(const GADict& widget) {
  const GAObject look = widget.Get("MK"_name);
  const GAObject caption = look.Is(kGADict) ? GADict::FromObject(look).Get("CA"_name) : GAObject();
  return caption.Is(kGAString) ? GAString::FromObject(caption).GetText() : GString();
}

}  // namespace

bool GOVDoesButtonShowValue(const GADict& widget) {
  const GAObject entry = GOVFindFieldEntry(widget, "V"_name);
  if (!entry.Is(kGAName)) return true;
  const GBuffer value = GAName::FromObject(entry).GetName().GetText();
  const GAObject above = widget.Get("Parent"_name);
  const bool isOneOfSeveral = !widget.Contains("T"_name) && above.Is(kGADict);
  const GAObject widgets = isOneOfSeveral ? GADict::FromObject(above).Get("Kids"_name) : GAObject();
  if (!widgets.Is(kGAArray)) return !HidesValue(widget, value);
  GAArrayIterator each(GAArray::FromObject(widgets));
  for (GAObject one; each.Next(one);) {
    if (one.Is(kGADict) && HidesValue(GADict::FromObject(one), value)) return false;
  }
  return true;
}

bool GOVIsButtonDrawnByViewers(const GOAnnotation& widget) {
  GADict looks;
  return IsOn(widget) || !widget.GetAppearanceDict(looks) || looks.Get("N"_name).IsNull();
}

GAStream GOVDrawButton(const GOAnnotation& widget) {
  constexpr std::int32_t kRadio = 1 << 15, kPush = 1 << 16;
  const std::int32_t flags = GOVFindFieldNumber(widget.GetDictionary(), "Ff"_name);
  const GString caption = GetCaption(widget.GetDictionary());
  if ((flags & kPush) != 0) {
    GOVFieldPainter painter(widget);
    if (!caption.IsEmpty()) painter.DrawCaption(caption);
    return painter.Finish();
  }
  const bool isRadio = (flags & kRadio) != 0;
  const char16_t mark = !caption.IsEmpty() ? caption.GetChar(0) : isRadio ? kDisc : kCheckMark;
  using enum GOVFieldPainter::Shape;
  GOVFieldPainter painter(widget, isRadio && mark == kDisc ? kRound : kBox);
  if (IsOn(widget)) painter.DrawMark(mark);
  return painter.Finish();
}
