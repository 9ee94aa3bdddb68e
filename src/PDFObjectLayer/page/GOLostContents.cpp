#include "PDFObjectLayer/page/GOLostContents.h"

#include <cstdint>

#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GADoc.h"

bool GOHasLostContents(const GADict& page) {
  if (!page.GetDoc().WasRepaired()) return GANativeObjectFactory::LacksObjects(page, "Contents"_name);
  const GAObject contents = page.Get("Contents"_name);
  if (!contents.Is(kGAArray)) return contents.IsNull() && page.Contains("Contents"_name);
  const GAArray parts = GAArray::FromObject(contents);
  for (std::int32_t i = 0; i < parts.GetCount(); ++i) {
    if (parts.GetAt(i).IsNull()) return true;
  }
  return false;
}
