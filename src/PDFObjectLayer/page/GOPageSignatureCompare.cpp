// Two signatures of one page may differ in how clips and marked content were recorded. Painted objects and contents,
// the anchors, must be the same; what lies in the gaps between them is compared by its meaning.

#include <algorithm>
#include <optional>

#include "PDFObjectLayer/page/GOPageSignature.h"

namespace {

// By the versions of the two signatures.
enum class SignatureRules { kSecondIsOld, kFirstIsOld, kBothCurrent };
// Which items of marked content open and close nodes of a run.
enum class RunMarks { kNone, kOldGroups, kGroupsAndSequences };

constexpr std::int32_t kNoPosition = GOPageSignature::kNone;

// A tree of clips: groups, clip paths with their sub-paths, clip texts.
struct RunNode {
  // A root starts as a clipping group, so clips side by side have a common parent and a single one
  // takes the root's place in Normalize.
  GOSignatureCode code = GOSignatureCode::kBeginClippingGroup;
  std::int32_t position = kNoPosition;
  std::vector<RunNode> children;

  RunNode& Add(GOSignatureCode childCode, std::int32_t childPosition) {
    return children.emplace_back(RunNode{childCode, childPosition, {}});
  }
  // Drops empty groups and dissolves those of one member; false when nothing is left.
  bool Normalize() {
    // Children go first, so a group whose members all vanish goes as well. A clipping group that
    // holds an empty group and a group with one clip path ends up as that clip path.
    std::vector<RunNode> kept;
    for (RunNode& child : children) {
      if (child.Normalize()) kept.push_back(std::move(child));
    }
    children.clear();
    const bool clipping =
        code == GOSignatureCode::kBeginClippingGroup || code == GOSignatureCode::kBeginTextClippingGroup;
    // An old marked group stays even around a single member. The member can be moved over its own
    // parent because `kept` owns it by now.
    if (clipping && kept.size() == 1) {
      *this = std::move(kept.front());
      return true;
    }
    children = std::move(kept);
    return !children.empty() || !(clipping || code == GOSignatureCode::kBeginOldMarkedGroup);
  }
  // Compares codes and numbers of children all the way down. Positions and glyph counts play no
  // part, so clip texts of different length have the same shape.
  bool HasShapeOf(const RunNode& other) const {
    return code == other.code &&
           std::equal(children.begin(), children.end(), other.children.begin(), other.children.end(),
                      [](const RunNode& a, const RunNode& b) { return a.HasShapeOf(b); });
  }
};

// Signatures come from files, and their references may form rings or double a tree at every step.
struct RunTooLarge {};

// Reads the items that describe one clipping.
class RunReader {
 public:
  RunReader(const GOPageSignature& signature, RunMarks referencedMarks)
      : signature_(signature),
        referencedMarks_(referencedMarks),
        itemsLeft_(kReadsPerItem * (signature.GetCount() + 1)) {}

  // The number of items that belong to the run.
  std::int32_t Read(std::int32_t start, RunMarks marks) {
    using enum GOSignatureCode;
    if (start < 0 || start >= signature_.GetCount()) return 0;
    const GOPageSignature::Item& first = signature_.GetItem(start);
    const bool single = first.code == kClipText || first.code == kEarlierClipping;
    if (first.code == kClipPath || first.code == kNoClipping) return 1;
    if (!single && first.code != kClipSubPath && !GetOpenedNode(first.code, marks)) return 0;

    RunNode top;
    // The pointers stay good because only the innermost open node gets new children, and none of
    // its earlier children is still open.
    std::vector<RunNode*> open{&top};
    std::vector<std::int32_t> references;
    bool inSubPaths = false;
    std::int32_t at = start;
    do {
      if (--itemsLeft_ < 0 || open.size() > kDeepest) throw RunTooLarge();
      const GOPageSignature::Item& item = signature_.GetItem(at);
      if (const std::optional<GOSignatureCode> opened = GetOpenedNode(item.code, marks)) {
        open.push_back(&open.back()->Add(*opened, at));
      } else if (ClosesNode(item.code, marks)) {
        open.pop_back();
      } else if (item.code == kClipSubPath) {
        // Sub-paths come before their clip path, so the first one opens its node for it. With
        // sub-paths at 5 and 6 and the clip path at 7, the node opens at 5, then gets position 7
        // and is closed, and Read returns 3.
        if (!inSubPaths) open.push_back(&open.back()->Add(kClipPath, at));
        open.back()->Add(kClipSubPath, at);
      } else if (item.code == kClipPath && item.value > 0) {
        open.back()->position = at;
        open.pop_back();
      } else if (item.code == kClipText && item.value > 0) {
        open.back()->Add(kClipText, at);
      } else if (item.code == kEarlierClipping && item.value < at) {
        references.push_back(item.value);
      }
      inSubPaths = item.code == kClipSubPath;
    } while (++at < signature_.GetCount() && open.size() > 1);

    for (RunNode& node : top.children) root_.children.push_back(std::move(node));
    if (++depth_ > kDeepest) throw RunTooLarge();
    // Clips referred to are read after the run and join the root behind its own, wherever in the
    // run the reference stood.
    for (const std::int32_t position : references) Read(position, referencedMarks_);
    --depth_;
    return at - start;
  }
  RunNode& GetTree() { return root_; }

