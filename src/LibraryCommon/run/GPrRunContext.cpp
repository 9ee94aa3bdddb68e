/*
 * Carries one run of the current configuration over a document, from the checks to the report.
 * GPrInterface::Process() makes a GPrRunContext, whose Run() checks document, configuration and
 * page range, builds the visitors, lets them act and flushes what they found. A failure of a step
 * is written to the report databases that the run shares with the process record, and then goes to
 * the host as an exception; hasFailure_ tells Run() that a step has logged it already. pages_
 * stays empty, which means all pages, until SetUpPageRange() has accepted the wanted ranges.
 */
#include "LibraryCommon/run/GPrRunContext.h"

#include <algorithm>
#include <map>
#include <memory>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "LibraryCommon/GPrConfigurationManager.h"
#include "LibraryCommon/GPrFontFiles.h"
#include "LibraryCommon/GPrInterface.h"
#include "LibraryCommon/GPrProcessInfo.h"
#include "LibraryCommon/GPrProgressCenter.h"
#include "LibraryCommon/GPrTestHook.h"
#include "LibraryCommon/history/GPrVeltraceRun.h"
#include "LibraryCommon/run/GPrDocumentLog.h"
#include "LibraryCommon/run/GPrUnpurchasedFonts.h"
#include "LumarinLibrary/include/NLM.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/records/GrRecord.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VariablesCoreLayer/xml/GvxEnvironment.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"
#include "pdf-core/native/GANativePDFFile.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

constexpr std::int32_t kNoDescription = 1;  // only a text, for failures that have none

const GText kEndedInErrors{4311092, "processing resulted in errors"};
const GText kEndedByFailure{4311260, "Processing ended with a failure (%FailureDescription%)"};

GLngMessage DescribeVariableProblems(const GDict<GString, GLngMessage>& problems) {
  // Sorted by name, so the text doesn't hang on the order of the dictionary. Problems x and y of
  // the variables b and a read "a: y; b: x". The pointers lead into `problems`.
  std::map<GString, const GLngMessage*> byName;
  for (const auto& slot : problems) byName[slot.key] = &slot.value;
  GLngMessage all;
  for (const auto& problem : byName) {
    const GLngMessage one = GLngMessage(GString("%1: %2")).AddArgString(problem.first).AddArgMessage(*problem.second);
    all = all.IsEmpty() ? one : GLngMessage(GString("%1; %2")).AddArgMessage(all).AddArgMessage(one);
  }
  return all;
}

[[noreturn]] void ThrowSyntaxError(const GString& reason) {
  const GLngMessage usual = GDCException(NLM_E_SYNTAX).GetMessage();
  throw GDCException(NLM_E_SYNTAX, GLngMessage(GString("%1 %2")).AddArgMessage(usual).AddArgString(reason));
}

void EnterStage(GPrStage stage) { GPrProgressCenter::Instance()->SetStage(stage); }

}  // namespace

GPrVariableException::GPrVariableException(std::int32_t errorCode, const GDict<GString, GLngMessage>& problems)
    : GDCException(errorCode, DescribeVariableProblems(problems)) {}

GPrConfig& GPrCheckCurrentConfiguration() {
  GPrConfigurationManager& manager = *GPrConfigurationManager::Instance();
  GPrConfig* configuration = manager.GetCurrentConfiguration();
  if (!configuration) throw GDCException(NLM_E_NO_CONFIGURATION);
  // A GPrRunContext holds the configuration in use, so a second run that starts during the first
  // ends here.
  if (configuration->IsInUse()) throw GDCException(NLM_E_PROCESSING);
  manager.RenewCurrentConfiguration();
  return *configuration;
}

GPathName GPrSaveReportDatabaseToTempFile(GrReportDatabaseSet& databases) {
  GPathName path;
  GFileSystem::CreateUniqueFilePath(
      GPathName::GPathNameJoined(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), "SavedDB.rdb2"), path);
  GrReportDatabase& database = *databases.GetDatabase(true);
  database.SaveAs(path, GrReportDatabase::Paths::kNamesOnly);
  // The file goes when the database is closed, so whoever gets the path must be done with it by
  // then.
  database.SetDeleteFileOnClose(true);
  return path;
}

void GPrInterface::Process(GPrProcessInfo& info) {
  EnterStage(kStageProcess);
  const GProgressScope all(1);
  GPrRunContext context(GPrCheckCurrentConfiguration(), info);
  GPrRunProcess(context);
}

