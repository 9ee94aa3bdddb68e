/*
 * Holds the table of layers that ties the callbacks together: CheckOCGroup fills it,
 * EndVisitDocument reads it and EndRun empties it.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports layers that no page uses, and optional content that encloses nothing.
class GOVCheckEmptyLayers final : public GOVClass<GOVCheckEmptyLayers, GOVDefaultCheck> {
 public:
  GOVCheckEmptyLayers();
  void EndRun() override { layers_.Reset(); }
  void CheckOCGroup(GOOCGroup& layer) override { layers_->Append(&layer); }
  void CheckMark(GOMark& mark) override;
  void EndVisitDocument(GODocument& document) override;

 private:
  static inline const GText kName{474490, "Check for empty layers"};
  static inline const GText kEmptyFragment{4311391,
                                           "Found empty fragment of layer(s) %LayerName% (empty marked content)"};
  static inline const GText kEmptyLayer{4311390, "Layer %LayerName% is empty"};

  // Holds plain pointers to the visited layers, so it must not carry entries over from one run to
  // the next.
  GOVWork<GTable<GOOCGroup*>> layers_;
};
