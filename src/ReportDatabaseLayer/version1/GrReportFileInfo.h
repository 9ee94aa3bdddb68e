#pragma once

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "ReportDatabaseLayer/values/GrFileFacts.h"

class GODocument;

// What an old report says about the file it describes and the profile that checked it. It lies under "FileInfo" in the
// report's private data, with the identifiers, paths, dates, Info entries and version only.
class GrReportFileInfo {
 public:
  GrReportFileInfo() = default;
  // Of the document itself, or with `fromReport` what that report has stored. What can't be read keeps its default.
  GrReportFileInfo(const GODocument& document, bool fromReport);

  const GrFileFacts& GetFacts() const { return facts_; }
  const GString& GetRelativePath() const { return relativePath_; }
  void SetRelativePath(const GString& colonPath) { relativePath_ = colonPath; }
  GPathName GetDocumentPath() const {
    GPathName path;
    path.SetFromColonPath(facts_.path);
    return path;
  }
  struct Profile {
    GString name, author, company;
  };
  const Profile& GetProfile() const { return profile_; }
  void SetProfile(const GString& name, const GString& author, const GString& company) {
    profile_ = {name, author, company};
  }

  // As stored, or as people read them; a text that is no PDF date stays as it is.
  GString GetCreationDateText(bool formatted, bool keepZone) const;
  GString GetModificationDateText(bool formatted, bool keepZone) const;
  static GString FormatDateText(const GString& date, bool keepZone);

  // Puts "FileInfo" into the target.
  void WriteTo(const GADoc& doc, const GADict& target) const;

 private:
  void ReadFrom(const GADict& stored);

  GrFileFacts facts_;
  GString relativePath_;
  Profile profile_;
};
