/*
 * Finds widgets by walking the page tree and their Annots arrays, takes fields out of the
 * interactive form through its manager, and reads field entries that may stand on an ancestor.
 * GOVRemoveEmptyForm joins the first two: the form goes once the walk meets no widget. The button
 * tests rest on the entry lookup, which climbs from a field along Parent until something has a
 * value.
 */
#include "PDFObjectActions/support/GOVFormWidgets.h"

#include <utility>
#include <vector>

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/forms/GOCachedFieldDict.h"
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

GOInteractiveFormManager& GetFormOf(const GADoc& doc) {
  return *GOObjectFactory::GetInstance()->GetInteractiveFormManager<GOInteractiveFormManager>(doc);
}

// What a bit of Ff means depends on the field's type, so a flag counts only when FT is Btn.
bool IsButtonWith(std::int32_t flag, const GADict& field) {
  return GOVIsButtonField(field) && (GOVFindFieldNumber(field, "Ff"_name) & flag) != 0;
}

}  // namespace

// A page without an Annots array has no widgets, and entries that aren't dictionaries are passed
// over. The walk stops at the first widget that passes.
bool GOVAnyWidgetOfPage(const GADict& page, const std::function<bool(const GADict&)>& test) {
  const GAObject annotations = page.Get("Annots"_name);
  if (!annotations.Is(kGAArray)) return false;
  GAArrayIterator each(GAArray::FromObject(annotations));
  for (GAObject annotation; each.Next(annotation);) {
    if (!annotation.Is(kGADict)) continue;
    const GADict dict = GADict::FromObject(annotation);
    if (GOAnnotation::GetKind(dict) == GOAnnotation::kWidget && test(dict)) return true;
  }
  return false;
}

bool GOVAnyWidget(const GADoc& doc, const std::function<bool(const GADict&)>& test) {
  // A stack of its own replaces recursion, so a deep tree can't exhaust the call stack. The kid
  // pushed last is taken first, so pages come from the end: a test must not count on page order.
  std::vector<GAObject> waiting{doc.GetRoot().Get("Pages"_name)};
  std::unordered_set<GAObject> seen;
  while (!waiting.empty()) {
    const GAObject object = waiting.back();
    waiting.pop_back();
    // A node met before is skipped, so Kids that lead back to an ancestor can't keep the loop
    // running.
    if (!object.Is(kGADict) || !seen.insert(object).second) continue;
    const GADict node = GADict::FromObject(object);
    // Inner nodes are asked like pages, as the Type of a node isn't looked at.
    if (GOVAnyWidgetOfPage(node, test)) return true;
    const GAObject kids = node.Get("Kids"_name);
    if (!kids.Is(kGAArray)) continue;
    GAArrayIterator each(GAArray::FromObject(kids));
    for (GAObject kid; each.Next(kid);) waiting.push_back(kid);
  }
  return false;
}

void GOVTakeOutOfForm(const GADoc& doc, std::unordered_set<GAObject> fields) {
  GetFormOf(doc).RemoveWidgets(std::move(fields));
}

// The purge comes first and takes effect even when the answer is false.
bool GOVRemoveEmptyForm(const GADoc& doc) {
  GetFormOf(doc).PurgeUnusedFields();
  const GADict catalog = doc.GetRoot();
  if (!catalog.Contains("AcroForm"_name) || GOVAnyWidget(doc, [](const GADict&) { return true; })) return false;
  std::unordered_set<GAObject> unshown;  // such as signatures that lie on no page
  // All fields are collected before the first is taken out, so the iterator doesn't run over an
  // array that the form manager may be changing.
  if (const GAArray fields = GOCachedFieldDict::GetFieldsArray(doc); fields.IsValid()) {
    GAArrayIterator each(fields);
    for (GAObject field; each.Next(field);) {
      if (field.Is(kGADict)) unshown.insert(field);
    }
  }
  GOVTakeOutOfForm(doc, std::move(unshown));
  catalog.Remove("AcroForm"_name);
  return true;
}

GAObject GOVFindFieldEntry(const GADict& field, const GInternedName& key) {
  return GOVFindFieldEntry(field, [&](const GADict& dict) { return dict.Get(key); });
}

// The nearest value wins, beginning with the field itself. At most 50 dictionaries are read, the
// field and 49 above it, so a Parent chain that runs in a circle ends with null.
GAObject GOVFindFieldEntry(const GADict& field, const std::function<GAObject(const GADict&)>& read) {
  constexpr std::int32_t kMaxDepth = 50;
  GAObject at = field, value;
  for (std::int32_t depth = 0; depth < kMaxDepth && value.IsNull() && at.Is(kGADict); ++depth) {
    const GADict dict = GADict::FromObject(at);
    value = read(dict);
    at = dict.Get("Parent"_name);
  }
  return value;
}

// The form's entry is only the last resort: one on the field or on an ancestor goes before it.
GAObject GOVFindTextEntry(const GADict& field, const GInternedName& key) {
  const GAObject entry = GOVFindFieldEntry(field, key), form = field.GetDoc().GetRoot().Get("AcroForm"_name);
  return entry.IsNull() && form.Is(kGADict) ? GADict::FromObject(form).Get(key) : entry;
}

// The nearest entry decides even if it is no number: the answer is then 0, although an ancestor
// may have a number.
std::int32_t GOVFindFieldNumber(const GADict& field, const GInternedName& key) {
  const GAObject entry = GOVFindFieldEntry(field, key);
  return entry.Is(kGANumber) ? GANumber::FromObject(entry).GetInteger() : 0;
}

bool GOVIsButtonField(const GADict& field) { return GAIsName(GOVFindFieldEntry(field, "FT"_name), "Btn"_name); }

// With Ff 49152, which is 32768 + 16384, this test finds bit 1 << 15 (32768), and the one for push
// buttons misses 1 << 16 (65536).
bool GOVIsRadioButton(const GADict& field) { return IsButtonWith(1 << 15, field); }

bool GOVIsPushButton(const GADict& field) { return IsButtonWith(1 << 16, field); }
