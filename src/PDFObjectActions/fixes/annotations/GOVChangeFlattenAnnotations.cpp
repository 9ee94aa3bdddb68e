/*
 * Turns the appearances of annotations into forms on the page. GOVChangeFlattenAnnotations marks
 * by the selection what became of each one: those that have to stay are deselected, so that the
 * removal queued behind it passes them by. Comments that let the page show through can instead
 * keep their annotation, with a blank look, while the form on the page shows the old one. For form
 * fields there is also a change that makes viewers leave the drawn look alone, and a selector that
 * tells whether a form can do without its scripts.
 */
#include "PDFObjectActions/fixes/annotations/GOVChangeFlattenAnnotations.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/removals/annotations/GOVRemoveAnnot.h"
#include "PDFObjectActions/removals/annotations/GOVRemoveFormFields.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparency.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/annotations/GOVDrawnButton.h"
#include "PDFObjectActions/support/annotations/GOVDrawnByViewers.h"
#include "PDFObjectActions/support/annotations/GOVDrawnMarkup.h"
#include "PDFObjectActions/support/annotations/GOVSoleAppearance.h"
#include "PDFObjectActions/support/annotations/GOVWrittenField.h"
#include "PDFObjectActions/support/collectors/GOVCollectGroup.h"
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GOExceptionPolicies.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GORemovedPages.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOXObjectCopies.h"
#include "PDFObjectLayer/elements/GOXObjectTags.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/resources/GOBorrowedNames.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// The NoRotate flag of PDF: the annotation stays upright when the page is turned.
constexpr std::int32_t kNoRotateFlag = 16;
const GText kOnlyViewersDraw{1119093, "The comment has no appearance, and each viewer draws it in its own way"};

// Drops what it is told, for failures that the caller doesn't want reported.
struct SilentHandler final : GODefaultExHandler {
  void Report(const GException&) override {}
};

// Whether viewers show something else than what is drawn there.
bool IsLeftToViewers(const GADict& widget) {
  const GSharedObject<GOAnnotation> annotation = GOObjectFactory::GetInstance()->CreateAnnotation(widget);
  const GRect rect = annotation->GetRect();
  // Nothing can be seen of it, so viewers can't show anything else.
  if (rect.GetWidth() == 0 || rect.GetHeight() == 0) return false;
  if (!widget.Get("AP"_name).Is(kGADict)) return true;
  if (!GOVWrittenField::IsOne(widget)) return !GOVDoesButtonShowValue(widget);  // one that is off has no appearance
  GBuffer state;
  annotation->GetAppearanceState(state);
  GAStream stream;
  if (!annotation->GetAppearanceStream(GOAnnotation::kNormal, state, stream)) return true;
  bool isShown = false;
  // Draws the field anew and compares. If that throws, isShown stays false, and the field counts
  // as left to viewers.
  GTry([&] { isShown = GOVDrawField(*annotation, stream) == stream; });
  return !isShown;
}

// Tries the drawing and throws the result away; just an exception means no. A field without an
// appearance is tried too, with an empty stream.
bool CanDraw(const GADict& widget) {
  const GSharedObject<GOAnnotation> annotation = GOObjectFactory::GetInstance()->CreateAnnotation(widget);
  GBuffer state;
  GAStream stream;
  annotation->GetAppearanceState(state);
  annotation->GetAppearanceStream(GOAnnotation::kNormal, state, stream);
  return GTry([&] { GOVDrawField(*annotation, stream); });
}

// What viewers show of a comment without an appearance. Signs of notes and files only lead to these, and would cover
// the page.
GAStream DrawComment(GOAnnotation& annotation) {
  constexpr std::uint32_t kSigns = GOAnnotation::kText | GOAnnotation::kFileAttachment,
                          kAlwaysShown = GOAnnotation::kLine | GOAnnotation::kFreeText | GOAnnotation::kStamp;
  if ((annotation.GetKind() & kSigns) != 0) return {};
  const std::optional<GAStream> drawn = GOVDrawMarkup(annotation);
  // These kinds show something in viewers even without an appearance, so that dropping them
  // quietly would lose content. Others come back empty.
  if (!drawn && (annotation.GetKind() & kAlwaysShown) != 0) throw GOSimpleException(kOnlyViewersDraw);
  return drawn.value_or(GAStream());
}

