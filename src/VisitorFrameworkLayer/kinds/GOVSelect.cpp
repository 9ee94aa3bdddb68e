/*
 * Turns the visit of an object into a yes or no on that object's selection stack. The macros write
 * the visit methods: an opening visit pushes one entry through PushAnswer, a closing one folds its
 * answer into the entry already there through AddAnswer. Both ask the virtual test of their
 * operation, and by default the tests below ask more general ones, until one is reached that leads
 * nowhere. A selector so overrides just the level it judges by.
 */
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

#include "VisitorFrameworkLayer/kinds/GOVObjects.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

namespace {

// Most selectors answer for a path alone, and mean all its parts. Others, such as those for places, have named some by
// now. Operators and fixes can so go by the part's own selection.
void AnswerForParts(GOPathBase& path) {
  if (!path.IsSelected()) return;
  const std::int32_t count = path.GetSubPathCount();
  for (std::int32_t i = 0; i < count; ++i) {
    // One part that is selected by itself keeps all of them as they are. No, yes, no for three
    // parts stays so; no, no, no becomes three times yes below.
    if (path.GetSubPathAt(i).IsSelected()) return;
  }
  // No part has a yes on top by now, so the inversion can only turn a no into a yes, and it keeps
  // the depth of the stacks. A push would leave the parts one entry deeper, and operators behind
  // would combine the wrong entries.
  for (std::int32_t i = 0; i < count; ++i) {
    path.GetSubPathAt(i).InvertSelection();
    path.GetSubPathAt(i).SetFlags(kGOVSelectedWithPath);
  }
}

// Leaves one entry, whatever the test does.
template <class Object, class Test>
void PushAnswer(GOVSelect& selector, Object& object, Test test) {
  // The test runs before the push, so if it throws, the false of the handler is the one entry.
  // Without that, a later AND or OR would take an entry meant for something else.
  try {
    object.PushSelection(test());
  } catch (...) {
    object.PushSelection(false);
    throw;
  }
  if constexpr (std::is_same_v<Object, GOSubPath>) {
    // A part selected in its own right loses the mark that an earlier answer of its path has left.
    // A no leaves the flag alone.
    if (object.IsSelected()) object.ClearFlags(kGOVSelectedWithPath);
  }
  if constexpr (std::is_base_of_v<GOPathBase, Object>) {
    // A selector that does not take in sub-paths has given the parts no entry, and the inversion
    // would hit that of an earlier selector.
    if (selector.GetProcessingStrategy().AcceptsTypes(GOVKinds::kSubPath)) AnswerForParts(object);
  }
}

// The depth stays the same: a no with the answer yes becomes yes, and a yes stays yes. The answer
// is worked out before the call, so a test that throws leaves the stack as it was.
void AddAnswer(GOObject& object, bool answer) {
  object.PushSelection(answer);
  object.PopOr();
}

}  // namespace

