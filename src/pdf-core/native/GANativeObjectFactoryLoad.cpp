/*
 * Turns object references into objects in memory and lets go of them again when too much text has
 * been loaded. Load asks the slots first and then goes by the cross-reference data: to the file,
 * to the store of changed objects, or to a scan for objects whose row is wrong or absent. The file
 * readers hand what they make to a callback, which is Enter for the cache and something else for
 * callers that only look. Slots also remember failures, so that Load doesn't repeat a vain search.
 * CountLoad ties the housekeeping to loading: it deletes unreferenced new objects and sweeps the
 * cache.
 */
#include <algorithm>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GFastAllocator.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GTryReading.h"
#include "BasicFrameworkCoreLayer/platform/PUNIXSystemException.h"
#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/native/GADocRepairScanner.h"
#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/native/GANativeObjectParser.h"
#include "pdf-core/native/GANativePDFFile.h"
#include "pdf-core/native/GANativeWriter.h"
#include "pdf-core/native/GANativeXRefUpdate.h"
#include "pdf-core/native/GAPreparedObjects.h"
#include "pdf-core/native/GAStreamNativeImp.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAStream.h"

// How objects come into memory and leave it.

namespace {

constexpr std::int64_t kCacheBudget = 64 << 20;  // text of loaded objects between two sweeps

// For a file of 1 MB, 8 MB plus the 64 MB of kCacheBudget may be parsed in vain before GetRoomAt
// starts to limit the room of each object.
constexpr std::int64_t kRetriesOfFile = 8;  // how often the whole file may be parsed in vain

// A small unsigned number in an object stream's header.
bool ReadHeaderNumber(const std::uint8_t*& at, const std::uint8_t* end, std::int64_t& value) {
  while (at != end && (*at < '0' || *at > '9')) ++at;
  // Everything that isn't a digit was skipped, so damaged separators do no harm, but a minus sign
  // is lost too: "-5" reads as 5.
  if (at == end) return false;
  value = 0;
  // The cap of 2^40 keeps a long run of digits from overflowing, since the next step is at most
  // ten times that plus 9. A capped value is still larger than any 32-bit object number, so
  // ReadObjectStream rejects it.
  for (; at != end && *at >= '0' && *at <= '9'; ++at)
    value = std::min<std::int64_t>(value * 10 + (*at - '0'), 1LL << 40);
  return true;
}

}  // namespace

GANativeObjectFactory::Slot* GANativeObjectFactory::FindOther(const GAObjRef& ref) {
  const auto found = others_.find(ref);
  return found == others_.end() ? nullptr : &found->second;
}

// Generation 0 lives in slots_, found by the number alone, and other generations in the map
// others_. A slot is made when there is none, so code that only asks should use FindSlot.
GANativeObjectFactory::Slot& GANativeObjectFactory::MakeSlot(const GAObjRef& ref) {
  return ref.generation == 0 ? slots_.Make(ref.GetNumber()) : others_[{ref.GetNumber(), ref.generation}];
}

GAObject GANativeObjectFactory::GetObject(const GAObjRef& ref) {
  GAObjectNativeImp* object = Load(ref);
  return object ? GAObject(object) : GAObject(GANull());
}

// The result is a plain pointer, and the slot may be the only one to hold the object. A caller
// must take a share in it, as GetObject does, before the next Load, whose sweep could free it.
GAObjectNativeImp* GANativeObjectFactory::Load(const GAObjRef& ref) {
  if (ref.GetNumber() == 0) return nullptr;
  if (const Slot* slot = FindSlot(ref)) {
    if (slot->object) return slot->object.Get();
    if (slot->isMissing) return nullptr;
  }
  const Busy busy(*this);
  CountLoad();  // a sweep comes first: it would take what is loaded now
  const Reader enter = [this](GAObjectNativeImp& object) { Enter(object); };
  // The order matters: an object whose current state is in the file is read there, and only one
  // that is in use but has left the file behind is sought in the store.
  if (IsOnlyInFile(ref)) {
    loadedBytes_ += ReadFromFile(ref, enter);
  } else if (xref_.IsObjectInUse(ref)) {
    loadedBytes_ += LoadFromStore(ref);
  } else if (const GAObjRef row = xref_.GetReferenceInUse(ref.GetNumber());
             !row.IsDirect() && IsOnlyInFile(row) && !xref_.IsObjectCompressed(row)) {
    // The row names another generation; the object itself may know better.
    const std::int64_t offset = xref_.GetObjectOffset(row);
    const std::int64_t length = ReadAt(ref, offset, enter);
    // Say the reference is 12 0 and the row 12 3. The first ReadAt wants the text to begin with 12
    // 0. If it doesn't, and 3 proves to be an index in an object stream, the second accepts 12 3
    // but still enters the object as 12 0.
    const bool isSame = length == 0 && ref.generation == 0 && HasIndexAsGeneration(row);
    loadedBytes_ += isSame ? ReadAt(ref, offset, enter, &row) : length;
  } else if (doc_.IsOpened() && xref_.GetTableAsRead().LacksRow(ref.GetNumber())) {
    loadedBytes_ += ReadLeftOut(ref, enter);
  }
  // Looked up again because the read may have made this slot and others. The flag lets later calls
  // return at once; an exception skips this step, so the next Load tries again.
  Slot& slot = MakeSlot(ref);
  slot.isMissing = !slot.object;
  return slot.object.Get();
}

