/*
 * Opens, shares, saves and releases the PDF documents, reports and mutators that callers know by
 * key. Opening first looks for a document already held under the path, and only without one is a
 * new object built. Documents are acquired before their content is worked on, and whatever may
 * change a document's path must be followed by RefileDocument with the old one. Report queries
 * wait in readouts_ under the report's key, from BeginReportQuery until EndReportQuery or
 * ReleaseReport; RenewReportQueries drops them for a changed report and ReadReport makes them
 * again.
 */
#include "LumarinLibrary/GVLDocumentManager.h"

#include <algorithm>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GXMLText.h"
#include "LibraryCommon/GDCErrorContext.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrProgressCenter.h"
#include "LibraryCommon/history/GPrHistory.h"
#include "LibraryCommon/mutators/GLCDocumentMutator.h"
#include "LibraryCommon/run/GPrUnpurchasedFonts.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLDocumentReport.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "pdf-core/objects/GADocType.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

// GLCThrowOpenError is handed no argument, so it is called inside the handler, where the current
// exception is still within reach.
GADoc OpenDocument(const GPathName& path, const GBuffer& password) {
  try {
    return GADoc(path, password);
  } catch (const GAException&) {
    GLCThrowOpenError();
  }
}

// The cast is not checked: the document must have been asked for by the family that fits the type,
// as GetPdf does with kGLCPDF.
template <class Document>
GSharedObject<Document> As(const GSharedObject<GLCDocument>& document) {
  return GSharedObject<Document>(static_cast<Document*>(document.Get()));
}

// A report holds the document that it is about, also when that was closed, and must not take its place.
void CheckIsOtherFile(const GVLDocumentReport& report, const GPathName& path) {
  const GSharedObject<GVLDocumentPdf>& document = report.GetSourceDocument();
  // Once another file has taken the source's name, the report no longer depends on what lies
  // there, and writing is allowed.
  if (document && document->GetPath() == path && document->IsFileUnchanged()) throw GLCException(NLM_E_STILL_OPEN);
}

// The holder itself is never destroyed, so the manager goes when GVLDeleteDocumentManager is
// called and not among the static destructors at exit.
std::unique_ptr<GVLDocumentManager>& Current() {
  static auto& manager = *new std::unique_ptr<GVLDocumentManager>;
  return manager;
}

}  // namespace

// GVLDocumentPdf

GVLDocumentPdf::GVLDocumentPdf(const GPathName& path, const GLCPasswordPair& passwords)
    : GLCDocument(path),
      doc_(OpenDocument(path, passwords.owner && !passwords.owner->IsEmpty() ? *passwords.owner
                              : passwords.user                               ? *passwords.user
                                                                             : GBuffer())) {}

// The order matters: the model is built on doc_, and the file must be closed before the folder it
// lies in is deleted.
GVLDocumentPdf::~GVLDocumentPdf() {
  model_.reset();
  CloseFile();
  DeleteTemporaryCopy();
}

void GVLDocumentPdf::Load() { model_ = std::make_unique<GODocument>(doc_); }
// doc_ stays open, so Load can build a new model from it, and the page count and info texts are
// still to be had.
void GVLDocumentPdf::Unload() {
  model_.reset();
  lastReport_.Reset();
}

// Failures are dropped because the destructor calls this, and an exception leaving a destructor
// would end the program. When files are swapped, the new one is already open by then.
void GVLDocumentPdf::CloseFile() {
  try {
    doc_.Close();
  } catch (const GException&) {
  }
}

std::int32_t GVLDocumentPdf::GetPageCount() const {
  // A loaded model has the first say; otherwise the page tree of the file is asked. A negative
  // count comes out as 0.
  return std::max(model_ ? model_->GetPageCount() : GOPageTree::For(doc_)->GetCount(), 0);
}

