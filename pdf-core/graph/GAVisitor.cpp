/*
 * Walks everything that can be reached from an object, with a stack of records in place of
 * recursion, so deep nesting costs heap and not call stack. PushChildren leaves records for an
 * object; Traverse takes the last one and either reports it to the visitor or, for a member, asks
 * the strategy whether to go in and pushes that member's own records. The strategy also keeps note
 * of what was visited.
 */
#include "pdf-core/graph/GAVisitor.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "pdf-core/graph/GAProcessing.h"
#include "pdf-core/objects/GAObjectFactory.h"

GAVisitor::~GAVisitor() = default;

namespace {

// The member that a record stands for: fetched now, unless the walk was there already.
bool FetchMember(const GATraversalRecord& record, const GAProcessingStrategy& strategy, GAObject& member) {
  // A direct member is at hand in the record; any other has only its key there.
  if (record.member.IsDirect()) {
    member = record.object;
    return !strategy.IsProcessed(GAObjectKey(member));
  }
  const GADoc doc = record.object.GetDoc();
  // Asked by key, so an object that was processed already is not fetched again.
  if (strategy.IsProcessed(GAObjectKey(doc, record.member))) return false;
  member = doc.GetObjectFactory().GetObjectByKey(record.member);
  return true;
}

template <class Handle, class Visit>
void Report(const GATraversalRecord& record, GAProcessingStrategy& strategy, Visit&& visit) {
  const Handle object = Handle::FromObject(record.object);
  // Marked at the beginning and not at the end, so it already counts as visited while its children
  // are walked.
  strategy.MarkVisited(object);
  visit(object);
}

}  // namespace

void GAObject::Traverse(GAVisitor& visitor, GAProcessingStrategy& strategy) const {
  GATraversalStack stack;
  // The object that the walk starts from is entered without asking the strategy.
  imp_->PushChildren(stack);
  GAObject member;
  while (!stack.IsEmpty()) {
    // Taken off before it is handled, since handling it may push more records.
    const GATraversalRecord record = std::move(stack.GetLast());
    stack.RemoveLast();
    switch (record.state) {
      case kGABeginDict:
        Report<GADict>(record, strategy, [&](const GADict& object) { visitor.VisitDict(object); });
        break;
      case kGAEndDict:
        // The end is only reported; the mark was set at the beginning.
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
        // The visitor gets a new null, and nothing is marked.
        visitor.VisitNull(GANull());
        break;
      case kGANumberLeaf:
        Report<GANumber>(record, strategy, [&](const GANumber& object) { visitor.VisitNumber(object); });
        break;
      case kGAStringLeaf:
        Report<GAString>(record, strategy, [&](const GAString& object) { visitor.VisitString(object); });
        break;
      case kGAEnter:
        if (FetchMember(record, strategy, member) && strategy.ShouldEnter(member)) {
          member.GetImp()->PushChildren(stack);
        }
        break;
      case kGADictEntry:
        // The key is told only once the strategy has agreed, so it comes right before its value,
        // and an entry that is passed over shows neither.
        if (FetchMember(record, strategy, member) && strategy.ShouldEnterEntry(record.key, member)) {
          visitor.VisitDictKey(record.key);
          member.GetImp()->PushChildren(stack);
        }
        break;
      case kGAArrayElement:
        if (FetchMember(record, strategy, member) && strategy.ShouldEnter(member)) {
          visitor.VisitArrayIndex(record.index);
          member.GetImp()->PushChildren(stack);
        }
        break;
      default:
        break;
    }
  }
}

// A visitor can throw GAbortException to stop early. Only this function takes that as a normal
// end; Traverse lets it through to its caller.
void GAVTraverseDeep(GAVisitor& visitor, const GAObject& object) {
  GADeepProcessingStrategy strategy;
  try {
    object.Traverse(visitor, strategy);
  } catch (const GAbortException&) {
    // The visitor knows what it wanted to know.
  }
}