 private:
  // The allowance is for all calls of one reader together: with 10 items in the signature it may
  // take 8 * 11 = 88.
  static constexpr std::int64_t kReadsPerItem = 8;
  // Bounds the nesting of groups and the chain of references alike, so a ring ends in RunTooLarge
  // instead of exhausting the stack.
  static constexpr std::size_t kDeepest = 100;

  static std::optional<GOSignatureCode> GetOpenedNode(GOSignatureCode code, RunMarks marks) {
    using enum GOSignatureCode;
    if (code == kBeginClippingGroup || code == kBeginTextClippingGroup) return code;
    if (code == kBeginOldMarkedGroup && marks != RunMarks::kNone) return code;
    // Sequences take the code of old groups, so that a tree from a current signature can have the
    // shape of one from version 0.
    if (code == kBeginSequence && marks == RunMarks::kGroupsAndSequences) return kBeginOldMarkedGroup;
    return std::nullopt;
  }
  static bool ClosesNode(GOSignatureCode code, RunMarks marks) {
    using enum GOSignatureCode;
    return code == kEndClippingGroup || code == kEndTextClippingGroup ||
           (code == kEndOldMarkedGroup && marks != RunMarks::kNone) ||
           (code == kEndSequence && marks == RunMarks::kGroupsAndSequences);
  }

  const GOPageSignature& signature_;
  RunMarks referencedMarks_;
  std::int64_t itemsLeft_;
  std::size_t depth_ = 0;
  RunNode root_;
};

// Works in two passes that must keep their order: MatchAnchors pairs the anchors and notes the
// gaps, then MatchGaps walks through these with `atA_` and `atB_`. The second signature leads the
// walk; what it leaves unmatched in the first is judged at the end.
class SignatureComparison {
 public:
  using enum GOSignatureCode;

  SignatureComparison(const GOPageSignature& a, const GOPageSignature& b)
      : a_(a),
        b_(b),
        rules_(b.GetVersion() == 0   ? SignatureRules::kSecondIsOld
               : a.GetVersion() == 0 ? SignatureRules::kFirstIsOld
                                     : SignatureRules::kBothCurrent),
        marks_(rules_ == SignatureRules::kSecondIsOld  ? RunMarks::kOldGroups
               : rules_ == SignatureRules::kFirstIsOld ? RunMarks::kGroupsAndSequences
                                                       : RunMarks::kNone),
        matched_(static_cast<std::size_t>(a.GetCount())),
        partners_(static_cast<std::size_t>(b.GetCount()), kNoPosition) {}

  bool MatchAnchors() {
    std::int32_t nextA = 0, gapStart = kNoPosition;
    for (std::int32_t at = 0; at < b_.GetCount(); ++at) {
      const GOSignatureCode code = b_.GetItem(at).code;
      const bool foreign = code > kInlinePS;
      if (rules_ == SignatureRules::kBothCurrent &&
          (foreign || code == kBeginOldMarkedGroup || code == kEndOldMarkedGroup)) {
        return false;
      }
      if (foreign) continue;
      if (!IsAnchor(code)) {
        if (gapStart == kNoPosition) gapStart = at;
        continue;
      }
      // Items of the first signature that this search passes over stay unmatched for now.
      // MatchGaps fails on an anchor among them unless a run takes it in.
      const std::int32_t found = a_.FindItem(b_.GetItem(at), nextA);
      if (found == kNoPosition) return false;
      Pair(found, at);
      // The ends are exclusive. With anchors at 0 and 3 in the second signature and at 0 and 1 in
      // the first, the gap is {1, 1, 1, 3}: empty in the first, two items in the second.
      if (gapStart != kNoPosition) gaps_.push_back({nextA, found, gapStart, at});
      gapStart = kNoPosition;
      nextA = found + 1;
    }
    return true;
  }

