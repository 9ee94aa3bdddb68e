#pragma once

#include <unordered_set>

#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "VisitorFrameworkLayer/base/GOVWork.h"

class GExceptionHandler;
class GODocument;
class GOVFields;

// Empty for a layer that has none.
GString GOVLayerName(const GOOCGroup& layer);
// Those of its layers, ascending; none for null.
GTable<GString> GOVSortedLayerNames(GOOCGroupBase* condition, bool distinct);
// The layers that its order lists, breadth first and each once.
GTable<GOOCGroup*> GOVListedLayers(GOOCConfigDict& config);

// The fields of a name pattern under four tags in a row, and one more for the regular expression. The stored flag is
// the opposite of the parameter "MatchCase".
void GOVDeclareLayerPattern(GOVFields& f, GOOCProperties::NamePattern& pattern, const char* invertKey,
                            std::int32_t firstTag, std::int32_t expressionTag, std::int32_t expressionSince);

// The layers on which a visitor works: all or those with a name, and of these on request only the selected ones.
class GOVLayerChoice {
 public:
  struct Tags {
    std::int32_t pattern, all, expression, onlySelected;
  };

  GOVLayerChoice(bool ignoreCase, bool onlySelected) : onlySelected_(onlySelected) { pattern_.ignoreCase = ignoreCase; }
  void Fields(GOVFields& f, const char* invertKey, const Tags& tags);
  // The one of three descriptions that fits.
  template <class Text>
  const Text& Pick(const Text& selected, const Text& all, const Text& named) const {
    return onlySelected_ ? selected : all_ ? all : named;
  }

  void NoteSelected(const GOOCGroup& layer) { selected_->insert(&layer); }
  void EndRun() { selected_.Reset(); }
  // In the order of the document; the first leaves the selection aside.
  GTable<GOOCGroup*> GetCandidates(GODocument& document) const;
  GTable<GOOCGroup*> GetLayers(GODocument& document) const;

 private:
  GOOCProperties::NamePattern pattern_;
  bool all_ = true;
  bool onlySelected_;
  GOVWork<std::unordered_set<const GOOCGroup*>> selected_;
};

// Those of the layers that no page uses; none when a page can't be read wholly. Failures go to the handler.
GTable<GOOCGroup*> GOVFindUnusedLayers(GODocument& document, const GTable<GOOCGroup*>& layers,
                                       GExceptionHandler& handler);
