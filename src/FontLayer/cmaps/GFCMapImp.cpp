/*
 * Decides which bytes of a string form a code, what a code maps to, and which codes lead to a CID
 * or a unit. Each CMap has a table of its own and perhaps a parent; a code is looked up in the
 * CMap itself first and in the parent only when its table has no range for it, so a child
 * overrides its parents. Code numbers carry their byte length above bit 32, which sorts shorter
 * codes before longer ones. The indexes for reverse lookups are built when first needed and then
 * kept.
 */
#include "FontLayer/cmaps/GFCMapImp.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

namespace {

constexpr int kMaxChainLength = 100;  // real ones have three
constexpr std::size_t kMaxCodeLength = 4;

// A range of codes limits each byte separately. With 8140 to 9FFC, the code 8520 lies between the
// two as a number, but its byte 20 is below 40, so it is outside.
bool IsWithinEachByte(GFCodeNumber code, const GFCMapInfo::CodeSpaceRange& range) {
  // The mask takes the values FF, FF00, FF0000 and FF000000; the next one is above UINT32_MAX and
  // ends the loop, so the length is not compared.
  for (GFCodeNumber byte = 0xFF; byte <= UINT32_MAX; byte <<= 8) {
    if ((code & byte) < (range.low & byte) || (code & byte) > (range.high & byte)) return false;
  }
  return true;
}

}  // namespace

// After the sort, a range can only overlap the last one kept: 20-7E, 40-90, A0-FF become 20-90,
// A0-FF. Ranges that merely touch, as 20-3F and 40-7E, stay apart.
void GFCMapInfo::SortCodeSpace() {
  std::sort(codeSpace.begin(), codeSpace.end(), [](const auto& a, const auto& b) { return a.low < b.low; });
  std::size_t count = 0;
  for (const CodeSpaceRange& range : codeSpace) {
    if (count > 0 && range.low <= codeSpace[count - 1].high) {
      codeSpace[count - 1].high = std::max(codeSpace[count - 1].high, range.high);
    } else {
      // The place written is never ahead of the one being read, so the vector can be packed in
      // place.
      codeSpace[count++] = range;
    }
  }
  codeSpace.resize(count);
  codeSpace.shrink_to_fit();
}

std::int32_t GFCMapInfo::GetMaxCodeLength() const {
  // Needs the order that SortCodeSpace makes: the last range has the highest start, and with the
  // length in the top bits that is also the longest code.
  return codeSpace.empty() ? 0 : static_cast<std::int32_t>(codeSpace.back().low >> 32);
}

GFCMapImp::GFCMapImp(GFCMapInfo info, std::unique_ptr<const GInStream> source)
    : info_(std::move(info)), source_(std::move(source)) {}

GFCMapImp::~GFCMapImp() {
  // One after the other: recursion through a long chain would end the stack.
  for (GSharedObject<GFCMapImp> next = std::move(parent_); next && next->GetRefCount() == 1;) {
    // Taking parent_ out first means that the destructor of the CMap let go here has no chain left
    // to follow. A CMap with other holders ends the loop, as it must keep its parent.
    next = std::move(next->parent_);
  }
}

bool GFCMapImp::IsEqual(const GFParsedStreamImp& other) const {
  // One check covers the whole chain, because SetUseCMap takes only parents of the same type.
  if (other.GetTypeTag() != GetTypeTag()) return false;
  const GFCMapImp *a = this, *b = static_cast<const GFCMapImp*>(&other);
  // Reaching the same object, or the end of both chains together, means equal; there is no need to
  // compare a shared parent with itself.
  for (; a != b; a = a->parent_.Get(), b = b->parent_.Get()) {
    if (!a || !b || a->info_ != b->info_ || !a->HasSameMappings(*b)) return false;
  }
  return true;
}

bool GFCMapImp::IsKindOf(const GInternedName& tag) const {
  return tag == GetTypeTag() || tag == "CMap"_name || GFParsedStreamImp::IsKindOf(tag);
}

