/*
 * Keeps the cross-reference rows of a file in memory and answers where an object lies, whether it
 * is in use and which numbers can be given out again. Rows come in through AddEntry from the
 * newest revision to the oldest: the first row of a number goes into entries_ and decides its
 * state, and rows of other generations go into further_. On the way freeNumbers_ gathers the
 * generation for the next use of a free number. BuildFreeList must run after the last row, since
 * TakeFreeObject draws only on the list it makes.
 */
#include "pdf-core/file/GAXRef.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "pdf-core/objects/GAExceptions.h"

GAXRef::~GAXRef() = default;

// A table refuses writing unless its class overrides these two functions.
std::unique_ptr<GOutStream> GAXRef::OpenObjectWriter(const GAObjRef&) { throw GAExLowLevel(GACode::kReadOnlyCreate); }
std::unique_ptr<GOutStream> GAXRef::OpenPatchStream(const GAObjRef&, const GBuffer&) {
  throw GAExLowLevel(GACode::kReadOnlyCreate);
}

// Asking for the header offset throws when the file has no header, so no table comes into being
// for such a file.
GAXRefOriginal::GAXRefOriginal(GAPDFFile& file, std::int64_t endOffset)
    : file_(&file), headerOffset_(file.GetHeaderOffset()), endOffset_(endOffset < 0 ? file.GetLength() : endOffset) {
  revisionEnds_.push_back(endOffset_);
}

// Visits the newest rows first and then those of other generations, so one number can come up
// several times. Slots without flags are empty and are passed over.
template <class F>
void GAXRefOriginal::ForEachEntry(F&& visit) {
  entries_.ForEach([&](std::uint32_t number, Entry& entry) {
    if (entry.flags) visit(GAObjRef{number, (entry.flags & kCompressed) ? std::uint16_t{0} : entry.generation}, entry);
  });
  for (auto& [ref, entry] : further_) visit(ref, entry);
}

// Building.

void GAXRefOriginal::AddEntry(std::uint32_t number, std::uint16_t generation, std::int64_t offset, bool inUse,
                              bool compressed, bool fromXRefStream) {
  if (number > GAObjRef::kNumberMask) return;
  highestNumber_ = std::max(highestNumber_, number);
  // A compressed row brings its index in place of a generation. Object 12 at index 3 of object
  // stream 40 arrives with generation 3 and offset 40, and is stored with generation 0, index 3
  // and offset 40.
  const std::uint16_t index = compressed ? generation : 0;
  if (compressed) generation = 0;
  const Entry row{offset, generation, index,
                  static_cast<std::uint8_t>(kDefined | (inUse ? kInUse : 0) | (compressed ? kCompressed : 0) |
                                            (fromXRefStream ? kFromXRefStream : 0))};
  Entry* newest = entries_.Find(number);
  if (!newest || !newest->flags) {
    entries_.Make(number) = row;
    // Number 0 heads the free list of the file format, and generation 65535 is the last there is,
    // so neither can be used again.
    if (!inUse && number != 0 && generation != 65535) freeNumbers_[number] = generation;
    return;
  }
  // emplace keeps a row that is already there, which is the newer one. An older row of the same
  // generation as the newest is dropped here, but still counts for the steps below.
  if (newest->generation != generation) further_.emplace(GAObjRef{number, generation}, row);
  if (!inUse) newest->flags |= kWasFree;
  // A number is used again under a generation above all it ever had.
  const auto free = freeNumbers_.find(number);
  if (free != freeNumbers_.end() && generation != 65535) {
    // An object in use has spent its generation, so the next one is one higher. If the newest row
    // has number 7 free with generation 1 and an older row has it in use with generation 3, the
    // next use gets 4.
    free->second = std::max<std::uint16_t>(free->second, static_cast<std::uint16_t>(generation + (inUse ? 1 : 0)));
  }
}

// Leaves the highest number as it is, so LacksRow reports a removed number until it gets a new
// row. When the newest row goes, none from further_ takes its place; the next AddEntry for the
// number counts as the newest.
void GAXRefOriginal::RemoveEntry(const GAObjRef& ref) {
  Entry* newest = entries_.Find(ref.GetNumber());
  if (newest && newest->flags && newest->generation == ref.generation) {
    if (!(newest->flags & kInUse)) freeNumbers_.erase(ref.GetNumber());
    *newest = Entry();
  }
  further_.erase(ref);
}

