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
// An annotation of the page came or went.
struct GAPageAddAnnotMessage {
  GAObject page;
  GADict annotation;
  std::int32_t pageIndex;
};
struct GAPageRemoveAnnotMessage {
  GAObject page;
  GADict annotation;
  std::int32_t pageIndex;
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

  kGAWillSave = 704,    // GADocWillSaveMessage
  kGADidSave = 706,     // GADocDidSaveMessage
  kGASaveFailed = 709,  // GADocDidSaveMessage; the document is as it was before the save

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

  // The library edits without these; it listens to others who edit a document.
  kGADidImportAnnotations = 710,     // GADoc
  kGADidChangeDict = 711,            // GPair<GADoc, GADict>
  kGAFirstBookmarkChange = 723,      // GPair<GADoc, GADict>, all of them
  kGALastBookmarkChange = 727,       //
  kGADidAddThread = 728,             // GADoc
  kGADidRemoveThread = 729,          // GADoc
  kGADidChangeThread = 730,          // GPair<GADoc, GADict>
  kGADidChangeThumbnails = 731,      // GADoc
  kGADidChangePageLabels = 732,      // GADoc
  kGADidAddToNameTree = 733,         // GPair<GADoc, GAObject>
  kGADidRemoveFromNameTree = 734,    // GPair<GADoc, GAObject>
  kGADidAddToNumberTree = 735,       // GPair<GADoc, GAObject>
  kGADidRemoveFromNumberTree = 736,  // GPair<GADoc, GAObject>
  kGADidAddAnnotation = 740,         // GAPageAddAnnotMessage
  kGADidRemoveAnnotation = 742,      // GAPageRemoveAnnotMessage

  kGAOCDidChange = 752,  // GAOCDidChangeMessage
};