// A parent that several CMaps share is counted again for each of them.
std::int64_t GFCMapImp::GetMemoryUse() const {
  constexpr std::size_t kWithText = 2;  // the text is about as large as the table
  std::size_t use = 0;
  for (const GFCMapImp* cmap = this; cmap; cmap = cmap->parent_.Get()) {
    use += kWithText * cmap->GetTable().GetRanges().size_bytes();
  }
  return static_cast<std::int64_t>(use);
}

bool GFCMapImp::SetUseCMap(GFCMapImp* parent) {
  if (parent->GetTypeTag() != GetTypeTag()) return false;
  int length = 0;
  // This runs before anything changes. Finding this CMap above the new parent would close a ring,
  // and the loops over parents would not end. The parent counts as the first, so a chain of 100
  // passes and one of 101 is refused.
  for (const GFCMapImp* cmap = parent; cmap; cmap = cmap->parent_.Get()) {
    if (cmap == this || ++length > kMaxChainLength) return false;
  }
  parent_ = GSharedObject<GFCMapImp>(parent);
  // A copy in a document may repeat the code space that it has from there, and is the same CMap all the same.
  while (parent->parent_) parent = parent->parent_.Get();
  if (info_.codeSpace == parent->info_.codeSpace) info_.codeSpace.clear();
  return true;
}

std::int32_t GFCMapImp::GetMaxCodeLength() const {
  std::int32_t length = 0;
  for (const GFCMapImp* cmap = this; cmap; cmap = cmap->parent_.Get()) {
    length = std::max(length, cmap->info_.GetMaxCodeLength());
  }
  return length;
}

const GFCMapInfo::CodeSpaceRange* GFCMapImp::FindCodeSpace(GFCodeNumber low, GFCodeNumber high) const {
  for (const GFCMapImp* cmap = this; cmap; cmap = cmap->parent_.Get()) {
    const auto& ranges = cmap->info_.codeSpace;
    // Ranges are sorted and apart, so the first one that does not end before low is the only one
    // to test: it has some of the codes if it starts no later than high.
    const auto range =
        std::partition_point(ranges.begin(), ranges.end(), [low](const auto& r) { return r.high < low; });
    if (range != ranges.end() && range->low <= high) return &*range;
  }
  return nullptr;
}

// Takes the shortest prefix that lies in a range byte by byte, else the shortest that does so as a
// plain number, else the bytes to skip. The top half of the result tells SplitCodes how many bytes
// to drop.
GFCodeNumber GFCMapImp::GetFirstCode(std::string_view bytes, std::int32_t maxLength, bool& isCode) const {
  const std::int32_t count = std::min(static_cast<std::int32_t>(std::min(bytes.size(), kMaxCodeLength)), maxLength);
  GFCodeNumber starts[kMaxCodeLength + 1] = {};
  GFCodeNumber asNumber = 0;
  for (std::int32_t length = 1; length <= count; ++length) {
    // The mask removes the length of the shorter prefix before the shift. Bytes 81 40 give
    // 0x100000081 and then 0x200008140.
    const GFCodeNumber value = (starts[length - 1] & UINT32_MAX) << 8 | static_cast<std::uint8_t>(bytes[length - 1]);
    const GFCodeNumber code = starts[length] = static_cast<GFCodeNumber>(length) << 32 | value;
    const GFCMapInfo::CodeSpaceRange* range = FindCodeSpace(code, code);
    if (range && IsWithinEachByte(code, *range)) return code;
    // Only a second choice, as a longer prefix may still fit byte by byte. When it is used, the
    // flag stays as it was, so the bytes count as a code.
    if (range && asNumber == 0) asNumber = code;
  }
  // Some producers write the first and the last of their codes, whatever the bytes between.
  if (asNumber != 0) return asNumber;
  // ISO 32000-1, 9.7.6.3: the codes that begin alike tell how many bytes are skipped.
  isCode = false;
  // Begins with all bytes tried and gives up one at a time, so the longest match with the
  // beginning of a code decides.
  for (std::int32_t known = count; known >= 0; --known) {
    for (std::int32_t length = known + 1; length <= maxLength; ++length) {
      const std::int32_t open = 8 * (length - known);
      // The open bytes run from 00 to FF: with one known byte 81 and a length of 2, the codes
      // asked for are 8100 to 81FF.
      const GFCodeNumber low = static_cast<GFCodeNumber>(length) << 32 | (starts[known] & UINT32_MAX) << open;
      // The string may end before the length found, so no more bytes are skipped than were read.
      if (FindCodeSpace(low, low | ((GFCodeNumber{1} << open) - 1))) return starts[std::min(length, count)];
    }
  }
  return 0;
}