// Shows take what is in the file without caching it. Objects in memory, known to be missing or
// changed are passed over, so take may not be called at all. For a compressed object it also gets
// the other unloaded members of the same stream.
void GANativeObjectFactory::ReadUnloaded(const GAObjRef& ref, const Reader& take) {
  const Slot* slot = FindSlot(ref);
  if (ref.GetNumber() == 0 || (slot && (slot->object || slot->isMissing)) || !IsOnlyInFile(ref)) return;
  const Busy busy(*this);
  ReadFromFile(ref, take);
}

// Files the object under its own reference, not under the one that was asked for, because reading
// one object stream brings in many objects.
void GANativeObjectFactory::Enter(GAObjectNativeImp& object) {
  Slot& slot = MakeSlot(object.GetRef());
  slot.object = GSharedObject<GAObjectNativeImp>(&object);
  slot.isMissing = false;
  // The flag stays set once such a stream was entered, even if the stream is swept out later.
  hasXObjectIdentifiers_ = hasXObjectIdentifiers_ || HasXObjectIdentifier(object);
}

bool GANativeObjectFactory::HasXObjectIdentifier(GAObjectNativeImp& object) {
  return object.GetType() == kGAStream && GAGetNative(object.AsStream()->GetDict()).Contains("GTS_XID"_name);
}

// False for a changed object: the file has only its old text, and reading that would undo the
// change.
bool GANativeObjectFactory::IsOnlyInFile(const GAObjRef& ref) const {
  return xref_.IsObjectInUse(ref) && xref_.HasInUseEntry(ref) && !xref_.IsObjectChanged(ref);
}

// Means something only after a Load has failed: without a slot marked as missing the answer is
// false. A null that was properly read isn't unreadable.
bool GANativeObjectFactory::IsUnreadable(const GAObjRef& ref) const {
  const Slot* slot = FindSlot(ref);
  if (!slot || !slot->isMissing || slot->isNull) return false;
  // A generation above the one in use was never deleted: many programs find the object all the same.
  const GAObjRef row = xref_.GetReferenceInUse(ref.GetNumber());
  // For example, 12 1 is asked for while the row in use is 12 0.
  if (!row.IsDirect() && row.generation < ref.generation) return true;
  return IsOnlyInFile(ref) &&
         (xref_.IsObjectCompressed(ref) || xref_.GetObjectOffset(ref) > xref_.GetTableAsRead().GetHeaderOffset());
}

// In a rebuilt document the table is no witness, so whatever wasn't read as a null may be lost,
// even if nobody has tried to load it yet.
bool GANativeObjectFactory::MayBeLost(const GAObjRef& ref) const {
  const Slot* slot = FindSlot(ref);
  return doc_.IsRebuilt() ? !(slot && slot->isNull) : IsUnreadable(ref);
}

// Loads what the entry refers to, both directly and through the array it leads to, and stops at
// the first object that can't be had although it should be there. Real nulls don't count. With
// another kind of factory the answer is false.
bool GANativeObjectFactory::LacksObjects(const GADict& dict, const GInternedName& entry) {
  auto* const factory = dynamic_cast<GANativeObjectFactory*>(&dict.GetDoc().GetObjectFactory());
  std::vector<GAObjRef> refs;
  GAGetNative(dict).CollectReferences(entry, refs);
  if (const GAObject value = dict.Get(entry); value.Is(kGAArray)) value.GetImp()->AsNative()->CollectReferences(refs);
  const bool wasRepaired = dict.GetDoc().WasRepaired();
  return factory && std::any_of(refs.begin(), refs.end(), [&](const GAObjRef& ref) {
           if (factory->Load(ref)) return false;
           const Slot* slot = factory->FindSlot(ref);
           return wasRepaired ? !(slot && slot->isNull) : factory->IsUnreadable(ref);
         });
}

