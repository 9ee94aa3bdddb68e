#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/presets/GxfXmlPreset.h"
#include "MutatorLayer/files/GfmFactoryRegistry.h"

// A preset together with its file.
template <class Preset>
class GxfXmlPresetFile final : public GfmFile {
 public:
  GxfXmlPresetFile(const GPathName& path, bool isNew) : GfmFile(path) {
    if (!isNew) GxfXmlPresetFileReaderWriter::ReadFile(path, *preset_);
  }

  Preset* GetFileProperties() const override { return preset_.get(); }
  bool IsWritable() const override { return preset_->IsValid(); }
  bool Save() override {
    if (!IsWritable()) return false;
    GxfXmlPresetFileReaderWriter::WriteFile(*preset_, GetPath());
    preset_->SetModified(false);
    return true;
  }

 private:
  const std::unique_ptr<Preset> preset_ = std::make_unique<Preset>();
};

// The working copy of such a file; without a source, of a new one.
template <class File>
class GfmAcquiredFileT final : public GfmAcquiredFile {
 public:
  explicit GfmAcquiredFileT(const GPathName& source = GPathName())
      : GfmAcquiredFile(source), file_(GetWorkingCopyPath(), source.IsEmpty()) {}
  File& GetFile() override { return file_; }
  const File& GetFileConst() const override { return file_; }

 private:
  File file_;
};

template <class File>
class GfmFileBaseFactoryClientT final : public GfmFileBaseFactoryClient {
 public:
  std::unique_ptr<GfmFile> OpenFile(const GPathName& path, const GFileTypeRecord* type) const override {
    std::unique_ptr<GfmFile> file;
    GTry([&] { file = std::make_unique<File>(path, false); });
    return file && Fits(*file, type) ? std::move(file) : nullptr;
  }
  std::unique_ptr<GfmAcquiredFile> CreateAcquiredFile(const GPathName& path,
                                                      const GFileTypeRecord* type) const override {
    auto file = std::make_unique<GfmAcquiredFileT<File>>(path);
    return Fits(file->GetFile(), type) ? std::move(file) : nullptr;
  }
  std::unique_ptr<GfmAcquiredFile> CreateNewAcquiredFile(const GFileTypeRecord* type) const override {
    return CreateAcquiredFile(GPathName(), type);
  }

 private:
  static bool Fits(const GfmFile& file, const GFileTypeRecord* type) {
    return file.IsWritable() && file.GetFileProperties()->GetFileType() == type;
  }
};

// Lets variable sets be managed files.
void GvRegisterVariableSetFiles();
