/*
 * Decides whether two object graphs match, with a list of frames instead of recursion.
 * IsEquivalent leads to the Compare operation for the type of a, which settles simple values at
 * once and passes containers to CompareMembers. The loop there takes one step at a time on the
 * last frame, and a step's CompareMember comes back through the same operations, possibly adding a
 * frame. A pair in pairs_ counts as equal while it is still being compared, which holds because
 * one difference anywhere ends the whole comparison.
 */
#include "pdf-core/graph/GAEquivalence.h"

#include <optional>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"

bool GAObject::IsEquivalent(const GAObject& other) const {
  GADeepEquivalenceStrategy strategy;
  return IsEquivalent(other, strategy);
}
bool GAObject::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) const {
  return imp_->IsEquivalent(other, strategy);
}

GAEquivalenceStrategy::~GAEquivalenceStrategy() = default;

// Two containers whose members are being compared.
struct GADefaultEquivStrategy::Frame {
  GAObject a, b;
  // For arrays the index of the next element; for streams 0 means the dictionaries and 1 the data;
  // for documents 0 is Info, 1 is Root and 2 the end. Dictionaries use entries instead.
  std::int32_t next = 0;
  bool isInMember = false;                  // its key or index is pushed
  std::optional<GADictIterator> entries{};  // of b
};

// Defined here because the vector of frames needs the complete Frame, which the header only
// declares.
GADefaultEquivStrategy::GADefaultEquivStrategy() = default;
GADefaultEquivStrategy::~GADefaultEquivStrategy() = default;

void GADefaultEquivStrategy::GetLastPair(GAObject& a, GAObject& b) const { a = last_.first, b = last_.second; }

void GADefaultEquivStrategy::ResetComparison() {
  // Pairs left from a failed comparison would count as equal in the next one.
  pairs_.clear();
  last_ = {};
  first_ = true;
}

bool GADefaultEquivStrategy::IsPairRecorded(const GAObject& a, const GAObject& b) const {
  // Ordered by GetImp(), so that a pair is found whichever side comes first.
  return pairs_.count(a.GetImp() < b.GetImp() ? Pair(a, b) : Pair(b, a)) != 0;
}

void GADefaultEquivStrategy::BeginComparison(const GAObject& a, const GAObject& b) {
  // Set before any verdict, so that a failure leaves the differing pair here.
  last_ = {a, b};
  // A ring may pass through an indirect object on either side.
  if (first_ || a.GetKind() != kGADirect || b.GetKind() != kGADirect) {
    pairs_.insert(a.GetImp() < b.GetImp() ? Pair(a, b) : Pair(b, a));
  }
  first_ = false;
}

// True when that decides it.
bool GADefaultEquivStrategy::BeginTyped(const GAObject& a, const GAObject& b, bool& result) {
  BeginComparison(a, b);
  result = a == b;
  // When type or kind decides, result is already false from the line above. A direct and an
  // indirect number of the same value differ only when strict.
  return result || a.GetType() != b.GetType() || (strict_ && a.GetKind() != b.GetKind());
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
  return a.GetCount() == GAArray::FromObject(b).GetCount() && CompareMembers(a, b);
}
bool GADefaultEquivStrategy::CompareDict(const GADict& a, const GAObject& b) {
  bool result;
  if (BeginTyped(a, b, result)) return result;
  // A strategy that skips entries can turn the count test off: 3 and 4 entries may still match if
  // the extra one is skipped. StepDict then looks for missing keys at the end.
  return (!ComparesEntryCountsFirst() || a.GetCount() == GADict::FromObject(b).GetCount()) && CompareMembers(a, b);
}
bool GADefaultEquivStrategy::CompareStream(const GAStream& a, const GAObject& b) {
  bool result;
  return BeginTyped(a, b, result) ? result : CompareMembers(a, b);
}
bool GADefaultEquivStrategy::CompareDoc(const GADoc& a, const GAObject& b) {
  bool result;
  return BeginTyped(a, b, result) ? result : CompareMembers(a, b);
}

// The first pair of containers runs the whole comparison; those below it only join the list.
bool GADefaultEquivStrategy::CompareMembers(const GAObject& a, const GAObject& b) {
  frames_.push_back({a, b});
  // True only means no difference so far; the loop of the first pair gives the real answer.
  if (frames_.size() > 1) return true;
  // Clears the frames on failure and on exceptions too. With one left over, the next comparison
  // would take itself for a nested one and return true without looking at any member.
  struct Leave {
    std::vector<Frame>& frames;
    ~Leave() { frames.clear(); }
  } leave{frames_};
  while (!frames_.empty()) {
    Frame& frame = frames_.back();
    // The index or key is popped only when this frame is last again, since the containers inside
    // the member are compared after the step has returned.
    if (std::exchange(frame.isInMember, false)) frame.a.Is(kGAArray) ? PopIndex() : PopKey();
    const Step step = frame.a.Is(kGADict)     ? StepDict(frame)
                      : frame.a.Is(kGAArray)  ? StepArray(frame)
                      : frame.a.Is(kGAStream) ? StepStream(frame)
                                              : StepDoc(frame);
    if (step == Step::kDiffers) return false;
    if (step == Step::kDone) frames_.pop_back();
  }
  return true;
}

