/*
 * Finds the layers and membership dictionaries on which the visibility of an object depends and
 * collects them in a list. The single lookups all pass through FindOptionalContent, which asks the
 * document's layer properties for the condition behind a dictionary. GOCollectEffectiveOC joins
 * them for an object being visited, and takes the document, annotation and surrounding forms from
 * the context stack, so its answer holds only for the present point of a walk.
 */
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"

#include <algorithm>

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

namespace {

GOOCGroupBase* FindOptionalContent(const GAObject& object, GODocument& document) {
  // Anything but a dictionary gives null without the layer properties being asked for.
  GOOCProperties* layers = object.Is(kGADict) ? document.GetOCProperties() : nullptr;
  return layers ? layers->GetGroupBase(object) : nullptr;
}

GOOCGroupBase* FindOptionalContent(const GOMarkOperands& mark, GODocument& document) {
  return mark.GetTag() == "OC"_name ? FindOptionalContent(mark.GetProperties(), document) : nullptr;
}

// The clip that the object or the path of this sub-path is.
const GOClippingObject* FindClip(const GOContentObject& object) {
  // A sub-path is no clip itself, so its owner is asked. The cast gives null when the owner is a
  // path that doesn't clip.
  if (object.IsKind(GOObjectKind::kSubPath))
    return dynamic_cast<const GOClippingObject*>(static_cast<const GOSubPath&>(object).GetOwner());
  return dynamic_cast<const GOClippingObject*>(&object);
}

bool HasClip(const GOClippingObject* held, const GOClippingObject& clip) {
  // The pointer turns into the answer: false when nothing is held, true when it is the clip
  // itself.
  if (!held || held == &clip) return held;
  if (!held->IsKind(GOObjectKind::kClippingGroup)) return false;
  const std::vector<GOClipRef> members = static_cast<const GOClippingGroup*>(held)->GetMembers();
  // Groups may lie in groups. If a form holds the group of a and of a second group with b, the
  // search for b fails at a, enters the second group and succeeds there.
  return std::any_of(members.begin(), members.end(),
                     [&](const GOClipRef& member) { return HasClip(member.Get(), clip); });
}

}  // namespace

bool GOOCGroupList::RefersToGroup(const GOOCGroup& group) const {
  return std::any_of(begin(), end(), [&](const GOOCGroupBase* condition) { return condition->ContainsGroup(group); });
}

bool GOOCGroupList::AreVisible(const GOOCGroupStateMap& states) const {
  // An empty list counts as visible: what hangs on no layer is shown whatever the states are.
  return std::all_of(begin(), end(), [&](const GOOCGroupBase* condition) { return condition->IsVisible(states); });
}

GOOCGroupBase* GOGetAnnotationOC(const GOAnnotation& annotation, GODocument& document) {
  return FindOptionalContent(annotation.GetDictionary().Get("OC"_name), document);
}

GOOCGroupBase* GOGetXObjectResourceOC(const GOXObjectResource& resource, GODocument& document) {
  return FindOptionalContent(resource.GetStream().GetDict().Get("OC"_name), document);
}

GOOCGroupBase* GOGetMarkOC(const GOMark& mark, GODocument& document) {
  return FindOptionalContent(mark.GetOperands(), document);
}

GOOCGroupBase* GOGetMarkedContentPropertyOC(const GOMarkedContentProperty& property, GODocument& document) {
  return FindOptionalContent(property, document);
}

bool GOIsOCMarkedSequence(const GOMark& mark) {
  // Looks only at the tag and kind of the mark, so it can be true even where GOGetMarkOC finds no
  // condition.
  return mark.GetTag() == "OC"_name && mark.GetKind() == GOMark::kEmptySequence;
}

void GOCollectObjectOC(GODocument& document, const GOContentObject& object, GOOCGroupList& list) {
  // Marks with other tags yield null, which AppendNonNull drops, so the list holds no null
  // pointers for its own methods to trip over.
  for (const auto& property : object.GetMarkedContent())
    list.AppendNonNull(GOGetMarkedContentPropertyOC(*property, document));
  if (object.IsKind(GOObjectKind::kXObject)) {
    list.AppendNonNull(GOGetXObjectResourceOC(*static_cast<const GOXObject&>(object).GetXObjectResource(), document));
  } else if (object.IsKind(GOObjectKind::kMark)) {
    list.AppendNonNull(GOGetMarkOC(static_cast<const GOMark&>(object), document));
  }
}

void GOCollectAnnotationOC(const GOAnnotation& annotation, GOOCGroupList& list) {
  if (GODocument* document = GOContextStack::GetCurrentDocument())
    list.AppendNonNull(GOGetAnnotationOC(annotation, *document));
}

void GOCollectEffectiveOC(const GOContentObject& object, GOOCGroupList& list) {
  GODocument* document = GOContextStack::GetCurrentDocument();
  // Without layers each lookup would give null, so the walk over the forms is spared and the list
  // stays as it was.
  if (!document || !document->GetOCProperties()) return;
  if (const GOAnnotation* annotation = GOContextStack::GetCurrentAnnotation()) GOCollectAnnotationOC(*annotation, list);
  const GOClippingObject* const clip = FindClip(object);
  // When the object is itself one of the forms on the stack it is passed over here, as its own
  // conditions are appended after the loop and would otherwise come twice.
  for (const GOForm* form : GOContextStack::GetForms()) {
    // What clips a form is met with it, but lies outside and may clip others.
    if (!form || form == &object || (clip && HasClip(form->GetClipping().Get(), *clip))) continue;
    GOCollectObjectOC(*document, *form, list);
  }
  GOCollectObjectOC(*document, object, list);
}
