#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "pdf-core/objects/GADocMessages.h"

class GvwEditLog;
class GvwEditLogRecord;

// Writes down what changes in a document while a session is active: what the document announces, and what others add.
// Each record tells the workflow which kinds of content it concerns, so that certificates lose what no longer holds.
class GvwEditLogger final : private GReceiver<GADoc>,
                            private GReceiver<GPair<GADoc, std::int32_t>>,
                            private GReceiver<GPair<GADoc, GADict>>,
                            private GReceiver<GPair<GADoc, GAObject>>,
                            private GReceiver<GAPageAddAnnotMessage>,
                            private GReceiver<GAPageRemoveAnnotMessage>,
                            private GReceiver<GADocDidChangePagesMessage>,
                            private GReceiver<GADocInsertPagesMessage>,
                            private GReceiver<GADocDeletePagesMessage>,
                            private GReceiver<GADocReplacePagesMessage> {
 public:
  GvwEditLogger(const GADoc& doc, GvwEditLog& log) : doc_(doc), log_(log) {}

  void StartListening();
  void StopListening();

  // Counted. Meanwhile nothing that the document announces is logged, and the last resume tells the workflow what
  // records said.
  void Suspend() { ++suspended_; }
  void Resume();

  std::int32_t AddRecord(std::int32_t application, const GvwEditLogRecord& record);
  bool RemoveRecord(std::int32_t number);
  // What comes next gets a record of its own in any case.
  void BeginRecord() { lastOrigin_ = Origin::kGeneral; }
  // By the current application; the record's number.
  std::int32_t LogChange(std::int32_t text, std::uint32_t categories);

 private:
  // One record stands for a run of changes of annotations.
  enum class Origin { kGeneral, kAnnotationAdded, kAnnotationChanged, kAnnotationRemoved };

  void Receive(std::intptr_t key, const GADoc& doc) override;
  void Receive(std::intptr_t key, const GPair<GADoc, std::int32_t>& message) override;
  void Receive(std::intptr_t key, const GPair<GADoc, GADict>& message) override;
  void Receive(std::intptr_t key, const GPair<GADoc, GAObject>& message) override;
  void Receive(std::intptr_t key, const GAPageAddAnnotMessage& message) override;
  void Receive(std::intptr_t key, const GAPageRemoveAnnotMessage& message) override;
  void Receive(std::intptr_t key, const GADocDidChangePagesMessage& message) override;
  void Receive(std::intptr_t key, const GADocInsertPagesMessage& message) override;
  void Receive(std::intptr_t key, const GADocDeletePagesMessage& message) override;
  void Receive(std::intptr_t key, const GADocReplacePagesMessage& message) override;

  template <class T>
  void Listen(std::initializer_list<std::intptr_t> keys);
  void ChangeSubscriptions();  // to what listening_ says
  bool Concerns(const GADoc& doc) const { return suspended_ == 0 && doc == doc_; }
  void Log(std::int32_t text, std::uint32_t categories, Origin origin, std::int32_t page = -1);
  void NotifyChange(std::uint32_t categories);

  const GADoc doc_;
  GvwEditLog& log_;
  Origin lastOrigin_ = Origin::kGeneral;
  std::uint32_t pending_ = 0;  // categories that the last resume tells
  std::int32_t suspended_ = 0;
  bool listening_ = false;
};