// MuPDF can take an object out of its object stream and leave it the index there as generation. All references go on
// saying 0. Where it wrote the whole file anew, the stream is gone and no row of generation 0 is left.
bool GANativeObjectFactory::HasIndexAsGeneration(const GAObjRef& row) {
  const GAXRefOriginal& table = xref_.GetTableAsRead();
  const GAObjRef before{row.GetNumber(), 0};
  if (row.generation == 0) return false;
  // If the table holds 12 as member 3 of an object stream, the row 12 3 fits and 12 4 doesn't.
  // Without a row of generation 0 in use there is no index to compare, so the number must at least
  // never have been free.
  return table.IsObjectCompressed(before) ? table.GetIndexInObjectStream(before) == row.generation
                                          : !table.HasInUseEntry(before) && !table.WasFree(row.GetNumber());
}

std::int64_t GANativeObjectFactory::ReadFromFile(const GAObjRef& ref, const Reader& take) {
  if (xref_.IsObjectCompressed(ref)) return ReadObjectStream(ref, take);
  const std::int64_t offset = xref_.GetObjectOffset(ref);
  // The row is believed first. The scan helps only when the object isn't at that place, and the
  // same offset isn't tried twice.
  if (const std::int64_t length = ReadAt(ref, offset, take)) return length;
  const std::int64_t found = doc_.GetRepairScanner(true)->GetObjectOffset(ref);
  return found > 0 && found != offset ? ReadAt(ref, found, take) : 0;
}

// A damaged table may lack the row of an object that stands in the file all the same: it gets one. Sound files hardly
// ever refer to a number without a row, so they aren't searched.
std::int64_t GANativeObjectFactory::ReadLeftOut(const GAObjRef& ref, const Reader& take) {
  const GADocRepairScanner* scanner = doc_.GetRepairScanner(true);
  const std::int64_t found = scanner ? scanner->GetObjectOffset(ref) : 0;
  // When the scan finds nothing, the offset is 0 and ReadAt gives up at once. The table gets its
  // row only after the object was really read.
  const std::int64_t length = ReadAt(ref, found, take);
  if (length == 0) return 0;
  GAXRefOriginal& table = xref_.GetTableAsRead();
  // Rows count from the header, the scanner from the start of the file: with a header at 20, an
  // object found at 1020 gets the offset 1000.
  table.AddEntry(ref.GetNumber(), ref.generation, found - table.GetHeaderOffset(), true, false, false);
  leftOut_.insert({ref.GetNumber(), ref.generation});
  return length;
}

bool GANativeObjectFactory::HasLeftOut() {
  // The search runs once at most: the exchange marks it as done before it starts, and later calls
  // go by leftOut_ alone. A table without gaps needs no search.
  if (!leftOut_.empty() || std::exchange(isLeftOutKnown_, true) || !xref_.GetTableAsRead().LacksRows()) {
    return !leftOut_.empty();
  }
  // Most tables with gaps lack nothing that is in the file.
  const GADocRepairScanner* scanner = doc_.GetRepairScanner(true);
  if (!scanner || !scanner->HoldsObjectWithoutRow(xref_.GetTableAsRead())) return false;
  // Walks all references from the trailer on, with a stack of its own instead of recursion, and
  // ends with the first object that was left out. The set seen keeps cycles from running forever.
  std::vector<GAObjRef> stack;
  GAGetNative(GetTrailer()).CollectReferences(stack);
  std::unordered_set<GAObjRef> seen;
  GAPreparedObjects prepared(*this);  // the cache would decode object streams over and over
  while (!stack.empty() && leftOut_.empty()) {
    const GAObjRef ref = stack.back();
    stack.pop_back();
    if (!seen.insert(ref).second) continue;
    GTryReading([&] {
      if (const GAPreparedObjects::Text* text = prepared.Prepare(ref)) {
        for (const GANativeWriter::Gap& gap : text->GetGaps()) stack.push_back(gap.ref);
      } else if (const GSharedObject<GAObjectNativeImp> object{Load(ref)}) {
        object->CollectReferences(stack);
      }
    });
    if (seen.size() % 10000 == 0) GProgressScope(0);
  }
  return !leftOut_.empty();
}

