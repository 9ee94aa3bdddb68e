#include "pdf-core/native/GANativeSaver.h"

#include <algorithm>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/codecs/GFlateStream.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/native/GALinearizationPlan.h"
#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/native/GANativeMerger.h"
#include "pdf-core/native/GANativeXRefUpdate.h"
#include "pdf-core/native/GAPreparedObjects.h"
#include "pdf-core/native/GAStreamNativeImp.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

constexpr std::int32_t kObjectsInStream = 100;
constexpr std::int64_t kBytesInStream = 1 << 20;

constexpr std::int32_t kObjectStreams = 3;  // compression mode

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

GASaveInfo GANativeSaver::WriteDocument() {
  factory_.GetRoot();  // a document without a catalog is not worth a file
  const bool linearize = params_.IsLinearize() && !incremental_;
  if (linearize) MakeOutlinesIndirect();
  if (!incremental_) {
    DropEditableSource();
    DropUsageRights();
  }
  while (factory_.DeleteUnreferencedObjects()) {
  }
  {
    const GProgressScope progress(0.3);
    GatherSaveInfo();
    if (losesObjects_) CheckPagesAreReadable();
    if (!incremental_) CheckNoPagesStay();
    if (params_.IsMergeObjects()) GAMergeEquivalentObjects(factory_, plan_, incremental_);
  }
  if (!linearize || !TryLinearized()) {
    if (linearize) params_.Warn(GASaveWarning::kNotLinearized);
    AssignObjectNumbers();
    const GProgressScope progress(0.7);
    if (!incremental_) WriteHeader();
    WriteObjects();
    WriteXRef();
  }
  writer_.Flush();
  if (losesObjects_) params_.Warn(GASaveWarning::kObjectsLost);
  return std::move(plan_);
}

bool GANativeSaver::TryLinearized() {
  const GProgressScope progress(0.7);
  GALinearizationPlan plan(factory_, plan_);
  if (!plan.Build()) return false;
  WriteLinearized(plan);
  return true;
}

// Hybrid files of LibreOffice hold the document from which they were made, with notes and whatever was removed from the
// pages since. LibreOffice opens it only while the bytes of the file are as it wrote them.
void GANativeSaver::DropEditableSource() {
  const GADict trailer = factory_.GetTrailer();
  for (const GInternedName* key : {&"AdditionalStreams"_name, &"DocChecksum"_name}) {
    if (trailer.Contains(*key)) trailer.Remove(*key);
  }
}

// Forms of offices carry a signature over the bytes of the file that lets free viewers save what is filled in. Where it
// doesn't hold, these refuse the form; without it they don't (ISO 32000-1, 12.8.4).
void GANativeSaver::DropUsageRights() {
  const GADict root = factory_.GetRoot();
  const GAObject entry = root.Get("Perms"_name);
  if (!entry.Is(kGADict)) return;
  const GADict permissions = GADict::FromObject(entry);
  for (const GInternedName* key : {&"UR"_name, &"UR3"_name}) {
    if (permissions.Contains(*key)) permissions.Remove(*key);
  }
  if (permissions.GetCount() == 0) root.Remove("Perms"_name);
}

// The hint table of the outlines begins with the number of their root (ISO 32000-1, F.4.4).
void GANativeSaver::MakeOutlinesIndirect() {
  const GADict root = factory_.GetRoot();
  const GAObject outlines = root.Get("Outlines"_name);
  if (!outlines.Is(kGADict) || outlines.IsIndirect() || !factory_.GetNativeDoc().IsOpenForUpdate()) return;
  const GADoc doc = root.GetDoc();
  const GADict indirect(doc, kGAIndirect);
  GAShallowCloneStrategy strategy;
  GADictIterator entries(GADict::FromObject(outlines));
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    if (!value.IsIndirect()) value.ReplaceWithCopy(strategy, doc);
    indirect.Put(key, value);
  }
  root.Put("Outlines"_name, indirect);
}

// Planning.