// It may add a frame, and so move the others: it is the last thing that a step does.
GADefaultEquivStrategy::Step GADefaultEquivStrategy::CompareMember(const GAObject& a, const GAObject& b) {
  return a.IsEquivalent(b, *this) ? Step::kGoesOn : Step::kDiffers;
}

GADefaultEquivStrategy::Step GADefaultEquivStrategy::StepArray(Frame& frame) {
  const GAArray a = GAArray::FromObject(frame.a);
  if (frame.next >= a.GetCount()) return Step::kDone;
  const std::int32_t index = frame.next++;
  const GAObject element = a.GetAt(index);
  if (!ShouldCompareElement(element)) return Step::kGoesOn;
  const GAObject other = GAArray::FromObject(frame.b).GetAt(index);
  // Compared before or still under way; either way no difference has been found in it.
  if (IsPairRecorded(element, other)) return Step::kGoesOn;
  PushIndex(index);
  frame.isInMember = true;
  return CompareMember(element, other);
}

GADefaultEquivStrategy::Step GADefaultEquivStrategy::StepDict(Frame& frame) {
  const GADict a = GADict::FromObject(frame.a);
  // The entries of b lead and are looked up in a.
  if (!frame.entries) frame.entries.emplace(GADict::FromObject(frame.b));
  GInternedName key;
  GAObject value;
  if (!frame.entries->Next(key, value)) {
    // With equal counts and no entry skipped, finding each key of b in a leaves a no key of its
    // own. Without the count test, a with X and Y against b with X alone would get this far, so
    // the keys of a are checked as well.
    return ComparesEntryCountsFirst() || HasAllKeys(a, GADict::FromObject(frame.b)) ? Step::kDone : Step::kDiffers;
  }
  if (!ShouldCompareEntry(key, value)) return Step::kGoesOn;
  // Pushed before the lookup, so that a missing key is part of the path.
  PushKey(key);
  frame.isInMember = true;
  if (!a.Contains(key)) {
    // There is no second value to name, so the containers are the last pair.
    last_ = {a, frame.b};
    return Step::kDiffers;
  }
  const GAObject other = a.Get(key);
  // The value from b goes first, so below an entry the two sides change places. The lookup is
  // indifferent to that.
  return IsPairRecorded(value, other) ? Step::kGoesOn : CompareMember(value, other);
}

// Looks at keys only, since the values were compared while going through b. A missing key stays
// pushed, as in StepDict.
bool GADefaultEquivStrategy::HasAllKeys(const GADict& wanted, const GADict& dict) {
  GADictIterator entries(wanted);
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    if (!ShouldCompareEntry(key, value)) continue;
    PushKey(key);
    if (!dict.Contains(key)) {
      last_ = {wanted, dict};
      return false;
    }
    PopKey();
  }
  return true;
}

GADefaultEquivStrategy::Step GADefaultEquivStrategy::StepStream(Frame& frame) {
  const GAStream a = GAStream::FromObject(frame.a), b = GAStream::FromObject(frame.b);
  // The frame this may add is finished first, so the data is read only once the dictionaries have
  // matched.
  if (frame.next++ == 0) return CompareMember(a.GetDict(), b.GetDict());
  // Comparing the dictionaries left last_ at some pair inside them.
  last_ = {a, b};
  // Equal data as stored spares the decoding, and lets streams match that can't be decoded.
  if (GInStreamsEqual(*a.GetInStream(false), *b.GetInStream(false))) return Step::kDone;
  try {
    return GInStreamsEqual(*a.GetInStream(true), *b.GetInStream(true)) ? Step::kDone : Step::kDiffers;
  } catch (const GSimpleException&) {
    return Step::kDiffers;  // what can't be decoded equals nothing
  }
}

GADefaultEquivStrategy::Step GADefaultEquivStrategy::StepDoc(Frame& frame) {
  if (frame.next == 2) return Step::kDone;
  // Only these two trailer entries count; others may differ.
  const GInternedName key = frame.next++ == 0 ? "Info"_name : "Root"_name;
  PushKey(key);
  frame.isInMember = true;
  return CompareMember(GADoc::FromObject(frame.a).GetTrailer().Get(key),
                       GADoc::FromObject(frame.b).GetTrailer().Get(key));
}
