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

// Compares depth first and remembers the pairs it has taken up, which ends cycles; call ResetComparison before using it
// again. Depth costs no stack: below the first pair, the operation for a container answers for type and count only and
// leaves the members to the comparison under way.
class GADefaultEquivStrategy : public GAEquivalenceStrategy {
 public:
  GADefaultEquivStrategy();
  ~GADefaultEquivStrategy() override;

  bool CompareArray(const GAArray& a, const GAObject& b) override;
  bool CompareBool(const GABool& a, const GAObject& b) override;
  bool CompareDict(const GADict& a, const GAObject& b) override;
  bool CompareDoc(const GADoc& a, const GAObject& b) override;
  bool CompareName(const GAName& a, const GAObject& b) override;
  bool CompareNull(const GANull& a, const GAObject& b) override;
  bool CompareNumber(const GANumber& a, const GAObject& b) override;
  bool CompareStream(const GAStream& a, const GAObject& b) override;
  bool CompareString(const GAString& a, const GAObject& b) override;

  // After a comparison that failed: the pair that differs, or its containers where those do.
  virtual void GetLastPair(GAObject& a, GAObject& b) const;
  // The way to that pair, for strategies that keep it with the four operations below; here it is empty.
  virtual GBuffer GetPathText() const { return {}; }
  // Objects must also be of one kind.
  virtual void SetStrict(bool strict) { strict_ = strict; }
  virtual void ResetComparison();
  virtual void BeginComparison(const GAObject& a, const GAObject& b);
  virtual bool IsPairRecorded(const GAObject& a, const GAObject& b) const;
  virtual bool ShouldCompareElement(const GAObject& element) = 0;
  virtual bool ComparesEntryCountsFirst() const { return true; }
  virtual bool ShouldCompareEntry(const GInternedName& key, const GAObject& value) = 0;
  // Around the comparison of each entry and element; one that fails is not left again.
  virtual void PushKey(const GInternedName&) {}
  virtual void PopKey() {}
  virtual void PushIndex(std::int32_t) {}
  virtual void PopIndex() {}

 private:
  using Pair = std::pair<GAObject, GAObject>;
  struct PairHash {
    std::size_t operator()(const Pair& pair) const noexcept {
      // A plain sum would be the same for every pair of two chains that were made in opposite order.
      return std::hash<GAObject>()(pair.first) * 0x9E3779B97F4A7C15u ^ std::hash<GAObject>()(pair.second);
    }
  };
  struct Frame;
  enum class Step { kDiffers, kGoesOn, kDone };

  bool BeginTyped(const GAObject& a, const GAObject& b, bool& result);
  bool CompareMembers(const GAObject& a, const GAObject& b);
  Step StepArray(Frame& frame);
  Step StepDict(Frame& frame);
  Step StepStream(Frame& frame);
  Step StepDoc(Frame& frame);
  Step CompareMember(const GAObject& a, const GAObject& b);
  bool HasAllKeys(const GADict& wanted, const GADict& dict);

  bool strict_ = false;
  bool first_ = true;
  std::unordered_set<Pair, PairHash> pairs_;
  Pair last_;
  std::vector<Frame> frames_;
};

class GADeepEquivalenceStrategy final : public GADefaultEquivStrategy {
 public:
  bool ShouldCompareElement(const GAObject&) override { return true; }
  bool ShouldCompareEntry(const GInternedName&, const GAObject&) override { return true; }
};