// Lists objects whose row doesn't lead to them, each with the offset where the scan found it.
void GANativeObjectFactory::GetMisplacedObjects(std::vector<std::pair<GAObjRef, std::int64_t>>& objects) {
  const GADocRepairScanner* scanner = doc_.GetRepairScanner(false);
  if (!scanner) return;
  std::vector<GAObjRef> refs;
  xref_.GetTableAsRead().GetInUseObjects(refs);
  for (const GAObjRef& ref : refs) {
    if (!IsOnlyInFile(ref) || xref_.IsObjectCompressed(ref)) continue;
    const std::int64_t offset = xref_.GetObjectOffset(ref), found = scanner->GetObjectOffset(ref);
    // Objects in leftOut_ are asked about first, because their rows were made from the scan and
    // the offsets agree. For the others ReadAt serves as a mere test: its callback throws the
    // object away.
    if (leftOut_.contains(ref) || (found > 0 && found != offset && !ReadAt(ref, offset, [](GAObjectNativeImp&) {}))) {
      objects.emplace_back(ref, found);
    }
  }
}

// An object may reach to the end of the file, since rows of a damaged table may point into it. Only where objects
// without an end make that too costly does it stop at the next one.
std::int64_t GANativeObjectFactory::GetRoomAt(std::int64_t offset) {
  const std::int64_t length = doc_.GetNativeFile()->GetLength();
  if (retriedBytes_ <= kRetriesOfFile * length + kCacheBudget) return length - offset;
  // Built once, from the offsets of uncompressed objects and the end of the file.
  if (starts_.empty()) {
    const GAXRefOriginal& table = xref_.GetTableAsRead();
    std::vector<GAObjRef> refs;
    table.GetInUseObjects(refs);
    for (const GAObjRef& ref : refs) {
      if (!table.IsObjectCompressed(ref)) starts_.push_back(table.GetObjectOffset(ref));
    }
    starts_.push_back(length);
    std::ranges::sort(starts_);
  }
  // With starts at 100, 500 and 900, the object at 100 gets a room of 400. The offset itself is
  // usually in the list, so a search for the first start not below it would give 0.
  const auto next = std::ranges::upper_bound(starts_, offset);
  return (next == starts_.end() ? length : std::min(*next, length)) - offset;
}

// 0 when the object isn't there. A null is read, but there is nothing to take.
std::int64_t GANativeObjectFactory::ReadAt(const GAObjRef& ref, std::int64_t offset, const Reader& take,
                                           const GAObjRef* writtenAs) {
  if (offset <= 0) return 0;
  GANativePDFFile& file = *doc_.GetNativeFile();
  GAParsedObject parsed;
  const std::int64_t room = GetRoomAt(offset);
  // Most objects are short, so the parser first gets 1 KB, then 4 KB, 16 KB and so on, each time
  // from the object's beginning. It stops when the room is used up or the window can't grow any
  // more.
  for (std::int64_t wanted = 1024;; wanted *= 4) {
    std::int32_t have;
    const std::int32_t count = static_cast<std::int32_t>(std::min<std::int64_t>(wanted, 0x7FFFFFF0));
    const std::uint8_t* text = file.GetWindow(offset, count, have);
    if (!text) return 0;
    const bool isComplete = have >= room;
    if (isComplete) have = static_cast<std::int32_t>(room);
    const GANativeObjectParser::Result result =
        GANativeObjectParser::Parse(text, have, isComplete, parsed, xref_.GetBaseHighestObjectNumber());
    if (result == GANativeObjectParser::kParsed) break;
    // Counts the vain work that makes GetRoomAt stricter for later reads.
    retriedBytes_ += parsed.length;
    if (result == GANativeObjectParser::kFailed || isComplete || wanted > 0x7FFFFFF0) return 0;
    // The window may have held more than was asked for; the next one must be larger than that, or
    // the same text would be parsed again.
    wanted = std::max<std::int64_t>(wanted, have);
  }
  // The number and generation in the text must agree, or a wrong offset would pass off a neighbour
  // as the wanted object.
  if (!(parsed.ref == (writtenAs ? *writtenAs : ref))) return 0;
  GSharedObject<GAObjectNativeImp> object = GANativeObjectParser::MakeObject(std::move(parsed.value));
  if (!object) {
    // The length returned isn't 0, so callers don't go on searching, and isNull tells this case
    // from an unreadable object.
    MakeSlot(ref).isNull = true;
    return parsed.length;
  }
  if (parsed.streamOffset >= 0) {
    // The parser counts streamOffset from the start of the object, while the stream needs its
    // place in the file.
    object = GSharedObject<GAObjectNativeImp>(
        new GAStreamNativeImp(GADict::FromObject(GAObject(object.Get())), offset + parsed.streamOffset));
  }
  object->SetLink(link_);
  object->SetRawRef(ref);
  take(*object);  // first: what decides about decryption may lead back to this object
  if (const GAStandardSecurity* security = GetSecurityFor(*object)) {
    if (writtenAs) object->SetRawRef(*writtenAs);  // the key hangs on it
    object->Decrypt(*security);
    if (writtenAs) object->SetRawRef(ref);
  }
  return parsed.length;
}

