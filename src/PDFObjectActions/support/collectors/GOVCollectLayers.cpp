/*
 * Looks up the layers of each annotation and content object in a fresh list, then passes on to the
 * caller's list those whose pointer is new. The set of known layers starts with what that list
 * already holds, so a list filled by an earlier run gets no duplicates.
 */
#include "PDFObjectActions/support/collectors/GOVCollectLayers.h"

#include "PDFObjectLayer/core/GOContextStack.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

GOVCollectLayers::GOVCollectLayers(GOOCGroupList& layers, GExceptionHandler* handler)
    : GOVWatchfulCollector(GOVKinds::kAnnotation | GOVKinds::kAllContents | GOVKinds::kClippingObjects, handler),
      layers_(layers),
      known_(layers.begin(), layers.end()) {}

void GOVCollectLayers::AddLayers(const GOOCGroupList& found) {
  for (GOOCGroupBase* layer : found) {
    if (known_.insert(layer).second) layers_.Append(layer);
  }
}

void GOVCollectLayers::VisitAnnotation(GOAnnotation& annotation) {
  GOOCGroupList found;
  GOCollectAnnotationOC(annotation, found);
  AddLayers(found);
}

void GOVCollectLayers::VisitContentElement(GOContentObject& object) {
  GOOCGroupList found;
  if (GODocument* document = GOContextStack::GetCurrentDocument()) GOCollectObjectOC(*document, object, found);
  AddLayers(found);
}
