/*
 * Takes object types away from selectors, and markers out of a table, where nothing behind them
 * depends on their work. Selection entries and marks are followed from the end of a list to its
 * start, carrying along what is still wanted at each point. The callers say what is wanted behind
 * the list, and the result holds for the list in its present order.
 */
#include "VisitorFrameworkLayer/runner/GOVUnseenWork.h"

#include <algorithm>
#include <vector>

#include "PDFObjectLayer/core/GOProcessingStrategyDefault.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"
#include "VisitorFrameworkLayer/frame/GOVMarksAdded.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

namespace {

constexpr std::int32_t kNeededByActions = 2;  // entries of the selection stack: some look at the one below the top
constexpr std::int32_t kWholeStack = 32;
constexpr GOObjectTypeSet kAroundContents = GOVKinds::kDocument | GOVKinds::kPage | GOVKinds::kAnnotation;

// Selectors that tell what to say of a content without a look at it.
bool JudgesNoContents(const GOVisitorBase& visitor) {
  return dynamic_cast<const GOVStackOperator*>(&visitor) || dynamic_cast<const GOVDocumentAnswer*>(&visitor) ||
         dynamic_cast<const GOVPageAnswer*>(&visitor) || dynamic_cast<const GOVAnnotationAnswer*>(&visitor);
}

std::int32_t CountEntriesNeededBySelector(const GOVSelect& selector, std::int32_t neededBehind) {
  const GOVSelectOperator* single = GOVSelectOperator::From(selector);
  const bool pushes = !single || single->GetOperatorCode() != GOVSelectOperator::kPop;
  // This works backwards: the entry that the selector pushes need not be there before, but those
  // it takes off must be. With 2 needed behind it, an operator that removes two and pushes one
  // needs 1 + 2 = 3.
  const std::int32_t left = std::max(neededBehind - (pushes ? 1 : 0), 0);
  return std::max(left + std::max(selector.GetSelectionRemovals(), 0), selector.GetSelectionInputs());
}

bool MayLookForMarks(GOVisitorBase& visitor) {
  return !JudgesNoContents(visitor) &&
         visitor.GetProcessingStrategy().AcceptsTypes(GOVKinds::kEverything - GOVKinds::kDocument);
}

}  // namespace

bool GOVUnseenWork::GoesByWhatItSees(GOVisitorBase& visitor) {
  const GOVFamily family = visitor.GetVisitorFamily();
  return family == GOVFamily::kCheck || family == GOVFamily::kInform ||
         (family == GOVFamily::kRemove && !visitor.GetProcessingStrategy().AcceptsTypes(
                                              GOVKinds::kEverything - (GOVKinds::kDocument | GOVKinds::kPage)));
}

std::int32_t GOVUnseenWork::CountEntriesNeeded(const GOVisitorBase& visitor, std::int32_t neededBehind) {
  GOVisitorList expanded;
  visitor.ExpandInto(expanded);
  std::int32_t needed = neededBehind;
  // With nothing needed behind, a selector followed by an action gives 2 at the action and 1
  // before the selector, so one entry from further ahead still counts.
  for (std::int32_t i = expanded.GetCount() - 1; i >= 0; --i) {
    const auto* selector = dynamic_cast<const GOVSelect*>(expanded[i].get());
    needed = selector ? CountEntriesNeededBySelector(*selector, needed) : std::max(needed, kNeededByActions);
  }
  return needed;
}

void GOVUnseenWork::KeepSelectorsOutOfContents(const GOVisitorList& visitors, const GOObjectTypeSet& wantedBehind) {
  // If the next parts want contents, the whole stack is taken as needed, since nothing here tells
  // which entries they look at.
  std::int32_t needed = wantedBehind.Meets(GOVKinds::kEverything - kAroundContents) ? kWholeStack : 0;
  bool isRead = needed > 0;
  // Those that stand between two changes of the document share a walk, and one less on it would save nothing.
  bool isReadHere = false;
  std::vector<GOProcessingStrategyDefault*> idleHere;
  const auto endWalk = [&] {
    for (GOProcessingStrategyDefault* const idle : idleHere) {
      if (!isReadHere) idle->RemoveObjectTypes(GOVKinds::kEverything);
    }
    idleHere.clear();
    isReadHere = false;
  };
  for (std::int32_t i = visitors.GetCount() - 1; i >= 0; --i) {
    GOVisitorBase& visitor = *visitors[i];
    GOProcessingStrategy& strategy = visitor.GetProcessingStrategy();
    auto* const own = dynamic_cast<GOProcessingStrategyDefault*>(&strategy);
    const bool judgesNone = own && JudgesNoContents(visitor);
    // Nobody behind goes by this answer for contents. Whether the selector loses its types is left
    // to endWalk, because a visitor further ahead may still read contents on the same walk.
    if (judgesNone && needed == 0) {
      // What can't be read is the first one's to meet.
      if (i > 0 || !isRead) idleHere.push_back(own);
      continue;
    }
    if (visitor.ModifiesDocument()) endWalk();
    if (const auto* const selector = dynamic_cast<const GOVSelect*>(&visitor))
      needed = CountEntriesNeededBySelector(*selector, needed);
    const GOObjectTypeSet around = GoesByWhatItSees(visitor) ? kAroundContents : GOVKinds::kDocument;
    if (!strategy.AcceptsTypes(GOVKinds::kEverything - around)) continue;
    // A selector that judges no contents itself only passes on the need computed above; anybody
    // else who reads them may look at two entries.
    if (!judgesNone) needed = std::max(needed, kNeededByActions);
    isRead = true;
    isReadHere = !visitor.ModifiesDocument();
  }
  endWalk();
}

