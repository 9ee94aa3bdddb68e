/*
 * Returns a direct array as it is, and puts a new direct one with the same elements in place of an
 * indirect or missing one.
 */
#include "pdf-core/objects/GATakeOwnArray.h"

GAArray GATakeOwnArray(const GADict& dict, const GInternedName& key) {
  const GAObject entry = dict.Get(key);
  const bool isThere = entry.Is(kGAArray);
  const GAArray present = isThere ? GAArray::FromObject(entry) : GAArray(dict.GetDoc());
  if (isThere && !entry.IsIndirect()) return present;
  const GAArray own(dict.GetDoc());
  for (std::int32_t i = 0, count = present.GetCount(); i < count; ++i) {
    const GAObject element = present.GetAt(i);
    // The new array takes the element itself; the shared one keeps a copy.
    if (element.Is(kGADict | kGAArray) && !element.IsIndirect()) {  // it can't be in two arrays
      GAObject copy = element;
      copy.CopyIntoDoc(dict.GetDoc());
      present.SetAt(i, copy);
    }
    own.Append(element);
  }
  dict.Put(key, own);
  return dict.GetArray(key);
}
