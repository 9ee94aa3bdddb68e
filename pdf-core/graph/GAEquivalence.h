#pragma once

#include <cstdint>
#include <unordered_set>
#include <utility>
#include <vector>

#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAStream.h"

// Compares objects by type and content. Every object hands itself to the operation of its type.
class GAEquivalenceStrategy {
 public:
  GAEquivalenceStrategy() = default;
  GAEquivalenceStrategy(const GAEquivalenceStrategy&) = delete;
  GAEquivalenceStrategy& operator=(const GAEquivalenceStrategy&) = delete;
  virtual ~GAEquivalenceStrategy();
  virtual bool CompareArray(const GAArray& a, const GAObject& b) = 0;
  virtual bool CompareBool(const GABool& a, const GAObject& b) = 0;
  virtual bool CompareDict(const GADict& a, const GAObject& b) = 0;
  virtual bool CompareDoc(const GADoc& a, const GAObject& b) = 0;
  virtual bool CompareName(const GAName& a, const GAObject& b) = 0;
  virtual bool CompareNull(const GANull& a, const GAObject& b) = 0;
  virtual bool CompareNumber(const GANumber& a, const GAObject& b) = 0;
  virtual bool CompareStream(const GAStream& a, const GAObject& b) = 0;
  virtual bool CompareString(const GAString& a, const GAObject& b) = 0;
};

// Remembers the pairs it has taken up, which ends cycles; call ResetComparison before using it again. Pairs below the
// first wait in a list, so depth costs no stack.
class GADefaultEquivStrategy : public GAEquivalenceStrategy {
 public:
  bool CompareArray(const GAArray& a, const GAObject& b) override;
  bool CompareBool(const GABool& a, const GAObject& b) override;
  bool CompareDict(const GADict& a, const GAObject& b) override;
  bool CompareDoc(const GADoc& a, const GAObject& b) override;
  bool CompareName(const GAName& a, const GAObject& b) override;
  bool CompareNull(const GANull& a, const GAObject& b) override;
  bool CompareNumber(const GANumber& a, const GAObject& b) override;
  bool CompareStream(const GAStream& a, const GAObject& b) override;
  bool CompareString(const GAString& a, const GAObject& b) override;

  virtual void GetLastPair(GAObject& a, GAObject& b) const;
  // Objects must also be of one kind.
  virtual void SetStrict(bool strict) { strict_ = strict; }
  virtual void ResetComparison();
  virtual bool IsPairRecorded(const GAObject& a, const GAObject& b) const;
  virtual bool ShouldCompareElement(const GAObject& element) = 0;
  virtual bool ComparesEntryCountsFirst() const { return true; }
  virtual bool ShouldCompareEntry(const GInternedName& key, const GAObject& value) = 0;

 private:
  using Pair = std::pair<GAObject, GAObject>;
  struct PairHash {
    std::size_t operator()(const Pair& pair) const noexcept {
      // A plain sum would be the same for every pair of two chains that were made in opposite order.
      return std::hash<GAObject>()(pair.first) * 0x9E3779B97F4A7C15u ^ std::hash<GAObject>()(pair.second);
    }
  };
  void BeginComparison(const GAObject& a, const GAObject& b);
  bool BeginTyped(const GAObject& a, const GAObject& b, bool& result);
  bool CompareChild(const GAObject& a, const GAObject& b);
  template <class Compare>
  bool Run(Compare&& compare);

  bool strict_ = false;
  bool first_ = true;
  bool running_ = false;
  std::unordered_set<Pair, PairHash> pairs_;
  Pair last_;
  std::vector<Pair> pending_;
};

class GADeepEquivalenceStrategy final : public GADefaultEquivStrategy {
 public:
  bool ShouldCompareElement(const GAObject&) override { return true; }
  bool ShouldCompareEntry(const GInternedName&, const GAObject&) override { return true; }
};
