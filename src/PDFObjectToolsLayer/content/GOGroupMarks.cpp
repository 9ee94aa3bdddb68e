/*
 * Recognises, renews and isolates the marks that tie objects into groups. Renewal walks from an
 * object down through the content of forms and swaps each group mark for one with a fresh GroupID.
 * The map, which the caller keeps between calls, gives objects with the same old ID the same new
 * mark, so copies added together stay together but part from their originals.
 */
#include "PDFObjectToolsLayer/content/GOGroupMarks.h"

#include <algorithm>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GUUID.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "pdf-core/objects/GAContainers.h"

namespace {

bool IsGroupMark(const GSharedObject<GOMarkedContentProperty>& mark) { return mark->GetTag() == "NVRL:Group"_name; }

void RenewOwnGroupIDs(GOContentObject& object, GOGroupMap& map) {
  GOMarkedContentSequence marks = object.GetMarkedContent();
  bool changed = false;
  for (GSharedObject<GOMarkedContentProperty>& mark : marks) {
    const GAObject properties = IsGroupMark(mark) ? mark->GetProperties() : GAObject();
    const GAObject id = properties.Is(kGADict) ? GADict::FromObject(properties).Get("GroupID"_name) : GAObject();
    if (!id.Is(kGAName)) continue;
    const GBuffer old = GAName::FromObject(id).GetName().GetText();
    // The first object with an ID makes the new mark, and later ones find it: two objects marked
    // "A" both end up with the one mark stored under "A".
    if (!map.Contains(old)) {
      const GADoc doc = properties.GetDoc();
      // The entries go into a new dictionary, because the old one may still serve objects that
      // keep their group. GroupID is put last and so overrides the copied one.
      const GADict copy(doc, properties.GetKind());
      GInternedName key;
      GAObject value;
      for (GADictIterator entries(GADict::FromObject(properties)); entries.Next(key, value);) copy.Put(key, value);
      GBuffer fresh;
      GUUIDGenerator().GenerateText(fresh);
      copy.Put("GroupID"_name, GAName(doc, fresh, id.GetKind()));
      map.Put(old, GMakeShared<GOMarkedContentProperty>(mark->GetTag(), copy));
    }
    mark = *map.Find(old);
    changed = true;
  }
  if (changed) object.SetMarkedContentSequence(marks);
}

// `open`: the forms around the object, of which one may draw itself.
void RenewGroupIDsBelow(GOContentObject& object, GOGroupMap& map, std::vector<GAStream>& open) {
  if (object.IsKind(GOObjectKind::kClippingGroup)) return;
  RenewOwnGroupIDs(object, map);
  if (!object.IsKind(GOObjectKind::kForm) || open.size() >= GOForm::kMaxDepth) return;
  auto& form = static_cast<GOForm&>(object);
  // Only the streams around the object are looked through, as each is taken off again after its
  // content. A form that draws itself ends here, while one drawn twice side by side is entered
  // both times.
  if (std::find(open.begin(), open.end(), form.GetStream()) != open.end()) return;
  open.push_back(form.GetStream());
  const GOContent& content = *form.ReadContent();
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) RenewGroupIDsBelow(content.GetObjectAt(i), map, open);
  open.pop_back();
}

}  // namespace

bool GOHasGroupMark(const GOMarkable& object) {
  const GOMarkedContentSequence& marks = object.GetMarkedContent();
  return std::any_of(marks.begin(), marks.end(), IsGroupMark);
}

void GORenewGroupIDs(GOContentObject& object, GOGroupMap& map) {
  std::vector<GAStream> open;
  RenewGroupIDsBelow(object, map, open);
}

void GOKeepOnlyGroupMarks(GOContentObject& object) {
  if (object.IsKind(GOObjectKind::kClippingGroup)) return;
  GOMarkedContentSequence kept;
  for (const auto& mark : object.GetMarkedContent()) {
    if (IsGroupMark(mark)) kept.Append(mark);
  }
  // `kept` is a selection of the object's marks, so equal counts mean that nothing was dropped and
  // the object needn't be touched.
  if (kept.GetCount() != object.GetMarkedContent().GetCount()) object.SetMarkedContentSequence(kept);
}
