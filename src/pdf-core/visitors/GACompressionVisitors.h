#pragma once

#include <bitset>
#include <cstdint>

#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/graph/GAVisitor.h"

// How the objects of a document are compressed: visitors for GAObject::Traverse, to be asked after the walk.

// Looks for a stream whose filters a standard does not allow.
class GAVCheckModernCompression final : public GAVisitor {
 public:
  using FilterTest = bool (*)(std::int32_t type);

  // Allows the modern filters. With `allFilters` a stream is only found when none of its filters is allowed.
  GAVCheckModernCompression(bool uncompressedAllowed, bool allFilters)
      : uncompressedAllowed_(uncompressedAllowed), allFilters_(allFilters) {}
  // Levels 0 to 3 allow neither JBIG2 nor JPEG 2000, 6 only the first of them; LZW is allowed by none.
  explicit GAVCheckModernCompression(std::int32_t level);
  bool IsFound() const { return found_; }

  void VisitStream(const GAStream& stream) override;
  void VisitDictKey(const GInternedName& key) override { key_ = key; }
  void EndDict(const GADict&) override { key_ = GInternedName(); }

 private:
  GInternedName key_;  // of the entry that leads to the next stream
  bool uncompressedAllowed_;
  bool allFilters_;
  bool found_ = false;
  FilterTest isAllowed_ = IsModernFilterType;
};

// Looks for object streams and for a cross-reference stream.
class GAVCheckObjectCompression final : public GAVisitor {
 public:
  bool HasObjectStreams() const { return hasObjectStreams_; }
  bool HasCompressedStructure() const { return hasCompressedStructure_; }
  void VisitObject(const GAObject& object) override;

 private:
  bool hasCompressedStructure_ = false;
  bool hasObjectStreams_ = false;
};

// Collects the kinds of filters in use, and whether all data are ASCII.
class GAVGetFilterFormatCompr final : public GAVisitor {
 public:
  explicit GAVGetFilterFormatCompr(bool checkUnfiltered) : checkUnfiltered_(checkUnfiltered) {}
  bool HasAnyFilter() const { return used_.any(); }
  bool IsSevenBit() const { return sevenBit_; }
  void GetUsedFilterTypes(GTable<std::int32_t>& types) const;
  void VisitStream(const GAStream& stream) override;

 private:
  bool checkUnfiltered_;
  bool sevenBit_ = true;
  std::bitset<kGAJPXFilter + 1> used_;
};

// Takes every object out of its object stream, for the next save.
class GAVRemObjComp final : public GAVisitor {
 public:
  bool HasChanged() const { return changed_; }
  void VisitObject(const GAObject& object) override;

 private:
  bool changed_ = false;
};

// Puts indirect objects into object streams or takes them out, for the next save. Old readers look for the document's
// structure outside of them: the catalog, the page tree and number trees. They need the lengths of streams there too:
// modes 1 and 2 take those out whenever they take out. Other modes change nothing.
class GAVFixObjectCompressionForOldAcrobats final : public GAVisitor {
 public:
  enum Mode : std::int32_t { kAllObjects = 0, kStructure = 1, kAllButStructure = 2 };

  GAVFixObjectCompressionForOldAcrobats(std::int32_t mode, bool compressed) : mode_(mode), compressed_(compressed) {}
  void VisitObject(const GAObject& object) override;

 private:
  std::int32_t mode_;
  bool compressed_;
};
