/*
 * Stores the findings of one page as positions in a page signature, which is kept deflated and
 * unpacked for each use. Findings logged on an attached page may point at living objects; Refresh
 * resolves them while the page still exists, and first translates older positions if the page has
 * changed since. A signature can be put off while no finding needs it, and NeedSignature makes it
 * up later. MatchesParent compares the page with the parent database's slice and, on success,
 * takes over the parent's signature so that positions in both mean the same objects. Stamps tell
 * whether a signature was replaced since the last comparison.
 */
#include "ReportDatabaseLayer/storage/GrRDBSlicePage.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>
#include <vector>

#include <zlib.h>

#include "BasicFrameworkCoreLayer/codecs/GFlateStream.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "BasicFrameworkCoreLayer/text/GUUID.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAStream.h"

namespace {

// Signatures are short and repeat themselves. So more effort gains little, and the tables of the usual window would
// take longer to clear than all the rest. One record serves all pages of the process.
class SignatureDeflater {
 public:
  SignatureDeflater() {
    // In zlib 12 window bits mean a window of 4096 bytes, against 32768 for the usual 15.
    constexpr int kFastest = 1, kWindowBits = 12, kMemoryLevel = 5;
    if (deflateInit2(&zip_, kFastest, Z_DEFLATED, kWindowBits, kMemoryLevel, Z_DEFAULT_STRATEGY) != Z_OK)
      throw GSimpleException(GErrorCode::kZlib);
  }
  GBuffer Deflate(const GBuffer& bytes) {
    // deflateBound gives an upper limit for the packed size, so one call with Z_FINISH is enough,
    // and a result other than Z_STREAM_END is an error.
    packed_.resize(deflateBound(&zip_, static_cast<uLong>(bytes.GetLength())));
    zip_.next_in = const_cast<Bytef*>(bytes.begin());
    zip_.avail_in = static_cast<uInt>(bytes.GetLength());
    zip_.next_out = packed_.data();
    zip_.avail_out = static_cast<uInt>(packed_.size());
    const bool isDone = deflate(&zip_, Z_FINISH) == Z_STREAM_END;
    // Must be read before deflateReset, which sets total_out back to zero. The view stays valid
    // because the reset doesn't touch packed_.
    const std::string_view packed(reinterpret_cast<const char*>(packed_.data()), zip_.total_out);
    // The reset stands first in the condition, so it also runs after a failed deflate and the next
    // signature begins with a fresh stream.
    if (deflateReset(&zip_) != Z_OK || !isDone) throw GSimpleException(GErrorCode::kZlib);
    return GBuffer(packed);
  }

 private:
  z_stream zip_{};
  std::vector<Bytef> packed_;
};

GBuffer Deflate(const GBuffer& bytes) {
  // Made at the first call and not deleted, so no destructor runs at process exit. If the
  // constructor throws, the next call tries again.
  static auto& deflater = *new SignatureDeflater;
  return deflater.Deflate(bytes);
}

// Shared by the slices of all databases, so two signatures don't get the same stamp. It is raised
// before use: the first stamp is 1, and 0 stays free for a slice without a signature.
std::uint64_t lastSignatureStamp = 0;

// Null for what has no place of its own.
std::unique_ptr<GrObjectID> MovePlace(const GrObjectID& id, const GMatrix& matrix) {
  if (const auto* unique = id.As<GrUniqueObjectID>()) {
    // A wrapper moves with what it wraps and keeps its number. If the inner identifier has no
    // place, the result is null and the caller leaves the whole identifier as it was.
    auto inner = unique->GetInner() ? MovePlace(*unique->GetInner(), matrix) : nullptr;
    return inner ? std::make_unique<GrUniqueObjectID>(std::move(inner), unique->GetNumber()) : nullptr;
  }
  if (const auto* removed = id.As<GrRemovedContentObjectID>()) {
    return std::make_unique<GrRemovedContentObjectID>(GRect(removed->GetBounds()).Transform(matrix));
  }
  if (const auto* found = id.As<GrAreaID>()) {
    GTable<GRect> areas = found->GetAreas();
    for (GRect& area : areas) area.Transform(matrix);
    return std::make_unique<GrAreaID>(std::move(areas), GUniqueNumber().Get());
  }
  return nullptr;
}

// A page whose list of annotations is damaged still has findings on its content.
GTable<GSharedObject<GOAnnotation>> GetSoundAnnotations(GOPage& page) {
  try {
    return page.GetAnnotations();
  } catch (const GAException&) {
    return {};
  }
}

}  // namespace

