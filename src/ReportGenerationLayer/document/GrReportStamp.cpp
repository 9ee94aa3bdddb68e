/*
 * Writes a fingerprint of a saved file over placeholder numbers inside that file.
 * GrWriteReportStamp finds the last placeholder, closes the gap before it, computes the stamp from
 * the bytes around it and patches it in. Numbers are padded to fixed widths, so no step changes
 * the file's length. The digest leaves out the numbers' own characters, so it can be computed
 * again after patching.
 */
#include "ReportGenerationLayer/document/GrReportStamp.h"

#include <openssl/evp.h>

#include <algorithm>
#include <memory>
#include <string>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAScalars.h"

namespace {

constexpr std::int32_t kStampBytes = 24, kStampPlaceholder = 999;
constexpr std::int64_t kStampTextLength = 4 * kStampBytes - 1, kStampBlock = 1 << 16;

// Pads the first number to 3 characters and the others to 4, which makes 3 + 23 * 4 = 95. The
// numbers must have at most 3 digits, or the unsigned difference wraps around.
template <class GetNumber>
std::string MakeStampText(GetNumber&& getNumber) {
  std::string text;
  for (std::int32_t i = 0; i < kStampBytes; ++i) {
    const std::string digits = std::to_string(getNumber(i));
    text.append((i == 0 ? 3 : 4) - digits.size(), ' ').append(digits);
  }
  return text;
}

std::string GetPlaceholderText() {
  return MakeStampText([](std::int32_t) { return kStampPlaceholder; });
}

// Shorter at the end of the file.
std::string ReadFileBytes(const GFileBase& file, std::int64_t position, std::int64_t count) {
  std::string bytes(static_cast<std::size_t>(count), '\0');
  std::int64_t have = 0;
  while (have < count) {
    const std::int64_t read = file.ReadAt(position + have, bytes.data() + have, count - have);
    // A read may bring less than was asked for; only 0 ends the loop early.
    if (read == 0) break;
    have += read;
  }
  bytes.resize(static_cast<std::size_t>(have));
  return bytes;
}

}  // namespace

void GrInitReportStamp(const GAArray& stamp) {
  stamp.RemoveAll();
  for (std::int32_t i = 0; i < kStampBytes; ++i) stamp.Append(GANumber(stamp.GetDoc(), kStampPlaceholder));
}

std::int64_t GrFindStampOffset(const GFileBase& file) {
  const std::string wanted = GetPlaceholderText();
  // Goes back from the end block by block. A read reaches 95 bytes past its block, so that a
  // placeholder across the border is found, and rfind takes the last one.
  for (std::int64_t end = file.GetLength(); end > 0; end -= kStampBlock) {
    const std::int64_t start = std::max<std::int64_t>(end - kStampBlock, 0);
    const std::size_t found = ReadFileBytes(file, start, end - start + std::ssize(wanted)).rfind(wanted);
    if (found != std::string::npos) return start + static_cast<std::int64_t>(found);
  }
  return -1;
}

GBuffer GrComputeStamp(const GFileBase& file, std::int64_t offset) {
  const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> digest(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  bool isGood = digest && EVP_DigestInit_ex(digest.get(), EVP_md5(), nullptr);
  const auto add = [&](std::int64_t start, std::int64_t end) {
    for (; isGood && start < end; start += kStampBlock) {
      const std::string bytes = ReadFileBytes(file, start, std::min(kStampBlock, end - start));
      isGood = EVP_DigestUpdate(digest.get(), bytes.data(), bytes.size());
    }
  };
  const std::int64_t length = file.GetLength();
  add(0, offset);
  add(offset + kStampTextLength, length);
  unsigned char stamp[kStampBytes];
  unsigned int count = 0;
  if (!isGood || !EVP_DigestFinal_ex(digest.get(), stamp, &count)) throw GException();
  // MD5 fills 16 bytes and the length the other 8. A file of 1000 bytes gives 232, 3 and six
  // zeros.
  for (int shift = 0; count < kStampBytes; shift += 8) stamp[count++] = static_cast<unsigned char>(length >> shift);
  return GBuffer(std::string_view(reinterpret_cast<const char*>(stamp), sizeof stamp));
}

bool GrPatchStamp(GFileBase& file, std::int64_t offset, const GBuffer& stamp) {
  const std::string_view bytes = stamp.View();
  if (offset < 0 || bytes.size() != kStampBytes) return false;
  // The numbers of a stamp are at most 255, so a finished one never equals the placeholder, and a
  // second call changes nothing.
  if (ReadFileBytes(file, offset, kStampTextLength) != GetPlaceholderText()) return false;
  const std::string text =
      MakeStampText([&](std::int32_t i) { return static_cast<unsigned char>(bytes[static_cast<std::size_t>(i)]); });
  file.WriteAt(offset, text.data(), kStampTextLength);
  return true;
}

std::int64_t GrCloseStampGap(GFileBase& file, std::int64_t offset) {
  if (offset < 1 || ReadFileBytes(file, offset - 1, 1) != " ") return offset;
  // Writes as many bytes as it covers: the space moves from before the numbers to behind them.
  const std::string text = GetPlaceholderText() + " ";
  file.WriteAt(offset - 1, text.data(), std::ssize(text));
  return offset - 1;
}

bool GrWriteReportStamp(GFileBase& file) {
  // The gap comes first, because closing it moves the offset that both later steps need. A missing
  // placeholder passes through as -1, and then nothing is computed or written.
  const std::int64_t offset = GrCloseStampGap(file, GrFindStampOffset(file));
  return offset >= 0 && GrPatchStamp(file, offset, GrComputeStamp(file, offset));
}
