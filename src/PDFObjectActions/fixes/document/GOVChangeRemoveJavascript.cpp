/*
 * Does the editing for the script walks that the class starts: an action entry they hand over is
 * either taken out or replaced by what remains of its chain without scripts.
 */
#include "PDFObjectActions/fixes/document/GOVChangeRemoveJavascript.h"

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVOldFixes.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GOVChangeRemoveJavascript::GOVChangeRemoveJavascript()
    : GOVClass({.id = 3204,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument}) {}  // pages and annotations come to every fix

void GOVChangeRemoveJavascript::ProcessActionEntry(const GADict& container, const GInternedName& key,
                                                   const GADict& action) {
  // Media that an action names are played without the script, too.
  const auto goes = [](const GADict& each) {
    // A Rendition action with an OP entry does not go, even when it holds a script; one without OP
    // does.
    return GOHasJavascript(each) && !(GAIsName(each.Get("S"_name), "Rendition"_name) && each.Contains("OP"_name));
  };
  const GAObject rest = GOActionsWithout(action, goes, *rests_, "JS"_name);
  // A null rest means that no action is left, so the key itself goes instead of holding null.
  rest.IsNull() ? container.Remove(key) : container.Put(key, rest);
  removed_ = true;
}

bool GOVChangeRemoveJavascript::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(),
                            [](GOVOldEntry& entry) { GOVPutOldOutcome(entry, kReadout.ToString()); });
}

const GOVRegistration<GOVChangeRemoveJavascript> kRegisterChangeRemoveJavascript;
