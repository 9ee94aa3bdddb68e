#include "PDFObjectLayer/colourspaces/GOPatternResource.h"

#include "PDFObjectLayer/core/GONumberArrays.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GADict GOPatternResource::GetDict() const { return GAGetDictOf(GetObject()); }

GMatrix GOPatternResource::GetMatrix() const {
  GMatrix matrix;
  const GAObject entry = GetDict().Get("Matrix"_name);
  if (entry.Is(kGAArray)) GAReadMatrixFromArray(GAArray::FromObject(entry), matrix);
  return matrix;
}

void GOPatternResource::SetMatrix(const GMatrix& m) {
  // A new array: other patterns, and the original of a copy, may share the old one.
  const GADict dict = GetDict();
  dict.Put("Matrix"_name, GONewNumbers(dict.GetDoc(), {m.a, m.b, m.c, m.d, m.e, m.f}));
}
