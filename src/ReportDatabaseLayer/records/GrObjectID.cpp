/*
 * Gives each kind of identifier its stored form, reads that form back, and ties identifiers of
 * living objects to places on their page. During a run content objects and annotations are named
 * by creation number; Resolve swaps that for a position or index, using a GrPagePlaces that is
 * shared by the identifiers of a page. Writing comes after that, since only the resolved numbers
 * are stored. Reading starts at CreateFromObject, which picks the class and lets it fill itself
 * from the entries. Identifiers that wrap another one pass resolving, hashing, reading and writing
 * on to it.
 */
#include "ReportDatabaseLayer/records/GrObjectID.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GUUID.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/page/GOPageSignature.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"

namespace {

// Each name stands at the value of its GrObjectIDKind, so both lists must change together:
// "PageID" is at 4, which is kPage.
constexpr const char* kObjectIDNames[] = {"Empty", "AnyObjectID",  "ContentObject", "AnnotID",  "PageID",
                                          "DocID", "RemContObjID", "UniqueID",      "ReportID", "Area"};

GADict NewIDDict(const GADoc& doc, GrObjectIDKind kind) {
  return GrStored::NewDict(doc, GrStored::GetName(kObjectIDNames, kind));
}

template <class Kind>
std::unique_ptr<GrObjectID> ReadIDAs(const GAObject& stored) {
  auto id = std::make_unique<Kind>();
  id->ReadFrom(stored);
  return id;
}

}  // namespace

GrObjectIDKind GrObjectIDKindByName(const GBuffer& name) {
  return GrStored::FindCode<GrObjectIDKind>(kObjectIDNames, name);
}

std::unique_ptr<GrObjectID> GrObjectID::CreateFromObject(const GAObject& stored) {
  // A content object is stored as a bare number without a type name, so it must be recognized
  // before the names are looked at.
  if (stored.Is(kGANumber)) return ReadIDAs<GrContentObjectID>(stored);
  switch (GrObjectIDKindByName(GrStored::GetTypeName(stored))) {
    case GrObjectIDKind::kAnyObject:
      return ReadIDAs<GrAnyObjectID>(stored);
    case GrObjectIDKind::kAnnotation:
      return ReadIDAs<GrAnnotationID>(stored);
    case GrObjectIDKind::kPage:
      return ReadIDAs<GrPageID>(stored);
    case GrObjectIDKind::kDocument:
      return ReadIDAs<GrDocumentID>(stored);
    case GrObjectIDKind::kRemovedContent:
      return ReadIDAs<GrRemovedContentObjectID>(stored);
    case GrObjectIDKind::kArea:
      return ReadIDAs<GrAreaID>(stored);
    case GrObjectIDKind::kUnique:
      // The guard lives as long as the read, because reading a wrapped identifier comes back to
      // this method for the inner one. When the nesting is refused, the result is the
      // GrAnyObjectID of 0 below.
      if (const GrStored::Nesting nesting(stored); !nesting.IsRefused()) return ReadIDAs<GrUniqueObjectID>(stored);
      break;
    default:
      break;
  }
  return std::make_unique<GrAnyObjectID>();
}

std::unique_ptr<GrAnyObjectID> GrAnyObjectID::CreateNext() {
  std::uint32_t number = 0;  // which is that of unreadable identifiers
  while (number == 0) number = GUniqueNumber().Get();
  return std::make_unique<GrAnyObjectID>(number);
}

void GrAnyObjectID::ReadFrom(const GAObject& stored) {
  number_ = GrStored::ReadUniqueNumber(GADict::FromObject(stored).GetNumber("Index"_name));
}

GAObject GrAnyObjectID::WriteTo(const GADoc& doc) const {
  const GADict dict = NewIDDict(doc, kKind);
  dict.Put("Index"_name, GANumber(doc, number_));
  return dict;
}