std::int64_t GANativeObjectFactory::LoadFromStore(const GAObjRef& ref) {
  bool needsDecryption = false;
  const std::unique_ptr<GInStream> text = xref_.OpenObjectData(ref, needsDecryption);
  if (!text) return 0;
  GAParsedObject parsed;
  GANativeObjectParser::Parse(*text, parsed);
  if (const GSharedObject<GAObjectNativeImp> object = GANativeObjectParser::MakeObject(std::move(parsed.value))) {
    object->SetLink(link_);
    // Unlike an object from the file, this one gets the kChanged bit back in its raw reference.
    object->SetRawRef({ref.GetNumber() | GAObjRef::kChanged, ref.generation});
    Enter(*object);
  }
  return parsed.length;
}

bool GANativeObjectFactory::DecodeObjectStream(const GAObjRef& streamRef, GBuffer& data, std::int32_t& count,
                                               std::int64_t& first) {
  // An object stream whose Length or parameters lie in itself can't be read through itself.
  if (std::find(openStreams_.begin(), openStreams_.end(), streamRef) != openStreams_.end()) return false;
  // The destructor below takes the entry off again on every way out, exceptions included.
  openStreams_.push_back(streamRef);
  struct Leave {
    std::vector<GAObjRef>& streams;
    ~Leave() { streams.pop_back(); }
  } leave{openStreams_};

  const GAObject object = GetObject({streamRef.GetNumber(), streamRef.generation});
  if (!object.Is(kGAStream)) return false;
  GAStreamNativeImp& stream = static_cast<GAStreamNativeImp&>(*object.GetImp()->AsNative());
  const GAObject countEntry = stream.GetDict().Get("N"_name), firstEntry = stream.GetDict().Get("First"_name);
  if (!countEntry.Is(kGANumber) || !firstEntry.Is(kGANumber)) return false;
  count = GANumber::FromObject(countEntry).GetInteger();
  first = GANumber::FromObject(firstEntry).GetInt64();
  // A file that can't be read is no damaged stream: its objects must not pass for nulls.
  stream.GetData();
  try {
    if (!GAReadAtMost(*stream.OpenOwnData(), stream.GetObjectStreamLimit(), data)) data.Release();
  } catch (const GMemoryException&) {
    throw;
  } catch (const GAbortException&) {
    throw;
  } catch (const PUNIXSystemException&) {
    throw;
  } catch (const GException&) {
    // What was decoded before the damage may hold the object that is wanted.
  }
  // An impossible First leaves no header to read. The result is still true, so the caller finds no
  // members and notes the stream as damaged.
  if (first < 0 || first > data.GetLength()) count = 0, first = 0;
  return true;
}

