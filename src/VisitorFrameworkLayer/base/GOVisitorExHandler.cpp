/*
 * Files what a visitor throws as a finding in the report. HandleCurrentException tells the visitor
 * and then either rethrows or leaves the rest to the base class; Report decides what is filed, and
 * File builds the finding. Name, ID and the question whether the document is modified go to the
 * visitor set last.
 */
#include "VisitorFrameworkLayer/base/GOVisitorExHandler.h"

#include "PDFObjectLayer/content/GOContentFailure.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"
#include "VisitorFrameworkLayer/base/GOVKnownFailures.h"
#include "VisitorFrameworkLayer/base/GOVisitorBase.h"
#include "VisitorFrameworkLayer/frame/GOVFinding.h"

namespace {

const GText kFailureDuringAction{4309100, "Failure (%FailureDescription%) occurred during %ActionTitle%"};
const GText kReadingContent{1119099, "reading of the content"};
const GText kDamagedContentStays{1119090, "Content that cannot be read completely stays as it is"};

}  // namespace

GOVisitorExHandler::GOVisitorExHandler(GOVisitorBase& visitor)
    : GrDefaultLogging(GrWarningLevel::kEnforce, GrWarningLevel::kEnforce), visitor_(&visitor) {}

GOVisitorExHandler::~GOVisitorExHandler() = default;

void GOVisitorExHandler::SetVisitor(std::shared_ptr<GOVisitorBase> visitor) {
  // The shared pointer keeps the new visitor alive for the raw one that the methods use. It must
  // not be null, since they dereference it unchecked. The constructor's visitor is not owned and
  // has to outlive its use here.
  principal_ = std::move(visitor);
  visitor_ = principal_.get();
}

std::int32_t GOVisitorExHandler::GetActionID() const { return visitor_->GetVisitorID(); }

void GOVisitorExHandler::CreateMessages() {
  GetContext()->SetReportContexts({});  // which are open now depends on how the list was grouped
  SetContextMessage(kFailureDuringAction);
}

void GOVisitorExHandler::HandleCurrentException() {
  visitor_->OnFailure();
  // Needs an exception in flight, so call this from a catch block only. The visitor has heard of
  // the failure by then, even if nothing is filed.
  if (!report_) throw;
  GODefaultExHandler::HandleCurrentException();
}

void GOVisitorExHandler::Report(const GException& exception) {
  if (GOVKnownFailures::AddCurrent(exception, visitor_->GetName())) File(exception);
  // Comes on top of the first finding and does not depend on whether that one was filed.
  if (visitor_->ModifiesDocument() && dynamic_cast<const GOContentFailure*>(&exception) &&
      GOVKnownFailures::AddRefusal()) {
    File(GOSimpleException(kDamagedContentStays));
  }
}

void GOVisitorExHandler::File(const GException& exception) {
  if (!GrReportDatabase::Current()) return GODefaultExHandler::Report(exception);
  MakeConstants();
  GOVFinding finding(*this, GetRecord(), false);
  // Whichever visitor comes first meets content that can't be read; its name would tell nothing.
  const bool isContent = dynamic_cast<const GOContentFailure*>(&exception);
  finding.Value("ActionTitle", isContent ? kReadingContent.ToString() : visitor_->GetName());
  auto byCode = std::make_unique<GrValueStringID>(exception.GetCode());
  const GString text = exception.GetText();
  // The code alone would lose the context and the arguments.
  if (!text.IsEmpty() && text != byCode->GetText()) {
    finding.Value("FailureDescription", text).Value("AdditionalFailureDescription", std::move(byCode));
  } else {
    // Both branches fill both values, so findings have the same set of them whichever way the text
    // goes.
    finding.Value("FailureDescription", std::move(byCode)).Value("AdditionalFailureDescription", GString());
  }
}
