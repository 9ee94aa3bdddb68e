/*
 * Runs a check on selected objects, and reads its findings back from old reports. ExpandInto puts
 * the check into a visitor list, with its own selector in front if it has one. During the run the
 * visit methods ask Wants and then call the matching Check operation, which leads on to more
 * general ones down to CheckObject. InterpretRecord is the way back: it steps through the stored
 * entries of this check and has InterpretEntry write the lines.
 */
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "VisitorFrameworkLayer/kinds/GOVObjects.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

GOVCheck::GOVCheck(const GOVIdentity& card, const GOObjectTypeSet& kinds) : GOVAction(card, kinds) {}
GOVCheck::GOVCheck(const GOVCheck& other) = default;
GOVCheck::~GOVCheck() = default;

// Takes ownership. With null the check has no selector of its own and ExpandInto uses the plain
// form.
void GOVCheck::SetSelector(std::unique_ptr<GOVDefaultSelect> selector) { selector_ = std::move(selector); }

// Appends in postfix order: Dup, the parts of the selector, And, the check, Pop. The selection is
// copied first and dropped last, so visitors behind this check find the one that stood before it.
// This needs a selector whose parts together leave one result for And.
void GOVCheck::ExpandInto(GOVisitorList& list) const {
  if (!selector_) return GOVAction::ExpandInto(list);
  list.Append(std::make_unique<GOVSelectOperator>(GOVSelectOperator::kDup));
  // Taken after Dup, so the loop below touches just the selector's parts. With three visitors in
  // the list, Dup gets index 3 and the parts start at 4.
  const std::int32_t first = list.GetCount();
  selector_->ExpandInto(list);
  // One clone is shared by the parts, so that their failures are reported under this check and not
  // under names the user didn't set up. Parts that are no GOVAction are left as they are.
  const std::shared_ptr<GOVisitorBase> principal = Clone();
  for (std::int32_t i = first; i < list.GetCount(); ++i) {
    if (auto* part = dynamic_cast<GOVAction*>(list[i].get())) part->ReportFailuresAs(principal);
  }
  list.Append(std::make_unique<GOVSelectOperator>(GOVSelectOperator::kAnd));
  // Appended directly and not through ExpandInto, which would add the selector again without end.
  list.Append(Clone());
  list.Append(std::make_unique<GOVSelectOperator>(GOVSelectOperator::kPop));
}

bool GOVCheck::CheckSettings(GString& message) const { return !selector_ || selector_->CheckSettings(message); }

// For checks that AsPartialCheck gives as null, a finding needs nothing more here.
void GOVCheck::OnFinding() {
  if (GOPDFXSupport::GOPartialPDFXCheck* part = AsPartialCheck()) part->MarkFailed();
}

// Goes through all entries even after an error, so that their lines are written too. With a
// warning, an error and a warning, passed is true, false, false. No entries at all count as
// passed.
bool GOVCheck::InterpretRecord(GrReportDataV1& data) {
  bool passed = true;
  for (std::int32_t i = 0, count = data.CountEntries(GetVisitorID()); i < count; ++i) {
    data.SelectEntry(GetVisitorID(), i);
    // Made anew for each entry, so that AsFixed or an error in one doesn't carry over to the next.
    // It reads through data, so SelectEntry has to come first.
    GOVOldEntry entry(data);
    InterpretEntry(entry);
    passed = passed && entry.HasPassed();
  }
  return passed;
}

// The default for checks with a readout text. Without one no line is put out, and the entry
// therefore counts as passed.
void GOVCheck::InterpretEntry(GOVOldEntry& entry) {
  if (GetCard().readout) entry.PutAtObject(GetCard().readout.ToString());
}

// Findings go to the current report database, so without one there is no point in checking.
inline bool GOVCheck::Wants(const GOObject& object) const {
  return object.IsSelected() && GetMode() != GrWarningLevel::kIgnore && GrReportDatabase::Current();
}

// Resources must be selected here like other objects, unlike in GOVChange, where they get through
// regardless.
#define GOV_ROUTE(visit, name, Type, gate)  \
  void GOVCheck::visit(Type& object) {      \
    if (Wants(object)) Check##name(object); \
  }
// Only the opening visits are routed, so a Check operation runs before the members of a page, form
// or content are visited.
GOV_OPENING_OPERATIONS(GOV_ROUTE)
#undef GOV_ROUTE

