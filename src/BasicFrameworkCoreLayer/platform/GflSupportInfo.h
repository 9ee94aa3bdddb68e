#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

// Writes the text that a user sends to support: product, machine, processes, languages and what lies in the product's
// folders. The library's start installs the one object; a derived class adds lines of its own.
class GflSupportInfo {
 public:
  GflSupportInfo();
  GflSupportInfo(const GflSupportInfo&) = delete;
  GflSupportInfo& operator=(const GflSupportInfo&) = delete;
  virtual ~GflSupportInfo();

  static GflSupportInfo* Get();
  static void Set(std::unique_ptr<GflSupportInfo> info);

  // The header tells of the product only.
  virtual void GetReport(GString& report, bool headerOnly);

 protected:
  virtual void AddSystemSection(GString& report);

  // These folders are listed without what is in them; files with these extensions are not listed.
  GTable<GString> excludedFolderNames_;
  GTable<GPathName> excludedFolders_;
  GTable<GString> excludedExtensions_;

 private:
  void AddEnvironment(std::string& report) const;
  void AddFolderListing(std::string& report, const GPathName& folder, std::int32_t level, std::int32_t depth) const;
  void AddFileLine(std::string& report, const GPathName& file, std::int32_t level) const;
};
