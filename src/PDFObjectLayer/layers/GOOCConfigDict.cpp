/*
 * Reads and edits one configuration of a document's layers: which are on, what printing makes of
 * that, and the tree in which they are listed. States are looked up in the dictionary at each
 * call, whereas the order is parsed into a tree of nodes, so a change to the order has to reach
 * both the tree and the "Order" array. Nodes point to groups that they don't own, and RemoveGroups
 * takes them out by these pointers and then by their dictionaries, so it has to run while the
 * groups still exist.
 */
#include "PDFObjectLayer/layers/GOOCConfigDict.h"

#include <algorithm>
#include <unordered_set>

#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/layers/GOOCArrayWalk.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GARemoveElements.h"
#include "pdf-core/objects/GATakeOwnArray.h"

namespace {

bool Lists(const GAObject& list, const GOOCGroup& group) {
  // Anything but an array, a missing entry included, lists nothing.
  if (!list.Is(kGAArray)) return false;
  const GAArray array = GAArray::FromObject(list);
  for (std::int32_t i = 0; i < array.GetCount(); ++i) {
    if (array.GetAt(i) == group.GetDictionary()) return true;
  }
  return false;
}

// From the lists of those that are turned on and off for a purpose.
void RemoveFromUsages(const std::unordered_set<GAObject>& layers, const GADict& config) {
  const GAArray usages = GAFind<GAArray>(config, "AS"_name).value_or(GAArray());
  // Without "AS" the array is invalid, which has to be tested before its count is asked for.
  for (std::int32_t i = 0; usages.IsValid() && i < usages.GetCount(); ++i) {
    if (const auto usage = GAFind<GADict>(usages, i)) GORemoveLayersFromEntry(layers, *usage, "OCGs"_name, false);
  }
}

// Purposes of a layer's usage. There are eight; a longer list, which many occasions may share, is not read to its end.
bool HasCategory(const GAArray& categories, const GInternedName& purpose) {
  for (std::int32_t i = 0; i < std::min(categories.GetCount(), 8); ++i) {
    if (const auto name = GAFind<GAName>(categories, i); name && name->Equals(purpose)) return true;
  }
  return false;
}

// Chrome and Firefox put what a layer says for viewing and printing before the lists.
void RemoveOwnStates(const GADict& layer) {
  const auto usage = GAFind<GADict>(layer, "Usage"_name);
  if (!usage) return;
  const GADict own = GOCopyDict(*usage, kGADirect);  // layers may share it
  for (const GInternedName& purpose : {"View"_name, "Print"_name, "Export"_name}) own.Remove(purpose);
  layer.Put("Usage"_name, own);
}

// What a layer's usage for a purpose recommends, if anything.
std::optional<bool> GetUsageState(const GOOCGroup& group, const GInternedName& purpose, const GInternedName& key) {
  const auto usages = GAFind<GADict>(group.GetDictionary(), "Usage"_name);
  const auto usage = usages ? GAFind<GADict>(*usages, purpose) : std::nullopt;
  const auto state = usage ? GAFind<GAName>(*usage, key) : std::nullopt;
  // Any other value is no recommendation at all, which is not the same as one to turn the layer
  // off.
  if (!state || !(state->Equals("ON"_name) || state->Equals("OFF"_name))) return std::nullopt;
  return state->Equals("ON"_name);
}

// Whether there were any. What stands below them takes their place.
bool RemoveNodesOf(const std::unordered_set<const GOOCGroup*>& groups, GOOCOrderNode& node) {
  bool found = false;
  // Moved out first, so that kept children and those moving up can be added again in their old
  // order: taking B out of A, B (C, D), E leaves A, C, D, E.
  std::vector<std::unique_ptr<GOOCOrderNode>> former = std::move(node.children);
  node.children.clear();
  for (auto& child : former) {
    // The levels below come first, so whatever moves up from a removed child has already been
    // cleared of the groups.
    if (RemoveNodesOf(groups, *child)) {
      found = true;
      // Reached only if something below was removed, so a list that was empty before stays. A
      // heading goes with its last entry.
      if (!child->group && child->children.empty()) continue;  // a list of nothing
    }
    // A heading has no group, and its null pointer is not in the set, so it stays.
    if (!groups.contains(child->group)) {
      node.AddChild(std::move(child));
      continue;
    }
    found = true;
    for (auto& below : child->children) node.AddChild(std::move(below));
  }
  return found;
}

}  // namespace

GOOCOrderNode& GOOCOrderNode::AddChild(std::unique_ptr<GOOCOrderNode> child) {
  child->parent = this;
  // The reference stays good when the vector grows, because the nodes themselves lie on the heap.
  return *children.emplace_back(std::move(child));
}

bool GOOCOrderIterator::Next() {
  if (waiting_.empty()) return false;
  at_ = waiting_.front();
  waiting_.pop_front();
  // Children join the end of the queue, so the walk goes level by level: with A (C) and B waiting
  // it gives A, B, C. The queue holds plain pointers, so no waiting node may be removed during the
  // walk.
  for (const auto& child : at_->children) waiting_.push_back(child.get());
  return true;
}

