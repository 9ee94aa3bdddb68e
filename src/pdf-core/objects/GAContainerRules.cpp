/*
 * Clones, converts, hashes and walks arrays and dictionaries through their handles, without regard
 * to how they are stored. Cloning asks the strategy what to do with each child and registers the
 * new container before filling it, so that references back to the source find the copy. Conversion
 * recurses through ConvertKind, with a shared map and a depth count per thread to stop cycles and
 * deep nests. Hashing recurses through the strategy, while the walks put their records on a stack.
 */
#include "pdf-core/objects/GAContainerRules.h"

#include "pdf-core/graph/GAClone.h"
#include "pdf-core/graph/GAHashing.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectFactory.h"
#include "pdf-core/objects/GAScalarValues.h"

namespace {

// Whether the child goes into the copy, and as what.
template <class Replace>
bool CopyChild(GAObject& child, std::int32_t action, GACloneStrategy& strategy, const GADoc& target,
               Replace&& replacement) {
  // Only an indirect child can be shared, as the copy can refer to it; a direct one falls through
  // and is copied. An unlisted action returns false, and the callers then leave the child out.
  switch (action) {
    case kGAShare:
      if (child.IsIndirect()) return true;
      [[fallthrough]];
    case kGACopy:
      child.ReplaceWithCopy(strategy, target);
      return true;
    case kGAReplace: {
      // The old handle is kept because the next line overwrites child, and the mapping needs both.
      const GAObject source = child;
      child = replacement();
      strategy.AddMapping(source, child);
      return true;
    }
    default:
      return false;
  }
}

// A clone that the strategy knows in another document doesn't count; the caller then makes a new
// one in the target.
bool FindCopy(const GAObject& source, GACloneStrategy& strategy, const GADoc& target, GAObject& copy) {
  return !source.IsInline() && strategy.FindClone(source, copy) && copy.GetDoc() == target;
}

template <class F>
void Fill(const GAObject& source, const GAObject& copy, GACloneStrategy& strategy, F&& fill) {
  // The mapping has to come before the filling: a child that leads back to the source then finds
  // the unfinished copy instead of cloning without end.
  if (!source.IsInline()) strategy.AddMapping(source, copy);
  strategy.FillCopy(std::forward<F>(fill));
}

// A document's container is converted once; an inline one may stand in several places, but not in itself. A chain of
// references would become one nest, too deep for whoever gets it.
class MeetOnce {
 public:
  // The depth is tested first, so that nothing enters the map at the limit. With depth_ at 0
  // outside, 500 nested containers pass and the 501st throws. After a throw here the destructor
  // doesn't run, hence the count is raised last.
  MeetOnce(const GAObject& source, GAConversionMap& converted) : source_(source), converted_(converted) {
    if (depth_ == kMaxDepth || !converted.emplace(source.GetImp(), source).second) throw GAExWrongObjectType();
    ++depth_;
  }
  MeetOnce(const MeetOnce&) = delete;
  MeetOnce& operator=(const MeetOnce&) = delete;
  ~MeetOnce() {
    --depth_;
    // Leaving an inline container forgets it, so it may appear again beside itself. The others
    // stay in the map, and meeting one a second time throws even without a cycle.
    if (source_.IsInline()) converted_.erase(source_.GetImp());
  }

 private:
  static constexpr std::int32_t kMaxDepth = 500;
  static inline thread_local std::int32_t depth_ = 0;
  const GAObject& source_;
  GAConversionMap& converted_;
};

}  // namespace

GAObject GACloneArray(const GAArray& source, GACloneStrategy& strategy, const GADoc& target) {
  GAObject known;
  if (FindCopy(source, strategy, target, known)) return known;
  const GAArray copy = GAArray::FromObject(target.GetObjectFactory().CreateArray(source.GetKind()));
  // The handles are captured by value, so the strategy may run the filling after this function has
  // returned; the strategy itself is captured by reference and must still be alive then.
  Fill(source, copy, strategy, [source, copy, target, &strategy] {
    GAArrayIterator members(source);
    GAObject member;
    // The position counts skipped members too, so the others keep their index. If b is left out of
    // [a b c], SetAt(2, c) pads and gives [a null c]; members skipped at the end just make the
    // copy shorter.
    for (std::int32_t at = 0; members.Next(member); ++at) {
      if (CopyChild(member, strategy.GetObjectAction(member), strategy, target,
                    [&] { return strategy.GetObjectReplacement(member); })) {
        copy.SetAt(at, member);
      }
    }
  });
  return copy;
}

