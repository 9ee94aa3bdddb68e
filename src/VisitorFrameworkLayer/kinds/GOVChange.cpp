/*
 * Calls the correcting operation that fits a visited object and reports what it changed. Route
 * decides by selection whether the operation runs, and logs either the areas before and after or a
 * plain change. The operations then pass the object on to more general ones and join the results
 * with |, so a fix may override at whatever level suits it. Logging happens once, in Route, after
 * the whole chain has returned.
 */
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/kinds/GOVObjects.h"

// Runs one operation and logs its effect. An operation that changes something but returns
// kUnchanged leaves no trace in the log.
template <class Object>
void GOVChange::Route(Object& object, Result (GOVChange::*change)(Object&)) {
  const GOSelectable& judged = object;
  // Resources pass whatever the selection says. For other objects, entry 0 is the top of the
  // selection stack and entry 1 the one below it, which SetSelectedBelow chooses.
  if (!std::is_base_of_v<GOResource, Object> && !judged.GetEntry(isSelectedBelow_ ? 1 : 0)) return;
  if constexpr (kGOVHasArea<Object>) {
    if (GOVAreAreasLogged()) {
      // Must be measured before the operation runs, as the old area can't be found afterwards. A
      // path moved from x 0-10 to x 20-30 is logged with both places.
      const GRect before = GOVAreaOf(object);
      if ((this->*change)(object) == kUnchanged) return;
      GRect after = before;
      // Measuring the changed object may throw. The old area then stands in for the new one, and
      // the error still goes on to the caller.
      try {
        after = GOVAreaOf(object);
      } catch (...) {
        GOVLogArea(*this, before, before);  // the change stays, so it must be known
        throw;
      }
      return GOVLogArea(*this, before, after);
    }
  }
  // Reached for types without an area, and for the others when areas aren't logged. The change is
  // then reported without a place.
  if ((this->*change)(object) != kUnchanged) GOVChangeLogger::GetCurrent().LogChange(*this);
}

