#include "LibraryCommon/GLCDocument.h"

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileKind.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/include/NLM.h"
#include "pdf-core/objects/GADocType.h"
#include "pdf-core/objects/GAExceptions.h"

std::uint32_t GLCGetKindOfPDF(const GADoc& doc) {
  switch (GADocType::Classify(doc)) {
    case GADocType::kReport1:
      return kGLCReport1;
    case GADocType::kReport2:
    case GADocType::kAnnotatedReport:
      return kGLCReport2;
    case GADocType::kEditLog:
      return kGLCEditLog;
    case GADocType::kPDF:
      return kGLCPDF;
    case GADocType::kActionList:
      return GADocType::IsMultiActionListDatabase(doc) ? kGLCActionListDatabase : kGLCActionList;
    case GADocType::kProfile:
      return GADocType::IsProfileDatabase(doc) ? kGLCProfileDatabase : kGLCProfile;
    case GADocType::kPDFPackage:
      return kGLCQueue;
    case GADocType::kOutputIntentTemplate:
      return kGLCOutputIntent;
    case GADocType::kGlobalChange:
      return kGLCGlobalChange;
    case GADocType::kColorLibrary:
      return kGLCLibraryColor;
    case GADocType::kUnknown:
      break;
  }
  return kGLCUnknown;
}

std::uint32_t GLCDetectFileKind(const GPathName& path) {
  const GExceptionLocation location(path);
  if (GFileSystem::FolderExistsNoThrow(path)) return kGLCFolder;
  if (!GFileSystem::FileExistsNoThrow(path)) return kGLCUnknown;
  const std::int32_t kind = DetectFileKind(path);
  if (kind == kXMLKind) {
    return GString::EqualsIgnoreCase(path.GetExtension(), GString("nvs")) ? kGLCVariableSet : kGLCUnknown;
  }
  if (kind != kPDFKind) return kGLCUnknown;
  try {
    const GADoc doc(path);
    const std::uint32_t result = GLCGetKindOfPDF(doc);
    doc.Close();
    return result;
  } catch (const GAExLowLevel& exception) {
    if (exception.GetCode() == GACode::kPassword) return kGLCPDF;  // nothing but a password stands before its content
    GLCThrowOpenError();
  } catch (const GASimpleException& exception) {
    if (exception.GetCode() == GACode::kNoTrailer || exception.GetCode() == GACode::kNoHeader) return kGLCUnknown;
    throw;
  }
}

void GLCThrowOpenError() {
  try {
    throw;
  } catch (const GAException& exception) {
    switch (exception.GetCode()) {
      case GACode::kUnknownHandler:
      case GACode::kEncryptionVersion:
      case GACode::kAES256:
      case GACode::kEncryptionRevision:
      case GACode::kPassword:
      case GACode::kEncryptionTrailer:
      case GACode::kEncryptionChange:
        throw GLCException(NLM_E_ENCRYPTED, exception);
      case GACode::kNoTrailer:
      case GACode::kNoHeader:
        throw GLCException(NLM_E_FILE_TYPE, exception);
      default:
        throw;
    }
  }
}

void GLCDocument::CheckIdle() const {
  if (isAtWork_) throw GLCException(NLM_E_PROCESSING);
}