// The page can show the sign of an attached file, but not lead to it.
void KeepFile(const GOAnnotation& annotation) {
  if (annotation.GetKind() != GOAnnotation::kFileAttachment) return;
  const auto file = GAFind<GADict>(annotation.GetDictionary(), "FS"_name);
  // Just a file that is embedded, as EF tells, is worth listing; otherwise the annotation merely
  // names one elsewhere.
  if (file && file->Contains("EF"_name)) GOListFile(*file);
}

void PutUsable(const GADict& dict, const GInternedName& key, GAObject value) {
  // The value may belong to another document, and a dictionary can't hold objects of a foreign
  // one.
  value.CopyIntoDoc(dict.GetDoc());
  dict.Put(key, value);
}

// What an appearance names without having it stands in the defaults of the document's form, or else on the page. Nobody
// looks there for a form. The answer is empty where nothing lacks.
GADict CompleteResources(const GAStream& stream) {
  const GAObject own = stream.GetDict().Get("Resources"_name);
  // Works on a copy, since other streams may use the same resources and must not get the
  // additions.
  const GADict resources = own.Is(kGADict) ? GOCopyDict(GADict::FromObject(own), kGADirect) : GADict(stream.GetDoc());
  GSet<GInternedName> names;
  GOAddNamesInBorrower(resources, stream, names);
  const auto addFrom = [&](const GAObject& source) {
    bool hasAdded = false;
    // A source that is no dictionary ends the loop at once, and nothing is added.
    for (std::int32_t category = 0; source.Is(kGADict) && category < GOResourceManager::kCategoryCount; ++category) {
      const GInternedName& key = GOResourceManager::GetCategoryKey(category);
      const auto given = GAFind<GADict>(GADict::FromObject(source), key), present = GAFind<GADict>(resources, key);
      GADict entries;
      for (const auto& slot : names) {
        // What the appearance has itself is never replaced, even if the source has an entry of the
        // same name.
        if (!given || !given->Contains(slot.key) || (present && present->Contains(slot.key))) continue;
        // The copy of a category is made with the first missing name, so that a category without
        // one stays as it is.
        if (!entries.IsValid()) entries = present ? GOCopyDict(*present, kGADirect) : GADict(stream.GetDoc());
        PutUsable(entries, slot.key, given->Get(slot.key));
      }
      if (!entries.IsValid()) continue;
      resources.Put(key, entries);
      hasAdded = true;
    }
    return hasAdded;
  };
  // The form comes first. The page then fills just what is still missing, since addFrom looks up
  // the present entries afresh.
  const bool isOfForm = addFrom(GOAnnotationAppearance::GetFormDefaults(stream.GetDoc()));
  GOResourceManager* const ofPage = GOContextStack::GetCurrentPage()->GetResourceManager();
  const bool isOfPage = ofPage && addFrom(ofPage->GetResourceDict());
  // Both sources have been asked by now. With the calls inside this condition, a hit in the form
  // would skip the page.
  return isOfForm || isOfPage ? resources : GADict();
}

