#include "pdf-core/graph/GAClone.h"
#include "pdf-core/graph/GACloneReplace.h"
#include "pdf-core/graph/GAEquivalence.h"
#include "pdf-core/graph/GAHashing.h"
#include "pdf-core/graph/GAProcessing.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "tests/pdf-core/TestDoc.h"

namespace {

class Graph : public DocTest {
 protected:
  GADoc doc_ = GAGetDefaultDoc();

  // Indirect dictionaries, each with the next under "Next".
  GADict MakeChain(int length, double last) const {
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
  EXPECT_TRUE(both2.GetAt(0) == both2.GetAt(1));
  EXPECT_FALSE(both2.GetAt(0) == b);
  EXPECT_TRUE(both2.GetDictAt(0).Get("Back"_name) == a2);

  GACloneKeepStrategy keep;
  keep.AddCopyKey("Back"_name);
  GAObject shared = b;
  shared.ReplaceWithCopy(keep, doc_);
  EXPECT_FALSE(GADict::FromObject(shared).Get("Back"_name) == a);
  EXPECT_TRUE(GADict::FromObject(shared).GetDict("Back"_name).GetArray("Both"_name).GetAt(0) == b);
}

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
  GAReplacementMap none{{GADict(doc_, kGAIndirect), GADict(doc_, kGAIndirect)}};
  EXPECT_TRUE(GAApplyReplacements(chain, none) == chain);
}

TEST_F(Graph, EqualityIsOfContent) {
  const auto same = [&](const GAObject& a, const GAObject& b) { return a.IsEquivalent(b); };
  EXPECT_TRUE(same(GANumber(doc_, 1), GANumber(doc_, 1.00001)));
  EXPECT_FALSE(same(GANumber(doc_, 1), GANumber(doc_, 1.0001)));
  const GAString hex(doc_, GBuffer("ab"));
  hex.SetHex(true);
  EXPECT_TRUE(same(hex, GAString(doc_, GBuffer("ab"))));
  EXPECT_FALSE(same(GAName(doc_, "ab"_name), GAString(doc_, GBuffer("ab"))));
  const GADict a(doc_, kGAIndirect), b(doc_, kGAIndirect);
  a.Put("Self"_name, a);
  b.Put("Self"_name, b);
  EXPECT_TRUE(same(a, b));
  b.Put("More"_name, GANumber(doc_, 1));
  EXPECT_FALSE(same(a, b));
  const GAStream plain(doc_, GADict(doc_), GBuffer("data"), {}), other(doc_, GADict(doc_), GBuffer("date"), {});
  EXPECT_TRUE(same(plain, GAStream(doc_, GADict(doc_), GBuffer("data"), {})));
  EXPECT_FALSE(same(plain, other));
}

TEST_F(Graph, WalksInTheGivenOrderAndOnce) {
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
  EXPECT_EQ(log.text, "64 B 32 0: 64 > 3: 2 ] > ");

  log.text.clear();
  GAPartialProcessingStrategy partial;
  partial.Select("B"_name);
  dict.Traverse(log, partial);
  EXPECT_EQ(log.text, "64 > ");
}

TEST_F(Graph, ReplacementsReachDeepWithoutTouchingTheRest) {
  const GADict old(doc_, kGAIndirect), fresh(doc_, kGAIndirect), far(doc_, kGAIndirect), near(doc_, kGAIndirect),
      top(doc_, kGAIndirect);
  far.Put("Use"_name, old);
  near.Put("Plain"_name, top);  // a ring
  top.Put("Far"_name, far);
  top.Put("Near"_name, near);
  GAReplacementMap map{{old, fresh}};
  const GADict result = GADict::FromObject(GAApplyReplacements(top, map));
  EXPECT_FALSE(result == top);
  EXPECT_TRUE(result.GetDict("Far"_name).Get("Use"_name) == fresh);
  EXPECT_TRUE(result.Get("Near"_name) == near);
  EXPECT_TRUE(far.Get("Use"_name) == old);
}

TEST_F(Graph, HashesLookAsDeepAsTheyMay) {
  const GAArray array(doc_);
  array.Append(GABool(doc_, true));
  GACachingHashingStrategy shallow(0), deep(1);
  EXPECT_EQ(shallow.Hash(array), 1234598863u);
  EXPECT_EQ(deep.Hash(array), 1234598863u + 1685418991u);
  EXPECT_EQ(deep.Hash(GANumber(doc_, -0.0)), 0u);
}

}  // namespace
