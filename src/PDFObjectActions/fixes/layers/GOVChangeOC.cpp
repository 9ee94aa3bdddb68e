/*
 * Makes objects and annotations depend on target layers. ExpandInto surrounds the fix with the
 * steps that prepare the selection and, if asked, take the objects out of other layers. In the run
 * VisitOCGroup gathers the targets in targets_; then ChangeContentElement and ChangeAnnotation add
 * those that FindMissing doesn't find on the object. The layers have to be visited before the
 * contents, since by name FindMissing makes a layer as soon as it is asked and has no target.
 */
#include "PDFObjectActions/fixes/layers/GOVChangeRemoveFromOC.h"
#include "PDFObjectActions/selectors/GOVSelectOperatorRoll.h"
#include "PDFObjectActions/selectors/layers/GOVSelectLayers.h"
#include "PDFObjectActions/selectors/structure/GOVSelectClips.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/layers/GOVLayerChoice.h"
#include "PDFObjectActions/support/layers/GOVLayerTexts.h"
#include "PDFObjectActions/support/lists/GOVChangeIsolateClippaths.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/content/GOContentObject.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/layers/GOOCMemberDict.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

// Puts objects and annotations into the layer with a name, which is made when need be, or into the layers that are
// selected one level below the top of the selection stack; on request out of all others.
class GOVChangeOC final : public GOVClass<GOVChangeOC, GOVDefaultChange> {
 public:
  enum Target : std::int32_t { kNamedLayer = 4361, kSelectedLayers = 4828 };  // the IDs

  explicit GOVChangeOC(Target target)
      : GOVClass({.id = target,
                  .name = target == kNamedLayer ? kAddToNamed : kSelectedName,
                  .certify = GOVCertify::kOptionalContent | GOVCertify::kPageContent | GOVCertify::kAnnotations,
                  .kinds = (GOVKinds::kAllContents | GOVKinds::kContentObjects | GOVKinds::kAnnotation) - kLeftAlone,
                  .needs = target == kSelectedLayers ? GOVFacts::kLayers : 0,
                  .changes = target == kNamedLayer ? GOVFacts::kLayers : 0}) {
    Ready();
  }
  GString GetDescription() const override {
    return (ByName()     ? exclusive_ ? kAssignToNamed : kAddToNamed
            : exclusive_ ? kAssignToSelected
                         : kAddToSelected)
        .ToString();
  }
  bool CheckSettings(GString& message) const override {
    // Selected layers need no name, so only the form that goes by name can fail here.
    if (!ByName() || !name_.IsEmpty()) return true;
    message = GOVLayerText::kNoName.ToString();
    return false;
  }

  void ExpandInto(GOVisitorList& list) const override {
    const GOVSelectOperatorRoll swap(2, 1);
    GOVScopes scopes(list);
    // The clips are added to a copy, so that the steps after this fix find the old selection. With
    // layers L below objects O the stack is L O, then L O O, and the roll makes it O L O: the
    // layers are again right below the top, where VisitOCGroup looks for them.
    scopes.Dup();
    if (!ByName()) scopes.Add(GOVSelectOperatorRoll(3, 1));
    scopes.Add(GOVSelectClipIfObjectSelected()).Or().Add(GOVChangeIsolateClippaths());
    if (exclusive_ && ByName()) {
      // The stack goes from O O to O O N with the named layers N, and Not makes these all the
      // others. The swap puts them below the objects for the removal; the second swap and Pop take
      // them off again.
      scopes.Add(GOVSelectLayersByName({name_})).Not().Add(swap).Add(GOVChangeRemoveFromOC()).Add(swap).Pop();
    } else if (exclusive_) {
      // From O L O the swap gives O O L, then Dup and Not give O O L X, where X are the layers
      // that are not selected. The roll makes this O L X O, so the removal finds X below the
      // objects. Swap and Pop lead back to O L O, which the clone below needs.
      scopes.Add(swap)
          .Dup()
          .Not()
          .Add(GOVSelectOperatorRoll(3, 2))
          .Add(GOVChangeRemoveFromOC(false, true))
          .Add(swap)
          .Pop();
    }
    scopes.AddClone(*this).Pop();
    // After the Pop the stack is O L, and this swap restores the L O from the start.
    if (!ByName()) scopes.Add(swap);
  }

  void EndRun() override { targets_.Reset(); }
  void VisitOCGroup(GOOCGroup& layer) override {
    // By name, all layers with that name become targets; else those whose entry one below the top
    // of the selection stack is set.
    if (ByName() ? GOVLayerName(layer) == name_ : layer.GetEntry(1) != 0) targets_->AddUnique(&layer);
  }
  Result ChangeClippingGroup(GOClippingGroup&) override { return kUnchanged; }

