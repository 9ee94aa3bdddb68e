/*
 * Makes the effect of layers permanent: hidden objects are deleted if asked, the others are
 * released from their layers, and layers without content are removed. ExpandInto only builds this
 * list of steps, and their order matters, since an object released before the deletion would no
 * longer count as hidden. GOVRemoveHiddenParts is the step for patterns, glyphs and soft masks.
 * The fix works either on selected layers or on selected objects, as its ID tells.
 */
#include "PDFObjectActions/fixes/layers/GOVChangeOCFlatten.h"

#include <algorithm>
#include <vector>

#include "PDFObjectActions/fixes/layers/GOVChangeRemoveFromOC.h"
#include "PDFObjectActions/removals/GOVDefaultRemove.h"
#include "PDFObjectActions/removals/layers/GOVRemoveEmptyLayers.h"
#include "PDFObjectActions/selectors/layers/GOVSelectLayers.h"
#include "PDFObjectActions/selectors/layers/GOVSelectOptionalContent.h"
#include "PDFObjectActions/selectors/structure/GOVSelectParents.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

const GText kFlattenObjectsName{494185, "Flatten objects in layer"};
const GText kFlattenLayersName{494181, "Flatten layers"};
const GText kFlattenedHidden{4310043, "Flattened layers (Removed invisible object)"};
const GText kFlattenedObject{4311420, "Flattened layers (Removed object from layer)"};
const GText kFlattenedLayer{4311421, "Flattened layers (Removed layer)"};

// Removes what layers hide inside the patterns, the glyphs and the soft masks of the selected objects. Other objects
// may use these, too, so only the layers inside count; `ofLayers`: of these, the selected ones.
class GOVRemoveHiddenParts final : public GOVClass<GOVRemoveHiddenParts, GOVDefaultChange> {
 public:
  GOVRemoveHiddenParts(std::int32_t id, bool ofLayers)
      : GOVClass({.id = id,
                  .name = kFlattenObjectsName,
                  .finding = kFlattenedHidden,
                  .certify = GOVCertify::kPageContent,
                  .kinds = GOVKinds::kAllContents,
                  .needs = GOVFacts::kLayers}),
        ofLayers_(ofLayers) {}
  // Both lists belong to one document and are emptied before the next. The states are those for
  // printing, as in the selector that ExpandInto uses for hidden objects.
  void VisitDocument(GODocument& document) override {
    states_.Reset();
    layers_.Reset();
    if (GOOCProperties* const layers = document.GetOCProperties()) layers->GetPrintedStates(*states_);
  }
  Result ChangeOCGroup(GOOCGroup& layer) override {
    // Only gathers the selected layers for ChangeElement, so they have to come before the
    // contents.
    layers_->push_back(&layer);
    return kUnchanged;
  }
  Result ChangeBeginForm(GOForm&) override { return kUnchanged; }
  // A form is judged at its end, since deleting it at the beginning would remove it while its
  // contents are still to be visited.
  Result ChangeEndForm(GOForm& form) override { return ChangeElement(form); }
  Result ChangeElement(GOElement& element) override {
    GOContent* const content = element.GetParent();
    // A special content depth of 0 is ordinary content, which the removal step before this one
    // handles. An element without a parent has no content to be deleted from.
    if (!content || GOContextStack::GetSpecialContentDepth() == 0) return kUnchanged;
    GOOCGroupList conditions;
    GOCollectObjectOC(*GOContextStack::GetCurrentDocument(), element, conditions);
    const auto governs = [&](const GOOCGroup* layer) { return conditions.RefersToGroup(*layer); };
    // When layers are selected, one of them has to be among the conditions: an element that only
    // layer B hides stays when only A is selected.
    if (conditions.AreVisible(*states_) || (ofLayers_ && std::ranges::none_of(*layers_, governs))) return kUnchanged;
    content->RequireWhole();
    AssignRemovedNumber();
    // The finding is made while the element still exists, so before it is deleted.
    Finding();
    content->DeleteObject(element);
    return kChanged;
  }

 private:
  bool ofLayers_;
  GOVWork<GOOCGroupStateMap> states_;
  GOVWork<std::vector<const GOOCGroup*>> layers_;
};

}  // namespace

GOVChangeOCFlatten::GOVChangeOCFlatten(Hidden hidden, bool selectedLayers)
    : GOVClass({.id = selectedLayers ? kLayersID : kObjectsID,
                .name = selectedLayers ? kFlattenLayersName : kFlattenObjectsName,
                .certify = GOVCertify::kOptionalContent | GOVCertify::kPageContent | GOVCertify::kAnnotations,
                .version = 3}),
      hidden_(hidden) {
  Ready();
}

void GOVChangeOCFlatten::ExpandInto(GOVisitorList& list) const {
  const bool ofLayers = GetVisitorID() == kLayersID;
  GOVScopes scopes(list);
  // Each step takes over the logging, mode and failure mode of this fix, so that they behave as
  // one. The report context gives a step its own text and is reset so that the next doesn't
  // inherit it.
  const auto act = [&](GOVisitorBase&& step, const GText& context) {
    step.EnableLogging(GetMode() != GrWarningLevel::kIgnore);
    step.SetMode(GetMode());
    step.SetFailureMode(GetFailureMode());
    scopes.SetReportContext(context).Add(step).ResetReportContext();
  };
  if (ofLayers) scopes.Add(GOVSelectContentsFromLayer());
  GOVChangeRemoveFromOC release(!ofLayers);
  // This purpose holds when nothing hidden is to be removed; otherwise it is replaced below,
  // before the step is added.
  release.SetPurpose(GOVChangeRemoveFromOC::kShow);
  const bool removesHidden = hidden_ == kHiddenByDefault || hidden_ == kHiddenNow;
  if (removesHidden) {
    const GOVSelectOptionalContent hidden(
        hidden_ == kHiddenNow ? GOVSelectOptionalContent::kInvisible : GOVSelectOptionalContent::kInvisibleByDefault,
        GOVSelectOptionalContent::kPrinted);
    // Only the removal is limited to hidden objects. The Pop after it brings back the wider
    // selection, which the release needs.
    scopes.Narrow(hidden);
    GOVDefaultRemove remover;
    remover.EnterAppearances();
    act(std::move(remover), kFlattenedHidden);
    scopes.Pop();
  }
  // What paints with a pattern or glyph that has these layers inside must take the changed one.
  if (ofLayers) scopes.Add(GOVSelectParentContentObject(/*masked=*/false)).Or();
  if (removesHidden) {
    act(GOVRemoveHiddenParts(GetVisitorID(), ofLayers), kFlattenedHidden);
    release.SetPurpose(GOVChangeRemoveFromOC::kKeepLooks);
  }
  act(std::move(release), kFlattenedObject);
  // Takes off the selection of contents made at the start, so that the last step finds the layers
  // again.
  if (ofLayers) scopes.Pop();
  // Comes last, because a layer can lose its remaining contents in the steps before.
  act(GOVRemoveEmptyLayers(ofLayers), kFlattenedLayer);
}

// Registers the fix once for selected layers and once for selected objects, both with the default
// state deciding what is hidden.
const GOVRegistration<GOVChangeOCFlatten> kRegisterChangeOCFlatten([](auto add) {
  add(GOVChangeOCFlatten::kHiddenByDefault, true);
  add(GOVChangeOCFlatten::kHiddenByDefault, false);
});
