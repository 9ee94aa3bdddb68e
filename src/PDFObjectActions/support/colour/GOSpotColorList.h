#pragma once

#include <cstdint>
#include <map>
#include <unordered_map>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

class GOContainer;

// One spot colour under its normalised name, told either by its colour at full strength or by its Separation space.
struct GOSpotColorEntry {
  enum Comparison : std::int32_t { kEquivalent = 0, kDifferent = 1, kUndecided = 2 };

  GOSpotColorEntry(const GBuffer& rawName, GOColorSpaceResource::ColorSpaceType alternateKind,
                   const GTable<double>& alternateValues, bool hasNone, bool ignoreSuffixes, bool ignoreCase);
  static GOSpotColorEntry GOSpotColorEntryFromSeparation(const GOColorSpaceRef& separation, bool ignoreSuffixes,
                                                         bool ignoreCase, GOContainer* owner = nullptr);

  // Names play no part. Values can't be compared when a space had the colorant "None".
  static Comparison Compare(const GOSpotColorEntry& a, const GOSpotColorEntry& b);
  // UTF-8. Without suffixes "PANTONE Warm Red CV" is "PANTONE Warm Red", and "Blue 072 C" is "Blue 072".
  static GBuffer NormalizeName(const GBuffer& rawName, bool ignoreSuffixes, bool ignoreCase);

  GBuffer name;
  GTable<GBuffer> rawNames;  // of all that were merged into it, as the spaces write them
  GOColorSpaceResource::ColorSpaceType alternateKind;
  GTable<double> alternateValues;
  bool hasNone;
  GOColorSpaceRef space;      // only of one that is told by its space
  GOColorSpaceRef alternate;  // of that space, as the file names it
  bool handled = false;       // for the checks: it was reported
};

// Files the positions of entries by their looks, so that an entry need not be compared with thousands of others.
class GOSpotLooks {
 public:
  void Add(const GOSpotColorEntry& entry, std::int32_t index);
  const std::vector<std::int32_t>& GetAll() const { return all_; }  // as they were added
  // Ascending: all that are equivalent to it, and some that are not.
  std::vector<std::int32_t> FindSimilar(const GOSpotColorEntry& entry) const;

 private:
  std::vector<std::int32_t> all_;
  // For each kind of alternate and number of its values.
  std::map<std::pair<GOColorSpaceResource::ColorSpaceType, std::int32_t>, std::multimap<double, std::int32_t>> places_;
};

// The distinct spot colours of the spaces that it is given, and the names that stand for more than one. Every colorant
// counts, process colours, "All" and "None" too.
class GOSpotColorList {
 public:
  enum EvaluationMethod : std::int32_t { kByValues = 0, kByDefinition = 1 };
  enum Match : std::int32_t { kNewName = 0, kFound = 1, kConflict = 2, kUndecided = 3 };

  explicit GOSpotColorList(bool ignoreSuffixes = false, bool ignoreCase = false, EvaluationMethod method = kByValues)
      : ignoreSuffixes_(ignoreSuffixes), ignoreCase_(ignoreCase), method_(method) {}

  bool GetIgnoreSuffixes() const { return ignoreSuffixes_; }
  bool GetIgnoreCase() const { return ignoreCase_; }
  EvaluationMethod GetEvaluationMethod() const { return method_; }

  // Looks through palettes and patterns. With `exact` equal names are one colour, whatever their definitions.
  // An owner tells that the space holds its Default spaces in the place of device spaces, which then count: what
  // mixtures and other pages say of the colour names these.
  void AddColorSpace(const GOColorSpaceResource& space, bool includeDeviceN, bool exact, GOContainer* owner = nullptr);
  // One that is found only leaves its raw name, and one that is undecided nothing.
  void AddEntry(GOSpotColorEntry entry, bool exact);
  // The index is -1 unless it is found.
  Match FindEntry(const GOSpotColorEntry& entry, std::int32_t& index, bool exact) const;

  // In the order in which they came.
  std::int32_t GetCount() const { return entries_.GetCount(); }
  const GTable<GOSpotColorEntry>& GetEntries() const { return entries_; }
  GOSpotColorEntry& GetEntry(std::int32_t index) { return entries_[index]; }
  // Of a name that an entry has.
  const std::vector<std::int32_t>& GetNamesakes(const GBuffer& name) const { return byName_.at(name).GetAll(); }
  std::int32_t GetDistinctCount() const { return static_cast<std::int32_t>(byName_.size()); }  // of names
  // One for each entry that met another of its name, so they may repeat.
  const GTable<GBuffer>& GetConflictingNames() const { return conflictingNames_; }

 private:
  void AddColorSpaceByValues(const GOColorSpaceResource& space, bool exact, GOContainer* owner);
  void AddColorSpaceByDefinition(const GOColorSpaceResource& space, bool exact, GOContainer* owner);

  bool ignoreSuffixes_, ignoreCase_;
  EvaluationMethod method_;
  GTable<GOSpotColorEntry> entries_;
  std::unordered_map<GBuffer, GOSpotLooks> byName_;
  GTable<GBuffer> conflictingNames_;
};
