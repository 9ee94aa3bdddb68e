/*
 * Walks an object graph without recursion and reports what it meets to a visitor. Traverse takes
 * records from the end of a stack: begin, end and leaf records become visitor calls, while member
 * records are fetched, put to the strategy and replaced by the records of the member itself.
 * Report marks objects in the strategy, and FetchMember consults those marks, so the two together
 * end cycles.
 */
#include "pdf-core/graph/GAVisitor.h"

#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "pdf-core/graph/GAProcessing.h"

GAVisitor::~GAVisitor() = default;

namespace {

// The work that a walk has before it. It holds a key of each member that is still to be fetched: a new object that a
// visitor takes out of its container would otherwise be gone, and its number another's, before the walk gets there.
class Agenda {
 public:
  bool IsEmpty() const { return stack_.IsEmpty(); }

  void PushChildren(const GAObject& object) {
    const std::int32_t before = stack_.GetCount();
    object.GetImp()->PushChildren(stack_);
    for (std::int32_t i = before; i < stack_.GetCount(); ++i) {
      // Keys are added in the order of their records, so the last key belongs to the topmost
      // record with an indirect member. Only the three member states take keys off again; a record
      // of another state must therefore not carry such a member.
      if (!stack_[i].member.IsDirect()) keys_.emplace_back(stack_[i].object.GetDoc(), stack_[i].member);
    }
  }

  GATraversalRecord Pop() {
    GATraversalRecord record = std::move(stack_.GetLast());
    stack_.RemoveLast();
    return record;
  }

  // The member that the record just taken stands for, unless the walk was there already.
  bool FetchMember(const GATraversalRecord& record, const GAProcessingStrategy& strategy, GAObject& member) {
    if (record.member.IsDirect()) {
      // For a direct member the record holds the member itself; otherwise its object only supplies
      // the document for the key.
      member = record.object;
      return !strategy.IsProcessed(member);
    }
    const GAObjectKey key = std::move(keys_.back());
    // Removed even if the member is then skipped, or the following records would get the wrong
    // keys.
    keys_.pop_back();
    if (strategy.IsProcessed(key)) return false;
    member = key.GetObject();
    return true;
  }

 private:
  GATraversalStack stack_;
  std::vector<GAObjectKey> keys_;
};

template <class Handle, class Visit>
void Report(const GATraversalRecord& record, GAProcessingStrategy& strategy, Visit&& visit) {
  const Handle object = Handle::FromObject(record.object);
  // Marked before the visitor is called and before the children come up, so a child that leads
  // back here is not entered again.
  strategy.MarkVisited(object);
  visit(object);
}

}  // namespace

void GAObject::Traverse(GAVisitor& visitor, GAProcessingStrategy& strategy) const {
  Agenda agenda;
  // The starting object is entered without asking the strategy.
  agenda.PushChildren(*this);
  GAObject member;
  while (!agenda.IsEmpty()) {
    const GATraversalRecord record = agenda.Pop();
    switch (record.state) {
      case kGABeginDict:
        Report<GADict>(record, strategy, [&](const GADict& object) { visitor.VisitDict(object); });
        break;
      case kGAEndDict:
        visitor.EndDict(GADict::FromObject(record.object));
        break;
      case kGABeginArray:
        Report<GAArray>(record, strategy, [&](const GAArray& object) { visitor.VisitArray(object); });
        break;
      case kGAEndArray:
        visitor.EndArray(GAArray::FromObject(record.object));
        break;
      case kGABeginStream:
        Report<GAStream>(record, strategy, [&](const GAStream& object) { visitor.VisitStream(object); });
        break;
      case kGAEndStream:
        visitor.EndStream(GAStream::FromObject(record.object));
        break;
      case kGABoolLeaf:
        Report<GABool>(record, strategy, [&](const GABool& object) { visitor.VisitBool(object); });
        break;
      case kGANameLeaf:
        Report<GAName>(record, strategy, [&](const GAName& object) { visitor.VisitName(object); });
        break;
      case kGANullLeaf:
        // Nulls are not marked as visited, and the visitor gets a fresh one.
        visitor.VisitNull(GANull());
        break;
      case kGANumberLeaf:
        Report<GANumber>(record, strategy, [&](const GANumber& object) { visitor.VisitNumber(object); });
        break;
      case kGAStringLeaf:
        Report<GAString>(record, strategy, [&](const GAString& object) { visitor.VisitString(object); });
        break;
      case kGAEnter:
        // FetchMember has to come first: it fills member and keeps the keys in step with the
        // stack.
        if (agenda.FetchMember(record, strategy, member) && strategy.ShouldEnter(member)) {
          agenda.PushChildren(member);
        }
        break;
      case kGADictEntry:
        if (agenda.FetchMember(record, strategy, member) && strategy.ShouldEnterEntry(record.key, member)) {
          // The key is reported before its value, whose records are only pushed here and taken up
          // in later rounds.
          visitor.VisitDictKey(record.key);
          agenda.PushChildren(member);
        }
        break;
      case kGAArrayElement:
        if (agenda.FetchMember(record, strategy, member) && strategy.ShouldEnter(member)) {
          visitor.VisitArrayIndex(record.index);
          agenda.PushChildren(member);
        }
        break;
      default:
        break;
    }
  }
}

// Walks everything reachable, with a new strategy for each call. A visitor may stop early by
// throwing GAbortException; the End calls of containers still open are then not made. Other
// exceptions reach the caller.
void GAVTraverseDeep(GAVisitor& visitor, const GAObject& object) {
  GADeepProcessingStrategy strategy;
  try {
    object.Traverse(visitor, strategy);
  } catch (const GAbortException&) {
    // The visitor knows what it wanted to know.
  }
}
