/*
 * Works out a new order of painting for a content from which of its elements are selected, and
 * applies it when that content ends. ChangeElement computes the whole order in FindOrder at the
 * first element it meets, stores it under the content's creation number, and for later elements
 * just looks up whether they move. The End methods all lead to Arrange, which puts the stored
 * order into effect. The stored orders hold plain pointers to the objects, so these must stay
 * alive until the content ends, and AfterPage drops what is left.
 */
#include "PDFObjectActions/fixes/geometry/GOVChangeLayering.h"

#include <algorithm>
#include <functional>

#include "PDFObjectActions/support/GOVObjectPlaces.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOElement.h"

namespace {

const GText kOrderName{410380, "Change object order"};
const GText kOrderDescription{410381, "Change object order %1"};
// Indexed by Direction, as are kOrderWords and kOldOrderWords, so the entries must keep the order
// of that enum.
const GText kOrderLabels[] = {{410382, "forward"}, {410383, "backward"}, {410384, "to front"}, {410385, "to back"}};
const GText kChangedOrder{4308544, "Changed object order to %RequiredLayer%"};
const GText kOrderWords[] = {{4308540, "forward"}, {4308541, "backward"}, {4308542, "front"}, {4308543, "back"}};
const GText kOldChangedOrder{308144, "Changed object order"};
const GText kOldChangedOrderTo{308544, "Changed object order to %1"};
const GText kOldOrderWords[] = {{308540, "forward"}, {308541, "backward"}, {308542, "front"}, {308543, "back"}};
constexpr std::int32_t kOldDirectionTag = 17;

bool IsObjectSelected(const GOContentObject* object) { return object->IsSelected(); }

// Each unselected object goes before the selected ones that stand directly in front of it.
template <class Iterator>
void StepPastNext(Iterator begin, Iterator end) {
  for (Iterator at = begin; at != end; ++at) {
    if (IsObjectSelected(*at)) continue;
    std::rotate(begin, at, std::next(at));
    // The start goes past the objects just rotated, so a selected one steps over a single
    // neighbour. With S selected, S A B becomes A S B; without this line it would go on to A B S.
    begin = std::next(at);
  }
}

}  // namespace

GOVChangeLayering::GOVChangeLayering(Direction direction)
    : GOVClass({.id = 1113,
                .name = kOrderName,
                .finding = kChangedOrder,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kPage | GOVKinds::kForm | GOVKinds::kAllContents}),
      direction_(direction) {
  Ready();
}

GString GOVChangeLayering::GetDescription() const { return kOrderDescription.Format(kOrderLabels[direction_]); }
void GOVChangeLayering::CreateMessages() { Constant("RequiredLayer", kOrderWords[direction_]); }

GOVChangeLayering::Order GOVChangeLayering::FindOrder(const GOContent& content) const {
  Order order;
  std::vector<const GOContentObject*>& elements = order.elements;
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    if (content.GetObjectAt(i).IsKind(GOObjectKind::kElement)) elements.push_back(&content.GetObjectAt(i));
  }
  // Walks from the end that the objects move towards. A selected object moves if an unselected one
  // was met before it: in A S1 B S2 to the front, S2 is already in place and just S1 is noted.
  // This has to run before the elements are put into their new order below.
  const auto note = [&](auto begin, auto end) {
    bool canMove = false;
    for (; begin != end; ++begin) {
      if (!IsObjectSelected(*begin)) canMove = true;
      if (IsObjectSelected(*begin) && canMove) order.moved.insert(*begin);
    }
  };
  if (direction_ == kForward || direction_ == kToFront) {
    note(elements.rbegin(), elements.rend());
  } else {
    note(elements.begin(), elements.end());
  }
  switch (direction_) {
    case kForward:
      StepPastNext(elements.begin(), elements.end());
      break;
    case kBackward:
      StepPastNext(elements.rbegin(), elements.rend());
      break;
    case kToFront:
      // The stable form keeps the selected objects in their order among themselves, and the others
      // in theirs.
      std::stable_partition(elements.begin(), elements.end(), std::not_fn(IsObjectSelected));
      break;
    case kToBack:
      std::stable_partition(elements.begin(), elements.end(), IsObjectSelected);
      break;
  }
  return order;
}

GOVEdit::Result GOVChangeLayering::ChangeElement(GOElement& element) {
  const GOContent* content = element.GetParent();
  if (!content || !content->IsComplete()) return kUnchanged;
  const auto [known, isNew] = orders_->try_emplace(content->GetCreationNumber());
  // At this moment the selection of all elements in the content is read, so it has to be settled
  // before the first of them is changed.
  if (isNew) known->second = FindOrder(*content);
  return Changed(known->second.moved.contains(&element));
}

// Marks and other objects that paint nothing keep their places.
void GOVChangeLayering::Arrange(GOContent& content) {
  const auto known = orders_->find(content.GetCreationNumber());
  if (known == orders_->end() || known->second.moved.empty()) return;
  std::vector<const GOContentObject*> order(content.GetObjectCount());
  // Both sequences are walked from their ends, and the reordered elements fill the places that
  // elements had. A mark, S, a second mark and A become the mark, A, the second mark and S when S
  // goes to the front. The content must still hold as many elements as when FindOrder ran.
  auto last = known->second.elements.rbegin();
  for (std::int32_t i = content.GetObjectCount(); i-- > 0;) {
    const GOContentObject* object = &content.GetObjectAt(i);
    order[i] = object->IsKind(GOObjectKind::kElement) ? *last++ : object;
  }
  // The local order has its own copy of the pointers, so the entry can go before the objects are
  // arranged.
  orders_->erase(known);
  GOVArrangeObjects(content, order);
}

void GOVChangeLayering::EndContent(GOContent& content) { Arrange(content); }
void GOVChangeLayering::EndPageContent(GOPageContent& content) { Arrange(content); }
void GOVChangeLayering::EndFormContent(GOFormContent& content) { Arrange(content); }
void GOVChangeLayering::EndType3GlyphContent(GOType3GlyphContent& content) { Arrange(content); }
void GOVChangeLayering::EndTilingPatternContent(GOTilingPatternContent& content) { Arrange(content); }

bool GOVChangeLayering::InterpretRecord(GrReportDataV1& data) {
  if (data.CountEntries(GetVisitorID()) == 1) return InterpretRecordWithMessage(data, kOldChangedOrder);
  return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    const std::int32_t direction = entry.GetInteger(kOldDirectionTag);
    // A stored direction outside the enum must not index kOldOrderWords; such an entry gets the
    // message without a direction.
    const bool isKnown = direction >= kForward && direction <= kToBack;
    entry.AsFixed().PutCounted(isKnown ? kOldChangedOrderTo.Format(kOldOrderWords[direction])
                                       : kOldChangedOrder.ToString());
  });
}

const GOVRegistration<GOVChangeLayering> kRegisterChangeLayering;
