/*
 * Keeps a list of items with, if wanted, an object for each, finds positions in it and turns it
 * into bytes with a hash and back. objects_ stays empty until the first object is appended, then
 * runs parallel to items_. positions_ is derived from objects_ on the first lookup and discarded
 * when that changes. MapObjects leads from positions in one signature to objects of another
 * through the pairs that Compare finds.
 */
#include "PDFObjectLayer/page/GOPageSignature.h"

#include <algorithm>

#include "PDFObjectLayer/core/GOException.h"

namespace {

constexpr std::size_t kSignatureWordSize = 4;

// Writing and reading both ask this, so moving a code to the other side would make stored
// signatures that hold it unreadable.
bool HasStoredValue(GOSignatureCode code) {
  using enum GOSignatureCode;
  switch (code) {
    case kBeginClippingGroup:
    case kBeginTextClippingGroup:
    case kBeginOldMarkedGroup:
    case kClipPath:
    case kClipText:
    case kBeginPage:
    case kPath:
    case kText:
    case kEarlierClipping:
      return true;
    default:
      return false;
  }
}

void AppendSignatureWord(GBuffer& out, std::uint32_t word) {
  // Lowest byte first on any machine: 0x12345678 becomes 78 56 34 12.
  for (std::size_t i = 0; i < kSignatureWordSize; ++i) out.AppendByte(static_cast<std::uint8_t>(word >> 8 * i));
}

std::uint32_t ReadSignatureWord(std::string_view bytes) {
  if (bytes.size() < kSignatureWordSize) throw GOSimpleException(GOCode::kCorruptPageSignature);
  std::uint32_t word = 0;
  for (std::size_t i = 0; i < kSignatureWordSize; ++i)
    word |= std::uint32_t{static_cast<std::uint8_t>(bytes[i])} << 8 * i;
  return word;
}

}  // namespace

std::int32_t GOPageSignature::FindItem(const Item& item, std::int32_t start) const {
  if (start < 0 || start >= GetCount()) return kNone;
  const auto found = std::find(items_.begin() + start, items_.end(), item);
  return found == items_.end() ? kNone : static_cast<std::int32_t>(found - items_.begin());
}

void GOPageSignature::SetPageIndex(std::int32_t index) {
  const auto page = std::ranges::find(items_, GOSignatureCode::kBeginPage, &Item::code);
  if (page != items_.end()) page->value = index;
}

void GOPageSignature::Append(const Item& item, GOObject* object) {
  items_.push_back(item);
  if (!object && objects_.empty()) return;
  // Earlier items get null: a first object that comes with the third item makes three entries, two
  // of them null.
  objects_.resize(items_.size());
  objects_.back() = object;
  if (!positions_.empty()) positions_.clear();
}

void GOPageSignature::Reserve(std::int64_t count) {
  items_.reserve(static_cast<std::size_t>(count));
  objects_.reserve(static_cast<std::size_t>(count));
}

void GOPageSignature::Clear() {
  items_.clear();
  version_ = kVersion;
  DropObjects();
}

GOObject* GOPageSignature::GetObject(std::int32_t position) const {
  // A negative position such as kNone becomes a huge index and fails the same test.
  const auto index = static_cast<std::size_t>(position);
  return index < objects_.size() ? objects_[index] : nullptr;
}

std::int32_t GOPageSignature::IndexOfObject(const GOObject* object) const {
  if (positions_.empty()) {
    positions_.reserve(objects_.size());
    for (std::size_t i = 0; i < objects_.size(); ++i) {
      // try_emplace keeps the first position of an object that stands at several.
      if (objects_[i]) positions_.try_emplace(objects_[i], static_cast<std::int32_t>(i));
    }
  }
  const auto found = positions_.find(object);
  return found == positions_.end() ? kNone : found->second;
}

void GOPageSignature::DropObjects() {
  // Assigning new containers also gives back their memory, which clear() would keep.
  objects_ = decltype(objects_)();
  positions_ = decltype(positions_)();
}

void GOPageSignature::WriteStored(GOStoredPageSignature& out) const {
  out.bytes.Clear();
  for (const Item& item : items_) {
    out.bytes.AppendByte(static_cast<std::uint8_t>(item.code));
    if (HasStoredValue(item.code)) AppendSignatureWord(out.bytes, static_cast<std::uint32_t>(item.value));
  }
  // The hash covers the bytes before it. kBeginPage with its value and kEndPage take 5 and 1
  // bytes, and 10 with the hash.
  AppendSignatureWord(out.bytes, out.bytes.Hash());
  out.version = version_;
}

void GOPageSignature::ReadStored(const GOStoredPageSignature& stored) {
  std::string_view bytes = stored.bytes.View();
  if (!bytes.empty()) {
    // One to three bytes give length 0, and ReadSignatureWord then throws on them.
    const std::size_t length = bytes.size() - std::min(bytes.size(), kSignatureWordSize);
    const std::uint32_t hash = ReadSignatureWord(bytes.substr(length));
    bytes = bytes.substr(0, length);
    if (hash != GBuffer::HashOf(bytes)) throw GOSimpleException(GOCode::kCorruptPageSignature);
  }
  std::vector<Item> items;
  while (!bytes.empty()) {
    Item item{static_cast<GOSignatureCode>(bytes[0])};
    bytes.remove_prefix(1);
    if (HasStoredValue(item.code)) {
      item.value = static_cast<std::int32_t>(ReadSignatureWord(bytes));
      bytes.remove_prefix(kSignatureWordSize);
    }
    // The item must refer to one before it. As unsigned, a negative value is too large and throws
    // as well.
    if (item.code == GOSignatureCode::kEarlierClipping && static_cast<std::size_t>(item.value) >= items.size()) {
      throw GOSimpleException(GOCode::kCorruptPageSignature);
    }
    items.push_back(item);
  }
  DropObjects();
  items_ = std::move(items);
  version_ = stored.version;
}

bool GOPageSignature::Compare(const GOPageSignature& a, const GOPageSignature& b) {
  Correspondence unused;
  return a.HasSameItems(b) || Compare(a, b, unused);
}

bool GOPageSignature::MapObjects(const GOPageSignature& a, const GTable<std::int32_t>& positions,
                                 const GOPageSignature& b, GTable<GOObject*>& out) {
  out.Clear();
  Correspondence pairs;
  if (!Compare(a, b, pairs)) return false;
  for (const std::int32_t position : positions) {
    // kNone lies below every position, so this finds the first pair: with (3, 4), (3, 9) and (5,
    // 6), position 3 leads to the objects at 4 and 9.
    auto pair = std::lower_bound(pairs.begin(), pairs.end(), std::pair(position, kNone));
    for (; pair != pairs.end() && pair->first == position; ++pair) {
      if (GOObject* object = b.GetObject(pair->second)) out.Append(object);
    }
  }
  return true;
}
