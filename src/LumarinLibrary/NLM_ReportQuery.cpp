/*
 * Reads a report out to the host: totals, items by kind and index, and single objects. Beginning a
 * readout names the report and, if wanted, a PDF; items and objects are then fetched through the
 * manager's reading until the readout is ended. The totals use a query of their own. What an older
 * block can't express is folded into warnings, by two flags that all reports share, so the results
 * depend on which call came last.
 */
#include "BasicFrameworkCoreLayer/text/GXMLText.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLDocumentManager.h"
#include "LumarinLibrary/GVLRangeBlocks.h"
#include "LumarinLibrary/NLM_Frame.h"
#include "ReportGenerationLayer/generator/GrReportGenerator.h"

namespace {

// Hosts that use older blocks know fewer kinds of items, and get the others as warnings. The last block tells, for all
// reports: for sign-offs that of the last readout's begin.
bool foldsNonCriticalFailures = false;
bool foldsSignOffs = false;

// The switch has no default, so a compiler can point out a kind that was forgotten. Warnings, and
// values outside the enumeration, reach the last line.
NLM_ItemKind GetHostKind(GrItemKind kind) {
  switch (kind) {
    case GrItemKind::kError:
      return NLM_ITEM_ERROR;
    case GrItemKind::kFix:
      return NLM_ITEM_FIX;
    case GrItemKind::kFailure:
      return NLM_ITEM_FAILURE;
    case GrItemKind::kSignOff:
      return foldsSignOffs ? NLM_ITEM_WARNING : NLM_ITEM_SIGN_OFF;
    case GrItemKind::kNonCriticalFailure:
      return foldsNonCriticalFailures ? NLM_ITEM_WARNING : NLM_ITEM_NON_CRITICAL_FAILURE;
    case GrItemKind::kWarning:
      break;
  }
  return NLM_ITEM_WARNING;
}

// Makes one list of warnings out of several kinds: folded non-critical failures first, then folded
// sign-offs, then real warnings. With two, one and three of them and both kinds folded, index 1 is
// the second non-critical failure, index 2 the sign-off, and index 4 becomes 2, then 1, the second
// real warning.
GPrErrorWarningFixInfoSummary GetFoldedItem(GPrReportQuery& query, GrItemKind kind, std::int32_t index) {
  // A negative index would be below any count and land in a folded kind, so it goes to the query
  // unchanged.
  if (kind != GrItemKind::kWarning || index < 0) return query.GetItem(kind, index);
  for (const GrItemKind other : {GrItemKind::kNonCriticalFailure, GrItemKind::kSignOff}) {
    // Asks the function that also names the kind for the host, so that list and names can't
    // disagree.
    if (GetHostKind(other) != NLM_ITEM_WARNING) continue;
    if (index < query.GetCount(other)) return query.GetItem(other, index);
    index -= query.GetCount(other);
  }
  return query.GetItem(kind, index);
}

GVLDocumentManager::Reading GetReading(const NLM_ReportHandle* report) {
  return GVLGetDocumentManager()->ReadReport(GLCGetDocHandleKey(report));
}

std::int32_t GetItemOfKind(GrItemKind kind, const NLM_ItemBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    NLM_Item* const item = block->item;
    const std::int32_t version =
        GLCCheckBlockSize(item, {offsetof(NLM_Item, reserved), offsetof(NLM_Item, signOff), sizeof *item});
    // Has to be set before the item is looked up, because both the folding and the kind depend on
    // it.
    foldsNonCriticalFailures = version == 1;
    // The reading is a temporary that ends with this statement, so its query must not be kept. The
    // summary is a value and outlasts it.
    const GPrErrorWarningFixInfoSummary summary =
        GetFoldedItem(GetReading(block->report).GetQuery(), kind, block->index);
    // May differ from the kind that was asked for: a sign-off fetched while sign-offs are folded
    // is called a warning.
    item->kind = GetHostKind(summary.kind);
    item->actionID = summary.actionID;
    GLCStringToBlock(GMakeWhole(summary.text), item->encoding, item->text);
    item->instanceCount = summary.instanceCount;
    item->objectCount = summary.objectCount;
    if (version < 3) return;
    // Goes by the real kind, so it marks a sign-off even if that was folded, and also an error
    // that may be signed off.
    item->signOff =
        summary.kind == GrItemKind::kSignOff || (summary.kind == GrItemKind::kError && summary.allowSignOff);
  });
}

}  // namespace

