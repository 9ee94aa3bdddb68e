/*
 * Checks stamps against the present file by working out which of its first bytes have changed for
 * a known reason since the stamp was taken. The constructor collects the signatures into a map by
 * the length that they cover. VerifySession and VerifyChecksum then read the length out of the
 * stamp, gather masks for that length and leave the comparison to the digest that both share.
 * Positions of values come from scanning the object as it stood in the revision concerned, not as
 * it stands now.
 */
#include "VeltracePDFCoreLayer/stamps/GvwHistoryCheckSumVerifier.h"

#include <algorithm>
#include <unordered_set>

#include "PDFObjectLayer/forms/GODigitalSignatureSupport.h"
#include "VeltracePDFCoreLayer/stamps/GvwFileValue.h"
#include "VeltracePDFCoreLayer/stamps/GvwStamp.h"
#include "pdf-core/file/GAPDFFile.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GAStream.h"

namespace {

constexpr std::int32_t kChecksumLength = 20;
constexpr std::int64_t kByteRangeLength = 36;  // of the text that stands for one to be filled in

GAObject GetEntry(const GAObject& object, const GInternedName& key) {
  if (object.Is(kGAStream)) return GAStream::FromObject(object).GetDict().Get(key);
  return object.Is(kGADict) ? GADict::FromObject(object).Get(key) : GAObject();
}

template <class Visit>
void ForEachElement(const GAObject& array, const Visit& visit) {
  if (!array.Is(kGAArray)) return;
  GAArrayIterator elements(GAArray::FromObject(array));
  for (GAObject element; elements.Next(element);) visit(element);
}

bool GetInteger(const GAObject& object, std::int64_t& value) {
  if (!object.Is(kGANumber)) return false;
  value = static_cast<std::int64_t>(GANumber::FromObject(object).GetDouble());
  return true;
}

std::int64_t FindInRevision(const GADoc& doc, const GAObject& object, std::int32_t revision) {
  return static_cast<std::int64_t>(doc.GetByteOffsetInRevision(
      object.GetObjectNumber(), static_cast<std::uint16_t>(object.GetGeneration()), revision));
}

}  // namespace

// The digest reads through file_, so file_ has to stay declared in front of it. Removed signatures
// are added last and without a holder: for a direct one the text of its range is not looked up.
GvwHistoryCheckSumVerifier::GvwHistoryCheckSumVerifier(const GADoc& doc, const std::vector<GAObject>& sessions,
                                                       const std::vector<GAObject>& removedSignatures)
    : doc_(doc), file_(doc.GetPDFFile()), sessions_(sessions), digest_(GvwReadFrom(*file_)) {
  if (!file_) return;
  CollectSignatures();
  for (const GAObject& signature : removedSignatures) AddSignature(signature, GAObject());
}

// The same signature may turn up by several ways. The map keeps one entry for each covered length,
// and the last one added stays.
void GvwHistoryCheckSumVerifier::CollectSignatures() {
  const GADict root = doc_.GetRoot();
  const GAObject permissions = root.Get("Perms"_name);
  AddSignature(GetEntry(permissions, "DocMDP"_name), GAObject());
  // A direct permissions dictionary is written inside the catalog, so that is the object to scan
  // then.
  AddSignature(GetEntry(permissions, "UR3"_name), permissions.IsIndirect() ? permissions : root);
  for (const GAObject& session : sessions_) {
    ForEachElement(GetEntry(session, "StampChanges"_name), [&](const GAObject& change) {
      if (!GAIsName(GetEntry(change, "Type"_name), "RemovedDigSig"_name)) return;
      AddSignature(GetEntry(change, "SigRef"_name), GAObject());
    });
  }
  // The page that a field lay on may be gone, and so may the form.
  for (const auto& field : GODigitalSignatureSupport::GetSignedFields(doc_)) {
    const GADict dict = field->GetDict();
    AddSignature(dict.Get("V"_name), dict);
  }
  CollectPageSignatures();
}

void GvwHistoryCheckSumVerifier::CollectPageSignatures() {
  std::vector<GAObject> nodes{doc_.GetRoot().Get("Pages"_name)};
  // Each node is handled once, so a damaged page tree whose Kids lead back to a parent still comes
  // to an end.
  std::unordered_set<GAObject> seen;
  while (!nodes.empty()) {
    const GAObject node = nodes.back();
    nodes.pop_back();
    if (!node.Is(kGADict) || !seen.insert(node).second) continue;
    if (GAIsName(GetEntry(node, "Type"_name), "Pages"_name)) {
      ForEachElement(GetEntry(node, "Kids"_name), [&](const GAObject& kid) { nodes.push_back(kid); });
      continue;
    }
    ForEachElement(GetEntry(node, "Annots"_name), [&](const GAObject& annotation) {
      if (!GAIsName(GetEntry(annotation, "FT"_name), "Sig"_name)) return;
      AddSignature(GetEntry(annotation, "V"_name), annotation);
    });
  }
}

