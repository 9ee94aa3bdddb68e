/*
 * Declares a receiver with one private GReceiver base for each message type, so that the type of a
 * message picks the Receive overload and the key tells apart the signals that share a type. Only a
 * reference to the document is held, which therefore has to outlive the listener.
 */
#pragma once

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "pdf-core/objects/GADocMessages.h"

class GODocument;

// Hears what others do to the PDF document under a model document, drops what that one derived from the old state, and
// tells its listeners. Messages about other documents pass by.
class GODocumentListener final : private GReceiver<GADoc>,
                                 private GReceiver<GADocWillSaveMessage>,
                                 private GReceiver<GADocDidSaveMessage>,
                                 private GReceiver<GPair<GADoc, std::int32_t>>,
                                 private GReceiver<GADocInsertPagesMessage>,
                                 private GReceiver<GADocDeletePagesMessage>,
                                 private GReceiver<GADocDidChangePagesMessage>,
                                 private GReceiver<GADocReplacePagesMessage>,
                                 private GReceiver<GAOCDidChangeMessage> {
 public:
  explicit GODocumentListener(GODocument& document);

 private:
  bool IsOurs(const GADoc& doc) const;
  // With reset false the signal goes out but the caches stay, as before a save.
  void WillChange(bool reset = true);
  void DidChange(bool reset = true);
  // Signals each page from first to last, both included, around a single purge of the page cache.
  void RefreshPages(std::int32_t first, std::int32_t last);

  // Signals reach these overrides through the bases, so they can stay private.
  void Receive(std::intptr_t key, const GADoc& doc) override;
  void Receive(std::intptr_t key, const GADocWillSaveMessage& message) override;
  void Receive(std::intptr_t key, const GADocDidSaveMessage& message) override;
  void Receive(std::intptr_t key, const GPair<GADoc, std::int32_t>& message) override;
  void Receive(std::intptr_t key, const GADocInsertPagesMessage& message) override;
  void Receive(std::intptr_t key, const GADocDeletePagesMessage& message) override;
  void Receive(std::intptr_t key, const GADocDidChangePagesMessage& message) override;
  void Receive(std::intptr_t key, const GADocReplacePagesMessage& message) override;
  void Receive(std::intptr_t key, const GAOCDidChangeMessage& message) override;

  GODocument& document_;
};