GrRDBSlicePage::GrRDBSlicePage(GrRDBSliceDoc& owner, std::int32_t pageIndex)
    : GrRecordCollectionParent(&owner), owner_(owner), pageIndex_(pageIndex) {}

GrRDBSlicePage::GrRDBSlicePage(GrRDBSliceDoc& owner, const GADict& stored, GrRecordStore::Reader& configurations)
    : GrRDBSlicePage(owner, stored.GetNumber("PageIndex"_name).GetInteger()) {
  const GAStream stream = stored.GetStream("Signature"_name);
  GOStoredPageSignature signature;
  stream.GetDecodedData(signature.bytes);
  if (const GAObject version = stream.GetDict().Get("Version"_name); version.Is(kGANumber)) {
    signature.version = static_cast<std::uint32_t>(GANumber::FromObject(version).GetInt64());
  }
  // The stored bytes are parsed and packed again instead of being taken over, which gives the
  // signature this slice's page index and a stamp of its own.
  GOPageSignature read(signature);
  Pack(read);
  // Without this array the list stays empty, and ResolveOnPage then has no old annotations to
  // match.
  if (const GAObject kinds = stored.Get("AnnotSignature"_name); kinds.Is(kGAArray)) {
    GAObject kind;
    for (GAArrayIterator i(GAArray::FromObject(kinds)); i.Next(kind);) {
      annotSignature_.Append(static_cast<std::uint32_t>(GANumber::FromObject(kind).GetInt64()));
    }
  }
  records_.ReadFrom(stored.Get("Records"_name), configurations);
}

GADict GrRDBSlicePage::WriteTo(const GADoc& doc, GrRecordStore::Writer& configurations) {
  NeedSignature();
  // The page index is part of the packed bytes. If a signature was packed for page 5 and two pages
  // before it were removed, pageIndex_ is 3 and the bytes must be packed anew. A slice without a
  // signature gets an empty one here, so the stream below has content.
  if (packedPageIndex_ != pageIndex_ || signatureStamp_ == 0) {
    GOPageSignature signature = Unpack();
    Pack(signature);
  }
  const GADict dict = GrStored::NewDict(doc, "PageSlice", kGAIndirect);
  dict.Put("PageIndex"_name, GANumber(doc, pageIndex_));
  const GADict streamDict(doc);
  streamDict.Put("Version"_name, GANumber(doc, packedSignature_.version));
  // The bytes are deflated already, so they have to go with the flate filter, through which the
  // reading constructor gets the plain bytes back.
  dict.Put("Signature"_name, GAStream(doc, streamDict, packedSignature_.bytes, {GAFlateFilterImp::Create()}, true));
  const GAArray kinds(doc);
  for (const std::uint32_t kind : annotSignature_) kinds.Append(GANumber(doc, kind));
  dict.Put("AnnotSignature"_name, kinds);
  dict.Put("Records"_name, records_.WriteTo(doc, configurations));
  return dict;
}

GrReportDatabase& GrRDBSlicePage::GetReportDatabase() { return owner_.GetReportDatabase(); }

GrRDBSlicePage* GrRDBSlicePage::FindParent() const {
  GrRDBSliceDoc* parent = owner_.GetParent();
  // The search can erase slices in the parent databases that don't match their own parents, so the
  // pointer shouldn't be kept across a later lookup.
  return parent ? parent->FindPageSlice(pageIndex_) : nullptr;
}

GrRecordCollection* GrRDBSlicePage::GetInheritedRecords() {
  GrRDBSlicePage* parent = FindParent();
  return parent ? &parent->records_ : nullptr;
}

void GrRDBSlicePage::SetPageIndex(std::int32_t index) {
  // The packed signature still holds the old index. Unpack corrects it on the way out, and WriteTo
  // notices the difference through packedPageIndex_.
  pageIndex_ = index;
  MarkModified();
}

// Signatures.

