/*
 * Writes a document to a stream as a complete new file, linearized if asked and possible, or as an
 * incremental update. WriteDocument first gathers the objects into plan_, which the writer
 * consults for references; numbers must therefore be final before the first body is written.
 * Writing then fills the same records with file offsets or with places in object streams, so the
 * cross-reference comes last. Packed objects collect in the packer until a stream is full, others
 * go straight out.
 */
#include "pdf-core/native/GANativeSaver.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/codecs/GFlateStream.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/native/GALinearizationPlan.h"
#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/native/GANativeMerger.h"
#include "pdf-core/native/GANativeXRefUpdate.h"
#include "pdf-core/native/GAStreamNativeImp.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

constexpr std::int32_t kObjectsInStream = 100;
constexpr std::int64_t kBytesInStream = 1 << 20;

constexpr std::int32_t kObjectStreams = 3;  // compression mode

// Old readers must find these without object streams: the catalog, the page tree, number trees. So must whoever writes
// a signature's value into the finished file.
bool IsStructural(const GADictNativeImp& dict) {
  if (dict.FindRaw("Nums"_name) || dict.FindRaw("ByteRange"_name)) return true;
  const GInternedName type = dict.FindName("Type"_name);
  return type == "Catalog"_name || type == "Pages"_name || type == "Page"_name;
}

// Data of an object stream until it is written.
class PackedData final : public GAStreamData {
 public:
  explicit PackedData(GBuffer bytes) : bytes_(std::move(bytes)) {}
  std::unique_ptr<GInStream> Open() const override { return std::make_unique<GMemoryInStream>(bytes_); }
  std::int64_t GetLength() const override { return bytes_.GetLength(); }

 private:
  GBuffer bytes_;
};

}  // namespace

// Gathers one object stream at a time and is then reused. The header takes pairs of number and
// offset, the body goes through a writer of its own whose count runs on from stream to stream;
// start is what turns that count into an offset.
struct GANativeSaver::Packer {
  explicit Packer(const GASaveInfo& plan) : bodyStream(body), writer(bodyStream, &plan) {}
  std::uint32_t number = 0;  // of the object stream, 0 before the first object
  std::uint32_t count = 0;
  GBuffer header;
  GBuffer body;
  GMemoryOutStream bodyStream;
  GANativeWriter writer;
  std::int64_t start = 0;  // count of the writer at the first body
};

GANativeSaver::GANativeSaver(GANativeObjectFactory& factory, GOutStream& out, std::int64_t start,
                             const GADocSaveParams& params)
    : factory_(factory),
      xref_(factory.GetXRef()),
      params_(params),
      incremental_(params.IsIncremental()),
      start_(start),
      writer_(out, &plan_) {}

GANativeSaver::~GANativeSaver() = default;

void GANativeSaver::WriteDocument() {
  factory_.GetRoot();  // a document without a catalog is not worth a file
  // Deleting an object can leave those it referred to without a reference, so this repeats until a
  // pass finds nothing.
  while (factory_.DeleteUnreferencedObjects()) {
  }
  {
    const GProgressScope progress(0.3);
    GatherSaveInfo();
    if (params_.IsMergeObjects()) GAMergeEquivalentObjects(factory_, plan_, incremental_);
  }
  if (params_.IsLinearize() && !incremental_) {
    const GProgressScope progress(0.7);
    GALinearizationPlan plan(factory_, plan_);
    if (plan.Build()) {
      WriteLinearized(plan);
      writer_.Flush();
      return;
    }
  }
  AssignObjectNumbers();
  {
    const GProgressScope progress(0.7);
    if (!incremental_) WriteHeader();
    WriteObjects();
    WriteXRef();
  }
  writer_.Flush();
}

// Planning.

void GANativeSaver::GatherSaveInfo() {
  if (incremental_) {
    GatherChanges();
    return;
  }
  // What the document information leads to stays out of object streams, so it comes first; so does what is needed
  // to read an encrypted one.
  const GADictNativeImp& trailer = static_cast<GADictNativeImp&>(*factory_.GetTrailer().GetImp()->AsNative());
  std::vector<GAObjRef> stack;
  for (const GInternedName* key : {&"Info"_name, &"Encrypt"_name}) {
    const GANativeValue* value = trailer.FindRaw(*key);
    if (const GAObjRef* ref = value ? std::get_if<GAObjRef>(value) : nullptr) stack.push_back(*ref);
  }
  // The first visit settles a record, as GatherFrom passes over whatever the plan has. Run after
  // the other walk, this one would come too late to keep shared objects uncompressed.
  GatherFrom(stack, false);
  trailer.CollectReferences(stack);
  GatherFrom(stack, true);
}