GFCMapCIDImp::GFCMapCIDImp(GFCMapInfo info, std::unique_ptr<const GInStream> source, GFCodeTable cids)
    : GFCMapImp(std::move(info), std::move(source)), cids_(std::move(cids)) {
  const std::string& name = GetInfo().name;
  // Both hyphens are part of the test: "UniJIS-UTF16-H" passes, "UniJIS-UTF8-H" does not.
  isUnicodeBased_ = name.find("-UCS2-") != name.npos || name.find("-UTF16-") != name.npos;
  for (const GFCodeTable::Range& range : cids_.GetRanges()) {
    // CIDs for undefined characters stay out of the limits.
    if (range.value & kNotdef) continue;
    minCID_ = std::min(minCID_, GetCID(range, range.low));
    maxCID_ = std::max(maxCID_, GetCID(range, range.high));
  }
}

const GInternedName& GFCMapCIDImp::GetTypeTag() const { return "CMapCID"_name; }

bool GFCMapCIDImp::HasSameMappings(const GFCMapImp& other) const {
  return cids_ == static_cast<const GFCMapCIDImp&>(other).cids_;
}

std::int32_t GFCMapCIDImp::GetCID(const GFCodeTable::Range& range, GFCodeNumber code) {
  // In an ordinary range the CID rises with the code: a range from code 20 with the value 1 gives
  // code 41 the CID 1 + 33 = 34.
  const std::uint32_t cid = range.value & kNotdef ? range.value & ~kNotdef : range.value + range.GetDistance(code);
  return static_cast<std::int32_t>(cid);
}

// A range of undefined characters is an answer too, so in a child it hides a real mapping of the
// parent.
bool GFCMapCIDImp::GetCIDForCode(GFCodeNumber code, std::int32_t& cid) const {
  for (const GFCMapCIDImp* cmap = this; cmap; cmap = cmap->GetParent()) {
    if (const GFCodeTable::Range* range = cmap->cids_.Find(code)) {
      cid = GetCID(*range, code);
      return true;
    }
  }
  return false;
}

GFCodeIndex::Codes GFCMapCIDImp::GetOwnCodes(std::int32_t cid) const {
  if (!codes_) {
    auto codes = std::make_unique<GFCodeIndex>();
    // Two passes put the real mappings in before those of undefined characters. A refusal by Add
    // ends only the range at hand; the next one is still tried.
    for (const std::uint32_t kind : {0u, kNotdef}) {
      for (const GFCodeTable::Range& range : cids_.GetRanges()) {
        if ((range.value & kNotdef) != kind) continue;
        GFCodeNumber code = range.low;
        while (code <= range.GetHigh() &&
               codes->Add(static_cast<std::uint16_t>(GetCID(range, code)), code, kind != 0)) {
          ++code;
        }
      }
    }
    codes->Sort();
    // Stored only when complete, so an exception during the build leaves the pointer null and the
    // next call starts again.
    codes_ = std::move(codes);
  }
  return codes_->Find(cid);
}

// Mappings of a parent count even where a child hides them, so the limits can be wider than the
// CIDs that codes really give.
std::int32_t GFCMapCIDImp::GetMinCID() const {
  std::int32_t cid = minCID_;
  for (const GFCMapCIDImp* cmap = GetParent(); cmap; cmap = cmap->GetParent()) cid = std::min(cid, cmap->minCID_);
  return cid;
}

std::int32_t GFCMapCIDImp::GetMaxCID() const {
  std::int32_t cid = maxCID_;
  for (const GFCMapCIDImp* cmap = GetParent(); cmap; cmap = cmap->GetParent()) cid = std::max(cid, cmap->maxCID_);
  return cid;
}

