/*
 * Takes layer conditions off content, marks and annotations, or reduces them to the layers that
 * stay. VisitOCGroup must have seen the layers before the objects come, for it collects the
 * targets on which Resolve relies. The Change methods fetch the condition of an object, have
 * Resolve work out what is left of it, and put that in its place. Resolve keeps its answers in
 * work_, so objects that share a condition also share its replacement. EndRun drops them, and with
 * them the targets.
 */
#include "PDFObjectActions/fixes/layers/GOVChangeRemoveFromOC.h"

#include <algorithm>

#include "PDFObjectActions/support/layers/GOVLayerChoice.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/layers/GOOCMemberDict.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

const GText kLeaveLayersName{494174, "Remove objects from layers"};
const GText kLeaveAllLayers{474420, "Remove objects from all layers"};
const GText kLeftAllLayers{4311350, "Removed object from all layers"};
const GText kLeftLayer{4311351, "Removed object from layer \"%LayerName%\""};

// Replaces the layers by their states; without these, by those that show the most. The answer is there when it no
// longer depends on others.
std::optional<bool> Settle(GOOCExpressionNode& node, const GTable<GOOCGroup*>& layers, const GOOCGroupStateMap* states,
                           bool wanted = true) {
  // A leaf outside `layers` stays open. Without states a leaf takes the value that makes the whole
  // expression visible, which is `wanted`.
  if (node.kind == GOOCExpressionNode::kGroup) {
    if (!layers.Contains(node.group)) return std::nullopt;
    return states ? node.IsVisible(*states) : wanted;
  }
  // Also keeps the access to children[0] below from an empty node.
  if (node.children.empty()) return node.IsVisible({});
  if (node.kind == GOOCExpressionNode::kNot) {
    // Negation turns the wish around: to show Not(A), A has to count as off.
    const std::optional<bool> operand = Settle(node.children[0], layers, states, !wanted);
    return operand ? std::optional<bool>(!*operand) : std::nullopt;
  }
  // One visible operand decides an Or, one hidden operand decides an And. Others that are settled
  // drop out: And(A, B) with A on leaves B to decide, with A off it is hidden.
  const bool decisive = node.kind == GOOCExpressionNode::kOr;
  bool isDecided = false;
  std::erase_if(node.children, [&](GOOCExpressionNode& child) {
    const std::optional<bool> operand = Settle(child, layers, states, wanted);
    isDecided |= operand == decisive;
    return operand.has_value();
  });
  if (isDecided) return decisive;
  // If all operands dropped out and none was decisive, an And is visible and an Or hidden.
  return node.children.empty() ? std::optional<bool>(!decisive) : std::nullopt;
}

}  // namespace

GOVChangeRemoveFromOC::GOVChangeRemoveFromOC(bool fromAll, bool needsLayerToKeep)
    : GOVClass(
          {.id = 4516,
           .name = kLeaveLayersName,
           .certify = GOVCertify::kPageContent | GOVCertify::kAnnotations,
           .kinds = (GOVKinds::kAllContents | GOVKinds::kContentObjects | GOVKinds::kAnnotation) - GOVKinds::kSubPath}),
      fromAll_(fromAll),
      needsLayerToKeep_(needsLayerToKeep) {
  Ready();
}

void GOVChangeRemoveFromOC::Fields(GOVFields& f) {
  // Reading starts from true, whatever the constructor was given.
  if (f.IsReading()) fromAll_ = true;
  f("RemoveFromAllLayers", 1, fromAll_, 2, true);
}

GString GOVChangeRemoveFromOC::GetDescription() const {
  return (fromAll_ ? kLeaveAllLayers : kLeaveLayersName).ToString();
}

void GOVChangeRemoveFromOC::VisitOCGroup(GOOCGroup& layer) {
  // The size before insertion serves as the layer's rank. A layer that is visited again keeps its
  // first one.
  if (layer.GetEntry(1)) work_->targets.emplace(&layer, work_->targets.size());
  work_->keepsLayer |= !layer.GetEntry(1);
}

