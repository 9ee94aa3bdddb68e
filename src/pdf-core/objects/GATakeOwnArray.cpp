#include "pdf-core/objects/GATakeOwnArray.h"

GAArray GATakeOwnArray(const GADict& dict, const GInternedName& key) {
  const GAObject entry = dict.Get(key);
  const bool isThere = entry.Is(kGAArray);
  const GAArray present = isThere ? GAArray::FromObject(entry) : GAArray(dict.GetDoc());
  if (isThere && !entry.IsIndirect()) return present;
  const GAArray own(dict.GetDoc());
  GAArrayIterator i(present);
  for (GAObject element; i.Next(element);) {
    if (element.Is(kGADict | kGAArray) && !element.IsIndirect()) return present;  // it can't be in two arrays
    own.Append(element);
  }
  dict.Put(key, own);
  return dict.GetArray(key);
}
