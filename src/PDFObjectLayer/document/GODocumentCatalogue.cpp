/*
 * Works on the parts of a document that hang from the PDF catalogue: bookmarks, layers, output
 * intents and document parts. Entries are looked up in the catalogue of doc_, and the wrappers
 * made for layers, output intents and parts are kept in members, so that repeated calls return the
 * same object. The raw pointers handed out for these belong to the document and callers must not
 * delete them. Layer wrappers live until ReleaseOCProperties runs outside a run, and removing
 * output intents drops their wrappers too.
 */
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/annotations/GOBookmark.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/document/GODPartTree.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOOutputIntent.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"

// Bookmarks.

GSharedObject<GOBookmark> GODocument::GetOutlines(bool create) {
  // With create, the result rests on an indirect dictionary that the catalogue names. A direct one
  // is copied into a new object, a missing one or one of another type is replaced by an empty
  // dictionary.
  const GADict catalog = doc_.GetRoot();
  GAObject root = catalog.Get("Outlines"_name);
  if (create && !(root.Is(kGADict) && root.IsIndirect())) {
    // Items name the root, which they only can when it is an object of its own.
    const GADict made =
        root.Is(kGADict) ? GOCopyDict(GADict::FromObject(root), kGAIndirect) : GADict(doc_, kGAIndirect);
    // The set stops the walk when Next leads back to an item already seen, as in A, B, A. Only the
    // top level is walked, since deeper items name their own parent and not the root.
    std::unordered_set<GAObject> met;
    for (auto item = GAFind<GADict>(made, "First"_name); item && met.insert(*item).second;
         item = GAFind<GADict>(*item, "Next"_name)) {
      item->Put("Parent"_name, made);
    }
    catalog.Put("Outlines"_name, root = made);
  }
  return GOObjectFactory::GetInstance()->GetBookmark(root);
}

void GODocument::RemoveOutlines() {
  // The items go first, while the catalogue still leads to them. GetOutlines gets false so that
  // nothing is created just to be removed.
  if (const GSharedObject<GOBookmark> root = GetOutlines(false)) root->RemoveAllChildren();
  const GADict catalog = doc_.GetRoot();
  catalog.Remove("Outlines"_name);
  // Else it would open with an empty panel.
  const auto forget = [](const GADict& holder, const GInternedName& key) {
    // Other modes are left alone, as they do not depend on bookmarks.
    if (GAIsName(holder.Get(key), "UseOutlines"_name)) holder.Remove(key);
  };
  forget(catalog, "PageMode"_name);
  if (const auto preferences = GAFind<GADict>(catalog, "ViewerPreferences"_name))
    forget(*preferences, "NonFullScreenPageMode"_name);
}

// Layers.

GOOCProperties* GODocument::GetOCPropertiesCreate(bool create) {
  const GADict catalog = doc_.GetRoot();
  // After a save within a run the old ones are of no use, but their layers may be held.
  if (ocProperties_ && !HasDocument(ocProperties_->GetDictionary())) {
    // The move leaves ocProperties_ empty, so the code below makes a new wrapper from the present
    // catalogue.
    formerOCProperties_.push_back(std::move(ocProperties_));
  }
  if (ocProperties_) {
    // A run may have removed the last layer, and want a new one now.
    if (!catalog.Get("OCProperties"_name).Is(kGADict)) {
      // The wrapper stays in its member even when null is returned, so a later call with create
      // can put the same dictionary back.
      if (!create) return nullptr;
      catalog.Put("OCProperties"_name, ocProperties_->GetDictionary());
    }
    return ocProperties_.get();
  }
  if (const auto dict = GAFind<GADict>(catalog, "OCProperties"_name)) {
    ocProperties_ = std::make_shared<GOOCProperties>(*dict);
  } else if (create) {
    ocProperties_ = std::make_shared<GOOCProperties>(doc_);
  }
  return ocProperties_.get();
}

