#pragma once

#include <exception>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"

// Preferences in a text file that people may edit. It is read at once; a missing file, or one that cannot be read,
// gives an empty module. Saving replaces the file as a whole and never loses what was not understood: after a read
// error it fails with that error, and of a file that was only partly understood it leaves a copy beside the new one.
class GPrefFileModule final : public GPrefModule {
 public:
  explicit GPrefFileModule(const GPathName& path, const GEncoding* encoding = nullptr);

  const GPathName& GetPath() const { return path_; }
  // False when something in the file could not be read; what stood before that counts.
  bool IsUnderstood() const { return understood_ && !readError_; }
  void Load() override;
  void Save() override;
  void SaveAs(const GPathName& path);

 private:
  GPathName path_;
  std::exception_ptr readError_;
  bool understood_ = true;
};