void GAXRefOriginal::Reserve(std::size_t entries) { entries_.Reserve(entries); }

void GAXRefOriginal::AddXRefStream(const GAObjRef& ref) {
  // The set keeps duplicates out, while the vector keeps the order in which the streams were
  // added.
  if (knownXRefStreams_.insert(ref).second) xrefStreams_.push_back(ref);
}

// Starts over from freeNumbers_, which TakeFreeObject doesn't change, so a second call would offer
// numbers again that were already taken.
void GAXRefOriginal::BuildFreeList() {
  freeList_.clear();
  neverUsed_.clear();
  for (const auto& [number, generation] : freeNumbers_) {
    if (generation > 0) {
      freeList_.insert({number, generation});
    } else {
      neverUsed_.push_back({number, 0});
    }
  }
}

void GAXRefOriginal::AddRevisionEnd(std::int64_t position) {
  // The list stays sorted and without duplicates: adding 4000 to a list of 9000 gives 4000, 9000,
  // and adding 4000 again changes nothing.
  const auto at = std::lower_bound(revisionEnds_.begin(), revisionEnds_.end(), position);
  if (at == revisionEnds_.end() || *at != position) revisionEnds_.insert(at, position);
}

// Look-ups.

const GAXRefOriginal::Entry* GAXRefOriginal::Find(const GAObjRef& ref) const {
  // The newest row is the way in: without it, further_ isn't searched. Since compressed rows are
  // stored with generation 0, only a reference of generation 0 finds them.
  const Entry* entry = entries_.Find(ref.GetNumber());
  if (!entry || !entry->flags) return nullptr;
  if (entry->generation == ref.generation) return entry;
  const auto found = further_.find(ref);
  return found == further_.end() ? nullptr : &found->second;
}

// Only the newest row counts. When it says free, the number has no object, even if further_ holds
// an older row in use.
GAObjRef GAXRefOriginal::GetReferenceInUse(std::uint32_t number) const {
  const Entry* newest = entries_.Find(number);
  return newest && (newest->flags & kInUse) ? GAObjRef{number, newest->generation} : GAObjRef::None();
}

bool GAXRefOriginal::WasDeleted(const GAObjRef& ref) const {
  const Entry* newest = ref.GetNumber() == 0 ? nullptr : entries_.Find(ref.GetNumber());
  // A free row carries the generation for the next use. After 5 0 is deleted the row says 1, which
  // is above 0; a free row that says 0 tells of no deletion.
  return newest && newest->flags && !(newest->flags & kInUse) && newest->generation > ref.generation;
}

bool GAXRefOriginal::WasFree(std::uint32_t number) const {
  const Entry* newest = entries_.Find(number);
  return newest && (newest->flags & kWasFree);
}

bool GAXRefOriginal::LacksRow(std::uint32_t number) const {
  const Entry* newest = entries_.Find(number);
  return number != 0 && number <= highestNumber_ && !(newest && newest->flags);
}

bool GAXRefOriginal::LacksRows() const {
  std::uint32_t number = 1;
  while (number <= highestNumber_ && !LacksRow(number)) ++number;
  return number <= highestNumber_;
}

std::int64_t GAXRefOriginal::GetObjectOffset(const GAObjRef& ref) const {
  const Entry* entry = Find(ref);
  // A row with offset 15 in a file whose header lies at 20 gives 35.
  return entry ? entry->offset + headerOffset_ : 0;
}

GAObjRef GAXRefOriginal::GetFirstObjectInFile() const {
  GAObjRef first = GAObjRef::None();
  std::int64_t lowest = 0;
  const_cast<GAXRefOriginal*>(this)->ForEachEntry([&](const GAObjRef& ref, const Entry& entry) {
    // Keeps rows in use that are not compressed, as the offset of a compressed one is an object
    // stream's number. Skipping offsets up to 0 leaves 0 free to mean that nothing was found yet.
    if ((entry.flags & (kInUse | kCompressed)) != kInUse || entry.offset <= 0) return;
    if (lowest == 0 || entry.offset < lowest) lowest = entry.offset, first = ref;
  });
  return first;
}