  bool MatchGaps() {
    for (const Gap& gap : gaps_) {
      gap_ = gap;
      // A run that held an anchor has read into this gap already.
      atA_ = atB_ > gap.firstB ? std::max(atA_, gap.firstA) : gap.firstA;
      // Raised only now, since the line above needs the old value to tell whether a run has
      // reached into this gap.
      atB_ = std::max(atB_, gap.firstB);
      while (atB_ < gap.endB) {
        if (!MatchItem()) return false;
      }
    }
    // Leftovers of the first signature are excused if they are kNoClipping, a reference to an
    // earlier clip, or four items that reopen a sequence. When those four stand at 10 to 13, the
    // loop goes on at 14.
    for (std::int32_t at = 0; at < a_.GetCount(); ++at) {
      if (matched_[static_cast<std::size_t>(at)] || IsA(at, kNoClipping) || IsA(at, kEarlierClipping)) continue;
      if (!ReopensSequence(at)) return false;
      at += kReopeningLength - 1;
    }
    return true;
  }

  // Sorted by the position in the first signature, which may occur more than once: BridgeSequence
  // pairs one old group with up to three items.
  GOPageSignature::Correspondence GetPairs() const {
    GOPageSignature::Correspondence pairs;
    for (std::size_t at = 0; at < partners_.size(); ++at) {
      if (partners_[at] != kNoPosition) pairs.emplace_back(partners_[at], static_cast<std::int32_t>(at));
    }
    std::sort(pairs.begin(), pairs.end());
    return pairs;
  }

 private:
  static constexpr std::int32_t kReopeningLength = 4;
  struct Gap {
    std::int32_t firstA, endA, firstB, endB;
  };

  // The ranges rely on the order of the codes: one that is put between these bounds becomes an
  // anchor.
  static bool IsAnchor(GOSignatureCode code) {
    return (code >= kXObject && code <= kEmptySequence && code != kClipSubPath) ||
           (code >= kMarkLevelUp && code <= kUnknownObject) || code == kInlinePS;
  }
  static bool StartsRun(GOSignatureCode code) {
    return code == kBeginClippingGroup || code == kBeginTextClippingGroup || code == kClipPath || code == kClipText ||
           code == kClipSubPath || code == kNoClipping || code == kEarlierClipping;
  }
  static bool Is(const GOPageSignature& signature, std::int32_t at, GOSignatureCode code) {
    return at >= 0 && at < signature.GetCount() && signature.GetItem(at).code == code;
  }
  bool IsA(std::int32_t at, GOSignatureCode code) const { return Is(a_, at, code); }
  bool IsB(std::int32_t at, GOSignatureCode code) const { return Is(b_, at, code); }
  // One sequence ends and the next begins: writing the content anew may have joined them.
  bool ReopensSequence(std::int32_t at) const {
    return rules_ != SignatureRules::kSecondIsOld && IsA(at, kEndSequenceBody) && IsA(at + 1, kEndSequence) &&
           IsA(at + 2, kBeginSequence) && IsA(at + 3, kBeginSequenceBody);
  }

  void Pair(std::int32_t inA, std::int32_t inB) {
    matched_[static_cast<std::size_t>(inA)] = true;
    partners_[static_cast<std::size_t>(inB)] = inA;
  }
  bool Advance(std::int32_t inA, std::int32_t inB) {
    atA_ += inA;
    atB_ += inB;
    return true;
  }
  // Also marks what lies between `atA_` and the start of the run, such as a reopened sequence that
  // MatchRun stepped over. When the first signature has no run here, these skipped items are all
  // that is marked.
  bool AdvanceOverRun(std::int32_t endA, std::int32_t endB) {
    for (; atA_ < std::min(endA, a_.GetCount()); ++atA_) matched_[static_cast<std::size_t>(atA_)] = true;
    atB_ = endB;
    return true;
  }

