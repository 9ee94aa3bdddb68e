#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "LibraryCommon/GLCDocument.h"

class GfmAcquiredFile;
class GmMutator;
class GmProfile;

// What a host can learn about a profile or an action list.
struct GLCMutatorInfo {
  enum LockState : std::int32_t { kUnlocked = 0, kLocked = 1, kLockedFully = 2 };
  // What takes compiling.
  struct Detail {
    bool compiles = false, versionSupported = false, passesSyntaxCheck = false;
    GTable<GString> variableNames;
  };

  void Read(const GmMutator& mutator);
  void ReadDetail(GmMutator& mutator);

  GString name, company, author, description;
  GDateTime lastChanged;
  LockState lockState = kUnlocked;
  std::int32_t version = -1;  // major times 1000 plus minor
  std::uint32_t kind = kGLCUnknown;
  std::optional<Detail> detail;
};

// A profile or an action list that the host opened. Its content is there only while it is open; what was learnt about
// it stays.
class GLCDocumentMutator final : public GLCDocument {
 public:
  // `kind` is kGLCProfile or kGLCActionList. 3203 for a file that holds no valid one, here and at every opening.
  GLCDocumentMutator(const GPathName& path, std::uint32_t kind);
  ~GLCDocumentMutator() override;

  std::uint32_t GetClassCode() const override { return kGLCMutators; }
  // With `quick` it has only such detail as was asked for before.
  const GLCMutatorInfo& GetInfo(bool quick);

  // Only while it is open, else 3006. Do not keep the first two across a save.
  GmMutator& GetMutator();
  GmProfile& GetProfile();  // 3204 for an action list
  // A profile is written in the current format; 3606 for one of a later major version. 3014 when the file could not be
  // written: the old one is whole then, and the document still stands for its own.
  void SaveAs(const GPathName& path);

 private:
  void Load() override;
  void Unload() override;
  bool SaveProfile(const GPathName& path);

  const bool isProfile_;
  std::unique_ptr<GfmAcquiredFile> file_;
  GLCMutatorInfo info_;
};
