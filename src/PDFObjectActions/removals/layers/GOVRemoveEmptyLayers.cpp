/*
 * Works in two stages that share choice_, which also learns of selected layers through
 * RemoveOCGroup. While contents are walked, VisitMark deletes optional content marks that depend
 * on a candidate layer. At the end of the document, EndVisitDocument looks for layers without any
 * use and takes them out of the document's layer properties, so the marks deleted before no longer
 * count as a use.
 */
#include "PDFObjectActions/removals/layers/GOVRemoveEmptyLayers.h"

#include <algorithm>

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GAChangeCount.h"

GOVRemoveEmptyLayers::GOVRemoveEmptyLayers(bool onlySelected)
    : GOVClass({.id = 4793,
                .name = kName,
                .certify = GOVCertify::kOptionalContent | GOVCertify::kPageContent | GOVCertify::kAnnotations,
                .needs = GOVFacts::kLayers,
                .changes = GOVFacts::kLayers}),
      choice_(false, onlySelected) {
  Ready();
}

bool GOVRemoveEmptyLayers::IsCandidate(const GOOCGroup& layer, GODocument& document) {
  // Before the first build `changes` is an empty optional, which equals no number, so the first
  // call fills the set.
  if (candidates_->changes != GAChangeCount::Get()) {
    const GTable<GOOCGroup*> layers = choice_.GetCandidates(document);
    *candidates_ = {GAChangeCount::Get(), {layers.begin(), layers.end()}};
  }
  return candidates_->layers.contains(&layer);
}

void GOVRemoveEmptyLayers::VisitMark(GOMark& mark) {
  if (!GOIsOCMarkedSequence(mark)) return;
  GODocument& document = *GOContextStack::GetCurrentDocument();
  GOOCGroupList conditions;
  GOCollectEffectiveOC(mark, conditions);
  GTable<GOOCGroup*> layers;
  for (GOOCGroupBase* condition : conditions) condition->CollectGroups(layers);
  // One candidate is enough: with layers A and B of which only B is a candidate, the mark goes.
  // Without any layers none_of is true and the mark stays.
  if (std::none_of(layers.begin(), layers.end(), [&](const GOOCGroup* layer) { return IsCandidate(*layer, document); }))
    return;
  // The layer names are read from the mark, so this must come before its deletion.
  SeparateFinding(kRemovedMark).Value("LayerName", GOVSortedLayerNames(GOGetMarkOC(mark, document), false));
  mark.GetParent()->DeleteObject(mark);
  GOVChangeLogger::GetCurrent().LogChange(*this);
}

void GOVRemoveEmptyLayers::EndVisitDocument(GODocument& document) {
  const GTable<GOOCGroup*> unused = GOVFindUnusedLayers(document, choice_.GetLayers(document), GetExceptionHandler());
  if (unused.IsEmpty()) return;
  document.GetOCProperties()->RemoveGroups(unused);
  for (const GOOCGroup* layer : unused) {
    SeparateFinding(kRemovedLayer).Value("LayerName", GOVLayerName(*layer));
    GOVChangeLogger::GetCurrent().LogChange(*this);
  }
}

const GOVRegistration<GOVRemoveEmptyLayers> kRegisterRemoveEmptyLayers;
