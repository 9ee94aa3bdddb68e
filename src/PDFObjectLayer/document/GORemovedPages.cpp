/*
 * Clears out what still leads to pages that were taken from the page tree, and hands their
 * attached files on. GOForgetRemovedPages runs four steps, for fields, tags, parts and files, and
 * only then empties the page dictionaries, because the steps read the entries of those pages. Each
 * step gathers what the removed pages hold and strikes off what a page still in the tree uses too,
 * so the tree must no longer list the removed pages by then. GOHandOnFiles works before that,
 * while its page still has an index in the tree, and lists the files through GOListFile.
 */
#include "PDFObjectLayer/document/GORemovedPages.h"

#include <algorithm>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/document/GONameTree.h"
#include "PDFObjectLayer/document/GONumberTree.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/forms/GOFieldFonts.h"
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectFactory.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GARemoveElements.h"

namespace {

// Entries that are no dictionaries are passed over, and a page without a list has no annotations.
template <class Visit>
void ForEachAnnotation(const GADict& page, Visit&& visit) {
  const auto list = GAFind<GAArray>(page, "Annots"_name);
  if (!list) return;
  GAArrayIterator each(*list);
  for (GAObject annotation; each.Next(annotation);) {
    if (annotation.Is(kGADict)) visit(GADict::FromObject(annotation));
  }
}

bool IsWidget(const GADict& annotation) { return GAIsName(annotation.Get("Subtype"_name), "Widget"_name); }

// The fonts that fields name, by their names in the form.
class FieldFonts {
 public:
  // With the fields above it.
  void Add(const GADict& widget) {
    // The set of visited fields lasts from one widget to the next, so a climb ends at the first
    // field that an earlier one reached. Ten widgets under one field read that field once, and a
    // Parent chain that loops ends as well.
    for (std::optional<GADict> at = widget; at && met_.insert(*at).second; at = GAFind<GADict>(*at, "Parent"_name)) {
      GOVisitFieldFonts(*at, [&](const std::string& name) { names_.insert(name); });
    }
  }
  const std::set<std::string>& GetNames() const { return names_; }

 private:
  std::set<std::string> names_;
  std::unordered_set<GAObject> met_;
};

// Gathers the widgets of the removed pages, strikes off those that a remaining page shows too,
// hands the others to the form manager and then drops fonts that only they named.
void ForgetFields(const GADoc& doc, GOPageTree& pages, const std::vector<GADict>& removed) {
  const auto form = GAFind<GADict>(doc.GetRoot(), "AcroForm"_name);
  if (!form) return;
  std::unordered_set<GAObject> widgets;
  for (const GADict& page : removed) {
    ForEachAnnotation(page, [&](const GADict& annotation) {
      if (IsWidget(annotation)) widgets.insert(annotation);
    });
  }
  // Pages may share them.
  FieldFonts left, gone;
  // This and the fonts left are complete only when the loop below ran through every page. If it
  // stops early because no widget is left to look for, the function returns before either is used.
  bool anyLeft = false;
  for (std::int32_t i = 0; !widgets.empty(); ++i) {
    const GADict page = pages.GetPage(i);
    if (!page.IsValid()) break;
    ForEachAnnotation(page, [&](const GADict& annotation) {
      widgets.erase(annotation);
      if (!IsWidget(annotation)) return;
      anyLeft = true;
      left.Add(annotation);
    });
  }
  if (widgets.empty()) return;
  // Both loops over the widgets have to come before RemoveWidgets, which is given the set by move.
  for (const GAObject& widget : widgets) gone.Add(GADict::FromObject(widget));
  // Some programs name the page of the first widget in the field above it, which stays with the others.
  std::unordered_set<GAObject> met;
  for (const GAObject& widget : widgets) {
    for (auto above = GAFind<GADict>(GADict::FromObject(widget), "Parent"_name); above && met.insert(*above).second;
         above = GAFind<GADict>(*above, "Parent"_name)) {
      if (std::ranges::find(removed, above->Get("P"_name)) != removed.end()) above->Remove("P"_name);
    }
  }
  GOObjectFactory::GetInstance()->GetInteractiveFormManager<GOInteractiveFormManager>(doc)->RemoveWidgets(
      std::move(widgets));

  // A batch of forms has the fonts of them all.
  const auto fields = GAFind<GAArray>(*form, "Fields"_name);
  // Without a widget on the remaining pages, a form still stays as long as its Fields array has an
  // entry.
  if (!anyLeft && (!fields || fields->GetCount() == 0)) return doc.GetRoot().Remove("AcroForm"_name);
  // The form dictionary can name fonts itself, and those count as in use.
  left.Add(*form);
  const auto fonts = GOGetOwnFonts(*form);
  // Only fonts that a removed field named are considered. If the removed fields name A and B and
  // the remaining ones name B, A goes; a font C that neither names stays.
  for (const std::string& name : gone.GetNames()) {
    if (fonts && !left.GetNames().contains(name)) fonts->Remove(GInternedName(name));
  }
}

// One walk over the structure, from its leaves to its root.
class TagRemoval {
 public:
  explicit TagRemoval(const std::vector<GADict>& pages) : pages_(pages.begin(), pages.end()) {}