// The appearance as a form that can stand on the page by itself. Annotations that stay may share the stream. Its group
// tells what belongs together where transparency is removed next.
GSharedObject<GOFormResource> MakeAppearanceForm(const GOAnnotation& annotation, const GAStream& stream,
                                                 bool keepsGroup) {
  const GAObject layer = annotation.GetDictionary().Get("OC"_name);
  const GADict resources = CompleteResources(stream);
  GAShallowCloneStrategy strategy;
  GAObject object = stream;
  // Works on a shallow copy, so that the changes below don't reach the stream that the annotation
  // uses.
  object.ReplaceWithCopy(strategy, stream.GetDoc());
  const GAStream copy = GAStream::FromObject(object);
  const GADict dict = copy.GetDict();
  // The layer stands at the annotation, which may be removed, so the form has to carry it to be
  // shown and hidden as before.
  if (!layer.IsNull()) PutUsable(dict, "OC"_name, layer);
  if (resources.IsValid()) dict.Put("Resources"_name, resources);
  // Appearances can lack this entry, but a form that is drawn from a page needs it.
  dict.Put("Subtype"_name, GAName(stream.GetDoc(), "Form"_name));
  const auto resource = GOObjectFactory::GetInstance()->GetFormResource(copy);
  // A group that is neither isolated nor a knockout paints as its objects do. Older releases of Firefox isolate it all
  // the same, so that a highlight would hide its words there, and older standards forbid it.
  if (!keepsGroup && !resource->IsIsolated() && !resource->IsKnockout()) resource->RemoveTransparencyGroup();
  // The stream that comes back need not be the copy made above, so the tags are moved to it and
  // the resource is fetched from it.
  const GAStream shared = GOShareXObjectCopy(stream, dict, nullptr, [&] { return copy; });
  GOMoveXObjectTags(stream, shared);
  return GOObjectFactory::GetInstance()->GetFormResource(shared);
}

// False where viewers can't place it either. With `part` the annotation stays, and all that is drawn is selected as the
// part is.
bool DrawIntoPage(const GOAnnotation& annotation, const GAStream& look, const GOElement* part = nullptr) {
  const GSharedObject<GOFormResource> resource = MakeAppearanceForm(annotation, look, part != nullptr);
  const GRect clip = resource->GetBBox();
  // Nothing can be seen within an empty box, so this counts as done without adding a form.
  if (clip.GetWidth() == 0 || clip.GetHeight() == 0) return true;  // as fields have that wait for a signature
  const GRect box = resource->GetTransformedBBox(), rect = annotation.GetRect();
  const double scaleX = rect.GetWidth() / box.GetWidth(), scaleY = rect.GetHeight() / box.GetHeight();
  // A box that the matrix of the form makes flat has no width or height to divide by, which gives
  // infinity or no number.
  if (!std::isfinite(scaleX) || !std::isfinite(scaleY)) return false;
  // Maps the box onto the rectangle, as viewers do. For a box from (0, 0) to (100, 20) and a
  // rectangle from (50, 700) to (250, 740) both scales are 2, and the corner (100, 20) goes to
  // (200, 40) and then to (250, 740).
  GMatrix matrix = GMatrix::Translation(-box.x0, -box.y0)
                       .Then(GMatrix::Scaling(scaleX, scaleY))
                       .Then(GMatrix::Translation(rect.x0, rect.y0));
  GOPage& page = *GOContextStack::GetCurrentPage();
  const bool keepsUpright = (annotation.GetFlags() & kNoRotateFlag) != 0;
  if (keepsUpright && page.GetRotation() != 0) {  // it turns around its upper left corner
    // Moves the upper left corner to the origin, turns, and moves it back, so that this corner
    // stays in place. The division drops what is beyond a multiple of 90.
    matrix = matrix.Then(GMatrix::Translation(-rect.x0, -rect.y1))
                 .Then(GMatrix::Rotation(page.GetRotation() / 90 * 90))
                 .Then(GMatrix::Translation(rect.x0, rect.y1));
  }
  auto form = std::make_unique<GOForm>(resource);
  form->SetMatrix(matrix);
  // Marks the form as new, so that visitors that follow can find it. ExpandInto clears older marks
  // beforehand.
  form->SetFlags(kGOVLastAdded);
  form->CopySelection(annotation);
  // Without this the objects within would not be selected as the part was, and visitors behind
  // would pass them by.
  if (part) {
    form->GetContent();
    GOVCollectGroup content;
    form->Accept(content);
    for (GOForm* const inner : content.forms) inner->CopySelection(*part);
    for (GOElement* const inner : content.elements) inner->CopySelection(*part);
  } else if (!resource->GetDictionary().Contains("StructParents"_name)) {
    // A form with StructParents is already tied to the structure by its content; tagging it as a
    // whole would tie it twice.
    GOTagAsAnnotation(page, *form, annotation.GetDictionary());
  }
  // Goes to the end of the content, so that it covers the page as the annotation did.
  page.GetContent()->AppendObject(std::move(form));
  return true;
}

