#pragma once

#include <optional>
#include <unordered_map>

#include "PDFObjectLayer/layers/GOOCGroup.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"
#include "pdf-core/objects/GAObject.h"

// Takes objects and annotations out of all layers, or out of those that are selected one level below the top of the
// selection stack.
class GOVChangeRemoveFromOC final : public GOVClass<GOVChangeRemoveFromOC, GOVDefaultChange> {
 public:
  // With `needsLayerToKeep` it does nothing where every layer would go: it clears the way to others.
  explicit GOVChangeRemoveFromOC(bool fromAll = false, bool needsLayerToKeep = false);
  // What depends on other layers, too, stays for these to decide. Or it looks as it does by default, or shows as far as
  // the layers that it leaves are concerned.
  enum Purpose : std::int32_t { kLeave, kKeepLooks, kShow };
  void SetPurpose(Purpose purpose) { purpose_ = purpose; }
  GString GetDescription() const override;
  void EndRun() override { work_.Reset(); }
  void VisitOCGroup(GOOCGroup& layer) override;
  Result ChangeContentElement(GOContentObject& object) override;
  Result ChangeClippingGroup(GOClippingGroup&) override { return kUnchanged; }
  Result ChangeBeginForm(GOForm&) override { return kUnchanged; }
  Result ChangeEndForm(GOForm& form) override;
  Result ChangeMark(GOMark& mark) override;
  Result ChangeAnnotation(GOAnnotation& annotation) override;

 private:
  using Layers = GTable<GOOCGroup*>;
  // What is left of a condition, perhaps nothing, and the layers that went.
  struct Remainder {
    GOOCGroupBase* condition = nullptr;
    Layers left;
  };
  struct Work {
    std::unordered_map<const GOOCGroup*, std::size_t> targets;  // with their order
    bool keepsLayer = false;
    std::unordered_map<const GOOCGroupBase*, Remainder> remainders;
    std::optional<GOOCGroupStateMap> states;
  };

  void Fields(GOVFields& f) override;
  // False when it stays; else `rest` is what takes its place, or the null object, and `left` has grown.
  bool Resolve(GOOCGroupBase* condition, GAObject& rest, Layers& left);
  Result Report(const Layers& left);

  bool fromAll_, needsLayerToKeep_;
  Purpose purpose_ = kLeave;
  GOVWork<Work> work_;
};
