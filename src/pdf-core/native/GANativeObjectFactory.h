#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "pdf-core/file/GAXRef.h"
#include "pdf-core/native/GANativeValue.h"
#include "pdf-core/native/GAObjectNativeImp.h"
#include "pdf-core/native/GASaveInfo.h"
#include "pdf-core/objects/GANumberTable.h"
#include "pdf-core/objects/GAObjectFactory.h"
#include "pdf-core/security/GAStandardSecurity.h"

class GAStreamData;
class GADocSaveParams;
class GANativeWriter;
class GANativeXRefUpdate;

// The object manager of one loaded document: creates objects, loads them by reference, keeps them in a cache that gives
// way when it grows, holds the document's encryption, and writes the document.
class GANativeObjectFactory final : public GAObjectFactory, private GReceiver<GEmptyMessage> {
 public:
  explicit GANativeObjectFactory(GADocNativeImp& doc, GAXRef& xref);
  ~GANativeObjectFactory() override;

  GAObject CreateArray(std::int32_t kind) override;
  GAObject CreateBool(bool value, std::int32_t kind) override;
  GAObject CreateDict(std::int32_t kind) override;
  GAObject CreateName(const GInternedName& name, std::int32_t kind) override;
  GAObject CreateNumber(double value, std::int32_t kind) override;
  GAObject CreateString(const GBuffer& bytes, std::int32_t kind) override;
  GAObject CreateStream(const GADict& dict, GInStream& data, bool alreadyEncoded,
                        const GTable<GAFilter>& filters) override;
  // Over bytes that are stored already, and a dictionary that is nobody's yet.
  GAObject CreateStream(const GADict& dict, const GSharedObject<const GAStreamData>& stored);
  GAObject FindEquivalent(const GAObject& object) override;
  std::uint64_t GetObjectOffset(const GAObjRef& ref) override;
  void ReleaseAll() override;
  GAObject RefetchObject(const GAObjRef& ref) override;
  GAObject GetObjectByKey(const GAObjRef& ref) override { return GetObject(ref); }
  void AddKeyReference(const GAObjRef& ref) override { AddLock(ref); }
  void ReleaseKeyReference(const GAObjRef& ref) override { RemoveLock(ref); }

  // The object under a reference, loaded when needed; the null object when there is none.
  GAObject GetObject(const GAObjRef& ref);
  // The same, or null; borrowed from the cache, valid until the next load.
  GAObjectNativeImp* Load(const GAObjRef& ref);
  // Shows an object of the file that is not in memory and doesn't keep it; with one from an object stream come the
  // others there. Nothing is shown for objects that are loaded, changed or missing.
  using Reader = std::function<void(GAObjectNativeImp&)>;
  void ReadUnloaded(const GAObjRef& ref, const Reader& take);
  // Of an object that a load did not find: whether the file lists it, but it can't be read; and whether it may have
  // been lost at all, which in a file without a cross-reference every missing object may.
  bool IsUnreadable(const GAObjRef& ref) const;
  bool MayBeLost(const GAObjRef& ref) const;
  // Whether the entry, or an array there, names an object that the file lists but can't give, or that a repaired file
  // lacks. Null is no such object.
  static bool LacksObjects(const GADict& dict, const GInternedName& entry);
  bool IsLoaded(const GAObjRef& ref) const;

  // Containers and object keys that refer to an object created since the document was opened; -1 for others.
  void AddLock(const GAObjRef& ref);
  void RemoveLock(const GAObjRef& ref);
  std::int32_t GetLockCount(const GAObjRef& ref) const;

  // Whether the object is to lie in an object stream, or does.
  bool IsInObjectStream(const GAObjRef& ref) const;
  bool IsInXRefStream(const GAObjRef& ref) const;
  void SetSaveFlag(const GAObjRef& ref, bool compressed);