GFCMapUnicodeImp::GFCMapUnicodeImp(GFCMapInfo info, std::unique_ptr<const GInStream> source, GFCodeTable places,
                                   std::u16string texts)
    : GFCMapImp(std::move(info), std::move(source)), places_(std::move(places)), texts_(std::move(texts)) {}

const GInternedName& GFCMapUnicodeImp::GetTypeTag() const { return "CMapUnicode"_name; }

bool GFCMapUnicodeImp::HasSameMappings(const GFCMapImp& other) const {
  const GFCMapUnicodeImp& cmap = static_cast<const GFCMapUnicodeImp&>(other);
  return places_ == cmap.places_ && texts_ == cmap.texts_;
}

std::u16string_view GFCMapUnicodeImp::GetText(const GFCodeTable::Range& range) const {
  // With the units 2, 'f', 'i', 1, 'A' in texts_, the value 0 gives "fi" and the value 3 gives
  // "A".
  return std::u16string_view(texts_).substr(range.value + 1, texts_[range.value]);
}

bool GFCMapUnicodeImp::GetUnicodeForCode(GFCodeNumber code, GBuffer& units) const {
  for (const GFCMapImp* cmap = this; cmap; cmap = cmap->GetUseCMap()) {
    const GFCMapUnicodeImp* own = static_cast<const GFCMapUnicodeImp*>(cmap);
    const GFCodeTable::Range* range = own->places_.Find(code);
    if (!range) continue;
    const std::u16string_view text = own->GetText(*range);
    std::uint16_t* out = units.SetUnitCount(static_cast<std::int64_t>(text.size()));
    std::copy(text.begin(), text.end(), out);
    if (const std::uint32_t distance = range->GetDistance(code); distance > 0 && !text.empty()) {
      // Counted in the last two units, for characters that need both.
      std::uint16_t& last = out[text.size() - 1];
      // The units 0001 FFFF and a distance of 1 make the sum 10000 (hex): the carry turns the unit
      // before into 0002 and the last becomes 0000. A text of one unit drops the carry.
      const std::uint32_t sum = last + distance;
      if (text.size() > 1) out[text.size() - 2] = static_cast<std::uint16_t>(out[text.size() - 2] + (sum >> 16));
      last = static_cast<std::uint16_t>(sum);
    }
    return true;
  }
  return false;
}

const GFCodeIndex& GFCMapUnicodeImp::GetCodes() const {
  if (!codes_) {
    auto codes = std::make_unique<GFCodeIndex>();
    for (const GFCodeTable::Range& range : places_.GetRanges()) {
      const std::u16string_view text = GetText(range);
      // The index answers for single units, so codes with longer or empty texts stay out.
      if (text.size() != 1) continue;
      const GFCodeNumber end = std::min(range.GetHigh(), range.low + 0xFFFF);  // then the characters come again
      GFCodeNumber code = range.low;
      while (code <= end && codes->Add(static_cast<std::uint16_t>(text[0] + range.GetDistance(code)), code)) ++code;
    }
    codes->Sort();
    codes_ = std::move(codes);
  }
  return *codes_;
}

bool GFCMapUnicodeImp::GetCodeForUnit(std::uint16_t unit, GFCodeNumber& code) const {
  bool found = false;
  GBuffer units;
  // A hit does not end the walk, as a parent may have a smaller code for the unit.
  for (const GFCMapImp* cmap = this; cmap; cmap = cmap->GetUseCMap()) {
    const GFCodeIndex::Codes codes = static_cast<const GFCMapUnicodeImp*>(cmap)->GetCodes().Find(unit);
    // Relies on the codes coming in ascending order: once one is not below the best so far, the
    // rest cannot be either.
    for (std::size_t i = 0; i < codes.GetCount() && (!found || codes[i] < code); ++i) {
      // A code may have another text in a CMap that builds on the one where it was found.
      if (cmap != this &&
          !(GetUnicodeForCode(codes[i], units) && units.GetUnitCount() == 1 && units.GetUnit(0) == unit)) {
        continue;
      }
      code = codes[i];
      found = true;
    }
  }
  return found;
}
