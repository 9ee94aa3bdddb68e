/*
 * Reads an old database of either kind and writes its entries out as single files, all at once or
 * one by one. The constructor finds out which kind the database is, and the conversions then work
 * through the common base class. Convert relies on a mark in the database to avoid doing the work
 * twice, while ConvertOne looks in the target folder for a file that already matches the entry.
 * The default databases are tracked by a marker file instead, so they are left unmarked
 * themselves.
 */
#include "LibraryCommon/mutators/GLCOldMutatorDB.h"

#include <map>
#include <optional>
#include <string>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GFileIdentity.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystemIterator.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/include/NLM.h"
#include "MutatorLayer/old/GmLegacyMutatorDatabase.h"
#include "MutatorLayer/old/GmMutatorUpdater.h"
#include "MutatorLayer/profiles/GmActionListFile.h"
#include "MutatorLayer/profiles/GmProfileFile.h"

namespace {

constexpr std::int32_t kOwnProfilesFolder = 58, kOwnActionListsFolder = 59;

// By these a file may be the converted form of an entry. The texts are UTF-8.
struct MutatorMarks {
  // Part of the comparison, so that a profile and an action list with the same texts and date do
  // not match.
  std::int32_t fileType;
  GDateTime lastChanged;
  std::string name, author, company, description;

  explicit MutatorMarks(const GfmFileProperties& mutator)
      : fileType(mutator.GetFileType()->id),
        name(mutator.GetName().ToUTF8()),
        author(mutator.GetAuthor().ToUTF8()),
        company(mutator.GetCompany().ToUTF8()),
        description(mutator.GetDescription().ToUTF8()) {
    mutator.GetLastChanged(lastChanged);
  }
  // All six fields must be equal; one differing text is enough to tell two files apart.
  bool operator==(const MutatorMarks&) const = default;
};

// Tried as a profile first, then as an action list; a file that is neither has no marks. The marks
// are copies, so they outlast the file object, which is gone on return.
std::optional<MutatorMarks> ReadMutatorMarks(const GPathName& path) {
  if (const GmProfileFile file(path, false); file.IsWritable()) return MutatorMarks(*file.GetProfile());
  if (const GmActionListFile file(path, false); file.IsWritable()) return MutatorMarks(*file.GetActionList());
  return std::nullopt;
}

// Entries that were imported together may have all their marks in common.
bool HoldsSettingsOf(const GPathName& path, const GmMutator& mutator) {
  // The file is opened as the kind of the entry, so its marks must have matched before, file type
  // included; the cast relies on that.
  const auto isSame = [&](const GfmFile& file) {
    const GADict stored = static_cast<const GmMutator&>(*file.GetFileProperties()).GetDictionary();
    return stored.Get("Data"_name).IsEquivalent(mutator.GetDictionary().Get("Data"_name));
  };
  return mutator.GetMutatorKind() == GmMutator::kProfile ? isSame(GmProfileFile(path, false))
                                                         : isSame(GmActionListFile(path, false));
}

// Hosts ask for one entry after the other, so what was read in the last folder is remembered.
GPathName FindConvertedCopy(const GPathName& folder, const GmMutator& mutator) {
  struct Known {
    GFileIdentity identity;
    std::optional<MutatorMarks> marks;
  };
  // Allocated once and never deleted, so it lasts between calls and no destructor runs for it at
  // exit. The key is the native path.
  static auto& known = *new std::map<std::string, Known>;
  // Only files of the current folder stay known; going back to an earlier folder reads its files
  // again.
  std::erase_if(known, [&](const auto& entry) { return GPathName(entry.first).GetParent() != folder; });
  const MutatorMarks wanted(mutator);
  for (GFileSystemIterator i(folder, GFileSystemIterator::kIterateFiles, 0); i.GetCurrent(); i.Next()) {
    Known& file = known[i.GetCurrent()->GetNative()];
    const GFileIdentity identity = GFileIdentity::OfPath(*i.GetCurrent());
    // A file is read when it is new here or its identity has changed. Missing marks are remembered
    // too, so a file that is no mutator is not opened at every call.
    if (file.identity != identity) file = {identity, ReadMutatorMarks(*i.GetCurrent())};
    // The remembered marks are compared first, since the settings need the file opened again.
    // Missing marks never equal the wanted ones.
    if (file.marks == wanted && HoldsSettingsOf(*i.GetCurrent(), mutator)) return *i.GetCurrent();
  }
  return GPathName();
}

}  // namespace

