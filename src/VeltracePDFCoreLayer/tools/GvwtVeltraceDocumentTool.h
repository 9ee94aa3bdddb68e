#pragma once

#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "VeltracePDFCoreLayer/manager/GvwSessionManager.h"
#include "VeltracePDFCoreLayer/tools/GvwtCertificateTool.h"

class GvwClientMessage;

// No certificate of the document has this instance identifier.
class GvwCertificateIDException final : public GException {
 public:
  static constexpr std::int32_t kCode = 1201200;
  explicit GvwCertificateIDException(const GBuffer& instance) : GException(kCode), instance_(instance.View()) {}
  const GBuffer& GetInstanceID() const { return instance_; }

 private:
  GBuffer instance_;
};

// All that is done with the history of one open document goes through its tool, which tells the clients of
// certification what changed.
class GvwtVeltraceDocumentTool final : private GObserver {
 public:
  explicit GvwtVeltraceDocumentTool(const GADoc& doc);
  ~GvwtVeltraceDocumentTool() override;

  GvwSessionManager& GetSessionManager() { return manager_; }
  bool IsVeltraceDocument() const { return manager_.IsVeltraceDocument(); }
  void StartWorkflow();
  void MergeHistory(GvwtVeltraceDocumentTool& source, bool dropLast);
  void CheckSessionChange(std::uint32_t categories);

  // Those of the session in progress.
  const std::vector<std::unique_ptr<GvwtCertificateTool>>& GetCertificateTools();
  GvwtCertificateTool& GetCertificateTool(const GBuffer& instance);  // or throws
  // Null when its handler refuses it.
  GvwtCertificateTool* AddCertificate(const GvwCertificateID& id);
  void RemoveCertificateAt(std::int32_t index);
  void RemoveAllCertificates();

 private:
  void Update(GSubject& subject) override;
  void UpdateWithMessage(GSubject& subject, std::int32_t message) override;
  void BuildCertificateTools();
  void AddCertificateTool(std::unique_ptr<GvwtCertificateTool> tool);
  void NotifyDocumentChanged();
  static void NotifyObservers(const GvwCertificateID& id, const GvwClientMessage& message);

  const GADoc doc_;
  GvwSessionManager manager_;
  std::vector<std::unique_ptr<GvwtCertificateTool>> certificates_;
};

// The tools of all open documents. Each is made when it is first asked for, and goes when its document closes.
class GvwtVeltraceDocumentToolManager final : private GReceiver<GADoc>, private GReceiver<GADocInsertPagesMessage> {
 public:
  static GvwtVeltraceDocumentToolManager& Instance();
  static void ReleaseInstance();
  GvwtVeltraceDocumentToolManager();

  // Null for a document that is being closed.
  GvwtVeltraceDocumentTool* GetDocumentTool(const GADoc& doc);

 private:
  void Receive(std::intptr_t key, const GADoc& doc) override;
  void Receive(std::intptr_t key, const GADocInsertPagesMessage& message) override;

  std::unordered_map<GADoc, std::unique_ptr<GvwtVeltraceDocumentTool>> tools_;
  std::unordered_set<GADoc> closing_;
};