// Makes all members that aren't loaded yet, not only the wanted one, so that the stream needn't be
// decoded for each of them.
std::int64_t GANativeObjectFactory::ReadObjectStream(const GAObjRef& wanted, const Reader& take) {
  const GAObjRef streamRef = xref_.GetObjectStreamOf(wanted);
  const auto damaged = damagedStreams_.find(streamRef);
  // A damaged stream that was decoded before is known not to hold this number, which saves
  // decoding it again.
  if (damaged != damagedStreams_.end() && !damaged->second.contains(wanted.GetNumber())) return 0;
  GBuffer data;
  std::int32_t count;
  std::int64_t first;
  if (!DecodeObjectStream(streamRef, data, count, first)) return 0;
  const std::uint8_t* at = data.GetData();
  const std::uint8_t* headerEnd = at + first;
  std::vector<std::uint32_t> held;
  std::vector<std::pair<std::int64_t, std::int64_t>> rows;
  for (std::int64_t number, position; count > 0; --count) {
    if (!ReadHeaderNumber(at, headerEnd, number) || !ReadHeaderNumber(at, headerEnd, position)) break;
    rows.emplace_back(number, position);
  }
  // Objects that overlap would be made over and over.
  std::int64_t budget = 2 * std::int64_t{data.GetLength()};
  for (std::size_t i = 0; i < rows.size() && budget >= 0; ++i) {
    const auto [number, position] = rows[i];
    if (number < 1 || number > GAObjRef::kNumberMask || first + position >= data.GetLength()) continue;
    const GAObjRef ref{static_cast<std::uint32_t>(number), 0};
    held.push_back(ref.GetNumber());
    if (!xref_.IsObjectCompressed(ref) || !(xref_.GetObjectStreamOf(ref) == streamRef)) continue;
    // Some versions of ConTeXt write several objects with one number: the table tells which of them counts.
    const std::size_t named = xref_.GetTableAsRead().GetIndexInObjectStream(ref);
    // If 7 stands in rows 0 and 1 and the table names index 1, row 0 is skipped. An index that
    // leads to another number is ignored, and no row is skipped for it.
    if (named != i && named < rows.size() && rows[named].first == number) continue;
    if (!xref_.IsObjectInUse(ref)) continue;  // the table keeps the row of a generation that is gone
    // An object in memory may be held or changed, so a second copy must not take its place.
    if (const Slot* slot = FindSlot(ref); slot && (slot->object || slot->isMissing)) continue;
    GAParsedObject parsed;
    const std::int32_t start = static_cast<std::int32_t>(first + position);
    const bool isGood =
        GANativeObjectParser::Parse(data.GetData() + start, data.GetLength() - start, true, parsed,
                                    xref_.GetBaseHighestObjectNumber()) == GANativeObjectParser::kParsed;
    budget -= parsed.length;
    const GSharedObject<GAObjectNativeImp> member =
        isGood ? GANativeObjectParser::MakeObject(std::move(parsed.value)) : GSharedObject<GAObjectNativeImp>();
    // Text that parses but gives no object is a null; text that doesn't parse is unreadable.
    // IsUnreadable relies on this difference.
    if (!member) {
      Slot& slot = MakeSlot(ref);
      slot.isMissing = true;
      slot.isNull = isGood;
      continue;
    }
    member->SetLink(link_);
    member->SetRawRef(ref);
    // There is no decryption here as in ReadAt: PDF encrypts an object stream as a whole, not the
    // strings of its members.
    take(*member);
  }
  if (std::find(held.begin(), held.end(), wanted.GetNumber()) == held.end()) {
    damagedStreams_[streamRef] = {held.begin(), held.end()};
  }
  return data.GetLength();
}

GAObject GANativeObjectFactory::RefetchObject(const GAObjRef& ref) {
  if (Slot* slot = FindSlot(ref)) {
    // Nothing but memory holds its newest state.
    if (slot->object && slot->object->IsChanged()) return GAObject(slot->object.Get());
    slot->object.Reset();
    // A negative count means that references aren't tracked; AddLock and RemoveLock then leave it
    // alone, and the object can't be deleted as unreferenced.
    slot->locks = -1;
    slot->isMissing = false;
  }
  return GetObject(ref);
}

// References to new objects.

void GANativeObjectFactory::QueueUnreferenced(const GAObjRef& ref, Slot& slot) {
  if (slot.isQueued) return;
  slot.isQueued = true;
  unreferenced_.push_back({ref.GetNumber(), ref.generation});
}

void GANativeObjectFactory::AddLock(const GAObjRef& ref) {
  Slot* slot = ref.IsDirect() ? nullptr : FindSlot(ref);
  if (slot && slot->locks >= 0) ++slot->locks;
}

void GANativeObjectFactory::RemoveLock(const GAObjRef& ref) {
  Slot* slot = ref.IsDirect() ? nullptr : FindSlot(ref);
  if (slot && slot->locks > 0 && --slot->locks == 0) QueueUnreferenced(ref, *slot);
}

