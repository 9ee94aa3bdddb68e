/*
 * Compares two graphs of objects for equal content. IsEquivalent passes through the object's
 * implementation to the strategy's operation for its type; simple values are settled there, while
 * containers found inside others wait in pending_ until the outermost Run takes them up. A pair
 * that is already recorded counts as equal, which holds because the first difference found makes
 * the whole comparison false. The recorded pairs outlast a comparison, and so have to be cleared
 * before the next.
 */
#include "pdf-core/graph/GAEquivalence.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"

bool GAObject::IsEquivalent(const GAObject& other) const {
  // A new strategy for each call, so no pairs are left over from an earlier one.
  GADeepEquivalenceStrategy strategy;
  return IsEquivalent(other, strategy);
}
bool GAObject::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) const {
  return imp_->IsEquivalent(other, strategy);
}

GAEquivalenceStrategy::~GAEquivalenceStrategy() = default;

void GADefaultEquivStrategy::GetLastPair(GAObject& a, GAObject& b) const { a = last_.first, b = last_.second; }

// The strict setting is kept.
void GADefaultEquivStrategy::ResetComparison() {
  pairs_.clear();
  pending_.clear();
  last_ = {};
  first_ = true;
}

bool GADefaultEquivStrategy::IsPairRecorded(const GAObject& a, const GAObject& b) const {
  // The lower address goes first, so (a, b) and (b, a) are the same entry.
  return pairs_.count(a.GetImp() < b.GetImp() ? Pair(a, b) : Pair(b, a)) != 0;
}

void GADefaultEquivStrategy::BeginComparison(const GAObject& a, const GAObject& b) {
  last_ = {a, b};
  if (first_ || b.GetKind() != kGADirect || (strict_ && a.GetKind() != kGADirect)) {
    pairs_.insert(a.GetImp() < b.GetImp() ? Pair(a, b) : Pair(b, a));
  }
  first_ = false;
}

// True when that decides it.
bool GADefaultEquivStrategy::BeginTyped(const GAObject& a, const GAObject& b, bool& result) {
  // Recorded before the content is looked at, so that a pair met again inside itself is found.
  // When this returns false both have the same type, which the callers need for FromObject.
  BeginComparison(a, b);
  result = a == b;
  return result || a.GetType() != b.GetType() || (strict_ && a.GetKind() != b.GetKind());
}

// Containers wait in the list; anything else is compared at once.
bool GADefaultEquivStrategy::CompareChild(const GAObject& a, const GAObject& b) {
  // Either compared already or still under way.
  if (IsPairRecorded(a, b)) return true;
  if (a.Is(kGAArray | kGADict | kGAStream)) {
    if (a.GetType() != b.GetType()) return false;
    pending_.emplace_back(a, b);
    return true;
  }
  return a.IsEquivalent(b, *this);
}

template <class Compare>
bool GADefaultEquivStrategy::Run(Compare&& compare) {
  // A container compared from within another Run only adds to the list, which the outermost one
  // works off.
  if (running_) return compare();
  running_ = true;
  // Also runs on an early false or an exception, so the next comparison finds no pairs waiting
  // from this one.
  struct Leave {
    GADefaultEquivStrategy& strategy;
    ~Leave() {
      strategy.running_ = false;
      strategy.pending_.clear();
    }
  } leave{*this};
  if (!compare()) return false;
  while (!pending_.empty()) {
    // Taken out before the comparison, which may add to the list and move its elements.
    const Pair pair = std::move(pending_.back());
    pending_.pop_back();
    // Waiting pairs are not recorded yet, so one can be in the list twice, as when an array refers
    // to the same dictionary twice. The second is passed over here.
    if (!IsPairRecorded(pair.first, pair.second) && !pair.first.IsEquivalent(pair.second, *this)) return false;
  }
  return true;
}

