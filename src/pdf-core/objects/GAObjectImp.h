#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

class GACloneStrategy;
class GADict;
class GADoc;
class GADocImp;
class GAEquivalenceStrategy;
class GAFilter;
class GAHashingStrategy;
class GAObject;
class GAObjectImp;
class GAObjectNativeImp;
class GAArrayImp;
class GABoolImp;
class GADictImp;
class GANameImp;
class GANullImp;
class GANumberImp;
class GAStreamImp;
class GAStringImp;
class GInStream;
class GString;
struct GATraversalRecord;
using GATraversalStack = GTable<GATraversalRecord>;

// What an object is; masks combine them.
enum GAObjectType : std::uint32_t {
  kGANull = 1,
  kGABool = 2,
  kGANumber = 4,
  kGAName = 8,
  kGAString = 16,
  kGAArray = 32,
  kGADict = 64,
  kGAStream = 128,
  kGADocument = 256,
  kGAReference = 512,  // inside native containers only; handles never see one
};

// Where an object lives.
enum GAObjectKind : std::int32_t {
  kGADirect = 0,    // in a document, inside another object
  kGAIndirect = 1,  // in a document, under a number of its own
  kGAInline = 2,    // in memory only; it names a document but is not stored there
};

// Objects that one conversion has met.
using GAConversionMap = std::unordered_map<const GAObjectImp*, GAObject>;

// The object behind a handle. Objects of one document are used from one thread, so the count is a plain number.
// Whatever makes an object returns an owning handle.
class GAObjectImp {
 public:
  GAObjectImp() = default;
  GAObjectImp(const GAObjectImp&) = delete;
  GAObjectImp& operator=(const GAObjectImp&) = delete;
  virtual ~GAObjectImp();

  void AddRef() const { ++count_; }
  void Release() const {
    if (--count_ == 0) delete this;
  }
  std::int32_t GetRefCount() const { return count_; }

  // A copy of the same kind in the target document; the strategy answers for the children.
  virtual GAObject Clone(GACloneStrategy& strategy, const GADoc& target) = 0;
  // A copy of the other kind: mode 2 inline, else a document's object. An object met twice throws 1000000.
  virtual GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) = 0;
  virtual bool IsLoaded() const { return true; }
  virtual std::uint32_t GetType() const = 0;
  virtual std::int32_t GetKind() const = 0;
  bool IsIndirect() const { return GetKind() == kGAIndirect; }
  bool IsDirect() const { return GetKind() != kGAIndirect; }
  bool IsInline() const { return GetKind() == kGAInline; }
  // Whether the object lies in an object stream, or will after the next save; likewise in a cross-reference stream.
  virtual bool IsInObjectStream() const { return false; }
  virtual bool IsInXRefStream() const { return false; }
  virtual void SetCompressed(bool compressed) { static_cast<void>(compressed); }
  virtual std::uint32_t GetObjectNumber() const { return 0; }
  virtual std::uint32_t GetGeneration() const { return 0; }
  virtual GADoc GetDoc() const = 0;
  // References and object keys that name this indirect object; -1 when nobody counts them.
  virtual std::int32_t GetKeyCount() const { return 0; }
  virtual bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) = 0;
  virtual std::uint32_t Hash(GAHashingStrategy& strategy) = 0;
  virtual void PushChildren(GATraversalStack& stack) = 0;

  virtual GAArrayImp* AsArray() { return nullptr; }
  virtual GABoolImp* AsBool() { return nullptr; }
  virtual GADictImp* AsDict() { return nullptr; }
  virtual GADocImp* AsDoc() { return nullptr; }
  virtual GANameImp* AsName() { return nullptr; }
  virtual GANullImp* AsNull() { return nullptr; }
  virtual GANumberImp* AsNumber() { return nullptr; }
  virtual GAStreamImp* AsStream() { return nullptr; }
  virtual GAStringImp* AsString() { return nullptr; }
  // The object as one that a file-backed document can hold, or null for inline ones.
  virtual GAObjectNativeImp* AsNative() { return nullptr; }

  virtual std::uint64_t GetByteOffset() const { return 0; }

 private:
  mutable std::int32_t count_ = 0;
};