  // Success has to move `atB_`, or MatchGaps would not end. Failure leaves positions and pairs as
  // they were, which lets several ways be tried in turn.
  bool MatchItem() {
    const GOSignatureCode code = b_.GetItem(atB_).code;
    const bool bridging = rules_ == SignatureRules::kFirstIsOld;
    const bool current = rules_ == SignatureRules::kBothCurrent;
    if (StartsRun(code) || (code == kBeginOldMarkedGroup && rules_ == SignatureRules::kSecondIsOld)) return MatchRun();
    switch (code) {
      case kBeginSequence:
        return MatchEqual() || (!current && ((bridging && BridgeSequence()) || MatchOldGroup()));
      case kEndSequenceBody:
        if (!bridging || !IsA(atA_, kEndOldMarkedGroup)) return MatchEqual();
        Pair(atA_, atB_ + 1);
        return Advance(1, 2);
      case kEndSequence:
      case kBeginSequenceBody:
        return MatchEqual();
      case kEndClippingGroup:
        if (!bridging) break;
        // BridgeSequence may have paired one old group with a sequence, its body and a clipping
        // group, so the group's end serves twice: here the first signature stays where it is, and
        // a kEndSequenceBody that follows moves past it.
        if (!IsA(atA_, kEndOldMarkedGroup)) return MatchEqual();
        Pair(atA_, atB_);
        return Advance(0, 1);
      default:
        break;
    }
    // Both sides step on without a pair. The item of the first signature is not marked, so the
    // last check of MatchGaps still has to excuse it.
    return !current && Advance(1, 1);
  }

  bool MatchEqual() {
    if (atA_ >= a_.GetCount() || a_.GetItem(atA_) != b_.GetItem(atB_)) return false;
    Pair(atA_, atB_);
    return Advance(1, 1);
  }

  bool MatchRun() {
    const bool bridging = rules_ == SignatureRules::kFirstIsOld;
    std::int32_t startA = ReopensSequence(atA_) ? atA_ + kReopeningLength : atA_;
    if (bridging) {
      if (IsB(atB_ - 1, kMarkLevelUp) && IsA(atA_ - 1, kMarkLevelUp) && IsA(atA_, kMarkLevelDown)) ++startA;
      if (IsA(startA, kMarkLevelUp)) ++startA;
    }
    if (MatchRunAt(startA, marks_)) return true;
    if (!bridging) return false;
    while (IsA(startA, kBeginSequence) || IsA(startA, kBeginSequenceBody)) ++startA;
    // The second try for a first signature of version 0: sequences opened before the clip are
    // skipped, and within the run only clipping groups open nodes.
    return MatchRunAt(startA, RunMarks::kNone);
  }

  bool MatchRunAt(std::int32_t startA, RunMarks marks) {
    RunReader runA(a_, marks_), runB(b_, marks_);
    const std::int32_t lengthB = runB.Read(atB_, marks);
    const std::int32_t lengthA = runA.Read(startA, marks);
    // No run in the first signature can mean that the clip has not changed, so the last run up to
    // the end of the gap stands in. Between current signatures this is accepted only if the gap is
    // empty in the first.
    if (lengthA == 0 && (rules_ != SignatureRules::kBothCurrent || gap_.firstA == gap_.endA)) {
      runA.Read(FindClippingInForce(), marks);
    }
    // The results are not needed: a tree with nothing left is a root without children, and two of
    // these have the same shape. So kNoClipping agrees with a group that holds no clips.
    runA.GetTree().Normalize();
    runB.GetTree().Normalize();
    if (!runA.GetTree().HasShapeOf(runB.GetTree())) return false;
    PairTrees(runA.GetTree(), runB.GetTree());
    return AdvanceOverRun(startA + lengthA, atB_ + lengthB);
  }

  // Needs trees of the same shape, as it walks both by the index of one. Groups that Normalize
  // dissolved get no partner, and marking the items of the first signature is left to
  // AdvanceOverRun.
  void PairTrees(const RunNode& inA, const RunNode& inB) {
    if (inA.position != kNoPosition && inB.position != kNoPosition) {
      partners_[static_cast<std::size_t>(inB.position)] = inA.position;
    }
    for (std::size_t i = 0; i < inA.children.size(); ++i) PairTrees(inA.children[i], inB.children[i]);
  }

  // The last run of the first signature before the end of the gap. Gaps come in order, so the search goes on where it
  // stopped.
  std::int32_t FindClippingInForce() {
    while (scanned_ < gap_.endA) {
      const GOSignatureCode code = a_.GetItem(scanned_).code;
      std::int32_t length = 1;
      if (StartsRun(code) || code == kBeginOldMarkedGroup) {
        lastRun_ = scanned_;
        // A run is stepped over as a whole, so that its inner clips are not taken for later runs.
        // The least step of 1 keeps the search moving where Read finds no run.
        if (code != kEarlierClipping) length = std::max(RunReader(a_, marks_).Read(scanned_, marks_), 1);
      }
      scanned_ += length;
    }
    return lastRun_;
  }