void GrRDBSlicePage::Pack(GOPageSignature& signature) {
  signature.SetPageIndex(pageIndex_);
  GOStoredPageSignature plain;
  signature.WriteStored(plain);
  packedSignature_ = {Deflate(plain.bytes), plain.version};
  packedPageIndex_ = pageIndex_;
  signatureStamp_ = ++lastSignatureStamp;
}

GOPageSignature GrRDBSlicePage::Unpack() const {
  if (signatureStamp_ == 0) return GOPageSignature();
  GOStoredPageSignature plain{GBuffer(), packedSignature_.version};
  GMemoryInStream source(packedSignature_.bytes);
  GFlateDecode decoder(source);
  GInStreamReadAll(decoder, plain.bytes);
  GOPageSignature signature(plain);
  // The page may have moved since Pack, so the current index replaces the packed one.
  signature.SetPageIndex(pageIndex_);
  return signature;
}

GOPageSignature GrRDBSlicePage::GetSignature() {
  // Refresh goes first because it can put the signature off, which NeedSignature then makes up
  // for.
  Refresh();
  NeedSignature();
  return Unpack();
}

GOPageSignature GrRDBSlicePage::GetRootSignature() {
  GrRDBSlicePage* parent = FindParent();
  return parent ? parent->GetRootSignature() : GetSignature();
}

const GTable<std::uint32_t>& GrRDBSlicePage::GetAnnotSignature() {
  Refresh();
  return annotSignature_;
}

bool GrRDBSlicePage::HasAnnotationsOf(GOPage& page) {
  const GTable<std::uint32_t>& known = GetAnnotSignature();
  const GTable<GSharedObject<GOAnnotation>>& present = page.GetAnnotations();
  std::int32_t count = known.GetCount();
  // Earlier versions counted the field that signs a document's history, which was the last one.
  if (count == present.GetCount() + 1 && known[count - 1] == GOAnnotation::kWidget) --count;
  // The count is checked first because std::equal would otherwise read past the end of the shorter
  // list. Known kinds A, B match a page with A, B, C, but not one with A, C.
  return count <= present.GetCount() &&
         std::equal(known.begin(), known.begin() + count, present.begin(),
                    [](std::uint32_t kind, const auto& annotation) { return kind == annotation->GetKind(); });
}

bool GrRDBSlicePage::MatchesParent() {
  GrRDBSlicePage* parent = FindParent();
  // One that is being logged on is judged when its page lets go of it.
  if (!parent || (IsModified() && !page_.expired())) return true;
  // The parent may have unresolved findings or a signature that was put off, and both would change
  // its stamp after the comparison.
  parent->Refresh();
  parent->NeedSignature();
  NeedSignature();
  // Without a signature on both sides there is nothing to compare, and the slice is kept.
  if (signatureStamp_ == 0 || parent->signatureStamp_ == 0) return true;
  // Neither signature was replaced since the last match, so unpacking and comparing can be spared.
  if (matchedStamps_[0] == signatureStamp_ && matchedStamps_[1] == parent->signatureStamp_) return true;

  GOPageSignature theirs = parent->Unpack();
  if (const GOPageSignature own = Unpack(); !own.HasSameItems(theirs)) {
    GOPageSignature::Correspondence pairs;
    if (!GOPageSignature::Compare(theirs, own, pairs)) return false;
    // Compare gives pairs of parent and own position, while TranslatePositions wants old to new,
    // which here is own to parent. A pair (7, 4) becomes (4, 7), and a finding at 4 then names 7.
    for (auto& pair : pairs) std::swap(pair.first, pair.second);
    TranslatePositions(std::move(pairs));
    // The translated findings now count by the parent's signature, so it must replace the own one.
    Pack(theirs);
  }
  // Pack above gives a new stamp, so the stamps are noted after it; otherwise the next call would
  // compare again.
  matchedStamps_[0] = signatureStamp_;
  matchedStamps_[1] = parent->signatureStamp_;
  return true;
}

// With those of all other pages, since opening a document again takes its time, too.
void GrRDBSlicePage::NeedSignature() {
  if (signatureIsDue_) owner_.GetPageSlices().MakeDueSignatures();
}