GAObject GACloneDict(const GADict& source, GACloneStrategy& strategy, const GADoc& target) {
  GAObject known;
  if (FindCopy(source, strategy, target, known)) return known;
  const GADict copy = GADict::FromObject(target.GetObjectFactory().CreateDict(source.GetKind()));
  Fill(source, copy, strategy, [source, copy, target, &strategy] { GACopyEntries(source, copy, strategy, target); });
  return copy;
}

void GACopyEntries(const GADict& source, const GADict& copy, GACloneStrategy& strategy, const GADoc& target,
                   const GInternedName& except) {
  GADictIterator entries(source);
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    if (key == except) continue;
    // CopyChild overwrites value, so what is stored below is the copy or replacement. A skipped
    // entry leaves no trace, unlike a gap in an array.
    if (CopyChild(value, strategy.GetEntryAction(key, value), strategy, target,
                  [&] { return strategy.GetEntryReplacement(key, value); })) {
      copy.Put(key, value);
    }
  }
}

GAObject GAConvertArray(const GAArray& source, std::int32_t mode, const GADoc& target, GAConversionMap& converted) {
  const MeetOnce meeting(source, converted);
  // Every mode but kGAInline makes a direct container here; the members get the mode unchanged.
  const GAArray copy(target, mode == kGAInline ? kGAInline : kGADirect);
  GAArrayIterator members(source);
  for (GAObject member; members.Next(member);) copy.Append(member.GetImp()->ConvertKind(mode, target, converted));
  return copy;
}

GAObject GAConvertDict(const GADict& source, std::int32_t mode, const GADoc& target, GAConversionMap& converted) {
  const MeetOnce meeting(source, converted);
  const GADict copy(target, mode == kGAInline ? kGAInline : kGADirect);
  GADictIterator entries(source);
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    copy.Put(key, value.GetImp()->ConvertKind(mode, target, converted));
  }
  return copy;
}

std::uint32_t GAHashOfArray(const GAArray& array, GAHashingStrategy& strategy) {
  std::uint32_t hash = static_cast<std::uint32_t>(array.GetCount()) * kGAContainerFactor;
  const GAHashingStrategy::Level level(strategy);
  // Past the depth limit only the count tells containers apart, so equal hashes don't prove equal
  // contents.
  if (level.IsTooDeep()) return hash;
  GAArrayIterator members(array);
  GAObject member;
  // The factor makes the order matter: the first member adds its plain hash (0 ^ h), the second
  // adds 1500450271 ^ h. Overflow just wraps, being unsigned.
  for (std::uint32_t i = 0; members.Next(member); ++i) hash += (i * 1500450271u) ^ strategy.Hash(member);
  return hash;
}

std::uint32_t GAHashOfDict(const GADict& dict, GAHashingStrategy& strategy) {
  std::uint32_t hash = static_cast<std::uint32_t>(dict.GetCount()) * kGAContainerFactor;
  const GAHashingStrategy::Level level(strategy);
  if (level.IsTooDeep()) return hash;
  GADictIterator entries(dict);
  GInternedName key;
  // A sum doesn't depend on the order of the entries; the XOR ties each value to its key.
  for (GAObject value; entries.Next(key, value);) hash += key.Hash() ^ strategy.Hash(value);
  return hash;
}

void GAPushArray(const GAArray& array, GATraversalStack& stack) {
  // Records are pushed in reverse for a stack read from its end: [a b] goes in as end, b, a, begin
  // and comes out as begin, a, b, end. Hence the backward iterator.
  stack.Append({kGAEndArray, 0, {}, array, GAObjRef::None()});
  GAArrayIterator members(array, true);
  for (GAObject member; members.Next(member);) {
    stack.Append({kGAArrayElement, members.GetIndex(), {}, member, GAObjRef::None()});
  }
  stack.Append({kGABeginArray, 0, {}, array, GAObjRef::None()});
}

void GAPushDict(const GADict& dict, GATraversalStack& stack) {
  stack.Append({kGAEndDict, 0, {}, dict, GAObjRef::None()});
  GADictIterator entries(dict);
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) stack.Append({kGADictEntry, 0, key, value, GAObjRef::None()});
  stack.Append({kGABeginDict, 0, {}, dict, GAObjRef::None()});
}