// The typed half of each object. An implementation derives from its typed interface and from the object base of its
// family (inline or native).

class GAArrayIteratorImp {
 public:
  virtual ~GAArrayIteratorImp();
  virtual bool Next(GAObject& out) = 0;
  // -1 unless it stands on a member.
  virtual std::int32_t GetIndex() const = 0;
};

class GAArrayImp {
 public:
  virtual ~GAArrayImp();
  virtual void SetAt(std::int32_t index, const GAObject& value) = 0;     // 0 <= index < count
  virtual void InsertAt(std::int32_t index, const GAObject& value) = 0;  // 0 <= index <= count
  virtual void Append(const GAObject& value) = 0;
  virtual void RemoveAt(std::int32_t index) = 0;  // nothing outside the array
  virtual void Remove(const GAObject& value) = 0;
  virtual void RemoveAll() = 0;
  virtual std::int32_t GetCount() const = 0;
  virtual GAObject GetAt(std::int32_t index) = 0;  // the null object outside the array
  virtual std::unique_ptr<GAArrayIteratorImp> CreateIterator(bool backward) = 0;
  virtual GAObjectImp* AsObjectImp() = 0;
};

class GADictIteratorImp {
 public:
  virtual ~GADictIteratorImp();
  // Each moves to the next entry; null arguments are not wanted.
  virtual bool Next(GInternedName* key, GAObject* value) = 0;
};

class GADictImp {
 public:
  virtual ~GADictImp();
  virtual void Put(const GInternedName& key, const GAObject& value) = 0;
  virtual void Remove(const GInternedName& key) = 0;
  virtual void RemoveAll() = 0;
  virtual GAObject Get(const GInternedName& key) = 0;  // the null object when absent
  virtual bool Contains(const GInternedName& key) const = 0;
  virtual std::int32_t GetCount() const = 0;
  // Entries in slot order. Removing during the walk is allowed, putting is not.
  virtual std::unique_ptr<GADictIteratorImp> CreateIterator() = 0;
  virtual GAObjectImp* AsObjectImp() = 0;
};

class GABoolImp {
 public:
  virtual ~GABoolImp();
  virtual bool GetValue() const = 0;
  virtual GAObjectImp* AsObjectImp() = 0;
};

class GANumberImp {
 public:
  virtual ~GANumberImp();
  virtual double GetDouble() const = 0;
  // Truncated toward zero; outside the range the smallest integer.
  virtual std::int32_t GetInteger() const = 0;
  virtual std::int64_t GetInt64() const = 0;
  virtual bool IsInteger() const = 0;
  virtual GAObjectImp* AsObjectImp() = 0;
};

class GANameImp {
 public:
  virtual ~GANameImp();
  virtual const GInternedName& GetName() const = 0;
  virtual GAObjectImp* AsObjectImp() = 0;
};

class GAStringImp {
 public:
  virtual ~GAStringImp();
  virtual const GBuffer& GetBytes() const = 0;
  // How the string is written: <...> or (...).
  virtual void SetHex(bool hex) = 0;
  virtual bool IsHex() const = 0;
  virtual GAObjectImp* AsObjectImp() = 0;
};

class GAStreamImp {
 public:
  virtual ~GAStreamImp();
  virtual GADict GetDict() = 0;
  virtual void GetDecodedData(GBuffer& out) = 0;
  virtual GAObjectImp* AsObjectImp() = 0;
  // A new stream over the data as stored (decrypted) or decoded. Undecodable data throw at the first read.
  virtual std::unique_ptr<GInStream> GetInStream(bool decoded) = 0;
  // Filters in decoding order.
  virtual void GetFilterChain(GTable<GAFilter>& filters) = 0;
};

class GANullImp {
 public:
  virtual ~GANullImp();
  virtual GAObjectImp* AsObjectImp() = 0;
  // The one null object of the process.
  static GAObjectImp* GetShared();
};
