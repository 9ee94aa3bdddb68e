#pragma once

#include <cstdint>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/forms/GOInteractiveFormField.h"

// A document's interactive form: the fields that it lists. The object factory keeps one for each open document.
class GOInteractiveFormManager final : public GODocumentObject,
                                       private GAObjectCache,
                                       private GReceiver<GADocDigSignatureMessage> {
 public:
  // Lets the object factory make them.
  static void Register();
  explicit GOInteractiveFormManager(const GADoc& doc);

  // The same object each time. Empty for a dictionary that the form does not list, or without a type.
  GSharedObject<GOInteractiveFormField> GetField(const GADict& dict);
  // Only among those that were made so far.
  GSharedObject<GOInteractiveFormField> FindField(const GADict& dict) const;
  enum Selection : std::int32_t { kNotTerminal, kAll, kTerminal };
  // In the order of the form.
  std::vector<GSharedObject<GOInteractiveFormField>> GetFields(const GInternedName& type, Selection selection);
  // The last terminal one of this full name.
  GSharedObject<GOSignatureField> FindSignatureField(const GString& qualifiedName);
  // Keeps a field that was just made.
  void AddField(const GSharedObject<GOInteractiveFormField>& field) { fields_.push_back(field); }
  // Takes the fields and those below them out of the form.
  void RemoveFields(const std::unordered_set<GAObject>& fields);
  // The same for fields that leave their page. One above them goes with the last of its widgets.
  void RemoveWidgets(std::unordered_set<GAObject> fields);
  // Lets go of fields that nobody else holds.
  void PurgeUnusedFields();

  enum SigFlag : std::int32_t { kSignaturesExist = 1, kAppendOnly = 2 };
  static std::int32_t GetSigFlags(const GADoc& doc);
  // Makes the form when the document has none.
  static void SetSigFlags(const GADoc& doc, std::int32_t flags);
  static bool IsListedField(const GADoc& doc, const GAObject& field);

 private:
  // The place in the form's list, or -1.
  std::int32_t FindListed(const GAObject& dict);
  void OnEnabledChanged() override;
  void ForgetFields(const std::unordered_set<GAObject>& dicts);
  void ForgetPlaces() const;
  void Receive(std::intptr_t key, const GADocDigSignatureMessage& message) override;

  std::vector<GSharedObject<GOInteractiveFormField>> fields_;
  // Forms have thousands of fields: each is looked up in constant time.
  mutable std::unordered_map<GAObject, std::size_t> made_;  // places in fields_
  mutable std::size_t madeCount_ = 0;                       // how many of those it covers
  struct Listing {
    GAObject array, last;
    std::int32_t count = 0;
    std::unordered_map<GAObject, std::int32_t> places;
  } listing_;
};