  // An opening sequence against the forms in which version 0 recorded it.
  bool BridgeSequence() {
    const bool body = IsB(atB_ + 1, kBeginSequenceBody);
    // One old group can stand for all that opens here. With the group at 4 and a sequence, its
    // body and a clipping group at 7, 8 and 9, the pairs are (4, 7), (4, 8) and (4, 9).
    if (body && IsA(atA_, kBeginOldMarkedGroup)) {
      const std::int32_t count = IsB(atB_ + 2, kBeginClippingGroup) || IsB(atB_ + 2, kBeginTextClippingGroup) ? 3 : 2;
      for (std::int32_t i = 0; i < count; ++i) Pair(atA_, atB_ + i);
      return Advance(1, count);
    }
    if (IsB(atB_ + 2, kBeginClippingGroup) && IsA(atA_, kBeginClippingGroup) && IsA(atA_ + 1, kBeginOldMarkedGroup)) {
      Pair(atA_ + 1, atB_);
      Pair(atA_ + 1, atB_ + 1);
      Pair(atA_, atB_ + 2);
      return Advance(2, 3);
    }
    if (body && atB_ + 2 == gap_.endB && IsA(gap_.firstA, kBeginSequence) && IsA(gap_.firstA + 1, kBeginSequenceBody)) {
      Pair(gap_.firstA, atB_);
      Pair(gap_.firstA + 1, atB_ + 1);
      return Advance(2, 2);
    }
    return false;
  }

  void CollectOldGroups(const RunNode& node, std::vector<std::int32_t>& out) const {
    if (IsA(node.position, kBeginOldMarkedGroup)) out.push_back(node.position);
    for (const RunNode& child : node.children) CollectOldGroups(child, out);
  }

  // Nested sequences without any object against as many empty groups.
  bool MatchOldGroup() {
    RunReader run(a_, marks_);
    const std::int32_t lengthA = run.Read(atA_, marks_);
    std::vector<std::int32_t> groups;
    // Has to come before Normalize, which drops the empty groups that are counted here.
    CollectOldGroups(run.GetTree(), groups);
    if (run.GetTree().Normalize()) return false;
    std::vector<std::int32_t> sequences;
    std::int32_t endB = atB_, depth = 0;
    // Goes on until the first sequence is closed again. Two nested sequences take eight items and
    // need two groups, paired in the order of their opening; an item of any other kind, or the end
    // of the signature, means failure.
    do {
      if (IsB(endB, kBeginSequence)) {
        sequences.push_back(endB);
        ++depth;
      } else if (IsB(endB, kEndSequence)) {
        --depth;
      } else if (!IsB(endB, kBeginSequenceBody) && !IsB(endB, kEndSequenceBody)) {
        return false;
      }
      ++endB;
    } while (depth > 0);
    if (sequences.size() != groups.size()) return false;
    for (std::size_t i = 0; i < groups.size(); ++i) Pair(groups[i], sequences[i]);
    return AdvanceOverRun(atA_ + lengthA, endB);
  }

  const GOPageSignature& a_;
  const GOPageSignature& b_;
  const SignatureRules rules_;
  const RunMarks marks_;
  std::vector<bool> matched_;           // by position in the first
  std::vector<std::int32_t> partners_;  // by position in the second
  std::vector<Gap> gaps_;
  Gap gap_{};
  std::int32_t atA_ = 0;
  std::int32_t atB_ = 0;
  std::int32_t scanned_ = 0;
  std::int32_t lastRun_ = kNoPosition;
};

}  // namespace

// On success `out` holds pairs of positions, the first signature's first. On failure it is empty,
// except that with `keepAnchors` the pairs of the anchors remain if these matched and only the
// gaps differ. A run that is too large counts as a difference.
bool GOPageSignature::Compare(const GOPageSignature& a, const GOPageSignature& b, Correspondence& out,
                              bool keepAnchors) {
  out.clear();
  if (a.HasSameItems(b)) {
    out.reserve(a.items_.size());
    for (std::int32_t at = 0; at < a.GetCount(); ++at) out.emplace_back(at, at);
    return true;
  }
  if (a.items_.empty() || b.items_.empty()) return a.items_.empty() && b.items_.empty();
  SignatureComparison comparison(a, b);
  if (!comparison.MatchAnchors()) return false;
  if (keepAnchors) out = comparison.GetPairs();
  try {
    if (!comparison.MatchGaps()) return false;
  } catch (const RunTooLarge&) {
    return false;
  }
  out = comparison.GetPairs();
  return true;
}
