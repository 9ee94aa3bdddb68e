/*
 * Lets the host open, describe, save and close mutators through handles, and turns the mutator
 * databases of old releases into mutator files. A handle yields a key, and the document manager
 * finds the document by that key. Places to write to must be absolute paths, while files to read
 * must exist. The two functions that fetch a single converted mutator differ in where their paths
 * come from and share WriteConvertedMutator.
 */
#include <string>
#include <vector>

#include "LibraryCommon/mutators/GLCDocumentMutator.h"
#include "LibraryCommon/mutators/GLCOldMutatorDB.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLDocumentManager.h"
#include "LumarinLibrary/NLM_Frame.h"

namespace {

// The names stay the library's, until it is asked again.
void WriteVariableNames(const GTable<GString>& names, NLM_MutatorInfo* block) {
  // Allocated once and not destroyed at exit, so the host's pointers hold until the next request.
  // That request replaces the names even if it is for another mutator.
  static auto& bytes = *new std::vector<std::string>;
  static auto& texts = *new std::vector<NLM_Text>;
  bytes.clear();
  texts.clear();
  constexpr std::size_t kZeros = 2;  // ends UTF-16 too
  // All strings are stored before any pointer is taken. Growing the vector moves the strings, and
  // a short one keeps its characters inside itself, so pointers taken in this loop could go stale.
  for (const GString& name : names) {
    bytes.emplace_back(GLCStringToBytes(name, block->encoding).View()).append(kZeros, '\0');
  }
  for (std::string& name : bytes) {
    // The length leaves out the zeros: a name of three bytes is stored as five and reported as
    // three.
    texts.push_back({sizeof(NLM_Text), name.data(), static_cast<std::int32_t>(name.size() - kZeros)});
  }
  *block->variables = texts.empty() ? nullptr : texts.data();
  block->variableCount = names.GetCount();
}

// Fills in just what the host made room for: text and date targets that are null are skipped.
void WriteMutatorInfo(const GLCMutatorInfo& info, NLM_MutatorInfo* block, std::int32_t version) {
  const auto write = [&](const GString& text, NLM_Text* target) {
    if (target) GLCStringToBlock(text, block->encoding, target);
  };
  write(info.name, block->name);
  write(info.company, block->company);
  write(info.author, block->author);
  write(info.description, block->description);
  if (block->lastChanged) GLCDateTime::FromDateTime(info.lastChanged).WriteBlock(block->lastChanged);
  block->lockState = info.lockState;
  block->version = info.version;
  // Without detail the three flags keep what the host had in them.
  if (info.detail) {
    block->isUnderstood = info.detail->compiles;
    block->isVersionSupported = info.detail->versionSupported;
    block->isValid = info.detail->passesSyntaxCheck;
  }
  if (version > 1) block->kind = static_cast<std::int32_t>(info.kind);
  // The block's variables field points to the host's own pointer, so null means that the names
  // aren't wanted. If they are wanted but there is no detail, an empty table is written, which
  // gives the host a null pointer and a count of zero instead of old values.
  if (version > 3 && block->variables) {
    WriteVariableNames(info.detail ? info.detail->variableNames : GTable<GString>(), block);
  }
}

GPathName ReadPlaceForMutators(const NLM_FilePath* block) {
  const GPathName path = GLCFilePath::Read(block);
  // Tests the path as the host gave it, before it is normalized.
  if (path.IsRelative()) GLCThrow(NLM_E_ARGUMENT);
  return GLCFilePath::Normalize(path);
}

// Unlike ReadPlaceForMutators this doesn't itself refuse a relative path, but the file must be
// there.
GPathName ReadExistingMutatorFile(const NLM_FilePath* block) {
  const GPathName path = GLCFilePath::Normalize(GLCFilePath::Read(block));
  GLCFilePath::CheckFileExists(path);
  return path;
}

void WriteConvertedMutator(const GPathName& database, std::int32_t id, const GPathName& folder, std::int32_t encoding,
                           NLM_Text* path) {
  // The target and the encoding are checked first, so that a bad one is found before the
  // conversion does its work.
  GLCCheckBlock(path);
  GLCCheckEncodingEnum(encoding);
  GLCBytesToBlock(GLCFilePath::ToBytes(GLCOldMutatorDB(database).ConvertOne(id, folder), encoding), path);
}

}  // namespace