void GrRDBSlicePage::MakeDueSignature(GODocument& document) {
  signatureIsDue_ = false;
  const GSharedObject<GOPage> page = document.GetPage(pageIndex_);
  // A page that isn't there leaves the slice without a signature and no longer due.
  if (!page) return;
  GOPageSignature signature;
  try {
    page->ComputeSignature(signature, false);
  } catch (...) {
    // Set again so that a later call can retry the page.
    signatureIsDue_ = true;
    throw;
  }
  Pack(signature);
}

void GrRDBSlicePage::MovePlaces(const GMatrix& matrix) {
  records_.MoveBoxes(matrix);
  records_.RewriteObjectIDs([&](GSharedObject<GrObjectID>& id) {
    // Identifiers for which MovePlace returns null stay as they are.
    if (auto moved = MovePlace(*id, matrix)) id = GSharedObject<GrObjectID>(moved.release());
    return true;
  });
}

// From living objects to positions.

void GrRDBSlicePage::AttachPage(GOPage& page) {
  page_ = page.GetWeakReference();
  // What is logged here concerns the page as it is now, which may change before somebody compares the two.
  if (GrRDBSlicePage* const parent = FindParent()) {
    parent->Refresh();
    parent->NeedSignature();
  }
}

void GrRDBSlicePage::DetachPage() {
  // Must come before the reset, since Refresh resolves living objects through page_. With the page
  // gone it would have just the page index to go by.
  Refresh();
  page_.reset();
}

void GrRDBSlicePage::Refresh() {
  if (!IsModified()) return;
  if (const std::shared_ptr<GOPage> page = page_.lock()) {
    ResolveOnPage(*page);
  } else {
    GrPagePlaces places(pageIndex_);
    records_.RefreshObjectIDs(places);
  }
  records_.CompactRecords();
  // Refresh runs from many places, but finishing belongs to the flush. The flag carries the need
  // over to the next Finish, even if that call finds nothing new to resolve.
  needsFinish_ = true;
  // Cleared last, so an exception on the way leaves the slice modified and the next call tries
  // again.
  ClearModified();
}

void GrRDBSlicePage::Finish() {
  Refresh();
  if (std::exchange(needsFinish_, false)) records_.Finish();
}

bool GrRDBSlicePage::HasFindingsOnObjects() {
  bool has = false;
  records_.RewriteObjectIDs([&](GSharedObject<GrObjectID>& id) {
    // The callback changes nothing; RewriteObjectIDs just serves to visit the identifiers.
    // GetSubject looks through wrappers, so a wrapped content object counts too.
    has |= id->GetSubject().As<GrContentObjectID>() != nullptr;
    return true;
  });
  return has;
}

void GrRDBSlicePage::ResolveOnPage(GOPage& page) {
  // Findings on objects need a signature to give them positions, so it can be put off just while
  // there are none. A slice that has one already gets it compared at each resolve.
  signatureIsDue_ = signatureStamp_ == 0 && !HasFindingsOnObjects();
  GOPageSignature signature;
  // What the run could not read it has told of, and found nothing in.
  if (!signatureIsDue_) GTry([&] { page.ComputeSignature(signature, false); });
  signature.SetPageIndex(pageIndex_);
  const GTable<GSharedObject<GOAnnotation>> annotations = GetSoundAnnotations(page);
  GrPagePlaces places(pageIndex_, &signature);
  GTable<std::uint32_t> kinds;
  for (const GSharedObject<GOAnnotation>& annotation : annotations) {
    // The count before the append is the annotation's index: the third one is entered with 2.
    places.annotations.emplace(annotation->GetCreationNumber(), kinds.GetCount());
    kinds.Append(annotation->GetKind());
  }

  // What was found earlier names the page as it was then.
  const GOPageSignature old = Unpack();
  // With no earlier signature there are no old positions to translate.
  if (signatureStamp_ == 0) {
    if (!signatureIsDue_) Pack(signature);
  } else if (!old.HasSameItems(signature)) {
    GOPageSignature::Correspondence pairs;
    GOPageSignature::Compare(old, signature, pairs);  // none when they differ: alike objects would be mixed up
    // Runs before RefreshObjectIDs below, because positions given there already count by the new
    // signature and must not be translated from the old one.
    TranslatePositions(std::move(pairs));
    Pack(signature);
  }
  // Needs the old kinds to see the change, so annotSignature_ is replaced after it.
  if (kinds != annotSignature_ && !annotSignature_.IsEmpty()) FindAnnotationsAgain(annotations, places);
  annotSignature_ = std::move(kinds);
  records_.RefreshObjectIDs(places);
}