// What it draws that lets the page show through, and was selected before all was; null for none.
const GOElement* FindTranslucentPart(GOAnnotation& annotation) {
  GOVCollectGroup look(GOVKinds::kAppearanceContent | GOVKinds::kFormContent);
  annotation.Accept(look);
  // Forms are tested too, after the elements, because a group can be translucent where none of its
  // objects is.
  look.elements.insert(look.elements.end(), look.forms.begin(), look.forms.end());
  GOVSelectTransparency transparency;
  const auto found = std::ranges::find_if(look.elements, [&](GOElement* part) {
    auto* const image = dynamic_cast<GOImage*>(part);
    // Images have a test of their own in the selector.
    return part->GetEntry(1) != 0 && (image ? transparency.SelectImage(*image) : transparency.SelectElement(*part));
  });
  return found == look.elements.end() ? nullptr : *found;
}

// Whether `test(GOAnnotation&)` holds for a comment or field that the annotation covers in part.
template <class Test>
bool LiesOn(const GOAnnotation& annotation, Test test) {
  for (const GSharedObject<GOAnnotation>& other : GOContextStack::GetCurrentPage()->GetAnnotations()) {
    // Annotations are painted in the order of the list, so those behind this one lie above it and
    // don't matter.
    if (other.Get() == &annotation) return false;
    const bool isSeen = (other->IsMarkup() || other->GetKind() == GOAnnotation::kWidget) &&
                        (other->GetFlags() & GOAnnotation::kHidden) == 0;
    // The test comes last and is run just for annotations that are seen and overlap.
    if (isSeen && GOVBoxTests::Meet(other->GetRect(), annotation.GetRect()) && test(*other)) return true;
  }
  return false;
}

// Finds out whether an annotation paints an area or picture in a box, which hides what is on the page there.
class GroundFinder final : public GOVCollector {
 public:
  // Leaves out the edge, so that a neighbour that merely touches the box isn't taken for one that
  // covers it.
  explicit GroundFinder(const GRect& box)
      : GOVCollector(GOVKinds::kAppearanceContent | GOVKinds::kFormContent), box_(GOVBoxTests::WithoutEdge(box)) {}
  bool HasFound() const { return hasFound_; }

  void VisitElement(GOElement& element) override {
    const GOVPaints paints(element);
    // Text covers too little to hide the page, and what isn't filled leaves it visible.
    if (!paints.GetText() && paints.GetSpace(kGOVFill))
      hasFound_ |= GOVBoxTests::Meet(element.GetBoundingBox(kGOUserSpace), box_);
  }

 private:
  const GRect box_;
  bool hasFound_ = false;
};

}  // namespace

GOVChangeFlattenAnnotations::GOVChangeFlattenAnnotations(Undrawn undrawn, bool reportFailures)
    : GOVClass({.id = 4821,
                .name = kName,
                .certify = GOVCertify::kRenderingContent | GOVCertify::kAnnotations | GOVCertify::kLabelsAndTrees,
                .kinds = GOVKinds::kAnnotation | GOVKinds::kPageContent,
                .permissions = kGOMayModify | kGOMayAnnotate}),
      undrawn_(undrawn),
      reportFailures_(reportFailures) {}

// The order carries the result: the clone draws and deselects what has to stay, and the removals
// then take what is still selected. Marks of forms added earlier are cleared first, so that just
// those of this run have them.
void GOVChangeFlattenAnnotations::ExpandInto(GOVisitorList& list) const {
  GOVScopes scopes(list);
  scopes.ClearLastAdded().AddClone(*this);
  if (undrawn_ == Undrawn::kKeep) scopes.Add(GOVRemoveFormFields(/*alsoUnshown=*/false));  // nobody else does it
  scopes.Add(GOVRemoveAnnot());
}

// Another document has values of its own to share.
void GOVChangeFlattenAnnotations::VisitDocument(GODocument&) { areValuesShared_.Reset(); }