std::int32_t NLM_GetReportStatsForReport(NLM_ReportStatsBlock* block) {
  return NLM_Call([=] {
    using Block = NLM_ReportStatsBlock;
    const std::int32_t version =
        GLCCheckBlockSize(block, {offsetof(Block, nonCriticalFailures), offsetof(Block, signOffs), sizeof(Block)});
    foldsNonCriticalFailures = version == 1;
    const GSharedObject<GVLDocumentReport> report =
        GVLGetDocumentManager()->AcquireReport(GLCGetDocHandleKey(block->report));
    // Belongs to this call alone and is gone at its end, so a readout in progress isn't used here.
    const std::unique_ptr<GPrReportQuery> query = report->CreateQuery(nullptr);
    const std::int32_t nonCriticalFailures = query->GetCount(GrItemKind::kNonCriticalFailure);
    const std::int32_t signOffs = query->GetCount(GrItemKind::kSignOff);
    block->errors = query->GetCount(GrItemKind::kError);
    // What the block has no field for is added here, so no item is lost. With three warnings, two
    // non-critical failures and one sign-off, version 1 gets 6, version 2 gets 4 and version 3
    // gets 3.
    block->warnings =
        query->GetCount(GrItemKind::kWarning) + (version < 2 ? nonCriticalFailures : 0) + (version < 3 ? signOffs : 0);
    block->fixes = query->GetCount(GrItemKind::kFix);
    block->failures = query->GetCount(GrItemKind::kFailure);
    if (version > 1) block->nonCriticalFailures = nonCriticalFailures;
    if (version > 2) block->signOffs = signOffs;
  });
}

std::int32_t NLM_BeginGetErrorsWarningsAndFixesFromReport(const NLM_BeginReadoutBlock* block) {
  return NLM_Call([=] {
    using Block = NLM_BeginReadoutBlock;
    const std::int32_t version =
        GLCCheckBlockSize(block, {offsetof(Block, reserved1), offsetof(Block, reserved2), sizeof(Block)});
    foldsNonCriticalFailures = version == 1;
    // Set nowhere else, so the choice holds for later items and objects, whatever the version of
    // their blocks.
    foldsSignOffs = version < 3;
    const std::uint32_t key = GLCGetDocHandleKey(block->report);
    // Key 0 stands for a readout without a PDF.
    GVLGetDocumentManager()->BeginReportQuery(key, block->pdf ? GLCGetDocHandleKey(block->pdf) : 0);
  });
}

std::int32_t NLM_EndGetErrorsWarningsAndFixes(const NLM_ReportHandle* report) {
  return NLM_Call([=] { GVLGetDocumentManager()->EndReportQuery(GLCGetDocHandleKey(report)); });
}

// These functions differ only in the kind. Just the warnings are searched across kinds; for the
// others the index counts within the one kind, even while it is folded.
std::int32_t NLM_GetError(const NLM_ItemBlock* block) { return GetItemOfKind(GrItemKind::kError, block); }
std::int32_t NLM_GetWarning(const NLM_ItemBlock* block) { return GetItemOfKind(GrItemKind::kWarning, block); }
std::int32_t NLM_GetFix(const NLM_ItemBlock* block) { return GetItemOfKind(GrItemKind::kFix, block); }
std::int32_t NLM_GetFailure(const NLM_ItemBlock* block) { return GetItemOfKind(GrItemKind::kFailure, block); }
std::int32_t NLM_GetSignOff(const NLM_ItemBlock* block) { return GetItemOfKind(GrItemKind::kSignOff, block); }
std::int32_t NLM_GetNonCriticalFailure(const NLM_ItemBlock* block) {
  return GetItemOfKind(GrItemKind::kNonCriticalFailure, block);
}

std::int32_t NLM_GetObject(const NLM_ObjectBlock* block) {
  return NLM_Call([=] {
    constexpr std::size_t kUnusedInVersion1 = 12;
    // The sizes are listed by version, not by length: version 1 was 12 bytes longer than the block
    // is now.
    foldsNonCriticalFailures = GLCCheckBlockSize(block, {sizeof *block + kUnusedInVersion1, sizeof *block}) == 1;
    // The index goes to the query as it is, since objects aren't listed by kind.
    const GPrErrorWarningFixInfo info = GetReading(block->report).GetQuery().GetObject(block->index);
    NLM_Object* const object = block->object;
    if (!object) GLCThrow(NLM_E_ARGUMENT);
    object->kind = GetHostKind(info.kind);
    object->actionID = info.actionID;
    object->page = info.pageIndex;
    GLCStringToBlock(GMakeWhole(info.text), object->encoding, object->text);
    GVLRectToBlock(info.box, object->box);
  });
}
