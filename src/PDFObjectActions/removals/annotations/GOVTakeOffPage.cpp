/*
 * Takes a set of annotations off a page in both places that list them, the page's dictionary and
 * its loaded objects, and then takes the widgets among them out of the form. The result tells
 * callers whether there were any widgets, which is their cue to look for an empty form later.
 */
#include "PDFObjectActions/removals/annotations/GOVTakeOffPage.h"

#include <utility>

#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/objects/GARemoveElements.h"
#include "pdf-core/objects/GATakeOwnArray.h"

void GOVCheckMayTakeOff(GOPage& page, const GOAnnotation& annotation) {
  constexpr std::uint32_t kNotes = GOAnnotation::kText | GOAnnotation::kPopup;
  // A popup needs only the right to annotate, a widget the right to modify.
  page.GetDocument().CheckPermission((annotation.GetKind() & kNotes) != 0 ? kGOMayAnnotate : kGOMayModify);
}

void GOVTakeOffPage(GOPage& page, const std::unordered_set<GAObject>& annotations) {
  if (annotations.empty()) return;
  const GADict& dict = page.GetGAObject();
  const GAArray present = GATakeOwnArray(dict, "Annots"_name);
  GARemoveElements(present, annotations);
  // An array with nothing left in it isn't kept in the page.
  if (present.GetCount() == 0) dict.Remove("Annots"_name);
  GTable<GSharedObject<GOAnnotation>> left;
  // The loaded list must match the dictionary, or later visitors would still meet the removed
  // annotations.
  for (const GSharedObject<GOAnnotation>& annotation : page.GetAnnotations()) {
    if (!annotations.contains(annotation->GetDictionary())) left.Append(annotation);
  }
  page.GetAnnotations() = std::move(left);
}

bool GOVRemoveFromPage(GOPage& page, const std::unordered_set<GAObject>& annotations) {
  GOVTakeOffPage(page, annotations);
  std::unordered_set<GAObject> fields;
  for (const GAObject& annotation : annotations) {
    if (GOAnnotation::GetKind(GADict::FromObject(annotation)) == GOAnnotation::kWidget) fields.insert(annotation);
  }
  if (fields.empty()) return false;
  GOVTakeOutOfForm(page.GetDocument().GetGADocRef(), std::move(fields));
  return true;
}