  // Each element enters the list behind the one through which it was first reached, so going
  // through the list backwards settles it before that one. The set keeps an element with two
  // parents, or one in a loop, from entering twice. The list grows while it is read, hence the
  // index instead of an iterator.
  void Run(const GADict& root) {
    std::vector<GADict> elements{root};
    std::unordered_set<GAObject> met{root};
    for (std::size_t i = 0; i < elements.size(); ++i) {
      ForEachKid(elements[i].Get("K"_name), [&](const GAObject& kid) {
        if (IsElement(kid) && met.insert(kid).second) elements.push_back(GADict::FromObject(kid));
      });
    }
    for (std::size_t i = elements.size(); i-- > 0;) Settle(elements[i]);
  }

  // Whether a value of the parent tree leads to nothing but elements that are gone.
  bool IsEmptied(const GAObject& parents) const {
    if (!parents.Is(kGAArray)) return emptied_.contains(parents);
    // Nulls don't count either way: a row of null and one emptied element is emptied, a row of
    // nulls alone is not, and a single element that is still in use keeps the whole row.
    bool any = false;
    GAArrayIterator each(GAArray::FromObject(parents));
    for (GAObject element; each.Next(element);) {
      if (element.IsNull()) continue;
      if (!emptied_.contains(element)) return false;
      any = true;
    }
    return any;
  }

 private:
  template <class Visit>
  static void ForEachKid(const GAObject& kids, Visit&& visit) {
    if (!kids.Is(kGAArray)) {
      if (!kids.IsNull()) visit(kids);
      return;
    }
    GAArrayIterator each(GAArray::FromObject(kids));
    for (GAObject kid; each.Next(kid);) visit(kid);
  }

  // Not the content of a page, or an object on it.
  static bool IsElement(const GAObject& kid) {
    if (!kid.Is(kGADict)) return false;
    const GAObject type = GADict::FromObject(kid).Get("Type"_name);
    // A dictionary without a Type counts as an element; a plain number is content and was turned
    // away above.
    return !GAIsName(type, "MCR"_name) && !GAIsName(type, "OBJR"_name);
  }

  // An element is gone when it was settled as emptied, so its own turn must come first. Content is
  // judged by the page that it names itself, or else by the page of the element that holds it.
  bool IsGone(const GAObject& kid, bool isPageGone) const {
    if (IsElement(kid)) return emptied_.contains(kid);
    const GAObject page = kid.Is(kGADict) ? GADict::FromObject(kid).Get("Pg"_name) : GANull();
    return page.Is(kGADict) ? pages_.contains(page) : isPageGone;
  }

  void Settle(const GADict& element) {
    // Read before Pg is removed below, since kids without a page of their own depend on it.
    const bool isPageGone = pages_.contains(element.Get("Pg"_name));
    const GADoc doc = element.GetDoc();
    std::vector<GAObject> left;
    bool isChanged = false;
    ForEachKid(element.Get("K"_name),
               [&](const GAObject& kid) { IsGone(kid, isPageGone) ? void(isChanged = true) : left.push_back(kid); });
    // What is left doesn't need this entry: content that relied on it has gone with the page.
    if (isPageGone) element.Remove("Pg"_name);
    // An element with no kids at all is emptied when its page is gone, but left alone otherwise.
    if (!isChanged && (!isPageGone || !left.empty())) return;
    if (left.empty()) {
      // The element above finds it here when its own turn comes, and so does IsEmptied for the two
      // trees.
      emptied_.insert(element);
      // Others may name the element still.
      for (const GInternedName& key : {"K"_name, "ActualText"_name, "Alt"_name, "E"_name, "ID"_name, "T"_name}) {
        if (element.Contains(key)) element.Remove(key);
      }
      return;
    }
    // With its page gone, an element whose K was [0, 1, child] keeps [child] if that child is
    // still in use. The result is an array even for a single kid.
    const GAArray kids(doc);
    for (GAObject& kid : left) {
      kid.CopyIntoDoc(doc);
      kids.Append(kid);
    }
    element.Put("K"_name, kids);
  }

