/*
 * Goes through the pages in order with one set of object numbers that already have a place. The
 * first place that names an annotation keeps it; later ones get copies, which are entered in the
 * form fields and linked with each other. The page then gets an array of its own, from which its
 * annotation objects are made anew.
 */
#include "VisitorFrameworkLayer/runner/GOVSeparateAnnotations.h"

#include <map>
#include <unordered_map>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/forms/GOCachedFieldDict.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GATakeOwnArray.h"

namespace {

// The object numbers of the annotations and of the lists of them that already have a place.
using Placed = std::unordered_set<std::int32_t>;

// Two widgets with one name, or below one field, have one value.
void AddToFieldOf(const GADict& widget, const GADict& copy) {
  // The copy of a widget is listed where widgets of its kind are found: among the Kids of its
  // parent, or, without a parent, among the fields of the document.
  const auto parent = GAFind<GADict>(widget, "Parent"_name);
  const GAArray list = parent ? GAFind<GAArray>(*parent, "Kids"_name).value_or(GAArray())
                              : GOCachedFieldDict::GetFieldsArray(widget.GetDoc());
  if (list.IsValid()) list.Append(copy);
}

void SeparateOnPage(GODocument& document, std::int32_t index, const GADict& dict, Placed& placed) {
  const auto annotations = GAFind<GAArray>(dict, "Annots"_name);
  if (!annotations) return;
  // Asking also registers: the first question about a number gives false, each later one true.
  // Direct objects have no number and are not registered.
  const auto isShared = [&](const GAObject& object) {
    return object.IsIndirect() && !placed.insert(object.GetObjectNumber()).second;
  };
  std::map<std::int32_t, GADict> copies;  // by their place in the list
  std::unordered_map<GAObject, GADict> firstCopies;
  GAArrayIterator each(*annotations);
  for (GAObject element; each.Next(element);) {
    // The number first: most are not shared, and need not be read.
    if (!isShared(element) || !element.Is(kGADict)) continue;
    const GADict original = GADict::FromObject(element), copy = GOCopyDict(original, kGAIndirect);
    copies.emplace(each.GetIndex(), copy);
    firstCopies.emplace(original, copy);
    if (GOAnnotation::GetKind(original) == GOAnnotation::kWidget) AddToFieldOf(original, copy);
  }
  // A shared list of direct annotations yields no copies, yet the page still needs its own array.
  if (copies.empty() && !isShared(*annotations)) return;
  for (const auto& [place, copy] : copies) {
    if (copy.Contains("P"_name)) copy.Put("P"_name, dict);
    copy.Remove("StructParent"_name);
    for (const GInternedName& key : {"Popup"_name, "Parent"_name, "IRT"_name}) {
      // When a markup and its popup are both copied, the two copies must point at each other and
      // not at the originals. A Parent that was not copied, such as a form field, stays as it is.
      if (const auto other = firstCopies.find(copy.Get(key)); other != firstCopies.end()) copy.Put(key, other->second);
    }
  }
  const GSharedObject<GOPage> page = document.GetPage(index);
  // This comes before RemoveAll, as the objects that replace these are made from the dictionaries
  // alone.
  for (const GSharedObject<GOAnnotation>& annotation : page->GetAnnotations()) annotation->SaveAppearances();
  const GAArray own = GATakeOwnArray(dict, "Annots"_name);
  page->GetAnnotations().RemoveAll();
  for (std::int32_t i = 0; i < own.GetCount(); ++i) {
    if (const auto copy = copies.find(i); copy != copies.end()) own.SetAt(i, copy->second);
    if (!own.GetAt(i).Is(kGADict)) continue;
    const auto annotation = GOObjectFactory::GetInstance()->CreateAnnotation(own.GetDictAt(i));
    page->GetAnnotations().Append(annotation);
    annotation->SetPage(page.Get());
  }
}

}  // namespace

void GOVSeparateAnnotations(GODocument& document) {
  const GADoc doc = document.GetGADocRefConst();
  const GAKeepModifiedScope unmodified(doc);  // until something changes
  const auto tree = GOPageTree::For(doc);
  Placed placed;
  for (std::int32_t i = 0, count = document.GetPageCount(); i < count; ++i) {
    const GADict dict = tree->GetPage(i);
    if (!dict.IsValid()) return;
    GTry([&] { SeparateOnPage(document, i, dict, placed); });  // a damaged page fails when it is visited
  }
}
