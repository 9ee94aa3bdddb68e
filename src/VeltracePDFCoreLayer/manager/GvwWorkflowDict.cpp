/*
 * Finds, creates and removes the history's dictionary and its parts in the document catalogue. The
 * plain getters check the type at each step down, while the GetOrCreate methods build the path
 * from the root as far as it is missing. A new history dictionary is given a stamp computed from
 * the file as it is at that moment. Change lists of entries are created here as well, with care
 * for the order in which the keys are written.
 */
#include "VeltracePDFCoreLayer/manager/GvwWorkflowDict.h"

#include "BasicFrameworkCoreLayer/core/GMD4.h"
#include "pdf-core/file/GAPDFFile.h"
#include "pdf-core/objects/GAStream.h"

namespace {

constexpr std::int32_t kFileStampLength = 20;

// The MD4 digest of the file, its last four bytes replaced by the length, and four bytes that check the others.
GAArray ComputeFileStamp(const GADoc& doc) {
  GMD4Context context;
  GMD4Init(context);
  std::int64_t length = 0;
  // Without a file, or with an empty one, the stamp is made from the digest of no data and the
  // length 0.
  if (GAPDFFile* file = doc.GetPDFFile()) {
    length = file->GetLength();
    if (length > 0) GMD4UpdateStream(context, *file->OpenStreamAt(0));
  }
  std::uint8_t digest[16], check[16];
  GMD4Final(context, digest);
  // The length goes in with its highest byte first, and just its lower 32 bits: 100000 is
  // 0x000186A0 and gives 0, 1, 134, 160.
  for (int i = 0; i < 4; ++i) digest[12 + i] = static_cast<std::uint8_t>(length >> (24 - 8 * i));
  GMD4Init(context);
  // The second digest is taken over the first one with the length already in it, so the check
  // bytes cover the length too.
  GMD4Update(context, digest, sizeof digest);
  GMD4Final(context, check);

  constexpr std::uint8_t kMask[4] = {0x5A, 0x3C, 0xC3, 0xA5};
  const GAArray stamp(doc);
  for (const std::uint8_t byte : digest) stamp.Append(GANumber(doc, byte));
  for (int i = 0; i < 4; ++i) {
    // Folds 16 bytes into four: the first check byte combines bytes 0, 4, 8 and 12 with the first
    // byte of the mask.
    stamp.Append(GANumber(doc, check[i] ^ check[i + 4] ^ check[i + 8] ^ check[i + 12] ^ kMask[i]));
  }
  return stamp;
}

template <class Container>
Container AsContainer(const GAObject& object, std::uint32_t type) {
  return object.Is(type) ? Container::FromObject(object) : Container();
}

template <class Container>
Container GetOrCreate(const GADict& parent, const GInternedName& key, std::uint32_t type) {
  const GAObject value = parent.Get(key);
  // A value of another type is treated like a missing one and is replaced below.
  if (value.Is(type)) return Container::FromObject(value);
  const Container created(parent.GetDoc(), kGAIndirect);
  parent.Put(key, created);
  return created;
}

// Other readers search the file for "/Stamp" and take the first one. Dictionaries are written in the order of their
// hash tables, which more keys for a while change.
void WriteStampFirst(const GADict& entry) {
  constexpr int kMostKeys = 200;
  const auto isStampFirst = [&entry] {
    GInternedName key;
    for (GADictIterator i(entry); i.NextKey(key);) {
      if (key == "Stamp"_name || key == "StampChanges"_name) return key == "Stamp"_name;
    }
    // With neither key there is no wrong order, so no keys need to be added.
    return true;
  };
  std::vector<GInternedName> added;
  // The order is looked at again after each added key. If 200 of them don't bring "Stamp" to the
  // front, the loop gives up, and the order stays as it is.
  while (!isStampFirst() && added.size() < kMostKeys) {
    added.emplace_back("DummyKey" + std::to_string(added.size()));
    entry.Put(added.back(), GABool(entry.GetDoc(), true));
  }
  // The temporary keys are taken out again, the last one first, so that none of them is saved with
  // the entry.
  while (!added.empty()) {
    entry.Remove(added.back());
    added.pop_back();
  }
}

}  // namespace

GAObject GvwWorkflowDict::GetVeltraceDict() const {
  const GAObject holder = doc_.GetRoot().Get("NVRL:Norvane"_name);
  return holder.Is(kGADict) ? GADict::FromObject(holder).Get("VeltraceWF"_name) : GANull();
}

