#pragma once

#include <cstdint>

#include "pdf-core/objects/GADoc.h"

class GADocSaveParams;

// What documents and those who work on them tell each other through GSignal: the keys, each with one type of message.

// Sent before a save; listeners may change the parameters.
struct GADocWillSaveMessage {
  GADoc doc;
  GADocSaveParams* params;
};
struct GADocDidSaveMessage {
  GADoc doc;
};
// Pages first to last of the source come behind page `position` of the document (-1: at the front).
struct GADocInsertPagesMessage {
  GADoc doc;
  std::int32_t position;
  GADoc source;
  std::int32_t first, last;
};
struct GADocDeletePagesMessage {
  GADoc doc;
  std::int32_t first, last;
};
struct GADocReplacePagesMessage {
  GADoc doc;
  std::int32_t first, last;
};
struct GADocDidChangePagesMessage {
  GADoc doc;
  std::int32_t first, last;
  std::int32_t change;
};
struct GAOCDidChangeMessage {
  GADoc doc;
};
// What changed about a signature field: its dictionary, and its value where it has one.
struct GADocDigSignatureMessage {
  GADoc doc;
  GADict field;
  GAObject value;
};

enum GADocSignal : std::intptr_t {
  // With a GADoc.
  kGAWillChangeDoc = 700,
  kGADidChangeDoc = 701,
  kGAWillReplaceDoc = 702,
  kGADidReplaceDoc = 703,
  kGAStateGoes = 705,  // what was derived from the document's objects no longer holds
  kGAWillClose = 707,
  kGADidClose = 708,
  kGAWillMovePages = 720,
  kGADidMovePages = 721,

  kGAWillSave = 704,  // GADocWillSaveMessage
  kGADidSave = 706,   // GADocDidSaveMessage

  // GADocInsertPagesMessage; the first two for pages of another document.
  kGAWillInsertPages = 712,
  kGADidInsertPages = 713,
  kGAWillInsertNewPages = 714,
  kGADidInsertNewPages = 715,

  kGADidDeletePages = 716,  // GADocDeletePagesMessage
  kGAWillDeletePages = 719,
  kGAWillReplacePages = 717,  // GADocReplacePagesMessage
  kGADidReplacePages = 718,
  kGADidChangePages = 722,  // GADocDidChangePagesMessage

  // GPair<GADoc, std::int32_t> with the index of a page.
  kGADidChangePageContent = 737,
  kGADidChangePageResources = 738,

  // GADocDigSignatureMessage
  kGAWillSign = 744,
  kGADidSign = 745,
  kGASigningFailed = 746,
  kGADidAddSignatureField = 747,
  kGADidRemoveSignatureField = 748,
  kGAWillRemoveSignature = 749,
  kGADidRemoveSignature = 750,

  kGAOCDidChange = 752,  // GAOCDidChangeMessage
};