// The gate from the operation lists is not used here, since Route makes its own test of the
// selection.
#define GOV_ROUTE(visit, name, Type, gate) \
  void GOVChange::visit(Type& object) { Route(object, &GOVChange::Change##name); }
// The same lists declare the overrides in the class, so a new entry in them needs a Change
// operation of that name.
GOV_OPENING_OPERATIONS(GOV_ROUTE)
GOV_CLOSING_OPERATIONS(GOV_ROUTE)
#undef GOV_ROUTE

GOVEdit::Result GOVChange::ChangeDocument(GODocument& document) { return ChangeObject(document); }
GOVEdit::Result GOVChange::ChangeOCGroup(GOOCGroup& group) { return ChangeObject(group); }
// The first result is kept in a variable because C++ leaves the order of the operands of | open.
// Written as one expression, the group might be changed before the page. Using | and not || makes
// the second call run even after a change. The two-step operations below follow the same pattern.
GOVEdit::Result GOVChange::ChangeBeginPage(GOPage& page) {
  const Result first = ChangeObject(page);
  return first | ChangeTransparencyGroup(page);
}
GOVEdit::Result GOVChange::ChangeAnnotation(GOAnnotation& annotation) { return ChangeObject(annotation); }
// The appearance is looked up after ChangeObject has run. Content that belongs to no annotation
// appearance gives null and ends with the first result.
GOVEdit::Result GOVChange::ChangeBeginContent(GOContent& content) {
  const Result first = ChangeObject(content);
  GOAnnotationAppearance* const appearance = GOGetAppearance(content);
  return appearance ? first | ChangeTransparencyGroup(*appearance) : first;
}
GOVEdit::Result GOVChange::ChangeResource(GOResource& resource) { return ChangeObject(resource); }
GOVEdit::Result GOVChange::ChangeBeginPageContent(GOPageContent& content) { return ChangeBeginContent(content); }
GOVEdit::Result GOVChange::ChangeBeginFormContent(GOFormContent& content) { return ChangeBeginContent(content); }
GOVEdit::Result GOVChange::ChangeBeginType3GlyphContent(GOType3GlyphContent& content) {
  return ChangeBeginContent(content);
}
GOVEdit::Result GOVChange::ChangeBeginTilingPatternContent(GOTilingPatternContent& content) {
  return ChangeBeginContent(content);
}
// Contents, pages and resources don't come through here, so ChangeMarkable gets only objects
// within a content.
GOVEdit::Result GOVChange::ChangeContentElement(GOContentObject& object) {
  const Result first = ChangeObject(object);
  return first | ChangeMarkable(object);
}
GOVEdit::Result GOVChange::ChangeElement(GOElement& element) { return ChangeContentElement(element); }
GOVEdit::Result GOVChange::ChangeSubPath(GOSubPath& path) { return ChangeContentElement(path); }
GOVEdit::Result GOVChange::ChangeMark(GOMark& mark) { return ChangeContentElement(mark); }
GOVEdit::Result GOVChange::ChangeInlinePS(GOInlinePS& object) { return ChangeContentElement(object); }
GOVEdit::Result GOVChange::ChangeClippingObject(GOClippingObject& clip) { return ChangeContentElement(clip); }
GOVEdit::Result GOVChange::ChangeUnknownObject(GOUnknownObject& object) { return ChangeContentElement(object); }
GOVEdit::Result GOVChange::ChangeShading(GOShading& shading) { return ChangeElement(shading); }
GOVEdit::Result GOVChange::ChangeXObject(GOXObject& object) { return ChangeElement(object); }
// The full order is ChangeObject, ChangeMarkable, ChangePathBase. Clip paths reach ChangePathBase
// too, so a fix that overrides it must expect both painted and clipping paths.
GOVEdit::Result GOVChange::ChangePath(GOPath& path) {
  const Result first = ChangeElement(path);
  return first | ChangePathBase(path);
}
GOVEdit::Result GOVChange::ChangeText(GOText& text) {
  const Result first = ChangeElement(text);
  return first | ChangeTextBase(text);
}
// Goes to ChangeElement directly, so an override of ChangeXObject does not see inline images,
// while ChangeImageInterface gets both sorts.
GOVEdit::Result GOVChange::ChangeInlineImage(GOInlineImage& image) {
  const Result first = ChangeElement(image);
  return first | ChangeImageInterface(image);
}
GOVEdit::Result GOVChange::ChangeImage(GOImage& image) {
  const Result first = ChangeXObject(image);
  return first | ChangeImageInterface(image);
}
GOVEdit::Result GOVChange::ChangeBeginForm(GOForm& form) {
  const Result first = ChangeXObject(form);
  return first | ChangeTransparencyGroup(form);
}
GOVEdit::Result GOVChange::ChangePSXObject(GOPSXObject& object) { return ChangeXObject(object); }
GOVEdit::Result GOVChange::ChangeClipPath(GOClipPath& path) {
  const Result first = ChangeClippingObject(path);
  return first | ChangePathBase(path);
}
GOVEdit::Result GOVChange::ChangeClipText(GOClipText& text) {
  const Result first = ChangeClippingObject(text);
  return first | ChangeTextBase(text);
}
// Groups pass through ChangeClippingObject like single clips. A fix that overrides it gets the
// group as well as the clips visited by themselves.
GOVEdit::Result GOVChange::ChangeClippingGroup(GOClippingGroup& group) { return ChangeClippingObject(group); }
GOVEdit::Result GOVChange::ChangeTextClippingGroup(GOTextClippingGroup& group) { return ChangeClippingGroup(group); }
GOVEdit::Result GOVChange::ChangeColorSpace(GOColorSpaceResource& space) { return ChangeResource(space); }
GOVEdit::Result GOVChange::ChangeExtGState(GOExtGStateResource& resource) { return ChangeResource(resource); }
GOVEdit::Result GOVChange::ChangeFont(GOFontResource& font) { return ChangeResource(font); }
GOVEdit::Result GOVChange::ChangeProperties(GOPropertiesResource& resource) { return ChangeResource(resource); }
GOVEdit::Result GOVChange::ChangeShadingResource(GOShadingResource& resource) { return ChangeResource(resource); }
GOVEdit::Result GOVChange::ChangeXObjectResource(GOXObjectResource& resource) { return ChangeResource(resource); }
// Fonts take three steps: the special type, ChangeFont, ChangeResource, and from there
// ChangeObject. As resources they arrive unselected too, so a fix meant for some fonts must test
// that itself.
GOVEdit::Result GOVChange::ChangeMMFont(GOMMFontResource& font) { return ChangeFont(font); }
GOVEdit::Result GOVChange::ChangeTrueTypeFont(GOTrueTypeFontResource& font) { return ChangeFont(font); }
GOVEdit::Result GOVChange::ChangeType0Font(GOType0FontResource& font) { return ChangeFont(font); }
GOVEdit::Result GOVChange::ChangeType1Font(GOType1FontResource& font) { return ChangeFont(font); }
GOVEdit::Result GOVChange::ChangeBeginType3Font(GOType3FontResource& font) { return ChangeFont(font); }
GOVEdit::Result GOVChange::ChangeFormResource(GOFormResource& resource) { return ChangeXObjectResource(resource); }
GOVEdit::Result GOVChange::ChangeImageResource(GOImageResource& resource) { return ChangeXObjectResource(resource); }
// Closing operations don't lead to ChangeObject. A general fix there therefore runs when a content
// opens and not a second time when it closes.
GOVEdit::Result GOVChange::ChangeEndPageContent(GOPageContent& content) { return ChangeEndContent(content); }
GOVEdit::Result GOVChange::ChangeEndFormContent(GOFormContent& content) { return ChangeEndContent(content); }
GOVEdit::Result GOVChange::ChangeEndType3GlyphContent(GOType3GlyphContent& content) {
  return ChangeEndContent(content);
}
GOVEdit::Result GOVChange::ChangeEndTilingPatternContent(GOTilingPatternContent& content) {
  return ChangeEndContent(content);
}
GOVEdit::Result GOVChange::ChangeEndTextClippingGroup(GOTextClippingGroup& group) {
  return ChangeEndClippingGroup(group);
}
