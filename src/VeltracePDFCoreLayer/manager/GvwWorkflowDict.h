#pragma once

#include <cstdint>

#include "pdf-core/objects/GADoc.h"

// The first generation of a document's history, as it lies in the catalogue: "NVRL:Norvane" / "VeltraceWF" with the
// "Sessions", each a stream that holds a small PDF file, a "Stamp" of the file as it was before, and the "FileMapping"
// from keys to the files that sessions started from. Reading creates nothing; what is missing or of another type reads
// as the null object, or as an empty handle.
class GvwWorkflowDict {
 public:
  explicit GvwWorkflowDict(const GADoc& doc) : doc_(doc) {}

  GAObject GetVeltraceDict() const;
  GAArray GetSessionsArray() const;
  GAObject GetHistoryEntry(std::int32_t index) const;
  GADict GetFileMapping() const;
  // The 20 bytes; false, with those before the first bad one, for anything else.
  bool GetWorkflowStamp(GBuffer& stamp) const;

  GADict GetOrCreateVeltraceDict() const;  // a new one gets the stamp
  GAArray GetOrCreateSessionsArray() const;
  GADict GetOrCreateFileMapping() const;
  // The private dictionary that holds it, where others keep theirs.
  GADict GetOrCreatePrivateDict() const;
  void Remove() const;

  // An entry's list of what was changed in the file after its stamp was taken.
  static GAArray GetStampChanges(const GADict& entry);
  static GAArray GetOrCreateStampChanges(const GADict& entry);

 private:
  GADoc doc_;
};
