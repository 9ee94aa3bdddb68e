/*
 * Finds a document's layers by name, by selection, by their listing in a configuration or by lack
 * of use, and declares the fields that control the choice. GetLayers narrows what GetCandidates
 * returns to the selected layers, if that is asked for. GOVFindUnusedLayers visits the pages,
 * gathers the layers they use and returns the given ones that are not among them.
 */
#include "PDFObjectActions/support/layers/GOVLayerChoice.h"

#include <algorithm>

#include "PDFObjectActions/support/collectors/GOVCollectLayers.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"
#include "VisitorFrameworkLayer/runner/GOVSteps.h"

GString GOVLayerName(const GOOCGroup& layer) {
  // The type is checked first, so a name that is missing or not a string gives an empty one.
  return layer.GetDictionary().Get("Name"_name).Is(kGAString) ? layer.GetName() : GString();
}

GTable<GString> GOVSortedLayerNames(GOOCGroupBase* condition, bool distinct) {
  GTable<GOOCGroup*> layers;
  if (condition) condition->CollectGroups(layers);
  GTable<GString> names;
  for (const GOOCGroup* layer : layers) {
    // Layers without a name add an empty string. B, A, A gives A, A, B, or A, B if distinct.
    if (const GString name = GOVLayerName(*layer); !distinct || !names.Contains(name)) names.Append(name);
  }
  std::sort(names.begin(), names.end());
  return names;
}

GTable<GOOCGroup*> GOVListedLayers(GOOCConfigDict& config) {
  GTable<GOOCGroup*> layers;
  std::unordered_set<const GOOCGroup*> seen;
  for (GOOCOrderIterator nodes(config.GetOrder()); nodes.Next();) {
    // Nodes without a layer are passed over. A layer listed twice keeps its first place.
    if (nodes.Get().group && seen.insert(nodes.Get().group).second) layers.Append(nodes.Get().group);
  }
  return layers;
}

void GOVDeclareLayerPattern(GOVFields& f, GOOCProperties::NamePattern& pattern, const char* invertKey,
                            std::int32_t firstTag, std::int32_t expressionTag, std::int32_t expressionSince) {
  f("LayerName", firstTag, pattern.text);
  bool matchCase = !pattern.ignoreCase;
  f("MatchCase", matchCase);
  // Put back before the stored field is handled, so that both fields work on the same setting, one
  // as its opposite.
  pattern.ignoreCase = !matchCase;
  f(firstTag + 1, pattern.ignoreCase);
  f("SubString", firstTag + 2, pattern.substring);
  f(invertKey, firstTag + 3, pattern.invert);
  f("RegularExpression", expressionTag, pattern.regularExpression, expressionSince, false);
}

void GOVLayerChoice::Fields(GOVFields& f, const char* invertKey, const Tags& tags) {
  GOVDeclareLayerPattern(f, pattern_, invertKey, tags.pattern, tags.expression, 2);
  // The parameter is again the opposite of the stored flag, and is put back before the tag is
  // handled.
  bool restricted = !all_;
  f("RestrictToName", restricted);
  all_ = !restricted;
  f(tags.all, all_);
  f("OnlySelectedLayers", tags.onlySelected, onlySelected_, 3, false);
}

GTable<GOOCGroup*> GOVLayerChoice::GetCandidates(GODocument& document) const {
  GOOCProperties* const properties = document.GetOCProperties();
  if (!properties) return {};
  return all_ ? properties->GetGroups() : properties->FindGroupsByName(pattern_);
}

GTable<GOOCGroup*> GOVLayerChoice::GetLayers(GODocument& document) const {
  GTable<GOOCGroup*> layers;
  for (GOOCGroup* layer : GetCandidates(document)) {
    if (!onlySelected_ || selected_->contains(layer)) layers.Append(layer);
  }
  return layers;
}

GTable<GOOCGroup*> GOVFindUnusedLayers(GODocument& document, const GTable<GOOCGroup*>& layers,
                                       GExceptionHandler& handler) {
  GTable<GOOCGroup*> unused;
  // Spares a walk over all pages that could not find anything.
  if (layers.IsEmpty()) return unused;
  GOOCGroupList used;
  GOVCollectLayers collector(used, &handler);
  // The pages as they are now: later actions of the run may have added some, and removed others.
  const GOPageIndexMapBase* const map = document.GetPageIndexMap();
  document.SetPageIndexMap(nullptr);
  GOVThenAlways(
      [&] {
        for (std::int32_t i = 0; i < document.GetPageCount(); ++i) document.GetPage(i)->Accept(collector);
      },
      [&] { document.SetPageIndexMap(map); });
  // After a failure the list of used layers may have gaps, and a layer in use would pass for
  // unused.
  if (collector.HasFailed()) return unused;
  std::unordered_set<const GOOCGroup*> seen;
  for (GOOCGroupBase* condition : used) {
    GTable<GOOCGroup*> members;
    // A condition may name several layers; each of them counts as used, whatever the condition
    // makes of it.
    condition->CollectGroups(members);
    seen.insert(members.begin(), members.end());
  }
  for (GOOCGroup* layer : layers) {
    // The same set holds the used layers and those already added. With A used, the layers A, B, B,
    // C give B, C.
    if (seen.insert(layer).second) unused.Append(layer);
  }
  return unused;
}
