#include "PDFObjectLayer/document/GONativeDocumentImp.h"

#include <algorithm>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "PDFObjectLayer/document/GODestinations.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/forms/GOCopiedFields.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GATakeOwnArray.h"

namespace {

// Copies all that the pages need, but no other page: through links and form fields every page reaches the whole
// document. Within one document other pages, their fields, and layers stay what they are.
class PageCloneStrategy final : public GADeepCloneStrategy {
 public:
  PageCloneStrategy(const std::vector<GADict>& pages, const GOCopiedFields& fields, bool isSameDocument,
                    GACloneStrategy* shown)
      : pages_(pages.begin(), pages.end()), fields_(fields), isSameDocument_(isSameDocument), shown_(shown) {}
  std::int32_t GetObjectAction(const GAObject& element) override {
    if (!element.Is(kGADict) || !element.IsIndirect() || pages_.contains(element)) return kGACopy;
    const GADict dict = GADict::FromObject(element);
    const GAObject type = dict.Get("Type"_name);
    if (GAIsName(type, "OCG"_name)) return isSameDocument_ ? kGAShare : kGACopy;
    if (GAObject known; GAIsName(type, "Page"_name) && shown_ && shown_->FindClone(element, known)) return kGACopy;
    if (!GAIsName(type, "Page"_name) && !GAIsName(type, "Pages"_name) && !fields_.StaysBehind(dict)) return kGACopy;
    return isSameDocument_ ? kGAShare : kGAReplace;  // by null
  }
  std::int32_t GetEntryAction(const GInternedName& key, const GAObject& value) override {
    // A signature is one over the bytes of its file, and may lead to the catalogue.
    const bool isSignature =
        key == "V"_name && value.Is(kGADict) && GADict::FromObject(value).Contains("ByteRange"_name);
    const bool isTagNumber = std::ranges::find(kTagNumbers, key) != std::end(kTagNumbers);
    // Both lead to a tree that is about the whole document.
    const bool isPlaceInTree = !isSameDocument_ && (key == "DPart"_name || key == "SD"_name);
    return isSignature || isTagNumber || isPlaceInTree ? kGAOmit : GetObjectAction(value);
  }
  void AddMapping(const GAObject& source, const GAObject& copy) override {
    GADeepCloneStrategy::AddMapping(source, copy);
    const bool isLayer = source.Is(kGADict) && GAIsName(GADict::FromObject(source).Get("Type"_name), "OCG"_name);
    if (shown_ && (isShown_ || isLayer) && source.IsIndirect()) shown_->AddMapping(source, copy);
    if (copy.Is(kGAStream)) streams_.push_back(GAStream::FromObject(copy));
    if (!isSameDocument_ && copy.Is(kGADict))
      NoteNamedDestination(GADict::FromObject(source), GADict::FromObject(copy));
  }
  bool FindClone(const GAObject& source, GAObject& copy) override {
    return FindNewClone(source, copy) || (shown_ && source.IsIndirect() && shown_->FindClone(source, copy));
  }
  // Only what was copied for these pages, not what earlier ones brought.
  bool FindNewClone(const GAObject& source, GAObject& copy) { return GADeepCloneStrategy::FindClone(source, copy); }
  // Whether later copies may share what is copied next.
  void SetShown(bool isShown) { isShown_ = isShown; }
  // In the other document a name leads nowhere, or to a page that has the same one. So does the number of a page.
  void ReplaceNames(const GODocument& source, const GADoc& target) {
    for (const NamedDestination& one : std::exchange(named_, {})) {
      GAObject place = GOResolveDestination(source, one.name);
      if (place.IsNull()) {
        const GAArray nowhere(target);
        nowhere.Append(GANull());
        nowhere.Append(GAName(target, "Fit"_name));
        place = nowhere;
      } else {
        ResetFirstMapping();
        place.ReplaceWithCopy(*this, target);
        const GAArray copy = GAArray::FromObject(place);
        if (const auto number = GAFind<std::int32_t>(copy, 0)) copy.SetAt(0, FindCopyOfPage(source, *number));
      }
      one.holder.Put(one.key, place);
    }
  }
  // All entries of a stream are copied.
  void TakeTagsFromStreams() const {
    for (const GAStream& stream : streams_) {
      for (const GInternedName& key : kTagNumbers) {
        if (stream.GetDict().Contains(key)) stream.GetDict().Remove(key);
      }
    }
  }

 private:
  // Places in the tree of tags, which stays behind: there they lead to what the original says.
  static inline const GInternedName kTagNumbers[] = {"StructParent"_name, "StructParents"_name};

