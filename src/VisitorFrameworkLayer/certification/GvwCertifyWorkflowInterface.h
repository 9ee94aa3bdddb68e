#pragma once

#include <memory>

class GADoc;

// How visitors reach the certification of documents, which lies above them and sets the instance while it runs.
class GvwCertifyWorkflowInterface {
 public:
  static GvwCertifyWorkflowInterface* Instance();  // null while there is no certification
  static void SetInstance(std::unique_ptr<GvwCertifyWorkflowInterface> instance);

  virtual ~GvwCertifyWorkflowInterface() = default;
  virtual bool IsVeltraceDocument(const GADoc& doc) = 0;
  // With them goes the document's history.
  virtual void RemoveAllCertificates(const GADoc& doc) = 0;
};