GPrRunContext::GPrRunContext(GPrConfig& configuration, GPrProcessInfo& info)
    : configuration_(configuration),
      use_(configuration),
      info_(info),
      document_(info.GetDocument()),
      databases_(info.TakeReportDatabases()) {
  if (!databases_) databases_ = std::make_shared<GrReportDatabaseSet>();
  // Given to the process record before any step, so that the host finds the report even when the
  // run throws.
  info.SetReportDatabases(databases_);
}

void GPrRunContext::Run() {
  // Outside the try block, since a failure can't be logged on a document that isn't there.
  CheckDocument();
  databases_->SetDocument(document_->GetGADocRefConst());
  GPrRenewFonts();
  try {
    RunSteps();
  } catch (const GAbortException&) {
    LogLastFailure(GLCException::kFirstMessage + NLM_E_INTERRUPTED);
    throw;
  } catch (const GException& failure) {
    const GString reason = failure.GetFullMessage().ToString();
    // An empty reason would leave a gap in the text of kEndedByFailure, so another message is
    // used.
    const std::int32_t message = reason.IsEmpty() ? GLCException::kFirstMessage + kNoDescription : kEndedByFailure;
    // Steps that use LogFailure() have already named the failure more exactly; this is for
    // exceptions from elsewhere, such as the visitors.
    if (!hasFailure_) LogLastFailure(message, reason);
    throw;
  }
}

void GPrRunContext::RunSteps() {
  GOVTable table;
  GmProfile* profile = nullptr;
  std::shared_ptr<GmAcquiredProfile> withValues;
  {
    const GProgressScope preparing(0.05);
    CheckConfiguration();
    CheckFileIsAsRead();
    SetUpPageRange();
    profile = configuration_.GetMutators().GetProfileMutator();
    // The history and the report keep a profile with the values that its variables have in this run.
    if (profile && configuration_.RequiresVariables()) {
      // BuildVisitorTable() fills this copy, and `history` gets a plain pointer into it, so the
      // owner is declared outside the block to live until Finish().
      withValues = std::make_shared<GmAcquiredProfile>();
      profile = withValues->GetProfile();
    }
    table = BuildVisitorTable(withValues ? profile : nullptr);
    info_.SetAcquiredProfile(withValues ? withValues : configuration_.GetMutators().ShareProfile());
  }
  const GProgressScope working(0.95);
  GPrVeltraceRun history(configuration_, info_, profile, IsWholeDocument());
  // A report that comes from the history takes the place of a run: no visitor acts, and both
  // holders of the set must change to it together.
  if (std::shared_ptr<GrReportDatabaseSet> embedded = history.Prepare(table)) {
    databases_ = std::move(embedded);
    info_.SetReportDatabases(databases_);
  } else {
    RunAndReport(table);
    // Once more, since the file may have been written to while the visitors were at work; the
    // history is then not finished.
    CheckFileIsAsRead();
  }
  history.Finish(databases_);
}

void GPrRunContext::CheckDocument() const {
  if (!document_) throw GDCException(NLM_E_ARGUMENT);
  GPrRunTestHook("Norvane", document_->GetPathName());
}

// What is read from a file that was written to meanwhile is a mixture of two documents, in which errors go unseen.
void GPrRunContext::CheckFileIsAsRead() {
  // A document that no GANativePDFFile backs passes unchecked.
  auto* const file = dynamic_cast<GANativePDFFile*>(document_->GetGADocRefConst().GetPDFFile());
  if (!file || !file->HasOtherContent()) return;
  try {
    LogFailure(NLM_E_FILE_IN_USE);
  } catch (const GException&) {
    // A shorter file may lack what the report tells of the document.
  }
  throw GDCException(NLM_E_FILE_IN_USE, GASimpleException(GACode::kFileChanged));
}

void GPrRunContext::CheckConfiguration() {
  GPrConfig::Problems problems = configuration_.Check();
  std::vector<std::int32_t>& codes = problems.codes;
  // The finer answer replaces the coarser ones: NLM_E_PROFILE_VERSION and NLM_E_SYNTAX together
  // become the one code NLM_E_ACTION_LIST_UNKNOWN, put in front as the code to throw.
  if (problems.profileNotUnderstood) {
    std::erase(codes, NLM_E_PROFILE_VERSION);
    std::erase(codes, NLM_E_SYNTAX);
    codes.insert(codes.begin(), NLM_E_ACTION_LIST_UNKNOWN);
  }
  if (codes.empty()) return;
  for (const std::int32_t code : codes) LogFailure(code);
  if (codes[0] == NLM_E_MISSING_VARIABLE) throw GPrVariableException(codes[0], problems.missingVariables);
  if (codes[0] == NLM_E_SYNTAX && !problems.syntaxError.IsEmpty()) ThrowSyntaxError(problems.syntaxError);
  if (problems.mutator.IsEmpty()) throw GDCException(codes[0]);
  const GExceptionLocation location(problems.mutator);
  throw GDCException(codes[0]);
}