  GAObject FindCopyOfPage(const GODocument& source, std::int32_t index) {
    const GADict page = GOPageTree::For(source.GetGADocRefConst())->GetPage(index);
    GAObject copy;
    return page.IsValid() && FindClone(page, copy) ? copy : GANull();
  }

  struct NamedDestination {
    GADict holder;
    GInternedName key;
    GAObject name;
  };
  void NoteNamedDestination(const GADict& source, const GADict& copy) {
    const bool isLink = GAIsName(source.Get("Subtype"_name), "Link"_name);
    if (!isLink && !GAIsName(source.Get("S"_name), "GoTo"_name)) return;
    const GInternedName& key = isLink ? "Dest"_name : "D"_name;
    const GAObject name = source.Get(key);
    const bool isNumber = name.Is(kGAArray) && GAArray::FromObject(name).GetAt(0).Is(kGANumber);
    if (name.Is(kGAName | kGAString) || isNumber) named_.push_back({copy, key, name});
  }

  std::unordered_set<GAObject> pages_;
  std::vector<GAStream> streams_;
  std::vector<NamedDestination> named_;
  const GOCopiedFields& fields_;
  bool isSameDocument_, isShown_ = false;
  GACloneStrategy* const shown_;  // what earlier copies show and later ones may; null when they share nothing
};

// The same wherever a page stands. The rest leads to other pages, or is about one place.
const GInternedName kShownEntries[] = {"Contents"_name,  "Group"_name,     "Metadata"_name,
                                       "PieceInfo"_name, "Resources"_name, "Thumb"_name};

void CopyEntry(const GInternedName& key, GAObject value, const GADict& target, GACloneStrategy& strategy) {
  strategy.ResetFirstMapping();
  value.ReplaceWithCopy(strategy, target.GetDoc());
  target.Put(key, value);
}

// Layers that are shown or printed otherwise than their state says, such as notes for the screen alone, are listed by
// the occasion.
void ListForSameOccasions(const GAArray& occasions, const GADict& group, const GADict& copy, const GADict& config) {
  const auto lists = [](const GADict& occasion, const GADict& wanted) {
    const auto groups = GAFind<GAArray>(occasion, "OCGs"_name);
    for (std::int32_t i = 0; groups && i < groups->GetCount(); ++i) {
      if (groups->GetAt(i) == wanted) return true;
    }
    return false;
  };
  const GADoc doc = config.GetDoc();
  for (std::int32_t i = 0; i < occasions.GetCount(); ++i) {
    const auto occasion = GAFind<GADict>(occasions, i);
    if (!occasion || !lists(*occasion, group)) continue;
    if (!config.Get("AS"_name).Is(kGAArray)) config.Put("AS"_name, GAArray(doc));
    const GAArray own = config.GetArray("AS"_name);
    std::optional<GADict> same;
    for (std::int32_t j = 0; j < own.GetCount() && !same; ++j) {
      same = GAFind<GADict>(own, j);
      for (const GInternedName& key : {"Event"_name, "Category"_name}) {
        if (same && !same->Get(key).IsEquivalent(occasion->Get(key))) same.reset();
      }
    }
    if (!same) {
      same = GADict(doc, kGAIndirect);
      for (const GInternedName& key : {"Event"_name, "Category"_name}) {
        GADeepCloneStrategy strategy;
        CopyEntry(key, occasion->Get(key), *same, strategy);
      }
      own.Append(*same);
    }
    if (!same->Get("OCGs"_name).Is(kGAArray)) same->Put("OCGs"_name, GAArray(doc));
    if (!lists(*same, copy)) same->GetArray("OCGs"_name).Append(copy);
  }
}

// Of each such list one layer at most is shown, as of variants.
void ListAsSameChoices(const GAArray& choices, const std::unordered_map<GAObject, GAObject>& copies,
                       const GADict& config) {
  for (std::int32_t i = 0; i < choices.GetCount(); ++i) {
    const auto choice = GAFind<GAArray>(choices, i);
    const GAArray copied(config.GetDoc());
    for (std::int32_t j = 0; choice && j < choice->GetCount(); ++j) {
      if (const auto copy = copies.find(choice->GetAt(j)); copy != copies.end()) copied.Append(copy->second);
    }
    if (copied.GetCount() > 1) GATakeOwnArray(config, "RBGroups"_name).Append(copied);
  }
}

// A page that stands in several places becomes a page for each.
GADict MakePage(const GADict& original, const GADoc& target, GACloneStrategy* shown) {
  GAObject announced;
  const bool isFree = shown && shown->FindClone(original, announced) && GADict::FromObject(announced).GetCount() == 0;
  const GADict page = isFree ? GADict::FromObject(announced) : GADict(target, kGAIndirect);
  page.Put("Type"_name, GAName(target, "Page"_name));
  return page;
}

// Viewers show what lies on a layer that the document does not list, also when it was turned off where it came from.
void ListCopiedLayers(GODocument& source, GODocument& target, PageCloneStrategy& strategy) {
  GOOCGroupStateMap states;
  GTable<GOOCGroup*> groups;
  GAArray occasions, choices;
  try {
    GOOCProperties* layers = source.GetOCProperties();
    if (!layers) return;
    layers->GetDefaultStates(states);
    groups = layers->GetGroups();
    const GADict& config = layers->GetDefaultConfig().GetDictionary();
    occasions = GAFind<GAArray>(config, "AS"_name).value_or(GAArray());
    choices = GAFind<GAArray>(config, "RBGroups"_name).value_or(GAArray());
  } catch (const GAException&) {  // viewers can't tell either
    return;
  }
  std::unordered_map<GAObject, GAObject> copies;
  for (const GOOCGroup* group : groups) {
    GAObject copy;
    if (!strategy.FindNewClone(group->GetDictionary(), copy)) continue;
    copies.emplace(group->GetDictionary(), copy);
    strategy.RemoveMapping(group->GetDictionary());  // it may be listed twice
    GOOCProperties& layers = *target.GetOCPropertiesCreate(true);
    GOOCConfigDict& config = layers.GetDefaultConfig();
    config.ListGroupState(layers.AddGroup(GADict::FromObject(copy), true), group->IsVisible(states));
    if (!occasions.IsValid()) continue;
    ListForSameOccasions(occasions, group->GetDictionary(), GADict::FromObject(copy), config.GetDictionary());
  }
  if (choices.IsValid() && copies.size() > 1)
    ListAsSameChoices(choices, copies, target.GetOCProperties()->GetDefaultConfig().GetDictionary());
}

}  // namespace

