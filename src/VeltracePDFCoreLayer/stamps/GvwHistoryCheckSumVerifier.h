#pragma once

#include <map>
#include <vector>

#include "VeltracePDFCoreLayer/stamps/GvwFileDigest.h"
#include "pdf-core/objects/GADoc.h"

// Tells whether the first bytes of a document's file are those that a stamp was taken of. Signatures that were filled
// in since, the stamp itself, and a digit of the header that a later session says it changed don't count. Sessions are
// best asked about in their order: then the file is read about once.
class GvwHistoryCheckSumVerifier {
 public:
  // The document's session streams, oldest first, and signatures that were taken out of it since it was saved.
  GvwHistoryCheckSumVerifier(const GADoc& doc, const std::vector<GAObject>& sessions,
                             const std::vector<GAObject>& removedSignatures = {});

  // `index` is the session's place in the list. One that was made from the second generation's data, and not by a save
  // of its own, has no signature to care for.
  bool VerifySession(const GBuffer& stamp, std::int32_t index, bool isSigned = true);
  // The document's own one, of 20 bytes, from before its first session.
  bool VerifyChecksum(const GBuffer& checksum);

 private:
  struct Signature {
    std::int64_t gapStart, gapEnd;
    std::int64_t rangeStart, rangeEnd;  // of the text of its range; -1 where that was not found
  };

  void CollectSignatures();
  void CollectPageSignatures();
  void AddSignature(const GAObject& signature, const GAObject& holder);
  std::vector<GvwFileMask> GetHeaderMask(std::int32_t index) const;
  void AddStampMask(const GAObject& session, std::int64_t length, std::vector<GvwFileMask>& masks) const;

  const GADoc doc_;
  GAPDFFile* const file_;  // null for a document without one
  const std::vector<GAObject> sessions_;
  std::map<std::int64_t, Signature> signatures_;  // by the length that they cover
  GvwFileDigest digest_;
};
