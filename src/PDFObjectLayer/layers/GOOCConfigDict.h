#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <vector>

#include "PDFObjectLayer/layers/GOOCGroup.h"

class GOOCArrayWalk;

// An entry of the list of layers that viewers show: a layer, or a heading, each with what is listed below it.
struct GOOCOrderNode {
  GOOCOrderNode* parent = nullptr;
  GString label;
  GOOCGroup* group = nullptr;
  std::vector<std::unique_ptr<GOOCOrderNode>> children;

  GOOCOrderNode& AddChild(std::unique_ptr<GOOCOrderNode> child);
};

// Walks the list breadth first, beginning with the root. The nodes must stay while it does.
class GOOCOrderIterator {
 public:
  explicit GOOCOrderIterator(GOOCOrderNode& root) : waiting_{&root} {}
  bool Next();
  GOOCOrderNode& Get() const { return *at_; }

 private:
  std::deque<GOOCOrderNode*> waiting_;
  GOOCOrderNode* at_ = nullptr;
};

// A configuration: which layers are on, and how viewers list them.
class GOOCConfigDict {
 public:
  enum BaseState : std::int32_t { kOn, kOff, kUnchanged };

  GOOCConfigDict(GOOCProperties& owner, const GADict& dictionary);
  GOOCConfigDict(const GOOCConfigDict&) = delete;
  GOOCConfigDict& operator=(const GOOCConfigDict&) = delete;

  const GADict& GetDictionary() const { return dictionary_; }
  GString GetName() const;
  void SetName(const GString& name);

  BaseState GetBaseState() const;
  // Under kUnchanged only those that are turned on expressly; GetStates takes all others to be on, too.
  bool IsGroupOn(const GOOCGroup& group) const;
  void GetStates(GOOCGroupStateMap& states) const;
  // On paper: a file can turn layers on or off when it is printed, such as a watermark that is for the screen alone.
  void GetPrintedStates(GOOCGroupStateMap& states) const;
  // On screen and on paper, whatever the layer itself says.
  void SetGroupState(const GOOCGroup& group, bool on);
  // Unless the layer itself says otherwise, such as one that is never printed.
  void ListGroupState(const GOOCGroup& group, bool on);

  // The list of layers. WriteOrder stores what was changed in it, RebuildOrderTree reads it anew.
  GOOCOrderNode& GetOrder() { return order_; }
  bool HasOrder() const { return dictionary_.Get("Order"_name).Is(kGAArray); }  // maybe one without layers
  void WriteOrder();
  void RebuildOrderTree();
  void AddToOrder(GOOCGroup& group);

  // From every list; what stands below them in the order takes their place there.
  void RemoveGroups(const GTable<GOOCGroup*>& groups);

 private:
  void RemoveFromLists(const std::unordered_set<GAObject>& layers);
  void ParseOrder(GOOCOrderNode& node, const GAArray& array, GOOCArrayWalk& walk);
  void WriteOrderNode(const GOOCOrderNode& node, const GAArray& array) const;
  GAArray GetOrCreateArray(const GInternedName& key) const;

  GOOCProperties& owner_;
  GADict dictionary_;
  GOOCOrderNode order_;
};