  void GetRevisionOffsets(std::vector<std::uint64_t>& ends) const;
  std::uint64_t GetRevisionByteOffset(const GAObjRef& ref, std::int32_t revision);
  GADict GetLinearizationDict();  // empty handle when the file has none

  GADict GetTrailer();
  GADict GetRoot();
  GAObject GetInfo();
  GAObject GetID();
  GAObject GetEncryptDict();

  // Drops what nobody holds; changed objects go to the temporary store. True when that freed anything.
  bool CollectGarbage();
  bool DeleteUnreferencedObjects();

  // Encryption: see GANativeObjectFactorySecurity.cpp.
  void LoadTrailerAndSecurity(const GBuffer& password);
  void ReloadSecurity(const GBuffer& password) { LoadTrailerAndSecurity(password); }
  const GAStandardSecurity* GetSecurity() const { return security_.get(); }
  // The handler that an object of the file as read is encrypted with, or null.
  const GAStandardSecurity* GetSecurityFor(const GAObjectNativeImp& object);
  // The handler that the save writes an object with, or null.
  const GAStandardSecurity* GetWriteSecurity(const GAObjectNativeImp& object);
  // What newly encrypts the file that is being written, or null.
  const GAStandardSecurity* GetNewSecurity() const { return newSecurity_.get(); }
  // What encrypts that file, new or not; null when nothing does.
  const GAStandardSecurity* GetFileSecurity() const {
    return (securityChangePending_ ? newSecurity_ : security_).get();
  }
  void PrepareSaveSecurity(const GADocSaveParams& params);
  void WriteEncryptDict();
  void CommitNewSecurity();
  // Puts the trailer and the pending change back after a save that failed.
  void DropNewSecurity();

  // Writes the document, or its update, whose first byte will stand at `start` counted from the header, and tells what
  // became of the objects.
  GASaveInfo WriteDocument(GOutStream& out, std::int64_t start, const GADocSaveParams& params);

  GAXRef& GetXRef() { return xref_; }
  GADocNativeImp& GetNativeDoc() { return doc_; }
  const GADocLinkRef& GetLink() const { return link_; }
  // New and changed objects, by number.
  void GetChangedObjects(std::vector<GAObjRef>& objects);
  // Whether any stream that was in memory so far names itself to presses: see GAXObjectIdentifiers.h.
  bool HasXObjectIdentifiers() const { return hasXObjectIdentifiers_; }
  static bool HasXObjectIdentifier(GAObjectNativeImp& object);
  // Numbers whose objects could not be found: references to them stay as they are, so nobody else may get them.
  void CollectMissing(std::unordered_set<std::uint32_t>& numbers) const;
  // Once a wrong or missing row of a cross-reference was met: all objects that stand elsewhere in the file, or had no
  // row, and where they are.
  void GetMisplacedObjects(std::vector<std::pair<GAObjRef, std::int64_t>>& objects);
  // Whether the document refers to objects that were found without a row of the cross-reference: other programs may not
  // show them. Only where rows are missing does this read all objects, and once.
  bool HasLeftOut();
  // After more objects were found in the file.
  void ForgetMissing();

 private:
  struct Slot {
    GSharedObject<GAObjectNativeImp> object;
    std::int32_t locks = -1;    // -1: nobody counts
    std::int8_t saveFlag = -1;  // -1: as the cross-reference says
    bool isMissing = false;
    bool isNull = false;    // the file says so
    bool isQueued = false;  // stands in unreferenced_
  };

  GADoc GetDoc() const override;
  void Receive(std::intptr_t key, const GEmptyMessage& message) override;