// Gives an empty text for a missing info dictionary and for a value that is neither string nor
// name. The bytes of a name are read as PDFDocEncoding.
GString GVLDocumentPdf::GetInfoText(const GInternedName& key) const {
  if (!doc_.HasInfo()) return GString();
  const GAObject value = doc_.GetInfo().Get(key);
  if (value.Is(kGAString)) return GMakeWhole(GAString::FromObject(value).GetText());
  if (!value.Is(kGAName)) return GString();
  return GMakeWhole(GString(GAName::FromObject(value).GetName().GetText(), GPDFDocEncoding::GetInstance()));
}

bool GVLDocumentPdf::GetInfoDate(const GInternedName& key, GDateTime& date) const {
  GBuffer text;
  GetInfoText(key).ConvertTo(text, GEncoding::GetDefault());
  return date.FromPDFString(text) != 0;
}

void GVLDocumentPdf::SaveAs(const GADocSaveParams& given) {
  const WorkScope work(*this);
  // While the document works on a temporary copy, its original is not held open and may be
  // replaced. Saving back over a file with another identity is refused, but when the original is
  // gone there is nothing to lose and the save goes on.
  if (!copyFolder_.IsEmpty() && given.GetPathName() == pathBeforeCopy_ &&
      GFileSystem::FileExistsNoThrow(pathBeforeCopy_) && GFileIdentity::OfPath(pathBeforeCopy_) != fileBeforeCopy_) {
    throw GLCException(NLM_E_FILE_IN_USE);
  }
  GPrProgressCenter::Instance()->SetStage(kStageSave);
  GADocSaveParams params = given;
  params.SetWarner([](GASaveWarning warning) {
    GDCErrorContext::Instance().PushWarning(warning == GASaveWarning::kObjectsLost ? NLM_W_OBJECTS_LOST
                                                                                   : NLM_W_NOT_LINEARIZED);
  });
  try {
    // The last report is asked for first, so without one the fonts are not searched. Its database
    // goes along only if there are unpurchased fonts, and the model must be loaded.
    const bool mayFail = lastReport_ && GPrHasUnpurchasedFonts(*model_);
    GPrSaveDocument(*model_, params,
                    mayFail ? GVLDocumentReportV2::Cast(lastReport_.Get()).GetReportDatabase().get() : nullptr);
  } catch (const GASimpleException& failure) {
    // Two codes have their own numbers for the host; the rest pass on unchanged.
    if (failure.GetCode() == GACode::kFileChanged) throw GLCException(NLM_E_FILE_IN_USE, failure);
    if (failure.GetCode() == GACode::kPagesUnreadable) throw GLCException(NLM_E_SAVE, failure);
    throw;
  }
  // After saving elsewhere doc_ belongs to the new file and the copy has served its purpose. The
  // comparison needs the old path, so SetPath comes after it.
  if (doc_.GetPathName() != GetPath()) DeleteTemporaryCopy();
  SetPath(doc_.GetPathName());
}

void GVLDocumentPdf::MoveToTemporaryCopy() {
  // A folder means that the document is on its copy already, so a second call does nothing.
  if (!copyFolder_.IsEmpty()) return;
  if (IsOpen()) throw GLCException(NLM_E_STILL_OPEN);
  const GExceptionLocation location(GetPath());
  if (!IsFileUnchanged()) throw GLCException(NLM_E_FILE_IN_USE);  // another document may have its name
  // Taken before copying, so that a file put in its place meanwhile is noticed by SaveAs.
  const GFileIdentity file = GFileIdentity::OfPath(GetPath());
  GPathName copy;
  GFileSystem::CreateUniqueFolderPath(
      GPathName(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), GPathName("Flatten_XXXXXXXXX")), copyFolder_);
  try {
    GFileSystem::CopyFile(GetPath(), copyFolder_, copy, true);
    GFileSystem::SetWritable(copy, true);
    // The copy is opened before the original is closed. If anything fails up to here, doc_ is
    // still the original and only the new folder has to go.
    const GADoc doc = OpenDocument(copy, doc_.GetPassword());
    CloseFile();
    doc_ = doc;
  } catch (...) {
    DeleteTemporaryCopy();
    throw;
  }
  // Must come before SetPath, which replaces the path that is remembered here.
  pathBeforeCopy_ = GetPath();
  fileBeforeCopy_ = file;
  SetPath(copy);
}

