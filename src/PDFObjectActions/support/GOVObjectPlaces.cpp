/*
 * Changes the order in which the objects of a content are painted. During a walk,
 * GOVPaintedEarlier only notes which object is to go before which, and at the end of the content
 * it works out one new order from all notes. GOVArrangeObjects then takes every object out, puts
 * them back in that order and emits the signal about moved places.
 */
#include "PDFObjectActions/support/GOVObjectPlaces.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"

void GOVTellMovedObjects(std::int32_t page) {
  GSignal<GPair<GODocument*, std::int32_t>>::For(kGOVDidMoveObjects).Emit({GOContextStack::GetCurrentDocument(), page});
}

void GOVArrangeObjects(GOContent& content, const std::vector<const GOContentObject*>& order) {
  std::unordered_map<const GOContentObject*, std::unique_ptr<GOContentObject>> objects;
  // Taken out from the end, so the indexes of those still to come don't shift.
  for (std::int32_t i = content.GetObjectCount(); i-- > 0;) {
    const GOContentObject* object = &content.GetObjectAt(i);
    objects[object] = content.RemoveObjectAtIndex(i);
  }
  // An object missing from the order would be destroyed with the map, and one named twice would be
  // appended as null the second time.
  for (const GOContentObject* object : order) content.AppendObject(std::move(objects[object]));
  // Other pages may show the same form.
  const GOPage* page = content.IsKind(GOObjectKind::kPageContent) ? GOContextStack::GetCurrentPage() : nullptr;
  GOVTellMovedObjects(page ? page->GetPageIndex() : -1);
}

void GOVPaintedEarlier::Note(const GOContentObject& object, const GOContentObject& next) {
  // Only addresses are kept, so both objects must live until Arrange. An object without a parent
  // isn't noted.
  if (object.GetParent()) moves_[object.GetParent()->GetCreationNumber()][&object].push_back(&next);
}

void GOVPaintedEarlier::Arrange(GOContent& content) {
  const auto noted = moves_.find(content.GetCreationNumber());
  if (noted == moves_.end()) return;
  // The notes are taken out of the table first, so they are used once. A content without notes
  // keeps its order, and nothing is told.
  const Moves moves = std::move(noted->second);
  moves_.erase(noted);
  // Words that a tag holds together stay so: an object goes before the first of them.
  const auto isTogether = [](const GOContentObject& one, const GOContentObject& other) {
    return one.IsKind(GOObjectKind::kText) && one.GetMarkedContentState() == other.GetMarkedContentState() &&
           GOIsTagged(one);
  };
  // For each object that stays, the index where its run of tagged words begins, or its own index.
  // Objects that move are left out and don't interrupt a run.
  std::unordered_map<const GOContentObject*, std::int32_t> places;
  const GOContentObject* last = nullptr;
  for (std::int32_t i = 0, first = 0; i < content.GetObjectCount(); ++i) {
    const GOContentObject& object = content.GetObjectAt(i);
    if (moves.contains(&object)) continue;
    if (!last || !isTogether(*last, object)) first = i;
    last = &object;
    places[&object] = first;
  }
  std::vector<std::vector<const GOContentObject*>> earlier(content.GetObjectCount());
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    const auto move = moves.find(&content.GetObjectAt(i));
    if (move == moves.end()) continue;
    // Starting from its own index, an object can only come earlier, never later. A `next` that
    // moves itself or isn't in this content has no place and doesn't count.
    std::int32_t place = i;
    for (const GOContentObject* const next : move->second) {
      if (const auto found = places.find(next); found != places.end()) place = std::min(place, found->second);
    }
    // Filled by rising index, so objects that go to the same place keep their order among
    // themselves.
    earlier[place].push_back(move->first);
  }
  std::vector<const GOContentObject*> order;
  // If D is to go before C in A, B, C, D, its place is 2 and the order becomes A, B, D, C. Where B
  // and C are words of one tag, the place of C is 1, which gives A, D, B, C.
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    order.insert(order.end(), earlier[i].begin(), earlier[i].end());
    if (!moves.contains(&content.GetObjectAt(i))) order.push_back(&content.GetObjectAt(i));
  }
  GOVArrangeObjects(content, order);
}
