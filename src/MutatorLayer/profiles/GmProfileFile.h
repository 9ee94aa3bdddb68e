#pragma once

#include <memory>

#include "MutatorLayer/profiles/GfmFile.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "pdf-core/objects/GADoc.h"

// A PDF file that holds one profile. A file that is missing, damaged or of another kind gives one without a profile.
class GmProfileFile final : public GfmFile {
 public:
  // With `create` it is new and in memory alone until it is saved.
  GmProfileFile(const GPathName& path, bool create);
  ~GmProfileFile() override;

  // May be null or not valid. Every save that writes puts another in its place.
  GmProfile* GetProfile() const { return profile_.get(); }
  GfmFileProperties* GetFileProperties() const override { return GetProfile(); }
  bool IsWritable() const override { return profile_ && profile_->IsValid(); }
  bool Save() override;

 private:
  void Create();
  void Open();
  void Load();
  void StoreProfile();
  void Close();

  GADoc doc_;
  std::unique_ptr<GmProfile> profile_;
};