void GANativeSaver::GatherFrom(std::vector<GAObjRef>& stack, bool mayCompress) {
  std::vector<GAObjRef> found;
  for (std::int32_t count = 0; !stack.empty();) {
    const GAObjRef ref = stack.back();
    stack.pop_back();
    if (plan_.Find(ref)) continue;
    GAObjectNativeImp* object = factory_.Load(ref);
    if (!object) continue;  // reads as null, and its number stays free of others
    const GSharedObject<GAObjectNativeImp> held(object);
    plan_.Add(ref).isCompressed = mayCompress && ref.generation == 0 && ShouldCompress(*object);
    found.clear();
    object->CollectReferences(found);
    // Pushed in reverse, so that the first reference is popped first: A, B, C are visited in this
    // order, each with all that it leads to before the next. An explicit stack spares deep
    // documents the recursion.
    stack.insert(stack.end(), found.rbegin(), found.rend());
    if (++count % 10000 == 0) GProgressScope(0);
  }
}

// Modes 1 and 2 pack nothing, kObjectStreams packs whatever may be packed, and other modes only
// what came from an object stream. Streams themselves cannot lie in one.
bool GANativeSaver::ShouldCompress(GAObjectNativeImp& object) const {
  const std::int32_t mode = params_.GetCompressionMode();
  if (params_.IsLinearize() || mode == 1 || mode == 2 || object.GetType() == kGAStream) return false;
  if (mode != kObjectStreams && !object.IsInObjectStream()) return false;
  return object.GetType() != kGADict || !IsStructural(static_cast<GADictNativeImp&>(object));
}

// New and changed objects keep their numbers: everything else refers to them by these.
void GANativeSaver::GatherChanges() {
  std::vector<GAObjRef> changed;
  factory_.GetChangedObjects(changed);
  for (const GAObjRef& ref : changed) {
    GAObjectNativeImp* object = factory_.Load(ref);
    if (!object) continue;
    const GSharedObject<GAObjectNativeImp> held(object);
    // A cross-reference entry for a packed object has no room for a generation and implies 0, so
    // an object that keeps another one must be written on its own.
    plan_.Add(ref).isCompressed =
        params_.GetCompressionMode() == kObjectStreams && ref.generation == 0 && ShouldCompress(*object);
  }
}

void GANativeSaver::AssignObjectNumbers() {
  if (incremental_) {
    plan_.nextNumber = xref_.GetHighestObjectNumber();
    return;
  }
  // Reserved before the first number is drawn, or a reference to a missing object would suddenly
  // find a new one.
  factory_.CollectMissing(plan_.usedNumbers);
  for (auto& slot : plan_.GetRecords()) {
    if (slot.value.skip) continue;
    slot.value.number = plan_.DrawNumber();
    slot.value.generation = 0;
  }
  FollowMergedObjects();
}

// What was merged into another object is referred to by that one's number.
void GANativeSaver::FollowMergedObjects() {
  for (auto& slot : plan_.GetRecords()) {
    if (!slot.value.skip) continue;
    // Until now a merged record holds the reference of the object that was kept. The lookup
    // replaces it with the written number, so this runs once, after numbering.
    if (const GASaveRecord* kept = plan_.Find(slot.value.GetRef())) {
      slot.value.number = kept->number;
      slot.value.generation = kept->generation;
    }
  }
}

// Objects.

void GANativeSaver::WriteHeader() {
  std::int32_t major, minor;
  factory_.GetNativeDoc().GetPDFVersion(major, minor);
  bool hasObjectStreams = false;
  for (const auto& slot : plan_.GetRecords()) hasObjectStreams |= slot.value.isCompressed && !slot.value.skip;
  std::int32_t least = hasObjectStreams ? 5 : 0;
  if (const GAStandardSecurity* security = factory_.GetNewSecurity()) {
    const GAEncryptParams& params = security->GetParams();
    // Encryption of version 2 needs PDF 1.4, version 4 needs 1.6 with AES and 1.5 without. A 1.3
    // document then gets a raised minor version, a 1.7 one keeps its own.
    least = std::max(least, params.version < 2 ? 1 : params.version < 4 ? 4 : params.UsesAES() ? 6 : 5);
  }
  if (major == 1) minor = std::max(minor, least);
  writer_.Put("%PDF-");
  writer_.PutInteger(major);
  writer_.Put('.');
  writer_.PutInteger(minor);
  writer_.Put("\r%");
  // Puts 32 bytes from 128 up into a comment line, by which transfer programs recognize the file
  // as binary.
  for (int byte = 128; byte < 256; byte += 4) writer_.Put(static_cast<char>(byte));
  writer_.Put('\r');
}

