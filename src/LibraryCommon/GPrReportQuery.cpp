/*
 * Gives the items of a report by kind and number, and the objects of the item asked for last. The
 * constructor runs the statistics generator once, which sorts the items into lists; GetItem then
 * picks the current item from them, and GetObject and GetAllObjects work on it. A locator, made
 * only when there are a document and a linked database, adds the boxes of objects.
 */
#include "LibraryCommon/GPrReportQuery.h"

#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrReportStats.h"
#include "LumarinLibrary/include/NLM.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "ReportDatabaseLayer/values/GrValueSupport.h"
#include "ReportGenerationLayer/generator/GrReportObjectLocator.h"

void GPrReportQuery::ThrowNoSuchItem(GrItemKind kind) {
  // Indexed by the value of the kind, so the order must be that of GrItemKind, and a new kind
  // needs its code here.
  constexpr std::int32_t kCodesByKind[] = {NLM_E_NO_SUCH_ERROR,   NLM_E_NO_SUCH_WARNING,
                                           NLM_E_NO_SUCH_FIX,     NLM_E_NO_SUCH_SIGN_OFF,
                                           NLM_E_NO_SUCH_FAILURE, NLM_E_NO_SUCH_NON_CRITICAL_FAILURE};
  throw GLCException(kCodesByKind[static_cast<std::size_t>(kind)]);
}

GPrReportV2Query::GPrReportV2Query(std::shared_ptr<GrReportDatabaseSet> databases, GODocument* document)
    : databases_(std::move(databases)), generator_(std::make_unique<GPrReportStatsGenerator>(*databases_)) {
  // Has to come before the locator, which is given the list of items that this makes.
  generator_->Generate();
  GrReportDatabase* database = databases_->GetLinkedDatabase(false);
  if (document && database) {
    locator_ = std::make_unique<GrReportObjectLocator>(*document, *database, generator_->GetItems());
  }
}

GPrReportV2Query::~GPrReportV2Query() = default;

std::int32_t GPrReportV2Query::GetCount(GrItemKind kind) const { return generator_->GetCount(kind); }

GPrErrorWarningFixInfoSummary GPrReportV2Query::GetItem(GrItemKind kind, std::int32_t index) {
  current_ = generator_->GetItem(kind, index);
  // Reset before the check, so that after a failed call neither an item nor a place is left from
  // the one before.
  place_.reset();
  if (!current_) ThrowNoSuchItem(kind);
  place_ = {kind, index};
  GPrErrorWarningFixInfoSummary summary;
  summary.kind = kind;
  summary.allowSignOff = current_->GetAllowSignOff() == GrAllowSignOff::kYes;
  summary.actionID = current_->GetActionID();
  // The text recorded for a sign-off goes before the item's own.
  if (!GrValueSupport::GetString(*current_, 0, "SignOffErrorString"_name, summary.text)) {
    summary.text = current_->GetText();
  }
  GrValueSupport::GetString(*current_, 0, "SignOffReason"_name, summary.signOffReason);
  // Needed only for the call: the pages are not passed on, just the count.
  GRangeSet pages;
  current_->GetInstances(pages, summary.instanceCount);
  summary.objectCount = current_->GetInstanceCount();
  return summary;
}

const GrReportItem& GPrReportV2Query::GetCurrentItem() const {
  if (!current_) throw GDCException(NLM_E_NO_SUCH_OBJECT);
  return *current_;
}

GPrErrorWarningFixInfo GPrReportV2Query::GetObject(std::int32_t index) {
  const GrReportItem& item = GetCurrentItem();
  if (index < 0 || index >= item.GetInstanceCount()) throw GDCException(NLM_E_ARGUMENT);
  GPrErrorWarningFixInfo info;
  info.kind = place_->kind;
  info.actionID = item.GetActionID();
  info.text = item.GetText();
  info.pageIndex = item.GetInstancePageIndex(index);
  const GrObjectID& subject = item.GetInstanceObjectID(index).GetSubject();
  const GrContentObjectID* content = subject.As<GrContentObjectID>();
  // Only content objects and annotations can be located. For others, or without a locator, the box
  // stays zero and the number 0.
  if (!locator_ || !(content || subject.As<GrAnnotationID>())) return info;
  if (content) info.objectNumber = content->GetPosition();
  info.box = locator_->GetObjectBox(info.pageIndex, subject).value_or(GRect());
  return info;
}

std::vector<GPrErrorWarningFixInfo> GPrReportV2Query::GetAllObjects() {
  std::vector<GPrErrorWarningFixInfo> objects;
  // GetCurrentItem throws before the first pass, so a missing item gives an exception and not an
  // empty list.
  for (std::int32_t i = 0; i < GetCurrentItem().GetInstanceCount(); ++i) objects.push_back(GetObject(i));
  return objects;
}