bool GADefaultEquivStrategy::CompareNull(const GANull& a, const GAObject& b) {
  BeginComparison(a, b);
  return b.IsNull();
}
bool GADefaultEquivStrategy::CompareBool(const GABool& a, const GAObject& b) {
  bool result;
  return BeginTyped(a, b, result) ? result : a.GetValue() == GABool::FromObject(b).GetValue();
}
bool GADefaultEquivStrategy::CompareNumber(const GANumber& a, const GAObject& b) {
  bool result;
  return BeginTyped(a, b, result) ? result : GDoubleEqual(a.GetDouble(), GANumber::FromObject(b).GetDouble());
}
bool GADefaultEquivStrategy::CompareName(const GAName& a, const GAObject& b) {
  bool result;
  return BeginTyped(a, b, result) ? result : a.GetName() == GAName::FromObject(b).GetName();
}
bool GADefaultEquivStrategy::CompareString(const GAString& a, const GAObject& b) {
  bool result;
  return BeginTyped(a, b, result) ? result : a.GetBytes() == GAString::FromObject(b).GetBytes();
}

bool GADefaultEquivStrategy::CompareArray(const GAArray& a, const GAObject& b) {
  bool result;
  if (BeginTyped(a, b, result)) return result;
  const GAArray other = GAArray::FromObject(b);
  if (a.GetCount() != other.GetCount()) return false;
  return Run([&] {
    for (std::int32_t i = 0; i < a.GetCount(); ++i) {
      const GAObject element = a.GetAt(i);
      // The element of the first array alone decides whether this place counts.
      if (ShouldCompareElement(element) && !CompareChild(element, other.GetAt(i))) return false;
    }
    return true;
  });
}

bool GADefaultEquivStrategy::CompareDict(const GADict& a, const GAObject& b) {
  bool result;
  if (BeginTyped(a, b, result)) return result;
  const GADict other = GADict::FromObject(b);
  // With equal counts, and every entry of the other found here, no key can be left over. The
  // counts include entries that ShouldCompareEntry passes over.
  const bool countsDecide = ComparesEntryCountsFirst();
  if (countsDecide && a.GetCount() != other.GetCount()) return false;
  return Run([&] {
    GInternedName key;
    GAObject value;
    for (GADictIterator entries(other); entries.Next(key, value);) {
      if (!ShouldCompareEntry(key, value)) continue;
      if (!a.Contains(key) || !CompareChild(value, a.Get(key))) return false;
    }
    if (countsDecide) return true;
    // Without the counts, a key that only the first has shows up here: {X, Y} against {X} passes
    // the loop above.
    for (GADictIterator entries(a); entries.Next(key, value);) {
      if (ShouldCompareEntry(key, value) && !other.Contains(key)) return false;
    }
    return true;
  });
}

bool GADefaultEquivStrategy::CompareStream(const GAStream& a, const GAObject& b) {
  bool result;
  if (BeginTyped(a, b, result)) return result;
  const GAStream other = GAStream::FromObject(b);
  return Run([&] {
    if (!a.GetDict().IsEquivalent(other.GetDict(), *this)) return false;
    // Equal raw bytes spare the decoding. Otherwise the same data may have been packed
    // differently, so the decoded bytes decide.
    if (GInStreamsEqual(*a.GetInStream(false), *other.GetInStream(false))) return true;
    try {
      return GInStreamsEqual(*a.GetInStream(true), *other.GetInStream(true));
    } catch (const GSimpleException&) {
      return false;  // what can't be decoded equals nothing
    }
  });
}

bool GADefaultEquivStrategy::CompareDoc(const GADoc& a, const GAObject& b) {
  bool result;
  if (BeginTyped(a, b, result)) return result;
  const GADoc other = GADoc::FromObject(b);
  return Run([&] {
    // Other entries of the trailer may differ.
    return CompareChild(a.GetTrailer().Get("Info"_name), other.GetTrailer().Get("Info"_name)) &&
           CompareChild(a.GetRoot(), other.GetRoot());
  });
}