void GANativeSaver::WriteObjects() {
  // Programs that look for the metadata in the file's text find it at the end.
  GAObjRef metadata = GAObjRef::None();
  const GANativeValue* entry =
      static_cast<GADictNativeImp&>(*factory_.GetRoot().GetImp()->AsNative()).FindRaw("Metadata"_name);
  if (const GAObjRef* ref = entry ? std::get_if<GAObjRef>(entry) : nullptr) metadata = *ref;

  const std::int32_t step = std::max(1, plan_.GetRecords().GetCount() / 100);
  std::int32_t count = 0;
  for (auto& slot : plan_.GetRecords()) {
    if (++count % step == 0) GProgressScope(0.01);
    if (slot.value.skip || slot.key == metadata) continue;
    if (slot.value.isCompressed) {
      PackObject(slot.key, slot.value);
    } else {
      WriteObject(slot.key, slot.value);
    }
  }
  // The last stream may not be full yet; without this call its objects would have records but no
  // data.
  WriteObjectStream();
  if (GASaveRecord* record = metadata.IsDirect() ? nullptr : plan_.Find(metadata); record && !record->skip) {
    WriteObject(metadata, *record);
  }
  writer_.Put('\r');
}

void GANativeSaver::WriteObject(const GAObjRef& ref, GASaveRecord& record) {
  GAObjectNativeImp* object = factory_.Load(ref);
  if (!object) throw GAExLowLevelNative(GACode::kParser);  // it was there when the save was planned
  const GSharedObject<GAObjectNativeImp> held(object);
  // The metadata comes here even when it was planned for an object stream, so the record must say
  // that it has an offset.
  record.isCompressed = false;
  // What is written begins with a separator, and the offset must point at the number behind it: at
  // position 200 it is 201.
  record.offset = GetPosition() + 1;
  writer_.SetSecurity(factory_.GetWriteSecurity(*object));
  object->Write(writer_);
  writer_.SetSecurity(nullptr);
}

void GANativeSaver::PackObject(const GAObjRef& ref, GASaveRecord& record) {
  GAObjectNativeImp* object = factory_.Load(ref);
  if (!object) throw GAExLowLevelNative(GACode::kParser);
  const GSharedObject<GAObjectNativeImp> held(object);
  if (!packer_) packer_ = std::make_unique<Packer>(plan_);
  Packer& packer = *packer_;
  if (packer.number == 0) packer.number = plan_.DrawNumber();
  record.streamNumber = packer.number;
  record.streamIndex = packer.count++;
  // With a first body of 9 bytes the header of objects 7 and 9 reads "7 0 9 9 ", 8 bytes long, and
  // First becomes 9. The second body starts at 8 + 9 = 17, its value at 18, which is First plus
  // the offset 9.
  packer.header.AppendBuffer(GBuffer::FromULong(record.number));
  packer.header.AppendByte(' ');
  packer.header.AppendBuffer(GBuffer::FromInt64(packer.writer.GetCount() - packer.start));
  packer.header.AppendByte(' ');
  // This writer gets no security handler: strings in an object stream are not encrypted one by
  // one, as the stream is encrypted as a whole.
  object->WriteBody(packer.writer);
  if (packer.count == kObjectsInStream ||
      packer.header.GetLength() + packer.writer.GetCount() - packer.start > kBytesInStream) {
    WriteObjectStream();
  }
}

void GANativeSaver::WriteObjectStream() {
  if (!packer_ || packer_->count == 0) return;
  Packer& packer = *packer_;
  // Up to 256 KiB may still wait in the writer's buffer, and the body is read below.
  packer.writer.Flush();
  const GADoc doc = factory_.GetNativeDoc().GetDoc();
  const GADict dict(doc);
  dict.Put("Type"_name, GAName(doc, "ObjStm"_name));
  dict.Put("N"_name, GANumber(doc, packer.count));
  // Every body begins with a separator; its offset tells where the value behind that is.
  dict.Put("First"_name, GANumber(doc, packer.header.GetLength() + 1));
  packer.header.AppendBuffer(packer.body);
  plan_.objectStreams.emplace_back(packer.number, GetPosition() + 1);
  WriteNewStream(writer_, packer.number, dict, packer.header);

  packer.header.Clear();
  packer.body.Clear();
  packer.start = packer.writer.GetCount();
  packer.number = packer.count = 0;
}

void GANativeSaver::WriteNewStream(GANativeWriter& writer, std::uint32_t number, const GADict& dict,
                                   const GBuffer& data) {
  dict.Put("Filter"_name, GAName(factory_.GetNativeDoc().GetDoc(), "FlateDecode"_name));
  GMemoryInStream plain(data);
  GFlateEncode encoded(plain);
  GBuffer packed;
  while (AppendFrom(encoded, packed, 64 * 1024) >= 0) {
  }
  const GSharedObject<GAStreamNativeImp> stream(
      new GAStreamNativeImp(dict, GSharedObject<const GAStreamData>(new PackedData(std::move(packed)))));
  stream->SetLink(factory_.GetLink());
  writer.SetSecurity(factory_.GetWriteSecurity(*stream));
  stream->WriteAs({number, 0}, writer);
  writer.SetSecurity(nullptr);
}
