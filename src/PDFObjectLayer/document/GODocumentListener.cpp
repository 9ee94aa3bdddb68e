/*
 * Turns signals about the underlying PDF document into those of the model document and drops
 * cached state along the way. Each Receive asks IsOurs first, then goes through WillChange,
 * DidChange or RefreshPages, or only resets the caches. Announcements go out before a reset and
 * completions after it, so that listeners can still use the old state in the first case and meet
 * no stale caches in the second.
 */
#include "PDFObjectLayer/document/GODocumentListener.h"

#include "PDFObjectLayer/document/GODocument.h"

GODocumentListener::GODocumentListener(GODocument& document) : document_(document) {
  GReceiver<GADocWillSaveMessage>::Subscribe(kGAWillSave);
  GReceiver<GADocDidSaveMessage>::Subscribe(kGADidSave);
  // A key added here that tells of something done also needs a case in Receive, since the default
  // branch there takes it for an announcement.
  for (const GADocSignal key : {kGAStateGoes, kGAWillMovePages, kGADidMovePages, kGAWillChangeDoc, kGAWillReplaceDoc,
                                kGADidChangeDoc, kGADidReplaceDoc, kGAWillClose}) {
    GReceiver<GADoc>::Subscribe(key);
  }
  for (const GADocSignal key : {kGADidChangePageContent, kGADidChangePageResources}) {
    GReceiver<GPair<GADoc, std::int32_t>>::Subscribe(key);
  }
  for (const GADocSignal key : {kGAWillInsertPages, kGADidInsertPages, kGAWillInsertNewPages, kGADidInsertNewPages}) {
    GReceiver<GADocInsertPagesMessage>::Subscribe(key);
  }
  for (const GADocSignal key : {kGAWillDeletePages, kGADidDeletePages}) {
    GReceiver<GADocDeletePagesMessage>::Subscribe(key);
  }
  for (const GADocSignal key : {kGAWillReplacePages, kGADidReplacePages}) {
    GReceiver<GADocReplacePagesMessage>::Subscribe(key);
  }
  GReceiver<GADocDidChangePagesMessage>::Subscribe(kGADidChangePages);
  GReceiver<GAOCDidChangeMessage>::Subscribe(kGAOCDidChange);
}

bool GODocumentListener::IsOurs(const GADoc& doc) const { return doc == document_.GetGADocRefConst(); }

void GODocumentListener::WillChange(bool reset) {
  GSignal<GODocument*>::For(kGOWillChangeDocument).Emit(&document_);
  if (reset) document_.ResetCaches(true);
}

void GODocumentListener::DidChange(bool reset) {
  if (reset) document_.ResetCaches(true);
  GSignal<GODocument*>::For(kGODidChangeDocument).Emit(&document_);
}

// Both ends are included. The 64-bit counter lets the loops end even if last is the largest int32.
// The announcements for the whole range go out before the purge, the completions after it.
void GODocumentListener::RefreshPages(std::int32_t first, std::int32_t last) {
  for (std::int64_t page = first; page <= last; ++page) {
    GSignal<GPair<GODocument*, std::int32_t>>::For(kGOWillChangePage)
        .Emit({&document_, static_cast<std::int32_t>(page)});
  }
  document_.PurgePageCache();
  for (std::int64_t page = first; page <= last; ++page) {
    GSignal<GPair<GODocument*, std::int32_t>>::For(kGODidChangePage)
        .Emit({&document_, static_cast<std::int32_t>(page)});
  }
}

void GODocumentListener::Receive(std::intptr_t key, const GADoc& doc) {
  if (!IsOurs(doc)) return;
  switch (key) {
    case kGAStateGoes:
      document_.ResetCaches(true);
      break;
    case kGADidChangeDoc:
    case kGADidReplaceDoc:
    case kGADidMovePages:
      DidChange();
      break;
    default:
      WillChange();
  }
}

// The caches stay while the save is under way; the message that it is done drops them through
// DidChange.
void GODocumentListener::Receive(std::intptr_t, const GADocWillSaveMessage& message) {
  if (IsOurs(message.doc)) WillChange(false);
}

void GODocumentListener::Receive(std::intptr_t, const GADocDidSaveMessage& message) {
  if (IsOurs(message.doc)) DidChange();
}

void GODocumentListener::Receive(std::intptr_t, const GPair<GADoc, std::int32_t>& message) {
  if (!IsOurs(message.first)) return;
  // The page's pin must not keep its old state.
  const GTable<std::int32_t> pins = document_.pinnedPages_;
  // The same page can be in the table more than once, so removal goes on until none is left. The
  // copy brings the pins back after the refresh.
  while (document_.pinnedPages_.RemoveValue(message.second)) {
  }
  RefreshPages(message.second, message.second);
  document_.pinnedPages_ = pins;
}

void GODocumentListener::Receive(std::intptr_t key, const GADocInsertPagesMessage& message) {
  if (!IsOurs(message.doc)) return;
  // While keepPagesOnInsert_ is set, an insertion leaves the caches alone, but the signals still
  // go out.
  const bool reset = !document_.keepPagesOnInsert_;
  if (key == kGADidInsertPages || key == kGADidInsertNewPages) {
    DidChange(reset);
  } else {
    WillChange(reset);
  }
}

void GODocumentListener::Receive(std::intptr_t key, const GADocDeletePagesMessage& message) {
  if (!IsOurs(message.doc)) return;
  key == kGADidDeletePages ? DidChange() : WillChange();
}

void GODocumentListener::Receive(std::intptr_t key, const GADocReplacePagesMessage& message) {
  if (!IsOurs(message.doc)) return;
  key == kGADidReplacePages ? DidChange() : WillChange();
}

// A change of another kind causes neither a signal nor a purge here.
void GODocumentListener::Receive(std::intptr_t, const GADocDidChangePagesMessage& message) {
  // The kinds that touch what pages show.
  if (IsOurs(message.doc) && message.change >= 7 && message.change <= 10) RefreshPages(message.first, message.last);
}

// Drops the caches without emitting a change signal.
void GODocumentListener::Receive(std::intptr_t, const GAOCDidChangeMessage& message) {
  if (IsOurs(message.doc)) document_.ResetCaches(true);
}
