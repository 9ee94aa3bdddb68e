#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "MutatorLayer/profiles/GfmAcquiredFile.h"
#include "MutatorLayer/profiles/GmActionListFile.h"
#include "MutatorLayer/profiles/GmProfileFile.h"

// The working copy of a profile; without a source, a new one without items. Ask IsValid first.
class GmAcquiredProfile final : public GfmAcquiredFile {
 public:
  GmAcquiredProfile() : file_(GetWorkingCopyPath(), true) {}
  explicit GmAcquiredProfile(const GPathName& source) : GfmAcquiredFile(source), file_(GetWorkingCopyPath(), false) {}

  GfmFile& GetFile() override { return file_; }
  const GfmFile& GetFileConst() const override { return file_; }
  GmProfileFile& GetProfileFile() { return file_; }
  // Do not keep it across a save.
  GmProfile* GetProfile() const { return file_.GetProfile(); }

 private:
  GmProfileFile file_;
};

// A profile as the parameter of an action: a copy of its own, which clones share. Null when it can't be made.
inline std::shared_ptr<GmProfile> GmShareCopy(const GmProfile& source) {
  const auto copy = std::make_shared<GmAcquiredProfile>();
  if (!copy->IsValid() || !copy->GetProfile()->CopyFrom(source)) return nullptr;
  return std::shared_ptr<GmProfile>(copy, copy->GetProfile());
}
template <>
struct GValueType<std::shared_ptr<GmProfile>> : GValueTypeCode<1026> {};

// The working copy of an action list.
class GmAcquiredActionList final : public GfmAcquiredFile {
 public:
  GmAcquiredActionList() : file_(GetWorkingCopyPath(), true) {}
  explicit GmAcquiredActionList(const GPathName& source)
      : GfmAcquiredFile(source), file_(GetWorkingCopyPath(), false) {}

  GfmFile& GetFile() override { return file_; }
  const GfmFile& GetFileConst() const override { return file_; }
  GmActionListFile& GetActionListFile() { return file_; }
  GmActionList* GetActionList() const { return file_.GetActionList(); }

 private:
  GmActionListFile file_;
};