std::int32_t GrPagePlaces::FindObject(std::uint32_t creationNumber) {
  // The signature is let go on the first call, so the table is built once and later calls only
  // search it. Without a signature the table stays empty and each search answers kNone.
  if (const GOPageSignature* signature = std::exchange(signature_, nullptr)) {
    positions_.reserve(static_cast<std::size_t>(signature->GetCount()));
    for (std::int32_t position = 0; position < signature->GetCount(); ++position) {
      // An empty place is left out of the table but still counts as a position, so the objects
      // behind it keep their numbers.
      if (const GOObject* object = signature->GetObject(position))
        positions_.emplace_back(object->GetCreationNumber(), position);
    }
    if (!std::is_sorted(positions_.begin(), positions_.end())) std::sort(positions_.begin(), positions_.end());
  }
  // Pairs are ordered by creation number and then by position, so searching with position 0 meets
  // the lowest one. With (7, 2) and (7, 5) in the table, a search for 7 starts at (7, 0) and
  // answers 2.
  const auto found = std::lower_bound(positions_.begin(), positions_.end(), std::pair(creationNumber, 0));
  return found != positions_.end() && found->first == creationNumber ? found->second : GOPageSignature::kNone;
}

GrContentObjectID::GrContentObjectID(const GOObject& object) : creationNumber_(object.GetCreationNumber()) {}

bool GrContentObjectID::Resolve(GrPagePlaces& places) {
  // Setting the creation number to 0 marks the identifier as resolved. A second call then skips
  // the search and repeats the first answer, also when the object was gone.
  if (creationNumber_) position_ = places.FindObject(std::exchange(creationNumber_, 0));
  return position_ != GOPageSignature::kNone;
}

void GrContentObjectID::ReadFrom(const GAObject& stored) {
  *this = GrContentObjectID(GANumber::FromObject(stored).GetInteger());
}

GAObject GrContentObjectID::WriteTo(const GADoc& doc) const {
  // An object that had gone when it was resolved, or that was not resolved yet, has no position to
  // store. The callers that collect identifiers leave out the null object.
  if (position_ == GOPageSignature::kNone) return GANull();
  return GANumber(doc, position_);
}

GrAnnotationID::GrAnnotationID(const GOAnnotation& annotation)
    : creationNumber_(annotation.GetCreationNumber()),
      rect_(annotation.GetRect()),
      annotationKind_(annotation.GetKind()) {}

bool GrAnnotationID::NamesSameAs(const GrAnnotationID& other) const {
  // A resolved identifier has creation number 0, so it differs from one that is not resolved, even
  // if both mean the same annotation. Two that are not resolved need only the same creation
  // number.
  if (!IsResolved() || !other.IsResolved()) return creationNumber_ == other.creationNumber_;
  return index_ == other.index_ && GRect::IsEqual(rect_, other.rect_);
}

bool GrAnnotationID::Resolve(GrPagePlaces& places) {
  if (IsResolved()) return true;
  // Removed ones count downwards, so that those with equal rectangles stay apart.
  const auto [place, isRemoved] = places.annotations.try_emplace(creationNumber_);
  // A number missing from the table gets the next negative index: the first is -1, the second -2.
  // The entry stays in the table, so another identifier of the same removed annotation gets the
  // same index.
  if (isRemoved) place->second = -++places.removedAnnotations;
  index_ = place->second;
  creationNumber_ = 0;
  return true;
}

void GrAnnotationID::ReadFrom(const GAObject& stored) {
  const GADict dict = GADict::FromObject(stored);
  // A stored identifier is a resolved one, so it is compared by index and rectangle.
  creationNumber_ = 0;
  rect_ = GrStored::ReadRect(dict.GetArray("Rect"_name));
  index_ = dict.GetNumber("Index"_name).GetInteger();
  // Read as 64 bits, because the upper half of the unsigned range does not fit a signed 32-bit
  // integer.
  annotationKind_ = static_cast<std::uint32_t>(dict.GetNumber("AnnotType"_name).GetInt64());
}

GAObject GrAnnotationID::WriteTo(const GADoc& doc) const {
  const GADict dict = NewIDDict(doc, kKind);
  dict.Put("Rect"_name, GrStored::NewRect(doc, rect_));
  dict.Put("Index"_name, GANumber(doc, index_));
  dict.Put("AnnotType"_name, GANumber(doc, annotationKind_));
  return dict;
}

GrPageID::GrPageID(const GOPage& page) : pageIndex_(page.GetPageIndex()) {}

bool GrPageID::Resolve(GrPagePlaces& places) {
  // The page's index of this moment replaces the one from the run; places that belong to no page
  // leave it as it is.
  if (places.pageIndex >= 0) pageIndex_ = places.pageIndex;
  return true;
}

