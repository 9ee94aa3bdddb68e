/*
 * Resets halftone phases in two passes: element by element during the visit, then in the state
 * dictionaries once the document ends. It also rewrites old report records to the present text.
 */
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveHTP.h"

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/state/GOVStateDictionaries.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GAContainers.h"

GOVEdit::Result GOVChangeRemoveHTP::ChangeElement(GOElement& element) {
  // A default-constructed phase stands for "none set", so such elements are not counted.
  if (element.GetHalftonePhase() == GOHalftonePhase()) return kUnchanged;
  element.SetHalftonePhase({});
  return Changed();
}

GOVEdit::Result GOVChangeRemoveHTP::ChangeEndVisitDocument(GODocument& document) {
  return Changed(GOVWalkAllStateDictionaries(document, [](const GADict& state) {
    // The result tells the walk whether this dictionary was altered, so one without the entry must
    // return false.
    if (!state.Contains("HTP"_name)) return false;
    state.Remove("HTP"_name);
    return true;
  }));
}

bool GOVChangeRemoveHTP::InterpretRecord(GrReportDataV1& data) {
  // Only warnings are turned into fixed entries; the others keep their kind, and both get the same
  // text.
  return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    (entry.IsWarning() ? entry.AsFixed() : entry).PutAtObject(kReadout.ToString());
  });
}

const GOVRegistration<GOVChangeRemoveHTP> kRegisterChangeRemoveHTP;
