/*
 * Exercises the algorithms that walk graphs of PDF objects: copying, comparing, hashing, visiting
 * and replacing. The tests build small graphs of direct and indirect objects and pass a strategy
 * or visitor that decides what is copied, shared or skipped. In the checks, == on objects asks
 * whether two handles mean the same object, while IsEquivalent compares content. Several graphs
 * contain rings, shared members or very long chains, so the algorithms must remember where they
 * have been and must not recurse once per link.
 */
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/graph/GACloneReplace.h"
#include "pdf-core/graph/GAEquivalence.h"
#include "pdf-core/graph/GAHashing.h"
#include "pdf-core/graph/GAProcessing.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "tests/pdf-core/TestDoc.h"

namespace {

class Graph : public DocTest {
 protected:
  GADoc doc_ = GAGetDefaultDoc();

  // Indirect dictionaries, each with the next under "Next".
  GADict MakeChain(int length, double last) const {
    // Built from the tail, so the result is the head and N sits in the last link. Two chains with
    // different values for N differ only at the far end, which forces a comparison to walk their
    // whole length.
    GADict next(doc_, kGAIndirect);
    next.Put("N"_name, GANumber(doc_, last));
    for (int i = 1; i < length; ++i) {
      const GADict dict(doc_, kGAIndirect);
      dict.Put("Next"_name, next);
      next = dict;
    }
    return next;
  }
};

TEST_F(Graph, CopiesKeepSharingAndRings) {
  // The graph is a ring with a shared member: a holds an array with b in it twice, and b points
  // back to a.
  const GADict a(doc_, kGAIndirect), b(doc_, kGAIndirect);
  const GAArray both(doc_);
  both.Append(b);
  both.Append(b);
  a.Put("Both"_name, both);
  b.Put("Back"_name, a);
  GADeepCloneStrategy strategy;
  GAObject copy = a;
  copy.ReplaceWithCopy(strategy, doc_);
  const GADict a2 = GADict::FromObject(copy);
  const GAArray both2 = a2.GetArray("Both"_name);
  EXPECT_FALSE(a2 == a);
  // b must be copied once and used twice, and the way back from that copy must lead to the new a,
  // not to the old one.
  EXPECT_TRUE(both2.GetAt(0) == both2.GetAt(1));
  EXPECT_FALSE(both2.GetAt(0) == b);
  EXPECT_TRUE(both2.GetDictAt(0).Get("Back"_name) == a2);

  // This strategy copies an indirect object only under the keys it is given and shares the others.
  // So the copy of b gets a new a under Back, but the array in that new a still holds the original
  // b.
  GACloneKeepStrategy keep;
  keep.AddCopyKey("Back"_name);
  GAObject shared = b;
  shared.ReplaceWithCopy(keep, doc_);
  EXPECT_FALSE(GADict::FromObject(shared).Get("Back"_name) == a);
  EXPECT_TRUE(GADict::FromObject(shared).GetDict("Back"_name).GetArray("Both"_name).GetAt(0) == b);
}

// A copied image or form stays on its layer, which is one object of the document.
TEST_F(Graph, TheCopyOfAStreamSharesWhatTheStrategyShares) {
  // layer and matrix are indirect and could be shared; direct belongs to its parent and can't be.
  const GADict layer(doc_, kGAIndirect), matrix(doc_, kGAIndirect), dict(doc_), direct(doc_);
  dict.Put("OC"_name, layer);
  dict.Put("Matrix"_name, matrix);
  direct.Put("OC"_name, layer);
  dict.Put("Direct"_name, direct);
  const GAStream stream(doc_, dict, GBuffer("data"), {});
  GACloneKeepStrategy keep;
  keep.AddCopyKey("Matrix"_name);
  GAObject object = stream;
  object.ReplaceWithCopy(keep, doc_);
  const GADict copy = GAStream::FromObject(object).GetDict();
  EXPECT_FALSE(object == stream);
  EXPECT_TRUE(copy.Get("OC"_name) == layer);
  EXPECT_TRUE(copy.GetDict("Direct"_name).Get("OC"_name) == layer);
  // A direct dictionary is copied whatever its key, yet the layer inside it stays shared. Only
  // Matrix, which was named as a copy key, gets a new indirect object.
  EXPECT_FALSE(copy.GetDict("Direct"_name) == direct);
  EXPECT_FALSE(copy.Get("Matrix"_name) == matrix);
  EXPECT_EQ(copy.GetNumber("Length"_name).GetInteger(), 4);
}

// With one nested call per link, 30000 links could overflow the stack in the copy, the comparison,
// the walk or the replacement.
TEST_F(Graph, ChainsOfAnyLengthTakeNoStack) {
  constexpr int kLength = 30000;
  const GADict chain = MakeChain(kLength, 1);
  GADeepCloneStrategy strategy;
  GAObject copy = chain;
  copy.ReplaceWithCopy(strategy, doc_);
  EXPECT_TRUE(chain.IsEquivalent(copy));
  EXPECT_FALSE(chain.IsEquivalent(MakeChain(kLength, 2)));
  struct Counter final : GAVisitor {
    void VisitDict(const GADict&) override { ++count; }
    int count = 0;
  } counter;
  GAVTraverseDeep(counter, chain);
  EXPECT_EQ(counter.count, kLength);
  // Neither object of this pair occurs in the chain, so nothing changes and the original chain
  // itself must come back, not an equal copy.
  GAReplacementMap none{{GADict(doc_, kGAIndirect), GADict(doc_, kGAIndirect)}};
  EXPECT_TRUE(GAApplyReplacements(chain, none) == chain);
}

TEST_F(Graph, EqualityIsOfContent) {
  const auto same = [&](const GAObject& a, const GAObject& b) { return a.IsEquivalent(b); };
  // Numbers are equal within a small tolerance that lies between 0.00001 and 0.0001.
  EXPECT_TRUE(same(GANumber(doc_, 1), GANumber(doc_, 1.00001)));
  EXPECT_FALSE(same(GANumber(doc_, 1), GANumber(doc_, 1.0001)));
  const GAString hex(doc_, GBuffer("ab"));
  // Hex is only a way to write the string down and doesn't count as content.
  hex.SetHex(true);
  EXPECT_TRUE(same(hex, GAString(doc_, GBuffer("ab"))));
  EXPECT_FALSE(same(GAName(doc_, "ab"_name), GAString(doc_, GBuffer("ab"))));
  // Comparing a with b leads through Self to the same pair again. A pair that is already being
  // compared has to count as equal, or the comparison would never end; a real difference, such as
  // the additional key below, must still be found.
  const GADict a(doc_, kGAIndirect), b(doc_, kGAIndirect);
  a.Put("Self"_name, a);
  b.Put("Self"_name, b);
  EXPECT_TRUE(same(a, b));
  b.Put("More"_name, GANumber(doc_, 1));
  EXPECT_FALSE(same(a, b));
  // The two data strings have the same length, so only a look at the bytes can tell them apart.
  const GAStream plain(doc_, GADict(doc_), GBuffer("data"), {}), other(doc_, GADict(doc_), GBuffer("date"), {});
  EXPECT_TRUE(same(plain, GAStream(doc_, GADict(doc_), GBuffer("data"), {})));
  EXPECT_FALSE(same(plain, other));
}

TEST_F(Graph, WalksInTheGivenOrderAndOnce) {
  // Writes each event down as text, with types as numbers: 64 is a dictionary, 32 an array and 2 a
  // boolean.
  struct Log final : GAVisitor {
    void VisitObject(const GAObject& object) override { text += std::to_string(object.GetType()) + " "; }
    void VisitDictKey(const GInternedName& key) override { text += key.GetText().ToStdString() + " "; }
    void VisitArrayIndex(std::int32_t index) override { text += std::to_string(index) + ": "; }
    void EndDict(const GADict&) override { text += "> "; }
    void EndArray(const GAArray&) override { text += "] "; }
    std::string text;
  } log;
  const GADict dict(doc_, kGAIndirect), shared(doc_, kGAIndirect);
  const GAArray array(doc_);
  array.Append(shared);
  array.Append(shared);
  array.Append(dict);
  array.Append(GABool(doc_, true));
  dict.Put("B"_name, array);
  GADeepProcessingStrategy strategy;
  dict.Traverse(log, strategy);
  // Index 1 holds the shared dictionary again and index 2 the dictionary the walk began with. Both
  // have been visited, so not even their indexes are reported, and the walk goes from 0 straight
  // to 3.
  EXPECT_EQ(log.text, "64 B 32 0: 64 > 3: 2 ] > ");

  log.text.clear();
  GAPartialProcessingStrategy partial;
  // The selected key is left out of the walk: neither B nor the array under it is reported.
  partial.Select("B"_name);
  dict.Traverse(log, partial);
  EXPECT_EQ(log.text, "64 > ");
}

TEST_F(Graph, ReplacementsReachDeepWithoutTouchingTheRest) {
  // old is used by far, which hangs under top; near only leads back to top.
  const GADict old(doc_, kGAIndirect), fresh(doc_, kGAIndirect), far(doc_, kGAIndirect), near(doc_, kGAIndirect),
      top(doc_, kGAIndirect);
  far.Put("Use"_name, old);
  near.Put("Plain"_name, top);  // a ring
  top.Put("Far"_name, far);
  top.Put("Near"_name, near);
  GAReplacementMap map{{old, fresh}};
  const GADict result = GADict::FromObject(GAApplyReplacements(top, map));
  // Objects on the way from the root to old are rebuilt, here top and far. near stays the very
  // same object although its ring passes through top, and the original far still uses old.
  EXPECT_FALSE(result == top);
  EXPECT_TRUE(result.GetDict("Far"_name).Get("Use"_name) == fresh);
  EXPECT_TRUE(result.Get("Near"_name) == near);
  EXPECT_TRUE(far.Get("Use"_name) == old);
}

TEST_F(Graph, HashesLookAsDeepAsTheyMay) {
  const GAArray array(doc_);
  array.Append(GABool(doc_, true));
  // The argument is the depth. At 0 the array's content adds nothing to the hash; at 1 the hash of
  // the boolean is added to it.
  GACachingHashingStrategy shallow(0), deep(1);
  EXPECT_EQ(shallow.Hash(array), 1234598863u);
  EXPECT_EQ(deep.Hash(array), 1234598863u + 1685418991u);
  // Negative zero equals zero, so its sign bit must not reach the hash.
  EXPECT_EQ(deep.Hash(GANumber(doc_, -0.0)), 0u);
}

TEST_F(Graph, NestsInsideChainsTakeNoStack) {
  GADict next(doc_, kGAIndirect);
  // Joins both kinds of depth: 120 indirect links with 200 nested direct arrays each make 24000
  // levels. Handling only the links without recursion would not be enough.
  for (int link = 0; link < 120; ++link) {
    GAObject inner = next;
    for (int level = 0; level < 200; ++level) {
      const GAArray array(doc_);
      array.Append(inner);
      inner = array;
    }
    next = GADict(doc_, kGAIndirect);
    next.Put("Next"_name, inner);
  }
  GADeepCloneStrategy strategy;
  GAObject copy = next;
  copy.ReplaceWithCopy(strategy, doc_);
  EXPECT_TRUE(next.IsEquivalent(copy));
  // Turning the copy into an inline object must end with an error code and not with a stack
  // overflow.
  EXPECT_EQ(GetThrownCode([&] { copy.ConvertStorage(kGAInline, doc_); }), 1000000);
}

TEST_F(Graph, WhatAStrategyLeavesOutIsNullOrMissing) {
  struct NoNames final : GADeepCloneStrategy {
    // Leaves out names and copies everything else.
    std::int32_t GetObjectAction(const GAObject& element) override { return element.Is(kGAName) ? 2 : kGACopy; }
  };
  for (const std::int32_t kind : {kGADirect, kGAInline}) {
    const GAArray array(doc_, kind);
    array.Append(GAName(doc_, "A"_name, kind));
    array.Append(GANumber(doc_, 1, kind));
    array.Append(GAName(doc_, "B"_name, kind));
    NoNames strategy;
    GAArray copy = array;
    copy.ReplaceWithCopy(strategy, doc_);
    EXPECT_EQ(copy.GetKind(), kind);
    // A gap in front becomes null, so that the number keeps index 1, while one at the end is
    // dropped: [/A 1 /B] turns into [null 1].
    EXPECT_EQ(copy.GetCount(), 2);
    EXPECT_TRUE(copy.GetAt(0).IsNull());
  }
}

TEST_F(Graph, CopiesIntoDocumentsTakeTheWantedForm) {
  const GADoc target = MakeDoc();
  const GADict shared(doc_, kGAIndirect), dict(doc_);
  shared.Put("N"_name, GANumber(doc_, 7));
  dict.Put("Shared"_name, shared);
  // Takes the object by value, so the caller's handle keeps its object. The last argument is the
  // expected answer of CopyIntoDoc, which tells whether the object had to change.
  const auto copy = [](GAObject object, const GADoc& doc, bool wantInline, bool changes) {
    EXPECT_EQ(object.CopyIntoDoc(doc, wantInline), changes);
    return object;
  };
  EXPECT_TRUE(copy(GANull(), target, true, false).IsNull());
  // An indirect object that is already in the wanted document is kept. The direct dictionary in
  // the next line is copied, but within its own document it goes on sharing its indirect member.
  EXPECT_TRUE(copy(shared, doc_, false, false) == shared);
  EXPECT_TRUE(GADict::FromObject(copy(dict, doc_, false, true)).Get("Shared"_name) == shared);
  EXPECT_TRUE(GADict::FromObject(copy(dict, target, false, true)).Get("Shared"_name).GetDoc() == target);
  // An inline copy takes its indirect members along as inline values, so it no longer knows that
  // Shared was indirect. That is why the copy back into a document makes it direct.
  const GADict free = GADict::FromObject(copy(dict, target, true, true));
  EXPECT_TRUE(free.IsInline() && free.Get("Shared"_name).IsInline() && free.IsEquivalent(dict));
  EXPECT_EQ(GADict::FromObject(copy(free, target, false, true)).Get("Shared"_name).GetKind(), kGADirect);
  // With a second key on the same indirect object the inline copy is refused, where one key was
  // accepted above.
  dict.Put("Again"_name, shared);
  EXPECT_EQ(GetThrownCode([&] { GAObject(dict).CopyIntoDoc(target, true); }), 1000000);

  const GADict there(target, kGAIndirect);
  there.Put("N"_name, GANumber(target, 8));
  // With N at 8 the object matches the one that waits in the target; the copies made above had 7.
  // Copying with reuse must find that match and return it, not add another object.
  shared.Put("N"_name, GANumber(doc_, 8));
  GADeepCloneStrategy strategy;
  GAObject reused = shared;
  reused.CopyToDocReusing(strategy, target);
  EXPECT_TRUE(reused == there);
  target.Close();
}

TEST_F(Graph, AComparisonTellsWhereItFailed) {
  struct Tracer final : GADefaultEquivStrategy {
    bool ShouldCompareElement(const GAObject&) override { return true; }
    // Entries are compared even when the counts differ. Otherwise the Date on one page would
    // already fail by number, and a missing Title would be reported at the dictionary and not at
    // the key.
    bool ComparesEntryCountsFirst() const override { return false; }
    bool ShouldCompareEntry(const GInternedName& key, const GAObject&) override { return key != "Date"_name; }
    void PushKey(const GInternedName& key) override { path.push_back("/" + key.GetText().ToStdString()); }
    void PushIndex(std::int32_t index) override { path.push_back("[" + std::to_string(index) + "]"); }
    // The pops run only on the way out of parts that were equal. After a failure the steps must
    // still be on the path, because compare reads it once the comparison is over.
    void PopKey() override { path.pop_back(); }
    void PopIndex() override { path.pop_back(); }
    GBuffer GetPathText() const override {
      GBuffer text;
      for (const std::string& step : path) text.AppendView(step);
      return text;
    }
    std::vector<std::string> path;
  };
  const GADoc a = MakeDoc(), b = MakeDoc();
  // The documents may have been created at different moments, so the date is copied to make them
  // equal at the start.
  b.GetInfo().Put("CreationDate"_name, GAString(b, a.GetInfo().GetString("CreationDate"_name).GetBytes()));
  GAObject lastA, lastB;
  const auto compare = [&] {
    Tracer tracer;
    const bool isEqual = a.IsEquivalent(b, tracer);
    tracer.GetLastPair(lastA, lastB);
    return (isEqual ? "equal" : "") + tracer.GetPathText().ToStdString();
  };
  GetPage(a).Put("Date"_name, GANumber(a, 1));
  // Date is on one page only and the tracer ignores it; the default comparison in the next line
  // has to see it.
  EXPECT_EQ(compare(), "equal");
  EXPECT_FALSE(a.IsEquivalent(b));
  GetPage(b).GetArray("MediaBox"_name).SetAt(2, GAArray(b));
  EXPECT_EQ(compare(), "/Root/Pages/Kids[0]/MediaBox[2]");
  // Types are separate bits, so the combination checks both objects without fixing which handle
  // receives which.
  EXPECT_EQ(lastA.GetType() | lastB.GetType(), kGANumber | kGAArray);
  // The Title is missing first in one document and then in the other, and both must be reported.
  // The MediaBox still differs, so this also relies on Info being compared before Root.
  for (const GADoc& doc : {a, b}) {
    doc.GetInfo().Put("Title"_name, GAString(doc, GBuffer("x")));
    EXPECT_EQ(compare(), "/Info/Title");
    doc.GetInfo().Remove("Title"_name);
  }
  a.Close();
  b.Close();
}

TEST_F(Graph, StrictnessRingsAndStreamsInComparisons) {
  GADeepEquivalenceStrategy strict;
  strict.SetStrict(true);
  // Only a strict comparison cares whether an object is direct or indirect.
  EXPECT_FALSE(GADict(doc_).IsEquivalent(GADict(doc_, kGAIndirect), strict));
  EXPECT_TRUE(GADict(doc_).IsEquivalent(GADict(doc_, kGAIndirect)));

  // Two rings that are never both at their indirect object, entered from outside.
  const GADict ring(doc_, kGAIndirect), inner(doc_), a(doc_), b(doc_), between(doc_);
  // Following K from a and b gives the pairs ring and between, inner and ring, ring and inner, and
  // then inner and ring again. One side of each pair is direct, so a memory limited to pairs of
  // indirect objects would never notice the loop.
  ring.Put("K"_name, inner);
  inner.Put("K"_name, ring);
  a.Put("K"_name, ring);
  b.Put("K"_name, between);
  between.Put("K"_name, ring);
  EXPECT_TRUE(a.IsEquivalent(b));
  EXPECT_TRUE(b.IsEquivalent(a));

  // The last argument says that the data is already encoded by the filter.
  const auto encoded = [&](const char* data, const GAFilter& filter) {
    return GAStream(doc_, GADict(doc_), GBuffer(data), {filter}, true);
  };
  const GAFilter hex = GAASCIIHexFilterImp::Create(), unknown = GAFlateFilterImp::Create(16);
  // Both texts decode to the single byte 4A, so streams are equal by their decoded data, not by
  // how it was written.
  EXPECT_TRUE(encoded("4a>", hex).IsEquivalent(encoded("4A>", hex)));
  EXPECT_FALSE(encoded("4a>", hex).IsEquivalent(encoded("4b>", hex)));
  // Predictor 16 can't be decoded, so here the stored bytes have to decide.
  EXPECT_TRUE(encoded("a", unknown).IsEquivalent(encoded("a", unknown)));
  EXPECT_FALSE(encoded("a", unknown).IsEquivalent(encoded("b", unknown)));
}

TEST_F(Graph, AWalkStillComesToNewObjectsThatItsVisitorTookOut) {
  struct Emptier final : GAVisitor {
    void VisitArray(const GAArray& array) override {
      // Runs before the walk reaches the elements. The 500 new objects may take over whatever the
      // removed ones leave free, so the walk must hold its own handles to the numbers.
      array.RemoveAll();
      for (int i = 0; i < 500; ++i) GADict(array.GetDoc(), kGAIndirect).GetCount();
    }
    void VisitNumber(const GANumber& number) override { sum += number.GetInteger(); }
    int sum = 0;
  } visitor;
  const GAArray array(doc_);
  // Powers of two, so a wrong sum would show which number was missed; 7 means that each was
  // visited once.
  for (const int value : {1, 2, 4}) array.Append(GANumber(doc_, value, kGAIndirect));
  GAVTraverseDeep(visitor, array);
  EXPECT_EQ(visitor.sum, 7);
}

TEST_F(Graph, ReplacingStrategies) {
  const GADict old(doc_, kGAIndirect), fresh(doc_), user(doc_, kGAIndirect), plain(doc_, kGAIndirect);
  fresh.Put("Fresh"_name, GABool(doc_, true));
  user.Put("Use"_name, old);
  const GAArray top(doc_);
  // old is replaced, user leads to old, and plain has nothing to do with it.
  for (const GADict& member : {old, old, user, user, plain}) top.Append(member);
  for (const bool isDeep : {true, false}) {
    GAReplacementMap map{{old, fresh}};
    GADeepCloneReplaceStrategy deep(map);
    GAShallowCloneReplaceStrategy shallow(map);
    GAArray copy = top;
    copy.ReplaceWithCopy(isDeep ? static_cast<GACloneStrategy&>(deep) : shallow, doc_);
    // fresh is direct, so its two places are compared by content. user is indirect, and both of
    // its places must share one copy.
    EXPECT_TRUE(copy.GetAt(0).IsEquivalent(fresh) && copy.GetAt(1).IsEquivalent(fresh));
    EXPECT_TRUE(copy.GetAt(2) == copy.GetAt(3) && copy.GetAt(2) != user);
    EXPECT_TRUE(copy.GetDictAt(2).Get("Use"_name).IsEquivalent(fresh));
    // The deep strategy copies everything it reaches, while the shallow one copies only what leads
    // to a replacement and therefore keeps plain itself.
    EXPECT_EQ(copy.GetAt(4) == plain, !isDeep);
    EXPECT_TRUE(user.Get("Use"_name) == old);
  }
}

TEST_F(Graph, WhatManyMembersShareIsSearchedOnceForReplacements) {
  // Each of 10000 members points to the same chain of 10000 links. Searching it again for every
  // member would take 100 million steps, so the strategy has to remember the answer for what it
  // has searched.
  const GADict chain = MakeChain(10000, 1);
  const GAArray top(doc_);
  for (int i = 0; i < 10000; ++i) {
    const GADict member(doc_);
    member.Put("P"_name, chain);
    top.Append(member);
  }
  GAReplacementMap map;
  GAShallowCloneReplaceStrategy strategy(map);
  GAArray copy = top;
  copy.ReplaceWithCopy(strategy, doc_);
  EXPECT_TRUE(copy.GetDictAt(9999).Get("P"_name) == chain);

  // What is copied afterwards changes all that leads to it.
  GAObject second = chain.Get("Next"_name);
  second.ReplaceWithCopy(strategy, doc_);
  // The strategy had found nothing to replace in the chain. That remembered answer must give way
  // now that the chain's second link has a copy, and the head has to be replaced by one that leads
  // to it.
  ASSERT_EQ(strategy.GetObjectAction(chain), kGAReplace);
  EXPECT_TRUE(GADict::FromObject(strategy.GetObjectReplacement(chain)).Get("Next"_name) == second);
}

TEST_F(Graph, KeysFromBeforeASaveCountForNothingAfterIt) {
  GADoc doc = MakeDoc();
  std::vector<GAObjectKey> keys;
  // These keys belong to objects that exist before the save and are held across it.
  for (int i = 0; i < 20; ++i) keys.emplace_back(GADict(doc, kGAIndirect));
  doc.Save(GADocSaveParams(0, folder_ / "a.pdf"));
  const GAArray kept(doc);
  doc.GetRoot().Put("Kept"_name, kept);
  // Each number equals its index, so an object that has been swapped for another one shows up
  // below.
  for (int i = 0; i < 10; ++i) kept.Append(GANumber(doc, i, kGAIndirect));
  // Dropping the old keys must not release objects made after the save. If it did, the 500
  // dictionaries in the next line could take the places of the kept numbers.
  keys.clear();
  for (int i = 0; i < 500; ++i) GADict(doc, kGAIndirect).GetCount();
  for (int i = 0; i < 10; ++i) EXPECT_EQ(kept.GetNumberAt(i).GetInteger(), i);
  const GAObjectKey last(kept.GetAt(0));
  doc.Close();
  // A key may outlive its document: copying, comparing and destroying it must still work after
  // Close.
  EXPECT_TRUE(GAObjectKey(last) == last);
}

}  // namespace
