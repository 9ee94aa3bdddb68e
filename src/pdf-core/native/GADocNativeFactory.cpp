/*
 * Makes documents over files and keeps a handle to each in a list, so that a document stays open
 * while its users come and go. Before a document is opened or created, the list is swept: one
 * whose last other handle is gone is taken out and closed. A new document starts from a tiny
 * built-in PDF, written to a temporary file that is from then on reached through its open handle.
 */
#include "pdf-core/native/GADocNativeFactory.h"

#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

// The smallest PDF there is: no objects, not even a catalog.
constexpr std::string_view kEmptyDocument =
    "%PDF-1.4\r%"
    "\x80\x84\x88\x8c\x90\x94\x98\x9c\xa0\xa4\xa8\xac\xb0\xb4\xb8\xbc"
    "\xc0\xc4\xc8\xcc\xd0\xd4\xd8\xdc\xe0\xe4\xe8\xec\xf0\xf4\xf8\xfc"
    "\rxref\r0 1\r0000000000 65535 f \rtrailer\r<< /Size 1 >>\rstartxref\r43\r%%EOF\r\n";

// The startxref value depends on the bytes before the table: 10 up to the second percent sign, 32
// high bytes and a carriage return make 43. Any change up there must change that number too.
static_assert(kEmptyDocument.size() == 114);

// Close takes back one Open at a time, and users may have opened the document more than once.
void CloseAll(const GADoc& doc) {
  while (doc.GetImp()->IsLoaded()) doc.Close();
}

}  // namespace

void GADocNativeFactory::Install() { SetInstance(std::make_unique<GADocNativeFactory>()); }

// Documents that others still hold are not closed here; they merely lose this list's handle.
GADocNativeFactory::~GADocNativeFactory() { CloseUnused(); }

void GADocNativeFactory::CloseUnused() {
  // Closing tells listeners, who may open and close documents themselves.
  for (std::size_t i = 0; i < documents_.size();) {
    // A count of 1 is the list's own handle.
    if (documents_[i].GetImp()->GetRefCount() > 1) {
      ++i;
      continue;
    }
    // This copy keeps the document alive once its entry is gone. The entry goes before closing, so
    // that a listener that calls back into the factory finds a consistent list. The index stays,
    // since the next document has moved into this place.
    const GADoc unused = documents_[i];
    documents_.erase(documents_.begin() + static_cast<std::ptrdiff_t>(i));
    CloseAll(unused);
  }
}

GPathName GADocNativeFactory::GetWorkFolder() { return GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder); }

GADoc GADocNativeFactory::OpenDocument(const GPathName& path, const GBuffer& password, bool openForUpdate) {
  const GExceptionLocation location(path);
  if (!GFileSystem::FileExistsNoThrow(path)) throw GAExLowLevelNative(GACode::kCannotOpen);
  CloseUnused();
  GADoc doc(new GADocNativeImp(path, password, openForUpdate, nullptr));
  doc.Open();
  // Listed only after Open has succeeded; if it throws, the local handle is the last one and the
  // document goes with it.
  documents_.push_back(doc);
  return doc;
}

GADoc GADocNativeFactory::CreateDocument() {
  CloseUnused();
  GPathName path;
  GFileSystem::CreateUniqueFilePath(GPathName(GetWorkFolder(), GPathName("Nrv_NewDoc_XXXXX")), path);
  // The name goes at once, so that nothing stays behind however the process ends.
  const auto file = std::make_shared<GFileBase>(path, GFileBase::kRead | GFileBase::kWrite, true);
  file->WriteAt(0, kEmptyDocument.data(), kEmptyDocument.size());
  GADoc doc(new GADocNativeImp(path, GBuffer(), true, file));
  doc.Open();
  documents_.push_back(doc);
  return doc;
}
