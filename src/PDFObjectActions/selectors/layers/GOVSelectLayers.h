/*
 * Declares two selectors that work one after the other: the first selects layers by name, the
 * second takes the selected layers and adds the objects and annotations in them. Both gather what
 * they know about layers during a run and drop it in EndRun. The second can match content only
 * against layers it has already been shown.
 */
#pragma once

#include <unordered_map>

#include "PDFObjectActions/support/GOOCGroupSet.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects layers, not what lies in them, by their names.
class GOVSelectLayersByName final : public GOVClass<GOVSelectLayersByName, GOVDefaultSelect> {
 public:
  explicit GOVSelectLayersByName(const GOOCProperties::NamePattern& pattern = {{}, true});
  void EndRun() override { matching_.Reset(); }
  bool SelectOCGroup(GOOCGroup& layer) override;

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{494218, "Select layers by name"};

  GOOCProperties::NamePattern pattern_;
  // True for a layer whose name matches. The keys are plain pointers that own nothing, so they are
  // not kept beyond the run.
  GOVWork<std::unordered_map<const GOOCGroup*, bool>> matching_;
};

// Selects the layers that are selected, and the objects and annotations that lie in them.
class GOVSelectContentsFromLayer final : public GOVClass<GOVSelectContentsFromLayer, GOVDefaultSelect> {
 public:
  GOVSelectContentsFromLayer()
      : GOVClass({.id = 4818, .name = kName, .certify = GOVCertify::kOptionalContent, .barrier = GOVBarrier::kCloses}) {
  }
  std::int32_t GetSelectionInputs() const override { return 1; }
  void EndRun() override { layers_->Clear(); }
  // Records the layer as well as answering for it.
  bool SelectOCGroup(GOOCGroup& layer) override { return layers_->AddIfSelected(layer); }
  bool SelectContentElement(GOContentObject& object) override { return layers_->MatchesGoverningMembership(object); }
  bool SelectAnnotation(GOAnnotation& annotation) override { return layers_->MatchesOwnMembership(annotation); }
  bool SelectClippingGroup(GOClippingGroup&) override { return false; }

 private:
  static inline const GText kName{494219, "Select objects in selected layers"};

  GOVWork<GOOCGroupSet> layers_;
};
