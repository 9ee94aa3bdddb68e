#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "pdf-core/file/GAPDFFile.h"
#include "pdf-core/objects/GANumberTable.h"
#include "pdf-core/objects/GAObject.h"
#include "pdf-core/objects/GAObjRef.h"

class GAXRefOriginal;
class GOutStream;

// Where each object of a document lies.
class GAXRef {
 public:
  GAXRef() = default;
  GAXRef(const GAXRef&) = delete;
  GAXRef& operator=(const GAXRef&) = delete;
  virtual ~GAXRef();

  // The reference that is in use for a number, or None. A number that was freed and used again leaves references to its
  // older generations without an object (ISO 32000-1, 7.5.4).
  virtual GAObjRef GetReferenceInUse(std::uint32_t number) const = 0;
  virtual bool IsObjectInUse(const GAObjRef& ref) const {
    const GAObjRef found = GetReferenceInUse(ref.GetNumber());
    return !found.IsDirect() && found == ref;
  }
  // From the start of the file; 0 without an entry, without meaning for a compressed object.
  virtual std::int64_t GetObjectOffset(const GAObjRef& ref) const = 0;
  virtual GAObjRef GetFirstObjectInFile() const = 0;
  // Null when the object is not in use. `needsDecryption` is false for bytes that the temporary store holds.
  virtual std::unique_ptr<GInStream> OpenObjectData(const GAObjRef& ref, bool& needsDecryption) = 0;
  virtual std::unique_ptr<GOutStream> OpenObjectWriter(const GAObjRef& ref);
  // A stream that overwrites stored bytes from behind the "/" of the key; null when the key isn't there.
  virtual std::unique_ptr<GOutStream> OpenPatchStream(const GAObjRef& ref, const GBuffer& key);
  virtual std::unique_ptr<GInStream> OpenTrailerData() = 0;

  // A number for a new object: the lowest free one, or None.
  virtual GAObjRef TakeFreeObject() = 0;
  virtual bool ReturnFreeObject(const GAObjRef& ref) = 0;
  virtual std::uint32_t GetHighestObjectNumber() const = 0;
  virtual std::uint32_t GetBaseHighestObjectNumber() const = 0;
  virtual void GetFreeObjects(std::vector<GAObjRef>& free) const = 0;
  virtual bool HasInUseEntry(const GAObjRef& ref) const = 0;
  virtual bool IsObjectChanged(const GAObjRef& ref) const = 0;
  virtual bool IsObjectCompressed(const GAObjRef& ref) const = 0;
  virtual bool IsFromXRefStream(const GAObjRef& ref) const = 0;
  virtual GAObjRef GetObjectStreamOf(const GAObjRef& ref) const = 0;
  virtual void GetObjectStreams(std::vector<GAObjRef>& streams) const = 0;
  virtual void GetXRefStreams(std::vector<GAObjRef>& streams) const = 0;
  virtual bool HasClassicSection() const = 0;
  virtual const std::vector<std::int64_t>& GetRevisionEnds() const = 0;
  virtual GAObject GetTrailer() const = 0;
  virtual GAXRefOriginal& GetTableAsRead() = 0;
};

// The table of a file as it was read; the newest definition of a number and generation is entered first and stays.
class GAXRefOriginal final : public GAXRef {
 public:
  GAXRefOriginal() = default;  // of no file
  // endOffset -1: the whole file. Reads no section.
  GAXRefOriginal(GAPDFFile& file, std::int64_t endOffset);

  GAObjRef GetReferenceInUse(std::uint32_t number) const override;
  std::int64_t GetObjectOffset(const GAObjRef& ref) const override;
  GAObjRef GetFirstObjectInFile() const override;
  std::unique_ptr<GInStream> OpenObjectData(const GAObjRef& ref, bool& needsDecryption) override;
  std::unique_ptr<GInStream> OpenTrailerData() override;
  GAObjRef TakeFreeObject() override;
  bool ReturnFreeObject(const GAObjRef& ref) override;
  std::uint32_t GetHighestObjectNumber() const override { return highestNumber_; }
  std::uint32_t GetBaseHighestObjectNumber() const override { return highestNumber_; }
  void GetFreeObjects(std::vector<GAObjRef>& free) const override;
  bool HasInUseEntry(const GAObjRef& ref) const override;
  bool IsObjectChanged(const GAObjRef&) const override { return false; }
  bool IsObjectCompressed(const GAObjRef& ref) const override;
  bool IsFromXRefStream(const GAObjRef& ref) const override;
  GAObjRef GetObjectStreamOf(const GAObjRef& ref) const override;
  void GetObjectStreams(std::vector<GAObjRef>& streams) const override;
  void GetXRefStreams(std::vector<GAObjRef>& streams) const override;
  bool HasClassicSection() const override { return hasClassicSection_; }
  const std::vector<std::int64_t>& GetRevisionEnds() const override { return revisionEnds_; }
  GAObject GetTrailer() const override { return trailer_; }
  GAXRefOriginal& GetTableAsRead() override { return *this; }

