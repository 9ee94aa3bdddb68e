/*
 * Runs one remover with the chosen action types over what it reaches from the catalog, in a single
 * ChangeDocument call. When the remover has counted something, the document's script list is
 * dropped too if no script is left in it. GetUsualTypes and GetAllTypes supply ready-made lists of
 * types; InterpretRecord works on report records instead of the document.
 */
#include "PDFObjectActions/fixes/document/GOVChangeRemoveActions.h"

#include <set>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVOldFixes.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectToolsLayer/content/GOJavascriptProcessor.h"

namespace {

// Some validators refuse PDF/A for the list of scripts alone.
void RemoveEmptyScriptList(const GADict& root) {
  const GAObject names = root.Get("Names"_name);
  if (!names.Is(kGADict)) return;
  const GADict lists = GADict::FromObject(names);
  // Must run after the remover: a list that still holds a script stays, for instance when
  // JavaScript was not among the chosen types.
  if (lists.Contains("JavaScript"_name) && !GOHoldsJavascript(lists.Get("JavaScript"_name)))
    lists.Remove("JavaScript"_name);
}

}  // namespace

GOVChangeRemoveActions::GOVChangeRemoveActions(const GTable<std::int32_t>& types)
    : GOVClass({.id = 3212,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .permissions = kGOMayAnnotate,
                // Links are selected by their actions, and fields are drawn by their scripts.
                .needs = GOVFacts::kOthers}),
      types_(types) {
  Ready();
}

const GTable<std::int32_t>& GOVChangeRemoveActions::GetUsualTypes() {
  static const GTable<std::int32_t> types = [] {
    GTable<std::int32_t> usual;
    // Takes in both ends and each value between them, so the order of the enum decides what counts
    // as usual.
    for (std::int32_t type = kGActionGoTo; type <= kGActionJavaScript; ++type) usual.Append(type);
    usual.Append(kGActionSetOCGState);
    return usual;
  }();
  return types;
}

GTable<std::int32_t> GOVChangeRemoveActions::GetAllTypes() {
  GTable<std::int32_t> types;
  for (std::int32_t type = kGActionUnknown; type < kGActionTypeCount; ++type) types.Append(type);
  return types;
}

GOVChange::Result GOVChangeRemoveActions::ChangeDocument(GODocument& document) {
  const GProgressScope progress(0);
  GAVRemoveActions remover(std::set<std::int32_t>(types_.begin(), types_.end()), others_);
  GAVTraverseDeep(remover, document.GetGADocRef().GetRoot());
  // Without a removal the script list is not looked at either, so the document stays untouched.
  if (remover.GetCount() == 0) return kUnchanged;
  RemoveEmptyScriptList(document.GetGADocRef().GetRoot());
  return Changed();
}

bool GOVChangeRemoveActions::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(),
                            [](GOVOldEntry& entry) { GOVPutOldOutcome(entry, kReadout.ToString()); });
}

const GOVRegistration<GOVChangeRemoveActions> kRegisterChangeRemoveActions;