GAArray GvwWorkflowDict::GetSessionsArray() const {
  const GADict dict = AsContainer<GADict>(GetVeltraceDict(), kGADict);
  return dict.IsValid() ? AsContainer<GAArray>(dict.Get("Sessions"_name), kGAArray) : GAArray();
}

GAObject GvwWorkflowDict::GetHistoryEntry(std::int32_t index) const {
  const GAArray sessions = GetSessionsArray();
  return sessions.IsValid() && index >= 0 && index < sessions.GetCount() ? sessions.GetAt(index) : GANull();
}

GADict GvwWorkflowDict::GetFileMapping() const {
  const GADict dict = AsContainer<GADict>(GetVeltraceDict(), kGADict);
  return dict.IsValid() ? AsContainer<GADict>(dict.Get("FileMapping"_name), kGADict) : GADict();
}

bool GvwWorkflowDict::GetWorkflowStamp(GBuffer& stamp) const {
  stamp.Clear();
  const GADict dict = AsContainer<GADict>(GetVeltraceDict(), kGADict);
  if (!dict.IsValid()) return false;
  const GAArray bytes = AsContainer<GAArray>(dict.Get("Stamp"_name), kGAArray);
  // With a wrong count the buffer stays empty. In an array of 20 with a 300 at index 5, the loop
  // stops there, and the five bytes before it remain while the result is false.
  if (!bytes.IsValid() || bytes.GetCount() != kFileStampLength) return false;
  for (std::int32_t i = 0; i < kFileStampLength; ++i) {
    const GAObject byte = bytes.GetAt(i);
    if (!byte.Is(kGANumber)) break;
    const std::int32_t value = GANumber::FromObject(byte).GetInteger();
    if (value < 0 || value > 255) break;
    stamp.AppendByte(static_cast<std::uint8_t>(value));
  }
  return stamp.GetLength() == kFileStampLength;
}

GADict GvwWorkflowDict::GetOrCreatePrivateDict() const {
  return GetOrCreate<GADict>(doc_.GetRoot(), "NVRL:Norvane"_name, kGADict);
}

GADict GvwWorkflowDict::GetOrCreateVeltraceDict() const {
  const GADict holder = GetOrCreatePrivateDict();
  const GAObject value = holder.Get("VeltraceWF"_name);
  // An existing dictionary is returned as it is. Its stamp must not be computed anew, since it
  // describes the file from before the history began.
  if (value.Is(kGADict)) return GADict::FromObject(value);
  const GADict dict = GetOrCreate<GADict>(holder, "VeltraceWF"_name, kGADict);
  dict.Put("Version"_name, GANumber(doc_, 1));
  dict.Put("Stamp"_name, ComputeFileStamp(doc_));
  return dict;
}

GAArray GvwWorkflowDict::GetOrCreateSessionsArray() const {
  return GetOrCreate<GAArray>(GetOrCreateVeltraceDict(), "Sessions"_name, kGAArray);
}

GADict GvwWorkflowDict::GetOrCreateFileMapping() const {
  return GetOrCreate<GADict>(GetOrCreateVeltraceDict(), "FileMapping"_name, kGADict);
}

void GvwWorkflowDict::Remove() const {
  const GADict root = doc_.GetRoot();
  const GADict holder = AsContainer<GADict>(root.Get("NVRL:Norvane"_name), kGADict);
  if (!holder.IsValid()) return;
  if (holder.Contains("VeltraceWF"_name)) holder.Remove("VeltraceWF"_name);
  // The holder may have entries of others, so it goes only when nothing is left in it.
  if (holder.GetCount() == 0) root.Remove("NVRL:Norvane"_name);
}

GAArray GvwWorkflowDict::GetStampChanges(const GADict& entry) {
  return AsContainer<GAArray>(entry.Get("StampChanges"_name), kGAArray);
}

GAArray GvwWorkflowDict::GetOrCreateStampChanges(const GADict& entry) {
  const GAArray changes = GetOrCreate<GAArray>(entry, "StampChanges"_name, kGAArray);
  // Adding "StampChanges" may have put it ahead of "Stamp", so the order is checked on each call,
  // also when the list was there before.
  WriteStampFirst(entry);
  return changes;
}
