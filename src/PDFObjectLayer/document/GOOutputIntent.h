#pragma once

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "pdf-core/objects/GAContainers.h"

// The printing condition that a document is made for, over its dictionary. The document makes one for each entry of its
// list and owns it. Every change but that of the subtype is told under kGODidChangeOutputIntent.
class GOOutputIntent {
 public:
  explicit GOOutputIntent(const GADict& dictionary) : dictionary_(dictionary) {}
  GOOutputIntent(const GOOutputIntent&) = delete;
  GOOutputIntent& operator=(const GOOutputIntent&) = delete;

  const GADict& GetDict() const { return dictionary_; }

  // False, and no text, when there is none.
  bool GetSubtype(GString& text) const;
  bool GetOutputCondition(GString& text) const;
  bool GetOutputConditionIdentifier(GString& text) const { return ReadText("OutputConditionIdentifier"_name, text); }
  bool GetRegistryName(GString& text) const { return ReadText("RegistryName"_name, text); }
  bool GetInfo(GString& text) const { return ReadText("Info"_name, text); }

  void SetSubtype(const GString& text);
  void SetOutputCondition(const GString& text) { WriteText("OutputCondition"_name, text); }
  void SetOutputConditionIdentifier(const GString& text) { WriteText("OutputConditionIdentifier"_name, text); }
  void SetRegistryName(const GString& text) { WriteText("RegistryName"_name, text); }
  void SetInfo(const GString& text) { WriteText("Info"_name, text); }
  void RemoveOutputCondition() { Remove("OutputCondition"_name); }
  void RemoveRegistryName() { Remove("RegistryName"_name); }

  // The profile itself, and a reference to one outside the document.
  bool HasDestOutputProfile() const { return !GetDestOutputProfile().IsNull(); }
  bool HasDestOutputProfileRef() const { return !GetDestOutputProfileRef().IsNull(); }
  GAObject GetDestOutputProfile() const { return dictionary_.Get("DestOutputProfile"_name); }
  GAObject GetDestOutputProfileRef() const { return dictionary_.Get("DestOutputProfileRef"_name); }
  void SetDestOutputProfile(const GAObject& profile) { Write("DestOutputProfile"_name, profile); }
  void SetDestOutputProfileRef(const GAObject& reference) { Write("DestOutputProfileRef"_name, reference); }
  void RemoveDestOutputProfile() { Remove("DestOutputProfile"_name); }
  void RemoveDestOutputProfileRef() { Remove("DestOutputProfileRef"_name); }

 private:
  bool ReadText(const GInternedName& key, GString& text) const;
  void WriteText(const GInternedName& key, const GString& text);
  void Write(const GInternedName& key, const GAObject& value);
  void Remove(const GInternedName& key);
  void DidChange();

  GADict dictionary_;
};
