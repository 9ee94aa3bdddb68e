#include "LumarinLibrary/GVLDocumentManager.h"

#include <algorithm>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "LibraryCommon/GDCErrorContext.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrProgressCenter.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "pdf-core/objects/GADocType.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

GADoc OpenDocument(const GPathName& path, const GBuffer& password) {
  try {
    return GADoc(path, password);
  } catch (const GAException&) {
    GLCThrowOpenError();
  }
}

// What every encoding of the interface can hold: with replacements for bytes that are no characters, and U+FFFD for
// halves of surrogate pairs.
GString MakeWhole(const GString& text) {
  GBuffer units = text.ToUnicodeBuffer();
  const std::int32_t count = units.GetUnitCount();
  std::uint16_t* const unit = reinterpret_cast<std::uint16_t*>(units.GetWritable());
  const auto isHalf = [&](std::int32_t i, std::uint16_t kind) { return i < count && (unit[i] & 0xFC00) == kind; };
  for (std::int32_t i = 0; i < count; ++i) {
    if (isHalf(i, 0xD800) && isHalf(i + 1, 0xDC00)) {
      ++i;
    } else if (isHalf(i, 0xD800) || isHalf(i, 0xDC00)) {
      unit[i] = 0xFFFD;
    }
  }
  return GString(std::move(units), GUnicodeEncoding::GetInstance());
}

template <class Document>
GSharedObject<Document> As(const GSharedObject<GLCDocument>& document) {
  return GSharedObject<Document>(static_cast<Document*>(document.Get()));
}

std::unique_ptr<GVLDocumentManager>& Current() {
  static auto& manager = *new std::unique_ptr<GVLDocumentManager>;
  return manager;
}

}  // namespace

// GVLDocumentPdf

GVLDocumentPdf::GVLDocumentPdf(const GPathName& path, const GLCPasswordPair& passwords)
    : GLCDocument(path),
      password_(passwords.owner && !passwords.owner->IsEmpty() ? *passwords.owner
                : passwords.user                               ? *passwords.user
                                                               : GBuffer()),
      doc_(OpenDocument(path, password_)) {}

GVLDocumentPdf::~GVLDocumentPdf() {
  model_.reset();
  CloseFile();
  DeleteTemporaryCopy();
}

void GVLDocumentPdf::Load() { model_ = std::make_unique<GODocument>(doc_); }
void GVLDocumentPdf::Unload() {
  model_.reset();
  lastReport_.Reset();
}

void GVLDocumentPdf::CloseFile() {
  try {
    doc_.Close();
  } catch (const GException&) {
  }
}

std::int32_t GVLDocumentPdf::GetPageCount() const {
  return std::max(model_ ? model_->GetPageCount() : GOPageTree::For(doc_)->GetCount(), 0);
}

GString GVLDocumentPdf::GetInfoText(const GInternedName& key) const {
  if (!doc_.HasInfo()) return GString();
  const GAObject value = doc_.GetInfo().Get(key);
  if (value.Is(kGAString)) return MakeWhole(GAString::FromObject(value).GetText());
  if (!value.Is(kGAName)) return GString();
  return MakeWhole(GString(GAName::FromObject(value).GetName().GetText(), GPDFDocEncoding::GetInstance()));
}

bool GVLDocumentPdf::GetInfoDate(const GInternedName& key, GDateTime& date) const {
  GBuffer text;
  GetInfoText(key).ConvertTo(text, GEncoding::GetDefault());
  return date.FromPDFString(text) != 0;
}

void GVLDocumentPdf::SaveAs(const GADocSaveParams& given) {
  const WorkScope work(*this);
  GPrProgressCenter::Instance()->SetStage(kStageSave);
  GADocSaveParams params = given;
  params.SetWarner([](GASaveWarning warning) {
    GDCErrorContext::Instance().PushWarning(warning == GASaveWarning::kObjectsLost ? NLM_W_OBJECTS_LOST
                                                                                   : NLM_W_NOT_LINEARIZED);
  });
  try {
    model_->Save(params);
  } catch (const GASimpleException& failure) {
    if (failure.GetCode() == GACode::kFileChanged) throw GLCException(NLM_E_FILE_IN_USE, failure);
    if (failure.GetCode() == GACode::kPagesUnreadable) throw GLCException(NLM_E_SAVE, failure);
    throw;
  }
  if (doc_.GetPathName() != GetPath()) DeleteTemporaryCopy();
  SetPath(doc_.GetPathName());
}

void GVLDocumentPdf::MoveToTemporaryCopy() {
  if (!copyFolder_.IsEmpty()) return;
  if (IsOpen()) throw GLCException(NLM_E_STILL_OPEN);
  GPathName copy;
  GFileSystem::CreateUniqueFolderPath(
      GPathName(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), GPathName("Flatten_XXXXXXXXX")), copyFolder_);
  try {
    GFileSystem::CopyFile(GetPath(), copyFolder_, copy, true);
    GFileSystem::SetWritable(copy, true);
    const GADoc doc = OpenDocument(copy, password_);
    CloseFile();
    doc_ = doc;
  } catch (...) {
    DeleteTemporaryCopy();
    throw;
  }
  SetPath(copy);
}

void GVLDocumentPdf::DeleteTemporaryCopy() {
  if (!copyFolder_.IsEmpty()) GFileSystem::DeleteFolderNoThrow(copyFolder_);
  copyFolder_.Clear();
}

// GVLDocumentManager

GVLDocumentManager* GVLGetDocumentManager() { return Current().get(); }
void GVLCreateDocumentManager() { Current() = std::make_unique<GVLDocumentManager>(); }
void GVLDeleteDocumentManager() { Current().reset(); }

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
    if (exception.GetErrorCode() == NLM_E_FILE_TYPE) ThrowKindError(GetFileKind(path));
    throw;
  }
  const GADoc& doc = document->GetLowLevelDocument();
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
  return AddKey(GMakeShared<GVLDocumentReport>(path, kind));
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

void GVLDocumentManager::SavePdf(std::uint32_t key, const GADocSaveParams& params) {
  const GSharedObject<GVLDocumentPdf> document = AcquirePdf(key);
  const GPathName oldPath = document->GetPath();
  const GExceptionLocation location(params.GetPathName().IsEmpty() ? oldPath : params.GetPathName());
  const GLCDocument* other = FindDocument(params.GetPathName());
  if (other && other != document.Get()) throw GLCException(NLM_E_STILL_OPEN);
  document->SaveAs(params);
  RefileDocument(oldPath, *document);
  ClosePdf(key);
}

void GVLDocumentManager::MovePdfToTemporaryCopy(std::uint32_t key) {
  const GSharedObject<GVLDocumentPdf> document = GetPdf(key);
  const GPathName oldPath = document->GetPath();
  document->MoveToTemporaryCopy();
  RefileDocument(oldPath, *document);
}