void GANativeSaver::GatherSaveInfo() {
  // What the document information leads to stays out of object streams; so does what is needed to read an encrypted
  // one.
  const GADictNativeImp& trailer = GAGetNative(factory_.GetTrailer());
  std::vector<GAObjRef> stack;
  for (const GInternedName* key : {&"Info"_name, &"Encrypt"_name, &"ID"_name}) trailer.CollectReferences(*key, stack);
  if (incremental_) {
    uncompressed_ = stack;
    GatherChanges();
    if (factory_.GetNativeDoc().IsRebuilt()) GatherCutOffStream();
  } else {
    losesObjects_ = factory_.GetNativeDoc().IsCutOff();
    if (!params_.IsMergeObjects() && !params_.IsLinearize() && !factory_.GetSecurity() && !factory_.GetNewSecurity()) {
      prepared_ = std::make_unique<GAPreparedObjects>(factory_);
    }
    GatherFrom(stack, false);
    trailer.CollectReferences(stack);
    GatherFrom(stack, true);
  }
  for (const GAObjRef& ref : uncompressed_) {
    if (GASaveRecord* record = plan_.Find(ref)) record->isCompressed = false;
  }
  if (incremental_ && HasObjectStreams()) DeclareObjectStreams();
}

void GANativeSaver::GatherFrom(std::vector<GAObjRef>& stack, bool mayCompress) {
  for (std::int32_t count = 0; !stack.empty();) {
    const GAObjRef ref = stack.back();
    stack.pop_back();
    if (plan_.Find(ref)) continue;
    const std::ptrdiff_t before = std::ssize(stack);
    if (const GAPreparedObjects::Text* text = prepared_ ? prepared_->Prepare(ref) : nullptr) {
      AddRecord(ref, text->traits, mayCompress);
      for (const GANativeWriter::Gap& gap : text->GetGaps()) stack.push_back(gap.ref);
    } else if (const GSharedObject<GAObjectNativeImp> object{factory_.Load(ref)}) {
      AddRecord(ref, GASaveTraits(*object), mayCompress);
      object->CollectReferences(stack);
    } else {  // it reads as null, and its number stays free of others
      losesObjects_ |= factory_.MayBeLost(ref);
      // The parser gives 0 to what lies beyond the table that was read.
      highestMissing_ = std::max(highestMissing_, ref.GetNumber() == 0 ? GAObjRef::kNumberMask : ref.GetNumber());
    }
    std::reverse(stack.begin() + before, stack.end());
    if (++count % 10000 == 0) GProgressScope(0);
  }
}

// The damaged file still holds the bytes of such pages, for whoever can repair it; its copy would not.
void GANativeSaver::CheckPagesAreReadable() {
  std::vector<GAObjRef> stack;
  std::unordered_set<GAObjRef> seen;
  GAGetNative(factory_.GetRoot()).CollectReferences("Pages"_name, stack);
  while (!stack.empty()) {
    const GAObjRef ref = stack.back();
    stack.pop_back();
    if (!seen.insert(ref).second) continue;
    const GAObjectNativeImp* node = factory_.Load(ref);
    if (!node) {
      if (factory_.IsUnreadable(ref)) throw GASimpleException(GACode::kPagesUnreadable);
    } else if (node->GetType() == kGAArray) {
      node->CollectReferences(stack);
    } else if (node->GetType() == kGADict) {
      static_cast<const GADictNativeImp*>(node)->CollectReferences("Kids"_name, stack);
    }
  }
}

// Nor may those go that a damaged catalog no longer names.
void GANativeSaver::CheckNoPagesStay() {
  if (!factory_.GetNativeDoc().LacksPages()) return;
  std::vector<GAObjRef> refs;
  xref_.GetTableAsRead().GetInUseObjects(refs);
  // Where the catalog names nothing at all, other programs look for one that does. They find none in a copy.
  const bool namesNone = factory_.GetRoot().Get("Pages"_name).IsNull();
  for (const GAObjRef& ref : refs) {
    if (plan_.Find(ref) && !namesNone) continue;
    const GSharedObject<GAObjectNativeImp> object(factory_.Load(ref));
    if (!object || object->GetType() != kGADict) continue;
    if (static_cast<const GADictNativeImp&>(*object).FindName("Type"_name) == "Pages"_name) {
      throw GASimpleException(GACode::kPagesUnreadable);
    }
  }
}

