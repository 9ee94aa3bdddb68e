/*
 * Makes, reads and writes the stamps that GvwFileDigest computes. WriteInto works on a file that
 * is already saved: it finds the empty slot, digests the whole file around it and overwrites the
 * slot in place. That order matters, as the digest covers the final bytes and the file must not
 * change its length afterwards.
 */
#include "VeltracePDFCoreLayer/stamps/GvwStamp.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "VeltracePDFCoreLayer/format/Exception.h"
#include "VeltracePDFCoreLayer/stamps/GvwFileValue.h"
#include "pdf-core/file/GAPDFFile.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GASavedFile.h"

GBuffer GvwStamp::MakeEmpty() { return GBuffer(std::string_view("\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0", 16)); }

bool GvwStamp::IsEmpty(const GBuffer& stamp) {
  return std::all_of(stamp.begin(), stamp.end(), [](std::uint8_t byte) { return byte == 0; });
}

GBuffer GvwStamp::Compute(GAPDFFile& file, std::int64_t length) {
  return GvwFileDigest(GvwReadFrom(file)).ComputeStamp(length);
}

std::int64_t GvwStamp::GetCoveredLength(const GBuffer& stamp, const GADoc& doc) {
  if (stamp.GetLength() < GvwFileDigest::kStampLength) return 0;
  std::int64_t low = 0;
  // The highest byte comes first: 0, 1, 2, 3 gives 66051.
  for (int i = 12; i < 16; ++i) low = low << 8 | stamp[i];
  GAPDFFile* file = doc.GetPDFFile();
  constexpr std::int64_t kRound = std::int64_t{1} << 32;
  if (!file || file->GetLength() < kRound) return low;
  // Tries each length with the same low 32 bits. For a low part of 100 these are 100, 4294967396
  // and so on, until one is found at which a revision ends.
  for (std::int64_t length = low; length <= file->GetLength(); length += kRound) {
    if (length > 0 && doc.FindRevision(static_cast<std::uint64_t>(length)) >= 0) return length;
  }
  return low;
}

void GvwStamp::WriteInto(const GASavedFile& saved, const GAObject& session, const GAObject& signature) {
  GFileBase& file = *saved.GetFile();
  const GvwFileReader read = GvwReadFrom(file);
  const auto find = [&](const GAObject& object, const char* key) {
    const std::int64_t offset = saved.GetByteOffset(object);
    return offset < 0 ? GvwFileValue() : GvwFindFileValue(read, offset, key);
  };
  const GvwFileValue slot = find(session, "/Stamp");
  if (!slot.IsFound()) throw VT2::Exception(VT2::Exception::kNoPlaceForStamp);
  std::vector<GvwFileMask> masks{{slot.start, slot.end, GvwFileMask::kOmitted}};
  if (signature.IsValid()) {
    const GvwFileValue contents = find(signature, "/Contents"), range = find(signature, "/ByteRange");
    if (!contents.IsFound() || !range.IsFound()) throw VT2::Exception(VT2::Exception::kNoPlaceForStamp);
    masks.push_back({contents.start, contents.end, GvwFileMask::kContents});
    masks.push_back({range.start, range.end, GvwFileMask::kByteRange});
  }
  GBuffer stamp = GvwFileDigest(read).ComputeStamp(file.GetLength(), masks);
  saved.EncryptString(stamp, session);
  GBuffer digits;
  HexEncodeBuffer(stamp, digits);
  // Encryption comes after the digest and may alter the size. A plain stamp of 16 bytes needs 32
  // digits and two delimiters, so a slot of 34; any other fit would damage the bytes around it.
  if (digits.GetLength() + 2 != slot.GetLength()) {
    throw VT2::Exception(VT2::Exception::kNoPlaceForStamp);
  }
  file.WriteAt(slot.start + 1, digits.GetData(), digits.GetLength());
}
