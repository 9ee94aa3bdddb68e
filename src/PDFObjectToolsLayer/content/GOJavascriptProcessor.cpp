/*
 * Walks the places in a document that can hold actions and shows a processor those that are
 * JavaScript or lead to it. Nearly all paths end in GOProcessJavascriptActionEntry, which tests
 * the whole chain of an action before it calls the processor; only the name tree of scripts has a
 * call of its own. The walks keep their own lists instead of recursing, and remember the objects
 * they have met, so that damaged files with loops still come to an end. As the processor may
 * remove what it is shown, keys are gathered before it is called.
 */
#include "PDFObjectToolsLayer/content/GOJavascriptProcessor.h"

#include <optional>
#include <unordered_set>
#include <utility>
#include <vector>

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

GAObject GetEntryOfAny(const GAObject& object, const GInternedName& key) {
  return object.Is(kGADict) ? GADict::FromObject(object).Get(key) : GAObject();
}

// So that they come off the end of the list in their order.
void PushElementsReversed(const GAObject& object, std::vector<GAObject>& work) {
  if (!object.Is(kGAArray)) return;
  const GAArray array = GAArray::FromObject(object);
  for (std::int32_t i = array.GetCount() - 1; i >= 0; --i) work.push_back(array.GetAt(i));
}

// All that the pages show.
std::unordered_set<GAObject> GetAnnotationsOfPages(const GADoc& doc) {
  std::unordered_set<GAObject> annotations;
  const auto pages = GOPageTree::For(doc);
  std::vector<GAObject> work;
  // No page count is asked for: the first index without a valid page ends the loop.
  for (std::int32_t i = 0;; ++i) {
    const GADict page = pages->GetPage(i);
    if (!page.IsValid()) return annotations;
    PushElementsReversed(page.Get("Annots"_name), work);
    annotations.insert(work.begin(), work.end());
    work.clear();
  }
}

// Those of widgets that a page shows are met there.
void ProcessJavascriptInFields(const GADoc& doc, const GAObject& fields, GOJavascriptProcessor& processor) {
  // Filled only when the first widget with actions turns up, since it means reading the
  // annotations of every page.
  std::optional<std::unordered_set<GAObject>> shown;
  std::unordered_set<GAObject> seen;
  std::vector<GAObject> work;
  PushElementsReversed(fields, work);
  while (!work.empty()) {
    const GAObject field = work.back();
    work.pop_back();
    // A field may be listed twice or be its own descendant; the second meeting is skipped along
    // with its kids.
    if (!field.Is(kGADict) || !seen.insert(field).second) continue;
    const GAObject actions = GetEntryOfAny(field, "AA"_name), action = GetEntryOfAny(field, "A"_name);
    if (actions.Is(kGADict) || action.Is(kGADict)) {
      const bool isWidget = GAIsName(GetEntryOfAny(field, "Subtype"_name), "Widget"_name);
      // Three cases: a field that is no widget has only its "AA" processed, a widget on no page
      // has "AA" and "A", and a widget on a page has neither here. The kids are followed in all
      // three.
      if (isWidget && !shown) shown = GetAnnotationsOfPages(doc);
      if (!isWidget || !shown->contains(field)) GOProcessJavascriptActionDict(actions, processor);
      if (isWidget && !shown->contains(field)) GOProcessJavascriptActionEntry(field, "A"_name, processor);
    }
    PushElementsReversed(GetEntryOfAny(field, "Kids"_name), work);
  }
}

}  // namespace

// Programs that take the scripts out may leave the tree. Some viewers run what lies in a damaged one, so all counts.
bool GOHoldsJavascript(const GAObject& tree) {
  std::unordered_set<GAObject> seen;
  for (std::vector<GAObject> work{tree}; !work.empty();) {
    const GAObject node = work.back();
    work.pop_back();
    if (!node.Is(kGADict) || !seen.insert(node).second) continue;
    if (const GAObject names = GetEntryOfAny(node, "Names"_name); names.Is(kGAArray)) {
      // One element is enough, whether or not a usable script stands behind it. A tree whose
      // arrays are all empty, or that is no dictionary, gives false.
      if (GAArray::FromObject(names).GetCount() > 0) return true;
    }
    PushElementsReversed(GetEntryOfAny(node, "Kids"_name), work);
  }
  return false;
}