GOVChange::Result GOVChangeFlattenAnnotations::ChangeAnnotation(GOAnnotation& annotation) {
  // The exchange gives the old value, so the sharing is done for the first annotation of a
  // document and skipped for the rest.
  if (!std::exchange(*areValuesShared_, true)) GOVShareFieldValues(annotation.GetDictionary().GetDoc());
  try {
    const GText& outcome = Flatten(annotation);
    // Outcomes are compared by address, so Flatten has to return the static texts themselves and
    // no copies. Where undrawn annotations are kept, one that doesn't print stays whatever its
    // kind. Hidden fields and those without an appearance go on to be removed, but comments in
    // that state stay.
    if (undrawn_ == Undrawn::kKeep && &outcome != &kFlattened &&
        (&outcome == &kNotPrinting || annotation.GetKind() != GOAnnotation::kWidget)) {
      annotation.InvertSelection();
      return kUnchanged;
    }
    // Has to happen while the annotation is still there, since the removal that follows would take
    // the file with it.
    if (undrawn_ == Undrawn::kRemove && &outcome != &kHidden) KeepFile(annotation);
    Finding(outcome);
  } catch (...) {
    annotation.InvertSelection();  // so that it is not removed
    // Either way the annotation stays, as it was deselected above; the option just decides whether
    // the failure is passed on.
    if (reportFailures_) throw;
    SilentHandler().HandleCurrentException();
    return kUnchanged;
  }
  return kChanged;
}

// Draws the annotation into the page and tells by the returned text what happened. Print is asked
// before Hidden, so an annotation that is hidden and doesn't print counts as not printing.
const GText& GOVChangeFlattenAnnotations::Flatten(GOAnnotation& annotation) {
  const std::int32_t flags = annotation.GetFlags();
  if ((flags & GOAnnotation::kPrint) == 0) return kNotPrinting;
  if ((flags & GOAnnotation::kHidden) != 0) return kHidden;
  annotation.SaveAppearances();  // an earlier action may have changed them
  GBuffer state;
  annotation.GetAppearanceState(state);
  GAStream stream;
  const bool isDrawn = annotation.GetAppearanceStream(GOAnnotation::kNormal, state, stream);
  // A field may get a new look from its value here, which replaces the stored one.
  stream = GOVDrawField(annotation, stream);
  // Comments without an appearance are drawn just if they would be removed otherwise. Those that
  // are kept go on being drawn by viewers.
  if (!isDrawn && !stream.IsValid() && undrawn_ == Undrawn::kRemove) stream = DrawComment(annotation);
  if (!stream.IsValid()) return isDrawn ? kFlattened : kNoAppearance;  // the value was taken out
  // A look that can't be placed counts like none, so that the annotation is treated as undrawn.
  return DrawIntoPage(annotation, stream) ? kFlattened : kNoAppearance;
}

GOVChangeTranslucentComments::GOVChangeTranslucentComments()
    : GOVClass({.name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent | GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation | GOVKinds::kPageContent}) {}

void GOVChangeTranslucentComments::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list).All().AddClone(*this).Pop();
}

GOVChange::Result GOVChangeTranslucentComments::ChangeAnnotation(GOAnnotation& annotation) {
  constexpr std::uint32_t kSigns = GOAnnotation::kText | GOAnnotation::kFileAttachment | GOAnnotation::kSound;
  // Masks both flags at once: the annotation has to have Print and must not have Hidden.
  constexpr std::int32_t kShown = GOAnnotation::kPrint | GOAnnotation::kHidden;
  if (!annotation.IsMarkup() || (annotation.GetKind() & kSigns) != 0 ||
      (annotation.GetFlags() & kShown) != GOAnnotation::kPrint)
    return kUnchanged;
  const GOElement* const part = FindTranslucentPart(annotation);
  if (!part) return kUnchanged;
  // The white ground of a field would hide the picture of a signature.
  if (dynamic_cast<const GOImage*>(part) && LiesOn(annotation, [](GOAnnotation&) { return true; })) return kUnchanged;
  // Asked this late so that documents where nothing needs to change don't fail for lack of
  // permission.
  GOContextStack::GetCurrentDocument()->CheckPermission(kGOMayModify | kGOMayAnnotate);
  annotation.SaveAppearances();  // an earlier action may have changed them
  GBuffer state;
  annotation.GetAppearanceState(state);
  GAStream look;
  // The look goes into the page before the annotation is blanked. If it can't, the annotation
  // keeps it and nothing is lost.
  if (!annotation.GetAppearanceStream(GOAnnotation::kNormal, state, look) || !DrawIntoPage(annotation, look, part))
    return kUnchanged;
  // The comment itself stays, with its text and replies, but draws nothing, or its look would
  // appear twice.
  GOVSetSoleAppearance(annotation, GOVMakeBlankLook(annotation));
  const auto hasGround = [&](GOAnnotation& other) {
    if ((other.GetKind() & kSigns) != 0) return false;  // they are small
    GroundFinder finder(annotation.GetRect());
    other.Accept(finder);
    return finder.HasFound();
  };
  // The look is now part of the page and thus beneath annotations that it used to cover. If one of
  // them paints an area there, it hides the look, which is reported although the change stands.
  if (LiesOn(annotation, hasGround)) Failure(kIsBeneath);
  return Changed();
}

