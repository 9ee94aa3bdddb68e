#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <unordered_map>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightState.h"
#include "VeltracePDFCoreLayer/preflight/GvpSignOffs.h"
#include "VisitorFrameworkLayer/certification/GvwCertificateID.h"
#include "VisitorFrameworkLayer/certification/GvwClientMessage.h"

class GPathName;
class GmAcquiredProfile;
class GmProfile;
class GOVTable;

// The preflight that a document carries in one certificate of its history: the profile it is held to, the findings of
// the last run, what was signed off of them, and how it ended. There is one of these for each open document.
class GvpPreflightData final : private GvwClientObserver {
 public:
  // Only while the module runs; good until the document is closed.
  static GvpPreflightData& Get(const GADoc& doc);
  explicit GvpPreflightData(const GADoc& doc);

  enum class Stored { kDone, kNoCertificate, kInvalidProfile, kUsesVariables };
  // Null takes the profile away. What the last run found no longer counts.
  Stored SetProfile(GmProfile* profile);
  // Null when there is none. It stays good whatever becomes of the certificate.
  std::shared_ptr<GmProfile> GetProfile();

  const GADoc& GetDoc() const { return doc_; }

  // These four answer false without the certificate. They read and write files of their layers; an empty path takes
  // away what is stored.
  bool SetReportDatabase(const GPathName& file);
  bool SetSignOffDatabase(const GPathName& file);
  // 2, or 1 for findings in the old form; 0 for none, and for those that no longer hold.
  std::int32_t GetReportDatabaseVersion() const;
  std::int32_t ExtractReportDatabase(const GPathName& file) const;
  // As they are stored. Who wants to read them asks the next one.
  bool ExtractSignOffDatabase(const GPathName& file) const;
  GvpSignOffs& GetSignOffs() { return signOffs_; }

  // Whether the findings are those of the document as it now is, so that a run with the same profile would find the
  // same. They no longer are as soon as anything is logged, however small.
  void SetFindingsCurrent(bool areCurrent);
  bool AreFindingsCurrent() const;
  // A digest of how the run converted the colours that it judged; empty for plain formulas.
  void SetColorSettings(const GBuffer& digest);
  GBuffer GetColorSettings() const;
  // Whether the library wrote the document's file as it lies there.
  bool IsFileAsSaved() const;
  // Whether another program changed the document after the certificate was written.
  bool WasEditedOutsideSince() const;

  // kErrors, kWarnings or kSuccess, and what the report says of it.
  bool SetPreflightResult(GvpPreflightState result, const GString& summary);
  GvpPreflightState GetPreflightState();

 private:
  void Update(const GvwClientMessage& message) override;
  bool IsPreflightCertificate(const GBuffer& instance) const;
  bool FindCertificate(GBuffer& instance) const;
  bool FindOrCreateCertificate(GBuffer& instance) const;
  bool HasFindings(GBuffer& instance) const;
  void StoreProfile(const GBuffer& instance, GmProfile* profile);
  std::shared_ptr<GmProfile> GetCertificateProfile(const GBuffer& instance);
  void ForgetFormerProfiles();
  void RemoveData(const GBuffer& instance, const char* name);
  bool SetDatabase(const char* name, const GPathName& file);

  const GADoc doc_;
  GvpSignOffs signOffs_{*this};
  std::map<std::string, std::shared_ptr<GmAcquiredProfile>> profiles_;  // by certificate; null for none
};

// What of a document the findings of these visitors rest on: a mask of GOVCertify.
std::uint32_t GvpGetCheckedZones(const GOVTable& visitors);

// Counted. Certification must run before it starts, and until it has stopped.
void GvpStartModule();
void GvpStopModule();
