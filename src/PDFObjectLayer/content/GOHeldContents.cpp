#include "PDFObjectLayer/content/GOHeldContents.h"

#include <unordered_map>

#include "PDFObjectLayer/content/GOContent.h"
#include "pdf-core/file/GAPDFFile.h"
#include "pdf-core/objects/GADoc.h"

namespace {

// Objects take the most, and what they hold, as the points of a path, takes some times its text.
std::int64_t EstimateMemory(const GOContent& content, std::int64_t textBytes) {
  constexpr std::int64_t kBytesPerObject = 500, kBytesPerTextByte = 8;
  return kBytesPerObject * (1 + content.GetObjectCount()) + kBytesPerTextByte * textBytes;
}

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
  // A sheet may well repeat a label of 50,000 objects a hundred times.
  constexpr std::int64_t kFreeBytes = std::int64_t{6} << 30, kBytesPerByte = 1000;
  GAPDFFile* const file = doc.GetPDFFile();
  const auto sum = HeldContents().ofFile.find(file);
  if (sum == HeldContents().ofFile.end() || sum->second <= kFreeBytes) return true;
  return file && sum->second <= kFreeBytes + kBytesPerByte * file->GetLength();
}

void GOHeldContents::Add(const GOContent& content, const GADoc& doc, std::int64_t textBytes) {
  const HeldContent added{doc.GetPDFFile(), EstimateMemory(content, textBytes)};
  if (HeldContents().contents.emplace(&content, added).second) HeldContents().ofFile[added.file] += added.bytes;
}

void GOHeldContents::Remove(const GOContent& content) {
  const auto found = HeldContents().contents.find(&content);
  if (found == HeldContents().contents.end()) return;
  const auto sum = HeldContents().ofFile.find(found->second.file);
  if ((sum->second -= found->second.bytes) == 0) HeldContents().ofFile.erase(sum);
  HeldContents().contents.erase(found);
}
