#include "PDFObjectActions/removals/layers/GOVRemoveEmptyLayers.h"

#include <algorithm>

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVRemoveEmptyLayers::GOVRemoveEmptyLayers(bool onlySelected)
    : GOVClass({.id = 4793,
                .name = kName,
                .certify = GOVCertify::kOptionalContent | GOVCertify::kPageContent | GOVCertify::kAnnotations,
                .needs = GOVFacts::kLayers,
                .changes = GOVFacts::kLayers}),
      choice_(false, onlySelected) {
  Ready();
}

void GOVRemoveEmptyLayers::VisitMark(GOMark& mark) {
  if (!GOIsOCMarkedSequence(mark)) return;
  GODocument& document = *GOContextStack::GetCurrentDocument();
  GOOCGroupList conditions;
  GOCollectEffectiveOC(mark, conditions);
  const GTable<GOOCGroup*> candidates = choice_.GetCandidates(document);
  if (std::none_of(candidates.begin(), candidates.end(),
                   [&](const GOOCGroup* layer) { return conditions.RefersToGroup(*layer); }))
    return;
  SeparateFinding(kRemovedMark).Value("LayerName", GOVSortedLayerNames(GOGetMarkOC(mark, document), false));
  mark.GetParent()->DeleteObject(mark);
  GOVChangeLogger::GetCurrent().LogChange(*this);
}

void GOVRemoveEmptyLayers::EndVisitDocument(GODocument& document) {
  for (GOOCGroup* layer : GOVFindUnusedLayers(document, choice_.GetLayers(document), GetExceptionHandler())) {
    SeparateFinding(kRemovedLayer).Value("LayerName", GOVLayerName(*layer));
    document.GetOCProperties()->RemoveGroup(*layer);
    GOVChangeLogger::GetCurrent().LogChange(*this);
  }
}

const GOVRegistration<GOVRemoveEmptyLayers> kRegisterRemoveEmptyLayers;