// Not for compressed objects: they can pass the test for use, but their offset is no place in the
// file. Check IsObjectCompressed first.
std::unique_ptr<GInStream> GAXRefOriginal::OpenObjectData(const GAObjRef& ref, bool& needsDecryption) {
  needsDecryption = true;
  return IsObjectInUse(ref) ? file_->OpenStreamAt(GetObjectOffset(ref)) : nullptr;
}

std::unique_ptr<GInStream> GAXRefOriginal::OpenTrailerData() {
  return file_ ? file_->OpenStreamAt(file_->FindTrailerAfterStartXRef(endOffset_)) : nullptr;
}

GAObjRef GAXRefOriginal::TakeFreeObject() {
  if (freeList_.empty()) return GAObjRef::None();
  // Only freeList_ loses the number. Its entry in freeNumbers_ stays, and ReturnFreeObject needs
  // it to recognize the reference.
  const GAObjRef ref = *freeList_.begin();
  freeList_.erase(freeList_.begin());
  return ref;
}

bool GAXRefOriginal::ReturnFreeObject(const GAObjRef& ref) {
  const auto free = freeNumbers_.find(ref.GetNumber());
  // Takes back only the exact generation that would be given out: with 4 noted for number 7, 7 4
  // is accepted and 7 3 refused. Returning it twice does no harm, as the list is a set.
  if (free == freeNumbers_.end() || free->second != ref.generation) return false;
  freeList_.insert({ref.GetNumber(), ref.generation});
  return true;
}

// Wider than IsObjectInUse, as it also accepts rows in further_: with 7 2 as the newest and an
// older 7 0 in use, it is true for both.
bool GAXRefOriginal::HasInUseEntry(const GAObjRef& ref) const {
  const Entry* entry = Find(ref);
  return entry && (entry->flags & kInUse);
}

// Replaces the contents of the vector. The numbers never used follow the others, though
// TakeFreeObject doesn't give them out.
void GAXRefOriginal::GetFreeObjects(std::vector<GAObjRef>& free) const {
  free.assign(freeList_.begin(), freeList_.end());
  free.insert(free.end(), neverUsed_.begin(), neverUsed_.end());
}

bool GAXRefOriginal::IsObjectCompressed(const GAObjRef& ref) const {
  const Entry* entry = Find(ref);
  return entry && (entry->flags & kCompressed);
}

bool GAXRefOriginal::IsFromXRefStream(const GAObjRef& ref) const {
  const Entry* entry = Find(ref);
  return entry && (entry->flags & kFromXRefStream);
}

// Has meaning only for a compressed object; in other rows the offset is a position in the file.
// Object streams have generation 0 by the PDF standard.
GAObjRef GAXRefOriginal::GetObjectStreamOf(const GAObjRef& ref) const {
  const Entry* entry = Find(ref);
  if (!entry) return GAObjRef::None();
  return {(static_cast<std::uint32_t>(entry->offset) & GAObjRef::kNumberMask) | GAObjRef::kDirect, 0};
}

std::uint16_t GAXRefOriginal::GetIndexInObjectStream(const GAObjRef& ref) const {
  const Entry* entry = Find(ref);
  return entry ? entry->index : 0;
}

void GAXRefOriginal::GetObjectStreams(std::vector<GAObjRef>& streams) const {
  // Many objects share one stream; the set names it once and puts the numbers in ascending order.
  std::set<std::uint32_t> numbers;
  const_cast<GAXRefOriginal*>(this)->ForEachEntry([&](const GAObjRef&, const Entry& entry) {
    if (entry.flags & kCompressed) numbers.insert(static_cast<std::uint32_t>(entry.offset) & GAObjRef::kNumberMask);
  });
  streams.clear();
  for (const std::uint32_t number : numbers) streams.push_back({number, 0});
}

void GAXRefOriginal::GetXRefStreams(std::vector<GAObjRef>& streams) const { streams = xrefStreams_; }

void GAXRefOriginal::GetInUseObjects(std::vector<GAObjRef>& objects) const {
  entries_.ForEach([&](std::uint32_t number, const Entry& newest) {
    // Compressed objects in use are included, and rows in further_ are not, so a number appears at
    // most once per call.
    if (newest.flags & kInUse) objects.push_back({number, newest.generation});
  });
}