void GONativeDocumentImp::RemovePage(std::int32_t index) { document_.pageTree_->Remove(index); }

GADict GONativeDocumentImp::InsertNewPage(std::int32_t index, const GRect& mediaBox) {
  const GADict page = GMakeShared<GOPage>(document_, mediaBox)->GetGAObject();
  InsertPage(index, page);
  return page;
}

void GONativeDocumentImp::InsertPage(std::int32_t index, const GADict& page) {
  document_.pageTree_->Insert(index, {page});
}

std::int32_t GONativeDocumentImp::CopyPages(std::int32_t index, GODocument& source, std::int32_t first,
                                            std::int32_t count, GACloneStrategy* shown) {
  const GADoc& doc = document_.GetGADocRefConst();
  std::vector<GADict> originals, copies;
  const bool isSame = source.GetGADocRefConst() == doc;
  for (std::int32_t i = 0; i < count; ++i) {
    const GADict page = source.pageTree_->GetPage(first + i);
    if (!page.IsValid()) break;
    originals.push_back(page);
  }
  const GOCopiedFields fields(originals);
  if (isSame) shown = nullptr;
  PageCloneStrategy strategy(originals, fields, isSame, shown);
  for (const GADict& page : originals) strategy.AddMapping(page, copies.emplace_back(MakePage(page, doc, shown)));

  // Within one document copies can share what the pages show.
  GAShallowCloneStrategy sharing;
  // That goes first, so that the annotations use the same fonts.
  for (const bool isShown : {true, false}) {
    strategy.SetShown(isShown);
    for (std::size_t i = 0; i < copies.size(); ++i) {
      const GADict& page = originals[i];
      const auto copy = [&](const GInternedName& key, const GAObject& value) {
        if ((std::ranges::find(kShownEntries, key) != std::end(kShownEntries)) != isShown) return;
        GACloneStrategy& chosen = isSame && key != "Annots"_name ? static_cast<GACloneStrategy&>(sharing) : strategy;
        CopyEntry(key, value, copies[i], chosen);
      };
      GADictIterator entry(page);
      GInternedName key;
      for (GAObject value; entry.Next(key, value);) {
        if (key != "Parent"_name && key != "StructParents"_name && (isSame || key != "DPart"_name)) copy(key, value);
      }
      GOPageTree::ForEachInheritedEntry(page, copy);
    }
  }
  strategy.ReplaceNames(source, doc);
  strategy.TakeTagsFromStreams();
  fields.Admit(source.GetGADocRefConst(), doc, strategy);
  if (!isSame) ListCopiedLayers(source, document_, strategy);
  document_.pageTree_->Insert(index, copies);
  for (const GADict& copy : copies) {
    const auto resources = GAFind<GADict>(copy, "Resources"_name);
    if (!isSame && resources) document_.pageTree_->GetLeftResources().Note(*resources, true);
  }
  return static_cast<std::int32_t>(copies.size());
}