  const GPathName& GetPathName() const { return file_->GetPathName(); }
  // Every reference in use, by number; appends.
  void GetInUseObjects(std::vector<GAObjRef>& objects) const;
  std::uint16_t GetIndexInObjectStream(const GAObjRef& ref) const;
  // Whether a row says so: it names a later generation than the object had.
  bool WasDeleted(const GAObjRef& ref) const;
  // Whether an earlier revision had the number free, so that what has it now is another object.
  bool WasFree(std::uint32_t number) const;
  // Whether the table should have a row for this number, used or free, but has none: it is damaged.
  bool LacksRow(std::uint32_t number) const;
  bool LacksRows() const;
  GAObject GetPreviousTrailer() const { return previousTrailer_; }

  // For the parser and the repair. Offsets of entries count from the header; a compressed entry has its object stream's
  // number as offset and its index there as generation.
  void AddEntry(std::uint32_t number, std::uint16_t generation, std::int64_t offset, bool inUse, bool compressed,
                bool fromXRefStream);
  void RaiseHighestNumber(std::uint32_t number) { highestNumber_ = std::max(highestNumber_, number); }
  void RemoveEntry(const GAObjRef& ref);
  void Reserve(std::size_t entries);
  void AddXRefStream(const GAObjRef& ref);
  void BuildFreeList();
  void AddRevisionEnd(std::int64_t position);
  void SetTrailer(const GAObject& trailer) { trailer_ = trailer; }
  void SetPreviousTrailer(const GAObject& trailer) { previousTrailer_ = trailer; }
  void SetHasClassicSection(bool has) { hasClassicSection_ = has; }
  // How the classic sections of all revisions are written, the newest first.
  struct ClassicSection {
    GBuffer spaceBehindKeyword;
    bool hasWellFormedHeaders = true;  // a single space between the numbers of each subsection
  };
  const std::vector<ClassicSection>& GetClassicSections() const { return classicSections_; }
  void AddClassicSection(ClassicSection section) { classicSections_.push_back(std::move(section)); }
  std::int64_t GetEndOffset() const { return endOffset_; }
  std::int64_t GetHeaderOffset() const { return headerOffset_; }
  GAPDFFile* GetFile() const { return file_; }

 private:
  enum : std::uint8_t { kInUse = 1, kDefined = 2, kCompressed = 4, kFromXRefStream = 8, kWasFree = 16 };
  struct Entry {
    std::int64_t offset = 0;  // or number of the object stream
    std::uint16_t generation = 0;
    std::uint16_t index = 0;  // in the object stream
    std::uint8_t flags = 0;
  };
  const Entry* Find(const GAObjRef& ref) const;
  template <class F>
  void ForEachEntry(F&& visit);

  GAPDFFile* file_ = nullptr;
  GAObject trailer_, previousTrailer_;
  bool hasClassicSection_ = false;
  std::vector<ClassicSection> classicSections_;
  std::int64_t headerOffset_ = 0;
  std::int64_t endOffset_ = 0;
  std::uint32_t highestNumber_ = 0;
  GANumberTable<Entry> entries_;                                  // the newest row of each number
  std::map<GAObjRef, Entry> further_;                             // rows of other generations
  std::unordered_map<std::uint32_t, std::uint16_t> freeNumbers_;  // the next generation of those that may be used again
  std::set<GAObjRef> freeList_;
  // Free without ever having been deleted. The file may refer to them all the same, to nothing: a new object must not
  // appear there.
  std::vector<GAObjRef> neverUsed_;
  std::vector<GAObjRef> xrefStreams_;
  std::unordered_set<GAObjRef> knownXRefStreams_;
  std::vector<std::int64_t> revisionEnds_;
};