  Slot* FindSlot(const GAObjRef& ref) { return ref.generation == 0 ? slots_.Find(ref.GetNumber()) : FindOther(ref); }
  const Slot* FindSlot(const GAObjRef& ref) const { return const_cast<GANativeObjectFactory*>(this)->FindSlot(ref); }
  Slot* FindOther(const GAObjRef& ref);
  Slot& MakeSlot(const GAObjRef& ref);
  template <class F>
  void ForEachSlot(F&& visit) {
    slots_.ForEach([&](std::uint32_t number, Slot& slot) { visit(GAObjRef{number, 0}, slot); });
    for (auto& [ref, slot] : others_) visit(ref, slot);
  }
  // Keeps a low-memory notice from clearing tables that are in use.
  class Busy {
   public:
    explicit Busy(GANativeObjectFactory& factory) : factory_(factory) { ++factory_.busy_; }
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;
    ~Busy() { --factory_.busy_; }

   private:
    GANativeObjectFactory& factory_;
  };

  GAObject Create(GAObjectNativeImp* object, std::int32_t kind);
  GADict TakeStreamDict(const GADict& given);
  void Enter(GAObjectNativeImp& object);
  void EnterNew(GAObjectNativeImp& object);
  bool IsOnlyInFile(const GAObjRef& ref) const;
  // These answer how much text they read.
  std::int64_t ReadFromFile(const GAObjRef& ref, const Reader& take);
  // `writtenAs`: the reference that stands before the object, where it is another.
  std::int64_t ReadAt(const GAObjRef& ref, std::int64_t offset, const Reader& take,
                      const GAObjRef* writtenAs = nullptr);
  bool HasIndexAsGeneration(const GAObjRef& row);
  std::int64_t ReadLeftOut(const GAObjRef& ref, const Reader& take);
  std::int64_t ReadObjectStream(const GAObjRef& wanted, const Reader& take);
  std::int64_t GetRoomAt(std::int64_t offset);
  std::int64_t LoadFromStore(const GAObjRef& ref);
  bool DecodeObjectStream(const GAObjRef& streamRef, GBuffer& data, std::int32_t& count, std::int64_t& first);
  void SwapOutObject(const GAObjRef& ref, Slot& slot);
  void CountLoad();
  void Sweep();
  void QueueUnreferenced(const GAObjRef& ref, Slot& slot);
  void DeleteNewObject(const GAObjRef& ref, Slot& slot);
  GAXRef& GetRevisionXRef(std::int32_t revision);
  bool ShouldEncrypt(const GAObjectNativeImp& object, const GAStandardSecurity& security);

  GADocNativeImp& doc_;
  GAXRef& xref_;
  GANativeXRefUpdate* update_;  // the same, or null in a document that takes no changes
  GADocLinkRef link_;
  GANumberTable<Slot> slots_;                  // objects of generation 0
  std::unordered_map<GAObjRef, Slot> others_;  // and of any other
  std::vector<GAObjRef> unreferenced_;         // new objects that may have lost their last reference
  std::int64_t loadedBytes_ = 0;               // text of the objects loaded since the last sweep
  std::size_t loadsToPass_ = 99;               // until those are looked at
  std::int32_t busy_ = 0;
  bool hasXObjectIdentifiers_ = false;
  std::vector<GAObjRef> openStreams_;  // object streams that are being read
  // What is left in those that lack an object, so that they aren't read again for each further one.
  std::unordered_map<GAObjRef, std::unordered_set<std::uint32_t>> damagedStreams_;
  std::unordered_set<GAObjRef> leftOut_;  // found without a row of the cross-reference
  bool isLeftOutKnown_ = false;           // whether all of them are, as far as anything refers to them
  std::int64_t retriedBytes_ = 0;         // text that was parsed without reaching the end of its object
  std::vector<std::int64_t> starts_;      // of all objects, sorted; only once that has become too much
  std::vector<std::unique_ptr<GAXRef>> revisions_;
  GADict trailer_;
  std::unique_ptr<GAStandardSecurity> security_;
  std::vector<GAObjRef> clearObjects_;  // what its key was made from
  bool securityChangePending_ = false;
  std::unique_ptr<GAStandardSecurity> newSecurity_;
  GAObject oldEncrypt_;  // the trailer's entry before a save changed it
};