  const std::unordered_set<GAObject> pages_;
  std::unordered_set<GAObject> emptied_;
};

// The walk over the elements comes first, because the pruning of both trees asks it which elements
// were emptied.
void ForgetTags(const GADoc& doc, GOPageTree& pages, const std::vector<GADict>& removed) {
  const auto root = GAFind<GADict>(doc.GetRoot(), "StructTreeRoot"_name);
  if (!root) return;
  TagRemoval removal(removed);
  removal.Run(*root);
  if (const auto names = GAFind<GADict>(*root, "IDTree"_name)) {
    GOPruneNameTree(*names, [&](const GAString&, const GAObject& element) { return !removal.IsEmptied(element); });
  }
  const auto parents = GAFind<GADict>(*root, "ParentTree"_name);
  if (!parents) return;
  const auto tree = GOObjectFactory::GetInstance()->GetTree<GONumberTree>(GOObjectFactory::kNumberTree, *parents);
  const auto forEachNumber = [](const GADict& page, auto&& visit) {
    if (const auto number = GAFind<std::int32_t>(page, "StructParents"_name)) visit(*number);
    ForEachAnnotation(page, [&](const GADict& annotation) {
      if (const auto number = GAFind<std::int32_t>(annotation, "StructParent"_name)) visit(*number);
    });
  };
  // A number goes only when no remaining page or annotation has it. If a removed page has 3 and
  // its annotation 7, and a remaining page has 3 as well, only row 7 is removed here.
  std::set<std::int32_t> gone;
  for (const GADict& page : removed) forEachNumber(page, [&](std::int32_t number) { gone.insert(number); });
  // Some programs insert pages of other documents with the numbers that these had there.
  for (std::int32_t i = 0; !gone.empty(); ++i) {
    const GADict page = pages.GetPage(i);
    if (!page.IsValid()) break;
    forEachNumber(page, [&](std::int32_t number) { gone.erase(number); });
  }
  for (const std::int32_t number : gone) tree->Remove(number);
  // Forms and images on the pages have rows of their own.
  std::vector<std::int32_t> idle;
  // The keys are gathered first, so that no row is removed while the entries are being read.
  for (const GONumberTree::Entry& entry : tree->GetEntries()) {
    if (removal.IsEmptied(entry.value)) idle.push_back(entry.key);
  }
  for (const std::int32_t key : idle) tree->Remove(key);
}

// Parts of a document, as for variable data: each names the first and the last of its pages.
void ForgetParts(GOPageTree& pages, const std::vector<GADict>& removed) {
  // For each part that a removed page belonged to, its first and last remaining page. Both stay
  // invalid when none remains.
  std::unordered_map<GAObject, std::pair<GADict, GADict>> left;
  for (const GADict& page : removed) {
    if (const auto part = GAFind<GADict>(page, "DPart"_name)) left.try_emplace(*part);
  }
  // Pages come in document order, so the first match gives the start and each later match moves
  // the end. A part of pages A, B and C that loses A starts at B and ends at C.
  for (std::int32_t i = 0; !left.empty(); ++i) {
    const GADict page = pages.GetPage(i);
    if (!page.IsValid()) break;
    const auto range = left.find(page.Get("DPart"_name));
    if (range == left.end()) continue;
    if (!range->second.first.IsValid()) range->second.first = page;
    range->second.second = page;
  }
  std::unordered_set<GAObject> gone, met;
  for (const auto& [object, range] : left) {
    const GADict part = GADict::FromObject(object);
    const auto& [first, last] = range;
    if (!first.IsValid()) {
      gone.insert(part);
      continue;
    }
    part.Put("Start"_name, first);
    // A part of one page has only a Start.
    if (first == last) {
      part.Remove("End"_name);
    } else {
      part.Put("End"_name, last);
    }
  }
  // Goes up level by level: parts without pages are taken from the lists of their parents, and
  // parents left without lists are the parts to take out in the next round.
  while (!gone.empty()) {
    std::unordered_set<GAObject> parents;
    for (const GAObject& part : gone) {
      if (const auto above = GAFind<GADict>(GADict::FromObject(part), "Parent"_name)) parents.insert(*above);
    }
    // True drops a parent from the next round, either because it still has lists or because it had
    // its turn before. The latter ends the loop when Parent links form a circle.
    std::erase_if(parents, [&](const GAObject& above) {
      const auto lists = GAFind<GAArray>(GADict::FromObject(above), "DParts"_name);
      if (!lists) return true;
      // Backwards, so that removing a list doesn't shift those still to be looked at. [[A, B],
      // [C]] without C becomes [[A, B]]; without all three it is empty and the parent goes too.
      for (std::int32_t i = lists->GetCount(); i-- > 0;) {
        const auto list = GAFind<GAArray>(*lists, i);
        if (!list) continue;
        GARemoveElements(*list, gone);
        if (list->GetCount() == 0) lists->RemoveAt(i);
      }
      return lists->GetCount() > 0 || !met.insert(above).second;
    });
    gone = std::move(parents);
  }
}

// The files that belong to a page, such as the data of an invoice, or to the whole document, and those that lie on it.
template <class Visit>
void ForEachFile(const GADict& holder, Visit&& visit) {
  // AF may hold one file or an array of them. Any other value, null included, reaches the visitor
  // as it is, so visitors must check what they get.
  const GAObject files = holder.Get("AF"_name);
  const auto list = GAFind<GAArray>(files);
  if (!list) visit(files);
  for (std::int32_t i = 0; list && i < list->GetCount(); ++i) visit(list->GetAt(i));
  ForEachAnnotation(holder, [&](const GADict& annotation) { visit(annotation.Get("FS"_name)); });
}

// The document may list the files of its pages among its own attachments.
void ForgetFiles(const GADoc& doc, GOPageTree& pages, const std::vector<GADict>& removed) {
  const auto names = GAFind<GADict>(doc.GetRoot(), "Names"_name);
  const auto listed = names ? GAFind<GADict>(*names, "EmbeddedFiles"_name) : std::nullopt;
  // The files of a portfolio are what it is made of, also where its cover leads to them.
  if (!listed || doc.GetRoot().Get("Collection"_name).Is(kGADict)) return;
  std::unordered_set<GAObject> gone;
  for (const GADict& page : removed) {
    ForEachFile(page, [&](const GAObject& file) {
      // A dictionary without a number is part of its page and can't be the object that the
      // document's list refers to.
      if (file.Is(kGADict) && file.IsIndirect()) gone.insert(file);
    });
  }
  const auto keep = [&](const GAObject& file) { gone.erase(file); };
  // The catalog is a holder like the pages: a file in its own AF stays listed.
  ForEachFile(doc.GetRoot(), keep);
  for (std::int32_t i = 0; !gone.empty(); ++i) {
    const GADict page = pages.GetPage(i);
    if (!page.IsValid()) break;
    ForEachFile(page, keep);
  }
  if (gone.empty()) return;
  GOPruneNameTree(*listed, [&](const GAString&, const GAObject& file) { return !gone.contains(file); });
  GORemoveEmptyNameTree(doc, "EmbeddedFiles"_name);
}

// A new dictionary takes the place of whatever the key held when no dictionary is found there.
GADict GetOrAddDict(const GADict& holder, const GInternedName& key) {
  if (const auto dict = GAFind<GADict>(holder, key)) return *dict;
  const GADict dict(holder.GetDoc(), kGAIndirect);
  holder.Put(key, dict);
  return dict;
}

// Others may still name the page: comments that answer to one of its own, or actions that hide one.
void Empty(const GADict& page) {
  // The keys are gathered first because removing entries would disturb the iterator. The
  // dictionary itself stays, so references to it still lead to an object, only an empty one.
  std::vector<GInternedName> keys;
  GInternedName key;
  for (GADictIterator entries(page); entries.NextKey(key);) keys.push_back(key);
  for (const GInternedName& entry : keys) page.Remove(entry);
}

}  // namespace

