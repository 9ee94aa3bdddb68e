#pragma once

#include <memory>

#include "MutatorLayer/profiles/GfmFile.h"
#include "MutatorLayer/profiles/GmActionList.h"

class GODocument;

// A PDF file that holds one action list. A file that is missing, damaged or of another kind gives one without a list.
class GmActionListFile final : public GfmFile {
 public:
  // With `create` it is new and in memory alone until it is saved.
  GmActionListFile(const GPathName& path, bool create);
  ~GmActionListFile() override;

  // May be null or not valid. Every save that writes puts another in its place.
  GmActionList* GetActionList() const { return list_.get(); }
  GfmFileProperties* GetFileProperties() const override { return GetActionList(); }
  // A global change is not, unless the file is named like an action list or a temporary file.
  bool IsWritable() const override;
  bool Save() override;

 private:
  void Create();
  void Open();
  void Load();
  bool Write();

  std::unique_ptr<GODocument> document_;
  std::unique_ptr<GSettingsRepository> repository_;
  std::unique_ptr<GmActionList> list_;
};