void GODocument::ReleaseOCProperties() {
  // The entry goes as soon as no layers are left, even inside a run, but only if the wrapper still
  // belongs to the present document.
  if (ocProperties_ && HasDocument(ocProperties_->GetDictionary()) && ocProperties_->HasBecomeEmpty()) {
    doc_.GetRoot().Remove("OCProperties"_name);
  }
  // Inside a run callers may still hold the raw pointers, so the wrappers, former ones included,
  // are let go only at depth 0.
  if (runDepth_ != 0) return;
  ocProperties_.reset();
  formerOCProperties_.clear();
}

// Output intents.

std::int32_t GODocument::GetOutputIntentCount() const {
  const GAObject list = doc_.GetRoot().Get("OutputIntents"_name);
  return list.Is(kGAArray) ? GAArray::FromObject(list).GetCount() : 0;
}

GOOutputIntent* GODocument::GetOutputIntentFor(const GAObject& dict) {
  if (!dict.Is(kGADict)) return nullptr;
  // The key is the dictionary object, not its place in the array, so removing one intent does not
  // disturb the wrappers of the others. The reference writes a new wrapper straight into the map.
  std::shared_ptr<GOOutputIntent>& intent = outputIntents_[dict];
  if (!intent) intent = std::make_shared<GOOutputIntent>(GADict::FromObject(dict));
  return intent.get();
}

void GODocument::GetOutputIntents(GTable<GOOutputIntent*>& list) {
  const auto intents = GAFind<GAArray>(doc_.GetRoot(), "OutputIntents"_name);
  // An entry that is not a dictionary gives a null pointer, which keeps positions equal to array
  // indices: dictionary, number, dictionary gives three entries with a null in the middle.
  for (std::int32_t i = 0; intents && i < intents->GetCount(); ++i) list.Append(GetOutputIntentFor(intents->GetAt(i)));
}

GOOutputIntent* GODocument::AddOutputIntent() {
  const GADict catalog = doc_.GetRoot(), dict(doc_, kGAIndirect);
  dict.Put("Type"_name, GAName(doc_, "OutputIntent"_name));
  // An entry of another type is replaced by a new array, as the next line needs one to append to.
  if (!catalog.Get("OutputIntents"_name).Is(kGAArray)) catalog.Put("OutputIntents"_name, GAArray(doc_, kGAIndirect));
  catalog.GetArray("OutputIntents"_name).Append(dict);
  return GetOutputIntentFor(dict);
}

void GODocument::RemoveOutputIntent(std::int32_t index) {
  if (index < 0 || index >= GetOutputIntentCount()) return;
  const GAArray list = doc_.GetRoot().GetArray("OutputIntents"_name);
  // The wrapper must go before the array entry, because after RemoveAt the same index names the
  // following intent or none.
  outputIntents_.erase(list.GetAt(index));
  list.RemoveAt(index);
  GSignal<GODocument*>::For(kGODidRemoveOutputIntent).Emit(this);
}

bool GODocument::RemoveAllOutputIntents() {
  outputIntents_.clear();
  const GADict catalog = doc_.GetRoot();
  // Without an entry nothing changes in the file, so no signal is sent and the result is false.
  if (catalog.Get("OutputIntents"_name).IsNull()) return false;
  catalog.Remove("OutputIntents"_name);
  GSignal<GODocument*>::For(kGODidRemoveOutputIntent).Emit(this);
  return true;
}

// Document parts.

GODPartTree* GODocument::GetDocumentPartTree() {
  const GAObject root = doc_.GetRoot().Get("DPartRoot"_name);
  // The tree is built on the first call that finds a DPartRoot dictionary and then reused. Until
  // then the result is null.
  if (!partTree_ && root.Is(kGADict)) partTree_ = std::make_shared<GODPartTree>(GADict::FromObject(root));
  return partTree_.get();
}

void GODocument::UpdateDocumentParts() {
  const GODPartTree* tree = GetDocumentPartTree();
  if (!tree) return;
  // Visits the nodes from the root on and has each one move all it holds to suspect. Without a
  // tree there is nothing to do.
  for (GODPartNodeIterator node(tree->GetRootNode()); *node; ++node) (*node)->MoveAllToSuspect();
}
