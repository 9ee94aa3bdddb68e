/*
 * Layers are gathered while the document is visited and judged at its end, when
 * GOVFindUnusedLayers picks those to report, each in a finding of its own. Marks of optional
 * content are reported at once in CheckMark, without use of the gathered table.
 */
#include "PDFObjectActions/checks/layers/GOVCheckEmptyLayers.h"

#include "PDFObjectActions/support/layers/GOVLayerChoice.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"

GOVCheckEmptyLayers::GOVCheckEmptyLayers()
    : GOVClass({.id = 4823,
                .name = kName,
                .certify = GOVCertify::kPageContent | GOVCertify::kAnnotations,
                .needs = GOVFacts::kLayers | GOVFacts::kDocumentEnd}) {}

void GOVCheckEmptyLayers::CheckMark(GOMark& mark) {
  if (!GOIsOCMarkedSequence(mark)) return;
  // A mark whose condition can't be resolved gives null and is passed over.
  if (GOOCGroupBase* condition = GOGetMarkOC(mark, *GOContextStack::GetCurrentDocument()))
    Finding(kEmptyFragment).Value("LayerName", GOVSortedLayerNames(condition, true));
}

void GOVCheckEmptyLayers::EndVisitDocument(GODocument& document) {
  for (const GOOCGroup* layer : GOVFindUnusedLayers(document, *layers_, GetExceptionHandler()))
    SeparateFinding(kEmptyLayer).Value("LayerName", GOVLayerName(*layer));
}

const GOVRegistration<GOVCheckEmptyLayers> kRegisterCheckEmptyLayers;
