/*
 * Stores byte strings by key as streams below the catalogue, encoded with a filter that is kept
 * beside them. Reading and removing never create a dictionary, writing creates those that are
 * missing. The filter is read once, on construction, and written back with each stream.
 */
#include "VeltracePDFCoreLayer/manager/GvwPrivateDataReaderWriter.h"

namespace {

// A value of another type counts as missing: with `create`, a new indirect dictionary takes its
// place.
GADict GetChildDict(const GADict& parent, const GInternedName& key, bool create) {
  if (!parent.IsValid()) return {};
  const GAObject value = parent.Get(key);
  if (value.Is(kGADict)) return GADict::FromObject(value);
  if (!create) return {};
  const GADict child(parent.GetDoc(), kGAIndirect);
  parent.Put(key, child);
  return child;
}

}  // namespace

GvwPrivateDataReaderWriter::GvwPrivateDataReaderWriter(const GADoc& doc) : doc_(doc) {
  const GADict holder = GetVT2Dict(false);
  if (holder.IsValid()) filter_ = GvwStreamFilter(holder.Get("PrivateDataFilter"_name));
}

GADict GvwPrivateDataReaderWriter::GetVT2Dict(bool create) const {
  return GetChildDict(doc_.GetRoot(), "VT2"_name, create);
}

GADict GvwPrivateDataReaderWriter::GetPrivateDataDict(bool create) const {
  return GetChildDict(GetVT2Dict(create), "PrivateData"_name, create);
}

std::string GvwPrivateDataReaderWriter::Read(const std::string& key) {
  const GADict dict = GetPrivateDataDict(false);
  const GAObject value = dict.IsValid() ? dict.Get(GInternedName(key)) : GANull();
  // A missing key and an empty stream look the same to the caller.
  if (!value.Is(kGAStream)) return {};
  GBuffer data;
  GAStream::FromObject(value).GetDecodedData(data);
  return data.ToStdString();
}

void GvwPrivateDataReaderWriter::Write(const std::string& key, const std::string& data) {
  GBuffer borrowed;
  // The length passes through 32 bits, so the data must stay below 2 GB.
  borrowed.Reference(data.data(), static_cast<std::int32_t>(data.size()), static_cast<std::int32_t>(data.size()));
  const GAStream stream = filter_.MakeStream(doc_, borrowed);
  GetPrivateDataDict(true).Put(GInternedName(key), stream);
  GetVT2Dict(true).Put("PrivateDataFilter"_name, filter_.ToObject(doc_));
}

void GvwPrivateDataReaderWriter::Remove(const std::string& key) {
  const GADict dict = GetPrivateDataDict(false);
  if (!dict.IsValid()) return;
  dict.Remove(GInternedName(key));
  PruneEmptyPrivateData();
}

void GvwPrivateDataReaderWriter::PruneEmptyPrivateData() const {
  const GADict holder = GetVT2Dict(false);
  const GADict data = GetPrivateDataDict(false);
  // The inner dictionary goes first, since that may be what empties the outer one. `holder` needs
  // no check here: a valid `data` was found through it.
  if (data.IsValid() && data.GetCount() == 0) holder.Remove("PrivateData"_name);
  if (holder.IsValid() && holder.GetCount() == 0) doc_.GetRoot().Remove("VT2"_name);
}

std::set<std::string> GvwPrivateDataReaderWriter::GetKeys() {
  std::set<std::string> keys;
  const GADict dict = GetPrivateDataDict(false);
  if (!dict.IsValid()) return keys;
  GInternedName key;
  for (GADictIterator i(dict); i.NextKey(key);) keys.insert(std::string(key.View()));
  return keys;
}