// A finding whose object has no counterpart loses its place, but still counts.
void GrRDBSlicePage::TranslatePositions(GOPageSignature::Correspondence oldToNew) {
  // The binary search below relies on this order.
  std::sort(oldToNew.begin(), oldToNew.end());
  records_.RewriteObjectIDs([&](GSharedObject<GrObjectID>& id) {
    GrObjectID& subject = id->GetSubject();
    const auto* content = subject.As<GrContentObjectID>();
    // Identifiers without a position can't be translated and stay as they are.
    if (!content || content->GetPosition() == GOPageSignature::kNone) return true;
    // INT32_MIN sorts before a real counterpart, so the search stops at the first pair with this
    // position. With pairs (3, 5) and (8, 2), position 3 finds (3, 5) and becomes 5, while
    // position 4 lands on (8, 2), whose first number differs, and loses its place.
    const auto pair = std::lower_bound(oldToNew.begin(), oldToNew.end(), std::pair(content->GetPosition(), INT32_MIN));
    if (pair == oldToNew.end() || pair->first != content->GetPosition()) {
      id = GSharedObject<GrObjectID>(GrAnyObjectID::CreateNext().release());
    } else if (&subject == id.Get()) {
      id = GSharedObject<GrObjectID>(new GrContentObjectID(pair->second));
    } else {
      // Inside a wrapper just the content identifier is overwritten, so what the wrapper adds is
      // kept.
      static_cast<GrContentObjectID&>(subject) = GrContentObjectID(pair->second);
    }
    return true;
  });
}

// By kind and rectangle: the nearest at or before the old index, as removals leave them, else one behind it.
void GrRDBSlicePage::FindAnnotationsAgain(const GTable<GSharedObject<GOAnnotation>>& annotations,
                                          GrPagePlaces& places) {
  // Maps old to new indices, so several findings on one annotation move together. Without it the
  // second finding would meet isTaken and count as removed.
  std::unordered_map<std::int32_t, std::int32_t> newIndices;
  std::vector<bool> isTaken(static_cast<std::size_t>(annotations.GetCount()));
  const auto find = [&](const GrAnnotationID& id) {
    const std::int32_t start = std::min(id.GetIndex(), annotations.GetCount() - 1);
    for (std::int32_t step = 0; step < annotations.GetCount(); ++step) {
      // With old index 3 and five annotations the order is 3, 2, 1, 0, 4. The start is clamped to
      // the last index, and with no annotations the loop doesn't run.
      const std::int32_t index = step <= start ? start - step : step;
      const GOAnnotation& annotation = *annotations[index];
      if (isTaken[static_cast<std::size_t>(index)] || annotation.GetKind() != id.GetAnnotationKind()) continue;
      if (!GRect::IsEqual(annotation.GetRect(), id.GetRect())) continue;
      isTaken[static_cast<std::size_t>(index)] = true;
      return index;
    }
    // Removed annotations are numbered -1, -2 and so on, so that they stay distinct from each
    // other and from real indices.
    return -++places.removedAnnotations;
  };
  records_.RewriteObjectIDs([&](GSharedObject<GrObjectID>& id) {
    if (id->GetSubject().GetKind() != GrObjectIDKind::kAnnotation) return true;
    auto& annotation = static_cast<GrAnnotationID&>(id->GetSubject());
    // An unresolved identifier has no old index yet; RefreshObjectIDs resolves it afterwards with
    // the map in places.
    if (!annotation.IsResolved()) return true;
    const auto [entry, isNew] = newIndices.try_emplace(annotation.GetIndex());
    // A negative index stands for an annotation removed earlier. It is numbered again from the
    // same counter, so it can't clash with one that is lost now.
    if (isNew) entry->second = annotation.GetIndex() < 0 ? -++places.removedAnnotations : find(annotation);
    annotation.SetIndex(entry->second);
    return true;
  });
}