void GOVCheck::CheckDocument(GODocument& document) { CheckObject(document); }
void GOVCheck::CheckOCGroup(GOOCGroup& group) { CheckObject(group); }
void GOVCheck::CheckBeginPage(GOPage& page) {
  CheckObject(page);
  CheckTransparencyGroup(page);
}
void GOVCheck::CheckAnnotation(GOAnnotation& annotation) { CheckObject(annotation); }
// Content outside an annotation appearance gives null and has no group to check.
void GOVCheck::CheckBeginContent(GOContent& content) {
  CheckObject(content);
  if (GOAnnotationAppearance* const appearance = GOGetAppearance(content)) CheckTransparencyGroup(*appearance);
}
void GOVCheck::CheckResource(GOResource& resource) { CheckObject(resource); }
void GOVCheck::CheckBeginPageContent(GOPageContent& content) { CheckBeginContent(content); }
void GOVCheck::CheckBeginFormContent(GOFormContent& content) { CheckBeginContent(content); }
void GOVCheck::CheckBeginType3GlyphContent(GOType3GlyphContent& content) { CheckBeginContent(content); }
void GOVCheck::CheckBeginTilingPatternContent(GOTilingPatternContent& content) { CheckBeginContent(content); }
void GOVCheck::CheckContentElement(GOContentObject& object) {
  CheckObject(object);
  CheckMarkable(object);
}
void GOVCheck::CheckElement(GOElement& element) { CheckContentElement(element); }
void GOVCheck::CheckSubPath(GOSubPath& path) { CheckContentElement(path); }
void GOVCheck::CheckMark(GOMark& mark) { CheckContentElement(mark); }
void GOVCheck::CheckInlinePS(GOInlinePS& object) { CheckContentElement(object); }
void GOVCheck::CheckUnknownObject(GOUnknownObject& object) { CheckContentElement(object); }
void GOVCheck::CheckShading(GOShading& shading) { CheckElement(shading); }
void GOVCheck::CheckXObject(GOXObject& object) { CheckElement(object); }
// The path itself is checked before the general element, the reverse of ChangePath. The order is
// CheckPathBase, CheckObject, CheckMarkable, and findings come in that order.
void GOVCheck::CheckPath(GOPath& path) {
  CheckPathBase(path);
  CheckElement(path);
}
void GOVCheck::CheckText(GOText& text) {
  CheckTextBase(text);
  CheckElement(text);
}
// Here the general checks come first and the image data last, unlike for paths and texts.
void GOVCheck::CheckInlineImage(GOInlineImage& image) {
  CheckElement(image);
  CheckImageInterface(image);
}
void GOVCheck::CheckImage(GOImage& image) {
  CheckXObject(image);
  CheckImageInterface(image);
}
// The form is passed on as a group whether it is one or not, so CheckTransparencyGroup has to find
// that out.
void GOVCheck::CheckBeginForm(GOForm& form) {
  CheckXObject(form);
  CheckTransparencyGroup(form);
}
void GOVCheck::CheckPSXObject(GOPSXObject& object) { CheckXObject(object); }
// Shares CheckPathBase with painted paths, but goes on to the clipping checks and so bypasses
// CheckElement.
void GOVCheck::CheckClipPath(GOClipPath& path) {
  CheckPathBase(path);
  CheckClippingObject(path);
}
void GOVCheck::CheckClipText(GOClipText& text) {
  CheckTextBase(text);
  CheckClippingObject(text);
}
void GOVCheck::CheckClippingGroup(GOClippingGroup& group) { CheckClippingObject(group); }
void GOVCheck::CheckTextClippingGroup(GOTextClippingGroup& group) { CheckClippingGroup(group); }
void GOVCheck::CheckColorSpace(GOColorSpaceResource& space) { CheckResource(space); }
void GOVCheck::CheckExtGState(GOExtGStateResource& resource) { CheckResource(resource); }
void GOVCheck::CheckFont(GOFontResource& font) { CheckResource(font); }
void GOVCheck::CheckProperties(GOPropertiesResource& resource) { CheckResource(resource); }
void GOVCheck::CheckShadingResource(GOShadingResource& resource) { CheckResource(resource); }
void GOVCheck::CheckXObjectResource(GOXObjectResource& resource) { CheckResource(resource); }
// A font of a special type passes CheckFont, CheckResource and CheckObject in turn, so a finding
// made at two of these levels is made twice for one font.
void GOVCheck::CheckMMFont(GOMMFontResource& font) { CheckFont(font); }
void GOVCheck::CheckTrueTypeFont(GOTrueTypeFontResource& font) { CheckFont(font); }
void GOVCheck::CheckType0Font(GOType0FontResource& font) { CheckFont(font); }
void GOVCheck::CheckType1Font(GOType1FontResource& font) { CheckFont(font); }
void GOVCheck::CheckBeginType3Font(GOType3FontResource& font) { CheckFont(font); }
void GOVCheck::CheckFormResource(GOFormResource& resource) { CheckXObjectResource(resource); }
void GOVCheck::CheckImageResource(GOImageResource& resource) { CheckXObjectResource(resource); }