GLCOldMutatorDB::DefaultPaths GLCOldMutatorDB::GetDefaultDatabasePaths(std::int32_t kind) {
  const auto in = [](const char* name) {
    return GPathName::GPathNameJoined(GFileSystem::GetSpecialFolder(kGlobalPrefsFolder), name);
  };
  if (kind == kProfiles) {
    return {in("Lumarin 4 Profiles DB.pdf"), in("PDF Profiles/From Old Database"),
            in("Converted Old PDF Profile DataBase")};
  }
  if (kind != kActionLists) throw GLCException(NLM_E_ARGUMENT);
  return {in("Lumarin 4 ActionList DB.pdf"), in("Action Lists/From Old Database"),
          in("Converted Old Action List DataBase")};
}

GLCOldMutatorDB::GLCOldMutatorDB(const GPathName& path)
    : database_(std::make_unique<GmLegacyActionListDatabase>(path)) {
  if (database_->GetCount() > 0) return;
  // No entries can mean an empty action list database, a profile database, or no database. The
  // answer is kept because the object is replaced below, and an empty action list database must
  // not be taken for a bad file.
  const bool isEmptyDatabase = database_->IsDatabase();
  // Released before the next object opens the same path; the assignment alone would keep both
  // alive for a moment.
  database_.reset();
  database_ = std::make_unique<GmLegacyProfileDatabase>(path);
  const GExceptionLocation location(path);
  if (!isEmptyDatabase && !database_->IsDatabase() && GFileSystem::FileExistsNoThrow(path)) {
    throw GLCException(NLM_E_MUTATOR_FILE);
  }
}

GLCOldMutatorDB::~GLCOldMutatorDB() = default;

void GLCOldMutatorDB::Convert(const GPathName& folder, bool keepUnmarked, bool convertAgain) {
  // Taken before the conversion. A database that already had the mark is converted again only with
  // `convertAgain`, and is not marked a second time.
  const bool wasConverted = database_->IsConverted();
  if (wasConverted && !convertAgain) return;
  if (!database_->ConvertAll(folder)) throw GLCException(NLM_E_SAVE);
  if (!keepUnmarked && !wasConverted) database_->MarkConverted();
}

// Asking twice for the same entry gives the same file as long as that file still matches; only
// otherwise is a new one written.
GPathName GLCOldMutatorDB::ConvertOne(std::int32_t id, const GPathName& folder) {
  const std::int32_t index = database_->FindIndexByID(id);
  if (index < 0) throw GLCException(NLM_E_MUTATOR_FILE);
  GPathName path = FindConvertedCopy(folder, *database_->GetMutator(index));
  if (path.IsEmpty()) path = database_->ConvertEntry(index, folder);
  if (path.IsEmpty()) throw GLCException(NLM_E_MUTATOR_FILE);
  return path;
}

void GLCConvertOldNorvaneDB(std::int32_t kind, bool convertAgain) {
  const GLCOldMutatorDB::DefaultPaths paths = GLCOldMutatorDB::GetDefaultDatabasePaths(kind);
  if (!convertAgain && GFileSystem::FileExistsNoThrow(paths.marker)) return;
  // The first `true` leaves the database unmarked, the second converts it even if it has a mark. A
  // failure throws here, before the marker is created, so the next call tries again.
  GLCOldMutatorDB(paths.database).Convert(paths.folder, true, true);
  GFileSystem::CreateFile(paths.marker);
}

void GLCUpdateMutatorDBs(const GPathName& profiles, const GPathName& actionLists) {
  GmMutatorUpdater::GetInstance().UpdateAll(profiles, GFileSystem::GetSpecialFolder(kOwnProfilesFolder), actionLists,
                                            GFileSystem::GetSpecialFolder(kOwnActionListsFolder));
}