void GVLDocumentPdf::ReadFileAgain() {
  // Opened first and closed afterwards, so a file that can't be read leaves the document as it
  // was. The password also has to come from the old doc_.
  const GADoc doc = OpenDocument(GetPath(), doc_.GetPassword());
  CloseFile();
  doc_ = doc;
  SetPath(GPathName(GetPath()));
}

// Clearing copyFolder_ is what ends the state of being on a copy. fileBeforeCopy_ can stay, as
// SaveAs looks at it only while that folder is set.
void GVLDocumentPdf::DeleteTemporaryCopy() {
  if (!copyFolder_.IsEmpty()) GFileSystem::DeleteFolderNoThrow(copyFolder_);
  copyFolder_.Clear();
  pathBeforeCopy_.Clear();
}

// GVLDocumentManager

GVLDocumentManager* GVLGetDocumentManager() { return Current().get(); }
void GVLCreateDocumentManager() { Current() = std::make_unique<GVLDocumentManager>(); }
void GVLDeleteDocumentManager() { Current().reset(); }

// 0 means that there is nothing to share and the caller has to open the file itself. That is also
// so when the file has changed since it was opened. One of the wrong family throws instead.
std::uint32_t GVLDocumentManager::Share(const GPathName& path, std::uint32_t family) {
  GLCDocument* document = FindDocument(path);
  if (!document || !document->IsFileUnchanged()) return 0;
  if (!GLCIsOfFamily(document->GetClassCode(), family)) throw GLCException(NLM_E_DOCUMENT_TYPE);
  return AddKey(GSharedObject<GLCDocument>(document));
}

std::uint32_t GVLDocumentManager::OpenPdf(const GPathName& path, const GLCPasswordPair& passwords) {
  const GExceptionLocation location(path);
  if (const std::uint32_t key = Share(path, kGLCPDF)) return key;
  GSharedObject<GVLDocumentPdf> document;
  try {
    document = GMakeShared<GVLDocumentPdf>(path, passwords);
  } catch (const GLCException& exception) {
    // The file is no PDF, so its real kind is looked up for a more telling error.
    if (exception.GetErrorCode() == NLM_E_FILE_TYPE) ThrowKindError(GetFileKind(path));
    throw;
  }
  const GADoc& doc = document->GetLowLevelDocument();
  // Both tests need the opened file. No key exists yet, so a throw here drops the last hold on the
  // document and its destructor closes the file.
  if (GADocType::Classify(doc) == GADocType::kAnnotatedReport) throw GLCException(NLM_E_IS_ANNOTATED_REPORT);
  const std::uint32_t kind = GLCGetKindOfPDF(doc);
  if (kind != kGLCPDF) ThrowKindError(kind);
  return AddKey(document);
}

std::uint32_t GVLDocumentManager::OpenReport(const GPathName& path) {
  const GExceptionLocation location(path);
  if (const std::uint32_t key = Share(path, kGLCReports)) return key;
  const std::uint32_t kind = GetFileKind(path);
  if (!GLCIsOfFamily(kind, kGLCReports)) ThrowKindError(kind);
  // Reports need their kind before they are built, since it picks the class: every kind of the
  // family but kGLCReport1 becomes a GVLDocumentReportV2.
  if (kind == kGLCReport1) return AddKey(GMakeShared<GVLDocumentReportV1>(path));
  return AddKey(GMakeShared<GVLDocumentReportV2>(path));
}

std::uint32_t GVLDocumentManager::OpenMutator(const GPathName& path) {
  const GExceptionLocation location(path);
  if (const std::uint32_t key = Share(path, kGLCMutators)) return key;
  const std::uint32_t kind = GetFileKind(path);
  if (!GLCIsOfFamily(kind, kGLCMutators)) ThrowKindError(kind);
  return AddKey(GMakeShared<GLCDocumentMutator>(path, kind));
}