// New and changed objects keep their numbers: everything else refers to them by these.
void GANativeSaver::GatherChanges() {
  std::vector<GAObjRef> changed;
  factory_.GetChangedObjects(changed);
  for (const GAObjRef& ref : changed) {
    if (const GSharedObject<GAObjectNativeImp> object{factory_.Load(ref)}) AddRecord(ref, GASaveTraits(*object), true);
  }
}

// A stream in which the file ends would take the beginning of the update for more of its data: it is written again.
void GANativeSaver::GatherCutOffStream() {
  GAXRefOriginal& table = xref_.GetTableAsRead();
  std::vector<GAObjRef> refs;
  table.GetInUseObjects(refs);
  std::erase_if(refs, [&](const GAObjRef& ref) { return table.IsObjectCompressed(ref); });
  const auto last = std::max_element(refs.begin(), refs.end(), [&](const GAObjRef& a, const GAObjRef& b) {
    return table.GetObjectOffset(a) < table.GetObjectOffset(b);
  });
  if (last == refs.end()) return;
  const GSharedObject<GAObjectNativeImp> object(factory_.Load(*last));
  if (object && object->GetType() == kGAStream && static_cast<GAStreamNativeImp&>(*object).IsCutOff()) {
    AddRecord(*last, GASaveTraits(*object), false);
  }
}

void GANativeSaver::AddRecord(const GAObjRef& ref, const GASaveTraits& traits, bool mayCompress) {
  const std::int32_t mode = params_.GetCompressionMode();
  const bool allowsStreams = !params_.IsLinearize() && mode != 1 && mode != 2;
  const GADocNativeImp& doc = factory_.GetNativeDoc();
  const bool staysInStream = factory_.IsInObjectStream(ref) && !doc.IsVersionSetBelow15() &&
                             (doc.GetIntSetting() & kGAWithoutObjectStreams) == 0;
  plan_.Add(ref).isCompressed = allowsStreams && mayCompress && traits.isCompressible && ref.generation == 0 &&
                                (mode == kObjectStreams || staysInStream);
  if (allowsStreams && traits.length.GetNumber() != 0) uncompressed_.push_back(traits.length);
}

bool GANativeSaver::HasObjectStreams() const {
  for (const auto& slot : plan_.GetRecords()) {
    if (slot.value.isCompressed && !slot.value.skip) return true;
  }
  return false;
}

// An update has no header: the catalog says that it takes a reader of object streams.
void GANativeSaver::DeclareObjectStreams() {
  GADocNativeImp& doc = factory_.GetNativeDoc();
  std::int32_t major, minor;
  doc.GetPDFVersion(major, minor);
  if (major > 1 || minor >= 5) return;
  doc.SetPDFVersion(1, 5);
  const GAObjRef root = GAGetNative(factory_.GetRoot()).GetRef();
  if (!root.IsDirect()) plan_.Add(root);
}

void GANativeSaver::AssignObjectNumbers() {
  if (incremental_) {
    plan_.nextNumber = xref_.GetHighestObjectNumber();
    return;
  }
  factory_.CollectMissing(plan_.usedNumbers);
  std::int32_t packed = 0;
  for (const auto& slot : plan_.GetRecords()) packed += slot.value.isCompressed && !slot.value.skip;
  for (; packed > 0; packed -= kObjectsInStream) streamNumbers_.push_back(plan_.DrawNumber());
  for (auto& slot : plan_.GetRecords()) {
    if (slot.value.skip) continue;
    slot.value.number = plan_.DrawNumber();
    slot.value.generation = 0;
  }
  plan_.lastKeptNumber = plan_.nextNumber;
  if (highestMissing_ > plan_.lastKeptNumber) plan_.missingNumber = plan_.DrawNumber();
  FollowMergedObjects();
}

