#include "PDFObjectActions/fixes/document/GOVChangeRemoveJavascript.h"

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVOldFixes.h"
#include "PDFObjectLayer/document/GOActionChain.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GOVChangeRemoveJavascript::GOVChangeRemoveJavascript()
    : GOVClass({.id = 3204,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument}) {}  // pages and annotations come to every fix

void GOVChangeRemoveJavascript::ProcessActionEntry(const GADict& container, const GInternedName& key,
                                                   const GADict& action) {
  auto known = rests_->find(action);
  if (known == rests_->end()) {
    // Media that an action names are played without the script, too.
    const auto goes = [](const GADict& each) {
      return GOHasJavascript(each) && !(GAIsName(each.Get("S"_name), "Rendition"_name) && each.Contains("OP"_name));
    };
    known = rests_->emplace(action, GOActionsWithout(action, goes, "JS"_name)).first;
  }
  const GAObject& rest = known->second;
  rest.IsNull() ? container.Remove(key) : container.Put(key, rest);
  removed_ = true;
}

bool GOVChangeRemoveJavascript::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(),
                            [](GOVOldEntry& entry) { GOVPutOldOutcome(entry, kReadout.ToString()); });
}

const GOVRegistration<GOVChangeRemoveJavascript> kRegisterChangeRemoveJavascript;
