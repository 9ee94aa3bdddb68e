/*
 * Looks up one version's dictionary and its F entry: a string there becomes the first name alone,
 * a dictionary supplies the names under F, DOS, Mac and Unix, and entries that aren't strings give
 * empty buffers.
 */
#include "PDFObjectActions/support/images/GOVOPIReference.h"

std::optional<GOVOPIReference> GOVReadOPIReference(const GADict& opi, const GInternedName& version) {
  if (!opi.Get(version).Is(kGADict)) return std::nullopt;
  const GAObject spec = opi.GetDict(version).Get("F"_name);
  const auto bytes = [](const GAObject& text) {
    return text.Is(kGAString) ? GAString::FromObject(text).GetBytes() : GBuffer();
  };
  if (!spec.Is(kGADict)) return GOVOPIReference{spec, {bytes(spec), {}, {}, {}, {}}};
  const auto entry = [&](const GInternedName& key) { return bytes(GADict::FromObject(spec).Get(key)); };
  return GOVOPIReference{spec, {entry("F"_name), {}, entry("DOS"_name), entry("Mac"_name), entry("Unix"_name)}};
}