GSharedObject<GLCDocumentMutator> GVLDocumentManager::GetMutator(std::uint32_t key) const {
  return As<GLCDocumentMutator>(GetDocument(key, kGLCMutators));
}

void GVLDocumentManager::SaveMutator(std::uint32_t key, const GPathName& path) {
  const GSharedObject<GLCDocumentMutator> mutator = GetMutator(key);
  const GExceptionLocation location(path);
  const GLCDocument* other = FindDocument(path);
  // Another mutator under the target path does not stand in the way, nor does this one itself.
  if (other && other->GetClassCode() != kGLCMutators) throw GLCException(NLM_E_STILL_OPEN);
  try {
    AcquireDocument(key, kGLCMutators);
  } catch (const GException&) {
    // It was good before, so there is no room for its working copy.
    if (mutator->IsFileUnchanged()) throw GLCException(NLM_E_SAVE);
    throw;
  }
  // Saving may change the path, and the manager still has the document filed under the old one.
  const GPathName oldPath = mutator->GetPath();
  mutator->SaveAs(path);
  RefileDocument(oldPath, *mutator);
}

GSharedObject<GVLDocumentPdf> GVLDocumentManager::GetPdf(std::uint32_t key) const {
  return As<GVLDocumentPdf>(GetDocument(key, kGLCPDF));
}
GSharedObject<GVLDocumentPdf> GVLDocumentManager::AcquirePdf(std::uint32_t key) {
  return As<GVLDocumentPdf>(AcquireDocument(key, kGLCPDF));
}
GSharedObject<GVLDocumentReport> GVLDocumentManager::GetReport(std::uint32_t key) const {
  return As<GVLDocumentReport>(GetDocument(key, kGLCReports));
}
GSharedObject<GVLDocumentReport> GVLDocumentManager::AcquireReport(std::uint32_t key) {
  return As<GVLDocumentReport>(AcquireDocument(key, kGLCReports));
}

void GVLDocumentManager::SavePdf(std::uint32_t key, GADocSaveParams params) {
  const GSharedObject<GVLDocumentPdf> document = AcquirePdf(key);
  const GPathName oldPath = document->GetPath();
  // No path means saving back: to the original if the document is on a copy. Otherwise the path
  // stays empty, and the location above the save falls back on the document's own.
  if (params.GetPathName().IsEmpty()) params.SetPathName(document->GetPathBeforeCopy());
  const GExceptionLocation location(params.GetPathName().IsEmpty() ? oldPath : params.GetPathName());
  // The document itself is excepted, so it can be saved over its own file.
  CheckFileIsFree(params.GetPathName(), document.Get());
  document->SaveAs(params);
  RefileDocument(oldPath, *document);
  // Reached only after a successful save; a failure leaves the document acquired under its key.
  ClosePdf(key);
}

void GVLDocumentManager::MovePdfToTemporaryCopy(std::uint32_t key) {
  const GSharedObject<GVLDocumentPdf> document = GetPdf(key);
  const GPathName oldPath = document->GetPath();
  document->MoveToTemporaryCopy();
  RefileDocument(oldPath, *document);
}

void GVLDocumentManager::CheckFileIsFree(const GPathName& path, const GLCDocument* except) const {
  const GLCDocument* other = FindDocument(path);
  if (other && other != except) throw GLCException(NLM_E_STILL_OPEN);
}

void GVLDocumentManager::ReleaseReport(std::uint32_t key) {
  // Comes first, so if it throws, a running query is kept.
  ReleaseDocument(key, kGLCReports);
  readouts_.erase(key);
}

std::uint32_t GVLDocumentManager::AddReport(const GSharedObject<GVLDocumentReport>& report) {
  const std::uint32_t key = AddKey(report);
  // The caller gets the key with the report already acquired.
  AcquireReport(key);
  return key;
}