GOOCConfigDict::GOOCConfigDict(GOOCProperties& owner, const GADict& dictionary)
    : owner_(owner), dictionary_(dictionary) {
  RebuildOrderTree();
}

GString GOOCConfigDict::GetName() const { return GAFind<GString>(dictionary_, "Name"_name).value_or(GString()); }

void GOOCConfigDict::SetName(const GString& name) {
  dictionary_.Put("Name"_name, GAString(dictionary_.GetDoc(), name));
}

// States.

GOOCConfigDict::BaseState GOOCConfigDict::GetBaseState() const {
  const auto state = GAFind<GAName>(dictionary_, "BaseState"_name);
  return !state ? kOn : state->Equals("OFF"_name) ? kOff : state->Equals("Unchanged"_name) ? kUnchanged : kOn;
}

bool GOOCConfigDict::IsGroupOn(const GOOCGroup& group) const {
  return GetBaseState() == kOn ? !Lists(dictionary_.Get("OFF"_name), group) : Lists(dictionary_.Get("ON"_name), group);
}

void GOOCConfigDict::GetStates(GOOCGroupStateMap& states) const {
  states.clear();
  const bool isOn = GetBaseState() != kOff;
  // The owner's groups all get the base state, and the list of the opposite state then flips its
  // own: with base "OFF" and "ON" listing A, of A and B only A is on.
  for (const GOOCGroup* group : owner_.GetGroups()) states[group] = isOn;
  for (const GOOCGroup* group : owner_.GetGroupsFromObject(dictionary_.Get(isOn ? "OFF"_name : "ON"_name))) {
    // Viewers know no layer that the document doesn't list, and show what it holds.
    if (const auto known = states.find(group); known != states.end()) known->second = !isOn;
  }
}

// ISO 32000-1, 8.11.4.4: a layer is on only if all recommendations for the event are. Files that name no category mean
// that of the event.
void GOOCConfigDict::GetPrintedStates(GOOCGroupStateMap& states) const {
  static const GInternedName kPurposes[][2] = {
      {"Print"_name, "PrintState"_name}, {"View"_name, "ViewState"_name}, {"Export"_name, "ExportState"_name}};
  GetStates(states);
  // Kept apart from the states until the end, as recommendations are combined with each other and
  // not with the listed state: a layer that is listed as off but recommended as on gets printed.
  GOOCGroupStateMap recommended;
  // One set for each purpose, because the same list may be used for printing in one occasion and
  // for viewing in another.
  std::unordered_set<GAObject> seen[std::size(kPurposes)];  // lists may be shared
  const auto occasions = GAFind<GAArray>(dictionary_, "AS"_name);
  for (std::int32_t i = 0; occasions && i < occasions->GetCount(); ++i) {
    const auto occasion = GAFind<GADict>(*occasions, i);
    const auto event = occasion ? GAFind<GAName>(*occasion, "Event"_name) : std::nullopt;
    if (!event || !event->Equals("Print"_name)) continue;
    const auto categories = GAFind<GAArray>(*occasion, "Category"_name);
    const GAObject groups = occasion->Get("OCGs"_name);
    for (std::size_t j = 0; j < std::size(kPurposes); ++j) {
      const auto& [purpose, key] = kPurposes[j];
      // Without categories only the first purpose, "Print", applies. The list is marked as seen
      // only once the purpose fits, so an occasion for another purpose doesn't use it up.
      if (!(categories ? HasCategory(*categories, purpose) : j == 0) || !seen[j].insert(groups).second) continue;
      for (const GOOCGroup* group : owner_.GetGroupsFromObject(groups)) {
        const std::optional<bool> state = GetUsageState(*group, purpose, key);
        // Starts as true and can only fall: one "OFF" among several "ON" gives off, in whatever
        // order they come.
        if (state) recommended.try_emplace(group, true).first->second &= *state;
      }
    }
  }
  for (const auto& [group, isOn] : recommended) {
    if (const auto known = states.find(group); known != states.end()) known->second = isOn;
  }
}

void GOOCConfigDict::SetGroupState(const GOOCGroup& group, bool on) {
  RemoveFromUsages({group.GetDictionary()}, dictionary_);  // or printing would turn it back
  RemoveOwnStates(group.GetDictionary());
  ListGroupState(group, on);
}

void GOOCConfigDict::ListGroupState(const GOOCGroup& group, bool on) {
  const BaseState base = GetBaseState();
  const GInternedName& others = on ? "OFF"_name : "ON"_name;
  if (Lists(dictionary_.Get(others), group))
    GORemoveLayersFromEntry({group.GetDictionary()}, dictionary_, others, false);
  // A layer in neither list has the base state, so it needs no entry: with base "ON", turning A
  // off lists it under "OFF", and turning it on again just takes it out. Under "Unchanged" neither
  // state is the base, and the layer is listed either way.
  if (base == (on ? kOn : kOff)) return;
  const GAArray list = GetOrCreateArray(on ? "ON"_name : "OFF"_name);
  // Taken out first, so that repeated calls don't pile up entries.
  list.Remove(group.GetDictionary());
  list.Append(group.GetDictionary());
}

