/*
 * Answers for an object by the reference it carries: questions about an indirect object go to the
 * factory, which is reached through the link to the document and throws once that is gone, while a
 * direct object answers for itself or throws. MarkChanged flags the indirect object around a value
 * and then the document; Write gives an indirect object its frame and leaves the value to
 * WriteBody.
 */
#include "pdf-core/native/GAObjectNativeImp.h"

#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/native/GANativeWriter.h"
#include "pdf-core/objects/GAChangeCount.h"
#include "pdf-core/objects/GAExceptions.h"

GANativeObjectFactory& GAObjectNativeImp::GetFactory() const {
  if (!link_ || !link_->IsAlive()) throw GAExLowLevelNative(GACode::kNoDocument);
  return *link_->GetFactoryOrNull();
}

bool GAObjectNativeImp::IsLoaded() const { return ref_.GetNumber() == 0 || GetFactory().IsLoaded(ref_); }

bool GAObjectNativeImp::IsInObjectStream() const { return !ref_.IsDirect() && GetFactory().IsInObjectStream(ref_); }

bool GAObjectNativeImp::IsInXRefStream() const { return !ref_.IsDirect() && GetFactory().IsInXRefStream(ref_); }

void GAObjectNativeImp::SetCompressed(bool compressed) {
  // Both answers must match for an early return: an object for which just one of them is true
  // still gets the flag when `compressed` is true.
  if (ref_.IsDirect() || (IsInObjectStream() == compressed && IsInXRefStream() == compressed)) return;
  GetFactory().SetSaveFlag(ref_, compressed);
  MarkChanged();
}

std::uint32_t GAObjectNativeImp::GetObjectNumber() const {
  if (ref_.IsDirect()) throw GAExLowLevelNative(GACode::kDirectHasNoID);
  return ref_.GetNumber();
}

std::uint32_t GAObjectNativeImp::GetGeneration() const {
  if (ref_.IsDirect()) throw GAExLowLevelNative(GACode::kDirectHasNoID);
  return ref_.generation;
}

GADoc GAObjectNativeImp::GetDoc() const {
  if (!link_ || !link_->GetDocOrNull()) throw GAExLowLevelNative(GACode::kNoDocument);
  return GADoc(link_->GetDocOrNull());
}

std::int32_t GAObjectNativeImp::GetKeyCount() const { return ref_.IsDirect() ? -1 : GetFactory().GetLockCount(ref_); }

std::uint64_t GAObjectNativeImp::GetByteOffset() const {
  if (ref_.IsDirect()) throw GAExLowLevelNative(GACode::kNoOffsetDirect);
  return GetFactory().GetObjectOffset(ref_);
}

void GAObjectNativeImp::SetObjectRef(const GAObjRef& ref) {
  // The flags in the word stay, so an object remains direct or changed under its new number.
  ref_.word = (ref_.word & ~GAObjRef::kNumberMask) | ref.GetNumber();
  ref_.generation = ref.generation;
}

void GAObjectNativeImp::MarkChanged() {
  GAChangeCount::Raise();
  if (!ref_.IsDirect()) {
    ref_.word |= GAObjRef::kChanged;
  } else if (ref_.GetNumber() != 0) {
    // A direct object carries its container's number, so loading by it yields the container; with
    // number 0 there is none and just the document is marked.
    if (GAObjectNativeImp* container = GetFactory().Load(ref_)) container->ref_.word |= GAObjRef::kChanged;
  }
  if (!link_ || !link_->GetDocOrNull()) throw GAExLowLevelNative(GACode::kNoDocument);
  link_->GetDocOrNull()->MarkModified();
}

void GAObjectNativeImp::Write(GANativeWriter& writer) {
  if (ref_.IsDirect()) {
    WriteBody(writer);
  } else {
    WriteAs(writer.GetWrittenRef(ref_), writer);
  }
}

void GAObjectNativeImp::WriteAs(const GAObjRef& written, GANativeWriter& writer) {
  writer.BeginObject(written);
  WriteBody(writer);
  writer.EndObject();
}