std::int32_t GANativeObjectFactory::GetLockCount(const GAObjRef& ref) const {
  const Slot* slot = FindSlot(ref);
  return slot ? slot->locks : -1;
}

bool GANativeObjectFactory::DeleteUnreferencedObjects() {
  std::vector<GAObjRef> queue;
  // Objects queued during this pass, such as those put back below, go to the fresh list and wait
  // for the next call.
  queue.swap(unreferenced_);
  bool hasDeleted = false;
  for (const GAObjRef& ref : queue) {
    Slot* slot = FindSlot(ref);
    if (!slot || !slot->isQueued) continue;
    slot->isQueued = false;
    // An object that is referred to again just leaves the queue; RemoveLock queues it anew when
    // its count falls back to 0.
    if (slot->locks != 0 || !slot->object) continue;
    if (slot->object->GetRefCount() == 1 && slot->object->IsExclusive()) {
      DeleteNewObject(ref, *slot);
      hasDeleted = true;
    } else {
      // Somebody still holds the object and may yet put a reference to it somewhere. It doesn't
      // count as deleted, so the loop in Sweep comes to an end.
      QueueUnreferenced(ref, *slot);
    }
  }
  return hasDeleted;
}

void GANativeObjectFactory::DeleteNewObject(const GAObjRef& ref, Slot& slot) {
  // The local share keeps the object alive while its children are released. The slot is emptied
  // before that and not touched afterwards, and the number is given back last.
  const GSharedObject<GAObjectNativeImp> object = std::move(slot.object);
  slot = Slot();
  object->ReleaseChildren();
  xref_.ReturnFreeObject(ref);
}

// The cache.

void GANativeObjectFactory::CountLoad() {
  if (loadsToPass_-- == 0) {
    DeleteUnreferencedObjects();
    // Those that somebody holds stay in the list, however many.
    loadsToPass_ = std::max<std::size_t>(unreferenced_.size(), 99);
  }
  if (loadedBytes_ > kCacheBudget) {
    // Reset first, so that a load during the sweep doesn't start another one at once.
    loadedBytes_ = 0;
    Sweep();
  }
}

void GANativeObjectFactory::Sweep() {
  // Repeated because deleting one object can leave others without a reference.
  while (DeleteUnreferencedObjects()) {
  }
  ForEachSlot([&](const GAObjRef& ref, Slot& slot) {
    // Only objects that nobody but the slot holds may go; otherwise a later Load would make a
    // second copy beside the one in use.
    if (!slot.object || slot.object->GetRefCount() != 1 || !slot.object->IsExclusive()) return;
    if (slot.object->IsChanged()) {
      // The data of a changed stream lie outside memory already; a document that takes no changes has no store.
      if (!update_ || slot.object->GetType() == kGAStream) return;
      SwapOutObject(ref, slot);
    }
    slot.object.Reset();
  });
}

void GANativeObjectFactory::SwapOutObject(const GAObjRef& ref, Slot& slot) {
  const std::unique_ptr<GOutStream> store = xref_.OpenObjectWriter(ref);
  GANativeWriter writer(*store);
  slot.object->Write(writer);
  writer.Flush();
  // From now on the object is no longer a candidate for deletion, since the count of its
  // references ends here.
  slot.locks = -1;
}

bool GANativeObjectFactory::CollectGarbage() {
  // Tested before this method takes its own guard: while a load or another collection is under
  // way, objects may be in use that only a slot holds.
  if (busy_ > 0) return false;
  const Busy busy(*this);
  std::int64_t before = 0, after = 0;
  ForEachSlot([&](const GAObjRef&, Slot& slot) { before += slot.object ? 1 : 0; });
  loadedBytes_ = 0;
  Sweep();
  ForEachSlot([&](const GAObjRef&, Slot& slot) { after += slot.object ? 1 : 0; });
  if (after < before) GFastAllocator::SetMemoryFreed();
  return after < before;
}

void GANativeObjectFactory::Receive(std::intptr_t, const GEmptyMessage&) { CollectGarbage(); }

void GANativeObjectFactory::ReleaseAll() {
  const Busy busy(*this);
  // Nothing is swapped out here, so changes in objects that only a slot holds are gone afterwards.
  // Objects held elsewhere stay.
  ForEachSlot([](const GAObjRef&, Slot& slot) {
    if (slot.object && slot.object->GetRefCount() == 1) slot.object.Reset();
  });
  revisions_.clear();
}