void GOForgetRemovedPages(const GADoc& doc, GOPageTree& pages, const std::unordered_set<GAObjRef>& removed) {
  std::vector<GADict> dicts;
  for (const GAObjRef& ref : removed) {
    if (const auto page = GAFind<GADict>(doc.GetObjectFactory().GetObjectByKey(ref))) dicts.push_back(*page);
  }
  if (dicts.empty()) return;
  // What can't be read must not spoil what was done to the pages.
  GTry([&] { ForgetFields(doc, pages, dicts); });
  GTry([&] { ForgetTags(doc, pages, dicts); });
  GTry([&] { ForgetParts(pages, dicts); });
  GTry([&] { ForgetFiles(doc, pages, dicts); });
  // Each page has a guard of its own, so one that fails doesn't keep the others from being
  // emptied.
  for (const GADict& page : dicts) GTry([&] { Empty(page); });
}

// Readers show the attachments that stand in the document's list.
GADict GOListFile(const GADict& given) {
  // A file without a number is copied, so callers must go on with the returned handle, not the one
  // that they gave.
  const GADict file = given.IsIndirect() ? given : GOCopyDict(given, kGAIndirect);
  const GADoc doc = file.GetDoc();
  const GADict list = GetOrAddDict(GetOrAddDict(doc.GetRoot(), "Names"_name), "EmbeddedFiles"_name);
  bool isListed = false;
  // Serves as a search here: the answer true keeps every entry.
  GOPruneNameTree(list, [&](const GAString&, const GAObject& one) {
    isListed = isListed || one == file;
    return true;
  });
  if (isListed) return file;
  const GString name = GAFind<GString>(file, "UF"_name).value_or(GAFind<GString>(file, "F"_name).value_or(GString()));
  GString key = name;
  // Each invoice may have a file of the same name.
  for (std::uint32_t number = file.GetObjectNumber(); !GOAddToNameTree(list, GAString(doc, key), file); ++number) {
    // The number is put behind the plain name each time, so suffixes don't pile up. For data.xml
    // with object number 42 the keys tried are "data.xml", "data.xml 42", "data.xml 43" and so on,
    // until one is accepted.
    key = name + GString((" " + std::to_string(number)).c_str());
  }
  return file;
}