void GOVUnseenWork::KeepSelectorsFromSubPaths(const GOVisitorList& visitors, const GOObjectTypeSet& wantedBehind) {
  if (wantedBehind.Meets(GOVKinds::kSubPath)) return;
  std::vector<GOProcessingStrategyDefault*> ofSelectors;
  for (const std::unique_ptr<GOVisitorBase>& visitor : visitors) {
    GOProcessingStrategy& strategy = visitor->GetProcessingStrategy();
    if (!strategy.AcceptsTypes(GOVKinds::kSubPath)) continue;
    auto* const own = dynamic_cast<GOProcessingStrategyDefault*>(&strategy);
    const bool isSelector = visitor->GetVisitorFamily() == GOVFamily::kSelect;
    // One visitor that must keep its sub-paths leaves all selectors as they are, which is why
    // nothing is removed before the loop is over.
    if (!isSelector || !own || dynamic_cast<const GOVLearnsFromSubPaths*>(visitor.get())) return;
    ofSelectors.push_back(own);
  }
  for (GOProcessingStrategyDefault* const strategy : ofSelectors) strategy->RemoveObjectTypes(GOVKinds::kSubPath);
}

bool GOVUnseenWork::IsMarker(const GOVisitorBase& visitor) { return dynamic_cast<const GOVMarksAdded*>(&visitor); }

bool GOVUnseenWork::AreMarksWantedFrom(const GOVisitorList& list, std::int32_t start) {
  for (std::int32_t i = start; i < list.GetCount(); ++i) {
    GOVisitorList expanded;
    list[i]->ExpandInto(expanded);
    for (const std::unique_ptr<GOVisitorBase>& visitor : expanded) {
      const auto* const marker = dynamic_cast<const GOVMarksAdded*>(visitor.get());
      // The first that clears marks or may look for them settles it; a marker that only adds is
      // passed over.
      if (marker ? marker->ClearsMarks() : MayLookForMarks(*visitor)) return !marker;
    }
  }
  return false;
}

void GOVUnseenWork::DropMarks(GOVTable& table, bool areWantedBehind) {
  const GOVisitorList& visitors = table.GetVisitors();
  const auto isOperator = [&](std::int32_t i, GOVSelectOperator::Code code) {
    const auto* const single = 0 <= i && i < table.GetCount() ? GOVSelectOperator::From(*visitors[i]) : nullptr;
    return single && single->GetOperatorCode() == code;
  };
  bool areWanted = areWantedBehind;
  for (std::int32_t i = table.GetCount() - 1; i >= 0; --i) {
    const auto* const marker = dynamic_cast<const GOVMarksAdded*>(visitors[i].get());
    if (!marker) {
      areWanted = areWanted || MayLookForMarks(*visitors[i]);
    } else if (areWanted) {
      // A marker that clears makes marks from further ahead useless, while one that adds leaves
      // them wanted.
      areWanted = !marker->ClearsMarks();
    } else {
      table.TakeVisitor(i);
      // After the removal, i names what stood behind the marker. With the select-all at 4, the
      // marker at 5 and the pop at 6, the pop is now at 5 and goes first, then the entry at 4, and
      // the loop goes on at 3.
      if (!isOperator(i - 1, GOVSelectOperator::kPushAll) || !isOperator(i, GOVSelectOperator::kPop)) continue;
      table.TakeVisitor(i);  // what was selected for it alone
      table.TakeVisitor(--i);
    }
  }
}
