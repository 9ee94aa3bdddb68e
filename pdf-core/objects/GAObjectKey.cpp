/*
 * Makes an object usable as a key: an indirect one by document and reference, a direct one by the
 * object itself. A key with a document is counted at that document's object factory from
 * construction to destruction, so a constructor that sets doc_ either registers or takes over a
 * registration.
 */
#include "pdf-core/objects/GAObjectKey.h"

#include "pdf-core/objects/GAObjectFactory.h"

GAObjectKey::GAObjectKey(const GAObject& object) {
  if (!object.IsIndirect()) {
    direct_ = object;
    return;
  }
  doc_ = object.GetDoc();
  ref_ = {object.GetObjectNumber(), static_cast<std::uint16_t>(object.GetGeneration())};
  Register();
}

GAObjectKey::GAObjectKey(const GADoc& doc, const GAObjRef& ref) : doc_(doc), ref_{ref.GetNumber(), ref.generation} {
  Register();
}

GAObjectKey::GAObjectKey(const GAObjectKey& other) : doc_(other.doc_), direct_(other.direct_), ref_(other.ref_) {
  Register();
}

GAObjectKey::GAObjectKey(GAObjectKey&& other) noexcept
    : doc_(std::move(other.doc_)), direct_(std::move(other.direct_)), ref_(other.ref_) {
  // There is no Register here: the count of the other key passes to this one.
  other.ref_ = GAObjRef::None();
}

GAObjectKey& GAObjectKey::operator=(GAObjectKey other) noexcept {
  // The parameter is already a registered copy; the old value leaves with it, and its destructor
  // releases the count.
  std::swap(doc_, other.doc_);
  std::swap(direct_, other.direct_);
  std::swap(ref_, other.ref_);
  return *this;
}

GAObjectKey::~GAObjectKey() { Unregister(); }

GAObject GAObjectKey::GetObject() const {
  return doc_.IsValid() ? doc_.GetObjectFactory().GetObjectByKey(ref_) : direct_;
}

std::uint32_t GAObjectKey::Hash() const {
  return GDictTraits<GAObjectImp*>::Hash(doc_.GetImp()) ^ GDictTraits<GAObjectImp*>::Hash(direct_.GetImp()) ^
         GDictTraits<GAObjRef>::Hash(ref_);
}

void GAObjectKey::Register() const {
  if (doc_.IsValid()) doc_.GetObjectFactory().AddKeyReference(ref_);
}

void GAObjectKey::Unregister() const noexcept {
  // A key may outlive the loading of its document; nobody counts any more then.
  if (doc_.IsValid() && doc_.Imp().AsObjectImp()->IsLoaded()) doc_.GetObjectFactory().ReleaseKeyReference(ref_);
}
