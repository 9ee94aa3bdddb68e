#include "PDFObjectLayer/content/GOHeldContents.h"

#include <unordered_map>

#include "pdf-core/file/GAPDFFile.h"
#include "pdf-core/objects/GADoc.h"

namespace {

// What a content takes besides its objects, as text that would take as much.
constexpr std::int64_t kWorthOfAContent = 64;

struct HeldContent {
  const GAPDFFile* file;  // stands for the document
  std::int64_t bytes;
};

struct HeldContentSums {
  std::unordered_map<const GOContent*, HeldContent> contents;
  std::unordered_map<const GAPDFFile*, std::int64_t> ofFile;
};

HeldContentSums& HeldContents() {
  static auto& held = *new HeldContentSums;
  return held;
}

}  // namespace

bool GOHeldContents::HaveRoom(const GADoc& doc) {
  constexpr std::int64_t kFreeBytes = 128 << 20, kBytesPerByte = 32;
  GAPDFFile* const file = doc.GetPDFFile();
  const auto sum = HeldContents().ofFile.find(file);
  if (sum == HeldContents().ofFile.end() || sum->second <= kFreeBytes) return true;
  return file && sum->second <= kFreeBytes + kBytesPerByte * file->GetLength();
}

void GOHeldContents::Add(const GOContent& content, const GADoc& doc, std::int64_t bytes) {
  const HeldContent added{doc.GetPDFFile(), bytes + kWorthOfAContent};
  if (HeldContents().contents.emplace(&content, added).second) HeldContents().ofFile[added.file] += added.bytes;
}

void GOHeldContents::Remove(const GOContent& content) {
  const auto found = HeldContents().contents.find(&content);
  if (found == HeldContents().contents.end()) return;
  const auto sum = HeldContents().ofFile.find(found->second.file);
  if ((sum->second -= found->second.bytes) == 0) HeldContents().ofFile.erase(sum);
  HeldContents().contents.erase(found);
}
