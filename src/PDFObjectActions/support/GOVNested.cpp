/*
 * Lets one visitor use another on the object at hand. Selects only asks a selector, by the method
 * that fits the object's kind. The Run functions send an action through the object and differ in
 * what is selected meanwhile: the selection as it stands, the object itself, or all that the
 * action can meet.
 */
#include "PDFObjectActions/support/GOVNested.h"

#include "PDFObjectActions/support/GOVSelectionScope.h"
#include "VisitorFrameworkLayer/kinds/GOVObjects.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

bool GOVNested::Selects(GOVSelect& selector, GOObject& object) {
  const GOObjectTypeSet& kinds = object.GetTypeMask();
// The first kind in the mask that fits gives the answer, so a special kind has to stand before the
// general one that it also belongs to: a form before XObject, a text clipping group before a
// clipping group, and ContentObject and Resource after their special kinds.
#define GOV_ASK(kind, Type, name) \
  if (kinds.Contains(GOObjectKind::kind)) return selector.Select##name(static_cast<Type&>(object))
  GOV_ASK(kPath, GOPath, Path);
  GOV_ASK(kText, GOText, Text);
  GOV_ASK(kImage, GOImage, Image);
  GOV_ASK(kInlineImage, GOInlineImage, InlineImage);
  GOV_ASK(kShading, GOShading, Shading);
  GOV_ASK(kForm, GOForm, BeginForm);
  GOV_ASK(kPSXObject, GOPSXObject, PSXObject);
  GOV_ASK(kXObject, GOXObject, XObject);
  GOV_ASK(kSubPath, GOSubPath, SubPath);
  GOV_ASK(kClipPath, GOClipPath, ClipPath);
  GOV_ASK(kClipText, GOClipText, ClipText);
  GOV_ASK(kTextClippingGroup, GOTextClippingGroup, TextClippingGroup);
  GOV_ASK(kClippingGroup, GOClippingGroup, ClippingGroup);
  GOV_ASK(kMark, GOMark, Mark);
  GOV_ASK(kInlinePS, GOInlinePS, InlinePS);
  GOV_ASK(kContentObject, GOContentObject, ContentElement);
  GOV_ASK(kAnnotation, GOAnnotation, Annotation);
  GOV_ASK(kPage, GOPage, BeginPage);
  GOV_ASK(kDocument, GODocument, Document);
  GOV_ASK(kOCGroup, GOOCGroup, OCGroup);
  GOV_ASK(kContent, GOContent, BeginContent);
  GOV_ASK(kColorSpaceResource, GOColorSpaceResource, ColorSpace);
  GOV_ASK(kFontResource, GOFontResource, Font);
  GOV_ASK(kResource, GOResource, Resource);
#undef GOV_ASK
  return selector.SelectObject(object);
}

void GOVNested::Run(GOVAction& inner, GOObject& object) {
  // Set on each run before the object accepts the visitor, so that failures are left to the outer
  // one.
  inner.SetReportExceptions(false);
  inner.MakeConstants();
  object.Accept(inner);
}

void GOVNested::RunSelected(GOVAction& inner, GOObject& object) {
  object.PushSelection(true);
  try {
    Run(inner, object);
  } catch (...) {
    // The selection is taken back on both ways out; otherwise a failure would leave the object
    // selected for whoever visits it next.
    object.PopSelection();
    throw;
  }
  object.PopSelection();
}

void GOVNested::RunOnAll(GOVAction& inner, GOObject& object) {
  // Must be a named variable: it has to last until Run has returned.
  const GOVSelectionScope all(object, inner.GetProcessingStrategy().GetTypeMask());
  Run(inner, object);
}