std::uint32_t GVLDocumentManager::AddReportFromDatabase(std::shared_ptr<GrReportDatabaseSet> databases,
                                                        const GPathName& documentPath) {
  const auto report = GMakeShared<GVLDocumentReportV2>(std::move(databases));
  report->SetDocumentPath(documentPath);
  return AddReport(report);
}

void GVLDocumentManager::SaveReport(const GVLReportSaveInfo& info) {
  const GSharedObject<GVLDocumentReport> report = AcquireReport(info.key);
  const GExceptionLocation location(info.outputPath);
  CheckFileIsFree(info.outputPath, report.Get());
  CheckIsOtherFile(*report, info.outputPath);
  const GPathName oldPath = report->GetPath();
  report->Save(info);
  RefileDocument(oldPath, *report);
}

void GVLDocumentManager::ExportXMLReport(const GVLReportXMLExportInfo& info) {
  const GSharedObject<GVLDocumentReport> report = GetReport(info.key);
  // The cast comes before the acquiring, so should it throw, nothing has been acquired. `report`
  // keeps the object behind the reference alive.
  GVLDocumentReportV2& findings = GVLDocumentReportV2::Cast(report.Get());
  AcquireReport(info.key);
  const GExceptionLocation location(info.outputPath);
  // No exception is made here, not even for the report's own file, since XML must not replace it.
  CheckFileIsFree(info.outputPath);
  CheckIsOtherFile(*report, info.outputPath);
  findings.ExportXML(info);
}

void GVLDocumentManager::BeginReportQuery(std::uint32_t key, std::uint32_t pdfKey) {
  if (readouts_.contains(key)) throw GLCException(NLM_E_QUERY_RUNNING);
  const GSharedObject<GVLDocumentReport> report = AcquireReport(key);
  GSharedObject<GVLDocumentPdf> pdf;
  // Key 0 stands for no PDF, and a kGLCReport1 report goes without one even if a key is given.
  if (pdfKey != 0 && report->GetClassCode() != kGLCReport1) pdf = AcquirePdf(pdfKey);
  Readout readout{GVLOpenDocument(report), GVLOpenDocument(pdf), nullptr, std::nullopt};
  // The query is made before the readout is filed. If that fails, no entry is left behind, and a
  // new attempt is not refused as already running.
  readout.MakeQuery();
  readouts_.emplace(key, std::move(readout));
}

void GVLDocumentManager::Readout::MakeQuery() {
  const auto* document = static_cast<const GVLDocumentPdf*>(pdf.Get());
  if (document) document->CheckIdle();
  query = static_cast<GVLDocumentReport*>(report.Get())->CreateQuery(document ? document->GetModelDocument() : nullptr);
  // Puts a renewed query back where the old one stood. The item may be gone by now, so a failure
  // here does not fail the query.
  if (place) GTry([&] { query->GetItem(place->kind, place->index); });
}

GVLDocumentManager::Reading GVLDocumentManager::ReadReport(std::uint32_t key) {
  const auto found = readouts_.find(key);
  if (found == readouts_.end()) throw GLCException(NLM_E_NO_QUERY);
  // Empty after RenewReportQueries. Making the query only now means that several changes in a row
  // cost one rebuild.
  if (!found->second.query) found->second.MakeQuery();
  return Reading(found->second);
}

void GVLDocumentManager::RenewReportQueries(const GVLDocumentReport& report) {
  for (auto& [key, readout] : readouts_) {
    // A readout without a query was renewed before and not read since. Skipping it keeps the place
    // saved then: if the first renewal notes index 5, a second one leaves 5 for MakeQuery.
    if (readout.report.Get() != &report || !readout.query) continue;
    readout.place = readout.query->GetPlace();
    readout.query.reset();
  }
}

void GVLDocumentManager::EndReportQuery(std::uint32_t key) {
  const auto found = readouts_.find(key);
  if (found == readouts_.end()) return;
  // Asked before erasing, so that a throw leaves the query in place. Ending one that does not
  // exist does nothing.
  found->second.report.Get()->CheckIdle();
  readouts_.erase(found);
}
