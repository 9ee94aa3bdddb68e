/*
 * Reads a halftone's dictionary anew at every call, so a change to the PDF object shows at once.
 * Transfer functions and component halftones come from the object factory.
 */
#include "PDFObjectLayer/functions/GOHalftone.h"

#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GADict GOHalftone::GetDict() const { return GAGetDictOf(object_); }

std::int32_t GOHalftone::GetHalftoneType() const { return GetDict().GetNumber("HalftoneType"_name).GetInteger(); }

GString GOHalftone::GetHalftoneName() const {
  const GAObject name = GetDict().Get("HalftoneName"_name);
  // A value that is not a string counts as no name and does not throw.
  return name.Is(kGAString) ? GAString::FromObject(name).GetText() : GString();
}

GSharedObject<GOFunction> GOHalftone::GetTransferFunction() const {
  const GAObject function = GetDict().Get("TransferFunction"_name);
  return function.IsNull() ? nullptr : GOObjectFactory::GetInstance()->CreateFunction(function);
}

GTable<GBuffer> GOHalftone::GetColorantNames() const {
  GTable<GBuffer> names;
  GADictIterator entries(GetDict());
  for (GInternedName key; entries.NextKey(key);) {
    // Whatever is not one of these three keys counts as a colorant, so the answer has a meaning
    // for type 5 alone: a "Frequency" entry of another type would be listed too.
    if (key != "Type"_name && key != "HalftoneType"_name && key != "HalftoneName"_name) names.Append(key.GetText());
  }
  return names;
}

GSharedObject<GOHalftone> GOHalftone::GetComponentHalftone(const GBuffer& colorant) const {
  GSharedObject<GOHalftone> halftone =
      GOObjectFactory::GetInstance()->GetHalftone(GetDict().Get(GInternedName(colorant)));
  if (!halftone) throw GAExWrongObjectType();
  return halftone;
}
