#pragma once

#include <cstdint>
#include <optional>
#include <unordered_set>

#include "PDFObjectActions/support/layers/GOVLayerChoice.h"
#include "VisitorFrameworkLayer/kinds/GOVRemove.h"

// Removes optional content that encloses nothing, whatever is selected, and at the end the layers that no page uses.
class GOVRemoveEmptyLayers final : public GOVClass<GOVRemoveEmptyLayers, GOVDefaultRemoveBase> {
 public:
  explicit GOVRemoveEmptyLayers(bool onlySelected = true);
  GString GetDescription() const override { return choice_.Pick(kName, kOfAll, kOfNamed).ToString(); }
  void EndRun() override {
    choice_.EndRun();
    candidates_.Reset();
  }
  Result RemoveOCGroup(GOOCGroup& layer) override {
    choice_.NoteSelected(layer);
    return kUnchanged;
  }
  void VisitMark(GOMark& mark) override;
  void EndVisitDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override {
    choice_.Fields(f, "Not", {.pattern = 2, .all = 1, .expression = 6, .onlySelected = 7});
  }

  static inline const GText kName{451340, "Remove empty layers"};
  static inline const GText kOfAll{451341, "Remove all empty layers"};
  static inline const GText kOfNamed{451342, "Remove empty layers with name"};
  static inline const GText kRemovedLayer{4311061, "Removed empty layer %LayerName%"};
  static inline const GText kRemovedMark{4311062, "Removed empty part of layer(s) %LayerName% (empty marked content)"};

  // The candidates, until a PDF object changes: matching all names takes long, and there may be thousands of marks.
  struct Candidates {
    std::optional<std::uint64_t> changes;
    std::unordered_set<const GOOCGroup*> layers;
  };
  bool IsCandidate(const GOOCGroup& layer, GODocument& document);

  GOVLayerChoice choice_;
  GOVWork<Candidates> candidates_;
};
