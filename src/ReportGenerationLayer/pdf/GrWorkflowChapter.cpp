// The chapters on the document's history and on its output intents.

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportDatabaseLayer/values/GrValueSupport.h"
#include "ReportDatabaseLayer/values/GrValueTable.h"
#include "ReportGenerationLayer/generator/GrWorkflowReportInfo.h"
#include "ReportGenerationLayer/pdf/GrReportChapters.h"

namespace {

const GText kIncoming{45351, "Status Incoming Document"}, kOutgoing{45352, "Status Outgoing Document"};
const GText kProfileName{45353, "Preflight Profile Name:"}, kAuthor{45354, "Author:"}, kCompany{45355, "Company:"};
const GText kDocumentStatus{45356, "Document Status"}, kProfileStatus{45357, "Preflight Profile Status"};
const GText kAction{45358, "Action:"}, kNoOutgoing{45359, "No outgoing document was generated"};
const GText kMissingKeys{45312, "Missing required keys :"};

// Writes one side of the history, incoming or outgoing. A half outside the workflow gets a single
// sentence and none of the properties, which would otherwise all show as nothing.
void WriteHalf(const GrChapterContext& context, const GrWorkflowReportInfo::Half& half) {
  if (!half.inWorkflow) {
    // Starts at column 0, where the labels of GrWriteProperty start, too.
    context.flow.WriteParagraph(GrDocumentStatusText(GvpPreflightState::kNoHistory), GrReportPageFlow::kBody,
                                context.chapter.columns[0]);
    return;
  }
  GrWriteProperty(context, kProfileName, half.profileName);
  GrWriteProperty(context, kAuthor, half.profileAuthor);
  GrWriteProperty(context, kCompany, half.profileCompany);
  context.flow.SkipLine();
  GrWriteProperty(context, kDocumentStatus, half.documentStatus);
  GrWriteProperty(context, kProfileStatus, half.profileStatus);
}

}  // namespace

// Goes from the incoming document over the actions to the outgoing one. The two halves are always
// headed; the actions get a heading only if there are some.
void GrWriteWorkflowChapter(const GrChapterContext& context, const GrWorkflowReportInfo& status) {
  GrReportPageFlow& flow = context.flow;
  const auto heading = [&](const GText& title) {
    flow.WriteParagraph(title.ToString(), GrReportPageFlow::kTableHeader);
  };
  const auto line = [&](const GString& text) {
    flow.WriteParagraph(text, GrReportPageFlow::kBody, context.chapter.columns[0]);
  };
  heading(kIncoming);
  WriteHalf(context, status.incoming);
  flow.SkipLine();
  if (status.actions.GetCount() > 0) {
    heading(kAction);
    for (const GString& action : status.actions) line(action);
    flow.SkipLine();
  }
  heading(kOutgoing);
  // The outgoing half is read only for an accepted document. Otherwise one line says that none was
  // generated, and the values in status.outgoing are left out.
  if (status.IsAccepted()) {
    WriteHalf(context, status.outgoing);
  } else {
    line(kNoOutgoing.ToString());
  }
}

// Writes a section for each instance: the subtype as a heading, a row for each key with its value,
// then the required keys that are missing. Each part is left out if its value is absent.
void GrWriteOutputIntents(const GrChapterContext& context, const GrReportItem& item) {
  GrReportPageFlow& flow = context.flow;
  for (std::int32_t i = 0; i < item.GetInstanceCount(); ++i) {
    // Null stands both for a missing value and for one that isn't a table, so the loop below needs
    // one check for either.
    const auto getTable = [&](const GInternedName& key) {
      const GrValue* value = item.GetValue(i, key);
      return value ? value->As<GrValueTable>() : nullptr;
    };
    if (const GrValue* subtype = item.GetValue(i, "SubType"_name); subtype && subtype->As<GrValueBuffer>())
      flow.WriteParagraph(GrValueSupport::ValueToText(*subtype), GrReportPageFlow::kTableHeader);
    const GrValueTable *keys = getTable("Keys"_name), *values = getTable("Values"_name);
    // Keys and values are parallel tables, paired by index. The shorter one sets the number of
    // rows: five keys with four values give four rows, and the fifth key isn't shown. The null
    // checks come first in the condition, before the sizes are asked.
    for (std::size_t j = 0; keys && values && j < std::min(keys->GetElements().size(), values->GetElements().size());
         ++j) {
      GrWriteRow(context, 0,
                 {GrValueSupport::ValueToText(*keys->GetElements()[j]),
                  GrValueSupport::ValueToText(*values->GetElements()[j])});
    }
    const GrValue* missing = item.GetValue(i, "RequiredEmptyKeys"_name);
    // A missing value and an empty one both end as an empty text, and then the heading for the
    // missing keys is not written either.
    if (const GString names = missing ? GrValueSupport::ValueToText(*missing) : GString(); !names.IsEmpty()) {
      flow.WriteParagraph(kMissingKeys.ToString(), GrReportPageFlow::kBody);
      flow.WriteParagraph(names, GrReportPageFlow::kBody);
    }
    flow.SkipLine();
  }
}
