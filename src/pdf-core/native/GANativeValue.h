#pragma once

#include <cstdint>
#include <variant>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "pdf-core/objects/GAObjRef.h"

class GADocNativeImp;
class GANativeObjectFactory;
class GAObjectNativeImp;

// The way from the objects of a loaded document to it. Unloading clears it: what is still held then stays readable as
// far as it is in memory, and everything that needs the document throws 1000102.
class GADocLink {
 public:
  GADocLink(GADocNativeImp& doc, GANativeObjectFactory& factory) : doc_(&doc), factory_(&factory) {}
  void AddRef() const { ++count_; }
  void Release() const {
    if (--count_ == 0) delete this;
  }
  void Clear() { doc_ = nullptr, factory_ = nullptr; }
  bool IsAlive() const { return factory_ != nullptr; }
  GADocNativeImp* GetDocOrNull() const { return doc_; }
  GANativeObjectFactory* GetFactoryOrNull() const { return factory_; }

 private:
  GADocNativeImp* doc_;
  GANativeObjectFactory* factory_;
  mutable std::int32_t count_ = 0;
};
using GADocLinkRef = GSharedObject<GADocLink>;

// A member of a native array or dictionary as it is stored: small values in place, references by number, everything
// else as an object. Most of a document's members are never asked for singly, so no object is made for them until they
// are.
using GANativeValue = std::variant<std::monostate,  // null
                                   bool, double, GInternedName, GAObjRef, GSharedObject<GAObjectNativeImp>>;
