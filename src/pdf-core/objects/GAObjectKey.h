#pragma once

#include <cstdint>

#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjRef.h"

// Identity of an object in maps and sets: an indirect object by document and number, so that it is recognised after it
// was read again; any other by itself. Keys keep what they name alive. A save numbers the objects anew: keys
// from before it can still be copied and destroyed, but name other objects.
class GAObjectKey {
 public:
  GAObjectKey() = default;
  explicit GAObjectKey(const GAObject& object);
  // Of an indirect object that need not be in memory.
  GAObjectKey(const GADoc& doc, const GAObjRef& ref);
  GAObjectKey(const GAObjectKey& other);
  GAObjectKey(GAObjectKey&& other) noexcept;
  GAObjectKey& operator=(GAObjectKey other) noexcept;
  ~GAObjectKey();

  GAObject GetObject() const;
  std::uint32_t Hash() const;
  friend bool operator==(const GAObjectKey& a, const GAObjectKey& b) {
    return a.doc_ == b.doc_ && a.direct_ == b.direct_ && a.ref_ == b.ref_;
  }

 private:
  GAObjectFactory* FindCountingFactory() const;

  GADoc doc_;        // for an indirect object
  GAObject direct_;  // for any other
  GAObjRef ref_ = GAObjRef::None();
  std::uint32_t factorySerial_ = 0;
};

template <>
struct std::hash<GAObjectKey> {
  std::size_t operator()(const GAObjectKey& key) const noexcept { return key.Hash(); }
};