void GOHandOnFiles(const GADict& page) {
  const GADoc doc = page.GetDoc();
  std::vector<GADict> given;
  ForEachFile(page, [&](const GAObject& object) {
    const auto file = GAFind<GADict>(object);
    // Only a specification with EF carries the file in the document; others merely point to one
    // elsewhere.
    if (file && file->Contains("EF"_name)) given.push_back(*file);
  });
  if (given.empty()) return;  // as of most pages: to ask each for its place would take long
  const std::shared_ptr<GOPageTree> pages = GOPageTree::For(doc);
  const std::int32_t index = pages->GetIndex(page);
  // Page 3 hands on to page 2, and page 0 to page 1. When it is the only page there is no heir and
  // nothing is done. An index of -1 is turned away on the next line.
  const GADict heir = pages->GetPage(index > 0 ? index - 1 : 1);
  if (index < 0 || !heir.IsValid()) return;
  // The heir's files are gathered in a new array, since its AF may be a single dictionary, and an
  // array there may be shared with another holder.
  const GAArray files(doc);
  const auto add = [&](GAObject file) {
    file.CopyIntoDoc(doc);
    files.Append(file);
  };
  // Holds the files on the heir's annotations as well as those in its AF, so none is given to it
  // twice. Inserting into it below also drops a file that the old page names both in AF and on an
  // annotation.
  std::unordered_set<GAObject> known;
  ForEachFile(heir, [&](const GAObject& file) { known.insert(file); });
  const GAObject own = heir.Get("AF"_name);
  if (own.Is(kGADict)) add(own);
  for (std::int32_t i = 0; own.Is(kGAArray) && i < GAArray::FromObject(own).GetCount(); ++i) {
    add(GAArray::FromObject(own).GetAt(i));
  }
  const std::int32_t before = files.GetCount();
  for (const GADict& file : given) {
    if (known.insert(file).second) files.Append(GOListFile(file));
  }
  // The heir is left untouched when it had all the files already.
  if (files.GetCount() > before) heir.Put("AF"_name, files);
}