  Result ChangeContentElement(GOContentObject& object) override {
    GOOCGroupList present;
    GOCollectEffectiveOC(object, present);
    const Layers missing = FindMissing(present);
    if (missing.IsEmpty()) return kUnchanged;
    // The layers are appended to the marked content that is there, so the old conditions go on to
    // apply. An object in A with the targets A and B gets only B.
    GOMarkedContentSequence sequence = object.GetMarkedContent();
    for (const GOOCGroup* layer : missing)
      sequence.Append(
          GSharedObject<GOMarkedContentProperty>(new GOMarkedContentProperty("OC"_name, layer->GetDictionary())));
    object.SetMarkedContentSequence(sequence);
    return Report(missing);
  }

  Result ChangeAnnotation(GOAnnotation& annotation) override {
    GOOCGroupList present;
    GOCollectAnnotationOC(annotation, present);
    const Layers missing = FindMissing(present);
    if (missing.IsEmpty()) return kUnchanged;
    // An annotation has a single OC entry, while marked content can be nested. The old condition
    // and the new layers therefore have to become one object.
    annotation.GetDictionary().Put("OC"_name, Join(present.IsEmpty() ? nullptr : present[0], missing).GetDictionary());
    return Report(missing);
  }

 private:
  using Layers = GTable<GOOCGroup*>;
  // A hidden layer would take along whatever is seen through a soft mask that lost its picture.
  static constexpr GOObjectTypeSet kLeftAlone = GOVKinds::kSubPath | GOVKinds::kSoftMaskContent;

  void Fields(GOVFields& f) override {
    // New fixes start with this on, but stored settings that lack the field have to read as off.
    if (f.IsReading()) exclusive_ = false;
    f("LayerName", 1, name_);
    f("RemoveFromOtherLayers", 2, exclusive_);
  }
  void FieldsChanged() override { SetFinding(exclusive_ ? kAssigned : kAdded); }
  bool ByName() const { return GetVisitorID() == kNamedLayer; }
  static GOOCProperties& GetProperties() { return *GOContextStack::GetCurrentDocument()->GetOCPropertiesCreate(true); }

  Layers FindMissing(const GOOCGroupList& present) {
    // Reached by the first object that needs the layer. The new layer goes into targets_, so later
    // objects use it and no second one is made. Without selected layers in the other form, the
    // list stays empty and nothing changes.
    if (ByName() && targets_->IsEmpty()) {
      GOOCGroup& layer = GetProperties().CreateGroup(name_, true);
      GOOCConfigDict& config = GetProperties().GetDefaultConfig();
      // A new layer that is off in the default configuration would hide what is put into it.
      if (!config.IsGroupOn(layer)) config.SetGroupState(layer, true);
      targets_->Append(&layer);
    }
    Layers missing;
    for (GOOCGroup* layer : *targets_) {
      if (!present.RefersToGroup(*layer)) missing.Append(layer);
    }
    return missing;
  }

  // What holds when the condition, if any, does and all the layers are on.
  static GOOCGroupBase& Join(GOOCGroupBase* condition, const Layers& layers) {
    // A single layer without an older condition can be referred to directly and needs no
    // membership dictionary.
    if (!condition && layers.GetCount() == 1) return *layers[0];
    if (condition && condition->IsMemberDict()) {
      // Other objects may use the same membership dictionary, so the layers are added to a clone.
      // With layers A and B and an old expression E it gets And(A, B, E).
      GOOCMemberDict& joined = static_cast<GOOCMemberDict*>(condition)->Clone();
      GOOCExpressionNode all{GOOCExpressionNode::kAnd, nullptr, {}};
      for (GOOCGroup* layer : layers) all.children.push_back({GOOCExpressionNode::kGroup, layer, {}});
      if (joined.GetVisibilityExpression()) all.children.push_back(*joined.GetVisibilityExpression());
      joined.SetVisibilityExpression(all);
      return joined;
    }
    Layers all;
    if (condition) condition->CollectGroups(all);
    all.AppendTable(layers);
    GOOCMemberDict& joined = GetProperties().CreateMemberDict();
    // An old condition that is a plain layer G joins the new layer A in one list, and both have to
    // be on: with A off the annotation is hidden, even when G is on.
    joined.SetPolicy(all, GOOCMemberDict::kAllOn);
    return joined;
  }

  Result Report(const Layers& added) {
    for (const GOOCGroup* layer : added)
      (!ByName() && added.GetCount() > 1 ? SeparateFinding() : Finding()).Value("LayerName", GOVLayerName(*layer));
    return kChanged;
  }

  static inline const GText kSelectedName{494179, "Add objects to layers"};
  static inline const GText kAssignToSelected{474470, "Assign objects to layers"};
  static inline const GText kAddToSelected{474471, "Add objects to layers"};
  static inline const GText kAssignToNamed{474472, "Assign objects to layer with name"};
  static inline const GText kAddToNamed{474473, "Add objects to layer with name"};
  static inline const GText kAdded{4310045, "Added object to layer: %LayerName%"};
  static inline const GText kAssigned{4310049, "Assigned object to layer: %LayerName%"};

  GString name_;
  bool exclusive_ = true;
  GOVWork<Layers> targets_;
};

const GOVRegistration<GOVChangeOC> kRegisterChangeOC([](auto add) {
  add(GOVChangeOC::kNamedLayer);
  add(GOVChangeOC::kSelectedLayers);
});
