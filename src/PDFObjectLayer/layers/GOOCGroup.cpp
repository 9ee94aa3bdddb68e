/*
 * Reads and writes a layer's name in its dictionary, looks up its state in a map that the caller
 * supplies, and takes layers out of entries of other dictionaries. Nothing is cached, so a changed
 * dictionary shows at the next call.
 */
#include "PDFObjectLayer/layers/GOOCGroup.h"

#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GARemoveElements.h"
#include "pdf-core/objects/GATakeOwnArray.h"

void GOOCGroup::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitOCGroup(*this); });
}

GString GOOCGroup::GetName() const {
  const GString shown = GAFind<GString>(dictionary_, "Name"_name).value_or(GString());
  // LaTeX writes UTF-8 without a mark.
  GBuffer bytes;
  GString name;
  // A name in plain ASCII reads alike both ways and comes back as shown; the decoded one is taken
  // only where it differs.
  const bool isUTF8 = GADictGetBytes(dictionary_, "Name"_name, bytes) &&
                      GString::FromBytesDetectEncoding(bytes, name, {GUTF8Encoding::GetInstance()});
  return isUTF8 && name != shown ? name.MakeUnicode() : shown;
}
void GOOCGroup::SetName(const GString& name) { dictionary_.Put("Name"_name, GAString(dictionary_.GetDoc(), name)); }

void GORemoveLayersFromEntry(const std::unordered_set<GAObject>& layers, const GADict& dict, const GInternedName& key,
                             bool dropEmptyArray) {
  const GAObject value = dict.Get(key);
  if (value.Is(kGAArray)) {
    const GAArray array = GATakeOwnArray(dict, key);
    GARemoveElements(array, layers);
    // This looks at what is left, not at what was removed, so an array that was empty before goes,
    // too.
    if (dropEmptyArray && array.GetCount() == 0) dict.Remove(key);
  } else if (layers.contains(value)) {
    dict.Remove(key);
  }
}

GString GOOCGroup::GetDescription() const {
  const GString quote("'");
  return quote + GetName() + quote;
}

bool GOOCGroup::IsVisible(const GOOCGroupStateMap& states) const {
  const auto state = states.find(this);
  return state == states.end() || state->second;
}