bool GOHasJavascript(const GADict& action) {
  const GAObject type = action.Get("S"_name);
  return GAIsName(type, "JavaScript"_name) || (GAIsName(type, "Rendition"_name) && !action.Get("JS"_name).IsNull());
}

bool GOIsJavascriptAction(const GAObject& first) {
  std::unordered_set<GAObject> seen;
  for (std::vector<GAObject> work{first}; !work.empty();) {
    const GAObject action = work.back();
    work.pop_back();
    // "Next" may lead back to an earlier action; `seen` stops the search there.
    if (!action.Is(kGADict) || !seen.insert(action).second) continue;
    if (GOHasJavascript(GADict::FromObject(action))) return true;
    const GAObject next = GetEntryOfAny(action, "Next"_name);
    // "Next" is either one action or an array of them. The call below ignores a dictionary, so
    // just one of the two lines adds something.
    if (next.Is(kGADict)) work.push_back(next);
    PushElementsReversed(next, work);
  }
  return false;
}

void GOProcessJavascriptActionEntry(const GAObject& container, const GInternedName& key,
                                    GOJavascriptProcessor& processor) {
  // An action found here proves that the container is a dictionary, since GetEntryOfAny gives null
  // for other objects; the conversion in the call relies on that.
  if (const GAObject action = GetEntryOfAny(container, key); GOIsJavascriptAction(action))
    processor.ProcessActionEntry(GADict::FromObject(container), key, GADict::FromObject(action));
}

void GOProcessJavascriptActionDict(const GAObject& actions, GOJavascriptProcessor& processor) {
  if (!actions.Is(kGADict)) return;
  // The keys are copied out first, because the processor may remove entries and the iterator must
  // not run over a dictionary that changes.
  std::vector<GInternedName> keys;
  GInternedName key;
  for (GADictIterator entries(GADict::FromObject(actions)); entries.NextKey(key);) keys.push_back(key);
  for (const GInternedName& trigger : keys) GOProcessJavascriptActionEntry(actions, trigger, processor);
}

void GOProcessJavascriptInPage(const GOPage& page, GOJavascriptProcessor& processor) {
  GOProcessJavascriptActionDict(page.GetGAObject().Get("AA"_name), processor);
}

void GOProcessJavascriptInAnnotation(const GOAnnotation& annotation, GOJavascriptProcessor& processor) {
  GOProcessJavascriptActionDict(annotation.GetDictionary().Get("AA"_name), processor);
  GOProcessJavascriptActionEntry(annotation.GetDictionary(), "A"_name, processor);
}

void GOProcessJavascriptInOutlines(const GAObject& first, GOJavascriptProcessor& processor) {
  std::unordered_set<GAObject> seen;
  std::vector<GAObject> parents;
  // Goes down through "First", handles the deepest item, then moves to its "Next". If item 1 has
  // the children 2 and 3 and is followed by 4, the order is 2, 3, 1, 4. `parents` holds the items
  // still waiting for their children to be done.
  for (GAObject item = first;;) {
    for (; item.Is(kGADict) && seen.insert(item).second; item = GetEntryOfAny(item, "First"_name))
      parents.push_back(item);
    if (parents.empty()) return;
    GOProcessJavascriptActionEntry(parents.back(), "A"_name, processor);
    // Must be read before the pop, which takes the item off the list.
    item = GetEntryOfAny(parents.back(), "Next"_name);
    parents.pop_back();
  }
}

void GOProcessJavascriptInDocument(const GODocument& document, GOJavascriptProcessor& processor) {
  const GADict root = document.GetGADocRefConst().GetRoot();
  const GAObject names = root.Get("Names"_name);
  if (const GAObject tree = GetEntryOfAny(names, "JavaScript"_name); GOHoldsJavascript(tree))
    processor.ProcessJavascriptTree(GADict::FromObject(names), "JavaScript"_name, GADict::FromObject(tree));
  GOProcessJavascriptActionDict(root.Get("AA"_name), processor);
  GOProcessJavascriptInOutlines(root.Get("Outlines"_name), processor);
  GOProcessJavascriptActionEntry(root, "OpenAction"_name, processor);
  // If "AcroForm" is no dictionary the fields come out null, and the walk has nothing to do.
  ProcessJavascriptInFields(document.GetGADocRefConst(), GetEntryOfAny(root.Get("AcroForm"_name), "Fields"_name),
                            processor);
}
