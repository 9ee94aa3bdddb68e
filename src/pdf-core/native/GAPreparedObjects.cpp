/*
 * Turns objects of a file into compact written texts and replays them later. Prepare has the
 * factory read an object, Add writes it once with gaps in place of references and packs the result
 * into a block, and WriteBody copies the bytes to another writer, filling the gaps through
 * WriteReference. Texts never move within their blocks, since texts_ and the callers of Prepare
 * hold bare pointers to them.
 */
#include "pdf-core/native/GAPreparedObjects.h"

#include <algorithm>
#include <cstring>

#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/native/GANativePDFFile.h"

namespace {

constexpr std::size_t kRoom = std::size_t{1} << 30;
constexpr std::size_t kBlock = 1 << 20;

}  // namespace

GASaveTraits::GASaveTraits(GAObjectNativeImp& object) {
  if (object.GetType() == kGAStream) {
    isStream = true;
    isCompressible = false;
    if (const GAObjRef* ref = GAGetNative(object.AsStream()->GetDict()).FindReference("Length"_name)) length = *ref;
  } else if (object.GetType() == kGADict) {
    const GADictNativeImp& dict = static_cast<GADictNativeImp&>(object);
    const GInternedName type = dict.FindName("Type"_name);
    isCompressible = !(type == "Catalog"_name || type == "Pages"_name || type == "Page"_name ||
                       dict.Contains("Nums"_name) || dict.Contains("ByteRange"_name));
  }
}

GAPreparedObjects::GAPreparedObjects(GANativeObjectFactory& factory) : factory_(factory) {
  // The wild numbers of a damaged file get no place.
  if (GANativePDFFile* file = factory.GetNativeDoc().GetNativeFile()) {
    const std::int64_t highest = factory.GetXRef().GetBaseHighestObjectNumber();
    // Half the file's length caps the table: 1000 bytes that claim object 4000000 get 500 places.
    // Without a file it stays empty and Prepare returns null.
    texts_.resize(static_cast<std::size_t>(std::min(highest + 1, file->GetLength() / 2)));
  }
  writer_.LeaveGaps(&gaps_);
}

const GAPreparedObjects::Text* GAPreparedObjects::Prepare(const GAObjRef& ref) {
  if (ref.generation != 0 || ref.GetNumber() >= texts_.size()) return nullptr;
  if (!Find(ref) && used_ < kRoom) factory_.ReadUnloaded(ref, [this](GAObjectNativeImp& object) { Add(object); });
  return Find(ref);
}

void GAPreparedObjects::Add(GAObjectNativeImp& object) {
  const std::uint32_t number = object.GetRef().GetNumber();
  if (number >= texts_.size() || texts_[number]) return;
  const GASaveTraits traits(object);
  bytes_.SetLength(0);
  gaps_.clear();
  // The writer counts on from object to object, so gaps are made relative to this start: with a
  // start of 100, a gap at 150 lies at 50.
  const std::int64_t start = writer_.GetCount();
  GAFileRange data;
  if (traits.isStream) {
    data = static_cast<GAStreamNativeImp&>(object).WriteUpToData(writer_);
  } else {
    object.WriteBody(writer_);
  }
  // Bytes still held by the writer would otherwise be missing from the length and the copy below.
  writer_.Flush();
  // Positions wrap with the writer's count.
  for (GANativeWriter::Gap& gap : gaps_) gap.position -= static_cast<std::uint32_t>(start);

  const std::size_t rangeSize = traits.isStream ? sizeof(data) : 0, length = bytes_.View().size();
  char* at = Allocate(sizeof(Text) + gaps_.size() * sizeof(gaps_[0]) + rangeSize + length);
  texts_[number] = new (at) Text{traits, static_cast<std::uint32_t>(gaps_.size()), static_cast<std::uint32_t>(length)};
  at = reinterpret_cast<char*>(
      std::uninitialized_copy(gaps_.begin(), gaps_.end(), reinterpret_cast<GANativeWriter::Gap*>(at + sizeof(Text))));
  // The range follows the gaps at whatever alignment they leave, so it is copied as bytes; for
  // anything but a stream the size is 0.
  std::memcpy(at, &data, rangeSize);
  std::memcpy(at + rangeSize, bytes_.GetData(), length);
}

char* GAPreparedObjects::Allocate(std::size_t size) {
  size = (size + alignof(Text) - 1) / alignof(Text) * alignof(Text);
  if (size > free_.size()) {
    // A text larger than a block gets one of its own size, and what was left of the block before
    // is given up.
    const std::size_t room = std::max(size, kBlock);
    free_ = {blocks_.emplace_back(std::make_unique_for_overwrite<char[]>(room)).get(), room};
    used_ += room;
  }
  char* place = free_.data();
  free_ = free_.subspan(size);
  return place;
}

void GAPreparedObjects::WriteBody(const Text& text, GANativeWriter& writer) const {
  const char* range = reinterpret_cast<const char*>(text.GetGaps().data() + text.gapCount);
  const std::string_view bytes(range + (text.traits.isStream ? sizeof(GAFileRange) : 0), text.length);
  std::size_t done = 0;
  for (const GANativeWriter::Gap& gap : text.GetGaps()) {
    // With 20 bytes and gaps at 5 and 12, the loop puts bytes 0 to 4, a reference, bytes 5 to 11
    // and a reference; bytes 12 to 19 follow after it.
    writer.Put(bytes.substr(done, gap.position - done));
    writer.WriteReference(gap.ref);
    done = gap.position;
  }
  writer.Put(bytes.substr(done));
  if (!text.traits.isStream) return;
  GAFileRange data;
  std::memcpy(&data, range, sizeof(data));
  GAStreamNativeImp::WriteFromData(*factory_.GetNativeDoc().GetNativeFile(), data, writer);
}