// `holder` is the object in which a direct signature is written.
void GvwHistoryCheckSumVerifier::AddSignature(const GAObject& signature, const GAObject& holder) {
  // The four numbers are two pairs of start and length, and the gap between the pairs holds the
  // contents. For example, 0 1000 5000 600 gives a gap from 1000 to 5000 and a covered length of
  // 5600.
  const GAObject range = GetEntry(signature, "ByteRange"_name);
  if (!range.Is(kGAArray) || GAArray::FromObject(range).GetCount() != 4) return;
  std::int64_t numbers[4];
  for (std::int32_t i = 0; i < 4; ++i) {
    if (!GetInteger(GAArray::FromObject(range).GetAt(i), numbers[i])) return;
    // Each number is held within the file's length before any are added, so the sums below can't
    // overflow.
    if (numbers[i] < 0 || numbers[i] > file_->GetLength()) return;
  }
  const std::int64_t end = numbers[2] + numbers[3];
  Signature found{numbers[0] + numbers[1], numbers[2], -1, -1};
  if (found.gapStart >= found.gapEnd || end > file_->GetLength()) return;

  const GAObject& place = signature.IsIndirect() ? signature : holder;
  std::vector<std::uint64_t> ends;
  doc_.GetRevisionOffsets(ends);
  // Finds the first revision that ends at or after the signature's end, which needs the ends in
  // rising order. With ends of 3000, 5600 and 9000, a signature that ends at 5600 belongs to index
  // 1.
  const auto revision = std::lower_bound(ends.begin(), ends.end(), static_cast<std::uint64_t>(end));
  if (place.IsValid() && place.IsIndirect() && revision != ends.end()) {
    try {
      const std::int64_t offset = FindInRevision(doc_, place, static_cast<std::int32_t>(revision - ends.begin()));
      const GvwFileValue text = GvwFindFileValue(GvwReadFrom(*file_), offset, "/ByteRange");
      found.rangeStart = text.start, found.rangeEnd = text.end;
    } catch (const GAException&) {  // it is not in that revision
    }
  }
  signatures_[end] = found;
}

// What the first later change of the version says that the header's last digit was.
std::vector<GvwFileMask> GvwHistoryCheckSumVerifier::GetHeaderMask(std::int32_t index) const {
  std::int64_t digit = -1;
  // An index of -1 starts with the first session. If session 1 says 4 and session 3 says 6,
  // session 0 is checked with 4 and session 1 with 6. The visitor can't stop the walk over a
  // session's changes, so it passes over the rest once a digit is found.
  for (std::size_t i = static_cast<std::size_t>(index + 1); i < sessions_.size() && digit < 0; ++i) {
    ForEachElement(GetEntry(sessions_[i], "StampChanges"_name), [&](const GAObject& change) {
      std::int64_t old = -1;
      if (digit >= 0 || !GAIsName(GetEntry(change, "Type"_name), "Version"_name)) return;
      if (GetInteger(GetEntry(change, "OldMinor"_name), old) && old >= 0 && old <= 9) digit = old;
    });
  }
  std::int32_t position, length, major, minor;
  if (digit < 0 || !GADocImp::ReadHeaderVersion(*file_->OpenStreamAt(0), position, length, major, minor)) return {};
  // The last character of the version text: at position 0 with a length of 8 it is byte 7. The
  // mask replaces one character, which is why only 0 to 9 were accepted above.
  const std::int64_t place = position + length - 1;
  return {{place, place + 1, GvwFileMask::kDigit, static_cast<char>('0' + digit)}};
}

// The stamp can't cover itself.
void GvwHistoryCheckSumVerifier::AddStampMask(const GAObject& session, std::int64_t length,
                                              std::vector<GvwFileMask>& masks) const {
  const std::int32_t revision = doc_.FindRevision(static_cast<std::uint64_t>(length));
  if (revision < 0 || !session.IsIndirect()) return;
  try {
    const std::int64_t offset = FindInRevision(doc_, session, revision);
    const GvwFileValue slot = GvwFindFileValue(GvwReadFrom(*file_), offset, "/Stamp");
    if (slot.IsFound()) masks.push_back({slot.start, slot.end, GvwFileMask::kOmitted});
  } catch (const GAException&) {  // then it doesn't hold either
  }
}

bool GvwHistoryCheckSumVerifier::VerifySession(const GBuffer& stamp, std::int32_t index, bool isSigned) {
  const std::int64_t length = GvwStamp::GetCoveredLength(stamp, doc_);
  if (!file_ || length == 0 || length > file_->GetLength()) return false;
  std::vector<GvwFileMask> masks = GetHeaderMask(index);
  // Only a signature that covers exactly the stamped length was still to be filled in then.
  // Earlier ones already had their contents and are digested as they are.
  const auto found = signatures_.find(length);
  if (isSigned && found != signatures_.end()) {
    const Signature& signature = found->second;
    masks.push_back({signature.gapStart, signature.gapEnd, GvwFileMask::kContents});
    if (signature.rangeStart >= 0) {
      // The filled-in text may be shorter than the one it replaced, so the mask spans at least 36
      // bytes: a text from 2000 to 2024 is masked up to 2036.
      masks.push_back({signature.rangeStart, std::max(signature.rangeEnd, signature.rangeStart + kByteRangeLength),
                       GvwFileMask::kByteRange});
    }
  }
  // The index has to be a place in the list here, while GetHeaderMask also takes -1.
  AddStampMask(sessions_[index], length, masks);
  return digest_.IsStampOf(stamp, length, std::move(masks));
}

bool GvwHistoryCheckSumVerifier::VerifyChecksum(const GBuffer& checksum) {
  if (!file_ || checksum.GetLength() != kChecksumLength) return false;
  const std::int64_t length = GvwStamp::GetCoveredLength(checksum, doc_);
  // With -1 every session counts as a later one, since this checksum is from before the first.
  return length <= file_->GetLength() && digest_.IsStampOf(checksum, length, GetHeaderMask(-1));
}
