/*
 * Opens, queries, saves and closes PDF documents for the host. A handle carries a key, and each
 * call turns the handle into that key, by which the document manager finds the document. Opening
 * creates the handle, and deleting it ends its use. The host's blocks are checked and translated
 * here, while the work on the document is left to the manager. Paths must begin at the root, and a
 * failed check leaves the call by an exception.
 */
#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLDocumentManager.h"
#include "LumarinLibrary/NLM_Frame.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

GVLDocumentManager& Manager() { return *GVLGetDocumentManager(); }

const GText kRelativePath{10100003, "The path is relative; it must begin at the root."};
const GText kFolderPath{10100002, "The path ends with a slash; it must name a file."};

[[noreturn]] void RefusePath(const GText& reason) { throw GLCException(NLM_E_NO_FILE, GLngMessage(reason)); }

template <class Enum>
Enum CheckRange(std::int32_t value, Enum last) {
  // Both ends are allowed: 0 and last pass, -1 and last + 1 are refused. Without this the cast
  // could yield a value that the enum does not name.
  if (value < 0 || value > last) throw GLCException(NLM_E_ENUM_VALUE);
  return static_cast<Enum>(value);
}

struct GVLSaveParams : GADocSaveParams {
  std::uint32_t key = 0;

  void Read(const NLM_SavePdfBlock* block) {
    // Two sizes are accepted: the older block ends before linearize, the newer one includes it.
    // The version found here decides at the end whether that field may be read.
    const std::int32_t version = GLCCheckBlockSize(block, {offsetof(NLM_SavePdfBlock, linearize), sizeof *block});
    if (!block->pdf) throw GLCException(NLM_E_HANDLE);
    key = GLCGetDocHandleKey(block->pdf);
    const GPathName path = GLCFilePath::Read(block->path);
    // An empty path is no error here; the path name is then just not set.
    if (!path.IsEmpty()) {
      if (path.IsRelative()) RefusePath(kRelativePath);
      // The slash is looked for in the host's own text, not in the path read from it, and only for
      // the native style.
      if (block->path->style == NLM_PATH_NATIVE &&
          GLCStringFromCharPtr(block->path->path, block->path->encoding).ToUTF8().ends_with('/'))
        RefusePath(kFolderPath);
      SetPathName(GLCFilePath::Normalize(path));
    }
    SetMergeObjects(block->merge != 0);
    const GLCPasswordPair passwords = GLCPasswordPair::Read(block->passwords);
    if (passwords.owner) SetOwnerPassword(*passwords.owner);
    if (passwords.user) SetUserPassword(*passwords.user);
    // Collected first and handed over as a whole, so a value out of range throws before any of
    // these settings is applied.
    GASecuritySettings security;
    security.level = CheckRange(block->encryption, GASecuritySettings::kAES128);
    security.printing = CheckRange(block->printing, GASecuritySettings::kPrintAll);
    security.changes = CheckRange(block->changes, GASecuritySettings::kChangeAll);
    security.copying = CheckRange(block->copying, GASecuritySettings::kCopyForAccessibility);
    // To keep the metadata setting means to leave the default of the structure. Of the other
    // values one encrypts, and all the rest count as clear.
    if (block->metadata != GASecuritySettings::kKeepMetadata) {
      security.metadata = block->metadata == GASecuritySettings::kEncryptMetadata ? GASecuritySettings::kEncryptMetadata
                                                                                  : GASecuritySettings::kClearMetadata;
    }
    SetSecuritySettings(security);
    // In the shorter block this field lies beyond the end of the host's memory.
    if (version > 1) SetLinearize(block->linearize != 0);
  }
};

}  // namespace

std::int32_t NLM_CreatePdfHandle(const NLM_CreatePdfBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    GLCCheckHandleField(block->pdf);
    const GPathName path = GLCFilePath::Read(block->path);
    const GExceptionLocation location(path);
    // Has the same error code as a missing file but adds the reason, so it must come before the
    // test for existence.
    if (!path.IsEmpty() && path.IsRelative()) RefusePath(kRelativePath);
    if (path.IsEmpty() || !GFileSystem::FileExists(path)) throw GLCException(NLM_E_NO_FILE);
    const GLCPasswordPair passwords = GLCPasswordPair::Read(block->passwords);
    // The handle is made only after the document has been opened, so a failure to open leaves no
    // new handle behind.
    GLCNewDocHandle(Manager().OpenPdf(GLCFilePath::Normalize(path), passwords), block->pdf);
  });
}

std::int32_t NLM_DeletePdfHandle(NLM_PdfHandle* pdf) {
  return NLM_Call([=] {
    // The key is read from the handle, so the document must be released before the handle is.
    Manager().ReleasePdf(GLCGetDocHandleKey(pdf));
    GLCReleaseDocHandle(pdf);
  });
}

std::int32_t NLM_GetPageCount(NLM_PageCountBlock* block) {
  return NLM_Call([=] {
    if (!block) GLCThrow(NLM_E_ARGUMENT);  // hosts of the first version leave its size unset
    block->count = Manager().GetPdf(GLCGetDocHandleKey(block->pdf))->GetPageCount();
  });
}

std::int32_t NLM_GetDocumentInfo(NLM_DocumentInfoBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GSharedObject<GVLDocumentPdf> pdf = Manager().GetPdf(GLCGetDocHandleKey(block->pdf));
    GLCCheckEncodingEnum(block->encoding);
    struct TextField {
      NLM_Text* target;
      GInternedName key;
    };
    const TextField texts[] = {{block->title, "Title"_name},     {block->author, "Author"_name},
                               {block->subject, "Subject"_name}, {block->keywords, "Keywords"_name},
                               {block->creator, "Creator"_name}, {block->producer, "Producer"_name}};
    struct DateField {
      NLM_DateTime* target;
      GInternedName key;
    };
    const DateField dates[] = {{block->creationDate, "CreationDate"_name}, {block->modDate, "ModDate"_name}};
    // All targets are checked before the first is written, so a bad block does not leave the
    // others half filled. A null target means that the host does not want that field.
    for (const TextField& field : texts) {
      if (field.target) GLCCheckBlock(field.target);
    }
    for (const DateField& field : dates) {
      if (field.target) GLCCheckBlock(field.target);
    }
    if (block->trapped) GLCCheckBlock(block->trapped);

    const auto write = [&](const TextField& field) {
      if (field.target) GLCStringToBlock(pdf->GetInfoText(field.key), block->encoding, field.target);
    };
    for (const TextField& field : texts) write(field);
    for (const DateField& field : dates) {
      GDateTime date;
      // Without a date in the document the host's block stays as it was.
      if (field.target && pdf->GetInfoDate(field.key, date)) GLCDateTime::FromDateTime(date).WriteBlock(field.target);
    }
    write({block->trapped, "Trapped"_name});
    std::int32_t major, minor;
    pdf->GetPDFVersion(major, minor);
    block->majorVersion = major;
    block->minorVersion = minor;
  });
}

std::int32_t NLM_SavePdf(const NLM_SavePdfBlock* block) {
  return NLM_Call([=] {
    GVLSaveParams params;
    // Fills the key as well as the parameters, so it has to run before the document is looked up.
    params.Read(block);
    Manager().SavePdf(params.key, params);
  });
}