// The test goes in as a lambda so that it runs inside the try of PushAnswer. As a plain argument
// it could throw before there is an entry.
#define GOV_ROUTE(visit, name, Type, gate)                           \
  void GOVSelect::visit(Type& object) {                              \
    PushAnswer(*this, object, [&] { return Select##name(object); }); \
  }
GOV_OPENING_OPERATIONS(GOV_ROUTE)
#undef GOV_ROUTE

#define GOV_ROUTE(visit, name, Type, gate) \
  void GOVSelect::visit(Type& object) { AddAnswer(object, Select##name(object)); }
GOV_CLOSING_OPERATIONS(GOV_ROUTE)
#undef GOV_ROUTE

bool GOVSelect::SelectDocument(GODocument& document) { return SelectObject(document); }
bool GOVSelect::SelectOCGroup(GOOCGroup& group) { return SelectObject(group); }
bool GOVSelect::SelectBeginPage(GOPage& page) { return SelectObject(page) || SelectTransparencyGroup(page); }
bool GOVSelect::SelectAnnotation(GOAnnotation& annotation) { return SelectObject(annotation); }
// Without an appearance the pointer is null and SelectObject decides alone. The four kinds of
// content below come through here and so get the appearance test, too.
bool GOVSelect::SelectBeginContent(GOContent& content) {
  GOAnnotationAppearance* const appearance = GOGetAppearance(content);
  return SelectObject(content) || (appearance && SelectTransparencyGroup(*appearance));
}
bool GOVSelect::SelectResource(GOResource& resource) { return SelectObject(resource); }
bool GOVSelect::SelectBeginPageContent(GOPageContent& content) { return SelectBeginContent(content); }
bool GOVSelect::SelectBeginFormContent(GOFormContent& content) { return SelectBeginContent(content); }
bool GOVSelect::SelectBeginType3GlyphContent(GOType3GlyphContent& content) { return SelectBeginContent(content); }
bool GOVSelect::SelectBeginTilingPatternContent(GOTilingPatternContent& content) { return SelectBeginContent(content); }
bool GOVSelect::SelectContentElement(GOContentObject& object) { return SelectObject(object) || SelectMarkable(object); }
bool GOVSelect::SelectElement(GOElement& element) { return SelectContentElement(element); }
bool GOVSelect::SelectSubPath(GOSubPath& path) { return SelectContentElement(path); }
bool GOVSelect::SelectMark(GOMark& mark) { return SelectContentElement(mark); }
bool GOVSelect::SelectInlinePS(GOInlinePS& object) { return SelectContentElement(object); }
bool GOVSelect::SelectUnknownObject(GOUnknownObject& object) { return SelectContentElement(object); }
bool GOVSelect::SelectClippingObject(GOClippingObject& clip) { return SelectContentElement(clip); }
bool GOVSelect::SelectShading(GOShading& shading) { return SelectElement(shading); }
bool GOVSelect::SelectXObject(GOXObject& object) { return SelectElement(object); }
// By default the order is SelectObject, SelectMarkable, SelectPathBase, and the first yes ends it.
// SelectClipPath also ends in SelectPathBase, so an override of that one alone judges both kinds
// of path.
bool GOVSelect::SelectPath(GOPath& path) { return SelectElement(path) || SelectPathBase(path); }
bool GOVSelect::SelectText(GOText& text) { return SelectElement(text) || SelectTextBase(text); }
bool GOVSelect::SelectInlineImage(GOInlineImage& image) { return SelectElement(image) || SelectImageInterface(image); }
bool GOVSelect::SelectImage(GOImage& image) { return SelectXObject(image) || SelectImageInterface(image); }
bool GOVSelect::SelectBeginForm(GOForm& form) { return SelectXObject(form) || SelectTransparencyGroup(form); }
bool GOVSelect::SelectPSXObject(GOPSXObject& object) { return SelectXObject(object); }
bool GOVSelect::SelectClipPath(GOClipPath& path) { return SelectClippingObject(path) || SelectPathBase(path); }
bool GOVSelect::SelectClipText(GOClipText& text) { return SelectClippingObject(text) || SelectTextBase(text); }
bool GOVSelect::SelectClippingGroup(GOClippingGroup& group) { return SelectClippingObject(group); }
bool GOVSelect::SelectTextClippingGroup(GOTextClippingGroup& group) { return SelectClippingGroup(group); }
bool GOVSelect::SelectColorSpace(GOColorSpaceResource& space) { return SelectResource(space); }
bool GOVSelect::SelectExtGState(GOExtGStateResource& resource) { return SelectResource(resource); }
bool GOVSelect::SelectFont(GOFontResource& font) { return SelectResource(font); }
bool GOVSelect::SelectProperties(GOPropertiesResource& resource) { return SelectResource(resource); }
bool GOVSelect::SelectShadingResource(GOShadingResource& resource) { return SelectResource(resource); }
bool GOVSelect::SelectXObjectResource(GOXObjectResource& resource) { return SelectResource(resource); }
bool GOVSelect::SelectMMFont(GOMMFontResource& font) { return SelectFont(font); }
bool GOVSelect::SelectTrueTypeFont(GOTrueTypeFontResource& font) { return SelectFont(font); }
bool GOVSelect::SelectType0Font(GOType0FontResource& font) { return SelectFont(font); }
bool GOVSelect::SelectType1Font(GOType1FontResource& font) { return SelectFont(font); }
bool GOVSelect::SelectBeginType3Font(GOType3FontResource& font) { return SelectFont(font); }
bool GOVSelect::SelectFormResource(GOFormResource& resource) { return SelectXObjectResource(resource); }
bool GOVSelect::SelectImageResource(GOImageResource& resource) { return SelectXObjectResource(resource); }
// The ends have a root of their own. A selector that overrides only SelectObject answers no at a
// closing visit, which the OR in AddAnswer absorbs, so the opening answer stands.
bool GOVSelect::SelectEndVisitDocument(GODocument& document) { return SelectEndObject(document); }
bool GOVSelect::SelectEndPage(GOPage& page) { return SelectEndObject(page); }
bool GOVSelect::SelectEndContent(GOContent& content) { return SelectEndObject(content); }
bool GOVSelect::SelectEndForm(GOForm& form) { return SelectEndObject(form); }
bool GOVSelect::SelectEndClippingGroup(GOClippingGroup& group) { return SelectEndObject(group); }
bool GOVSelect::SelectEndType3Font(GOType3FontResource& font) { return SelectEndObject(font); }
bool GOVSelect::SelectEndPageContent(GOPageContent& content) { return SelectEndContent(content); }
bool GOVSelect::SelectEndFormContent(GOFormContent& content) { return SelectEndContent(content); }
bool GOVSelect::SelectEndType3GlyphContent(GOType3GlyphContent& content) { return SelectEndContent(content); }
bool GOVSelect::SelectEndTilingPatternContent(GOTilingPatternContent& content) { return SelectEndContent(content); }
bool GOVSelect::SelectEndTextClippingGroup(GOTextClippingGroup& group) { return SelectEndClippingGroup(group); }