GAArray GOOCConfigDict::GetOrCreateArray(const GInternedName& key) const { return GATakeOwnArray(dictionary_, key); }

// The order.

void GOOCConfigDict::RebuildOrderTree() {
  // Destroys the former nodes, so pointers to them must not be used after this.
  order_ = {};
  GOOCArrayWalk walk;
  if (const GAObject order = dictionary_.Get("Order"_name); order.Is(kGAArray)) {
    // Parsed straight into the member, as the top nodes keep its address as their parent.
    ParseOrder(order_, GAArray::FromObject(order), walk);
  }
}

void GOOCConfigDict::ParseOrder(GOOCOrderNode& node, const GAArray& array, GOOCArrayWalk& walk) {
  // Enter comes last, since each success needs the Leave at the end. A refused array adds nothing
  // to the node.
  if (array.GetCount() == 0 || !walk.Enter(array)) return;
  std::int32_t i = 0;
  if (const GAObject first = array.GetAt(0); first.Is(kGAString)) {
    node.label = GAString::FromObject(first).GetText();
    ++i;
  }
  for (; i < array.GetCount(); ++i) {
    const GAObject entry = array.GetAt(i);
    if (entry.Is(kGADict)) {
      node.AddChild(std::make_unique<GOOCOrderNode>()).group = owner_.GetGroup(entry);
    } else if (entry.Is(kGAArray)) {
      // With a heading or as the first it is an entry of its own, else it holds what stands below the entry before it.
      const GAArray list = GAArray::FromObject(entry);
      if (list.GetCount() == 0) continue;
      // In [A [B C] [(More) D]] the first list puts B and C below A, while the second, with its
      // heading, becomes a node beside A that holds D.
      const bool isEntry = node.children.empty() || list.GetAt(0).Is(kGAString);
      ParseOrder(isEntry ? node.AddChild(std::make_unique<GOOCOrderNode>()) : *node.children.back(), list, walk);
    }
  }
  walk.Leave();
}

void GOOCConfigDict::WriteOrder() {
  if (order_.children.empty()) {
    // An entry of another type was never read into the tree, so an empty tree says nothing about
    // it and it stays.
    if (dictionary_.Get("Order"_name).Is(kGAArray)) dictionary_.Remove("Order"_name);
    return;
  }
  const GAArray array = GetOrCreateArray("Order"_name);
  array.RemoveAll();
  WriteOrderNode(order_, array);
}

void GOOCConfigDict::WriteOrderNode(const GOOCOrderNode& node, const GAArray& array) const {
  const GADoc doc = dictionary_.GetDoc();
  if (!node.label.IsEmpty()) array.Append(GAString(doc, node.label, kGAIndirect));
  for (const auto& child : node.children) {
    // The layer has to come before the list of what stands below it, because ParseOrder gives a
    // list without a heading to the entry before it.
    if (child->group) array.Append(child->group->GetDictionary());
    if (child->children.empty()) continue;  // also a heading
    const GAArray list(doc, kGAIndirect);
    array.Append(list);
    WriteOrderNode(*child, list);
  }
}

void GOOCConfigDict::AddToOrder(GOOCGroup& group) {
  // Array and tree get the same new last entry, which saves writing the whole order again.
  GetOrCreateArray("Order"_name).Append(group.GetDictionary());
  order_.AddChild(std::make_unique<GOOCOrderNode>()).group = &group;
}

void GOOCConfigDict::RemoveGroups(const GTable<GOOCGroup*>& groups) {
  // Written only if a node went, so an order without these groups keeps its exact form, with any
  // parts that parsing passed over.
  if (RemoveNodesOf({groups.begin(), groups.end()}, order_)) WriteOrder();
  std::unordered_set<GAObject> layers;
  for (const GOOCGroup* group : groups) layers.insert(group->GetDictionary());
  RemoveFromLists(layers);
}

void GOOCConfigDict::RemoveFromLists(const std::unordered_set<GAObject>& layers) {
  for (const GInternedName& key : {"ON"_name, "OFF"_name, "Locked"_name})
    GORemoveLayersFromEntry(layers, dictionary_, key, true);
  RemoveFromUsages(layers, dictionary_);
  // Of each of these lists one layer at most is on.
  const auto choices = GAFind<GAArray>(dictionary_, "RBGroups"_name);
  // Runs backwards, because RemoveAt moves up what follows: going forwards, removing index 1 would
  // skip the former index 2.
  for (std::int32_t i = choices ? choices->GetCount() : 0; i-- > 0;) {
    const auto choice = GAFind<GAArray>(*choices, i);
    if (!choice) continue;
    GARemoveElements(*choice, layers);
    if (choice->GetCount() == 0) choices->RemoveAt(i);
  }
  if (choices && choices->GetCount() == 0) dictionary_.Remove("RBGroups"_name);
}
