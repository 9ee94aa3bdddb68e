#pragma once

#include <map>
#include <string>
#include <vector>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "ReportGenerationLayer/annotated/GrAnnotatedItems.h"

class GODocument;
class GrReportDatabase;

// Gives a document a layer for each finding, which dims all pages but for what the finding is about. One layer at most
// is on; at first it is the one that dims nothing.
class GrHighlightLayers : public GNonCopyable {
 public:
  // Sets the layers of the items.
  GrHighlightLayers(GODocument& report, std::vector<GrAnnotatedItem>& items, const GOColor& color);

  // The objects are looked for in the checked document, which the report is a copy of.
  void AddHighlights(GODocument& source, GrReportDatabase* database);
  const GADict& GetEmptyLayer() const { return emptyLayer_; }

 private:
  GADict AddLayer(const GString& name, bool isOn);
  // Dims the page but for the quads while the layer, or one of a membership dictionary, is on.
  void AddHighlight(GOPage& page, const GTable<GQuad>& quads, const GADict& layer);
  GADict MakeAppearance(const GRect& rect, const GTable<GQuad>& quads, const GRect& page) const;
  // Of all items but those; pages that lack the same ones share it.
  GADict GetOthers(const std::vector<std::size_t>& present);

  GODocument& report_;
  std::vector<GrAnnotatedItem>& items_;
  GOColor color_;
  GADict config_;
  GAArray groups_, radioGroup_;
  GADict emptyLayer_;
  std::map<std::vector<std::size_t>, GADict> others_;
  std::vector<std::pair<GRect, GADict>> plainAppearances_;  // of pages without a hole
};