void GPrRunContext::SetUpPageRange() {
  const GRangeSet& wanted = info_.GetPages();
  if (wanted.IsAll()) return;
  const std::int32_t pageCount = document_->GetPageCount();
  GRangeSet pages;
  for (std::int32_t i = 0, first = 0, length = 0; i < wanted.GetRangeCount(); ++i) {
    wanted.GetRange(i, first, length);
    // In 64 bits, as the sum may not fit into 32. Of 10 pages, first 7 with length 3 ends at 9 and
    // is accepted; length 4 ends at 10 and fails. An open end becomes 9.
    const std::int64_t end = std::int64_t{first} + length - 1;
    const std::int64_t last = end >= GRangeSet::kOpenEnd ? pageCount - 1 : end;
    if (first < 0 || first >= pageCount || last >= pageCount) Fail(NLM_E_PAGES);
    pages.AddRange(first, static_cast<std::int32_t>(last));
  }
  // Set only now: Fail() flushes the report with pages_, which must not hold half of the ranges.
  pages_ = pages;
}

bool GPrRunContext::IsWholeDocument() const {
  if (pages_.GetRangeCount() == 0) return true;
  std::int32_t first = 0, length = 0;
  pages_.GetRange(0, first, length);
  return first == 0 && length >= document_->GetPageCount();
}

GOVTable GPrRunContext::BuildVisitorTable(GmProfile* withValues) {
  GvVariableContext variables(true);
  if (configuration_.RequiresVariables() && !info_.GetExternalXMLPath().IsEmpty()) {
    // Has to come before PrepareRunVisitors(), which evaluates the variables.
    GvxSetXMLSource(variables.GetEngine(), GvxSource::kExternalXML, info_.GetExternalXMLPath());
  }
  GOVTable table;
  GString syntaxError;
  if (const std::int32_t code = configuration_.PrepareRunVisitors(table, variables, withValues, syntaxError)) {
    // A text means that the visitors were built but their settings are wrong; other failures go
    // out with the errors of the variables, where there are some.
    if (!syntaxError.IsEmpty()) {
      LogFailure(code);
      ThrowSyntaxError(syntaxError);
    }
    Fail(code, variables.GetEngine().GetResults().errors);
  }
  return table;
}

void GPrRunContext::RunAndReport(const GOVTable& table) {
  GrReportDatabase& database = *databases_->GetDatabase(true);
  const GrReportDatabaseScope current(database);
  {
    EnterStage(kStagePages);
    const GProgressScope pages(0.9);
    GOVActor::GetCurrent()->Act(*document_, table, pages_.GetRangeCount() > 0 ? GOVScope(pages_) : GOVScope());
  }
  if (GPrHasUnpurchasedFonts(*document_)) {
    // Both calls on the next line need a flushed report, and the findings of the visitors are not
    // sure to be in it until now.
    database.Flush(pages_);
    if (GPrHasErrors(*databases_)) GPrRevertUnpurchasedFonts(*document_, databases_.get(), GLngMessage(kEndedInErrors));
  }
  EnterStage(kStageReportData);
  const GProgressScope flushing(0.1);
  database.Flush(pages_);
}

void GPrRunContext::LogFailure(std::int32_t errorCode) { LogFailure(GLCException::kFirstMessage + errorCode, {}); }

void GPrRunContext::LogFailure(std::int32_t message, const GString& reason) {
  // Comes first, because the lines below may throw, and Run() would then log a second failure.
  hasFailure_ = true;
  GrRecord& line = GPrLogOnDocument(*databases_, *document_, GrCategory::kFailure, GrWarningLevel::kEnforce, message);
  if (!reason.IsEmpty()) {
    line.AddValue("FailureDescription"_name, std::make_unique<GrValueString>(reason), std::make_unique<GrDocumentID>());
  }
  // An exception ends the run after this, so no later flush would bring the line into the report.
  databases_->GetDatabase(true)->Flush(pages_);
}

// While another failure is on its way to the host, which must hear of that one.
void GPrRunContext::LogLastFailure(std::int32_t message, const GString& reason) {
  try {
    LogFailure(message, reason);
  } catch (const GException&) {
    // Without the line that tells of its early end the report could pass for a complete one, so
    // the host gets none.
    info_.SetReportDatabases(nullptr);
  }
}

void GPrRunContext::Fail(std::int32_t errorCode, const GDict<GString, GLngMessage>& variables) {
  LogFailure(errorCode);
  if (variables.GetCount() > 0) throw GPrVariableException(errorCode, variables);
  throw GDCException(errorCode);
}