bool GOVChangeRemoveFromOC::Resolve(GOOCGroupBase* condition, GAObject& rest, Layers& left) {
  rest = GANull();
  // Removing from all layers needs no look at the condition: `rest` stays null and `left` gets
  // nothing.
  if (!condition || fromAll_) return condition != nullptr;
  if (needsLayerToKeep_ && !work_->keepsLayer) return false;
  // Each condition is worked out once, so a member dictionary is cloned once, however many objects
  // use it.
  auto known = work_->remainders.find(condition);
  if (known == work_->remainders.end()) {
    Remainder remainder;
    Layers members;
    condition->CollectGroups(members);
    for (GOOCGroup* layer : members) {
      if (work_->targets.contains(layer)) remainder.left.Append(layer);
    }
    // Sorted by rank, so that findings come in the order in which the layers were visited.
    std::ranges::sort(remainder.left, {}, [&](const GOOCGroup* layer) { return work_->targets.at(layer); });
    // A plain layer that is a target leaves nothing behind. Only a member dictionary can have a
    // remainder.
    if (!remainder.left.IsEmpty() && condition->IsMemberDict()) {
      const auto& members = static_cast<GOOCMemberDict&>(*condition);
      GOOCExpressionNode expression = members.GetVisibilityExpression().value_or(GOOCExpressionNode());
      bool depends = true;
      if (purpose_ != kLeave) {
        // The printed states are read when first needed and then kept for the run.
        if (purpose_ == kKeepLooks && !work_->states)
          GOContextStack::GetCurrentDocument()->GetOCProperties()->GetPrintedStates(work_->states.emplace());
        depends = !Settle(expression, remainder.left, work_->states ? &*work_->states : nullptr);
      } else {
        for (const GOOCGroup* layer : remainder.left) expression.RemoveGroup(*layer);
      }
      if (depends && expression.kind != GOOCExpressionNode::kEmpty) {
        // Works on a copy, because objects that are not selected may use the same dictionary.
        GOOCMemberDict& copy = members.Clone();
        copy.SetVisibilityExpression(expression);
        remainder.condition = &copy;
      }
    }
    known = work_->remainders.emplace(condition, remainder).first;
  }
  // Several conditions of one object can lose the same layer, which is to be reported once.
  for (GOOCGroup* layer : known->second.left) left.AddUnique(layer);
  if (known->second.condition) rest = known->second.condition->GetDictionary();
  return !known->second.left.IsEmpty();
}

GOVEdit::Result GOVChangeRemoveFromOC::Report(const Layers& left) {
  // `left` is empty in this case, so the loop below adds nothing.
  if (fromAll_) Finding(kLeftAllLayers);
  for (const GOOCGroup* layer : left)
    (left.GetCount() > 1 ? SeparateFinding(kLeftLayer) : Finding(kLeftLayer)).Value("LayerName", GOVLayerName(*layer));
  return kChanged;
}

GOVEdit::Result GOVChangeRemoveFromOC::ChangeContentElement(GOContentObject& object) {
  GODocument& document = *GOContextStack::GetCurrentDocument();
  Layers left;
  GAObject rest;
  GOMarkedContentSequence sequence;
  bool changed = false;
  // Objects that are not selected share these properties, so none is changed in place.
  for (const auto& property : object.GetMarkedContent()) {
    if (!Resolve(GOGetMarkedContentPropertyOC(*property, document), rest, left)) {
      sequence.Append(property);
      continue;
    }
    // A condition with nothing left is dropped from the sequence; one with a remainder gets a new
    // property at the same place.
    changed = true;
    if (!rest.IsNull())
      sequence.Append(GSharedObject<GOMarkedContentProperty>(new GOMarkedContentProperty("OC"_name, rest)));
  }
  if (changed) object.SetMarkedContentSequence(sequence);
  if (auto* placed = dynamic_cast<GOXObject*>(&object);
      placed && Resolve(GOGetXObjectResourceOC(*placed->GetXObjectResource(), document), rest, left)) {
    placed->SetOptionalContent(rest);
    changed = true;
  }
  return changed ? Report(left) : kUnchanged;
}

// Handled at the end alone, as ChangeBeginForm does nothing; otherwise a form would be treated
// twice.
GOVEdit::Result GOVChangeRemoveFromOC::ChangeEndForm(GOForm& form) { return ChangeContentElement(form); }

GOVEdit::Result GOVChangeRemoveFromOC::ChangeMark(GOMark& mark) {
  Layers left;
  GAObject rest;
  // A mark without an affected condition of its own can still stand inside marked content that has
  // one.
  if (!Resolve(GOGetMarkOC(mark, *GOContextStack::GetCurrentDocument()), rest, left)) return ChangeContentElement(mark);
  Report(left);
  if (rest.IsNull()) {
    // The mark is not touched after this, so its surrounding content is dealt with in the other
    // branch only.
    mark.GetParent()->DeleteObject(mark);
  } else {
    mark.SetProperties(rest);
    ChangeContentElement(mark);
  }
  return kChanged;
}

GOVEdit::Result GOVChangeRemoveFromOC::ChangeAnnotation(GOAnnotation& annotation) {
  Layers left;
  GAObject rest;
  if (!Resolve(GOGetAnnotationOC(annotation, *GOContextStack::GetCurrentDocument()), rest, left)) return kUnchanged;
  // A null object as the value means the same in PDF as no entry.
  annotation.GetDictionary().Put("OC"_name, rest);
  return Report(left);
}

const GOVRegistration<GOVChangeRemoveFromOC> kRegisterChangeRemoveFromOC;