// What was merged into another object is referred to by that one's number.
void GANativeSaver::FollowMergedObjects() {
  for (auto& slot : plan_.GetRecords()) {
    if (!slot.value.skip) continue;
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
  std::int32_t least = HasObjectStreams() ? 5 : 0;
  if (const GAStandardSecurity* security = factory_.GetNewSecurity()) {
    const GAEncryptParams& params = security->GetParams();
    least = std::max(least, params.version < 2 ? 1 : params.version < 4 ? 4 : params.UsesAES() ? 6 : 5);
  }
  if (major == 1) minor = std::max(minor, least);
  writer_.Put("%PDF-");
  writer_.PutInteger(major);
  writer_.Put('.');
  writer_.PutInteger(minor);
  writer_.Put("\r%");
  for (int byte = 128; byte < 256; byte += 4) writer_.Put(static_cast<char>(byte));
  writer_.Put('\r');
}

void GANativeSaver::WriteObjects() {
  // Programs that look for the metadata in the file's text find it at the end.
  GAObjRef metadata = GAObjRef::None();
  if (const GAObjRef* ref = GAGetNative(factory_.GetRoot()).FindReference("Metadata"_name)) metadata = *ref;

  const std::int32_t step = std::max(1, plan_.GetRecords().GetCount() / 100);
  std::int32_t count = 0;
  const auto write = [&](bool isCompressed, void (GANativeSaver::*writeOne)(const GAObjRef&, GASaveRecord&)) {
    for (auto& slot : plan_.GetRecords()) {
      if (slot.value.isCompressed != isCompressed) continue;
      if (++count % step == 0) GProgressScope(0.01);
      if (!slot.value.skip && slot.key != metadata) (this->*writeOne)(slot.key, slot.value);
    }
  };
  // Poppler takes the number of an object stream for an offset, too, and loses objects with long texts that stand in
  // front of that, such as output intents. So object streams come first and have the lowest numbers. Those of later
  // updates are higher, but seldom reach beyond these streams.
  write(true, &GANativeSaver::PackObject);
  WriteObjectStream();
  write(false, &GANativeSaver::WriteObject);
  if (GASaveRecord* record = metadata.IsDirect() ? nullptr : plan_.Find(metadata); record && !record->skip) {
    WriteObject(metadata, *record);
  }
  writer_.Put('\r');
}

void GANativeSaver::WriteObject(const GAObjRef& ref, GASaveRecord& record) {
  record.isCompressed = false;
  record.offset = GetPosition() + 1;
  writer_.BeginObject(record.GetRef());
  WriteBody(ref, writer_, false);
  writer_.EndObject();
}

void GANativeSaver::WriteBody(const GAObjRef& ref, GANativeWriter& writer, bool isPacked) {
  if (const GAPreparedObjects::Text* text = prepared_ ? prepared_->Find(ref) : nullptr) {
    return prepared_->WriteBody(*text, writer);
  }
  const GSharedObject<GAObjectNativeImp> object(factory_.Load(ref));
  if (!object) throw GAExLowLevelNative(GACode::kParser);  // it was there when the save was planned
  // An object stream is encrypted as a whole.
  if (!isPacked) writer.SetSecurity(factory_.GetWriteSecurity(*object));
  object->WriteBody(writer);
  writer.SetSecurity(nullptr);
}

std::uint32_t GANativeSaver::DrawStreamNumber() {
  if (streamNumbers_.empty()) return plan_.DrawNumber();  // an update, or large objects that fill more streams
  const std::uint32_t number = streamNumbers_.front();
  streamNumbers_.pop_front();
  return number;
}

void GANativeSaver::PackObject(const GAObjRef& ref, GASaveRecord& record) {
  if (!packer_) packer_ = std::make_unique<Packer>(plan_);
  Packer& packer = *packer_;
  if (packer.number == 0) packer.number = DrawStreamNumber();
  record.streamNumber = packer.number;
  record.streamIndex = static_cast<std::uint8_t>(packer.count++);
  packer.header.AppendBuffer(GBuffer::FromULong(record.number));
  packer.header.AppendByte(' ');
  packer.header.AppendBuffer(GBuffer::FromInt64(packer.writer.GetCount() - packer.start));
  packer.header.AppendByte(' ');
  WriteBody(ref, packer.writer, true);
  if (packer.count == kObjectsInStream ||
      packer.header.GetLength() + packer.writer.GetCount() - packer.start > kBytesInStream) {
    WriteObjectStream();
  }
}

void GANativeSaver::WriteObjectStream() {
  if (!packer_ || packer_->count == 0) return;
  Packer& packer = *packer_;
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
