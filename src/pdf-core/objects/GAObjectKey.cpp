/*
 * Ties the lifetime of a key for an indirect object to a count that the document's object factory
 * keeps for its reference. Making such a key adds one and notes the serial number of the factory;
 * a copy adds another, a move hands over the one there is, and destruction gives it back. Copying
 * and destroying go through FindCountingFactory, so the factory that is asked is the one that
 * counted. Keys of direct objects hold the object itself and count nothing.
 */
#include "pdf-core/objects/GAObjectKey.h"

#include <utility>

#include "pdf-core/objects/GAObjectFactory.h"

GAObjectKey::GAObjectKey(const GAObject& object) {
  if (object.IsIndirect()) {
    *this = {object.GetDoc(), {object.GetObjectNumber(), static_cast<std::uint16_t>(object.GetGeneration())}};
  } else {
    direct_ = object;
  }
}

GAObjectKey::GAObjectKey(const GADoc& doc, const GAObjRef& ref) : doc_(doc), ref_{ref.GetNumber(), ref.generation} {
  GAObjectFactory& factory = doc_.GetObjectFactory();
  factorySerial_ = factory.GetSerial();
  factory.AddKeyReference(ref_);
}

GAObjectKey::GAObjectKey(const GAObjectKey& other)
    : doc_(other.doc_), direct_(other.direct_), ref_(other.ref_), factorySerial_(other.factorySerial_) {
  if (GAObjectFactory* factory = FindCountingFactory()) factory->AddKeyReference(ref_);
}

GAObjectKey::GAObjectKey(GAObjectKey&& other) noexcept
    : doc_(std::move(other.doc_)),
      direct_(std::move(other.direct_)),
      ref_(std::exchange(other.ref_, GAObjRef::None())),
      factorySerial_(other.factorySerial_) {}

// Taken by value, `other` has its count already; after the swaps its destructor releases what this
// key held before.
GAObjectKey& GAObjectKey::operator=(GAObjectKey other) noexcept {
  std::swap(doc_, other.doc_);
  std::swap(direct_, other.direct_);
  std::swap(ref_, other.ref_);
  std::swap(factorySerial_, other.factorySerial_);
  return *this;
}

GAObjectKey::~GAObjectKey() {
  if (GAObjectFactory* factory = FindCountingFactory()) factory->ReleaseKeyReference(ref_);
}

GAObject GAObjectKey::GetObject() const {
  return doc_.IsValid() ? doc_.GetObjectFactory().GetObjectByKey(ref_) : direct_;
}

std::uint32_t GAObjectKey::Hash() const {
  return GDictTraits<GAObjectImp*>::Hash(doc_.GetImp()) ^ GDictTraits<GAObjectImp*>::Hash(direct_.GetImp()) ^
         GDictTraits<GAObjRef>::Hash(ref_);
}

// Null once the document was closed or saved: taken from a later factory, the count would be another object's.
GAObjectFactory* GAObjectKey::FindCountingFactory() const {
  GAObjectFactory* factory = doc_.IsValid() ? doc_.Imp().FindObjectFactory() : nullptr;
  return factory && factory->GetSerial() == factorySerial_ ? factory : nullptr;
}
