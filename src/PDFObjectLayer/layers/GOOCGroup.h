#pragma once

#include <unordered_map>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectLayer/core/GOObject.h"
#include "pdf-core/objects/GAContainers.h"

class GOOCGroup;
class GOOCProperties;

// Which layers are on; one that is missing is.
using GOOCGroupStateMap = std::unordered_map<const GOOCGroup*, bool>;

// What makes content optional: a layer, or a membership dictionary that combines several. The document's
// GOOCProperties make them, one for each dictionary, and own them.
class GOOCGroupBase {
 public:
  virtual ~GOOCGroupBase() = default;

  const GADict& GetDictionary() const { return dictionary_; }
  virtual bool IsMemberDict() const = 0;
  virtual GString GetDescription() const = 0;
  virtual bool IsVisible(const GOOCGroupStateMap& states) const = 0;
  virtual bool ContainsGroup(const GOOCGroup& group) const = 0;
  // Appends its layers, each once.
  virtual void CollectGroups(GTable<GOOCGroup*>& groups) = 0;

 protected:
  GOOCGroupBase(GOOCProperties& owner, const GADict& dictionary) : owner_(owner), dictionary_(dictionary) {}

  GOOCProperties& owner_;
  GADict dictionary_;
};

// A layer.
class GOOCGroup final : public GOObject, public GOOCGroupBase {
 public:
  static constexpr GOObjectTypeSet kTypes = GOObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kOCGroup);

  GOOCGroup(GOOCProperties& owner, const GADict& dictionary) : GOOCGroupBase(owner, dictionary) {}

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;

  GString GetName() const;  // empty for a layer without one
  void SetName(const GString& name);

  bool IsMemberDict() const override { return false; }
  GString GetDescription() const override;  // its name in quotes
  bool IsVisible(const GOOCGroupStateMap& states) const override;
  bool ContainsGroup(const GOOCGroup& group) const override { return &group == this; }
  void CollectGroups(GTable<GOOCGroup*>& groups) override { groups.AddUnique(this); }
};

// Takes the dictionaries of layers out of an array, or away where one is the value itself.
void GORemoveLayersFromEntry(const std::unordered_set<GAObject>& layers, const GADict& dict, const GInternedName& key,
                             bool dropEmptyArray);
