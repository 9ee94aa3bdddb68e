#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "PDFObjectLayer/layers/GOOCConfigDict.h"
#include "PDFObjectLayer/layers/GOOCMemberDict.h"
#include "pdf-core/objects/GADoc.h"

// The layers of a document: the groups it lists, and the configurations that turn them on and off. Owns one object for
// each group and membership dictionary that anybody asked for, so they are compared by address; they stay valid as long
// as this lives, also when the document loses the layer. What is no dictionary in its lists is no layer.
class GOOCProperties {
 public:
  // New ones, which become the document's.
  explicit GOOCProperties(const GADoc& doc);
  // Puts in what the dictionary lacks; that alone does not make the document a changed one. Throws GOSimpleException
  // 1122300 when it can't.
  explicit GOOCProperties(const GADict& dictionary);
  GOOCProperties(const GOOCProperties&) = delete;
  GOOCProperties& operator=(const GOOCProperties&) = delete;
  ~GOOCProperties();

  const GADict& GetDictionary() const { return dictionary_; }

  // The listed layers, in order.
  std::int32_t GetGroupCount() const;
  GTable<GOOCGroup*> GetGroups() { return GetGroupsFromObject(dictionary_.Get("OCGs"_name)); }
  GTable<GOOCGroup*> GetGroupsFromObject(const GAObject& list);  // none for what is no array
  // Whether there is no layer left, or none was added, and the file did not have it so.
  bool HasBecomeEmpty() const { return !wasEmpty_ && GetGroupCount() == 0; }

  // Null for what is no dictionary; its type is not looked at.
  GOOCGroup* GetGroup(const GAObject& object);
  GOOCMemberDict& GetMemberDict(const GADict& dictionary);
  // What an entry "OC" names; null when it is neither of them.
  GOOCGroupBase* GetGroupBase(const GAObject& object);

  struct NamePattern {
    GString text;
    bool ignoreCase = false;
    bool substring = false;  // goes before the next
    bool regularExpression = false;
    bool invert = false;
  };
  GOOCGroup* FindGroupByName(const GString& name, bool create);  // null when there is none
  GTable<GOOCGroup*> FindGroupsByName(const NamePattern& pattern);

  // With `addToOrder` viewers list the layer, too.
  GOOCGroup& AddGroup(const GADict& group, bool addToOrder);
  GOOCGroup& CreateGroup(const GString& name, bool addToOrder);
  // From the list and every configuration; membership dictionaries keep them.
  void RemoveGroups(const GTable<GOOCGroup*>& groups);
  void RemoveGroup(GOOCGroup& group) { RemoveGroups({&group}); }
  GOOCMemberDict& CreateMemberDict();

  GOOCConfigDict& GetDefaultConfig() { return *configs_.front(); }
  // The default one comes first.
  const std::vector<std::unique_ptr<GOOCConfigDict>>& GetConfigs() const { return configs_; }
  bool RemoveAlternateConfigs();  // whether there were any
  void GetDefaultStates(GOOCGroupStateMap& states) { GetDefaultConfig().GetStates(states); }
  void GetPrintedStates(GOOCGroupStateMap& states) { GetDefaultConfig().GetPrintedStates(states); }

 private:
  void CreateDefaultConfigDict() const;
  void ReadConfigs();

  GADict dictionary_;
  bool wasEmpty_ = false;  // in the file
  std::vector<std::unique_ptr<GOOCConfigDict>> configs_;
  std::unordered_map<GAObject, std::unique_ptr<GOOCGroup>> groups_;
  std::unordered_map<GAObject, std::unique_ptr<GOOCMemberDict>> memberDicts_;
};