GOVChangeFlattenFormFields::GOVChangeFlattenFormFields()
    : GOVClass({.id = 4806,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent | GOVCertify::kAnnotations | GOVCertify::kMetadata,
                .kinds = GOVKinds::kAnnotation,
                .permissions = kGOMayModify | kGOMayAnnotate}) {}

// Narrows the selection to fields and runs the flattener on them first. It deselects those that it
// can't draw, so that this change and the removal behind it see just the others. Pop then ends the
// narrowing.
void GOVChangeFlattenFormFields::ExpandInto(GOVisitorList& list) const {
  GOVChangeFlattenAnnotations flattener;
  flattener.SetMode(GetMode());
  GOVScopes(list)
      .Narrow(GOVSelectAnnotation(GOAnnotation::kWidget))
      .ClearLastAdded()
      .AddClone(flattener)
      .AddClone(*this)  // those that could be drawn are still selected
      .AddClone(GOVRemoveFormFields())
      .Pop();
}

GOVChangeDrawnFields::GOVChangeDrawnFields()
    : GOVClass(
          {.name = kName, .finding = kFinding, .certify = GOVCertify::kAnnotations, .kinds = GOVKinds::kDocument}) {}

GOVChange::Result GOVChangeDrawnFields::ChangeDocument(GODocument& document) {
  const GADoc& doc = document.GetGADocRef();
  // If viewers show a single field in another way than it is drawn, the whole document stays,
  // because the setting holds for all its fields.
  if (!GOVWrittenField::AreDrawnByViewers(doc) || GOVAnyWidget(doc, IsLeftToViewers)) return kUnchanged;
  GOVLeaveFieldsAsDrawn(doc);
  return Changed();
}

// Holds if no field that is printed and not hidden depends on more than its drawn look. What that
// means depends on the document: where viewers draw the fields, their result has to match the
// stored look; elsewhere it is enough that the field can be drawn.
bool GOVSelectDrawnForm::Judge(GODocument& document) {
  const GADoc& doc = document.GetGADocRef();
  // Comes before the fields are looked at, since drawing them needs their values.
  GOVShareFieldValues(doc);
  const bool areDrawnByViewers = GOVWrittenField::AreDrawnByViewers(doc);
  // Viewers show the stored looks here and nothing will be flattened, so no field needs to be
  // tried.
  if (!areDrawnByViewers && !flattened_) return true;
  const auto needsScripts = [&](const GADict& widget) {
    const std::int32_t flags = GOObjectFactory::GetInstance()->CreateAnnotation(widget)->GetFlags();
    // Fields that don't print or are hidden are passed over, as flattening doesn't draw them
    // either.
    return (flags & (GOAnnotation::kPrint | GOAnnotation::kHidden)) == GOAnnotation::kPrint &&
           (areDrawnByViewers ? IsLeftToViewers(widget) : !CanDraw(widget));
  };
  return !GOVAnyWidget(doc, needsScripts);
}

// Registers the two changes that have an ID; the others here have none.
const GOVRegistration<GOVChangeFlattenAnnotations> kRegisterChangeFlattenAnnotations;
const GOVRegistration<GOVChangeFlattenFormFields> kRegisterChangeFlattenFormFields;