std::int32_t NLM_CreateMutatorHandle(const NLM_CreateMutatorBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    // Checked before opening, because a mutator whose handle has nowhere to go could not be
    // released by the host.
    GLCCheckHandleField(block->mutator);
    GLCNewDocHandle(GVLGetDocumentManager()->OpenMutator(ReadExistingMutatorFile(block->path)), block->mutator);
  });
}

std::int32_t NLM_DeleteMutatorHandle(NLM_MutatorHandle* mutator) {
  return NLM_Call([=] {
    // The key can be read only while the handle exists, so the handle goes last. If the manager
    // throws, the host still has it.
    GVLGetDocumentManager()->ReleaseMutator(GLCGetDocHandleKey(mutator));
    GLCReleaseDocHandle(mutator);
  });
}

std::int32_t NLM_GetMutatorInfo(const NLM_MutatorInfoBlock* block) {
  return NLM_Call([=] {
    using Info = NLM_MutatorInfo;
    GLCCheckBlock(block);
    const auto mutator = GVLGetDocumentManager()->GetMutator(GLCGetDocHandleKey(block->mutator));
    const std::int32_t version = GLCCheckBlockSize(
        block->info, {offsetof(Info, kind), offsetof(Info, quickOnly), offsetof(Info, variables), sizeof(Info)});
    const GLCDocument::WorkScope work(*mutator);
    // Blocks below version 3 have no quickOnly field and get the full information, as does a value
    // other than 1.
    WriteMutatorInfo(mutator->GetInfo(version > 2 && block->info->quickOnly == 1), block->info, version);
  });
}

std::int32_t NLM_SaveMutator(const NLM_SaveMutatorBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    // Read in a statement of its own because C++ leaves the order of arguments open. This way a
    // bad handle is reported before a bad path.
    const std::uint32_t key = GLCGetDocHandleKey(block->mutator);
    GVLGetDocumentManager()->SaveMutator(key, ReadPlaceForMutators(block->path));
  });
}

// What old releases left.

std::int32_t NLM_UpdateNorvaneMutatorDB(const NLM_UpdateMutatorsBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GPathName profiles = ReadPlaceForMutators(block->profiles);
    GLCUpdateMutatorDBs(profiles, ReadPlaceForMutators(block->actionLists));
  });
}

std::int32_t NLM_ConvertOldNorvaneDB(const NLM_ConvertOwnDatabaseBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    // Here any value but zero means yes.
    GLCConvertOldNorvaneDB(block->database, block->convertAgain != 0);
  });
}

std::int32_t NLM_GetConvertedMutatorFromOldNorvaneDB(const NLM_OwnConvertedMutatorBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GLCOldMutatorDB::DefaultPaths paths = GLCOldMutatorDB::GetDefaultDatabasePaths(block->database);
    WriteConvertedMutator(paths.database, block->id, paths.folder, block->encoding, block->path);
  });
}

std::int32_t NLM_ConvertOldDB(const NLM_ConvertDatabaseBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    // Both paths are checked before Convert begins.
    const GPathName folder = ReadPlaceForMutators(block->folder);
    GLCOldMutatorDB(ReadExistingMutatorFile(block->database))
        .Convert(folder, block->keepUnmarked != 0, block->convertAgain != 0);
  });
}

std::int32_t NLM_GetConvertedMutator(const NLM_ConvertedMutatorBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GPathName database = ReadExistingMutatorFile(block->database);
    WriteConvertedMutator(database, block->id, ReadPlaceForMutators(block->folder), block->encoding, block->path);
  });
}