void GrPageID::ReadFrom(const GAObject& stored) {
  pageIndex_ = GADict::FromObject(stored).GetNumber("PageIndex"_name).GetInteger();
}

GAObject GrPageID::WriteTo(const GADoc& doc) const {
  const GADict dict = NewIDDict(doc, kKind);
  dict.Put("PageIndex"_name, GANumber(doc, pageIndex_));
  return dict;
}

GAObject GrDocumentID::WriteTo(const GADoc& doc) const { return NewIDDict(doc, kKind); }
GAObject GrReportID::WriteTo(const GADoc& doc) const { return NewIDDict(doc, kKind); }

GrRemovedContentObjectID::GrRemovedContentObjectID(const GRect& bounds)
    : bounds_(bounds), number_(GUniqueNumber().Get()) {}

bool GrRemovedContentObjectID::NamesSameAs(const GrRemovedContentObjectID& other) const {
  return number_ == other.number_ && GRect::IsEqual(bounds_, other.bounds_);
}

void GrRemovedContentObjectID::ReadFrom(const GAObject& stored) {
  const GADict dict = GADict::FromObject(stored);
  bounds_ = GrStored::ReadRect(dict.GetArray("BBox"_name));
  number_ = GrStored::ReadUniqueNumber(dict.GetNumber("RemovedID"_name));
}

GAObject GrRemovedContentObjectID::WriteTo(const GADoc& doc) const {
  const GADict dict = NewIDDict(doc, kKind);
  dict.Put("BBox"_name, GrStored::NewRect(doc, bounds_));
  dict.Put("RemovedID"_name, GANumber(doc, number_));
  return dict;
}

GrAreaID::GrAreaID(const GRect& area) : areas_{area}, number_(GUniqueNumber().Get()) {}

bool GrAreaID::NamesSameAs(const GrAreaID& other) const {
  // The rectangles are compared in order, so the same areas in another order make a different
  // identifier.
  return number_ == other.number_ &&
         std::equal(areas_.begin(), areas_.end(), other.areas_.begin(), other.areas_.end(), GRect::IsEqual);
}

void GrAreaID::ReadFrom(const GAObject& stored) {
  const GADict dict = GADict::FromObject(stored);
  const GAArray areas = dict.GetArray("Area"_name);
  // Reading replaces the areas; without this they would be appended to earlier ones.
  areas_.Clear();
  for (std::int32_t i = 0; i < areas.GetCount(); ++i) areas_.Append(GrStored::ReadRect(areas.GetArrayAt(i)));
  number_ = GrStored::ReadUniqueNumber(dict.GetNumber("AreaID"_name));
}

GAObject GrAreaID::WriteTo(const GADoc& doc) const {
  const GAArray areas(doc);
  for (const GRect& area : areas_) areas.Append(GrStored::NewRect(doc, area));
  const GADict dict = NewIDDict(doc, kKind);
  dict.Put("Area"_name, areas);
  dict.Put("AreaID"_name, GANumber(doc, number_));
  return dict;
}

bool GrUniqueObjectID::NamesSameAs(const GrUniqueObjectID& other) const {
  // With an inner identifier on both sides their contents decide. Otherwise the pointers are
  // compared, which are equal only when both are null.
  return number_ == other.number_ && (inner_ && other.inner_ ? inner_->IsEqual(*other.inner_) : inner_ == other.inner_);
}

// A sum: both often rise in step, which an exclusive or would cancel.
std::uint32_t GrUniqueObjectID::Hash() const { return number_ + (inner_ ? 31 * inner_->Hash() : 0); }

void GrUniqueObjectID::ReadFrom(const GAObject& stored) {
  const GADict dict = GADict::FromObject(stored);
  inner_ = CreateFromObject(dict.Get("ObjectID"_name));
  number_ = GrStored::ReadUniqueNumber(dict.GetNumber("UniqueID"_name));
}

GAObject GrUniqueObjectID::WriteTo(const GADoc& doc) const {
  const GAObject inner = inner_ ? inner_->WriteTo(doc) : GANull();
  // A number alone would not tell where the finding is, so when the inner identifier names
  // nothing, this one is not stored either.
  if (inner.IsNull()) return inner;
  const GADict dict = NewIDDict(doc, kKind);
  dict.Put("UniqueID"_name, GANumber(doc, number_));
  dict.Put("ObjectID"_name, inner);
  return dict;
}
